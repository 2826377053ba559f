// The frame in which a touch is reported: rows tangent, binormal, normal out of the surface, and the point.
#pragma once

#include "vuzivov/matrix.h"

FMATRIX MakeContactFrame(const fvector& tangent, const fvector& binormal, const fvector& normal, const fvector& point);

// --- The upright faces of a box, by local position and half extents
enum T_BOX_FACE
{
    BOX_MINUS_X,
    BOX_MINUS_Y,
    BOX_PLUS_X,
    BOX_PLUS_Y,
};

T_BOX_FACE NearestUprightFace(const fvector& local, const fvector& half);       // between the box's diagonals
float      DepthAtFace(T_BOX_FACE face, const fvector& local, const fvector& half);    // 0 or below inside
FMATRIX    MakeFaceFrame(T_BOX_FACE face, const FMATRIX& box, const fvector& point);

inline bool IsInsideBox(const fvector& local, const fvector& half)
{
    return std::fabs(local.x) <= half.x && std::fabs(local.y) <= half.y && std::fabs(local.z) <= half.z;
}
