#include "dynamics/broad_phase.h"

#include <bit>

#include "dynamics/lane_bits.h"
#include "dynamics/object.h"
#include "dynamics/world.h"

namespace
{

// The bounding spheres side by side, so that one is tested against four at once.
class cSpheres
{
public:
    void Clear() { m_groups.clear(), m_objects.clear(); }

    void Add(cObject* object)
    {
        const size_t  place = m_objects.size() % 4;
        const fvector centre = object->shape->WorldCentre();
        if (place == 0)
            m_groups.push_back(NOWHERE);
        T_GROUP& group = m_groups.back();
        group.x[place] = centre.x;
        group.y[place] = centre.y;
        group.z[place] = centre.z;
        group.radius[place] = object->shape->radius;
        m_objects.push_back(object);
    }

    template <class T_FOUND>
    void ForEachPair(T_FOUND found) const
    {
        for (size_t first = 0; first < m_objects.size(); ++first)
            for (size_t group = first / 4; group < m_groups.size(); ++group)
                for (uint32_t overlaps = Overlaps(first, m_groups[group]); overlaps != 0; overlaps &= overlaps - 1)
                {
                    const size_t second = group * 4 + static_cast<size_t>(std::countr_zero(overlaps));
                    if (second > first)
                        found(m_objects[first], m_objects[second]);
                }
    }

private:
    struct T_GROUP
    {
        float x[4], y[4], z[4];
        float radius[4];
    };
    static constexpr float   away = 1e30f;
    static constexpr T_GROUP NOWHERE = {{away, away, away, away}, {}, {}, {}};

    // A bit for each sphere of the group.
    uint32_t Overlaps(size_t index, const T_GROUP& group) const
    {
        const T_GROUP& own = m_groups[index / 4];
        const size_t   place = index % 4;
        const float4 x = LoadFloat4(group.x) - own.x[place];
        const float4 y = LoadFloat4(group.y) - own.y[place];
        const float4 z = LoadFloat4(group.z) - own.z[place];
        const float4 reach = LoadFloat4(group.radius) + own.radius[place];
        return LaneBits(x * x + y * y + z * z < reach * reach);
    }

    std::vector<T_GROUP>  m_groups;
    std::vector<cObject*> m_objects;
};

}

void PrepareCollision(const std::vector<cObject*>& objects)
{
    static cSpheres spheres;            // keeps its memory from step to step
    spheres.Clear();
    for (cObject* object : objects)
        if (object->shape)
        {
            object->shape->EmptyTriangles();
            spheres.Add(object);
        }

    DynamicsWorld->pairCount = 0;
    spheres.ForEachPair([](cObject* first, cObject* second)
    {
        if (first->flags & second->flags & DYNOBJ_STATIC || !AddCollisionPair(first, second))
            return;
        first->shape->CollectTriangles(second->shape);
        second->shape->CollectTriangles(first->shape);
    });
}
