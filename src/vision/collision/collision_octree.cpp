/*
 * Builds the octree of a scene from the top down and finds its leaves again. BuildCollisionOctree
 * lays a cube around the triangles, and FillBranch and MakeNode call each other to share them out
 * among ever smaller cells. FindOctreeLeaf descends by the same halving, starting from the stored
 * cube, so T_OCTREE_CELL must number the children alike for both. The scene gets the octree only
 * when it is complete.
 */
#include "vision/collision/collision_octree.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "exec/core/log.h"
#include "vision/collision/collision_nodes.h"
#include "vision/scene/scene.h"

// --- Building

namespace
{

class cOctreeBuilder
{
public:
    cOctreeBuilder(T_OCTREE* octree, uint32_t leafLimit, uint32_t depthLimit)
        : m_octree(octree), m_leafLimit(leafLimit), m_depthLimit(depthLimit)
    {
    }

    void FillBranch(T_OCTREE_BRANCH* branch, std::span<T_COLLISION_TRIANGLE* const> triangles, const T_OCTREE_CELL& cell, uint32_t level)
    {
        for (uint32_t index = 0; index < 8; ++index)
        {
            const T_OCTREE_CELL child = cell.Child(index);
            std::vector<T_COLLISION_TRIANGLE*> inside;
            // A triangle goes into each child it touches, so one on the border between two cells
            // is found from either side.
            for (T_COLLISION_TRIANGLE* triangle : triangles)
                if (TriangleAABBOverlap(triangle->corners, &child.min, &child.max))
                    inside.push_back(triangle);
            if (!inside.empty())
                branch->children[index] = MakeNode(inside, child, cell, level);
        }
    }

private:
    T_OCTREE_NODE* MakeNode(std::span<T_COLLISION_TRIANGLE* const> triangles, const T_OCTREE_CELL& cell,
                            const T_OCTREE_CELL& parent, uint32_t level)
    {
        // Where many triangles meet in one vertex, smaller cells hold no fewer of them.
        constexpr float smallestCell = 1.0f;
        // Exactly leafLimit triangles still make a leaf.
        if (triangles.size() > m_leafLimit)
        {
            // The root counts as level 1, so a depthLimit of 5 allows five levels of branches. A
            // cell with an edge of 2 may still be halved, one of 1.9 may not.
            if (level <= m_depthLimit && (cell.max.x - cell.min.x) * 0.5f >= smallestCell)
            {
                T_OCTREE_BRANCH* branch = NewOctreeBranch(m_octree);
                FillBranch(branch, triangles, cell, level + 1);
                return branch;
            }
            // The place named is the middle of the parent cell. The leaf is built all the same and
            // keeps all its triangles.
            ReportOverfullLeaf(parent.Middle());
        }
        return NewOctreeLeaf(m_octree, triangles);
    }

    // A dense mesh has many such places: one box is enough, the log names all.
    void ReportOverfullLeaf(const fvector& place)
    {
        const char* text = FormatText("Mesh Collision : Too many triangles in the zone around the point (%1.1f,%1.1f,%1.1f)",
                                      place.x, place.y, place.z);
        if (m_hasReported)
            myprintf(0, "%s", text);
        else
            ENGINE_FAULT("%s", text);
        m_hasReported = true;
    }

    T_OCTREE* m_octree;
    uint32_t  m_leafLimit;
    uint32_t  m_depthLimit;
    // Lasts as long as the builder, which is made anew for each build.
    bool      m_hasReported = false;
};

}

// The smallest cube around all triangles.
static T_OCTREE_CELL CubeAround(std::span<const T_COLLISION_TRIANGLE> triangles)
{
    // Without triangles the limits below would stay inside out, with min above max.
    if (triangles.empty())
        return {};
    constexpr float far = 1.0e10f;
    fvector min = {far, far, far}, max = {-far, -far, -far};
    for (const T_COLLISION_TRIANGLE& triangle : triangles)
        for (const fvector& corner : triangle.corners)
        {
            min = {std::min(min.x, corner.x), std::min(min.y, corner.y), std::min(min.z, corner.z)};
            max = {std::max(max.x, corner.x), std::max(max.y, corner.y), std::max(max.z, corner.z)};
        }
    const fvector centre = (min + max) * 0.5f;
    const fvector reach = max - centre;
    // The longest axis sets the size: a span of 10 by 4 by 2 from the origin gives half = 5 and a
    // cube from (0,-3,-4) to (10,7,6). Equal edges let MakeNode measure x alone.
    const float   half = std::max({reach.x, reach.y, reach.z});
    return {centre - fvector{half, half, half}, centre + fvector{half, half, half}};
}

void BuildCollisionOctree(t_scene* scene, uint32_t leafLimit, uint32_t depthLimit)
{
    myprintf(2, "Building collision data for scene : %s", scene->name);
    // From here until the new octree is assigned the scene has none.
    FreeSceneOctree(scene);
    T_OCTREE* octree = NewOctree(scene);
    const T_OCTREE_CELL cube = CubeAround({octree->triangles, octree->triangleCount});
    octree->min = cube.min;
    octree->max = cube.max;

    std::vector<T_COLLISION_TRIANGLE*> all(octree->triangleCount);
    for (uint32_t i = 0; i < octree->triangleCount; ++i)
        all[i] = &octree->triangles[i];
    // The level of the root's children, since FillBranch passes it on to the nodes it makes.
    constexpr uint32_t rootLevel = 2;
    cOctreeBuilder(octree, leafLimit, depthLimit).FillBranch(octree->root, all, cube, rootLevel);

    octree->depth = static_cast<int32_t>(GetOctreeDepth(octree->root));
    // Uses the depth reached, not the limit. An edge of 64 at depth 3 has finest cells of 8, so
    // each component is -64 * 0.0625 = -4.
    octree->step = (cube.min - cube.max) * std::ldexp(0.5f, -octree->depth);
    scene->octree = octree;
    myprintf(2, "Finished building collision data");
}

void FreeSceneOctree(t_scene* scene)
{
    if (scene->octree)
        FreeOctree(scene->octree);
    scene->octree = nullptr;
}

// --- Reading

uint32_t GetOctreeDepth(const T_OCTREE_NODE* node)
{
    if (node->kind == OCTREE_LEAF)
        return 0;
    uint32_t deepest = 0;
    for (const T_OCTREE_NODE* child : static_cast<const T_OCTREE_BRANCH*>(node)->children)
        if (child)
            deepest = std::max(deepest, GetOctreeDepth(child));
    // A root without children therefore has depth 1, like one that holds only leaves.
    return deepest + 1;
}

const T_OCTREE_LEAF* FindOctreeLeaf(const t_scene* scene, const fvector* point)
{
    if (!scene->octree)
        return nullptr;
    T_OCTREE_CELL cell = {scene->octree->min, scene->octree->max};
    const T_OCTREE_NODE* node = scene->octree->root;
    while (node && node->kind == OCTREE_BRANCH)
    {
        const fvector  middle = cell.Middle();
        // A point on the middle plane belongs to the upper half. With the middle at the origin,
        // (3,-1,2) gives 1 + 4 = child 5.
        const uint32_t index = (point->x >= middle.x ? 1 : 0) | (point->y >= middle.y ? 2 : 0) | (point->z >= middle.z ? 4 : 0);
        node = static_cast<const T_OCTREE_BRANCH*>(node)->children[index];
        cell = cell.Child(index);
    }
    return static_cast<const T_OCTREE_LEAF*>(node);
}
