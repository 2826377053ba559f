// A vertex table: the part of an object's geometry that shares one material and one smoothing group.
#pragma once

#include <cstdint>

#include "exec/list.h"
#include "vuzivov/vector.h"

struct t_object;
struct T_MATERIAL;
struct T_SHARED_REF;
struct T_VERTEX_HANDLER;
struct T_OT_BUCKET;
struct T_ENVIRONMENT_MAP;

// Format flags, shared with the materials' mode words.
enum T_VT_FORMAT : uint32_t
{
    VT_CONST_RGB       = 0x8,
    VT_TEXTURE_MASK    = 0x70,          // the texture mode; its variant is in 0x3
    VT_CHROMA          = 0x80,
    VT_CULLED          = 0x100,
    VT_FOGGED          = 0x200,
    VT_ONE_TEXTURE_SET = 0x1000,        // whatever the texture mode
    VT_ALPHA_MASK      = 0x1FC00,
    VT_PRIMITIVE_MASK  = 0x60000,
    VT_POINT           = 0,
    VT_LINE            = 0x20000,
    VT_TRIANGLE        = 0x40000,
    VT_WIRE_FRAME      = 0x60000,
    VT_AA              = 0x80000,
    VT_INDEXED         = 0x100000,
    VT_LIGHTING_MASK   = 0x600000,
    VT_DYNAMIC_VB      = 0x800000,
    VT_DYNAMIC_IB      = 0x1000000,
    VT_COLLISION       = 0x4000000,     // its faces are part of the static collision
    VT_LOCKED_ROUTINE  = 0x8000000,
    VT_WRAP_S          = 0x20000000,
    VT_WRAP_T          = 0x40000000,
    VT_FALL_IN         = 0x80000000,
};

// Arrays that a table allocated and frees.
enum T_VT_OWNERSHIP : uint32_t
{
    VT_OWNS_POINTS          = 0x1,
    VT_OWNS_STATIC_VERTICES = 0x2,
    VT_OWNS_DRAW_VERTICES   = 0x4,
    VT_OWNS_FACES           = 0x8,
    VT_OWNS_SMOOTH_ARRAY    = 0x10,
    VT_COPY_VERTEX_BUFFER   = 0x20,     // when the table is copied
    VT_COPY_INDEX_BUFFER    = 0x40,
    VT_OWNS_ALL             = 0x7F,
};

// What the hardware buffer is filled from. Tables keep as many texture pairs of it as their format has.
struct T_STATIC_VERTEX
{
    T_VERTICE* point;
    fvector    normal;
    uint8_t    colour[4];       // b, g, r, a
    float      uv[2][2];
};

// A face by the numbers of its vertices in the table; a line has two.
struct T_VIT_ENTRY
{
    uint16_t corners[3];
    uint16_t flags;
};

struct t_vt : t_Node
{
    uint32_t    format;                 // T_VT_FORMAT
    uint32_t    ownership;              // T_VT_OWNERSHIP
    uint32_t    smoothingMask;          // one bit
    uint32_t    pointCount;
    T_VERTICE*  points;                 // of its own, as bounding boxes have; meshes use their object's
    void      (*submit)(t_vt* table);   // called by the object's render function
    T_VERTEX_HANDLER* vertexHandler;    // shared

    t_sNode     queueNode;              // in the vertex handler's queue of the frame
    uint16_t    queueState;             // 0x8000 queued, 0x4000 owns an ordering-table bucket, low six bits the clip code
    uint16_t    primitive;              // for the hardware: 1 points, 2 lines, 4 triangles
    void      (*draw)(t_vt* table);

    uint32_t    vertexCount;
    uint32_t    createdVertexCount;
    uint32_t    drawStride;             // bytes
    uint32_t    staticStride;           // bytes
    uint32_t    hardwareVertexSize;     // bytes
    uint32_t    hardwareFormat;
    uint8_t*    drawVertices;           // T_CLIP_VERTEX, drawStride apart
    uint8_t*    staticVertices;         // T_STATIC_VERTEX, staticStride apart
    T_MATERIAL* material;               // never null
    T_SHARED_REF* vertexBuffer;
    t_object*   owner;
    uint16_t    clipCode;               // of the last submission
    bool        hasStaticBuffer;
    T_ENVIRONMENT_MAP* environmentMap;

    // Tables with VT_INDEXED
    uint16_t     indicesPerFace;
    uint32_t     faceCount;
    uint32_t     createdFaceCount;
    T_VIT_ENTRY* faces;
    T_OT_BUCKET* bucket;
    T_SHARED_REF* indexBuffer;
    uint16_t*    indices;
    bool         hasStaticIndices;
};

inline T_STATIC_VERTEX* StaticVertexOf(const t_vt* table, uint32_t vertex)
{
    return reinterpret_cast<T_STATIC_VERTEX*>(table->staticVertices + size_t{vertex} * table->staticStride);
}

inline const T_STATIC_VERTEX* FaceCorner(const t_vt* table, uint32_t face, uint32_t corner)
{
    return StaticVertexOf(table, table->faces[face].corners[corner]);
}
