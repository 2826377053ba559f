// Title bars: icon, name, buttons and context menu; dragging moves the window.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"
#include "exec/core/table.h"
#include "exec/core/types.h"
#include "intuition/menu/menu.h"

struct t_Window;
struct T_REBUILD_NODE;
struct T_TEXTURE;

struct t_TitleBar_Object;

enum T_TITLE_CLICK : uint32_t
{
    TITLE_CLICKED   = 0,
    TITLE_ADD_ENTRY = 1,        // the object adds its entry to the context menu
};

enum T_TITLE_OBJECT_STATE : uint32_t
{
    TITLE_OBJECT_PRESSED = 0x1,
    TITLE_OBJECT_PLACED  = 0x2,
};

struct t_TitleBar_Object : t_Node
{
    T_RPOS      rect;
    uint32_t*   flagWord;       // shown when all bits of mask are set here
    uint32_t    mask;           // 0: always
    uint32_t    state;          // T_TITLE_OBJECT_STATE
    void      (*draw)(const t_Window* window, const T_RPOS* area, bool pressed);             // null: in the context menu only
    void      (*click)(t_Window* window, t_TitleBar_Object* object, uint32_t mode);         // T_TITLE_CLICK
    const char* title;
    t_Menu*     entry;          // while the context menu is built
};

enum T_TITLE_FLAGS : uint16_t
{
    TITLE_PRESSED   = 0x1,
    TITLE_DRAGGED   = 0x2,
    TITLE_COVERED   = 0x4,
    TITLE_HIDDEN    = 0x8,
};

struct T_TITLEBAR_HANDLER : t_Handler
{
    t_Menu                       context;       // "Title Context"
    T_LIST_OF<t_TitleBar_Object> objects;       // "Objects"
    T_TABLE_OF<T_RPOS>           visible;
    T_TEXTURE*                   texture;       // background; may be null
    T_REBUILD_NODE*              rebuild;
    t_TitleBar_Object*           pressed;
    const char*                  hoverTitle;    // shown as a hover text over the title
    uint16_t                     height;        // pixels
    uint16_t                     flags;         // T_TITLE_FLAGS
    int16_t                      dragX, dragY;  // window minus pointer at the press
    int16_t                      buttonsLeft;   // right end of the text area
    uint32_t                     activeColour;
};

// What a title bar answers to HANDLER_QUERY.
enum T_TITLE_QUERY : uintptr_t
{
    TITLE_QUERY_HEIGHT   = 0,
    TITLE_QUERY_MENU     = 1,
    TITLE_QUERY_CALLBACK = 2,
};

T_TITLEBAR_HANDLER* NewTitleBarHandler(t_Window* window);
T_TITLEBAR_HANDLER* FindTitleBar(t_Window* window);     // null without one
t_TitleBar_Object*  NewTitleBarBarObject(T_TITLEBAR_HANDLER* bar, uint32_t* flagWord, uint32_t mask, const char* title, uint32_t state);
void                HideTitleBar(t_Window* window);
void                UnHideTitleBar(t_Window* window);
void                SetTitleBarHoverTitle(t_Window* window, const char* text);
const char*         GetTitleBarHoverTitle(t_Window* window);
void                OpenTitleContextMenu(t_Window* window, int16_t x, int16_t y);
