// What is heard of single sounds: loudness, side, length and pitch.
#include <numeric>

#include "sound_context.h"

// Plays one tone at a time, for the most part, and measures what comes out of the mixer after a
// given number of control passes. Settings are changed between measurements, and the first passes
// after a change are usually left out because changes fade in. The tests go from plain playback,
// gain and pausing to place, Doppler shift, cones and the muting of the master.
class Playing : public cSoundTest
{
};

TEST_F(Playing, LastsAsLongAsItsDataAndGivesItsVoiceBack)
{
    cSound* tone = NewTone(0.25);
    ASSERT_TRUE(tone->Play());
    // The frames run up to the last audible one, so in a second of listening they give the tone's
    // length, to within one pass.
    EXPECT_NEAR(Listen(60).frames, 0.25 * RATE, PASS_FRAMES);
    EXPECT_FALSE(tone->IsPlaying());
    EXPECT_TRUE(tone->Play());
    EXPECT_GT(Listen(5).Sum(), 0.1);
}

TEST_F(Playing, FollowsItsSettings)
{
    cSound*       tone  = PlayLoop(NewTone());
    const T_HEARD plain = Listen(30, 2);
    EXPECT_NEAR(plain.left, plain.right, 0.001);
    EXPECT_NEAR(plain.pitch, 441, 4);

    tone->SetGain(0.5f);
    tone->SetPitch(2.0f);
    const T_HEARD changed = Listen(30, 2);
    EXPECT_NEAR(changed.left, plain.left / 2, 0.005);
    EXPECT_NEAR(changed.pitch, 882, 4);

    tone->SetDirectGainHF(0.0f);
    // Without its high frequencies the tone is merely quieter; only a direct gain of 0 silences
    // it.
    EXPECT_LT(Listen(30, 2).left, changed.left);
    tone->SetDirectGain(0.0f);
    EXPECT_NEAR(Listen(30, 4).left, 0.0, 0.001);
}

TEST_F(Playing, KeepsSettingsMadeWithoutAVoice)
{
    cSound* tone = NewTone();
    tone->SetGain(0.25f);
    PlayLoop(tone);
    const double quiet = Listen(10, 2).left;
    tone->SetGain(1.0f);
    // The gain was set to 0.25 before the sound played, so 1.0 must be four times as loud.
    EXPECT_NEAR(Listen(10, 2).left, 4 * quiet, 0.01);
}

TEST_F(Playing, PausedSoundWaitsForItsResume)
{
    cSound* tone = PlayLoop(NewTone());
    Listen(2);
    tone->Pause();
    // Starting a paused sound reports success but doesn't wake it, and a paused sound still counts
    // as playing.
    EXPECT_TRUE(tone->Start());
    EXPECT_NEAR(Listen(30, 2).Sum(), 0.0, 0.001);
    EXPECT_TRUE(tone->IsPlaying());
    tone->Resume();
    EXPECT_GT(Listen(10, 2).Sum(), 0.1);
}

// As when a replay skips ahead.
TEST_F(Playing, KeepsItsPitchWhenItIsPutElsewhere)
{
    cSound* tone = PlayLoop(NewTone());
    tone->SetMode(SOUND_IN_WORLD);
    tone->SetPositionXYZ(0.0f, 0.0f, 100.0f);
    Listen(4);
    // Taken as movement, 95 in a single pass would be 5700 a second, far beyond the speed of
    // sound.
    tone->SetPositionXYZ(0.0f, 0.0f, 5.0f);
    // One pass holds 7.35 waves, so 7 or 8 are counted, which reads as 420 or 480 Hz.
    EXPECT_NEAR(Listen(1).pitch, 441, 70);
}

TEST_F(Playing, StopsWithoutAClick)
{
    cSound* tone = PlayLoop(NewTone());
    Listen(5);                              // up to a crest of its wave
    tone->Stop();
    std::vector<float> samples(PASS_FRAMES * 2);
    RenderAudio(samples.data(), PASS_FRAMES);
    float steepest = 0.0f;
    for (size_t i = 2; i < samples.size(); ++i)
        steepest = std::max(steepest, std::fabs(samples[i] - samples[i - 2]));
    EXPECT_LT(steepest, 0.05f);
    EXPECT_EQ(Listen(5).frames, 0u);
}

TEST_F(Playing, BeginsWithoutAThumpBesideAHiss)
{
    // A pass holds exactly 150 waves of 9000 Hz, which average to 0. What is left in the mean is
    // an offset brought in by the second sound.
    PlayLoop(NewTone(1.0, 9000));
    Listen(5);
    cSound* silent = NewTone();
    silent->SetGain(0.0f);
    PlayLoop(silent);
    std::vector<float> samples(PASS_FRAMES * 2);
    RenderAudio(samples.data(), PASS_FRAMES);
    EXPECT_NEAR(std::accumulate(samples.begin(), samples.end(), 0.0) / double(samples.size()), 0.0, 0.002);
}

