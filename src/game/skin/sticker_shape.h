// Where a sticker shows on the skin: once, and once more for each mirror. All in skin coordinates.
#pragma once

#include <vector>

#include "game/skin/skin.h"
#include "vuzivov/matrix.h"

struct T_STICKER_SHAPE
{
    fvector2 centre;
    float    angle;
    fvector2 half;          // of width and height; negative where the picture is flipped
    uint8_t  mirror;        // STICKER_MIRROR_H or _V of a copy, 0 of the sticker itself

    fvector2 At(float across, float down) const;        // both from -1 to 1 over the picture
    bool     Covers(const fvector2& point) const;
};

std::vector<T_STICKER_SHAPE> ShapesOf(const T_SKIN_STICKER* sticker);       // none while its picture isn't loaded
fvector2                     Mirrored(const fvector2& point, uint8_t mirror);
