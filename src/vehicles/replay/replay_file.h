// Replays as resources and as files: a header, the chunks in the order of the ring, and a block of the game's.
#pragma once

#include "vehicles/replay/replay.h"

constexpr char REPLAY_EXTENSION[] = ".rpl";

void      AddReplayResourceHandler();               // DelResourceHandler(RESOURCE_REPLAY) takes it away
t_Replay* NewReplay(const char* name);              // an empty one; RemoveResource frees it

// False when the file wasn't written, also because no frame was recorded; an older one is then as it was.
bool SaveReplay(const t_Replay* replay, const char* path, const void* extraData, uint32_t extraSize);

// A replay that has a world takes only a file that was recorded with the same objects; one without takes any. A file that is
// refused is logged with the reason and changes nothing.
bool LoadReplay(t_Replay* replay, const char* path);
bool ReadReplay(t_Replay* replay, const uint8_t* file, uint32_t size);      // the same from memory
