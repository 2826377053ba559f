// Making an octree: its triangles, taken from the scene, and the memory of its nodes.
#pragma once

#include <map>
#include <span>
#include <utility>

#include "vision/collision/collision_octree.h"

struct t_object;

// One vertex table's triangles in the octree's array, all its faces in order.
struct T_TABLE_TRIANGLES
{
    uint32_t first;
    uint32_t count;
};

// By object number and position of the table in the object's list.
using T_TRIANGLE_INDEX = std::map<std::pair<uint16_t, uint16_t>, T_TABLE_TRIANGLES>;

// An empty octree that holds every collision triangle of the scene, prepared. The index, when given, gets their places.
T_OCTREE* NewOctree(const t_scene* scene, T_TRIANGLE_INDEX* index = nullptr);
void      FreeOctree(T_OCTREE* octree);

T_OCTREE_BRANCH* NewOctreeBranch(T_OCTREE* octree);
T_OCTREE_LEAF*   NewOctreeLeaf(T_OCTREE* octree, std::span<T_COLLISION_TRIANGLE* const> triangles);

// Whether the object's triangles belong to the static collision.
bool IsCollisionMesh(const t_object* object);
