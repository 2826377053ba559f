// Trees near the road, and the edges of forests on the hills around.
#include <algorithm>
#include <cmath>
#include <map>

#include "land.h"
#include "painting.h"
#include "track_scene.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr float TREE_GRID = 11;                 // one tree at most in each square of so many metres
constexpr float FROM_WALL = 7, TO_WALL = 95;    // trees stand so far behind the walls
constexpr float GROVES = 2600;                  // the pattern of groves and clearings repeats after so many metres
constexpr float ROOTS = 0.4f;                   // below the ground
constexpr float TILE = 260;                     // of the land whose trees are drawn together

constexpr float FOREST_PICTURE = 64, FOREST_HEIGHT = 17;        // metres
constexpr float FOREST_STEP = 16, FOREST_BAY = 13;              // its edge runs in and out by so much: seen along it, it has a face too
constexpr float FOREST_RISE = 0.3f;             // so much higher with each metre at most, from nothing at its ends
constexpr float FOREST_DEPTH = 150;             // no other part of the road comes so near behind: seen from there it would be a board
constexpr float FOREST_EDGES[] = {85, 130, 210, 330, 480};     // metres from the middle of the road

std::string TileName(const char* what, float x, float y)
{
    return what + std::to_string(static_cast<int>(std::floor(x / TILE) + 20) * 100 + static_cast<int>(std::floor(y / TILE) + 20));
}

struct T_FOREST_POINT
{
    fvector foot;
    float   height;             // of its trees above the ground; 0 in a gap
};

class cPlanter
{
public:
    explicit cPlanter(cTrackScene* track) : m_track(*track), m_road(track->road), m_land(track->land) {}

    void PlantTrees();
    void PlantForests();

private:
    bool IsOnEdge(float x, float y) const;
    void PlantTree(float x, float y, uint32_t number);
    T_FOREST_POINT ForestAt(float distance, float aside, uint32_t number) const;
    void PlantForestEdge(float away, float side, uint32_t number);
    void AddForest(const T_FOREST_POINT& from, const T_FOREST_POINT& to, float passed);

    T_MODEL_MESH& MeshAt(const char* what, float x, float y);

    cTrackScene&                         m_track;
    const cRoad&                         m_road;
    const cLand&                         m_land;
    std::map<std::string, T_MODEL_MESH*> m_tiles;
};

T_MODEL_MESH& cPlanter::MeshAt(const char* what, float x, float y)
{
    T_MODEL_MESH*& mesh = m_tiles[TileName(what, x, y)];
    if (!mesh)
    {
        T_MODEL_OBJECT& tile = m_track.scene.AddObject(TileName(what, x, y));
        tile.receivesShadow = false;
        mesh = &tile.mesh;
    }
    return *mesh;
}

// On a knoll or the edge of a slope the land's mesh lies below its heights, and a tree would stand in the air.
bool cPlanter::IsOnEdge(float x, float y) const
{
    constexpr float reach = 14, mostBulge = 0.8f;
    const auto      bulge = [&](float east, float north)
    { return m_land.TopAt(x, y) - (m_land.TopAt(x + east, y + north) + m_land.TopAt(x - east, y - north)) / 2; };
    return std::max(bulge(reach, 0), bulge(0, reach)) > mostBulge;
}

void cPlanter::PlantTree(float x, float y, uint32_t number)
{
    const float   pines = Clouds(x / GROVES, y / GROVES, {16, 16}, 2, 402) + 0.3f * (Random(number) - 0.5f);
    const bool    isOnSpur = m_land.TopAt(x, y) > m_land.HeightAt(x, y);    // against the sky a far trunk vanishes: a crown would float
    const bool    isPine = isOnSpur || pines > 1 - m_track.track.look.pines;
    const float   height = (isPine ? 11.0f : 9.0f) * (0.65f + 0.7f * Random(number + 1)), width = height * (isPine ? 0.5f : 0.62f);
    const fvector foot = {x, y, m_land.TopAt(x, y) - ROOTS};
    if (m_land.IsWet(foot) || IsOnEdge(x, y))
        return;
    MeshAt("Trees", x, y).Add(MakeStandingPicture(width, height, 2), m_track.Material(isPine ? "Pine" : "Tree"),
                              At(foot, 0, 0, 180 * Random(number + 2)));
}

void cPlanter::PlantTrees()
{
    const auto& points = m_road.Points();
    const auto [west, east] = std::minmax_element(points.begin(), points.end(),
                                                  [](auto& a, auto& b) { return a.position.x < b.position.x; });
    const auto [south, north] = std::minmax_element(points.begin(), points.end(),
                                                    [](auto& a, auto& b) { return a.position.y < b.position.y; });
    const float beyond = m_track.track.verge + TO_WALL;
    uint32_t    number = 5000;
    for (float y = south->position.y - beyond; y < north->position.y + beyond; y += TREE_GRID)
    {
        for (float x = west->position.x - beyond; x < east->position.x + beyond; x += TREE_GRID, number += 8)
        {
            const float placeX = x + TREE_GRID * Random(number), placeY = y + TREE_GRID * Random(number + 1);
            const auto  place = m_road.Nearest(placeX, placeY);
            const float behind = m_track.IsInTunnel(place.along, -TREE_GRID) ? std::max(place.away, 2 * FROM_WALL)
                                                                             : place.away - m_track.track.verge;
            const float grove = Clouds(placeX / GROVES, placeY / GROVES, {36, 36}, 2, 401);
            if (behind > FROM_WALL && behind < TO_WALL && Random(number + 2) < Ramp(0.45f, 0.75f, grove) && m_track.IsFree(placeX, placeY))
                PlantTree(placeX, placeY, number + 3);
        }
    }
}

