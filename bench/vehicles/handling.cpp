// How the trucks feel, as figures: alone on level asphalt, with a new player's helps and without. Each counter is one figure.
#include <benchmark/benchmark.h>

#include "support/proving_ground.h"
#include "vehicles/units.h"

namespace
{
constexpr float GRAVITY = 9.81f;
constexpr const char* TRUCKS[] = {"Anvil", "Badger", "Cinder"};

// Degrees by which that axis of the truck points up.
float TiltOf(const cCar* truck, int axis)
{
    return std::asin(AxisOf(truck->body->worldMatrix, axis).z) / RAD_PER_DEGREE;
}

float SidewaysG(const cCar* truck)
{
    return std::fabs(FVectorNorm(&truck->body->mDQ) * truck->body->mLocalRotVel.z) / GRAVITY;
}

cCar* Prepare(cProvingGround* ground, benchmark::State& state, float kmh)
{
    state.SetLabel(TRUCKS[state.range(0)]);
    cCar* truck = ground->AddRollingTruck(kmh, TRUCKS[state.range(0)]);
    if (state.range(1))
        truck->SetDrivingHelps({.abs = 2, .asr = 2, .esp = 2, .automaticGearbox = true, .automaticClutch = true});
    return truck;
}
}

static void Accelerating(benchmark::State& state)
{
    for (auto _ : state)
    {
        cProvingGround ground;
        cCar*          truck = Prepare(&ground, state, 0.001f);
        truck->device.record.mAccel = 255;
        state.counters["s_to_100"] = ground.RunUntil([&] { return Kmh(truck) > 100; });
    }
}

// From 100 km/h. The force has built up when the truck slows by 90 % of its most.
static void Braking(benchmark::State& state)
{
    for (auto _ : state)
    {
        cProvingGround ground;
        cCar*          truck = Prepare(&ground, state, 100);
        const float    start = truck->body->mQ.y, level = TiltOf(truck, 1);
        truck->device.record.mBrake = 255;
        std::vector<float> slowing;
        float              dive = 0, before = truck->ForwardSpeed();
        ground.RunUntil([&]
        {
            dive = std::max(dive, TiltOf(truck, 1) - level);
            slowing.push_back((before - truck->ForwardSpeed()) * STEPS_PER_SECOND / GRAVITY);
            before = truck->ForwardSpeed();
            return Kmh(truck) < 0.5f;
        }, 10);
        const float most = *std::ranges::max_element(slowing);
        state.counters["m"] = start - truck->body->mQ.y;
        state.counters["most_g"] = most;
        state.counters["s_to_build_up"] = static_cast<double>(std::ranges::find_if(slowing, [&](float g) { return g > 0.9f * most; }) -
                                                              slowing.begin()) * STEP_TIME;
        state.counters["dive"] = dive;
    }
}

// At 120 km/h, turning in ever further: the most that it holds, and how far it leans there.
static void Cornering(benchmark::State& state)
{
    for (auto _ : state)
    {
        cProvingGround ground;
        cCar*          truck = Prepare(&ground, state, 120);
        float          turn = 0, most = 0, lean = 0, g = 0;
        ground.Run(16, [&]
        {
            turn = std::min(turn + 0.1f, 127.0f);
            truck->device.record.mTurn = static_cast<int8_t>(turn);
            truck->device.record.mAccel = static_cast<uint8_t>(std::clamp(40 + 60 * (120 - Kmh(truck)), 0.0f, 255.0f));
            g += (SidewaysG(truck) - g) * 0.1f;
            if (g > most)
            {
                most = g;
                lean = std::fabs(TiltOf(truck, 0));
            }
        });
        state.counters["most_g"] = most;
        state.counters["lean"] = lean;
        state.counters["slip"] = truck->chassis.mBeta / RAD_PER_DEGREE;
    }
}

// From rest with the accelerator and the steering held to the end of their travel.
static void CirclingFromRest(benchmark::State& state)
{
    for (auto _ : state)
    {
        cProvingGround ground;
        cCar*          truck = Prepare(&ground, state, 0.001f);
        truck->device.record.mTurn = -127;
        truck->device.record.mAccel = 255;
        ground.Run(5);
        state.counters["kmh_after_5_s"] = Kmh(truck);
    }
}

// From the grid of Ridge straight on into the tyres of its first bend, with the accelerator held.
static void IntoTheTyres(benchmark::State& state)
{
    for (auto _ : state)
    {
        cProvingGround ground({.track = "Ridge"});
        state.SetLabel("Badger");
        cCar* truck = ground.AddTruckOnGrid("Badger", 1);
        if (state.range(0))
            truck->SetDrivingHelps({.abs = 2, .asr = 2, .esp = 2, .automaticGearbox = true, .automaticClutch = true});
        truck->device.record.mAccel = 255;
        state.counters["s_to_hit"] = ground.RunUntil([&] { return truck->chassis.previousImpact > 2; });
        state.counters["kmh"] = Kmh(truck);
        const fvector before = AxisOf(truck->body->worldMatrix, 1);
        ground.Run(1);
        state.counters["kmh_a_second_later"] = FVectorNorm(&truck->body->mDQ) * KMH_PER_M_S;
        state.counters["turned"] = std::acos(std::min(FDotProduct(before, AxisOf(truck->body->worldMatrix, 1)), 1.0f)) / RAD_PER_DEGREE;
        ground.Run(4);
        state.counters["kmh_after_5_s"] = FVectorNorm(&truck->body->mDQ) * KMH_PER_M_S;
    }
}
BENCHMARK(IntoTheTyres)->ArgName("helps")->Arg(0)->Arg(1)->Iterations(1)->Unit(benchmark::kMillisecond);

static void TrucksAndHelps(benchmark::internal::Benchmark* benchmark)
{
    benchmark->ArgNames({"truck", "helps"})->ArgsProduct({{0, 1, 2}, {0, 1}})->Iterations(1)->Unit(benchmark::kMillisecond);
}
BENCHMARK(Accelerating)->Apply(TrucksAndHelps);
BENCHMARK(Braking)->Apply(TrucksAndHelps);
BENCHMARK(Cornering)->Apply(TrucksAndHelps);
BENCHMARK(CirclingFromRest)->Apply(TrucksAndHelps);
