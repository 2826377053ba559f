// A surface that somebody has locked: its pixels lie in memory until the unlock.
#pragma once

#include <cstdint>
#include <vector>

#include "host/display/resources.h"

struct T_SURFACE_LOCK
{
    T_CARD_SURFACE          surface;
    T_CARD_RECT             rectangle;
    uint32_t                flags;      // T_CARD_LOCK
    std::vector<uint8_t>    pixels;
};
