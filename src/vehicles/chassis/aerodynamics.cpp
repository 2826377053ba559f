#include "vehicles/chassis/aerodynamics.h"

#include <algorithm>
#include <cmath>

#include "dynamics/world.h"
#include "vehicles/car.h"
#include "vehicles/script_line.h"
#include "vehicles/units.h"
#include "vision/scene/object.h"

// --- Settings

cAerodynamics::cAerodynamics()
{
    std::ranges::fill(bases, *GetIdentityMatrix());
    surfaces[AERO_BODY].orientation = {{0, -1, 0, 0, -1, 0, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1}};
    surfaces[AERO_BODY_SIDE].orientation = {{0, -1, 0, 0, 0, 0, -1, 0, 1, 0, 0, 0, 0, 0, 0, 1}};
}

constexpr char LINE[] = "AERODYNAMICS";

static void AeroFields(T_AERO_SETTINGS* aero, cScriptLine& line)
{
    for (float* value : {&aero->balance, &aero->controlArea, &aero->drag, &aero->sideLift, &aero->bodyLift, &aero->groundEffect,
                         &aero->airBrakeDrag, &aero->airBrakeSpoiling, &aero->pitchTrim, &aero->pitchGain, &aero->rollGain,
                         &aero->rudderArea, &aero->pitchHelp, &aero->rollHelp, &aero->yawHelp, &aero->pitchDamping, &aero->rollDamping,
                         &aero->yawDamping, &aero->pitchUpGain, &aero->pitchDownGain})
        line.Field(value, ANY_FACTOR);
}

void cAerodynamics::Read(t_Script* script)
{
    ReadScriptLine(script, LINE, std::bind_front(AeroFields, this));
}

void cAerodynamics::Write(t_Script* script)
{
    WriteScriptLine(script, LINE, std::bind_front(AeroFields, this));
}

void cAerodynamics::SetAeroProfile(float newDrag, float newSideLift, float newBodyLift)
{
    constexpr float stallAngle = 15.0f;
    drag = newDrag;
    sideLift = newSideLift;
    bodyLift = newBodyLift;
    for (const T_AERO_SURFACE index : {AERO_BODY, AERO_BODY_SIDE})
    {
        surfaces[index].BuildDragTable(drag, FLAT_PLATE_DRAG);
        surfaces[index].BuildLiftTable(0.0f, index == AERO_BODY ? bodyLift : sideLift, stallAngle);
    }
}

static const T_PROBE* NearestHullPoint(const cCar* car, const fvector& place)
{
    const std::span<const T_PROBE> points = HullPointsOf(car);
    const auto nearest = std::ranges::min_element(points, {}, [&](const T_PROBE& point) { return FDist(&point.localPosition, &place); });
    return nearest != points.end() ? &*nearest : nullptr;
}

// A boat has a keel in place of wings, and each surface is as wet as a point of its bottom.
void cAerodynamics::SetBoatSurfaces(const cCar* car)
{
    constexpr float stern = 0.8f;       // of the half length
    for (const T_AERO_SURFACE index : {AERO_BODY, AERO_LEFT_ELEVON, AERO_RIGHT_ELEVON, AERO_ELEVATOR})
        surfaces[index].area = 0.0f;
    surfaces[AERO_BODY_SIDE].area = controlArea;
    if (!car->model)
        return;

    const fvector& half = car->model->halfExtents;
    hullPoints[AERO_BODY] = hullPoints[AERO_BODY_SIDE] = NearestHullPoint(car, {0, 0, -half.z});
    hullPoints[AERO_LEFT_ELEVON] = NearestHullPoint(car, {-half.x, 0, -half.z});
    hullPoints[AERO_RIGHT_ELEVON] = NearestHullPoint(car, {half.x, 0, -half.z});
    hullPoints[AERO_ELEVATOR] = hullPoints[AERO_RUDDER] = NearestHullPoint(car, {0, stern * half.y, -half.z});
}

