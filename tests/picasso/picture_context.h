// Pictures for the tests of rasters, textures and files.
#pragma once

#include <functional>
#include <vector>

#include "picasso/raster/raster_internal.h"
#include "picasso_context.h"

using T_COLOURS = std::vector<uint32_t>;        // 0xAARRGGBB

struct T_PICTURE : T_SCRATCH_RASTER
{
    T_PICTURE(uint32_t width, uint32_t height, const std::function<uint32_t(uint32_t x, uint32_t y)>& colour)
    {
        EXPECT_TRUE(AllocRaster(this, MODE_ARGB_8888, width, height));
        for (uint32_t y = 0; y < height; ++y)
        {
            for (uint32_t x = 0; x < width; ++x)
                ColoursOf(this)[y * width + x] = colour(x, y);
        }
    }

    T_PICTURE(uint32_t width, uint32_t height, const T_COLOURS& colours)
        : T_PICTURE(width, height, [&](uint32_t x, uint32_t y) { return colours[y * width + x]; })
    {
    }
};

// The pixels as colours, whatever the mode.
inline T_COLOURS ColoursIn(const T_RASTER& raster)
{
    T_RASTER         source = raster;
    T_SCRATCH_RASTER colours;
    ConvertRaster(&source, &colours, MODE_ARGB_8888);
    return colours.data ? T_COLOURS(ColoursOf(&colours), ColoursOf(&colours) + PixelCount(&colours)) : T_COLOURS();
}

// Every pixel another colour, all opaque.
inline uint32_t SpreadColour(uint32_t x, uint32_t y)
{
    return 0xFF000000 | (x * 37 & 0xFF) << 16 | (y * 59 & 0xFF) << 8 | ((x + y) * 11 & 0xFF);
}

class cPictureTest : public cPicassoTest
{
protected:
    cPictureTest() : cPicassoTest(DisplayBackend::Null) {}

    // An engine path in the test's folder.
    std::string PathOf(const char* name) const { return ToEnginePath((m_folder / name).c_str()); }

    std::vector<uint8_t> BytesOf(const std::string& path) const
    {
        std::vector<uint8_t> bytes;
        EXPECT_TRUE(ReadWholeFile(path.c_str(), &bytes)) << path;
        return bytes;
    }

    // Cuts a file at every length and at some lengths in between: each must be refused.
    template <class Load>
    void ExpectAllCutsRefused(const std::string& path, Load load) const
    {
        const std::vector<uint8_t> whole = BytesOf(path);
        const std::string          cut = path + ".cut" + path.substr(path.rfind('.'));
        for (size_t length = 0; length < whole.size(); length += 1 + whole.size() / 97)
        {
            ASSERT_TRUE(WriteWholeFile(cut.c_str(), whole.data(), length));
            EXPECT_FALSE(load(cut.c_str())) << length << " of " << whole.size() << " bytes";
        }
    }
};
