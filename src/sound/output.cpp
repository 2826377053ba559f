#include "sound/output.h"

#include <algorithm>
#include <cmath>
#include <mutex>

#include "host/audio/audio.h"
#include "sound/sound_internal.h"
#include "sound/sound_manager.h"
#include "sound/sound_stream.h"

// --- Shared with the thread that feeds the card. Held for moments only, so that it never waits for a control pass.
static std::mutex     s_lock;
static T_SOUND_OUTPUT s_output;
static float          s_compressorGain;

enum T_SIDE { SIDE_LEFT, SIDE_RIGHT, SIDE_NONE, SIDE_COUNT };
static std::array<float, SIDE_COUNT> s_gains;       // at the last block's end

static std::array<T_STEREO_FRAME, MONITOR_FRAMES> s_heard;
static size_t                                     s_oldest;

// --- The compressor

static float CurveAt(float decibels)
{
    const auto& [volume, balance, musicVolume, compress, input, output] = s_output;
    size_t upper = 1;
    while (upper + 1 < input.size() && decibels > static_cast<float>(input[upper]))
        ++upper;
    const float width = static_cast<float>(std::max(input[upper] - input[upper - 1], 1));
    const float share = std::clamp((decibels - static_cast<float>(input[upper - 1])) / width, 0.0f, 1.0f);
    return std::lerp(static_cast<float>(output[upper - 1]), static_cast<float>(output[upper]), share);
}

static float WantedCompressorGain(std::span<const float> samples)
{
    constexpr float MOST_GAIN = 16.0f;

    float peak = 0.0f;
    for (const float sample : samples)
        peak = std::max(peak, std::fabs(sample));
    const float level = peak > 0.0f ? 20.0f * std::log10(peak) : QUIETEST_DB;
    return level <= QUIETEST_DB ? 1.0f : std::min(std::pow(10.0f, (CurveAt(level) - level) / 20.0f), MOST_GAIN);
}

// Down at once, so that no peak slips through; up slowly, so that nothing pumps.
static void UpdateCompressor(std::span<const float> samples, float seconds)
{
    constexpr float RELEASE = 0.16f;        // seconds

    const float wanted = s_output.compress ? WantedCompressorGain(samples) : 1.0f;
    const bool  isSlow = s_output.compress && wanted > s_compressorGain;
    s_compressorGain   = isSlow ? std::lerp(wanted, s_compressorGain, std::exp(-seconds / RELEASE)) : wanted;
}

// --- Steps. A voice starts and stops in the middle of its wave: the mix would jump there, and click.

static uint32_t s_stepBlocks;       // that may begin with one

void SmoothSoundStep()
{
    constexpr uint32_t inTheMakingAndNext = 2;
    const std::lock_guard guard(s_lock);
    s_stepBlocks = inTheMakingAndNext;
}

// The mix goes on from where it was heading, and glides over to where it is now. What jumps all the time by itself hides as large a step.
static void SmoothStep(const T_AUDIO_BLOCK& block)
{
    constexpr uint32_t GLIDE = 512;         // frames, 11 ms

    const uint32_t place = block.rate / 1000;       // the mixer's limiter looks ahead for a millisecond
    if (s_stepBlocks == 0 || block.frames < place + GLIDE)
        return;
    --s_stepBlocks;
    for (uint32_t channel = 0; channel < block.channels; ++channel)
    {
        const auto at     = [&](uint32_t frame) -> float& { return block.samples[size_t{frame} * block.channels + channel]; };
        const auto jumpAt = [&](uint32_t frame) { return 2.0f * at(frame - 1) - at(frame - 2) - at(frame); };
        float      usual = 0.0f;
        for (uint32_t frame = 2; frame < place; ++frame)
            usual = std::max(usual, std::fabs(jumpAt(frame)));
        const float jump = jumpAt(place), step = jump - std::clamp(jump, -usual, usual);
        for (uint32_t i = 0; i < GLIDE; ++i)
        {
            const float left = 1.0f - static_cast<float>(i) / GLIDE;
            at(place + i) += step * left * left * (3.0f - 2.0f * left);
        }
    }
}

// --- The way out

static void FinishMix(const T_AUDIO_BLOCK& block)
{
    constexpr T_SIDE SIDES[] = {SIDE_LEFT, SIDE_RIGHT, SIDE_NONE, SIDE_NONE, SIDE_LEFT, SIDE_RIGHT};     // of the channels
    constexpr float  FADE    = 64.0f;       // frames: a changed gain doesn't click

    const std::lock_guard  guard(s_lock);
    const std::span<float> samples(block.samples, size_t{block.frames} * block.channels);
    SmoothStep(block);
    UpdateCompressor(samples, static_cast<float>(block.frames) / static_cast<float>(block.rate));

    const float                         gain   = s_output.volume * s_compressorGain;
    const std::array<float, SIDE_COUNT> wanted = {gain * std::min(1.0f - s_output.balance, 1.0f),
                                                  gain * std::min(1.0f + s_output.balance, 1.0f), gain};
    for (uint32_t i = 0; i < block.frames; ++i)
    {
        float*      frame = &samples[size_t{i} * block.channels];
        const float share = std::min(static_cast<float>(i + 1) / FADE, 1.0f);

        std::array<float, SIDE_COUNT> heard = {};
        for (uint32_t channel = 0; channel < block.channels; ++channel)
        {
            const T_SIDE side = SIDES[channel];
            frame[channel] *= std::lerp(s_gains[side], wanted[side], share);
            heard[side] += frame[channel];
        }
        s_heard[s_oldest] = {heard[SIDE_LEFT], heard[SIDE_RIGHT]};
        s_oldest          = (s_oldest + 1) % s_heard.size();
    }
    s_gains = wanted;
}

void InitSoundOutput()
{
    s_output         = {};
    s_compressorGain = 1.0f;
    s_gains          = {1.0f, 1.0f, 1.0f};
    s_stepBlocks     = 0;
    s_heard          = {};
    SetAudioFinish(FinishMix);
}

T_SOUND_OUTPUT GetSoundOutput()
{
    const std::lock_guard guard(s_lock);
    return s_output;
}

void SetSoundOutput(const T_SOUND_OUTPUT& output)
{
    const cSoundLock lock;
    {
        const std::lock_guard guard(s_lock);
        s_output = output;
    }
    for (const T_PLAYING_SOUND* playing : SoundManager.playing)
        if (dynamic_cast<cSoundStream*>(playing->sound))
            playing->sound->SetGain(playing->sound->GetValue(SOUND_GAIN));
}

void MonitorSoundOutput(std::span<T_STEREO_FRAME> frames)
{
    const std::lock_guard guard(s_lock);
    const size_t          first = s_oldest + s_heard.size() - frames.size();
    for (size_t i = 0; i < frames.size(); ++i)
        frames[i] = s_heard[(first + i) % s_heard.size()];
}
