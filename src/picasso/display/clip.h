// The clip rectangle of all 2D drawing. x1 and y1 are the exclusive edges of filled areas.
#pragma once

#include <cstdint>

#include "exec/core/types.h"

struct T_CLIP
{
    int16_t x0, y0, x1, y1;
    float   planes[6];          // x0, x1, y0, y1, then the two depths of 3D clipping
};
extern T_CLIP ClipRectangle;

void SetClip(int32_t x0, int32_t y0, int32_t x1, int32_t y1);   // cut to the screen or a larger render target
void GetClip(T_RECT* out);
void SaveClip();                // one saved copy
void RestoreClip();
