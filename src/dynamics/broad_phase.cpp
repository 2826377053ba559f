/*
 * Sweeps bounding spheres along the x axis to find the pairs that overlap. PrepareCollision fills
 * the sphere list, FindOverlaps sorts it and writes pairs of indices, and PrepareCollision then
 * enters these in the world's table and has both shapes gather triangles. The indices point into
 * the vector passed in, so they mean nothing after that call. Both lists are shared by the whole
 * file, so two calls must not run at once.
 */
#include "dynamics/broad_phase.h"

#include <algorithm>

#include "dynamics/object.h"
#include "dynamics/world.h"

namespace
{

struct T_SPHERE
{
    float    left;              // lowest x
    float    radius;
    fvector  centre;
    uint32_t index;             // of the object
};

struct T_INDEX_PAIR
{
    uint32_t first, second;

    auto operator<=>(const T_INDEX_PAIR&) const = default;
};

// Of the current step; they keep their memory.
std::vector<T_SPHERE>     s_spheres;
std::vector<T_INDEX_PAIR> s_overlaps;

}

void ReserveBroadPhase(uint32_t objects, uint32_t pairs)
{
    s_spheres.reserve(objects);
    s_overlaps.reserve(pairs);
}

static bool DoOverlap(const T_SPHERE& a, const T_SPHERE& b)
{
    const fvector distance = a.centre - b.centre;
    const float   reach = a.radius + b.radius;
    return FDotProduct(distance, distance) < reach * reach;
}

// From left to right, each sphere needs to be tested only against those that begin before it ends.
static void FindOverlaps()
{
    std::vector<T_SPHERE>& spheres = s_spheres;
    std::sort(spheres.begin(), spheres.end(),
              [](const T_SPHERE& a, const T_SPHERE& b) { return a.left != b.left ? a.left < b.left : a.index < b.index; });
    for (size_t i = 0; i < spheres.size(); ++i)
    {
        const float right = spheres[i].centre.x + spheres[i].radius;
        // The list is sorted by left edge, so the first sphere that begins beyond the right edge
        // ends the search: with right at 2, one that begins at 3 has none behind it that begins
        // earlier.
        for (size_t j = i + 1; j < spheres.size() && spheres[j].left <= right; ++j)
            if (DoOverlap(spheres[i], spheres[j]))
                s_overlaps.push_back({std::min(spheres[i].index, spheres[j].index), std::max(spheres[i].index, spheres[j].index)});
    }
    std::sort(s_overlaps.begin(), s_overlaps.end());
}

void PrepareCollision(const std::vector<cObject*>& objects)
{
    s_spheres.clear();
    s_overlaps.clear();
    for (uint32_t i = 0; i < objects.size(); ++i)
        if (cGeom* shape = objects[i]->shape)
        {
            // Comes before the test of the centre, so that a shape that is left out is emptied as
            // well.
            shape->EmptyTriangles();
            const fvector centre = shape->WorldCentre();
            if (std::isfinite(centre.x + centre.y + centre.z))      // what is no number can't be sorted
                s_spheres.push_back({centre.x - shape->radius, shape->radius, centre, i});
        }
    FindOverlaps();

    DynamicsWorld->pairCount = 0;
    for (const T_INDEX_PAIR& pair : s_overlaps)
    {
        cObject* first = objects[pair.first];
        cObject* second = objects[pair.second];
        // Two static objects need no pair. When AddCollisionPair returns false, no triangles are
        // gathered either.
        if (first->flags & second->flags & DYNOBJ_STATIC || !AddCollisionPair(first, second))
            continue;
        first->shape->CollectTriangles(second->shape);
        second->shape->CollectTriangles(first->shape);
    }
}
