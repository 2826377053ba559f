// Moving one of the level's cameras by hand.
#pragma once

#include "vuzivov/matrix.h"

struct T_LEVEL_CAMERA;

// The view's matrix gives the axes; the way is in metres along the screen, as the pointer's but the other way round.
using T_CAMERA_MOVE = void (*)(T_LEVEL_CAMERA* camera, const FMATRIX& view, fvector2 way);

void MoveCameraInPlane(T_LEVEL_CAMERA* camera, const FMATRIX& view, fvector2 way);
void MoveCameraForward(T_LEVEL_CAMERA* camera, const FMATRIX& view, fvector2 way);
void MoveTargetInPlane(T_LEVEL_CAMERA* camera, const FMATRIX& view, fvector2 way);
void MoveTargetForward(T_LEVEL_CAMERA* camera, const FMATRIX& view, fvector2 way);

// To a metre above the ground, but not below that height. An animated one stays.
void DropCamera(T_LEVEL_CAMERA* camera, float lowest);
