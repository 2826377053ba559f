// Small records that every module shares.
#pragma once

#include <cstddef>
#include <cstdint>

// A rectangle by position and size, in pixels.
struct T_RPOS
{
    int16_t x, y;
    int16_t w, h;
};

// A rectangle by its corners, in pixels. x1 and y1 lie just outside.
struct T_RECT
{
    int16_t x0, y0;
    int16_t x1, y1;
};
