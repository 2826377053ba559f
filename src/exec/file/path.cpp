// Names and paths.
#include <cstring>

#include "exec/core/text.h"

static bool IsSeparator(char character)
{
    return character == '\\' || character == '/';
}

static void CopyPart(char* destination, const char* start, size_t length)
{
    // The two may overlap, as when StripPathAndExt shortens a name in its own buffer; memcpy would
    // not allow that.
    memmove(destination, start, length);
    destination[length] = 0;
}

// Behind the last separator. One in the first position leads no folder and doesn't count.
static const char* LastPart(const char* path)
{
    for (size_t i = strlen(path); i-- > 1;)
    {
        if (IsSeparator(path[i]))
            return path + i + 1;
    }
    return path;
}

// The point that begins the extension, or null.
static const char* ExtensionPoint(const char* name)
{
    return strrchr(LastPart(name), '.');
}

void StripPath(char* destination, const char* path)
{
    // A path that ends in a separator gives an empty name.
    const char* part = LastPart(path);
    CopyPart(destination, part, strlen(part));
}

void XGetPath(char* destination, const char* path)
{
    // Looks for backslashes alone, unlike the other functions here. "C:\Games\a.txt" gives
    // "C:\Games" without the separator, and a path without a backslash gives an empty text.
    const char* separator = strrchr(path, '\\');
    CopyPart(destination, path, separator ? separator - path : 0);
}

void StripExt(char* destination, const char* name)
{
    // Just the last part is searched, so the point in "maps.old\first" doesn't cut the folder's
    // name.
    const char* point = ExtensionPoint(name);
    CopyPart(destination, name, point ? point - name : strlen(name));
}

void GetExtension(char* destination, const char* name)
{
    // "a.tar.gz" gives "GZ"; a name without a point gives an empty text.
    const char* point = ExtensionPoint(name);
    CopyPart(destination, point ? point + 1 : "", point ? strlen(point + 1) : 0);
    ToUpper(destination);
}

void StripPathAndExt(char* destination, const char* path)
{
    StripPath(destination, path);
    StripExt(destination, destination);
}

bool ExtensionExists(const char* name)
{
    return ExtensionPoint(name) != nullptr;
}

void AddBackSlashToPath(char* path)
{
    // The buffer needs room for one more character. An empty path becomes a single backslash.
    const size_t length = strlen(path);
    if (length == 0 || !IsSeparator(path[length - 1]))
        strcpy(path + length, "\\");
}

void StripTrailingSlash(char* path)
{
    const size_t length = strlen(path);
    if (length > 0 && IsSeparator(path[length - 1]))
        path[length - 1] = 0;
}

// Points into the path itself, so nothing is copied. "C:\Games\Maps\" gives "Maps\", with its
// separator, and three characters or fewer come back whole.
const char* GetPathPartial(const char* path)
{
    constexpr size_t DRIVE_ROOT_LENGTH = 3;

    const size_t length = strlen(path);
    if (length <= DRIVE_ROOT_LENGTH)
        return path;

    // The last character may be the separator that ends the path.
    size_t start = length - 1;
    while (start > 0 && !IsSeparator(path[start - 1]))
        --start;
    return path + start;
}
