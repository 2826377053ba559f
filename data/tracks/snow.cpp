// What the plough has left: heaps of snow beside the kerbs and before the walls, through which trucks can go, and the ragged ends of
// what covers the road.
#include <algorithm>
#include <array>
#include <cmath>

#include "pictures.h"
#include "track_scene.h"

namespace
{
struct T_HEAP_POINT
{
    float aside;                // from the heap's inner edge
    float height;
};
using T_HEAP = std::array<T_HEAP_POINT, 4>;
// Both ends lie below the surface, so that no gap shows under the heap's edges.
constexpr T_HEAP BESIDE_KERB = {{{0, -0.03f}, {0.5f, 0.28f}, {1.1f, 0.24f}, {2.4f, -0.1f}}};
// Highest at its last point, which AddHeaps puts exactly at the wall.
constexpr T_HEAP BEFORE_WALL = {{{0, -0.35f}, {0.9f, 0.05f}, {1.5f, 0.42f}, {1.9f, 0.6f}}};

class cPlough
{
public:
    explicit cPlough(cTrackScene* track) : m_track(*track), m_road(track->road) {}

    void AddHeaps(const T_ROAD_SECTION& section, float side);

private:
    bool HasRoom(size_t row, float side) const;
    std::vector<T_MODEL_VERTEX> HeapAt(size_t row, float side, const T_HEAP& heap, float from, uint32_t seed) const;

    cTrackScene& m_track;
    const cRoad& m_road;
};

bool cPlough::HasRoom(size_t row, float side) const
{
    constexpr float       least = 6, clear = 8;
    const T_TRACK_PLAN&   track = m_track.track;
    const T_ROAD_POINT&   point = m_road.Point(row);
    const bool            isLane = track.lane && track.lane->side == side && track.lane->Holds(point.distance, clear);
    // The heaps are 2.4 m and 1.9 m wide, so with more than 6 m from kerb to wall, over 1.7 m
    // stays free between them.
    return !isLane && !m_track.IsInTunnel(point.distance, clear) && point.wall > track.kerb + least;
}

// Higher and lower along the road, and in a few places gone.
std::vector<T_MODEL_VERTEX> cPlough::HeapAt(size_t row, float side, const T_HEAP& heap, float from, uint32_t seed) const
{
    const T_ROAD_POINT& point = m_road.Point(row);
    // A whole number, 214 for 3000 m, to go with a position that runs from 0 to 1 in a lap, so the
    // lumps can meet at the finish line.
    const auto          lumps = static_cast<int32_t>(m_road.Length() / 14);
    const float         lump = Clouds(point.distance / m_road.Length(), 0.5f, {lumps, 1}, 2, seed);
    const float         size = HasRoom(row, side) ? 0.2f + 1.1f * Ramp(0.25f, 0.75f, lump) : 0;
    std::vector<T_MODEL_VERTEX> vertices;
    for (const auto& [aside, height] : heap)
    {
        // Only what is above the surface grows or shrinks. At size 0.5 a height of 0.28 becomes
        // 0.14, but an edge at -0.1 stays buried.
        const float   up = height > 0 ? height * size : height;
        // Without room the row sinks to 1 m below the surface instead of being left out, so each
        // row keeps its four points and the mesh stays in one piece.
        const fvector place = point.position + point.left * (side * (from + aside)) + fvector{0, 0, size > 0 ? up : -1};
        vertices.push_back({place, place.x / GRASS_PICTURE, -place.y / GRASS_PICTURE});
    }
    // The profile runs outwards from the road. Reversed on the left, the points go from left to
    // right on both sides, and the faces turn the same way.
    if (side > 0)
        std::ranges::reverse(vertices);
    return vertices;
}

void cPlough::AddHeaps(const T_ROAD_SECTION& section, float side)
{
    std::vector<std::vector<T_MODEL_VERTEX>> besideKerb, beforeWall;
    // The last row is included. Point() wraps round, so it may equal the number of points.
    for (size_t row = section.from; row <= section.to; ++row)
    {
        besideKerb.push_back(HeapAt(row, side, BESIDE_KERB, m_track.track.kerb, 901));
        // Starts 1.9 m before the wall, the width of the profile, and follows the wall where it
        // moves. The other seed gives this heap lumps of its own.
        beforeWall.push_back(HeapAt(row, side, BEFORE_WALL, m_road.Point(row).wall - BEFORE_WALL.back().aside, 902));
    }
    T_MODEL_OBJECT& heaps = m_track.scene.AddObject((side > 0 ? "HeapLeft" : "HeapRight") + section.number);
    heaps.castsShadow = false;
    heaps.mesh.Add(MakeSurface(besideKerb), m_track.Material("Grass"));
    heaps.mesh.Add(MakeSurface(beforeWall), m_track.Material("Grass"));
}

// Over the road before and behind a cover, on the rows of its mesh. The sign says which way it runs out.
void AddFringe(cTrackScene* track, const T_COVER& cover, float from, float way)
{
    constexpr float rows = 4, above = 0.01f;
    const float     edge = track->track.road, spacing = track->road.Spacing();
    std::vector<std::vector<T_MODEL_VERTEX>> strip;
    // Five rows over four spacings: 8 m if the points are 2 m apart. The picture's v is 0 at the
    // cover and 1 at the far end, whichever way the fringe runs.
    for (float row = 0; row <= rows; ++row)
    {
        auto& vertices = strip.emplace_back();
        for (const float across : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f})
            vertices.push_back({track->road.Beside(from + way * row * spacing, edge * (1 - 2 * across), above), across, row / rows});
    }
    // Rows laid against the driving direction are put back in its order, or the faces would point
    // down.
    if (way < 0)
        std::ranges::reverse(strip);
    const std::string material = cover.isIce ? "IceFringe" : "PackedFringe";
    T_MODEL_OBJECT&   fringe = track->scene.AddObject("Fringe" + std::to_string(track->scene.objects.size()));
    fringe.castsShadow = false;
    fringe.properties = "[MATERIAL]\nMATERIAL=" + track->track.name + material + "\nZ_BIAS=1\n";
    fringe.mesh.Add(MakeSurface(strip), track->Material(material));
}
}

void cTrackScene::AddSnow()
{
    for (const T_COVER& cover : track.covers)
    {
        // Snaps to the rows of the road. With points 2 m apart, a cover from 101 to 150 gets one
        // fringe from 102 back to 94 and another from 152 on to 160.
        AddFringe(this, cover, std::ceil(cover.from / road.Spacing()) * road.Spacing(), -1);
        AddFringe(this, cover, (std::floor(cover.to / road.Spacing()) + 1) * road.Spacing(), 1);
    }
    cPlough plough(this);
    // Fringes come with any cover, heaps only in winter.
    for (const T_ROAD_SECTION& section : Sections())
        for (const float side : {1.0f, -1.0f})
            if (track.look.isWinter)
                plough.AddHeaps(section, side);
}
