// What the race needs and nobody sees: the grid, finish line and gates, the lines of the computer drivers, and the ground
// below everything that ends a fall.
#include <algorithm>
#include <cmath>
#include <cstdio>

#include "track_scene.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr float LINE_START = 155;               // behind the last slot

constexpr char HIDDEN[] = "[DISPLAY]\nHIDE=1\n";
constexpr char GONE[] = "[DISPLAY]\nHIDE=1\nKILL=1\n";

std::string Numbered(const char* name, int number)
{
    char text[32];
    snprintf(text, sizeof(text), "%s%02d", name, number);
    return text;
}

// A truck looks along its own -y, with +x to its left.
FMATRIX TruckPlacement(const T_ROAD_POINT& point, const fvector& position)
{
    FMATRIX placement = *GetIdentityMatrix();
    AxisOf(placement, 0) = point.left;
    AxisOf(placement, 1) = point.ahead * -1;
    PositionOf(placement) = position;
    return placement;
}

void AddGrid(cTrackScene* track)
{
    for (int slot = 0; slot < GRID_SLOTS; ++slot)
    {
        T_MODEL_OBJECT&    marker = track->scene.AddObject(Numbered("Start", slot + 1));
        marker.properties = HIDDEN;
        marker.placement = TruckPlacement(track->road.At(GridDistance(slot)), track->road.Beside(GridDistance(slot), GridAside(slot)));
        marker.mesh.vertices = {{{0, 0, 0}}, {{0.1f, 0, 0}}, {{0, 0.1f, 0}}};
        marker.mesh.AddTriangle(0, 1, 2);
    }
}

void AddGate(cTrackScene* track, const std::string& name, float distance, const std::string& event)
{
    constexpr fvector half = {20, 2, 6};
    T_MODEL_OBJECT&   gate = track->scene.AddObject(name);
    gate.properties = HIDDEN + ("[COLLISION]\nTYPE=BOX\nEVENT=" + event + "\nTIME=60\n");
    gate.placement = TruckPlacement(track->road.At(distance), track->road.Beside(distance, 0, half.z - 1));
    gate.mesh.Add(MakeBox(half), track->Material("Out"));
}

// --- The lines of the computer drivers

void SetPath(T_MODEL_OBJECT* path, const std::vector<fvector>& points)
{
    for (const fvector& point : points)
        path->mesh.vertices.push_back({point});
}

// It begins behind the last slot of the grid.
void AddDrivingLine(cTrackScene* track)
{
    const cRoad&         road = track->road;
    const size_t         count = track->racingLine.size(), first = count - static_cast<size_t>(LINE_START / road.Length() * static_cast<float>(count));
    std::vector<fvector> middle, ideal;
    for (size_t i = first; i < first + count; ++i)
    {
        const float distance = road.Length() * static_cast<float>(i) / static_cast<float>(count);
        middle.push_back(road.Beside(distance, 0));
        ideal.push_back(road.Beside(distance, track->racingLine[i % count]));
    }

    T_MODEL_OBJECT& line = track->scene.AddObject("Line");
    line.properties = GONE + std::string("[TRACK]\nNAME=Main\nMIN_SPEED=40\nMAX_SPEED=160\nMADNESS=0.059\nBRAKING_POWER=20\n");
    SetPath(&line, middle);

    T_MODEL_OBJECT& idealLine = track->scene.AddObject("IdealLine", "Line");
    idealLine.properties = GONE;
    SetPath(&idealLine, ideal);

    // The road's width: the same all the way round.
    const T_ROAD_POINT start = road.At(-LINE_START);
    T_MODEL_OBJECT&    shape = track->scene.AddObject("LineShape01", "Line");
    shape.properties = GONE;
    shape.placement = TruckPlacement(start, start.position);
    SetPath(&shape, {{track->track.road, 0, 0}, {-track->track.road, 0, 0}});
}

// --- Below everything

void AddCatch(cTrackScene* track)
{
    constexpr float             depth = 6, beyond = 250, square = 100;
    const std::vector<T_ROAD_POINT>& points = track->road.Points();
    T_GROUND                    ground = {1e9f, 1e9f, -1e9f, -1e9f, square, square, {}};
    float                       lowest = 1e9f;
    for (const T_ROAD_POINT& point : points)
    {
        ground.x0 = std::min(ground.x0, point.position.x - beyond);
        ground.y0 = std::min(ground.y0, point.position.y - beyond);
        ground.x1 = std::max(ground.x1, point.position.x + beyond);
        ground.y1 = std::max(ground.y1, point.position.y + beyond);
        lowest = std::min(lowest, point.position.z);
    }
    ground.height = [lowest](float, float) { return lowest - depth; };
    T_MODEL_OBJECT& net = track->scene.AddObject("Catch");
    net.properties = HIDDEN + std::string("[COLLISION]\nTYPE=MESH\n");
    net.mesh.Add(MakeGround(ground), track->Material("Out"));
}
}

void cTrackScene::AddRaceObjects()
{
    AddGrid(this);
    AddGate(this, "Lap", 0, "LAP");
    for (size_t i = 0; i < track.gates.size(); ++i)
        AddGate(this, Numbered("Check", static_cast<int>(i) + 1), track.gates[i], "CHECKPOINT");
    AddDrivingLine(this);
    AddCatch(this);
}
