// A scene's set of animations, and the records that tie them to objects and cameras.
#include "vision/scene/animation.h"

#include <algorithm>

#include "exec/memory/memory.h"
#include "vision/scene/scene.h"
#include "vuzivov/matrix.h"

// Plays the animations of a scene from one handler in its preRender list, which turns elapsed time
// into a frame number and passes it to the update function of each record. A record ties an item
// to a kind, which holds the functions and data and can be shared by several records through a use
// count. GetSceneAnimSet makes the set when the first record needs it; the calls that control the
// set do nothing before that.
constexpr float    USUAL_FRAME_RATE = 30.0f;
constexpr uint32_t USUAL_LOOP = 0x4;        // of ANIM_LOOP

// --- The set

static void ReleaseAnimKind(T_ANIM_KIND* kind)
{
    if (--kind->useCount > 0)
        return;
    // The kind's data lies in the same block, so destroy has to come before the memory goes and
    // need not free that data.
    if (kind->destroy)
        kind->destroy(kind);
    FreeMem(kind);
}

static void DeleteAnim(T_ANIM* anim)
{
    // The item outlives its record, so its pointer is cleared. The kind is released before the
    // node, which holds the pointer to it.
    if (anim->item)
        anim->item->animation = nullptr;
    ReleaseAnimKind(anim->kind);
    DelNode(anim);
}

static uintptr_t AnimSetCommand(t_Handler* handler, uint32_t command, T_HANDLER_ARGS*)
{
    if (command == HANDLER_KILL)
        for (T_ANIM* anim : static_cast<T_ANIM_SET*>(handler)->anims)
            DeleteAnim(anim);
    return 0;
}

static void ApplyAnims(T_ANIM_SET* set, float frame)
{
    for (T_ANIM* anim : set->anims)
        anim->kind->update(anim->item, frame);
    set->frame = frame;
}

static void AnimSetRefresh(t_Handler* handler)
{
    auto* set = static_cast<T_ANIM_SET*>(handler);
    if (!(set->setFlags & ANIM_SET_RUNNING))
    {
        // Marks the pause, so that the first refresh after it counts no time and the animation
        // goes on where it stood instead of jumping.
        set->setFlags |= ANIM_SET_RESTART;
        return;
    }
    const uint32_t elapsed = set->setFlags & ANIM_SET_RESTART ? 0 : StopTimeUnit(&set->time);
    set->setFlags &= ~uint32_t{ANIM_SET_RESTART};
    // Microseconds to seconds: 20000 at speed 1 and 30 frames a second move the frame by 0.6.
    const double seconds = elapsed * 1.0e-6 * set->speed;
    set->seconds += seconds;
    set->frame += set->frameRate * static_cast<float>(seconds);
    // The last frame is frameCount - 1. Of 100 frames, 98.7 + 0.6 = 99.3 is past 99 and starts
    // again at 0; the 0.3 left over is dropped.
    if (set->frame + 1.0f > static_cast<float>(set->frameCount))
        set->frame = 0.0f;
    ApplyAnims(set, set->frame);
    StartTimeUnit(&set->time);
}

T_ANIM_SET* GetSceneAnimSet(t_scene* scene)
{
    if (scene->animations)
        return scene->animations;
    auto* set = static_cast<T_ANIM_SET*>(NewHandler(&scene->preRender, AnimSetCommand, AnimSetRefresh, "3D Animation", 0,
                                                    sizeof(T_ANIM_SET), scene));
    InitList(&set->anims, "Anims", nullptr, 0);
    set->speed = 1.0f;
    set->frameRate = USUAL_FRAME_RATE;
    ClearTimeUnit(&set->time);
    scene->animations = set;
    return set;
}

void ApplySceneAnims(t_scene* scene, float frame)
{
    if (scene->animations)
        ApplyAnims(scene->animations, frame);
}

void SetSceneAnimSpeed(t_scene* scene, float speed)
{
    if (scene->animations)
        scene->animations->speed = speed;
}

void SetSceneAnimRunning(t_scene* scene, bool isRunning)
{
    // Without a set the wish is not kept: starting a scene before its first record exists has no
    // effect later.
    if (T_ANIM_SET* set = scene->animations)
        set->setFlags = isRunning ? set->setFlags | ANIM_SET_RUNNING : set->setFlags & ~uint32_t{ANIM_SET_RUNNING};
}

