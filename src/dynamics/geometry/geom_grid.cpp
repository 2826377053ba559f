/*
 * Answers questions about the moving water: which triangles lie near a point, and how high the
 * surface stands there. EmptyTriangles must run first in a step, as it reads the waves and makes
 * the triangles of the step before stale. Queries then pick squares of the grid with
 * SquaresAround, and TriangleAt prepares a triangle when it is first asked for. One grid serves
 * all cells, so queries work relative to a cell's centre.
 */
#include "dynamics/geometry/geom_grid.h"

#include <algorithm>
#include <cmath>

#include "vision/scene/object.h"
#include "vision/scene/vertex_table.h"
#include "vision/water/water.h"

cGeomGrid::cGeomGrid(const T_WATER_SHAPE& water, uint32_t capacity) : cGeomPassive(capacity), m_surface(water.surface), m_grid(water.grid)
{
    type = GEOM_GRID;
    const t_vt* coarse = water.object->vertexTables ? FirstOf(*water.object->vertexTables) : nullptr;
    if (!coarse)
        return;
    m_material = coarse->material;
    FMATRIX placement;
    // The centres are worked out once, so they do not follow the object if it is moved afterwards.
    CalcAbsoluteMatrix(water.object, &placement);
    // Two faces make one square cell: 8 faces give 4 cells.
    for (uint32_t cell = 0; cell < coarse->faceCount / 2; ++cell)
        m_cells.push_back(MovePoint(placement, CentreOfWaterCell(coarse, cell)));
}

cGeomGrid::cGeomGrid(t_object* object, uint32_t capacity) : cGeomPassive(object, capacity)
{
    type = GEOM_GRID;
}

// --- The waves of this step

void cGeomGrid::EmptyTriangles()
{
    cGeomPassive::EmptyTriangles();
    const int32_t side = m_grid.vertices;
    if (!m_surface)
        return;
    m_surface->Read(&m_vertices);
    // Vertex indices are computed from side, so a set of any other size cannot be used and is
    // dropped.
    if (m_vertices.size() != static_cast<size_t>(side) * side)
        m_vertices.clear();
    // Two triangles per vertex keep the index simple, though the last row and column start no
    // square. With a side of 3 there are 18 places, of which 8 are used.
    m_triangles.resize(m_vertices.size() * 2);
    // New places hold step 0 and old ones an earlier step, so raising the number makes them all
    // stale without touching them.
    ++m_step;
    m_drift = 0.0f;
    const float edge = -0.5f * m_grid.spacing * side;
    for (int32_t i = 0; i < static_cast<int32_t>(m_vertices.size()); ++i)
    {
        const fvector& vertex = m_vertices[i];
        // Compares each vertex with its place at rest. With side 4 and spacing 1, vertex 6 rests
        // at (0, -1); found at (0.3, -1.1), it makes the drift at least 0.3.
        m_drift = std::max({m_drift, std::fabs(vertex.x - edge - i % side * m_grid.spacing),
                            std::fabs(vertex.y - edge - i / side * m_grid.spacing)});
    }
}

// Row and column must stay below side - 1, since the next row and column are read too. The
// reference points into m_triangles, whose entry is rewritten in a later step.
const T_COLLISION_TRIANGLE& cGeomGrid::TriangleAt(int32_t row, int32_t column, int32_t half)
{
    const int32_t side = m_grid.vertices;
    const int32_t corner = row * side + column;
    T_PREPARED&   triangle = m_triangles[2 * corner + half];
    if (triangle.step == m_step)
        return triangle;
    triangle.step = m_step;
    triangle.material = m_material;
    triangle.corners[0] = m_vertices[corner];
    // Both halves share the diagonal and turn the same way. With side 4, row 1 and column 2, the
    // corners are 6, 11, 10 and 6, 7, 11.
    triangle.corners[1] = m_vertices[half == 0 ? corner + side + 1 : corner + 1];
    triangle.corners[2] = m_vertices[half == 0 ? corner + side : corner + side + 1];
    PrepareCollisionTriangle(&triangle);
    return triangle;
}

// The range is widened by the drift, because a vertex may have left its square by that much. With
// side 4, spacing 1 and drift 0.3, x from -0.2 to 0.5 gives columns 1 and 2; the end is exclusive.
cGeomGrid::T_SQUARES cGeomGrid::SquaresAround(const fvector& low, const fvector& high) const
{
    const int32_t side = m_vertices.empty() ? 0 : m_grid.vertices;
    const float   edge = -0.5f * m_grid.spacing * m_grid.vertices;
    const auto first = [&](float place)
    {
        return std::clamp(static_cast<int32_t>(std::floor((place - m_drift - edge) / m_grid.spacing)), 0, side);
    };
    const auto end = [&](float place)
    {
        return std::clamp(static_cast<int32_t>(std::floor((place + m_drift - edge) / m_grid.spacing)) + 1, 0, side - 1);
    };
    return {first(low.x), end(high.x), first(low.y), end(high.y)};
}

// Until the function returns true.
template <class T_FUNCTION>
bool cGeomGrid::ForEachTriangle(const T_SQUARES& squares, const T_FUNCTION& function)
{
    for (int32_t row = squares.firstRow; row < squares.endRow; ++row)
        for (int32_t column = squares.firstColumn; column < squares.endColumn; ++column)
            if (function(TriangleAt(row, column, 0)) || function(TriangleAt(row, column, 1)))
                return true;
    return false;
}

// --- What others ask

uint32_t cGeomGrid::GatherGridTriangles(const fvector& point, float reach, const fvector& cell, T_TRIANGLE_LIST* list)
{
    const uint32_t before = list->count;
    const fvector  local = point - cell;
    const fvector  sides = {reach, reach, reach};
    ForEachTriangle(SquaresAround(local - sides, local + sides), [&](const T_COLLISION_TRIANGLE& triangle)
    {
        const auto isNear = [&](const fvector& corner) { return FDist(&corner, &local) < reach; };
        // The walk goes on past triangles that are too far and ends when AddTriangle returns
        // false.
        return std::any_of(std::begin(triangle.corners), std::end(triangle.corners), isNear) && !AddTriangle(list, &triangle);
    });
    return list->count - before;
}

// The plane's height at a place, if that lies in the triangle.
static bool FindHeightOn(const T_COLLISION_TRIANGLE& triangle, const fvector& place, float* height)
{
    constexpr float steepest = 0.1f;            // z of the normal; a wave that breaks is no surface to float on
    const fvector& normal = triangle.normal;
    if (normal.z < steepest)
        return false;
    fvector fromCorner = place - triangle.corners[0];
    // Solves the plane for z, so the z of the place does not matter. With normal (0, 0.6, 0.8) and
    // a place 1 further in y, the surface is 0.75 lower than the corner. The test above keeps the
    // divisor away from zero.
    fromCorner.z = -(normal.x * fromCorner.x + normal.y * fromCorner.y) / normal.z;
    *height = triangle.corners[0].z + fromCorner.z;
    return IsInsideTriangle(triangle, fromCorner);
}

bool cGeomGrid::FindHeight(const fvector& point, const fvector& cell, float* height)
{
    const fvector local = point - cell;
    // The first triangle that holds the place decides. The height is also written for triangles
    // that fail, so it means something only after true.
    if (!ForEachTriangle(SquaresAround(local, local),
                         [&](const T_COLLISION_TRIANGLE& triangle) { return FindHeightOn(triangle, local, height); }))
        return false;
    *height += cell.z;
    return true;
}
