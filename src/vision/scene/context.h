// A 3D context: a camera with its view on the screen. Before a scene is drawn or points are projected, its context is
// made active; the projection state of vuzivov then describes that view until another becomes active.
#pragma once

#include <cstdint>

#include "exec/core/types.h"
#include "vision/render/post_process.h"
#include "vision/scene/object.h"
#include "vuzivov/vector.h"

struct T_FOG;
struct T_COLLISION_TRIANGLE;

enum T_VIEW_PLANE : uint32_t { PLANE_RIGHT, PLANE_LEFT, PLANE_BOTTOM, PLANE_TOP, PLANE_FAR, PLANE_NEAR, VIEW_PLANES };

// Lights and render nodes have one too.
struct T_CAMERA
{
    FMATRIX matrix;                 // rows 0 to 2 the axes: right, down the screen, forward; then the position in the world
    FMATRIX view;                   // its inverse
    float   fieldOfView;            // degrees, vertical; 0: a parallel view
    float   nearZ, farZ;            // metres
    float   width, height;          // of the viewport, pixels; the height is also the size of a parallel view, metres
    int16_t centreX, centreY;       // pixels
    T_RECT  viewport;               // pixels
    FPLANE  planes[VIEW_PLANES];    // normals point into the view
};

enum T_CONTEXT_FLAGS : uint32_t
{
    CONTEXT_UPDATE_MAPS   = 0x1,     // dynamic shadow and environment maps are refreshed for this view
    CONTEXT_TOP_LEFT      = 0x2,     // one quarter of the view, at twice the scale: for pictures made of four tiles
    CONTEXT_TOP_RIGHT     = 0x4,
    CONTEXT_BOTTOM_LEFT   = 0x8,
    CONTEXT_BOTTOM_RIGHT  = 0x10,
    CONTEXT_CASTERS_ALONE = 0x20,    // what casts no shadow is left out
    CONTEXT_MAP           = 0x40,    // of a shadow or environment map: objects in it don't count as drawn
};

struct T_3D_CONTEXT : T_SCENE_ITEM
{
    T_CAMERA         camera;
    FMATRIX          localMatrix;           // of the camera, relative to the parent object
    fvector          aim;                   // in the target object's space
    t_object*        attachedTo;            // these four may be null
    t_object*        target;
    t_object*        hidden;                // not drawn in this view
    T_FOG*           fog;                   // in place of the scene's
    float            bank;                  // degrees
    uint32_t         contextFlags;          // T_CONTEXT_FLAGS
    T_RENDER_NODE*   nearestEnvironment;    // the dynamic environment map chosen for this view
    T_DEPTH_OF_FIELD depthOfField;
    FMATRIX          lastViewProjection;    // of the frame before
    float            motionBlurScale;
};

// --- Setting up
void SetDefault3DContext(T_3D_CONTEXT* context);            // leaves the resource header, texts and animation alone
void SetDefaultCamera(T_CAMERA* camera);
void Copy3DContext(T_3D_CONTEXT* destination, const T_3D_CONTEXT* source);     // the view alone: no name, texts or animation
void Set3DContextFromRpos(const T_RPOS* viewport, T_3D_CONTEXT* context);
void Set3DContextFromRect(const T_RECT* viewport, T_3D_CONTEXT* context);
void Set3DContextFieldOfView(T_3D_CONTEXT* context, float degrees);

// Places the camera by the object that it hangs on, and aims it at the target. Either may be null.
void CalcContextPos(T_3D_CONTEXT* context, const t_object* attachedTo, const t_object* target);

// --- Drawing through it
void SetActive3DContext(T_3D_CONTEXT* context);        // null: no context is active
void SetCameraViewport(const T_CAMERA* camera);        // on the card, also beyond the screen's edges; clearing leaves another

void Calc3DContextView(T_CAMERA* camera, FMATRIX* out);
void Calc3DContextProjection(const T_CAMERA* camera, FMATRIX* out);
void Calc3DContextViewProjection(T_CAMERA* camera, FMATRIX* out);  // with y down the screen
void Calc3DContextPosition(T_3D_CONTEXT* context);                 // this frame's view becomes the last one: no motion blur
void CalcFrustumPlanes(T_CAMERA* camera);

// What the active context left behind, beside vuzivov's projection state.
struct T_VIEW_STATE
{
    FMATRIX worldToScreen;          // what total_mat is for an object that stands in the world
    FMATRIX viewProjection;         // the same with y up: the programs' matrix
    FMATRIX lastViewProjection;     // of the frame before
    float   farZ;
};
extern T_VIEW_STATE ViewState;

// --- Spheres against the view planes
uint32_t SphereInFrustum(const T_CAMERA* camera, const fvector* centre, float radius);     // T_VISIBILITY
bool     SphereTouchesFrustum(const T_CAMERA* camera, const fvector* centre, float radius);

// --- Onto the ground under a point. Without ground nothing changes and the answer is null.
const T_COLLISION_TRIANGLE* DropContextOnGround(const t_scene* scene, T_3D_CONTEXT* context, const fvector* point, float height);
const T_COLLISION_TRIANGLE* DropObjectOnGround(const t_scene* scene, t_object* object, const fvector* point, float height);
