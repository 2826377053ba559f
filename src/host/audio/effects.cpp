/*
 * Gives sources a low-pass filter and a send to one shared reverb, through OpenAL's effects
 * extension. InitAudioEffects looks up the functions, then makes the filter and the reverb with
 * its slot, each of which may fail without the other. A zero handle marks what is missing, and the
 * later calls test it before they touch a function pointer. Values set for the reverb gather in
 * the effect object and reach the slot only when LoadReverb attaches it. A current context is
 * needed from the first call to the last.
 */
#include "host/audio/effects.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include "host/audio/audio.h"

// What is called of the effects extension.
#define EFFECT_FUNCTIONS(FUNCTION)                                      \
    FUNCTION(LPALGENEFFECTS, alGenEffects)                              \
    FUNCTION(LPALDELETEEFFECTS, alDeleteEffects)                        \
    FUNCTION(LPALEFFECTI, alEffecti)                                    \
    FUNCTION(LPALEFFECTF, alEffectf)                                    \
    FUNCTION(LPALGENFILTERS, alGenFilters)                              \
    FUNCTION(LPALDELETEFILTERS, alDeleteFilters)                        \
    FUNCTION(LPALFILTERI, alFilteri)                                    \
    FUNCTION(LPALFILTERF, alFilterf)                                    \
    FUNCTION(LPALGENAUXILIARYEFFECTSLOTS, alGenAuxiliaryEffectSlots)    \
    FUNCTION(LPALDELETEAUXILIARYEFFECTSLOTS, alDeleteAuxiliaryEffectSlots) \
    FUNCTION(LPALAUXILIARYEFFECTSLOTI, alAuxiliaryEffectSloti)

namespace
{
struct T_EFFECT_FUNCTIONS
{
// The list above is expanded twice, here into members and in FindFunctions into their lookups, so
// a function added there gets both.
#define DECLARE(TYPE, NAME) TYPE NAME;
    EFFECT_FUNCTIONS(DECLARE)
#undef DECLARE
};

T_EFFECT_FUNCTIONS efx;
ALuint             filter;      // sources copy its values, so that one serves them all; 0 without filters
ALuint             reverb;      // 0 without reverb
ALuint             slot;

bool FindFunctions()
{
    // The version stays 0 where no output is open or the device doesn't know the question.
    if (GetAudioOutputInteger(ALC_EFX_MAJOR_VERSION) == 0)
        return false;
    bool hasAll = true;
#define FIND(TYPE, NAME)                                        \
    efx.NAME = reinterpret_cast<TYPE>(alGetProcAddress(#NAME)); \
    hasAll   = hasAll && efx.NAME;
    EFFECT_FUNCTIONS(FIND)
#undef FIND
    return hasAll;
}

bool HasError()
{
    return alGetError() != AL_NO_ERROR;
}

void InitFilter()
{
    // OpenAL keeps the first error until it is read. One left by an earlier call would otherwise
    // be taken for a failure of the filter.
    alGetError();
    efx.alGenFilters(1, &filter);
    if (filter == 0)
        return;
    efx.alFilteri(filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    if (HasError())
    {
        efx.alDeleteFilters(1, &filter);
        filter = 0;
    }
}

// Also clears up after an InitReverb that made only one of the two. The zeros let it be called
// again without harm.
void KillReverb()
{
    if (slot != 0)
        efx.alDeleteAuxiliaryEffectSlots(1, &slot);
    if (reverb != 0)
        efx.alDeleteEffects(1, &reverb);
    slot   = 0;
    reverb = 0;
}

void InitReverb()
{
    // Without a send, no source could reach the slot.
    if (GetAudioOutputInteger(ALC_MAX_AUXILIARY_SENDS) < 1)
        return;
    alGetError();
    efx.alGenAuxiliaryEffectSlots(1, &slot);
    efx.alGenEffects(1, &reverb);
    if (reverb != 0)
        efx.alEffecti(reverb, AL_EFFECT_TYPE, AL_EFFECT_REVERB);
    if (HasError() || slot == 0 || reverb == 0)
        KillReverb();
}

// Changes only the shared object. A source keeps the gains that it copied when the filter was
// attached, so each change must be followed by attaching it anew.
void SetFilter(float gain, float gainHF)
{
    efx.alFilterf(filter, AL_LOWPASS_GAIN, gain);
    efx.alFilterf(filter, AL_LOWPASS_GAINHF, gainHF);
}
}

void InitAudioEffects()
{
    if (!FindFunctions())
        return;
    InitFilter();
    InitReverb();
}

void KillAudioEffects()
{
    KillReverb();
    if (filter != 0)
        efx.alDeleteFilters(1, &filter);
    filter = 0;
}

void SetSourceDirectFilter(uint32_t source, float gain, float gainHF)
{
    if (filter == 0)
        return;
    SetFilter(gain, gainHF);
    alSourcei(source, AL_DIRECT_FILTER, static_cast<ALint>(filter));
}

void SetSourceReverbSend(uint32_t source, float gain, float gainHF)
{
    if (filter == 0 || reverb == 0)
        return;
    SetFilter(gain, gainHF);
    // Send 0 leads to the slot. A direct gain of 1 set before stays with the source, though the
    // shared filter now holds the gain of the send, perhaps 0.3.
    alSource3i(source, AL_AUXILIARY_SEND_FILTER, static_cast<ALint>(slot), 0, static_cast<ALint>(filter));
}

void SetReverbValue(int32_t parameter, float value)
{
    if (reverb != 0)
        efx.alEffectf(reverb, parameter, value);
}

void LoadReverb()
{
    // The slot copies the effect's values at this moment; those set afterwards wait for the next
    // call.
    if (reverb != 0)
        efx.alAuxiliaryEffectSloti(slot, AL_EFFECTSLOT_EFFECT, static_cast<ALint>(reverb));
}

void UnloadReverb()
{
    // Silences the slot but keeps the reverb object with its values, so that LoadReverb can bring
    // it back.
    if (reverb != 0)
        efx.alAuxiliaryEffectSloti(slot, AL_EFFECTSLOT_EFFECT, AL_EFFECT_NULL);
}
