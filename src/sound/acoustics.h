// Reverb presets, each with a zone of the world. One preset is active at a time: it sets the reverb, which fades with the
// way that the listener and the sounds have to its zone.
#pragma once

#include <cstdint>

#include "exec/resource/resource.h"
#include "vuzivov/vector.h"

enum T_ACOUSTIC_ZONE : uint32_t
{
    ZONE_SPHERE = 1,
    ZONE_BOX    = 2,
};

struct T_SOUND_ACOUSTICS : T_RESOURCE
{
    uint32_t        enable;
    T_ACOUSTIC_ZONE zoneMode;
    float           radius;                 // the largest of the zone's sizes
    float           sizeX, sizeY, sizeZ;    // from the centre to the sides

    // The reverb
    float density;
    float diffusion;
    float gain;
    float gainHF;
    float decayTime;                        // seconds, as the delays
    float decayHFRatio;
    float reflectionsGain;
    float reflectionsDelay;
    float lateReverbGain;
    float lateReverbDelay;
    float airAbsorptionGainHF;
    float roomRolloffFactor;

    float   zoneRolloff;                    // how fast the reverb fades outside the zone
    FMATRIX matrix;                         // of the zone; its translation is the centre
};

T_SOUND_ACOUSTICS* NewSoundAcoustics(const char* name);         // a resource, disabled
void               SetActiveAcoustics(T_SOUND_ACOUSTICS* preset);   // null: no reverb

// Each keeps the value within the range that the reverb knows. Changes of the active preset are heard at once.
void SetAcousticDensity(T_SOUND_ACOUSTICS* preset, float value);
void SetAcousticDiffusion(T_SOUND_ACOUSTICS* preset, float value);
void SetAcousticGain(T_SOUND_ACOUSTICS* preset, float value);
void SetAcousticGainHF(T_SOUND_ACOUSTICS* preset, float value);
void SetAcousticDecayTime(T_SOUND_ACOUSTICS* preset, float seconds);
void SetAcousticDecayHFRatio(T_SOUND_ACOUSTICS* preset, float value);
void SetAcousticReflectionsGain(T_SOUND_ACOUSTICS* preset, float value);
void SetAcousticReflectionsDelay(T_SOUND_ACOUSTICS* preset, float seconds);
void SetAcousticLateReverbGain(T_SOUND_ACOUSTICS* preset, float value);
void SetAcousticLateReverbDelay(T_SOUND_ACOUSTICS* preset, float seconds);
void SetAcousticAirAbsorptionGainHF(T_SOUND_ACOUSTICS* preset, float value);
void SetAcousticRoomRolloffFactor(T_SOUND_ACOUSTICS* preset, float value);

void SetAcousticEnable(T_SOUND_ACOUSTICS* preset, uint32_t enable);
void SetAcousticZoneSize(T_SOUND_ACOUSTICS* preset, float x, float y, float z);

// What is left of a value at a position: all of it inside the preset's zone, less and less outside.
float FadeOutsideZone(const T_SOUND_ACOUSTICS* preset, T_ACOUSTIC_ZONE mode, const fvector& position, float value);
