#include "livery.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "fairing.h"
#include "livery_map.h"

namespace
{
// A point of the picture: the part of the skin it belongs to, and where that is on the truck.
struct T_PLACE
{
    LIVERY  zone;
    fvector at;
};

// White fields behind the numbers.
struct T_BOARD
{
    LIVERY zone;
    float  across, down;                    // its middle
    float  half, halfHeight;
};
constexpr T_BOARD BOARDS[] = {{LIVERY::LEFT, -0.42f, 0.96f, 0.31f, 0.29f}, {LIVERY::RIGHT, -0.42f, 0.96f, 0.31f, 0.29f},
                              {LIVERY::BACK, 0, 2.36f, 0.28f, 0.26f}, {LIVERY::TOP, -1.32f, 0, 0.34f, 0.32f}};

constexpr float    SOFT = 0.003f;           // metres over which one colour becomes the next
constexpr uint32_t DARK = 0x101114;

struct T_LINE { float y0, z0, y1, z1; };

float DistanceTo(const T_LINE& line, float y, float z)
{
    const float dy = line.y1 - line.y0, dz = line.z1 - line.z0;
    const float share = std::clamp(((y - line.y0) * dy + (z - line.z0) * dz) / (dy * dy + dz * dz), 0.0f, 1.0f);
    return std::hypot(y - line.y0 - share * dy, z - line.z0 - share * dz);
}

class cLivery
{
public:
    cLivery(const T_TRUCK& truck, const T_SKIN& skin)
        : m_truck(truck), m_skin(skin), m_main(Colour(skin.main)), m_second(Colour(skin.second)), m_accent(Colour(skin.accent))
    {
        const float doorFront = truck.frontAxle - truck.arch - 0.09f, doorRear = truck.doorWindowRear + 0.07f;
        const float top = truck.lintel + 0.08f;
        m_gaps = {{doorRear, 0.72f, doorRear, top}, {doorRear, top, doorFront + 0.1f, top}, {doorFront, 0.72f, doorFront, truck.sill},
                  {doorFront, truck.sill, doorFront + 0.1f, top}};
        for (const float joint : {0.45f, truck.rearAxle - truck.arch - 0.08f})
            m_gaps.push_back({joint, 0.3f, joint, 1.3f});
    }

    T_FCOLOUR ColourAt(const T_SPOT& spot) const
    {
        T_PLACE place;
        if (!FindPlace(spot.u * LIVERY_SIDE, spot.v * LIVERY_SIDE, &place))
            return m_main;
        T_FCOLOUR colour = Design(place);
        if (place.zone == LIVERY::LEFT || place.zone == LIVERY::RIGHT)
            colour = AddGaps(colour, place.at);
        return Shade(colour, 1 - 0.25f * Ramp(0.55f, 0.22f, place.at.z));
    }

    void WriteAll(cPainting* painting) const
    {
        const std::string name = Upper(m_truck.name);
        for (const LIVERY side : {LIVERY::LEFT, LIVERY::RIGHT})
        {
            WriteNumber(painting, side);
            Write(painting, side, name, m_truck.frontAxle - 0.07f, 1.35f, 0.19f, m_skin.second, 0.2f, std::min(0.92f, 5.0f / static_cast<float>(name.size())));
            Write(painting, side, "BOREALIS OIL", m_truck.cabRear - 0.68f, m_truck.lintel + 0.2f, 0.09f, m_skin.second, 0.2f);
            Write(painting, side, "KESTREL TYRES", 0.91f, 0.44f, 0.078f, 0xF2F2F0, 0.2f);
        }
        WriteNumber(painting, LIVERY::BACK);
        WriteNumber(painting, LIVERY::TOP);
        Write(painting, LIVERY::VISOR, name + " RACING", 0, m_truck.lintel + (m_truck.visor > 0 ? 0.07f : 0.11f), 0.09f, 0xF2F2F0, 0.2f);
        Write(painting, LIVERY::FRONT, name, 0, BadgeHeight(), 0.07f, 0xF2F2F0, 0, 1.2f);
    }

private:
    static std::string Upper(std::string text)
    {
        std::transform(text.begin(), text.end(), text.begin(), [](unsigned char letter) { return toupper(letter); });
        return text;
    }

    bool FindPlace(float x, float y, T_PLACE* place) const
    {
        for (const LIVERY zone : {LIVERY::FRONT, LIVERY::VISOR, LIVERY::BACK, LIVERY::TOP, LIVERY::LEFT, LIVERY::RIGHT})
        {
            const T_LIVERY_ZONE& on = GetLiveryZone(zone);
            if (x < on.x || y < on.y || x >= on.x + static_cast<float>(on.width) || y >= on.y + static_cast<float>(on.height))
                continue;
            const float across = on.across + (x - on.x) / on.scaleX, down = on.down + (y - on.y) / on.scaleY;
            const bool  isEnd = zone == LIVERY::FRONT || zone == LIVERY::VISOR;
            *place = {zone, {}};
            if (zone == LIVERY::TOP)
                place->at = {down, across, DeckHeightAt(m_truck, across)};
            else if (isEnd)
                place->at = {across, -3.0f, down};
            else if (zone == LIVERY::BACK)
                place->at = {across, down > DeckHeightAt(m_truck, m_truck.tail) ? m_truck.cabRear : m_truck.tail, down};
            else
                place->at = {1.25f, across, down};
            return true;
        }
        return false;
    }

