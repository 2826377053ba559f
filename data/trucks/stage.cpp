/*
 * Paints the stage's floor and builds the scene that shows it by the picture's path. The floor
 * fades into the same colour that the scene's space has, so that its edge doesn't show.
 */
#include "stage.h"

#include <cmath>

constexpr uint32_t BACKGROUND = 0x1E1E1E;       // that of the menus' 3D views

cPainting PaintStageFloor()
{
    cPainting floor(1024, 1024);
    floor.Paint([](const T_SPOT& spot)
    {
        // The distance is 1 at the middle of an edge and 1.41 in a corner. The fade ends at 0.98,
        // so the whole rim has the background's colour.
        const float     x = spot.u * 2 - 1, y = spot.v * 2 - 1, distance = std::hypot(x, y);
        const float     grain = 0.9f + 0.2f * Clouds(spot.u, spot.v, {90, 90}, 3, 3);
        const T_FCOLOUR concrete = Shade(Mix(Colour(0x9A9C9E), Colour(0x7C7E82), Clouds(spot.u, spot.v, {12, 12}, 6, 2)), grain);
        const T_FCOLOUR marked = Mix(concrete, Colour(0xD8D8D4), 0.7f * Band(0.615f, 0.62f, 0.002f, distance));
        return Mix(marked, Colour(BACKGROUND), Ramp(0.35f, 0.98f, distance));
    });
    return floor;
}

T_MODEL_SCENE MakeStage()
{
    constexpr float radius = 12;
    T_MODEL_SCENE   scene;
    const uint16_t  floor = scene.AddMaterial({.name = "StageFloor", .maps = {{SLOT_DIFFUSE, "Trucks\\StageFloor", 1, 0}}});
    const uint16_t  space = scene.AddMaterial({.name = "StageSpace", .ambient = BACKGROUND, .diffuse = BACKGROUND});
    T_MODEL_OBJECT& ground = scene.AddObject("Ground");
    ground.mesh.Add(MakeGround({-radius, -radius, radius, radius, 2, 2 * radius}), floor);
    // The picture is as wide as the ground, 2 * 12 = 24. Half a picture of shift brings its
    // middle, with the ring and the fade, to the scene's origin.
    for (T_MODEL_VERTEX& vertex : ground.mesh.vertices)
    {
        vertex.u += 0.5f;
        vertex.v += 0.5f;
    }
    // The reference points into the scene, so the ground is finished before the next AddObject,
    // which may move the objects.
    ground.castsShadow = false;
    scene.AddObject("Level").mesh.Add(MakeBox({0.1f, 0.1f, 0.1f}), space);
    scene.lights = {{.name = "SkyLight", .position = {0, 0, 50}, .target = {0, 0, 0}, .colour = 0x73808C},
                    {.name = "SunLight", .position = {25, -35, 40}, .target = {0, 0, 0}, .colour = 0xF0E4CC}};
    return scene;
}
