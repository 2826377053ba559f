#include "livery_map.h"

#include <algorithm>
#include <cmath>

namespace
{
struct T_AXIS
{
    float fvector::* coordinate;
    float            from, to;      // metres: at the zone's left or upper edge, and at the other one

    float Length() const { return std::fabs(to - from); }
    float Direction() const { return to > from ? 1.0f : -1.0f; }
};

struct T_LIVERY_ZONE
{
    T_AXIS across, down;
    float  scale;       // pixels for a metre
    float  x, y;        // of the upper left corner, pixels
    float  side;        // 1 the truck's left, -1 its right, and the other is the mirror image. 0: it lies on the middle line.
};

constexpr float MIDDLE = LIVERY_SIDE / 2, HALF_WIDTH = 1.3f;
constexpr float CAB_REAR = -0.9f;       // y

constexpr T_LIVERY_ZONE Centred(float direction, T_AXIS down, float scale, float y)
{
    return {{&fvector::x, -direction * HALF_WIDTH, direction * HALF_WIDTH}, down, scale, MIDDLE - HALF_WIDTH * scale, y, 0};
}

// By LIVERY. The margins between them keep a sticker that overhangs one from showing on the next.
constexpr T_LIVERY_ZONE ZONES[] = {
    {{&fvector::y, -3.1f, -0.8f}, {&fvector::z, 2.95f, 0.15f}, 248, 8, 8, 1},
    {{&fvector::y, -0.95f, 2.95f}, {&fvector::z, 1.4f, 0.2f}, 248, 8, 760, 1},
    {{&fvector::y, 2.95f, -0.95f}, {&fvector::z, 1.4f, 0.6f}, 100, 8, 1500, 1},
    {{&fvector::x, -1.3f, -0.6f}, {&fvector::y, 2.95f, -0.95f}, 232, 500, 1130, -1},
    Centred(1, {&fvector::y, -0.8f, -3.1f}, 180, 1110),
    Centred(1, {&fvector::z, 2.95f, 0.15f}, 248, 8),
    Centred(-1, {&fvector::z, 2.95f, 0.15f}, 170, 1566),
};

const T_LIVERY_ZONE& ZoneOf(LIVERY zone)
{
    return ZONES[static_cast<int>(zone)];
}

// Pixels; 0 within.
float DistanceTo(const T_LIVERY_ZONE& zone, float x, float y)
{
    return std::max({zone.x - x, x - zone.x - zone.across.Length() * zone.scale, zone.y - y,
                     y - zone.y - zone.down.Length() * zone.scale, 0.0f});
}
}

float GetLiveryScale(LIVERY zone)
{
    return ZoneOf(zone).scale;
}

LIVERY FindLiveryZone(const fvector& outwards, const fvector& middle)
{
    const float x = std::fabs(outwards.x), y = std::fabs(outwards.y);
    const bool  isCab = middle.y < CAB_REAR;
    if (outwards.z > std::max(x, y))
        return isCab ? LIVERY::ROOF : LIVERY::DECK;
    if (y > x)
        return outwards.y > 0 ? LIVERY::BACK : LIVERY::FRONT;
    return isCab ? LIVERY::CAB : outwards.x * middle.x < 0 ? LIVERY::INSIDE : LIVERY::FAIRING;
}

T_PICTURE_PLACE FindOnLivery(const T_LIVERY_PLACE& place)
{
    const T_LIVERY_ZONE& zone   = ZoneOf(place.zone);
    const bool           isTwin = place.at.x * zone.side < 0;
    const fvector        at     = {isTwin ? -place.at.x : place.at.x, place.at.y, place.at.z};
    // What reaches beyond its zone, as a long truck's tail does, goes on in the colours of its end.
    const auto           along  = [&](const T_AXIS& axis)
    { return std::clamp((at.*axis.coordinate - axis.from) * axis.Direction(), 0.0f, axis.Length()) * zone.scale; };
    const float          u      = (zone.x + along(zone.across)) / LIVERY_SIDE;
    return {isTwin ? 1 - u : u, (zone.y + along(zone.down)) / LIVERY_SIDE};
}

T_LIVERY_PLACE FindOnTruck(const T_PICTURE_PLACE& place)
{
    const float x = std::min(place.u, 1 - place.u) * LIVERY_SIDE, y = place.v * LIVERY_SIDE;
    const auto* zone = std::ranges::min_element(ZONES, {}, [x, y](const T_LIVERY_ZONE& each) { return DistanceTo(each, x, y); });
    fvector     at   = {};
    at.*zone->across.coordinate = zone->across.from + (x - zone->x) / zone->scale * zone->across.Direction();
    at.*zone->down.coordinate   = zone->down.from + (y - zone->y) / zone->scale * zone->down.Direction();
    at.x                        = std::fabs(at.x);
    return {static_cast<LIVERY>(zone - ZONES), at};
}
