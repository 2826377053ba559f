// The physics world: one for the whole run. It holds what the scenes' steps share, and the two locks: the world lock
// around every step and change, the pose lock around the poses that pass from the control to the display task.
#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "dynamics/contact.h"
#include "dynamics/medium.h"
#include "dynamics/timing.h"
#include "exec/Platform/task.h"

class cObject;

enum T_DYNAMICS_FLAGS : uint32_t
{
    DYN_RUNNING     = 0x1,
    DYN_PAUSED      = 0x2,      // no steps; the display shows the newest poses
    DYN_SINGLE_STEP = 0x4,      // one step of a paused world is being made
};

enum T_DYNAMICS_DEBUG : uint32_t
{
    DYN_SHOW_FORCES = 0x1,
    DYN_SHOW_SHAPES = 0x2,
    DYN_SHOW_BOUNDS = 0x4,
    DYN_SHOW_MODELS = 0x8,
};

struct T_OBJECT_PAIR
{
    cObject* first;
    cObject* second;
};

struct T_DYNAMICS_WORLD
{
    std::atomic<uint32_t> flags;            // T_DYNAMICS_FLAGS, set by several tasks
    std::atomic<uint32_t> debugFlags;       // T_DYNAMICS_DEBUG
    uint32_t        substep;                // being run, from 0
    T_CONTACT_TABLE contacts;               // of the current substep
    std::vector<cObject*> objects;          // of the current step
    T_OBJECT_PAIR*  pairs;                  // near enough to touch in the current step
    uint32_t        pairCapacity;
    uint32_t        pairCount;
    uint32_t        poseIndex;              // which of every object's two poses is the newest
    uint32_t        poseStores;             // since the last reset
    uint32_t        poseTime;               // microseconds; of the last store
    float           interpolationFactor;    // of the frame being drawn, 0 to 2
    t_Semaphore     lock;                   // "Dynamics"
    t_Semaphore     poseLock;
    cGas            air;
    cLiquid         water;
};

// Null while there is no world.
extern T_DYNAMICS_WORLD* DynamicsWorld;

// Room for pairRoot^2 pairs and so many contacts. What doesn't fit is dropped.
bool NewDynamicsWorld(uint32_t pairRoot, uint32_t contacts);
void KillDynamicsWorld();

// Null when the table is full.
T_OBJECT_PAIR* AddCollisionPair(cObject* object, cObject* other);
