// The track file, ".tti": the tuned settings of a level's tracks and turns, and what was recorded at their points. It holds no
// geometry and is matched by names, so it outlives small changes of the scene. A path without extension gets that one.
#pragma once

#include <cstddef>
#include <string>

#include "vehicles/track/track.h"

[[nodiscard]] bool SaveTrack(const T_TABLE* tracks, const char* path);

// False, with the tracks as they were, for a file that is missing, cut or forged. Links and speeds are left to the caller.
bool LoadTrackInfo(T_TABLE* tracks, const char* path);
bool ReadTrackInfo(T_TABLE* tracks, const void* data, size_t size, const char* path);     // the path is for the log

// Appends the settings of the track and its turns, as the properties that the scene's objects would need for them.
void WriteTrackSettings(std::string* text, const T_TRACK* track);
