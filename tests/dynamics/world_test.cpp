// The order in which the world calls its objects, and what the display sees of them.
#include <string>
#include <thread>

#include "exec/exec_context.h"
#include "support/physics_scene.h"

// Runs small physics scenes and checks what the world does to its objects: which callbacks come in
// which order, which poses are drawn, which objects pair, and what happens when objects or scenes
// go while threads use them. StepDynamics drives the callbacks and the storing of poses,
// UpdateDynamics does the drawing, and both go by the global DynamicsWorld, whose flags, pose
// index and pairs the tests read or set directly. InitExec runs in the constructor, so a test body
// can build its scene at once.
class World : public cExecTest
{
protected:
    World() { InitExec(&options); }
};

// Writes down what is called.
class cWitness : public cObject
{
public:
    cWitness(const char* name, std::string* calls, t_object* model = nullptr) : cObject(name, NewBody(1000, {1, 1, 1}, {}), nullptr, model),
                                                                                m_calls(calls) {}

    void AutoPilot() override { Note("a"); }
    void Control() override { Note("c"); }
    void Refresh() override { Note("r"); }
    void Display() override { Note("d"); }
    // The one override that still calls its base, so poses are stored as for a plain object while
    // the call is noted.
    void StorePosition() override { cObject::StorePosition(), Note("p"); }

private:
    // Autopilot on object 1 gives "a1 ", which is why the expected strings end in a space.
    void Note(const char* call) { *m_calls += std::string(call) + name.text + " "; }

    // Belongs to the test and is shared by its witnesses, so the order between objects shows too.
    std::string* m_calls;
};

TEST_F(World, EveryLoopRunsOverAllObjects)
{
    cPhysicsScene scene(FlatGround(2, 10));
    std::string calls;
    scene.Add(new cWitness("1", &calls));
    scene.Add(new cWitness("2", &calls));
    StepDynamics(scene.physics);
    // One step makes four rounds, each running a over both objects before c starts, then one r and
    // one p round. Finishing object 1 first would give "a1 c1 a2 c2" and fail.
    EXPECT_EQ(calls, "a1 a2 c1 c2 a1 a2 c1 c2 a1 a2 c1 c2 a1 a2 c1 c2 r1 r2 p1 p2 ");
    calls.clear();
    UpdateDynamics(scene.physics);
    EXPECT_EQ(calls, "d1 d2 ");
}

TEST_F(World, PausedWorldMakesOnlySingleSteps)
{
    cPhysicsScene scene(FlatGround(2, 10));
    std::string calls;
    const cObject* object = scene.Add(new cWitness("1", &calls));
    DynamicsWorld->flags |= DYN_PAUSED;
    StepDynamics(scene.physics);
    EXPECT_EQ(calls, "");
    // A single step makes the same four rounds as a normal one, and it must leave DYN_PAUSED set.
    SingleStepDynamics(scene.physics);
    EXPECT_EQ(calls, "a1 c1 a1 c1 a1 c1 a1 c1 r1 p1 ");
    EXPECT_EQ(DynamicsWorld->flags, DYN_RUNNING | DYN_PAUSED);
    EXPECT_LT(object->body->mQ.z, 0.0f) << "fell for a step";
}

TEST_F(World, DisplayLiesBetweenTheLastTwoPosesOrBeyond)
{
    cPhysicsScene scene(FlatGround(2, 10));
    cObject* object = scene.Add(new cObject("Moved", NewBody(1000, {1, 1, 1}, {}), nullptr, scene.models.Add("Model", BoxMesh({1, 1, 1}))));
    for (const float x : {10.0f, 12.0f})
    {
        const fvector place = {x, 0, 0};
        SetBodyPosition(object->body, &place);
        // Each call stores one more pose, so after the loop the last two are x = 10 and x = 12.
        StoreObjectPoses(scene.physics);
    }
    const auto shownAt = [&](float factor)
    {
        object->Interpolate(DynamicsWorld->poseIndex, factor);
        return PositionOf(object->model->relativeMatrix).x;
    };
    // The factor leads from the older pose to the newer: 10 + 0.5 * (12 - 10) = 11, and 2 goes as
    // far again beyond the newer, to 14.
    EXPECT_EQ(shownAt(0), 10);
    EXPECT_EQ(shownAt(0.5f), 11);
    EXPECT_EQ(shownAt(1), 12);
    EXPECT_EQ(shownAt(2), 14);

    DynamicsWorld->flags |= DYN_PAUSED;
    UpdateDynamics(scene.physics);
    // While paused the factor is held at 1, so the picture stands on the newest pose and doesn't
    // run on beyond it.
    EXPECT_EQ(DynamicsWorld->interpolationFactor, 1.0f);
    EXPECT_EQ(PositionOf(object->model->relativeMatrix).x, 12);
}

