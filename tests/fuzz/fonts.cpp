// Any bytes as a font file: refused, or a font whose every character can be measured and drawn.
#include "picture_context.h"

// Writes each input to one scratch file and opens it as a font; one that opens is made active,
// measured, drawn with and removed again before the next input.
static std::string s_path;

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartPictures();
    SetClip(0, 0, 640, 480);
    const auto white = [](T_FCOLOUR* out, void*, float, float) { *out = {1, 1, 1, 1}; };
    CreateProceduralTexture("sheet", MODE_ARGB_8888, 16, 16, white, nullptr);
    s_path = InputPath(".fnt");
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    SaveFile(s_path.c_str(), data, size);
    auto* font = OpenResourceAs<T_FONT>(&_FontBase.fonts, s_path.c_str(), RES_OWN_NAME | RES_FULL_PATH | RES_QUIET);
    if (!font)
        return 0;
    _FontBase.activeFont = font;
    // Samples every seventh code. The second one wraps at 16 bits: 2115 * 31 is 65565, which
    // becomes 29.
    for (uint32_t code = 1; code < 0x10000; code += 7)
        GetKerning(font, uint16_t(code), uint16_t(code * 31));
    SetConsoleXY(0, 0);
    Print("AVA\t?\xD0\x96\n%s", "The quick brown fox");
    FlushDrawBuffers(nullptr, nullptr, true);
    RemoveResource(font);
    return 0;
}
