// The animated water as a shape. The water object is a coarse mesh of square cells; one fine grid, repeated in every cell,
// is its moving surface.
#pragma once

#include <vector>

#include "dynamics/geometry/geom_static.h"

struct T_WATER_SURFACE
{
    const t_object* coarse;         // the coarse mesh: two triangles a cell
    const t_object* fine;           // the fine one, in a cell's own coordinates
    float           cellSize;       // m
    float           vertexSpacing;  // m
    uint32_t        vertices;       // a side of the fine grid
};

class cGeomGrid : public cGeomPassive
{
public:
    cGeomGrid(const T_WATER_SURFACE& waterSurface, uint32_t capacity);
    cGeomGrid(t_object* object, uint32_t capacity);             // without water: touches nothing
    cGeom* Clone() const override { return new cGeomGrid(*this); }

    bool CollideHull(cGeom* other) override { return other->CollideGrid(this); }
    bool CollideAggregate(cGeom* other) override { return other->CollideGrid(this); }
    bool CollidePointSet(cGeom* other) override { return other->CollideGrid(this); }

    // Triangles of the fine grid with a corner within the radius of the point. The offset is the cell's place.
    // Returns how many were added; they are good until the next call.
    uint32_t GatherGridTriangles(const fvector& point, float reach, const fvector& cellOffset, T_TRIANGLE_LIST* list);

    T_WATER_SURFACE water = {};

private:
    std::vector<T_COLLISION_TRIANGLE> m_fine;       // one for each triangle of the fine grid
};
