/*
 * Works out the colours of a grandstand's crowd, the pits, a ribbed panel, advert boards, distance
 * signs and road marks from formulas, one spot of the picture at a time. The helpers depend on
 * nothing but their arguments, so a spot gets the same colour on every run. Where a picture
 * carries text, Paint fills the ground first and Write puts the letters on top; the other order
 * would paint over them. v runs downwards, which is why several painters turn it into a height
 * with 1 - v.
 */
#include <algorithm>
#include <cmath>

#include "letters.h"
#include "pictures.h"

namespace
{
constexpr float PI = 3.14159265f;

// Floor instead of a cast keeps the result from 0 up to 1 for negative values too: -0.25 gives
// 0.75.
float Fraction(float value) { return value - std::floor(value); }

// Dust and rain on anything painted.
T_FCOLOUR Weather(const T_FCOLOUR& colour, const T_SPOT& spot, float strength)
{
    // 64 cells across but only 4 down make long upright streaks, while dust has square cells. With
    // both patterns at 1 a strength of 0.12 leaves 0.88 of the brightness.
    const float streaks = Clouds(spot.u, spot.v, {64, 4}, 3, 501), dust = Clouds(spot.u, spot.v, {8, 8}, 4, 502);
    return Shade(colour, 1 - strength * (0.5f * streaks + 0.5f * dust));
}

// --- People on their seats: heads above shirts, and some empty places

T_FCOLOUR Spectator(float across, float up, uint32_t number)
{
    constexpr uint32_t shirts[] = {0xC8362B, 0xE9E7E0, 0x2F5FA8, 0xE0B52F, 0x30363F, 0x4D8C4A, 0xD9823A, 0x8FB7D9};
    constexpr uint32_t skins[] = {0xD9A987, 0xB07A55, 0xE6BFA0, 0x7A5238};
    // The factor 1.1 makes the head a little wider than high. The body below leans half as far as
    // the head.
    const float        lean = 0.12f * (Random(number) - 0.5f), headX = across - 0.5f - lean, headY = (up - 0.74f) * 1.1f;
    const T_FCOLOUR    seat = Shade(Colour(0x3A4B63), up < 0.12f ? 0.45f : 0.85f);
    if (Random(number + 1) < 0.16f)
        return seat;
    // The head comes before the body because they overlap: it reaches down to about 0.59, the
    // shirt up to 0.62.
    if (headX * headX + headY * headY < 0.026f)
        return headY > 0.05f ? Colour(0x3B2E25) : Colour(skins[Scramble(number + 2) % 4]);
    const bool isBody = up > 0.1f && up < 0.62f && std::abs(across - 0.5f - lean * 0.5f) < 0.34f - 0.12f * Ramp(0.45f, 0.62f, up);
    return isBody ? Shade(Colour(shirts[Scramble(number + 3) % 8]), 0.7f + 0.5f * up) : seat;
}

// --- The pits: a garage door for each team, and windows above

T_FCOLOUR Garage(float across, float up, int number)
{
    constexpr uint32_t doors[] = {0x2E3A4A, 0x8C2A22, 0x2E3A4A, 0xB9BCBE};
    const bool         isDoor = across > 0.1f && across < 0.9f && up < 0.8f;
    if (!isDoor)
        return Colour(up > 0.88f ? 0xA82A20 : 0xDAD7CE);
    const float slats = Fraction(up * 14) < 0.12f ? 0.75f : 1;
    return Shade(Colour(doors[number % 4]), slats * (0.8f + 0.3f * up));
}

T_FCOLOUR Windows(float across, float up)
{
    // Three panes to a garage, each with a frame of 0.06 on both sides. Adding the height to the
    // glint's place makes it slant.
    const float pane = Fraction(across * 3);
    if (up < 0.22f || up > 0.86f || pane < 0.06f || pane > 0.94f)
        return Colour(0xE2DFD6);
    const float glint = Band(0.3f, 0.45f, 0.03f, Fraction(pane + up * 0.6f));
    return Mix(Mix(Colour(0x24323F), Colour(0x6E8CA5), up), Colour(0xB9D0E0), 0.35f * glint);
}
}

cPainting PaintCrowd(const T_TRACK_PLAN&)
{
    return cPainting(1024, 512).Paint([](const T_SPOT& spot)
    {
        constexpr float   seats = 22, rows = 8;
        const float       x = spot.u * seats, y = (1 - spot.v) * rows;
        // Rows lie 4096 apart and the last seat adds 21 * 64 = 1344, so no two seats share a
        // number. The gaps of 64 leave room for the + 1 to + 3 with which Spectator draws its
        // other features.
        const auto        number = static_cast<uint32_t>(x) * 64 + static_cast<uint32_t>(y) * 4096;
        return Spectator(Fraction(x), Fraction(y), number);
    });
}

