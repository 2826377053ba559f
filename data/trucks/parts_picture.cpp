/*
 * Packs the small parts into one square picture and fits meshes to it, and paints the dashboard's
 * lamps and the number plate as pictures of their own. PaintParts looks up the region under each
 * spot and calls the painter with the same index, while ShowPart squeezes a mesh's coordinates
 * into that region. REGIONS, PAINTERS and PART must therefore keep one order. PaintLamps and
 * ShowLamp agree in the same way on a grid with a column for each lamp, the dark row above the lit
 * one.
 */
#include "parts_picture.h"

#include <algorithm>
#include <cmath>

constexpr uint32_t SIDE = 1024;             // pixels

namespace
{
struct T_REGION
{
    float x, y, width, height;              // pixels
};

// The regions must not overlap, since PaintParts takes the first that holds a spot. What none of
// them covers, such as the strip below 960, keeps the grey that the picture starts with.
constexpr T_REGION REGIONS[] = {
    {0, 0, 512, 256},                       // GRILLE
    {512, 0, 256, 256},                     // HEADLAMP
    {768, 0, 256, 128},                     // TAIL_LAMP
    {0, 256, 256, 256},                     // TREAD_PLATE
    {256, 256, 256, 256},                   // LOUVRES
    {0, 512, 1024, 64},                     // CHEVRONS
    {512, 384, 64, 64},                     // AMBER
    {576, 384, 64, 64},                     // RED
    {0, 576, 512, 128},                     // FAN
    {0, 704, 512, 256},                     // NOZZLE
    {512, 576, 512, 128},                   // FLAME_HOLDER
};

// Each painter gets its region as 0 to 1.
T_FCOLOUR PaintGrille(float u, float v)
{
    // Half as many rows as columns keep the cells even, as the region is twice as wide as high.
    // Each second row is shifted by half a cell, and the larger of the two distances below
    // measures towards the sides of a hexagon: a dark hole up to 0.36, full wire from 0.46.
    constexpr float cells = 28;
    const float row = v * cells / 2, shift = std::fmod(std::floor(row), 2.0f) / 2;
    const float x = std::fabs(std::fmod(u * cells + shift, 1.0f) - 0.5f), y = std::fabs(std::fmod(row, 1.0f) - 0.5f);
    const float wire = Ramp(0.36f, 0.46f, std::max(x, x * 0.5f + y * 0.87f));
    return Mix(Colour(0x08080A), Colour(0x4A4C50), wire);
}

T_FCOLOUR PaintHeadlamp(float u, float v)
{
    T_FCOLOUR colour = Mix(Colour(0x2A2C30), Colour(0x101114), v);
    for (const float middle : {0.27f, 0.72f})
    {
        // Each lamp is laid from the outside in, every layer over the last: the rim to about 0.23,
        // the glass to about 0.2, then the white middle. The two middles are 0.45 apart, so the
        // rims just touch.
        const float distance = std::hypot(u - middle, v - 0.42f);
        colour = Mix(colour, Colour(0xB8BEC4), Ramp(0.235f, 0.225f, distance));
        colour = Mix(colour, Mix(Colour(0xFFFFFF), Colour(0x7F8A94), Ramp(0.0f, 0.19f, distance)), Ramp(0.2f, 0.19f, distance));
        colour = Mix(colour, Colour(0xFFFFFF), Ramp(0.06f, 0.03f, distance));
    }
    return Mix(colour, Colour(0xF4F8FF), Band(0.80f, 0.90f, 0.02f, v) * Band(0.05f, 0.95f, 0.01f, u));
}

T_FCOLOUR PaintTailLamp(float u, float v)
{
    constexpr uint32_t lenses[] = {0xD01810, 0xD01810, 0xF08010, 0xE8E8E8};
    // The limit keeps even u = 1 on the last lens. For u = 0.6, u * 4 is 2.4: lens 2, at 0.4 of
    // its width. Each lens is 64 pixels wide and 128 high, so v counts double in the edge and the
    // dark frame is equally thick all round.
    const auto  lens = std::min(static_cast<int>(u * 4), 3);
    const float across = u * 4 - static_cast<float>(lens), edge = std::min({across, 1 - across, v * 2, (1 - v) * 2});
    const float ribs = 0.85f + 0.15f * std::sin(v * 60);
    return Mix(Colour(0x141416), Shade(Colour(lenses[lens]), ribs), Ramp(0.06f, 0.10f, edge));
}

T_FCOLOUR PaintTreadPlate(float u, float v)
{
    constexpr float cells = 12;
    const float x = u * cells, y = v * cells;
    // Neighbouring cells turn their bump to opposite diagonals. The distance along it counts only
    // a quarter, which makes it four times as long as wide: it ends near 0.07 across and 0.28
    // along.
    const bool  isTurned = (static_cast<int>(x) + static_cast<int>(y)) % 2;
    const float a = std::fmod(x, 1.0f) - 0.5f, b = std::fmod(y, 1.0f) - 0.5f;
    const float along = isTurned ? a + b : a - b, across = isTurned ? a - b : a + b;
    const float bump = Ramp(0.09f, 0.05f, std::hypot(along * 0.25f, across));
    return Mix(Shade(Colour(0x6E7276), 0.85f + 0.3f * Clouds(u, v, {6, 6}, 4, 3)), Colour(0xB4B8BC), bump * 0.8f);
}

T_FCOLOUR PaintLouvres(float, float v)
{
    constexpr float slats = 9;
    const float     slat = std::fmod(v * slats, 1.0f);
    return Mix(Colour(0x08080A), Colour(0x3C3E42), Ramp(0.25f, 0.9f, slat));
}

T_FCOLOUR PaintChevrons(float u, float v)
{
    constexpr float length = 16;            // of the picture, in its heights
    // Stripes are one height wide and mirrored about the middle. At the top, u = 0.5 gives 0,
    // which is red, and u = 0.5625 gives 1, which is white. The 10 added below keeps fmod's
    // argument positive, as this value goes down to -1.
    const float     along = std::fabs(u - 0.5f) * length - v;
    return Mix(Colour(0xF0F0EC), Colour(0xC81410), Ramp(0.48f, 0.52f, std::fabs(std::fmod(along + 10, 2.0f) - 1)));
}

T_FCOLOUR PaintAmber(float, float) { return Colour(0xFF9010); }
T_FCOLOUR PaintRed(float, float) { return Colour(0xD01410); }

// Blades that twist outwards, and a nose with a white swirl, by which one sees the fan turn.
T_FCOLOUR PaintFan(float u, float v)
{
    // The number of blades must be whole, or the picture wouldn't close where u = 1 meets u = 0
    // round the fan. The twist moves the tips, at v = 0, by 0.1 * 20 = 2 blades against the
    // middle.
    constexpr float blades = 20, nose = 0.62f;
    const float     out = 1 - v;
    if (v > nose)
        return Mix(Colour(0x141518), Colour(0xE8E8E4), Band(0.0f, 0.22f, 0.03f, std::fmod(u + 1.6f * v, 1.0f)));
    const float blade = std::fmod((u + 0.1f * out) * blades, 1.0f);
    return Mix(Colour(0x08090A), Shade(Colour(0x9AA0A8), 0.5f + 0.6f * blade), Ramp(0.0f, 0.25f, blade) * Ramp(1.0f, 0.92f, blade));
}

// Steel that the heat has tinted: straw, purple and blue, and soot at the end.
T_FCOLOUR PaintNozzle(float u, float v)
{
    constexpr float petals = 14;
    constexpr struct { float from; uint32_t colour; } tints[] = {{0.2f, 0xB88A4C}, {0.42f, 0x8A4A58}, {0.58f, 0x3C4878}, {0.76f, 0x5C6470},
                                                                 {0.93f, 0x1C1A1A}};
    // Runs from 0 at the bottom to about 1 at the nozzle's end; the clouds make the borders of the
    // tints uneven. Each tint covers those before it, so the list must ascend: purple, at 0.42,
    // sets in at 0.28 and is full at 0.46.
    const float     along = 1 - v + 0.05f * Clouds(u, v, {14, 3}, 3, 5);
    T_FCOLOUR       colour = Colour(0x9C9A96);
    for (const auto& tint : tints)
        colour = Mix(colour, Colour(tint.colour), Ramp(tint.from - 0.14f, tint.from + 0.04f, along));
    const float petal = std::fmod(u * petals, 1.0f), joint = std::min(petal, 1 - petal);
    return Shade(Mix(Colour(0x0C0C0E), colour, Ramp(0.02f, 0.05f, joint)), 0.8f + 0.3f * Ramp(0, 0.5f, joint));
}

T_FCOLOUR PaintFlameHolder(float u, float v)
{
    constexpr float spokes = 12;
    const float     spoke = std::fabs(std::fmod(u * spokes, 1.0f) - 0.5f);
    // The spokes stand in the middle of their twelfths, so the seam at u = 0 falls between two of
    // them. The two rings lie apart, so their sum doesn't exceed one ring's strength.
    const float     metal = std::max(Ramp(0.12f, 0.08f, spoke), Band(0.35f, 0.45f, 0.02f, v) + Band(0.75f, 1.0f, 0.02f, v));
    return Mix(Colour(0x0A0808), Colour(0x5A4438), metal);
}

constexpr T_FCOLOUR (*PAINTERS[])(float, float) = {PaintGrille, PaintHeadlamp, PaintTailLamp, PaintTreadPlate,
                                                   PaintLouvres, PaintChevrons, PaintAmber, PaintRed,
                                                   PaintFan, PaintNozzle, PaintFlameHolder};
}

