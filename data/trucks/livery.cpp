/*
 * Works out a truck's skin point by point: each spot of the square picture is traced back to a
 * place on the truck in metres, and its colour follows from that place. The pattern, the boards
 * for the numbers, the dark gaps and the shade near the road are laid over one another in that
 * order, and the lettering is written on the finished picture. As patterns are measured in metres
 * and not in pixels, their lines run on from one zone to the next. The layers for players' skins
 * use the same pattern, gaps and shade.
 */
#include "livery.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "fairing.h"
#include "letters.h"
#include "livery_map.h"

namespace
{
constexpr float    SOFT = 0.003f;           // metres over which one colour becomes the next
constexpr uint32_t DARK = 0x101114, LIGHT = 0xF2F2F0;
// Must not be 0: Write takes an x of 0 for the middle line and would letter one side only.
constexpr float    SIDE = 1.25f;            // x

bool IsSide(LIVERY zone)
{
    return zone == LIVERY::CAB || zone == LIVERY::FAIRING || zone == LIVERY::INSIDE;
}

// With the coordinate that the picture doesn't show.
T_LIVERY_PLACE FindPlace(const T_TRUCK& truck, const T_SPOT& spot)
{
    // FindOnTruck leaves the coordinate that the zone doesn't show at 0, but slash and wedge are
    // measured in y and z even on roof and front. x comes without its sign, so both sides get the
    // same pattern. On the back, what is higher than the deck's end belongs to the cab's rear
    // wall, and the rest to the tail.
    T_LIVERY_PLACE place = FindOnTruck({spot.u, spot.v});
    fvector&       at    = place.at;
    if (IsSide(place.zone))
        at.x = SIDE;
    else if (place.zone == LIVERY::DECK)
        at.z = DeckHeightAt(truck, at.y);
    else if (place.zone == LIVERY::ROOF)
        at.z = truck.edges.back().height;
    else if (place.zone == LIVERY::FRONT)
        at.y = -3.0f;
    else
        at.y = at.z > DeckHeightAt(truck, truck.tail) ? truck.cabRear : truck.tail;
    return place;
}

// Between grille and windscreen.
float BadgeHeight(const T_TRUCK& truck)
{
    return (truck.grilleTop + truck.sill) / 2;
}

// Darker towards the road.
float LightAt(const fvector& at)
{
    // Full light from 0.55 m upwards, and three quarters of it from 0.22 m downwards.
    return 1 - 0.25f * Ramp(0.55f, 0.22f, at.z);
}

// --- The pattern of colours

class cDesign
{
public:
    cDesign(const T_TRUCK& truck, const T_SKIN& skin)
        : m_truck(truck), m_pattern(skin.pattern), m_main(Colour(skin.main)), m_second(Colour(skin.second)), m_accent(Colour(skin.accent))
    {
    }

    T_FCOLOUR ColourAt(const T_LIVERY_PLACE& place) const
    {
        // A pattern of any other name becomes the slash. Only the stripes need the zone, to tell
        // the sides from the rest.
        return m_pattern == "stripes" ? DesignStripes(place) : m_pattern == "wedge" ? DesignWedge(place.at) : DesignSlash(place.at);
    }

private:
    // A dark tail behind a slash, and dark skirts below a line.
    T_FCOLOUR DesignSlash(const fvector& at) const
    {
        // The y at which a slanting line through this point crosses a height of 0.9 m. The accent
        // starts at q = 0.8: that is y = 0.8 at this height, but 1.25 at 1.4 m and 0.35 at 0.4 m,
        // so the slash leans backwards.
        const float q = at.y - 0.9f * (at.z - 0.9f);
        T_FCOLOUR   colour = AddSkirt(m_main, at);
        colour = Mix(colour, m_second, Band(0.42f, 0.47f, SOFT, q));
        colour = Mix(colour, m_second, Band(0.53f, 0.74f, SOFT, q));
        return Mix(colour, m_accent, Ramp(0.80f - SOFT, 0.80f + SOFT, q));
    }

