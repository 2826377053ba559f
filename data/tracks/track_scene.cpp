#include "track_scene.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "materials.h"
#include "racing_line.h"

constexpr float ROW_SPACING = 4;        // of the road's mesh, metres
constexpr float LINE_SPACING = 6;       // of the driving lines' points: closer ones would be left out
constexpr float LINE_MARGIN = 2.4f;     // from the edge: no nearer than computer drivers go

static std::vector<float> FindLine(const cRoad& road, float halfWidth)
{
    return FindRacingLine(road, static_cast<size_t>(road.Length() / LINE_SPACING), halfWidth - LINE_MARGIN);
}

cTrackScene::cTrackScene(const T_TRACK_PLAN& source) : track(source), road(source, ROW_SPACING), racingLine(FindLine(road, source.road))
{
    AddTrackMaterials(&scene, track);
}

uint16_t cTrackScene::Material(const std::string& name) const
{
    const auto found = std::find_if(scene.materials.begin(), scene.materials.end(), [&](const auto& material) { return material.name == track.name + name; });
    if (found == scene.materials.end())
        throw std::runtime_error("no material " + name);
    return static_cast<uint16_t>(found - scene.materials.begin());
}

std::vector<T_ROAD_SECTION> cTrackScene::Sections() const
{
    constexpr float             length = 128;           // metres
    const size_t                rows = road.Points().size(), count = static_cast<size_t>(std::lround(road.Length() / length));
    std::vector<T_ROAD_SECTION> sections;
    for (size_t i = 0; i < count; ++i)
        sections.push_back({i * rows / count, (i + 1) * rows / count, (i < 9 ? "0" : "") + std::to_string(i + 1)});
    return sections;
}

bool cTrackScene::IsFree(float x, float y) const
{
    return std::none_of(m_taken.begin(), m_taken.end(), [=](const T_TAKEN_PLACE& place)
                        { return std::hypot(place.middle.x - x, place.middle.y - y) < place.radius; });
}