T_MODEL_MESH ShowPart(T_MODEL_MESH mesh, PART part)
{
    const T_REGION& region = REGIONS[static_cast<int>(part)];
    constexpr float inside = 2;             // pixels of the edge that a distant look would mix with the neighbours
    for (T_MODEL_VERTEX& vertex : mesh.vertices)
    {
        // Maps 0 to 1 onto the region without its margin: for AMBER, u = 0 becomes 514 / 1024 and
        // u = 1 becomes 574 / 1024. Coordinates beyond 0 to 1 would run into the neighbours, so a
        // mesh can't repeat a part's picture.
        vertex.u = (region.x + inside + vertex.u * (region.width - 2 * inside)) / SIDE;
        vertex.v = (region.y + inside + vertex.v * (region.height - 2 * inside)) / SIDE;
    }
    return mesh;
}

cPainting PaintParts()
{
    cPainting parts(SIDE, SIDE, 0x404040);
    parts.Paint([](const T_SPOT& spot)
    {
        for (size_t i = 0; i < std::size(REGIONS); ++i)
        {
            const T_REGION& region = REGIONS[i];
            // The painter fills the whole region, with the margin that ShowPart leaves out. The
            // upper bounds are excluded, so a spot on a common edge belongs to one region only.
            const float     u = (spot.u * SIDE - region.x) / region.width, v = (spot.v * SIDE - region.y) / region.height;
            if (u >= 0 && u < 1 && v >= 0 && v < 1)
                return PAINTERS[i](u, v);
        }
        return spot.below;
    });
    return parts;
}

