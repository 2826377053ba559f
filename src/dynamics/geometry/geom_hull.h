// A closed mesh of points that also floats: every face under water pushes its body up.
#pragma once

#include "dynamics/geometry/geom_point_set.h"

struct T_HULL_FACE
{
    uint32_t corners[3];        // points of the hull
    fvector  centroid;          // local
    float    centreVolume;      // of the tetrahedron with the hull's centre
};

class cGeomHull : public cGeomPointSet
{
public:
    cGeomHull(t_object* object, uint32_t capacity);     // its first vertex table gives the faces
    cGeom* Clone() const override { return new cGeomHull(*this); }

    void CollectTriangles(const cGeom* other) override;     // along the way of the next step
    void UpdateWorld() override;
    void ResetHistory() override;

    bool CollideBox(cGeom* other) override { return false; }
    bool CollideHull(cGeom* other) override { return cGeomPointSet::CollideBox(other); }
    bool CollideAggregate(cGeom* other) override { return other->CollideHull(this); }
    bool CollideGrid(cGeom* other) override;                // floats

    std::vector<T_HULL_FACE> faces;
    T_PROBE centre;

private:
    bool FloatHullPoints(const fvector& waterOffset);
    void HullFaceBuoyancy(const fvector& worldCentre, const T_HULL_FACE& face);
};

float TetrahedronVolume(const fvector& apex, const fvector& a, const fvector& b, const fvector& c);     // never negative
