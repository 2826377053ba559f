#include "dynamics/geometry/geom.h"

#include <cmath>

#include "dynamics/geometry/geom_box.h"
#include "dynamics/geometry/geom_static.h"
#include "vision/collision/collision_query.h"
#include "vision/scene/object.h"

// --- Making

cGeom::cGeom(uint32_t capacity)
{
    InitTriangleList(&triangles, capacity);
}

cGeom::cGeom(t_object* object, uint32_t capacity) : cGeom(capacity)
{
    if (!object)
        return;
    matrix = &object->relativeMatrix;
    cGeom::InitFromObject(object);
}

cGeom::cGeom(const cGeom& other)
    : cPoolObject(other), type(other.type), surface(other.surface), matrix(other.matrix), offset(other.offset), radius(other.radius)
{
    InitTriangleList(&triangles, other.triangles.capacity);
}

cGeom::~cGeom()
{
    FreeTriangleList(&triangles);
}

void cGeom::InitFromObject(const t_object* object)
{
    offset = object->centre.position;
    radius = object->radius;
}

void SetTriangleCapacity(cGeom* shape, uint32_t capacity)
{
    if (capacity > 0)
    {
        FreeTriangleList(&shape->triangles);
        InitTriangleList(&shape->triangles, capacity);
    }
    else
        shape->triangles.capacity = 0;
}

// --- Places

fvector cGeom::WorldCentre() const
{
    return MovePoint(*matrix, offset);
}

void GetShapeWorldBox(const cGeom* shape, const fvector* halfExtents, fvector* outCentre, fvector* outHalf)
{
    *outCentre = shape->WorldCentre();
    if (shape->type == GEOM_SPHERE || shape->type == GEOM_CYLINDER || shape->type == GEOM_CONE)
    {
        *outHalf = {0.5f, 0.5f, 0.5f};
        return;
    }
    const float* m = shape->matrix->m;
    const auto   reach = [&](int axis)
    {
        return std::fabs(halfExtents->x * m[axis]) + std::fabs(halfExtents->y * m[4 + axis]) + std::fabs(halfExtents->z * m[8 + axis]);
    };
    *outHalf = {reach(0), reach(1), reach(2)};
}

// --- Touching

bool CollideShapes(cGeom* shape, cGeom* other)
{
    switch (other->type)
    {
    case GEOM_SPHERE:    return shape->CollideSphere(other);
    case GEOM_TYPE1:     return shape->CollideType1(other);
    case GEOM_BOX:       return shape->CollideBox(other);
    case GEOM_CYLINDER:  return shape->CollideCylinder(other);
    case GEOM_CONE:      return shape->CollideCone(other);
    case GEOM_HULL:      return shape->CollideHull(other);
    case GEOM_AGGREGATE: return shape->CollideAggregate(other);
    case GEOM_MESH:      return shape->CollideMesh(other);
    case GEOM_GRID:      return shape->CollideGrid(other);
    case GEOM_OCTREE:    return shape->CollideOctree(other);
    case GEOM_POINT_SET: return shape->CollidePointSet(other);
    }
    return false;
}

bool cGeom::CollideBox(cGeom* other)
{
    return CollideSphereWithBox(this, radius, static_cast<const cGeomOOBB*>(other));
}

bool cGeom::CollideType1(cGeom* other)
{
    const fvector distance = PositionOf(*other->matrix) - PositionOf(*matrix);
    const fvector half = other->HalfExtents();
    return std::fabs(distance.x) <= half.x + radius || std::fabs(distance.y) <= half.y + radius ||
           std::fabs(distance.z) <= half.z + radius;
}

void cGeom::CollectTriangles(const cGeom* other)
{
    if (other->type != GEOM_OCTREE)
        return;
    const fvector centre = WorldCentre();
    OctreeSphereQuery(static_cast<const cGeomOctree*>(other)->octree, &centre, radius, &triangles);
}
