// One substep of a body's motion. Velocities gain the mean of the old and the new acceleration, positions the mean of the
// old and the new velocity.
#include <algorithm>
#include <cmath>

#include "dynamics/body_internal.h"
#include "dynamics/timing.h"
#include "vuzivov/exact_math.h"
#include "vuzivov/matrix.h"
#include "vuzivov/quaternion.h"

// --- Parts of a substep

static fvector Scale(const fvector& a, const fvector& b)
{
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}

// std::clamp needs a lower bound that is not above the upper one, so no limit may be negative.
static inline fvector Limit(const fvector& v, const fvector& limits)
{
    return {std::clamp(v.x, -limits.x, limits.x), std::clamp(v.y, -limits.y, limits.y), std::clamp(v.z, -limits.z, limits.z)};
}

// Turns a body back that leans more than its limits allow, measured against the world.
static void LimitBodyTilt(T_RIGID_BODY* body)
{
    // The z of a unit axis can't exceed 1, so this limit could never be passed and can stand for
    // none.
    constexpr float noLimit = 1.0f;
    constexpr float stiffness = 20.0f;          // N m for each kg
    const auto resist = [&](float lean, float rotVel, float limit)
    {
        // The turning rate is taken off the lean and so damps the way back. Mass 1000, lean 0.6,
        // rate 0.1 and limit 0.5 give 20 * 1000 * 0.5 = 10000, and divided by 0.5 that is 20000. A
        // limit of 0 skips the division.
        const float torque = stiffness * body->mass * (lean - rotVel);
        return limit > 0.0f ? torque / limit : torque;
    };
    const float sideways = AxisOf(body->worldMatrix, 0).z;
    const float lengthways = AxisOf(body->worldMatrix, 1).z;
    if (body->pitchLimit != noLimit && std::fabs(sideways) > body->pitchLimit)
        body->torque.y += resist(sideways, body->mLocalRotVel.y, body->pitchLimit);
    if (body->rollLimit != noLimit && std::fabs(lengthways) > body->rollLimit)
        body->torque.x += resist(-lengthways, body->mLocalRotVel.x, body->rollLimit);
}

// The force is in body axes, the motion in world axes. The old velocity and acceleration enter the
// sums, so they are overwritten last.
static void Move(T_RIGID_BODY* body, float halfTime)
{
    fvector worldForce;
    ApplyFMatrixRotFV(&body->worldMatrix, &body->force, &worldForce);
    const fvector acceleration = worldForce * body->inverseMass;
    const fvector velocity = Limit(body->mDQ + (body->mDDQ + acceleration) * halfTime, body->speedLimits);
    body->mQ += (body->mDQ + velocity) * halfTime;
    body->mDDQ = acceleration;
    body->mDQ = velocity;
}

static void Turn(T_RIGID_BODY* body, float halfTime)
{
    // The gyroscopic torque belongs to the new angular velocity, which is found in three rounds. With that of the old one
    // a tumbling body would turn faster and faster.
    constexpr int rounds = 3;
    // Takes off the turning effect of the force at the centre of mass, which leaves the torque
    // about that centre instead of the body's origin.
    const fvector torque = body->torque - FCrossProduct(body->centreOfMass, body->force);
    fvector rotVel = body->mLocalRotVel;
    fvector acceleration;
    for (int i = 0; i < rounds; ++i)
    {
        const fvector gyroscopic = FCrossProduct(rotVel, Scale(body->inertia, rotVel));
        acceleration = Scale(body->inverseInertia, torque - gyroscopic);
        // Every round starts again from the old angular velocity. Only the gyroscopic term
        // improves, so three rounds are still one step.
        rotVel = Limit(body->mLocalRotVel + (body->mLocalDRotVel + acceleration) * halfTime, body->angularSpeedLimits);
    }
    body->mLocalDRotVel = acceleration;
    body->mLocalRotVel = rotVel;
    ApplyFMatrixRotFV(&body->worldMatrix, &rotVel, &body->worldRotVel);

    body->mQuat = TurnOrientation(body->mQuat, body->worldRotVel, halfTime);
}

