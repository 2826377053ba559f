/*
 * Splits, joins and resolves paths as strings. Splitting takes either slash as a separator, while
 * joining puts in a backslash. FullPath builds on the other functions: it joins the path to a
 * base, brings it into drive form and then walks through its parts, going up with FolderOf at
 * "..".
 */
#include "tools/frame/paths.h"

#include <algorithm>

#include "exec/core/text.h"
#include "host/files/files.h"

constexpr size_t ROOT_LENGTH = 3;       // "C:\"

static bool HasDrive(const std::string& path)
{
    // "C:" and "C:\x" have a drive, but "C:x" hasn't: there the colon is just part of a name.
    return path.size() >= 2 && path[1] == ':' && (path.size() == 2 || path[2] == '\\' || path[2] == '/');
}

bool IsFullPath(const std::string& path)
{
    return HasDrive(path) || path.starts_with('/');
}

std::string ChildPath(const std::string& folder, const std::string& name)
{
    return folder.ends_with('\\') ? folder + name : folder + '\\' + name;
}

std::string JoinPath(const std::string& folder, const std::string& name)
{
    return folder.empty() || IsFullPath(name) ? name : ChildPath(folder, name);
}

std::string FullPath(const std::string& path, const std::string& base)
{
    std::string whole = JoinPath(base.empty() ? GetCurrentFolder() : base, path);
    if (!HasDrive(whole))
        whole = ToEnginePath(whole.c_str());
    // Comes after ToEnginePath, which gets the path with its own slashes; the loop below splits at
    // backslashes only.
    std::ranges::replace(whole, '/', '\\');

    // "c:\a\.\b\..\d" grows here as C:\, C:\a, C:\a\b, C:\a and ends as "C:\a\d".
    std::string result = {ToUpperChar(whole[0]), ':', '\\'};
    for (size_t start = ROOT_LENGTH; start < whole.size();)
    {
        const size_t      end  = std::min(whole.find('\\', start), whole.size());
        const std::string part = whole.substr(start, end - start);
        // At the root ".." changes nothing, as FolderOf("C:\") is "C:\" again. Empty parts, from
        // doubled separators, are dropped.
        if (part == "..")
            result = FolderOf(result);
        else if (!part.empty() && part != ".")
            result += result.ends_with('\\') ? part : '\\' + part;
        start = end + 1;
    }
    return result;
}

std::string FolderOf(const std::string& path)
{
    const size_t separator = path.find_last_of("\\/");
    if (separator == std::string::npos)
        return {};
    // In "C:\a" the separator is at 2, yet 3 characters stay, so that the root keeps its
    // backslash.
    return path.substr(0, HasDrive(path) ? std::max(separator, ROOT_LENGTH) : separator);
}

std::string NameOf(const std::string& path)
{
    // Without a separator npos + 1 wraps to 0, and the whole path is the name.
    return path.substr(path.find_last_of("\\/") + 1);
}

// A point in front hides a file, and begins no extension.
static size_t PointOfExtension(const std::string& name)
{
    const size_t point = name.rfind('.');
    return point == 0 ? std::string::npos : point;
}

std::string BareNameOf(const std::string& path)
{
    const std::string name = NameOf(path);
    return name.substr(0, PointOfExtension(name));
}

std::string ExtensionOf(const std::string& path)
{
    const std::string name      = NameOf(path);
    const size_t      point     = PointOfExtension(name);
    std::string       extension = point == std::string::npos ? "" : name.substr(point + 1);
    ToLower(extension.data());
    return extension;
}

// "Sunset 1.5" and "St. Moritz" have none.
std::string WithExtension(const std::string& path, const std::string& extension)
{
    const std::string own      = ExtensionOf(path);
    const auto        isLetter = [](char character) { return character >= 'a' && character <= 'z'; };
    const bool        hasOne   = std::ranges::any_of(own, isLetter) && own.find(' ') == std::string::npos;
    return hasOne ? path : path + '.' + extension;
}