void cAerodynamics::SetCarBalance(cCar* car, float fraction, float area)
{
    balance = fraction;
    controlArea = area;
    std::ranges::fill(hullPoints, nullptr);
    if (car->chassis.wheelCount == 0)
        return SetBoatSurfaces(car);

    // The law of the lever: the nearer of the two carries more.
    const float elevons = PositionOf(surfaces[AERO_LEFT_ELEVON].orientation).y;
    const float elevator = PositionOf(surfaces[AERO_ELEVATOR].orientation).y;
    const float share = elevons != elevator ? (car->chassis.PlaceBetweenAxles(fraction) - elevator) / (elevons - elevator) : 0.5f;
    surfaces[AERO_LEFT_ELEVON].area = surfaces[AERO_RIGHT_ELEVON].area = 0.5f * share * area;
    surfaces[AERO_ELEVATOR].area = (1.0f - share) * area;
}

// --- The slipstream

// Behind a car lies a cone of air that moves with it: longer with its speed, and weaker towards its rim and its end.
static float WakeOf(const cObject* leader, const cObject* follower)
{
    constexpr float shortest = 5.0f, longest = 50.0f;   // m
    constexpr float growth = 0.2f * KMH_PER_M_S;        // m for each m/s
    constexpr float spread = 0.3f;                      // of its half width, for each metre

    const fvector gap = leader->body->mQ - follower->body->mQ;
    const float   along = FDotProduct(gap, leader->body->mDQ);
    if (!(along > 0.0f) || FDotProduct(gap, gap) > 4.0f * longest * longest)
        return 0.0f;
    const float speed = FVectorNorm(&leader->body->mDQ);
    const float behind = along / speed;
    const float length = std::min(shortest + growth * speed, longest);
    if (!(behind < length))
        return 0.0f;

    const auto  halfWidth = [](const cObject* car) { return car->model ? car->model->halfExtents.x : 0.0f; };
    const float aside = std::sqrt(std::max(FDotProduct(gap, gap) - behind * behind, 0.0f));
    const float rim = halfWidth(leader) + halfWidth(follower) + spread * behind;
    return aside < rim ? (1.0f - aside / rim) * (1.0f - behind / length) : 0.0f;
}

void cAerodynamics::SlipstreamStep(const cCar* car)
{
    slipstream = 0.0f;
    if (!car->node || !car->node->scene)
        return;
    for (const T_OBJECT_NODE* other : car->node->scene->objects)
        if (other->type == OBJECT_KIND_VEHICLE && !(other->object->flags & DYNOBJ_STATIC))
            slipstream = std::max(slipstream, WakeOf(other->object, car));
}

// --- Flying

struct T_FLIGHT_CONTROLS
{
    float pitch, roll;      // rad of elevator and elevon
    float turn;             // steps of the steering
};

// The pitch control asks for an angle of attack, the steering banks. ASC levels the car, and holds it in a loop.
static T_FLIGHT_CONTROLS FlightControls(const T_AERO_SETTINGS& aero, const cCar* car, const fvector& heading)
{
    constexpr float pitchStep = 0.004f, leastPitchControl = 0.1f;
    constexpr float rollStep = 100.0f;
    constexpr float overhead = -0.2f;       // height of the up axis

    const T_DEVICE_RECORD& controls = car->device.record;
    const T_RIGID_BODY&    body = *car->body;
    const float turn = controls.mTurn;
    const float stick = static_cast<float>(controls.mPitchUp - controls.mPitchDown) - aero.pitchTrim;
    const float attack = (stick > 0.0f ? aero.pitchUpGain : aero.pitchDownGain) * stick * pitchStep;
    float pitch = (-attack - heading.z) * aero.pitchGain;
    float roll = -aero.rollGain * rollStep * turn;
    if (car->chassis.mASC != 0 || car->device.mode == DRIVING_AUTOPILOT)
    {
        const float         lean = AxisOf(body.worldMatrix, 0).z;
        const T_TRACK_INFO* point = car->autopilot.point;
        const bool          loops = AxisOf(body.worldMatrix, 2).z < overhead && point && point->type == SECTION_LOOP;
        pitch *= std::max(1.0f - aero.pitchHelp * std::fabs(lean), leastPitchControl);
        roll += (loops ? -aero.rollHelp : aero.rollHelp) * lean;
    }
    pitch -= aero.pitchDamping * body.mLocalRotVel.x;
    roll = std::clamp(roll - aero.rollDamping * body.mLocalRotVel.y, -1.0f, 1.0f);
    return heading.y > 0.0f ? T_FLIGHT_CONTROLS{-pitch, -roll, -turn} : T_FLIGHT_CONTROLS{pitch, roll, turn};
}

