// The cars of a world in its order: for (cCar* car : CarsOf(world)). The body may take the car it is given out of the world.
#pragma once

#include "vehicles/car.h"

struct T_CAR_RANGE
{
    struct Iterator
    {
        const t_Node* node;     // a car's, or null at the end
        const t_Node* next;

        cCar*     operator*() const { return static_cast<cCar*>(static_cast<const T_OBJECT_NODE*>(node)->object); }
        bool      operator!=(const Iterator& other) const { return node != other.node; }
        Iterator& operator++() { return *this = From(next); }
    };

    static Iterator From(const t_Node* node)
    {
        while (node->succ && node->type != OBJECT_KIND_VEHICLE)
            node = node->succ;
        return node->succ ? Iterator{node, node->succ} : Iterator{};
    }

    const T_DYNAMICS_SCENE* world;      // null has no cars

    Iterator begin() const { return world ? From(world->objects.head) : Iterator{}; }
    Iterator end() const { return {}; }
};

inline T_CAR_RANGE CarsOf(const T_DYNAMICS_SCENE* world)
{
    return {world};
}

// Null when there is none.
inline cCar* FirstCarOf(const T_DYNAMICS_SCENE* world)
{
    const T_CAR_RANGE::Iterator first = CarsOf(world).begin();
    return first.node ? *first : nullptr;
}
