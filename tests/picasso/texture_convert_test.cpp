// Textures made from pictures, colours and functions.
#include "picasso/texture/texture_internal.h"
#include "picture_context.h"

namespace
{
// Turns pictures, colours and functions into textures and checks size, levels, mode and texels of
// the result. The mode and the number of levels are shared settings, which have to be set before
// CreateTextureFromRaster reads them and which a conversion may change. Later tests resize
// finished textures, either by taking a smaller level or by building anew, and follow the pointer
// that comes back. The last ones leave the pixels on the card alone and check what a save brings
// back from there.
class TextureConversions : public cPictureTest
{
protected:
    // The conversion takes neither mode nor levels as arguments, so both settings are written anew
    // on each call. The number of levels is an upper limit: 8 asked for a 100 x 100 picture gives
    // 7.
    static T_TEXTURE* Create(uint32_t width, uint32_t height, uint32_t mode, uint32_t levels, uint32_t flags)
    {
        T_PICTURE picture(width, height, SpreadColour);
        SetTextureConversionFormat(mode);
        SetTextureConversionMipLevel(levels);
        return CreateTextureFromRaster(&picture, "made", flags);
    }

    // The colour depends on the position, so texels that end up in the wrong place can be told.
    std::string SavePicture(const char* name, uint32_t width, uint32_t height)
    {
        T_PICTURE picture(width, height, SpreadColour);
        T_BITMAP  bitmap = {};
        CopyRasterRecord(&picture, &bitmap.raster);
        EXPECT_TRUE(SavePNG(PathOf(name).c_str(), &bitmap));
        return PathOf(name);
    }
};

TEST_F(TextureConversions, SizesAndLevels)
{
    // Sides go up to a power of two, 100 to 128, or down to 64 with CREATE_TEXTURE_FIT, which also
    // brings 2048 x 64 to a ratio of 8:1. Levels follow the shorter side and stop at 2, so 128
    // gives 7, but there is at least one. The compressed mode stops at 4, so 16 gives 3: 16, 8 and
    // 4.
    const struct
    {
        uint32_t width, height, flags, mode, textureWidth, textureHeight, levels;
    } cases[] = {
        {100, 100, 0, MODE_RGB_565, 128, 128, 7},
        {100, 100, CREATE_TEXTURE_FIT, MODE_RGB_565, 64, 64, 6},
        {2048, 64, CREATE_TEXTURE_FIT, MODE_RGB_565, 512, 64, 6},
        {64, 16, 0, MODE_DXT5, 64, 16, 3},
        {600, 100, 0, MODE_RGB_565, 128, 128, 7},       // six faces
        {1, 256, 0, MODE_RGB_565, 1, 256, 1},
        {64, 64, 0, MODE_P_8, 64, 64, 6},
    };
    for (const auto& [width, height, flags, mode, textureWidth, textureHeight, levels] : cases)
    {
        // Asks for 8 levels each time, more than any case can have, so the limit comes from the
        // size.
        const T_TEXTURE* texture = Create(width, height, mode, 8, flags);
        ASSERT_TRUE(texture);
        EXPECT_EQ(texture->width, textureWidth) << width << " x " << height;
        EXPECT_EQ(texture->height, textureHeight) << width << " x " << height;
        EXPECT_EQ(texture->levelCount, levels) << width << " x " << height;
        EXPECT_EQ(texture->mode, mode);
    }
}

TEST_F(TextureConversions, ModesThatCantBeBuiltBecomeTrueColour)
{
    // Compressed modes work in blocks of 4 x 4, and this picture is smaller than one.
    EXPECT_EQ(Create(2, 2, MODE_DXT5, 8, 0)->mode, MODE_ARGB_8888);
    // The fallback is written to the shared setting too, so a caller has to set its mode again
    // before the next conversion.
    EXPECT_EQ(TextureConversion.mode, MODE_ARGB_8888);
    for (uint32_t mode : {MODE_YIQ_422, MODE_AYIQ_8422, MODE_AP_88, MODE_DXT4})
    {
        const T_TEXTURE* texture = Create(8, 8, mode, 1, 0);
        EXPECT_EQ(texture->mode, MODE_ARGB_8888);
        // In a picture 8 wide, texel 9 is column 1 of row 1.
        EXPECT_EQ(reinterpret_cast<uint32_t*>(texture->data)[9], SpreadColour(1, 1));
    }
    EXPECT_EQ(Create(8, 8, MODE_16BIT, 1, 0)->mode, MODE_16BIT);
}

TEST_F(TextureConversions, LevelsAreAveragesOfTheOneAbove)
{
    // The columns are 0x00, 0x10, 0x20 and 0x30, the same in every row, so averages are easy to
    // tell.
    T_PICTURE picture(4, 4, [](uint32_t x, uint32_t) { return 0xFF000000 + x * 0x10; });
    SetTextureConversionFormat(MODE_ARGB_8888);
    SetTextureConversionMipLevel(8);
    const T_TEXTURE* texture = CreateTextureFromRaster(&picture, "made", 0);
    const auto*      texels = reinterpret_cast<const uint32_t*>(texture->data);
    // 16 texels and 4 more, at four bytes each. The level of 1 x 1 isn't built, though 8 levels
    // were asked for.
    ASSERT_EQ(texture->dataSize, 80u);
    // The second level starts after the 16 texels of the first. Its texels are (0x00 + 0x10) / 2 =
    // 0x08 and (0x20 + 0x30) / 2 = 0x28.
    EXPECT_EQ(texels[16], 0xFF000008);
    EXPECT_EQ(texels[17], 0xFF000028);
}

TEST_F(TextureConversions, AlphaIsFound)
{
    const auto flagsOf = [](uint32_t first, uint32_t second)
    {
        T_PICTURE picture(2, 1, {first, second});
        SetTextureConversionFormat(MODE_ARGB_8888);
        return CreateTextureFromRaster(&picture, "made", CREATE_TEXTURE_ALPHA)->textureFlags;
    };
    // Alpha that is 0 everywhere counts as none at all. Only 0 and 255 together make a mask, and a
    // value between them, such as 0x10, makes plain alpha.
    EXPECT_EQ(flagsOf(0x00FFFFFF, 0x00FFFFFF), 0u);
    EXPECT_EQ(flagsOf(0x00FFFFFF, 0xFFFFFFFF), TEXTURE_ALPHA | TEXTURE_ALPHA_MASK);
    EXPECT_EQ(flagsOf(0x00FFFFFF, 0x10FFFFFF), uint32_t{TEXTURE_ALPHA});
}

TEST_F(TextureConversions, ColoursAreSharedByName)
{
    T_TEXTURE* red = CreateTextureFromColour(MODE_ARGB_8888, 255, 0, 0, 255);
    ASSERT_TRUE(red);
    // The name holds the four channels in the order of the arguments, alpha last, while the texel
    // below has alpha on top.
    EXPECT_STREQ(red->name, "DC_ff0000ff");
    EXPECT_EQ(CreateTextureFromColour(MODE_ARGB_8888, 255, 0, 0, 255), red);
    // The second request found the texture by its name and counted as another user.
    EXPECT_EQ(red->useCount, 2u);
    // Brings the pixels into memory, as data is read right after.
    ASSERT_TRUE(ReadTextureToRaster(red));
    EXPECT_EQ(*reinterpret_cast<uint32_t*>(red->data), 0xFFFF0000);
}

TEST_F(TextureConversions, TexelsInEveryMode)
{
    // The colour set below is red 0, green 0x82, blue 0x84 and alpha 0x40. For MODE_RGB_565 that
    // is (0x82 >> 2) << 5 | 0x84 >> 3 = 0x0410. The modes with an intensity get 0x84, the largest
    // channel. Compressed texels can't be set singly and stay 0.
    const struct
    {
        uint32_t mode, expected;
    } cases[] = {{MODE_A_8, 0x40}, {MODE_AI_44, 0x48}, {MODE_RGB_565, 0x0410}, {MODE_ARGB_4444, 0x4088}, {MODE_AI_88, 0x4084},
                 {MODE_ARGB_8888, 0x40008284}, {MODE_DXT5, 0}};
    for (const auto& [mode, expected] : cases)
    {
        T_TEXTURE_INIT init = {};
        CalcMipLevels(&init, 4, 4, 1);
        init.mode = mode;
        T_TEXTURE* texture = NewLooseTexture(&init);
        // Without a known start, the 0 expected for the compressed mode would say nothing.
        memset(texture->data, 0, texture->dataSize);
        // Coordinates outside 0 to 1 wrap round: -0.25 becomes 0.75, column 3, and 1.25 becomes
        // 0.25, row 1. That is texel 1 * 4 + 3 = 7.
        SetTexelColour(texture, -0.25f, 1.25f, 0, 0x82, 0x84, 0x40);
        // Starts at 0, as modes of one or two bytes fill only the lower part.
        uint32_t texel = 0;
        memcpy(&texel, texture->data + 7 * GetModeBytesPerPixel(mode), GetModeBytesPerPixel(mode));
        EXPECT_EQ(texel, expected) << format_names[mode];
    }
}

TEST_F(TextureConversions, DirectionsOfACube)
{
    T_TEXTURE* cube = CreateNormalizationCubeMap(4);
    ASSERT_TRUE(cube && ReadTextureToRaster(cube));
    const auto* texels = reinterpret_cast<const uint32_t*>(cube->data);
    EXPECT_EQ(cube->dataSize, 6u * 16 * 4);
    // Each part of the direction goes from -1..1 to 0..255: 1 / sqrt(3) is 0.577, and 127.5 +
    // 0.577 * 127.5 = 201 = 0xC9. The negative side gives 53 = 0x35.
    EXPECT_EQ(texels[0], 0xC9C9C9u);            // (1, 1, 1) normalised
    // The faces lie side by side in rows of 6 * 4 = 24 texels, so 23 ends the first row.
    EXPECT_EQ(texels[23], 0x35C935u);           // (-1, 1, -1), the last face's right upper corner
    ASSERT_TRUE(CreateNormalizationCubeMap(1));
}

// An imported picture is drawn at its own size, whatever the texture's.
TEST_F(TextureConversions, ImportedPicturesKeepTheirSize)
{
    const std::string path = SavePicture("photo.png", 100, 50);
    T_TEXTURE*        texture = ImportTextureImage(nullptr, path.c_str(), 0, false);
    ASSERT_TRUE(texture);
    uint32_t width, height;
    GetTextureDrawSize(texture, &width, &height);
    EXPECT_EQ(texture->width, 128);
    EXPECT_EQ(texture->height, 64);
    EXPECT_EQ(width, 100u);
    EXPECT_EQ(height, 50u);
    // A second import of the same path gives the texture that is already there.
    EXPECT_EQ(ImportTextureImage(nullptr, path.c_str(), 0, false), texture);
    EXPECT_FALSE(ImportTextureImage(nullptr, PathOf("missing.png").c_str(), 0, false));
}

TEST_F(TextureConversions, ImagesOpenAndSaveAsTextures)
{
    SetTextureConversionFormat(MODE_ARGB_8888);
    auto* texture = OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, SavePicture("photo.png", 16, 16).c_str(),
                                              RES_FULL_PATH | RES_OWN_NAME);
    ASSERT_TRUE(texture);
    // The ending of the path chooses the picture format.
    ASSERT_TRUE(SaveResourceAs(texture, PathOf("copy.tga").c_str()));
    const T_BITMAP* copy = LoadTGA(PathOf("copy.tga").c_str());
    ASSERT_TRUE(copy);
    EXPECT_EQ(ColoursIn(copy->raster)[17], SpreadColour(1, 1));
}

