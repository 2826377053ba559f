#include "land.h"

#include <algorithm>
#include <cmath>

#include "painting.h"

namespace
{
constexpr float BELOW_ROAD = 1.5f;              // of the land near the road, so that it never shows through
constexpr float HILLS_BEGIN = 12, HILLS_FULL = 170;         // metres behind the wall
constexpr float RIDGE_BEGIN = 180, RIDGE_FULL = 900;
constexpr float PATTERN = 2600;                 // after so many metres the hills repeat
}

cLand::cLand(const cRoad& road, float verge) : m_road(road), m_verge(verge)
{
}

// Between legs of the road the land follows both, the nearer one more.
float cLand::HeightAt(float x, float y) const
{
    constexpr size_t every = 6;
    float            heights = 0, weights = 0, away = 1e9f;
    for (size_t i = 0; i < m_road.Points().size(); i += every)
    {
        const fvector& place = m_road.Point(i).position;
        const float    square = (place.x - x) * (place.x - x) + (place.y - y) * (place.y - y) + 1, weight = 1 / (square * square);
        heights += place.z * weight;
        weights += weight;
        away = std::min(away, square);
    }
    const float behind = std::sqrt(away) - m_verge, u = x / PATTERN, v = y / PATTERN;
    const float hills = 34 * (Clouds(u, v, {9, 9}, 4, 101) - 0.42f) * Ramp(HILLS_BEGIN, HILLS_FULL, behind);
    const float ridge = (60 + 150 * Clouds(u, v, {7, 7}, 4, 102)) * Ramp(RIDGE_BEGIN, RIDGE_FULL, behind);
    return heights / weights - BELOW_ROAD + hills + ridge;
}

float cLand::SurfaceAt(float x, float y) const
{
    const T_ROAD_PLACE place = m_road.Nearest(x, y);
    return place.away < m_verge ? m_road.Point(place.point).position.z : HeightAt(x, y);
}
