#include "exec/log.h"
#include "intuition/intuition_base.h"
#include "intuition/session/task_bar.h"
#include "intuition/window.h"

T_TASKBAR* FindTaskBarHandler()
{
    const T_WINDOW_HANDLER* handler = CurrentScreen()->windowHandler;
    if (handler && handler->taskBar)
        return static_cast<T_TASKBAR*>(handler->taskBar->userData);
    myprintf(1, "FindTaskBarHandler: Warning,No Taskbar.");
    return nullptr;
}

void AddTaskBarWindow(t_Window* window)
{
    if (!CurrentScreen()->windowHandler->taskBar)
        return;
    if (T_TASKBAR_WINDOW* entry = NewTailOf<T_TASKBAR_WINDOW>(&FindTaskBarHandler()->windows, window->name))
        entry->window = window;
}

void RemoveTaskBarWindow(t_Window* window)
{
    if (!CurrentScreen()->windowHandler->taskBar)
        return;
    for (T_TASKBAR_WINDOW* entry : NodesOf<T_TASKBAR_WINDOW>(FindTaskBarHandler()->windows))
        if (entry->window == window)
            DelNode(entry);
}
