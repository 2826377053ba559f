// Where objects stand, and geometry that moves from an object's own space into the world and back.
#include "vision/scene/object.h"
#include "vision/scene/vertex_table.h"
#include "vuzivov/matrix.h"

// Works out where objects stand in the world and carries their geometry between their own space
// and the world. World matrices are built by walking up the parents, and a Frozen object counts as
// identity because its vertices are already carried. FreezeObject, UnfreezeObject and
// MoveFrozenObject each choose a matrix and let CarryObject apply it to the geometry, so flag,
// relative matrix and vertices have to change together.
void CalcParentMatrix(const t_object* parent, FMATRIX* out)
{
    FMATRIX matrix = *GetIdentityMatrix();
    for (; parent; parent = ParentOf(parent))
        if (!(parent->objectFlags & OBJ_FROZEN))
            MulFMatrix(&parent->relativeMatrix, &matrix, &matrix);
    *out = matrix;
}

void CalcAbsoluteMatrix(const t_object* object, FMATRIX* out)
{
    if (object->objectFlags & OBJ_FROZEN)
    {
        IdentityFMatrix(out);
        return;
    }
    FMATRIX parent;
    CalcParentMatrix(ParentOf(object), &parent);
    MulFMatrix(&parent, &object->relativeMatrix, out);
}

// Differs from CalcAbsoluteMatrix only for Frozen objects, where that gives identity and the
// object's orientation would be lost.
void GetObjectPlacement(const t_object* object, FMATRIX* out)
{
    if (object->objectFlags & OBJ_FROZEN)
        *out = object->relativeMatrix;
    else
        CalcAbsoluteMatrix(object, out);
}

// Holds for Frozen objects too: their matrix is identity here, and CarryObject has already moved
// the centre.
void GetObjectWorldPos(const t_object* object, fvector* out)
{
    FMATRIX matrix;
    CalcAbsoluteMatrix(object, &matrix);
    ApplyFMatrixFV(&matrix, &object->centre.position, out);
}

void GetObjectBoxCorners(const t_object* object, fvector corners[8])
{
    FMATRIX placement;
    GetObjectPlacement(object, &placement);
    fvector centre;
    GetObjectWorldPos(object, &centre);
    for (uint32_t i = 0; i < 8; ++i)
    {
        const fvector& half = object->halfExtents;
        // Corner 5 has bits 0 and 2 set, so it lies at +x, -y, +z from the centre.
        const fvector  way = {i & 1 ? half.x : -half.x, i & 2 ? half.y : -half.y, i & 4 ? half.z : -half.z};
        // Only the rotation is applied, as the offset is a direction; the world centre added below
        // brings the position.
        ApplyFMatrixRotFV(&placement, &way, &corners[i]);
        corners[i] += centre;
    }
}

// Call this before the absolute matrices are made anew, or the previous frame's place is lost.
void StoreLastMatrices(t_object* object)
{
    ApplyFuncToObjectTree(object, [](t_object* each) { each->lastAbsoluteMatrix = each->absoluteMatrix; });
}

// --- Freezing

void TransformObjectGeometry(t_object* object, const FMATRIX* matrix)
{
    // Positions belong to the object's vertex block, which its tables have in common, so they are
    // moved once here and not per table. Normals belong to each table and are only rotated.
    for (uint32_t i = 0; i < object->vertexCount; ++i)
        ApplyFMatrixFV(matrix, &object->vertices[i].position, &object->vertices[i].position);
    for (t_vt* table : *object->vertexTables)
    {
        if (!HasTriangles(table->format) || !table->vertices)
            continue;
        for (uint32_t i = 0; i < table->vertexCount; ++i)
            ApplyFMatrixRotFV(matrix, &table->vertices[i].normal, &table->vertices[i].normal);
        // Tangents follow from the new positions and normals, so this comes after both.
        CalcTangentSpace(table);
    }
}

// Geometry of all levels, the buffers and the bounding volume.
static void CarryObject(t_object* object, const FMATRIX* matrix)
{
    // Each level has its own vertices and needs its own pass. The centre and the box exist once
    // per object and are moved outside, or they would be carried once per level.
    ApplyFuncToObjectAllLOD(object, [matrix](t_object* level)
    {
        TransformObjectGeometry(level, matrix);
        for (t_vt* table : *level->vertexTables)
            BuildVertexTableBuffers(table);
    });
    ApplyFMatrixFV(matrix, &object->centre.position, &object->centre.position);
    for (uint32_t i = 0; object->boundingBox && i < object->boundingBox->pointCount; ++i)
    {
        fvector& corner = object->boundingBox->points[i].position;
        ApplyFMatrixFV(matrix, &corner, &corner);
    }
}

void FreezeObject(t_object* object)
{
    // An Instance shares its vertices, so moving them would also move the other users' geometry.
    // An object that is Frozen already would get its matrix twice.
    if (object->objectFlags & (OBJ_FROZEN | OBJ_INSTANCE))
        return;
    CarryObject(object, &object->relativeMatrix);
    object->objectFlags |= OBJ_FROZEN;
}

void UnfreezeObject(t_object* object)
{
    if (!(object->objectFlags & OBJ_FROZEN) || object->objectFlags & OBJ_INSTANCE)
        return;
    FMATRIX back;
    // The relative matrix must be a rotation and a translation without scale, since the rigid
    // inverse undoes only these.
    InverseRigidFMatrix(&object->relativeMatrix, &back);
    CarryObject(object, &back);
    object->objectFlags &= ~uint32_t{OBJ_FROZEN};
}

void MoveFrozenObject(t_object* object, const FMATRIX* placement)
{
    FMATRIX way;
    InverseRigidFMatrix(&object->relativeMatrix, &way);
    // Takes the vertices back to the object's space and on to the new place in one matrix. Without
    // rotation, going from x = 10 to x = 15 shifts each vertex by 5.
    MulFMatrix(placement, &way, &way);
    CarryObject(object, &way);
    // Stored last, because the old matrix was needed for the way; the next move or unfreeze starts
    // from this one.
    object->relativeMatrix = *placement;
}
