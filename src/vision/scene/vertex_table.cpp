// Vertex tables come, are copied, merged and go.
#include "vision/scene/vertex_table.h"

#include <algorithm>
#include <cstring>

#include "exec/memory/memory.h"
#include "vision/render/render.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/material.h"
#include "vision/scene/shared_block.h"

constexpr uint32_t MOST_VERTICES = 65535;       // indexes and face counts are 16-bit

// The name lies in a shared block because copies of a table use it together. The size includes the
// closing zero.
static const char* ShareName(const char* text)
{
    const size_t size = strlen(text) + 1;
    char*        name = NewSharedArray<char>(static_cast<uint32_t>(size));
    memcpy(name, text, size);
    return name;
}

static T_STATIC_VERTEX* NewVertices(uint32_t count)
{
    auto* vertices = NewSharedArray<T_STATIC_VERTEX>(count);
    // New arrays are cleared; only the colour starts with all its bytes at 255.
    for (uint32_t i = 0; i < count; ++i)
        memset(vertices[i].colour, 0xFF, sizeof(vertices[i].colour));
    return vertices;
}

static void MakeArrays(t_vt* table, const T_VT_INIT* init)
{
    // A table with points of its own refers to these. Otherwise its vertices refer to those of the
    // owning object, which is why MovePoints is needed when that array changes.
    if (init->pointCount)
        table->points = NewSharedArray<T_VERTICE>(init->pointCount);
    // Such a table has neither vertices nor faces in main memory. Other code recognises it by the
    // null pointers and sizes its buffers by vertexRoom and faceRoom.
    if (init->hardwareOnly)
        return;
    table->vertices = NewVertices(init->vertexCount);
    // With equal counts each vertex gets the point of the same number. With any other count the
    // pointers stay null here.
    if (init->pointCount == init->vertexCount)
        for (uint32_t i = 0; i < init->vertexCount; ++i)
            table->vertices[i].point = &table->points[i];
    if (init->format & VT_INDEXED)
        table->faces = NewSharedArray<T_VIT_ENTRY>(init->faceCount);
}

t_vt* CreateVertexTable(t_scene* scene, t_object* owner, const T_VT_INIT* init)
{
    auto* table = AllocRecord<t_vt>();
    if (!table)
        return nullptr;
    table->type = RESOURCE_VERTEX_TABLE;
    table->succ = table->pred = table;
    table->format = init->format;
    table->smoothingMask = init->smoothingMask;
    table->owner = owner;
    table->material = init->material ? init->material : GetDefaultMaterial();
    // The name is copied from the given material; a table that falls back on the default material
    // is called "VT".
    table->name = ShareName(init->material ? init->material->name : "VT");
    table->vertexCount = init->vertexCount;
    table->faceCount = init->faceCount;
    table->vertexRoom = init->vertexCount;
    table->faceRoom = init->faceCount;
    table->pointCount = init->pointCount;
    table->vertexBuffer = NewSharedRef(nullptr);
    table->indexBuffer = NewSharedRef(nullptr);
    MakeArrays(table, init);
    SelectVertexTableRoutines(scene, table);
    // Without an owner the table enters no list, and the caller has to keep hold of it.
    if (owner)
    {
        AddTail(owner->vertexTables, table);
        KeepLevelGeometry(owner);
    }
    return table;
}

static void ReleaseArrays(t_vt* table)
{
    ReleaseSharedBlock(table->vertices);
    ReleaseSharedBlock(table->faces);
    ReleaseSharedBlock(table->points);
}

void FreeVertexTable(t_Node* node)
{
    auto* table = static_cast<t_vt*>(node);
    // The table leaves the queue before anything that it refers to is released.
    UnqueueVertexTable(table);
    if (table->handler)
        ReleaseVertexHandler(table->handler);
    ReleaseVertexTableBuffers(table);
    // Arrays that a copy still uses only lose one user here.
    ReleaseArrays(table);
    ReleaseSharedBlock(table->name);
    DelNode(table);
}

// --- Copies

// Of a shared array its user, or a copy.
template <class T>
static T* CopyArray(T* source, uint32_t count, bool own)
{
    // Null passes through as null, so a missing array stays missing in the copy.
    if (!own || !source)
        return UseSharedArray(source);
    T* copy = NewSharedArray<T>(count);
    memcpy(static_cast<void*>(copy), source, count * sizeof(T));
    return copy;
}

t_vt* CopyVertexTable(const t_vt* table, uint32_t copyFlags)
{
    auto* copy = AllocRecord<t_vt>();
    if (!copy)
        return nullptr;
    *copy = *table;
    // The assignment brought the links of the source's list along; the copy is in no list yet.
    copy->succ = copy->pred = copy;
    copy->queued = 0;
    // The assignment copied the pointer already, so only the user has to be counted.
    UseSharedArray(copy->name);
    if (copy->handler)
        ++copy->handler->useCount;
    copy->points = CopyArray(table->points, table->pointCount, copyFlags & VT_COPY_POINTS);
    copy->vertices = CopyArray(table->vertices, table->vertexCount, copyFlags & VT_COPY_VERTICES);
    copy->faces = CopyArray(table->faces, table->faceCount, copyFlags & VT_COPY_FACES);
    // A buffer of its own begins as an empty reference, which the caller fills with
    // BuildVertexTableBuffers. Otherwise both tables use the same one.
    copy->vertexBuffer = copyFlags & VT_COPY_VERTEX_BUFFER ? NewSharedRef(nullptr) : RetainSharedRef(table->vertexBuffer);
    copy->indexBuffer = copyFlags & VT_COPY_INDEX_BUFFER ? NewSharedRef(nullptr) : RetainSharedRef(table->indexBuffer);
    return copy;
}

