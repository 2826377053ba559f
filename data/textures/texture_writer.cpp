/*
 * Turns a painting into a DXT5 texture with its smaller levels and saves it, alone or as one of a
 * bank. Both ways go through MakeTexture, which sorts the picture by its alpha into opaque,
 * cut-out or soft, creates the texture and fills its levels from the largest down. Halving works
 * on uncompressed pixels; the result of each round is compressed in strips by several threads. The
 * constructor starts the parts of the engine that this needs, so textures can be made and saved
 * only while a cTextureWriter lives.
 */
#include "texture_writer.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>
#include <thread>

#include "exec/exec_base.h"
#include "host/files/files.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/dxt.h"
#include "picasso/texture/bank.h"

namespace
{
constexpr uint32_t SMALLEST_SIDE = 4;           // of a compressed level, pixels
// A multiple of 4, because DXT packs blocks of 4 x 4 pixels and a strip must not cut through one.
constexpr uint32_t STRIP = 64;                  // pixel rows that a thread compresses at a time
constexpr uint32_t TEST_VALUE = 144;            // a cut-out shows what has more alpha than this
constexpr uint64_t MEMORY = 64 << 20;

struct T_LEVEL
{
    uint32_t              width, height;
    std::vector<uint32_t> pixels;               // 0xAARRGGBB
};

uint32_t AlphaOf(uint32_t pixel) { return pixel >> 24; }

// Each channel apart; the 2 rounds to the nearest, so 1, 2, 2, 2 gives 9 / 4 = 2. Four times 255
// gives 255 again, so no channel spills into the next.
uint32_t Average(uint32_t a, uint32_t b, uint32_t c, uint32_t d)
{
    uint32_t mean = 0;
    for (uint32_t shift = 0; shift < 32; shift += 8)
        mean |= ((a >> shift & 0xFF) + (b >> shift & 0xFF) + (c >> shift & 0xFF) + (d >> shift & 0xFF) + 2) / 4 << shift;
    return mean;
}

T_LEVEL Halve(const T_LEVEL& level)
{
    T_LEVEL half = {level.width / 2, level.height / 2, {}};
    half.pixels.reserve(size_t{half.width} * half.height);
    for (uint32_t row = 0; row < half.height; ++row)
    {
        const uint32_t* upper = &level.pixels[size_t{row} * 2 * level.width];
        const uint32_t* lower = upper + level.width;
        for (uint32_t x = 0; x < level.width; x += 2)
            half.pixels.push_back(Average(upper[x], upper[x + 1], lower[x], lower[x + 1]));
    }
    return half;
}

// --- Cut-outs. Averaged leaves would fall below the test value and thin out with distance: each level shows as large a part
// of the picture as the first one.

float ShownPart(const T_LEVEL& level)
{
    const auto shown = std::count_if(level.pixels.begin(), level.pixels.end(), [](uint32_t pixel) { return AlphaOf(pixel) > TEST_VALUE; });
    return static_cast<float>(shown) / static_cast<float>(level.pixels.size());
}

// Scales alpha so that the faintest pixel that should show gets 145, one above the test value.
// With 16 pixels and a part of 0.25 the index is 3, the fourth highest alpha; if that is 100, then
// 100 becomes 145 and shows, while 99 becomes 143 and does not.
T_LEVEL KeepShownPart(T_LEVEL level, float part)
{
    std::vector<uint32_t> alphas(level.pixels.size());
    std::transform(level.pixels.begin(), level.pixels.end(), alphas.begin(), AlphaOf);
    const auto least = alphas.begin() + static_cast<ptrdiff_t>(part * static_cast<float>(alphas.size() - 1));
    std::nth_element(alphas.begin(), least, alphas.end(), std::greater{});
    // The 1 prevents a division by zero where that pixel is fully clear.
    const uint32_t limit = std::clamp(*least, 1u, TEST_VALUE + 1);      // alpha is only ever raised: opaque leaves stay opaque
    for (uint32_t& pixel : level.pixels)
        pixel = (pixel & 0xFFFFFF) | std::min(AlphaOf(pixel) * (TEST_VALUE + 1) / limit, 255u) << 24;
    return level;
}

// Smoke and shade have all degrees of alpha, a cut-out only few at its edges.
bool IsSoft(const T_LEVEL& level)
{
    // Neither 0 nor 255; exactly a quarter of such pixels still counts as a cut-out.
    const auto between = std::count_if(level.pixels.begin(), level.pixels.end(), [](uint32_t pixel) { return AlphaOf(pixel) % 255 != 0; });
    return between > static_cast<ptrdiff_t>(level.pixels.size() / 4);
}

// --- The texture

void Compress(const T_LEVEL& level, uint8_t* out)
{
    // Each jthread joins when the vector goes, so the strips are done before the function returns
    // and the caller replaces the level.
    std::vector<std::jthread> workers;
    for (uint32_t row = 0; row < level.height; row += STRIP)
    {
        // The row is copied, since the loop changes it while the thread runs.
        workers.emplace_back([&level, out, row]
        {
            const auto* pixels = reinterpret_cast<const uint8_t*>(&level.pixels[size_t{row} * level.width]);
            CompressRasterToDXT(pixels, out + GetDXTSize(MODE_DXT5, level.width, row), MODE_DXT5, level.width,
                                std::min(STRIP, level.height - row));
        });
    }
}

uint32_t CountLevels(const cPainting& painting)
{
    // Counted by the shorter side: 1024 x 256 gives 7 levels, the last 16 x 4.
    uint32_t levels = 1;
    while (std::min(painting.Width(), painting.Height()) >> levels >= SMALLEST_SIDE)
        ++levels;
    return levels;
}

T_TEXTURE* NewTexture(const std::string& name, const cPainting& painting, uint32_t flags)
{
    T_TEXTURE_INIT init = {};
    CalcMipLevels(&init, painting.Width(), painting.Height(), CountLevels(painting));
    init.flags = flags;
    init.levelCount = CountLevels(painting);
    init.mode = MODE_DXT5;
    init.scale = 1;
    return static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, name.c_str(), &init, RES_OWN_NAME));
}
}

