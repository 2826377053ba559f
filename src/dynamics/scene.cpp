/*
 * Makes and ends the set of physics objects of a level and takes them back to their start. A
 * dynamics scene and its visual scene point at each other, so asking again for the same visual
 * scene gives the record that it already has. Changes to the object list hold both world locks,
 * since steps and pose stores walk it under different ones.
 */
#include "dynamics/scene.h"

#include "dynamics/world.h"
#include "vision/scene/scene.h"

static constexpr fvector          GRAVITY = {0, 0, -9.81f};
static constexpr T_SLEEP_SETTINGS SLEEP = {0.02f, 0.01f, 0.1f, 0.1f, 0.1f, 10};

// --- Making

namespace
{

// Steps walk the objects under the world lock; their poses are stored and shown under the pose lock.
class cListLock
{
public:
    // Members are built in the order of their declaration, so the world lock comes first.
    // CallWorldObjects nests the two the same way; the opposite order could deadlock.
    cListLock() : m_world(&DynamicsWorld->lock), m_poses(&DynamicsWorld->poseLock) {}

private:
    cSemaphoreLock m_world, m_poses;
};

}

T_DYNAMICS_SCENE* InitDynamicsScene(t_scene* visionScene)
{
    if (visionScene && visionScene->dynamics)
        return visionScene->dynamics;
    auto* scene = AllocRecord<T_DYNAMICS_SCENE>();
    if (!scene)
        return nullptr;
    InitSimpleList(&scene->objects);
    scene->gravity = GRAVITY;
    scene->sleep = SLEEP;
    scene->scene = visionScene;
    if (visionScene)
        visionScene->dynamics = scene;
    return scene;
}

void KillDynamicsScene(T_DYNAMICS_SCENE* scene)
{
    if (!scene)
        return;
    const cListLock lock;
    // Ends only because deleting an object takes its node out of the list.
    while (T_OBJECT_NODE* node = FirstOf(scene->objects))
        delete node->object;
    if (scene->scene)
        scene->scene->dynamics = nullptr;
    FreeMem(scene);
}

// --- Objects

T_OBJECT_NODE* LinkObject(T_DYNAMICS_SCENE* scene, cObject* object)
{
    auto* node = AllocRecord<T_OBJECT_NODE>();
    if (!node)
        return nullptr;
    node->name = object->name.text;
    node->object = object;
    object->node = node;
    // Done at the first linking only: RelinkObject leaves a body with the settings it has.
    if (object->body)
        object->body->sleep = scene->sleep;
    // Comes last, because a step can reach the node as soon as it is in the list.
    RelinkObject(scene, node);
    return node;
}

void RelinkObject(T_DYNAMICS_SCENE* scene, T_OBJECT_NODE* node)
{
    const cListLock lock;
    node->scene = scene;
    AddTail(&scene->objects, node);
}

void UnlinkObject(T_OBJECT_NODE* node)
{
    // A null scene marks an unlinked node, so a second call does nothing.
    if (!node->scene)
        return;
    const cListLock lock;
    SubNode(node);
    node->scene = nullptr;
}

uint32_t CountObjectsOfKind(const t_List* objects, uint16_t kind)
{
    uint32_t count = 0;
    for (const t_Node* node : NodesOf<t_Node>(*objects))
        count += node->type == kind;
    return count;
}

uint32_t GetSceneStateSize(const T_DYNAMICS_SCENE* scene)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    uint32_t size = 0;
    for (const T_OBJECT_NODE* node : scene->objects)
        size += node->object->GetStateSize();
    return size;
}

// --- Start and restart

template <class T_FUNCTION>
static void ForEachObject(const T_DYNAMICS_SCENE* scene, T_FUNCTION function)
{
    for (const T_OBJECT_NODE* node : scene->objects)
        function(node->object);
}

void ResetWorldObjects(T_DYNAMICS_SCENE* scene)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    ForEachObject(scene, SaveObjectStartState);
}

void ResetObjects(T_DYNAMICS_SCENE* scene)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    ForEachObject(scene, [](cObject* object) { object->Reset(); });
    DynamicsWorld->poseStores = 0;
}

void CallWorldObjects(T_DYNAMICS_SCENE* scene)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    // Each pass covers all objects before the next, so none is refreshed while another still has
    // its old state.
    ForEachObject(scene, [](cObject* object) { object->Reset(); });
    ForEachObject(scene, RestoreObjectStartState);
    ForEachObject(scene, [](cObject* object) { object->Refresh(); });

    // Both poses: else the next frame would show the way from the old place.
    StoreObjectPoses(scene);
    StoreObjectPoses(scene);
    // The next step's store then counts as the first and sets the interpolation factor to 0.
    DynamicsWorld->poseStores = 0;
    if (scene->afterDisplay)
        scene->afterDisplay();
}
