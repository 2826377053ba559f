/*
 * Writes the two text scripts of a track: the scene's World.ini with surfaces, lens flare and
 * water, and the level's own ini with bloom, cameras, reverb and reference times.
 * WriteTrackScripts drives it all and passes one open stream for the level to its helpers, so the
 * order of its calls is the order of the sections. What a track lacks, such as a lake or a tunnel,
 * is left out.
 */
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
    // Setting the mask checks the state at once, so a file that failed to open throws here, and
    // failed output throws later. The exception derives from std::runtime_error, as the header
    // promises.
    file.exceptions(std::ios::failbit | std::ios::badbit);
    return file;
}

void WriteSceneSettings(const std::filesystem::path& path, const T_TRACK_PLAN& track)
{
    std::ofstream file = Create(path);
    file << "[Surface]\n";
    for (const T_TRACK_MATERIAL& material : MaterialsOf(track))
        if (material.surface != SURFACE_UNDEFINED)
            file << "MAT_PROP_ID=" << track.name << material.name << "," << material.surface << "\n";
    if (!track.flare.empty())
        file << "\n[Lens_Flare]\nLENS_FLARE=NewFlare," << track.flare << "\n";
    if (track.lake && !track.look.isWinter)
        file << "\n// wind (km/h, degrees), height, choppiness, how much the waves follow the wind, seed, one way\n"
                "[Water]\nWATER=30,340,7,0,2,4660,1\n";
}

void WriteReverb(std::ostream& file)
{
    file << "\n// zone, on, box, density, diffusion, gain (all, high), decay (seconds, high), reflections (gain, delay), late ones (the same),\n"
            "// absorption, fading with a sound's distance and outside of the zone\n"
            "[REVERB]\nREVERB_TYPE=" << REVERB_ZONE << ",1,2,1,0.8,0.5,0.7,2.8,0.75,1.1,0.03,1.6,0.04,0.994,0,4\n";
}

// The cameras beside the road turn after the truck and zoom between two angles.
void WriteCameras(std::ostream& file, const T_MODEL_SCENE& scene)
{
    file << "\n// name, kind, zoom, narrowest and widest view (1/1000 degree), two values, false zoom, flag, speed (%), laps, position, target, sharpness\n"
            "[Cameras]\n";
    for (const T_MODEL_CAMERA& camera : scene.cameras)
    {
        // Names that begin with FIXED_CAMERA get kind 6. cTrackScene::AddCameras gives them to the
        // cameras around a tunnel's portals.
        file << "CAMERA=" << camera.name << (camera.name.starts_with(FIXED_CAMERA) ? ",6" : ",7") << ",2,20000,60000,0,0,0,0,100,0";
        for (const fvector& place : {camera.position, camera.target})
            file << "," << place.x << "," << place.y << "," << place.z;
        file << ",1\n";
    }
}
}

void WriteTrackScripts(const std::filesystem::path& resources, const cTrackScene& track, const std::filesystem::path& times)
{
    const std::string& name = track.track.name;
    WriteSceneSettings(resources / "Scenes" / name / "World.ini", track.track);
    std::ofstream level = Create(resources / "Scripts" / "Levels" / (name + ".ini"));
    level << "[World]\nSCENE=" << name << "\\" << name << "\n"
             "// level from which a pixel glows, strength, the sky's own glow and that of mirrored surroundings\n"
             "BLOOM_PARAMS=0.75,0.7,0,0\n";
    WriteCameras(level, track.scene);
    if (track.track.tunnel)
        WriteReverb(level);
    // A file that can't be opened makes the stream false, and the script ends without this
    // section.
    if (const std::ifstream section(times); section)
        level << "\n" << section.rdbuf();
}
