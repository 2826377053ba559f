// What the operator does to one simulator, and what its game asks in return.
#pragma once

#include "server/launch_manager/game_command_line.h"

// --- A panel's controls
void LaunchSolo(T_VENUE& venue, cSimulatorSlot& slot);
void RestartSimulator(T_VENUE& venue, cSimulatorSlot& slot);        // takes the player's credit when the time has run out
void PauseSimulator(T_VENUE& venue, cSimulatorSlot& slot);
void AbandonSimulator(T_VENUE& venue, cSimulatorSlot& slot);
void QuitSimulator(T_VENUE& venue, cSimulatorSlot& slot);
void SetSimulatorOption(T_VENUE& venue, cSimulatorSlot& slot, T_SIMULATOR_OPTION option, uint32_t value);

// A game's request for its options, or a login. Only the panels' simulators are heard.
void OnSimulatorRequest(T_VENUE& venue, const T_ENDPOINT& sender, CNetObject* message);

// Settles the sessions; the files are saved afterwards. False when the operator cancels.
bool CloseLaunchManager(T_VENUE& venue, bool mayAsk);

// --- Steps of these, which groups and demos share. None saves.
bool IsReadyToLaunch(T_VENUE& venue, const cSimulatorSlot& slot);
void TellNothingToRace(T_VENUE& venue);
bool TakeNewTime(T_VENUE& venue, cSimulatorSlot& slot);             // true when it needed and got some
void GiveNewTime(T_VENUE& venue, const cSimulatorSlot& slot);       // to its game, once the accounts are saved
void SendOption(T_VENUE& venue, const cSimulatorSlot& slot, T_SIMULATOR_OPTION option, uint32_t value);
bool LosesTimeByQuitting(const T_VENUE& venue, const cSimulatorSlot& slot);
bool EndSimulatorSession(T_VENUE& venue, cSimulatorSlot& slot);     // true when the accounts have changed

// For the time that the slot holds.
void StartGameOn(T_VENUE& venue, cSimulatorSlot& slot, const T_PANEL_RACE& race, const std::string& nickname,
                 const std::string& groupWords = "");
