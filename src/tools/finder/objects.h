// What a Finder shows: drives, folders, files, shortcuts and plug-ins, and the places that hold them.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "exec/core/types.h"

struct T_TEXTURE_BANK;

// Two places are no folders. These are their paths in every language.
constexpr const char* COMPUTER_PATH = "My Computer";
constexpr const char* DESKTOP_PATH  = "Desktop";

std::string RealFolderOf(const std::string& place);         // empty for the computer

// Stored in shortcuts and folder records: the numbers are fixed.
enum T_OBJECT_KIND : uint16_t
{
    OBJECT_DRIVE = 2, OBJECT_FOLDER, OBJECT_FILE, OBJECT_SHORTCUT, OBJECT_APPLICATION, OBJECT_COMPUTER,
};

// Of the bank "AppFinderIcons".
enum T_FINDER_ICON : uint16_t
{
    ICON_COMPUTER = 1, ICON_DESKTOP, ICON_FOLDER, ICON_OPEN_FOLDER, ICON_FILE, ICON_DISK, ICON_REMOVABLE_DISK, ICON_CD, ICON_NETWORK_DISK,
    ICON_PARENT = 14, ICON_SHORTCUT_MARK,
};

// --- Shortcuts, the files ".short"
struct T_SHORTCUT
{
    std::string name;           // of the target; of an application its name or its library's
    std::string folder;         // that holds the target
    std::string secondText;     // only kept, as the flags
    std::string iconBank;
    uint16_t    icon = 0;
    uint16_t    flags = 0;
    uint16_t    kind = 0;       // T_OBJECT_KIND, unchecked
};

std::optional<T_SHORTCUT> FinderReadShortcut(const std::string& path);
bool                      FinderWriteShortcut(const std::string& path, const T_SHORTCUT& shortcut);

// --- Files that another tool names and draws
class cFinderObjectPreview
{
public:
    virtual ~cFinderObjectPreview() = default;
    virtual std::string Name() const = 0;               // empty: the file's
    virtual void        Draw(const T_RPOS& area) = 0;
};

using T_PREVIEW_FACTORY = std::unique_ptr<cFinderObjectPreview> (*)(const std::string& path);      // may give null
void SetFinderPreviewFactory(const std::string& extension, T_PREVIEW_FACTORY factory);              // small letters; null: none

// --- Objects

// Places in a view count in 32 bits: a list of details is longer than any gadget.
struct T_VIEW_RECT
{
    int32_t x = 0, y = 0, w = 0, h = 0;

    bool Overlaps(const T_VIEW_RECT& other) const
    {
        return x < other.x + other.w && other.x < x + w && y < other.y + other.h && other.y < y + h;
    }
};

struct T_FINDER_OBJECT
{
    std::string     name;                   // as on the disk; a drive's is its root
    std::string     label;                  // as shown
    T_OBJECT_KIND   kind = OBJECT_FILE;
    uint64_t        size = 0;               // bytes; of a drive all its space
    uint64_t        freeSpace = 0;
    T_TEXTURE_BANK* iconBank = nullptr;
    uint16_t        icon = ICON_FILE;

    std::shared_ptr<T_SHORTCUT>           shortcut = {};
    std::shared_ptr<cFinderObjectPreview> preview = {};

    // In its view
    T_VIEW_RECT              iconRect = {};
    T_VIEW_RECT              labelRect = {};
    std::vector<std::string> lines = {};    // of a label below its icon
    bool                     marked = false;
    bool                     wasMarked = false;     // before the rubber band

    bool IsOnDisk() const { return kind != OBJECT_DRIVE && kind != OBJECT_COMPUTER; }
    bool Touches(const T_VIEW_RECT& area) const { return iconRect.Overlaps(area) || labelRect.Overlaps(area); }
};

// False when the folder can't be read.
bool ScanPlace(const std::string& place, const std::string& pattern, T_TEXTURE_BANK* icons, std::vector<T_FINDER_OBJECT>* objects);

enum T_SORT_MODE : uint16_t     // stored
{
    SORT_BY_NAME  = 0,
    SORT_BY_SIZE  = 2,          // the largest first
    SORT_REVERSED = 0x8000,
};
void SortObjects(std::vector<T_FINDER_OBJECT>* objects, uint16_t mode);     // each kind among itself

std::string MakeReadable(std::string name);     // "notes.TXT" becomes "Notes.Txt"
