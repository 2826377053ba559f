#include "intuition/application/command.h"

#include "exec/exec.h"
#include "intuition/application/application.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/intuition_base.h"
#include "intuition/window/window.h"

// --- Registration

void FreeAppCommand(t_Node* node)
{
    t_App_Command* command = static_cast<t_App_Command*>(node);
    FreeString(&command->text);
    FreeString(&command->description);
}

void SetAppCommandGroup(APPLICATION_STATE* state, const char* group)
{
    state->commandGroup = group;
}

t_App_Command* RegisterAppCommand(APPLICATION_STATE* state, const char* name, const char* description, uint32_t id,
                                  uint16_t key, uint16_t flags)
{
    if (t_Node* known = FindNode(state->commands.head, name))
        return static_cast<t_App_Command*>(known);
    t_App_Command* command = NewTailOf<t_App_Command>(&state->commands, nullptr);
    if (!command)
        return nullptr;
    command->name = AllocString(&command->text, name);
    AllocString(&command->description, description);
    command->group = state->commandGroup;
    command->id    = id;
    command->key   = key;
    command->flags = flags;
    return command;
}

t_App_Command* FindAppCommandById(APPLICATION_STATE* state, uint32_t id)
{
    for (t_App_Command* command : state->commands)
        if (command->id == id)
            return command;
    return nullptr;
}

// --- Execution

static const t_App_Command* FindCommandForKey(const APPLICATION_STATE* state, uint16_t key, uint16_t target)
{
    for (const t_App_Command* command : state->commands)
        if (command->key == key && (command->flags & COMMAND_TO_KEY_WINDOW) == target)
            return command;
    return nullptr;
}

bool ExecuteAppCommand(APPLICATION_STATE* state, t_Window* window, const T_KEY_MSG* message)
{
    const uint16_t key = CapitalKey(CommandOf(*message));
    if (key == 0)
        return false;
    const t_App_Command* command = window ? FindCommandForKey(state, key, COMMAND_TO_KEY_WINDOW) : nullptr;
    if (!command)
    {
        command = FindCommandForKey(state, key, 0);
        window  = state->window;
    }
    if (!command || !window)
        return false;
    LeaveStringGadget(_IntBase.activeWindow);       // "Save" includes what has just been typed there
    SendWindowMessage(window, command->id, ACT_LMOUSE_UP, const_cast<T_KEY_MSG*>(message));
    return true;
}

// --- Menus

void AddApplicationCmdMenu(APPLICATION_STATE* state, T_MENU_HANDLER* menu, T_MENUOBJECTINIT* init, uint32_t id)
{
    const t_App_Command* command = FindAppCommandById(state, id);
    if (!command)
        return;
    init->type      = MENU_ITEM;
    init->hotKey    = 0;
    init->itemCode  = id;
    init->rightText = GetKeyName(command->key);
    NewMenuObject(menu, command->name, *init);
    init->rightText = nullptr;
}

void RefreshAppCommandMenus(t_Window* window, APPLICATION_STATE* state)
{
    if (!window || !window->menu)
        return;
    for (const t_App_Command* command : state->commands)
        if (t_Menu* item = FindMenuInHandler(window->menu, command->id))
            SetMenuItemRightText(item, GetKeyName(command->key));
}

// All instances are stored in one file: the one that closes last must know the key too.
void SetAppCommandKey(const APPLICATION_STATE* state, uint32_t id, uint16_t key)
{
    for (APPLICATION_STATE* instance : _ApplicationBase.states)
    {
        t_App_Command* command = instance->application == state->application ? FindAppCommandById(instance, id) : nullptr;
        if (!command)
            continue;
        command->key = key;
        RefreshAppCommandMenus(instance->window, instance);
    }
}

void CheckMenuListFromFlags(t_Menu* first, const uint32_t* masks, uint32_t flags, uint32_t count)
{
    for (t_Menu* item = first; item && count > 0; item = NextOf(item), --count, ++masks)
        item->flags = static_cast<uint16_t>((flags & *masks) == *masks ? item->flags | MENU_CHECKED : item->flags & ~MENU_CHECKED);
}

void HideChildren(t_Window* window)
{
    bool hidden = false;
    for (t_Window* child : window->children)
    {
        if (child->flags & (WF_DEPENDANT | WF_TITLE))
            continue;
        child->state |= WINDOW_HIDDEN | WINDOW_COVERED;
        hidden = true;
    }
    if (hidden)
        NoteWindowListChanged();
}
