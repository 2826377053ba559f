/*
 * Builds a small scene: a red cube on a grey ground, with two lights and a camera that looks at
 * the cube.
 */
#include "scenes.h"

T_MODEL_SCENE MakeCubeScene()
{
    T_MODEL_SCENE scene;
    const uint16_t grey = scene.AddMaterial({.name = "CubeGround", .diffuse = 0x7C8478});
    const uint16_t red = scene.AddMaterial({.name = "CubeRed", .diffuse = 0xC03828, .specularLevel = 40, .glossiness = 40});

    T_MODEL_OBJECT& ground = scene.AddObject("Ground");
    // 40 metres in quads of 5 give 8 by 8 quads; at most six triangles meet in a point, well
    // within the writer's collision limit of 20.
    ground.mesh.Add(MakeGround({.x0 = -20, .y0 = -20, .x1 = 20, .y1 = 20, .quad = 5, .metres = 4}), grey);
    ground.properties = "[COLLISION]\nTYPE=MESH\n";

    T_MODEL_OBJECT& cube = scene.AddObject("Cube");
    cube.mesh.Add(MakeBox({1, 1, 1}), red);
    cube.placement = At({0, 0, 1}, 0, 0, 30);

    scene.lights = {{.name = "SkyLight", .position = {0, 0, 50}, .target = {0, 0, 0}, .colour = 0x73808C},
                    {.name = "SunLight", .position = {-30, -40, 50}, .target = {0, 0, 0}, .colour = 0xF0E4CC}};
    scene.cameras = {{.name = "Camera", .position = {5, -7, 4}, .target = {0, 0, 0.8f}}};
    return scene;
}
