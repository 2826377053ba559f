/*
 * Copies, moves and deletes files and whole folders by engine path. A cTransfer does its work in
 * its constructor and is then read for the result: the paths that failed, or the names already
 * taken when it was only to look and change nothing. Carry decides about one entry and comes back
 * to itself through CarryContents, so folders of the same name are merged while files of the same
 * name collide. A failure is noted and the remaining entries still get their turn. Deleting
 * empties a folder before the folder itself goes.
 */
#include "host/files/transfer.h"

#include <algorithm>
#include <filesystem>

#include "host/files/files.h"
#include "host/files/new_file.h"

namespace
{
namespace fs = std::filesystem;

fs::file_type TypeOf(const fs::path& path)
{
    // Links aren't followed: one that points at a folder is copied or deleted as a link, and
    // nobody walks into it.
    std::error_code error;
    return fs::symlink_status(path, error).type();
}

// The last part is taken as it is written: a file that has gone is never mistaken for its namesake in another case.
fs::path ExactPath(const std::string& enginePath)
{
    // "C:\a\b.txt" is cut into "C:\a\", which is looked up, and "b.txt".
    const size_t separator = enginePath.find_last_of("\\/");
    return fs::path(ToHostPath(enginePath.substr(0, separator + 1).c_str())) / enginePath.substr(separator + 1);
}

bool HasName(const fs::path& path)
{
    // The root, or a path that ends in a separator, "." or "..", names no entry that could be
    // carried or deleted.
    return path.has_filename() && path.filename() != "." && path.filename() != "..";
}

bool AreSame(const fs::path& a, const fs::path& b)
{
    std::error_code error;
    // equivalent follows links and fails on a broken one; comparing the name and the folder
    // recognises that, too.
    return fs::equivalent(a, b, error) || (a.filename() == b.filename() && fs::equivalent(a.parent_path(), b.parent_path(), error));
}

bool LiesIn(const fs::path& path, const fs::path& folder)
{
    std::error_code error;
    // Going up from /a/b/c compares /a/b and /a. canonical resolves links first, so that a detour
    // through one is noticed.
    for (fs::path above = fs::canonical(path.parent_path(), error); above.has_relative_path(); above = above.parent_path())
        if (fs::equivalent(above, folder, error))
            return true;
    return false;
}

// False when it can't be read to its end.
bool ReadFolder(const fs::path& folder, std::vector<fs::path>* entries)
{
    std::error_code error;
    for (fs::directory_iterator entry(folder, error); !error && entry != fs::directory_iterator(); entry.increment(error))
        entries->push_back(entry->path());
    std::ranges::sort(*entries);
    return !error;
}

// With its rights and its date. What takes the place of something else must be safe from a power cut first.
bool CopyFileOrLink(const fs::path& source, const fs::path& target, bool sync)
{
    const fs::path  beside = TemporaryBeside(target);
    std::error_code error, unimportant;
    if (TypeOf(source) == fs::file_type::symlink)
        fs::copy_symlink(source, beside, error);
    else if (TypeOf(source) != fs::file_type::regular)      // to open a pipe would block
        return false;
    else if (!CopyToNewFile(source, beside) || (sync && !ReachesDisk(beside)))
        error = std::make_error_code(std::errc::io_error);
    else
        fs::last_write_time(beside, fs::last_write_time(source, unimportant), unimportant);
    if (!error)
        fs::rename(beside, target, error);
    if (error)
        fs::remove(beside, unimportant);
    return !error;
}

class cTransfer
{
public:
    cTransfer(const T_TRANSFER& transfer, bool onlyLook) : m_move(transfer.move), m_replace(transfer.replace), m_onlyLook(onlyLook)
    {
        const fs::path folder = ToHostPath(transfer.folder.c_str());
        for (const std::string& path : transfer.sources)
        {
            const fs::path source = ExactPath(path), target = folder / source.filename();
            // Copying C:\a into C:\a\b would go on into its own copy; bringing C:\a\x\x to C:\a
            // would merge it into the folder that holds it.
            if (!HasName(source) || (TypeOf(source) == fs::file_type::directory && (LiesIn(target, source) || LiesIn(source, target))))
                Fail(source);
            else
                Carry(source, target);
        }
    }

