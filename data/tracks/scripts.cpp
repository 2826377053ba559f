#include "scripts.h"

#include <cmath>
#include <fstream>
#include <stdexcept>

#include "materials.h"

namespace
{
constexpr float LAP_SPEED = 26;                 // metres a second, of a good truck over a lap
constexpr int   PASSES = 3, SKILLS = 16;        // hard, medium and easy, each for every driver from the best to the worst
constexpr float PASS_LOSS = 0.05f, SKILL_LOSS = 0.004f;
constexpr float STANDING_START = 6;             // seconds lost on the first lap

std::ofstream Create(const std::filesystem::path& path)
{
    std::filesystem::create_directories(path.parent_path());
    std::ofstream file(path);
    file.exceptions(std::ios::failbit | std::ios::badbit);
    return file;
}

void WriteSurfaces(const std::filesystem::path& path, const std::string& track)
{
    std::ofstream file = Create(path);
    file << "[Surface]\n";
    for (const T_TRACK_MATERIAL& material : TrackMaterials)
        if (material.surface != SURFACE_UNDEFINED)
            file << "MAT_PROP_ID=" << track << material.name << "," << material.surface << "\n";
}

// The cameras beside the road turn after the truck and zoom between two angles.
void WriteCameras(std::ostream& file, const T_MODEL_SCENE& scene)
{
    file << "\n// name, kind, zoom, narrowest and widest view (1/1000 degree), two values, false zoom, flag, speed (%), laps, position, target, sharpness\n"
            "[Cameras]\n";
    for (const T_MODEL_CAMERA& camera : scene.cameras)
    {
        file << "CAMERA=" << camera.name << ",7,2,20000,60000,0,0,0,0,100,0";
        for (const fvector& place : {camera.position, camera.target})
            file << "," << place.x << "," << place.y << "," << place.z;
        file << ",1\n";
    }
}

// Milliseconds. Good guesses until drivers have set real ones.
void WriteTimes(std::ostream& file, float length)
{
    const float lap = length / LAP_SPEED;
    const auto  milliseconds = [](float seconds) { return std::lround(seconds * 1000); };
    file << "\n[Ref_Times]\nREF_LAP=0," << milliseconds(lap) << "\n";
    int race = 0;
    for (const float laps : {3.0f, 3.0f, 2.0f})
        file << "REF_RACE=" << race++ << "," << milliseconds(laps * lap + STANDING_START) << "\n";
    for (int pass = 0; pass < PASSES; ++pass)
        for (int skill = 0; skill < SKILLS; ++skill)
            file << "TIME=" << pass << "," << skill << "," << milliseconds(lap * (1 + PASS_LOSS * static_cast<float>(pass) + SKILL_LOSS * static_cast<float>(skill))) << "\n";
}
}

void WriteTrackScripts(const std::filesystem::path& resources, const cTrackScene& track)
{
    const std::string& name = track.track.name;
    WriteSurfaces(resources / "Scenes" / name / "World.ini", name);
    std::ofstream level = Create(resources / "Scripts" / "Levels" / (name + ".ini"));
    level << "[World]\nSCENE=" << name << "\\" << name << "\n";
    WriteCameras(level, track.scene);
    WriteTimes(level, track.road.Length());
}
