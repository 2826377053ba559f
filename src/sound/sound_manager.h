// The sound system's one record.
#pragma once

#include <cstdint>

#include "exec/Platform/task.h"
#include "exec/Platform/time.h"
#include "exec/core/list.h"
#include "sound/smoothed_value.h"

struct T_ACTIVE_GROUP;
struct T_PLAYING_SOUND;
struct T_SOUND_ACOUSTICS;
struct T_SOUND_LISTENER;

struct cSoundManager
{
    // Held by every call that changes a sound, and by each update. "Display" and "Dynamics" are taken before it, never
    // inside it.
    t_Semaphore semaphore;

    // Resources
    t_List sounds;
    t_List banks;
    t_List listeners;
    t_List acoustics;
    t_List groups;

    T_LIST_OF<T_PLAYING_SOUND> playing;
    T_LIST_OF<T_ACTIVE_GROUP>  activeGroups;

    float             masterVolume;     // the master's target while nothing is muted
    T_SMOOTHED_VALUE  master;           // gain of the current listener
    T_SOUND_LISTENER*  listener;        // null: nothing is heard from anywhere
    T_SOUND_ACOUSTICS* activeAcoustics; // null: no reverb

    uint32_t   frameRate;       // updates a second
    float      worldScale;      // units a metre
    uint32_t   dopplerHold;     // updates left without the doppler effect
    uint32_t   mute;            // updates left with the master on its way to 0
    T_TIMEUNIT time;            // of the last update
};
extern cSoundManager SoundManager;

// Holds the sound system for the length of a block.
class cSoundLock : public cSemaphoreLock
{
public:
    cSoundLock() : cSemaphoreLock(&SoundManager.semaphore) {}
};

enum T_SOUND_MANAGER_ATTR : uint32_t
{
    SOUND_FRAME_RATE   = 0,     // updates a second
    SOUND_WORLD_SCALE  = 1,
    SOUND_DOPPLER_HOLD = 2,     // updates without the doppler effect, after a jump of the camera
    SOUND_MUTE         = 3,     // updates; nothing while an earlier one lasts
};
void SetSoundManagerAttr(T_SOUND_MANAGER_ATTR code, float value);
