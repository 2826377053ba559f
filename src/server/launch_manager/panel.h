// What a panel lists, shows and allows. The windows hold none of this themselves.
#pragma once

#include "server/launch_manager/venue.h"

using T_CHOICES = std::vector<std::string>;

void OpenPanels(T_VENUE& venue);        // one for each cabinet from the first on, and the one for groups

// --- Options
const cCategory* ChosenCategory(const T_VENUE& venue, const cSimulatorSlot& slot);      // null when its cabinet offers none
T_CHOICES        OptionChoices(const T_VENUE& venue, const cSimulatorSlot& slot, T_SIMULATOR_OPTION option);
bool             IsOptionEnabled(const T_VENUE& venue, const cSimulatorSlot& slot, T_SIMULATOR_OPTION option);
void             StoreOption(const T_VENUE& venue, cSimulatorSlot& slot, T_SIMULATOR_OPTION option, uint32_t value);

// --- Controls
void SetPanelControls(cSimulatorSlot& slot, bool on);       // of an idle simulator, or none
bool CanChoosePlayer(const cSimulatorSlot& slot);
bool CanRestart(const cSimulatorSlot& slot);
bool CanPause(const cSimulatorSlot& slot);
bool CanQuit(const cSimulatorSlot& slot);

// --- Texts
const char* PanelStateText(const cSimulatorSlot& slot);
std::string ListStateText(const cSimulatorSlot& slot);      // with its place in a group
std::string TimeText(uint32_t seconds);
T_CHOICES   NumberChoices(uint32_t first, uint32_t last);
T_CHOICES   NameChoices(const T_NAMED_ITEMS& items);        // the enabled ones