TEST_F(World, PauseLeavesNoMotionToBlur)
{
    cPhysicsScene scene(FlatGround(2, 10));
    cTestScene&   models = scene.models;
    t_object*     truck = models.Add("Truck", BoxMesh({1, 1, 1}));
    t_object*     wheel = models.Add("Wheel", BoxMesh({1, 1, 1}), truck);
    PositionOf(wheel->relativeMatrix) = {0, 0, -1};
    cObject* object = scene.Add(new cObject("Truck", NewBody(1000, {1, 1, 1}, {}), nullptr, truck));
    for (const float x : {10.0f, 12.0f})
    {
        const fvector place = {x, 0, 0};
        SetBodyPosition(object->body, &place);
        StoreObjectPoses(scene.physics);
    }
    FreezeSceneDisplay(scene.physics);
    EXPECT_TRUE(DynamicsWorld->flags & DYN_PAUSED);
    // The frozen picture stands on the older pose, 10, where a paused update shows 12. The wheel
    // hangs 1 below the truck, so its absolute place has to follow to (10, 0, -1).
    EXPECT_EQ(PositionOf(truck->relativeMatrix).x, 10);
    EXPECT_EQ(PositionOf(wheel->absoluteMatrix).z, -1);
    EXPECT_EQ(PositionOf(wheel->absoluteMatrix).x, 10);
    EXPECT_EQ(memcmp(&wheel->absoluteMatrix, &wheel->lastAbsoluteMatrix, sizeof(FMATRIX)), 0);
}

// A truck that is taken back to the grid must not be drawn on its way there.
TEST_F(World, RestartShowsTheStartAtOnce)
{
    cPhysicsScene scene(FlatGround(2, 10));
    cObject* object = scene.Add(new cObject("Moved", NewBody(1000, {1, 1, 1}, {5, 0, 3}), nullptr,
                                            scene.models.Add("Model", BoxMesh({1, 1, 1}))));
    cObject* later = nullptr;
    // Gives the objects present now the start state that CallWorldObjects goes back to. The one
    // added after the run misses this.
    ResetWorldObjects(scene.physics);
    scene.Run(0.5f);
    later = scene.Add(new cObject("Later", NewBody(1000, {1, 1, 1}, {7, 0, 3})));

    CallWorldObjects(scene.physics);
    // Both stored poses must be the start. If only the newer one were replaced, factor 0 would
    // still show the old place and 2 would overshoot.
    for (const float factor : {0.0f, 0.7f, 2.0f})
    {
        object->Interpolate(DynamicsWorld->poseIndex, factor);
        EXPECT_EQ(PositionOf(object->model->relativeMatrix).z, 3.0f);
    }
    EXPECT_EQ(later->body->mQ.x, 7.0f) << "has no start state to go back to";
}

TEST_F(World, ObjectsPairWhenTheirSpheresOverlap)
{
    cPhysicsScene scene(FlatGround(2, 1), 2);
    const auto addSphere = [&](float x, uint16_t flags)
    {
        auto* shape = new cGeom(0u);
        shape->radius = 1;
        cObject* object = scene.Add(new cObject("Sphere", NewBody(1000, {1, 1, 1}, {x, 0, 500}), shape));
        object->flags = flags | DYNOBJ_FIXED;
        return object;
    };
    const cObject* a = addSphere(0, DYNOBJ_STATIC);
    const cObject* b = addSphere(1.9f, DYNOBJ_STATIC);
    const cObject* c = addSphere(3.8f, 0);
    // With radius 1, spheres overlap below a distance of 2. a and b are 1.9 apart but both static,
    // b and c are 1.9 apart and pair, c and this one just miss.
    addSphere(5.81f, 0);
    StepDynamics(scene.physics);
    ASSERT_EQ(DynamicsWorld->pairCount, 1u) << "static ones don't pair, and 2.01 m are too far";
    EXPECT_EQ(DynamicsWorld->pairs[0].first, b);
    EXPECT_EQ(DynamicsWorld->pairs[0].second, c);

    // Each of these overlaps a, b and the other three: 8 + 6 new pairs, and b with c makes 15, of
    // which 4 are kept.
    for (int i = 0; i < 4; ++i)
        addSphere(0, 0);
    StepDynamics(scene.physics);
    ASSERT_EQ(DynamicsWorld->pairCount, 4u) << "what doesn't fit is dropped";
    EXPECT_EQ(DynamicsWorld->pairs[0].first, a);
}

