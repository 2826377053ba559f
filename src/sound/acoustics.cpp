/*
 * Keeps the values of reverb presets within their ranges and passes those of the active preset to
 * the OpenAL reverb. SoundManager.activeAcoustics is the shared state: a change to another preset
 * is stored and waits until SetActiveAcoustics copies the whole table to the device. The twelve
 * value setters share one path through SetReverbField, which finds field, parameter and range in
 * REVERB_VALUES. UpdateAcoustics then lowers the gain on the device by the listener's distance to
 * the zone, and FadeOutsideZone holds that formula for other callers too.
 */
#include "sound/acoustics.h"

#include <AL/efx.h>

#include <algorithm>

#include "host/audio/effects.h"
#include "sound/sound_internal.h"
#include "sound/sound_manager.h"
#include "vuzivov/matrix.h"

namespace
{
// One row ties a field of the preset to its OpenAL parameter and range, so that a single loop or
// function can serve all the values.
struct T_REVERB_VALUE
{
    float T_SOUND_ACOUSTICS::*field;
    int32_t                   parameter;
    // Both ends belong to the range.
    float                     lowest, highest;
};

// These are indices into REVERB_VALUES, so both must keep the same order: a row moved in one alone
// would make a setter write another field.
enum : uint32_t
{
    DENSITY,
    DIFFUSION,
    GAIN,
    GAIN_HF,
    DECAY_TIME,
    DECAY_HF_RATIO,
    REFLECTIONS_GAIN,
    REFLECTIONS_DELAY,
    LATE_REVERB_GAIN,
    LATE_REVERB_DELAY,
    AIR_ABSORPTION_GAIN_HF,
    ROOM_ROLLOFF_FACTOR,
};

constexpr T_REVERB_VALUE REVERB_VALUES[] = {
    {&T_SOUND_ACOUSTICS::density, AL_REVERB_DENSITY, 0.0f, 1.0f},
    {&T_SOUND_ACOUSTICS::diffusion, AL_REVERB_DIFFUSION, 0.0f, 1.0f},
    {&T_SOUND_ACOUSTICS::gain, AL_REVERB_GAIN, 0.0f, 1.0f},
    {&T_SOUND_ACOUSTICS::gainHF, AL_REVERB_GAINHF, 0.0f, 1.0f},
    {&T_SOUND_ACOUSTICS::decayTime, AL_REVERB_DECAY_TIME, 0.1f, 20.0f},
    {&T_SOUND_ACOUSTICS::decayHFRatio, AL_REVERB_DECAY_HFRATIO, 0.1f, 2.0f},
    {&T_SOUND_ACOUSTICS::reflectionsGain, AL_REVERB_REFLECTIONS_GAIN, 0.0f, 3.16f},
    {&T_SOUND_ACOUSTICS::reflectionsDelay, AL_REVERB_REFLECTIONS_DELAY, 0.0f, 0.3f},
    {&T_SOUND_ACOUSTICS::lateReverbGain, AL_REVERB_LATE_REVERB_GAIN, 0.0f, 10.0f},
    {&T_SOUND_ACOUSTICS::lateReverbDelay, AL_REVERB_LATE_REVERB_DELAY, 0.0f, 0.1f},
    {&T_SOUND_ACOUSTICS::airAbsorptionGainHF, AL_REVERB_AIR_ABSORPTION_GAINHF, 0.892f, 1.0f},
    {&T_SOUND_ACOUSTICS::roomRolloffFactor, AL_REVERB_ROOM_ROLLOFF_FACTOR, 0.0f, 10.0f},
};

// Hands the reverb to the device again: a value that is only set isn't heard.
void ReloadReverb(const T_SOUND_ACOUSTICS* preset)
{
    // A disabled preset can stay the active one: its values still go to the reverb, but it is
    // unloaded until the preset is enabled.
    if (preset->enable)
        LoadReverb();
    else
        UnloadReverb();
}

void SetReverbField(T_SOUND_ACOUSTICS* preset, uint32_t which, float value)
{
    const cSoundLock      lock;
    const T_REVERB_VALUE& type = REVERB_VALUES[which];
    // With the range 0.1 to 20 of the decay time, 25 becomes 20 and 0.05 becomes 0.1. The
    // comparison is written so that NaN fails it and ends as the lowest value, too.
    preset->*type.field        = value > type.lowest ? std::min(value, type.highest) : type.lowest;
    if (preset != SoundManager.activeAcoustics)
        return;
    // The gain goes out unfaded here; the next UpdateAcoustics lowers it again if the listener is
    // outside the zone.
    SetReverbValue(type.parameter, preset->*type.field);
    ReloadReverb(preset);
}

// How far outside the zone a position lies; 0 or less inside.
float DistanceToZone(const T_SOUND_ACOUSTICS* preset, T_ACOUSTIC_ZONE mode, const fvector& position)
{
    // Any mode but the sphere is measured as a box.
    if (mode == ZONE_SPHERE)
        return FDist(&position, &PositionOf(preset->matrix)) - preset->radius;

    FMATRIX toZone;
    fvector local;
    // The position is brought into the zone's own axes, so a turned box needs no special case. The
    // inverse is for rigid matrices: the zone's matrix must hold a rotation and a translation, no
    // scale.
    InverseRigidFMatrix(&preset->matrix, &toZone);
    ApplyFMatrixFV(&toZone, &position, &local);
    // The largest excess over a side counts, not the straight way to a corner. With all sizes 2,
    // the local point (5, 6, 0) gives 3, 4 and -2, hence 4, where the straight way would be 5.
    return std::max({std::fabs(local.x) - preset->sizeX, std::fabs(local.y) - preset->sizeY, std::fabs(local.z) - preset->sizeZ});
}
}

