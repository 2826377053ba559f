// Where a view's camera stands in each frame. Cameras of a car are given in its axes: +x left, +y back, +z up.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "dynamics/device/device.h"
#include "dynamics/world.h"
#include "exec/Platform/main_thread.h"
#include "exec/exec_base.h"
#include "game/game_base.h"
#include "game/view/view_internal.h"
#include "intuition/window/window.h"
#include "vehicles/car.h"
#include "vuzivov/matrix.h"
#include "vuzivov/quaternion.h"

constexpr float PI = std::numbers::pi_v<float>;
constexpr float DEGREE = PI / 180.0f;

// Shares of the way that are made up in 1/60 s.
constexpr float EYE_SMOOTHING   = 0.11f;
constexpr float TILT_SMOOTHING  = 0.02f;
constexpr float CHASE_SMOOTHING = 0.1f;
constexpr float LOOK_SMOOTHING  = 0.2f;

namespace
{
// How far smoothed values get in this frame: at a cut all the way, in a pause nowhere.
class cSmoothing
{
public:
    explicit cSmoothing(bool isCut) : m_isCut(isCut)
    {
        constexpr float stepMicroseconds = 1e6f * STEP_TIME;
        const float     shown = _ExecBase.capture ? 1.0f : static_cast<float>(MainLoop.displayFrameTime) / stepMicroseconds;
        m_steps = DynamicsWorld->flags & DYN_PAUSED ? 0.0f : shown;
    }

    float Share(float perStep) const { return m_isCut ? 1.0f : std::min(perStep * m_steps, 1.0f); }

private:
    bool  m_isCut;
    float m_steps;
};

struct T_GAZE
{
    float up, left, roll;       // radians from straight ahead
};
}

static FMATRIX MakeCameraMatrix(const fvector& position, const T_GAZE& gaze)
{
    constexpr FMATRIX ahead = {{-1, 0, 0, 0, 0, 0, -1, 0, 0, -1, 0, 0, 0, 0, 0, 1}};
    FMATRIX           rolled = *GetIdentityMatrix(), turned = *GetIdentityMatrix(), matrix;
    FMatMakeYRot(&rolled, gaze.roll);
    FMatMakeZYXRot(&turned, -gaze.up, 0.0f, gaze.left);
    MulFMatrix(&rolled, &ahead, &matrix);
    MulFMatrix(&turned, &matrix, &matrix);
    PositionOf(matrix) = position;
    return matrix;
}

// --- What moves the gaze

static bool IsInLoop(const cCar* car)
{
    const T_TRACK_INFO* point = car->dashboard.shown.track.point;
    return point && point->type == SECTION_LOOP;
}

// In a loop the road lies above the bonnet.
static float CalcWantedTilt(const cCar* car)
{
    constexpr float       most = 15.0f * DEGREE, perSpeed = 0.1f;
    const T_CAR_READINGS& shown = car->dashboard.shown;
    if (!IsInLoop(car) || shown.speed >= 0.0f)
        return 0.0f;
    const float along = -FDotProduct(AxisOf(car->model->relativeMatrix, 1), shown.track.point->direction);
    return -most * std::clamp(perSpeed * -shown.speed * along, 0.0f, 1.0f);
}

static uint32_t LookButtonsOf(const T_XGAME_HANDLER* view)
{
    return view->view == VIEW_PLAYER ? _GameBase.views.requests[view->slot].buttons.load() : 0;
}

static float CalcWantedLook(const T_XGAME_HANDLER* view)
{
    constexpr float aside = 70.0f * DEGREE;
    const uint32_t  buttons = LookButtonsOf(view);
    return (buttons & CAR_BUTTON_LOOK_LEFT ? aside : 0.0f) - (buttons & CAR_BUTTON_LOOK_RIGHT ? aside : 0.0f);
}

static T_GAZE ReadHeadTracker(const T_PLAYER* player)
{
    constexpr float radiansPerUnit = 0.0001f;
    t_device*       tracker = player && player->graphics.flags & GRAPHICS_HEAD_TRACKING ? FindDevice("HeadTracking") : nullptr;
    if (!tracker)
        return {};
    GetDeviceValue(tracker, 0);
    const auto angle = [tracker](int axis) { return static_cast<float>(tracker->axes[axis].value) * radiansPerUnit; };
    return {.up = -angle(0), .left = angle(2), .roll = angle(1)};
}

// --- Cameras that go with the car

