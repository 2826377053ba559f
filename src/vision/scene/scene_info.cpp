// Counts and sizes of scenes and objects, for the tools.
#include "exec/core/text.h"
#include "vision/collision/collision_blocks.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"

static bool IsCounted(const t_vt* table, const T_DOBJECT_INFO* info)
{
    // A null name matches no table, so unused entries of skip leave nothing out. Case is ignored.
    const auto isNamed = [table](const char* name) { return name && CompareNoCase(table->name, name) == 0; };
    return (!info->only || isNamed(info->only)) && !isNamed(info->skip[0]) && !isNamed(info->skip[1]);
}

static void AddTableInfo(const t_vt* table, T_DOBJECT_INFO* info)
{
    constexpr uint32_t indexBytes = 3 * sizeof(uint16_t);
    if (!IsCounted(table, info))
        return;
    // Sizes follow from the counts. An array that several tables share is therefore counted once
    // for each of them. The bytes of the hardware buffers are kept apart from memory.
    info->memory += sizeof(t_vt) + table->vertexCount * sizeof(T_STATIC_VERTEX);
    info->vertexCount += table->vertexCount;
    info->vertexBufferBytes += table->vertexCount * table->hardwareStride;
    ++info->vertexTables;
    // Three 16-bit indexes make 6 bytes a face, so 100 faces add 600 to indexBytes.
    if (table->format & VT_INDEXED)
    {
        info->memory += table->faceCount * sizeof(T_VIT_ENTRY);
        info->faceCount += table->faceCount;
        info->indexBytes += table->faceCount * indexBytes;
    }
    else if (HasTriangles(table->format))
    {
        // Without indexes every three vertices form a face: 36 vertices are 12 faces.
        info->faceCount += table->vertexCount / 3;
    }
}

static void AddObjectInfo(const t_object* object, T_DOBJECT_INFO* info, bool recursive)
{
    info->memory += sizeof(t_object) + object->vertexCount * sizeof(T_VERTICE);
    for (const t_vt* table : *object->vertexTables)
        AddTableInfo(table, info);
    if (recursive)
        for (const t_object* child : ChildrenOf(object))
            AddObjectInfo(child, info, true);
}

// Earlier counts are cleared and only the name filters survive, so the caller must set only and
// skip beforehand. An item that is neither object nor vertex table yields 0.
uint32_t GetObjectInfo(const t_Node* item, T_DOBJECT_INFO* info, bool recursive)
{
    *info = {.only = info->only, .skip = {info->skip[0], info->skip[1]}};
    if (item->type == RESOURCE_VERTEX_TABLE)
        AddTableInfo(static_cast<const t_vt*>(item), info);
    else if (item->type == RESOURCE_MODEL)
        AddObjectInfo(static_cast<const t_object*>(item), info, recursive);
    return info->memory;
}

static uint32_t GetBlockGridSize(const T_BLOCK_GRID* grid)
{
    uint32_t size = 0;
    // Empty cells hold null and cost just their pointer, which the return line adds for all cells.
    for (int32_t cell = 0; cell < grid->total; ++cell)
        if (const auto* block = static_cast<const T_BLOCK*>(grid->cells[cell]))
            size += sizeof(T_BLOCK) + block->total * sizeof(t_object*);
    return size + grid->total * sizeof(void*);
}

void GetSceneInfo(const t_scene* scene, T_SCENE_INFO* info)
{
    *info = {.lights = CountListEntries(&scene->lights), .contexts = CountListEntries(&scene->contexts),
             .materials = CountListEntries(&scene->materials), .only = info->only, .skip = {info->skip[0], info->skip[1]}};
    // The walk takes a mutable object; the function given to it only reads.
    ApplyFuncToObjectTree(const_cast<t_object*>(&scene->root), [&](const t_object* object)
    {
        // The root belongs to the scene itself and isn't counted among the objects.
        if (object == &scene->root)
            return;
        T_DOBJECT_INFO part = {.only = info->only, .skip = {info->skip[0], info->skip[1]}};
        // Not recursive, because the walk reaches the children by itself and they would be counted
        // twice.
        info->memory += GetObjectInfo(object, &part, false);
        info->tableVertices += part.vertexCount;
        info->faces += part.faceCount;
        info->vertexTables += part.vertexTables;
        info->objectVertices += object->vertexCount;
        ++info->objects;
    });
    if (scene->blockGrid)
        info->memory += GetBlockGridSize(scene->blockGrid);
}
