// Scenes on disk: opened with OpenResource(&_VisionBase.scenes, name, flags, T_SCENE_LOAD).
#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "vuzivov/vector.h"

struct t_scene;
struct T_MATERIAL;

enum T_SCENE_LOAD : uint32_t
{
    SCENE_LOAD_WELD               = 0x1,        // coincident vertices become one
    SCENE_LOAD_TEXTURES           = 0x2,
    SCENE_LOAD_COLLISION          = 0x4,        // reads or builds the collision database
    SCENE_LOAD_OBJECT_FILES       = 0x8,        // objects named like a scene file beside this one come from there
    SCENE_LOAD_FROZEN             = 0x10,       // the geometry stays in the world
    SCENE_LOAD_BLOCKS             = 0x20,       // large meshes are cut
    SCENE_LOAD_COLLISION_REQUIRED = 0x40,       // ends the program without a fitting collision database
    SCENE_LOAD_CHECK_SOURCES      = 0x80,       // textures are converted again when their pictures are newer
    SCENE_LOAD_CONFLICTS_CRITICAL = 0x100,
    SCENE_LOAD_SUBSCENE           = 0x8000,     // of another scene that is being loaded
};

constexpr uint32_t SCENE_LOAD_LEVEL   = 0x5F;
constexpr uint32_t SCENE_LOAD_VEHICLE = 0x3;

// --- The resource types of scenes, models and views
void RegisterSceneResources();
void RegisterModelResources();
void RegisterContextResources();
void UnregisterSceneResources();
void UnregisterModelResources();
void UnregisterContextResources();

// The flags come from ResourceOpenArgument. Null when there is no scene at the path.
t_scene* LoadSceneFile(const char* path);
bool     SaveSceneFile(t_scene* scene);         // false: the old file is still there

// What a scene file gets anew while all else in it stays. Materials and objects are found by their names.
struct T_SCENE_CHANGES
{
    std::vector<const T_MATERIAL*> materials;
    std::map<std::string, FMATRIX> ways;        // of moved objects with a mesh: from their old places in the world to the new ones
};

std::vector<uint8_t> SceneFileContent(const char* path);        // empty when it can't be read

bool CanUpdateScene(std::span<const uint8_t> content, const T_SCENE_CHANGES& changes);      // each has one place there
bool SaveUpdatedScene(const char* path, std::span<const uint8_t> content, const T_SCENE_CHANGES& changes);

// --- "World.ini" beside the scene file: the sun's flare, surfaces of materials, water
bool LoadSceneSettings(t_scene* scene, const char* scenePath);
bool SaveSceneSurfaces(const t_scene* scene);
bool SaveSceneWater(const t_scene* scene, const std::string& folder);
