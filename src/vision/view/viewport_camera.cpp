// The orbit camera of a viewport, and fitting it to what there is to see.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "vision/scene/bounding_box.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vision/view/viewport.h"
#include "vuzivov/matrix.h"
#include "vuzivov/projection.h"

// Places a camera on an orbit round the configuration's centre and searches for the distance, or
// the height of a parallel view, at which everything shown fits. CalcViewPortCamera turns pitch,
// yaw and distance into the camera's matrix and depth range. The fitting functions change one
// value, measure the result with CalcFitRatio and correct it. They take the centre as it stands,
// so a new selection needs CalcSelectionCenter first. Fitting leaves the viewport's context
// active.
constexpr float STEEPEST_PITCH = 1.5620697f;       // half a degree from straight up or down

// --- What the camera turns round: the selection, or the whole scene

template <class Function>
static void ForEachShown(const T_VIEWPORT* viewport, const Function& function)
{
    const auto visit = [&](t_object* object)
    {
        if (!(object->objectFlags & OBJ_HIDDEN))
            function(object);
    };
    // An empty or missing selection falls back to the scene, but one with nothing except hidden
    // objects doesn't: then nothing is visited. From the scene come just the root's direct
    // children; AddToBounds goes deeper by itself.
    if (viewport->config->flags & VP_FIT_SELECTION && viewport->selection && !IsListEmpty(viewport->selection))
        for (T_NAME_NODE* node : NodesOf<T_NAME_NODE>(*viewport->selection))
            visit(static_cast<t_object*>(node->data));
    else if (viewport->scene)
        for (t_object* object : ChildrenOf(&viewport->scene->root))
            visit(object);
}

void CalcSelectionCenter(T_VIEWPORT* viewport)
{
    fvector  sum = {};
    uint32_t count = 0;
    ForEachShown(viewport, [&](const t_object* object)
    {
        fvector position;
        GetObjectWorldPos(object, &position);
        sum += position;
        ++count;
    });
    // The mean of the positions, whatever the objects' sizes: x of 2 and 6 gives 4. With nothing
    // shown the sum is still zero, so the centre becomes the world's origin without a division by
    // zero.
    viewport->config->centre = count ? sum * (1.0f / count) : sum;
}

// --- The camera

static void SetDepthRange(T_CAMERA* camera, const t_object* root)
{
    constexpr float nearest = 0.01f;
    fvector centre;
    GetObjectWorldPos(root, &centre);
    // How far the root's centre lies ahead of the camera, negative when it is behind.
    const float depth = FDotProduct(centre - PositionOf(camera->matrix), AxisOf(camera->matrix, 2));
    camera->farZ = depth + root->radius;

    // With depth 100 and radius 50, farZ is 150, byFar 0.025 and byScene 50, so wanted is 1. From
    // inside the sphere, with depth 10, byScene is -40 and byFar wins with 0.016.
    const float byFar = std::max(nearest, (camera->farZ * 0.01f + 1.0f) * 0.01f), byScene = depth - root->radius;
    const float wanted = byFar > byScene ? byFar : std::min(byScene, 1.0f);
    // A field of 10 degrees gives 0.176 and moves a wanted 1 out to 5.7. Zero would divide by
    // zero, hence the 1.
    const float widening = camera->fieldOfView != 0.0f ? std::tan(camera->fieldOfView * std::numbers::pi_v<float> / 180.0f) : 1.0f;
    camera->nearZ = wanted / widening;
    if (byScene > nearest)
        camera->nearZ = std::min(camera->nearZ, byScene);       // narrow views don't cut what is nearest
    // Beyond 90 degrees the tangent is negative, and so is nearZ. Written as a negation, the test
    // catches NaN as well.
    if (!(camera->nearZ > 0.0f))
        camera->nearZ = nearest;
    // Keeps the range from being empty or reversed when the whole scene lies behind the camera.
    camera->farZ = std::max(camera->farZ, camera->nearZ * 2.0f);
}

void CalcViewPortCamera(T_VIEWPORT* viewport)
{
    T_VP_CONFIG* config = viewport->config;
    T_CAMERA*    camera = &viewport->context.camera;
    // Looking straight up or down would leave the camera's roll undetermined. The limited value is
    // written back to the configuration.
    config->pitch = std::clamp(config->pitch, -STEEPEST_PITCH, STEEPEST_PITCH);

    FMATRIX turn = *GetIdentityMatrix();
    FMatMakeZYXRot(&turn, 0.0f, config->pitch, config->yaw);
    PositionOf(camera->matrix) = config->centre + AxisOf(turn, 0) * config->distance;
    AimFTarget(&camera->matrix, &config->centre);
    config->flags |= VP_CAMERA_UPDATED;
    // Before the depth range, which reads the camera's field of view.
    Set3DContextFieldOfView(&viewport->context, config->fieldOfView);
    if (viewport->scene)
        SetDepthRange(camera, &viewport->scene->root);
}

// --- Fitting

