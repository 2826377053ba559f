// Contacts push by springs: the deeper two parties overlap, the harder.
#include "dynamics/body.h"
#include "dynamics/contact.h"
#include "dynamics/geometry/geom.h"
#include "vision/collision/collision_surface_pairs.h"

// --- The parties

// The party that the contact can push; null for the ground and for shapes without a body.
static cGeomOwner* MovableOwner(uint16_t kind, const void* party)
{
    if (kind != CONTACT_SHAPE)
        return nullptr;
    cGeomOwner* owner = static_cast<const cGeom*>(party)->owner;
    return owner && owner->body ? owner : nullptr;
}

static fvector VelocityAt(const cGeomOwner* owner, const fvector& point)
{
    // A party without a movable body counts as standing still.
    if (!owner)
        return {};
    const T_RIGID_BODY& body = *owner->body;
    return body.mDQ + FCrossProduct(body.worldRotVel, point - body.mQ);
}

// --- The force

static fvector ContactForce(const T_CONTACT& contact, const fvector& velocity, const T_SURFACE_PAIR& pair)
{
    constexpr float partingShare = 0.3f;            // of the damping while the parties move apart
    constexpr float fullFriction = 10000.0f;        // a coefficient of 1
    // Depth is negative in an overlap, which makes this positive: k_damp 100000 and depth -0.02
    // give 2000.
    const float spring = -pair.k_damp * contact.depth;
    // The normal points towards the first party, so a positive z means that the two move apart.
    const float speed = velocity.z > 0.0f ? velocity.z * partingShare : velocity.z;
    const fvector push = AxisOf(contact.frame, 2) * (spring - pair.c_damp * speed);

    const fvector sliding = AxisOf(contact.frame, 0) * velocity.x + AxisOf(contact.frame, 1) * velocity.y;
    const float   slidingSpeed = FVectorNorm(&sliding);
    // Friction needs a spring that presses and a sliding speed to divide by.
    if (!(spring > 0.0f && slidingSpeed > 0.0f))
        return push;
    // Dividing by the speed leaves only the direction, so friction is equally strong at any speed:
    // k_lat 8000 and spring 2000 give 8000 * 2000 / 10000 = 1600 against the sliding.
    return push + sliding * (-pair.k_lat * spring / (slidingSpeed * fullFriction));
}

static void Push(cGeomOwner* owner, const T_CONTACT& contact, const fvector& velocity, fvector force, const T_SURFACE_PAIR& pair)
{
    constexpr float heavy = 500.0f;                 // kg; the springs would throw lighter bodies about
    constexpr float lightShare = 0.001f;            // for each kg
    T_RIGID_BODY* body = owner->body;
    // A body of 200 kg gets a fifth of the force, one just below 500 kg about half, one of 500 kg
    // all of it.
    if (body->mass < heavy)
        force *= body->mass * lightShare;
    const fvector point = MovePoint(body->inverseMatrix, PositionOf(contact.frame));
    for (uint32_t time = 0; time < contact.times; ++time)
    {
        // Each repeat starts from the same force, so that changes made by OnContact don't pile up.
        // It is called first because the record and the body both get the changed force.
        fvector changed = force, localForce;
        owner->OnContact(contact, velocity, &changed, pair);
        ApplyFMatrixRotFV(&body->inverseMatrix, &changed, &localForce);
        owner->RecordForce(point, localForce);
        AddLocalForce(body, point, localForce);
    }
}

void SolveContact(const T_CONTACT* contact)
{
    cGeomOwner* first = MovableOwner(contact->firstKind, contact->first);
    cGeomOwner* second = MovableOwner(contact->secondKind, contact->second);
    const FMATRIX& frame = contact->frame;
    const fvector  relative = VelocityAt(first, PositionOf(frame)) - VelocityAt(second, PositionOf(frame));
    const fvector  velocity = {FDotProduct(relative, AxisOf(frame, 0)), FDotProduct(relative, AxisOf(frame, 1)),
                               FDotProduct(relative, AxisOf(frame, 2))};

    const T_SURFACE_PAIR& pair = *GetSurfacePairProps(GetContactSurface(contact), GetContactOtherSurface(contact));
    // Worked out once, before either body is pushed, so both start from the same force with
    // opposite signs. Push then scales it by the mass of its own body.
    const fvector force = ContactForce(*contact, velocity, pair);
    if (first)
        Push(first, *contact, velocity, force, pair);
    if (second)
        Push(second, *contact, velocity, -force, pair);
}
