// Putting an application's windows back where its setup says.
#include <algorithm>

#include "intuition/application/tool_setup_file.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu.h"
#include "intuition/window/window.h"

// Commands run in stored order. One for a window has an effect in the generic functions only if
// that window is open and was added to the setup.
void ExecuteToolSetup(T_TOOL_SETUP* setup, T_SETUP_FUNCTION function)
{
    for (uint32_t i = 0; i < setup->commandCount; ++i)
        function(setup, &setup->commands[i]);
}

// SETUP_OPEN has no case here: the application's own function has to open the window and add it,
// and can pass on the other commands.
void GenericToolSetupHandler(T_TOOL_SETUP* setup, const T_AS_COMMAND* command)
{
    switch (command->command)
    {
    case SETUP_DETACH:   GenericDetachTSObject(setup, command); break;
    case SETUP_MOVE:     GenericMoveTSObject(setup, command); break;
    case SETUP_SIZE:     GenericSizeTSObject(setup, command); break;
    case SETUP_PRIORITY: GenericPriorityTSObject(setup, command); break;
    case SETUP_MAXIMISE:
        // Window 0 is left as it is; an application that wants it maximised calls
        // GenericMaximizeTSObject itself.
        if (command->object != 0)
            GenericMaximizeTSObject(setup, command);
        break;
    }
}

// Stored values are 32-bit, coordinates are not.
static int16_t Coordinate(int32_t value)
{
    // Limits instead of cutting off: 70000 becomes 32767, where a plain cast would give 4464.
    return static_cast<int16_t>(std::clamp<int32_t>(value, INT16_MIN, INT16_MAX));
}

void GenericMoveTSObject(T_TOOL_SETUP* setup, const T_AS_COMMAND* command)
{
    if (t_Window* window = FindSetupWindow(setup, command->object))
        IMoveWindow(window, Coordinate(command->a), Coordinate(command->b), true);
}

void GenericSizeTSObject(T_TOOL_SETUP* setup, const T_AS_COMMAND* command)
{
    t_Window* window = FindSetupWindow(setup, command->object);
    if (!window)
        return;
    // The position is the present one, so a move carried out before is kept.
    const T_RPOS rect = {window->rect.x, window->rect.y, Coordinate(command->a), Coordinate(command->b)};
    ResizeWindow(window, &rect);
}

void GenericMaximizeTSObject(T_TOOL_SETUP* setup, const T_AS_COMMAND* command)
{
    if (t_Window* window = FindSetupWindow(setup, command->object))
        MaxiFFWindow(window, true);
}

void GenericPriorityTSObject(T_TOOL_SETUP* setup, const T_AS_COMMAND* command)
{
    t_Window* window = FindSetupWindow(setup, command->object);
    if (!window)
        return;
    window->priority = Coordinate(command->a);
    // A stored 0 doesn't clear the flag; the window keeps what it was opened with.
    if (command->b)
        window->flags |= WF_IN_FRONT;
    // Taken out and queued again after the priority is set, to get its new place: among its
    // siblings if it has a parent, else among the screen's windows.
    SubNode(window);
    QueueWindow(window->parent ? &window->parent->children : &CurrentScreen()->windowHandler->windows, window);
    NoteWindowListChanged();
}

void GenericDetachTSObject(T_TOOL_SETUP* setup, const T_AS_COMMAND* command)
{
    // The rest belongs to the menu as it is now.
    constexpr uint32_t STORED = MENU_DISABLED | MENU_CHECKED | MENU_RADIO | MENU_NO_DRAG | MENU_BOLD | MENU_ITALICS;

    // The window is in the owner field here, as object holds the menu's item code.
    t_Window* owner = FindSetupWindow(setup, command->owner);
    t_Menu*   menu  = owner && owner->menu ? FindMenuInHandler(owner->menu, command->object) : nullptr;
    if (!menu)
        return;
    menu->flags = static_cast<uint16_t>((menu->flags & ~STORED) | (static_cast<uint32_t>(command->b) & STORED));
    // The reverse of the packing on saving: 3276900 gives x 100 and y 50, and the casts bring back
    // negative values.
    OpenMenuAsWindow(owner, menu, static_cast<int16_t>(command->a & 0xFFFF), static_cast<int16_t>(command->a >> 16));
}
