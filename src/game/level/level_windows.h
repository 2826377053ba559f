// The windows of a race: one for each local player, with his view and the context menu that leads to the editors.
#pragma once

#include <cstdint>

#include "intuition/window/message.h"

class cCar;

enum T_IN_GAME_ITEM : uint32_t
{
    IN_GAME_SURFACES_EDITOR = 257,
    IN_GAME_PAUSE           = 258,      // this and the replay controls are understood, but not in the menu
    IN_GAME_DYNAMICS_DEBUG  = 259,
    IN_GAME_REPLAY_CONTROLS = 261,
    IN_GAME_DEMO            = 262,
    IN_GAME_CAMERA_EDITOR   = 272,
    IN_GAME_WORLD_EDITOR    = 273,
    IN_GAME_VEHICLE_EDITOR  = 274,
    IN_GAME_ACOUSTIC_EDITOR = 275,
};

// Set by the editors, which lie above the game. While it is null their items can't be chosen.
inline void (*OpenInGameEditor)(t_Window* raceWindow, T_IN_GAME_ITEM item) = nullptr;

// Set by a front end whose players tune their trucks: one that is being edited is as its script says. Not inline: a plug-in sets it.
extern void (*TakeTuningOff)(cCar* car);

// For a slot without a player a bare window, which doesn't count.
t_Window* OpenInGameWindow(t_Window* owner, uint32_t slot, t_WindowMessage message);

// Closing and the menu's items; all else goes on to the front end's gameControl.
uint32_t GameControlMsg(t_Window* window, uint32_t item, uint32_t message, void* data);
