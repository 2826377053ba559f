// Shapes that report nothing themselves: the static scene, which its partners ask, and those that only carry data for
// the code that owns them.
#pragma once

#include "dynamics/geometry/geom.h"

struct T_OCTREE;

// Gathers and collides nothing.
class cGeomPassive : public cGeom
{
public:
    using cGeom::cGeom;

    void CollectTriangles(const cGeom* other) override {}
    void ResetHistory() override {}
    bool CollideType1(cGeom* other) override { return false; }
    bool CollideBox(cGeom* other) override { return false; }
};

// The collision of a whole level.
class cGeomOctree : public cGeomPassive
{
public:
    cGeomOctree(const T_OCTREE* levelOctree, uint32_t capacity);
    cGeom* Clone() const override { return new cGeomOctree(*this); }

    bool CollideHull(cGeom* other) override { return other->CollideOctree(this); }
    bool CollideAggregate(cGeom* other) override { return other->CollideOctree(this); }
    bool CollidePointSet(cGeom* other) override { return other->CollideOctree(this); }

    const T_OCTREE* octree;         // the scene's
};

class cGeomCylinder : public cGeomPassive
{
public:
    cGeomCylinder() { type = GEOM_CYLINDER; }
    cGeomCylinder(t_object* object, uint32_t capacity);     // its type is that of a sphere
    cGeom* Clone() const override { return new cGeomCylinder(*this); }

    bool CollideAggregate(cGeom* other) override { return other->CollideCylinder(this); }
    void InitFromObject(const t_object* object) override;

    float halfHeight = 0.0f;
};

class cGeomCone : public cGeomPassive
{
public:
    cGeomCone(t_object* object, uint32_t capacity) : cGeomPassive(object, capacity) {}
    cGeom* Clone() const override { return new cGeomCone(*this); }

    bool CollideAggregate(cGeom* other) override { return other->CollideCone(this); }
    void InitFromObject(const t_object* object) override;

    float halfHeight = 0.0f;
};

class cGeomMesh : public cGeomPassive
{
public:
    cGeomMesh(t_object* object, uint32_t capacity);
    cGeom* Clone() const override { return new cGeomMesh(*this); }

    bool CollideAggregate(cGeom* other) override { return other->CollideMesh(this); }
};
