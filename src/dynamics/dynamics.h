// The physics world.
#pragma once

#include "dynamics/body.h"
#include "dynamics/contact.h"
#include "dynamics/described_fields.h"
#include "dynamics/engine.h"
#include "dynamics/geometry/geometry.h"
#include "dynamics/medium.h"
#include "dynamics/object.h"
#include "dynamics/object_debug.h"
#include "dynamics/parameters.h"
#include "dynamics/scene.h"
#include "dynamics/timing.h"
#include "dynamics/world.h"
