// A collision shape, and the simplest one: the sphere. A shape knows where it is through its owner's matrix, gathers the
// static triangles around it once a step and reports what it touches in every substep. It never moves anything.
//
// The physics calls, for a pair of shapes A and B, CollideShapes(A, B) and then CollideShapes(B, A).
#pragma once

#include <cstdint>

#include "exec/core/bytes.h"
#include "exec/memory/memory.h"
#include "vision/collision/collision_surface.h"
#include "vision/collision/collision_triangle.h"
#include "vuzivov/matrix.h"

struct t_object;
struct T_CONTACT;
struct T_RIGID_BODY;
struct T_SURFACE_PAIR;

enum T_GEOM_TYPE : int32_t
{
    GEOM_SPHERE    = 0,     // also cylinders and cones made from scene objects
    GEOM_TYPE1     = 1,     // no shape has it
    GEOM_BOX       = 2,
    GEOM_CYLINDER  = 3,
    GEOM_CONE      = 4,     // no shape has it
    GEOM_HULL      = 5,
    GEOM_AGGREGATE = 6,
    GEOM_MESH      = 7,
    GEOM_GRID      = 8,
    GEOM_OCTREE    = 9,
    GEOM_POINT_SET = 10,
};

// Triangles that a shape made from a scene object can gather.
constexpr uint32_t DEFAULT_TRIANGLE_CAPACITY = 100;

// What a shape knows of the dynamics object that carries it.
class cGeomOwner
{
public:
    virtual ~cGeomOwner() = default;
    virtual void RecordForce(const fvector& point, const fvector& force) = 0;   // an arrow for the debug display, local

    // A contact is about to push the body with the force, which may be changed. The velocity is that of the first party
    // against the second, along the axes of the contact's frame.
    virtual void OnContact(const T_CONTACT& contact, const fvector& velocity, fvector* force, const T_SURFACE_PAIR& pair) {}

    T_RIGID_BODY* body = nullptr;       // may stay null
};

class cGeom : public cPoolObject
{
public:
    cGeom() = default;
    explicit cGeom(uint32_t capacity);
    cGeom(t_object* object, uint32_t capacity);     // at the object's place, with its centre and radius; null: nowhere
    cGeom(const cGeom& other);                      // without owner and with an empty triangle list
    cGeom& operator=(const cGeom&) = delete;
    virtual ~cGeom();
    virtual cGeom* Clone() const { return new cGeom(*this); }

    // --- Once a step
    virtual void EmptyTriangles() { SetTriangleCount(0); }
    virtual void CollectTriangles(const cGeom* other);      // from the static scene; nothing from other shapes

    // --- In every substep
    virtual void Prefetch() const {}                        // the next two operations come soon
    virtual void UpdateWorld() {}
    virtual void ResetHistory() { SetTriangleCount(0); }    // after the shape was put elsewhere

    // Each tests this shape against one of the named kind, reports the contacts and returns whether there were any.
    virtual bool CollideSphere(cGeom* other) { return false; }
    virtual bool CollideType1(cGeom* other);                // an overlap test without contacts
    virtual bool CollideBox(cGeom* other);
    virtual bool CollideCylinder(cGeom* other) { return false; }
    virtual bool CollideCone(cGeom* other) { return false; }
    virtual bool CollideHull(cGeom* other) { return false; }
    virtual bool CollideAggregate(cGeom* other) { return other->CollideSphere(this); }  // the aggregate asks its children
    virtual bool CollideMesh(cGeom* other) { return false; }
    virtual bool CollideGrid(cGeom* other) { return false; }
    virtual bool CollideOctree(cGeom* other) { return false; }
    virtual bool CollidePointSet(cGeom* other) { return false; }

    // --- Settings
    virtual void InitFromObject(const t_object* object);    // centre and sizes, not the place
    virtual void SetOwner(cGeomOwner* newOwner) { owner = newOwner; }
    virtual void SetMatrix(const FMATRIX* newMatrix) { matrix = newMatrix; }
    virtual void SetSurface(uint32_t code) { surface = code; }
    virtual void SetRadius(float newRadius) { radius = newRadius; }
    virtual void SetOffset(const fvector* newOffset) { offset = *newOffset; }
    virtual void SetTriangleCount(uint32_t count) { triangles.count = count; }

    // --- What replays and network states keep of the shape
    virtual uint32_t GetStateSize() const { return 0; }
    virtual void SaveState(cByteWriter& stream) const {}
    virtual void LoadState(cByteReader& stream) {}
    virtual void CompareState(cByteReader& current, cByteReader& recorded) const {}   // logs what differs

    fvector WorldCentre() const;
    virtual fvector HalfExtents() const { return {}; }      // of shapes that are boxes

    int32_t         type = GEOM_SPHERE;         // T_GEOM_TYPE
    uint32_t        surface = SURFACE_METAL;    // T_SURFACE_TYPE
    cGeomOwner*     owner = nullptr;
    const FMATRIX*  matrix = nullptr;           // place, the owner's
    fvector         offset = {};                // centre in the matrix's space
    float           radius = 0.0f;              // around the centre
    T_TRIANGLE_LIST triangles = {};             // gathered for this step
};

// A point through a matrix, divided by w when that isn't 1.
inline fvector MovePoint(const FMATRIX& matrix, const fvector& point)
{
    const float4 moved = point.x * LoadFloat4(matrix.m) + point.y * LoadFloat4(matrix.m + 4) + point.z * LoadFloat4(matrix.m + 8) +
                         LoadFloat4(matrix.m + 12);
    const fvector place = {moved[0], moved[1], moved[2]};
    const float   w = moved[3];
    return w == 1.0f ? place : place * (1.0f / w);
}

// Calls the operation of shape for the other's type.
bool CollideShapes(cGeom* shape, cGeom* other);

// With 0 the old list stays, but nothing is added to it.
void SetTriangleCapacity(cGeom* shape, uint32_t capacity);

// The axis-aligned box of half extents that stand along the shape's axes. Spheres, cylinders and cones have 0.5.
void GetShapeWorldBox(const cGeom* shape, const fvector* halfExtents, fvector* outCentre, fvector* outHalf);
