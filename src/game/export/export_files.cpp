// An export's copies of files and folders.
#include <filesystem>

#include "exec/exec.h"
#include "game/export/export_internal.h"
#include "game/export/starter.h"
#include "game/game_base.h"
#include "host/files/files.h"

// Copies the game's files into two trees of the export folder, one for the exported game and one
// for what its player takes over, both with the folders that lie below the game's root. Tree,
// resource and picture copies end in CopyFileChecked, which reports trouble through Fail and lets
// the run go on. CopyResource and CopyPictures share m_copied, so a resource goes out once.
// ResetFolder deletes the whole tree, so it has to run before any other export.
cExportSession::cExportSession() : m_resources(Game_GetFolder("Resources"))
{
    Game_DisplayAlert(Game_Text(GAME_TEXT_PLEASE_WAIT));
    const std::string resources = m_resources.substr(std::string(TextOf(_ResourceBase.rootPath)).size());
    m_exportedResources         = Export_Folder(EXPORT_TREE) + resources;
    m_starterResources          = Export_Folder(EXPORT_TREE) + STARTER + "\\" + resources;
}

void cExportSession::Fail(const char* what, const std::string& subject)
{
    myprintf(1, "Could not %s %s", what, subject.c_str());
    m_succeeded = false;
}

// A program stays executable. Everybody can read all files, also to copy them from somebody else's folder. An export can be made again, so
// nothing waits for the disk.
static bool CopyWithRights(const std::string& source, const std::string& destination)
{
    namespace fs = std::filesystem;
    const fs::path  copy = ToHostPath(destination.c_str());
    std::error_code error;
    if (fs::copy_file(ToHostPath(source.c_str()), copy, fs::copy_options::overwrite_existing, error))
        fs::permissions(copy, fs::perms::owner_write | fs::perms::group_read | fs::perms::others_read, fs::perm_options::add, error);
    // Both calls share the error: a copy whose rights could not be set counts as failed too.
    return !error;
}

bool cExportSession::CopyFileChecked(const std::string& source, const std::string& destination, T_COPY_MODE mode)
{
    if (!PlainFileExists(source.c_str()))
        return false;
    const bool isWritten = MakeEntireDirectory(destination.substr(0, destination.rfind('\\')).c_str())
                        && (mode == COPY_PLAIN ? CopyWithRights(source, destination)
                                               : EncryptFileToCrf(&_ExecBase.crypto, source.c_str(), (destination + ".crf").c_str(), mode));
    if (!isWritten)
        Fail("write", destination);
    return isWritten;
}

// Both paths need their trailing backslash, as the names are put right behind them. True only says
// that the source is there; copies that failed show in Succeeded().
bool cExportSession::CopyTree(const std::string& source, const std::string& destination)
{
    for (const std::string& file : ListFilesBelow(source))
        CopyFileChecked(source + file, destination + file, COPY_PLAIN);
    return DirectoryExists(source.c_str());
}

bool cExportSession::CopyResource(const std::string& name)
{
    const std::string source = m_resources + name;
    if (DirectoryExists(source.c_str()))
    {
        for (const std::string& file : ListFilesBelow(source + "\\"))
            CopyResource(name + "\\" + file);
        return true;
    }
    std::string key = name;
    // Entered before the copy, so a name that is missing isn't tried again either. The false for a
    // repeated name also stops ExportScript and ExportScene, which ends the circle when scripts
    // name each other.
    if (!m_copied.insert(ToUpper(key.data())).second)
        return false;

    // As the disk spells it, not as the script that names it.
    const std::string found    = ToEnginePath(ToHostPath(source.c_str()).c_str());
    // The end of the full path, as long as the name: for "scripts\games.ini" the last 17
    // characters, say "Scripts\Games.ini".
    const std::string spelled  = found.substr(found.size() - std::min(name.size(), found.size()));
    const bool        isScript = key.starts_with("SCRIPTS\\") && key.ends_with(".INI");
    return CopyFileChecked(source, m_exportedResources + spelled, isScript ? COPY_ENCRYPTED : COPY_PLAIN);
}

void cExportSession::CopyPictures(const std::string& folder, const std::string& resources)
{
    std::vector<T_FILE_INFO> files;
    ListFolder((m_resources + folder).c_str(), &files);
    for (const T_FILE_INFO& file : files)
    {
        const std::string name = folder + file.name;
        std::string       key  = name;
        // The name is entered last, so that only pictures are. The first call to meet a picture
        // decides which tree gets it.
        if (!file.isFolder && GetResourceFormat(file.name.c_str(), RESOURCE_BITMAP) && m_copied.insert(ToUpper(key.data())).second)
            CopyFileChecked(m_resources + name, resources + name, COPY_PLAIN);
    }
}

void cExportSession::ResetFolder()
{
    const std::string root = Export_Folder(EXPORT_TREE);
    if ((DirectoryExists(root.c_str()) && XRemoveDirectory(root.c_str()) != 0) || !MakeEntireDirectory(root.c_str()))
        return Fail("empty", root);
    if (HasExportOption(EXPORT_SYSTEM))
        ExportSystem();
    if (HasExportOption(EXPORT_APPLICATION))
        ExportApplication();
}
