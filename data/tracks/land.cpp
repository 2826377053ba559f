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

cLand::cLand(const cRoad& road, const T_TRACK_PLAN& track) : m_road(road), m_verge(track.verge)
{
    constexpr float spacing = 15, depth = 12;
    for (const T_BUILDING& building : track.buildings)
        for (float along = -building.length / 2; along <= building.length / 2; along += spacing)
            m_buildings.push_back(road.Beside(building.distance + along, building.side * (track.verge + depth)));
}

// 1 around buildings, 0 where hills may rise.
float cLand::FlatnessAt(float x, float y) const
{
    constexpr float all = 20, none = 60;
    float           nearest = none;
    for (const fvector& building : m_buildings)
        nearest = std::min(nearest, std::hypot(building.x - x, building.y - y));
    return Ramp(none, all, nearest);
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
    const float hills = std::max(HILLS * (Clouds(u, v, {9, 9}, 4, 101) - 0.4f), -3.0f) * Ramp(HILLS_BEGIN, HILLS_FULL, behind) * (1 - FlatnessAt(x, y));
    const float peaks = Clouds(u, v, {6, 6}, 4, 102), ridge = (20 + 500 * peaks * peaks * peaks) * Ramp(RIDGE_BEGIN, RIDGE_FULL, behind);
    return heights / weights - VERGE_DROP + hills + ridge;
}

float cLand::SurfaceAt(float x, float y) const
{
    const T_ROAD_PLACE place = m_road.Nearest(x, y);
    return place.away < m_verge ? m_road.Point(place.point).position.z : HeightAt(x, y);
}
