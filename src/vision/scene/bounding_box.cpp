/*
 * Builds a box of eight corners around an object's bounding volume, projects those corners, and
 * tests whether a point lies within the object. The corners are kept in a vertex table that the
 * object holds until it is released or made anew, and projecting needs that table to exist. The
 * point test works without it, from the half extents and the relative matrix.
 */
#include "vision/scene/bounding_box.h"

#include <cmath>

#include "vision/render/render.h"
#include "vision/scene/vertex_table.h"
#include "vuzivov/matrix.h"
#include "vuzivov/projection.h"

constexpr uint32_t CORNERS = 8;

void CreateBoundingBoxObject(t_object* object)
{
    if (object->objectFlags & OBJ_FILE_OBJECT)
        return;
    object->objectFlags &= ~uint32_t{OBJ_INHERIT_V};
    if (!IsListEmpty(&object->subResources))
        object->objectFlags |= OBJ_INHERIT_V;

    // The pointer is overwritten below, so the former table has to be freed first.
    ReleaseBoundingBox(object);
    fvector centre, half;
    CalcObjectBoundingVolume(object, &centre, &half);
    const T_VT_INIT init = {.format = VT_TRIANGLE | VT_CONST_RGB, .pointCount = CORNERS, .hardwareOnly = true};
    object->boundingBox = CreateVertexTable(nullptr, nullptr, &init);
    object->boundingBox->owner = object;
    for (uint32_t i = 0; i < CORNERS; ++i)
    {
        // Bits 0, 1 and 2 of the number choose the signs of x, y and z: corner 5 is +x, -y, +z.
        fvector way = {i & 1 ? half.x : -half.x, i & 2 ? half.y : -half.y, i & 4 ? half.z : -half.z};
        // Only the offset from the centre is turned; the centre is used as calculated.
        if (object->objectFlags & OBJ_FROZEN)
            ApplyFMatrixRotFV(&object->relativeMatrix, &way, &way);
        object->boundingBox->points[i].position = centre + way;
    }
}

void ReleaseBoundingBox(t_object* object)
{
    if (object->boundingBox)
        FreeVertexTable(object->boundingBox);
    object->boundingBox = nullptr;
}

void ProjectBoundingBox(t_object* object)
{
    for (uint32_t i = 0; i < object->boundingBox->pointCount; ++i)
        VRotTransPers(&object->boundingBox->points[i]);
}

bool IsPointInObjectBox(const t_object* object, const fvector* point)
{
    FMATRIX into;
    // A matrix without an inverse, as of an object scaled flat, contains no point.
    if (InverseFMatrix(&object->relativeMatrix, &into) == 0.0f)
        return false;
    fvector local;
    const float w = ApplyFMatrixFV(&into, point, &local);
    if (w != 1.0f)
        local *= 1.0f / w;
    const fvector& half = object->halfExtents;
    return std::fabs(local.x) <= half.x && std::fabs(local.y) <= half.y && std::fabs(local.z) <= half.z;
}
