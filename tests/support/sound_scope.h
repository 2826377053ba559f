// The sound system on a card that plays only when RenderAudio asks. Stands on a cExecScope.
#pragma once

#include "host/audio/audio.h"
#include "sound/sound.h"

class cSoundScope
{
public:
    explicit cSoundScope(uint64_t memory = 64 << 20)
    {
        SetAudioMachine(AudioMachine::Loopback);
        InitSoundSystem(memory, 0);
    }

    ~cSoundScope()
    {
        KillSoundSystem();
        SetAudioMachine(AudioMachine::Real);
    }

    cSoundScope(const cSoundScope&) = delete;
    cSoundScope& operator=(const cSoundScope&) = delete;
};