static void PlaceInCab(T_XGAME_HANDLER* view)
{
    constexpr float    headsDroop = 8.0f * DEGREE;
    const cCarDisplay& display = view->car->display;
    const bool         isOnHead = view->kind == CAMERA_HEAD && display.head;
    T_GAZE             gaze = ReadHeadTracker(PlayerOf(view));
    gaze.up += (isOnHead ? headsDroop : 0.0f) - view->tilt;
    gaze.left += view->look;

    FMATRIX& matrix = view->context.camera.matrix;
    matrix = MakeCameraMatrix(isOnHead ? view->eye - display.headRest : view->eye, gaze);
    if (isOnHead)
        MulFMatrix(&display.head->relativeMatrix, &matrix, &matrix);
    MulFMatrix(&display.model->relativeMatrix, &matrix, &matrix);
    if (isOnHead && !view->context.hidden)
        view->context.hidden = display.head;
}

// A cab has no rear window: the look back is from the car's tail.
static void PlaceLookingBack(T_XGAME_HANDLER* view)
{
    const t_object* model = view->car->model;
    const fvector   tail = model->centre.position + fvector{0, model->halfExtents.y, 0};
    const FMATRIX   onCar = MakeCameraMatrix(tail, {.left = PI});
    MulFMatrix(&model->relativeMatrix, &onCar, &view->context.camera.matrix);
}

// The car's place, turned right side up when it lies on its roof: a camera above that would film from below the ground.
static FMATRIX UprightPlaceOf(const cCar* car)
{
    FMATRIX place = car->model->relativeMatrix;
    if (AxisOf(place, 2).z < 0.0f && !IsInLoop(car))
    {
        AxisOf(place, 0) = -AxisOf(place, 0);
        AxisOf(place, 2) = -AxisOf(place, 2);
    }
    return place;
}

// The car's place with an orientation that follows the car's own: a camera on it swings out in bends.
static FMATRIX FollowCar(T_XGAME_HANDLER* view, float share)
{
    const FMATRIX     car = UprightPlaceOf(view->car);
    const FQUATERNION orientation = FMatrixToQuat(&car);
    if (share < 1.0f)
        SlerpFQuaternion(&view->chase, &orientation, share, &view->chase);
    else
        view->chase = orientation;
    NormaliseFQuaternion(&view->chase, &view->chase);

    FMATRIX carrier;
    QuatToFMatrix(&view->chase, &carrier);
    PositionOf(carrier) = PositionOf(car);
    return carrier;
}

static void PlaceChasing(T_XGAME_HANDLER* view, const cSmoothing& smoothing)
{
    constexpr float down = 3.0f * DEGREE, sinking = 0.7f;
    const fvector   place = view->eye + fvector{0, 0, view->tilt * view->eye.y * sinking};
    const FMATRIX   carrier = FollowCar(view, smoothing.Share(CHASE_SMOOTHING));
    FMATRIX         swing = *GetIdentityMatrix(), &matrix = view->context.camera.matrix;
    FMatMakeZRot(&swing, view->look);
    matrix = MakeCameraMatrix(place, {.up = -down - view->tilt});
    MulFMatrix(&swing, &matrix, &matrix);
    MulFMatrix(&carrier, &matrix, &matrix);
}

static void PlaceInOrbit(T_XGAME_HANDLER* view, const cSmoothing& smoothing)
{
    constexpr fvector clearance = {0.0f, 5.0f, 1.0f};       // beyond the car's own length and height
    const t_object*   model = view->car->model;
    const FMATRIX     carrier = FollowCar(view, smoothing.Share(view->orbitSmoothing));
    const fvector     middle = MovePoint(model->relativeMatrix, model->centre.position);
    PositionOf(view->context.camera.matrix) = MovePoint(carrier, clearance + fvector{0, model->halfExtents.y, model->halfExtents.z} * 2.0f);
    AimFTarget(&view->context.camera.matrix, &middle);
}

