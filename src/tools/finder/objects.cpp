/*
 * Turns a place into a list of objects and puts such a list in order. ScanPlace makes an object
 * for each drive of the computer, or for each folder and matching file that the real folder holds;
 * a file's extension then decides whether it becomes an application, a shortcut or an object with
 * a preview. Previews come from factories in a table shared by all scans, so a factory must be set
 * before the scan that needs it. SortObjects is a separate step and compares the labels that
 * scanning has made.
 */
#include "tools/finder/objects.h"

#include <algorithm>
#include <map>

#include "exec/exec.h"
#include "host/files/files.h"
#include "intuition/application/extension.h"
#include "intuition/session/session.h"
#include "intuition/session/user.h"
#include "tools/frame/paths.h"
#include "tools/frame/texts.h"

static std::map<std::string, T_PREVIEW_FACTORY> s_previewFactories;

void SetFinderPreviewFactory(const std::string& extension, T_PREVIEW_FACTORY factory)
{
    // Null is never stored, so TakePreview can call what it finds without a test. Objects scanned
    // earlier keep their previews.
    if (factory)
        s_previewFactories[extension] = factory;
    else
        s_previewFactories.erase(extension);
}

std::string RealFolderOf(const std::string& place)
{
    if (place == DESKTOP_PATH)
        return FullPath(MakeUserPath(_SessionBase.userName, "Desktop"));
    return place == COMPUTER_PATH ? std::string() : place;
}

std::string MakeReadable(std::string name)
{
    name[0] = ToUpperChar(name[0]);
    // Only what follows the last point changes: "read.me.TXT" becomes "Read.me.Txt". A point at
    // the start or the end begins no extension.
    if (const size_t point = name.rfind('.'); point != std::string::npos && point > 0 && point + 1 < name.size())
    {
        ToLower(&name[point]);
        name[point + 1] = ToUpperChar(name[point + 1]);
    }
    return name;
}

// --- Scanning

static T_FINDER_OBJECT DriveObject(const T_DISK_DRIVE& drive, T_TEXTURE_BANK* icons)
{
    // Indexed by driveType, so the order matters; a type past the end takes the first icon.
    static constexpr uint16_t ICON_OF_TYPE[] = {ICON_FILE, ICON_DISK, ICON_REMOVABLE_DISK, ICON_DISK,
                                                ICON_NETWORK_DISK, ICON_CD, ICON_FILE};

    // Drives count from 1: number 3 gives 'C'.
    const char        letter = static_cast<char>('A' + drive.number - 1);
    const std::string root   = {letter, ':', '\\'};
    T_DISK_SPACE      space{};
    GetDiskSpace(root.c_str(), &space);
    return {.name = root, .label = Formatted("%s (%c:)", drive.label, letter), .kind = OBJECT_DRIVE,
            .size = space.total, .freeSpace = space.free,
            .iconBank = icons, .icon = ICON_OF_TYPE[drive.driveType < std::size(ICON_OF_TYPE) ? drive.driveType : 0]};
}

// One that can't be read stays a plain file.
static void TakeShortcut(T_FINDER_OBJECT* object, const std::string& path)
{
    const std::optional<T_SHORTCUT> shortcut = FinderReadShortcut(path);
    if (!shortcut)
        return;
    object->kind     = OBJECT_SHORTCUT;
    object->label    = BareNameOf(path);
    object->shortcut = std::make_shared<T_SHORTCUT>(*shortcut);
    object->iconBank = nullptr;         // found by its name when it is drawn: it may go at any time
}

static void TakePreview(T_FINDER_OBJECT* object, T_PREVIEW_FACTORY factory, const std::string& path)
{
    // A factory may give null or an empty name; then the label made from the file's name stays.
    object->preview = factory(path);
    if (object->preview && !object->preview->Name().empty())
        object->label = object->preview->Name();
}

static T_FINDER_OBJECT EntryObject(const std::string& folder, const T_FILE_INFO& entry, T_TEXTURE_BANK* icons)
{
    T_FINDER_OBJECT object{.name = entry.name, .label = MakeReadable(entry.name), .size = entry.size, .iconBank = icons};
    if (entry.isFolder)
    {
        object.kind = OBJECT_FOLDER;
        object.icon = ICON_FOLDER;
        return object;
    }
    const std::string extension = ExtensionOf(entry.name);
    // Bank and icon are replaced together, as an icon's number means something only within its
    // bank.
    if (const T_EXTENSION* known = FindExtension(extension.c_str()); known && known->iconBank)
    {
        object.iconBank = known->iconBank;
        object.icon     = known->icon;
    }
    // These two extensions are tested before the table, so a factory set for one of them isn't
    // asked.
    if (extension == "vix")
        object.kind = OBJECT_APPLICATION;
    else if (extension == "short")
        TakeShortcut(&object, ChildPath(folder, entry.name));
    else if (const auto factory = s_previewFactories.find(extension); factory != s_previewFactories.end())
        TakePreview(&object, factory->second, ChildPath(folder, entry.name));
    return object;
}

bool ScanPlace(const std::string& place, const std::string& pattern, T_TEXTURE_BANK* icons, std::vector<T_FINDER_OBJECT>* objects)
{
    objects->clear();
    if (place == COMPUTER_PATH)
    {
        for (const T_DISK_DRIVE* drive = GetFirstDrive(); drive; drive = NextOf(drive))
            objects->push_back(DriveObject(*drive, icons));
        return true;
    }
    // Added before the folder is read, so the desktop still holds the computer when the result is
    // false.
    if (place == DESKTOP_PATH)
        objects->push_back({.name = COMPUTER_PATH, .label = COMPUTER_PATH, .kind = OBJECT_COMPUTER,
                            .iconBank = icons, .icon = ICON_COMPUTER});

    const std::string        folder = RealFolderOf(place);
    std::vector<T_FILE_INFO> entries;
    if (!ListFolder(folder.c_str(), &entries))
        return false;
    objects->reserve(entries.size() + 1);
    // Folders are listed whatever the pattern, which applies to files alone.
    for (const T_FILE_INFO& entry : entries)
        if (entry.isFolder || MatchesPattern(entry.name.c_str(), pattern.c_str()))
            objects->push_back(EntryObject(folder, entry, icons));
    return true;
}

// --- Sorting

void SortObjects(std::vector<T_FINDER_OBJECT>* objects, uint16_t mode)
{
    // Any mode but SORT_BY_NAME, the reversing bit aside, sorts by size.
    const bool bySize = (mode & ~SORT_REVERSED) != SORT_BY_NAME;
    // The computer has the highest number of the kinds but has to come first.
    const auto rank   = [](const T_FINDER_OBJECT& object) { return object.kind == OBJECT_COMPUTER ? 0 : int{object.kind}; };
    const auto before = [bySize](const T_FINDER_OBJECT& a, const T_FINDER_OBJECT& b)
    {
        // Equal sizes, such as those of empty files, fall back to the label.
        return bySize && a.size != b.size ? a.size > b.size : CompareNoCase(a.label.c_str(), b.label.c_str()) < 0;
    };
    std::ranges::stable_sort(*objects, [&](const T_FINDER_OBJECT& a, const T_FINDER_OBJECT& b)
    {
        // Compared before the reversing bit is looked at, so the kinds keep their order in both
        // directions.
        if (rank(a) != rank(b))
            return rank(a) < rank(b);
        // Reversed by swapping the two, not by negating the result: equal objects must give false
        // both ways for the sort to be valid.
        return mode & SORT_REVERSED ? before(b, a) : before(a, b);
    });
}