// The defaults are written directly, past SetReverbField, so they have to lie within the ranges of
// REVERB_VALUES by themselves.
bool InitSoundRecord(T_SOUND_ACOUSTICS* preset, const void*)
{
    preset->zoneMode            = ZONE_SPHERE;
    preset->density             = 1.0f;
    preset->diffusion           = 1.0f;
    preset->gain                = 1.0f;
    preset->gainHF              = 1.0f;
    preset->decayTime           = 1.49f;
    preset->decayHFRatio        = 0.83f;
    preset->reflectionsGain     = 0.05f;
    preset->reflectionsDelay    = 0.007f;
    preset->lateReverbGain      = 1.26f;
    preset->lateReverbDelay     = 0.011f;
    preset->airAbsorptionGainHF = 0.994f;
    // With 4, a value has dropped to half at a quarter of the radius outside the zone.
    preset->zoneRolloff         = 4.0f;
    preset->matrix              = *GetIdentityMatrix();
    return true;
}

void KillSoundRecord(T_SOUND_ACOUSTICS* preset)
{
    // Otherwise the manager would keep a pointer to a freed preset, and UpdateAcoustics would read
    // it.
    if (preset == SoundManager.activeAcoustics)
        SetActiveAcoustics(nullptr);
}

void SetAcousticDensity(T_SOUND_ACOUSTICS* preset, float value) { SetReverbField(preset, DENSITY, value); }
void SetAcousticDiffusion(T_SOUND_ACOUSTICS* preset, float value) { SetReverbField(preset, DIFFUSION, value); }
void SetAcousticGain(T_SOUND_ACOUSTICS* preset, float value) { SetReverbField(preset, GAIN, value); }
void SetAcousticGainHF(T_SOUND_ACOUSTICS* preset, float value) { SetReverbField(preset, GAIN_HF, value); }
void SetAcousticDecayTime(T_SOUND_ACOUSTICS* preset, float seconds) { SetReverbField(preset, DECAY_TIME, seconds); }
void SetAcousticDecayHFRatio(T_SOUND_ACOUSTICS* preset, float value) { SetReverbField(preset, DECAY_HF_RATIO, value); }
void SetAcousticReflectionsGain(T_SOUND_ACOUSTICS* preset, float value) { SetReverbField(preset, REFLECTIONS_GAIN, value); }
void SetAcousticReflectionsDelay(T_SOUND_ACOUSTICS* preset, float seconds) { SetReverbField(preset, REFLECTIONS_DELAY, seconds); }
void SetAcousticLateReverbGain(T_SOUND_ACOUSTICS* preset, float value) { SetReverbField(preset, LATE_REVERB_GAIN, value); }
void SetAcousticLateReverbDelay(T_SOUND_ACOUSTICS* preset, float seconds) { SetReverbField(preset, LATE_REVERB_DELAY, seconds); }
void SetAcousticAirAbsorptionGainHF(T_SOUND_ACOUSTICS* preset, float value) { SetReverbField(preset, AIR_ABSORPTION_GAIN_HF, value); }
void SetAcousticRoomRolloffFactor(T_SOUND_ACOUSTICS* preset, float value) { SetReverbField(preset, ROOM_ROLLOFF_FACTOR, value); }