// The elevons pitch one way and the elevator the other. To roll, one elevon turns, and the elevator makes up for its lift.
void cAerodynamics::TurnControlSurfaces(const cCar* car, float speed)
{
    constexpr float leastSpeed = 0.1f;      // m/s
    constexpr float rudderStep = -0.005f;   // rad

    const bool flies = car->chassis.mNbWheelContact == 0 && speed > leastSpeed;
    const auto [pitch, roll, turn] = flies ? FlightControls(*this, car, car->body->localVelocity * (1.0f / speed)) : T_FLIGHT_CONTROLS{};
    const float elevatorArea = surfaces[AERO_ELEVATOR].area;
    const float makeUp = elevatorArea != 0.0f ? -std::fabs(roll) * surfaces[AERO_LEFT_ELEVON].area / elevatorArea : 0.0f;
    const auto  set = [this](T_AERO_SURFACE index, float angle)
    {
        if (surfaces[index].area != 0.0f)       // most trucks have none
            surfaces[index].SetRotation(bases[index], angle);
    };
    set(AERO_LEFT_ELEVON, std::min(pitch, 0.0f) + std::min(roll, 0.0f));
    set(AERO_RIGHT_ELEVON, std::min(pitch, 0.0f) - std::max(roll, 0.0f));
    set(AERO_ELEVATOR, makeUp - std::max(pitch, 0.0f));
    surfaces[AERO_RUDDER].SetRotation(bases[AERO_RUDDER], rudderStep * turn);       // also felt without one
    surfaces[AERO_RUDDER].area = rudderArea;

    cAeroSurface& body = surfaces[AERO_BODY];
    body.flowFactor = flies && car->chassis.airBrake ? 1.0f : 0.0f;
    body.dragReduction = airBrakeDrag;
    body.liftReduction = airBrakeSpoiling;
}

// --- Forces

static void Push(cCar* car, const fvector& point, const fvector& force)
{
    AddLocalForce(car->body, point, force);
    car->RecordForce(point, force);
}

// The suction under the floor grows as the highest wheel comes down, and is gone when that is 10 cm above the ground.
static float GroundEffectShare(const cChassis& chassis)
{
    constexpr float reach = 0.1f;           // m
    float gap = chassis.wheelCount > 0 ? chassis.contacts[0].gap : reach;
    for (uint32_t slot = 1; slot < chassis.wheelCount; ++slot)
        gap = std::max(gap, chassis.contacts[slot].gap);
    return std::max(1.0f - gap / reach, 0.0f);
}

fvector2 cAerodynamics::AeroStep(cCar* car)
{
    constexpr float   fullSlipstream = 0.3f;        // share of its speed that the air then has too
    constexpr fvector2 feelOf[AERO_SURFACES] = {{0, 0}, {0, 0}, {1, 0}, {-1, 0}, {0, 1}, {1, 0}};

    const T_RIGID_BODY& body = *car->body;
    const cFluid&       air = DynamicsWorld->air;
    const float         speed = FVectorNorm(&body.localVelocity);
    const float         suction = 0.5f * air.density * speed * speed * surfaces[AERO_BODY].area * groundEffect;
    Push(car, body.centreOfMass, {0.0f, 0.0f, -suction * GroundEffectShare(car->chassis)});

    if (DynamicsWorld->substep == 0)        // every car looks at every other, and a wake changes slowly
        SlipstreamStep(car);
    TurnControlSurfaces(car, speed);
    fvector2 feel = {};
    for (uint32_t index = 0; index < AERO_SURFACES; ++index)
    {
        const cAeroSurface& surface = surfaces[index];
        if (surface.area == 0.0f)
            continue;
        const fvector& place = PositionOf(surface.orientation);
        const fvector  velocity = (body.localVelocity + FCrossProduct(body.mLocalRotVel, place)) * (1.0f - fullSlipstream * slipstream);
        const bool     isWet = hullPoints[index] && hullPoints[index]->depth < 0.0f;
        const auto [force, flapLift] = surface.Force(isWet ? static_cast<const cFluid&>(DynamicsWorld->water) : air, velocity);
        Push(car, place, force);
        feel = {feel.x + feelOf[index].x * flapLift, feel.y + feelOf[index].y * flapLift};
    }
    return feel;
}
