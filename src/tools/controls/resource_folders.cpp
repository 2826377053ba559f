/*
 * Picks resource folders by trying the file's own place first and falling back on an earlier or
 * the game's folder, and turns full paths into the short names below a folder.
 */
#include "tools/controls/resource_folders.h"

#include "exec/file/file.h"
#include "intuition/application/application.h"

constexpr char GAME_FOLDER[] = "HVN\\";

void UseResourcesBeside(APPLICATION_STATE* application, const std::string& path)
{
    // A copy, because the next call changes the folder it is read from.
    const std::string before = TextOf(application->resourceFolder);
    SetAppPathFromName(application, path.c_str());
    if (!*TextOf(application->resourceFolder))
        SetApplicationResourcePath(application, before.empty() ? GAME_FOLDER : before.c_str());
}

std::string StartFolder(const std::string& stored, const char* kind)
{
    const std::string system = MakePath(TextOf(_ResourceBase.systemPath), "Resources", kind)->text;
    const std::string game = MakePath(MakePathFromRoot(GAME_FOLDER)->text, "Resources", kind)->text;
    const bool        isOwnChoice = !stored.empty() && stored != system && DirectoryExists(stored.c_str());
    return isOwnChoice || !DirectoryExists(game.c_str()) ? stored : game;
}

std::string NameBelow(const std::string& path, const char* folder)
{
    std::string name = path;
    if (FindPathComponent(name.data(), path.c_str(), (std::string(folder) + '\\').c_str()) < 0)
        return {};
    StripExt(name.data(), name.c_str());
    // Through c_str, so that the result ends at the new closing zero and not at the old length of
    // the path.
    return name.c_str();
}
