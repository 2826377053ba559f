// What lies on a winter's track: on the road, beside it, and on the plants and roofs around.
#include <algorithm>
#include <cmath>

#include "pictures.h"

namespace
{
constexpr T_SHADES SNOW = {0xC2CBD6, 0xF6F5F2}, ICE = {0x5E7684, 0xBCD0DA};

// Blown into low waves, with fine grain.
T_FCOLOUR SnowAt(float u, float v, T_CELLS waves, uint32_t seed)
{
    const float wave = Clouds(u, v, waves, 4, seed), grain = Clouds(u, v, {220, 220}, 1, seed + 1);
    return Mix(Colour(SNOW.dark), Colour(SNOW.light), Ramp(0.15f, 0.75f, 0.75f * wave + 0.25f * grain));
}

// Two ruts in each direction of the road's width, where most wheels run. 1 in their middles.
float RutsAcross(float u)
{
    constexpr float middles[] = {0.24f, 0.4f, 0.6f, 0.76f}, half = 0.062f;
    float           rut = 0;
    for (const float middle : middles)
        rut = std::max(rut, Ramp(half, 0.4f * half, std::abs(u - middle)));
    return rut;
}

// Ragged lines along the road, as wheels leave them.
float Streaks(float u, float v, uint32_t seed)
{
    return Clouds(u + 0.004f * std::sin(v * 6.2831853f), v, {60, 9}, 3, seed);
}

// Pressed hard by wheels, grey where they run and with the road showing through in a few places.
T_FCOLOUR PackedSnowAt(float u, float v)
{
    const float ruts = RutsAcross(u), streaks = Streaks(u, v, 811);
    T_FCOLOUR   colour = SnowAt(u, v, {10, 20}, 812);
    colour = Mix(colour, Colour(0x949CA6), ruts * (0.3f + 0.4f * Ramp(0.35f, 0.75f, streaks)));
    const float worn = Ramp(0.66f, 0.8f, 0.7f * Clouds(u, v, {14, 40}, 4, 813) + 0.3f * streaks + 0.08f * ruts);
    return Mix(colour, Colour(0x5C6066), 0.6f * worn);
}

// A frozen film over the asphalt: dark and clear, with white bubbles, frost and cracks.
T_FCOLOUR IceAt(float u, float v)
{
    const float depth = Clouds(u, v, {5, 5}, 5, 821), frost = Clouds(u, v, {9, 9}, 5, 822);
    const float bent = 0.03f * Clouds(u, v, {8, 8}, 3, 823), crack = NearestStone(u + bent, v + bent, {4, 4}, 824).edge,
                fine = NearestStone(u - bent, v + bent, {13, 13}, 825).edge;
    T_FCOLOUR   colour = Mix(Colour(ICE.dark), Colour(ICE.light), Ramp(0.3f, 0.7f, depth));
    colour = Mix(colour, Colour(0xE2ECF2), std::max(0.75f * Ramp(0.022f, 0.004f, crack), 0.35f * Ramp(0.03f, 0.008f, fine)));
    return DustWithSnow(colour, 0.85f * Ramp(0.5f, 0.68f, frost));
}

// Wheels carry it on along the road, less and less. Below the upper edge lies the cover.
cPainting PaintFringe(T_FCOLOUR (*colourAt)(float u, float v))
{
    return cPainting(512, 512).Paint([colourAt](const T_SPOT& spot)
    {
        const float tongues = Clouds(spot.u, spot.v, {26, 3}, 4, 871), ruts = RutsAcross(spot.u);
        T_FCOLOUR   colour = colourAt(spot.u, spot.v);
        colour.a = Ramp(1, 0.7f, spot.v) * Ramp(0.85f, 0.3f, spot.v + 0.9f * (tongues - 0.5f) - 0.12f * ruts);
        return colour;
    });
}
}

T_FCOLOUR DustWithSnow(const T_FCOLOUR& colour, float share)
{
    return Mix(colour, Colour(SNOW.light), std::clamp(share, 0.0f, 1.0f));
}

