/*
 * Names, finds and deletes the copies of a picture that are kept for different screen sizes. Paths
 * are built from the original's folder, an aspect folder and a size folder, and the same scheme is
 * used for looking up and for storing. The current screen comes from _PicassoBase, which must
 * therefore be set up before a lookup. A search reads the folders on disk at each call, so nothing
 * here has to be kept up to date.
 */
#include "picasso/images/bitmap_variants.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <numeric>
#include <vector>

#include "exec/file/file.h"
#include "host/files/files.h"
#include "picasso/images/bitmap.h"
#include "picasso/picasso_base.h"

namespace
{
constexpr std::array ASPECT_FOLDERS = {"aspect_4.3", "aspect_16.10", "aspect_16.9"};
// One index is used for both tables, so their entries must also stand in the same order.
static_assert(ASPECT_FOLDERS.size() == std::size(ASPECT_RATIOS));

using T_ASPECT_ORDER = std::array<uint32_t, ASPECT_FOLDERS.size()>;

std::string FolderOf(const std::string& path)
{
    // Without a backslash find_last_of gives npos, and adding 1 wraps to 0: the folder is then
    // empty.
    return path.substr(0, path.find_last_of('\\') + 1);
}

std::string VariantPath(const std::string& path, uint32_t aspect, T_SIZE size)
{
    const std::string folder = FolderOf(path);
    return folder + ASPECT_FOLDERS[aspect] + "\\" + std::to_string(size.width) + "x" + std::to_string(size.height) + "\\" +
           path.substr(folder.size());
}

// The aspect folders, the one nearest to the screen's ratio first.
T_ASPECT_ORDER NearestAspects()
{
    const T_SIZE   screen = ScreenSize();
    const float    ratio = float(screen.width) / float(screen.height);
    const auto     distance = [=](uint32_t aspect) { return std::fabs(ASPECT_RATIOS[aspect] - ratio); };
    T_ASPECT_ORDER order;
    std::iota(order.begin(), order.end(), 0);
    // Ratios that are equally near keep the order of the table.
    std::stable_sort(order.begin(), order.end(), [=](uint32_t a, uint32_t b) { return distance(a) < distance(b); });
    return order;
}

// "1024x768"; zeros for other names.
T_SIZE ParseSize(const std::string& name)
{
    T_SIZE size = {};
    int    end = 0;
    // The %n isn't counted in the result and is set only after both numbers were read, so the
    // count must be tested before end is used. Text after the size, as in "1024x768old", makes the
    // name invalid. Five digits at most keep each number well within 32 bits.
    return sscanf(name.c_str(), "%5ux%5u%n", &size.width, &size.height, &end) == 2 && !name[size_t(end)] ? size : T_SIZE{};
}

std::vector<std::string> FoldersIn(const std::string& folder)
{
    std::vector<T_FILE_INFO> entries;
    std::vector<std::string> folders;
    ListFolder(folder.c_str(), &entries);
    for (const T_FILE_INFO& entry : entries)
    {
        if (entry.isFolder)
            folders.push_back(entry.name);
    }
    return folders;
}

uint64_t AreaOf(T_SIZE size)
{
    // Two numbers of five digits can multiply to almost 10^10, which 32 bits can't hold.
    return uint64_t{size.width} * size.height;
}
}

T_SIZE ScreenSize()
{
    const T_PICASSO_BASE* base = _PicassoBase;
    return {uint32_t(base->x1 - base->x0), uint32_t(base->y1 - base->y0)};
}

std::string ScreenVariantPath(const std::string& path)
{
    return VariantPath(path, GetScreenAspectIndex(), ScreenSize());
}

bool IsCurrentVariant(const std::string& variant, const std::string& path)
{
    T_FILE_INFO made, original;
    // Equal times count as current, and so does a variant whose original doesn't exist.
    return GetFileInfo(variant.c_str(), &made) && !made.isFolder &&
           (!GetFileInfo(path.c_str(), &original) || made.arrived >= original.arrived);
}

T_VARIANT FindOtherVariant(const std::string& path)
{
    // In each aspect folder only the largest size is tried. If the picture isn't there, the search
    // goes on with the next nearest ratio.
    for (const uint32_t aspect : NearestAspects())
    {
        T_SIZE largest = {};
        for (const std::string& name : FoldersIn(FolderOf(path) + ASPECT_FOLDERS[aspect]))
        {
            const T_SIZE size = ParseSize(name);
            if (AreaOf(size) >= AreaOf(largest))
                largest = size;
        }
        const std::string variant = VariantPath(path, aspect, largest);
        // An area of 0 means that the folder had no subfolder named like a size.
        if (AreaOf(largest) && PlainFileExists(variant.c_str()))
            return {variant, largest};
    }
    return {};
}

// --- Generated variants

namespace
{
bool IsShipped(const std::string& name)
{
    constexpr const char* SHIPPED[] = {"1600x1200", "1920x1080", "1920x1200"};
    return std::any_of(std::begin(SHIPPED), std::end(SHIPPED), [&](const char* size) { return CompareNoCase(name.c_str(), size) == 0; });
}
}

void ScanAutosizedBitmapFolders(const char* folder, const char* fileName)
{
    std::string path = folder;
    if (!path.ends_with('\\'))
        path += '\\';
    for (const std::string& name : FoldersIn(path))
    {
        // Folders whose names aren't sizes are left alone, so other content beside them survives.
        if (!AreaOf(ParseSize(name)) || IsShipped(name))
            continue;
        if (fileName)
            RemoveFile((path + name + "\\" + fileName).c_str());
        else
            XRemoveDirectory((path + name).c_str());
    }
}
