// Music: an Ogg Vorbis file that is decoded while it plays.
#pragma once

#include <array>
#include <memory>
#include <string>

#include "sound/sound_object.h"

class cOggFile;

class cSoundStream : public cSound
{
public:
    static cSoundStream* Open(const char* path);        // null for a file that isn't there or can't be played
    ~cSoundStream() override;

    bool    Play() override;
    bool    EndsByItself() const override { return false; }     // it stops itself: a short stall of the device is no end
    void    Update() override;
    void    ReleaseVoice() override;
    void    Bind() override;
    cSound* Duplicate() const override;
    void    Rewind();                                   // while it plays: goes on from the beginning

    std::span<const int16_t> GetQueuedData() const override { return m_queued; }
    float                    GetOutputShare() const override;

private:
    explicit cSoundStream(std::unique_ptr<cOggFile> file);
    bool     Queue(uint32_t buffer);                    // filled with what comes next; false at the end
    uint32_t Fill(uint8_t* block);                      // bytes

    std::unique_ptr<cOggFile> m_file;
    std::array<uint32_t, 4>   m_buffers{};
    std::vector<int16_t>      m_queued;     // a copy of what they hold, in the order in which they play
};
