// A scene: a tree of 3D objects with the materials, lights, views and effects that belong to it.
#pragma once

#include "vision/scene/object.h"

struct T_3D_CONTEXT;
struct T_ANIM_SET;
struct t_backgnd;
struct T_BLOCK_GRID;
struct T_DYNAMICS_SCENE;
struct T_FOG;
struct T_GLIMMET;
struct T_LIGHT;
struct T_MATERIAL;
struct T_OCTREE;
struct t_Particule_base;
struct T_RENDER_NODE;
struct T_VERTEX_HANDLER;

struct t_scene : T_HRESOURCE
{
    t_object                     root;              // "SceneRoot"; its children are the list "Objects"
    STRING                       path;              // folder of the scene's files
    STRING                       file;              // that it was read from, if any
    T_LIST_OF<T_MATERIAL>        materials;
    T_LIST_OF<T_LIGHT>           lights;
    T_LIST_OF<T_3D_CONTEXT>      contexts;
    T_LIST_OF<T_GLIMMET>         lensFlares;
    T_LIST_OF<T_RENDER_NODE>     staticEnvironment;
    T_LIST_OF<T_RENDER_NODE>     dynamicEnvironment;
    T_LIST_OF<T_RENDER_NODE>     staticShadows;
    T_LIST_OF<T_RENDER_NODE>     dynamicShadows;
    t_List                       preRender;         // handlers
    T_LIST_OF<T_VERTEX_HANDLER>  vertexHandlers;
    T_LIST_OF<t_object>          occluders;
    t_List                       eventHandlers;     // named by the EVENT properties of objects
    T_LIST_OF<t_scene>           objectFiles;       // those that the loader took objects from
    t_sList                      tireMarks;         // T_TIRE_MARKS
    T_LIST_OF<t_Particule_base>* particles;         // null until asked for
    t_Particule_base**           particleIndex;     // the same by number
    uint32_t                     particleCount;
    T_FOG*                       fog;               // owned, as the rest; each may be null
    t_backgnd*                   background;
    T_OCTREE*                    octree;            // static collision
    T_BLOCK_GRID*                blockGrid;         // where events and simple collision objects lie
    T_DYNAMICS_SCENE*            dynamics;
    void*                        replay;
    T_ANIM_SET*                  animations;        // in the list preRender

    uint32_t           frame;               // counts ProjectScene
    uint32_t           moment;              // counts the frames of the display: all views of one share it, and so does a pause
    uint32_t           momentSwap;          // CountSwaps when it was last drawn
    bool               isPaused;            // in that frame
    int32_t            environmentMode;     // T_ENVIRONMENT_MODE
    int32_t            shadowMode;          // T_SHADOW_MODE
    int32_t            shadowPeriod;        // after so many refreshes the counter starts again; -1 never, 0 after all maps
    uint32_t           environmentSize;     // pixels
    uint32_t           shadowSize;
};

void InitScene(t_scene* scene);             // a cleared record
void KillScene(t_scene* scene);

// --- Moving objects between scenes
void MergeScene(t_scene* source, t_scene* target);              // everything
void MoveSceneObjects(t_scene* source, t_scene* target);
void MoveObjectToScene(t_object* object, t_scene* scene);       // to its top level

t_Handler* GetSceneEvent(t_scene* scene, const char* name);     // made when it is missing

// --- Finding
t_scene*  GetSceneFromDObject(const t_object* object);
t_scene*  GetSceneFromMaterial(const T_MATERIAL* material);
t_object* FindObjectUsingMaterial(t_scene* scene, const T_MATERIAL* material);

// The middle of all that the scene holds, and the distance to its sides.
void CalcSceneBoundingVolume(t_scene* scene, fvector* centre, fvector* halfExtents);

// --- Textures below the scene's folder
T_TEXTURE* OpenSceneTexture(const t_scene* scene, const char* name);
bool       SceneTextureExists(const t_scene* scene, const char* name);
void       ReloadSceneTextures(t_scene* scene);

// --- Sizes. The names are the caller's: count only tables of that name (null: all), leave out those of the other two.
struct T_DOBJECT_INFO
{
    uint32_t    memory;                 // bytes
    uint32_t    vertexCount;
    uint32_t    faceCount;
    uint32_t    vertexTables;
    uint32_t    vertexBufferBytes;
    uint32_t    indexBytes;
    const char* only;
    const char* skip[2];
};

struct T_SCENE_INFO
{
    uint32_t    objects;
    uint32_t    lights;
    uint32_t    contexts;
    uint32_t    materials;
    uint32_t    objectVertices;
    uint32_t    tableVertices;
    uint32_t    faces;
    uint32_t    vertexTables;
    uint32_t    memory;                 // bytes of the meshes
    const char* only;
    const char* skip[2];
};

uint32_t GetObjectInfo(const t_Node* item, T_DOBJECT_INFO* info, bool recursive);      // an object or a vertex table
void     GetSceneInfo(const t_scene* scene, T_SCENE_INFO* info);
