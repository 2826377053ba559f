/*
 * Paints the surfaces a truck can see below and around it: road, pit lane, kerb, apron, grass,
 * hills, gravel, distant woods and rocks. Each starts from a mix of two shades, steered by noise
 * or by the stones of a cell pattern, and most then lay wear, plants or snow over it. The order of
 * these layers matters, since a later one covers what lies below. Colours that differ between
 * tracks come from the plan's look, the others are fixed here.
 */
#include <algorithm>
#include <cmath>

#include "pictures.h"

namespace
{
// --- Asphalt

// The dark band where most wheels run, lighter towards the edges, which only dust reaches.
float RubberOnRoad(float across)
{
    return Band(0.22f, 0.78f, 0.16f, across);
}

// Streaks along the road that begin and end softly: each column of the pattern is one lane of tyre marks.
float TyreMarks(float u, float v)
{
    // Three cells along the road against 46 across stretch the noise into long marks. At the 13
    // metres that AddPatch takes for the road's width, a lane is about 28 cm wide.
    constexpr T_CELLS lanes = {46, 3};
    // One whole sine wave over the picture's length: the shift is 0 at both ends, so the bend
    // doesn't break where the picture repeats.
    const float       bent = u + 0.006f * std::sin(v * 6.2831853f);
    const float       streak = Clouds(bent, v, lanes, 1, 71);
    return Ramp(0.72f, 0.95f, streak) * RubberOnRoad(u);
}

// A repaired piece: darker and finer, with a seam of tar around it.
struct T_PATCH
{
    // In parts of the picture, with u0 below u1 and v0 below v1; otherwise no spot lies inside.
    float u0, v0, u1, v1;
    // A factor for the brightness: 0.94 takes away 6 %.
    float shade;
};

T_FCOLOUR AddPatch(T_FCOLOUR colour, const T_PATCH& patch, float u, float v)
{
    // The road counts as 13 metres wide, so the seam is 4 cm and its softness 3 cm. The picture is
    // twice as long as wide, and ratio turns distances in v into those in u.
    constexpr float metre = 1 / 13.0f, soft = 0.03f * metre, seam = 0.04f * metre, ratio = 2;
    // Distance to the nearest edge, negative outside. For the first patch at u 0.1 and v 0.3 it is
    // 0.1 - 0.08 = 0.02, about 26 cm within.
    const float     inside = std::min({u - patch.u0, patch.u1 - u, (v - patch.v0) * ratio, (patch.v1 - v) * ratio});
    colour = Mix(colour, Shade(colour, patch.shade), Ramp(-soft, soft, inside));
    // The seam straddles the edge, where the distance is 0. It comes after the shading, so the tar
    // keeps its own tone.
    return Mix(colour, Colour(0x3A3A3C), 0.35f * Band(-seam / 2, seam / 2, soft, inside));
}

// Tar in a crack that wanders along the road.
float Crack(float u, float v)
{
    // Noise taken at a fixed u changes only along the road, which gives one line instead of a
    // spotted area. The second noise below interrupts it.
    const float line = 0.63f + 0.05f * (Clouds(0.5f, v, {1, 6}, 4, 5) - 0.5f);
    return Band(-0.0012f, 0.0012f, 0.0012f, u - line) * Ramp(0.45f, 0.55f, Clouds(0.2f, v, {1, 3}, 1, 9));
}

T_FCOLOUR AddEdgeLine(const T_FCOLOUR& colour, float u, float v)
{
    constexpr float from = 0.022f, to = 0.036f, soft = 0.0015f;
    // Folds the right half onto the left, so one band draws both lines: 0.022 to 0.036 is about 29
    // to 47 cm from the edge.
    const float     aside = std::min(u, 1 - u);
    // A high value means more paint, not less: the line keeps 0.55 of its strength at 0 and all of
    // it at 1.
    const float     worn = Ramp(0.25f, 0.5f, Clouds(u, v, {64, 128}, 3, 31));
    return Mix(colour, Colour(0xE4E2DA), Band(from, to, soft, aside) * (0.55f + 0.45f * worn));
}

// --- Grounds

T_FCOLOUR Meadow(float u, float v, const T_SHADES& green, uint32_t dry, uint32_t seed)
{
    // Uses seed, seed + 10 and seed + 20. A caller's own patterns need other numbers, or they
    // would follow the tufts or the dry places.
    const float tufts = Clouds(u, v, {24, 24}, 4, seed), blades = Clouds(u, v, {170, 110}, 2, seed + 10);
    T_FCOLOUR   colour = Mix(Colour(green.dark), Colour(green.light), Ramp(0.25f, 0.75f, 0.45f * tufts + 0.55f * blades));
    return Mix(colour, Colour(dry), 0.45f * Ramp(0.55f, 0.8f, Clouds(u, v, {5, 5}, 4, seed + 20)));
}
}

