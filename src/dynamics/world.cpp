/*
 * Sets up and ends the one physics world, and keeps the table of object pairs that a step
 * collides. Setting up publishes the world and connects the vision hooks only when its memory and
 * locks are there; ending withdraws both before it frees anything.
 */
#include "dynamics/world.h"

#include "dynamics/broad_phase.h"
#include "dynamics/profile.h"
#include "dynamics/scene.h"
#include "dynamics/water_object.h"
#include "exec/Platform/time.h"
#include "exec/memory/memory.h"
#include "vision/hooks.h"
#include "vision/vision_base.h"

T_DYNAMICS_WORLD* DynamicsWorld;

// The tools hold on to the addresses of its values, so the record stays.
static T_DYNAMICS_WORLD s_world;

static void ConnectVision()
{
    VisionHooks.freeDynamicsScene = KillDynamicsScene;
    // Reads the world without a null test, so the hook may be called only while there is one.
    VisionHooks.isPhysicsPaused = [] { return (DynamicsWorld->flags & DYN_PAUSED) != 0; };
    VisionHooks.makeWaterObject = MakeWaterObject;
}

static void DisconnectVision()
{
    VisionHooks.freeDynamicsScene = nullptr;
    VisionHooks.isPhysicsPaused = nullptr;
    VisionHooks.makeWaterObject = nullptr;
}

static void Clear(T_DYNAMICS_WORLD* world)
{
    // The static record may still hold the values of an earlier world.
    world->flags = 0;
    world->debugFlags = 0;
    world->substep = 0;
    world->pairCount = 0;
    world->contacts.count = 0;
    world->poseIndex = 0;
    world->poseStores = 0;
    world->poseTime = 0;
    world->interpolationFactor = 1.0f;
    world->air = {};
    world->water = {};
}

bool NewDynamicsWorld(uint32_t pairRoot, uint32_t contacts)
{
    constexpr uint32_t largestFactor = 3;
    T_DYNAMICS_WORLD* world = &s_world;
    Clear(world);
    // A root of 100 gives room for 10000 pairs, shared by all objects.
    world->pairCapacity = pairRoot * pairRoot;
    world->pairs = static_cast<T_OBJECT_PAIR*>(AllocMemC(world->pairCapacity * sizeof(T_OBJECT_PAIR)));
    world->contacts.capacity = contacts;
    world->contacts.contacts = static_cast<T_CONTACT*>(AllocMemC(contacts * sizeof(T_CONTACT)));
    // DynamicsWorld isn't set yet, so after a failure it still shows no world.
    if (!world->pairs || !world->contacts.contacts)
        return false;

    world->objects.reserve(pairRoot);
    ReserveBroadPhase(pairRoot, world->pairCapacity);
    InitSemaphore(&world->lock, "Dynamics");
    InitSemaphore(&world->poseLock, nullptr);
    AddUserValue(&world->interpolationFactor, "InterpolationFactor", 0, largestFactor);
    AddPhaseTimes();
    DynamicsWorld = world;
    ContactTable = &world->contacts;
    ConnectVision();
    return true;
}

void KillDynamicsWorld()
{
    T_DYNAMICS_WORLD* world = DynamicsWorld;
    if (!world)
        return;
    // Comes first, since the pause hook would follow a null pointer after the next line.
    DisconnectVision();
    DynamicsWorld = nullptr;
    ContactTable = nullptr;
    FreeSemaphore(&world->poseLock);
    FreeSemaphore(&world->lock);
    FreeMem(world->contacts.contacts);
    FreeMem(world->pairs);
}

T_OBJECT_PAIR* AddCollisionPair(cObject* object, cObject* other)
{
    T_DYNAMICS_WORLD* world = DynamicsWorld;
    // A pair that is dropped here isn't collided in this step.
    if (world->pairCount >= world->pairCapacity)
        return nullptr;
    T_OBJECT_PAIR* pair = &world->pairs[world->pairCount++];
    *pair = {object, other};
    return pair;
}
