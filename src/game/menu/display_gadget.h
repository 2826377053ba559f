// The "3d display" gadget: a scene that turns slowly, and that the mouse turns (left button), zooms (right) and pans (both).
#pragma once

#include <cstdint>

#include "exec/core/types.h"
#include "intuition/gadget/gadget.h"
#include "intuition/input/mouse.h"

struct t_scene;
struct T_TITLE_VEHICLE;
struct T_VIEWPORT;

constexpr uint16_t GADGET_KIND_3D_DISPLAY = 61;
constexpr uint32_t STAGE_COLOUR           = 0xFF1E1E1E;     // behind the scene

enum T_3D_DISPLAY_FLAGS : uint16_t
{
    DISPLAY_PASSIVE        = 0x1,       // takes no input
    DISPLAY_BLACK_FRAME    = 0x4,
    DISPLAY_TURNTABLE      = 0x10,      // the objects turn
    DISPLAY_ORBIT          = 0x20,      // the camera does, and the mouse may turn and zoom
    DISPLAY_PAN            = 0x40,
    DISPLAY_THROW          = 0x80,      // a release in motion leaves it spinning
    DISPLAY_SCENE          = 0x100,     // what is shown: a t_scene,
    DISPLAY_SCENE_LIST     = 0x200,     // the entry at the index of a list of them,
    DISPLAY_TITLE_VEHICLES = 0x400,     // or of a list of title vehicles
    DISPLAY_FADE_MENU      = 0x2000,    // menuAlpha falls while the mouse drags
    DISPLAY_FROZEN         = 0x8000,    // the next frame doesn't follow the mouse
};

enum T_DRAG_MODE : uint8_t
{
    DRAG_NONE, DRAG_ZOOM, DRAG_ROTATE, DRAG_PAN,
};

struct T_3D_DISPLAY
{
    void*           object;
    uint32_t        index;
    uint16_t        flags;              // T_3D_DISPLAY_FLAGS
    T_VIEWPORT*     view;
    const t_scene*  aimedAt;            // the view was set up for this one
    float           distanceFactor;     // times the target's radius; 0: the view is fitted to the scene
    float           radius;             // of the target, metres

    T_DRAG_MODE     drag;
    T_POINT         press, last;        // of the pointer
    int16_t         lastMove;           // pixels to the right in the last frame
    float           pressYaw, pressDistance;

    float           spin;               // radians in 1/60 s
    bool            autoTilt;           // pitch and spin return to their usual values
    float           zoomStep;           // metres nearer in 1/60 s,
    float           nearestDistance;    // down to this
    float           trailLength;        // radians that the view's trail reaches back
    uint8_t         trailPasses;        // pictures that it is made of; 0: none
    uint8_t         menuAlpha;          // for what is drawn over the scene
    t_GadgetDisplay after;              // draws that; may be null
};

inline T_3D_DISPLAY* DisplayOf(const t_gadget* gadget)
{
    return static_cast<T_3D_DISPLAY*>(gadget->data);
}

// The rectangle counts in the window's user area. It goes with its window.
t_gadget* Game_New3DDisplayGadget(t_Window* window, const T_RPOS& rect, void* object, float distanceFactor, uint32_t index, uint16_t flags,
                                  uint32_t identifier);
void      Game_Remove3DDisplayGadget(t_Window* window);
uint32_t  Game_Control3DDisplayGadget(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);      // its input function

// Now, from where the camera stands at first; the gadget's own view stays as it is.
void Game_DrawStillView(t_gadget* gadget, t_scene* scene);

// --- With DISPLAY_TITLE_VEHICLES. Showing one makes the local player's configuration of that truck the current one.
T_TITLE_VEHICLE* Game_ShownTitleVehicle(const t_gadget* gadget);        // null of an empty list
void             Game_SelectTitleVehicle(t_gadget* gadget);             // loads the one at the index, and shows it with its skin
void             Game_ShowTitleVehicle(t_gadget* gadget, bool withSkin);
void             Game_PreviousTitleVehicle(t_gadget* gadget);           // these two go round
void             Game_NextTitleVehicle(t_gadget* gadget);
