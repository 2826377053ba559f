// What a point of the screen shows.
#pragma once

#include <cstdint>

#include "vuzivov/vector.h"

struct t_object;
struct t_scene;
struct t_vt;
struct T_3D_CONTEXT;

enum T_PICK_MODE : uint32_t
{
    PICK_TRIANGLES = 0,             // 1 too
    PICK_POINTS    = 2,
};

struct T_COLSCAN_INFO
{
    // The request
    int16_t    x, y;                // pixels
    uint32_t   mode;                // T_PICK_MODE
    uint32_t   flagsMask;           // an object takes part when (its flags & mask) == value
    uint32_t   flagsValue;
    float      radius2;             // for points: square of the distance, pixels

    // The answer
    t_object*  object;
    t_vt*      vertexTable;         // of the triangle
    T_VERTICE* point;
    uint32_t   index;               // of the triangle in its table, of the point in its object
    fvector    position;            // world
    fvector    normal;              // in the object's space
    float      u, v;
    float      depth;
};

// Null context: the active one. Leaves the given one active.
bool GetObjectUnderPoint(T_COLSCAN_INFO* info, t_scene* scene, T_3D_CONTEXT* context);
