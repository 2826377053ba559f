// Files and folders by engine path: "\" between parts, "C:\" for the root of the file system, anything else
// relative to the calling thread's current folder. Each part is matched exactly first, then without regard to case.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

// --- Paths
std::string ToHostPath(const char* enginePath);         // also for files yet to be made
std::string ToEnginePath(const char* hostPath);
std::string GetCurrentFolder();                         // engine path; a new thread inherits its creator's
bool        SetCurrentFolder(const char* path);

// --- Whole files
bool ReadWholeFile(const char* path, std::vector<uint8_t>* bytes);

// These three are for what somebody would miss. When they return, the new file is safe from a power cut, for which they wait some
// milliseconds; a failure leaves the old one as it was. Nothing else here waits for the disk.
bool WriteWholeFile(const char* path, const void* data, size_t size);
bool CopyWholeFile(const char* from, const char* to);           // with the original's rights, and can be written
bool FinishWholeFile(const char* beside, const char* path);     // gives its name to a file that was written beside it piece by piece

bool AppendToFile(const char* path, const void* data, size_t size);     // one write

// What this thread writes with WriteWholeFile while one of these lives is for its owner alone, from the first byte on.
class cPrivateFiles
{
public:
    cPrivateFiles();
    ~cPrivateFiles();
    cPrivateFiles(const cPrivateFiles&) = delete;
    cPrivateFiles& operator=(const cPrivateFiles&) = delete;

private:
    const bool m_before;
};

// --- Open files
struct T_HOST_FILE;
enum class FileMode
{
    Read,
    Write,          // empties the file
};
T_HOST_FILE* OpenHostFile(const char* path, FileMode mode);
size_t       ReadHostFile(T_HOST_FILE* file, void* out, size_t size);
size_t       WriteHostFile(T_HOST_FILE* file, const void* data, size_t size);
bool         SeekHostFile(T_HOST_FILE* file, uint64_t position);
uint64_t     GetHostFileSize(T_HOST_FILE* file);
bool         CloseHostFile(T_HOST_FILE* file);      // false when a write failed at last

// --- Names
struct T_FILE_INFO
{
    std::string name;
    uint64_t    size;               // bytes
    uint64_t    modified;           // 100 nanoseconds since 1601
    uint64_t    arrived;            // the same; later when a copy kept its date
    bool        isFolder;
    bool        isLink;
};
bool GetFileInfo(const char* path, T_FILE_INFO* info);
bool ListFolder(const char* path, std::vector<T_FILE_INFO>* entries);       // sorted, without "." and ".."
bool MatchesPattern(const char* name, const char* pattern);                 // "*" and "?", without regard to case; "*.*" is all
bool MakeFolder(const char* path);
bool RemoveFolder(const char* path);        // only an empty one
bool MayWriteInFolder(const char* path);
bool MayWriteFile(const char* path);        // true for a missing one, too; the functions here replace a write-protected one
bool DeleteHostFile(const char* path);      // a symbolic link goes, not what it points at
bool RenameHostFile(const char* from, const char* to);
bool TouchHostFile(const char* path);
bool IsSameFile(const char* a, const char* b);
std::string GetFolderMark(const char* path);        // no copy of the folder has it, on this machine or another. Not to be shown to anybody

struct T_DISK_SPACE
{
    uint64_t free;      // bytes
    uint64_t total;
};
bool GetDiskSpace(const char* path, T_DISK_SPACE* space);
