// What the race needs and nobody sees: the grid, finish line and gates, zones, and the ground below everything that ends a fall.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <stdexcept>

#include "panels.h"
#include "track_scene.h"

namespace
{
std::string Numbered(const char* name, int number)
{
    char text[32];
    snprintf(text, sizeof(text), "%s%02d", name, number);
    return text;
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

// A box across the road, from wall to wall.
void AddGate(cTrackScene* track, const std::string& name, float distance, const std::string& event, float bottom = -1)
{
    constexpr fvector half = {20, 2, 6};
    T_MODEL_OBJECT&   gate = track->scene.AddObject(name);
    gate.properties = HIDDEN + ("[COLLISION]\nTYPE=BOX\nEVENT=" + event + "\n");
    gate.placement = TruckPlacement(track->road.At(distance), track->road.Beside(distance, 0, half.z + bottom));
    gate.mesh.Add(MakeBox(half), track->Material("Out"));
}

// The event gives the time to the next gate: a minute, or what a slow lap takes.
void AddTimedGate(cTrackScene* track, const std::string& name, float distance, float next, const char* event)
{
    constexpr float leastTime = 60, slow = 13;          // s, m/s
    const long      time = std::lround(std::max(leastTime, (next - distance) / slow));
    AddGate(track, name, distance, event + ("\nTIME=" + std::to_string(time)));
}

// Of each four gates the race knows 1 and 2 as a pair, and 3 and 4: a truck that has entered the first of a pair must meet the second
// next. Here a truck meets 2 and 4, which mean nothing yet, and enters 1. If it turns round, it meets 4 before 2 and is put back 100 m.
// From there it meets 2, which ends the pair, and can go on.
void AddOneWay(cTrackScene* track, int number, float distance)
{
    constexpr float spacing = 12;
    float           place = distance - 2 * spacing;
    for (const int gate : {2, 4, 1})
    {
        const int value = 4 * number + gate;
        AddGate(track, Numbered("OneWay", value), place, "MULTICHECK\nVALUE=" + std::to_string(value));
        place += spacing;
    }
}

// Behind the lip only a truck that flies is still as high as it was there.
void AddPraise(cTrackScene* track, int number, float lip)
{
    constexpr float behind = 12, middle = 1.5f;         // metres; the second one is a truck's, above the road
    const float     fallen = track->road.At(lip).position.z - track->road.At(lip + behind).position.z;
    AddGate(track, Numbered("Jump", number), lip + behind, "GREAT_JUMP", fallen + middle);
}

// In the tunnel it echoes, and the sun, the scene's second light, doesn't reach the trucks.
void AddTunnelZones(cTrackScene* track, const T_STRETCH& tunnel)
{
    const float margin = track->road.At(tunnel.Middle()).wall + 1;
    track->AddBoxAround(REVERB_ZONE, tunnel, margin).properties += "[COLLISION]\nTYPE=BOX\nEVENT=REVERB\n";
    track->AddBoxAround("TunnelShade", tunnel, margin).properties += "[COLLISION]\nTYPE=BOX\nEVENT=SHADOW\nVALUE=2\n";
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
    if (track.gates.back() >= road.Length())
        throw std::runtime_error("a gate lies beyond the lap, which is " + std::to_string(std::lround(road.Length())) + " m long");
    AddTimedGate(this, "Lap", 0, track.gates.front(), "LAP");
    for (size_t i = 0; i < track.gates.size(); ++i)
    {
        const float next = i + 1 < track.gates.size() ? track.gates[i + 1] : road.Length();
        AddTimedGate(this, Numbered("Check", static_cast<int>(i) + 1), track.gates[i], next, "CHECKPOINT");
    }
    for (size_t i = 0; i < track.oneWays.size(); ++i)
        AddOneWay(this, static_cast<int>(i), track.oneWays[i]);
    for (size_t i = 0; i < track.jumps.size(); ++i)
        AddPraise(this, static_cast<int>(i) + 1, track.jumps[i].distance);
    if (track.tunnel)
        AddTunnelZones(this, *track.tunnel);
    AddCatch(this);
}
