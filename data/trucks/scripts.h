// A truck's script: what the menus say of it, its skins, and how it drives.
#pragma once

#include <filesystem>

#include "description.h"

// The driving part is taken over from the file beside the description.
void WriteTruckScript(const std::filesystem::path& script, const T_TRUCK& truck, const std::filesystem::path& driving);
