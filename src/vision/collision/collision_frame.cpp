/*
 * Turns a point given in a box's own axes into a touch: the nearest upright face, the depth there
 * and a frame whose normal leaves that face. The caller picks the face first and hands the same
 * one to the depth and the frame.
 */
#include "vision/collision/collision_frame.h"

FMATRIX MakeContactFrame(const fvector& tangent, const fvector& binormal, const fvector& normal, const fvector& point)
{
    return {{tangent.x, tangent.y, tangent.z, 0, binormal.x, binormal.y, binormal.z, 0,
             normal.x, normal.y, normal.z, 0, point.x, point.y, point.z, 1}};
}

T_BOX_FACE NearestUprightFace(const fvector& local, const fvector& half)
{
    // Both sides of each comparison are scaled by the half extents, so that the diagonals lie at 45 degrees.
    const float x = local.x * half.y;
    // With half extents 2 and 1 the point (1.5, 0.2) gives x = 1.5 and y = 0.4, so +X. On a
    // diagonal the earlier test wins, and the exact centre falls to +X.
    const float y = local.y * half.x;
    if (x < 0.0f && -x >= std::fabs(y))
        return BOX_MINUS_X;
    if (y < 0.0f && -y >= std::fabs(x))
        return BOX_MINUS_Y;
    return x >= std::fabs(y) ? BOX_PLUS_X : BOX_PLUS_Y;
}

float DepthAtFace(T_BOX_FACE face, const fvector& local, const fvector& half)
{
    switch (face)
    {
    case BOX_MINUS_X: return -half.x - local.x;
    case BOX_MINUS_Y: return -half.y - local.y;
    case BOX_PLUS_X:  return local.x - half.x;
    case BOX_PLUS_Y:  break;
    }
    return local.y - half.y;
}

FMATRIX MakeFaceFrame(T_BOX_FACE face, const FMATRIX& box, const fvector& point)
{
    const fvector& x = AxisOf(box, 0);
    const fvector& y = AxisOf(box, 1);
    const fvector& z = AxisOf(box, 2);
    switch (face)
    {
    // In each case tangent cross binormal is the normal, so a right-handed box gives a
    // right-handed frame.
    case BOX_MINUS_X: return MakeContactFrame(z, y, -x, point);
    case BOX_MINUS_Y: return MakeContactFrame(x, z, -y, point);
    case BOX_PLUS_X:  return MakeContactFrame(-z, y, x, point);
    case BOX_PLUS_Y:  break;
    }
    return MakeContactFrame(x, -z, y, point);
}
