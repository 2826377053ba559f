// What the collision of sixteen trucks on a two kilometre road costs: gathering the ground once a step, testing it in
// each of the four substeps. The time is that of one truck and one substep.
#include <benchmark/benchmark.h>

#include <memory>

#include "../tests/dynamics/scene_context.h"
#include "dynamics/body.h"
#include "dynamics/contact.h"
#include "dynamics/geometry/geometry.h"
#include "dynamics/timing.h"
#include "vision/collision_octree.h"

namespace
{

// Times collision alone: the trucks glide along the road at a set speed, and no force acts on
// them. Each iteration gathers the ground's triangles for every truck, then runs the substeps, in
// which the contact table is emptied and each truck is moved, updated and tested against the
// ground. The global ContactTable points to a local table for the length of the run and is reset
// afterwards.
constexpr int TRUCKS = 16;

// A hull, a box and four wheels under one bounding volume. The shape keeps a pointer to the truck
// as its owner and is given the address of its matrix, so a truck must stay where it was built in
// memory.
class cTruck : public cGeomOwner
{
public:
    cTruck(cTestScene* model, const fvector& position)
    {
        body = &m_body;
        m_body.worldMatrix = *GetIdentityMatrix();
        m_body.mDQ = {0, 25, 0};
        t_object* volume = model->Add("BoundingVolume", BoxMesh({1.2f, 3.0f, 1.2f}));
        t_object* hull = model->Add("Hull", BoxMesh({1.2f, 3.0f, 1.0f}), volume);
        hull->shape = new cGeomHull(hull, 500);
        t_object* box = model->Add("Box", BoxMesh({1.2f, 3.0f, 1.0f}), volume);
        box->shape = new cGeomOOBB(box, 0);
        for (const float side : {-1.0f, 1.0f})
            for (const float length : {-2.0f, 2.0f})
            {
                t_object* wheel = model->Add("Wheel", BoxMesh({0.3f, 0.3f, 0.3f}), volume);
                PositionOf(wheel->relativeMatrix) = {side, length, -0.9f};
                wheel->shape = new cGeom(wheel, 100);
            }
        m_shape = std::make_unique<cGeomAggregate>(volume, 500);
        m_shape->SetOwner(this);
        m_shape->SetMatrix(&m_body.worldMatrix);
        PositionOf(m_body.worldMatrix) = position;
        // Comes after the position is set, so that the history starts from there.
        m_shape->ResetHistory();
    }

    // Contact forces are dropped, since Drive alone decides the course.
    void RecordForce(const fvector&, const fvector&) override {}
    cGeom* Shape() { return m_shape.get(); }

    void Drive()
    {
        fvector& position = PositionOf(m_body.worldMatrix);
        position += m_body.mDQ * SUBSTEP_TIME;
        // Keeps the truck 50 m from the ends of the road, which reaches from -1000 to 1000: 950.4
        // becomes -949.6.
        if (position.y > 950.0f)
            position.y -= 1900.0f;
    }

private:
    T_RIGID_BODY m_body = {};
    std::unique_ptr<cGeomAggregate> m_shape;
};

// 20 x 500 quads of 4 m.
T_TEST_MESH Road()
{
    T_TEST_MESH mesh;
    // 501 x 21 = 10,521 corners, few enough for the 16-bit indices. The heights repeat 0, 0.03 and
    // 0.06 for a slight roughness.
    for (int row = 0; row <= 500; ++row)
        for (int column = 0; column <= 20; ++column)
            mesh.vertices.push_back({(column - 10) * 4.0f, (row - 250) * 4.0f, 0.03f * ((row + column) % 3)});
    for (int row = 0; row < 500; ++row)
        for (int column = 0; column < 20; ++column)
        {
            // A row has 21 corners. Row 2, column 3 gives corner 45 and above 66, hence the
            // triangles 45, 46, 66 and 46, 67, 66, both with the same winding.
            const auto corner = static_cast<uint16_t>(row * 21 + column);
            const auto above = static_cast<uint16_t>(corner + 21);
            mesh.faces.push_back({corner, static_cast<uint16_t>(corner + 1), above});
            mesh.faces.push_back({static_cast<uint16_t>(corner + 1), static_cast<uint16_t>(above + 1), above});
        }
    return mesh;
}

}

static void TrucksOnRoad(benchmark::State& state)
{
    // The trucks' parts live in a scene of their own, so the octree built from world holds the
    // road alone.
    cTestScene world, model;
    world.AddGround(Road());
    BuildCollisionOctree(&world.scene, 20, 400);
    cGeomOctree ground(world.scene.octree, 0);
    ground.matrix = GetIdentityMatrix();

    std::vector<T_CONTACT> contacts(1000);
    T_CONTACT_TABLE table = {contacts.data(), 1000, 0};
    ContactTable = &table;
    // A deque does not move its elements when it grows at the end, which the pointers inside
    // cTruck rely on.
    std::deque<cTruck> trucks;
    // Four lanes at -12, -4, 4 and 12 m, each truck 12 m further on: truck 5 starts at x = -4, y =
    // 60. An argument of 1 puts them 0.52 m lower.
    for (int i = 0; i < TRUCKS; ++i)
        trucks.emplace_back(&model, fvector{(i % 4 - 1.5f) * 8.0f, i * 12.0f, state.range(0) ? 0.98f : 1.5f});

    uint64_t touches = 0;
    for (auto _ : state)
    {
        for (cTruck& truck : trucks)
        {
            // The triangles gathered here serve all substeps of this iteration.
            truck.Shape()->EmptyTriangles();
            truck.Shape()->CollectTriangles(&ground);
        }
        for (uint32_t substep = 0; substep < SUBSTEPS; ++substep)
        {
            // Emptied for each substep, so the 1000 places have to hold the contacts of all
            // sixteen trucks in one substep only.
            table.count = 0;
            for (cTruck& truck : trucks)
            {
                truck.Drive();
                truck.Shape()->UpdateWorld();
                CollideShapes(&ground, truck.Shape());
                CollideShapes(truck.Shape(), &ground);
            }
            touches += table.count;
        }
    }
    ContactTable = nullptr;
    FreeSceneOctree(&world.scene);
    const double substeps = static_cast<double>(state.iterations()) * SUBSTEPS * TRUCKS;
    state.counters["contacts"] = touches / substeps;
    // A rate turned upside down: elapsed seconds divided by the substeps of all trucks.
    state.counters["time"] = benchmark::Counter(substeps, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
BENCHMARK(TrucksOnRoad)->ArgName("touching")->Arg(0)->Arg(1);

static void BuildOctree(benchmark::State& state)
{
    cTestScene world;
    world.AddGround(Road());
    for (auto _ : state)
        BuildCollisionOctree(&world.scene, 20, 400);
    FreeSceneOctree(&world.scene);
    state.SetLabel("20,000 triangles");
}
BENCHMARK(BuildOctree)->Unit(benchmark::kMillisecond);
