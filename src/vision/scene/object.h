// A 3D object: a node of a scene's tree with its place, its geometry and what the game may do with it.
// The sub-resources are its children.
//
// A Frozen object's vertices lie in the world already: its relative matrix is baked into them and only says how the
// object stands. What hangs on a Frozen object is placed as if that object had no matrix.
//
// Copies of an object (OBJ_INSTANCE) share its geometry and its texts: see shared_block.h.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"
#include "exec/core/text.h"
#include "exec/resource/resource.h"
#include "vuzivov/vector.h"

struct t_object;
struct t_scene;
struct t_vt;
struct T_3D_CONTEXT;
struct T_ANIM;
struct T_MATERIAL;
struct T_RENDER_NODE;
struct T_TEXTURE;
struct T_TIRE_MARKS;
class cGeom;
class Occluder;

enum T_OBJECT_FLAGS : uint32_t
{
    OBJ_DONT_CAST_SHADOW = 0x1,
    OBJ_DONT_RCV_SHADOW  = 0x2,
    OBJ_VISIBILITY_MASK  = 0xC,         // one of the next four
    OBJ_ALWAYS_VISIBLE   = 0,
    OBJ_ALWAYS_CLIPPED   = 0x4,
    OBJ_SPHERE_TEST      = 0x8,
    OBJ_BOX_TEST         = 0xC,
    OBJ_INHERIT_V        = 0x10,        // the volume encloses the children, which take their visibility from it
    OBJ_LOD              = 0x20,        // has levels of detail
    OBJ_FROZEN           = 0x40,
    OBJ_HIDDEN           = 0x100,       // with its children
    OBJ_RENDER           = 0x200,       // drawn when it was last visited; IsObjectDrawn tells about this frame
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
    OBJ_INSTANCE         = 0x200000,
    OBJ_DUMMY            = 0x400000,
    OBJ_OCCLUDER         = 0x800000,
    OBJ_IN_OWN_MAP       = 0x1000000,   // being drawn into its own shadow or environment map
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

// What a visibility test answers: 0, or'ed clip bits, or one of the last two.
enum T_VISIBILITY : uint32_t
{
    VISIBILITY_INSIDE    = 0,
    VISIBILITY_LEFT      = 0x1,         // crosses that side of the view
    VISIBILITY_RIGHT     = 0x2,
    VISIBILITY_TOP       = 0x4,
    VISIBILITY_BOTTOM    = 0x8,
    VISIBILITY_NEAR      = 0x10,
    VISIBILITY_FAR       = 0x20,
    VISIBILITY_CLIP_ALL  = 63,
    VISIBILITY_INVISIBLE = 64,
};

constexpr uint32_t MAX_LODS = 10;

struct T_LOD_ENTRY
{
    uint32_t        vertexCount;
    uint32_t        faceCount;
    T_VERTICE*      vertices;       // shared block
    T_LIST_OF<t_vt> vertexTables;   // "VTList"
};

// The entries don't move: lists and objects point into them.
struct T_LOD_RECORD
{
    T_LOD_ENTRY entries[MAX_LODS];
    uint32_t    count;                  // levels with geometry
    uint32_t    current;
    int32_t     bias;                   // each unit changes the size that a level needs by 10 %
    uint32_t    minimum;
    float       sizes[MAX_LODS];        // thresholds, as fractions of the viewport's height
};

using T_OBJECT_FUNCTION = void (*)(t_object* object);
using T_OBJECT_COMMAND = void (*)(t_object* object, uint32_t command);     // 3: about to be freed

// Whether the point in the contact's translation lies in the object's zone. A hit writes the contact frame and the
// point's signed distance to the face that it is nearest to, 0 or below.
using T_EVENT_TEST = bool (*)(const FMATRIX* placement, const t_object* object, FMATRIX* contact, float* depth);

// What objects, cameras and lights have in common.
struct T_SCENE_ITEM : T_HRESOURCE
{
    STRING  properties;                 // the exporter's property lines; a shared block
    T_ANIM* animation;
};

struct t_object : T_SCENE_ITEM
{
    FMATRIX             relativeMatrix;     // place in the parent's space
    FMATRIX             absoluteMatrix;     // place in the world, made anew for every drawn frame
    FMATRIX             lastAbsoluteMatrix; // of the frame before
    uint16_t            objectNumber;       // by which the collision database knows it
    uint16_t            shadowBoxIndex;
    uint32_t            collisionType;      // T_COLLISION_TYPE
    T_3D_CONTEXT*       targetRoot;         // the view that aims at this object
    uintptr_t           userData;           // a time or value of the game, or a pointer of its maker
    cGeom*              shape;              // built from the COLLISION properties, until somebody takes it
    Occluder*           occluder;           // owned
    t_Handler*          eventHandler;       // of the EVENT property
    T_EVENT_TEST        eventTest;          // may be null

    T_OBJECT_FUNCTION   render;             // queues what is to be drawn; RenderObjectDefault
    T_OBJECT_COMMAND    command;            // may be null
    uint32_t            objectFlags;        // T_OBJECT_FLAGS
    uint32_t            visibility;         // T_VISIBILITY, of the last test
    uint32_t            visitFrame;         // of the scene, in which the object was last visited for drawing
    uint32_t            visitMoment;        // the same of its moments
    uint32_t            lightMask;          // bit i: light i of the scene doesn't light it

