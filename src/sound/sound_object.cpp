/*
 * Starts, pauses and stops sounds and renews their place on updates, with an OpenAL source only
 * while a voice is held. Play takes a voice, writes the settings to it and puts the sound into
 * SoundManager.playing; Stop undoes both. Members are updated through their bank, and their
 * sources are gathered so that one call reaches them together. Play, Pause and Stop take the sound
 * lock themselves, while the voice and update functions count on a caller that holds it.
 */
#include "sound/sound_object.h"

#include <AL/al.h>

#include "sound/acoustics.h"
#include "sound/group.h"
#include "sound/sound_bank.h"
#include "sound/sound_internal.h"
#include "sound/sound_manager.h"
#include "sound/update_list.h"
#include "sound/voices.h"
#include "vuzivov/matrix.h"

cSound::~cSound()
{
    // Virtual calls no longer reach a derived class here, so one that overrides what Stop uses has
    // to stop in its own destructor.
    Stop();
    LeaveGroup();
    for (cSoundBank* bank : m_banks)
        bank->Forget(this);
}

// --- Playing

bool cSound::Play()
{
    const cSoundLock lock;
    if (!AcquireVoice())
        return false;
    Update();               // the first moment is heard from the right place
    // The update callback may have stopped the sound and so given the voice back.
    if (!HasVoices())
        return false;
    SmoothSoundStep();
    CallForSources(alSourcePlayv);
    m_isPaused = false;
    // A sound that plays again is still in the list, and its node must not be added twice.
    if (!m_isPlaying)
        AddTail(&SoundManager.playing, &m_playingNode);
    m_isPlaying = true;
    return true;
}

bool cSound::Start()
{
    const cSoundLock lock;
    return m_isPaused || Play();
}

void cSound::Pause()
{
    const cSoundLock lock;
    if (!m_isPlaying)
        return;
    // A paused sound keeps its voice and its place in the playing list; m_isPlaying stays true.
    CallForSources(alSourcePausev);
    m_isPaused = true;
}

void cSound::Resume()
{
    const cSoundLock lock;
    if (!m_isPaused)
        return;
    m_isPaused = false;
    Update();
    CallForSources(alSourcePlayv);
}

void cSound::Stop()
{
    const cSoundLock lock;
    if (HasVoices())
        ReleaseVoice();
    if (m_isPlaying)
        LeaveUpdateList(&m_playingNode);
    m_isPlaying = false;
    m_isPaused  = false;
}

bool cSound::IsStopped() const
{
    const cSoundLock lock;
    ALint            state = AL_STOPPED;
    // Without a voice the state stays AL_STOPPED. A paused source reports AL_PAUSED, so it doesn't
    // count as stopped.
    if (m_voice)
        alGetSourcei(Source(), AL_SOURCE_STATE, &state);
    return state == AL_STOPPED;
}

// --- Voices

bool cSound::AcquireVoice()
{
    if (m_voice)
        return true;
    m_voice = TakeVoice(m_priority);
    if (!m_voice)
        return false;
    Bind();
    ApplyAll();
    return true;
}

void cSound::ReleaseVoice()
{
    GiveBackVoice(m_voice);
    m_voice = nullptr;
}

void cSound::TakeOverVoice(cSound* from)
{
    // OpenAL refuses a new buffer on a source that plays, so the source is stopped and emptied
    // before it changes hands. The previous position comes along too, or the next velocity would
    // be measured from a place where this sound was long ago.
    Stop();
    SmoothSoundStep();
    alSourceStop(from->Source());
    alSourcei(from->Source(), AL_BUFFER, 0);
    m_voice       = from->m_voice;
    from->m_voice = nullptr;

    m_previousPosition = from->m_previousPosition;
    m_velocity         = from->m_velocity;
    m_matrix           = from->m_matrix;
    Bind();
    ApplyAll();
}

uint32_t cSound::Source() const
{
    return m_voice ? m_voice->source : 0;
}

uint32_t cSound::GetPlayedFrames() const
{
    ALint frames = 0;
    if (m_voice)
        alGetSourcei(Source(), AL_SAMPLE_OFFSET, &frames);
    return static_cast<uint32_t>(frames);
}

void cSound::CollectSources(std::vector<uint32_t>* sources) const
{
    if (m_voice)
        sources->push_back(m_voice->source);
    for (const T_SOUND_MEMBER& member : Members())
        member.sound->CollectSources(sources);
}

void cSound::CallForSources(void (*function)(int count, const uint32_t* sources)) const
{
    std::vector<uint32_t> sources;
    CollectSources(&sources);
    function(static_cast<int>(sources.size()), sources.data());
}

// --- Group

void cSound::JoinGroup(T_SOUND_GROUP* group, uint32_t slot)
{
    LeaveGroup();
    m_group                  = group;
    m_slot                   = slot;
    group->slots[slot].sound = this;
}

void cSound::LeaveGroup()
{
    if (m_group)
        m_group->slots[m_slot].sound = nullptr;
    m_group = nullptr;
}

void cSound::KeepPlaceInGroup() const
{
    if (m_group)
        m_group->slots[m_slot].matrix = m_matrix;
}

// --- Updates

void cSound::MeasureVelocity()
{
    const fvector& position = PositionOf(m_matrix);
    m_velocity              = MeasureSoundVelocity(m_previousPosition, position);
    m_previousPosition      = position;
}

void cSound::UpdatePlace()
{
    // Measured even without a voice, so that the previous position never falls behind.
    MeasureVelocity();
    if (!m_voice)
        return;
    ApplyPlace();
    if (m_isDirectional)
        UpdateCone();
    // While a preset is enabled, this replaces whatever send gain was set by hand.
    const T_SOUND_ACOUSTICS* preset = SoundManager.activeAcoustics;
    if (preset && preset->enable)
        SetSendGain(FadeOutsideZone(preset, preset->zoneMode, PositionOf(m_matrix), m_values[SOUND_GAIN]));
}

void cSound::Update()
{
    if (update)
        update(this);
    if (m_mode == SOUND_IN_WORLD)
        UpdatePlace();
    for (const T_SOUND_MEMBER& member : Members())
        member.sound->Update();
}
