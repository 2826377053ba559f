// 3D contexts: their settings, where the camera stands, and making one active.
#include "vision/scene/context.h"

#include <algorithm>

#include "picasso/display/clip.h"
#include "picasso/display/render_state.h"
#include "vision/collision/collision_query.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"
#include "vuzivov/projection.h"

// Written by SetActive3DContext and left as it was when no context is active.
T_VIEW_STATE ViewState;

constexpr float USUAL_NEAR = 0.3f, USUAL_FAR = 8000.0f, USUAL_FIELD_OF_VIEW = 45.0f;

// --- Settings

static void PlaceViewport(T_CAMERA* camera, const T_RECT& viewport)
{
    // Width and height are not touched; the aspect is taken from the viewport itself. A viewport
    // from 0 to 640 has its centre at 320.
    camera->viewport = viewport;
    camera->centreX = static_cast<int16_t>((viewport.x0 + viewport.x1) >> 1);
    camera->centreY = static_cast<int16_t>((viewport.y0 + viewport.y1) >> 1);
}

void SetDefaultCamera(T_CAMERA* camera)
{
    *camera = {.matrix = *GetIdentityMatrix(), .view = *GetIdentityMatrix(), .fieldOfView = USUAL_FIELD_OF_VIEW,
               .nearZ = USUAL_NEAR, .farZ = USUAL_FAR};
    // The viewport is the clip rectangle of the moment, so the clip has to be set before this
    // call. Fields not named above become zero.
    T_RECT clip;
    GetClip(&clip);
    PlaceViewport(camera, clip);
    camera->width = static_cast<float>(clip.x1 - clip.x0);
    camera->height = static_cast<float>(clip.y1 - clip.y0);
}

void SetDefault3DContext(T_3D_CONTEXT* context)
{
    SetDefaultCamera(&context->camera);
    context->localMatrix = *GetIdentityMatrix();
    context->aim = {};
    context->attachedTo = context->target = context->hidden = nullptr;
    context->fog = nullptr;
    context->bank = 0.0f;
    context->contextFlags = CONTEXT_UPDATE_MAPS;
    context->nearestEnvironment = nullptr;
    InitDepthOfFieldBlock(&context->depthOfField);
    context->lastViewProjection = *GetIdentityMatrix();
    context->motionBlurScale = 0.0f;
}

void Copy3DContext(T_3D_CONTEXT* destination, const T_3D_CONTEXT* source)
{
    // The resource part is saved, overwritten with the rest and put back, so fields added to the
    // context later are copied without a change here. Pointers are copied as they are: both
    // contexts then refer to the same objects and fog.
    const T_SCENE_ITEM own = *destination;
    *destination = *source;
    static_cast<T_SCENE_ITEM&>(*destination) = own;
}

void Set3DContextFromRect(const T_RECT* viewport, T_3D_CONTEXT* context)
{
    PlaceViewport(&context->camera, *viewport);
}

void Set3DContextFromRpos(const T_RPOS* viewport, T_3D_CONTEXT* context)
{
    const T_RECT corners = {viewport->x, viewport->y, static_cast<int16_t>(viewport->x + viewport->w),
                            static_cast<int16_t>(viewport->y + viewport->h)};
    PlaceViewport(&context->camera, corners);
}

void Set3DContextFieldOfView(T_3D_CONTEXT* context, float degrees)
{
    context->camera.fieldOfView = degrees;
}

// --- Place

void CalcContextPos(T_3D_CONTEXT* context, const t_object* attachedTo, const t_object* target)
{
    // With neither object the camera's matrix stays as it is; the local matrix is not copied into
    // it.
    if (!attachedTo && !target)
        return;
    FMATRIX parent;
    CalcParentMatrix(attachedTo, &parent);
    MulFMatrix(&parent, &context->localMatrix, &context->camera.matrix);
    if (!target)
        return;
    FMATRIX placement;
    fvector aim;
    GetObjectPlacement(target, &placement);
    // The aim is given in the target's space and has to be in the world's before the camera can be
    // turned to it.
    ApplyFMatrixFV(&placement, &context->aim, &aim);
    // Comes last, since the direction depends on the position that the multiplication above has
    // set.
    AimFTarget(&context->camera.matrix, &aim);
}

