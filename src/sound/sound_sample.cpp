/*
 * Holds a whole sample in up to three places: the loaded data, a copy in the sound memory and an
 * OpenAL buffer. Activate fills the last two as the flags ask and may then drop the first; Bind
 * puts the buffer on a voice. Duplicates share all three through shared pointers, so one sound can
 * let go without harm to another.
 */
#include "sound/sound_sample.h"

#include <AL/al.h>

#include <cstring>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "host/audio/audio.h"
#include "sound/sound_errors.h"
#include "sound/sound_manager.h"
#include "sound/sound_memory.h"
#include "sound/sound_resource.h"

cSoundSample::cSoundSample(const T_SOUND_FORMAT& format, uint8_t* data) : m_data(data, FreeMem)
{
    m_format = format;
}

// Shares what the original has at this moment; a copy or buffer that it makes later is its own.
cSoundSample::cSoundSample(const cSoundSample* original)
    : m_data(original->m_data), m_soundMemory(original->m_soundMemory), m_buffer(original->m_buffer)
{
    m_format = original->m_format;
    CopySoundParameters(original);
}

cSoundSample::~cSoundSample()
{
    // The members go after this body, and OpenAL won't delete a buffer that a source still uses.
    Stop();
}

cSound* cSoundSample::Duplicate() const
{
    const cSoundLock lock;
    return new cSoundSample(this);
}

void cSoundSample::SetLooping(bool looping)
{
    const cSoundLock lock;
    cSound::SetLooping(looping);
    if (Source() != 0)
        alSourcei(Source(), AL_LOOPING, looping);
}

void cSoundSample::Bind()
{
    alSourcei(Source(), AL_BUFFER, m_buffer ? static_cast<ALint>(*m_buffer) : 0);
    alSourcei(Source(), AL_LOOPING, IsLooping());
}

// --- Data

const uint8_t* cSoundSample::GetData() const
{
    return m_soundMemory ? m_soundMemory.get() : m_data.get();
}

std::span<const int16_t> cSoundSample::GetQueuedData() const
{
    // Counted in 16-bit values, not frames: 1000 bytes give 500, in stereo too.
    return {reinterpret_cast<const int16_t*>(GetData()), GetData() && Source() != 0 ? m_format.size / sizeof(int16_t) : 0};
}

bool cSoundSample::CopyToSoundMemory()
{
    if (m_soundMemory || !m_data)
        return true;
    m_soundMemory = TakeSoundMemory(m_format.size);
    if (m_soundMemory)
        memcpy(m_soundMemory.get(), m_data.get(), m_format.size);
    return m_soundMemory != nullptr;
}

bool cSoundSample::Upload()
{
    // A closed output counts as success: the sound has no buffer, and Bind attaches 0.
    if (m_buffer || !GetData() || !IsAudioOutputOpen())
        return true;

    ALuint buffer = 0;
    // Clears an older error, so that the check below speaks of these calls alone.
    alGetError();
    alGenBuffers(1, &buffer);
    alBufferData(buffer, m_format.frameBytes == 2 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, GetData(),
                 static_cast<ALsizei>(m_format.size), static_cast<ALsizei>(m_format.rate));
    const bool isThere = alGetError() == AL_NO_ERROR;
    m_buffer           = {new uint32_t(buffer), [](const uint32_t* name) { alDeleteBuffers(1, name); delete name; }};
    return isThere;
}

uint16_t cSoundSample::MakeReady()
{
    const cSoundLock lock;
    if ((flags & SOUND_IN_MEMORY) && !CopyToSoundMemory())
        return SOUND_MEMORY_FULL;
    if (!Upload())
        return SOUND_NOT_LOADED;
    // Last, because the copy and the upload may both read m_data.
    if (flags & SOUND_FREE_DATA)
        m_data.reset();
    return FILE_OK;
}

bool cSoundSample::Activate()
{
    const uint16_t error = MakeReady();
    if (error == FILE_OK)
        return true;
    ExecFileError = error;
    if (error == SOUND_MEMORY_FULL)
        ReportFullSoundMemory(name);
    else
        myprintf(0, "The sound device refuses %s", name);
    return false;
}

void cSoundSample::Deactivate()
{
    const cSoundLock lock;
    // The buffer stays, so the next Activate needs no upload.
    if (flags & SOUND_RETURN_MEMORY)
        m_soundMemory.reset();
}
