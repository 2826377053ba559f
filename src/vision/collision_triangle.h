// A triangle of the static collision, with all that the queries and the tests of every substep read worked out before.
#pragma once

#include <cstddef>
#include <cstdint>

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

// For a point X of the triangle's plane: whether it lies inside.
inline bool IsInsideTriangle(const T_COLLISION_TRIANGLE& triangle, const fvector& fromCorner0)
{
    constexpr float tolerance = -0.0001f;
    const float along1 = FDotProduct(triangle.corners[1] - triangle.corners[0], fromCorner0);
    const float along2 = FDotProduct(triangle.corners[2] - triangle.corners[0], fromCorner0);
    const float s = triangle.edge2Squared * along1 - triangle.edgeProduct * along2;
    const float w = triangle.edge1Squared * along2 - triangle.edgeProduct * along1;
    return s >= tolerance && w >= tolerance && s + w <= triangle.gram;
}

// The triangles that matter to a shape for the next frame, in the order in which they were found. Their planes stand in
// groups of four beside the list, so that a point is tested against four at once.
struct T_PLANE_GROUP
{
    float x[4], y[4], z[4];     // normals
    float distance[4];          // normal * corner 0
};

struct T_TRIANGLE_LIST
{
    const T_COLLISION_TRIANGLE** entries;
    T_PLANE_GROUP* planes;
    uint32_t       capacity;
    uint32_t       count;
};

// A list that has no memory has the capacity 0.
void InitTriangleList(T_TRIANGLE_LIST* list, uint32_t capacity);
void FreeTriangleList(T_TRIANGLE_LIST* list);

// False when the list is full.
inline bool AddTriangle(T_TRIANGLE_LIST* list, const T_COLLISION_TRIANGLE* triangle)
{
    if (list->count >= list->capacity)
        return false;
    T_PLANE_GROUP& group = list->planes[list->count / 4];
    const uint32_t place = list->count % 4;
    group.x[place] = triangle->normal.x;
    group.y[place] = triangle->normal.y;
    group.z[place] = triangle->normal.z;
    group.distance[place] = FDotProduct(triangle->normal, triangle->corners[0]);
    list->entries[list->count++] = triangle;
    return true;
}
