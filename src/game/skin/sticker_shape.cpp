/*
 * Works out where a sticker and its mirrored copies lie on the skin. ShapesOf turns the sticker's
 * position, size, angle and flags into shapes; At leads from a place on the picture to the skin,
 * and Covers goes the opposite way to test a point.
 */
#include "game/skin/sticker_shape.h"

#include <cmath>

#include "picasso/texture/texture.h"

static fvector2 Turned(const fvector2& offset, float angle)
{
    FMATRIX2 turn;
    fvector2 turned;
    MakeRot2D(&turn, angle);
    ApplyRot2D(&turn, &offset, &turned);
    return turned;
}

fvector2 T_STICKER_SHAPE::At(float across, float down) const
{
    const fvector2 offset = Turned({across * half.x, down * half.y}, angle);
    return {centre.x + offset.x, centre.y + offset.y};
}

bool T_STICKER_SHAPE::Covers(const fvector2& point) const
{
    // Turning back by -angle lays the point along the picture's own axes, where a plain comparison
    // does. The half sizes may be negative from a flip, hence fabs.
    const fvector2 offset = Turned({point.x - centre.x, point.y - centre.y}, -angle);
    return std::fabs(offset.x) <= std::fabs(half.x) && std::fabs(offset.y) <= std::fabs(half.y);
}

fvector2 Mirrored(const fvector2& point, uint8_t mirror)
{
    return {mirror & STICKER_MIRROR_H ? SKIN_SIDE - point.x : point.x, mirror & STICKER_MIRROR_V ? SKIN_SIDE - point.y : point.y};
}

std::vector<T_STICKER_SHAPE> ShapesOf(const T_SKIN_STICKER* sticker)
{
    if (!sticker->texture)
        return {};
    const uint8_t  flags  = sticker->stickerFlags;
    const float    scale  = static_cast<float>(sticker->size) / STICKER_OWN_SIZE;
    const fvector2 centre = {static_cast<float>(sticker->x), static_cast<float>(sticker->y)};
    const auto     half   = [&](uint8_t flipH, uint8_t flipV)
    {
        return fvector2{sticker->texture->hotX * (flags & flipH ? -scale : scale),
                        sticker->texture->hotY * (flags & flipV ? -scale : scale)};
    };

    std::vector<T_STICKER_SHAPE> shapes = {{centre, sticker->angle, half(STICKER_FLIP_H, STICKER_FLIP_V), 0}};
    // A mirrored copy turns the other way, and has flip flags of its own. With both mirrors set
    // there are three shapes: no copy is mirrored twice.
    for (const uint8_t mirror : {STICKER_MIRROR_H, STICKER_MIRROR_V})
        if (flags & mirror)
            shapes.push_back({Mirrored(centre, mirror), -sticker->angle, half(STICKER_FLIP_MIRROR_H, STICKER_FLIP_MIRROR_V), mirror});
    return shapes;
}
