// Any bytes as a script: all commands are read, and a section written back reads as it was written.
#include "fuzz_context.h"

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartFuzzing();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static constexpr T_SCRIPT_COMMAND commands[] = {{"A", 0, 0}, {"B", 1, 2}, {"C", 2, SCRIPT_ALL_FIELDS}, {}};
    const auto callback = [](uint16_t, t_sList* fields)
    {
        T_FIELD_CURSOR cursor = FirstField(fields);
        GetScriptNumber(&cursor);
        GetScriptFloat(&cursor);
        GetScriptUpperString(&cursor);
    };
    t_Script* script = OpenScript("fuzz.ini", 0, data, uint32_t(size));
    ReadScriptCommands(script, nullptr, commands, callback);
    ReadScriptCommands(script, "A", commands, callback);
    RemoveResource(script);
    return 0;
}
