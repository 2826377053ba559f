// The text scripts of a track.
#pragma once

#include <filesystem>

#include "track_scene.h"

// Below the game's resources folder. The file of reference times, if there is one, becomes the end of the level's script.
// Throws std::runtime_error when one can't be written.
void WriteTrackScripts(const std::filesystem::path& resources, const cTrackScene& track, const std::filesystem::path& times);
