// A triangle of the static collision, with all that the queries and the tests of every substep read worked out before.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "vision/collision/collision_lanes.h"
#include "vuzivov/vector.h"

struct t_object;
struct t_vt;
struct T_MATERIAL;

struct T_COLLISION_TRIANGLE
{
    fvector corners[3];         // counter-clockwise seen from outside
    fvector normal;             // unit length
    fvector centroid;
    float   radius;             // farthest corner from the centroid
    fvector boxCentre;          // axis-aligned box around it
    fvector boxHalf;

    // Terms of the test whether a point of the plane lies in the triangle, with the edges from corner 0
    float   edge1Squared;       // to corner 1
    float   edge2Squared;       // to corner 2
    float   edgeProduct;        // of the two
    float   gram;               // edge1Squared * edge2Squared - edgeProduct^2, and a little more
    float   inverseEdge1;       // 1 / length

    // Where it comes from
    T_MATERIAL* material;
    t_object*   owner;
    t_vt*       table;
    uint16_t    tableIndex;     // in the owner's list of vertex tables
    uint16_t    face;           // in the table
};

// Works out everything that follows from the corners.
void PrepareCollisionTriangle(T_COLLISION_TRIANGLE* triangle);

// So that nothing falls through between two triangles. Small ones have a tenth of their size: else they would act as if metres wide.
template <typename NUMBER>      // float or float4
NUMBER TriangleTolerance(NUMBER gram)
{
    const NUMBER tenth = 0.1f * gram;
    return tenth < 0.0001f ? tenth : NUMBER{} + 0.0001f;
}

// For a point X of the triangle's plane: whether it lies inside.
inline bool IsInsideTriangle(const T_COLLISION_TRIANGLE& triangle, const fvector& fromCorner0)
{
    const float along1 = FDotProduct(triangle.corners[1] - triangle.corners[0], fromCorner0);
    const float along2 = FDotProduct(triangle.corners[2] - triangle.corners[0], fromCorner0);
    const float s = triangle.edge2Squared * along1 - triangle.edgeProduct * along2;
    const float w = triangle.edge1Squared * along2 - triangle.edgeProduct * along1;
    const float tolerance = TriangleTolerance(triangle.gram);
    return s >= -tolerance && w >= -tolerance && s + w <= triangle.gram;
}

// What tests of points read, for four triangles side by side. The coordinates of a point of the plane are its distances
// from corner 0 along two axes: 0 on the two edges there, and gram in sum on the third one.
struct T_TRIANGLE_GROUP
{
    T_VECTOR_LANES normal;
    T_VECTOR_LANES corner;          // 0
    T_VECTOR_LANES axis1, axis2;
    float          gram[4];
    T_VECTOR_LANES tangent;         // unit length, from corner 0 to corner 1
    uint32_t       surface[4];      // T_SURFACE_TYPE
};

// The triangles that matter to a shape for the next frame, in the order in which they were found.
struct T_TRIANGLE_LIST
{
    const T_COLLISION_TRIANGLE** entries;
    T_TRIANGLE_GROUP* groups;       // the same triangles, in the same order
    uint32_t          capacity;
    uint32_t          count;
    float             top;          // no point above it touches any of them
};

// A list that has no memory has the capacity 0.
void InitTriangleList(T_TRIANGLE_LIST* list, uint32_t capacity);
void FreeTriangleList(T_TRIANGLE_LIST* list);

// These two are false when the list is full. The second takes over what another list has worked out already.
bool AddTriangle(T_TRIANGLE_LIST* list, const T_COLLISION_TRIANGLE* triangle);
bool CopyTriangle(T_TRIANGLE_LIST* list, const T_TRIANGLE_LIST& from, uint32_t place);

// The groups are at hand in a substep, the triangles themselves may be far away in memory.
inline fvector  NormalAt(const T_TRIANGLE_LIST& list, uint32_t place) { return list.groups[place / 4].normal.Get(place % 4); }
inline uint32_t SurfaceAt(const T_TRIANGLE_LIST& list, uint32_t place) { return list.groups[place / 4].surface[place % 4]; }

// A point, now here and a substep ago there, that can't touch any of them.
inline bool IsAbove(const T_TRIANGLE_LIST& list, const fvector& now, const fvector& before)
{
    return std::min(now.z, before.z) > list.top;
}

constexpr float DEEPEST_TOUCH = 2.0f;       // m; what lies deeper behind a triangle belongs to another surface

// The first triangle of the list that the point lies behind or has crossed. Returns its place, or the list's count.
uint32_t FindTouchedTriangle(const T_TRIANGLE_LIST& list, const fvector& now, const fvector& before, float* depth);
