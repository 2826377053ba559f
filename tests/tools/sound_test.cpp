// The tools' view of the sound system, held against what the card plays.
#include <gtest/gtest.h>

#include "sound/output.h"
#include "support/exec_scope.h"
#include "support/sound_scope.h"
#include "tools/sound/sound_interface.h"

namespace
{
class ToolSound : public testing::Test
{
protected:
    // Builds a sine with a period of 100 frames, which is 441 Hz at 44100, and a height of 16000
    // out of 32767. It is already sounding when a test begins.
    ToolSound()
    {
        constexpr uint32_t frames = 4410;
        auto*              data   = static_cast<int16_t*>(AllocMemC(frames * 2));
        for (uint32_t i = 0; i < frames; ++i)
            data[i] = static_cast<int16_t>(16000 * std::sin(i * 6.2831853 / 100));
        const T_SOUND_DESC desc = {{frames * 2, 44100, 2}, reinterpret_cast<uint8_t*>(data)};
        tone                    = static_cast<cSound*>(CreateResource(&SoundManager.sounds, "tone", &desc, SOUND_READY));
        KeyOnSample(tone, true);
    }

    // Takes the highest value and not the largest magnitude, which is enough for a sine that
    // swings evenly about zero.
    static T_STEREO_FRAME PeakOf(std::span<const T_STEREO_FRAME> frames)
    {
        T_STEREO_FRAME peak{};
        for (const T_STEREO_FRAME& frame : frames)
            peak = {std::max(peak.left, frame.left), std::max(peak.right, frame.right)};
        return peak;
    }

    // Each pass overwrites the frames of the one before, so only the tenth is measured and changed
    // settings have time to take effect. The 735 frames are a sixtieth of a second and hold more
    // than seven periods of the tone, so a full peak is among them.
    static T_STEREO_FRAME Heard()
    {
        std::array<T_STEREO_FRAME, 735> frames;
        for (int pass = 0; pass < 10; ++pass)
        {
            UpdateSoundSystem(nullptr);
            RenderAudio(&frames[0].left, frames.size());
        }
        return PeakOf(frames);
    }

    cExecScope  exec;
    cSoundScope sound;
    cSound*     tone;
};
}

TEST_F(ToolSound, VolumesAreHeardOnTheirSideAndReadBack)
{
    SetSampleAttr(tone, SAMPLE_LEFT_VOLUME, 1000);
    SetSampleAttr(tone, SAMPLE_RIGHT_VOLUME, 9000);
    SetSampleAttr(tone, SAMPLE_FILTER_FREQUENCY, 3000);
    const T_STEREO_FRAME heard = Heard();
    EXPECT_GT(heard.right, 2 * heard.left);

    std::array<T_STEREO_FRAME, 735> frames;
    MonitorSoundOutput(frames);
    // The monitor must give back the frames rendered last, so the peaks are compared exactly.
    EXPECT_EQ(PeakOf(frames).right, heard.right);

    const t_Sample sample = ReadSample(SoundOnVoice(0));
    EXPECT_NEAR(sample.left, 1000, 2);
    EXPECT_NEAR(sample.right, 9000, 2);
    EXPECT_NEAR(sample.filter, 3000, 2);
    EXPECT_GT(sample.position, 0u);
}

TEST_F(ToolSound, TheBalanceQuietensOneSide)
{
    const float plain = Heard().left;
    for (const auto& [balance, left, right] : {std::tuple{-1.0f, 1.0f, 0.0f}, {-0.5f, 1.0f, 0.5f}, {1.0f, 0.0f, 1.0f}})
    {
        // The volume of 0.5 is the reason for the division by 2 below. A balance of -0.5 leaves
        // the left at plain / 2 and brings the right down to plain / 4.
        SetSoundOutput({.volume = 0.5f, .balance = balance});
        const T_STEREO_FRAME heard = Heard();
        EXPECT_NEAR(heard.left, plain * left / 2, 0.001f) << balance;
        EXPECT_NEAR(heard.right, plain * right / 2, 0.001f) << balance;
    }
}

TEST_F(ToolSound, TheCompressorFollowsItsCurve)
{
    const float plain = Heard().left;
    SetSoundOutput({.compress = true});
    EXPECT_NEAR(Heard().left, plain, 0.01f);
    // The usual curve leaves the tone as it is. This one is flat at -50 above its lowest point, so
    // the tone has to come out near -50 dB whatever its level was.
    SetSoundOutput({.compress = true, .output = {QUIETEST_DB, -50, -50, -50}});
    EXPECT_NEAR(20 * std::log10(Heard().left), -50, 4);
}

TEST_F(ToolSound, TheGameGetsItsReverbBack)
{
    T_SOUND_ACOUSTICS* ofTheGame = NewSoundAcoustics("tunnel");
    SetActiveAcoustics(ofTheGame);
    cSpuReverb reverb;
    // From 5 to 6 one reverb follows another directly. The game's acoustics must still be
    // remembered then, and come back at the final 0.
    for (const uint32_t mode : {0, 5, 6, 0})
    {
        reverb.SpuSetReverbModeParam({.mask = REVERB_MODE, .mode = mode});
        EXPECT_EQ(SoundManager.activeAcoustics == ofTheGame, mode == 0);
    }
}
