// Work on whole trees of files. No walk goes through a link.
#pragma once

#include "host/files/transfer.h"

// A snapshot of the project's files, and a copy below "Update" of those that have changed since.
T_FAILED_PATHS FinderUpdateToDatabase();
T_FAILED_PATHS FinderMakeUpdate();

T_FAILED_PATHS ResetFileDates(const std::string& folder);
T_FAILED_PATHS DeleteOddFiles(const std::string& folder);       // a row of numbered pictures keeps every second one
T_FAILED_PATHS DeleteAllShortcuts();                            // of the installation
