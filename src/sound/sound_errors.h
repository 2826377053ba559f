// What a failed open leaves in ExecFileError, beside FILE_NOT_READ.
#pragma once

#include <cstdint>

enum T_SOUND_ERROR : uint16_t
{
    SOUND_MEMORY_FULL = 4,
    SOUND_NOT_LOADED  = 5,
};
