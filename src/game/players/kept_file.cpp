#include "game/players/kept_file.h"

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "game/game_base.h"
#include "host/files/files.h"
#include "intuition/application/application.h"
#include "intuition/session/session.h"

bool Game_HasContent(const std::string& path)
{
    std::vector<uint8_t> bytes;
    return PlainFileExists(path.c_str()) && !(ReadWholeFile(path.c_str(), &bytes) && bytes.empty());
}

void Game_TellOfUnreadableFile(const std::string& path)
{
    const size_t name = path.rfind('\\') + 1;
    if (MayWriteInFolder(path.substr(0, name).c_str()))     // else it is somebody else's, and the start says that nothing is saved
        AllocString(&_GameBase.players.unreadableFile, path.substr(name).c_str());
}

bool Game_CopyFileAside(const std::string& path)
{
    uint32_t number = 1;
    while (PlainFileExists((path + ".kept" + std::to_string(number)).c_str()))
        ++number;

    // One whose bytes can't be read, as when it belongs to somebody else, can still take another name.
    const std::string kept = path + ".kept" + std::to_string(number);
    if (!XCopyFile(path.c_str(), kept.c_str(), true) && !RenameHostFile(path.c_str(), kept.c_str()))
        return false;
    Game_TellOfUnreadableFile(kept);
    return true;
}

void Game_KeepDamagedSetup(const char* name)
{
    const std::string path = ToolSetupPath(name);
    if (_ApplicationBase.locked || !Game_HasContent(path))
        return;
    myprintf(0, "%s is damaged: not all of its players could be read", name);
    Game_CopyFileAside(path);
}
