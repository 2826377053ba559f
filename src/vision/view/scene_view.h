// The gadget that shows a 3D scene, or one object of it, with a camera that the mouse moves.
//
//     const T_SCENE_VIEW view = {.scene = scene};
//     NewGadget(handler, "", {.type = GADGET_TYPE_SCENE, .base_width = 320, .base_height = 240, .type_data = &view});
//
// Its context menu, if it has one, offers camera modes: items whose codes are T_SCENE_VIEW_MODE. The window gets the
// choice and puts it into the gadget's record.
#pragma once

#include "intuition/gadget/gadget.h"
#include "vision/view/viewport.h"

enum T_SCENE_VIEW_MODE : uint32_t
{
    SCENE_VIEW_ORBIT  = 0,          // left button: round the centre; right: nearer and farther; middle: sideways
    SCENE_VIEW_TURN   = 3,          // the camera turns on the spot
    SCENE_VIEW_TRAVEL = 4,          // it flies ahead while a button is held, and the pointer steers
};

// The init record's type data points at one of these; it is copied.
struct T_SCENE_VIEW
{
    t_scene*        scene;          // may be null
    T_VP_CONFIG*    config;         // null: one of its own
    t_object*       object;         // shown alone in place of the scene, once
    T_MATERIAL*     material;       // for that object, or null
    uint32_t        mode;           // T_SCENE_VIEW_MODE
    float           rotationSpeed;  // 0 counts as 1, as the next one
    float           travelSpeed;
    t_GadgetDisplay after;          // called after drawing

    // The gadget's own
    T_VIEWPORT*     viewport;
    t_List          activeObjects;  // "active objects", the viewport's selection
    bool            moved;          // since the button went down
    float           dragX, dragY;   // last movement
    uint16_t        dragAction;     // of the button held
    uint32_t        travelTime;     // when the camera last flew on, microseconds
};

inline T_SCENE_VIEW* SceneViewOf(const t_gadget* gadget)
{
    return static_cast<T_SCENE_VIEW*>(gadget->data);
}

void    AddSceneViewGadget();       // to the gadget types
t_Node* InitSceneView(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
