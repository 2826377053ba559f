// The sound memory: one pool that limits how much sample data there may be. Tools and the task bar show it (MEM_SOUND).
#pragma once

#include <cstdint>
#include <memory>

void InitSoundMemory(uint64_t size);        // bytes
void KillSoundMemory();

// Null when there is no room. It is free again once the last owner lets go.
std::shared_ptr<uint8_t> TakeSoundMemory(uint32_t size);
void                     ReportFullSoundMemory(const char* sample);
