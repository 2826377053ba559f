/*
 * Keeps a wheel's size, mass, inertia and spin in step with its tyre and its collision shape, and
 * saves, loads and compares its state. Setup goes through SetRim, which leaves the wheel's own
 * inertia in ownInertia, the base on which SetDrivelineInertia builds. In a substep SetTorques
 * comes first, since Step hands the stored torques to the tyre and then limits the spin and adds
 * up the angle. The state functions go through angle, tyre and body in one fixed order, which has
 * to stay the same in all of them.
 */
#include "vehicles/wheel/wheel.h"

#include <algorithm>

#include "dynamics/described_fields.h"
#include "dynamics/geometry/geom_static.h"
#include "dynamics/timing.h"
#include "vehicles/script_line.h"

constexpr float BEARING_DRAG = 10.0f;       // N m
constexpr float DEFAULT_MASS = 115.0f;      // kg, of a truck's wheel
constexpr int   AXLE = 0, UPRIGHT = 2;      // of the body's axes

// --- Making

cWheel::cWheel() : cObject("Wheel", new T_RIGID_BODY)
{
    InitRigidBody(body);
    SetObjectShape(this, new cGeomCylinder);
    shape->SetSurface(SURFACE_RUBBER);
    // Needs the body and the shape made above, since SetRim writes to both.
    SetRim(tire.W, tire.RU, DEFAULT_MASS);
}

// The cylinder stands upright, so that a wheel has about half the inertia of a solid disc. The trucks are tuned to that.
void cWheel::SetRim(float newWidth, float newRadius, float mass)
{
    // Mass scaling is off because the mass is set outright below, and because width and radius are
    // still zero in the constructor, where the ratio in Resize would divide by zero.
    Resize(newWidth, newRadius, false);
    SetBodyMass(body, mass);
    SetBodyCylinderInertia(body, radius, width, UPRIGHT);
    ownInertia = body->inertia.x;
}

void cWheel::InitHandlers(t_Script* script)
{
    // The value comes in by copy and goes back out, so the present size or mass stands where the
    // script gives none.
    const auto read = [script](const char* key, float value, const T_FIELD_RANGE& range)
    {
        ReadScriptLine(script, "Rim", key, [&](cScriptLine& line) { line.Field(&value, range); });
        return value;
    };
    constexpr T_FIELD_RANGE length = {0.001, 100}, mass = {0.001, 1e6};
    SetRim(read("W", width, length), read("R", radius, length), read("MASS", body->mass, mass));
}

// With scaleMass the mass follows width times radius squared: twice the radius at the same width
// turns 115 kg into 460. The inertia is then computed anew without the driveline's share, so
// SetDrivelineInertia has to be called again after it.
void cWheel::Resize(float newWidth, float newRadius, bool scaleMass)
{
    if (scaleMass)
    {
        // Needs the old width and radius, so it must run before they are overwritten below.
        body->mass *= newWidth * newRadius * newRadius / (width * radius * radius);
        body->inverseMass = 1.0f / body->mass;
        SetBodyCylinderInertia(body, newWidth, newRadius, AXLE);
        ownInertia = body->inertia.x;
    }
    width = newWidth;
    radius = newRadius;
    tire.WidthChange(width);
    tire.RadiusChange(radius);
    shape->SetRadius(radius);
    // The cast holds because the constructor gives each wheel a cylinder.
    static_cast<cGeomCylinder*>(shape)->halfHeight = 0.5f * width;
}

void cWheel::SetDrivelineInertia(float inertia)
{
    // Starts from ownInertia and not from the body's present value, so repeated calls replace the
    // driveline's share and don't pile it up.
    SetBodyInertia(body, ownInertia + inertia, body->inertia.y, body->inertia.z);
}

void cWheel::Reset()
{
    ResetBodyMotion(body);
    tire.Reset();
    // The bearing's drag is gone too until the next SetTorques.
    mRa = driveTorque = brakeTorque = 0.0f;
}

// --- A substep

void cWheel::SetTorques(float drive, float brake)
{
    driveTorque = drive;
    brakeTorque = BEARING_DRAG + brake;
}

void cWheel::Step(const T_TYRE_CONTACT& contact, float load)
{
    tire.Step(body, load, driveTorque, brakeTorque, contact);
    // The limit is applied after the tyre has changed the spin and before the angle grows, so the
    // angle never advances faster than the limit allows. The angle isn't wrapped at a full turn.
    const float limit = body->angularSpeedLimits.x;
    SetSpin(std::clamp(Spin(), -limit, limit));
    mRa += Spin() * SUBSTEP_TIME;
}

// --- State: the angle, the tyre, the body

static constexpr T_FIELD_DESC  ANGLE_FIELD = {"mRa", 0, sizeof(float), 1, FIELD_FLOAT};
// Its offset is 0 because the callers pass the address of mRa itself and not that of the wheel.
static constexpr T_FIELD_TABLE ANGLE_TABLE = {&ANGLE_FIELD, 1};

static constexpr T_FIELD_DESC BODY_FIELDS[] = {
    {"LocalRotVel(C_X)", DESCRIBE_FIELD(T_RIGID_BODY, mLocalRotVel.x, FIELD_FLOAT)},
    {"mQ", DESCRIBE_FIELD(T_RIGID_BODY, mQ, FIELD_FLOAT)},
    {"Matrix", DESCRIBE_FIELD(T_RIGID_BODY, worldMatrix, FIELD_FLOAT)},
};
static constexpr T_FIELD_TABLE BODY_TABLE = {BODY_FIELDS, std::size(BODY_FIELDS)};

uint32_t cWheel::GetStateSize()
{
    return DescribedFieldsSize(ANGLE_TABLE) + cTire::GetStateSize() + DescribedFieldsSize(BODY_TABLE);
}

void cWheel::SaveState(cByteWriter& stream)
{
    SaveDescribedFields(ANGLE_TABLE, &mRa, stream);
    tire.SaveState(stream);
    SaveDescribedFields(BODY_TABLE, body, stream);
}

void cWheel::LoadState(cByteReader& stream)
{
    LoadDescribedFields(ANGLE_TABLE, &mRa, stream);
    tire.LoadState(stream);
    LoadDescribedFields(BODY_TABLE, body, stream);
    // Forces are not among the saved fields, so those gathered before the load must not act on the
    // restored body.
    ClearBodyForces(body);
}

bool cWheel::CompareState(cByteReader& recorded) const
{
    const bool sameAngle = CompareWithRecorded(ANGLE_TABLE, &mRa, recorded);
    const bool sameTyre = tire.CompareState(recorded);
    // The body is compared first in this expression, and the other two before it, so all three
    // parts are read and the stream stays aligned even after a difference.
    return CompareWithRecorded(BODY_TABLE, body, recorded) && sameAngle && sameTyre;
}
