// The scene of a track while it is built, and the steps that fill it.
#pragma once

#include <string>

#include "road.h"
#include "scene_writer.h"
#include "track_file.h"

// The grid: trucks in two columns behind the finish line.
constexpr int GRID_SLOTS = 16;
constexpr float GridDistance(int slot) { return -12 - 8 * static_cast<float>(slot); }
constexpr float GridAside(int slot) { return slot % 2 ? -2.6f : 2.6f; }

class cTrackScene
{
public:
    explicit cTrackScene(const T_TRACK& track);

    const T_TRACK            track;
    const cRoad              road;
    const std::vector<float> racingLine;        // how far it lies to the left of the middle, at even distances
    T_MODEL_SCENE            scene;

    uint16_t Material(const std::string& name) const;           // "Road" is RidgeRoad on the track Ridge

    // Buildings keep trees away: what is added later asks for a free place.
    void TakePlace(const fvector& middle, float radius) { m_taken.push_back({middle, radius}); }
    bool IsFree(float x, float y) const;

    // --- The steps
    void AddGround();           // all that a truck can touch: road, kerbs, verges, walls
    void AddTerrain();
    void AddBuildings();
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
