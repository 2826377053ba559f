#include "livery.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "livery_map.h"

namespace
{
// A point of the skin, and where the eye of the painter follows the stripes: from the middle of the front round the corner
// and along the side.
struct T_PLACE
{
    LIVERY  zone;
    fvector at;
};

// The white field behind the number on both sides.
constexpr fvector NUMBER_BOARD = {0, -0.42f, 0.96f};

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
                  {doorFront, truck.sill, doorFront + 0.1f, top}, {0.45f, 0.3f, 0.45f, 1.3f}, {truck.rearAxle - truck.arch - 0.08f, 0.3f, truck.rearAxle - truck.arch - 0.08f, 1.3f}};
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
            Write(painting, side, m_skin.number, NUMBER_BOARD.y, NUMBER_BOARD.z, 0.44f, 0x101010, 0.12f);
            Write(painting, side, name, m_truck.frontAxle, 1.35f, 0.19f, m_skin.second, 0.2f);
            Write(painting, side, "KORVA OIL", m_truck.frontAxle - 0.02f, m_truck.lintel + 0.2f, 0.11f, m_skin.second, 0.2f);
            Write(painting, side, "RIDGE TYRES", 1.0f, 0.44f, 0.085f, m_skin.second, 0.2f);
        }
        Write(painting, LIVERY::VISOR, name + " RACING", 0, m_truck.lintel + 0.07f, 0.11f, m_skin.second, 0.2f);
        Write(painting, LIVERY::FRONT, name, 0, (m_truck.grilleTop + m_truck.sill) / 2, 0.085f, m_skin.second, 0);
        Write(painting, LIVERY::BACK, m_skin.number, 0, m_truck.lintel, 0.42f, m_skin.second, 0);
        Write(painting, LIVERY::TOP, m_skin.number, -1.75f, 0, 0.9f, m_skin.second, 0);
    }

private:
    static std::string Upper(std::string text)
    {
        std::transform(text.begin(), text.end(), text.begin(), [](unsigned char letter) { return toupper(letter); });
        return text;
    }

    static bool FindPlace(float x, float y, T_PLACE* place)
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
                place->at = {down, across, 1.15f};
            else if (isEnd || zone == LIVERY::BACK)
                place->at = {across, isEnd ? -3.0f : 3.0f, down};
            else
                place->at = {1.25f, across, down};
            return true;
        }
        return false;
    }

    T_FCOLOUR Design(const T_PLACE& place) const
    {
        constexpr float soft = 0.003f;
        const fvector&  at = place.at;
        const float     q = at.y - 0.9f * (at.z - 0.9f);
        if (place.zone == LIVERY::VISOR)
            return m_accent;

        // A dark tail behind a slash, and dark skirts below a line.
        const bool isBehindWheel = at.y > m_truck.frontAxle;
        T_FCOLOUR  colour = m_main;
        colour = Mix(colour, m_second, isBehindWheel ? Ramp(0.665f + soft, 0.665f - soft, at.z) : 0);
        colour = Mix(colour, m_accent, isBehindWheel ? Ramp(0.64f + soft, 0.64f - soft, at.z) : 0);
        colour = Mix(colour, m_second, Band(0.42f, 0.47f, soft, q));
        colour = Mix(colour, m_second, Band(0.53f, 0.74f, soft, q));
        colour = Mix(colour, m_accent, Ramp(0.80f - soft, 0.80f + soft, q));

        if (place.zone != LIVERY::LEFT && place.zone != LIVERY::RIGHT)
            return colour;
        const float outside = std::max(std::fabs(at.y - NUMBER_BOARD.y) - 0.31f, std::fabs(at.z - NUMBER_BOARD.z) - 0.29f);
        colour = Mix(colour, Colour(0x101010), Ramp(soft, -soft, outside));
        return Mix(colour, Colour(0xF6F6F2), Ramp(soft, -soft, outside + 0.012f));
    }

    T_FCOLOUR AddGaps(T_FCOLOUR colour, const fvector& at) const
    {
        for (const T_LINE& gap : m_gaps)
            colour = Shade(colour, 1 - 0.75f * Ramp(0.007f, 0.003f, DistanceTo(gap, at.y, at.z)));
        return colour;
    }

    static void Write(cPainting* painting, LIVERY zone, const std::string& text, float across, float down, float height, uint32_t colour, float slant)
    {
        const T_LIVERY_ZONE& on = GetLiveryZone(zone);
        constexpr float      side = LIVERY_SIDE;
        painting->Write(text, {.x = (on.x + (across - on.across) * on.scaleX) / side, .y = (on.y + (down - on.down) * on.scaleY) / side,
                               .height = height * std::fabs(on.scaleY) / side, .colour = colour, .stretch = std::fabs(on.scaleX / on.scaleY),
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
