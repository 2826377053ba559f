// A whole run of the server program.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "server/application.h"

// Beside these: 0 after "Exit" or a termination signal, 1 after the window was closed, and the service's status for "-CHECK".
constexpr int32_t EXIT_CANNOT_START = -50;      // no lock, no memory or no windows
constexpr int32_t EXIT_IN_USE       = -53;      // another instance runs, or the network server didn't start and nobody sees it

cServerWindows* LoadServerWindows(MarvaneApp* app);     // from the library beside the program; null without it or a display

// The words are those behind the program's name.
int32_t MarvaneMain(MarvaneApp& app, const std::vector<std::string>& words, T_OPEN_WINDOWS openWindows = LoadServerWindows);
