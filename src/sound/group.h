// Sound groups: the sounds of one moving body. Each slot holds a sound and its place on the body; while it plays, the sound
// goes where the body goes.
#pragma once

#include <cstdint>

#include "exec/resource/resource.h"
#include "vuzivov/vector.h"

class cSound;
struct T_SOUND_LISTENER;

struct T_SOUND_SLOT
{
    cSound* sound;          // may be null
    FMATRIX matrix;         // on the body
};

struct T_SOUND_GROUP;
struct T_ACTIVE_GROUP : t_Node
{
    T_SOUND_GROUP* group;
};

struct T_SOUND_GROUP : T_RESOURCE
{
    T_SOUND_SLOT* slots;
    uint32_t      slotCount;
    uint32_t      defaultSlot;      // stands in for an index past the end
    bool          active;           // from the first start to the last stop of a slot
    uintptr_t     user;             // the owner's
    void (*update)(T_SOUND_GROUP* group);   // sets the matrix; called before it is used, with the sound system locked; may be null
    FMATRIX       matrix;           // of the body
    T_SOUND_LISTENER* listener;     // it lies before the current listener as before this one; null: as it does in the world
    T_ACTIVE_GROUP activeNode;
};

T_SOUND_GROUP* NewSoundGroup(const char* name, uint32_t slotCount);         // a resource

// A looping sound that another one replaces is stopped; one that plays once ends by itself.
// With keepPlace the sound's matrix becomes its place on the body. Without keepMode it is heard from that place.
void SetGroupSlot(T_SOUND_GROUP* group, cSound* sound, uint32_t slot, bool keepPlace, bool keepMode);
void PlayGroupSlot(T_SOUND_GROUP* group, uint32_t slot);
void StopGroupSlot(T_SOUND_GROUP* group, uint32_t slot);
