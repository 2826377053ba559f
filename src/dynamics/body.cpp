/*
 * Sets up, places, saves and restores rigid bodies, and converts between their quaternions and
 * matrices. Orientation, position, world velocity and local angular velocity are the source;
 * UpdateBodyDerived computes the matrices and the other two velocities from them. Setting up has
 * an order: InitRigidBody, then the mass, then an inertia other than the cube's, and speed limits
 * last, because SetBodyMass overwrites the inertia and resets motion and limits.
 */
#include "dynamics/body.h"

#include <cmath>

#include "dynamics/described_fields.h"
#include "vuzivov/matrix.h"

constexpr float NO_SPEED_LIMIT = 1000.0f;           // m/s
constexpr float NO_ANGULAR_SPEED_LIMIT = 10000.0f;  // rad/s
constexpr float NO_TILT_LIMIT = 1.0f;
// The first two are squares: 0.02 means about 0.14 m/s, and 0.01 means 0.1 rad/s.
constexpr T_SLEEP_SETTINGS DEFAULT_SLEEP = {0.02f, 0.01f, 0.1f, 0.1f, 0.1f, 10};

// --- Making

void InitRigidBody(T_RIGID_BODY* body)
{
    *body = {};
    InitTimeUnit(&body->target.age);
    InitTimeUnit(&body->target.interval);
    body->mFlags = BODY_AWAKE | BODY_AUTO_SLEEP;
    // Has to come before UpdateBody, which copies the sleep time and steps into the body's
    // counters.
    body->sleep = DEFAULT_SLEEP;
    body->rollLimit = NO_TILT_LIMIT;
    body->pitchLimit = NO_TILT_LIMIT;
    UpdateBody(body, GetIdentityMatrix());
}

// The mass must not be zero, as its inverse is stored. The centre of mass goes back to the origin.
void SetBodyMass(T_RIGID_BODY* body, float mass)
{
    body->mass = mass;
    body->inverseMass = 1.0f / mass;
    SetBodyBoxInertia(body, 1.0f, 1.0f, 1.0f);
    body->centreOfMass = {};
    ResetBodyMotion(body);
}

void SetBodyInertia(T_RIGID_BODY* body, float x, float y, float z)
{
    body->inertia = {x, y, z};
    body->inverseInertia = {1.0f / x, 1.0f / y, 1.0f / z};
}

void SetBodyBoxInertia(T_RIGID_BODY* body, float x, float y, float z)
{
    // Needs the mass to be set. For 1200 kg and sizes 2, 4 and 1 the share is 100, and the inertia
    // becomes 1700, 500 and 2000.
    const float share = body->mass / 12.0f;
    SetBodyInertia(body, share * (y * y + z * z), share * (x * x + z * z), share * (x * x + y * y));
}

// A solid cylinder whose length runs along the axis 0, 1 or 2, for x, y or z; that one gets the
// inertia of rolling, the other two that of tumbling.
void SetBodyCylinderInertia(T_RIGID_BODY* body, float radius, float length, int axis)
{
    const float along = body->mass * radius * radius / 2.0f;
    const float across = body->mass * (length * length / 12.0f + radius * radius / 4.0f);
    SetBodyInertia(body, axis == 0 ? along : across, axis == 1 ? along : across, axis == 2 ? along : across);
}

// --- Placing

void ResetBodyMotion(T_RIGID_BODY* body)
{
    body->mDQ = body->mDDQ = body->localVelocity = {};
    body->worldRotVel = body->mLocalRotVel = body->mLocalDRotVel = {};
    ClearBodyForces(body);
    ClearBodySums(body);
    body->meanLocalAcceleration = body->filteredForce = body->filteredTorque = {};
    body->mAdisTimeLeft = body->sleep.time;         // or a body let go in the air would hang there first
    body->mAdisStepsLeft = body->sleep.steps;
    body->speedLimits = {NO_SPEED_LIMIT, NO_SPEED_LIMIT, NO_SPEED_LIMIT};
    body->angularSpeedLimits = {NO_ANGULAR_SPEED_LIMIT, NO_ANGULAR_SPEED_LIMIT, NO_ANGULAR_SPEED_LIMIT};
    body->stepBias = 0.0f;
}

// The matrix may only turn and move, since the inverse and the quaternion rely on that. Velocities
// stay, so for a moving body localVelocity and worldRotVel are out of date until UpdateBodyDerived
// runs.
void SetBodyMatrix(T_RIGID_BODY* body, const FMATRIX* matrix)
{
    body->worldMatrix = *matrix;
    body->mQ = PositionOf(*matrix);
    body->mQuat = FMatrixToQuat(matrix);
    InverseRigidFMatrix(&body->worldMatrix, &body->inverseMatrix);
}

void UpdateBody(T_RIGID_BODY* body, const FMATRIX* matrix)
{
    ResetBodyMotion(body);
    SetBodyMatrix(body, matrix);
}

// The orientation stays, and with it the velocities in both frames; only the matrices'
// translations change.
void SetBodyPosition(T_RIGID_BODY* body, const fvector* position)
{
    body->mQ = *position;
    PositionOf(body->worldMatrix) = *position;
    InverseRigidFMatrix(&body->worldMatrix, &body->inverseMatrix);
}

void UpdateBodyDerived(T_RIGID_BODY* body)
{
    QuatToFMatrix(&body->mQuat, &body->worldMatrix);
    // Must follow QuatToFMatrix, which clears the translation, and precede the inverse, which
    // needs it.
    PositionOf(body->worldMatrix) = body->mQ;
    InverseRigidFMatrix(&body->worldMatrix, &body->inverseMatrix);
    ApplyFMatrixRotFV(&body->worldMatrix, &body->mLocalRotVel, &body->worldRotVel);
    ApplyFMatrixRotFV(&body->inverseMatrix, &body->mDQ, &body->localVelocity);
}

