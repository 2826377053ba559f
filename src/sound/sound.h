// Sounds, banks and the output device.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct t_Handler;

void InitSoundSystem(uint64_t memory, uint32_t device);     // bytes; index into the device list
void KillSoundSystem();
void UpdateSoundSystem(t_Handler* handler);                 // once a control pass

std::vector<std::string> GetSoundDeviceList();
