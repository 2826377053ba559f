/*
 * Paints the pictures for walls, tyre stacks, fences and tunnel linings. Each function gives a
 * painting of fixed size a rule that finds a spot's colour from its u and v alone. Patterns come
 * from scaling u or v to a count of blocks, tyres, cables or tiles and using the place within one.
 * Those counts are whole, so joints still meet where the picture repeats.
 */
#include <algorithm>
#include <cmath>

#include "pictures.h"

cPainting PaintWall(const T_TRACK_PLAN& track)
{
    return cPainting(1024, 128).Paint([&](const T_SPOT& spot)
    {
        // Blocks of concrete, dirty at the foot, with streaks below the top and a painted band.
        constexpr float blocks = 4;
        // Distance to the nearer edge, in blocks: u = 0.26 gives block 1.04 and joint 0.04, too
        // far for the dark line below.
        const float     block = spot.u * blocks, joint = std::min(block - std::floor(block), std::ceil(block) - block);
        // With v held fixed a streak has one value all the way down its column.
        const float     stain = Clouds(spot.u, spot.v, {24, 3}, 4, 61), streak = Clouds(spot.u, 0.5f, {160, 1}, 2, 62);
        T_FCOLOUR       colour = Mix(Colour(0x9C9A93), Colour(0xC9C6BC), Clouds(spot.u, spot.v, {16, 2}, 5, 63));
        const bool      isPainted = static_cast<int>(block) % 2 == 0;
        colour = Mix(colour, Colour(isPainted ? track.look.paint : 0xE6E3DA), Band(0.04f, 0.3f, 0.01f, spot.v));
        colour = Shade(colour, 1 - 0.3f * Ramp(0.55f, 0.85f, streak) * Ramp(0.9f, 0.2f, spot.v));
        colour = Mix(colour, Colour(0x5B5B45), 0.7f * Ramp(0.55f, 1, spot.v) * Ramp(0.3f, 0.7f, stain));
        // Joints darken last, so they show through paint and dirt alike.
        return Shade(colour, joint < 0.012f ? 0.55f : 1);
    });
}

cPainting PaintTyres(const T_TRACK_PLAN& track)
{
    return cPainting(1024, 128).Paint([&](const T_SPOT& spot)
    {
        constexpr float stacks = 12, tyres = 5;
        const float     across = spot.u * stacks, up = spot.v * tyres, x = 2 * (across - std::floor(across)) - 1,
                        y = 2 * (up - std::floor(up)) - 1;
        const auto      stack = static_cast<int>(across);
        const uint32_t  paint = stack % 12 < 3 ? track.look.paint : stack % 12 < 6 ? 0xDEDBD2 : 0x2B2C2F;
        // The fourth power keeps a tyre bright until close to its edge: y = 0.5 gives 0.97, y =
        // 0.95 only 0.43.
        const float     roundness = std::sqrt(std::max(1 - x * x, 0.0f)), gap = std::sqrt(std::max(1 - y * y * y * y, 0.0f));
        const float     dirt = Clouds(spot.u, spot.v, {48, 6}, 4, 65);
        return Shade(Mix(Colour(paint), Colour(0x4A463C), 0.45f * Ramp(0.4f, 0.9f, dirt)),
                     (0.25f + 0.8f * roundness) * (0.3f + 0.7f * gap));
    });
}

cPainting PaintFence(const T_TRACK_PLAN&)
{
    return cPainting(512, 128).Paint([](const T_SPOT& spot)
    {
        constexpr float posts = 2, cables = 4, postHalf = 0.011f, cableHalf = 0.06f;
        const float     across = spot.u * posts, up = spot.v * cables;
        // postHalf is a share of the whole picture and is scaled to a post's cell; cableHalf is a
        // share of a cable's cell already.
        const bool      isPost = std::abs(across - std::floor(across) - 0.5f) < postHalf * posts,
                        isCable = std::abs(up - std::floor(up) - 0.3f) < cableHalf;
        T_FCOLOUR       colour = Colour(isPost ? 0xA9ADAF : 0x8B9093);
        colour.a = isPost || isCable;
        return colour;
    });
}

// Concrete in rings, tiled up to the arch, with a lamp on either side of the crown.
cPainting PaintLining(const T_TRACK_PLAN& track)
{
    return cPainting(1024, 512).Paint([&](const T_SPOT& spot)
    {
        constexpr float tilesEnd = 0.25f, lampAt = 0.78f, rings = 5, tiles = 30;
        // Folds the arch, so that one rule paints both sides: u = 0.39 and u = 0.61 both give
        // 0.78, where the lamps are.
        const float     up = 1 - std::abs(2 * spot.u - 1), along = spot.v - 0.5f;
        if (std::abs(up - lampAt) < 0.014f && std::abs(along) < 0.07f)
            return Colour(0xFFE9BE);
        const auto isJoint = [](float place, float width) { return std::abs(place - std::round(place)) < width; };
        T_FCOLOUR  colour = Mix(Colour(0x77736B), Colour(0xA19C90), Clouds(spot.u, spot.v, {16, 10}, 5, 66));
        if (up < tilesEnd)
            colour = Shade(Colour(up > tilesEnd * 0.8f ? track.look.paint : 0xD6D2C4),
                           isJoint(spot.v * tiles, 0.04f) || isJoint(up * 40, 0.05f) ? 0.7f : 1);
        else if (isJoint(spot.v * rings, 0.012f))
            colour = Shade(colour, 0.6f);

        // The light is painted in: a base, a pool that is stronger towards the foot, and a glow
        // round the lamp.
        const float light = 0.26f + 0.5f * Ramp(0.55f, 0, std::abs(along)) * Ramp(1.3f, 0.1f, up) +
                            0.55f * Ramp(0.2f, 0, std::hypot(up - lampAt, along * 0.8f));
        return T_FCOLOUR{colour.r * light, colour.g * light * 0.83f, colour.b * light * 0.58f, 1};
    });
}
