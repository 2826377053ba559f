// The walls at the outer edges of the verges, with a fence on top.
#include <algorithm>
#include <cmath>

#include "pictures.h"
#include "track_scene.h"

namespace
{
constexpr float FOOT = -0.4f, WIDTH = 0.35f;
constexpr float FENCE_TOP = WALL_TOP + 1.9f;
constexpr float GUARD_TOP = 6;                  // nothing gets over the fence, which itself is only a picture
constexpr float TYRES_FROM = 1 / 110.0f;        // stacks of tyres stand outside of bends like this

class cWalls
{
public:
    explicit cWalls(cTrackScene* track) : m_track(*track), m_road(track->road), m_rows(track->road.Points().size()) {}

    void AddSection(const T_ROAD_SECTION& section);

private:
    std::vector<T_MODEL_VERTEX> Line(const T_ROAD_SECTION& section, float side, const fvector& place) const;
    void AddFront(T_MODEL_MESH* mesh, const T_ROAD_SECTION& section, float side, float top) const;
    void AddWall(T_MODEL_MESH* mesh, const T_ROAD_SECTION& section, float side) const;
    bool HasTyres(size_t row, float side) const { return m_road.Point(row).bend * -side > TYRES_FROM; }

    cTrackScene& m_track;
    const cRoad& m_road;
    size_t       m_rows;
};

// Along the wall, to the right of somebody who looks from the road. The place is metres behind the wall's front, v in the picture, and
// height.
std::vector<T_MODEL_VERTEX> cWalls::Line(const T_ROAD_SECTION& section, float side, const fvector& place) const
{
    const float                 pictures = std::round(m_road.Length() / WALL_PICTURE);
    std::vector<T_MODEL_VERTEX> vertices;
    for (size_t row = section.from; row <= section.to; ++row)
    {
        const T_ROAD_POINT& point = m_road.Point(row);
        const float         u = side * static_cast<float>(row) / static_cast<float>(m_rows) * pictures;
        vertices.push_back({point.position + point.left * (side * (point.wall + place.x)) + fvector{0, 0, place.z}, u, place.y});
    }
    if (side < 0)
        std::reverse(vertices.begin(), vertices.end());
    return vertices;
}

// Of tyres or not, part by part.
void cWalls::AddFront(T_MODEL_MESH* mesh, const T_ROAD_SECTION& section, float side, float top) const
{
    for (T_ROAD_SECTION part = section; part.from < section.to; part.from = part.to)
    {
        part.to = part.from + 1;
        while (part.to < section.to && HasTyres(part.to, side) == HasTyres(part.from, side))
            ++part.to;
        mesh->Add(MakeSurface({Line(part, side, {0, 1, FOOT}), Line(part, side, {0, 0, top})}),
                  m_track.Material(HasTyres(part.from, side) ? "Tyres" : "Wall"));
    }
}

void cWalls::AddWall(T_MODEL_MESH* mesh, const T_ROAD_SECTION& section, float side) const
{
    constexpr float cap = 0.06f;
    const uint16_t  wall = m_track.Material("Wall");
    AddFront(mesh, section, side, WALL_TOP);
    mesh->Add(MakeSurface({Line(section, side, {0, cap, WALL_TOP}), Line(section, side, {WIDTH, 0, WALL_TOP})}),
              m_track.track.look.isWinter ? m_track.Material("Grass") : wall);
    mesh->Add(MakeSurface({Line(section, side, {WIDTH, 0, WALL_TOP}), Line(section, side, {WIDTH, 1, FOOT})}), wall);
    mesh->Add(MakeSurface({Line(section, side, {WIDTH, 1, WALL_TOP}), Line(section, side, {WIDTH, 0, FENCE_TOP})}),
              m_track.Material("Fence"));
}

void cWalls::AddSection(const T_ROAD_SECTION& section)
{
    T_MODEL_OBJECT& walls = m_track.scene.AddObject("Wall" + section.number);
    T_MODEL_OBJECT& guard = m_track.scene.AddObject("Guard" + section.number);

    // Only a front can be hit: what is behind a surface is pushed out of it, also out of the back of a wall.
    guard.properties = "[DISPLAY]\nHIDE=1\n[COLLISION]\nTYPE=MESH\n";
    for (const float side : {1.0f, -1.0f})
    {
        AddWall(&walls.mesh, section, side);
        AddFront(&guard.mesh, section, side, GUARD_TOP);
    }
}
}

void cTrackScene::AddWalls()
{
    cWalls walls(this);
    for (const T_ROAD_SECTION& section : Sections())
        walls.AddSection(section);
}
