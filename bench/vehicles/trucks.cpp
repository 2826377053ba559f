// Trucks race round Ridge, driven by their autopilots: everything but drawing, as the time of one truck and one substep.
#include <benchmark/benchmark.h>

#include "support/proving_ground.h"

// Puts one or sixteen autopilot trucks on the grid, lets them drive for ten seconds and then times
// single steps of the ground. The trucks are set up once, so each iteration continues the same
// race.
static void TrucksOnRidge(benchmark::State& state)
{
    const auto     trucks = static_cast<uint32_t>(state.range(0));
    cProvingGround ground({.track = "Ridge"});
    GameLink.raceOptions = RACE_DAMAGE | RACE_RESPAWN;
    for (uint32_t i = 0; i < trucks; ++i)
    {
        cCar* truck = ground.AddTruckOnGrid(i % 2 == 0 ? "Anvil" : "Badger", i + 1);
        truck->device.playerKind = PLAYER_COMPUTER;
        truck->device.SetVehicleDeviceMode(DRIVING_AUTOPILOT);
    }
    ground.Run(10);

    double speeds = 0;
    for (auto _ : state)
    {
        ground.Step();
        speeds += Kmh(FirstCarOf(ground.world));
    }
    // With 16 trucks, 10,000 iterations make 160,000 times SUBSTEPS units; the inverted rate turns
    // these into the time for one unit.
    const double substeps = static_cast<double>(state.iterations()) * SUBSTEPS * trucks;
    state.counters["truck and substep"] = benchmark::Counter(substeps, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
    state.counters["km/h"] = benchmark::Counter(speeds, benchmark::Counter::kAvgIterations);
}
BENCHMARK(TrucksOnRidge)->Arg(1)->Arg(16)->Iterations(10000)->Unit(benchmark::kMicrosecond);
