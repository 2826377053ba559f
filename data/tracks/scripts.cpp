#include "scripts.h"

#include <fstream>
#include <stdexcept>

#include "materials.h"

namespace
{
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
}

void WriteTrackScripts(const std::filesystem::path& resources, const cTrackScene& track, const std::filesystem::path& times)
{
    const std::string& name = track.track.name;
    WriteSurfaces(resources / "Scenes" / name / "World.ini", name);
    std::ofstream level = Create(resources / "Scripts" / "Levels" / (name + ".ini"));
    level << "[World]\nSCENE=" << name << "\\" << name << "\n";
    WriteCameras(level, track.scene);
    if (const std::ifstream section(times); section)
        level << "\n" << section.rdbuf();
}