// --- Other sizes

TEST_F(TextureConversions, ResizedToALevelOrRebuilt)
{
    T_TEXTURE* texture = Create(32, 16, MODE_ARGB_8888, 4, 0);
    // Copies the second level, 16 x 8 texels after the 32 * 16 = 512 of the first, before resizing
    // can replace the texture.
    const auto second = T_COLOURS(reinterpret_cast<uint32_t*>(texture->data) + 512, reinterpret_cast<uint32_t*>(texture->data) + 640);
    // Level two already has the wanted size and becomes the first, with its texels unchanged. The
    // old pointer is given up for the one returned.
    texture = ResizeTextureToMax(texture, 16);
    EXPECT_EQ(texture->width, 16);
    EXPECT_EQ(texture->height, 8);
    EXPECT_EQ(texture->levelCount, 3u);
    EXPECT_EQ(T_COLOURS(reinterpret_cast<uint32_t*>(texture->data), reinterpret_cast<uint32_t*>(texture->data) + 128), second);

    // No level is this large, so the texture is built anew from the 16 x 8 one. The corners must
    // keep their colours.
    texture = ResizeTextureToMax(texture, 64);
    EXPECT_EQ(texture->width, 64);
    EXPECT_EQ(reinterpret_cast<uint32_t*>(texture->data)[0], second[0]);
    EXPECT_EQ(reinterpret_cast<uint32_t*>(texture->data)[64 * 32 - 1], second[127]);

    // The levels are 32 and 16, so 8 has to be built, and the palette mode must survive that.
    texture = ResizeTextureToMax(Create(32, 32, MODE_P_8, 2, 0), 8);
    EXPECT_EQ(texture->width, 8);
    EXPECT_EQ(texture->mode, MODE_P_8);

    texture = ResizeTextureToMax(Create(512, 128, MODE_P_8, 4, 0), 16);
    // One byte a texel for levels of 16 x 4, 8 x 2 and 4 x 1.
    EXPECT_EQ(texture->dataSize, 16u * 4 + 8 * 2 + 4 * 1);
    EXPECT_EQ(texture->levelCount, 3u) << "the levels end where the shorter side is 1";
}

