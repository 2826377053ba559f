/*
 * Shifts a level camera or its target along the axes of the current view, or lets a camera down to
 * the ground. Whatever moves a camera ends in PlaceCamera, which keeps the record, the object's
 * matrix and the closest track point in step; moving a target changes the record alone.
 */
#include "editors/level/camera_moves.h"

#include <algorithm>

#include "game/game_base.h"
#include "vehicles/track/track.h"

static fvector AcrossScreen(const FMATRIX& view, fvector2 way)
{
    return AxisOf(view, 0) * way.x + AxisOf(view, 1) * way.y;
}

// The race cuts to a camera by its place along the track.
static void PlaceCamera(T_LEVEL_CAMERA* camera, const fvector& position)
{
    float distance;
    PositionOf(camera->object->camera.matrix) = camera->position = position;
    if (camera->track)
        camera->point = FindClosestTrackPoint(camera->position, camera->track, &distance);
}

void MoveCameraInPlane(T_LEVEL_CAMERA* camera, const FMATRIX& view, fvector2 way)
{
    constexpr float nearest = 2.0f, ahead = 100.0f;
    PlaceCamera(camera, camera->position + AcrossScreen(view, way));
    // Closer than 2 metres the direction to the target would swing wildly, so the target goes 100
    // metres ahead along the present view.
    if (FDist(&camera->position, &camera->target) < nearest)
        camera->target = camera->position + AxisOf(view, 2) * ahead;
}

void MoveCameraForward(T_LEVEL_CAMERA* camera, const FMATRIX& view, fvector2 way)
{
    PlaceCamera(camera, camera->position + AxisOf(view, 2) * way.y);
    camera->target += AxisOf(view, 2) * way.y;
}

void MoveTargetInPlane(T_LEVEL_CAMERA* camera, const FMATRIX& view, fvector2 way)
{
    camera->target += AcrossScreen(view, way);
}

void MoveTargetForward(T_LEVEL_CAMERA* camera, const FMATRIX& view, fvector2 way)
{
    constexpr float nearest = 3.0f;
    // Moving away is allowed at any distance, coming nearer only from 3 metres on.
    if (way.y > 0.0f || FDist(&camera->position, &camera->target) >= nearest)
        camera->target += AxisOf(view, 2) * way.y;
}

void DropCamera(T_LEVEL_CAMERA* camera, float lowest)
{
    constexpr float height = 1.0f;
    if (camera->object->animation || !DropContextOnGround(_GameBase.level.scene, camera->object, &camera->position, height))
        return;
    // The drop has put the new place into the object's matrix, so it is read back from there to
    // bring the record and track point up to date.
    const fvector dropped = PositionOf(camera->object->camera.matrix);
    PlaceCamera(camera, {dropped.x, dropped.y, std::max(dropped.z, lowest)});
}
