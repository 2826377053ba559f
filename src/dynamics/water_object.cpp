/*
 * Turns animated water into a fixed object without a body, whose grid shape others collide with
 * while MoveObjects passes it by.
 */
#include "dynamics/water_object.h"

#include "dynamics/geometry/geom_grid.h"
#include "dynamics/scene.h"
#include "vision/scene/bounding_box.h"
#include "vision/scene/scene.h"
#include "vision/water/water.h"

void MakeWaterObject(t_scene* scene, t_object* object, T_WATER* water)
{
    CreateBoundingBoxObject(object);
    auto* shape = new cGeomGrid({object, GetWaterSurface(water), *GetWaterGrid(water)}, 0);
    auto* dynamics = new cObject("Water", nullptr, shape, object);
    dynamics->flags = DYNOBJ_FIXED | DYNOBJ_STATIC;
    // Makes the dynamics scene if the level has none yet.
    LinkObject(InitDynamicsScene(scene), dynamics);
}
