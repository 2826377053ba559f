// What the sources of the task bar share, and what a session does with it.
#pragma once

#include "intuition/session/task_bar.h"
#include "intuition/window/window.h"

struct t_Menu;

constexpr uint32_t ITEM_WINDOW_BUTTON = 0xFFE1;

enum T_TASKBAR_MENU : uint32_t              // item codes; the session's own choices are in task_bar_choices.cpp
{
    MENU_START           = 0xF000,
    MENU_SESSIONS        = 0xF001,
    MENU_WINDOW_CONTROLS = 0xF002,
    MENU_APPLICATIONS    = 0xF003,
    MENU_VIEWS           = 21,
};

// Choices, as the owner function hears of them.
enum T_TASKBAR_CHOICE : uint32_t
{
    CHOICE_NEW_SESSION = 1,
    CHOICE_QUIT        = 3,
    CHOICE_END_SESSION = 4,
    CHOICE_APPLICATION = 5,
    CHOICE_SESSION     = 6,
    CHOICE_CASCADE     = 16,
    CHOICE_TILE_ROWS   = 17,
    CHOICE_TILE_COLUMNS = 18,
    CHOICE_AUTO_HIDE   = 19,
    CHOICE_HIDE_ALL    = 20,
    CHOICE_ADD_VIEW    = 22,
    CHOICE_DELETE_VIEW = 23,
    CHOICE_VIEW_TYPE   = 24,
};

inline T_TASKBAR* TaskBarOf(const t_Window* window)
{
    return static_cast<T_TASKBAR*>(window->userData);
}

T_TASKBAR* CurrentTaskBar();                // null without one

// --- The bar
bool   IsVertical(const T_TASKBAR* bar);
T_RPOS PlaceOfTaskBar(const T_TASKBAR* bar);
void   LayoutTaskBar(T_TASKBAR* bar);
void   LayoutWindowButtons(T_TASKBAR* bar);
void   RenewWindowButtons(T_TASKBAR* bar);                // by the next layout, in the font that is chosen then
void   PlaceAreas(T_TASKBAR* bar);                      // of views and buttons
T_RPOS SeparatorOf(const T_TASKBAR* bar);               // nothing for a vertical bar
void   DrawTaskBar(t_Handler* part);
uint32_t TaskBarMouse(T_TASKBAR* bar, const T_MOUSE_MSG* message);
void   EndSeparatorDrag(T_TASKBAR* bar);
void   ClickWindowButton(T_TASKBAR* bar, const t_gadget* button, uint32_t action);
T_TASKBAR_VIEW* ViewAt(const T_TASKBAR* bar, int16_t x, int16_t y);
void   OpenStartMenu(T_TASKBAR* bar, int16_t x, int16_t y);

// --- Its menus
void BuildTaskBarMenus(t_Window* window, T_TASKBAR* bar);
void AddViewTypeToMenu(T_TASKBAR* bar, const char* name, uint32_t type);
void RefreshSessionsMenu();
void RebuildStartMenu();                    // the applications, from the current user's folder

// --- The session's
void     NewSessionTaskBar(uint16_t placement);
uint32_t TaskBarChoice(t_Window* window, uint32_t item, uint32_t message, void* data);
void     OpenTaskBarSetup();
void     RestoreTaskBar();                  // its menus and views
void     SaveTaskBarSetup();
void     CloseTaskBar();
