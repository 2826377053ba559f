// Engine memory against the host heap: 100,000 live blocks of 16 bytes to 64 KB, released in another order.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numeric>
#include <random>
#include <vector>

#include "exec/exec_base.h"
#include "exec/memory/memory.h"
#include "host/memory/memory.h"

namespace
{
constexpr size_t LIVE_BLOCKS = 100'000;

// Mostly nodes, names and small records, some tables, a few pictures and samples.
size_t PickSize(std::mt19937* random)
{
    static constexpr struct
    {
        double share;
        double smallest, largest;
    } KINDS[] = {{0.70, 16, 256}, {0.90, 256, 4096}, {1.00, 4096, 65536}};

    std::uniform_real_distribution<double> unit;
    const double                           kind = unit(*random);
    const auto* range = std::find_if(std::begin(KINDS), std::end(KINDS), [=](const auto& each) { return kind <= each.share; });
    return static_cast<size_t>(range->smallest * std::pow(range->largest / range->smallest, unit(*random)));
}

struct HostHeap
{
    static void* Alloc(size_t size) { return malloc(size); }
    static void  Free(void* block) { free(block); }
};

struct EnginePools
{
    static void* Alloc(size_t size) { return AllocMem(size); }
    static void  Free(void* block) { FreeMem(block); }
};

// One thread's share of the blocks: their sizes and the order of their release.
struct Workload
{
    Workload(size_t count, uint32_t seed) : sizes(count), order(count), blocks(count)
    {
        std::mt19937 random(seed);
        std::generate(sizes.begin(), sizes.end(), [&] { return PickSize(&random); });
        std::iota(order.begin(), order.end(), 0);
        std::shuffle(order.begin(), order.end(), random);
    }

    std::vector<size_t>   sizes;
    std::vector<uint32_t> order;
    std::vector<void*>    blocks;
};

template <class Heap>
void Fill(Workload* load)
{
    for (size_t i = 0; i < load->sizes.size(); ++i)
    {
        load->blocks[i]                         = Heap::Alloc(load->sizes[i]);
        *static_cast<uint8_t*>(load->blocks[i]) = 1;
    }
}

template <class Heap>
void Empty(Workload* load)
{
    for (uint32_t i : load->order)
        Heap::Free(load->blocks[i]);
}

// Everything is taken, then everything goes: the load and the end of a race.
template <class Heap>
void FillAndEmpty(benchmark::State& state)
{
    Workload load(LIVE_BLOCKS / state.threads(), state.thread_index());

    // The host hands out its pages at the first touch, which takes far longer than anything measured here.
    Fill<Heap>(&load);
    Empty<Heap>(&load);
    for (auto _ : state)
    {
        Fill<Heap>(&load);
        Empty<Heap>(&load);
    }
    state.SetItemsProcessed(state.iterations() * load.sizes.size());
}

// The blocks stay, one after the other is replaced: a race under way.
template <class Heap>
void Replace(benchmark::State& state)
{
    Workload load(LIVE_BLOCKS / state.threads(), state.thread_index());
    Fill<Heap>(&load);

    size_t turn = 0;
    for (auto _ : state)
    {
        const size_t old = load.order[turn % load.order.size()];
        Heap::Free(load.blocks[old]);
        load.blocks[old]                         = Heap::Alloc(load.sizes[(old + turn++) % load.sizes.size()]);
        *static_cast<uint8_t*>(load.blocks[old]) = 1;
    }
    Empty<Heap>(&load);
    state.SetItemsProcessed(state.iterations());
}

BENCHMARK(FillAndEmpty<HostHeap>)->Threads(1)->Threads(2)->UseRealTime();
BENCHMARK(FillAndEmpty<EnginePools>)->Threads(1)->Threads(2)->UseRealTime();
BENCHMARK(Replace<HostHeap>)->Threads(1)->Threads(2)->UseRealTime();
BENCHMARK(Replace<EnginePools>)->Threads(1)->Threads(2)->UseRealTime();

// As in the program: the host heap keeps what it has, and the pools exist.
const bool s_ready = []
{
    TuneHostHeap();
    T_EXEC_INIT options{};
    options.mainMemory  = uint64_t{1} << 30;
    options.memoryFlags = MEM_THREAD_SAFE;
    return InitExec(&options);
}();
}
