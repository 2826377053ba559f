// What a truck sounds like, heard on a card that plays into memory.
#include <gtest/gtest.h>

#include <complex>
#include <numeric>

#include "support/proving_ground.h"
#include "support/sound_scope.h"

namespace
{
// Each test gets its own ground, memory card, listener and one truck. The members are built before
// the constructor's body runs, so the card exists when the banks are filled and the truck is
// added.
class CarSound : public testing::Test
{
protected:
    CarSound()
    {
        GameLink.rollSounds = Bank({"RollRoad", "RollAir"}, true);
        GameLink.slipSounds = Bank({"SlipRoad"}, true);
        GameLink.hitSounds = Bank({"HitMetal", "HitBody"}, false);
        SetCurrentListener(listener);
        truck = ground.AddTruck();
    }

    // The truck goes in the body, while the ground and the card still exist; as members they are
    // destroyed after it.
    ~CarSound() override { delete truck; }

    static cSoundBank* Bank(std::initializer_list<const char*> names, bool isLooping)
    {
        cSoundBank* bank = NewSoundBank("Surface");
        for (const char* name : names)
            AddSoundToBank(bank, OpenSound(name, SOUND_SHARED));
        bank->SetLooping(isLooping);
        return bank;
    }

    // The left ear's signal, from so far behind the truck.
    std::vector<float> Listen(float seconds, const std::function<void()>& step)
    {
        constexpr uint32_t frames = LOOPBACK_RATE / 60;
        std::vector<float> heard, block(2 * frames);
        // One block is a sixtieth of a second and a started one counts in full: 0.01 s gives 0.6,
        // so one step is still taken.
        for (int i = 0; i < seconds * 60; ++i)
        {
            // The listener is moved along before each step, so the distance holds even while the
            // truck drives.
            PositionOf(listener->matrix) = truck->body->mQ + fvector{0, distance, 0};
            step();
            UpdateSoundSystem(nullptr);
            RenderAudio(block.data(), frames);
            // The two channels lie interleaved in the block, so the even samples are the left ear.
            for (uint32_t frame = 0; frame < frames; ++frame)
                heard.push_back(block[2 * frame]);
        }
        return heard;
    }

    std::vector<float> Drive(float seconds) { return Listen(seconds, [this] { ground.Step(); }); }

    // The ground isn't stepped here, so no physics moves the revs away from the value set. The
    // first 0.2 s are thrown away to leave out the change from whatever sounded before; the next
    // half second is the result.
    std::vector<float> HoldEngineAt(int32_t rpm)
    {
        truck->motor.mState = ENGINE_RUNNING;
        truck->motor.mRpm = rpm;
        truck->device.record.mAccel = 255;
        Listen(0.2f, [this] { truck->sound.RefreshCarSound(truck); });
        return Listen(0.5f, [this] { truck->sound.RefreshCarSound(truck); });
    }

    // The root mean square: a sine of amplitude 1 gives about 0.71.
    static float Loudness(const std::vector<float>& signal)
    {
        return std::sqrt(std::inner_product(signal.begin(), signal.end(), signal.begin(), 0.0f) / static_cast<float>(signal.size()));
    }

    // A single line of a Fourier transform. A sine of amplitude 0.5 at just this pitch gives about
    // 0.5, while one several hertz away mostly cancels out over half a second.
    static float AmplitudeAt(const std::vector<float>& signal, double hertz)
    {
        std::complex<double> sum;
        for (size_t i = 0; i < signal.size(); ++i)
            sum += std::polar(1.0, 2 * M_PI * hertz * static_cast<double>(i) / LOOPBACK_RATE) * static_cast<double>(signal[i]);
        return static_cast<float>(2 * std::abs(sum) / static_cast<double>(signal.size()));
    }

