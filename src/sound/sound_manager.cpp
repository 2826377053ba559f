/*
 * Starts and ends the sound system, holds its settings and drives the control pass.
 * InitSoundSystem has to come before anything that takes the lock. Settings go into SoundManager
 * under cSoundLock, and UpdateSoundSystem works from them: it moves the master volume, then
 * updates the listeners, what the current one hears, the groups and at last the playing sounds.
 * Mute and Doppler hold are counted in such passes, not in seconds.
 */
#include "sound/sound_manager.h"

#include <AL/al.h>

#include <algorithm>
#include <cmath>

#include "exec/core/log.h"
#include "host/audio/audio.h"
#include "host/audio/effects.h"
#include "sound/sound.h"
#include "sound/sound_internal.h"
#include "sound/sound_memory.h"
#include "sound/update_list.h"
#include "sound/voices.h"

cSoundManager SoundManager;

constexpr float SPEED_OF_SOUND = 343.3f;        // metres a second
constexpr float FIRST_RATE     = 60.0f;         // updates a second, until the game says otherwise

// --- Start

static void OpenDevice(uint32_t index)
{
    const std::vector<std::string> names = GetSoundDeviceList();
    for (const std::string& name : names)
        myprintf(2, "Finding AL Device: %s", name.c_str());

    // An index past the list passes null instead of a name. A named device that fails gets a
    // second try with null; an index past the list has had that already.
    AudioOpen result = OpenAudioOutput(index < names.size() ? names[index].c_str() : nullptr);
    if (result != AudioOpen::Good && index < names.size())
        result = OpenAudioOutput(nullptr);
    myprintf(2, "Choosing: %s", GetAudioOutputName().c_str());

    // No box: a machine without a sound card is no fault, and nobody could answer one this early.
    if (result == AudioOpen::NoDevice)
        myprintf(0, "Failed to open audio device");
    if (result == AudioOpen::NoContext)
        myprintf(0, "Failed to create audio context");
}

static void LogDeviceMemory()
{
    if (!alIsExtensionPresent("EAX-RAM"))
        return;
    const ALint total = alGetInteger(alGetEnumValue("AL_EAX_RAM_SIZE"));
    const ALint left  = alGetInteger(alGetEnumValue("AL_EAX_RAM_FREE"));
    myprintf(3, "X-RAM Detected");
    myprintf(3, "X-RAM: %lu total, %lu free", static_cast<unsigned long>(total), static_cast<unsigned long>(left));
}

static void LogInputs()
{
    if (!HasAudioInputs())
    {
        myprintf(0, "Failed to detect Capture Extension");
        return;
    }
    const std::vector<std::string> names = ListAudioInputs();
    myprintf(3, "Available Capture Devices are:");
    for (const std::string& name : names)
        myprintf(3, "- %s", name.c_str());
    myprintf(3, "Default Capture Device is '%s'", names.empty() ? "" : names[0].c_str());
}

static void SetStartValues()
{
    InitSmoothedValue(&SoundManager.master);
    SoundManager.master.current = 1.0f;
    SoundManager.masterVolume   = 1.0f;
    // Set before the world scale below, because that runs ApplyDoppler, which reads the hold.
    SoundManager.dopplerHold    = 0;
    SoundManager.mute           = 0;
    SetSoundManagerAttr(SOUND_FRAME_RATE, FIRST_RATE);
    SetSoundManagerAttr(SOUND_WORLD_SCALE, 1.0f);
}

// The order matters: the semaphore serves the locks taken further down, InitSoundOutput resets
// what the feeding thread uses before the device opens, and the resource lists must be there for
// the first listener.
void InitSoundSystem(uint64_t memory, uint32_t device)
{
    InitSemaphore(&SoundManager.semaphore, "Sound");
    InitList(&SoundManager.playing, "Playing sounds", nullptr, 0);
    InitList(&SoundManager.activeGroups, "Active sound groups", nullptr, 0);
    AddSoundResources();

    myprintf(3, "*-*-* Creating OpenAL");
    InitSoundOutput();
    OpenDevice(device);
    InitSoundMemory(memory);
    LogDeviceMemory();
    InitVoices();
    InitAudioEffects();
    SetStartValues();
    SetCurrentListener(NewSoundListener("Default"));
    AddUserTimeObject(&SoundManager.time.elapsed, "Sound System");
    LogInputs();
}

