// The scene of a track while it is built, and the steps that fill it.
#pragma once

#include <string>

#include "land.h"
#include "road.h"
#include "scene_writer.h"
#include "track_file.h"

// The grid: trucks in two columns behind the finish line.
constexpr int GRID_SLOTS = 16;
constexpr float GridDistance(int slot) { return -12 - 8 * static_cast<float>(slot); }
constexpr float GridAside(int slot) { return slot % 2 ? -2.6f : 2.6f; }

constexpr float WALL_TOP = 0.8f;                // above the road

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

    const T_TRACK_PLAN       track;
    const cRoad              road;
    const std::vector<float> racingLine;        // how far it lies to the left of the middle, at even distances
    T_MODEL_SCENE            scene;

    uint16_t Material(const std::string& name) const;           // "Road" is RidgeRoad on the track Ridge

    std::vector<T_ROAD_SECTION> Sections() const;

    // Buildings keep trees away: what is added later asks for a free place.
    void TakePlace(const fvector& middle, float radius) { m_taken.push_back({middle, radius}); }
    bool IsFree(float x, float y) const;

    // --- The steps
    void AddGround();           // road, kerbs and verges
    void AddWalls();
    void AddTerrain();
    void AddBuildings();
    void AddSigns();
    void AddPlants();
    void AddRaceObjects();      // grid, finish line, gates, lines of the computer drivers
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
