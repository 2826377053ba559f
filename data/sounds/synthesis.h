// Makes the samples of a described sound.
#pragma once

#include <cstdint>

#include "description.h"
#include "signal.h"

constexpr uint32_t FILE_RATE = 44100;       // Hz

// Between -1 and 1. Throws when a loop would not close.
T_SAMPLES MakeSound(const T_SOUND& sound);
