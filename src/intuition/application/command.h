// Commands of an application with their keys. A bound key reaches the window like a choice from a menu.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/text.h"
#include "intuition/menu/menu.h"
#include "intuition/window/message.h"

struct APPLICATION_STATE;

enum T_COMMAND_FLAGS : uint16_t
{
    COMMAND_TO_KEY_WINDOW = 0x1,        // to the window that got the key, not to the instance's main window
};

struct t_App_Command : t_Node
{
    STRING      text;                   // also the node's name
    STRING      description;
    const char* group;                  // the application's
    uint32_t    id;                     // arrives as item code
    uint16_t    key;                    // T_KEY_CODE, letters as capitals; 0: none
    uint16_t    flags;                  // T_COMMAND_FLAGS
};

void           FreeAppCommand(t_Node* command);        // destructor of an instance's list
void           SetAppCommandGroup(APPLICATION_STATE* state, const char* group);
t_App_Command* RegisterAppCommand(APPLICATION_STATE* state, const char* name, const char* description, uint32_t id,
                                  uint16_t key, uint16_t flags);
bool           ExecuteAppCommand(APPLICATION_STATE* state, t_Window* window, const T_KEY_MSG* key);
t_App_Command* FindAppCommandById(APPLICATION_STATE* state, uint32_t id);
void           AddApplicationCmdMenu(APPLICATION_STATE* state, T_MENU_HANDLER* menu, T_MENUOBJECTINIT* init, uint32_t id);
void           RefreshAppCommandMenus(t_Window* window, APPLICATION_STATE* state);
void           OpenApplicationCmdEditWindow(t_Window* window, APPLICATION_STATE* state);
const char*    GetKeyName(uint16_t key);        // null for a key without one
uint16_t       CapitalKey(uint16_t key);        // as commands store it
void           SetAppCommandKey(const APPLICATION_STATE* state, uint32_t id, uint16_t key);       // in every instance of the application

// --- Per user and application, in "AppData"
void SaveAppKeyBindings(APPLICATION_STATE* state);
void LoadAppKeyBindings(APPLICATION_STATE* state);

void CheckMenuListFromFlags(t_Menu* first, const uint32_t* masks, uint32_t flags, uint32_t count);
void HideChildren(t_Window* window);