    T_FCOLOUR Design(const T_PLACE& place) const
    {
        T_FCOLOUR colour = m_skin.pattern == "stripes" ? DesignStripes(place) : m_skin.pattern == "wedge" ? DesignWedge(place.at) : DesignSlash(place.at);
        const fvector& at = place.at;
        if (place.zone == LIVERY::VISOR)
            colour = Mix(colour, Colour(DARK), Ramp(0.18f + SOFT, 0.18f - SOFT, at.z - m_truck.lintel) * Ramp(1.04f + SOFT, 1.04f - SOFT, std::fabs(at.x)));
        if (place.zone == LIVERY::FRONT)
            colour = Mix(colour, Colour(DARK), Ramp(SOFT, -SOFT, std::max(std::fabs(at.z - BadgeHeight()) - 0.055f, std::fabs(at.x) - 0.34f)));
        for (const T_BOARD& board : BOARDS)
            if (board.zone == place.zone)
                colour = AddBoard(colour, board, place);
        return colour;
    }

    static T_FCOLOUR AddBoard(const T_FCOLOUR& colour, const T_BOARD& board, const T_PLACE& place)
    {
        const float across = place.zone == LIVERY::BACK ? place.at.x : place.at.y, down = place.zone == LIVERY::TOP ? place.at.x : place.at.z;
        const float outside = std::max(std::fabs(across - board.across) - board.half, std::fabs(down - board.down) - board.halfHeight);
        return Mix(Mix(colour, Colour(DARK), Ramp(SOFT, -SOFT, outside)), Colour(0xF6F6F2), Ramp(SOFT, -SOFT, outside + 0.012f));
    }

    // Between grille and windscreen.
    float BadgeHeight() const { return (m_truck.grilleTop + m_truck.sill) / 2; }

    // A dark tail behind a slash, and dark skirts below a line.
    T_FCOLOUR DesignSlash(const fvector& at) const
    {
        const float q = at.y - 0.9f * (at.z - 0.9f);
        T_FCOLOUR   colour = AddSkirt(m_main, at);
        colour = Mix(colour, m_second, Band(0.42f, 0.47f, SOFT, q));
        colour = Mix(colour, m_second, Band(0.53f, 0.74f, SOFT, q));
        return Mix(colour, m_accent, Ramp(0.80f - SOFT, 0.80f + SOFT, q));
    }

    // Two stripes from the front over roof and deck to the tail.
    T_FCOLOUR DesignStripes(const T_PLACE& place) const
    {
        if (place.zone == LIVERY::LEFT || place.zone == LIVERY::RIGHT)
            return AddSkirt(m_main, place.at);
        const float side = std::fabs(place.at.x);
        return Mix(m_main, m_second, Band(0.1f, 0.38f, SOFT, side) + Band(0.43f, 0.46f, SOFT, side));
    }

    // The second colour rises from the front wheels to the back of the cab and covers the tail.
    T_FCOLOUR DesignWedge(const fvector& at) const
    {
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

    T_FCOLOUR AddGaps(T_FCOLOUR colour, const fvector& at) const
    {
        for (const T_LINE& gap : m_gaps)
            colour = Shade(colour, 1 - 0.75f * Ramp(0.007f, 0.003f, DistanceTo(gap, at.y, at.z)));
        return colour;
    }

    void WriteNumber(cPainting* painting, LIVERY zone) const
    {
        const T_BOARD* board = std::find_if(std::begin(BOARDS), std::end(BOARDS), [zone](const T_BOARD& each) { return each.zone == zone; });
        Write(painting, zone, m_skin.number, board->across, board->down, board->halfHeight * 1.5f, DARK, 0.12f, m_skin.number.size() > 1 ? 0.75f : 1);
    }

    static void Write(cPainting* painting, LIVERY zone, const std::string& text, float across, float down, float height, uint32_t colour, float slant,
                      float stretch = 1)
    {
        const T_LIVERY_ZONE& on = GetLiveryZone(zone);
        constexpr float      side = LIVERY_SIDE;
        painting->Write(text, {.x = (on.x + (across - on.across) * on.scaleX) / side, .y = (on.y + (down - on.down) * on.scaleY) / side,
                               .height = height * std::fabs(on.scaleY) / side, .colour = colour, .stretch = stretch * std::fabs(on.scaleX / on.scaleY),
                               .slant = slant});
    }

    const T_TRUCK&      m_truck;
    const T_SKIN&       m_skin;
    T_FCOLOUR           m_main, m_second, m_accent;
    std::vector<T_LINE> m_gaps;
};
}

cPainting PaintLivery(const T_TRUCK& truck, const T_SKIN& skin)
{
    cPainting     painting(LIVERY_SIDE, LIVERY_SIDE);
    const cLivery livery(truck, skin);
    painting.Paint([&livery](const T_SPOT& spot) { return livery.ColourAt(spot); });
    livery.WriteAll(&painting);
    return painting;
}
