// Draws the interface's icons and mouse pointers into texture banks.
//
//     build_icons FOLDER
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <stdexcept>
#include <string>

#include "exec/exec_base.h"
#include "host/files/files.h"
#include "pictures.h"
#include "picasso/bank.h"
#include "picasso/picasso_base.h"
#include "picasso/texture.h"

namespace
{
constexpr uint32_t SIZE   = 32;     // pixels
constexpr uint32_t LEVELS = 2;      // lists and title bars show icons at about half their size

T_TEXTURE* MakeTexture(const T_PICTURE& picture, const std::string& name)
{
    T_TEXTURE_INIT init = {.flags = TEXTURE_LINEAR | TEXTURE_ALPHA, .hotX = picture.hotX, .hotY = picture.hotY, .mode = MODE_ARGB_8888, .scale = 1.0f};
    init.addressU = init.addressV = ADDRESS_CLAMP;
    CalcMipLevels(&init, SIZE, SIZE, LEVELS);
    auto* texture = static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, name.c_str(), &init, RES_OWN_NAME));
    if (!texture)
        throw std::runtime_error("no texture for " + name);
    uint8_t* data = texture->data;
    for (uint32_t level = 0; level < LEVELS; ++level)
    {
        cCanvas canvas(SIZE >> level);
        picture.draw(canvas);
        const std::vector<uint32_t>& pixels = canvas.Pixels();
        memcpy(data, pixels.data(), pixels.size() * sizeof(uint32_t));
        data += pixels.size() * sizeof(uint32_t);
    }
    return texture;
}

void SaveBank(const std::filesystem::path& folder, const std::string& name, const std::vector<T_PICTURE>& pictures)
{
    const std::string  path = ToEnginePath((folder / (name + ".bnk")).c_str());
    T_TEXTURE_BANK_INIT init = {.textureCount = static_cast<uint32_t>(pictures.size()) + 1, .bankFlags = BANK_OWN_HOT_SPOTS,
                                .textureFlags = TEXTURE_LINEAR | TEXTURE_ALPHA};
    auto* bank = static_cast<T_TEXTURE_BANK*>(CreateResource(&_PicassoBase->textureBanks, path.c_str(), &init, RES_OWN_NAME | RES_FULL_PATH));
    for (const T_PICTURE& picture : pictures)
        AddTextureToBank(bank, MakeTexture(picture, name));
    if (SaveResourceAs(bank, path.c_str()) == 0)
        throw std::runtime_error("can't write " + path);
    RemoveResource(bank);
}
}

int main(int count, char** words)
{
    T_EXEC_INIT options = {};
    options.mainMemory  = 16 << 20;
    options.debugMemory = 1 << 20;
    if (count != 2 || !InitExec(&options))
    {
        fprintf(stderr, "usage: build_icons FOLDER\n");
        return EXIT_FAILURE;
    }
    InitTextureSystem();
    InitTextureBankSystem();

    int result = EXIT_SUCCESS;
    try
    {
        const std::filesystem::path folder = std::filesystem::absolute(words[1]);
        std::filesystem::create_directories(folder);
        SaveBank(folder, "IntuitionIcons", InterfaceIcons);
        SaveBank(folder, "MousePointers", MousePointers);
    }
    catch (const std::exception& failure)
    {
        fprintf(stderr, "build_icons: %s\n", failure.what());
        result = EXIT_FAILURE;
    }
    KillTextureBankSystem();
    KillTextureSystem();
    KillExec();
    return result;
}
