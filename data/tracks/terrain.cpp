// The mesh of the land: fine squares near the road, larger ones towards the horizon, none below the road.
#include <algorithm>
#include <cmath>

#include "land.h"
#include "pictures.h"
#include "track_scene.h"

namespace
{
constexpr float SQUARE = 20;                    // near the road, metres
constexpr float NEAR = 120;                     // so far around the road the squares are small
constexpr float GROWTH = 1.35f, HORIZON = 1500; // then each is so much larger, up to here
constexpr float HOLE = 0.55f;                   // of the verge's width: squares that lie closer to the road are left out

constexpr float BANK_WIDTH = 9, BANK_DROP = 2.4f;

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
}


// Covers the gap between the wall and the land, which lies lower.
static void AddBank(cTrackScene* track, float side)
{
    constexpr size_t every = 2;
    const size_t     count = track->road.Points().size();
    const float      verge = track->track.verge;
    std::vector<std::vector<T_MODEL_VERTEX>> rows;
    for (size_t row = 0; row <= count; row = row == count ? count + 1 : std::min(row + every, count))
    {
        const T_ROAD_POINT& point = track->road.Point(row);
        auto&               vertices = rows.emplace_back();
        for (const auto& [aside, up] : {std::pair{verge + 0.2f, 0.1f}, {verge + BANK_WIDTH / 3, 0.0f}, {verge + BANK_WIDTH, -BANK_DROP}})
        {
            const fvector place = point.position + point.left * (side * aside) + fvector{0, 0, up};
            vertices.push_back({place, place.x / HILL_PICTURE, -place.y / HILL_PICTURE});
        }
        if (side > 0)
            std::reverse(vertices.begin(), vertices.end());
    }
    T_MODEL_OBJECT& bank = track->scene.AddObject(side > 0 ? "BankLeft" : "BankRight");
    bank.mesh.Add(MakeSurface(rows), track->Material("Hill"));
    bank.castsShadow = false;
}

void cTrackScene::AddTerrain()
{
    const auto  byX = [](const T_ROAD_POINT& a, const T_ROAD_POINT& b) { return a.position.x < b.position.x; };
    const auto  byY = [](const T_ROAD_POINT& a, const T_ROAD_POINT& b) { return a.position.y < b.position.y; };
    const auto [west, east] = std::minmax_element(road.Points().begin(), road.Points().end(), byX);
    const auto [south, north] = std::minmax_element(road.Points().begin(), road.Points().end(), byY);
    const std::vector<float> xs = MakeLines(west->position.x, east->position.x), ys = MakeLines(south->position.y, north->position.y);

    const cLand  land(road, track.verge);
    T_MODEL_MESH whole;
    for (const float y : ys)
        for (const float x : xs)
            whole.vertices.push_back({{x, y, land.HeightAt(x, y)}, x / HILL_PICTURE, -y / HILL_PICTURE});

    const auto width = static_cast<uint32_t>(xs.size());
    for (uint32_t row = 1; row < ys.size(); ++row)
    {
        for (uint32_t column = 1; column < width; ++column)
        {
            const float away = road.Nearest((xs[column - 1] + xs[column]) / 2, (ys[row - 1] + ys[row]) / 2).away;
            const uint32_t corner = row * width + column;
            if (away > track.verge * HOLE)
                whole.AddQuad(corner - width - 1, corner - width, corner, corner - 1);
        }
    }
    T_MODEL_OBJECT& terrain = scene.AddObject("Terrain");
    terrain.mesh.Add(whole, Material("Hill"));
    terrain.castsShadow = false;
    AddBank(this, 1);
    AddBank(this, -1);
}
