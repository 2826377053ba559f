// A 3D object: a node of a scene's tree with its place, its geometry and what the game may do with it.
// The sub-resources are its children.
#pragma once

#include <cstdint>

#include "exec/handler.h"
#include "exec/resource.h"
#include "exec/table.h"
#include "exec/text.h"
#include "vuzivov/vector.h"

struct t_object;
struct t_vt;
struct T_3D_CONTEXT;
struct T_ANIMATION_RECORD;
struct T_ORDERING_TABLE;
struct T_RENDER_NODE;
class cGeom;
class Occluder;

enum T_OBJECT_FLAGS : uint32_t
{
    OBJ_DONT_CAST_SHADOW = 0x1,
    OBJ_DONT_RCV_SHADOW  = 0x2,
    OBJ_VISIBILITY_MASK  = 0xC,         // 0 always visible, 4 always clipped, 8 sphere test, 12 box test
    OBJ_INHERIT_V        = 0x10,        // the volume encloses the children, which take their visibility from it
    OBJ_LOD              = 0x20,        // has a LOD record
    OBJ_FROZEN           = 0x40,        // the relative matrix is baked into the vertices
    OBJ_OT               = 0x80,
    OBJ_HIDDEN           = 0x100,       // with its children
    OBJ_RENDER           = 0x200,       // drawn in this frame
    OBJ_COLLISION        = 0x400,
    OBJ_EVENT            = 0x800,
    OBJ_DEFORM           = 0x1000,
    OBJ_ENV_MAP          = 0x2000,
    OBJ_DYNAMIC_ENV      = 0x4000,
    OBJ_ENV_RENDERED     = 0x8000,
    OBJ_SHADOW_MAP       = 0x10000,
    OBJ_DYNAMIC_SHADOW   = 0x20000,
    OBJ_SHADOW_RENDERED  = 0x40000,
    OBJ_INHERIT_LOD      = 0x80000,
    OBJ_NO_INHERIT_LOD   = 0x100000,
    OBJ_INSTANCE         = 0x200000,    // geometry and texts belong to another object
    OBJ_DUMMY            = 0x400000,
    OBJ_OCCLUDER         = 0x800000,
    OBJ_KEEP_VISIBILITY  = 0x2000000,   // the next visibility test gives the stored code, once
    OBJ_KILL             = 0x4000000,   // removed after loading
    OBJ_WIRE_FRAME       = 0x8000000,
    OBJ_FILE_OBJECT      = 0x10000000,
    OBJ_LOD_GROUP        = 0x20000000,
};

enum T_COLLISION_TYPE : uint32_t
{
    COLLISION_NONE       = 0,
    COLLISION_BOX        = 1,
    COLLISION_CONE       = 2,
    COLLISION_CYLINDER   = 3,
    COLLISION_PLANE      = 4,
    COLLISION_SPHERE     = 5,
    COLLISION_MESH       = 6,
    COLLISION_MULTI_GRID = 8,
    COLLISION_RECTANGLE  = 9,
    COLLISION_DISC       = 10,
    COLLISION_HULL       = 11,
};

constexpr uint32_t MAX_LODS = 10;

struct T_LOD_ENTRY
{
    uint32_t   vertexCount;
    uint32_t   faceCount;
    T_VERTICE* vertices;
    t_List     vertexTables;        // "VTList"
};

// The entries don't move: lists and objects point into them.
struct T_LOD_RECORD
{
    T_LOD_ENTRY entries[MAX_LODS];
    uint32_t    count;
    uint32_t    current;
    int32_t     bias;               // each unit changes the size that a LOD needs by 10 %
    uint32_t    minimum;
    float       sizes[MAX_LODS];    // thresholds, as fractions of the viewport's height
};

using T_OBJECT_FUNCTION = void (*)(t_object* object);
using T_OBJECT_COMMAND = void (*)(t_object* object, uint32_t command);     // 3: about to be freed
using T_OBJECT_VISIBILITY = uint32_t (*)(t_object* object);

// Whether the point in the contact's translation lies in the object's zone. A hit writes the contact frame and the
// point's signed distance to the face that it is nearest to, 0 or below.
using T_EVENT_TEST = bool (*)(const FMATRIX* placement, const t_object* object, FMATRIX* contact, float* depth);

// What objects, cameras and lights have in common.
struct T_SCENE_ITEM : T_HRESOURCE
{
    STRING              properties;         // the exporter's property lines; instances share them
    T_ANIMATION_RECORD* animation;
};

struct t_object : T_SCENE_ITEM
{
    FMATRIX             relativeMatrix;     // place in the parent's space
    FMATRIX             absoluteMatrix;     // place in the world, made anew for every drawn frame
    FMATRIX             lastAbsoluteMatrix; // of the frame before
    uint16_t            objectNumber;       // by which the collision database knows it
    uint32_t            collisionType;      // T_COLLISION_TYPE
    T_3D_CONTEXT*       targetRoot;         // the view that aims at this object
    uintptr_t           userData;           // a time or value of the game, or a pointer of its maker
    cGeom*              shape;              // built from the COLLISION properties, until somebody takes it
    Occluder*           occluder;           // owned

    T_OBJECT_FUNCTION   render;
    T_OBJECT_COMMAND    command;            // may be null
    T_EVENT_TEST        eventTest;          // may be null
    uint32_t            objectFlags;        // T_OBJECT_FLAGS
    uint16_t            readerWord;         // the scene reader's
    int16_t             shadowBoxIndex;
    uint32_t            visibility;         // last test: 0 inside, 1 to 62 clip bits, 63 clip all, 64 invisible

    uint32_t            faceCount;          // of all LODs
    uint32_t            vertexCount;        // this and the next two are those of the current LOD
    T_VERTICE*          vertices;
    t_List*             vertexTables;       // t_vt
    T_LOD_RECORD*       lod;                // with OBJ_LOD

    T_VERTICE           centre;             // of the bounding volume, and its last projection
    t_vt*               boundingBox;
    fvector             halfExtents;        // of the bounding box, along the object's axes
    float               footprintAngle;     // of the half extents' x-y diagonal, 4096 steps a turn
    float               distance;
    float               radius;             // farthest vertex from the centre
    float               casterRadius;       // the same among those that cast shadows

    T_ORDERING_TABLE*   orderingTable;
    T_RENDER_NODE*      environmentNode;
    T_RENDER_NODE*      shadowNode;
    T_RENDER_NODE*      shadowBoxNode;
    T_OBJECT_VISIBILITY testVisibility;
    T_OBJECT_FUNCTION   preRender;
    T_OBJECT_FUNCTION   postRender;
    t_Handler*          eventHandler;       // of the EVENT property
};

// The object's place in the world. Identity for a Frozen object, whose vertices are there already.
void CalcAbsoluteMatrix(const t_object* object, FMATRIX* out);

// The centre of its bounding volume in the world.
void GetObjectWorldPos(const t_object* object, fvector* out);

// The same place for Frozen objects too: their matrix is baked into the vertices, but still says how they stand.
void GetObjectPlacement(const t_object* object, FMATRIX* out);

// The corners of its bounding box in the world. Corner i lies on the upper side of x, y, z for the bits 0, 1, 2 of i.
void GetObjectBoxCorners(const t_object* object, fvector corners[8]);