    // Two stripes from the front over roof and deck to the tail.
    T_FCOLOUR DesignStripes(const T_LIVERY_PLACE& place) const
    {
        if (IsSide(place.zone))
            return AddSkirt(m_main, place.at);
        const float side = std::fabs(place.at.x);
        // The bands may be added because they lie 5 cm apart, far more than SOFT; if they met, the
        // share could exceed 1.
        return Mix(m_main, m_second, Band(0.1f, 0.38f, SOFT, side) + Band(0.43f, 0.46f, SOFT, side));
    }

    // The second colour rises from the front wheels to the back of the cab and covers the tail.
    T_FCOLOUR DesignWedge(const fvector& at) const
    {
        // Height above a line that climbs 0.62 m per metre: it is at 0.62 m where y = -2.4, and at
        // 1.55 m where y = -0.9. Negative values are below it, in the second colour, and the
        // accent runs 3 to 9 cm under the edge.
        const float above = at.z - 0.62f - 0.62f * (at.y + 2.4f);
        T_FCOLOUR   colour = Mix(m_second, m_main, Ramp(-SOFT, SOFT, above));
        return Mix(colour, m_accent, Band(-0.09f, -0.03f, SOFT, above));
    }

    T_FCOLOUR AddSkirt(const T_FCOLOUR& colour, const fvector& at) const
    {
        if (at.y < m_truck.frontAxle)
            return colour;
        return Mix(Mix(colour, m_second, Ramp(0.665f + SOFT, 0.665f - SOFT, at.z)), m_accent, Ramp(0.64f + SOFT, 0.64f - SOFT, at.z));
    }

    // Only referred to, so the truck must outlive the design. Pattern and colours are copies, as
    // the skin may be a temporary, which it is in InTwoColours.
    const T_TRUCK& m_truck;
    std::string    m_pattern;
    T_FCOLOUR      m_main, m_second, m_accent;
};

// The line along a wedge becomes a gap in it.
cDesign InTwoColours(const T_TRUCK& truck, const std::string& pattern, uint32_t main, uint32_t second)
{
    return {truck, {.pattern = pattern, .main = main, .second = second, .accent = pattern == "wedge" ? main : second}};
}

// --- What is dark on every skin

struct T_LINE { float y0, z0, y1, z1; };

float DistanceTo(const T_LINE& line, float y, float z)
{
    const float dy = line.y1 - line.y0, dz = line.z1 - line.z0;
    // Where the nearest point lies between the ends, from 0 to 1. Without the clamp a gap would go
    // on beyond its ends. The line needs some length, or this divides by zero.
    const float share = std::clamp(((y - line.y0) * dy + (z - line.z0) * dz) / (dy * dy + dz * dz), 0.0f, 1.0f);
    return std::hypot(y - line.y0 - share * dy, z - line.z0 - share * dz);
}

class cDarkParts
{
public:
    explicit cDarkParts(const T_TRUCK& truck) : m_truck(truck)
    {
        const float doorFront = truck.frontAxle - truck.arch - 0.09f, doorRear = truck.doorWindowRear + 0.07f;
        const float top = truck.lintel + 0.08f;
        // The door's outline, open at the bottom: rear edge, top, front edge up to the sill, and
        // from there a slope that leans back by 10 cm beside the windscreen.
        m_gaps = {{doorRear, 0.72f, doorRear, top}, {doorRear, top, doorFront + 0.1f, top}, {doorFront, 0.72f, doorFront, truck.sill},
                  {doorFront, truck.sill, doorFront + 0.1f, top}};
        for (const float joint : {0.45f, truck.rearAxle - truck.arch - 0.08f})
            m_gaps.push_back({joint, 0.3f, joint, 1.3f});
    }

