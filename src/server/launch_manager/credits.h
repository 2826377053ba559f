// Every movement of paid time. At any moment
//
//     seconds sold = the players' credits + the launch records' durations + what was given up
//
// and the paid time at a simulator is a part of its launch record. Nothing here asks or saves: the caller does, once he is done.
#pragma once

#include "server/launch_manager/venue.h"

void SellFormula(T_VENUE& venue, cPlayer& player, uint32_t formula);

uint32_t PaidTime(const cSimulatorSlot& slot);
uint32_t TimeLeft(const cSimulatorSlot& slot);          // also when nobody has paid for it
uint32_t SessionCredit(const cSimulatorSlot& slot);     // what its player can take into a session there
uint32_t TimeToPlay(const cSimulatorSlot& slot);        // what a launch would get

// Unless the slot holds paid time, its player's credit moves into it, under a new launch record.
void TakeSessionCredit(T_VENUE& venue, cSimulatorSlot& slot);

bool GoesBack(const T_VENUE& venue, const cSimulatorSlot& slot);        // paid time that is left there, to its player

// Ends the session. True when it was a paid one: what is left leaves its launch record, and goes back if it can.
bool BookTimeLeft(T_VENUE& venue, cSimulatorSlot& slot);

bool MoveTimeLeft(T_VENUE& venue, cSimulatorSlot& from, cSimulatorSlot& to);    // which has none. True when there was a paid session
void GiveTimeBack(T_VENUE& venue, cLaunchRecord& record);                       // of a session whose simulator has no panel any more

// --- Nothing is lost by a datagram, nor by a restart of the desk, whatever ended it
bool NoteTimeLeft(const T_VENUE& venue, const cSimulatorSlot& slot);    // as its game says. False when that hasn't heard of new time
void ResumeSession(T_VENUE& venue, cSimulatorSlot& slot);               // its time isn't settled: its player sits there again
