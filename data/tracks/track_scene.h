// The scene of a track while it is built, and the steps that fill it.
#pragma once

#include <string>

#include "land.h"
#include "racing_line.h"
#include "scene_writer.h"
#include "track_plan.h"

// The grid: trucks in two columns behind the finish line.
constexpr int GRID_SLOTS = 16;
constexpr float GridDistance(int slot) { return -12 - 8 * static_cast<float>(slot); }
constexpr float GridAside(int slot) { return slot % 2 ? -2.6f : 2.6f; }

constexpr float WALL_TOP = 0.8f;                // above the road

// Properties of what nobody sees, and of what is gone once the game has read it.
constexpr char HIDDEN[] = "[DISPLAY]\nHIDE=1\n";
constexpr char GONE[] = "[DISPLAY]\nHIDE=1\nKILL=1\n";

constexpr char REVERB_ZONE[] = "TunnelEcho";
constexpr char FIXED_CAMERA[] = "CamTunnel";    // begins the names of those that have no room to step back from a truck

// Rows of the road's mesh that make one object.
struct T_ROAD_SECTION
{
    size_t      from, to;
    std::string number;         // two digits, from 01
};

class cTrackScene
{
public:
    explicit cTrackScene(const T_TRACK_PLAN& track);

    const T_TRACK_PLAN  track;
    const cRoad         road;
    const cLand         land;
    const T_RACING_LINE racingLine;
    const T_RACING_LINE laneLine;               // empty without a lane
    T_MODEL_SCENE       scene;

    bool IsInTunnel(float distance, float beyond = 0) const { return track.tunnel && track.tunnel->Holds(distance, beyond); }

    uint16_t Material(const std::string& name) const;           // "Road" is RidgeRoad on the track Ridge

    std::vector<T_ROAD_SECTION> Sections() const;

    // A hidden box round a stretch of the road, so much wider and higher than its middle line.
    T_MODEL_OBJECT& AddBoxAround(const std::string& name, const T_STRETCH& stretch, float margin, const std::string& parent = "");

    // Buildings keep trees away: what is added later asks for a free place.
    void TakePlace(const fvector& middle, float radius) { m_taken.push_back({middle, radius}); }
    bool IsFree(float x, float y) const;

    // --- The steps
    void AddGround();           // road, kerbs and verges
    void AddSnow();
    void AddWalls();
    void AddTerrain();
    void AddLake();
    void AddTunnel();           // with its hill
    void AddBuildings();
    void AddSigns();
    void AddPlants();
    void AddRaceObjects();      // grid, finish line, gates and zones
    void AddDrivingLines();     // of the computer drivers
    void AddSky();              // with the lights
    void AddCameras();

private:
    struct T_TAKEN_PLACE
    {
        fvector middle;
        float   radius;
    };
    std::vector<T_TAKEN_PLACE> m_taken;
};