TEST_F(Playing, IsHeardFromWhereItStands)
{
    // The listener looks along z with -y up, so that x lies on its right.
    cSound* tone = PlayLoop(NewTone());
    tone->SetMode(SOUND_IN_WORLD);
    tone->SetPositionXYZ(5.0f, 0.0f, 0.0f);
    const T_HEARD near = Listen(10, 4);
    EXPECT_GT(near.right, 4 * near.left);

    // Twice the reference distance halves the loudness.
    tone->SetPositionXYZ(10.0f, 0.0f, 0.0f);
    EXPECT_NEAR(Listen(10, 4).right, near.right / 2, 0.01);

    tone->SetPositionXYZ(-5.0f, 0.0f, 0.0f);
    const T_HEARD left = Listen(10, 4);
    EXPECT_GT(left.left, 4 * left.right);

    // A listener who turns round has it on the other side.
    FMatMakeYRot(&SoundManager.listener->matrix, std::numbers::pi_v<float>);
    const T_HEARD turned = Listen(10, 4);
    EXPECT_GT(turned.right, 4 * turned.left);
}

TEST_F(Playing, SoundsHigherOnItsWayTowardsTheListener)
{
    cSound* tone = PlayLoop(NewTone());
    tone->SetMode(SOUND_IN_WORLD);
    const auto flyFrom = [tone](float distance, float step)        // along the way that the listener looks
    {
        tone->SetPositionXYZ(0.0f, 0.0f, distance);
        // Without this, the jump to the starting point would itself count as movement.
        tone->SetPreviousPosition({0.0f, 0.0f, distance});
        // Only the sign of step matters; the sound moves by 1 a pass.
        tone->update = step < 0 ? [](cSound* sound) { sound->SetPosition(sound->GetPosition() + fvector{0.0f, 0.0f, -1.0f}); }
                                : [](cSound* sound) { sound->SetPosition(sound->GetPosition() + fvector{0.0f, 0.0f, 1.0f}); };
        return Listen(30, 2).pitch;                                // 60 m/s
    };
    // Approaching gives 441 / 0.825, about 534 Hz, and receding gives 441 / 1.175, about 375 Hz.
    // From 50 away the sound covers only 32 and doesn't pass the listener.
    EXPECT_NEAR(flyFrom(50.0f, -1.0f), 441 / (1 - 60 / 343.3), 10);
    EXPECT_NEAR(flyFrom(10.0f, 1.0f), 441 / (1 + 60 / 343.3), 10);

    SetSoundManagerAttr(SOUND_DOPPLER_HOLD, 100);
    EXPECT_NEAR(flyFrom(50.0f, -1.0f), 441, 10);
}

TEST_F(Playing, ConeDependsOnTheSideTurnedToTheListener)
{
    cSound* tone = PlayLoop(NewTone());
    tone->SetMode(SOUND_IN_WORLD);
    tone->SetConeInnerAngle(0.0f);
    // Angles count from the cone's axis, so the gain falls evenly from 1.0 when it faces the
    // listener to 0.2 when it faces away. At a right angle it is halfway, 0.6. A direction of zero
    // means no cone at all.
    tone->SetConeOuterAngle(std::numbers::pi_v<float>);
    tone->SetConeOuterGain(0.2f);
    tone->SetPositionXYZ(0.0f, 0.0f, 5.0f);
    const double full = Listen(10, 4).left;

    struct T_CASE
    {
        fvector direction;
        double  share;
    };
    for (const T_CASE& test : {T_CASE{{0, 0, -1}, 1.0}, T_CASE{{1, 0, 0}, 0.6}, T_CASE{{0, 0, 1}, 0.2}, T_CASE{{0, 0, 0}, 1.0}})
    {
        tone->SetDirection(test.direction);
        EXPECT_NEAR(Listen(10, 4).left, full * test.share, 0.01) << test.share;
    }
}

TEST_F(Playing, MasterFadesToSilenceAndBackWhileItIsMuted)
{
    PlayLoop(NewTone());
    SoundManager.master.ramp = true;
    // The master changes by a quarter a pass and so needs four passes to fall silent.
    SoundManager.master.step = 0.25f;
    const double full        = Listen(10, 2).left;
    SetSoundManagerAttr(SOUND_MUTE, 20);
    // Were this one to count, the sound would still be muted at the last measurement, which ends
    // 39 passes later.
    SetSoundManagerAttr(SOUND_MUTE, 1000);      // comes too late
    // The third pass glides from 0.75 to 0.5, whose middle is 0.625.
    EXPECT_NEAR(Listen(1, 2).left, 0.625 * full, 0.15 * full);
    EXPECT_NEAR(Listen(5, 6).left, 0.0, 0.001);
    EXPECT_NEAR(Listen(5, 20).left, full, 0.01);
}