// --- Records

T_ANIM_KIND* NewAnimKind(uint16_t number, size_t dataSize)
{
    // Rounds the head up to a multiple of 16, so the data behind it keeps the alignment of the
    // block up to that size: a head of 40 bytes would take 48.
    constexpr size_t headSize = (sizeof(T_ANIM_KIND) + 15) / 16 * 16;
    auto* kind = static_cast<T_ANIM_KIND*>(AllocMemC(headSize + dataSize));
    kind->kind = number;
    kind->useCount = 1;
    kind->data = reinterpret_cast<uint8_t*>(kind) + headSize;
    return kind;
}

T_ANIM* NewAnim(t_scene* scene, const char* name, T_SCENE_ITEM* item, T_ANIM_KIND* kind)
{
    // Takes over one use of the kind without counting it: a new kind comes with that use, and
    // whoever shares an existing one has to add it first. An item that already has a record should
    // lose it before, or the old one stays in the list and goes on updating the item.
    T_ANIM* anim = NewTailOf<T_ANIM>(&GetSceneAnimSet(scene)->anims, name);
    anim->kind = kind;
    anim->item = item;
    anim->flags = USUAL_LOOP;
    anim->speed = 1.0f;
    item->animation = anim;
    return anim;
}

void CopyObjectAnim(t_scene* scene, T_SCENE_ITEM* copy, const T_SCENE_ITEM* source)
{
    if (!source->animation || source->animation->kind->kind != ANIM_KEYFRAMES)
        return;
    // The copy shares the keyframe data, so the use is added before NewAnim takes it over. Flags,
    // speed and orientation are its own and replace the usual values set there.
    ++source->animation->kind->useCount;
    T_ANIM* anim = NewAnim(scene, copy->name, copy, source->animation->kind);
    anim->flags = source->animation->flags;
    anim->speed = source->animation->speed;
    std::copy_n(source->animation->orientation, 3, anim->orientation);
}

void DeleteObjectAnim(T_SCENE_ITEM* item)
{
    if (item->animation)
        DeleteAnim(item->animation);
}

void PrepareObjectAnim(T_SCENE_ITEM* item)
{
    // Prepare is optional, unlike update, which is called without a test.
    if (item->animation && item->animation->kind->prepare)
        item->animation->kind->prepare(item->animation);
}

void RunObjectAnim(T_SCENE_ITEM* item, float frame)
{
    if (item->animation)
        item->animation->kind->update(item, frame);
}

void SetObjectAnimFrame(t_object* object, float frame)
{
    // The set's own frame is not changed, so a running set overrides this at its next refresh.
    ApplyFuncToObjectTree(object, [frame](t_object* each) { RunObjectAnim(each, frame); });
}

// --- Control

static T_ANIM* GetKeyframeAnim(const T_SCENE_ITEM* item)
{
    // Records of other kinds count as none here, so the flag functions below leave them alone.
    return item->animation && item->animation->kind->kind == ANIM_KEYFRAMES ? item->animation : nullptr;
}

void StartObjectAnimation(T_SCENE_ITEM* item)
{
    // Marks the record alone; the scene's set has to be running too before its refresh moves
    // anything.
    SetObjectAnimFlags(item, ANIM_RUNNING);
}

void SetObjectAnimFlags(T_SCENE_ITEM* item, uint32_t bits)
{
    if (T_ANIM* anim = GetKeyframeAnim(item))
        anim->flags |= bits;
}

void ClearObjectAnimFlags(T_SCENE_ITEM* item, uint32_t bits)
{
    if (T_ANIM* anim = GetKeyframeAnim(item))
        anim->flags &= ~bits;
}

void SetObjectAnimLoop(T_SCENE_ITEM* item, uint32_t bits)
{
    // Replaces the loop bits as a group, so an earlier loop mode does not mix with the new one;
    // bits outside of ANIM_LOOP are ignored and cannot start or stop the record.
    if (T_ANIM* anim = GetKeyframeAnim(item))
        anim->flags = (anim->flags & ~uint32_t{ANIM_LOOP}) | (bits & ANIM_LOOP);
}