// The point's height less its way along the vertical to the triangle found.
static const T_COLLISION_TRIANGLE* DropOnGround(const t_scene* scene, const fvector* point, float height, FMATRIX* placement)
{
    T_PROBE probe;
    InitRayQuery(&probe);
    probe.mWorldPos = *point;
    FMATRIX contact;
    const T_COLLISION_TRIANGLE* triangle = OctreeRayCast(&probe, scene, &contact, nullptr);
    // The depth is measured along the contact's third axis; dividing by that axis's z gives the
    // vertical way. A depth of 1.6 with z 0.8 is 2 down, so from a point at 10 with height 1.7 the
    // result is 9.7. The orientation is kept.
    if (triangle)
        PositionOf(*placement) = {point->x, point->y, point->z - probe.depth / AxisOf(contact, 2).z + height};
    return triangle;
}

const T_COLLISION_TRIANGLE* DropContextOnGround(const t_scene* scene, T_3D_CONTEXT* context, const fvector* point, float height)
{
    // Writes the world matrix and not the local one, so a later CalcContextPos with a parent or
    // target replaces this position.
    return DropOnGround(scene, point, height, &context->camera.matrix);
}

const T_COLLISION_TRIANGLE* DropObjectOnGround(const t_scene* scene, t_object* object, const fvector* point, float height)
{
    return DropOnGround(scene, point, height, &object->relativeMatrix);
}

// --- Activation

// For pictures made of four tiles: twice the scale, and one quarter moved into the middle.
static void SelectQuarter(uint32_t flags, FMATRIX* projection)
{
    struct T_QUARTER { uint32_t flag; float x, y; };
    constexpr T_QUARTER quarters[] = {
        {CONTEXT_TOP_LEFT, 1.0f, -1.0f}, {CONTEXT_BOTTOM_LEFT, 1.0f, 1.0f}, {CONTEXT_TOP_RIGHT, -1.0f, -1.0f},
        {CONTEXT_BOTTOM_RIGHT, -1.0f, 1.0f}};
    for (const T_QUARTER& quarter : quarters)
    {
        if (!(flags & quarter.flag))
            continue;
        FMATRIX part = *GetIdentityMatrix();
        // Scales by 2 and shifts by 1 after the projection. For the top left, x from -1 to 0
        // becomes -1 to 1, and y from 0 to 1 becomes -1 to 1.
        part.m[0] = part.m[5] = 2.0f;
        part.m[12] = quarter.x;
        part.m[13] = quarter.y;
        MulFMatrix(&part, projection, projection);
        // One quarter at most: with several flags set, the first in the table counts. With none,
        // the projection is unchanged.
        return;
    }
}

void SetCameraViewport(const T_CAMERA* camera)
{
    const T_RECT& viewport = camera->viewport;
    // An empty viewport still gets a width and height of 1.
    SetViewport(viewport.x0, viewport.y0, std::max(viewport.x1 - viewport.x0, 1), std::max(viewport.y1 - viewport.y0, 1));
}

static void ActivateCamera(T_CAMERA* camera)
{
    const T_RECT& viewport = camera->viewport;
    // Also refreshes the camera's own view matrix. SetActive3DContext multiplies by
    // CurrentCameraMatrix later, so this has to be done before.
    Calc3DContextView(camera, &CurrentCameraMatrix);
    CalcFrustumPlanes(camera);
    near_z = camera->nearZ;
    ViewState.farZ = camera->farZ;
    // Half the size in pixels, for coordinates from -1 to 1 about the centre: 320 for a width of
    // 640.
    gtecam_scalex = static_cast<float>((viewport.x1 - viewport.x0) >> 1);
    gtecam_scaley = static_cast<float>((viewport.y1 - viewport.y0) >> 1);
    SetGeomOffset(camera->centreX, camera->centreY);
    SetClip(viewport.x0, viewport.y0, viewport.x1, viewport.y1);
    SetCameraViewport(camera);
}

void SetActive3DContext(T_3D_CONTEXT* context)
{
    _VisionBase.context = context;
    // The matrices, clip and viewport of the former context stay in force.
    if (!context)
        return;
    ActivateCamera(&context->camera);

    constexpr FMATRIX mirrorY = {{1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};
    Calc3DContextProjection(&context->camera, &proj_mat);
    // The camera's y axis points down the screen, while the projection for the card has y up.
    proj_mat.m[5] = -proj_mat.m[5];
    // Before the products below, so that drawing and points projected on the processor show the
    // same quarter.
    SelectQuarter(context->contextFlags, &proj_mat);
    MulFMatrix(&proj_mat, &CurrentCameraMatrix, &ViewState.viewProjection);
    // Turns y down the screen again, for positions in pixels.
    MulFMatrix(&mirrorY, &ViewState.viewProjection, &ViewState.worldToScreen);
    total_mat = ViewState.worldToScreen;
    ViewState.lastViewProjection = context->lastViewProjection;
    SetViewMatrix(&CurrentCameraMatrix);
    SetProjectionMatrix(&proj_mat);
}
