// What the integration and the following of remote targets share.
#pragma once

#include "dynamics/body.h"

// The orientation after turning with this angular velocity (world axes) for twice the half time.
FQUATERNION TurnOrientation(const FQUATERNION& orientation, const fvector& worldRotVel, float halfTime);

void WakeForBodyTarget(T_RIGID_BODY* body);     // a target that waits wakes the body that follows it
void FollowBodyTarget(T_RIGID_BODY* body);