// Resources go while voices, effects and device still exist. The inner block ends before
// FreeSemaphore, so that the lock is let go while there still is a semaphore.
void KillSoundSystem()
{
    {
        const cSoundLock lock;
        KillSoundResources();
        KillVoices();
        KillAudioEffects();
        myprintf(3, "Releasing OpenAL");
        CloseAudioOutput();
        KillSoundMemory();
    }
    FreeSemaphore(&SoundManager.semaphore);
}

// --- Device

std::vector<std::string> GetSoundDeviceList()
{
    return ListAudioOutputs();
}

int32_t GetSoundDeviceInteger(int32_t attribute)
{
    return GetAudioOutputInteger(attribute);
}

// --- Settings

static void ApplyDoppler()
{
    // A factor of 0 turns the Doppler shift off while the hold lasts.
    alDopplerFactor(SoundManager.dopplerHold > 0 ? 0.0f : 1.0f / SoundManager.worldScale);
}

fvector MeasureSoundVelocity(const fvector& from, const fvector& to)
{
    // At 60 updates a second and scale 1, a move of 2 units is a speed of 120 and counts; one of
    // 10 units gives 600, above 343.3, and becomes zero.
    const fvector velocity = (to - from) * static_cast<float>(SoundManager.frameRate);
    return FVectorNorm(&velocity) < SPEED_OF_SOUND * SoundManager.worldScale ? velocity : fvector{};
}

void SetSoundManagerAttr(T_SOUND_MANAGER_ATTR code, float value)
{
    const cSoundLock lock;
    // Negative values become 0 ahead of the cast, which isn't defined for them. Fractions are
    // dropped: a frame rate of 0.5 gives 0, then 1 by the max below.
    const uint32_t   count = value > 0.0f ? static_cast<uint32_t>(value) : 0;
    switch (code)
    {
    case SOUND_FRAME_RATE:
        SoundManager.frameRate = std::max(count, 1u);
        break;
    case SOUND_WORLD_SCALE:
        SoundManager.worldScale = value > 0.0f ? value : 1.0f;
        alSpeedOfSound(SPEED_OF_SOUND * SoundManager.worldScale);
        ApplyDoppler();
        break;
    case SOUND_DOPPLER_HOLD:
        SoundManager.dopplerHold = count;
        break;
    case SOUND_MUTE:
        // A running mute is neither prolonged nor cut short; a new count is taken once it has
        // reached 0.
        if (SoundManager.mute == 0)
            SoundManager.mute = count;
        break;
    }
}

// --- Each control pass

static void CountDown(uint32_t* counter)
{
    if (*counter > 0)
        --*counter;
}

static void UpdateHearing(T_SOUND_LISTENER* listener)
{
    SetListenerGain(listener, SoundManager.master.current);
    ApplyDoppler();
    // Takes effect in the next pass, as the master has already moved in this one. Without a ramp,
    // a mute of 3 silences the second to fourth pass after the call, and the volume is back in the
    // fifth.
    SoundManager.master.target = SoundManager.mute > 0 ? 0.0f : SoundManager.masterVolume;
    UpdateAcoustics(listener->position, listener->zoneMode);
    // Counted after use, so a hold of 1 covers one pass. Without a current listener neither
    // counter runs.
    CountDown(&SoundManager.dopplerHold);
    CountDown(&SoundManager.mute);
}

static void UpdatePlaying(t_Node* node)
{
    cSound* sound = static_cast<T_PLAYING_SOUND*>(node)->sound;
    // A sound that doesn't end by itself is updated even when it reports being stopped.
    if (sound->EndsByItself() && sound->IsStopped())
        sound->Stop();
    else
        sound->Update();
}

void UpdateSoundSystem(t_Handler*)
{
    const cSoundLock lock;
    StartTimeUnit(&SoundManager.time);
    UpdateSmoothedValue(&SoundManager.master);
    // Listeners come first, since UpdateHearing passes the current one's position on to the
    // acoustics.
    for (T_SOUND_LISTENER* listener : NodesOf<T_SOUND_LISTENER>(SoundManager.listeners))
        UpdateListener(listener);
    if (SoundManager.listener)
        UpdateHearing(SoundManager.listener);
    WalkUpdateList(&SoundManager.activeGroups, [](t_Node* node) { UpdateSoundGroup(static_cast<T_ACTIVE_GROUP*>(node)->group); });
    WalkUpdateList(&SoundManager.playing, UpdatePlaying);
    StopTimeUnit(&SoundManager.time);
}
