// Writes the samples of the scene tools: build_samples SYSTEM-RESOURCES GAME-RESOURCES
#include <cstdio>
#include <stdexcept>

#include "exec/file/file.h"
#include "host/files/files.h"
#include "pictures.h"
#include "scene_writer.h"
#include "texture_writer.h"
#include "vision/scene/material.h"

static T_MODEL_SCENE MakeMaterialSample()
{
    T_MODEL_SCENE scene;
    scene.AddObject("Sphere").mesh.Add(MakeBall(1, 32), scene.AddMaterial({.name = "Sample"}));
    scene.lights = {{.name = "SkyLight", .position = {0, -20, 50}, .colour = 0x707070},
                    {.name = "SunLight", .position = {-30, -40, 35}, .colour = 0xE0E0E0}};
    // The camera is about 4.3 units from the origin, where a ball of radius 1 spans some 27
    // degrees and so just fits into the 30.
    scene.cameras = {{.name = "Camera", .position = {0, -4.2f, 0.8f}, .fieldOfView = 30}};
    return scene;
}

// In kilometres. The tool knows the globe and the marker by their places in the list.
static T_MODEL_SCENE MakeEarth()
{
    // The map is shifted by a fraction of its width: 0.5 + 24 / 256 = 0.594.
    constexpr float radius = 6378, turnOfMap = 24.0f / 256;

    T_MODEL_SCENE  scene;
    const uint16_t map = scene.AddMaterial({.name = "Earth", .ambient = 0x707070, .maps = {{SLOT_DIFFUSE, "Planets\\EarthMap"}}});
    const uint16_t red = scene.AddMaterial({.name = "Marker", .diffuse = 0xFF3020, .selfIllumination = 60});

    // Axis, globe and marker are added in this order, which sets their places; put new objects
    // after them. At 2.2 radii the axis is longer than the globe's diameter of 2 and shows beyond
    // it.
    scene.AddObject("Axis").mesh.Add(MakeCylinder(40, 2.2f * radius, 8), scene.AddMaterial({.name = "Axis", .diffuse = 0xC0C0C0}));

    T_MODEL_MESH globe = MakeBall(radius, 48);
    for (T_MODEL_VERTEX& vertex : globe.vertices)
        vertex.u += 0.5f + turnOfMap;
    scene.AddObject("Globe").mesh.Add(globe, map);
    // The centre lies on the globe's surface at the end of the z axis, so about half of the ball
    // stands out.
    scene.AddObject("Marker").mesh.Add(MakeBall(200, 12), red, At({0, 0, radius}));

    scene.lights = {{.name = "SkyLight", .position = {0, 0, 20000}, .colour = 0x909090},
                    {.name = "SunLight", .position = {20000, -12000, 8000}, .colour = 0x909088}};
    scene.cameras = {{.name = "Camera", .position = {15000, 0, 0}}};
    return scene;
}

static void WriteSample(const std::string& folder, const char* name, const T_MODEL_SCENE& scene)
{
    const std::string path = ToEnginePath(folder.c_str());
    // The folder has to exist before the scene is written, and || skips the writing if it can't be
    // made. Either failure ends up in main as the same exception.
    if (!MakeEntireDirectory(path.c_str()) || !WriteScene((path + "\\" + name + ".vsf").c_str(), scene))
        throw std::runtime_error(std::string("can't write ") + name);
}

static void WriteSystemPictures(const std::string& folder)
{
    // Folder and name have to match the "Planets\\EarthMap" that MakeEarth gives its material.
    cTextureWriter(folder + "/Planets").Write("EarthMap", PaintEarth());
    const cTextureWriter textures(folder);
    textures.Write("Paper", PaintPaper());
    textures.Write("Sun", PaintSun());
}

int main(int count, char** words)
{
    // The program's own name counts as a word, so 3 means two arguments. The exit code is 2 for
    // wrong use, 1 for a failure and 0 for success.
    if (count != 3)
    {
        fprintf(stderr, "build_samples SYSTEM-RESOURCES GAME-RESOURCES\n");
        return 2;
    }

    // The first exception ends the run: later samples aren't written, and files already finished
    // stay in place.
    try
    {
        const std::string system = words[1], game = words[2];
        WriteSample(system + "/Scenes", "ShowMaterial", MakeMaterialSample());
        WriteSample(system + "/Scenes/Planets", "Earth", MakeEarth());
        WriteSystemPictures(system + "/Textures");
        cTextureWriter(game + "/Textures/Flares").Write("FlareHalo", PaintHalo());
        cTextureWriter(game + "/TextureBanks").WriteBank("FlareImages", PaintFlareImages());
    }
    catch (const std::exception& failure)
    {
        fprintf(stderr, "build_samples: %s\n", failure.what());
        return 1;
    }
    return 0;
}
