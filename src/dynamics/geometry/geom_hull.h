// A closed mesh of points that also floats: the water carries what it displaces.
#pragma once

#include "dynamics/geometry/geom_point_set.h"

struct T_HULL_FACE
{
    uint32_t corners[3];        // points of the hull, counter-clockwise seen from outside
};

class cGeomHull : public cGeomPointSet
{
public:
    cGeomHull(t_object* object, uint32_t capacity);     // its first vertex table gives the faces
    cGeom* Clone() const override { return new cGeomHull(*this); }

    void CollectTriangles(const cGeom* other) override;     // along the way of the next step
    void UpdateWorld() override;

    bool CollideBox(cGeom* other) override { return false; }
    bool CollideHull(cGeom* other) override { return cGeomPointSet::CollideBox(other); }
    bool CollideAggregate(cGeom* other) override { return other->CollideHull(this); }
    bool CollideGrid(cGeom* other) override;                // floats

    std::vector<T_HULL_FACE> faces;

private:
    // Gives every point its height above the water, or PROBE_MISSED where there is none. True when one is under it.
    bool MeasureDepths(cGeomGrid* grid);
    void PushUp() const;

    const cGeom* m_water = nullptr;     // tested last, since the points moved
    bool         m_isWet = false;
};
