#include "land.h"

#include <algorithm>
#include <cmath>

#include "painting.h"

namespace
{
constexpr float HILLS = 60, HILLS_BEGIN = 3, HILLS_FULL = 110;         // metres high, and behind the walls
constexpr float RIDGE_BEGIN = 200, RIDGE_FULL = 1000;
constexpr float PATTERN = 2600;                 // after so many metres the hills repeat
}

// Between legs of the road the land follows both, the nearer one more.
float cLand::HeightAt(float x, float y) const
{
    constexpr size_t every = 2;
    float            heights = 0, weights = 0, nearest = 1e9f;
    for (size_t i = 0; i < m_road.Points().size(); i += every)
    {
        const fvector& place = m_road.Point(i).position;
        const float    square = (place.x - x) * (place.x - x) + (place.y - y) * (place.y - y) + 1, weight = 1 / (square * square);
        heights += place.z * weight;
        weights += weight;
        nearest = std::min(nearest, square);
    }
    const float behind = std::sqrt(nearest) - m_verge, u = x / PATTERN, v = y / PATTERN;
    const float hills = std::max(HILLS * (Clouds(u, v, {9, 9}, 4, 101) - 0.4f), -3.0f) * Ramp(HILLS_BEGIN, HILLS_FULL, behind);
    const float peaks = Clouds(u, v, {6, 6}, 4, 102), ridge = (20 + 500 * peaks * peaks * peaks) * Ramp(RIDGE_BEGIN, RIDGE_FULL, behind);
    return heights / weights - VERGE_DROP + hills + ridge;
}

float cLand::SurfaceAt(float x, float y) const
{
    const T_ROAD_PLACE place = m_road.Nearest(x, y);
    return place.away < m_verge ? m_road.Point(place.point).position.z : HeightAt(x, y);
}
