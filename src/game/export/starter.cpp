#include "game/export/starter.h"

#include "exec/file/file.h"
#include "host/files/files.h"
#include "host/files/transfer.h"

// Skins come together or not at all: another one of the same name would be painted over his.
void TakeStarterIn(const std::string& root)
{
    const std::string starter = root + STARTER;
    T_TRANSFER        transfer{.sources = {starter + "System"}, .folder = root, .move = true};
    if (!DirectoryExists((root + "HVN\\Resources\\Skins").c_str()))
        transfer.sources.push_back(starter + "HVN");
    if (!DirectoryExists(starter.c_str()))
        return;
    TransferFiles(transfer);
    RemoveFolder(starter.c_str());      // when nothing has stayed
}
