#include "sound/output.h"

#include <algorithm>
#include <cmath>

#include "sound/sound_bank.h"
#include "sound/sound_internal.h"
#include "sound/sound_manager.h"
#include "sound/sound_stream.h"

static T_SOUND_OUTPUT s_output;
static float          s_compressorGain = 1.0f;

void InitSoundOutput()
{
    s_output         = {};
    s_compressorGain = 1.0f;
}

T_SOUND_OUTPUT GetSoundOutput()
{
    const cSoundLock lock;
    return s_output;
}

void SetSoundOutput(const T_SOUND_OUTPUT& output)
{
    const cSoundLock lock;
    s_output = output;
    for (const T_PLAYING_SOUND* playing : NodesOf<T_PLAYING_SOUND>(SoundManager.playing))
        if (dynamic_cast<cSoundStream*>(playing->sound))
            playing->sound->SetGain(playing->sound->GetValue(SOUND_GAIN));
}

// --- Our own mix

// The device's model: the gain falls with the inverse of the distance, and the power is shared between the sides.
static T_STEREO_FRAME GainsOf(const cSound* sound)
{
    const T_SOUND_LISTENER* listener = SoundManager.listener;
    const float             gain     = sound->GetValue(SOUND_GAIN) * sound->GetOutputShare();
    if (sound->GetFormat().frameBytes == 4 || !listener)
        return {gain, gain};

    const fvector way       = sound->IsSourceRelative() ? sound->GetPosition() : sound->GetPosition() - listener->position;
    const fvector right     = sound->IsSourceRelative() ? fvector{1.0f, 0.0f, 0.0f} : FCrossProduct(listener->at, listener->up);
    const float   distance  = FVectorNorm(&way);
    const float   reference = sound->GetValue(SOUND_REFERENCE_DISTANCE);
    const float   beyond    = std::min(distance, sound->GetValue(SOUND_MAX_DISTANCE)) - reference;
    const float   fading    = reference + sound->GetValue(SOUND_ROLLOFF_FACTOR) * beyond + 1e-6f;
    const float   heard     = beyond > 0.0f ? gain * reference / fading : gain;
    const float   sideways  = way.x * right.x + way.y * right.y + way.z * right.z;
    const float   side      = distance > 0.0f ? std::clamp(sideways / distance, -1.0f, 1.0f) : 0.0f;
    return {heard * std::sqrt((1.0f - side) / 2.0f), heard * std::sqrt((1.0f + side) / 2.0f)};
}

static void AddToMix(const cSound* sound, float gain, std::span<T_STEREO_FRAME> frames)
{
    if (const auto* bank = dynamic_cast<const cSoundBank*>(sound))
    {
        for (uint32_t i = 0; i < bank->CountMembers(); ++i)
            AddToMix(bank->GetMember(i), gain, frames);
        return;
    }
    const std::span<const int16_t> data = sound->GetQueuedData();
    if (data.empty() || sound->IsPaused())
        return;

    const size_t         channels = sound->GetFormat().frameBytes / sizeof(int16_t);
    const size_t         length   = data.size() / channels;
    const size_t         start    = sound->GetPlayedFrames();
    const double         step     = double{sound->GetValue(SOUND_PITCH)} * sound->GetFormat().rate / MONITOR_RATE;
    const T_STEREO_FRAME gains    = GainsOf(sound);
    const float          scale    = gain / 32768.0f;
    for (size_t i = 0; i < frames.size(); ++i)
    {
        const size_t frame = start + static_cast<size_t>(static_cast<double>(i) * step);
        if (frame >= length && !sound->IsLooping())
            return;
        const int16_t* samples = &data[frame % length * channels];
        frames[i].left += samples[0] * gains.left * scale;
        frames[i].right += samples[channels - 1] * gains.right * scale;
    }
}

static void Mix(float gain, std::span<T_STEREO_FRAME> frames)
{
    std::ranges::fill(frames, T_STEREO_FRAME{});
    for (const T_PLAYING_SOUND* playing : NodesOf<T_PLAYING_SOUND>(SoundManager.playing))
        AddToMix(playing->sound, gain, frames);
}

void MonitorSoundOutput(std::span<T_STEREO_FRAME> frames)
{
    const cSoundLock lock;
    Mix(SoundManager.listener ? SoundManager.listener->gain : 0.0f, frames);
}

// --- The compressor

static float CurveAt(float decibels)
{
    const auto& [volume, musicVolume, compress, input, output] = s_output;
    size_t upper = 1;
    while (upper + 1 < input.size() && decibels > static_cast<float>(input[upper]))
        ++upper;
    const float width = static_cast<float>(std::max(input[upper] - input[upper - 1], 1));
    const float share = std::clamp((decibels - static_cast<float>(input[upper - 1])) / width, 0.0f, 1.0f);
    return std::lerp(static_cast<float>(output[upper - 1]), static_cast<float>(output[upper]), share);
}

// For the peak of what is played until the next update.
static float WantedCompressorGain(float master)
{
    constexpr float MOST_GAIN = 16.0f;

    std::array<T_STEREO_FRAME, MONITOR_RATE / 60> frames;
    Mix(master, frames);
    float peak = 0.0f;
    for (const T_STEREO_FRAME& frame : frames)
        peak = std::max({peak, std::fabs(frame.left), std::fabs(frame.right)});
    const float level = peak > 0.0f ? 20.0f * std::log10(peak) : QUIETEST_DB;
    return level <= QUIETEST_DB ? 1.0f : std::min(std::pow(10.0f, (CurveAt(level) - level) / 20.0f), MOST_GAIN);
}

float UpdateSoundOutput(float master)
{
    // Down at once, so that no peak slips through; up slowly, so that nothing pumps.
    constexpr float RELEASE = 0.1f;

    const float wanted = s_output.compress ? WantedCompressorGain(master) : 1.0f;
    s_compressorGain   = s_output.compress && wanted > s_compressorGain ? std::lerp(s_compressorGain, wanted, RELEASE) : wanted;
    return master * s_output.volume * s_compressorGain;
}
