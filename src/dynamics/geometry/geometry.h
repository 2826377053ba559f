// All collision shapes.
#pragma once

#include "dynamics/geometry/collision_properties.h"
#include "dynamics/geometry/geom.h"
#include "dynamics/geometry/geom_aggregate.h"
#include "dynamics/geometry/geom_box.h"
#include "dynamics/geometry/geom_grid.h"
#include "dynamics/geometry/geom_hull.h"
#include "dynamics/geometry/geom_point_set.h"
#include "dynamics/geometry/geom_static.h"
