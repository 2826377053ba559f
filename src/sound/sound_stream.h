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
    std::array<uint32_t, 64>  m_buffers{};  // 3 s: music goes on while a track is loaded and nothing updates it
    uint32_t                  m_inUse = 0;  // of them; the rest follow while it plays, so that it starts without delay
    std::vector<int16_t>      m_queued;     // a copy of what they hold, in the order in which they play
};
