/*
 * Picks the race triggers out of a level's scene and finds those that a point lies in.
 * InitLevelTriggers lists the objects whose event name it knows. ApplyFuncToTriggersAt goes from
 * the point to its cell of the scene's grid, and from the cell's objects back to that list. The
 * flag functions work apart from the list: they keep, from substep to substep, which kinds a car
 * touches.
 */
#include "vehicles/race/trigger.h"

#include <algorithm>
#include <span>

#include "exec/core/log.h"
#include "vision/collision/collision_blocks.h"
#include "vision/scene/scene.h"
#include "vuzivov/matrix.h"

T_LEVEL_TRIGGERS LevelTriggers;

// --- The level's triggers

static constexpr const char* EVENT_NAMES[TRIGGER_KINDS] = {"LAP", "SHADOW", "REVERB", "CHECKPOINT", "GREAT_JUMP", "MULTICHECK"};

// An unknown name gives TRIGGER_KINDS, the index past the last name, and AddTrigger drops the
// object. The names must therefore stay in the order of T_TRIGGER_KIND.
static T_TRIGGER_KIND KindOfEvent(const t_Handler* event)
{
    const auto isEvent = [event](const char* name) { return CompareNoCase(name, event->name) == 0; };
    return static_cast<T_TRIGGER_KIND>(std::ranges::find_if(EVENT_NAMES, isEvent) - EVENT_NAMES);
}

static bool NumberCheckpoint(T_TRIGGER* trigger)
{
    // The bits in use are a run of ones from bit 0, so adding 1 gives the next free bit: 0b111 + 1
    // = 0b1000. After sixteen checkpoints it gives 0x10000, which the shift catches.
    const uint32_t bit = LevelTriggers.allCheckpoints + 1u;
    if (bit >> MAX_CHECKPOINTS)
    {
        myprintf(0, "Checkpoint %s is left out: a level has %u at most", trigger->object->name, MAX_CHECKPOINTS);
        return false;
    }
    trigger->checkpointBit = static_cast<uint16_t>(bit);
    LevelTriggers.allCheckpoints |= trigger->checkpointBit;
    return true;
}

static void AddTrigger(t_object* object, uint32_t extraTime)
{
    T_TRIGGER trigger = {.kind = KindOfEvent(object->eventHandler), .value = static_cast<uint32_t>(object->userData), .object = object};
    if (trigger.kind == TRIGGER_KINDS)
        return;
    object->eventHandler->type = trigger.kind;
    if (trigger.kind == TRIGGER_CHECKPOINT && !NumberCheckpoint(&trigger))
        return;
    // The value of a gate is its number, which added time would spoil.
    if (trigger.kind == TRIGGER_LAP || trigger.kind == TRIGGER_CHECKPOINT)
        trigger.value += extraTime;
    GetObjectPlacement(object, &trigger.placement);
    LevelTriggers.triggers.push_back(trigger);
}

void InitLevelTriggers(t_scene* scene, uint32_t difficulty)
{
    constexpr uint32_t millisecondsPerPercent = 100;
    // Difficulty 50 gives 5000 ms and 100 gives none. The limit keeps the unsigned difference from
    // wrapping above 100.
    const uint32_t     extraTime = millisecondsPerPercent * (100 - std::min(difficulty, 100u));
    LevelTriggers = {.scene = scene};

    // Only the objects of the top level are in the scene's grid. A checkpoint that isn't could never be passed.
    for (t_object* object : NodesOf<t_object>(scene->root.subResources))
        if (object->eventHandler && object->eventTest && !(object->objectFlags & OBJ_KILL))
            AddTrigger(object, extraTime);
}

void FreeLevelTriggers()
{
    LevelTriggers = {};
}

// Just the yes or no is used; contact and depth are dropped. InitLevelTriggers takes no object
// without an eventTest, so it isn't checked again.
static bool Contains(const T_TRIGGER& trigger, const fvector& point)
{
    FMATRIX contact;
    float   depth;
    PositionOf(contact) = point;
    return trigger.object->eventTest(&trigger.placement, trigger.object, &contact, &depth);
}

void ApplyFuncToTriggersAt(const fvector& point, T_TRIGGER_FUNCTION function, void* user)
{
    const T_BLOCK_GRID* grid = LevelTriggers.scene ? LevelTriggers.scene->blockGrid : nullptr;
    void** const        slot = grid ? GetBlockSlot(grid, &point) : nullptr;
    const auto*         cell = slot ? static_cast<const T_BLOCK*>(*slot) : nullptr;
    if (!cell)
        return;
    for (const t_object* object : std::span(cell->Events(), cell->events))
    {
        // Objects that AddTrigger turned down aren't in the list and are passed over here.
        const auto trigger = std::ranges::find(LevelTriggers.triggers, object, &T_TRIGGER::object);
        if (trigger != LevelTriggers.triggers.end() && Contains(*trigger, point))
            function(*trigger, user);
    }
}

// --- What a car touches

void InitTriggerFlags(T_TRIGGER_FLAGS* flags, int32_t kindCount)
{
    *flags = {.mKindCount = kindCount};
}

void ResetTriggerFlags(T_TRIGGER_FLAGS* flags)
{
    flags->mFlags = flags->mDFlags = flags->mEvents = 0;
}

void SettleTriggerFlags(T_TRIGGER_FLAGS* flags)
{
    // With six kinds the mask is 0b111111. If only kind 3 was touched, left is 0b110111 and bit 3
    // alone survives. This has to follow the marking of the substep's touches, since it clears
    // mDFlags for the next one.
    const int32_t left = ((1 << flags->mKindCount) - 1) & ~flags->mDFlags;
    flags->mFlags &= ~left;
    flags->mEvents &= ~left;
    flags->mDFlags = 0;
}
