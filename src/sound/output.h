// What is done to all sounds together on their way out, beside the game's own master volume, and a look at the result.
#pragma once

#include <array>
#include <cstdint>
#include <span>

constexpr int32_t QUIETEST_DB = -99;

struct T_SOUND_OUTPUT
{
    float volume      = 1.0f;
    float balance     = 0.0f;       // -1: left alone, 1: right alone
    float musicVolume = 1.0f;       // of streams
    bool  compress    = false;

    // The compressor's curve: a level of input[i] comes out as output[i]. Decibels below full scale, inputs rising.
    std::array<int32_t, 4> input  = {QUIETEST_DB, -50, -50, 0};
    std::array<int32_t, 4> output = {QUIETEST_DB, -50, -50, 0};
};

T_SOUND_OUTPUT GetSoundOutput();
void           SetSoundOutput(const T_SOUND_OUTPUT& output);

struct T_STEREO_FRAME
{
    float left, right;      // full scale is 1
};

// What was heard last, oldest frame first; at most MONITOR_FRAMES. It has GetSoundDeviceInteger(SOUND_MIXING_RATE) frames a second.
// All speakers of a side count together.
constexpr size_t MONITOR_FRAMES = 2048;
void MonitorSoundOutput(std::span<T_STEREO_FRAME> frames);
