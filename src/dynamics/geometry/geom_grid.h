// The animated water as a shape. The water object is a coarse mesh of square cells; one fine grid, repeated in every cell,
// is its moving surface.
#pragma once

#include <vector>

#include "dynamics/geometry/geom_static.h"
#include "vision/mesh/generated_mesh.h"

class cWaterSurface;

struct T_WATER_SHAPE
{
    const t_object*      object;        // the coarse mesh
    const cWaterSurface* surface;       // where the waves have moved the fine grid
    T_GRID_PARAMS        grid;
};

class cGeomGrid : public cGeomPassive
{
public:
    cGeomGrid(const T_WATER_SHAPE& water, uint32_t capacity);
    cGeomGrid(t_object* object, uint32_t capacity);             // without water: touches nothing
    cGeom* Clone() const override { return new cGeomGrid(*this); }

    void EmptyTriangles() override;         // takes the waves as they are now, for the whole step

    bool CollideHull(cGeom* other) override { return other->CollideGrid(this); }
    bool CollideAggregate(cGeom* other) override { return other->CollideGrid(this); }
    bool CollidePointSet(cGeom* other) override { return other->CollideGrid(this); }

    // Calls function(centre) for every cell that lies within reach of the point.
    template <class T_FUNCTION>
    void ForEachCellNear(const fvector& point, float reach, const T_FUNCTION& function) const
    {
        constexpr float halfDiagonal = 0.5f * 1.4142135f;
        const float distance = reach + m_grid.tileSize * halfDiagonal;
        for (const fvector& cell : m_cells)
            if (FDist(&cell, &point) <= distance)
                function(cell);
    }

    // Triangles of a cell's surface with a corner within reach of the point. Returns how many were added; they are good for
    // this step, and lie around the origin in place of the cell's centre.
    uint32_t GatherGridTriangles(const fvector& point, float reach, const fvector& cell, T_TRIANGLE_LIST* list);

    // How high the water of a cell stands at the place of the point. False when the point lies beside the cell.
    bool FindHeight(const fvector& point, const fvector& cell, float* height);

private:
    // Squares of the grid, by the numbers of their lower corners.
    struct T_SQUARES
    {
        int32_t firstColumn, endColumn;
        int32_t firstRow, endRow;
    };
    T_SQUARES SquaresAround(const fvector& low, const fvector& high) const;
    template <class T_FUNCTION>
    bool ForEachTriangle(const T_SQUARES& squares, const T_FUNCTION& function);
    const T_COLLISION_TRIANGLE& TriangleAt(int32_t row, int32_t column, int32_t half);

    const cWaterSurface* m_surface = nullptr;
    T_MATERIAL*          m_material = nullptr;
    T_GRID_PARAMS        m_grid = {};
    std::vector<fvector> m_cells;           // centres, in the world
    std::vector<fvector> m_vertices;        // of the fine grid in this step, from a cell's centre
    float                m_drift = 0.0f;    // how far the waves move a vertex sideways, at most

    struct T_PREPARED : T_COLLISION_TRIANGLE
    {
        uint32_t step;                      // in which it was prepared
    };
    std::vector<T_PREPARED> m_triangles;
    uint32_t                m_step = 0;
};
