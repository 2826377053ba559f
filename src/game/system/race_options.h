// What a page, the command line and a launch manager change in the same way. Each is kept by the player, or by the program, and reaches
// a truck that is driven already.
#pragma once

#include <cstdint>

struct T_PLAYER;

enum T_DRIVING_HELP_KIND : uint32_t { HELP_KIND_ABS, HELP_KIND_ASR, HELP_KIND_ESP, HELP_KIND_ASC };

void Game_SetRespawn(bool on);
void Game_SetGearboxHelp(T_PLAYER* player, bool on);
void Game_SetClutchHelp(T_PLAYER* player, bool on);
void Game_SetDrivingHelp(T_PLAYER* player, T_DRIVING_HELP_KIND help, uint32_t level);
void Game_SetPlayerCamera(T_PLAYER* player, const char* name);      // of one of the truck's views, such as these
constexpr const char* PLAYER_CAMERAS[] = {"G01Inside", "G02Pilot", "G07FollowNear", "G09FollowFar"};

// --- The motion seat, as a venue sets it
void Game_SetSeatLevel(uint32_t value);     // 0 to 10 in its low byte, with RACE_SEAT_OPTIONS above
void Game_SilenceSeatVibrations();          // of engine, suspension and road
