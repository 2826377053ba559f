// The venue's files: encrypted scripts in the current folder, read once and always written whole.
#pragma once

#include "server/launch_manager/venue.h"

// All of them, over the slots' defaults. A category from 0 on is one of those defaults.
void LoadVenue(T_VENUE& venue, int32_t category = -1);

// Each tells the operator when it fails. A file that couldn't be read is kept under another name.
bool SaveCategories(T_VENUE& venue);
bool SavePlayers(T_VENUE& venue);
bool SaveLaunchConfig(T_VENUE& venue);

bool SaveAccounts(T_VENUE& venue);      // the log and the players, in one file: a sale is never without its credit. The refresh tries again
bool SaveVenue(T_VENUE& venue);         // all but the categories

bool TryToSaveAccounts(T_VENUE& venue);     // without a word

// How much of the running sessions is left, and which demos run. It is small, so that it can be written again and again; a failure is
// passed over, since the accounts hold the time as of their last save.
void SaveTimesLeft(T_VENUE& venue);

void TellNotSaved(T_VENUE& venue, const std::string& what);
