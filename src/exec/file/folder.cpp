// Folders: walks, listings, creation, copies and removal.
#include <cerrno>
#include <cstring>
#include <string>
#include <vector>

#include "exec/file/file.h"
#include "host/files/files.h"

// The names are gathered once by FindFirstDirectory, so later changes in the folder don't disturb
// the listing. It belongs to the caller until CloseFindDirectory.
struct T_DIRECTORY_LIST
{
    std::vector<T_FILE_INFO> files;
    size_t                   next;
};

namespace
{
constexpr size_t CURRENT_PATH_SIZE = 512;

// What stays the same on all levels of a walk. The pointers are borrowed and must last until the
// walk ends.
struct T_WALK
{
    const char*          pattern;
    T_DIRECTORY_FUNCTION function;
    uint32_t             flags;
    void*                user;
};

std::string PathOf(const std::string& folder, const std::string& name)
{
    // An empty folder gets no separator, so a path relative to the start stays relative. An empty
    // name gives the folder with a "\" at its end, which CopyDirectory uses.
    const bool separated = folder.empty() || folder.back() == '\\' || folder.back() == '/';
    return separated ? folder + name : folder + '\\' + name;
}

// A link to one of the folders above it would lead the walk round for ever.
bool LeadsBack(const T_FILE_INFO& entry, const std::string& folder)
{
    if (!entry.isLink)
        return false;
    const std::string link = PathOf(folder, entry.name);
    // Compares the link with the folder itself and each one above it: for "C:\a\b" these are
    // "C:\a\b", "C:\a" and "C:".
    for (size_t end = folder.size(); end != std::string::npos && end > 0; end = folder.rfind('\\', end - 1))
        if (IsSameFile(link.c_str(), folder.substr(0, end).c_str()))
            return true;
    return false;
}

// Sub-folders that a walk or a copy goes into.
bool IsEntered(const T_FILE_INFO& entry, const std::string& folder)
{
    // LeadsBack comes last because it asks the host about several folders, and only for links.
    return entry.isFolder && entry.name != ".svn" && !LeadsBack(entry, folder);
}

// The callback sees the folder as the caller named it; the walk itself goes by its full path.
void WalkFolder(const T_WALK& walk, const std::string& shownFolder, const std::string& folder)
{
    std::vector<T_FILE_INFO> entries;
    // The callback may get bare names, which can be opened only while their folder is current. A
    // folder that can't be entered or listed is passed over silently.
    if (!SetCurrentFolder(folder.c_str()) || !ListFolder(folder.c_str(), &entries))
        return;

    for (const T_FILE_INFO& entry : entries)
    {
        // Any flag in the low byte makes the walk recurse, so DIRECTORY_FULL_PATH does it without
        // DIRECTORY_RECURSE. The pattern isn't applied to folders.
        if ((walk.flags & 0xFF) == 0 || !IsEntered(entry, folder))
            continue;
        walk.function(entry.name.c_str(), ENTRY_FOLDER, walk.user);
        WalkFolder(walk, PathOf(shownFolder, entry.name), PathOf(folder, entry.name));
        walk.function(entry.name.c_str(), ENTRY_FOLDER_LEFT, walk.user);
        // The walk below has changed the current folder; without this the files of this folder
        // would be reported with the wrong one current.
        SetCurrentFolder(folder.c_str());
    }
    // A second pass, so a folder's own files come after all its sub-folders.
    for (const T_FILE_INFO& entry : entries)
    {
        if (entry.isFolder || !MatchesPattern(entry.name.c_str(), walk.pattern))
            continue;
        const std::string name = walk.flags & DIRECTORY_FULL_PATH ? PathOf(shownFolder, entry.name) : entry.name;
        walk.function(name.c_str(), ENTRY_FILE, walk.user);
    }
}

int32_t ErrorUnless(bool done)
{
    if (done)
        return 0;
    // 0 means success to the callers, so a failure without an error number becomes EIO. They clear
    // errno beforehand, or an old number would be returned.
    return errno ? errno : EIO;
}

// Links are removed, never followed.
int32_t RemoveTree(const std::string& path)
{
    std::vector<T_FILE_INFO> entries;
    ListFolder(path.c_str(), &entries);
    for (const T_FILE_INFO& entry : entries)
    {
        const std::string inside = PathOf(path, entry.name);
        // A link to a folder goes to DeleteHostFile like a file, which leaves the contents of its
        // target alone.
        if (entry.isFolder && !entry.isLink)
            RemoveTree(inside);
        else
            DeleteHostFile(inside.c_str());
    }
    // Failures further in aren't returned. Their number is cleared here, so the result speaks only
    // of removing this folder itself.
    errno = 0;
    return ErrorUnless(RemoveFolder(path.c_str()));
}

// What lies below a folder, by its path from there.
struct T_TREE
{
    std::vector<std::string> folders;
    std::vector<std::string> files;
};

bool ListTree(const std::string& source, const std::string& inside, const char* pattern, T_TREE* tree)
{
    std::vector<T_FILE_INFO> entries;
    const std::string        folder = source + inside;
    if (!ListFolder(folder.c_str(), &entries))
        return false;
    // A folder is noted before those inside it, so CopyDirectory can create them in this order.
    // The top folder is the empty path.
    tree->folders.push_back(inside);
    // The caller's pattern holds for the files of the top folder only; further down "*.*" is used.
    // A sub-folder that can't be listed is left out without making the result false.
    for (const T_FILE_INFO& entry : entries)
        if (IsEntered(entry, folder))
            ListTree(source, PathOf(inside, entry.name), "*.*", tree);
        else if (!entry.isFolder && MatchesPattern(entry.name.c_str(), pattern))
            tree->files.push_back(PathOf(inside, entry.name));
    return true;
}

const char* TakeName(T_DIRECTORY_LIST* listing, char* name)
{
    if (listing->next == listing->files.size())
        return nullptr;
    // The buffer is the caller's and needs room for the longest name; at the end of the listing it
    // is left as it was.
    return strcpy(name, listing->files[listing->next++].name.c_str());
}
}

