// Sounds in the world and at the ear, on the machine's sound card. Without one everything works, and is silent.
//
// InitSoundSystem, then open sounds (sound_resource.h) and play them; UpdateSoundSystem once a control pass.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "sound/acoustics.h"
#include "sound/group.h"
#include "sound/listener.h"
#include "sound/smoothed_value.h"
#include "sound/sound_bank.h"
#include "sound/sound_manager.h"
#include "sound/sound_object.h"
#include "sound/sound_resource.h"
#include "sound/sound_sample.h"
#include "sound/sound_stream.h"

struct t_Handler;

void InitSoundSystem(uint64_t memory, uint32_t device);     // bytes; index into the device list
void KillSoundSystem();
void UpdateSoundSystem(t_Handler* handler);                 // once a control pass

std::vector<std::string> GetSoundDeviceList();              // each name once; also before the engine's start

constexpr int32_t SOUND_MIXING_RATE = 0x1007;               // the attribute that is in Hz
int32_t           GetSoundDeviceInteger(int32_t attribute); // of the open device; 0 without one
