// Viewports: views of one scene with an orbit camera, for tools, menus and editors.
#pragma once

#include <cstdint>

#include "vision/scene/context.h"

struct T_RASTER;
struct T_TEXTURE;

enum T_VP_FLAGS : uint32_t
{
    VP_FIT_SELECTION  = 0x80,           // centre and fit on the selection
    VP_CASTERS_ALONE  = 0x200,          // RenderViewPortAlpha draws what casts shadows
    VP_CLEAR          = 0x400,
    VP_WIRE_FRAME     = 0x2000,
    VP_TO_TEXTURE     = 0x8000,         // draws into the viewport's texture
    VP_OWN_CONFIG     = 0x20000000,     // the configuration is freed with the viewport
    VP_CAMERA_UPDATED = 0x40000000,
};

constexpr uint16_t VIEW_KIND_FIXED = 8;     // FitViewPort leaves the distance alone

struct T_VP_CONFIG
{
    uint32_t  flags;            // T_VP_FLAGS
    uint32_t  clearColour;
    uint16_t  effects;          // T_EFFECTS
    fvector   centre;           // of the orbit, world
    float     pitch, yaw;       // radians
    float     colourFactors[4]; // kept for the callers, as all words without a comment
    float     distance;         // of the camera from the centre
    uint16_t  word;
    uint16_t  viewKind;
    float     fieldOfView;      // degrees
    float     aperture;         // f-number, for views with a depth of field
    T_BLOOM   bloom;
    uint8_t   lightingMode;
    int8_t    lodBias;          // while this viewport draws
    uint8_t   byte;
};

struct T_VIEWPORT_INIT
{
    T_VP_CONFIG*        config;         // null: one of its own
    t_scene*            scene;
    const T_3D_CONTEXT* context;        // to copy, or null
    const char*         name;           // of the context and the render texture; null: "ViewportContext"
    uint16_t            width, height;  // of the render texture
    t_List*             selection;      // T_NAME_NODE whose data is an object, or null
    uintptr_t           user;
};

struct T_VIEWPORT : t_Node
{
    T_VP_CONFIG* config;
    t_List*      selection;
    t_scene*     scene;
    T_3D_CONTEXT context;
    T_RASTER*    raster;                // these three are owned, or null
    T_TEXTURE*   renderTexture;
    T_TEXTURE*   attachedTexture;
    uintptr_t    user;
};

void        SetDefaultVPConfig(T_VP_CONFIG* config);
T_VIEWPORT* NewViewPort(const T_VIEWPORT_INIT* init);
void        DelViewPort(T_VIEWPORT* viewport);

// --- The camera
void CalcViewPortCamera(T_VIEWPORT* viewport);
void CalcSelectionCenter(T_VIEWPORT* viewport);
void FitViewPort(T_VIEWPORT* viewport, uint32_t mode);      // 0: distance; 1 and 2: height and width of a parallel view

// --- Drawing
void RenderViewPort(T_VIEWPORT* viewport);
void RenderViewPortAlpha(T_VIEWPORT* viewport);             // what the scene covers, into the alpha channel
