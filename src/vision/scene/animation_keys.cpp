// Keyframes: where an object or camera is between its keys.
#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "exec/memory/memory.h"
#include "vision/scene/animation.h"
#include "vision/scene/context.h"
#include "vision/water/water.h"
#include "vuzivov/matrix.h"
#include "vuzivov/quaternion.h"

namespace
{
// Valid only for a kind made by NewObjectAnim: the data of water is of another type, and the cast
// isn't checked.
T_KEYFRAMES* KeyframesOf(const T_ANIM_KIND* kind)
{
    return static_cast<T_KEYFRAMES*>(kind->data);
}

// In the parent's space.
FMATRIX* PlaceOf(T_SCENE_ITEM* item)
{
    // Whatever is not a model is taken for a 3D context, so no other kind of item may come here.
    return item->type == RESOURCE_MODEL ? &static_cast<t_object*>(item)->relativeMatrix : &static_cast<T_3D_CONTEXT*>(item)->localMatrix;
}

// Writes the three axes back and leaves the position row alone. Rotations are worked out from this
// start each time; without it, every update would turn the item further from where the last one
// left it.
void RestoreOrientation(const T_ANIM* anim, FMATRIX* place)
{
    for (int row = 0; row < 3; ++row)
        AxisOf(*place, row) = anim->orientation[row];
}

FMATRIX TurnAbout(const fvector& axis, float angle)
{
    FQUATERNION rotation;
    FMATRIX     turn;
    FQuaternionFromAxisAngle(&axis, &rotation, angle);
    FQuaternionToFMatrix(&rotation, &turn);
    return turn;
}

// An animation that doesn't loop stays at its end.
float AnimTrackTime(T_ANIM* anim, float frame, uint32_t frameCount)
{
    // Speed scales the whole frame number, not the step since the last update: at frame 100, a
    // change from 1 to 2 moves the time from 100 to 200.
    const float time = anim->speed * frame, length = static_cast<float>(frameCount);
    // With a length of 100, a time of 250 becomes 50.
    if (anim->flags & ANIM_LOOP)
        return std::fmod(time, length);
    if (time <= length - 1.0f)
        return time;
    // The last frame is the length less one: 99 of 100. The flag belongs to the whole animation,
    // so the first track to pass its end clears it.
    anim->flags &= ~uint32_t{ANIM_RUNNING};
    return length - 1.0f;
}

template <class Key>
struct T_KEY_PLACE
{
    const Key* key;
    float      frames;          // since the key; below 0 before the first one
};

// The last key that is not later, found from the one used last.
template <class Key>
T_KEY_PLACE<Key> FindKey(T_ANIM* anim, const T_KEY_TRACK<Key>& track, T_ANIM_TRACK number, float frame)
{
    // The track needs at least one key, which callers check first. With keys at 0, 10 and 30, a
    // time of 12.5 gives the key at 10 and 2.5 frames.
    const float time = AnimTrackTime(anim, frame, track.frameCount);
    // A negative float has no defined conversion to unsigned, hence the lower bound of 0.
    const auto  whole = static_cast<uint32_t>(std::max(time, 0.0f));
    uint32_t&   cursor = anim->cursors[number];
    // Time has gone back, by a loop for instance, or the cursor doesn't fit the track: search from
    // the first key again.
    if (cursor >= track.keyCount || track.keys[cursor].frame > whole)
        cursor = 0;
    // While time runs forward this moves few keys on, so a long track isn't searched from its
    // start at every update.
    while (cursor + 1 < track.keyCount && track.keys[cursor + 1].frame <= whole)
        ++cursor;
    return {&track.keys[cursor], time - static_cast<float>(track.keys[cursor].frame)};
}

float ScalarAt(T_ANIM* anim, const T_KEY_TRACK<T_SCALAR_KEY>& track, T_ANIM_TRACK number, float frame)
{
    const auto [key, frames] = FindKey(anim, track, number, frame);
    return key->value + key->step * frames;
}

// --- Update

void UpdateRotation(T_ANIM* anim, const T_KEY_TRACK<T_ROT_KEY>& track, FMATRIX* place, float frame)
{
    RestoreOrientation(anim, place);
    const auto [key, frames] = FindKey(anim, track, TRACK_ROTATION, frame);
    // Only the part of this key's turn that is done by now; the keys before it are in the
    // accumulated matrix.
    FMATRIX turn = TurnAbout(key->axis, key->angleStep * frames);
    MulFMatrixRot(&turn, &key->accumulated, &turn);
    // Multiplied from the left, the turns act in the parent's space, after the starting
    // orientation. Roll multiplies from the right and so acts about the item's own axis.
    MulFMatrixRot(&turn, place, place);
}

// About its own line of sight.
void Roll(FMATRIX* place, float angle)
{
    FMATRIX roll = *GetIdentityMatrix();
    FMatMakeZRot(&roll, angle);
    MulFMatrixRot(place, &roll, place);
}

// Where it stands follows from its parent, where it looks from its target.
void PlaceCamera(T_3D_CONTEXT* context, float roll)
{
    // A free camera's local matrix is its world matrix, and it has the roll in it already.
    if (!context->attachedTo && !context->target)
    {
        context->camera.matrix = context->localMatrix;
        return;
    }
    CalcContextPos(context, context->attachedTo, context->target);
    // Aiming sets the orientation anew and loses the roll in the local matrix, so it is applied
    // again on top.
    if (context->target && roll != 0.0f)
        Roll(&context->camera.matrix, roll);
}

void UpdateKeyframeAnim(T_SCENE_ITEM* item, float frame)
{
    T_ANIM*            anim = item->animation;
    const T_KEYFRAMES* keyframes = KeyframesOf(anim->kind);
    FMATRIX*           place = PlaceOf(item);
    if (keyframes->position.keyCount > 0)
    {
        const auto [key, frames] = FindKey(anim, keyframes->position, TRACK_POSITION, frame);
        PositionOf(*place) = key->position + key->step * frames;
    }
    float roll = 0.0f;
    // A rotation track takes precedence over a roll track; the roll then stays 0 and PlaceCamera
    // adds none.
    if (keyframes->rotation.keyCount > 0)
    {
        UpdateRotation(anim, keyframes->rotation, place, frame);
    }
    else if (keyframes->roll.keyCount > 0)
    {
        roll = ScalarAt(anim, keyframes->roll, TRACK_ROLL, frame);
        RestoreOrientation(anim, place);
        Roll(place, roll);
    }
    // A model is finished with its relative matrix. A camera still needs its world matrix, worked
    // out last from the local one just written.
    if (item->type != RESOURCE_VIEW_CONTEXT)
        return;
    auto* context = static_cast<T_3D_CONTEXT*>(item);
    if (keyframes->fieldOfView.keyCount > 0)
        context->camera.fieldOfView = ScalarAt(anim, keyframes->fieldOfView, TRACK_FIELD_OF_VIEW, frame);
    PlaceCamera(context, roll);
}

// --- Making

void PrepareKeyframeAnim(T_ANIM* anim)
{
    // Takes the present orientation as the start, so a call after the animation has moved the item
    // would make that pose the new start.
    const FMATRIX* place = PlaceOf(anim->item);
    for (int row = 0; row < 3; ++row)
        anim->orientation[row] = AxisOf(*place, row);

    const T_KEY_TRACK<T_ROT_KEY>& rotation = KeyframesOf(anim->kind)->rotation;
    FMATRIX accumulated = *GetIdentityMatrix();
    for (uint32_t i = 0; i < rotation.keyCount; ++i)
    {
        T_ROT_KEY& key = rotation.keys[i];
        // Stored before this key's own turn goes in, since UpdateRotation adds that one gradually.
        // With angles of 0.5 and 0.25 about one axis, the first three keys hold 0, 0.5 and 0.75.
        // The keys are shared with copies, but preparing a copy writes the same values.
        key.accumulated = accumulated;
        const FMATRIX turn = TurnAbout(key.axis, key.angle);
        MulFMatrixRot(&turn, &accumulated, &accumulated);
    }
    std::fill_n(anim->cursors, uint32_t{ANIM_TRACKS}, 0u);
}

// Frees the key arrays alone, not the record that holds them. A track without keys may have a null
// pointer.
void FreeKeyframeData(T_ANIM_KIND* kind)
{
    const T_KEYFRAMES* keyframes = KeyframesOf(kind);
    for (void* keys : {static_cast<void*>(keyframes->position.keys), static_cast<void*>(keyframes->rotation.keys),
                       static_cast<void*>(keyframes->fieldOfView.keys), static_cast<void*>(keyframes->roll.keys)})
        if (keys)
            FreeMem(keys);
}
}

