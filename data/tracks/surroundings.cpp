// Light, sky and fog.
#include "track_scene.h"

void cTrackScene::AddSky()
{
    scene.lights = {{.name = "SkyLight", .position = {0, 0, 900}, .target = {0, 0, 0}, .colour = 0x4D5466},
                    {.name = "SunLight", .position = track.sun, .target = {0, 0, 0}, .colour = 0xA69E8C}};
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
