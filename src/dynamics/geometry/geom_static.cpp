/*
 * Sets up shapes that only carry data. The cylinder takes halfHeight from the object's z half
 * extent when built, and cylinder and cone take it again in InitFromObject, which has to run after
 * a model changes size.
 */
#include "dynamics/geometry/geom_static.h"

#include "vision/scene/object.h"

cGeomOctree::cGeomOctree(const T_OCTREE* levelOctree, uint32_t capacity)
    : cGeomPassive(capacity), octree(levelOctree)
{
    type = GEOM_OCTREE;
}

cGeomCylinder::cGeomCylinder(t_object* object, uint32_t capacity)
    : cGeomPassive(object, capacity), halfHeight(object->halfExtents.z)
{
}

void cGeomCylinder::InitFromObject(const t_object* object)
{
    cGeom::InitFromObject(object);
    halfHeight = object->halfExtents.z;
}

void cGeomCone::InitFromObject(const t_object* object)
{
    cGeom::InitFromObject(object);
    halfHeight = object->halfExtents.z;
}

cGeomMesh::cGeomMesh(t_object* object, uint32_t capacity) : cGeomPassive(object, capacity)
{
    type = GEOM_MESH;
}
