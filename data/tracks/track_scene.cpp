/*
 * Builds a track's scene from its plan. The constructor derives the road, the land and the driving
 * lines and fills in the materials; the other methods rely on these to find materials, cut the
 * road into sections and put hidden boxes around stretches.
 */
#include "track_scene.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "materials.h"
#include "panels.h"
#include "vuzivov/matrix.h"

constexpr float ROW_SPACING = 4;        // of the road's mesh, metres

// Members are initialised in the order the class declares them, not in this one, so each has to be
// declared after those it is made from: laneLine after racingLine, both after road, and road after
// track.
cTrackScene::cTrackScene(const T_TRACK_PLAN& source)
    : track(source), road(track, ROW_SPACING), land(road, track), racingLine(FindRacingLine(road, track)),
      laneLine(FindLaneLine(road, track, racingLine))
{
    AddTrackMaterials(&scene, track);
}

uint16_t cTrackScene::Material(const std::string& name) const
{
    const auto found = std::find_if(scene.materials.begin(), scene.materials.end(),
                                    [&](const auto& material) { return material.name == track.name + name; });
    if (found == scene.materials.end())
        throw std::runtime_error("no material " + name);
    return static_cast<uint16_t>(found - scene.materials.begin());
}

std::vector<T_ROAD_SECTION> cTrackScene::Sections() const
{
    constexpr float             length = 128;           // metres
    // Rounded to whole sections, so 1000 m give 8. With 250 rows these start at 0, 31, 62 and so
    // on, and the last ends at 250; each ends where the next begins.
    const size_t                rows = road.Points().size(), count = static_cast<size_t>(std::lround(road.Length() / length));
    std::vector<T_ROAD_SECTION> sections;
    for (size_t i = 0; i < count; ++i)
        sections.push_back({i * rows / count, (i + 1) * rows / count, (i < 9 ? "0" : "") + std::to_string(i + 1)});
    return sections;
}

// The box lies along the chord, and ends where the stretch does unless that bends beyond.
T_MODEL_OBJECT& cTrackScene::AddBoxAround(const std::string& name, const T_STRETCH& stretch, float margin, const std::string& parent)
{
    const fvector start = road.At(stretch.from).position, chord = road.At(stretch.to).position - start;
    const fvector ahead = fvector{chord.x, chord.y, 0} * (1 / std::hypot(chord.x, chord.y)), left = {-ahead.y, ahead.x, 0};
    fvector       low = {}, high = {};
    for (float distance = stretch.from; distance <= stretch.to; ++distance)
    {
        // Seen from the start: x left of the chord, y along it, z up. A bend that swings 8 m to
        // the left gives 0 to 8 in x, so the box's middle moves 4 m left.
        const fvector way = road.At(distance).position - start, place = {FDotProduct(way, left), FDotProduct(way, ahead), way.z};
        low = {std::min(low.x, place.x), std::min(low.y, place.y), std::min(low.z, place.z)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y), std::max(high.z, place.z)};
    }

    const fvector   middle = (low + high) * 0.5f;
    T_MODEL_OBJECT& box = scene.AddObject(name, parent);
    box.properties = HIDDEN;
    box.placement = TruckPlacement({.ahead = ahead, .left = left}, start + left * middle.x + ahead * middle.y + fvector{0, 0, middle.z});
    box.mesh.Add(MakeBox((high - low) * 0.5f + fvector{margin, 0, margin}), Material("Out"));
    return box;
}

bool cTrackScene::IsFree(float x, float y) const
{
    // A point exactly on a place's rim is still free.
    return std::none_of(m_taken.begin(), m_taken.end(), [=](const T_TAKEN_PLACE& place)
                        { return std::hypot(place.middle.x - x, place.middle.y - y) < place.radius; });
}
