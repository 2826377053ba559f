// The window "Customise keyboard": an instance's commands by group, and the keys that run them.
#include <cstdio>

#include "exec/exec.h"
#include "intuition/application/application.h"
#include "intuition/application/command.h"
#include "intuition/gadget/drop_box.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/list_box.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/intuition_base.h"
#include "intuition/session/session_internal.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "intuition/window/stored_place.h"
#include "intuition/window/window.h"

namespace
{
// Texts of the catalog "Keyboard".
enum T_KEYBOARD_TEXT : uint32_t
{
    TITLE_KEYBOARD     = 0,
    TEXT_COMMANDS      = 1,
    TEXT_GROUP         = 2,
    TEXT_DEFINITION    = 3,
    TEXT_NEW_KEY       = 4,
    TEXT_ASSIGN        = 5,
    TEXT_REMOVE        = 6,
    TEXT_NO_DEFINITION = 7,
    TEXT_ASSIGNED      = 8,
    TEXT_NOT_ASSIGNED  = 9,
    NO_TEXT            = 0xFFFF,
};

const char* Text(uint32_t number)
{
    return number == NO_TEXT ? "" : SessionText(&_SessionBase.keyboardTexts, number);
}

enum T_EDITOR_ITEM : uint32_t
{
    ITEM_GROUPS      = 1,
    ITEM_COMMANDS    = 2,
    ITEM_ASSIGN      = 3,
    ITEM_REMOVE      = 4,
    ITEM_INFO        = 5,
    ITEM_DEFINITION  = 6,
    ITEM_DESCRIPTION = 7,
    ITEM_NEW_KEY     = 8,
};

struct T_COMMAND_EDITOR
{
    APPLICATION_STATE* state;
    uint16_t           newKey;              // 0: none pressed yet
    char               definition[128];     // the chosen command's key
    char               newKeyName[128];
};

T_COMMAND_EDITOR* EditorOf(const t_Window* window)
{
    return static_cast<T_COMMAND_EDITOR*>(window->userData);
}

void ShowText(t_Window* window, uint32_t item, const char* text)
{
    if (t_gadget* gadget = FindGadgetByItemCode(window, item))
        SetGadgetText(gadget, text);
}

const char* GroupOf(const t_App_Command* command)
{
    return command->group ? command->group : "";
}

// --- Groups and commands

void AddGroups(t_Window* window)
{
    t_gadget* groups = FindGadgetByItemCode(window, ITEM_GROUPS);
    t_List*   names  = &DropBoxOf(groups)->entries;
    for (const t_App_Command* command : EditorOf(window)->state->commands)
        if (!FindNode(names->head, GroupOf(command)))
            NewListEntry(window->gadgets, GroupOf(command), {.type = GADGET_TYPE_DROP_BOX, .icon = NO_ICON, .entry_list = names});
    UpdateDropBox(groups, 0);
}

t_App_Command* ChosenCommand(t_Window* window)
{
    const T_LISTBOX_ENTRY* entry = GetListBoxCurrentEntry(FindGadgetByItemCode(window, ITEM_COMMANDS));
    return entry ? reinterpret_cast<t_App_Command*>(entry->userWord) : nullptr;
}

void ShowDefinition(T_COMMAND_EDITOR* editor, const t_App_Command* command)
{
    const char* name = command->key ? GetKeyName(command->key) : Text(TEXT_NO_DEFINITION);
    if (name)
        snprintf(editor->definition, sizeof(editor->definition), "%s", name);
}

void ShowCommand(t_Window* window)
{
    const t_App_Command* command = ChosenCommand(window);
    if (!command)
        return;
    ShowText(window, ITEM_DESCRIPTION, TextOf(command->description));
    ShowDefinition(EditorOf(window), command);
}

void ShowCommandsOfGroup(t_Window* window)
{
    const T_DROP_BOX_ENTRY* group = GetDropBoxEntry(FindGadgetByItemCode(window, ITEM_GROUPS));
    t_gadget*               list  = FindGadgetByItemCode(window, ITEM_COMMANDS);
    EmptyListBox(list);
    if (!group)
        return;
    for (t_App_Command* command : EditorOf(window)->state->commands)
    {
        if (CompareNoCase(GroupOf(command), group->name) != 0)
            continue;
        t_Node* entry = NewListEntry(window->gadgets, command->name,
                                     {.type = GADGET_TYPE_LIST_BOX, .icon = NO_ICON, .entry_list = &ListBoxOf(list)->entries});
        if (entry)
            static_cast<T_LISTBOX_ENTRY*>(entry)->userWord = reinterpret_cast<uintptr_t>(command);
    }
    ShowCommand(window);
}

// --- Keys

const t_App_Command* FindCommandByKey(const APPLICATION_STATE* state, uint16_t key)
{
    for (const t_App_Command* command : state->commands)
        if (command->key == key)
            return command;
    return nullptr;
}

void TakeNewKey(t_Window* window, uint16_t pressed)
{
    T_COMMAND_EDITOR* editor = EditorOf(window);
    const uint16_t    key    = CapitalKey(pressed);
    const char*       name   = GetKeyName(key);
    editor->newKey           = 0;
    if (!name)
        return;
    editor->newKey = key;
    snprintf(editor->newKeyName, sizeof(editor->newKeyName), "%s", name);
    const t_App_Command* owner = FindCommandByKey(editor->state, key);
    ShowText(window, ITEM_INFO, owner ? FormatText(CheckedFormat(Text(TEXT_ASSIGNED), "%s, %s"), GroupOf(owner), TextOf(owner->description))
                                      : Text(TEXT_NOT_ASSIGNED));
}

// The field names the key instead of taking its character. Tab still leaves it.
uint32_t NewKeyInput(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (!IsKeyMessage(message) || message->action == KEY_TAB)
        return ControlStringGadget(window, gadget, message);
    TakeNewKey(window, message->action);
    return 1;
}

void BindKey(t_Window* window, uint16_t key)
{
    T_COMMAND_EDITOR*    editor  = EditorOf(window);
    const t_App_Command* command = ChosenCommand(window);
    if (!command)
        return;
    SetAppCommandKey(editor->state, command->id, key);
    ShowDefinition(editor, command);
    if (editor->newKey)
        TakeNewKey(window, editor->newKey);     // it may have got or lost its command
}

void Assign(t_Window* window)
{
    T_COMMAND_EDITOR* editor = EditorOf(window);
    if (editor->newKey == 0)
        return;
    BindKey(window, editor->newKey);
    SaveAppKeyBindings(editor->state);
}

// --- The window

uint32_t EditorMessage(t_Window* window, uint32_t item, uint32_t message, void*)
{
    if (message == ACT_TERMINATE)
    {
        FreeLater(EditorOf(window));
        RemoveWindow(window);
        return 1;
    }
    if (message == ACT_KEY)
    {
        TakeNewKey(window, static_cast<uint16_t>(item));
        return 1;
    }
    switch (item)
    {
    case ITEM_GROUPS:   ShowCommandsOfGroup(window); break;
    case ITEM_COMMANDS: ShowCommand(window); break;
    case ITEM_ASSIGN:   Assign(window); break;
    case ITEM_REMOVE:   BindKey(window, 0); break;
    }
    return 0;
}

// Made for the usual font: the window grows with the text, and all places in it.
constexpr int16_t USUAL_WIDTH  = 493;
constexpr int16_t USUAL_HEIGHT = 260;

void AddGadgets(t_Window* window)
{
    struct T_PLACE
    {
        uint32_t    item;
        uint16_t    type;
        uint32_t    text;
        int16_t     x, y, w, h;
    };
    constexpr T_PLACE PLACES[] = {
        {0, GADGET_TYPE_TEXT, TEXT_COMMANDS, 16, 14, 95, 16},
        {0, GADGET_TYPE_TEXT, TEXT_GROUP, 196, 14, 61, 18},
        {ITEM_GROUPS, GADGET_TYPE_DROP_BOX, NO_TEXT, 196, 35, 151, 20},
        {ITEM_COMMANDS, GADGET_TYPE_LIST_BOX, NO_TEXT, 16, 35, 153, 172},
        {0, GADGET_TYPE_TEXT, TEXT_DEFINITION, 196, 78, 138, 18},
        {ITEM_DEFINITION, GADGET_TYPE_STRING, NO_TEXT, 196, 96, 276, 16},
        {0, GADGET_TYPE_TEXT, TEXT_NEW_KEY, 196, 134, 215, 16},
        {ITEM_NEW_KEY, GADGET_TYPE_STRING, NO_TEXT, 196, 154, 276, 18},
        {ITEM_INFO, GADGET_TYPE_TEXT, NO_TEXT, 196, 178, 276, 16},
        {ITEM_DESCRIPTION, GADGET_TYPE_TEXT, NO_TEXT, 16, 214, 461, 16},
        {ITEM_ASSIGN, GADGET_TYPE_BUTTON, TEXT_ASSIGN, 398, 22, 76, 21},
        {ITEM_REMOVE, GADGET_TYPE_BUTTON, TEXT_REMOVE, 398, 51, 76, 21},
    };
    const auto across = [window](int32_t x) { return static_cast<int16_t>(x * window->rect.w / USUAL_WIDTH); };
    const auto down   = [window](int32_t y) { return static_cast<int16_t>(y * window->rect.h / USUAL_HEIGHT); };

    T_COMMAND_EDITOR* editor  = EditorOf(window);
    t_Gaget_Handler*  handler = NewGadgetHandler(window);
    for (const T_PLACE& place : PLACES)
    {
        T_GADGETOBJECTINIT init = {.x = across(place.x), .y = down(place.y), .type = place.type, .base_height = down(place.h),
                                   .base_width = across(place.w), .item_code = place.item};
        if (place.type == GADGET_TYPE_STRING)
        {
            init.type_data = place.item == ITEM_NEW_KEY ? editor->newKeyName : editor->definition;
            init.data_size = sizeof(editor->newKeyName);
            init.max       = sizeof(editor->newKeyName) - 1;
            init.flags     = place.item == ITEM_NEW_KEY ? 0u : GADGET_FLAGS_PASSIVE;
        }
        t_gadget* gadget = NewGadget(handler, Text(place.text), init);
        if (gadget && place.item == ITEM_NEW_KEY)
            gadget->input = NewKeyInput;
    }
}
}

