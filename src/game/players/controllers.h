// Which element of which device does what. Every device starts from the game's defaults for its kind; the user's
// "Controllers_config.ini" holds what he has made of them, and each player keeps a copy of it.
#pragma once

#include <array>
#include <cstdint>

#include "exec/language/language.h"
#include "game/system/game_config.h"
#include "intuition/input/keyboard.h"
#include "vehicles/input/commands.h"

struct t_device;
struct T_PLAYER;

constexpr char MENU_MAPPER[] = "Menu";

// What PostControllerKeys posts beside the arrows, Escape, Page Up and Page Down.
constexpr uint16_t GAME_KEY_OK    = KEY_CTRL_A + ('M' - 'A');       // as Enter
constexpr uint16_t GAME_KEY_PAUSE = KEY_CTRL_A + ('P' - 'A');       // these three also while no page is open
constexpr uint16_t GAME_KEY_LEAVE = KEY_CTRL_A + ('Q' - 'A');
constexpr uint16_t GAME_KEY_VOTE  = KEY_CTRL_V;

struct T_CONTROLLER_TEXT : t_Node               // named like the controller
{
    STRING   controller;
    uint32_t count;                             // as the file states it
    T_MTEXT  names;                             // of its elements
};

struct T_CONTROLLERS
{
    T_LIST_OF<T_CONTROLLER_TEXT> texts;             // "Controller Text"
    T_MTEXT                      keyNames;
    uint32_t                     menuButtons;       // of all controllers in the last keyboard pass: bit n is command n
    T_KEY_REPEAT                 repeat;            // of the arrows
    uint32_t                     lossesAndReturns;  // that have been followed
    std::array<uint32_t, LOCAL_SLOTS> untouchedFrames;  // since the start or a pause, in which each player here could have driven
    bool                         captured;          // a page waits for an element to bind: no keys are posted
    uint8_t                      slipped;           // passes left in which the rest of a slip on the cross is no press
};

// The mappers "Car" and "Menu", and the hook that posts keys.
void Game_InitControllers();
void Game_KillControllers();

void Game_OpenControllerScript();               // binds every device anew, as the local player has it
bool Game_SaveControllerScript();               // after a change of a binding. False when it couldn't be written
void Game_LoadPlayerControllerCopy(T_PLAYER* player);
void Game_InstallControllerText();
bool Game_HasThrottle(const t_device* device);          // no wheel has one before somebody binds it, nor has "Multiple"

// In the current language, never null; good until the thread's next call.
const char* Game_GetElementName(const t_device* device, uint32_t element);

// --- Controllers in the menus. Every one counts, whoever it belongs to.
void Game_SetMenuDevice(const char* name);
void PostControllerKeys();