cTextureWriter::cTextureWriter(const std::string& folder) : m_folder(ToEnginePath(std::filesystem::absolute(folder).c_str()) + "\\")
{
    std::filesystem::create_directories(folder);
    T_EXEC_INIT options = {};
    options.mainMemory = MEMORY;
    options.debugMemory = 1 << 20;
    if (!InitExec(&options))
        throw std::runtime_error("the engine does not start");
    InitTextureSystem();
    InitTextureBankSystem();
}

cTextureWriter::~cTextureWriter()
{
    KillTextureBankSystem();
    KillTextureSystem();
    KillExec();
}

static T_TEXTURE* MakeTexture(const std::string& name, const cPainting& painting)
{
    T_LEVEL    level = {painting.Width(), painting.Height(), painting.Pixels()};
    const bool hasAlpha = std::any_of(level.pixels.begin(), level.pixels.end(), [](uint32_t pixel) { return AlphaOf(pixel) < 255; });
    const bool isCutOut = hasAlpha && !IsSoft(level);
    T_TEXTURE* texture = NewTexture(name, painting, isCutOut ? TEXTURE_ALPHA | TEXTURE_ALPHA_MASK : hasAlpha ? +TEXTURE_ALPHA : 0);
    if (!texture || !texture->data)
        throw std::runtime_error("no memory for the texture " + name);

    const float part = ShownPart(level);
    uint8_t*    out = texture->data;
    for (uint32_t i = CountLevels(painting); i > 0; --i)
    {
        // The raised alpha goes into the output alone: the next level is averaged from the
        // unraised one, or the corrections would add up.
        Compress(isCutOut ? KeepShownPart(level, part) : level, out);
        out += GetDXTSize(MODE_DXT5, level.width, level.height);
        level = Halve(level);
    }
    return texture;
}

static void SaveAndFree(T_RESOURCE* resource, const std::string& path)
{
    // Kept until the resource is gone, so that a failed save frees it too.
    const bool isSaved = SaveResourceAs(resource, path.c_str());
    RemoveResource(resource);
    if (!isSaved)
        throw std::runtime_error("can't write " + path);
}

void cTextureWriter::Write(const std::string& name, const cPainting& painting, uint32_t flags) const
{
    T_TEXTURE* texture = MakeTexture(name, painting);
    // Added before saving, to whatever alpha flags MakeTexture chose.
    texture->textureFlags |= flags;
    SaveAndFree(texture, m_folder + name + ".tex");
}

void cTextureWriter::WriteBank(const std::string& name, const std::vector<cPainting>& paintings) const
{
    const T_TEXTURE_BANK_INIT init = {.textureFlags = TEXTURE_ALPHA | TEXTURE_LINEAR};
    auto* bank = static_cast<T_TEXTURE_BANK*>(CreateResource(&_PicassoBase->textureBanks, name.c_str(), &init, RES_OWN_NAME));
    if (!bank)
        throw std::runtime_error("no memory for the bank " + name);
    for (const cPainting& painting : paintings)
        AddTextureToBank(bank, MakeTexture(name, painting));
    SaveAndFree(bank, m_folder + name + ".bnk");
}
