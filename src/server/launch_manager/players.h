// The venue's customers: who they are, what they buy, and at which panel they sit. Every change is saved at once, but for a login.
#pragma once

#include "server/launch_manager/venue.h"

constexpr uint32_t ANY_SIMULATOR_TYPE = NO_POSITION - 1;
constexpr uint32_t NICKNAME_LENGTH    = 10;     // characters that the operator can type

cPlayer* FindPlayer(T_VENUE& venue, const std::string& nickname);       // without regard to case

// In a panel's list, whose entry 0 is nobody.
uint32_t PlayerEntry(const T_VENUE& venue, const cPlayer* player);
cPlayer* PlayerAtEntry(T_VENUE& venue, uint32_t entry);

// --- Selling. Offered are the formulas that give time on that type.
void     CreditPlayer(T_VENUE& venue, cPlayer& player, uint32_t type);
cPlayer* NewPlayer(T_VENUE& venue, uint32_t type);                      // null when none was made

// --- At a panel
void     ChoosePlayer(T_VENUE& venue, cSimulatorSlot& slot, cPlayer* player);   // or nobody; he brings his time from another panel
cPlayer* SelectPlayerForPanel(T_VENUE& venue, cSimulatorSlot& slot);            // sells to its player, or to a new one

// At that simulator. Nothing proves who sends a login, so it moves no paid time, and takes a seat only at its own panel.
void AddLoggedInPlayer(T_VENUE& venue, cSimulatorSlot& slot, uint32_t value, const std::string& nickname, uint32_t panel);

// --- Each asks first
void RemovePlayer(T_VENUE& venue, cPlayer& player);
void RemoveAllPlayers(T_VENUE& venue);
