// Writes scenes of the installation as the engine's loader reads them: materials, objects in a tree with their property
// texts, lights, cameras and animations.
//
//     T_MODEL_SCENE scene;
//     const uint16_t grass = scene.AddMaterial({.name = "YardGrass", .maps = {{SLOT_DIFFUSE, "Yard\\YardGrass"}}});
//     T_MODEL_OBJECT& ground = scene.AddObject("Ground");
//     ground.mesh.Add(MakeGround({-50, -50, 50, 50, 10, 4}), grass);
//     ground.properties = "[COLLISION]\nTYPE=MESH\n";
//     WriteScene(path, scene);
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

#include "model_mesh.h"
#include "picasso/raster/colour.h"
#include "vision/scene/material.h"

struct T_MODEL_MAP
{
    uint32_t    slot;                   // T_MATERIAL_SLOT
    std::string picture;                // path below the textures folder, without extension
    float       strength = 1;           // 0 to 1
    uint16_t    tiling = 3;             // bits: 1 repeats u, 2 repeats v, 4 mirrors u, 8 mirrors v
};

struct T_MODEL_MATERIAL
{
    std::string              name;
    uint32_t                 ambient = 0x101010;    // 0xRRGGBB; shines without any light
    uint32_t                 diffuse = 0xFFFFFF;
    uint32_t                 specular = 0xFFFFFF;
    uint16_t                 specularLevel = 0;     // percent
    uint16_t                 glossiness = 25;       // these three too
    uint16_t                 transparency = 0;
    uint16_t                 selfIllumination = 0;
    bool                     twoSided = false;
    bool                     additive = false;
    std::vector<T_MODEL_MAP> maps;
};

// --- Animation. Times are frames.
struct T_MODEL_PLACE_KEY
{
    uint32_t frame;
    fvector  position;                  // in the parent's space
};

struct T_MODEL_TURN_KEY
{
    uint32_t frame;
    float    degrees;                   // since the key before, at most 180
    fvector  axis;
};

enum class MODEL_KIND
{
    MESH,
    DUMMY,                              // a place for others to hang on: neither mesh nor properties
    LOD_GROUP,                          // its children become the levels of one object. Stands at the origin, at the top
    COPY,                               // shares the mesh of another object
};

struct T_MODEL_OBJECT
{
    std::string                    name;
    std::string                    parent;          // of an object; empty: none
    FMATRIX                        placement = *GetIdentityMatrix();    // in the world, not scaled
    T_MODEL_MESH                   mesh;            // in the object's own space
    std::string                    properties;      // "[SECTION]" lines and "KEY=value" lines
    bool                           castsShadow = true;
    bool                           receivesShadow = true;
    MODEL_KIND                     kind = MODEL_KIND::MESH;
    std::string                    original;        // of a COPY
    std::vector<T_MODEL_PLACE_KEY> places;          // none, or two keys and more; so are the turns
    std::vector<T_MODEL_TURN_KEY>  turns;
};

struct T_MODEL_LIGHT
{
    std::string name;                   // "SkyLight" and "SunLight" light the scene
    fvector     position;
    fvector     target;
    uint32_t    colour = 0xFFFFFF;      // 0xRRGGBB
};

struct T_MODEL_CAMERA
{
    std::string name;
    fvector     position;               // in the world, as the target
    fvector     target;
    float       fieldOfView = 45;       // degrees, vertical
    std::string parent;                 // of the object that carries it; empty: none
    std::string properties;
};

struct T_MODEL_SCENE
{
    std::vector<T_MODEL_MATERIAL> materials;
    std::deque<T_MODEL_OBJECT>    objects;          // a parent may stand behind its children
    std::vector<T_MODEL_LIGHT>    lights;
    std::vector<T_MODEL_CAMERA>   cameras;
    int32_t                       frameRate = 30;   // frames a second

    uint16_t        AddMaterial(const T_MODEL_MATERIAL& material);      // its number
    T_MODEL_OBJECT& AddObject(const std::string& name, const std::string& parent = "");    // stays where it is
};

// False, with the reason on the error output, for a scene that the engine couldn't load or a file that can't be written.
bool WriteScene(const char* path, const T_MODEL_SCENE& scene);
