// What the files of the race share.
#pragma once

#include <algorithm>
#include <initializer_list>

#include "game/game_base.h"
#include "vehicles/world_cars.h"

// --- The frame
void Game_PreMainTick(t_Handler* task);
void Game_MainTick(t_Handler* task);
void RunHooks(const T_GAME_TASK* task);

// --- Local players
inline bool IsLocalCar(const cCar* car)
{
    return car->device.playerKind == PLAYER_LOCAL && car->player;
}

// The computer drives a player's truck: that sets no records for him.
inline bool IsHandedOver(const cCar* car)
{
    return (car->flags & DYNOBJ_AUTOPILOT2) != 0;
}

// LOCAL_SLOTS for a player who is in none.
inline uint32_t SlotOf(const T_PLAYER* player)
{
    uint32_t slot = 0;
    while (slot < LOCAL_SLOTS && _GameBase.players.active[slot] != player)
        ++slot;
    return slot;
}

// --- The finish

// An end time, in milliseconds, at which a venue shows the results.
constexpr uint32_t RESULTS_DUE = 3000;

inline bool Holds(const T_PLAYER_ROW& row, const T_PLAYER* player)
{
    return std::ranges::find(row.All(), player) != row.All().end();
}

// --- The standing of a series. Players may share the screen, so it is decided once none of them races; and once more when the race is
// counted, since the computer drivers go on behind the results.
void Game_DecideSeries();
void Game_CountSeries();                    // trophies, rewards and records; nothing for a race that has been counted
void TakeDriverOut(T_PLAYER* player);       // anybody's truck has just been wrecked

bool     HasRivals();                       // else the race has no winner
uint32_t GetLevelIndex();                   // of the race's difficulty: 0 easy, 1 medium, 2 hard
bool     HasFastestLap(const cCar* car);    // no truck of the race had a better one
void     NoteLap(cCar* car);                // of a local player: his best is a record to be booked
void     KeepFinishedRace();                // before it is booked: the machine may be turned off at the results, or at the cup
void     ShowResultsPage();
void     ShowResultsUnasked();              // at the end of the race: the driver may still be braking

// A player's career is always that from before the run, and what the run has brought him so far.
void KeepCareers();             // at the start of a run
void Game_CountCareers();       // with this run; nothing once it is booked

// --- A network race. Offline these do nothing.
inline const T_NETWORK_RACE* NetworkRace()
{
    return HasGameFlag(GAME_NETWORK) ? _GameBase.race.network : nullptr;
}

inline bool IsRaceHost()
{
    return HasGameFlag(GAME_NETWORK) && GameLink.hostsRace;
}

void SendRaceEvent(uint32_t message, std::initializer_list<uint32_t> fields);       // to every member
void CheckNetworkRace(bool noDeadline);                                             // the host, after a finish or an out
