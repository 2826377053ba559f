// A script of 10 MB, read through a command table, and one section of it looked up.
#include <benchmark/benchmark.h>

#include <string>

#include "exec/exec.h"

namespace
{
// Times two readings of one generated script: every command of its first section passed to a
// callback, and a search for the marker of its last section. Both get their script from
// OpenBenchScript, which makes the text and sets the engine up on its first call only. Each
// removes the script it opened once its loop is done.
constexpr size_t SCRIPT_SIZE = 10 << 20;

std::string MakeScript()
{
    std::string text = "[Main]\r\n";
    for (int line = 0; text.size() < SCRIPT_SIZE; ++line)
        text += "OBJECT=Name" + std::to_string(line) + ",\"A longer text\",12.5,0x1f," + std::to_string(line) + "\r\n";
    return text + "[Last]\r\nOBJECT=1\r\n";
}

t_Script* OpenBenchScript()
{
    static const std::string text = MakeScript();
    // A static initializer, so the setup runs once and before the first OpenScript, although the
    // library may call a benchmark function several times to settle its iteration count.
    static const bool        ready = [] { InitResources(""); InitScripts(); return true; }();
    return ready ? OpenScript("bench.ini", 0, text.data(), uint32_t(text.size())) : nullptr;
}

void ReadAll(benchmark::State& state)
{
    static constexpr T_SCRIPT_COMMAND commands[] = {{"LIGHT", 0, 3}, {"OBJECT", 1, SCRIPT_ALL_FIELDS}, {}};
    // Static, so that the lambda below can add to it without a capture.
    static int32_t                    sum;
    t_Script*                         script = OpenBenchScript();
    for (auto _ : state)
        ReadScriptCommands(script, "Main", commands, [](uint16_t, t_sList* fields)
        {
            T_FIELD_CURSOR cursor = FirstField(fields);
            // The two texts are read only to move the cursor on to the numbers; 12.5 then counts
            // as 12, as the cast drops the fraction.
            GetScriptString(&cursor);
            GetScriptString(&cursor);
            sum += int32_t(GetScriptFloat(&cursor)) + GetScriptNumber(&cursor) + GetScriptNumber(&cursor);
        });
    benchmark::DoNotOptimize(sum);
    state.SetBytesProcessed(int64_t(state.iterations() * SCRIPT_SIZE));
    RemoveResource(script);
}

void FindLastSection(benchmark::State& state)
{
    t_Script* script = OpenBenchScript();
    for (auto _ : state)
        benchmark::DoNotOptimize(FindMarker(script, "Last"));
    state.SetBytesProcessed(int64_t(state.iterations() * SCRIPT_SIZE));
    RemoveResource(script);
}
}

BENCHMARK(ReadAll)->Unit(benchmark::kMillisecond);
BENCHMARK(FindLastSection)->Unit(benchmark::kMillisecond);
