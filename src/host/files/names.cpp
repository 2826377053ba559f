// Folders, listings and what is known about a file without opening it.
#include <dirent.h>
#include <fcntl.h>
#include <strings.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <cstdio>
#include <cstring>

#include "host/files/files.h"
#include "host/files/new_file.h"

namespace
{
constexpr uint64_t TICKS_A_SECOND       = 10'000'000;       // of 100 nanoseconds
// 134774 days of 86400 seconds: 369 years, 89 of them with a leap day.
constexpr uint64_t SECONDS_1601_TO_1970 = 11'644'473'600;
constexpr mode_t   NEW_FOLDER_MODE      = 0777;

// The start of 1970 gives 116444736000000000. A date before it has negative seconds, which wrap in
// the cast and wrap back in the sum, so it comes out right from 1601 on.
uint64_t FileTime(const timespec& time)
{
    return (static_cast<uint64_t>(time.tv_sec) + SECONDS_1601_TO_1970) * TICKS_A_SECOND + static_cast<uint64_t>(time.tv_nsec) / 100;
}

// Name stays empty. A link counts as what it points at, a broken one as an empty file.
bool ReadInfo(const std::string& hostPath, T_FILE_INFO* info)
{
    struct stat entry;
    if (lstat(hostPath.c_str(), &entry) != 0)
        return false;
    info->isLink = S_ISLNK(entry.st_mode);
    struct stat target;
    // A broken link fails here and keeps the link's own entry, which is neither folder nor regular
    // file, hence size 0.
    if (info->isLink && stat(hostPath.c_str(), &target) == 0)
        entry = target;
    info->isFolder = S_ISDIR(entry.st_mode);
    info->size     = S_ISREG(entry.st_mode) ? static_cast<uint64_t>(entry.st_size) : 0;
    info->modified = FileTime(entry.st_mtim);
    // The change time, which programs can't set to a value of their choice as they can the
    // modified one. A change of rights moves it, too.
    info->arrived  = FileTime(entry.st_ctim);
    return true;
}

// Inode numbers repeat between file systems, so the device must agree as well. Links are followed,
// and a missing file equals nothing, not even itself.
bool SameFile(const std::string& a, const std::string& b)
{
    struct stat first, second;
    return stat(a.c_str(), &first) == 0 && stat(b.c_str(), &second) == 0 && first.st_dev == second.st_dev &&
           first.st_ino == second.st_ino;
}

std::string LastPart(const std::string& path)
{
    return path.substr(path.find_last_of("\\/") + 1);
}

// An engine path can't say a name with "\" in it, and what it would say instead is another file.
bool IsReachable(const char* name)
{
    return strcmp(name, ".") != 0 && strcmp(name, "..") != 0 && !strchr(name, '\\');
}

bool ComesBefore(const T_FILE_INFO& a, const T_FILE_INFO& b)
{
    // Names that differ only in case need the second comparison, or their order could vary: "B"
    // comes before "b", both after "a".
    const int order = strcasecmp(a.name.c_str(), b.name.c_str());
    return order != 0 ? order < 0 : a.name < b.name;
}
}

bool GetFileInfo(const char* path, T_FILE_INFO* info)
{
    const std::string hostPath = ToHostPath(path);
    // As it is on the disk, which may differ in case from what the caller wrote.
    info->name                 = LastPart(hostPath);
    return ReadInfo(hostPath, info);
}

bool ListFolder(const char* path, std::vector<T_FILE_INFO>* entries)
{
    entries->clear();
    const std::string folder  = ToHostPath(path);
    DIR*              listing = opendir(folder.c_str());
    if (!listing)
        return false;
    while (const dirent* entry = readdir(listing))
    {
        T_FILE_INFO info{entry->d_name};
        if (IsReachable(entry->d_name) && ReadInfo(folder + '/' + entry->d_name, &info))
            entries->push_back(std::move(info));
    }
    closedir(listing);
    std::sort(entries->begin(), entries->end(), ComesBefore);
    return true;
}

