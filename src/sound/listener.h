// Listeners: the places from which the world is heard. One is the current one.
#pragma once

#include <cstdint>

#include "exec/resource/resource.h"
#include "sound/acoustics.h"
#include "vuzivov/vector.h"

struct T_SOUND_LISTENER : T_RESOURCE
{
    FMATRIX   matrix;           // where it stands; row 2 is where it looks, row 1 points down
    fvector   position;         // these follow the matrix at every update
    fvector   previousPosition;
    fvector   velocity;         // units a second
    fvector   at, up;
    float     gain;
    uintptr_t user;             // the owner's
    void (*update)(T_SOUND_LISTENER* listener);     // called before each update, with the sound system locked; may be null
    T_ACOUSTIC_ZONE zoneMode;   // how the reverb fades on the way out of its zone
};

T_SOUND_LISTENER* NewSoundListener(const char* name);           // a resource: RemoveResource gives it back
void              SetCurrentListener(T_SOUND_LISTENER* listener);   // null: none
void              SetListenerGain(T_SOUND_LISTENER* listener, float gain);
