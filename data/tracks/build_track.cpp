// Builds a track of the installation from its text file: build_track TRACK.txt INSTALLATION
#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "collision_file.h"
#include "host/files/files.h"
#include "light_map.h"
#include "materials.h"
#include "scripts.h"
#include "track_scene.h"

// The game keeps a scene's driving settings in files beside it, which would override those of the new scene.
static void RemoveTunings(const std::filesystem::path& folder)
{
    // Looks at the folder itself, not below it; the extension must match in lower case.
    for (const auto& file : std::filesystem::directory_iterator(folder))
        if (file.path().extension() == ".tti")
            std::filesystem::remove(file);
}

static void BuildTrack(const char* input, const std::filesystem::path& installation)
{
    const std::filesystem::path resources = installation / "HVN" / "Resources";
    cTrackScene                 track(ReadTrackPlan(input));
    track.AddGround();
    track.AddSnow();
    track.AddWalls();
    track.AddTerrain();
    track.AddLake();
    track.AddTunnel();
    track.AddBuildings();
    track.AddSigns();
    track.AddPlants();
    track.AddRaceObjects();
    track.AddDrivingLines();
    track.AddSky();
    track.AddCameras();

    // PaintLightMap gets the track by pointer and may change it, so it comes after the last Add
    // and before the scene is written.
    const cPainting light = PaintLightMap(&track);

    const std::string&          name = track.track.name;
    // A track named Oval goes to HVN/Resources/Scenes/Oval/Oval.vsf.
    const std::filesystem::path scene = std::filesystem::absolute(resources / "Scenes" / name / (name + ".vsf"));
    std::filesystem::create_directories(scene.parent_path());
    if (!WriteScene(ToEnginePath(scene.c_str()).c_str(), track.scene))
        throw std::runtime_error("can't write the scene of " + name);
    // Needs the folder, which create_directories has made by now: listing a missing one would
    // throw.
    RemoveTunings(scene.parent_path());
    // The times lie beside the track's text file: for oval.txt it is oval.times in the same
    // folder.
    WriteTrackScripts(resources, track, std::filesystem::path(input).replace_extension(".times"));
    WriteTrackTextures(resources, track.track, light);
    // Loads the scene back from the disk, so it has to follow WriteScene.
    WriteCollisionFile(scene);
    printf("%s: a lap is %.0f m\n", name.c_str(), track.road.Length());
}

int main(int count, char** words)
{
    // The first word is the program itself, so two arguments make 3.
    if (count != 3)
    {
        fprintf(stderr, "build_track TRACK.txt INSTALLATION\n");
        return 2;
    }
    try
    {
        BuildTrack(words[1], words[2]);
        return 0;
    }
    catch (const std::exception& failure)
    {
        // Files written before the failure stay where they are.
        fprintf(stderr, "%s: %s\n", words[1], failure.what());
        return 1;
    }
}
