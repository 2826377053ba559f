// The physics world.
//
// A level's physics (scene.h) is a list of objects (object.h), each with a body that moves (body.h) and a shape that touches
// (geometry/). step.cpp shows a whole step. The ground is the static collision of the level's 3D scene: shapes report where
// they touch its triangles (contact.h), and springs push them out again (contact_solver.cpp).
#pragma once

#include "dynamics/body.h"
#include "dynamics/contact.h"
#include "dynamics/described_fields.h"
#include "dynamics/geometry/geometry.h"
#include "dynamics/medium.h"
#include "dynamics/object.h"
#include "dynamics/object_debug.h"
#include "dynamics/parameters.h"
#include "dynamics/scene.h"
#include "dynamics/timing.h"
#include "dynamics/vehicle_engine.h"
#include "dynamics/world.h"
