#include "game/export/starter.h"

#include "exec/file/file.h"
#include "host/files/files.h"
#include "host/files/transfer.h"

constexpr char RESOURCES[] = "HVN\\Resources\\";

constexpr struct
{
    const char* folder;
    const char* name;
    bool        isOfSkins;
} PARTS[] = {{"", "System", false}, {RESOURCES, "Bitmaps", false}, {RESOURCES, "Textures", true}, {RESOURCES, "Skins", true}};

// Skins come together or not at all: another one of the same name would be painted over his. Their folder tells whether he has any, so
// it goes last: whatever interrupts this, the next start ends it.
void TakeStarterIn(const std::string& root)
{
    const std::string starter  = root + STARTER + "\\";
    const bool        hasSkins = DirectoryExists((root + RESOURCES + "Skins").c_str());
    if (!DirectoryExists(starter.c_str()))
        return;
    for (const auto& part : PARTS)
    {
        const std::string source = starter + part.folder + part.name;
        if (DirectoryExists(source.c_str()) && !(hasSkins && part.isOfSkins)
            && !TransferFiles({.sources = {source}, .folder = root + part.folder, .move = true}).empty())
            return;
    }
    DeleteFiles({root + STARTER});
}
