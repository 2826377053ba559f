/*
 * Collects the collision triangles of a scene into one array and hands out the memory for the tree
 * above it. NewOctree walks the objects, copies their faces and leaves the octree with a bare root
 * branch; whoever fills it asks for further branches and leaves here. Leaves hold pointers into
 * the triangle array, so the array must stay in place as long as the nodes do. FreeOctree releases
 * nodes, triangles and octree together.
 */
#include "vision/collision/collision_nodes.h"

#include <algorithm>
#include <vector>

#include "exec/memory/memory.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"

// --- Triangles of a scene

bool IsCollisionMesh(const t_object* object)
{
    return object->collisionType == COLLISION_MESH && !(object->objectFlags & OBJ_KILL);
}

// May return null for an object without tables, which GatherObject checks before it walks the
// list.
static const t_List* FinestTables(const t_object* object)
{
    return object->objectFlags & OBJ_LOD && object->lod ? &object->lod->entries[0].vertexTables : object->vertexTables;
}

namespace
{

struct T_GATHERED
{
    std::vector<T_COLLISION_TRIANGLE> triangles;
    T_TRIANGLE_INDEX index;
};

}

static void GatherTable(t_object* object, t_vt* table, uint16_t tableIndex, T_GATHERED* gathered)
{
    // Recorded before the faces are added, while the array's size is still the place of the
    // table's first triangle.
    gathered->index.try_emplace({object->objectNumber, tableIndex},
                                T_TABLE_TRIANGLES{static_cast<uint32_t>(gathered->triangles.size()), table->faceCount});
    for (uint32_t face = 0; face < table->faceCount; ++face)
    {
        // The reference holds only until the next emplace_back, which may move the array.
        T_COLLISION_TRIANGLE& triangle = gathered->triangles.emplace_back();
        for (uint32_t corner = 0; corner < 3; ++corner)
            triangle.corners[corner] = FaceCorner(table, face, corner)->point->position;
        triangle.material = table->material;
        triangle.owner = object;
        triangle.table = table;
        triangle.tableIndex = tableIndex;
        triangle.face = static_cast<uint16_t>(face);
        PrepareCollisionTriangle(&triangle);
    }
}

static void GatherObject(T_RESOURCE* resource, uintptr_t user)
{
    constexpr uint32_t collisionFaces = VT_INDEXED | VT_COLLISION;
    auto* object = static_cast<t_object*>(resource);
    const t_List* tables = FinestTables(object);
    if (!IsCollisionMesh(object) || !tables)
        return;
    uint16_t tableIndex = 0;
    for (t_vt* table : NodesOf<t_vt>(*tables))
    {
        if ((table->format & collisionFaces) == collisionFaces)
            GatherTable(object, table, tableIndex, reinterpret_cast<T_GATHERED*>(user));
        // Skipped tables count too, so that the index remains the table's position in the object's
        // list.
        ++tableIndex;
    }
}

T_OCTREE* NewOctree(const t_scene* scene, T_TRIANGLE_INDEX* index)
{
    T_GATHERED gathered;
    ApplyFuncToHListData(const_cast<t_object*>(&scene->root), GatherObject, reinterpret_cast<uintptr_t>(&gathered));
    if (index)
        *index = std::move(gathered.index);

    auto* octree = AllocRecord<T_OCTREE>();
    octree->triangleCount = static_cast<uint32_t>(gathered.triangles.size());
    // The count is final by now, so the array is allocated once and never has to grow under the
    // leaves' pointers.
    octree->triangles = static_cast<T_COLLISION_TRIANGLE*>(AllocMem(octree->triangleCount * sizeof(T_COLLISION_TRIANGLE)));
    std::copy(gathered.triangles.begin(), gathered.triangles.end(), octree->triangles);
    octree->root = NewOctreeBranch(octree);
    return octree;
}

// --- Nodes lie side by side in large blocks, in the order in which a query visits them

struct T_OCTREE_BLOCK
{
    T_OCTREE_BLOCK* next;
    size_t          used;       // bytes, this head included
    size_t          size;
};

static void* AllocNode(T_OCTREE* octree, size_t size)
{
    constexpr size_t usualBlock = 64 * 1024;
    // Rounded up to whole pointers so that the next node starts aligned: with 8-byte pointers 20
    // becomes 24.
    size = (size + alignof(void*) - 1) / alignof(void*) * alignof(void*);
    T_OCTREE_BLOCK* block = octree->blocks;
    // A node is never split. What is left of the old block stays unused, since only the newest
    // block is tried.
    if (!block || block->size - block->used < size)
    {
        // A leaf too large for a usual block gets one of exactly its own size plus the head.
        const size_t blockSize = std::max(usualBlock, size + sizeof(T_OCTREE_BLOCK));
        block = static_cast<T_OCTREE_BLOCK*>(AllocMemC(blockSize));
        *block = {octree->blocks, sizeof(T_OCTREE_BLOCK), blockSize};
        octree->blocks = block;
    }
    void* node = reinterpret_cast<uint8_t*>(block) + block->used;
    block->used += size;
    return node;
}

T_OCTREE_BRANCH* NewOctreeBranch(T_OCTREE* octree)
{
    auto* branch = static_cast<T_OCTREE_BRANCH*>(AllocNode(octree, sizeof(T_OCTREE_BRANCH)));
    // Only the kind is set here. The children count on the block's memory being zero from the
    // start, as null marks an empty cell.
    branch->kind = OCTREE_BRANCH;
    return branch;
}

T_OCTREE_LEAF* NewOctreeLeaf(T_OCTREE* octree, std::span<T_COLLISION_TRIANGLE* const> triangles)
{
    auto* leaf = static_cast<T_OCTREE_LEAF*>(AllocNode(octree, sizeof(T_OCTREE_LEAF) + triangles.size_bytes()));
    leaf->kind = OCTREE_LEAF;
    leaf->count = static_cast<uint32_t>(triangles.size());
    std::copy(triangles.begin(), triangles.end(), leaf->begin());
    return leaf;
}

void FreeOctree(T_OCTREE* octree)
{
    while (T_OCTREE_BLOCK* block = octree->blocks)
    {
        // The link must be read before the block that holds it is freed.
        octree->blocks = block->next;
        FreeMem(block);
    }
    FreeMem(octree->triangles);
    FreeMem(octree);
}