    // How much of the paint they hide.
    float CoverAt(const T_LIVERY_PLACE& place) const
    {
        const fvector& at = place.at;
        if (place.zone == LIVERY::FRONT)
        {
            const float visor = Band(m_truck.lintel - 0.1f, m_truck.lintel + 0.18f, SOFT, at.z) * Ramp(1.04f + SOFT, 1.04f - SOFT, at.x);
            // The badge's field is a box 11 cm high that reaches 34 cm to either side, which works
            // without fabs as x is never negative here. It is added to the visor, so the two must
            // not overlap.
            return visor + Ramp(SOFT, -SOFT, std::max(std::fabs(at.z - BadgeHeight(m_truck)) - 0.055f, at.x - 0.34f));
        }
        float cover = 0;
        // The darkest gap counts, not the sum, so that corners where two meet don't get darker. A
        // gap is full within 3 mm of its line and gone at 7 mm, and lets a quarter of the paint
        // through.
        if (place.zone == LIVERY::CAB || place.zone == LIVERY::FAIRING)
            for (const T_LINE& gap : m_gaps)
                cover = std::max(cover, 0.75f * Ramp(0.007f, 0.003f, DistanceTo(gap, at.y, at.z)));
        return cover;
    }

private:
    const T_TRUCK&      m_truck;
    std::vector<T_LINE> m_gaps;
};

// --- Numbers and names

// White fields behind the numbers.
struct T_BOARD
{
    T_LIVERY_PLACE   middle;
    float fvector::* across;
    float fvector::* down;
    float            half, halfHeight;
};
// The coordinate that a zone doesn't show is not compared, so it may stay 0 for back and roof.
constexpr T_BOARD BOARDS[] = {{{LIVERY::FAIRING, {SIDE, -0.42f, 0.92f}}, &fvector::y, &fvector::z, 0.31f, 0.25f},
                              {{LIVERY::BACK, {0, 0, 2.36f}}, &fvector::x, &fvector::z, 0.28f, 0.26f},
                              {{LIVERY::ROOF, {0, -1.36f, 0}}, &fvector::x, &fvector::y, 0.34f, 0.32f}};

T_FCOLOUR AddBoards(T_FCOLOUR colour, const T_LIVERY_PLACE& place)
{
    for (const T_BOARD& board : BOARDS)
    {
        if (board.middle.zone != place.zone)
            continue;
        const fvector offset  = place.at - board.middle.at;
        // Negative within the board. 5 mm inside its edge this is -0.005: dark, but not yet white,
        // as the white field starts 12 mm further in. That leaves a dark rim.
        const float   outside = std::max(std::fabs(offset.*board.across) - board.half, std::fabs(offset.*board.down) - board.halfHeight);
        colour = Mix(Mix(colour, Colour(DARK), Ramp(SOFT, -SOFT, outside)), Colour(0xF6F6F2), Ramp(SOFT, -SOFT, outside + 0.012f));
    }
    return colour;
}

// On both sides, unless it stands in the middle. The height and the greatest width are in metres.
void Write(cPainting* painting, const T_LIVERY_PLACE& place, const std::string& text, float height, uint32_t colour, float slant,
           float stretch = 1, float widest = 2)
{
    const T_PICTURE_PLACE on = FindOnLivery(place);
    // From metres to shares of the picture's side, the unit of the lettering.
    const float           scale = GetLiveryScale(place.zone) / LIVERY_SIDE;
    T_LETTERING           lettering = {on.u, on.v, height * scale, colour, stretch, slant, widest * scale};
    painting->Write(text, lettering);
    // The twin zone is a mirror image, but the text is written there afresh, so it reads properly
    // on both sides. In the middle both places are the same, and a second pass would only thicken
    // the soft edges.
    lettering.x = 1 - on.u;
    if (place.at.x != 0)
        painting->Write(text, lettering);
}

void WriteAll(cPainting* painting, const T_TRUCK& truck, const T_SKIN& skin)
{
    const std::string name = ToCapitals(truck.name);
    // Numbers take three quarters of their board's height; those of two or more characters are
    // narrowed to fit.
    for (const T_BOARD& board : BOARDS)
        Write(painting, board.middle, skin.number, board.halfHeight * 1.5f, DARK, 0.12f, skin.number.size() > 1 ? 0.75f : 1);
    Write(painting, {LIVERY::CAB, {SIDE, truck.frontAxle - 0.07f, 1.35f}}, name, 0.19f, skin.second, 0.2f, 0.92f, 1.04f);
    Write(painting, {LIVERY::CAB, {SIDE, truck.cabRear - 0.68f, truck.lintel + 0.2f}}, "BOREALIS OIL", 0.09f, skin.second, 0.2f);
    Write(painting, {LIVERY::FAIRING, {SIDE, 0.91f, 0.44f}}, "KESTREL TYRES", 0.078f, LIGHT, 0.2f);
    Write(painting, {LIVERY::FRONT, {0, 0, truck.lintel + (truck.visor > 0 ? 0.07f : 0.11f)}}, name + " RACING", 0.09f, LIGHT, 0.2f);
    Write(painting, {LIVERY::FRONT, {0, 0, BadgeHeight(truck)}}, name, 0.07f, LIGHT, 0, 1.2f, 0.6f);
}

template <class Painter>
cPainting PaintTruck(const T_TRUCK& truck, uint32_t side, const Painter& painter)
{
    // FindOnTruck takes the nearest zone for spots between zones, so the margins are painted too
    // and no bare edge shows.
    cPainting painting(side, side);
    painting.Paint([&](const T_SPOT& spot) { return painter(FindPlace(truck, spot)); });
    return painting;
}
}