// Dark ones lie above those that are lit.
T_MODEL_MESH ShowLamp(T_MODEL_MESH mesh, int lamp, bool isLit)
{
    for (T_MODEL_VERTEX& vertex : mesh.vertices)
    {
        // The lamp counts from 0 and must stay below DASHBOARD_LAMPS. Lamp 2, lit, gets u from 0.4
        // to 0.6 and v from 0.5 to 1.
        vertex.u = (vertex.u + static_cast<float>(lamp)) / DASHBOARD_LAMPS;
        vertex.v = (vertex.v + (isLit ? 1.0f : 0.0f)) / 2;
    }
    return mesh;
}

cPainting PaintLamps()
{
    constexpr const char* signs[DASHBOARD_LAMPS] = {"°C", "!", "ABS", "ASR", "ESP"};
    cPainting             lamps(512, 128);
    lamps.Paint([](const T_SPOT& spot)
    {
        // Position within one lamp's field. A field is 102.4 by 64 pixels, hence the 1.6 below: it
        // measures widths in heights, so that the dark frame is equally thick on all sides.
        const float     across = std::fmod(spot.u * DASHBOARD_LAMPS, 1.0f), along = std::fmod(spot.v * 2, 1.0f);
        const float     edge = std::min({across * 1.6f, (1 - across) * 1.6f, along, 1 - along});
        const T_FCOLOUR glass = Colour(spot.u * DASHBOARD_LAMPS < 1 ? 0xE02818 : 0xFF9C18);
        return Mix(Colour(0x08080A), Shade(glass, spot.v < 0.5f ? 0.1f : 1.0f), Ramp(0.04f, 0.1f, edge));
    });
    // Each sign stands in the middle of its field: lamp 2 at (2 + 0.5) / 5 = 0.5, dark at 0.25 and
    // lit at 0.75. It is dark on lit glass and grey on dark glass, so that both can be read.
    for (int lamp = 0; lamp < DASHBOARD_LAMPS; ++lamp)
        for (const bool isLit : {false, true})
            lamps.Write(signs[lamp], {.x = (static_cast<float>(lamp) + 0.5f) / DASHBOARD_LAMPS, .y = isLit ? 0.75f : 0.25f, .height = 0.24f,
                                      .colour = isLit ? 0x180C04u : 0x58585Cu, .widest = 0.16f});
    return lamps;
}

cPainting PaintNumberPlate()
{
    return cPainting(256, 64).Paint([](const T_SPOT& spot)
    {
        // The plate is four times as wide as high, so u counts fourfold and the border is some 3
        // to 5 pixels on every side.
        const float edge = std::min({spot.u * 4, (1 - spot.u) * 4, spot.v, 1 - spot.v});
        return Mix(Colour(0x202020), Colour(0xF4F2E4), Ramp(0.05f, 0.08f, edge));
    });
}