    T_FAILED_PATHS           failed;
    std::vector<std::string> namesakes;

private:
    void Fail(const fs::path& path) { failed.push_back(ToEnginePath(path.c_str())); }

    void Carry(const fs::path& source, const fs::path& target)
    {
        const bool isFolder = TypeOf(source) == fs::file_type::directory;
        const bool taken    = TypeOf(target) != fs::file_type::not_found;
        if (taken && AreSame(source, target))
            return;
        // A file never takes a folder's place, nor a folder a file's, even with leave to replace.
        if (taken && isFolder != (TypeOf(target) == fs::file_type::directory))
            return Fail(source);
        if (taken && !isFolder)
            namesakes.push_back(ToEnginePath(target.c_str()));
        if (taken && isFolder)
            return CarryContents(source, target);
        // A taken name without leave to replace is skipped, not failed.
        if (m_onlyLook || (taken && !m_replace))
            return;

        // A new name keeps everything as it is; only another file system needs a copy.
        std::error_code error;
        if (m_move)
            fs::rename(source, target, error);
        if (m_move && error != std::errc::cross_device_link)
            return error ? Fail(source) : void();
        if (isFolder)
            return CarryToNewFolder(source, target);
        // A move deletes the source afterwards and a replacement loses the old file, so both wait
        // for the disk; a plain copy still has its source.
        if (!CopyFileOrLink(source, target, m_move || taken))
            return Fail(source);
        if (!m_move)
            return;
        ReachesDisk(target.parent_path());      // the new name, on the file systems that can
        if (!fs::remove(source, error))
            Fail(source);
    }

    // A private folder is never open to others, and a read-only one becomes so once it is filled.
    void CarryToNewFolder(const fs::path& source, const fs::path& target)
    {
        std::error_code error;
        const fs::perms rights = fs::status(source, error).permissions();
        if (error || !fs::create_directory(target, error))
            return Fail(source);
        // Rights 0555 become 0755 while entries are made, and 0555 again below.
        fs::permissions(target, rights | fs::perms::owner_all, error);
        CarryContents(source, target);
        fs::permissions(target, rights, error);
    }

    void CarryContents(const fs::path& source, const fs::path& target)
    {
        std::vector<fs::path> entries;
        // What could be listed is carried all the same.
        if (!ReadFolder(source, &entries))
            Fail(source);
        for (const fs::path& entry : entries)
            Carry(entry, target / entry.filename());

        // A folder that still holds something stays.
        std::error_code error;
        if (m_move && !m_onlyLook && fs::is_empty(source, error) && !fs::remove(source, error))
            Fail(source);
    }

    bool m_move, m_replace, m_onlyLook;
};

void Delete(const fs::path& path, T_FAILED_PATHS* failed)
{
    const size_t          before = failed->size();
    std::vector<fs::path> entries;
    if (TypeOf(path) == fs::file_type::directory)
        ReadFolder(path, &entries);
    for (const fs::path& entry : entries)
        Delete(entry, failed);

    std::error_code error;
    // Once something below has failed, the folder isn't tried, so only the innermost failure is
    // listed: one stubborn file three folders down gives one path, not four.
    if (failed->size() == before && !fs::remove(path, error))
        failed->push_back(ToEnginePath(path.c_str()));
}
}

std::vector<std::string> FindNamesakes(const T_TRANSFER& transfer)
{
    return cTransfer(transfer, true).namesakes;
}

T_FAILED_PATHS TransferFiles(const T_TRANSFER& transfer)
{
    return cTransfer(transfer, false).failed;
}

T_FAILED_PATHS DeleteFiles(const std::vector<std::string>& paths)
{
    T_FAILED_PATHS failed;
    for (const std::string& path : paths)
    {
        if (HasName(ExactPath(path)))
            Delete(ExactPath(path), &failed);
        else
            failed.push_back(path);
    }
    return failed;
}