cPainting PaintLivery(const T_TRUCK& truck, const T_SKIN& skin)
{
    const cDesign    design(truck, skin);
    const cDarkParts dark(truck);
    cPainting        painting = PaintTruck(truck, LIVERY_SIDE, [&](const T_LIVERY_PLACE& place)
    {
        // The shade comes last, so it dims gaps and boards as well as paint; the lettering, added
        // afterwards, stays at full brightness.
        return Shade(Mix(AddBoards(design.ColourAt(place), place), Colour(DARK), dark.CoverAt(place)), LightAt(place.at));
    });
    WriteAll(&painting, truck, skin);
    return painting;
}

cPainting PaintMotif(const T_TRUCK& truck, const std::string& pattern)
{
    const cDesign design = InTwoColours(truck, pattern, 0, 0xFFFFFF);
    // With black and white as the two colours, the red channel is the second colour's share, which
    // serves as opacity.
    return PaintTruck(truck, LIVERY_SIDE, [&](const T_LIVERY_PLACE& place) { return T_FCOLOUR{1, 1, 1, design.ColourAt(place).r}; });
}

cPainting PaintMotifThumbnail(const T_TRUCK& truck, const std::string& pattern)
{
    constexpr float METRES = 6.6f, GROUND = 3.2f, MIDDLE_LINE = 4.95f;      // the picture's side, and two lines from its top
    const cDesign   design = InTwoColours(truck, pattern, 0xD0281C, 0xFFFFFF);
    const float     roof   = truck.edges.back().height;
    cPainting       painting(128, 128);
    painting.Paint([&](const T_SPOT& spot)
    {
        // One spot is read in two ways: z as height in the side view, x as distance from the
        // middle line in the view from above. At v = 0.75, z is -1.75 and x is 0, so the two views
        // never claim the same spot.
        const float y = (spot.u - 0.5f) * METRES, z = GROUND - spot.v * METRES, x = std::fabs(spot.v * METRES - MIDDLE_LINE);
        const float top   = y < truck.cabRear ? roof : DeckHeightAt(truck, y);
        const float wheel = std::hypot(std::min(std::fabs(y - truck.frontAxle), std::fabs(y - truck.rearAxle)), z - 0.5f);
        // Before the body, as the wheels cover its lower edge.
        if (wheel < 0.5f)
            return Colour(DARK);
        if (y > -2.95f && y < truck.tail && x < SIDE)
            return design.ColourAt({LIVERY::ROOF, {x, y, top}});
        if (y > -2.95f && y < truck.tail && z > 0.25f && z < top)
            return y < truck.doorWindowRear && z > truck.sill && z < truck.lintel ? Colour(DARK)
                                                                                  : design.ColourAt({LIVERY::CAB, {SIDE, y, z}});
        return T_FCOLOUR{};
    });
    return painting;
}

cPainting PaintBase(const T_TRUCK& truck)
{
    const cDarkParts dark(truck);
    const T_FCOLOUR  ink = Colour(DARK);
    return PaintTruck(truck, LIVERY_SIDE, [&](const T_LIVERY_PLACE& place) { return T_FCOLOUR{ink.r, ink.g, ink.b, dark.CoverAt(place)}; });
}

cPainting PaintLightMap(const T_TRUCK& truck)
{
    // A quarter of the side is enough for so gradual a shade, and the places stay right because
    // spots are shares of the picture, not pixels.
    return PaintTruck(truck, LIVERY_SIDE / 4, [](const T_LIVERY_PLACE& place) { return Shade(Colour(0xFFFFFF), LightAt(place.at)); });
}
