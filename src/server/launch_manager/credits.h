// Every movement of paid time. At any moment
//
//     seconds sold = the players' credits + the launch records' durations + what was given up
//
// and the paid time in a slot is a part of its launch record. Nothing here asks or saves: the caller does, once he is done.
#pragma once

#include "server/launch_manager/venue.h"

void SellFormula(T_VENUE& venue, cPlayer& player, uint32_t formula);

uint32_t PaidTime(const cSimulatorSlot& slot);
uint32_t SessionCredit(const cSimulatorSlot& slot);     // what its player can take into a session there
uint32_t TimeToPlay(const cSimulatorSlot& slot);        // what a launch would get

// Unless the slot holds paid time, its player's credit moves into it, under a new launch record.
void TakeSessionCredit(T_VENUE& venue, cSimulatorSlot& slot);

// Empties the slot. Paid time leaves its record, and goes back to the player if the venue keeps it. True when there was some.
bool BookTimeLeft(T_VENUE& venue, cSimulatorSlot& slot);

void MoveTimeLeft(cSimulatorSlot& from, cSimulatorSlot& to);     // which is empty
void ClaimTimeLeft(T_VENUE& venue, cSimulatorSlot& slot);        // of a game that was found running, for the slot's player
void DropUnpaidTime(cSimulatorSlot& slot);