FQUATERNION TurnOrientation(const FQUATERNION& orientation, const fvector& worldRotVel, float halfTime)
{
    const auto [sine, cosine] = ExactSinCos(halfTime);
    const fvector     axis = worldRotVel * sine;
    const fvector     old = {orientation.x, orientation.y, orientation.z};
    const fvector     turned = old * cosine + axis * orientation.w + FCrossProduct(axis, old);
    const FQUATERNION product = {cosine * orientation.w - FDotProduct(axis, old), turned.x, turned.y, turned.z};
    FQUATERNION unit;
    NormaliseFQuaternion(&product, &unit);
    return unit;
}

// --- Sleep

static bool IsDisturbed(const T_RIGID_BODY& body)
{
    constexpr float kilo = 1000.0f;
    // Compares squares. The sleep values for speed and angular speed are used as squares already,
    // so 0.04 stands for 0.2; those for force and torque are in thousands and squared below.
    const auto exceeds = [](const fvector& v, float square) { return FDotProduct(v, v) > square; };
    const float force = body.sleep.force * kilo;
    const float torque = body.sleep.torque * kilo;
    return exceeds(body.mDQ, body.sleep.speed) || exceeds(body.angularVelocitySum, body.sleep.angularSpeed) ||
           exceeds(body.filteredForce, force * force) || exceeds(body.filteredTorque, torque * torque);
}

// A disturbance refills both counters, and the body falls asleep only when both have run out. With
// 3 steps and no time left that is the third quiet call.
static void TestBodySleep(T_RIGID_BODY* body)
{
    if (!(body->mFlags & BODY_AUTO_SLEEP))
        return;
    if (IsDisturbed(*body))
    {
        body->mFlags |= BODY_AWAKE;
        body->mAdisTimeLeft = body->sleep.time;
        body->mAdisStepsLeft = body->sleep.steps;
    }
    else if (body->mFlags & BODY_AWAKE)
    {
        --body->mAdisStepsLeft;
        body->mAdisTimeLeft -= SUBSTEP_TIME;
        if (body->mAdisStepsLeft < 1 && body->mAdisTimeLeft <= 0.0f)
            body->mFlags &= ~BODY_AWAKE;
    }
}

// --- The whole

void IntegrateBody(T_RIGID_BODY* body)
{
    // Summed for a sleeping body too: AverageBodySums filters these sums, and a filtered force
    // that is large enough wakes the body in TestBodySleep.
    body->forceSum += body->force;
    body->torqueSum += body->torque;
    WakeForBodyTarget(body);
    if (!(body->mFlags & BODY_AWAKE))
    {
        TestBodySleep(body);
        return;
    }

    // FollowBodyTarget sets stepBias further down, so the bias of a new target counts from the
    // next substep on.
    const float halfTime = (body->stepBias + SUBSTEP_TIME) * 0.5f;
    LimitBodyTilt(body);
    Move(body, halfTime);
    Turn(body, halfTime);
    FollowBodyTarget(body);
    UpdateBodyDerived(body);
    TestBodySleep(body);
    body->accelerationSum += body->mDDQ;
    body->angularVelocitySum += body->mLocalRotVel;
}

void AverageBodySums(T_RIGID_BODY* body)
{
    constexpr float share = 1.0f / SUBSTEPS;
    constexpr float filter = 0.1f;
    ApplyFMatrixRotFV(&body->inverseMatrix, &body->accelerationSum, &body->meanLocalAcceleration);
    body->meanLocalAcceleration *= share;
    body->accelerationSum = {};
    // Each call closes a tenth of the gap: from 0 towards a steady mean of 1000 it gives 100, then
    // 190.
    body->filteredForce += (body->forceSum * share - body->filteredForce) * filter;
    body->filteredTorque += (body->torqueSum * share - body->filteredTorque) * filter;
}
