// Music that is decoded while it plays.
#include "exec/file/file.h"
#include "ogg_writer.h"
#include "sound_context.h"

// A test writes its music as an Ogg file and then opens it under the same name, so both calls have
// to agree on it.
class Streams : public cSoundTest
{
protected:
    // Whole waves, so that a loop has no edge of its own. Only the given channels sound.
    void WriteMusic(const char* name, double seconds, const std::vector<float>& loudness = {0.5f, 0.0f}, uint32_t rate = RATE) const
    {
        WriteSample(name, EncodeTone(seconds, loudness, rate));
    }

    // Makes one channel for each gain in the list, so the length of the list decides the channel
    // count: two gains give stereo, three give the file that has to be refused. A gain of 0 still
    // makes a channel, but a silent one.
    static std::vector<uint8_t> EncodeTone(double seconds, const std::vector<float>& loudness, uint32_t rate)
    {
        std::vector<std::vector<float>> channels;
        for (const float gain : loudness)
        {
            std::vector<float> samples(size_t(seconds * rate));
            for (size_t i = 0; i < samples.size(); ++i)
                samples[i] = gain * float(std::sin(2 * std::numbers::pi * 441 * double(i) / rate));
            channels.push_back(samples);
        }
        return EncodeOgg(channels, rate, 0.5f);
    }

    cSound* OpenMusic(const char* name) const { return OpenSound(name, SOUND_READY); }
};

TEST_F(Streams, PlaysToItsVeryEndInStereo)
{
    WriteMusic("theme.ogg", 1.0);
    cSound* music = OpenMusic("theme.ogg");
    ASSERT_TRUE(music);
    ASSERT_TRUE(music->Play());
    const T_HEARD heard = Listen(100);
    // The lower bound finds an end that was cut off, the upper one a part that was played twice.
    EXPECT_NEAR(heard.frames, RATE, 2 * PASS_FRAMES);
    EXPECT_GT(heard.left, 0.1);
    // The right channel was written with a gain of 0, so sound here would mean that the channels
    // are mixed or swapped.
    EXPECT_LT(heard.right, 0.01);
    EXPECT_FALSE(music->IsPlaying());

    // The music begins again, not where it was stopped.
    music->Play();
    Listen(30);
    music->Stop();
    music->Play();
    // Had Play gone on from where Stop came, the part heard in the 30 passes before would be
    // missing from this second.
    EXPECT_NEAR(Listen(100).frames, RATE, 2 * PASS_FRAMES);
}

TEST_F(Streams, LoopHasNoGap)
{
    // The second one fits into a single buffer several times.
    for (const double seconds : {0.5, 0.01})
    {
        WriteMusic("loop.ogg", seconds);
        cSound* music = PlayLoop(OpenMusic("loop.ogg"));
        const double loudness = Listen(60, 4).left;
        double       quietest = 1.0;
        for (int i = 0; i < 60; ++i)
            quietest = std::min(quietest, Listen(1).left);
        // One average over a long time would hide a short gap, so the quietest of 60 single passes
        // has to reach 80 percent of the usual loudness.
        EXPECT_GT(quietest, 0.8 * loudness) << seconds;
        // A loop doesn't end by itself and would sound on into the next round's measurement.
        RemoveResource(music);
    }
}

// Loading a track takes a second or two, in which nothing updates it.
TEST_F(Streams, GoesOnWhileTheProgramIsBusy)
{
    WriteMusic("theme.ogg", 6.0);
    cSound*            music = OpenMusic("theme.ogg");
    // Two floats for each frame, left and right, so that RATE frames are one second.
    std::vector<float> second(RATE * 2);
    for (const bool pauses : {false, true})
    {
        music->Play();
        Listen(60);
        for (int busy = 0; busy < 2; ++busy)
        {
            RenderAudio(second.data(), RATE);
            EXPECT_GT(Measure(second).frames, 0.99 * RATE);
        }

        // After another two it has run dry.
        RenderAudio(second.data(), RATE);
        // The third second may still hold the rest of what was decoded ahead. This one overwrites
        // it, and only this one has to be silent.
        RenderAudio(second.data(), RATE);
        EXPECT_EQ(Measure(second).frames, 0u);
        if (pauses)
        {
            music->Pause();
            EXPECT_EQ(Listen(20).frames, 0u);
            music->Resume();
        }
        // About four of the six seconds were heard before the music ran dry, so two are left.
        // Running dry must neither end the music nor skip a part of it, with or without a pause in
        // between.
        EXPECT_NEAR(Listen(200).frames, 2.0 * RATE, 0.1 * RATE);
    }
}

TEST_F(Streams, RewindsWhileItPlays)
{
    WriteMusic("theme.ogg", 1.0);
    cSoundStream* music = static_cast<cSoundStream*>(OpenMusic("theme.ogg"));
    music->Play();
    Listen(30);
    music->Rewind();
    EXPECT_GT(Listen(100).frames, 0.95 * RATE);
}

TEST_F(Streams, CopyPlaysByItself)
{
    WriteMusic("theme.ogg", 0.5);
    cSound* music = OpenMusic("theme.ogg");
    music->SetGain(0.5f);
    cSound* copy = static_cast<cSound*>(DuplicateResource(&SoundManager.sounds, music, 0));
    ASSERT_TRUE(copy);
    music->Play();
    const double alone = Listen(5, 2).left;
    // The original goes before the copy has played at all, so the copy can't depend on anything
    // that the original frees.
    RemoveResource(music);
    copy->Play();
    // The gain of 0.5 was set before the copy was made, so equal loudness shows that the copy took
    // it over.
    EXPECT_NEAR(Listen(5, 2).left, alone, 0.02);
}

TEST_F(Streams, RefusesWhatIsNoMusic)
{
    WriteSample("noise.ogg", std::vector<uint8_t>(5000, 0x5A));
    WriteMusic("surround.ogg", 0.1, {0.5f, 0.5f, 0.5f});

    WriteSample("empty.ogg", {});

    std::vector<uint8_t>       twoRates = EncodeTone(0.1, {0.5f}, RATE);
    const std::vector<uint8_t> second   = EncodeTone(0.1, {0.5f}, RATE / 2);
    // Ogg allows streams to follow one another in a file. Each half would be valid alone, but the
    // rate drops to half in the middle.
    twoRates.insert(twoRates.end(), second.begin(), second.end());
    WriteSample("two rates.ogg", twoRates);

    for (const char* name : {"noise.ogg", "surround.ogg", "empty.ogg", "two rates.ogg", "missing.ogg"})
    {
        EXPECT_FALSE(OpenMusic(name)) << name;
        // A file with unusable contents reports the same error as one that doesn't exist.
        EXPECT_EQ(ExecFileError, 5) << name;
    }
}
