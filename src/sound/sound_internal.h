// What the parts of the sound system call of each other, with the system locked.
#pragma once

#include "sound/acoustics.h"
#include "sound/group.h"
#include "sound/listener.h"

void UpdateListener(T_SOUND_LISTENER* listener);
void UpdateAcoustics(const fvector& listener, T_ACOUSTIC_ZONE zoneMode);
void UpdateSoundGroup(T_SOUND_GROUP* group);

// In units a second. Nothing here is as fast as sound: what seems to be was put elsewhere, and stands.
fvector MeasureSoundVelocity(const fvector& from, const fvector& to);

void InitSoundOutput();         // before the device is opened
void SmoothSoundStep();         // before a voice starts or stops in the middle of its wave

// What the resource types that are plain records do when one is made and freed. A group's data is its number of slots.
bool InitSoundRecord(T_SOUND_LISTENER* listener, const void* data);
bool InitSoundRecord(T_SOUND_ACOUSTICS* preset, const void* data);
bool InitSoundRecord(T_SOUND_GROUP* group, const void* data);
void KillSoundRecord(T_SOUND_LISTENER* listener);
void KillSoundRecord(T_SOUND_ACOUSTICS* preset);
void KillSoundRecord(T_SOUND_GROUP* group);

void AddSoundResources();       // handlers and lists
void KillSoundResources();      // with all that is still open