static void PlaceCarCamera(T_XGAME_HANDLER* view)
{
    constexpr float  focus = 10.0f, cabFocus = 100.0f, cabAperture = 4000.0f;      // from the cab all is sharp
    const cSmoothing smoothing(view->isCut);
    view->eye += (PositionOf(view->camera->camera.matrix) - view->eye) * smoothing.Share(EYE_SMOOTHING);
    view->tilt += (CalcWantedTilt(view->car) - view->tilt) * smoothing.Share(TILT_SMOOTHING);
    view->look += (CalcWantedLook(view) - view->look) * smoothing.Share(LOOK_SMOOTHING);

    if (LookButtonsOf(view) & CAR_BUTTON_REAR_VIEW)
        PlaceLookingBack(view);
    else if (IsInsideCar(view))
        PlaceInCab(view);
    else if (view->kind == CAMERA_CHASE)
        PlaceChasing(view, smoothing);
    else if (view->kind == CAMERA_ORBIT)
        PlaceInOrbit(view, smoothing);
    else
        MulFMatrix(&view->car->model->relativeMatrix, &view->camera->camera.matrix, &view->context.camera.matrix);

    const bool isInside = IsInsideCar(view);
    SetDepthOfField(&view->context.depthOfField, isInside ? cabFocus : focus, isInside ? cabAperture : view->camera->depthOfField.aperture,
                    view->context.camera.fieldOfView * DEGREE);
}

// --- Any camera

// Trucks of one kind share their cameras, which name a part of the model that all are copied from.
static t_object* HiddenPart(const T_XGAME_HANDLER* view)
{
    t_object* part = view->camera ? view->camera->hidden : nullptr;
    auto*     own = part ? static_cast<t_object*>(FindResourceInTree(view->car->model->subResources.head, part->name)) : nullptr;
    return own ? own : part;
}

static void TakeCameraSettings(T_XGAME_HANDLER* view)
{
    T_3D_CONTEXT& context = view->context;
    SetDefaultCamera(&context.camera);
    if (const T_3D_CONTEXT* camera = view->camera)
    {
        context.camera.fieldOfView = camera->camera.fieldOfView;
        context.camera.nearZ = camera->camera.nearZ;
        context.camera.farZ = camera->camera.farZ;
    }
    context.hidden = HiddenPart(view);
    Set3DContextFromRpos(&view->window->user, &context);
}

// Cameras are set for a wide screen. A still wider view, as half of one is, shows no more to the sides than this.
static void LimitWidth(T_CAMERA* camera)
{
    constexpr float widestAspect = 2.4f;
    const float     aspect = static_cast<float>(camera->viewport.x1 - camera->viewport.x0) /
                             static_cast<float>(camera->viewport.y1 - camera->viewport.y0);
    if (aspect > widestAspect && std::isfinite(aspect))
        camera->fieldOfView = 2.0f * std::atan(std::tan(camera->fieldOfView * DEGREE / 2.0f) * std::sqrt(widestAspect / aspect)) / DEGREE;
}

// A viewer of the attract loop zooms with the mouse wheel. Four notches halve or double the angle.
static void ApplyZoom(T_CAMERA* camera)
{
    constexpr float halving = 1024.0f, narrowest = 1.0f, widest = 120.0f;       // degrees
    if (const int32_t zoom = _GameBase.views.zoom)
        camera->fieldOfView = std::clamp(camera->fieldOfView * std::exp2(-static_cast<float>(zoom) / halving), narrowest, widest);
}

// Instruments may be hidden from a car that nobody drives any more.
static void UpdateCameraSet(T_XGAME_HANDLER* view)
{
    const T_CAR_READINGS& shown = view->car->dashboard.shown;
    if (shown.resultMessage != 0 || shown.objectFlags & DYNOBJ_AUTOPILOT)
        view->cameraSet = CAMERA_SET_FINISHED;
    else if (view->cameraSet == CAMERA_SET_FINISHED)
        view->cameraSet = CameraSetOf(view->camera);
}

void Game_SetupPilotView(T_XGAME_HANDLER* view)
{
    if (!GameLink.raceWorld || !view->car)
        return;
    TakeCameraSettings(view);
    UpdateCameraSet(view);
    if (view->record)
        PlaceLevelCamera(view);
    else if (view->camera)
        PlaceCarCamera(view);
    else
        PlaceCameraAlongTrack(view);
    LimitWidth(&view->context.camera);
    ApplyZoom(&view->context.camera);
    Game_UpdateViewListener(view);
}

void Game_SetupAllPilotViews()
{
    for (T_XGAME_HANDLER* view : _GameBase.views.handlers)
        if (view)
            Game_SetupPilotView(view);
}

// The cars stand where a paused picture's motion begins.
void Game_FreezeViews()
{
    Game_SetupAllPilotViews();
    for (T_XGAME_HANDLER* view : _GameBase.views.handlers)
        if (view)
            Calc3DContextViewProjection(&view->context.camera, &view->context.lastViewProjection);
}
