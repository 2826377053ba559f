// From a program's text to GLSL: what loading a scene costs before the driver sees anything.
#include <benchmark/benchmark.h>

#include "host/display/shader/program.h"

// A lit, bumped surface with a shadow: as long as the programs of the 3D layer get.
static std::string FragmentText()
{
    std::string text = "ps_2_x\ndef c0, 0.5, 2, -1, 1\ndcl v0\ndcl v1\ndcl_2d s0\ndcl_2d s1\ndcl_2d s4\n";
    for (int i = 0; i < 8; ++i)
        text += "dcl t" + std::to_string(i) + "\n";
    text += "texld r0, t0, s0\ntexld r1, t0, s1\nmad r1.xy, r1, c0.y, c0.z\ndp2add r1.z, -r1, r1, c0.w\nrsq r1.z, r1.z\nrcp r1.z, r1.z\nnrm r2.xyz, t1\n"
            "crs r3.xyz, r2, t3\nmul r4.xyz, r1.x, t3\nmad r4.xyz, r1.y, r3, r4\nmad r4.xyz, r1.z, r2, r4\nnrm r5.xyz, r4\nmov r6.xyz, c8\ndp3_sat r7.x, r5, -r6\n";
    for (int tap = 0; tap < 4; ++tap)
        text += "rcp r8.x, t5.w\nmad r8.xy, t5, r8.x, c12.zwzw\ntexldb r9, r8, s4\nsub r9.x, r9, t5.z\ncmp r9.x, r9.x, c0.w, c0.x\nmad r10.x, r9.x, c0.x, r10.x\n";
    return text + "mul r7.x, r7.x, r10.x\nmad r0.xyz, r0, r7.x, v0\nmov oC0, r0\nmov oC1, r7.x\nmov oC2, t6\n";
}

static void Assemble(benchmark::State& state)
{
    const std::string text = FragmentText();
    for (auto _ : state)
        benchmark::DoNotOptimize(AssembleShader(text.data(), text.size()));
}
BENCHMARK(Assemble)->Unit(benchmark::kMicrosecond);

static void Translate(benchmark::State& state)
{
    const std::string text = FragmentText();
    const T_SHADER_BUILD build = AssembleShader(text.data(), text.size());
    if (build.code.empty())
        state.SkipWithError(build.message.c_str());
    for (auto _ : state)
        benchmark::DoNotOptimize(TranslateShader(build.code.data(), build.code.size(), {}));
}
BENCHMARK(Translate)->Unit(benchmark::kMicrosecond);
