// 1,764 hulls of 8 to 30 points fall on a mesh of 20,000 triangles and come to rest: the time of a step of 1/60 s, here
// and, where it is installed, in Bullet with the same hulls and the same ground.
#include <benchmark/benchmark.h>

#if HVN_BULLET
#include <btBulletDynamicsCommon.h>
#endif

#include "support/physics_scene.h"
#include "support/exec_scope.h"

namespace
{

// Drops 42 x 42 prisms on a wavy ground and times one simulation step per iteration. Ground and
// Hulls give both engines the same input, and both run the same 600 steps from the same start. The
// scene is built before the timed loop; after it, the greatest speed left among the bodies is
// reported, which shows how far they have come to rest.
constexpr int   HULLS_A_SIDE = 42;
constexpr float SPACING = 4.0f;         // m
constexpr int   STEPS = 600;

struct T_HULL
{
    int     sides;
    float   halfHeight;
    fvector position;
    float   mass;
};

T_TEST_MESH Ground()
{
    return GroundMesh(100, 2, [](float x, float y) { return 1.5f * ExactSin(x * 0.1f) * ExactCos(y * 0.07f); });
}

std::vector<T_HULL> Hulls()
{
    std::vector<T_HULL> hulls;
    for (int i = 0; i < HULLS_A_SIDE * HULLS_A_SIDE; ++i)
    {
        const float x = static_cast<float>(i % HULLS_A_SIDE) - HULLS_A_SIDE / 2;
        const float y = static_cast<float>(i / HULLS_A_SIDE) - HULLS_A_SIDE / 2;
        // Hull 43 has 4 + 7 = 11 sides, a half height of 0.6 and stands at (-80, -80). The half
        // height reaches 1.1 at most, so a hull at 4 starts clear of the ground, whose waves rise
        // to 1.5.
        hulls.push_back({4 + i % 12, 0.5f + 0.1f * static_cast<float>(i % 7), {x * SPACING, y * SPACING, 4.0f}, 2000.0f});
    }
    return hulls;
}

}

static void HullsOnMesh(benchmark::State& state)
{
    // Declared outside the inner block, so it outlives the scene, which goes at the end of that
    // block.
    const cExecScope exec;
    {
        cPhysicsScene scene(Ground(), 200, 100000);
        for (const T_HULL& hull : Hulls())
            scene.AddHull(PrismMesh(hull.sides, 1.0f, hull.halfHeight), hull.mass, hull.position);
        for (auto _ : state)
            StepDynamics(scene.physics);

        // Where the last step's time went, in microseconds.
        for (const T_USER_TIME* time : _ExecBase.userTimes)
            state.counters[time->name] = *time->value;
        // Only the speed after the last step counts; objects without a body are passed over.
        float fastest = 0.0f;
        for (const T_OBJECT_NODE* node : scene.physics->objects)
            if (node->object->body)
                fastest = std::max(fastest, FVectorNorm(&node->object->body->mDQ));
        state.counters["fastest"] = fastest;
    }
}
// The count is fixed because the steps differ in cost between falling, impact and rest: another
// count would average another part of the fall.
BENCHMARK(HullsOnMesh)->Unit(benchmark::kMillisecond)->Iterations(STEPS);

#if HVN_BULLET
static void HullsOnMeshInBullet(benchmark::State& state)
{
    btDefaultCollisionConfiguration     configuration;
    btCollisionDispatcher               dispatcher(&configuration);
    btDbvtBroadphase                    broadPhase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld             world(&dispatcher, &broadPhase, &solver, &configuration);
    world.setGravity({0, 0, -9.81f});
    // Declared before the bodies, so the shapes are destroyed after the bodies that point to them.
    std::deque<std::unique_ptr<btCollisionShape>> shapes;
    std::deque<std::unique_ptr<btRigidBody>>      bodies;
    const auto add = [&](btCollisionShape* shape, float mass, const fvector& position)
    {
        shapes.emplace_back(shape);
        // A mass of 0 makes a body static in Bullet, so the ground keeps an inertia of zero.
        btVector3 inertia(0, 0, 0);
        if (mass > 0.0f)
            shape->calculateLocalInertia(mass, inertia);
        btRigidBody* body = bodies.emplace_back(new btRigidBody(mass, nullptr, shape, inertia)).get();
        body->setWorldTransform(btTransform(btQuaternion::getIdentity(), {position.x, position.y, position.z}));
        // An argument of 0 keeps the bodies awake even at rest; with 1 Bullet may put them to
        // sleep.
        if (!state.range(0))
            body->setActivationState(DISABLE_DEACTIVATION);
        world.addRigidBody(body);
    };

    const T_TEST_MESH ground = Ground();
    btTriangleMesh    mesh;
    for (const T_FACE& face : ground.faces)
    {
        const auto corner = [&](int i) { const fvector& v = ground.vertices[face[i]]; return btVector3(v.x, v.y, v.z); };
        mesh.addTriangle(corner(0), corner(1), corner(2));
    }
    add(new btBvhTriangleMeshShape(&mesh, true), 0, {});
    for (const T_HULL& hull : Hulls())
    {
        auto* shape = new btConvexHullShape;
        for (const fvector& point : PrismMesh(hull.sides, 1.0f, hull.halfHeight).vertices)
            shape->addPoint({point.x, point.y, point.z}, false);
        // The points were added with false, which puts off the bounds; they are computed once
        // here, before the shape is used.
        shape->recalcLocalAabb();
        add(shape, hull.mass, hull.position);
    }

    // With 0 substeps allowed, Bullet takes one step of exactly the given length instead of
    // dividing it into fixed ones.
    for (auto _ : state)
        world.stepSimulation(STEP_TIME, 0);

    float fastest = 0.0f;
    for (const auto& body : bodies)
    {
        fastest = std::max(fastest, body->getLinearVelocity().length());
        // The bodies are destroyed before the world, being declared after it, so it must let go of
        // them first.
        world.removeRigidBody(body.get());
    }
    state.counters["fastest"] = fastest;
}
BENCHMARK(HullsOnMeshInBullet)->Unit(benchmark::kMillisecond)->Iterations(STEPS)->ArgName("sleep")->Arg(0)->Arg(1);
#endif