// Ploughed down to the asphalt, which is damp. Wind and wheels leave some between the ruts and at the edges.
cPainting PaintClearedRoad(const T_TRACK_PLAN&)
{
    return cPainting(1024, 2048).Paint([](const T_SPOT& spot)
    {
        const float u = spot.u, v = spot.v, aside = std::min(u, 1 - u), ragged = Clouds(u, v, {24, 48}, 4, 801);
        const float grain = Clouds(u, v, {512, 1024}, 1, 802), cloud = Clouds(u, v, {4, 8}, 4, 803), ruts = RutsAcross(u);
        T_FCOLOUR   colour = Shade(Mix(Colour(0x3C3F46), Colour(0x74767A), 0.4f * cloud + 0.6f * grain), 1 - 0.18f * ruts);
        const float fringe = Ramp(0.1f, 0.02f, aside + 0.11f * (ragged - 0.5f));
        const float film = 0.55f * Ramp(0.52f, 0.8f, 0.6f * Streaks(u, v, 804) + 0.4f * cloud) * (1 - 0.85f * ruts);
        return DustWithSnow(colour, std::max(fringe * (0.75f + 0.25f * grain), film));
    });
}

cPainting PaintPackedSnow(const T_TRACK_PLAN&)
{
    return cPainting(1024, 2048).Paint([](const T_SPOT& spot) { return PackedSnowAt(spot.u, spot.v); });
}

cPainting PaintIce(const T_TRACK_PLAN&)
{
    return cPainting(1024, 1024).Paint([](const T_SPOT& spot) { return IceAt(spot.u, spot.v); });
}

cPainting PaintSnowFringe(const T_TRACK_PLAN&) { return PaintFringe(PackedSnowAt); }
cPainting PaintIceFringe(const T_TRACK_PLAN&) { return PaintFringe(IceAt); }

// Swept bare by the wind in places.
cPainting PaintFrozenLake(const T_TRACK_PLAN&)
{
    return cPainting(1024, 1024).Paint([](const T_SPOT& spot)
    {
        const float u = spot.u, v = spot.v, drifts = Clouds(u, v, {5, 9}, 6, 881), bent = 0.03f * Clouds(u, v, {8, 8}, 3, 882);
        const float crack = NearestStone(u + bent, v + bent, {7, 7}, 883).edge;
        T_FCOLOUR   colour = Mix(Colour(ICE.dark), Colour(ICE.light), Clouds(u, v, {12, 12}, 4, 884));
        colour = Mix(colour, Colour(0xE2ECF2), 0.7f * Ramp(0.02f, 0.005f, crack));
        return DustWithSnow(colour, Ramp(0.38f, 0.58f, drifts));
    });
}

cPainting PaintSnowyApron(const T_TRACK_PLAN&)
{
    return cPainting(128, 512).Paint([](const T_SPOT& spot)
    {
        const float bare = Ramp(0.62f, 0.78f, Clouds(spot.u, spot.v, {3, 14}, 4, 831));
        return Mix(SnowAt(spot.u, spot.v, {2, 8}, 832), Colour(0x6A6C70), 0.7f * bare);
    });
}

// With the tips of some grass.
cPainting PaintSnow(const T_TRACK_PLAN& track)
{
    return cPainting(512, 512).Paint([&](const T_SPOT& spot)
    {
        const float tufts = Ramp(0.6f, 0.75f, Clouds(spot.u, spot.v, {6, 6}, 4, 841)), blades = Clouds(spot.u, spot.v, {170, 110}, 2, 842);
        return Mix(SnowAt(spot.u, spot.v, {5, 8}, 843), Colour(track.look.dryGrass), 0.55f * tufts * Ramp(0.55f, 0.8f, blades));
    });
}

// Loose, in heaps: it stops trucks.
cPainting PaintDeepSnow(const T_TRACK_PLAN&)
{
    return cPainting(512, 512).Paint([](const T_SPOT& spot)
    {
        const T_STONE lump = NearestStone(spot.u, spot.v, {13, 13}, 851);
        return Shade(SnowAt(spot.u, spot.v, {7, 7}, 852), 0.94f + 0.08f * Ramp(0.6f, 0, lump.distance));
    });
}
