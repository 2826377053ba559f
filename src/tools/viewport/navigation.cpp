/*
 * Turns mouse drags and wheel notches into camera moves. A T_DRAG_STEP goes to the orbit, pan or
 * zoom function, which changes yaw, pitch, centre or distance in the viewport's config and then
 * has CalcViewPortCamera rebuild the camera from them. Taking over a listed camera works the other
 * way, deriving the orbit from a matrix.
 */
#include "tools/viewport/navigation.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "intuition/input/mouse.h"
#include "intuition/window/message.h"
#include "vision/scene/scene.h"
#include "vision/view/picking.h"
#include "vision/view/viewport.h"
#include "vuzivov/matrix.h"

T_DRAG_STEP TakeDragStep(t_Window* window)
{
    // The release may still wait in the queue: the pointer is the user's again.
    if (GetMouseButtons() == 0)
        return {};

    int16_t dx, dy, x, y;
    GetMouseRelClickXY(&dx, &dy);
    GetMouseClickXY(&x, &y);
    HideMouse(window);
    // Putting the pointer back makes the next reading a step and not a running total: moves of 12
    // and then 5 pixels give 12 and 5, not 12 and 17.
    if (dx != 0 || dy != 0)
        SetMouseXY(x, y);
    return {dx, dy};
}

T_DRAG_STEP WheelStep(uint32_t action)
{
    constexpr int32_t notch = 50;
    return {0, action == ACT_WHEEL_UP ? -notch : notch};
}

// --- The camera

static float TurnOf(int32_t pixels, float speed)
{
    return -static_cast<float>(pixels) * speed;
}

void OrbitViewPort(T_VIEWPORT* viewport, T_DRAG_STEP step, float speed)
{
    viewport->config->yaw += TurnOf(step.dx, speed);
    viewport->config->pitch += TurnOf(step.dy, speed);
    CalcViewPortCamera(viewport);
}

float PanScaleOf(const T_VIEWPORT* viewport)
{
    constexpr float share = 0.1f;
    // At distance 20 a radian of drag pans 2 metres. The lower limit keeps panning possible very
    // close to the centre.
    return std::max(viewport->config->distance * share, NEAREST_ORBIT);
}

void PanViewPort(T_VIEWPORT* viewport, T_DRAG_STEP step, float speed)
{
    const FMATRIX& camera = viewport->context.camera.matrix;
    const fvector  way = AxisOf(camera, 0) * TurnOf(step.dx, speed) + AxisOf(camera, 1) * TurnOf(step.dy, speed);
    viewport->config->centre += way * PanScaleOf(viewport);
    CalcViewPortCamera(viewport);
}

void ZoomViewPort(T_VIEWPORT* viewport, T_DRAG_STEP step, float speed)
{
    float& distance = viewport->config->distance;
    // TurnOf is negative for a drag down, which therefore moves away: 50 pixels at speed 0.001
    // take distance 10 to 10.5.
    distance = std::max(distance - TurnOf(step.dy, speed) * distance, NEAREST_ORBIT);
    CalcViewPortCamera(viewport);
}

// The orbit that passes through the camera's place, so that the first drag goes on from this view.
static void OrbitFromCamera(T_VIEWPORT* viewport)
{
    T_VP_CONFIG*   config = viewport->config;
    const FMATRIX& camera = viewport->context.camera.matrix;
    const fvector &eye = PositionOf(camera), &forward = AxisOf(camera, 2);
    // Measures the old centre along the view direction; at least 1 keeps the new centre in front
    // even if the old one lay behind the camera.
    config->distance = std::max(FDotProduct(config->centre - eye, forward), 1.0f);
    config->centre = eye + forward * config->distance;
    config->yaw = std::atan2(-forward.y, -forward.x);
    // Rounding can push forward.z just past 1, where asin has no result.
    config->pitch = std::asin(std::clamp(forward.z, -1.0f, 1.0f));
}

bool SetViewPortFrom3DContextList(T_VIEWPORT* viewport, const t_List* contexts, uint32_t number)
{
    if (number >= CountListEntries(contexts))
        return false;

    auto* source = static_cast<T_3D_CONTEXT*>(StepListEntries(contexts, number));
    // Brings the source's position up to date before its matrix is copied; OrbitFromCamera later
    // reads that copy.
    CalcContextPos(source, source->attachedTo, source->target);

    T_CAMERA& camera = viewport->context.camera;
    camera.matrix = source->camera.matrix;
    camera.nearZ = source->camera.nearZ;
    camera.farZ = source->camera.farZ;
    camera.fieldOfView = viewport->config->fieldOfView = source->camera.fieldOfView;
    viewport->config->viewKind = VIEW_KIND_FIXED;
    OrbitFromCamera(viewport);
    return true;
}

// --- What is there to see

bool PickInViewPort(T_VIEWPORT* viewport, int16_t x, int16_t y, T_COLSCAN_INFO* hit)
{
    *hit = {.x = x, .y = y, .mode = PICK_TRIANGLES, .flagsMask = OBJ_HIDDEN};
    // Without a scene the result is false, though hit has already been reset.
    return viewport->scene && GetObjectUnderPoint(hit, viewport->scene, &viewport->context);
}

void FitViewPortToObject(T_VIEWPORT* viewport, t_object* object)
{
    t_List alone;
    InitList(&alone, "selection", DelNameNode, 0);
    NewNameTail(&alone, object->name, object);

    // A one-entry list stands in for the selection during the fit. Selection and flags must be
    // restored before returning, because the list lives on this stack frame.
    t_List* const  selection = std::exchange(viewport->selection, &alone);
    const uint32_t flags = std::exchange(viewport->config->flags, viewport->config->flags | VP_FIT_SELECTION);
    CalcSelectionCenter(viewport);
    FitViewPort(viewport, 0);
    viewport->config->flags = flags;
    viewport->selection = selection;
    EmptyList(&alone, 0);
}
