// Levels of detail: an object's geometry several times, from fine to coarse. The object shows one of them at a time.
#include <algorithm>

#include "exec/memory/memory.h"
#include "vision/scene/animation.h"
#include "vision/scene/shared_block.h"
#include "vision/scene/vertex_table.h"

// Keeps an object's geometry at several levels of detail and makes one of them current. The levels
// live in a record of fixed entries, and SetLOD points the object's vertices, vertex count and
// tables at one entry. Code that replaces these on the object has to call KeepLevelGeometry, or
// the next SetLOD brings the old values back.
constexpr float FIRST_LOD_SIZE = 0.5f;      // of the viewport's height; each further level from half of that on

void CreateObjectLODRecord(t_object* object)
{
    if (object->lod)
        return;
    object->lod = AllocRecord<T_LOD_RECORD>();
    float size = FIRST_LOD_SIZE;
    // All entries are prepared at once, used or not, with thresholds 0.5, 0.25, 0.125 and so on.
    for (uint32_t level = 0; level < MAX_LODS; ++level, size *= 0.5f)
    {
        InitList(&object->lod->entries[level].vertexTables, "VTList", FreeVertexTable, RESOURCE_VERTEX_TABLE);
        object->lod->sizes[level] = size;
    }
}

T_LOD_ENTRY* SetLOD(t_object* object, uint32_t level)
{
    if (!(object->objectFlags & OBJ_LOD) || !object->lod)
        return nullptr;
    T_LOD_RECORD* lod = object->lod;
    // With 3 levels a request for 7 gives 2. The max keeps an empty record at entry 0, where 0 - 1
    // would wrap to a huge unsigned number.
    lod->current = std::min(level, std::max(lod->count, 1u) - 1);
    T_LOD_ENTRY* entry = &lod->entries[lod->current];
    object->vertexCount = entry->vertexCount;
    object->vertices = entry->vertices;
    object->vertexTables = &entry->vertexTables;
    return entry;
}

void KeepLevelGeometry(t_object* object)
{
    if (!(object->objectFlags & OBJ_LOD) || !object->lod)
        return;
    T_LOD_RECORD* lod = object->lod;
    lod->entries[lod->current].vertexCount = object->vertexCount;
    lod->entries[lod->current].vertices = object->vertices;
    // Filling entry 0 of an empty record raises the count from 0 to 1; rewriting an existing level
    // leaves it alone.
    lod->count = std::max(lod->count, lod->current + 1);
}

// What the new level brings and the object lacks.
static void TakeItemData(t_object* object, t_object* level)
{
    if (level->animation && !object->animation)
    {
        object->animation = level->animation;
        object->animation->item = object;
        object->animation->name = object->name;
        // Ownership moves, so the level must let go, or its destruction would delete the animation
        // that the object now uses.
        level->animation = nullptr;
    }
    if (level->properties.text && !object->properties.text)
    {
        object->properties = level->properties;
        level->properties = {};
    }
}

// The record must exist already. When it is full, the level is left untouched and stays with the
// caller.
bool AddObjectLOD(t_object* object, t_object* level)
{
    T_LOD_RECORD* lod = object->lod;
    if (lod->count == MAX_LODS)
        return false;
    T_LOD_ENTRY* entry = &lod->entries[lod->count++];
    entry->vertexCount = level->vertexCount;
    // The entry takes its own use of the block before RemoveResource makes the level give up its
    // one.
    entry->vertices = UseSharedArray(level->vertices);
    entry->faceCount = level->faceCount;
    object->faceCount += level->faceCount;

    TransferList(level->vertexTables, &entry->vertexTables);
    for (t_vt* table : entry->vertexTables)
        table->owner = object;
    TakeItemData(object, level);
    RemoveResource(level);
    // Refreshes the object's pointers, which matters when the first level has just filled the
    // current entry.
    SetLOD(object, lod->current);
    return true;
}
