// The parts of a car's model that move: suspension, the wheels' blur and the driver's head.
#include <algorithm>
#include <cmath>

#include "dynamics/object_debug.h"
#include "dynamics/world.h"
#include "picasso/draw/draw.h"
#include "vehicles/car.h"
#include "vehicles/show/model_internal.h"
#include "vision/render/debug_draw.h"
#include "vision/render/render.h"
#include "vision/scene/lod_bias.h"
#include "vision/scene/material.h"
#include "vision/vision_base.h"

// --- On the control task

// The neck gives way to what it hasn't braced against yet.
static fvector CalcHeadTurn(const T_DRIVER_SWAY& sway)
{
    constexpr float give = 0.005f;                                  // rad for each m/s^2
    constexpr float aside = 0.69813174f, back = -1.0471976f, ahead = 0.69813174f;
    constexpr float atRest = 0.13962634f;                           // he looks a little down, at the road
    // Only the difference counts, so the head is back at rest once settled has caught up with
    // quick. A difference of 10 m/s^2 along y gives 0.05 rad, and with atRest about 0.19.
    const fvector   surprise = (sway.quick - sway.settled) * give;
    return {std::clamp(surprise.y, back, ahead) + atRest, -std::clamp(surprise.x, -aside, aside), sway.steer};
}

static fvector CalcHeadShift(const T_DRIVER_SWAY& sway)
{
    constexpr fvector give = {0.00025f, 0.002f, 0.0005f};           // m for each m/s^2
    constexpr fvector most = {0.05f, 0.05f, 0.02f};
    // The minus makes the head lag behind the push: 10 m/s^2 along y shifts it by -0.02 m, and
    // from 25 on it stays at -0.05.
    return -fvector{std::clamp(sway.shift.x * give.x, -most.x, most.x), std::clamp(sway.shift.y * give.y, -most.y, most.y),
                    std::clamp(sway.shift.z * give.z, -most.z, most.z)};
}

// Gathers the whole pose in a local value and hands it over in one Put at the end, so the display
// task can't see the wheels of one step with the head of another.
void cCarDisplay::StorePosition(const cCar* car)
{
    const cChassis& chassis = car->chassis;
    T_PARTS_POSE    pose = {.headTurn = CalcHeadTurn(chassis.sway), .headShift = CalcHeadShift(chassis.sway)};
    for (uint32_t slot = 0; slot < chassis.wheelCount; ++slot)
    {
        const cSuspension& suspension = chassis.suspensions[slot];
        // Toe is added to the steering angle here, so MoveShafts has a single angle to apply.
        pose.wheels[slot] = {chassis.wheels[slot].body->worldMatrix, suspension.mCaster, suspension.mCamber,
                             suspension.mSteeringAngle + suspension.mToe, chassis.wheels[slot].Spin()};
    }
    // Without a touched shadow trigger shade keeps its default, which brings the usual light back
    // after the car has left one.
    if (car->race.touched.mEvents & RACE_EVENT_SHADOW && car->race.mShadowTrigger)
        pose.shade = car->race.mShadowTrigger->value;
    m_pose.Put(pose);
}

// --- On the display task

void cCarDisplay::MoveHead(const T_PARTS_POSE& pose)
{
    FMatMakeXYZRot(&head->relativeMatrix, pose.headTurn.x, pose.headTurn.y, pose.headTurn.z);
    PositionOf(head->relativeMatrix) = headRest + pose.headShift;
}

// Turns parts about the car's length, so that they lie along the way.
static void LayAlong(const fvector& way, std::initializer_list<t_object*> parts)
{
    // The y of the way plays no part, and a single angle serves the whole list: a way of {1, 0, 1}
    // gives -45 degrees.
    const float angle = -std::atan2(way.z, way.x);
    for (t_object* part : parts)
        if (part)
            FMatMakeYRot(&part->relativeMatrix, angle);
}

static void MoveShafts(const T_WHEEL_PARTS& parts, t_object* wheel, const T_PARTS_POSE::T_WHEEL& pose)
{
    // A reference into the wheel's matrix, so assigning to it moves the wheel.
    fvector& hub = PositionOf(wheel->relativeMatrix);
    // The two exchange coordinates: the shaft takes the wheel's height, then the wheel takes the
    // shaft's place. A shaft at {0.8, 1.5, 0.3} and a wheel at height 0.25 both end at {0.8, 1.5,
    // 0.25}.
    if (parts.transW)
    {
        FMatMakeZYXRot(&parts.transW->relativeMatrix, -pose.caster, pose.camber, pose.steering);
        PositionOf(parts.transW->relativeMatrix).z = hub.z;
        hub = PositionOf(parts.transW->relativeMatrix);
    }
    if (parts.transT)
        PositionOf(parts.transT->relativeMatrix).z = hub.z;
}

static void MoveArmsAndDamper(const T_WHEEL_PARTS& parts, const fvector& hub)
{
    if (parts.axis)
        LayAlong(PositionOf(parts.axis->relativeMatrix) - (hub + parts.axisOffset), {parts.axis, parts.armH, parts.armM, parts.armL});
    if (!parts.damperL)
        return;
    // The lower half follows the hub at its modelled offset; this has to happen before the upper
    // half can be aimed at it.
    const fvector foot = PositionOf(parts.damperL->relativeMatrix) = hub + parts.damperOffset;
    if (parts.damperH)
        LayAlong(PositionOf(parts.damperH->relativeMatrix) - foot, {parts.damperH, parts.damperL});
}

