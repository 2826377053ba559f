// A vertex table: the part of an object's geometry that shares one material. One draw call shows it.
//
// Its arrays and its two hardware buffers are shared with the tables copied from it. Positions belong to the object:
// the vertices of all its tables point into the object's array.
#pragma once

#include <cstdint>

#include "exec/resource/resource.h"
#include "host/display/resources.h"
#include "vision/scene/object.h"
#include "vuzivov/vector.h"

struct T_MATERIAL;
struct T_TEXTURE;
struct T_VERTEX_HANDLER;

// Format flags, shared with the materials' mode words. The groups 0x7B, 0x80 to 0x1FC00 are drawing modes
// (picasso/display/drawing_mode.h) with the names below.
enum T_VT_FORMAT : uint32_t
{
    VT_CONST_RGB       = 0x8,           // else the vertices' own colours

    VT_COMBINE_MASK    = 0x73,          // how the textures are put together: one of the next five, or 0
    VT_TEX             = 0x11,
    VT_DOT3            = 0x21,          // with a normal map
    VT_MULT            = 0x31,          // two texture sets
    VT_MIX             = 0x41,          // with a reflexion
    VT_BUMP_ENV        = 0x51,          // with a normal map and a reflexion
    VT_SPECULAR_SHIFT  = 0x1,           // a combine plus this is the same with highlights: 0x12 to 0x52
    VT_TEXTURE_MASK    = 0x70,

    VT_CHROMA          = 0x80,
    VT_CULLED          = 0x100,
    VT_FOGGED          = 0x200,
    VT_ONE_TEXTURE_SET = 0x1000,        // whatever the texture mode

    VT_ALPHA_MASK      = 0x1FC00,
    VT_TEST_ALPHA      = 0x3000,
    VT_TEST_AND_BLEND  = 0x7000,
    VT_CONST_ALPHA     = 0x14400,
    VT_ITER_ALPHA      = 0x14800,
    VT_TEX_ALPHA       = 0x15000,
    VT_ITER_TEX_ALPHA  = 0x15800,
    VT_BLEND           = 0x4000,
    VT_ADD             = 0x8000,
    VT_TRANSLUCENT     = 0x10000,

    VT_PRIMITIVE_MASK  = 0x60000,
    VT_POINT           = 0,
    VT_LINE            = 0x20000,
    VT_TRIANGLE        = 0x40000,
    VT_WIRE_FRAME      = 0x60000,

    VT_AA              = 0x80000,
    VT_INDEXED         = 0x100000,
    VT_LIGHTING_MASK   = 0x600000,
    VT_FLAT            = 0x200000,
    VT_GOURAUD         = 0x400000,
    VT_SPECULAR        = 0x600000,
    VT_DYNAMIC_VB      = 0x800000,
    VT_DYNAMIC_IB      = 0x1000000,
    VT_COLLISION       = 0x4000000,     // its faces are part of the static collision
    VT_LOCKED_ROUTINE  = 0x8000000,     // the draw routine is its owner's: it is not chosen again
    VT_WRAP_S          = 0x20000000,
    VT_WRAP_T          = 0x40000000,
    VT_FALL_IN         = 0x80000000,
};

inline uint32_t PrimitiveOf(uint32_t format) { return format & VT_PRIMITIVE_MASK; }
inline bool     HasTriangles(uint32_t format) { return format & VT_TRIANGLE; }     // also as wire frame
inline bool     HasLightingMode(uint32_t format) { return format & VT_LIGHTING_MASK; }

// What the hardware buffer is filled from: the point's position, then all that follows the pointer.
struct T_STATIC_VERTEX
{
    T_VERTICE* point;
    fvector    normal;
    uint8_t    colour[4];       // b, g, r, a; tints the material: white, unless the table shows marks. With a normal map the tangent
    float      uv[2][2];
};

// A face by the numbers of its vertices in the table; a line has two.
struct T_VIT_ENTRY
{
    uint16_t corners[3];
    uint16_t flags;             // 0
};

struct t_vt : t_Node            // its name, that of its first material, is a shared block
{
    uint32_t          format;           // T_VT_FORMAT
    uint32_t          smoothingMask;    // one bit
    t_object*         owner;
    T_MATERIAL*       material;         // never null
    T_TEXTURE*        secondTexture;    // environment or shadow map shown in place of the material's reflexion; null: none
    bool              hasTangents;      // in the place of the vertices' colours
    bool              projected;        // shows a texture projected from the owner's parent: shadows under trucks

