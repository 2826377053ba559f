// Packed data of all three methods: numbers as text, as a model's file holds them.
#include <benchmark/benchmark.h>

#include "support/rnc_packer.h"
#include "exec/resource/resource_file.h"

namespace
{
// Times the packing of one generated text and the unpacking of it from several packed forms. The
// text comes from a generator with a fixed seed, so each run has the same bytes. Unpack is given
// its packer as a function pointer, packs once before the loop and then unpacks into a buffer of
// the text's full size. Both directions count unpacked bytes.
std::string MakeModel()
{
    std::string text;
    uint32_t    random = 1;
    while (text.size() < 8 << 20)
    {
        random = random * 1103515245 + 12345;
        // The first number is the top 12 bits, 0 to 4095. The shift binds before the mask, so the
        // second is bits 8 to 13, 0 to 63.
        text += "vertex " + std::to_string(random >> 20) + " " + std::to_string(random >> 8 & 63) + " normal 0.0 1.0 0.0\n";
    }
    return text;
}

void Unpack(benchmark::State& state, std::string (*pack)(std::string_view))
{
    static const std::string text   = MakeModel();
    const std::string        packed = pack(text);
    std::string              result(text.size(), 0);
    for (auto _ : state)
        benchmark::DoNotOptimize(UnpackRNC(packed.data(), packed.size(), result.data(), result.size()));
    state.SetBytesProcessed(int64_t(state.iterations() * text.size()));
    state.counters["packed"] = double(packed.size()) / double(text.size());
}

void Pack(benchmark::State& state)
{
    const std::string text = MakeModel();
    for (auto _ : state)
        benchmark::DoNotOptimize(rnc::PackBytes(text));
    state.SetBytesProcessed(int64_t(state.iterations() * text.size()));
}

// Unpack takes a packer with one argument, so the choice of long codes has to be fixed in a
// function of its own.
std::string PackWords(std::string_view text) { return rnc::PackWords(text); }
std::string PackLongWords(std::string_view text) { return rnc::PackWords(text, true); }
}

BENCHMARK(Pack);
BENCHMARK_CAPTURE(Unpack, stored, rnc::PackStored);
BENCHMARK_CAPTURE(Unpack, words, PackWords);
BENCHMARK_CAPTURE(Unpack, words_long_codes, PackLongWords);
BENCHMARK_CAPTURE(Unpack, bytes, rnc::PackBytes);
