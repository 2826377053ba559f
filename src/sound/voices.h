// The voices of the output device, which sounds have while they play. All calls need the sound system locked.
#pragma once

#include <cstdint>

#include "exec/core/list.h"

struct t_Voice_Tab : t_Node
{
    uint32_t source;        // OpenAL's name for it
};

void     InitVoices();      // takes all that the device has
void     KillVoices();
uint32_t CountFreeVoices();

// Null when no voice is free and no sound that plays is as unimportant as this priority.
t_Voice_Tab* TakeVoice(uint8_t priority);
void         GiveBackVoice(t_Voice_Tab* voice);

// For a bank, which needs several at once: stops less important sounds until so many voices are free. When that can't be
// reached it stops none.
bool MakeVoicesFree(uint32_t count, uint8_t priority);
