/*
 * Hands out a fixed stock of OpenAL sources to the sounds that play. Free ones wait in a list
 * whose length is counted beside it, so both must change together. When too few are free, playing
 * sounds are stopped by priority, and the count is read again afterwards to see what that gave.
 */
#include "sound/voices.h"

#include <AL/al.h>

#include <algorithm>
#include <vector>

#include "host/audio/audio.h"
#include "sound/sound_internal.h"
#include "sound/sound_manager.h"
#include "sound/sound_object.h"

static std::vector<t_Voice_Tab> s_voices;
static t_List                   s_free;         // the one that rests longest comes first
static uint32_t                 s_freeCount;

constexpr uint8_t KEEPS_ITS_VOICE = 255;        // priority

static bool NewSource(uint32_t* source)
{
    alGetError();
    alGenSources(1, source);
    return alGetError() == AL_NO_ERROR;
}

void InitVoices()
{
    uint32_t source;
    while (IsAudioOutputOpen() && NewSource(&source))
        s_voices.push_back({{}, source});

    // Linked only once the vector is complete: growing it moves its elements, and the list would
    // keep their old addresses.
    InitList(&s_free, "Free voices", nullptr, 0);
    for (t_Voice_Tab& voice : s_voices)
        AddTail(&s_free, &voice);
    s_freeCount = static_cast<uint32_t>(s_voices.size());
}

void KillVoices()
{
    for (const t_Voice_Tab& voice : s_voices)
        alDeleteSources(1, &voice.source);
    s_voices.clear();
    s_freeCount = 0;
}

uint32_t CountFreeVoices()
{
    return s_freeCount;
}

// The first of the lowest priority. Null when all keep their voices.
static cSound* FindLeastImportant()
{
    cSound* least = nullptr;
    for (const T_PLAYING_SOUND* playing : SoundManager.playing)
    {
        // Strictly less, so priority 255 is not chosen and the first of equals stays: 255, 40, 20,
        // 20 gives the first 20.
        const uint8_t lowest = least ? least->GetPriority() : KEEPS_ITS_VOICE;
        if (playing->sound->GetPriority() < lowest)
            least = playing->sound;
    }
    return least;
}

t_Voice_Tab* TakeVoice(uint8_t priority)
{
    if (s_freeCount == 0 && priority > 0)
    {
        // An equal priority is enough to lose the voice here, while MakeVoicesFree spares equals.
        // A request of priority 0 stops nothing.
        cSound* victim = FindLeastImportant();
        if (victim && victim->GetPriority() <= priority)
            victim->Stop();
    }
    if (s_freeCount == 0)
        return nullptr;
    --s_freeCount;
    return static_cast<t_Voice_Tab*>(SubHead(&s_free));
}

void GiveBackVoice(t_Voice_Tab* voice)
{
    SmoothSoundStep();
    alSourceStop(voice->source);
    // Lets go of the attached or queued buffers, which OpenAL refuses while the source plays, so
    // the stop comes first.
    alSourcei(voice->source, AL_BUFFER, 0);
    AddTail(&s_free, voice);
    ++s_freeCount;
}

bool MakeVoicesFree(uint32_t count, uint8_t priority)
{
    if (s_freeCount >= count)
        return true;

    // Adds up before it stops anything. With 1 free, 4 needed and two candidates of 2 voices each,
    // 5 are in reach: the lower priority goes first, then the other.
    std::vector<cSound*> candidates;
    uint32_t             reachable = s_freeCount;
    for (const T_PLAYING_SOUND* playing : SoundManager.playing)
    {
        if (playing->sound->GetPriority() >= priority)
            continue;
        candidates.push_back(playing->sound);
        reachable += playing->sound->CountVoices();
    }
    if (reachable < count)
        return false;

    std::stable_sort(candidates.begin(), candidates.end(),
                     [](const cSound* a, const cSound* b) { return a->GetPriority() < b->GetPriority(); });
    for (auto victim = candidates.begin(); victim != candidates.end() && s_freeCount < count; ++victim)
        (*victim)->Stop();
    return s_freeCount >= count;
}
