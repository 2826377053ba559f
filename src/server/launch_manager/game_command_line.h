// The words with which a launch client starts the game. Helps, gearbox, camera and difficulty aren't among them: the game asks.
#pragma once

#include "server/launch_manager/venue.h"

// A panel's choices, with the game's numbers in place of positions in its lists.
struct T_PANEL_RACE
{
    uint32_t    category = 0;
    std::string session  = "QDL";
    uint32_t    gameMode, track, vehicle;
    uint32_t    skin, laps;                 // both from 0
    uint32_t    computerDrivers, difficulty;
    bool        damages, checkpoints, respawn;
};

// Nothing when the panel's lists lack one of these choices.
std::optional<T_PANEL_RACE> ChosenRace(const T_VENUE& venue, const cSimulatorSlot& slot);

std::string BuildGameCommandLine(T_PANEL_RACE race, const std::string& nickname, uint32_t seconds, uint32_t technology);

// What stands before that for a member of a group. The first one hosts.
std::string GroupWords(uint32_t member, uint32_t members, uint32_t hostAddress);
