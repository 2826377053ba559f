// A sound that lies in memory as a whole. Duplicates share its data.
#pragma once

#include <memory>

#include "sound/sound_object.h"

class cSoundSample : public cSound
{
public:
    // The data comes from engine memory and becomes the sound's: 16-bit PCM.
    cSoundSample(const T_SOUND_FORMAT& format, uint8_t* data);
    ~cSoundSample() override;

    void    SetLooping(bool looping) override;
    void    Bind() override;
    bool    Activate() override;
    void    Deactivate() override;
    cSound* Duplicate() const override;

    const uint8_t* GetData() const;     // null once all of it was given back

    std::span<const int16_t> GetQueuedData() const override;

private:
    explicit cSoundSample(const cSoundSample* original);
    uint16_t MakeReady();               // an error for ExecFileError
    bool     CopyToSoundMemory();
    bool     Upload();

    // Each is free once no duplicate has it any more.
    std::shared_ptr<uint8_t>        m_data;
    std::shared_ptr<uint8_t>        m_soundMemory;
    std::shared_ptr<const uint32_t> m_buffer;       // the output device's copy
};
