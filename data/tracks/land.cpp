/*
 * Works out the height of the land from a road and its track's plan. HeightAt blends the heights
 * of the road's points, adds hills and mountains that grow with the distance from the verge, and
 * hands over to DigLake where there is a lake; TopAt, SpurAt and SurfaceAt build on it. Road and
 * plan are kept by reference, so they must outlive the object.
 */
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

cLand::cLand(const cRoad& road, const T_TRACK_PLAN& track) : m_road(road), m_track(track), m_verge(track.verge)
{
    // A building 40 m long gets points at -20, -5 and 10 m from its middle.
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
        // The 1 added to the square keeps the weight finite on the point itself. Points 10 and 20
        // m away give 101 and 401, so the nearer one weighs about 16 times as much.
        const fvector& place = m_road.Point(i).position;
        const float    square = (place.x - x) * (place.x - x) + (place.y - y) * (place.y - y) + 1, weight = 1 / (square * square);
        heights += place.z * weight;
        weights += weight;
        nearest = std::min(nearest, square);
    }
    const float behind = std::sqrt(nearest) - m_verge, u = x / PATTERN, v = y / PATTERN;
    // Noise below 0.35 would dig deeper than 3 m and is cut off there; 0.9 gives 30 m before the
    // ramps.
    const float hills = std::max(HILLS * (Clouds(u, v, {9, 9}, 4, 101) - 0.4f), -3.0f) *
                        Ramp(HILLS_BEGIN, HILLS_FULL, behind) * (1 - FlatnessAt(x, y));
    const float peaks = Clouds(u, v, {6, 6}, 4, 102),
                ridge = (20 + m_track.look.mountains * peaks * peaks * peaks) * Ramp(RIDGE_BEGIN, RIDGE_FULL, behind);
    const float level = heights / weights - VERGE_DROP;
    return m_track.lake ? DigLake(x, y, behind, level, hills + ridge) : level + hills + ridge;
}

// No hill hides the water from the road. The bed lies deep, since water that is drawn coarsely is drawn ten metres too low.
float cLand::DigLake(float x, float y, float behind, float level, float hills) const
{
    constexpr float depth = 13, shoreFrom = 1, shoreTo = 42;
    const T_LAKE&   lake = *m_track.lake;
    const float     bays = 0.3f * (Clouds(x / PATTERN, y / PATTERN, {22, 22}, 2, 103) - 0.5f);
    // This is 1 on the ellipse, shifted by the bays. Going inwards, hills fade out from 1.6 to
    // 1.05 and the bed sinks from 1.12 to 0.85; the last ramp leaves the first metre behind the
    // verge undug.
    const float     out = std::hypot((x - lake.x) / lake.halfX, (y - lake.y) / lake.halfY) + bays;
    return std::lerp(level + hills * Ramp(1.05f, 1.6f, out), lake.level - depth,
                     Ramp(1.12f, 0.85f, out) * Ramp(shoreFrom, shoreTo, behind));
}

bool cLand::IsWet(const fvector& place) const
{
    constexpr float beach = 1;
    return m_track.lake && place.z < m_track.lake->level + beach;
}

// Needs a tunnel in the plan, which TopAt tests before it calls.
float cLand::SpurAt(float distance, float aside) const
{
    constexpr float  height = 30, crags = 9, buried = 2, cutting = 16;
    const T_STRETCH& tunnel = *m_track.tunnel;
    const fvector    place = m_road.Beside(distance, aside);
    const float      beyond = std::max(tunnel.from - distance, distance - tunnel.to), wall = m_road.At(distance).wall;
    const float      rise = Ramp(SPUR_RUN_OUT, -SPUR_RUN_OUT, beyond) * Ramp(SPUR_WIDTH, 0, std::abs(aside));
    const float      rough = crags * (Clouds(place.x / PATTERN, place.y / PATTERN, {130, 130}, 2, 104) - 0.5f);
    // Where rise is 0 the mesh ends 2 m under the land, which hides its edge.
    const float      top = std::lerp(HeightAt(place.x, place.y) - buried, place.z + height + rough, rise);
    // In front of the portals the hill starts 2 m under the road at the wall and has its full
    // height 16 m further out; 8 m out it is halfway.
    return beyond > 0 ? std::min(top, std::lerp(place.z - buried, top, std::min((std::abs(aside) - wall) / cutting, 1.0f))) : top;
}

float cLand::TopAt(float x, float y) const
{
    const T_ROAD_PLACE place = m_road.Nearest(x, y);
    const bool         isOnSpur = m_track.tunnel && m_track.tunnel->Holds(place.along, SPUR_RUN_OUT) && place.away < SPUR_WIDTH;
    // Near its edges the spur runs below the land, so the higher one counts.
    return isOnSpur ? std::max(HeightAt(x, y), SpurAt(place.along, place.aside)) : HeightAt(x, y);
}

float cLand::SurfaceAt(float x, float y) const
{
    const T_ROAD_PLACE place = m_road.Nearest(x, y);
    const float        height = place.away < m_verge ? m_road.Point(place.point).position.z : HeightAt(x, y);
    return m_track.lake ? std::max(height, m_track.lake->level) : height;
}
