// The first line of the input is a value, the rest a script that it is written into and read back from.
#include <algorithm>
#include <string>

#include "fuzz_context.h"

static std::string s_path;
static std::string s_value;

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartFuzzing();
    s_path = ToEnginePath(ScratchPath(".ini").c_str());
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const uint8_t*    lineEnd = std::find(data, data + size, '\n');
    const std::string value(data, std::find_if(data, lineEnd, [](uint8_t c) { return c < ' '; }));
    const size_t      rest = size_t(data + size - lineEnd);

    // The reader takes the first section of a name, and nothing behind a text's end.
    const std::string_view text(reinterpret_cast<const char*>(lineEnd), rest);
    const bool             readable = text.find_first_of(std::string_view("\0\x1A", 2)) == text.npos && text.find("[Own]") == text.npos;
    WriteWholeFile(s_path.c_str(), lineEnd, rest);
    t_Script* script = OpenScript(s_path.c_str());
    StartWriteScript(script, "Own");
    WriteScriptString(AddScriptCommandName(script, "VALUE"), value.c_str());
    FinishWriteScript(script);
    RemoveResource(script);

    s_value = "(none)";
    static constexpr T_SCRIPT_COMMAND commands[] = {{"VALUE", 0, 1}, {}};
    GenericReadScript(s_path.c_str(), "Own", commands, [](uint16_t, t_sList* fields)
    {
        T_FIELD_CURSOR cursor = FirstField(fields);
        s_value               = GetScriptString(&cursor);
    });
    if (readable && value.size() < 1000 && value[0] != '"' && s_value != value)
        std::abort();
    return 0;
}
