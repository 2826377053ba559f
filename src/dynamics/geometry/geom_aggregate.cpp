/*
 * Lets a body made of several shapes be handled as one. Calls that update, test or store state are
 * handed to the children in order, and a collision counts as soon as one child reports it. The
 * static scene is the exception: CollectTriangles asks the octree once for the whole aggregate,
 * then deals the triangles out to the children's own lists, which EmptyTriangles must have emptied
 * before. The children share the body's matrix and owner.
 */
#include "dynamics/geometry/geom_aggregate.h"

#include "dynamics/geometry/geom_static.h"
#include "dynamics/geometry/sweep.h"
#include "vision/collision/collision_query.h"
#include "vision/scene/object.h"

// --- Making

cGeomAggregate::cGeomAggregate(uint32_t count, uint32_t capacity) : cGeomOOBB(capacity), children(count)
{
    // The places start as null pointers. Copying and deleting put up with null, but the other
    // loops over the children dereference without a test, so SetChild must have filled the places
    // before those run.
    type = GEOM_AGGREGATE;
}

cGeomAggregate::cGeomAggregate(t_object* object, uint32_t capacity) : cGeomOOBB(object, capacity)
{
    type = GEOM_AGGREGATE;
    for (t_object* child : NodesOf<t_object>(object->subResources))
    {
        cGeom* shape = child->shape;
        if (!shape)
            continue;
        // Ownership moves to the aggregate; a pointer left in the child object would give the
        // shape two owners.
        child->shape = nullptr;

        // The body stands for the space in which the object itself is placed.
        FMATRIX intoBody;
        // The offset was measured in the shape's own matrix, which SetMatrix later replaces by the
        // body's. It therefore has to be converted here, while shape->matrix is still the old one.
        MulFMatrix(&object->relativeMatrix, shape->matrix, &intoBody);
        shape->offset = MovePoint(intoBody, shape->offset);
        children.push_back(shape);
    }
}

// A deep copy: the destructor deletes the children, so two aggregates must not share them. Empty
// places stay empty, which keeps the indices the same.
cGeomAggregate::cGeomAggregate(const cGeomAggregate& other) : cGeomOOBB(other)
{
    for (const cGeom* child : other.children)
        children.push_back(child ? child->Clone() : nullptr);
}

cGeomAggregate::~cGeomAggregate()
{
    for (cGeom* child : children)
        delete child;
}

void cGeomAggregate::SetOwner(cGeomOwner* newOwner)
{
    owner = newOwner;
    for (cGeom* child : children)
        child->SetOwner(newOwner);
}

void cGeomAggregate::SetMatrix(const FMATRIX* newMatrix)
{
    // The pointer is kept, not the matrix, so the matrix has to outlive the aggregate and its
    // children.
    matrix = newMatrix;
    for (cGeom* child : children)
        child->SetMatrix(newMatrix);
}

// --- The static scene

void cGeomAggregate::EmptyTriangles()
{
    triangles.count = 0;
    // SetTriangleCount also makes a point set forget the touches it found with the old triangles.
    for (cGeom* child : children)
        child->SetTriangleCount(0);
}

static void AddChildShapeTriangles(const T_TRIANGLE_LIST& gathered, cGeom* child, const fvector& motion)
{
    const fvector half = child->HalfExtents();
    T_SWEPT_BOX box;
    GetShapeWorldBox(child, &half, &box.centre, &box.half);
    // The child's box is swept along the motion, so triangles met on the way count too. A false
    // from CopyTriangle ends the loop for this child.
    const cBoxSweep sweep(box, motion);
    for (uint32_t i = 0; i < gathered.count; ++i)
        if (sweep.Meets(*gathered.entries[i]) && !CopyTriangle(&child->triangles, gathered, i))
            return;
}

void cGeomAggregate::CollectTriangles(const cGeom* other)
{
    constexpr fvector roomAboveAndBelow = {0, 0, 1};
    if (other->type != GEOM_OCTREE)
        return;
    // Half extents of (2, 1, 0.5) are searched as (2, 1, 1.5), one unit more at either end of the
    // upright axis.
    const fvector half = halfExtents + roomAboveAndBelow;
    fvector boxCentre, boxHalf;
    GetShapeWorldBox(this, &half, &boxCentre, &boxHalf);

    const fvector motion = GroundMotion(this);
    // The query reaches along the motion times SWEEP_RESERVE, while the children are picked with
    // the plain motion.
    const fvector farMotion = motion * SWEEP_RESERVE;
    OctreeBoxQuery(static_cast<const cGeomOctree*>(other)->octree, &boxCentre, &boxHalf, &farMotion, &triangles);
    for (cGeom* child : children)
        if (child->type != GEOM_BOX)        // which never touches the ground
            AddChildShapeTriangles(triangles, child, motion);
}

// --- Everything else is the children's

void cGeomAggregate::UpdateWorld()
{
    for (cGeom* child : children)
        child->UpdateWorld();
}

void cGeomAggregate::ResetHistory()
{
    for (cGeom* child : children)
        child->ResetHistory();
}

bool cGeomAggregate::CollideChildren(bool (cGeom::*operation)(cGeom*), cGeom* other)
{
    bool hasTouched = false;
    // The |= does not stop at the first hit, so later children still add their contacts. Results
    // of false, true, false give true after three tests. The call through the member pointer is
    // virtual and reaches each child's own override.
    for (cGeom* child : children)
        hasTouched |= (child->*operation)(other);
    return hasTouched;
}

bool cGeomAggregate::CollideSphere(cGeom* other) { return CollideChildren(&cGeom::CollideSphere, other); }
bool cGeomAggregate::CollideType1(cGeom* other) { return CollideChildren(&cGeom::CollideType1, other); }
bool cGeomAggregate::CollideBox(cGeom* other) { return CollideChildren(&cGeom::CollideBox, other); }
bool cGeomAggregate::CollideCylinder(cGeom* other) { return CollideChildren(&cGeom::CollideCylinder, other); }
bool cGeomAggregate::CollideHull(cGeom* other) { return CollideChildren(&cGeom::CollideHull, other); }
bool cGeomAggregate::CollideAggregate(cGeom* other) { return CollideChildren(&cGeom::CollideAggregate, other); }
bool cGeomAggregate::CollideMesh(cGeom* other) { return CollideChildren(&cGeom::CollideMesh, other); }
bool cGeomAggregate::CollideGrid(cGeom* other) { return CollideChildren(&cGeom::CollideGrid, other); }
bool cGeomAggregate::CollideOctree(cGeom* other) { return CollideChildren(&cGeom::CollideOctree, other); }
bool cGeomAggregate::CollidePointSet(cGeom* other) { return CollideChildren(&cGeom::CollidePointSet, other); }

uint32_t cGeomAggregate::GetStateSize() const
{
    uint32_t size = 0;
    for (const cGeom* child : children)
        size += child->GetStateSize();
    return size;
}

// The children's states follow one another without count or separator. Loading and comparing
// therefore need the same children in the same order.
void cGeomAggregate::SaveState(cByteWriter& stream) const
{
    for (const cGeom* child : children)
        child->SaveState(stream);
}

void cGeomAggregate::LoadState(cByteReader& stream)
{
    for (cGeom* child : children)
        child->LoadState(stream);
}

void cGeomAggregate::CompareState(cByteReader& current, cByteReader& recorded) const
{
    for (const cGeom* child : children)
        child->CompareState(current, recorded);
}
