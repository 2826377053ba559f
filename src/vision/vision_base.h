// Starting and stopping the 3D layer, its settings, and what the passes of a frame share.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "vision/render/post_process.h"
#include "vision/scene/context.h"

struct t_object;
struct t_scene;
struct T_DYNAMICS_SCENE;
struct T_FOG;
struct T_LIGHT;
struct T_MATERIAL;
struct T_TEXTURE;
struct T_WATER;

using T_LOAD_PROGRESS = bool (*)(void* user, uint32_t percent);

struct T_VISION_BASE
{
    T_LIST_OF<t_scene> scenes;  // "Scene list": every loaded t_scene

    // Scratch of the task that draws. A load saves and restores them around callbacks.
    t_scene*        scene;              // being drawn or walked
    t_object*       object;
    T_MATERIAL*     material;
    T_LIGHT*        light;
    T_FOG*          fog;
    T_3D_CONTEXT*   context;            // the active one

    // Settings for one operation
    float           weldTolerance;      // square of the distance below which two vertices of a mesh become one
    uint32_t        loadProgress;       // percent
    T_LOAD_PROGRESS progress;           // may be null
    void*           progressUser;
    int16_t         lodBias;            // of all objects; -100: always the finest level

    // Settings of all scenes
    uint32_t        textureFilter;      // T_SAMPLE_FILTER
    uint32_t        mipFilter;
    uint32_t        maxAnisotropy;
    int32_t         environmentMode;    // set last, as the next three
    int32_t         shadowMode;
    uint32_t        environmentSize;    // pixels
    uint32_t        shadowSize;
    uint32_t        shadowFrame;        // counts refreshes of shadow maps

    T_3D_CONTEXT    defaultContext;
    T_TEXTURE*      whiteTexture;       // "WhiteTex"
    T_POST_PROCESS  postProcess;
};
extern T_VISION_BASE _VisionBase;

// --- Program levels: 0 fixed function, 1, 2. Only level 2 has post-processing.
uint32_t GetMaxShaderMode();                    // what the card can run
void     InitVision(uint32_t level);
void     KillVision();
void     SetVisionProgramLevel(uint32_t level);
