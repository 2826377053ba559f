// The octree over a scene's static collision triangles: built once when the scene is loaded, then only read.
#pragma once

#include <cstdint>

#include "vision/collision/collision_triangle.h"

struct t_scene;
struct T_OCTREE_BLOCK;

enum T_OCTREE_KIND : uint32_t
{
    OCTREE_BRANCH,
    OCTREE_LEAF,
};

struct T_OCTREE_NODE
{
    uint32_t kind;
};

// Child x + 2y + 4z, with 1 for the upper half of that axis. Null is an empty cell.
struct T_OCTREE_BRANCH : T_OCTREE_NODE
{
    T_OCTREE_NODE* children[8];
};

// A leaf's triangles follow in the same block. One that reaches into several cells stands in each.
struct T_OCTREE_LEAF : T_OCTREE_NODE
{
    uint32_t count;

    T_COLLISION_TRIANGLE**       begin() { return reinterpret_cast<T_COLLISION_TRIANGLE**>(this + 1); }
    T_COLLISION_TRIANGLE**       end() { return begin() + count; }
    T_COLLISION_TRIANGLE* const* begin() const { return reinterpret_cast<T_COLLISION_TRIANGLE* const*>(this + 1); }
    T_COLLISION_TRIANGLE* const* end() const { return begin() + count; }
};

struct T_OCTREE
{
    T_OCTREE_BRANCH*      root;
    int32_t               depth;            // levels of branches
    fvector               min, max;         // corners of the cube
    fvector               step;             // minus half the edge of the finest cell
    T_COLLISION_TRIANGLE* triangles;        // all of the scene, owned
    uint32_t              triangleCount;
    T_OCTREE_BLOCK*       blocks;           // memory of the nodes, owned
};

// A box that halves on its way down the tree.
struct T_OCTREE_CELL
{
    fvector min, max;

    fvector       Middle() const { return (min + max) * 0.5f; }
    T_OCTREE_CELL Child(uint32_t index) const
    {
        const fvector middle = Middle();
        return {{index & 1 ? middle.x : min.x, index & 2 ? middle.y : min.y, index & 4 ? middle.z : min.z},
                {index & 1 ? max.x : middle.x, index & 2 ? max.y : middle.y, index & 4 ? max.z : middle.z}};
    }
};

// Gives the scene a new octree over its collision meshes.
void     BuildCollisionOctree(t_scene* scene, uint32_t leafLimit, uint32_t depthLimit);
void     FreeSceneOctree(t_scene* scene);
uint32_t GetOctreeDepth(const T_OCTREE_NODE* node);         // 0 for a leaf

// The leaf whose cell holds the point; null for an empty cell. A point outside belongs to the cell next to it.
const T_OCTREE_LEAF* FindOctreeLeaf(const t_scene* scene, const fvector* point);

// Touching counts as overlap.
bool TriangleBoxOverlap(const fvector corners[3], const fvector* centre, const fvector axes[3], const float half[3]);
bool TriangleAABBOverlap(const fvector corners[3], const fvector* min, const fvector* max);
