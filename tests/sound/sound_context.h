// The sound system on a device that plays only into the test, as fast as that asks, with tones for it to play.
#pragma once

#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "exec/exec_context.h"
#include "support/sound_scope.h"
#include "vuzivov/matrix.h"

constexpr uint32_t RATE        = LOOPBACK_RATE;
constexpr uint32_t PASS_FRAMES = RATE / 60;         // that one control pass lasts

struct T_HEARD
{
    double   left, right;       // loudness: a full sine has 0.707
    uint32_t frames;            // up to the last one that wasn't silent
    double   pitch;             // Hz, of the left side
    double   Sum() const { return left + right; }
};

// The engine's base, the installation's folder of samples, and no sound card yet.
class cSilentSoundTest : public cExecTest
{
protected:
    cSilentSoundTest()
    {
        std::filesystem::create_directories(SampleFolder());
        InitExec(&options);
    }

    std::filesystem::path SampleFolder() const { return m_folder / "System/Resources/Samples"; }

    void WriteSample(const char* name, const std::vector<uint8_t>& bytes) const
    {
        std::ofstream(SampleFolder() / name, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()),
                                                                     std::streamsize(bytes.size()));
    }
};

class cSoundTest : public cSilentSoundTest
{
protected:
    static constexpr uint64_t MEMORY = 4 << 20;

    cSoundScope m_sound{MEMORY};

    // Control passes with what is heard meanwhile. Changes fade in within the first pass, which can be left out.
    static T_HEARD Listen(uint32_t passes, uint32_t leftOut = 0)
    {
        std::vector<float> heard;
        std::vector<float> block(PASS_FRAMES * 2);
        for (uint32_t i = 0; i < passes + leftOut; ++i)
        {
            UpdateSoundSystem(nullptr);
            RenderAudio(block.data(), PASS_FRAMES);
            if (i >= leftOut)
                heard.insert(heard.end(), block.begin(), block.end());
        }
        return Measure(heard);
    }

    static T_HEARD Measure(const std::vector<float>& samples)
    {
        constexpr float SILENCE = 0.0005f;

        T_HEARD  heard{};
        uint32_t rises = 0;
        for (size_t i = 0; i < samples.size(); i += 2)
        {
            heard.left += double(samples[i]) * samples[i];
            heard.right += double(samples[i + 1]) * samples[i + 1];
            if (std::fabs(samples[i]) > SILENCE || std::fabs(samples[i + 1]) > SILENCE)
                heard.frames = uint32_t(i / 2 + 1);
            rises += i > 0 && samples[i - 2] < 0 && samples[i] >= 0;
        }
        const double frames = double(samples.size()) / 2;
        heard.left          = std::sqrt(heard.left / frames);
        heard.right         = std::sqrt(heard.right / frames);
        heard.pitch         = rises * RATE / frames;
        return heard;
    }

    // A sine that can loop: it holds whole waves.
    static cSoundSample* NewTone(double seconds = 1.0, double pitch = 441.0, uint32_t flags = SOUND_READY)
    {
        const uint32_t frames = uint32_t(seconds * RATE);
        T_SOUND_DESC   tone   = {{.size = frames * 2, .rate = RATE, .frameBytes = 2}, static_cast<uint8_t*>(AllocMem(frames * 2))};
        for (uint32_t i = 0; i < frames; ++i)
            reinterpret_cast<int16_t*>(tone.data)[i] = int16_t(16000 * std::sin(2 * std::numbers::pi * pitch * i / RATE));
        return static_cast<cSoundSample*>(static_cast<cSound*>(CreateResource(&SoundManager.sounds, "tone", &tone, flags)));
    }

    static cSound* PlayLoop(cSound* sound)
    {
        sound->SetLooping(true);
        EXPECT_TRUE(sound->Play());
        return sound;
    }
};