bool DirectoryExists(const char* path)
{
    T_FILE_INFO info;
    return GetFileInfo(path, &info) && info.isFolder;
}

bool RemoveEmptyDirectory(const char* path)
{
    return RemoveFolder(path);
}

bool SetCurrentPath(const char* path)
{
    return SetCurrentFolder(path);
}

bool GetCurrentPath(char* buffer512)
{
    const std::string folder = GetCurrentFolder();
    // At most 511 characters fit beside the terminator; a longer path leaves the buffer untouched.
    if (folder.size() >= CURRENT_PATH_SIZE)
        return false;
    strcpy(buffer512, folder.c_str());
    return true;
}

void ApplyFuncToDirectory(const char* folder, const char* pattern, T_DIRECTORY_FUNCTION function, uint32_t flags, void* user)
{
    // The full path is fetched after the change, since a relative one would lose its meaning once
    // the walk changes the current folder. The old current folder isn't restored.
    if (SetCurrentFolder(folder))
        WalkFolder({pattern, function, flags, user}, folder, GetCurrentFolder());
}

const char* FindFirstDirectory(const char* folder, T_DIRECTORY_LIST** listing, char* name)
{
    *listing = nullptr;
    std::vector<T_FILE_INFO> entries;
    // The folder is current by now, hence ".", and it stays current after the call.
    if (!SetCurrentFolder(folder) || !ListFolder(".", &entries))
        return nullptr;
    std::erase_if(entries, [](const T_FILE_INFO& entry) { return entry.isFolder; });
    // With no files there is no listing to close; *listing stays null, which CloseFindDirectory
    // accepts.
    if (entries.empty())
        return nullptr;
    *listing = new T_DIRECTORY_LIST{std::move(entries), 0};
    return TakeName(*listing, name);
}

const char* FindNextDirectory(T_DIRECTORY_LIST* listing, char* name)
{
    return listing ? TakeName(listing, name) : nullptr;
}

void CloseFindDirectory(T_DIRECTORY_LIST* listing)
{
    delete listing;
}

bool MakeEntireDirectory(const char* path)
{
    const std::string whole = path;
    for (size_t end = 0; end != std::string::npos;)
    {
        // Takes one part more each round: "C:\a\b" gives "C:", "C:\a" and, when no separator is
        // left, the whole path.
        end                     = whole.find_first_of("\\/", end + 1);
        const std::string parts = whole.substr(0, end);
        // The second look covers a folder that someone else created after the first one:
        // MakeFolder fails then, but the folder is there.
        if (!DirectoryExists(parts.c_str()) && !MakeFolder(parts.c_str()) && !DirectoryExists(parts.c_str()))
            return false;
    }
    return true;
}

int32_t XRemoveDirectory(const char* path)
{
    T_FILE_INFO info;
    errno = 0;
    // The empty path and the root of the file system are refused before anything is removed.
    if (!path[0] || IsSameFile(path, "C:\\"))
        return EINVAL;
    if (!GetFileInfo(path, &info))
        return ErrorUnless(false);
    return info.isLink ? ErrorUnless(DeleteHostFile(path)) : RemoveTree(path);
}

std::vector<std::string> ListFilesBelow(const std::string& folder)
{
    T_TREE tree;
    // ListTree joins folder and name without a separator, hence the "\" required at the end. A
    // folder that can't be listed gives an empty result.
    ListTree(folder, "", "*.*", &tree);
    return tree.files;
}

bool CopyDirectory(const char* source, const char* target, const char* pattern)
{
    // Listed whole before the first copy: the target may lie inside the source.
    const std::string from = PathOf(source, "");
    const std::string to   = PathOf(target, "");
    T_TREE            tree;
    bool              copied = ListTree(from, "", pattern, &tree);
    // All folders are made before the first file is copied, empty ones included. A failure doesn't
    // stop the work, it only makes the result false.
    for (const std::string& folder : tree.folders)
        copied &= MakeEntireDirectory((to + folder).c_str());
    for (const std::string& file : tree.files)
        copied &= XCopyFile((from + file).c_str(), (to + file).c_str(), false);
    return copied;
}
