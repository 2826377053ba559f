// Reverb presets and their zones.
#include "sound_context.h"

// Judges the reverb by what is still audible after a short sound has ended, and the fade at a
// zone's edge by calling the fade function directly. The fixture makes one preset, which stays
// unheard until it is both active and enabled. The first test then shortens its decay, moves the
// listener out of its zone and frees it, measuring the tail again after each step.
class Acoustics : public cSoundTest
{
protected:
    T_SOUND_ACOUSTICS* hall = NewSoundAcoustics("hall");

    // How loud it is after a short sound at the listener has ended.
    static double TailOfASound()
    {
        cSound* tone = NewTone(0.2);
        tone->SetMode(SOUND_IN_WORLD);
        tone->Play();
        // The tone lasts 12 passes of a sixtieth of a second, so leaving out 20 keeps the tone
        // itself out of the half second that is measured.
        return Listen(30, 20).Sum();
    }
};

TEST_F(Acoustics, SoundGoesOnInAHall)
{
    EXPECT_NEAR(TailOfASound(), 0.0, 0.0001);

    SetAcousticZoneSize(hall, 10.0f, 10.0f, 10.0f);
    SetActiveAcoustics(hall);
    EXPECT_NEAR(TailOfASound(), 0.0, 0.0001) << "it is not enabled";

    SetAcousticEnable(hall, 1);
    const double tail = TailOfASound();
    EXPECT_GT(tail, 0.001);
    SetAcousticDecayTime(hall, 0.1f);
    EXPECT_LT(TailOfASound(), tail / 4);        // how fast the first echoes end differs between the library's versions

    SetAcousticDecayTime(hall, 1.49f);
    SoundManager.listener->matrix.m[12] = 200.0f;       // far outside
    EXPECT_LT(TailOfASound(), tail / 10);

    SoundManager.listener->matrix.m[12] = 0.0f;
    RemoveResource(hall);
    EXPECT_EQ(SoundManager.activeAcoustics, nullptr);
    Listen(5);
    EXPECT_NEAR(TailOfASound(), 0.0, 0.0001);
}

TEST_F(Acoustics, ValuesStayWithinTheReverbsRange)
{
    SetAcousticDecayTime(hall, 0.0f);
    EXPECT_FLOAT_EQ(hall->decayTime, 0.1f);
    SetAcousticReflectionsGain(hall, 5.0f);
    EXPECT_FLOAT_EQ(hall->reflectionsGain, 3.16f);
    // A NaN fails every ordered comparison, so a plain clamp could let it through; here it has to
    // end as a number within the range.
    SetAcousticAirAbsorptionGainHF(hall, std::nanf(""));
    EXPECT_FLOAT_EQ(hall->airAbsorptionGainHF, 0.892f);
}

TEST_F(Acoustics, ReverbFadesOutsideItsZone)
{
    struct T_CASE
    {
        T_ACOUSTIC_ZONE mode;
        fvector         position;
        float           left;
    };
    // Sizes count from the centre. The box point 15, 10 is 5 outside on both axes and keeps the
    // same third as 0, 10, so the larger excess counts, not the sum. The sphere disregards the y
    // size of 5: 7, 7 is 9.9 from the centre and within 10.
    constexpr T_CASE CASES[] = {
        {ZONE_SPHERE, {0, 0, 0}, 1.0f},  {ZONE_SPHERE, {7, 7, 0}, 1.0f}, {ZONE_SPHERE, {15, 0, 0}, 1.0f / 3},
        {ZONE_BOX, {9, 4, 0}, 1.0f},     {ZONE_BOX, {0, 10, 0}, 1.0f / 3}, {ZONE_BOX, {15, 10, 0}, 1.0f / 3},
    };
    SetAcousticZoneSize(hall, 10.0f, 5.0f, 10.0f);
    for (const T_CASE& test : CASES)
        EXPECT_FLOAT_EQ(FadeOutsideZone(hall, test.mode, test.position, 1.0f), test.left) << test.position.x << " " << test.position.y;

    // The box turns with its matrix.
    FMatMakeZRot(&hall->matrix, std::numbers::pi_v<float> / 2);
    // Unturned, y = 9 would lie outside the size of 5. After a quarter turn the size of 10 runs
    // along y, and x = 4 is within 5.
    EXPECT_FLOAT_EQ(FadeOutsideZone(hall, ZONE_BOX, {4, 9, 0}, 1.0f), 1.0f);

    SetAcousticZoneSize(hall, 0.0f, 0.0f, 0.0f);
    EXPECT_FLOAT_EQ(FadeOutsideZone(hall, ZONE_SPHERE, {0, 0, 0}, 0.5f), 0.5f);
}
