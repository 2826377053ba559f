// The bounding volumes of objects and scenes.
#include <algorithm>
#include <cmath>

#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vuzivov/fixed_angle.h"
#include "vuzivov/matrix.h"

namespace
{
// Points this far out are skipped by IsNear. T_BOUNDS also starts from this value, so the first
// accepted point always replaces both of its limits.
constexpr float FARTHEST = 1.0e10f;     // what lies beyond doesn't count

struct T_BOUNDS
{
    // The limits start crossed over, min above max, which is how IsEmpty recognises a box without
    // points. One Add puts min.x at or below max.x, so testing a single axis is enough.
    fvector min = {FARTHEST, FARTHEST, FARTHEST};
    fvector max = {-FARTHEST, -FARTHEST, -FARTHEST};

    bool    IsEmpty() const { return min.x > max.x; }
    void    Add(const fvector& p)
    {
        min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
    }
};

bool IsNear(const fvector& p)
{
    // A coordinate that is not a number fails these comparisons too, so it can't spoil the limits.
    return std::fabs(p.x) < FARTHEST && std::fabs(p.y) < FARTHEST && std::fabs(p.z) < FARTHEST;
}

// From the world into the space of an object, which may be stretched.
FMATRIX WorldInto(const t_object* object)
{
    FMATRIX placement, inverse = *GetIdentityMatrix();
    GetObjectPlacement(object, &placement);
    InverseFMatrix(&placement, &inverse);
    return inverse;
}

// From the space of an object's vertices into that of another object, without detour over the world for its own.
FMATRIX MatrixInto(const t_object* into, const t_object* from)
{
    // An object's own vertices already lie in its space. A frozen object goes through the matrices
    // even for itself.
    if (from == into && !(into->objectFlags & OBJ_FROZEN))
        return *GetIdentityMatrix();
    const FMATRIX intoSpace = WorldInto(into);
    FMATRIX       matrix;
    CalcAbsoluteMatrix(from, &matrix);
    MulFMatrix(&intoSpace, &matrix, &matrix);
    return matrix;
}

// Calls function(point) for the vertices of one object, in the space of another.
template <class Function>
void VisitVertices(const t_object* into, const t_object* from, const Function& function)
{
    const FMATRIX matrix = MatrixInto(into, from);
    for (uint32_t i = 0; i < from->vertexCount; ++i)
    {
        fvector point;
        ApplyFMatrixFV(&matrix, &from->vertices[i].position, &point);
        if (IsNear(point))
            function(point);
    }
}

void VisitBox(const t_object* into, const t_object* from, T_BOUNDS* bounds)
{
    if (!from->boundingBox)
        return;
    const FMATRIX intoSpace = WorldInto(into);
    fvector       corners[8];
    GetObjectBoxCorners(from, corners);
    for (fvector& corner : corners)
    {
        // The corners come in world coordinates. A turned box gets an upright one around it here,
        // so the result may be larger than the vertices need.
        ApplyFMatrixFV(&intoSpace, &corner, &corner);
        if (IsNear(corner))
            bounds->Add(corner);
    }
}

// Of the diagonal of a rectangle, 4096 steps a turn.
float CalcFootprintAngle(const fvector& halfExtents)
{
    const float longer = std::max(halfExtents.x, halfExtents.y);
    // A volume without extent in x and y has no diagonal, and the division below needs a longer
    // side above zero.
    if (longer <= 0.0f)
        return 0.0f;
    // The longer side becomes FIXED_ONE whatever the size of the object, so only the proportion
    // counts. A square gives 512, an eighth of a turn; half extents of x = 2 and y = 1 give about
    // 302.
    const auto part = [longer](float side) { return static_cast<int32_t>(side / longer * FIXED_ONE); };
    return static_cast<float>(FixedAtan2(part(halfExtents.y), part(halfExtents.x)));
}

// The object, and with OBJ_INHERIT_V all below it.
template <class Function>
void VisitVolume(t_object* object, const Function& function)
{
    if (object->objectFlags & OBJ_INHERIT_V)
        ApplyFuncToObjectTree(object, function);
    else
        function(object);
}

void CalcRadii(t_object* object, const fvector& centre)
{
    float all = 0.0f, casters = 0.0f;
    VisitVolume(object, [&](t_object* part)
    {
        float farthest = 0.0f;
        // Squared distances are compared, and the root is taken once at the end. Unlike the box,
        // the radii use the vertices of the parts below, even of those without a bounding box.
        VisitVertices(object, part, [&](const fvector& point)
        {
            const fvector way = point - centre;
            farthest = std::max(farthest, FDotProduct(way, way));
        });
        all = std::max(all, farthest);
        if (!(part->objectFlags & OBJ_DONT_CAST_SHADOW))
            casters = std::max(casters, farthest);
    });
    object->radius = std::sqrt(all);
    object->casterRadius = std::sqrt(casters);
}
}

void CalcObjectBoundingVolume(t_object* object, fvector* centre, fvector* halfExtents)
{
    T_BOUNDS bounds;
    VisitVertices(object, object, [&](const fvector& point) { bounds.Add(point); });
    VisitVolume(object, [&](t_object* part)
    {
        if (part != object)
            VisitBox(object, part, &bounds);
    });
    *centre = bounds.IsEmpty() ? fvector{} : (bounds.min + bounds.max) * 0.5f;
    *halfExtents = bounds.IsEmpty() ? fvector{} : (bounds.max - bounds.min) * 0.5f;
    // The radii are measured in the object's space, so this has to come before the centre of a
    // frozen object is taken through relativeMatrix.
    CalcRadii(object, *centre);

    if ((object->objectFlags & OBJ_FROZEN) && !bounds.IsEmpty())
        ApplyFMatrixFV(&object->relativeMatrix, centre, centre);
    object->centre.position = *centre;
    object->halfExtents = *halfExtents;
    object->footprintAngle = CalcFootprintAngle(*halfExtents);
}

void CalcSceneBoundingVolume(t_scene* scene, fvector* centre, fvector* halfExtents)
{
    // InitScene gives the root OBJ_INHERIT_V, which makes this cover the whole tree.
    CalcObjectBoundingVolume(&scene->root, centre, halfExtents);
}
