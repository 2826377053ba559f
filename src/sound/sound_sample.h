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
    cSound* Duplicate() const override;

    // --- Data. Whatever is given back is free once no duplicate has it any more.
    bool TakeSoundMemory();             // false when the sound memory is full
    void ReturnSoundMemory() { m_soundMemory.reset(); }
    bool Upload();                      // to the output device, which keeps a copy of its own
    void ReturnData() { m_data.reset(); }
    const uint8_t* GetData() const;     // null once both places were given back

private:
    explicit cSoundSample(const cSoundSample* original);

    std::shared_ptr<uint8_t>        m_data;
    std::shared_ptr<uint8_t>        m_soundMemory;
    std::shared_ptr<const uint32_t> m_buffer;       // the device's
};
