// Reads a ".skin" file. Any first word is a layout's, so every foreign file is read as one.
#include "fuzz/fuzz_context.h"
#include "game/skin/skin.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    [[maybe_unused]] static const bool started = (StartFuzzing(), true);
    T_SKIN* skin = ReadSkinFile(data, size, "C:\\Skins\\Anvil\\Skin01.skin");
    if (!skin)
        return 0;
    FreeMem(const_cast<char*>(skin->name));
    FreeSkin(skin);
    return 0;
}
