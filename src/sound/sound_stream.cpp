#include "sound/sound_stream.h"

#include <AL/al.h>

#include "exec/core/log.h"
#include "sound/ogg_file.h"
#include "sound/output.h"
#include "sound/sound_internal.h"
#include "sound/sound_manager.h"

constexpr uint32_t BLOCK_SIZE    = 8192;    // bytes that one buffer holds: 46 ms of stereo at 44.1 kHz
constexpr uint32_t FIRST_BUFFERS = 32;      // that are filled before it starts: a race that begins at once holds it up for a second

cSoundStream::cSoundStream(std::unique_ptr<cOggFile> file) : m_file(std::move(file))
{
    m_format = {.rate = m_file->GetRate(), .frameBytes = m_file->GetChannels() * 2};
    alGenBuffers(static_cast<ALsizei>(m_buffers.size()), m_buffers.data());
}

cSoundStream* cSoundStream::Open(const char* path)
{
    std::unique_ptr<cOggFile> file = cOggFile::Open(path);
    return file ? new cSoundStream(std::move(file)) : nullptr;
}

cSoundStream::~cSoundStream()
{
    Stop();
    alDeleteBuffers(static_cast<ALsizei>(m_buffers.size()), m_buffers.data());
}

cSound* cSoundStream::Duplicate() const
{
    cSoundStream* copy = Open(m_file->GetPath().c_str());
    if (copy)
        copy->CopySoundParameters(this);
    return copy;
}

bool cSoundStream::Play()
{
    const cSoundLock lock;
    if (IsPlaying() && !IsPaused())
        Stop();
    return cSound::Play();
}

void cSoundStream::Rewind()
{
    const cSoundLock lock;
    if (IsPlaying())
        m_file->Rewind();
}

void cSoundStream::ReleaseVoice()
{
    cSound::ReleaseVoice();
    m_file->Rewind();
    m_queued.clear();
}

float cSoundStream::GetOutputShare() const
{
    return GetSoundOutput().musicVolume;
}

// A loop goes on within the block, so that nobody hears where it closes. One that has nothing to give ends.
uint32_t cSoundStream::Fill(uint8_t* block)
{
    uint32_t filled  = 0;
    bool     rewound = false;
    while (filled < BLOCK_SIZE)
    {
        const uint32_t read = m_file->Read(block + filled, BLOCK_SIZE - filled);
        filled += read;
        if (read == 0 && (!IsLooping() || rewound || !m_file->Rewind()))
            break;
        rewound = read == 0;
    }
    return filled;
}

bool cSoundStream::Queue(uint32_t buffer)
{
    int16_t        block[BLOCK_SIZE / sizeof(int16_t)];
    const uint32_t size = Fill(reinterpret_cast<uint8_t*>(block));
    if (size == 0)
        return false;
    const ALenum format = m_format.frameBytes == 2 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16;
    alBufferData(buffer, format, block, static_cast<ALsizei>(size), static_cast<ALsizei>(m_format.rate));
    alSourceQueueBuffers(Source(), 1, &buffer);
    m_queued.insert(m_queued.end(), block, block + size / sizeof(int16_t));
    return true;
}

void cSoundStream::Bind()
{
    alSourcei(Source(), AL_LOOPING, AL_FALSE);
    m_inUse = 0;
    while (m_inUse < FIRST_BUFFERS && Queue(m_buffers[m_inUse]))
        ++m_inUse;
    if (m_inUse == 0)
        myprintf(0, "Could not open Ogg file");
}

void cSoundStream::Update()
{
    cSound::Update();
    if (Source() == 0 || !IsPlaying() || IsPaused())
        return;

    // Asked for first: a source that stops after this has played its last buffer, or is started again by the next update.
    ALint state = 0;
    ALint played = 0;
    alGetSourcei(Source(), AL_SOURCE_STATE, &state);
    alGetSourcei(Source(), AL_BUFFERS_PROCESSED, &played);
    for (; played > 0; --played)
    {
        ALuint buffer;
        alSourceUnqueueBuffers(Source(), 1, &buffer);
        m_queued.erase(m_queued.begin(), m_queued.begin() + std::min(m_queued.size(), BLOCK_SIZE / sizeof(int16_t)));
        Queue(buffer);
    }
    if (m_inUse < m_buffers.size() && Queue(m_buffers[m_inUse]))
        ++m_inUse;

    ALint queued = 0;
    alGetSourcei(Source(), AL_BUFFERS_QUEUED, &queued);
    if (queued == 0)
        Stop();
    else if (state == AL_STOPPED)
    {
        SmoothSoundStep();
        alSourcePlay(Source());
    }
}