T_ANIM_KIND* NewObjectAnim(t_scene* scene, const char* name, T_SCENE_ITEM* item)
{
    // A second call for the same item ignores the name and makes nothing.
    if (item->animation)
        return item->animation->kind;
    T_ANIM_KIND* kind = NewAnimKind(ANIM_KEYFRAMES, sizeof(T_KEYFRAMES));
    kind->update = UpdateKeyframeAnim;
    kind->prepare = PrepareKeyframeAnim;
    kind->destroy = FreeKeyframeData;
    NewAnim(scene, name, item, kind);
    return kind;
}

void ResetObjectAnimation(T_SCENE_ITEM* item)
{
    T_ANIM* anim = item->animation;
    if (!anim || anim->kind->kind != ANIM_KEYFRAMES)
        return;
    std::fill_n(anim->cursors, uint32_t{ANIM_TRACKS}, 0u);
    // Only the orientation goes back at once; the position waits for the next update, as does the
    // world matrix of a camera.
    RestoreOrientation(anim, PlaceOf(item));
}

void SetAnimValue(T_SCENE_ITEM* item, float value)
{
    T_ANIM* anim = item->animation;
    if (!anim)
        return;
    if (anim->kind->kind == ANIM_KEYFRAMES)
        anim->speed = value;
    else if (anim->kind->kind == ANIM_WATER)
        SetWaterTimeScale(static_cast<T_WATER*>(anim->kind->data), value);
}
