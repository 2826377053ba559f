// What the steps of loading one scene file share: the readers of its chunks gather, the passes behind them finish.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <map>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "exec/core/bytes.h"
#include "vision/file/scene_file.h"
#include "vision/mesh/mesh.h"
#include "vision/scene/context.h"
#include "vision/scene/light.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"

constexpr uint32_t MOST_NAME = 255;             // characters

// A texture map as the file names it.
struct T_MAP_NAME
{
    std::string name;                           // of the artist's picture; empty: none
    uint16_t    tiling;                         // T_MAP_TILING
};

enum T_MAP_TILING : uint16_t { TILE_U = 1, TILE_V = 2, MIRROR_U = 4, MIRROR_V = 8 };

// The faces of a mesh that share a material.
struct T_MAT_GROUP
{
    T_MATERIAL*           material;
    std::vector<uint16_t> faces;
};

// A mesh as the file has it: positions in the world, one texture coordinate for each.
struct T_FILE_MESH
{
    uint32_t                          format;   // T_VT_FORMAT
    std::vector<fvector>              positions;
    std::vector<std::array<float, 2>> uv;
    std::vector<T_MESH_FACE>          faces;
    std::vector<uint32_t>             smoothing;
    std::vector<T_MAT_GROUP>              groups;
};

// An object, camera or light in the file's hierarchy.
struct T_KEYFRAME_NODE
{
    std::string   name;
    uint16_t      id;
    uint16_t      parentId;                     // NO_PARENT_NODE
    bool          isTarget;                     // of a camera
    fvector       pivot;
    T_SCENE_ITEM* item;                         // null: nothing stands there
    bool          hasOwnGeometry;               // a copy that doesn't share it
    FMATRIX       geometryPlace;                // where that geometry lies in the world until the copy gets its place
};

// Where the next percentage chunk goes.
struct T_PERCENT_TARGET
{
    uint8_t*  byte;
    uint16_t* word;
    uint8_t*  scaled;                           // 100 percent are 255
    float*    number;
};

struct T_SCENE_LOADER
{
    t_scene*    scene = nullptr;
    uint32_t    flags = 0;                      // T_SCENE_LOAD
    std::string path;
    std::string folder;
    const uint8_t* file = nullptr;              // while its chunks are read
    size_t      fileSize = 0;
    uint32_t    progressBase = 0;               // percent that were done when the load began

    // Being read
    std::string      name;                      // of the object, light or camera
    t_object*        object = nullptr;
    uint32_t         shadowFlags = 0;           // T_OBJECT_FLAGS that the object's chunks set
    T_LIGHT*         light = nullptr;
    T_MATERIAL*      material = nullptr;
    T_FCOLOUR*       colour = nullptr;          // where the next colour chunk goes
    T_PERCENT_TARGET percent = {};
    std::string_view properties;                // in the file; of the next object, light or camera
    T_FILE_MESH      mesh = {};
    std::array<T_MAP_NAME, MATERIAL_SLOTS> maps = {};
    uint32_t         slot = 0;                  // T_MATERIAL_SLOT of the map

    // Hierarchy
    std::deque<T_KEYFRAME_NODE>         nodes;
    T_KEYFRAME_NODE*                    node = nullptr;
    T_SCENE_ITEM*                       item = nullptr;         // whose tracks are read
    std::map<const t_Node*, float>      scales;                 // of the objects that have a place and size in the file
    int32_t                             frameRate = 0;
    uint16_t                            objectNumber = 0;       // of the next object

    // Objects with scene files of their own
    std::map<std::string, std::vector<uint8_t>> objectFiles;    // by name in capitals; the bytes once they were needed
    std::set<const t_object*>                   fileObjects;    // the top ones
    bool                                        isFromFile = false;     // the object being read is: its mesh is skipped
};

// --- Chunks
using T_CHUNK_FIELDS = void (*)(T_SCENE_LOADER& loader, cByteReader& chunk);

struct T_CHUNK_RULE
{
    uint16_t       tag;
    T_CHUNK_FIELDS readFields;                  // null: none
    bool           hasChunks;                   // behind the fields
    void         (*finish)(T_SCENE_LOADER& loader);     // after those chunks, or null
};
extern const std::span<const T_CHUNK_RULE> MaterialChunks, ObjectChunks, KeyframeChunks;

// Reads the chunk that comes next and all inside it. False when what is left is no chunk.
bool ReadSceneChunk(T_SCENE_LOADER& loader, cByteReader& from, uint32_t depth = 0);

std::string ReadChunkText(cByteReader& chunk);  // empty, with a bad reader, for one that doesn't end or is too long
T_FCOLOUR   ReadChunkColour(cByteReader& chunk);    // three floats, kept within 0 to 1

// --- Items of the scene
T_RESOURCE* CreateSceneItem(t_List* list, const char* name, const void* data = nullptr);   // with the whole name
void ApplyPendingUserProperties(T_SCENE_LOADER& loader, T_SCENE_ITEM* item);
void RemoveLoadedObject(T_SCENE_LOADER& loader, t_object* object);      // with all below it; nothing points at them any more

// --- Steps
void ReportProgress(T_SCENE_LOADER& loader);
void ScanObjectFiles(T_SCENE_LOADER& loader);
bool TakeObjectFromFile(T_SCENE_LOADER& loader);                // named like the current object; false: there is none
void BuildMeshObject(T_SCENE_LOADER& loader);
void FinishSceneMaterial(T_SCENE_LOADER& loader);
void BuildSceneHierarchy(T_SCENE_LOADER& loader);
void BuildLodGroups(T_SCENE_LOADER& loader);
void ApplySceneEnvironment(T_SCENE_LOADER& loader);
t_scene* ReadSceneFile(const char* path, std::span<const uint8_t> bytes, uint32_t flags);