static void BlurWheel(T_MATERIAL* blur, t_object* wheel, float spinRate)
{
    constexpr float opacityPerRate = 5.0f, most = 254.0f;       // at 255 the material would stop being translucent
    // Limited before the cast, since a larger float would not fit the byte. A rate of 10 gives 50,
    // and one of 60 would give 300 and is held at 254. Turning backwards blurs as much.
    const auto      opacity = static_cast<uint8_t>(std::min(most, std::fabs(spinRate) * opacityPerRate));
    // Compared as whole steps, so a wheel at a steady rate costs no material update.
    if (blur->opacity == opacity)
        return;
    SetMaterialOpacity(blur, opacity);
    UpdateMaterialInObject(wheel, blur, UPDATE_PARAMETERS);
}

void cCarDisplay::MoveWheelParts(uint32_t slot, const T_PARTS_POSE::T_WHEEL& pose)
{
    const T_WHEEL_PARTS& own = parts[slot];
    // Goes first because it may move the hub, which the arms and the damper then read.
    MoveShafts(own, wheel[slot], pose);
    MoveArmsAndDamper(own, PositionOf(wheel[slot]->relativeMatrix));
    if (own.tubeL)
        own.tubeL->relativeMatrix = pose.pose;
    if (own.swingArm)
    {
        // A two-wheeler's only swing arm carries its back wheel.
        const t_object* carried = wheelCount == 2 && !parts[1].swingArm ? wheel[1] : wheel[slot];
        // The arm turns about x, so only y and z matter: 0.1 up over 0.5 along gives about 0.2
        // rad.
        const fvector   way = PositionOf(carried->relativeMatrix) - PositionOf(own.swingArm->relativeMatrix);
        FMatMakeXRot(&own.swingArm->relativeMatrix, std::atan2(way.z, way.y));
    }
    if (own.blur)
        BlurWheel(own.blur, wheel[slot], pose.spinRate);
}

void cCarDisplay::Display()
{
    if (!model)
        return;
    // Taken once, so that all parts move by the same pose. Before the first StorePosition it is
    // the default one.
    const T_PARTS_POSE pose = m_pose.Get();
    ShowObject(model);
    if (head)
        MoveHead(pose);
    for (uint32_t slot = 0; slot < wheelCount; ++slot)
        MoveWheelParts(slot, pose.wheels[slot]);
    // The model's own mask stands for those of its parts, so the tree is walked only when the
    // shade changes.
    if (model->lightMask != pose.shade)
        ApplyFuncToObjectTree(model, [&pose](t_object* part) { part->lightMask = pose.shade; });
}

void cCarDisplay::ShowInside(bool isInside)
{
    constexpr uint32_t coarsestCab = 1;         // the others are made to be seen from afar
    if (m_cabDashboard && m_cabDashboard->lod)
        m_cabDashboard->lod->bias = isInside ? FINEST_LEVELS : 0;
    if (!isInside || !model || !model->lod)
        return;
    model->lod->bias = FINEST_LEVELS;           // the game sets both anew for each view
    // Only ever lowers the minimum: 3 becomes 1, while 0 stays 0.
    model->lod->minimum = std::min(model->lod->minimum, coarsestCab);
}

// --- For developers

// The ends of the wheels' probes, and the axes of the aerodynamic surfaces.
static void DrawProbesAndSurfaces(const cCar* car)
{
    constexpr float      crossRadius = 0.02f;
    constexpr uint32_t   axisColours[3] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF};
    const FMATRIX&       place = car->model->relativeMatrix;
    // Held to the end of the function, so that the chassis doesn't change under the loops while
    // its probes and surfaces are read.
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    for (uint32_t slot = 0; slot < car->chassis.wheelCount; ++slot)
        DrawDebugCrossMatrix(&place, &car->chassis.probes[slot].localPosition, axisColours[0], crossRadius);
    for (const cAeroSurface& surface : car->chassis.aero.surfaces)
    {
        FMATRIX inWorld;
        MulFMatrix(&place, &surface.orientation, &inWorld);
        for (int axis = 0; axis < 3; ++axis)
        {
            const fvector tip = PositionOf(inWorld) + AxisOf(inWorld, axis);
            Draw3DLine(&PositionOf(inWorld), &tip, axisColours[axis]);
        }
    }
}

void RenderCarModel(t_object* model)
{
    RenderObjectDefault(model);
    // Without a world there are no debug flags to ask, and a map view shows the plain model.
    if (!DynamicsWorld || _VisionBase.context->contextFlags & CONTEXT_MAP)
        return;
    const auto* car = reinterpret_cast<const cCar*>(model->userData);
    DrawObjectDebug(car, car->display.debugColour);
    if (DynamicsWorld->debugFlags & DYN_SHOW_SHAPES)
        DrawProbesAndSurfaces(car);
}
