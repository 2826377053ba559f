// The task bar along an edge of the screen: a button for each window with WF_TASKBAR, small live views, quick launch.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"
#include "exec/core/list.h"
#include "exec/core/types.h"
#include "intuition/window/message.h"

struct t_gadget;
struct t_Menu;
struct T_WINDOW_HANDLER;

enum T_TASKBAR_FLAGS : uint16_t
{
    TASKBAR_LEFT       = 0x2,
    TASKBAR_RIGHT      = 0x4,
    TASKBAR_TOP        = 0x8,
    TASKBAR_BOTTOM     = 0x10,
    TASKBAR_HIDDEN     = 0x100,
    TASKBAR_START_MENU = 0x200,         // open
    TASKBAR_AUTO_HIDE  = 0x400,
    TASKBAR_RETRACTED  = 0x800,
};

using T_TASKBAR_DRAW = void (*)(const T_RPOS* area);

struct T_TASKBAR_WINDOW : t_Node        // named like the window
{
    t_Window* window;
    t_gadget* button;
};

struct T_TASKBAR_VIEW_TYPE : t_Node
{
    T_TASKBAR_DRAW draw;
};

struct T_TASKBAR_VIEW : t_Node          // "View"
{
    T_RPOS         area;
    T_TASKBAR_DRAW draw;
    const char*    viewName;
    uint32_t       viewType;            // index among the view types
};

struct T_TASKBAR : t_Handler            // "TaskBar"; the window's user data points to it
{
    t_Menu*                     startMenu;
    T_LIST_OF<T_TASKBAR_WINDOW> windows;                // "Taskbar windows"
    t_List                      viewTypes;              // "View types"
    T_LIST_OF<T_TASKBAR_VIEW>   views;                  // "Views"
    T_RPOS                      viewArea;               // of one view
    t_Menu*                     viewsMenu;
    t_gadget*                   currentButton;          // of the active window
    T_TASKBAR_VIEW*             viewUnderMouse;
    t_Window*                   quickLaunch;
    t_WindowMessage             owner;                  // hears what the task bar does not handle
    uint32_t                    nextItemCode;           // of start-menu entries
    T_RPOS                      buttonArea;
    uint16_t                    flags;                  // T_TASKBAR_FLAGS
    int16_t                     screenWidth, screenHeight;
    int16_t                     barHeight, barWidth;    // of a horizontal and a vertical bar
    int16_t                     quickLaunchWidth, viewsWidth;
    int16_t                     dragX;                  // pointer, less what the separator leaves to its left
};

t_Window*  NewTaskBar(T_WINDOW_HANDLER* windows, t_WindowMessage owner, uint16_t placement);
T_TASKBAR* FindTaskBarHandler();        // null without one, which is logged
uint16_t   GetTaskBarPlacement();       // its edge, and whether it hides by itself: T_TASKBAR_FLAGS
bool       HideTaskBar();               // both return whether it was hidden
bool       ShowTaskBar();

void AddTaskBarWindow(t_Window* window);
void RemoveTaskBarWindow(t_Window* window);
void LetTaskBarFollowPointer();         // once a frame, for a bar that hides by itself

T_TASKBAR_VIEW* AddTaskBarView(t_Window* taskBar);
void            SetTaskBarView(T_TASKBAR* taskBar, T_TASKBAR_VIEW* view, uint32_t type);
void            AddViewType(t_Window* taskBar, T_TASKBAR_DRAW draw, const char* name);
void            AddTaskBarViewTypes(t_Window* taskBar);
void            FreeViewBuffers();
void            OpenQuickLaunch();
void            CloseQuickLaunch();
