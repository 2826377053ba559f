#include "dynamics/geometry/geom_grid.h"

#include "vision/object.h"
#include "vision/vertex_table.h"

cGeomGrid::cGeomGrid(const T_WATER_SURFACE& waterSurface, uint32_t capacity) : cGeomPassive(capacity), water(waterSurface)
{
    type = GEOM_GRID;
}

cGeomGrid::cGeomGrid(t_object* object, uint32_t capacity) : cGeomPassive(object, capacity)
{
    type = GEOM_GRID;
}

uint32_t cGeomGrid::GatherGridTriangles(const fvector& point, float reach, const fvector& cellOffset, T_TRIANGLE_LIST* list)
{
    const t_vt* table = water.fine && water.fine->vertexTables ? FirstOf<t_vt>(*water.fine->vertexTables) : nullptr;
    if (!table)
        return 0;
    m_fine.resize(table->faceCount);
    const uint32_t before = list->count;
    const fvector  local = point - cellOffset;
    const auto isNear = [&](const fvector& corner)
    {
        const fvector way = corner - local;
        return FDotProduct(way, way) < reach * reach;
    };
    for (uint32_t face = 0; face < table->faceCount; ++face)
    {
        // The waves have moved the corners since the last time.
        T_COLLISION_TRIANGLE& triangle = m_fine[face];
        for (uint32_t corner = 0; corner < 3; ++corner)
            triangle.corners[corner] = FaceCorner(table, face, corner)->point->position;
        if (!isNear(triangle.corners[0]) && !isNear(triangle.corners[1]) && !isNear(triangle.corners[2]))
            continue;
        triangle.material = table->material;
        PrepareCollisionTriangle(&triangle);
        if (!AddTriangle(list, &triangle))
            break;
    }
    return list->count - before;
}
