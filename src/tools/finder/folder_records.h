// What the Finder remembers of each folder that it has shown, and its settings: the block of the setup "AppFinder".
#pragma once

#include <array>
#include <map>
#include <string>

#include "exec/core/list.h"
#include "exec/core/types.h"
#include "tools/frame/record.h"

// Stored: the numbers are fixed.
enum T_FINDER_VIEW : uint16_t
{
    VIEW_LARGE_ICONS, VIEW_SMALL_ICONS, VIEW_LIST, VIEW_DETAILS, VIEW_TINY_ICONS, FINDER_VIEWS,
};

enum T_FINDER_DISPLAY : uint16_t
{
    SHOW_ARRANGED   = 0x1,      // objects can't be placed by hand
    SHOW_STATUS_BAR = 0x2,
    SHOW_TOOL_BAR   = 0x4,
    SHOW_ON_GRID    = 0x10,     // none was placed by hand
};

struct T_FOLDER_LOOK
{
    std::array<int16_t, 8> columns = {128, 64, 64, 64, 128, 128, 128, 128};       // widths
    uint16_t               display = 0;                 // T_FINDER_DISPLAY
    uint16_t               view = VIEW_LARGE_ICONS;
    uint16_t               sortMode = 0;                // T_SORT_MODE
};

// Where the user has put an object, in each of the two views with icons.
struct T_FINDER_POSITION
{
    static constexpr int16_t NONE = -8000;

    struct { int16_t x = NONE, y = NONE; } inView[2];
};

struct T_FINDER_FOLDER : t_Node         // named by its path
{
    std::string   path;
    T_RPOS        window;
    uint32_t      background;
    T_FOLDER_LOOK look;

    std::map<std::pair<std::string, uint16_t>, T_FINDER_POSITION> positions;      // by name and kind
};

class cFinderSettings
{
public:
    cFinderSettings();
    ~cFinderSettings();

    void Read(cByteReader reader);      // what is damaged keeps its default
    void Write(cRecordWriter& writer) const;

    T_FINDER_FOLDER  NewFolder(const std::string& path) const;         // in no list
    T_FINDER_FOLDER* FindFolder(const std::string& path) const;
    T_FINDER_FOLDER* FinderObjectPositions(const std::string& path);   // made when it is missing
    void             ForgetFoldersBut(const std::string& path);

    T_LIST_OF<T_FINDER_FOLDER> folders;             // "finder dir list"
    T_FOLDER_LOOK              defaults;            // of new folders
    bool                       sameWindow = false;  // a folder opens in the window that shows it
};
