// The one display device under the 2D layer, and what the layer keeps beside it. Only Picasso's own sources include this.
#pragma once

#include <cstdint>

#include "host/display/device.h"

// There from InitDirect3D to ReleaseDirect3D.
cDisplayDevice& Device();

// Which back end InitDirect3D takes; benchmarks and tests choose another.
extern DisplayBackend DeviceBackend;

// The highest filters of the opened device (T_SAMPLE_FILTER).
struct T_FILTER_LIMITS
{
    uint32_t minification, magnification, mip;
};
extern T_FILTER_LIMITS FilterLimits;
void ReadDeviceLimits();

// Bytes on the card, by T_VIDEO_MEMORY kind.
void SetVideoMemory(uint32_t kind, uint32_t bytes);
void AddVideoMemory(uint32_t kind, uint32_t bytes);
void SubVideoMemory(uint32_t kind, uint32_t bytes);

// What a lost device takes along and a restored one gets back.
void ReleaseEnvironmentMap();       // keeps its size
void RestoreEnvironmentMap();

void SetDefaultDeviceStates(uint32_t screen);