    uint32_t         faceCount;     // of all levels
    uint32_t         vertexCount;   // this and the next two are those of the current level
    T_VERTICE*       vertices;      // shared block
    T_LIST_OF<t_vt>* vertexTables;  // ownTables or a level's
    T_LIST_OF<t_vt>  ownTables;     // "VTList", of an object without levels
    T_LOD_RECORD*    lod;           // may exist before OBJ_LOD says that it counts

    T_VERTICE           centre;             // of the bounding volume, in the space of the vertices, and its last projection
    t_vt*               boundingBox;
    fvector             halfExtents;        // of the bounding box, along the object's axes
    float               footprintAngle;     // of the half extents' x-y diagonal, 4096 steps a turn
    float               radius;             // farthest vertex from the centre
    float               casterRadius;       // the same among those that cast shadows

    T_RENDER_NODE*      environmentNode;
    T_RENDER_NODE*      shadowNode;
    T_RENDER_NODE*      shadowBoxNode;
    T_TIRE_MARKS*       tireMarks;
};

inline t_object* ParentOf(const t_object* object)
{
    return static_cast<t_object*>(object->parent);
}

inline T_NODE_RANGE<t_object, t_Node> ChildrenOf(const t_object* object)
{
    return NodesOf<t_object>(object->subResources);
}

// Calls the function for the object and all below it, children before their parent. It may free the object it is given.
template <class Function>
void ApplyFuncToObjectTree(t_object* object, const Function& function)
{
    for (t_object* child : ChildrenOf(object))
        ApplyFuncToObjectTree(child, function);
    function(object);
}

// --- Making and freeing
struct T_OBJECT_INIT
{
    FMATRIX          matrix;            // all three matrices of the new object
    uint32_t         flags;             // T_OBJECT_FLAGS
    uint32_t         vertexCount;
    T_VERTICE*       vertices;          // a shared block that the object becomes a user of; null: it makes its own
    uintptr_t        userData;
    T_OBJECT_COMMAND command;
};

void      SetDefaultObjectInit(T_OBJECT_INIT* init);
void      InitObject(t_object* object, const T_OBJECT_INIT* init);
t_object* CreateSubObject(t_object* parent, const char* name, const T_OBJECT_INIT* init);
void      DestroyObject(t_object* object);          // called when RemoveResource took the last use
void      FreeSceneItem(T_SCENE_ITEM* item);        // its animation, its texts and the record

// A copy under the same parent with copies of all children. Flags are T_VT_COPY, and these two. A Frozen object is
// unfrozen first, but for collision meshes: their copies get geometry of their own, Frozen too.
constexpr uint32_t CLONE_ENVIRONMENT_MAP = 0x200;
constexpr uint32_t CLONE_SHADOW_MAP      = 0x400;
t_object* CloneObject(t_object* object, const char* name, uint32_t flags);

void AttachObject(t_object* parent, t_object* child);
void DetachObject(t_object* object);                // from its parent; the caller then owns it
void SetObjectShadowFlags(t_object* object, uint32_t bits);
void HideObject(t_object* object);
void ShowObject(t_object* object);

// --- Levels of detail
void         CreateObjectLODRecord(t_object* object);                   // without levels, with the usual limits; keeps one that is there
bool         AddObjectLOD(t_object* object, t_object* level);           // its geometry becomes the next level; removes it. False when full
T_LOD_ENTRY* SetLOD(t_object* object, uint32_t level);                  // null without OBJ_LOD; the last one when too large
void         KeepLevelGeometry(t_object* object);                       // after a change of its vertices: the current level's, too

// Makes every level current in turn and calls function(object); then the level before is current again.
template <class Function>
void ApplyFuncToObjectAllLOD(t_object* object, const Function& function)
{
    if (!(object->objectFlags & OBJ_LOD) || !object->lod)
    {
        function(object);
        return;
    }
    const uint32_t current = object->lod->current;
    for (uint32_t level = 0; level < object->lod->count; ++level)
    {
        SetLOD(object, level);
        function(object);
    }
    SetLOD(object, current);
}

// --- Place
// Where something that hangs on this object is placed from. Frozen objects count as if they had no matrix.
void CalcParentMatrix(const t_object* parent, FMATRIX* out);

// In the world. Identity for a Frozen object, whose vertices are there already.
void CalcAbsoluteMatrix(const t_object* object, FMATRIX* out);

// The centre of its bounding volume in the world.
void GetObjectWorldPos(const t_object* object, fvector* out);

// The same place for Frozen objects too: their matrix is baked into the vertices, but still says how they stand.
void GetObjectPlacement(const t_object* object, FMATRIX* out);

// The corners of its bounding box in the world. Corner i lies on the upper side of x, y, z for the bits 0, 1, 2 of i.
void GetObjectBoxCorners(const t_object* object, fvector corners[8]);

void FreezeObject(t_object* object);                // these two do nothing for an Instance
void UnfreezeObject(t_object* object);
void MoveFrozenObject(t_object* object, const FMATRIX* placement);         // carries its geometry there; also of a copy's own
void TransformObjectGeometry(t_object* object, const FMATRIX* matrix);     // of the current level
void StoreLastMatrices(t_object* object);           // of the whole subtree

// Also sets the object's centre, half extents, radii and footprint angle. Children first: it uses their boxes.
void CalcObjectBoundingVolume(t_object* object, fvector* centre, fvector* halfExtents);