namespace
{
// Starts inside out, so the first corner replaces every limit. If minX is still above maxX at the
// end, no box was added.
struct T_SCREEN_BOUNDS
{
    float minX = 4.0e6f, minY = 4.0e6f, maxX = -4.0e6f, maxY = -4.0e6f;
    float nearest = 4.0e6f;         // depth
};
}

static void AddToBounds(t_object* object, T_SCREEN_BOUNDS* bounds)
{
    // Leaves out the children too, even those not hidden themselves.
    if (object->objectFlags & OBJ_HIDDEN)
        return;
    if (!(object->objectFlags & OBJ_INHERIT_V))
        for (t_object* child : ChildrenOf(object))
            AddToBounds(child, bounds);
    if (!object->boundingBox)
        return;
    fvector corners[8];
    GetObjectBoxCorners(object, corners);
    for (const fvector& corner : corners)
    {
        T_VERTICE vertex = {.position = corner};
        VRotTransPers(&vertex);
        fvector view;
        // The depth is taken separately, because CalcFitRatio must notice corners behind the
        // camera, whose screen positions mean nothing.
        ApplyFMatrixFV(&CurrentCameraMatrix, &corner, &view);
        bounds->nearest = std::min(bounds->nearest, view.z);
        bounds->minX = std::min(bounds->minX, vertex.screenX);
        bounds->maxX = std::max(bounds->maxX, vertex.screenX);
        bounds->minY = std::min(bounds->minY, vertex.screenY);
        bounds->maxY = std::max(bounds->maxY, vertex.screenY);
    }
}

// 1: what is shown just fills the view but for a small margin; above: it doesn't fit. Below 0 there is nothing to fit.
static float CalcFitRatio(T_VIEWPORT* viewport)
{
    constexpr float margin = 5.0f, farOff = 1000.0f;
    // AddToBounds projects with the matrices of the active context, so this comes before the walk.
    SetActive3DContext(&viewport->context);
    T_SCREEN_BOUNDS bounds;
    ForEachShown(viewport, [&](t_object* object) { AddToBounds(object, &bounds); });
    if (bounds.minX > bounds.maxX)
        return -1.0f;
    if (bounds.nearest < 0.0f)
        return farOff;
    const T_CAMERA& camera = viewport->context.camera;
    // The view reaches equally far to both sides of its centre, so the worse side counts. In a
    // view of 640 by 480, x = 200 and y = 190 give 400 / 635 = 0.63 and 380 / 475 = 0.8: the ratio
    // is 0.8.
    const float     x = std::max(camera.centreX - bounds.minX, bounds.maxX - camera.centreX);
    const float     y = std::max(camera.centreY - bounds.minY, bounds.maxY - camera.centreY);
    const float     width = static_cast<float>(camera.viewport.x1 - camera.viewport.x0),
                    height = static_cast<float>(camera.viewport.y1 - camera.viewport.y0);
    return 2.0f * std::max(x / (width - margin), y / (height - margin));
}

static void FitDistance(T_VIEWPORT* viewport)
{
    constexpr float farthest = 8000.0f, nearest = 0.01f, tolerance = 0.01f;
    float&      distance = viewport->config->distance;
    const float before = distance;
    distance = farthest;
    // Halves the step from 4000 down, 20 rounds at most: nearer while there is room, farther while
    // something doesn't fit. This relies on the ratio falling as the distance grows.
    for (float step = farthest / 2.0f; step > nearest / 2.0f; step /= 2.0f)
    {
        CalcViewPortCamera(viewport);
        const float ratio = CalcFitRatio(viewport);
        if (ratio < 0.0f)
        {
            distance = before;
            break;
        }
        // The camera was just computed for this distance, so nothing is left to do.
        if (std::fabs(ratio - 1.0f) < tolerance)
            return;
        distance = std::clamp(distance + (ratio < 1.0f ? -step : step), nearest, farthest);
    }
    // The distance has changed since the camera was last computed, by the final step or by going
    // back to the old value.
    CalcViewPortCamera(viewport);
}

// The size of a parallel view, which the ratio corrects at once.
static void FitParallelView(T_VIEWPORT* viewport, float smallest)
{
    constexpr float largest = 10000.0f;
    constexpr int   corrections = 8;
    T_CAMERA&       camera = viewport->context.camera;
    camera.height = largest;
    for (int i = 0; i < corrections; ++i)
    {
        const float ratio = CalcFitRatio(viewport);
        if (ratio <= 0.0f)
            return;
        // The picture shrinks as the height grows, so one multiplication nearly hits: 10000 with a
        // ratio of 0.02 gives 200. Further rounds correct what the margin and the limits leave.
        camera.height = std::clamp(camera.height * ratio, smallest, largest);
    }
}

void FitViewPort(T_VIEWPORT* viewport, uint32_t mode)
{
    constexpr float smallestHeight = 1.0f, smallestWidth = 10.0f;
    if (!viewport->scene)
        return;
    // Both parallel modes adjust the camera's height and differ in the smallest value allowed.
    if (mode != 0)
        FitParallelView(viewport, mode == 1 ? smallestHeight : smallestWidth);
    else if (viewport->config->viewKind != VIEW_KIND_FIXED)
        FitDistance(viewport);
}
