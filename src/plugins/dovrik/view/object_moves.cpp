/*
 * Moves and turns the selected objects by a drag, and switches objects between Frozen and free
 * without shifting them. A drag becomes a way or a turn, which ChangePlacements applies to each
 * object's place in the world; PlaceObject then stores the result relative to the parent. Objects
 * carried along by a selected parent are left out.
 */
#include "plugins/dovrik/view/object_moves.h"

#include "plugins/dovrik/config.h"
#include "plugins/dovrik/scene/selection.h"
#include "vision/scene/bounding_box.h"
#include "vision/scene/object.h"
#include "vuzivov/matrix.h"

// --- Placing

// An object that follows a selected parent isn't moved itself: it would go twice as far.
static bool FollowsSelectedParent(const cSelection& selection, const t_object* object)
{
    // A Frozen object follows nobody, so the loop ends at once for it. A Frozen parent is passed
    // over, as it doesn't carry its children.
    for (const t_object* parent = ParentOf(object); parent && !(object->objectFlags & OBJ_FROZEN); parent = ParentOf(parent))
        if (selection.Has(parent) && !(parent->objectFlags & OBJ_FROZEN))
            return true;
    return false;
}

static void PlaceObject(t_object* object, const FMATRIX& placement)
{
    if (object->objectFlags & OBJ_FROZEN)
    {
        MoveFrozenObject(object, &placement);
    }
    else
    {
        // Solves parent * relative = placement for the relative matrix, hence the inverse on the
        // left.
        FMATRIX parent;
        CalcParentMatrix(ParentOf(object), &parent);
        InverseFMatrix(&parent, &parent);
        MulFMatrix(&parent, &placement, &object->relativeMatrix);
    }

    // The parents' boxes enclose the object, and would cull it outside.
    for (t_object* parent = ParentOf(object); parent; parent = ParentOf(parent))
        CreateBoundingBoxObject(parent);
}

template <class Function>
static void ChangePlacements(const cSelection& selection, const Function& change)
{
    for (t_object* object : selection.Objects())
    {
        if (FollowsSelectedParent(selection, object))
            continue;
        FMATRIX placement;
        GetObjectPlacement(object, &placement);
        change(placement);
        PlaceObject(object, placement);
    }
}

// A Frozen object's matrix is its place in the world, and what hangs on it is placed as if it had none.
void SetObjectFrozen(t_object* object, bool frozen)
{
    std::vector<std::pair<t_object*, FMATRIX>> placements = {{object, {}}};
    for (t_object* child : ChildrenOf(object))
        placements.push_back({child, {}});
    // All places are read before the state changes, because they couldn't be recovered from the
    // matrices afterwards.
    for (auto& [each, placement] : placements)
        GetObjectPlacement(each, &placement);

    // Right as it stands for a Frozen object. For a free one it is only passing, since the loop
    // below makes it relative to the parent.
    object->relativeMatrix = placements.front().second;
    if (frozen)
        FreezeObject(object);
    else
        UnfreezeObject(object);
    for (const auto& [each, placement] : placements)
        if (!(each->objectFlags & OBJ_FROZEN))
            PlaceObject(each, placement);
}

// --- Moving

static fvector WayInViewFrame(const T_OBJECT_DRAG& drag)
{
    // The axis decides which part of the drag counts. In the front view, left 2 and up 3 give (-2,
    // 0, 3) for AXIS_XY, but (-2, 0, 0) for AXIS_X.
    const float left = drag.axis == AXIS_Y || drag.axis == AXIS_Z ? 0.0f : drag.left, up = drag.axis == AXIS_X ? 0.0f : drag.up;
    switch (drag.viewKind)
    {
    case VIEW_FRONT:  return {-left, 0, up};
    case VIEW_LEFT:   return {0, left, up};
    case VIEW_RIGHT:  return {0, -left, up};
    case VIEW_BOTTOM: return {-left, -up, 0};
    case VIEW_BEHIND: return {left, 0, up};
    default:          return {drag.axis == AXIS_X ? -left : 0, drag.axis == AXIS_Y ? up : 0, drag.axis == AXIS_Z ? up : 0};
    }
}

static fvector WayOf(const T_OBJECT_DRAG& drag)
{
    const bool    hasX = drag.axis == AXIS_X || drag.axis == AXIS_XY, hasY = drag.axis == AXIS_Y || drag.axis == AXIS_XY;
    // The drag laid out in the camera's plane. FRAME_WORLD keeps only the world components of the
    // chosen axes; the parent and local frames give no way at all.
    const fvector across = AxisOf(drag.camera, 0) * -drag.left, upright = AxisOf(drag.camera, 1) * -drag.up, both = across + upright;
    switch (drag.frame)
    {
    case FRAME_VIEW:   return WayInViewFrame(drag);
    case FRAME_SCREEN: return across * hasX + upright * hasY;
    case FRAME_WORLD:  return {both.x * hasX, both.y * hasY, both.z * (drag.axis == AXIS_Z)};
    default:           return {};
    }
}

void MoveSelection(const cSelection& selection, const T_OBJECT_DRAG& drag)
{
    // No way, no change: matrices and bounding boxes stay untouched.
    if (const fvector way = WayOf(drag); FVectorNorm(&way) > 0.0f)
        ChangePlacements(selection, [&](FMATRIX& placement) { PositionOf(placement) += way; });
}

// --- Turning, each object about its own origin

static FMATRIX TurnOf(const T_OBJECT_DRAG& drag)
{
    const bool  isLocal = drag.frame == FRAME_LOCAL;
    const float left = isLocal ? -drag.left : drag.left, up = isLocal ? -drag.up : drag.up;
    FMATRIX     turn = *GetIdentityMatrix();
    switch (drag.axis)
    {
    case AXIS_X: FMatMakeXRot(&turn, left); break;
    case AXIS_Y: FMatMakeYRot(&turn, up); break;
    case AXIS_Z: FMatMakeZRot(&turn, left); break;
    default:     FMatMakeZYXRot(&turn, isLocal ? left : 0.0f, up, isLocal ? 0.0f : left); break;
    }
    return turn;
}

void RotateSelection(const cSelection& selection, const T_OBJECT_DRAG& drag)
{
    if (drag.frame == FRAME_PARENT)
        return;

    const FMATRIX turn = TurnOf(drag);
    ChangePlacements(selection, [&](FMATRIX& placement)
    {
        const fvector position = PositionOf(placement);
        // The turn on the right goes about the object's own axes, on the left about those of the
        // world.
        if (drag.frame == FRAME_LOCAL)
            MulFMatrix(&placement, &turn, &placement);
        else
            MulFMatrix(&turn, &placement, &placement);
        // Keeps the rounding of many small turns from skewing the axes.
        MakeOrthogonalFMatrix(&placement, &placement);
        // A turn on the left also swings the position about the world's origin, so the old one is
        // put back.
        PositionOf(placement) = position;
    });
}
