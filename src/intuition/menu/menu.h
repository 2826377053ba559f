// Menus: trees of items. A window's menu strip is one of its parts; an opened menu is a box that the screen's handler
// "menubox" draws and drives, and that can be torn off into a small window. A choice calls the window's message
// function with the item code and ACT_LMOUSE_UP.
//
//     T_MENU_HANDLER* strip = NewMenuHandler(window);
//     t_Menu* file = NewMenu(strip, "File", {.hotKey = 'F'});
//     NewMenuItem(strip, "Open", {.parent = file, .itemCode = ITEM_OPEN, .hotKey = 'O'});
#pragma once

#include <cstdint>

#include "exec/Platform/time.h"
#include "exec/core/handler.h"
#include "exec/core/list.h"
#include "exec/core/table.h"
#include "exec/core/text.h"
#include "exec/core/types.h"

struct t_Menu;
struct T_REBUILD_NODE;
struct T_TEXTURE_BANK;
struct t_Window;

constexpr uint16_t NODE_MENU = 34;

enum T_MENU_TYPE : uint16_t
{
    MENU_TITLE     = 0,     // in a strip, or the root of a context menu
    MENU_ITEM      = 1,
    MENU_SUBMENU   = 2,
    MENU_SEPARATOR = 3,     // in a strip: a new row
    MENU_CHILD_ICON   = 4,  // icon and title-bar buttons of a maximised child window, in its parent's strip
    MENU_CHILD_BUTTON = 5,
};

enum T_MENU_FLAGS : uint16_t
{
    MENU_DISABLED    = 0x1,
    MENU_HIGHLIGHTED = 0x2,     // while it is drawn
    MENU_CHECKED     = 0x4,
    MENU_RADIO       = 0x8,     // the selected one of its group
    MENU_ADD_HEAD    = 0x10,    // at creation: first of its list
    MENU_NO_DRAG     = 0x20,    // the box has no strip to tear it off by
    MENU_INSERT      = 0x40,    // at creation: before the given item
    MENU_BOLD        = 0x80,
    MENU_ITALICS     = 0x100,
    MENU_CLIPPED     = 0x200,
    MENU_DRAGGED     = 0x400,   // its box is torn off now; in a strip: pressed
    MENU_COPY        = 0x800,   // made by a tear-off
    MENU_OPEN        = 0x1000,  // its box is shown
    MENU_OWNS_ICONS  = 0x2000,  // the icon bank is released with the item
};

using T_MENU_DRAW = void (*)(t_Menu* item, uint32_t colour);

// The result matters for items that are not of type MENU_ITEM: non-zero closes the menus.
using T_MENU_CALLBACK = uint32_t (*)(t_Window* window, uint32_t item, uint32_t action, void* menu);

struct t_Menu : t_Node
{
    T_RPOS            rect;             // the item itself
    T_RPOS            box;              // the box of its children
    T_LIST_OF<t_Menu> items;            // "ItemList"
    STRING            text;             // also the node's name
    STRING            rightText;        // the shortcut, at the right end
    T_TEXTURE_BANK*   iconBank;         // null: no icon
    t_Menu*           openChild;        // whose box is shown
    t_Menu*           highlighted;      // child under the pointer or the keyboard's cursor
    t_Menu*           source;           // a torn-off copy shows this item's name and flags
    t_Menu*           copies;           // the first copy of this item
    t_Menu*           nextCopy;         // of the same source
    T_MENU_DRAW       draw;             // in place of the usual look
    void*             drawData;
    uint32_t          itemCode;
    uint16_t          flags;            // T_MENU_FLAGS
    uint16_t          menuType;         // T_MENU_TYPE
    uint16_t          radioGroup;       // 0: none
    int16_t           underline;        // pixels from the text's start to the hot key
    int16_t           icon;             // -1: none
    uint16_t          ownsDrawData;
    char              hotKey;
    int8_t            hotKeyPosition;   // bytes into the text; -1: none
    uint8_t           value;            // the creator's own
};

// Zero bytes are a valid start.
struct T_MENUOBJECTINIT
{
    t_Menu*         parent;         // for a MENU_TITLE the new menu is stored here
    t_Menu*         before;         // with MENU_INSERT
    t_List*         list;           // null: the parent's items
    T_TEXTURE_BANK* iconBank;
    const char*     rightText;
    uint32_t        itemCode;
    uint16_t        type;           // T_MENU_TYPE
    uint16_t        flags;          // T_MENU_FLAGS
    uint16_t        radioGroup;
    int16_t         icon;
    char            hotKey;
    uint8_t         value;
};

