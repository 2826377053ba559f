// Single files: whether they are there, how large and how old, copies and removal.
#include <cstring>
#include <string>
#include <vector>

#include "exec/core/log.h"
#include "exec/file/digest.h"
#include "exec/file/file.h"
#include "host/files/files.h"

bool XR_CreateFile(const char* path)
{
    if (WriteWholeFile(path, "", 0))
        return true;
    myprintf(0, "XR_CreateFile: Could not create file %s", path);
    return false;
}

bool FileExists(const char* path)
{
    // "a.txt" counts as present when only "a.txt.crf" is there, although XGetFileSize gives 0 for
    // it.
    return PlainFileExists(path) || PlainFileExists((std::string(path) + ".crf").c_str());
}

bool PlainFileExists(const char* path)
{
    T_FILE_INFO info;
    return GetFileInfo(path, &info) && !info.isFolder;
}

uint64_t XGetFileSize(const char* path)
{
    T_FILE_INFO info;
    // A missing file, a folder and an empty file all give 0.
    return GetFileInfo(path, &info) && !info.isFolder ? info.size : 0;
}

bool RemoveFile(const char* path)
{
    return DeleteHostFile(path);
}

const char* GetFileExtension(const char* name)
{
    // The search starts at the second character and stops at the first point: "a.tar.gz" gives
    // "tar.gz", ".profile" gives null. In a path, a point in a folder's name would count too.
    const char* point = name[0] ? strchr(name + 1, '.') : nullptr;
    return point ? point + 1 : nullptr;
}

bool XCopyFile(const char* source, const char* target, bool onlyWhenMissing)
{
    // An encrypted target also counts as present here, and a file is never copied onto itself;
    // both give false.
    return !(onlyWhenMissing && FileExists(target)) && !IsSameFile(source, target) && CopyWholeFile(source, target);
}

bool ResetFileDate(const char* path)
{
    return TouchHostFile(path);
}

bool GetFileModifiedData(const char* path, T_FILETIME* time)
{
    T_FILE_INFO info;
    if (!GetFileInfo(path, &info))
        return false;
    time->value = info.modified;
    return true;
}

int32_t CompareFileDate(const T_FILETIME* a, const T_FILETIME* b)
{
    // Gives 1, 0 or -1; a difference of the 64-bit values might not fit the result.
    return int32_t(a->value > b->value) - int32_t(a->value < b->value);
}

bool FileDigest(const char* path, char* out)
{
    std::vector<uint8_t> bytes;
    if (!ReadWholeFile(path, &bytes))
        return false;
    Sha1Hex(out, bytes.data(), bytes.size());
    return true;
}
