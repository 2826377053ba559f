// The state of a whole world at the start of a step.
#include "dynamics/scene.h"
#include "dynamics/world.h"
#include "vehicles/game_link.h"
#include "vehicles/replay/replay.h"

template <class T_FUNCTION>
static void ForEachSavedObject(const T_DYNAMICS_SCENE* world, T_FUNCTION function)
{
    for (const T_OBJECT_NODE* node : world->objects)
        if (!(node->object->flags & DYNOBJ_NO_REPLAY))
            function(node->object);
}

uint32_t GetSnapshotSize(const T_DYNAMICS_SCENE* world)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    uint32_t             size = GameLink.gameStateSize ? GameLink.gameStateSize() : 0;
    ForEachSavedObject(world, [&](cObject* object) { size += object->GetStateSize(); });
    return size;
}

void SaveSnapshot(const T_DYNAMICS_SCENE* world, std::span<uint8_t> snapshot)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    cByteWriter          stream(snapshot.data(), snapshot.size());
    ForEachSavedObject(world, [&](cObject* object) { object->SaveState(stream); });
    if (GameLink.saveGameState)
        GameLink.saveGameState(stream);
}

void RestoreSnapshot(T_DYNAMICS_SCENE* world, std::span<const uint8_t> snapshot)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    cByteReader          stream(snapshot.data(), snapshot.size());
    ForEachSavedObject(world, [&](cObject* object)
    {
        object->LoadState(stream);
        object->flags &= ~DYNOBJ_NO_REPLAY;     // only a forged state has it, and would change the size of the next
    });
    if (GameLink.loadGameState)
        GameLink.loadGameState(stream);
}

void JumpToSnapshot(T_DYNAMICS_SCENE* world, std::span<const uint8_t> snapshot)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    ForEachSavedObject(world, [](cObject* object) { object->ResetWheels(); });      // no tyre mark from there to here
    RestoreSnapshot(world, snapshot);

    // Both poses: else the next picture would show the way between the two places.
    StoreObjectPoses(world);
    StoreObjectPoses(world);
    GameLink.flags |= GAME_REPLAY_MOVED;
}
