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
    const T_TRACK_LOOK& look = track.look;
    scene.AddObject("SkyBox").mesh.Add(MakeSky(), Material("Sky"));
    AddMarker(&scene, "Sun", Material("Sun"));
    AddMarker(&scene, "Fog", scene.AddMaterial({.name = track.name + "Fog", .diffuse = look.fog << 16, .specular = look.haze}));
    AddMarker(&scene, "Level", scene.AddMaterial({.name = track.name + "Level", .ambient = look.haze}));
    scene.lights = {{.name = "SkyLight", .position = {0, 0, 900}, .target = {0, 0, 0}, .colour = look.skyLight},
                    {.name = "SunLight", .position = look.sun, .target = {0, 0, 0}, .colour = look.sunLight}};
}

// A truck is filmed by the camera that is nearest along the road. So at a portal two stand equally far from it, and neither is
// asked to look through the hill.
void cTrackScene::AddCameras()
{
    constexpr float spacing = 204, back = 25, ahead = 60, fromPortal = 35;
    const auto      add = [this](const char* name, float distance, float aside, float up)
    {
        const std::string number = (scene.cameras.size() < 9 ? "0" : "") + std::to_string(scene.cameras.size() + 1);
        const bool        isRightOutside = road.At(distance + back).bend > 0;
        scene.cameras.push_back({.name = name + number, .position = road.Beside(distance, isRightOutside ? -aside : aside, up),
                                 .target = road.Beside(distance + ahead, 0, 1), .fieldOfView = 50});
    };
    const float cameras = std::round(road.Length() / spacing);
    for (float i = 0; i < cameras; ++i)
        if (const float distance = road.Length() * i / cameras - back; !IsInTunnel(distance, 3 * fromPortal))
            add("Cam", distance, 14, 5);
    if (!track.tunnel)
        return;
    for (const float distance : {track.tunnel->from - fromPortal, track.tunnel->to + fromPortal})
        add(FIXED_CAMERA, distance, track.road, 6);
    for (const float distance : {track.tunnel->from + fromPortal, track.tunnel->to - fromPortal})
        add(FIXED_CAMERA, distance, track.road, 4.6f);
}