void SetAcousticEnable(T_SOUND_ACOUSTICS* preset, uint32_t enable)
{
    const cSoundLock lock;
    preset->enable = enable;
    // For another preset the flag is just stored; it takes effect when SetActiveAcoustics makes
    // that preset active.
    if (preset == SoundManager.activeAcoustics)
        ReloadReverb(preset);
}

void SetAcousticZoneSize(T_SOUND_ACOUSTICS* preset, float x, float y, float z)
{
    const cSoundLock lock;
    preset->sizeX  = x;
    preset->sizeY  = y;
    preset->sizeZ  = z;
    // The fade uses the radius for boxes as well, so it must follow the sizes. As a sphere, a zone
    // of 3, 5, 2 reaches 5 in all directions.
    preset->radius = std::max({x, y, z});
}

void SetActiveAcoustics(T_SOUND_ACOUSTICS* preset)
{
    const cSoundLock lock;
    // Setting the active preset again costs nothing and doesn't reload the reverb.
    if (preset == SoundManager.activeAcoustics)
        return;
    SoundManager.activeAcoustics = preset;
    if (!preset)
    {
        // Without a preset the reverb stays loaded, but with a gain of 0 it is silent.
        SetReverbValue(AL_REVERB_GAIN, 0.0f);
        LoadReverb();
        return;
    }
    // The device still holds the values of the preset before, so the whole table is sent, not just
    // what differs.
    for (const T_REVERB_VALUE& type : REVERB_VALUES)
        SetReverbValue(type.parameter, preset->*type.field);
    ReloadReverb(preset);
}

void UpdateAcoustics(const fvector& listener, T_ACOUSTIC_ZONE zoneMode)
{
    const T_SOUND_ACOUSTICS* preset = SoundManager.activeAcoustics;
    if (!preset || !preset->enable)
        return;
    // The faded gain goes to the device alone. Stored in the preset, it would be faded again at
    // the next update and shrink towards nothing. The shape of the zone is the caller's choice:
    // the preset's own zoneMode isn't read.
    SetReverbValue(AL_REVERB_GAIN, FadeOutsideZone(preset, zoneMode, listener, preset->gain));
    LoadReverb();
}

float FadeOutsideZone(const T_SOUND_ACOUSTICS* preset, T_ACOUSTIC_ZONE mode, const fvector& position, float value)
{
    const float distance = DistanceToZone(preset, mode, position);
    // At the border the quotient is 1, so the fade starts without a jump. With radius 10 and
    // zoneRolloff 4, a value of 0.9 at distance 5 becomes 0.9 * 10 / (5 * 4 + 10) = 0.3.
    return distance > 0.0f ? value * preset->radius / (distance * preset->zoneRolloff + preset->radius) : value;
}
