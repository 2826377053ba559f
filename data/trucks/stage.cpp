#include "stage.h"

T_MODEL_SCENE MakeStage()
{
    T_MODEL_SCENE  scene;
    const uint16_t floor = scene.AddMaterial({.name = "StageFloor", .diffuse = 0x70747A});
    T_MODEL_OBJECT& ground = scene.AddObject("Ground");
    ground.mesh.Add(MakeCylinder(14, 0.02f, 64), floor, At({0, 0, -0.01f}));
    ground.castsShadow = false;
    scene.lights = {{.name = "SkyLight", .position = {0, 0, 50}, .target = {0, 0, 0}, .colour = 0x73808C},
                    {.name = "SunLight", .position = {25, -35, 40}, .target = {0, 0, 0}, .colour = 0xF0E4CC}};
    return scene;
}
