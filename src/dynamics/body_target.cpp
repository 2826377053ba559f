// Bodies that another machine drives: they are drawn towards the states that it sends.
#include <algorithm>
#include <cmath>

#include "dynamics/body_internal.h"
#include "dynamics/timing.h"
#include "dynamics/world.h"
#include "vuzivov/matrix.h"
#include "vuzivov/quaternion.h"

constexpr float MICROSECOND = 1e-6f;            // seconds

// --- Taking a target

static bool IsSound(float value)
{
    constexpr float largest = 1e6f;
    return std::fabs(value) <= largest;         // false for what is no number
}

static bool IsSound(const fvector& v)
{
    return IsSound(v.x) && IsSound(v.y) && IsSound(v.z);
}

static bool IsSound(const FQUATERNION& q)
{
    return IsSound(q.w) && IsSound(q.x) && IsSound(q.y) && IsSound(q.z);
}

static bool IsSound(const T_BODY_MOTION& motion)
{
    return IsSound(motion.orientation) && IsSound(motion.position) && IsSound(motion.velocity) && IsSound(motion.acceleration) &&
           IsSound(motion.localRotVel);
}

// Holds one target at a time: until FollowBodyTarget has used it or WakeForBodyTarget has dropped
// it, further states are ignored and don't restart the clocks.
void SetBodyTargetState(T_RIGID_BODY* body, const T_BODY_MOTION& motion, float latency, float stepBias)
{
    constexpr float longest = 0.5f;             // seconds; older states say nothing about now
    T_BODY_MOTION target = motion;
    if (!IsSound(motion) || !IsSound(latency) || !IsSound(stepBias) ||
        NormaliseFQuaternion(&motion.orientation, &target.orientation) == 0.0f)
        return;

    const cSemaphoreLock lock(&DynamicsWorld->lock);
    if (body->mFlags & BODY_TARGET_PENDING)
        return;
    body->target.motion = target;
    // IntegrateBody adds this to SUBSTEP_TIME, so with it a substep lasts between one and three
    // times as long as usual.
    body->target.stepBias = std::clamp(stepBias, 0.0f, 2.0f * SUBSTEP_TIME);
    StartTimeUnit(&body->target.age);
    // The time since the last state that was taken; it has to be read before the clock starts
    // again.
    const float interval = StopTimeUnit(&body->target.interval) * MICROSECOND;
    StartTimeUnit(&body->target.interval);
    // With 0.1 s between states and a latency of 0.03 s the offset is 0.07 s. After a pause of 2 s
    // the interval counts as 0.5 s only.
    body->target.timeOffset = std::clamp(std::min(interval, longest) - latency, -longest, longest);
    body->mFlags |= BODY_TARGET_PENDING;
}

// --- Following it

// Where the target is by now.
static T_BODY_MOTION CarryForward(const T_BODY_MOTION& motion, float time)
{
    FMATRIX rotation;
    fvector worldRotVel;
    QuatToFMatrix(&motion.orientation, &rotation);
    // TurnOrientation wants world axes, so the angular velocity is turned by the target's own
    // orientation, not by the body's.
    ApplyFMatrixRotFV(&rotation, &motion.localRotVel, &worldRotVel);

    T_BODY_MOTION now = motion;
    now.position += motion.velocity * time + motion.acceleration * (time * time * 0.5f);
    now.velocity += motion.acceleration * time;
    now.orientation = TurnOrientation(motion.orientation, worldRotVel, time * 0.5f);
    return now;
}

// Position and velocity are carried forward, the orientation is taken as it was sent, and mDDQ
// stays as it is.
static void Snap(T_RIGID_BODY* body, const T_BODY_MOTION& target, float time)
{
    body->mQ = target.position + target.velocity * time;
    body->mDQ = target.velocity + target.acceleration * time;
    body->mLocalRotVel = target.localRotVel;
    body->mQuat = target.orientation;
}

static void Approach(T_RIGID_BODY* body, const T_BODY_MOTION& target)
{
    // Each target is used once, so each one shrinks a gap of 10 m to 8 m.
    constexpr float share = 0.2f;
    const auto blend = [](fvector* own, const fvector& other) { *own = other * share + *own * (1.0f - share); };
    blend(&body->mQ, target.position);
    blend(&body->mDQ, target.velocity);
    blend(&body->mDDQ, target.acceleration);
    blend(&body->mLocalRotVel, target.localRotVel);
    SlerpFQuaternion(&body->mQuat, &target.orientation, share, &body->mQuat);
    NormaliseFQuaternion(&body->mQuat, &body->mQuat);
}

void WakeForBodyTarget(T_RIGID_BODY* body)
{
    if (!(body->mFlags & BODY_TARGET_PENDING))
        return;
    if (body->mFlags & BODY_REMOTE)
        body->mFlags |= BODY_AWAKE;
    else
        body->mFlags &= ~BODY_TARGET_PENDING;   // a body that follows nobody must not set out for an old target later
}

void FollowBodyTarget(T_RIGID_BODY* body)
{
    constexpr float farthest = 25.0f;           // m; from there on it is no correction any more
    constexpr float standing = 1.0f;            // m/s
    constexpr int32_t follows = BODY_REMOTE | BODY_TARGET_PENDING;
    // With DYN_SINGLE_STEP the target is left pending, not dropped.
    if ((body->mFlags & follows) != follows || DynamicsWorld->flags & DYN_SINGLE_STEP)
        return;

    const T_BODY_MOTION& target = body->target.motion;
    // A latency above the interval makes the offset negative. The sum can then be negative too,
    // which carries the target back instead of forward.
    const float time = StopTimeUnit(&body->target.age) * MICROSECOND + body->target.timeOffset;
    body->stepBias = body->target.stepBias;
    // A target too far off is taken over at once. Otherwise a body that hardly moves along its y
    // axis is drawn to the state as sent, a faster one to where the target should be by now.
    if (FDist(&target.position, &body->mQ) > farthest)
        Snap(body, target, time);
    else
        Approach(body, std::fabs(body->localVelocity.y) > standing ? CarryForward(target, time) : target);
    // Cleared last, because the flag keeps SetBodyTargetState from overwriting the target while it
    // is read here.
    body->mFlags &= ~BODY_TARGET_PENDING;
}
