// Engine paths to host paths and back, and each thread's current folder.
#include <dirent.h>
#include <strings.h>
#include <sys/stat.h>

#include <filesystem>
#include <string_view>
#include <utility>

#include "host/files/files.h"
#include "host/files/picture_drive.h"

namespace
{
constexpr char ROOT[] = "C:\\";

std::string s_pictureDrive;         // host path; empty until it is set

bool IsSeparator(char c) { return c == '\\' || c == '/'; }

bool IsFullPath(std::string_view path)
{
    return !path.empty() && (IsSeparator(path[0]) || (path.size() > 1 && path[1] == ':'));
}

std::string StartFolder()
{
    std::error_code error;
    const std::filesystem::path folder = std::filesystem::current_path(error);
    return error ? "/" : folder.string();
}

// Host path without a separator at its end, except for the root.
std::string& CurrentFolder()
{
    thread_local std::string folder = StartFolder();
    return folder;
}

bool Exists(const std::string& hostPath)
{
    struct stat entry;
    return lstat(hostPath.c_str(), &entry) == 0;
}

// The folder's entry of that name without regard to case; of several the first in byte order, so that every run
// finds the same. Empty when there is none.
std::string FindWithoutCase(const std::string& folder, const std::string& name)
{
    std::string found;
    DIR* listing = opendir(folder.c_str());
    if (!listing)
        return found;
    while (const dirent* entry = readdir(listing))
        if (strcasecmp(entry->d_name, name.c_str()) == 0 && (found.empty() || found > entry->d_name))
            found = entry->d_name;
    closedir(listing);
    return found;
}

std::string Join(const std::string& folder, const std::string& name)
{
    return folder.back() == '/' ? folder + name : folder + '/' + name;
}

void RemoveLastPart(std::string* hostPath)
{
    const size_t separator = hostPath->rfind('/');
    hostPath->resize(separator == 0 ? 1 : separator);
}

// The path as it is written, "." and ".." resolved. Another drive's letter stays a part, which is then not found.
std::string WrittenPath(std::string_view path)
{
    const bool  isPicture = !s_pictureDrive.empty() && (path.starts_with("X:") || path.starts_with("x:"));
    std::string result    = isPicture ? s_pictureDrive : IsFullPath(path) ? "/" : CurrentFolder();
    if (isPicture || path.starts_with("C:") || path.starts_with("c:"))
        path.remove_prefix(2);
    while (!path.empty())
    {
        const size_t      length = std::min(path.find_first_of("\\/"), path.size());
        const std::string part(path.substr(0, length));
        path.remove_prefix(std::min(length + 1, path.size()));
        if (part == "..")
            RemoveLastPart(&result);
        else if (!part.empty() && part != ".")
            result = Join(result, part);
    }
    return result;
}

// Replaces each part that isn't there by the one that differs only in case.
std::string MatchParts(const std::string& written)
{
    std::string result = "/";
    size_t      start  = 1;
    while (start < written.size())
    {
        const size_t end  = std::min(written.find('/', start), written.size());
        std::string  part = written.substr(start, end - start);
        if (!Exists(Join(result, part)))
        {
            const std::string found = FindWithoutCase(result, part);
            if (found.empty())
                return Join(result, written.substr(start));
            part = found;
        }
        result = Join(result, part);
        start  = end + 1;
    }
    return result;
}
}

std::string ToHostPath(const char* enginePath)
{
    const std::string written = WrittenPath(enginePath);
    return Exists(written) ? written : MatchParts(written);
}

// A task that outlives the engine may still read it when the next one sets it again.
void SetPictureDrive(const char* folder)
{
    if (std::string path = ToHostPath(folder); path != s_pictureDrive)
        s_pictureDrive = std::move(path);
}

std::string ToEnginePath(const char* hostPath)
{
    std::string path = hostPath;
    for (char& c : path)
        if (c == '/')
            c = '\\';
    return !path.empty() && path[0] == '\\' ? ROOT + path.substr(1) : path;
}

std::string GetCurrentFolder()
{
    return ToEnginePath(CurrentFolder().c_str());
}

bool SetCurrentFolder(const char* path)
{
    const std::string folder = ToHostPath(path);
    struct stat       entry;
    if (stat(folder.c_str(), &entry) != 0 || !S_ISDIR(entry.st_mode))
        return false;
    CurrentFolder() = folder;
    return true;
}
