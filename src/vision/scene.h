// A scene: a tree of 3D objects with the materials, lights, views and effects that belong to it.
#pragma once

#include "vision/object.h"

struct t_Particule_base;
struct T_FOG;
struct t_backgnd;
struct T_OCTREE;
struct T_BLOCK_GRID;
struct T_DYNAMICS_SCENE;
struct T_ANIMATION_SET;
struct T_TIRE_MARKS;

struct t_scene : T_HRESOURCE
{
    t_object          root;                 // "SceneRoot"; its children are the list "Objects"
    STRING            path;                 // folder of the scene's files
    t_List            materials;
    t_List            lights;
    t_List            contexts;             // T_3D_CONTEXT
    t_List            lensFlares;
    t_List            staticEnvironment;    // render nodes of environment and shadow maps
    t_List            dynamicEnvironment;
    t_List            staticShadows;
    t_List            dynamicShadows;
    t_List            preRender;            // handlers
    t_List            vertexHandlers;
    t_List            occluders;            // t_object
    t_List            eventHandlers;
    t_Particule_base* particles;
    T_FOG*            fog;
    t_backgnd*        background;
    T_OCTREE*         octree;               // static collision; null without
    T_BLOCK_GRID*     blockGrid;            // where events and simple collision objects lie
    T_DYNAMICS_SCENE* dynamics;
    void*             replay;
    T_ANIMATION_SET*  animations;
    T_TIRE_MARKS*     tireMarks;

    int32_t           environmentMode;
    uint32_t          shadowMode;           // above 1: dynamic shadow maps are refreshed
    int32_t           shadowPeriod;         // frames; -1 all in every frame, 0 one after the other
    uint32_t          environmentSize;
    uint32_t          shadowSize;
};

// The middle of all that the scene holds, and the distance to its sides.
void CalcSceneBoundingVolume(const t_scene* scene, fvector* centre, fvector* halfExtents);
