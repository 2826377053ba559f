// The zones of a level that mean something to a race: the lap line, checkpoints, gates, and where it is dark or echoes.
// A scene object becomes one by the property EVENT with the name of its kind.
#pragma once

#include <cstdint>
#include <vector>

#include "vuzivov/vector.h"

struct t_object;
struct t_scene;

enum T_TRIGGER_KIND : uint16_t
{
    TRIGGER_LAP,
    TRIGGER_SHADOW,
    TRIGGER_REVERB,
    TRIGGER_CHECKPOINT,
    TRIGGER_GREAT_JUMP,
    TRIGGER_MULTICHECK,         // gates in pairs, 1 then 2 or 3 then 4, that tell who goes the wrong way
    TRIGGER_KINDS,
};

constexpr uint32_t MAX_CHECKPOINTS = 16;

struct T_TRIGGER
{
    T_TRIGGER_KIND kind;
    uint16_t       checkpointBit;   // 1 << its number among the checkpoints; 0 for the other kinds
    uint32_t       value;           // lap line and checkpoints: milliseconds that they give; gates: their number
    t_object*      object;          // its box, crossing test and event handler
    FMATRIX        placement;       // of the object in the world
};

// Those of the loaded level.
struct T_LEVEL_TRIGGERS
{
    const t_scene*         scene = nullptr;
    std::vector<T_TRIGGER> triggers;            // in the order of the scene's objects
    uint16_t               allCheckpoints = 0;  // their bits
};
extern T_LEVEL_TRIGGERS LevelTriggers;

// Gives each of the scene's events its kind as id, and numbers the checkpoints. The easier the race (difficulty 50 to 100), the more
// time the lap line and the checkpoints give. What a reverb zone does is its event handler's business, which the game binds.
void InitLevelTriggers(t_scene* scene, uint32_t difficulty);
void FreeLevelTriggers();       // before the scene goes

// Calls the function for each trigger that the point lies in.
using T_TRIGGER_FUNCTION = void (*)(const T_TRIGGER& trigger, void* user);
void ApplyFuncToTriggersAt(const fvector& point, T_TRIGGER_FUNCTION function, void* user);

// --- Which kinds a car touches; bit k stands for kind k in every word

struct T_TRIGGER_FLAGS
{
    int32_t mFlags;             // touched in the last substep or this one
    int32_t mDFlags;            // touched in this substep
    int32_t mOneShotKinds;      // act once for each entry, not in every substep
    int32_t mEvents;            // T_RACE_EVENTS of the present passage
    int32_t mKindCount;
};

void InitTriggerFlags(T_TRIGGER_FLAGS* flags, int32_t kindCount);
void ResetTriggerFlags(T_TRIGGER_FLAGS* flags);         // the one-shot kinds stay
void SettleTriggerFlags(T_TRIGGER_FLAGS* flags);        // ends a substep: forgets the kinds that weren't touched in it