TEST_F(World, StateLeavesSettingsAlone)
{
    cPhysicsScene scene(FlatGround(2, 10));
    cObject source("Source"), target("Target");
    source.flags = DYNOBJ_STATIC | DYNOBJ_AUTOPILOT;
    source.stateWord = 77;
    target.flags = DYNOBJ_FIXED | DYNOBJ_NO_REPLAY | DYNOBJ_MIRROR;
    ASSERT_EQ(source.GetStateSize(), 4u);
    uint8_t state[4];
    cByteWriter out(state, sizeof state);
    source.SaveState(out);
    cByteReader in(state, sizeof state);
    target.LoadState(in);
    // Loading replaces the state bits and keeps the settings: FIXED and MIRROR stay, STATIC and
    // AUTOPILOT arrive, and NO_REPLAY goes because the source has it clear.
    EXPECT_EQ(target.flags, DYNOBJ_FIXED | DYNOBJ_MIRROR | DYNOBJ_STATIC | DYNOBJ_AUTOPILOT);
    EXPECT_EQ(target.stateWord, 77);
}

// Cars join and leave while the control task steps and the display task draws.
TEST_F(World, ObjectsComeAndGoWhileTheWorldRuns)
{
    cPhysicsScene scene(FlatGround(4, 10));
    std::atomic<bool> isDone = false;
    std::thread control([&] { while (!isDone) StepDynamics(scene.physics); });
    std::thread display([&]
    {
        while (!isDone)
        {
            const cSemaphoreLock lock(&_ExecBase.display);
            UpdateDynamics(scene.physics);
        }
    });
    for (int i = 0; i < 200; ++i)
    {
        cObject* object = new cObject("Guest", NewBody(1000, {1, 1, 1}, {0, 0, 5}), new cGeom(0u), nullptr);
        T_OBJECT_NODE* node = LinkObject(scene.physics, object);
        UnlinkObject(node);
        RelinkObject(scene.physics, node);
        // Keeps the display thread out of UpdateDynamics during the deletion. The object is still
        // linked here, so its destructor must take it off the list for the final count to be 1.
        const cSemaphoreLock lock(&_ExecBase.display);
        delete object;
    }
    isDone = true;
    // Both threads hold references to scene and isDone, so they must end before these go out of
    // scope.
    control.join();
    display.join();
    EXPECT_EQ(CountObjectsOfKind(&scene.physics->objects, 0), 1u) << "the ground";
}

TEST_F(World, ASceneEndsOnlyAfterItsPosesAreStored)
{
    // Static, because a local class can't use the automatic variables of the function around it.
    static std::atomic<bool> isStoring, isGone, wentMeanwhile;
    struct cSlowObject : cObject
    {
        cSlowObject() : cObject("Slow", NewBody(1000, {1, 1, 1}, {0, 0, 5}), new cGeom(0u), nullptr) {}
        ~cSlowObject() override { isGone = true; }

        void StorePosition() override
        {
            isStoring = true;
            std::this_thread::sleep_for(std::chrono::milliseconds(100));        // the other thread's chance to come between
            // True if the destructor ran during the sleep, which means the scene was killed under
            // a running store.
            wentMeanwhile = isGone.load();
        }
    };
    const cPhysicsScene world(FlatGround(4, 10));
    T_DYNAMICS_SCENE*   scene = InitDynamicsScene(nullptr);
    LinkObject(scene, new cSlowObject);
    isStoring = isGone = false;
    std::thread control([&] { StoreObjectPoses(scene); });
    // Killing the scene before the store has begun would prove nothing, so wait until the control
    // thread is inside StorePosition.
    while (!isStoring)
        std::this_thread::yield();
    KillDynamicsScene(scene);
    control.join();
    EXPECT_FALSE(wentMeanwhile);
}
