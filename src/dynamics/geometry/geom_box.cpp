/*
 * Finds the contact between a sphere and an oriented box, and treats box against box as the same
 * case. CollideSphereWithBox brings the sphere's centre into the box's axes, and TouchBox rejects
 * it or chooses between top, underside and the upright sides. A centre beside an upright edge is
 * measured against that edge instead of the face. The result is a contact frame in the world and a
 * depth that is negative where the two overlap.
 */
#include "dynamics/geometry/geom_box.h"

#include <algorithm>
#include <cmath>

#include "dynamics/contact.h"
#include "vision/collision/collision_frame.h"
#include "vision/scene/object.h"

cGeomOOBB::cGeomOOBB(uint32_t capacity) : cGeom(capacity)
{
    type = GEOM_BOX;
}

// Without an object the extents are zero.
cGeomOOBB::cGeomOOBB(t_object* object, uint32_t capacity) : cGeom(object, capacity), halfExtents(object ? object->halfExtents : fvector{})
{
    type = GEOM_BOX;
}

void cGeomOOBB::InitFromObject(const t_object* object)
{
    cGeom::InitFromObject(object);
    halfExtents = object->halfExtents;
}

bool cGeomOOBB::CollideBox(cGeom* other)
{
    // The height plays no part: extents of (2, 0.9, 0.7) give a radius of 0.9. The roles are not
    // symmetric, as this shape becomes the sphere and the other stays a box.
    return CollideSphereWithBox(this, std::min(halfExtents.x, halfExtents.y), static_cast<const cGeomOOBB*>(other));
}

// --- Sphere against box

namespace
{

struct T_SPHERE_AND_BOX
{
    fvector centre;         // of the sphere, in the world
    fvector local;          // the same in the box's axes, from the box's centre
    float   radius;
    fvector half;           // of the box
    const FMATRIX* box;
};

}

// A distance of 1.5 with a reach of 2 gives 0.75; beyond 1 in size the centre is outside. A reach
// of zero returns the distance itself and avoids the division.
static float ShareOf(float distance, float reach)
{
    return reach > 0.0f ? distance / reach : distance;
}

// The centre stands beside an upright edge: what counts is its distance to that line.
static bool TouchEdge(const T_SPHERE_AND_BOX& touch, FMATRIX* frame, float* depth)
{
    // Measured from the edge on the centre's own side: with a half extent of 2, a place of 2.3
    // gives 0.3 and -2.3 gives -0.3.
    const float dx = touch.local.x > 0.0f ? touch.local.x - touch.half.x : touch.local.x + touch.half.x;
    const float dy = touch.local.y > 0.0f ? touch.local.y - touch.half.y : touch.local.y + touch.half.y;
    const float distance = std::sqrt(dx * dx + dy * dy);
    // Near a corner the grown box of TouchBox is too generous. With a radius of 0.5, 0.4 past both
    // faces passes there, but the distance is 0.57 and nothing touches. Zero is refused because
    // the next step divides by it.
    if (!(distance > 0.0f && distance < touch.radius))
        return false;

    const fvector outward = {dx / distance, dy / distance, 0.0f};
    fvector normal;
    ApplyFMatrixRotFV(touch.box, &outward, &normal);
    const fvector& up = AxisOf(*touch.box, 2);
    *frame = MakeContactFrame(up, FCrossProduct(up, -normal), normal, touch.centre - normal * touch.radius);
    *depth = distance - touch.radius;
    return true;
}

static bool TouchUprightFace(const T_SPHERE_AND_BOX& touch, T_BOX_FACE face, FMATRIX* frame, float* depth)
{
    // On an x face y tells whether the centre is past the end of the face, and on a y face x does.
    const bool isBesideEdge = face == BOX_MINUS_X || face == BOX_PLUS_X ? std::fabs(touch.local.y) >= touch.half.y
                                                                        : std::fabs(touch.local.x) >= touch.half.x;
    if (isBesideEdge)
        return TouchEdge(touch, frame, depth);
    *frame = MakeFaceFrame(face, *touch.box, touch.centre);
    // The frame was made at the sphere's centre; this moves it back along the normal to the
    // sphere's surface.
    PositionOf(*frame) -= AxisOf(*frame, 2) * touch.radius;
    *depth = DepthAtFace(face, touch.local, touch.half) - touch.radius;
    return true;
}

static bool TouchBox(const T_SPHERE_AND_BOX& touch, FMATRIX* frame, float* depth)
{
    // Distances as shares of the box that the sphere's centre must not enter.
    const float x = ShareOf(touch.local.x, touch.half.x + touch.radius);
    const float y = ShareOf(touch.local.y, touch.half.y + touch.radius);
    const float z = ShareOf(touch.local.z, touch.half.z + touch.radius);
    const float sideways = std::max(std::fabs(x), std::fabs(y));
    if (std::max(sideways, std::fabs(z)) > 1.0f)
        return false;

    // With half extents (2, 1, 0.5) and radius 0.5 the reaches are 2.5, 1.5 and 1. A centre at (1,
    // 0.3, 0.8) has shares 0.4, 0.2 and 0.8, so it rests on top with depth 0.8 - 0.5 - 0.5 = -0.2.
    // A tie goes to the sides.
    if (std::fabs(z) > sideways)
    {
        const fvector& right = AxisOf(*touch.box, 0);
        const fvector& forward = AxisOf(*touch.box, 1);
        // For the underside, right and forward change places as up is reversed, which keeps the
        // handedness of the frame.
        const fvector& up = AxisOf(*touch.box, 2);
        *frame = z > 0.0f ? MakeContactFrame(right, forward, up, touch.centre - up * touch.radius)
                          : MakeContactFrame(forward, right, -up, touch.centre + up * touch.radius);
        *depth = std::fabs(touch.local.z) - touch.half.z - touch.radius;
        return true;
    }
    // The two diagonals of the box divide the sides. Shares x = -0.6 and y = 0.2 pass this test,
    // and y > x then picks the minus x face.
    if (-x > y)
        return TouchUprightFace(touch, y > x ? BOX_MINUS_X : BOX_MINUS_Y, frame, depth);
    return TouchUprightFace(touch, x > y ? BOX_PLUS_X : BOX_PLUS_Y, frame, depth);
}

bool CollideSphereWithBox(cGeom* shape, float radius, const cGeomOOBB* box)
{
    FMATRIX intoBox;
    InverseRigidFMatrix(box->matrix, &intoBox);
    const fvector centre = shape->WorldCentre();
    // The offset is subtracted after the move into the box's space because it is given along the
    // box's axes.
    const T_SPHERE_AND_BOX touch = {centre, MovePoint(intoBox, centre) - box->offset, radius, box->halfExtents, box->matrix};

    FMATRIX frame;
    float   depth;
    if (!TouchBox(touch, &frame, &depth))
        return false;
    AddContact(shape, box, &frame, depth);
    return true;
}
