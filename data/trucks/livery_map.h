// Where each part of a truck's skin lies on the picture of its livery. The builder of the body and the painter share it.
// Every place and its twin on the other side lie symmetric about the picture's middle line, upright and as one sees them
// from outside: a sticker's mirror copy lands on the twin and can be read there.
#pragma once

#include <cstdint>

#include "vuzivov/vector.h"

enum class LIVERY
{
    CAB, FAIRING,               // seen from the side
    INSIDE,                     // the wall of a fairing that looks at the other one
    DECK, ROOF,                 // seen from above, the front below
    FRONT, BACK,
};

constexpr uint32_t LIVERY_SIDE = 2048;      // pixels

struct T_PICTURE_PLACE
{
    float u, v;
};

// A place on the truck as its zone shows it.
struct T_LIVERY_PLACE
{
    LIVERY  zone;
    fvector at;
};

LIVERY          FindLiveryZone(const fvector& outwards, const fvector& middle);     // of a face
T_PICTURE_PLACE FindOnLivery(const T_LIVERY_PLACE& place);
float           GetLiveryScale(LIVERY zone);        // pixels for a metre, in both directions

// In the nearest zone, so that paint goes on into the margins. What the zone's view can't tell is 0; of a side it is the left one.
T_LIVERY_PLACE  FindOnTruck(const T_PICTURE_PLACE& place);
