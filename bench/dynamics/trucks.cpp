// Sixteen trucks drive on a two kilometre road: the whole physics, as the time of one truck and one substep. And what it
// takes to build the octree of that road.
#include <benchmark/benchmark.h>

#include "support/physics_scene.h"
#include "support/exec_scope.h"

// Runs the whole physics step for sixteen sprung trucks on a bumpy road, and separately times the
// building of that road's octree. After each step a truck near the end is set back to the other
// end, so the run can last as long as the benchmark wants. The counter divides the time by trucks
// and substeps; the time of the benchmark itself is that of a whole step.
constexpr int   TRUCKS = 16;
constexpr float ROAD_HALF_LENGTH = 1000.0f;

// 20 x 500 quads of 4 m.
static T_TEST_MESH Road()
{
    constexpr int   columns = 20, rows = 500;
    constexpr float quad = 4.0f;
    T_TEST_MESH mesh;
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column)
            mesh.vertices.push_back({(column - columns / 2) * quad, (row - rows / 2) * quad, 0.03f * ((row + column) % 3)});
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
        {
            // The largest index is 500 * 21 + 20 = 10,520, well within 16 bits; a much larger road
            // would need wider indices.
            const auto corner = static_cast<uint16_t>(row * (columns + 1) + column);
            const auto above = static_cast<uint16_t>(corner + columns + 1);
            mesh.faces.push_back({corner, static_cast<uint16_t>(corner + 1), above});
            mesh.faces.push_back({static_cast<uint16_t>(corner + 1), static_cast<uint16_t>(above + 1), above});
        }
    return mesh;
}

static void TurnBackAtTheEnd(cObject* truck)
{
    fvector position = truck->body->mQ;
    // Only the far end is checked, as the trucks start towards +y.
    if (position.y < ROAD_HALF_LENGTH - 50.0f)
        return;
    // A truck at 951 goes to -949, so it keeps the bit by which it passed the limit.
    position.y -= 2.0f * (ROAD_HALF_LENGTH - 50.0f);
    SetBodyPosition(truck->body, &position);
    // Must follow the jump, so that the shape's history does not span those 1900 m.
    truck->shape->ResetHistory();
}

static void TrucksOnRoad(benchmark::State& state)
{
    const cExecScope exec;
    {
        cPhysicsScene scene(Road());
        std::vector<cObject*> trucks;
        for (int i = 0; i < TRUCKS; ++i)
        {
            trucks.push_back(scene.Add(new cSprungTruck(&scene.models, {(i % 4 - 1.5f) * 8.0f, i * 12.0f, 1.5f})));
            trucks.back()->body->mDQ = {0, 25, 0};
        }
        for (auto _ : state)
        {
            StepDynamics(scene.physics);
            // Part of the measured time, though for most steps it is one comparison a truck.
            for (cObject* truck : trucks)
                TurnBackAtTheEnd(truck);
        }
        const double substeps = static_cast<double>(state.iterations()) * SUBSTEPS * TRUCKS;
        state.counters["truck and substep"] = benchmark::Counter(substeps, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
    }
}
BENCHMARK(TrucksOnRoad)->Unit(benchmark::kMicrosecond);

static void BuildOctree(benchmark::State& state)
{
    const cExecScope exec;
    {
        cTestScene world;
        world.AddGround(Road());
        for (auto _ : state)
            BuildCollisionOctree(&world.scene, 20, 400);
        FreeSceneOctree(&world.scene);
        state.SetLabel("20,000 triangles");
    }
}
BENCHMARK(BuildOctree)->Unit(benchmark::kMillisecond);