// Lower trees stand deeper in the ground: a picture drawn out or pressed together would show.
void cPlanter::AddForest(const T_FOREST_POINT& from, const T_FOREST_POINT& to, float passed)
{
    const fvector top = {0, 0, FOREST_HEIGHT};
    const fvector left = from.foot + fvector{0, 0, from.height} - top, right = to.foot + fvector{0, 0, to.height} - top;
    const float   u0 = passed / FOREST_PICTURE, u1 = u0 + std::hypot(right.x - left.x, right.y - left.y) / FOREST_PICTURE;

    T_MODEL_MESH strip;
    strip.vertices = {{left, u0, 1}, {right, u1, 1}, {right + top, u1, 0}, {left + top, u0, 0}};
    strip.AddQuad(0, 1, 2, 3);
    MeshAt("Forest", from.foot.x, from.foot.y).Add(strip, m_track.Material("Forest"));
}

T_FOREST_POINT cPlanter::ForestAt(float distance, float aside, uint32_t number) const
{
    T_FOREST_POINT point = {m_road.Beside(distance, aside), 0};
    const fvector  behind = m_road.Beside(distance, aside + std::copysign(FOREST_DEPTH, aside));
    point.foot.z = m_land.HeightAt(point.foot.x, point.foot.y) - 1;
    if (m_road.Nearest(point.foot.x, point.foot.y).away > std::abs(aside) - 4 && !m_land.IsWet(point.foot) &&
        m_road.Nearest(behind.x, behind.y).away > std::abs(aside) + 0.8f * FOREST_DEPTH)
        point.height = FOREST_HEIGHT * Ramp(0.33f, 0.45f, Clouds(distance / m_road.Length(), 0.5f, {14, 1}, 1, number));
    return point;
}

// A forest's trees get lower towards the gaps.
void LowerEnds(std::vector<T_FOREST_POINT>* points)
{
    const size_t count = points->size();
    const auto   limit = [&](size_t i, size_t neighbour)
    {
        T_FOREST_POINT &point = (*points)[i % count], &beside = (*points)[neighbour % count];
        point.height = std::min(point.height, beside.height + FOREST_RISE * FDist(&point.foot, &beside.foot));
    };
    for (size_t i = 0; i < 2 * count; ++i)              // twice round, since the line is closed
        limit(i + 1, i);
    for (size_t i = 2 * count; i > 0; --i)
        limit(i - 1, i);
}

// A row of a few low trees isn't a forest.
void DropSmall(std::vector<T_FOREST_POINT>* points)
{
    const auto isGap = [](const T_FOREST_POINT& point) { return point.height <= 0; };
    std::rotate(points->begin(), std::find_if(points->begin(), points->end(), isGap), points->end());       // the line is closed
    for (auto from = points->begin(); from != points->end();)
    {
        const auto to = std::find_if(from, points->end(), isGap);
        if (std::all_of(from, to, [](const T_FOREST_POINT& point) { return point.height < FOREST_HEIGHT * 0.8f; }))
            std::for_each(from, to, [](T_FOREST_POINT& point) { point.height = 0; });
        from = std::find_if_not(to, points->end(), isGap);
    }
}

// A line beside the road, where that is really the nearest part of the road.
void cPlanter::PlantForestEdge(float away, float side, uint32_t number)
{
    const auto                  count = static_cast<size_t>(m_road.Length() / FOREST_STEP / 2) * 2;
    std::vector<T_FOREST_POINT> points;
    for (size_t i = 0; i < count; ++i)
    {
        const float share = static_cast<float>(i) / static_cast<float>(count);
        const float wander = 24 * (Clouds(share, 0.5f, {28, 1}, 2, number) - 0.5f) + (i % 2 ? FOREST_BAY : 0);
        points.push_back(ForestAt(share * m_road.Length(), side * (away + wander), number + 1));
    }
    LowerEnds(&points);
    DropSmall(&points);

    float passed = 0;
    for (size_t i = 0; i < count; ++i)
    {
        const T_FOREST_POINT& from = points[i];
        const T_FOREST_POINT& to = points[(i + 1) % count];
        if (from.height + to.height > 0)
            AddForest(from, to, passed);
        passed += std::hypot(to.foot.x - from.foot.x, to.foot.y - from.foot.y);
    }
}

void cPlanter::PlantForests()
{
    uint32_t number = 420;
    for (const float away : FOREST_EDGES)
        for (const float side : {-1.0f, 1.0f})
            PlantForestEdge(away, side, number += 4);
}
}

void cTrackScene::AddPlants()
{
    cPlanter planter(this);
    planter.PlantTrees();
    planter.PlantForests();
}
