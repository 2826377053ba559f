#include "game/players/kept_file.h"

#include "exec/file/file.h"
#include "game/game_base.h"

void Game_TellOfUnreadableFile(const std::string& path)
{
    AllocString(&_GameBase.players.unreadableFile, path.substr(path.rfind('\\') + 1).c_str());
}

bool Game_CopyFileAside(const std::string& path)
{
    uint32_t number = 1;
    while (PlainFileExists((path + ".kept" + std::to_string(number)).c_str()))
        ++number;
    return XCopyFile(path.c_str(), (path + ".kept" + std::to_string(number)).c_str(), true);
}
