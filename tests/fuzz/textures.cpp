// Any bytes as a texture file: refused, or a texture that goes to the card and into a new file. The first byte chooses
// the version.
#include "picasso/card_options.h"
#include "picture_context.h"

static std::string s_path;

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartPictures();
    s_path = InputPath(".tex");
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    if (size == 0)
        return 0;
    uint8_t*   block = CopyInput(data + 1, size - 1);
    T_RFILE*   file = ROpen("input", "r", RESOURCE_TEXTURE, 0, block, uint32_t(size - 1));
    T_TEXTURE* texture = file ? LoadTexture(file, "input", data[0] % 10) : nullptr;
    if (file)
        RClose(file);
    if (!texture)
        return 0;
    AddResourceToList(&_PicassoBase->textures, "input", texture, RES_OWN_NAME | RES_ON_CARD);
    SaveResourceAs(texture, s_path.c_str());
    if (ActivateResource(texture))
        RemoveResource(texture);
    return 0;
}