TEST_F(TextureConversions, CompressedOnesAreRebuiltFromTheirPicture)
{
    const std::string path = SavePicture("photo.png", 64, 64);
    T_TEXTURE*        texture = Create(32, 32, MODE_DXT5, 1, 0);
    TextureReconversionSource = nullptr;
    // Without a source the caller gets the old texture back, unchanged in place, and a message.
    EXPECT_EQ(ResizeTextureToMax(texture, 64), texture);
    EXPECT_THAT(cExecScope::boxes, testing::Contains(testing::HasSubstr("No source name defined for texture reconversion")));

    // The setting is a bare pointer into path, so it is cleared again before path goes out of
    // scope.
    TextureReconversionSource = path.c_str();
    T_TEXTURE* rebuilt = ResizeTextureToMax(texture, 64);
    TextureReconversionSource = nullptr;
    EXPECT_EQ(rebuilt->width, 64);
    EXPECT_EQ(rebuilt->mode, MODE_DXT5);
    // 16 bytes for each block of 4 x 4: 64 * 64 / 16 = 256 blocks.
    EXPECT_EQ(rebuilt->dataSize, 4096u);
}

// --- On the card

using DrawnTextures = cPicassoTest;

// Pixels that can't be read back are drawn and taken from there, alpha included, at any size.
TEST_F(DrawnTextures, CompressedOnesOnTheCardAreSavedAsTheyLook)
{
    T_PICTURE picture(1024, 512, [](uint32_t x, uint32_t) { return x < 512 ? 0x40FF0000 : 0xFF0000FF; });
    SetTextureConversionFormat(MODE_DXT5);
    SetTextureConversionMipLevel(1);
    T_TEXTURE* texture = CreateTextureFromRaster(&picture, "card",
                                                 CREATE_TEXTURE_RESOURCE | CREATE_TEXTURE_ALPHA | CREATE_TEXTURE_CARD_ONLY);
    // The pixels leave memory when the texture goes to the card, so activation has to come before
    // the look at data.
    ASSERT_TRUE(texture && ActivateResource(texture) && !texture->data);
    // Saving draws the texture, and a hot spot would shift that drawing. It must neither show in
    // the file nor be lost.
    texture->hotX = 9;

    const std::string path = ToEnginePath((m_folder / "saved.png").c_str());
    ASSERT_TRUE(SaveResourceAs(texture, path.c_str()));
    const T_BITMAP* saved = LoadPNG(path.c_str());
    ASSERT_TRUE(saved);
    ASSERT_EQ(saved->raster.width, 1024);
    const auto* colours = reinterpret_cast<const uint32_t*>(saved->raster.data);
    // Compression may change alpha a little, so a difference of 2 is allowed.
    EXPECT_NEAR(double(colours[0] >> 24), 0x40, 2);
    EXPECT_EQ(colours[0] & 0xFFFFFF, 0xFF0000u);
    EXPECT_EQ(colours[1024 * 512 - 1], 0xFF0000FF);
    EXPECT_EQ(texture->hotX, 9);
    EXPECT_TRUE(texture->alphaInUse);
}

TEST_F(DrawnTextures, ThoseOnTheCardAloneAreSavedInTrueColour)
{
    for (const uint32_t mode : {MODE_RGB_565, MODE_ARGB_1555, MODE_ARGB_4444})
    {
        T_PICTURE picture(8, 8, T_COLOURS(64, 0xFFFF0000));
        SetTextureConversionFormat(mode);
        SetTextureConversionMipLevel(1);
        T_TEXTURE* texture = CreateTextureFromRaster(&picture, "card", CREATE_TEXTURE_RESOURCE | CREATE_TEXTURE_CARD_ONLY);
        ASSERT_TRUE(texture && ActivateResource(texture) && !texture->data);
        const std::string path = ToEnginePath((m_folder / "saved.tga").c_str());
        ASSERT_TRUE(SaveResourceAs(texture, path.c_str())) << mode;
        // MODE_ARGB_4444 keeps four bits a channel, so only the upper four are compared, and alpha
        // is left out.
        EXPECT_EQ(ColoursIn(LoadTGA(path.c_str())->raster)[0] & 0xF0F0F0, 0xF00000u);
        // The next round uses the same name and must not meet this texture.
        RemoveResource(texture);
    }
}
}
