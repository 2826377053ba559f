// A frame of animated water.
#include <benchmark/benchmark.h>

#include "vuzivov/wave_spectrum.h"

static void AnimateWater(benchmark::State& state)
{
    T_WAVE_SPECTRUM* waves = NewWaveSpectrum(
        {.choppiness = 1, .amplitude = 7e-7f, .speed = 1, .directionalPower = 2, .wind = {15, 0}, .tileX = 100, .tileY = 100});
    const auto power = static_cast<uint32_t>(state.range(0));
    SetWaveResolution(waves, power, power);
    // Runs on across the iterations, a sixtieth of a second each, so that successive rounds
    // compute different moments.
    double seconds = 0;
    for (auto _ : state)
        AnimateWaves(waves, seconds += 1.0 / 60);
    // The waves are made once per power and freed outside the timed loop.
    KillWaveSpectrum(waves);
}
BENCHMARK(AnimateWater)->ArgName("power")->Arg(5)->Arg(6)->Arg(8)->Unit(benchmark::kMicrosecond);
