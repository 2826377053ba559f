// Races of several simulators. One of them hosts, and stands for the group.
#pragma once

#include <string_view>

#include "server/launch_manager/venue.h"

using T_SLOTS = std::vector<cSimulatorSlot*>;

// The rows of the two lists, by name.
T_SLOTS ConnectedSimulators(T_VENUE& venue);
T_SLOTS GroupHosts(T_VENUE& venue);

// --- Each takes the rows that are selected, and all when none is
enum T_GROUP_COMMAND { GROUP_RESTART, GROUP_PAUSE, GROUP_QUIT };

bool StartMultiSession(T_VENUE& venue, T_SLOTS members);     // false when none has started
void GroupCommand(T_VENUE& venue, T_GROUP_COMMAND command, T_SLOTS hosts);

// For the next group. The only one that races takes it, too, unless simulators outside it are selected.
void SetGroupOption(T_VENUE& venue, T_SIMULATOR_OPTION option, uint32_t value, const T_SLOTS& selected);
void RepeatGroupOptions(T_VENUE& venue, const cSimulatorSlot& slot);    // to a game that wasn't there yet when they were changed

// A group ends with its host, and gives the others their own buttons back.
void LeaveGroup(T_VENUE& venue, cSimulatorSlot& slot);

// One character. It works whether or not the button that it stands for is on.
void OnHotKey(T_VENUE& venue, std::string_view key);
