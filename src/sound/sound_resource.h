// Opening and making sounds. All are resources: shared by name, counted, given back with RemoveResource.
// Effects are WAV files (heard in mono), music is Ogg Vorbis.
#pragma once

#include "sound/sound_bank.h"
#include "sound/sound_object.h"

enum T_SOUND_OPEN_FLAGS : uint32_t
{
    SOUND_FREE_DATA     = RES_OPTION_0004,      // lets the loaded data go once the device has its copy
    SOUND_IN_MEMORY     = RES_OPTION_0008,      // keeps a copy in the sound memory
    SOUND_RETURN_MEMORY = RES_OPTION_0010,      // gives it back when the sound is deactivated

    SOUND_READY      = RES_ACTIVATE | SOUND_FREE_DATA | SOUND_IN_MEMORY | SOUND_RETURN_MEMORY,
    SOUND_SHARED     = SOUND_READY | RES_SHARE,                                             // one sound for all who open it
    SOUND_OF_ITS_OWN = SOUND_SHARED | RES_DUPLICATE | RES_DUPLICATE_0100,                   // on shared data
};

// A sample to be made of data instead of a file, given to CreateResource.
struct T_SOUND_DESC
{
    T_SOUND_FORMAT format;
    uint8_t*       data;        // 16-bit PCM from engine memory; becomes the sound's
};

cSound*     OpenSound(const char* name, uint32_t flags);        // null for a file that isn't there or can't be played
cSoundBank* NewSoundBank(const char* name);
