// The scene tool's commands. Menus, keys and the tool bar send the same item codes; the mouse modes and the axes have
// theirs in config.h.
#pragma once

#include <cstdint>

enum T_WORLD_ITEM : uint32_t
{
    ITEM_MATERIALS = 0x200, ITEM_FIT_SELECTION, ITEM_FIT_VIEW, ITEM_FIT_SELECTION_ALL, ITEM_FIT_ALL, ITEM_MAXIMISE, ITEM_SELECT_WINDOW,
    ITEM_LIGHTS, ITEM_AXES, ITEM_NORMALS,
    ITEM_WIRE_FRAME = 0x210, ITEM_ENVIRONMENT, ITEM_SMOOTH_GROUPS, ITEM_POSITION, ITEM_ANIMATE,
    ITEM_RESET = 0x400, ITEM_OPEN, ITEM_SAVE, ITEM_SAVE_AS, ITEM_REOPEN, ITEM_PREFERENCES, ITEM_SUMMARY, ITEM_EXIT,
    ITEM_SELECT_ALL = 0x500, ITEM_SELECT_NONE, ITEM_SELECT_INVERT, ITEM_PROPERTIES, ITEM_CREATE_GRID,
    ITEM_KEYBOARD    = 0x600, ITEM_WIND_WAVES,
    ITEM_RECENT_FILE = 0x1002,
    ITEM_STATISTICS  = 0xABCD,      // the three coordinates follow
    ITEM_FRAME       = 0xDB01,
    ITEM_FILE_MENU   = 0xE000,

    // These go to the viewport that has the keyboard.
    ITEM_LEFT_VIEW = 0x215, ITEM_RIGHT_VIEW, ITEM_TOP_VIEW, ITEM_BOTTOM_VIEW, ITEM_FRONT_VIEW,
    ITEM_PERSPECTIVE_VIEW = 0x220, ITEM_VIEW_OPTIONS, ITEM_CAMERAS,
    ITEM_CRASH_TEST       = 0x224,
};

// Of the bank "AppWorldIcons", where a window or a list shows them.
enum T_WORLD_ICON : uint16_t
{
    ICON_GLOBE = 0, ICON_RESET = 3, ICON_MATERIALS = 4, ICON_GET_MATERIAL = 5, ICON_VIEWS = 11, ICON_POINT_LIGHT = 14, ICON_LIST = 30,
    ICON_OBJECT = 36, ICON_SUN = 38, ICON_LINK = 48, ICON_BULB = 50, ICON_ENVIRONMENT = 54,
};

constexpr int16_t TOOL_BAR_HEIGHT = 20;     // pixels, above and below the viewports
