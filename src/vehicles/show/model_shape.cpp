// A car's collision shape, from its model.
#include "dynamics/geometry/collision_properties.h"
#include "dynamics/geometry/geom_aggregate.h"
#include "dynamics/geometry/geom_hull.h"
#include "exec/core/log.h"
#include "vehicles/show/model_internal.h"
#include "vision/scene/object.h"

// Makes one collision geometry for a whole car from the best source that its model offers.
// MakeCarShape tries the sources in turn and returns the first shape it gets; the wheels passed in
// decide how many children an aggregate must have or is given.
constexpr uint32_t CAR_TRIANGLES = 500;     // of the ground, that a whole car can gather in a step

static cGeom* ReadBoundingVolume(t_object* volume, size_t wheelCount)
{
    constexpr size_t hullAndBox = 2;
    cGeom*           shape = ReadCollisionProperties(volume);
    // Four wheels need exactly 4 + 2 = 6 children. The type is tested before the cast, and a null
    // shape that gets past the fault lets MakeCarShape go on to the hull.
    if (!shape || shape->type != GEOM_AGGREGATE || static_cast<cGeomAggregate*>(shape)->children.size() != wheelCount + hullAndBox)
        ENGINE_FAULT("Wrong number of bounding volumes : you must have 1 Hull, 1 OOBB, and 1 sphere per wheel...");
    return shape;
}

static cGeom* MakeWheelSphere(const t_object* wheel)
{
    auto*         sphere = new cGeom(DEFAULT_TRIANGLE_CAPACITY);
    // The centre is given in the wheel's own space and is moved into the model's, where the hull
    // lies too.
    const fvector centre = MovePoint(wheel->relativeMatrix, wheel->centre.position);
    sphere->SetOffset(&centre);
    sphere->SetRadius(wheel->radius);
    sphere->SetSurface(SURFACE_RUBBER);
    return sphere;
}

static cGeom* MakeHullOnWheels(t_object* hull, std::span<t_object* const> wheels)
{
    auto*    aggregate = new cGeomAggregate(static_cast<uint32_t>(wheels.size() + 1), CAR_TRIANGLES);
    uint32_t slot = 0;
    aggregate->SetChild(slot++, new cGeomHull(hull, CAR_TRIANGLES));
    for (const t_object* wheel : wheels)
        aggregate->SetChild(slot++, MakeWheelSphere(wheel));
    return aggregate;
}

cGeom* MakeCarShape(t_object* model, std::span<t_object* const> wheels)
{
    if (t_object* volume = FindModelChild(model, "BoundingVolume"))
        if (cGeom* shape = ReadBoundingVolume(volume, wheels.size()))
            return shape;
    if (t_object* hull = FindModelChild(model, "Hull"))
        return MakeHullOnWheels(hull, wheels);
    // Gets no size here; MeasureModel fills in the model's extents if its height is zero.
    return new cGeomOOBB(CAR_TRIANGLES);
}
