// Any bytes as a texture bank file: refused, or a bank whose images can be drawn.
#include "picasso/card_options.h"
#include "picture_context.h"

static std::string s_path;

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartPictures();
    s_path = InputPath(".bnk");
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    SaveFile(s_path.c_str(), data, size);
    constexpr uint32_t FLAGS = RES_OWN_NAME | RES_FULL_PATH | RES_QUIET | RES_ACTIVATE | RES_ON_CARD;
    auto* bank = OpenResourceAs<T_TEXTURE_BANK>(&_PicassoBase->textureBanks, s_path.c_str(), FLAGS);
    if (!bank)
        return 0;
    for (uint32_t i = 0; i < bank->textures.count; ++i)
        DrawImage(bank, i, 0, 0);
    FlushDrawBuffers(nullptr, nullptr, true);
    RemoveResource(bank);
    return 0;
}
