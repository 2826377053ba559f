// The meshes of the land: strips behind the walls that follow the road, and squares beyond, larger towards the horizon.
#include <algorithm>
#include <cmath>

#include "land.h"
#include "pictures.h"
#include "track_scene.h"

namespace
{
constexpr float SQUARE = 20;                    // near the road, metres
constexpr float NEAR = 120;                     // so far around the road the squares are small
constexpr float GROWTH = 1.2f, HORIZON = 1500;  // then each is so much larger, up to here

constexpr float BANK_WIDTH = 20;                // behind the wall
constexpr float SEAM = 0.4f;                    // the bank begins so far below the verge's edge, which has more rows
constexpr float OVERLAP = 2.5f;                 // where bank and squares meet, one dives so far below the other

constexpr float WOODS_FROM = 240, ROCKS_FROM = 150;             // metres from the road, and above it
constexpr float COVER_PATTERN = 5000;           // woods and rocks repeat after so many metres

std::vector<float> MakeLines(float from, float to)
{
    std::vector<float> lines;
    for (float at = from - NEAR; at < to + NEAR + SQUARE; at += SQUARE)
        lines.push_back(at);
    float step = SQUARE;
    for (float away = 0; away < HORIZON; away += step)
    {
        step *= GROWTH;
        lines.insert(lines.begin(), lines.front() - step);
        lines.push_back(lines.back() + step);
    }
    return lines;
}

class cTerrain
{
public:
    explicit cTerrain(cTrackScene* track) : m_track(*track), m_road(track->road), m_verge(track->track.verge), m_land(track->land) {}

    void AddBank(float side);
    void AddSquares();

private:
    float           BankWidth(const T_ROAD_POINT& point, float side) const;
    const char*     GroundAt(const fvector& place, float away) const;
    T_MODEL_MESH&   NewObject(const char* name);

    cTrackScene& m_track;
    const cRoad& m_road;
    float        m_verge;
    const cLand& m_land;
};

T_MODEL_MESH& cTerrain::NewObject(const char* name)
{
    T_MODEL_OBJECT& object = m_track.scene.AddObject(name);
    object.castsShadow = false;
    return object.mesh;
}

// Inside a bend the strip would fold over itself beyond the bend's middle.
float cTerrain::BankWidth(const T_ROAD_POINT& point, float side) const
{
    const float inwards = point.bend * side;
    return inwards > 0 ? std::min(BANK_WIDTH, 0.7f * (1 / inwards - m_verge)) : BANK_WIDTH;
}

void cTerrain::AddBank(float side)
{
    constexpr size_t                         every = 2;
    const size_t                             count = m_road.Points().size();
    std::vector<std::vector<T_MODEL_VERTEX>> rows;
    for (size_t row = 0; row < count + every; row += every)
    {
        const T_ROAD_POINT& point = m_road.Point(std::min(row, count));
        const float         width = BankWidth(point, side);
        auto&               vertices = rows.emplace_back();
        for (const float behind : {0.0f, width * 0.25f, width * 0.6f, width})
        {
            fvector place = point.position + point.left * (side * (m_verge + behind - SEAM));
            place.z = behind == 0 ? place.z - VERGE_DROP - SEAM / 8 : m_land.HeightAt(place.x, place.y) - (behind == width ? OVERLAP : 0);
            vertices.push_back({place, place.x / HILL_PICTURE, -place.y / HILL_PICTURE});
        }
        if (side > 0)
            std::reverse(vertices.begin(), vertices.end());
    }
    NewObject(side > 0 ? "BankLeft" : "BankRight").Add(MakeSurface(rows), m_track.Material("Hill"));
}

// Rocks on the heights, and woods in large patches below.
const char* cTerrain::GroundAt(const fvector& place, float away) const
{
    const float u = place.x / COVER_PATTERN, v = place.y / COVER_PATTERN;
    if (place.z + 90 * (Clouds(u, v, {24, 24}, 2, 112) - 0.5f) > ROCKS_FROM)
        return "Rocks";
    return away > WOODS_FROM && Clouds(u, v, {16, 16}, 2, 111) > 0.45f ? "Woods" : "Hill";
}

void cTerrain::AddSquares()
{
    const auto& points = m_road.Points();
    const auto [west, east] = std::minmax_element(points.begin(), points.end(),
                                                  [](auto& a, auto& b) { return a.position.x < b.position.x; });
    const auto [south, north] = std::minmax_element(points.begin(), points.end(),
                                                    [](auto& a, auto& b) { return a.position.y < b.position.y; });
    const std::vector<float> xs = MakeLines(west->position.x, east->position.x), ys = MakeLines(south->position.y, north->position.y);

    T_MODEL_MESH mesh;
    for (const float y : ys)
    {
        for (const float x : xs)
        {
            const float below = OVERLAP * Ramp(BANK_WIDTH * 0.9f, BANK_WIDTH * 0.45f, m_road.Nearest(x, y).away - m_verge);
            mesh.vertices.push_back({{x, y, m_land.HeightAt(x, y) - below}, x / HILL_PICTURE, -y / HILL_PICTURE});
        }
    }
    const auto width = static_cast<uint32_t>(xs.size());
    size_t     painted = 0;
    for (uint32_t row = 1; row < ys.size(); ++row)
    {
        for (uint32_t column = 1; column < width; ++column)
        {
            const uint32_t corner = row * width + column;
            const fvector  middle = (mesh.vertices[corner].position + mesh.vertices[corner - width - 1].position) * 0.5f;
            const float    away = m_road.Nearest(middle.x, middle.y).away;
            if (away > m_verge * 0.55f)         // else it lies below the road
                mesh.AddQuad(corner - width - 1, corner - width, corner, corner - 1);
            for (; painted < mesh.faces.size(); ++painted)
                mesh.faces[painted].material = m_track.Material(GroundAt(middle, away));
        }
    }
    NewObject("Terrain").Add(mesh);
}
}

void cTrackScene::AddTerrain()
{
    cTerrain terrain(this);
    terrain.AddBank(1);
    terrain.AddBank(-1);
    terrain.AddSquares();
}
