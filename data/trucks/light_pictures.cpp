#include "light_pictures.h"

#include <cmath>

// A mirroring ball that stands on a track under an open sky, seen from the side.
cPainting PaintSkyBall()
{
    cPainting ball(256, 256);
    ball.Paint([](const T_SPOT& spot)
    {
        // The further from the middle, the wider the view: what lies low in the world crowds at the rim.
        const float     up = 1 - 2 * spot.v;
        const T_FCOLOUR sky = Mix(Colour(0xE4ECF2), Colour(0x4C80BC), Ramp(0.2f, 0.85f, up));
        const T_FCOLOUR clouds = Mix(sky, Colour(0xFFFFFF),
                                     Ramp(0.5f, 0.75f, Clouds(spot.u, spot.v, {4, 6}, 5, 7)) * Ramp(0.2f, 0.35f, up));
        const T_FCOLOUR trees = Shade(Colour(0x1C221C), 0.8f + 0.6f * Clouds(spot.u, spot.v, {10, 10}, 3, 5));
        const T_FCOLOUR ground = Mix(Colour(0x54565A), Colour(0x28292C), Ramp(-0.1f, -0.7f, up));
        return Mix(Mix(ground, trees, Ramp(-0.07f, -0.05f, up)), clouds,
                   Ramp(0.0f, 0.07f, up - 0.34f * Clouds(spot.u, 0.5f, {5, 1}, 2, 8)));
    });
    return ball;
}

// A mirror's glass while nothing is drawn for it: dull, with a streak of light. The game gives it the level's light.
cPainting PaintBlindMirror()
{
    cPainting glass(64, 128);
    glass.Paint([](const T_SPOT& spot)
    {
        const float across = spot.u + 2 * spot.v;
        return Mix(Colour(0x565B60), Colour(0x7A8086), 0.4f * (1 - spot.v) + 0.6f * Band(0.9f, 1.5f, 0.25f, across));
    });
    return glass;
}

// Dark under the frame, soft at the edges: light comes from the whole sky.
cPainting PaintGroundShadow()
{
    cPainting shadow(128, 256);
    shadow.Paint([](const T_SPOT& spot)
    {
        const float side = 1 - std::fabs(spot.u * 2 - 1), end = 1 - std::fabs(spot.v * 2 - 1);
        return T_FCOLOUR{0, 0, 0, 0.85f * Ramp(0.0f, 0.42f, side) * Ramp(0.0f, 0.2f, end)};
    });
    return shadow;
}

// Rubber on the ground: the tread's ribs run along it.
cPainting PaintTyreMark()
{
    cPainting mark(64, 64);
    mark.Paint([](const T_SPOT& spot)
    {
        const float ribs = 0.8f + 0.2f * std::cos(spot.u * 31.4f), edge = Ramp(0.0f, 0.3f, 1 - std::fabs(spot.u * 2 - 1));
        return T_FCOLOUR{0.02f, 0.02f, 0.02f, 0.85f * ribs * edge};
    });
    return mark;
}

static cPainting PaintPuff(float density, int grain)
{
    cPainting puff(128, 128);
    puff.Paint([=](const T_SPOT& spot)
    {
        const float distance = std::hypot(spot.u * 2 - 1, spot.v * 2 - 1) + 0.7f * (Clouds(spot.u, spot.v, {grain, grain}, 4, 11) - 0.5f);
        const float light = 0.75f + 0.25f * Clouds(spot.u, spot.v, {4, 4}, 4, 12);
        return T_FCOLOUR{light, light, light, density * Ramp(0.85f, 0.15f, distance)};
    });
    return puff;
}

cPainting PaintFlame()
{
    return PaintPuff(1, 5);
}

cPainting PaintSmoke()
{
    return PaintPuff(0.8f, 3);
}
