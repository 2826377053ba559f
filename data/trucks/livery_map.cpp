#include "livery_map.h"

#include <algorithm>
#include <cmath>

namespace
{
// Across is y for the sides and the top, x for front and back. Down is z, or x for the top.
constexpr T_LIVERY_ZONE ZONES[] = {
    {-3.05f, 2.90f, 320, -320, 0, 0, 1952, 864},            // LEFT
    {3.05f, 2.90f, -320, -320, 0, 864, 1952, 864},          // RIGHT
    {-1.28f, 1.66f, 300, -300, 820, 0, 768, 438},           // FRONT, above the rear part of the left side
    {-1.28f, 2.90f, 290, -290, 450, 864, 744, 220},         // VISOR, above that of the right side
    {-3.05f, -1.28f, 320, 125, 0, 1728, 1952, 320},         // TOP
    {1.28f, 2.90f, -172, -172, 0, 864, 440, 448},           // BACK, beside it
};

constexpr float LOWEST_OF_VISOR = 2.15f;

bool ShowsSide(LIVERY zone) { return zone == LIVERY::LEFT || zone == LIVERY::RIGHT || zone == LIVERY::TOP; }
}

const T_LIVERY_ZONE& GetLiveryZone(LIVERY zone)
{
    return ZONES[static_cast<int>(zone)];
}

LIVERY FindLiveryZone(const fvector& outwards, float side, float lowest, float highest)
{
    const float x = std::fabs(outwards.x), y = std::fabs(outwards.y);
    if (outwards.z > std::max(x, y))
        return LIVERY::TOP;
    if (y > x && outwards.y > 0)
        return LIVERY::BACK;
    if (y > x && highest <= GetLiveryZone(LIVERY::FRONT).down)
        return LIVERY::FRONT;
    if (y > x && lowest >= LOWEST_OF_VISOR)
        return LIVERY::VISOR;
    return side > 0 ? LIVERY::LEFT : LIVERY::RIGHT;         // also the pillars beside the windscreen
}

T_PICTURE_PLACE FindOnLivery(LIVERY zone, const fvector& place)
{
    const T_LIVERY_ZONE& on = GetLiveryZone(zone);
    const float across = ShowsSide(zone) ? place.y : place.x, down = zone == LIVERY::TOP ? place.x : place.z;
    return {(on.x + (across - on.across) * on.scaleX) / LIVERY_SIDE, (on.y + (down - on.down) * on.scaleY) / LIVERY_SIDE};
}