// The copy's vertices point where the source's do in the array that it was copied from.
static void MovePoints(t_vt* table, const T_VERTICE* from, T_VERTICE* to)
{
    // Only the position within the array is kept: a pointer to from + 7 becomes to + 7. Each
    // pointer must lie in the array at from.
    for (uint32_t i = 0; i < table->vertexCount; ++i)
        table->vertices[i].point = to + (table->vertices[i].point - from);
}

static void CopyTables(t_object* target, const t_object* source, uint32_t copyFlags)
{
    const bool ownPoints = copyFlags & VT_COPY_POINTS;
    target->vertexCount = source->vertexCount;
    ReleaseSharedBlock(target->vertices);
    target->vertices = CopyArray(source->vertices, source->vertexCount, ownPoints);
    KeepLevelGeometry(target);
    for (const t_vt* table : *source->vertexTables)
    {
        // Own points demand own vertices, because MovePoints writes into them. In a shared array
        // it would redirect the source's vertices as well.
        t_vt* copy = CopyVertexTable(table, ownPoints ? copyFlags | VT_COPY_VERTICES : copyFlags);
        copy->owner = target;
        // Tables with points of their own don't refer to the object's vertices.
        if (ownPoints && copy->vertices && !copy->points)
            MovePoints(copy, source->vertices, target->vertices);
        AddTail(target->vertexTables, copy);
        if (copyFlags & (VT_COPY_VERTEX_BUFFER | VT_COPY_INDEX_BUFFER))
            BuildVertexTableBuffers(copy);
    }
}

void CopyObjectVertexTables(t_object* target, t_object* source, uint32_t copyFlags)
{
    // Without levels of detail one pass copies everything.
    if (!(source->objectFlags & OBJ_LOD) || !source->lod)
    {
        CopyTables(target, source, copyFlags);
        return;
    }
    CreateObjectLODRecord(target);
    target->lod->count = source->lod->count;
    target->lod->bias = source->lod->bias;
    target->lod->minimum = source->lod->minimum;
    std::copy_n(source->lod->sizes, MAX_LODS, target->lod->sizes);
    ApplyFuncToObjectAllLOD(source, [&](t_object* level)
    {
        // The target is switched to the level that the source shows at this moment, so CopyTables
        // fills the matching one.
        SetLOD(target, level->lod->current)->faceCount = level->lod->entries[level->lod->current].faceCount;
        CopyTables(target, level, copyFlags);
    });
    // The loop leaves the target at the last level copied; it goes back to the first.
    SetLOD(target, 0);
}

// --- Merging

template <class T>
static T* JoinArrays(const T* first, uint32_t firstCount, const T* second, uint32_t secondCount)
{
    T* joined = NewSharedArray<T>(firstCount + secondCount);
    std::copy_n(first, firstCount, joined);
    std::copy_n(second, secondCount, joined + firstCount);
    return joined;
}

// Joins a into b and frees a. On false both tables are unchanged.
bool MergeVertexTables(t_vt* a, t_vt* b)
{
    // The limit on the sum also ensures that the shifted indexes below fit into 16 bits.
    if (a->format != b->format || a->material != b->material || a->vertexCount + b->vertexCount > MOST_VERTICES ||
        a->faceCount + b->faceCount > MOST_VERTICES)
        return false;

    T_STATIC_VERTEX* vertices = JoinArrays(b->vertices, b->vertexCount, a->vertices, a->vertexCount);
    T_VIT_ENTRY*     faces = nullptr;
    if (b->format & VT_INDEXED)
    {
        faces = JoinArrays(b->faces, b->faceCount, a->faces, a->faceCount);
        // The vertices of b come first, so its faces stay valid and those of a are shifted. If b
        // has 4 vertices, the face 0, 1, 2 of a becomes 4, 5, 6.
        for (uint32_t face = b->faceCount; face < b->faceCount + a->faceCount; ++face)
            for (uint16_t& corner : faces[face].corners)
                corner = static_cast<uint16_t>(corner + b->vertexCount);
    }
    // The joined arrays are new, so copies that share the old ones of b are not affected.
    ReleaseSharedBlock(b->vertices);
    ReleaseSharedBlock(b->faces);
    b->vertices = vertices;
    b->faces = faces;
    b->vertexCount += a->vertexCount;
    b->faceCount += a->faceCount;
    // Only now, since the joining and the new counts needed the arrays and counts of a.
    FreeVertexTable(a);
    return true;
}

T_VERTICE* ResizeObjectVertices(t_object* object, uint32_t count)
{
    T_VERTICE* old = object->vertices;
    auto*      vertices = NewSharedArray<T_VERTICE>(count);
    // From 100 vertices to 60 the first 60 are kept; from 60 to 100 the other 40 stay cleared.
    std::copy_n(old, std::min(count, object->vertexCount), vertices);
    // This must happen before the old array is released, because the vertices still point into it
    // and their positions are reckoned from its start.
    for (t_vt* table : *object->vertexTables)
        if (table->vertices && !table->points)
            MovePoints(table, old, vertices);
    ReleaseSharedBlock(old);
    object->vertices = vertices;
    object->vertexCount = count;
    KeepLevelGeometry(object);
    return vertices;
}