cPainting PaintRoad(const T_TRACK_PLAN&)
{
    constexpr T_PATCH patches[] = {{0.08f, 0.1f, 0.3f, 0.55f, 0.94f}, {0.62f, 0.61f, 0.95f, 0.66f, 0.93f}};
    return cPainting(1024, 2048).Paint([&](const T_SPOT& spot)
    {
        const float u = spot.u, v = spot.v;
        const float cloud = Clouds(u, v, {4, 8}, 4, 1), grain = Clouds(u, v, {512, 1024}, 1, 2);
        T_FCOLOUR   colour = Mix(Colour(0x505155), Colour(0x898784), 0.4f * cloud + 0.6f * grain);
        colour = Shade(colour, 1 - 0.16f * RubberOnRoad(u));
        for (const T_PATCH& patch : patches)
            colour = AddPatch(colour, patch, u, v);
        // The stronger of the two, not their sum, so a tyre mark that crosses a crack doesn't get
        // darker than either. The edge line follows last and stays clear of rubber.
        colour = Mix(colour, Colour(0x2E2E31), std::max(0.33f * TyreMarks(u, v), 0.4f * Crack(u, v)));
        return AddEdgeLine(colour, u, v);
    });
}

cPainting PaintLane(const T_TRACK_PLAN&)
{
    return cPainting(512, 512).Paint([](const T_SPOT& spot)
    {
        const float cloud = Clouds(spot.u, spot.v, {3, 3}, 4, 12), grain = Clouds(spot.u, spot.v, {256, 256}, 1, 13);
        return Mix(Colour(0x56565A), Colour(0x8E8B87), 0.4f * cloud + 0.6f * grain);
    });
}

cPainting PaintKerb(const T_TRACK_PLAN& track)
{
    return cPainting(128, 512).Paint([&](const T_SPOT& spot)
    {
        constexpr float soft = 0.006f;
        // Two painted and two light blocks, each a quarter of the length. The last ends a little
        // before 1, so that it has faded when the next copy starts with a light one.
        const float     isPainted = Band(0.25f, 0.5f, soft, spot.v) + Band(0.75f, 1 - soft, soft, spot.v);
        const float     wear = Clouds(spot.u, spot.v, {6, 24}, 4, 3);
        T_FCOLOUR       colour = Mix(Colour(0xE9E6DF), Colour(track.look.paint), std::min(isPainted, 1.0f));
        colour = Mix(colour, Colour(0x6A6560), 0.55f * Ramp(0.5f, 0.85f, wear));
        return Shade(colour, 0.92f + 0.08f * Clouds(spot.u, spot.v, {64, 256}, 1, 4));
    });
}

cPainting PaintApron(const T_TRACK_PLAN&)
{
    return cPainting(128, 512).Paint([](const T_SPOT& spot)
    {
        const float cloud = Clouds(spot.u, spot.v, {2, 10}, 4, 6), grain = Clouds(spot.u, spot.v, {64, 256}, 2, 7);
        T_FCOLOUR   colour = Mix(Colour(0x77756E), Colour(0x9A968B), 0.5f * cloud + 0.5f * grain);
        // The second factor is 0 in the middle and grows beyond 0.55 of the way to either side, so
        // weeds appear only near the edges, and there only where the noise allows them.
        const float growth = Ramp(0.55f, 0.75f, Clouds(spot.u, spot.v, {8, 40}, 3, 8)) * Ramp(0.55f, 1, std::abs(spot.u - 0.5f) * 2);
        return Mix(colour, Colour(0x6F7A45), 0.6f * growth);
    });
}