cPainting PaintPits(const T_TRACK_PLAN&)
{
    constexpr int garages = 4;
    cPainting     pits(1024, 256);
    pits.Paint([](const T_SPOT& spot)
    {
        const float across = spot.u * garages, up = 1 - spot.v;
        // Both storeys are stretched to a height of 0 to 1 for their painters: 0.275 in the
        // picture is 0.5 in the garage.
        const auto  colour = up < 0.55f ? Garage(Fraction(across), up / 0.55f, static_cast<int>(across))
                                        : Windows(Fraction(across), (up - 0.55f) / 0.45f);
        return Weather(colour, spot, 0.12f);
    });
    // 0.72 from the top is 0.28 from the ground, about half of a garage's height, so the number
    // lands on its door.
    for (int i = 0; i < garages; ++i)
        pits.Write(std::to_string(i + 1), {.x = (static_cast<float>(i) + 0.5f) / garages, .y = 0.72f, .height = 0.12f, .colour = 0xF2F0EA});
    return pits;
}

cPainting PaintPanel(const T_TRACK_PLAN&)
{
    return cPainting(256, 256).Paint([](const T_SPOT& spot)
    {
        const float rib = std::sin(spot.u * 16 * 2 * PI);
        return Weather(Shade(Colour(0xCFD2D2), 0.92f + 0.08f * rib), spot, 0.25f);
    });
}

cPainting PaintBoards(const T_TRACK_PLAN& track)
{
    struct T_ADVERT
    {
        const char* text;
        uint32_t    ground, letters, stripe;
    };
    constexpr T_ADVERT adverts[] = {{"KESTREL TYRES", 0xF2C230, 0x20242A, 0x20242A}, {"BOREALIS OIL", 0x17468A, 0xF4F4EF, 0x58B4E0},
                                    {"IRONWOOD TOOLS", 0xF0EEE7, 0xA8281E, 0xA8281E}, {"MOLE & SONS", 0x2F6B3C, 0xF4F1DF, 0xE0B63A},
                                    {"NIGHTJAR RADIO", 0x23232B, 0xEE7E2E, 0xEE7E2E}};
    cPainting boards(1024, 1024);
    boards.Paint([&](const T_SPOT& spot)
    {
        const float row = spot.v * BOARD_ROWS, up = Fraction(row);
        // The rows are tested from the last kind to the first, so the constants must rise from
        // BOARD_TITLE over BOARD_ARROWS to BOARD_FINISH. What is left indexes the adverts, so
        // BOARD_TITLE may not exceed their number.
        if (row >= BOARD_FINISH)
            return Colour((static_cast<int>(spot.u * 64) + static_cast<int>(up * 8)) % 2 ? 0x17181B : 0xF1EFE9);
        // The shift by the distance from the row's middle bends the stripes into arrowheads that
        // point towards larger u.
        if (row >= BOARD_ARROWS)
            return Colour(Fraction(spot.u * 8 + std::abs(up - 0.5f)) < 0.5f ? 0xB8261C : 0xF1EFE9);
        if (row >= BOARD_TITLE)
            return Colour(track.look.paint);
        const T_ADVERT& advert = adverts[static_cast<int>(row)];
        return Colour(up > 0.84f ? advert.stripe : advert.ground);
    });
    const auto middle = [](int row) { return (static_cast<float>(row) + 0.45f) / BOARD_ROWS; };
    for (int row = 0; row < BOARD_TITLE; ++row)
        boards.Write(adverts[row].text,
                     {.y = middle(row), .height = 0.062f, .colour = adverts[row].letters, .stretch = 0.95f, .slant = 0.12f});
    boards.Write(ToCapitals(track.name) + " CIRCUIT",
                 {.y = middle(BOARD_TITLE), .height = 0.07f, .colour = 0xF6F4EE, .stretch = 1.1f, .widest = 0.94f});
    return boards;
}

// The distances to a corner side by side; the last quarter is free.
cPainting PaintSigns(const T_TRACK_PLAN&)
{
    cPainting signs(512, 128);
    signs.Paint([](const T_SPOT& spot)
    {
        const float across = Fraction(spot.u * 4), edge = std::min({across, 1 - across, spot.v, 1 - spot.v});
        return Colour(edge < 0.06f ? 0x1D2026 : 0xF2F0E8);
    });
    float x = 0.125f;
    for (const char* distance : {"150", "100", "50"})
    {
        signs.Write(distance, {.x = x, .y = 0.5f, .height = 0.42f, .colour = 0x1D2026, .stretch = 0.85f});
        x += 0.25f;
    }
    return signs;
}

// White paint on the road, cut out: the corner of a grid slot on the left, a chequered line on the right.
cPainting PaintMarks(const T_TRACK_PLAN&)
{
    return cPainting(256, 128).Paint([](const T_SPOT& spot)
    {
        const float u = Fraction(spot.u * 2);
        const bool  isSlot = spot.u < 0.5f && (spot.v < 0.12f || ((u < 0.08f || u > 0.92f) && spot.v < 0.6f));
        const bool  isWhite = (static_cast<int>(u * 8) + static_cast<int>(spot.v * 8)) % 2 == 0;
        T_FCOLOUR   colour = Colour(spot.u < 0.5f || isWhite ? 0xE9E7E0 : 0x25262A);
        // The alpha is 0 or 1. Clear spots on the left keep the white colour, so that no dark rim
        // appears where pixels mix.
        colour.a = spot.u >= 0.5f || isSlot;
        return colour;
    });
}
