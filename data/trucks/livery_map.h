// Where each part of a truck's skin lies on the picture of its livery. The builder of the body and the painter share it.
#pragma once

#include <cstdint>

#include "vuzivov/vector.h"

enum class LIVERY
{
    LEFT, RIGHT,                // seen from the side
    FRONT,                      // below the windscreen
    VISOR,                      // above it
    TOP,                        // seen from above with the front to the left
    BACK,
};

struct T_PICTURE_PLACE
{
    float u, v;
};

constexpr uint32_t LIVERY_SIDE = 2048;      // pixels

struct T_LIVERY_ZONE
{
    float   across, down;       // metres: what its upper left corner shows
    float   scaleX, scaleY;     // pixels for a metre; negative when the axis runs to the left or up
    float   x, y;               // of the upper left corner on the picture, pixels
    uint32_t width, height;     // pixels
};

const T_LIVERY_ZONE& GetLiveryZone(LIVERY zone);
LIVERY               FindLiveryZone(const fvector& outwards, float side, float lowest, float highest);   // for a face that looks there
T_PICTURE_PLACE      FindOnLivery(LIVERY zone, const fvector& place);
