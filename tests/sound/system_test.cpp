// Start and end of the sound system, with and without a card, and its calls from several tasks.
#include <AL/al.h>

#include <thread>

#include "sound_context.h"

// Everything can be called on a machine without a sound card. Nothing plays.
TEST_F(cSilentSoundTest, MachineWithoutACardIsSilent)
{
    SetAudioMachine(AudioMachine::WithoutCard);
    EXPECT_TRUE(GetSoundDeviceList().empty());
    InitSoundSystem(1 << 20, 3);
    SetAudioMachine(AudioMachine::Real);
    EXPECT_TRUE(LogHas("Failed to open audio device"));
    EXPECT_EQ(GetSoundDeviceInteger(SOUND_MIXING_RATE), 0);

    // The shortest possible tone: 2 bytes of data at 2 bytes a frame are a single frame.
    T_SOUND_DESC data = {{.size = 2, .rate = 44100, .frameBytes = 2}, static_cast<uint8_t*>(AllocMemC(2))};
    cSound*      tone = static_cast<cSound*>(CreateResource(&SoundManager.sounds, "tone", &data, SOUND_READY));
    ASSERT_TRUE(tone);
    // Without a card a sound can still be created, and only playing it reports failure. The calls
    // after this one just have to return.
    EXPECT_FALSE(tone->Play());
    T_SOUND_GROUP* group = NewSoundGroup("Car", 2);
    SetGroupSlot(group, tone, 0, false, false);
    PlayGroupSlot(group, 0);
    T_SOUND_ACOUSTICS* hall = NewSoundAcoustics("hall");
    SetAcousticEnable(hall, 1);
    SetActiveAcoustics(hall);
    UpdateSoundSystem(nullptr);
    KillSoundSystem();
}

TEST_F(cSilentSoundTest, StartsAgainAfterItsEnd)
{
    SetAudioMachine(AudioMachine::Loopback);
    // Taken before the first start, so that the comparison at the end covers all three rounds. A
    // loss of 2000 bytes a round adds up to 6000 and exceeds the 4096 allowed.
    const uint64_t memory = AvailableMem(MEM_MAIN);
    for (int i = 0; i < 3; ++i)
    {
        InitSoundSystem(1 << 20, 0);
        EXPECT_STREQ(SoundManager.listener->name, "Default");
        EXPECT_GT(GetSoundDeviceInteger(SOUND_MIXING_RATE), 0);
        EXPECT_GT(AvailableMem(MEM_SOUND), 0u);
        NewSoundListener("Cam");
        // The listener and the bank are left for KillSoundSystem to free. The null sound has to be
        // tolerated.
        AddSoundToBank(NewSoundBank("bank"), nullptr);
        KillSoundSystem();
        EXPECT_EQ(AvailableMem(MEM_SOUND), 0u);
        EXPECT_EQ(SoundManager.listener, nullptr);
    }
    SetAudioMachine(AudioMachine::Real);
    EXPECT_NEAR(double(AvailableMem(MEM_MAIN)), double(memory), 4096);
}

class SoundSystem : public cSoundTest
{
};

TEST_F(SoundSystem, FreedListenerHandsOverToTheOneBefore)
{
    T_SOUND_LISTENER* first  = SoundManager.listener;
    T_SOUND_LISTENER* second = NewSoundListener("Cam");
    T_SOUND_LISTENER* third  = NewSoundListener("Cam");
    SetCurrentListener(second);
    // This listener isn't the current one, so its end changes nothing. It also leaves the first as
    // the one before the second.
    RemoveResource(third);
    EXPECT_EQ(SoundManager.listener, second);
    RemoveResource(second);
    EXPECT_EQ(SoundManager.listener, first);
    RemoveResource(first);
    EXPECT_EQ(SoundManager.listener, nullptr);
    // Mixing has to work even with no listener at all.
    Listen(1);
}

TEST_F(SoundSystem, WorldScaleAndRateSetTheDopplerEffect)
{
    SetSoundManagerAttr(SOUND_WORLD_SCALE, 2.0f);
    // The factor is the inverse of the scale, 1 / 2, while the speed of sound grows with it, 343.3
    // * 2 = 686.6.
    EXPECT_FLOAT_EQ(alGetFloat(AL_DOPPLER_FACTOR), 0.5f);
    EXPECT_FLOAT_EQ(alGetFloat(AL_SPEED_OF_SOUND), 686.6f);
    // A scale of 0 has no inverse and is taken as 1.
    SetSoundManagerAttr(SOUND_WORLD_SCALE, 0.0f);
    EXPECT_FLOAT_EQ(alGetFloat(AL_DOPPLER_FACTOR), 1.0f);
    SetSoundManagerAttr(SOUND_FRAME_RATE, 0.0f);
    EXPECT_EQ(SoundManager.frameRate, 1u);
}

// The menus play sounds while a level loads and the race goes on.
TEST_F(SoundSystem, SeveralTasksPlayMakeAndFreeSounds)
{
    cSoundBank* menu = NewSoundBank("MenuSounds");
    for (int i = 0; i < 4; ++i)
        AddSoundToBank(menu, NewTone(0.02));

    std::thread display([menu] {
        // Five indices for four sounds, so one of them asks for a sound that the bank doesn't
        // have.
        for (uint32_t i = 0; i < 400; ++i)
            PlayBankSound(menu, i % 5);
    });
    std::thread loader([] {
        for (int i = 0; i < 100; ++i)
        {
            T_SOUND_GROUP* car  = NewSoundGroup("Car", 2);
            cSound*        horn = NewTone(0.02);
            SetGroupSlot(car, horn, 0, false, false);
            PlayGroupSlot(car, 0);
            horn->SetGain(0.5f);
            // Odd rounds free the group before its sound, even ones the sound while the group
            // still holds it. Both orders have to work.
            RemoveResource(i % 2 ? static_cast<T_RESOURCE*>(car) : horn);
            RemoveResource(i % 2 ? static_cast<T_RESOURCE*>(horn) : car);
        }
    });
    // Mixes on this thread while the other two are at work, so it has to come before the joins.
    Listen(200);
    display.join();
    loader.join();
    // Only the menu's four tones remain, as the loader has freed each of its horns.
    EXPECT_EQ(CountListEntries(&SoundManager.sounds), 4u);
}