    cProvingGround    ground;
    cSoundScope       card;
    T_SOUND_LISTENER* listener = NewSoundListener("Test");
    cCar*             truck;
    float             distance = 5;
};

// Three cylinders fire in each turn. Near and far, at every speed and where two samples overlap.
TEST_F(CarSound, TheEngineIsHeardAtItsSpeedWithoutAGap)
{
    truck->device.playerKind = PLAYER_COMPUTER;
    for (const float metres : {5.0f, 40.0f})
    {
        distance = metres;
        const float atIdle = Loudness(HoldEngineAt(1000));
        // The floor falls with the distance: 0.04 at 5 m, 0.005 at 40 m.
        EXPECT_GT(atIdle, 0.2f / metres);
        for (int32_t rpm = 1150; rpm <= 2600; rpm += 250)
        {
            const std::vector<float> heard = HoldEngineAt(rpm);
            // Three firings a turn make rpm / 60 * 3, that is rpm / 20 hertz. The pitch looked for
            // lies 16 rpm above the value set, so 1150 rpm gives 58.3 Hz.
            const double             firing = (rpm + 16) / 20.0;
            EXPECT_GT(Loudness(heard), 0.5f * atIdle) << rpm << " rpm at " << metres;
            // The neighbour 8% higher is the yardstick: loud noise without the right pitch would
            // fill both alike and fail.
            EXPECT_GT(AmplitudeAt(heard, firing), 3 * AmplitudeAt(heard, firing * 1.08)) << rpm << " rpm at " << metres;
        }
    }
}

// The mixer takes new values a millisecond after a block's start.
TEST_F(CarSound, NothingClicksWhenTheDriverLiftsOff)
{
    constexpr size_t block = LOOPBACK_RATE / 60, change = LOOPBACK_RATE / 1000;

    HoldEngineAt(1500);
    truck->device.record.mAccel = 0;
    const std::vector<float> heard = Listen(0.1f, [this] { truck->sound.RefreshCarSound(truck); });
    std::vector<float>       atChange, elsewhere;
    // The second difference is small for a smooth wave and large at a jump: 0, 0, 1, 1 gives 1 and
    // then -1. The signal is made of whole blocks, so i % block is the place within a block. The
    // engine's own roughness elsewhere serves as the measure.
    for (size_t i = 2; i < heard.size(); ++i)
        (i % block >= change && i % block < change + 3 ? atChange : elsewhere).push_back(heard[i] - 2 * heard[i - 1] + heard[i - 2]);
    EXPECT_LT(Loudness(atChange), 2 * Loudness(elsewhere));
}

TEST_F(CarSound, ADistantTruckNeedsOneVoiceUnlessItIsThePlayers)
{
    // The order of the rows matters, because the change has a dead band. At 33 m the truck is
    // still mixed when it comes from nearer, but stays on its one voice after it has been at 40 m,
    // until 29 m brings the mix back.
    const struct { T_PLAYER_KIND driver; float distance; bool isMixed; } way[] = {
        {PLAYER_COMPUTER, 33, true}, {PLAYER_COMPUTER, 40, false}, {PLAYER_COMPUTER, 33, false}, {PLAYER_COMPUTER, 29, true},
        {PLAYER_LOCAL, 300, true},
    };
    for (const auto& each : way)
    {
        truck->device.playerKind = each.driver;
        distance = each.distance;
        HoldEngineAt(1500);
        EXPECT_EQ(truck->sound.IsPlaying(CAR_SOUND_MOTOR), each.isMixed) << each.distance;
        EXPECT_EQ(truck->sound.IsPlaying(CAR_SOUND_IDLE), !each.isMixed) << each.distance;
    }
}

TEST_F(CarSound, ADriveFromStartToStop)
{
    // Counts, for each slot, the sixtieths of a second in which it played during the latest call
    // of drive, which starts again from zero.
    std::array<int, CAR_SOUND_SLOTS> steps = {};
    const auto drive = [&](float seconds)
    {
        steps = {};
        return Listen(seconds, [&]
        {
            ground.Step();
            for (uint32_t slot = 0; slot < CAR_SOUND_SLOTS; ++slot)
                steps[slot] += truck->sound.IsPlaying(static_cast<T_CAR_SOUND_SLOT>(slot));
        });
    };
    Drive(1);
    EXPECT_LT(Loudness(drive(0.3f)), 0.001f);

    truck->device.record.mAccel = 255;
    const std::vector<float> away = drive(6);
    EXPECT_LT(*std::ranges::max_element(away), 1.0f);
    // The loop counts once for each ground step, and one count is expected for every four
    // ignitionSteps.
    EXPECT_NEAR(steps[CAR_SOUND_STARTER], truck->motor.ignitionSteps / 4, 4);
    for (const T_CAR_SOUND_SLOT slot : {CAR_SOUND_MOTOR, CAR_SOUND_WHISTLE, CAR_SOUND_GEAR_KNOCK, CAR_SOUND_GEAR_HISS, CAR_SOUND_ROLL})
        EXPECT_GT(steps[slot], 0) << slot;

    // Assigning the whole record also lets go of the accelerator.
    truck->device.record = {.mBrake = 255};
    drive(1.5f);
    // Of the 90 steps in 1.5 s, more than 60 must skid, so a short chirp isn't enough.
    EXPECT_GT(steps[CAR_SOUND_SKID], 60);
    truck->device.record = {};
    drive(1.2f);
    EXPECT_GT(steps[CAR_SOUND_BRAKE_HISS], 0);
    EXPECT_FALSE(truck->sound.IsPlaying(CAR_SOUND_SKID));

    truck->sound.StopCarSounds();
    // The steps are empty, so no refresh can start a sound again. The first 0.2 s leave room for
    // the voices to fade and aren't measured.
    Listen(0.2f, [] {});
    EXPECT_LT(Loudness(Listen(0.2f, [] {})), 0.001f);
}

TEST_F(CarSound, HornAndCrashAreHeardOnlyWithinReach)
{
    truck->device.playerKind = PLAYER_NETWORK;
    // The far distance comes first: a horn already started at 240 m could still be playing when
    // silence is expected at 260 m.
    for (const auto& [metres, isHeard] : {std::pair{260.0f, false}, {240.0f, true}})
    {
        distance = metres;
        // Listen is what moves the listener, so it has to run before the refresh that judges the
        // distance.
        Listen(0.05f, [] {});
        truck->sound.hornOn = true;
        truck->sound.crashLevel = 5000;
        truck->sound.RefreshCarSound(truck);
        EXPECT_EQ(truck->sound.IsPlaying(CAR_SOUND_HORN), isHeard);
        EXPECT_EQ(truck->sound.IsPlaying(CAR_SOUND_CRASH), isHeard);
    }
}

TEST_F(CarSound, AnotherTruckSoundsDullerThanAWall)
{
    constexpr double clang = 1277;      // Hz
    // The crash is refreshed once and then left alone, so what is heard is one blow ringing out.
    const auto       hit = [&](T_CRASH_SOUND sound)
    {
        truck->sound.crashSound = sound;
        truck->sound.crashLevel = 5000;
        truck->sound.RefreshCarSound(truck);
        return AmplitudeAt(Listen(0.7f, [] {}), clang);
    };
    EXPECT_GT(hit(CRASH_INTO_WORLD), 3 * hit(CRASH_INTO_CAR));
}

TEST_F(CarSound, TrafficHootsInBlastsAndStopsWithItsReason)
{
    truck->device.playerKind = PLAYER_COMPUTER;
    truck->autopilot.mMode = AUTOPILOT_TRAFFIC;
    const auto hootingSteps = [this](float seconds, bool hasReason)
    {
        int steps = 0;
        Listen(seconds, [&]
        {
            truck->sound.hornOn = hasReason;
            truck->sound.RefreshCarSound(truck);
            steps += truck->sound.IsPlaying(CAR_SOUND_HORN);
        });
        return steps;
    };
    // Twelve steps are a fifth of a second, far longer than the single step for which there was a
    // reason: a blast once begun is played out.
    EXPECT_GE(hootingSteps(0.01f, true) + hootingSteps(2, false), 12);
    EXPECT_EQ(hootingSteps(2, false), 0);
    // Between 40 and 160 of the 240 steps may sound, which rules out both silence and a horn that
    // never pauses.
    EXPECT_NEAR(hootingSteps(4, true), 100, 60);
}

// More samples than it lists, ranges that only touch, and files that aren't there.
TEST_F(CarSound, ADamagedLineIsSilentWhereItMustBe)
{
    // The line promises 99 samples and lists four. Their ranges are 0 to 1500, 1500 to 1500, 1500
    // to 9000 and 0 to 0, so two have no width and three meet at the 1500 rpm set below.
    const char text[] = "[Handlers]\nSOUND = 1024, 99, 9, 4, 1, 0, 1500, 3, 1, 1500, 1500, 2, 1, 1500, 9000, 2, 1, 0, 0, "
                        "Anvil\\, AnvilEngine, None, None, None, None\n";
    t_Script*  script = OpenScript("Damaged.ini", 0, text, sizeof(text) - 1);
    cCarSound  sound;
    sound.ReadCarSound(truck, script);
    RemoveResource(script);
    EXPECT_EQ(sound.settings.sampleCount, 4);
    EXPECT_EQ(sound.settings.folder, "Anvil\\");

    sound.hornOn = true;
    truck->motor.mState = ENGINE_RUNNING;
    truck->motor.mRpm = 1500;
    // A mix that had turned into NaN would fail here too, since no comparison with NaN is true.
    EXPECT_GT(Loudness(Listen(0.3f, [&] { sound.RefreshCarSound(truck); })), 0.01f);
}
}
