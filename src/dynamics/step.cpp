// A step of the physics: 1/60 s in four substeps. Every loop runs over all objects before the next one begins.
#include <vector>

#include "dynamics/broad_phase.h"
#include "dynamics/flush_denormals.h"
#include "dynamics/profile.h"
#include "dynamics/scene.h"
#include "dynamics/world.h"
#include "exec/Platform/time.h"

using T_OBJECTS = std::vector<cObject*>;

// --- Parts of a substep

static void ControlObjects(const T_OBJECTS& objects)
{
    // All forces are cleared before any control runs; otherwise a force that one object puts on
    // another could be wiped when the other's turn comes.
    for (cObject* object : objects)
    {
        if (object->body)
            ClearBodyForces(object->body);
        object->forces.clear();
    }
    for (cObject* object : objects)
        object->AutoPilot();
    for (cObject* object : objects)
        object->Control();
}

// With many bodies the time goes by waiting for their memory, so it is asked for two shapes ahead.
constexpr size_t SHAPES_AHEAD = 2;

static void CollideObjects(const T_OBJECTS& objects)
{
    // Every shape takes its new place before the first pair is tested, so no pair mixes this
    // substep's place with the last one's.
    for (size_t i = 0; i < objects.size(); ++i)
    {
        // Of five objects, the first three turns ask for the third to the fifth, and the last two
        // ask for nothing.
        if (i + SHAPES_AHEAD < objects.size() && objects[i + SHAPES_AHEAD]->shape)
            objects[i + SHAPES_AHEAD]->shape->Prefetch();
        if (objects[i]->shape)
            objects[i]->shape->UpdateWorld();
    }
    for (uint32_t i = 0; i < DynamicsWorld->pairCount; ++i)
    {
        if (i + SHAPES_AHEAD < DynamicsWorld->pairCount)
            DynamicsWorld->pairs[i + SHAPES_AHEAD].second->shape->Prefetch();
        // Both orders are needed, since each call tests the first shape against the second.
        // Objects in a pair must have shapes; that isn't checked here.
        const auto [first, second] = DynamicsWorld->pairs[i];
        CollideShapes(first->shape, second->shape);
        CollideShapes(second->shape, first->shape);
    }
}

static void ProcessContacts()
{
    T_CONTACT_TABLE& table = DynamicsWorld->contacts;
    for (uint32_t i = 0; i < table.count; ++i)
        SolveContact(&table.contacts[i]);
    // Emptied here, so the next substep solves only its own contacts.
    table.count = 0;
}

static void MoveObjects(const T_OBJECTS& objects, const fvector& gravity)
{
    for (cObject* object : objects)
    {
        T_RIGID_BODY* body = object->body;
        if (!body || object->flags & DYNOBJ_FIXED)
            continue;
        // Gravity is given in world axes and the body takes forces in its own, so the weight is
        // turned first. A mass of 1000 kg weighs 9810 N at 9.81 m/s^2.
        const fvector weight = gravity * body->mass;
        fvector localWeight;
        ApplyFMatrixRotFV(&body->inverseMatrix, &weight, &localWeight);
        object->RecordForce(body->centreOfMass, localWeight);
        AddLocalForce(body, body->centreOfMass, localWeight);
        IntegrateBody(body);
    }
}

// --- The step

static void RunSubsteps(const T_OBJECTS& objects, const fvector& gravity)
{
    constexpr uint32_t measuredEvery = 16;      // steps
    // Measures one step in 16, which is about four times a second.
    cPhaseClock clock(DynamicsWorld->poseStores % measuredEvery == 0);
    // Pairs are looked for once a step, and all four substeps collide the same ones.
    PrepareCollision(objects);
    clock.End(PHASE_PREPARE);
    for (cObject* object : objects)
        if (object->body)
            ClearBodySums(object->body);

    // Started anew, so that clearing the sums isn't counted as control time.
    clock.Start();
    for (DynamicsWorld->substep = 0; DynamicsWorld->substep < SUBSTEPS; ++DynamicsWorld->substep)
    {
        ControlObjects(objects);
        clock.End(PHASE_CONTROL);
        CollideObjects(objects);
        clock.End(PHASE_COLLISION);
        ProcessContacts();
        clock.End(PHASE_CONTACTS);
        MoveObjects(objects, gravity);
        clock.End(PHASE_FORCES);
    }
    DynamicsWorld->substep = 0;
    clock.Publish(PHASE_PREPARE, PHASE_FORCES);

    for (cObject* object : objects)
        if (object->body)
            AverageBodySums(object->body);
}

// Objects are linked and deleted between steps, or by the scene's own callbacks around one.
static const T_OBJECTS& ObjectsOf(const T_DYNAMICS_SCENE* scene)
{
    // The vector is shared and refilled by each call, which also changes what an earlier reference
    // shows.
    T_OBJECTS& objects = DynamicsWorld->objects;
    objects.clear();
    for (const T_OBJECT_NODE* node : scene->objects)
        objects.push_back(node->object);
    return objects;
}

static bool IsStepping()
{
    // Both bits come from one read: 0x1 steps, 0x3 is paused, and 0x5, a single step, steps too.
    return (DynamicsWorld->flags & (DYN_RUNNING | DYN_PAUSED)) == DYN_RUNNING;
}

void StepDynamics(T_DYNAMICS_SCENE* scene)
{
    if (!IsStepping())
        return;
    {
        const cSemaphoreLock  lock(&DynamicsWorld->lock);
        const cFlushDenormals flush;
        if (!IsStepping())
            return;                     // paused while this task waited
        // Runs before the objects are collected, so what it links takes part in this step.
        if (scene->beforeStep)
            scene->beforeStep();
        RunSubsteps(ObjectsOf(scene), scene->gravity);
        if (scene->afterStep)
            scene->afterStep();
        // Collected again, since the callback may have linked or deleted objects.
        for (cObject* object : ObjectsOf(scene))
            object->Refresh();
    }
    StoreObjectPoses(scene);
}

void SingleStepDynamics(T_DYNAMICS_SCENE* scene)
{
    // Held until the pause is back: a step of another task that waits here finds the world paused
    // at its second test. StepDynamics takes the lock again, so it must allow that to the task
    // that has it.
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    DynamicsWorld->flags |= DYN_SINGLE_STEP;
    DynamicsWorld->flags &= ~DYN_PAUSED;
    StepDynamics(scene);
    DynamicsWorld->flags &= ~DYN_SINGLE_STEP;
    DynamicsWorld->flags |= DYN_PAUSED;
}

void StoreObjectPoses(T_DYNAMICS_SCENE* scene)
{
    const cSemaphoreLock lock(&DynamicsWorld->poseLock);
    for (const T_OBJECT_NODE* node : scene->objects)
        node->object->StorePosition();
    DynamicsWorld->poseTime = GetTimeMicro();
    // Turned only after every object has stored its pose, and still under the lock, so a reader
    // that holds it never finds a half-stored set.
    DynamicsWorld->poseIndex = 1 - DynamicsWorld->poseIndex;
    if (DynamicsWorld->poseStores++ == 0)
        DynamicsWorld->interpolationFactor = 0.0f;
}