void ClearBodyForces(T_RIGID_BODY* body)
{
    body->force = body->torque = {};
}

void ClearBodySums(T_RIGID_BODY* body)
{
    body->accelerationSum = body->angularVelocitySum = body->forceSum = body->torqueSum = {};
}

// --- State

static constexpr T_FIELD_DESC BODY_FIELDS[] = {
    {"mFlags", DESCRIBE_FIELD(T_RIGID_BODY, mFlags, FIELD_S32)},
    {"mQuat", DESCRIBE_FIELD(T_RIGID_BODY, mQuat, FIELD_FLOAT)},
    {"mQ", DESCRIBE_FIELD(T_RIGID_BODY, mQ, FIELD_FLOAT)},
    {"mDQ", DESCRIBE_FIELD(T_RIGID_BODY, mDQ, FIELD_FLOAT)},
    {"mDDQ", DESCRIBE_FIELD(T_RIGID_BODY, mDDQ, FIELD_FLOAT)},
    {"mLocalRotVel", DESCRIBE_FIELD(T_RIGID_BODY, mLocalRotVel, FIELD_FLOAT)},
    {"mLocalDRotVel", DESCRIBE_FIELD(T_RIGID_BODY, mLocalDRotVel, FIELD_FLOAT)},
    {"mAdisTimeLeft", DESCRIBE_FIELD(T_RIGID_BODY, mAdisTimeLeft, FIELD_FLOAT)},
    {"mAdisStepsLeft", DESCRIBE_FIELD(T_RIGID_BODY, mAdisStepsLeft, FIELD_S32)},
};
// Size, saving and loading all use this table, so a new entry reaches all three. What can be
// computed from these fields is left out and rebuilt after loading.
static constexpr T_FIELD_TABLE BODY_TABLE = {BODY_FIELDS, std::size(BODY_FIELDS)};

uint32_t BodyStateSize()
{
    return DescribedFieldsSize(BODY_TABLE);
}

void SaveBodyState(const T_RIGID_BODY* body, cByteWriter& stream)
{
    SaveDescribedFields(BODY_TABLE, body, stream);
}

void LoadBodyState(T_RIGID_BODY* body, cByteReader& stream)
{
    LoadDescribedFields(BODY_TABLE, body, stream);
    body->mFlags &= ~BODY_TARGET_PENDING;       // the target isn't stored, and the one that is there is of another moment
    ClearBodyForces(body);
    UpdateBodyDerived(body);
    // Needs the inverse matrix that UpdateBodyDerived has just made from the loaded orientation.
    ApplyFMatrixRotFV(&body->inverseMatrix, &body->mDDQ, &body->meanLocalAcceleration);     // or a seat would feel the step before
}

// --- Orientations

void QuatToFMatrix(const FQUATERNION* quaternion, FMATRIX* out)
{
    // Expects a unit quaternion. Each row is where one axis goes: a quarter turn about z, with w =
    // z = 0.707, gives the first row (0, 1, 0), so x turns to y.
    const auto [w, x, y, z] = *quaternion;
    *out = {{1.0f - 2.0f * (y * y + z * z), 2.0f * (x * y + w * z), 2.0f * (x * z - w * y), 0,
             2.0f * (x * y - w * z), 1.0f - 2.0f * (x * x + z * z), 2.0f * (y * z + w * x), 0,
             2.0f * (x * z + w * y), 2.0f * (y * z - w * x), 1.0f - 2.0f * (x * x + y * y), 0,
             0, 0, 0, 1}};
}

// The largest component is the safe one to divide by; it belongs to the largest diagonal element.
static FQUATERNION QuatByLargestAxis(const FMATRIX& matrix)
{
    const auto element = [&](int row, int column) { return matrix.m[4 * row + column]; };
    int i = element(1, 1) > element(0, 0) ? 1 : 0;
    if (element(2, 2) > element(i, i))
        i = 2;
    const int j = (i + 1) % 3;
    const int k = (j + 1) % 3;

    // For a rotation this is twice the size of the chosen component. Half a turn about z has the
    // diagonal -1, -1, 1, so i = 2, root = 2 and the result is (0, 0, 0, 1).
    const float root = std::sqrt(element(i, i) - (element(j, j) + element(k, k)) + 1.0f);
    const float scale = root != 0.0f ? 0.5f / root : root;
    float axis[3];
    axis[i] = root * 0.5f;
    axis[j] = (element(i, j) + element(j, i)) * scale;
    axis[k] = (element(i, k) + element(k, i)) * scale;
    return {(element(j, k) - element(k, j)) * scale, axis[0], axis[1], axis[2]};
}

FQUATERNION FMatrixToQuat(const FMATRIX* matrix)
{
    const float* m = matrix->m;
    const float  trace = m[0] + m[5] + m[10];
    // With a positive trace w is above one half and can be divided by. Otherwise w may be near
    // zero, and the largest axis takes its part.
    if (!(trace > 0.0f))
        return QuatByLargestAxis(*matrix);
    const float root = std::sqrt(trace + 1.0f);
    const float scale = 0.5f / root;
    // All four signs are reversed, which means the same rotation: the identity has root 2 and
    // gives (-1, 0, 0, 0). Code that compares quaternions must allow for both signs.
    return {-0.5f * root, (m[9] - m[6]) * scale, (m[2] - m[8]) * scale, (m[4] - m[1]) * scale};
}
