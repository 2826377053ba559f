// The gadget that shows a 3D scene, or one object of it, with a camera that the mouse moves round it.
#pragma once

#include "intuition/gadget/gadget.h"
#include "vision/viewport.h"

enum T_SCENE_VIEW_MODE : uint32_t
{
    SCENE_VIEW_ORBIT  = 0,
    SCENE_VIEW_TURN   = 3,
    SCENE_VIEW_TRAVEL = 4,
};

constexpr uint32_t SCENE_VIEW_PAN_IN_VIEW = 0x4000;     // camera flag: the target moves in view space

// The init record's type data points at one of these; it is copied.
struct T_SCENE_VIEW
{
    t_scene*        scene;              // may be null
    T_VP_CONFIG*    config;             // null: one of its own
    t_object*       object;             // shown alone in place of the scene, once
    T_MATERIAL*     material;           // for that object, or null
    uint32_t        mode;               // T_SCENE_VIEW_MODE
    uint32_t        cameraFlags;
    float           rotationSpeed;      // 0 counts as 1, as the next one
    float           travelSpeed;
    t_GadgetDisplay after;              // called after drawing

    // The gadget's own
    T_VIEWPORT*     viewport;
    t_List          activeObjects;      // "active objects"
    bool            moved;              // dragged since the button went down
    float           dragX, dragY;       // last movement
    uint32_t        dragAction;         // of the button held
};

void    AddSceneViewGadget();           // to the gadget types
t_Node* InitSceneView(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
