// An oriented box.
#pragma once

#include "dynamics/geometry/geom.h"

class cGeomOOBB : public cGeom
{
public:
    explicit cGeomOOBB(uint32_t capacity);
    cGeomOOBB(t_object* object, uint32_t capacity);
    cGeom* Clone() const override { return new cGeomOOBB(*this); }

    void CollectTriangles(const cGeom* other) override {}
    void ResetHistory() override {}

    bool CollideSphere(cGeom* other) override { return other->CollideBox(this); }
    bool CollideType1(cGeom* other) override { return false; }
    bool CollideBox(cGeom* other) override;         // as a sphere of the smaller horizontal half extent
    bool CollideAggregate(cGeom* other) override { return other->CollideBox(this); }

    void InitFromObject(const t_object* object) override;
    fvector HalfExtents() const override { return halfExtents; }

    fvector halfExtents = {};       // along the matrix's axes
};

// A sphere of this radius around the shape's centre against the box.
bool CollideSphereWithBox(cGeom* shape, float radius, const cGeomOOBB* box);
