/*
 * Works out the derived values of a triangle from its corners, and allocates and frees the lists
 * that queries fill. A triangle must be prepared before a query or IsInsideTriangle reads it, and
 * again whenever its corners change.
 */
#include "vision/collision_triangle.h"

#include <algorithm>

#include "exec/memory.h"

static fvector SmallestOf(const fvector& a, const fvector& b)
{
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}

static fvector LargestOf(const fvector& a, const fvector& b)
{
    return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

void PrepareCollisionTriangle(T_COLLISION_TRIANGLE* triangle)
{
    constexpr float margin = 0.0002f;       // so that flat boxes still overlap what touches them
    constexpr float third = 0.33333334f;
    constexpr float gramMargin = 0.0001f;
    const auto& [a, b, c] = triangle->corners;
    const fvector edge1 = b - a;
    const fvector edge2 = c - a;

    triangle->centroid = (a + b + c) * third;
    triangle->normal = FCrossProduct(edge1, edge2);
    FVectorNormal(&triangle->normal, &triangle->normal);
    triangle->radius = std::max({FDist(&a, &triangle->centroid), FDist(&b, &triangle->centroid), FDist(&c, &triangle->centroid)});

    const fvector min = SmallestOf(SmallestOf(a, b), c);
    const fvector max = LargestOf(LargestOf(a, b), c);
    triangle->boxCentre = (min + max) * 0.5f;
    triangle->boxHalf = (max - min) * 0.5f + fvector{margin, margin, margin};

    // For the corners (0, 0, 0), (2, 0, 0) and (0, 3, 0) the terms are 4, 9 and 0, and the gram is
    // 36.0001. In IsInsideTriangle the point (1, 1, 0) gives s = 18 and w = 12; their sum 30 is
    // within the gram, so it lies inside.
    triangle->edge1Squared = FDotProduct(edge1, edge1);
    triangle->edge2Squared = FDotProduct(edge2, edge2);
    triangle->edgeProduct = FDotProduct(edge1, edge2);
    triangle->gram = triangle->edge1Squared * triangle->edge2Squared - triangle->edgeProduct * triangle->edgeProduct + gramMargin;
    triangle->inverseEdge1 = std::sqrt(1.0f / triangle->edge1Squared);
}

void InitTriangleList(T_TRIANGLE_LIST* list, uint32_t capacity)
{
    *list = {};
    if (capacity == 0)
        return;
    list->entries = static_cast<const T_COLLISION_TRIANGLE**>(AllocMem(capacity * sizeof(T_COLLISION_TRIANGLE*)));
    // Rounded up to whole groups: a capacity of 5 needs (5 + 3) / 4 = 2.
    list->planes = static_cast<T_PLANE_GROUP*>(AllocMemC((capacity + 3) / 4 * sizeof(T_PLANE_GROUP)));
    // One block is of no use without the other: the one that came is given back and the capacity
    // stays 0, so AddTriangle refuses.
    if (list->entries && list->planes)
        list->capacity = capacity;
    else
        FreeTriangleList(list);
}

void FreeTriangleList(T_TRIANGLE_LIST* list)
{
    if (list->entries)
        FreeMem(list->entries);
    if (list->planes)
        FreeMem(list->planes);
    *list = {};
}