bool MatchesPattern(const char* name, const char* pattern)
{
    // Taken first, since the loop would ask for a dot and refuse "README".
    if (strcmp(pattern, "*.*") == 0)
        return true;

    // After a mismatch the last "*" takes one character more.
    const char* afterStar = nullptr;
    const char* retry     = nullptr;
    // Name "abbc" with "a*bc": after the star "b" fits, then "c" meets "b". The pattern goes back
    // to "bc" and the name to its second "b", and both reach their end.
    while (*name)
    {
        if (*pattern == '*')
        {
            afterStar = ++pattern;
            retry     = name;
        }
        else if (*pattern && (*pattern == '?' || tolower(static_cast<uint8_t>(*pattern)) == tolower(static_cast<uint8_t>(*name))))
        {
            ++pattern;
            ++name;
        }
        else if (afterStar)
        {
            pattern = afterStar;
            name    = ++retry;
        }
        else
            return false;
    }
    while (*pattern == '*')
        ++pattern;
    return *pattern == 0;
}

bool MakeFolder(const char* path)
{
    const std::string hostPath = ToHostPath(path);
    if (mkdir(hostPath.c_str(), NEW_FOLDER_MODE) != 0)
        return false;
    const int folder = open(hostPath.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    if (folder < 0)
        return true;
    SetOwner(folder, hostPath);
    close(folder);
    return true;
}

bool RemoveFolder(const char* path)
{
    return rmdir(ToHostPath(path).c_str()) == 0;
}

bool DeleteHostFile(const char* path)
{
    return unlink(ToHostPath(path).c_str()) == 0;
}

bool RenameHostFile(const char* from, const char* to)
{
    const std::string source = ToHostPath(from);
    // From "Save.dat" to "save.dat", ToHostPath may find "Save.dat" for both, and a rename onto
    // itself would change nothing.
    std::string       target = ToHostPath(to);

    // A new name that differs only in case finds the file itself: then the name counts as it is written.
    if (SameFile(source, target))
        target = target.substr(0, target.rfind('/') + 1) + LastPart(to);
    return rename(source.c_str(), target.c_str()) == 0;
}

bool TouchHostFile(const char* path)
{
    // Null stands for now, for both the access and the modified time; a missing file isn't made.
    return utimensat(AT_FDCWD, ToHostPath(path).c_str(), nullptr, 0) == 0;
}

bool IsSameFile(const char* a, const char* b)
{
    return SameFile(ToHostPath(a), ToHostPath(b));
}

std::string GetFolderMark(const char* path)
{
    std::vector<uint8_t> machine;       // a number that its installation has drawn
    if (!ReadWholeFile("C:\\etc\\machine-id", &machine))
        ReadWholeFile("C:\\var\\lib\\dbus\\machine-id", &machine);
    const std::string hostPath = ToHostPath(path);
    // Zeroed, so that a missing folder gives inode 0 rather than chance.
    struct stat       folder{};
    stat(hostPath.c_str(), &folder);
    return std::string(machine.begin(), machine.end()) + hostPath + " " + std::to_string(folder.st_ino);
}

bool MayWriteInFolder(const char* path)
{
    // A new entry needs both rights, and AT_EACCESS asks for the effective user, as open does.
    return faccessat(AT_FDCWD, ToHostPath(path).c_str(), W_OK | X_OK, AT_EACCESS) == 0;
}

bool MayWriteFile(const char* path)
{
    return faccessat(AT_FDCWD, ToHostPath(path).c_str(), W_OK, AT_EACCESS) == 0 || errno == ENOENT;
}

bool GetDiskSpace(const char* path, T_DISK_SPACE* space)
{
    struct statvfs volume;
    if (statvfs(ToHostPath(path).c_str(), &volume) != 0)
        return false;
    // f_bavail leaves out blocks reserved for root. The product is made in 64 bits: 2000000 blocks
    // of 4096 bytes are 8192000000.
    space->free  = uint64_t{volume.f_bavail} * volume.f_frsize;
    space->total = uint64_t{volume.f_blocks} * volume.f_frsize;
    return true;
}
