// Light, sky, fog and the cameras beside the road.
#include <cmath>
#include <numbers>

#include "pictures.h"
#include "track_scene.h"

// The engine reads sky, sun, fog and the colour below the horizon from the materials of objects with these names.
static void AddMarker(T_MODEL_SCENE* scene, const char* name, uint16_t material)
{
    scene->AddObject(name).mesh.Add(MakeBox({1, 1, 1}), material);
}

// The sky is lit like everything else. As a flat cone seen from below it has the sun behind it all over and keeps the colours of
// its picture.
static T_MODEL_MESH MakeSky()
{
    constexpr float pi = std::numbers::pi_v<float>, apex = 0.25f;
    constexpr float latitudes[] = {-2, 0, 4, 9, 16, 26, 40, 60, 89};        // degrees
    constexpr int   slices = 24;
    std::vector<std::vector<T_MODEL_VERTEX>> rings;
    for (const float latitude : latitudes)
    {
        const float slope = std::tan(latitude * pi / 180), away = apex / (slope + apex);
        auto&       ring = rings.emplace_back();
        for (int i = slices; i >= 0; --i)
        {
            const float u = static_cast<float>(i) / slices, longitude = SKY_START + u * 2 * pi;
            const float v = SKY_HORIZON - latitude / 90 * (SKY_HORIZON - SKY_ZENITH);
            ring.push_back({{std::cos(longitude) * away, std::sin(longitude) * away, slope * away}, u, v});
        }
    }
    return MakeSurface(rings);
}

void cTrackScene::AddSky()
{
    constexpr uint32_t fogStrength = 0x27;                      // half of a thing 1.5 km away is fog
    scene.AddObject("SkyBox").mesh.Add(MakeSky(), Material("Sky"));
    AddMarker(&scene, "Sun", Material("Sun"));
    AddMarker(&scene, "Fog", scene.AddMaterial({.name = track.name + "Fog", .diffuse = fogStrength << 16, .specular = HAZE}));
    AddMarker(&scene, "Level", scene.AddMaterial({.name = track.name + "Level", .ambient = HAZE}));
    scene.lights = {{.name = "SkyLight", .position = {0, 0, 900}, .target = {0, 0, 0}, .colour = 0x6B7385},
                    {.name = "SunLight", .position = track.sun, .target = {0, 0, 0}, .colour = 0xB5A890}};
}

void cTrackScene::AddCameras()
{
    constexpr int   cameras = 10;
    constexpr float aside = 14, up = 5, back = 25, ahead = 35;
    for (int i = 0; i < cameras; ++i)
    {
        const float distance = road.Length() * static_cast<float>(i) / cameras;
        const float outside = road.At(distance).bend > 0 ? -aside : aside;
        scene.cameras.push_back({.name = (i < 9 ? "Cam0" : "Cam") + std::to_string(i + 1), .position = road.Beside(distance - back, outside, up),
                                 .target = road.Beside(distance + ahead, 0, 1), .fieldOfView = 50});
    }
}
