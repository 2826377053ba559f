// A scene made in code: a ground, a sky and a sun light, a camera, and balls and boxes of every kind of material.
#pragma once

#include <cmath>
#include <string>
#include <vector>

#include "vision/vision.h"

class cSampleScene
{
public:
    cSampleScene();
    ~cSampleScene() { RemoveResource(scene); }

    T_MATERIAL* AddMaterial(const char* name, uint32_t colour, std::initializer_list<std::pair<uint32_t, T_TEXTURE*>> textures = {});
    t_object*   AddMesh(const char* name, T_MATERIAL* material, const fvector& position, const T_MESH_DESC& mesh, uint32_t flags = OBJ_SPHERE_TEST);
    t_object*   AddBox(const char* name, T_MATERIAL* material, const fvector& position, const fvector& half, uint32_t flags = OBJ_SPHERE_TEST);
    t_object*   AddBall(const char* name, T_MATERIAL* material, const fvector& position, float radius, uint32_t flags = OBJ_SPHERE_TEST);
    void        AddGround();
    void        AddMaterialRow();               // one ball of each kind, side by side
    void        LookAt(const fvector& eye, const fvector& target);

    t_scene*      scene;
    T_3D_CONTEXT* camera;
};

// --- Textures: squares, bumps, a sky to mirror, a disc with holes around it
T_TEXTURE* MakeCheckerTexture(const char* name, uint32_t size, uint32_t squares, uint32_t first, uint32_t second);
T_TEXTURE* MakeBumpTexture(const char* name, uint32_t size, uint32_t bumps);
T_TEXTURE* MakeSkyTexture(const char* name);
T_TEXTURE* MakeDiscTexture(const char* name);
