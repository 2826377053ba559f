#include "game/export/starter.h"

#include "exec/file/file.h"
#include "host/files/files.h"
#include "host/files/transfer.h"

// Skins come together or not at all: another one of the same name would be painted over his.
void TakeStarterIn(const std::string& root)
{
    const std::string        starter  = root + STARTER;
    const bool               hasSkins = DirectoryExists((root + "HVN\\Resources\\Skins").c_str());
    T_TRANSFER               transfer{.folder = root, .move = true};
    std::vector<T_FILE_INFO> parts;
    if (!ListFolder(starter.c_str(), &parts))
        return;
    for (const T_FILE_INFO& part : parts)
        if (!hasSkins || part.name != "HVN")
            transfer.sources.push_back(starter + "\\" + part.name);
    if (TransferFiles(transfer).empty())
        DeleteFiles({starter});
}