enum T_MENU_STRIP_FLAGS : uint16_t
{
    MENU_STRIP_COVERED  = 0x1,
    MENU_STRIP_KEYBOARD = 0x2,      // opened from the keyboard
    MENU_STRIP_HIDDEN   = 0x4,
};

struct T_MENU_HANDLER : t_Handler
{
    T_LIST_OF<t_Menu>  menus;       // "menu"
    T_TABLE_OF<T_RPOS> visible;
    t_Menu*            highlighted;
    T_REBUILD_NODE*    rebuild;
    uint16_t           height;      // pixels
    uint16_t           offset;      // strip top minus window top
    uint16_t           flags;       // T_MENU_STRIP_FLAGS
    t_Window*          child;       // maximised, with its icon and buttons in the strip
    t_List             tornOff;     // in the window of a torn-off menu: a copy of that menu
};

T_MENU_HANDLER* NewMenuHandler(t_Window* window);
T_MENU_HANDLER* CreateMenuHandler(t_List* handlers, void* userData);    // without a strip
t_Node*         NewMenuObject(T_MENU_HANDLER* handler, const char* text, const T_MENUOBJECTINIT& init);   // MENU_SUBMENU: its items
t_Menu*         AddMenuItem(t_Menu* menu, const char* text, const T_MENUOBJECTINIT& init);     // to a menu or context menu
t_Menu*         InitContextMenu(t_Menu* menu, const char* title);
void            FreeMenuItem(t_Node* item);         // destructor of item lists
void            OpenContextMenu(t_Menu* menu, int16_t x, int16_t y, const char* name, T_MENU_CALLBACK callback);

t_Menu* FindMenuByItemCode(t_Menu* menu, uint32_t itemCode);
t_Menu* FindMenuInHandler(T_MENU_HANDLER* handler, uint32_t itemCode);
bool    FindModMenuFlags(t_Menu* menu, uint32_t itemCode, uint16_t flags, uint32_t value, uint32_t mask);
void    SetAllMenuItemFlags(t_Menu* menu, uint16_t flags, bool set);
void    SetMenuItemRightText(t_Menu* item, const char* text);
void    HideMenuStrip(t_Window* window);
void    ShowMenuStrip(t_Window* window);

// --- The box of the screen's open menu
enum T_MENU_BOX_FLAGS : uint16_t
{
    MENU_BOX_OPEN     = 0x1,
    MENU_BOX_OVER     = 0x2,        // the pointer is over it
    MENU_BOX_KEYBOARD = 0x4,        // until the pointer moves
    MENU_BOX_DRAGGED  = 0x8,
};

struct T_MENU_BOX_HANDLER : t_Handler
{
    t_Menu*         root;
    t_Menu*         menu;           // for which it was opened
    t_Handler*      owner;          // the strip, or null
    t_Window*       window;         // gets the choice
    T_MENU_CALLBACK callback;
    T_TIMEUNIT      rest;           // since the pointer last moved
    uint16_t        x, y;
    uint16_t        flags;          // T_MENU_BOX_FLAGS
    int16_t         dragX, dragY;   // box minus pointer
    int16_t         lastX, lastY;   // pointer at the last display pass
};

struct T_MENU_BOX_INIT
{
    t_Menu*         root;
    t_Handler*      owner;
    t_Window*       window;         // null: the active one
    T_MENU_CALLBACK callback;       // null: the window's message function
    int16_t         x, y;
};

T_MENU_BOX_HANDLER* NewMenuBoxHandler(t_List* displayHandlers);
void                OpenMenuBox(const T_MENU_BOX_INIT& init);
void                GetNewMenuBoxPos(t_Menu* menu, int16_t* outX, int16_t* outY, int16_t x, int16_t y);
void                GetNewMenuDetachBoxPos(t_Menu* menu, int16_t* outX, int16_t* outY, int16_t x, int16_t y);

// --- Torn off
t_Window* OpenMenuAsWindow(t_Window* window, t_Menu* menu, int16_t x, int16_t y);
void      ReopenMenuAsWindow(t_Window* window, t_Menu* menu);
t_Menu*   GetMenuOfWindow(const t_Window* window);      // that was torn off into it; null for any other window