// Short grass with clover and a few flowers.
cPainting PaintGrass(const T_TRACK_PLAN& track)
{
    return cPainting(512, 512).Paint([&](const T_SPOT& spot)
    {
        const float clover = Ramp(0.56f, 0.68f, Clouds(spot.u, spot.v, {11, 11}, 4, 14)), leaves = Clouds(spot.u, spot.v, {128, 128}, 2, 15);
        T_FCOLOUR   colour = Meadow(spot.u, spot.v, track.look.grass, track.look.dryGrass, 11);
        colour = Mix(colour, Shade(Colour(track.look.grass.dark), 0.7f + 0.5f * leaves), 0.7f * clover);
        const T_STONE flower = NearestStone(spot.u, spot.v, {64, 64}, 16);
        // The chance rises from 10 % on plain grass to 25 % in full clover. The number belongs to
        // the whole stone, so the draw is the same all over a flower.
        const bool    blooms = Random(flower.number + 4) < 0.1f + 0.15f * clover && flower.distance < 0.16f;
        return blooms ? Colour(Random(flower.number + 5) < 0.6f ? 0xE8E6D2 : 0xE0C040) : colour;
    });
}

cPainting PaintHill(const T_TRACK_PLAN& track)
{
    return cPainting(512, 512).Paint([&](const T_SPOT& spot)
    {
        const T_FCOLOUR colour = Meadow(spot.u, spot.v, track.look.hill, track.look.dryGrass, 41);
        return Shade(colour, 0.85f + 0.3f * Clouds(spot.u, spot.v, {3, 3}, 3, 44));
    });
}

cPainting PaintGravel(const T_TRACK_PLAN&)
{
    return cPainting(512, 512).Paint([](const T_SPOT& spot)
    {
        const T_STONE large = NearestStone(spot.u, spot.v, {70, 70}, 51), small = NearestStone(spot.u, spot.v, {130, 130}, 52);
        // Small stones fill the gaps: they show where the nearest large one's middle is 0.42 or
        // more away.
        const T_STONE& stone = large.distance < 0.42f ? large : small;
        const T_FCOLOUR colour = Mix(Colour(0xA89A80), Colour(0xD8CDB6), Random(stone.number + 2));
        return Shade(colour, 0.62f + 0.42f * Ramp(0, 0.25f, stone.edge));
    });
}

// Treetops from above, for hills far away.
cPainting PaintWoods(const T_TRACK_PLAN& track)
{
    return cPainting(512, 512).Paint([&](const T_SPOT& spot)
    {
        const T_STONE crown = NearestStone(spot.u, spot.v, {17, 17}, 81);
        const float   leaves = Clouds(spot.u, spot.v, {64, 64}, 2, 82), light = 0.85f - 0.75f * crown.distance + 0.5f * (leaves - 0.5f);
        // Drawn from the crown's number, so a tree is one kind throughout. With pines at 0.3 about
        // three in ten are pines.
        const bool    isPine = Random(crown.number + 3) < track.look.pines;
        const auto&   colours = isPine ? NEEDLES : track.look.leaves;
        const T_FCOLOUR colour = Mix(Colour(colours.dark), Colour(colours.light), 0.85f * std::clamp(light, 0.0f, 1.0f));
        return track.look.isWinter ? DustWithSnow(Shade(colour, 0.65f), 0.85f * Ramp(0.35f, 0.75f, light)) : colour;
    });
}

cPainting PaintRocks(const T_TRACK_PLAN& track)
{
    return cPainting(512, 512).Paint([&](const T_SPOT& spot)
    {
        const float layers = Clouds(spot.u, spot.v, {6, 22}, 5, 91), cracks = NearestStone(spot.u, spot.v, {14, 20}, 92).edge;
        T_FCOLOUR   colour = Shade(Mix(Colour(0x5A564F), Colour(0x9C9484), layers), 0.75f + 0.25f * Ramp(0, 0.12f, cracks));
        // Snow replaces the green growth instead of lying over it. The share of layers in its
        // noise lets it follow the bands of the rock.
        if (track.look.isWinter)
            return DustWithSnow(colour, 0.9f * Ramp(0.3f, 0.6f, 0.6f * Clouds(spot.u, spot.v, {9, 20}, 6, 94) + 0.4f * layers));
        return Mix(colour, Mix(Colour(track.look.hill.dark), Colour(track.look.hill.light), 0.5f),
                   0.75f * Ramp(0.5f, 0.62f, Clouds(spot.u, spot.v, {7, 7}, 4, 93)));
    });
}
