// The tracks of the computer drivers: the road's with its sections, and the lane's, which leaves it and joins it again.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "panels.h"
#include "track_scene.h"

namespace
{
constexpr float LINE_START = 155;       // before the finish line: behind the last slot of the grid

std::string SpeedSettings(float madness, int brakingPower)
{
    return "MIN_SPEED=40\nMAX_SPEED=160\nMADNESS=" + std::to_string(madness) + "\nBRAKING_POWER=" + std::to_string(brakingPower) + "\n";
}

// Of the surface, for computer drivers.
struct T_GRIP
{
    int   braking;              // BRAKING_POWER
    float sideways;             // m/s^2
};
constexpr T_GRIP ON_ASPHALT = {20, 7.2f}, ON_SNOW = {9, 2.9f}, ON_ICE = {4, 1.8f};

T_GRIP GripIn(const T_STRETCH& section, const T_TRACK_PLAN& track)
{
    const auto cover = std::ranges::find_if(track.covers, [&](const T_COVER& each) { return each.Holds(section.Middle()); });
    return cover == track.covers.end() ? ON_ASPHALT : cover->isIce ? ON_ICE : ON_SNOW;
}

fvector PlaceOn(const cRoad& road, const T_RACING_LINE& line, size_t index)
{
    return road.Beside(LineDistance(road, line, index), line[index % line.size()]);
}

size_t IndexAt(const cRoad& road, const T_RACING_LINE& line, float distance)
{
    return static_cast<size_t>(distance / road.Length() * static_cast<float>(line.size()));
}

// Radians from one point of the line to the next, where the stretch is tightest.
float SharpestBend(const cRoad& road, const T_RACING_LINE& line, const T_STRETCH& stretch)
{
    float sharpest = 0;
    for (size_t i = IndexAt(road, line, stretch.from); i < IndexAt(road, line, stretch.to); ++i)
    {
        const fvector in = PlaceOn(road, line, i + 1) - PlaceOn(road, line, i),
                      out = PlaceOn(road, line, i + 2) - PlaceOn(road, line, i + 1);
        sharpest = std::max(sharpest, std::abs(std::atan2(in.x * out.y - in.y * out.x, in.x * out.x + in.y * out.y)));
    }
    return sharpest;
}

// The drivers' law, speed = 400 (1 - (bend / pi) ^ madness), solved for the madness.
float MadnessFor(float speed, float bend)
{
    return std::log(1 - speed / 400) / std::log(bend / std::numbers::pi_v<float>);
}

T_MODEL_OBJECT& AddPath(cTrackScene* track, const std::string& name, const std::string& parent, const std::vector<fvector>& points)
{
    T_MODEL_OBJECT& path = track->scene.AddObject(name, parent);
    path.properties = GONE;
    for (const fvector& point : points)
        path.mesh.vertices.push_back({point});
    return path;
}

// The width holds for the whole path.
void AddWidth(cTrackScene* track, const std::string& path, const T_ROAD_POINT& start, float half)
{
    AddPath(track, path + "Shape01", path, {{half, 0, 0}, {-half, 0, 0}}).placement = TruckPlacement(start, start.position);
}

void AddMainLine(cTrackScene* track)
{
    const cRoad&         road = track->road;
    const T_RACING_LINE& line = track->racingLine;
    const size_t         first = line.size() - IndexAt(road, line, LINE_START);
    std::vector<fvector> middle, ideal;
    for (size_t i = first; i < first + line.size(); ++i)
    {
        middle.push_back(road.Beside(LineDistance(road, line, i), 0));
        ideal.push_back(PlaceOn(road, line, i));
    }
    AddPath(track, "Line", "", middle).properties += "[TRACK]\nNAME=Main\n" + SpeedSettings(track->track.madness, ON_ASPHALT.braking);
    AddPath(track, "IdealLine", "Line", ideal);
    AddWidth(track, "Line", road.At(-LINE_START), track->track.road);
}

void AddSection(cTrackScene* track, const std::string& name, const T_STRETCH& stretch, const std::string& settings)
{
    track->AddBoxAround(name, stretch, 2, "Line").properties = GONE + ("[SECTION]\n" + settings);
}

void AddSections(cTrackScene* track)
{
    for (const T_DRIVEN_SECTION& section : track->track.sections)
    {
        const float madness = MadnessFor(section.speed, SharpestBend(track->road, track->racingLine, section));
        AddSection(track, section.name, section, "TYPE=TURN\n" + SpeedSettings(madness, GripIn(section, track->track).braking));
    }

    // Nobody is put back where those behind him can't see him in time.
    if (track->track.tunnel)
        AddSection(track, "InTunnel", *track->track.tunnel, "TYPE=DUMMY\nNO_RESPAWN=1\n");
}

// The lane's ends lie on the racing line, abreast of points of the main track: that is how the game joins them.
void AddLaneLine(cTrackScene* track, const T_LANE& lane)
{
    constexpr float      kmh = 3.6f;
    const T_GRIP         grip = track->track.look.isWinter ? ON_SNOW : ON_ASPHALT;
    const cRoad&         road = track->road;
    const T_RACING_LINE& line = track->laneLine;
    std::vector<fvector> points;
    for (size_t i = IndexAt(road, line, lane.from); i <= IndexAt(road, line, lane.to) + 1; ++i)
        points.push_back(PlaceOn(road, line, i));

    const float bend = SharpestBend(road, line, lane), radius = FDist(&points[points.size() / 2], &points[points.size() / 2 + 1]) / bend;
    AddPath(track, "Lane", "", points).properties += "[TRACK]\nNAME=Lane\n" + lane.conditions +
                                                     SpeedSettings(MadnessFor(std::sqrt(grip.sideways * radius) * kmh, bend), grip.braking);
    AddWidth(track, "Lane", road.At(lane.from), LANE_HALF_WIDTH);
}
}

void cTrackScene::AddDrivingLines()
{
    AddMainLine(this);
    AddSections(this);
    if (track.lane)
        AddLaneLine(this, *track.lane);
}