    uint32_t          vertexCount;      // drawn; at most as many as the table was made with
    uint32_t          faceCount;        // of VT_INDEXED tables
    uint32_t          vertexRoom;       // in the buffers of a table without arrays, however few are drawn; as the next
    uint32_t          faceRoom;
    T_STATIC_VERTEX*  vertices;         // shared block; null when only the hardware has them
    T_VIT_ENTRY*      faces;            // shared block
    T_VERTICE*        points;           // of its own, as bounding boxes have; shared block
    uint32_t          pointCount;

    T_SHARED_REF*     vertexBuffer;     // the cells are there from the start, their buffers (T_CARD_BUFFER) once built
    T_SHARED_REF*     indexBuffer;
    uint32_t          hardwareFormat;   // code of the fixed vertex format
    uint32_t          hardwareStride;   // bytes: 36, or 44 with two texture sets

    T_VERTEX_HANDLER* handler;          // that draws it
    uint32_t          queued;           // times it stands in the handler's queue
    void            (*draw)(t_vt* table);
};

inline const T_STATIC_VERTEX* FaceCorner(const t_vt* table, uint32_t face, uint32_t corner)
{
    return &table->vertices[table->faces[face].corners[corner]];
}

inline T_CARD_BUFFER* BufferIn(const T_SHARED_REF* cell)
{
    return static_cast<T_CARD_BUFFER*>(cell->object);
}

// --- Making and freeing
struct T_VT_INIT
{
    uint32_t    format;
    uint32_t    vertexCount;
    uint32_t    faceCount;
    uint32_t    smoothingMask;
    uint32_t    pointCount;             // points of its own; as many as vertices: they belong together
    T_MATERIAL* material;               // null: the default material
    bool        hardwareOnly;           // no arrays: the owner writes into the buffers
};

// Named after its material. With an owner it joins the owner's current tables; with a scene it can be drawn.
t_vt* CreateVertexTable(t_scene* scene, t_object* owner, const T_VT_INIT* init);
void  FreeVertexTable(t_Node* table);   // unlinks it; the destructor of every "VTList"

// What a copy gets of its own; the rest it shares.
enum T_VT_COPY : uint32_t
{
    VT_COPY_POINTS        = 0x1,
    VT_COPY_VERTICES      = 0x2,
    VT_COPY_FACES         = 0x8,
    VT_COPY_VERTEX_BUFFER = 0x20,
    VT_COPY_INDEX_BUFFER  = 0x40,
    VT_COPY_ALL           = 0x6B,
};
t_vt* CopyVertexTable(const t_vt* table, uint32_t copyFlags);
void  CopyObjectVertexTables(t_object* target, t_object* source, uint32_t copyFlags);      // of all levels, with their limits

// Appends a to b and frees a. False, with both as they were, for another format or material, or more than 65535
// vertices or faces. The caller builds the buffers again.
bool  MergeVertexTables(t_vt* a, t_vt* b);

// Gives the object room for so many vertices, the old ones kept. Its tables follow.
T_VERTICE* ResizeObjectVertices(t_object* object, uint32_t count);

// --- Hardware buffers
void BuildVertexBuffer(t_vt* table);                // makes it when missing and fills it
void BuildIndexBuffer(t_vt* table);
void BuildVertexTableBuffers(t_vt* table);
void ReleaseVertexTableBuffers(t_vt* table);        // for good: the table is about to be freed
void RenewVertexTableBuffers(t_vt* table);          // makes new ones, which it shares with no other
void SetVertexTableDynamic(t_vt* table, uint32_t bits);    // VT_DYNAMIC_VB, VT_DYNAMIC_IB: those buffers are renewed
void LoseVertexTableBuffers(t_vt* table);           // the dynamic ones, which go with the device; building brings them back

// Packs the vertices' tangents into their colours, if programs draw the table with a normal map.
bool NeedsTangentSpace(uint32_t format);
void CalcTangentSpace(t_vt* table);

// --- Every table of every level
template <class Function>
void ApplyFuncToObjectAllLODVTList(t_object* object, const Function& function)
{
    ApplyFuncToObjectAllLOD(object, [&](t_object* level)
    {
        for (t_vt* table : *level->vertexTables)
            function(table);
    });
}
