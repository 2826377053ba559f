// Any bytes as a palette, as a block and as Pixolt's settings.
#include "../fuzz_context.h"
#include "plugins/hoardex/block.h"
#include "plugins/pixolt/settings.h"
#include "tools/palette/palette.h"

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartFuzzing();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    cByteReader asPalette(data, size), asBlock(data, size);
    T_PALETTE   palette{};
    T_BLOCK     block{};
    ReadPalette(asPalette, &palette);
    ReadBlock(asBlock, &block);
    ReadTextureToolConfig({data, size});
    return 0;
}
