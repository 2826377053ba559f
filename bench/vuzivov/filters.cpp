// Designing filters and running them on a million samples.
#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

#include "exec/memory/memory.h"
#include "vuzivov/filter/filter_design.h"
#include "vuzivov/filter/signal_filter.h"

// Times two separate things: turning a textual specification into a filter, and passing a million
// sine samples through a finished one. The argument picks the entry of this table in Design, and
// the kind of filter in RunMillion.
static const char* const DESIGNS[] = {"LpBu4/100", "BpCh4/-1/50-90", "LpHn/20", "LpBe3/=100", "BpBu2/=50-90"};

static void Design(benchmark::State& state)
{
    for (auto _ : state)
    {
        // The call receives the pointer's address and may move it, so each pass starts from a
        // fresh copy.
        const char* text = DESIGNS[state.range(0)];
        fid_filter* filter;
        fid_read_spec(1000.0, &text, &filter);
        FreeMem(filter);
    }
    state.SetLabel(DESIGNS[state.range(0)]);
}
BENCHMARK(Design)->DenseRange(0, 4);

static void RunMillion(benchmark::State& state)
{
    T_FILTER filter{.gain = 1.0f};
    const int32_t design = state.range(0) ? FILTER_HANN : FILTER_BUTTERWORTH;
    // Set up once, outside the clock; the filter's state carries on from one pass into the next.
    InitFilter(&filter, FILTER_LOWPASS, design, 4, 20.0f, 0.0f, 0.0f, 1000.0f);
    std::vector<double> samples(1'000'000);
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = std::sin(i * 0.01);
    for (auto _ : state)
    {
        double sum = 0.0;
        for (const double sample : samples)
            sum += RunFilter(&filter, sample);
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * samples.size());
    state.SetLabel(state.range(0) ? "Hann window, 37 taps" : "Butterworth, order 4");
    ReleaseFilter(&filter);
}
BENCHMARK(RunMillion)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
