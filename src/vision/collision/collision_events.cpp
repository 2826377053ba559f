// Event zones of the scene: whether a point lies in one.
#include "vision/collision/collision_blocks.h"

#include "vision/collision/collision_frame.h"
#include "vision/scene/object.h"

// The point in the object's own axes, from the given origin.
static fvector IntoObject(const FMATRIX& placement, const fvector& point, const fvector& origin)
{
    // The dot products undo the rotation only while the three axes are of unit length and at right
    // angles.
    const fvector way = point - origin;
    return {FDotProduct(way, AxisOf(placement, 0)), FDotProduct(way, AxisOf(placement, 1)), FDotProduct(way, AxisOf(placement, 2))};
}

// On entry only the position in contact counts. On success its axes are replaced and the position
// is kept; outside the box contact and depth stay as they were.
static bool TestZone(const FMATRIX& placement, const t_object* object, const fvector& local, bool isPlane, FMATRIX* contact, float* depth)
{
    const fvector& half = object->halfExtents;
    if (!IsInsideBox(local, half))
        return false;
    // A plane reports its +Y face wherever in the box the point lies.
    const T_BOX_FACE face = isPlane ? BOX_PLUS_Y : NearestUprightFace(local, half);
    *depth = DepthAtFace(face, local, half);
    *contact = MakeFaceFrame(face, placement, PositionOf(*contact));
    return true;
}

bool BoxEventTest(const FMATRIX* placement, const t_object* object, FMATRIX* contact, float* depth)
{
    fvector centre;
    GetObjectWorldPos(object, &centre);
    return TestZone(*placement, object, IntoObject(*placement, PositionOf(*contact), centre), false, contact, depth);
}

bool PlaneEventTest(const FMATRIX* placement, const t_object* object, FMATRIX* contact, float* depth)
{
    // Unlike in BoxEventTest, the box is centred on the position held in the placement, not on the
    // object's world position.
    const fvector local = IntoObject(*placement, PositionOf(*contact), PositionOf(*placement));
    return TestZone(*placement, object, local, true, contact, depth);
}
