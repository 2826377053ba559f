// How the ground moves against a shape during the next step.
#pragma once

#include "dynamics/body.h"
#include "dynamics/geometry/geom.h"
#include "dynamics/timing.h"

// Triangles are gathered for a little more than the way that the body's speed promises.
constexpr float SWEEP_RESERVE = 1.1f;

inline fvector GroundMotion(const cGeom* shape)
{
    if (!shape->owner || !shape->owner->body)
        return {};
    return shape->owner->body->mDQ * -(SUBSTEPS * SUBSTEP_TIME);
}
