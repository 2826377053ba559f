// Whole files, folders and drives, by engine path ("\" between parts, "C:\" for the root of the file system).
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "exec/core/list.h"
#include "exec/core/text.h"

// Left behind by the file and resource-file calls of this thread.
enum T_FILE_ERROR : uint16_t
{
    FILE_OK             = 0,
    FILE_NOT_READ       = 1,
    FILE_NOT_WRITTEN    = 2,
    FILE_NOT_UNPACKED   = 5,
    FILE_WRONG_TAG      = 6,
    FILE_NEWER_VERSION  = 8,
    FILE_BAD_TYPE       = 9,
    FILE_NO_HANDLER     = 10,
};
extern thread_local uint16_t ExecFileError;

// Crypt modes: 0 plain, 1 and 2 the two key pairs; an encrypted file lies at its path + ".crf".
uint8_t* LoadFile(const char* path, uint32_t cryptMode = 0);        // engine memory, the caller's; unpacked when packed
uint8_t* LoadTextFile(const char* path, uint32_t cryptMode = 0);    // the same with a terminator behind plain files
uint8_t* LoadCryptFile(const char* path);                           // plain; decrypted when that is the only form there
uint32_t GetLoadFileSize();                                         // of this thread's last block

// Any failure leaves the old file as it was. Returns ExecFileError.
uint16_t SaveFile(const char* path, const void* data, size_t size, uint32_t cryptMode = 0);

// --- Path results are good until the thread's next call of the same function.
STRING* MakeFilename(const char* folder, const char* name);
STRING* MakePath(const char* base, const char* part1 = nullptr, const char* part2 = nullptr);   // ends in "\"
STRING* MakePathFromRoot(const char* name);
STRING* MakePathFromSystem(const char* name);
STRING* MakePathFromResources(const char* name);

// --- One file
struct T_FILETIME
{
    uint64_t value;     // 100 nanoseconds since 1601
};

bool        XR_CreateFile(const char* path);
bool        FileExists(const char* path);       // also in its encrypted form
bool        PlainFileExists(const char* path);
uint64_t    XGetFileSize(const char* path);
bool        RemoveFile(const char* path);
const char* GetFileExtension(const char* name);
bool        XCopyFile(const char* source, const char* target, bool onlyWhenMissing);
bool        ResetFileDate(const char* path);
bool        GetFileModifiedData(const char* path, T_FILETIME* time);
int32_t     CompareFileDate(const T_FILETIME* a, const T_FILETIME* b);
bool        FileDigest(const char* path, char* out);    // SHA-1 as 40 characters

// --- Folders
enum T_DIRECTORY_ENTRY : uint32_t
{
    ENTRY_FILE         = 0,
    ENTRY_FOLDER       = 1,     // before its contents
    ENTRY_FOLDER_LEFT  = 2,     // after its contents
};
constexpr uint32_t DIRECTORY_RECURSE   = 1;
constexpr uint32_t DIRECTORY_FULL_PATH = 4;     // recurses too

using T_DIRECTORY_FUNCTION = void (*)(const char* name, uint32_t kind, void* user);

struct T_DIRECTORY_LIST;        // a listing in progress

bool        DirectoryExists(const char* path);
bool        RemoveEmptyDirectory(const char* path);
bool        SetCurrentPath(const char* path);           // a value of the calling thread
bool        GetCurrentPath(char* buffer512);
bool        SetCurrentDrive(uint32_t drive);            // 1 = A:
uint32_t    GetCurrentDrive();
void        ApplyFuncToDirectory(const char* folder, const char* pattern, T_DIRECTORY_FUNCTION function, uint32_t flags, void* user);
const char* FindFirstDirectory(const char* folder, T_DIRECTORY_LIST** listing, char* name);     // files only
const char* FindNextDirectory(T_DIRECTORY_LIST* listing, char* name);
void        CloseFindDirectory(T_DIRECTORY_LIST* listing);
bool        MakeEntireDirectory(const char* path);
int32_t     XRemoveDirectory(const char* path);         // with all that is in it; 0 or an error number
bool        CopyDirectory(const char* source, const char* target, const char* pattern);
std::vector<std::string> ListFilesBelow(const std::string& folder);     // which ends in "\"; by their paths from there
int32_t     FindPathComponent(char* out, const char* path, const char* folder);
int32_t     CutPathAtComponent(char* out, const char* path, const char* component);

// --- Drives
struct T_DISK_DRIVE : t_Node
{
    uint32_t fileSystemFlags;
    uint32_t number;            // 3 = C:
    uint32_t driveType;
    char     label[32];
};

void          InitDrives();
uint32_t      GetFreeDiskSpace(uint32_t drive, char* unit);
uint32_t      GetTotalDiskSpace(uint32_t drive, char* unit);
T_DISK_DRIVE* GetFirstDrive();
T_DISK_DRIVE* GetDriveByName(const char* name);
T_DISK_DRIVE* GetDriveByNumber(uint32_t number);
uint32_t      CountDrives();