void OpenApplicationCmdEditWindow(t_Window* window, APPLICATION_STATE* state)
{
    if (FindNode(window->children.head, Text(TITLE_KEYBOARD)))
        return;
    T_COMMAND_EDITOR* editor = AllocRecord<T_COMMAND_EDITOR>();
    if (!editor)
        return;
    int16_t width = USUAL_WIDTH, height = USUAL_HEIGHT;
    AdjustSizeFromFont(&width, &height, _IntBase.prefs.gadgetFont);
    editor->state    = state;
    t_Window* dialog = NewWindow(Text(TITLE_KEYBOARD), {.rect    = {64, 64, width, height},
                                               .flags   = WF_CHILD | WF_TITLE | WF_BORDER | WF_MOVE | WF_CLOSE | WF_ALTF4 | WF_IN_FRONT,
                                               .mask    = IDCMP_TERMINATE | IDCMP_KEY,
                                               .message = EditorMessage,
                                               .parent  = window});
    if (!dialog)
    {
        FreeMem(editor);
        return;
    }
    dialog->userData = editor;
    BringOntoScreen(dialog);
    AddGadgets(dialog);
    AddGroups(dialog);
    ShowCommandsOfGroup(dialog);
    SetCurrentGadget(dialog, FindGadgetByItemCode(dialog, ITEM_NEW_KEY));
}
