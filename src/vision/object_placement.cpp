/*
 * Finds where objects stand in the world and how much room a whole scene takes. An object's matrix
 * is multiplied by those of its parents up to the root, except for a frozen one, whose vertices
 * are in world space already. Box corners need both views of a frozen object: its centre is used
 * as it is, while its extents are turned by the baked matrix. The scene's volume is then widened
 * corner by corner over the tree.
 */
#include <algorithm>

#include "vision/scene.h"
#include "vuzivov/matrix.h"

void CalcAbsoluteMatrix(const t_object* object, FMATRIX* out)
{
    if (object->objectFlags & OBJ_FROZEN)
    {
        IdentityFMatrix(out);
        return;
    }
    FMATRIX matrix = object->relativeMatrix;
    // Parents multiply from the left, the nearest first, so a point passes through the object's
    // own matrix before theirs.
    for (const T_HRESOURCE* parent = object->parent; parent; parent = parent->parent)
        MulFMatrix(&static_cast<const t_object*>(parent)->relativeMatrix, &matrix, &matrix);
    *out = matrix;
}

void GetObjectPlacement(const t_object* object, FMATRIX* out)
{
    if (object->objectFlags & OBJ_FROZEN)
        *out = object->relativeMatrix;
    else
        CalcAbsoluteMatrix(object, out);
}

void GetObjectWorldPos(const t_object* object, fvector* out)
{
    FMATRIX matrix;
    CalcAbsoluteMatrix(object, &matrix);
    ApplyFMatrixFV(&matrix, &object->centre.position, out);
}

void GetObjectBoxCorners(const t_object* object, fvector corners[8])
{
    FMATRIX placement;
    GetObjectPlacement(object, &placement);
    fvector centre;
    GetObjectWorldPos(object, &centre);
    for (uint32_t i = 0; i < 8; ++i)
    {
        const fvector& half = object->halfExtents;
        const fvector  way = {i & 1 ? half.x : -half.x, i & 2 ? half.y : -half.y, i & 4 ? half.z : -half.z};
        // Only turned, not moved, because the centre added next is in the world already. Corner 5,
        // for example, is +x, -y, +z.
        ApplyFMatrixRotFV(&placement, &way, &corners[i]);
        corners[i] += centre;
    }
}

namespace
{

struct T_BOUNDS
{
    fvector min, max;
    bool    isEmpty;
};

}

static void WidenBounds(T_RESOURCE* resource, uintptr_t user)
{
    const auto* object = static_cast<const t_object*>(resource);
    // Objects without a box add nothing to the bounds.
    if (!object->boundingBox)
        return;
    auto* bounds = reinterpret_cast<T_BOUNDS*>(user);
    fvector corners[8];
    GetObjectBoxCorners(object, corners);
    for (const fvector& corner : corners)
    {
        // The first corner replaces the initial zeros, which would otherwise pull the world's
        // origin into the bounds.
        if (bounds->isEmpty)
            *bounds = {corner, corner, false};
        bounds->min = {std::min(bounds->min.x, corner.x), std::min(bounds->min.y, corner.y), std::min(bounds->min.z, corner.z)};
        bounds->max = {std::max(bounds->max.x, corner.x), std::max(bounds->max.y, corner.y), std::max(bounds->max.z, corner.z)};
    }
}

// A scene without any bounding box gives zeros for both results.
void CalcSceneBoundingVolume(t_scene* scene, fvector* centre, fvector* halfExtents)
{
    T_BOUNDS bounds = {{}, {}, true};
    ApplyFuncToHListData(&scene->root, WidenBounds, reinterpret_cast<uintptr_t>(&bounds));
    *centre = (bounds.min + bounds.max) * 0.5f;
    *halfExtents = (bounds.max - bounds.min) * 0.5f;
}
