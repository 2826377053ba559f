// Paths put together from folders and names, and paths taken apart at one of their folders.
#include <cstring>
#include <string>

#include "exec/file/file.h"
#include "exec/resource/resource.h"

namespace
{
// The text behind a path that a function hands out; one a function and thread.
struct T_PATH_RESULT
{
    std::string text;
    STRING      string;
};

STRING* HandOut(T_PATH_RESULT* result, std::string path)
{
    result->text   = std::move(path);
    // Must follow the move, because it points into the text now held by the result. The size
    // counts the terminator: "C:\a" gives 5.
    result->string = {result->text.data(), uint32_t(result->text.size() + 1)};
    return &result->string;
}

bool IsSeparator(char c) { return c == '\\' || c == '/'; }

void EndWithSeparator(std::string* path)
{
    // An empty path stays empty; a separator would turn it into one that starts at the root.
    if (!path->empty() && !IsSeparator(path->back()))
        *path += '\\';
}

struct T_FOLDER_PLACE
{
    std::string path;       // without its extension
    size_t      start;      // of "<folder>\" as whole parts; npos when the path doesn't have it
    size_t      end;
};

T_FOLDER_PLACE FindFolder(const char* path, const char* folder)
{
    T_FOLDER_PLACE place{path, std::string::npos, 0};
    StripExt(place.path.data(), path);
    // StripExt wrote a shorter text into the string's buffer, but the string still has its old
    // size. Without the cut the search would run over what is left behind the terminator.
    place.path.resize(strlen(place.path.c_str()));

    std::string wanted = folder;
    // The separator makes only whole parts match: "Res" isn't found in "Resources\". It also means
    // that the last part of a path is not found unless a separator follows it.
    EndWithSeparator(&wanted);
    for (size_t start = 0; start + wanted.size() <= place.path.size(); ++start)
    {
        // The other end of the same rule: "Data" isn't found within "MyData\". Case doesn't
        // matter, and the leftmost match wins.
        const bool partStart = start == 0 || IsSeparator(place.path[start - 1]);
        if (partStart && CompareNoCase(place.path.substr(start, wanted.size()).c_str(), wanted.c_str()) == 0)
        {
            place.start = start;
            place.end   = start + wanted.size();
            break;
        }
    }
    return place;
}
}

STRING* MakeFilename(const char* folder, const char* name)
{
    thread_local T_PATH_RESULT result;
    std::string path = folder;
    EndWithSeparator(&path);
    // The path is complete before the old result is replaced, so the arguments may point into an
    // earlier one. Nothing is added behind the name, unlike in MakePath.
    return HandOut(&result, path + name);
}

STRING* MakePath(const char* base, const char* part1, const char* part2)
{
    thread_local T_PATH_RESULT result;
    std::string path = base;
    EndWithSeparator(&path);
    for (const char* part : {part1, part2})
    {
        if (part)
            path += part;
        // Adds nothing after a null part, as the path already ends in a separator: "C:\" with only
        // "a" gives "C:\a\".
        EndWithSeparator(&path);
    }
    return HandOut(&result, path);
}

STRING* MakePathFromRoot(const char* name)
{
    return MakePath(TextOf(_ResourceBase.rootPath), name);
}

STRING* MakePathFromSystem(const char* name)
{
    return MakePath(GetResourceFolder(), name);
}

STRING* MakePathFromResources(const char* name)
{
    return MakePath(GetResourceFolder(), "Resources", name);
}

int32_t FindPathComponent(char* out, const char* path, const char* folder)
{
    const T_FOLDER_PLACE place = FindFolder(path, folder);
    // For "C:\Game\Data\x.txt" and "Data" this copies "x" and returns 13. When the folder isn't
    // found, end is 0 and the whole path is copied without its extension.
    strcpy(out, place.path.c_str() + place.end);
    return place.start == std::string::npos ? -1 : int32_t(place.end);
}

int32_t CutPathAtComponent(char* out, const char* path, const char* component)
{
    const T_FOLDER_PLACE place = FindFolder(path, component);
    // The same path cut at "Data" gives "C:\Game\" and 8. When nothing is found, start is npos and
    // substr keeps the whole path; only the -1 tells the difference.
    strcpy(out, place.path.substr(0, place.start).c_str());
    return place.start == std::string::npos ? -1 : int32_t(place.start);
}
