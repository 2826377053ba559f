// Any bytes as a scene file. The first one chooses how it is loaded. Scenes of the installation are good inputs to begin
// with: put one byte before them.
#include "scene_context.h"

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartScenes();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    constexpr uint32_t flags = SCENE_LOAD_WELD | SCENE_LOAD_TEXTURES | SCENE_LOAD_FROZEN | SCENE_LOAD_BLOCKS;
    if (size > 0)
        TryScene({data + 1, size - 1}, data[0] & flags);
    return 0;
}
