// Texture banks: cut from a picture, saved, loaded and drawn.
#include "picture_context.h"
#include "support/folders.h"

namespace
{
// Writes a picture of eight plain cells, cuts it into a texture bank and checks the result against
// the same colour formula that painted the picture. The bank then goes through saving, loading, a
// changed or removed picture, and drawing. Banks are made in the shared lists of _PicassoBase, so
// several tests also look there for what was left behind. The last fixture draws instead, and
// reads the hot spot's effect off the screen.
constexpr BankConversionParams CONVERSION = {1, 1, MODE_ARGB_8888};

class TextureBanks : public cPictureTest
{
protected:
    // A picture of 4 x 2 cells of 8 pixels, each in a colour of its own.
    std::string SaveCells(const char* name, uint32_t cell = 8)
    {
        // Whole-number division gives every pixel of a cell the same index. With cells of 8, pixel
        // (17, 9) is in column 2 of row 1, so its index is 1 * 4 + 2 = 6 and its colour
        // 0xFF708090.
        T_PICTURE picture(4 * cell, 2 * cell, [=](uint32_t x, uint32_t y) { return CellColour(y / cell * 4 + x / cell); });
        T_BITMAP  bitmap = {};
        CopyRasterRecord(&picture, &bitmap.raster);
        EXPECT_TRUE(SavePNG(PathOf(name).c_str(), &bitmap));
        return PathOf(name);
    }

    T_TEXTURE_BANK* MakeBank(const std::string& picture)
    {
        // The last argument decides whether the pixels stay in memory. With true their data is
        // null after the call, and FirstTexel can't be used on such a bank.
        return CreateBankFromBitmap(&_PicassoBase->textureBanks, picture.c_str(), 8, 8, &CONVERSION, false);
    }

    T_TEXTURE_BANK* Open(const std::string& path, uint32_t flags = RES_FULL_PATH | RES_OWN_NAME)
    {
        return OpenResourceAs<T_TEXTURE_BANK>(&_PicassoBase->textureBanks, path.c_str(), flags);
    }

    // Indexes 0 to 7 stay clear of a carry between channels: 7 gives 0xFF8090A0. From 13 on blue
    // would run over into green.
    static uint32_t CellColour(uint32_t index) { return 0xFF102030 + index * 0x101010; }

    // One texel is enough to know a cell, as each has a single colour. The call also makes that
    // texture the bank's active one, and it needs pixels in memory.
    static uint32_t FirstTexel(T_TEXTURE_BANK* bank, uint32_t index)
    {
        return *reinterpret_cast<uint32_t*>(SetBankActiveTexture(bank, index)->data);
    }
};

TEST_F(TextureBanks, CutFromAPictureRowByRow)
{
    T_TEXTURE_BANK* bank = MakeBank(SaveCells("icons.png"));
    ASSERT_TRUE(bank);
    ASSERT_EQ(bank->textures.count, 8u);
    for (uint32_t i = 0; i < 8; ++i)
        EXPECT_EQ(FirstTexel(bank, i), CellColour(i));
    // An index beyond the end gives the last texture, here 7 for 99.
    EXPECT_EQ(SetBankActiveTexture(bank, 99), SetBankActiveTexture(bank, 7));
    EXPECT_STREQ(bank->name, "icons");
    // The picture itself must not stay behind as a texture of its own. The list is asked whether
    // it is empty before its head is searched.
    EXPECT_TRUE(IsListEmpty(&_PicassoBase->textures) || !FindNode(_PicassoBase->textures.head, "icons"));
}

TEST_F(TextureBanks, ComeBackFromTheirFileAsTheyWere)
{
    T_TEXTURE_BANK* bank = MakeBank(SaveCells("icons.png"));
    // None of these values is what the bank was made with, so a field that the file drops shows up
    // after loading. The negative one also tests the sign.
    bank->hotX = 3;
    bank->hotY = -4;
    bank->value = 77;
    bank->scale = 2.5f;
    bank->textureFlags = TEXTURE_LINEAR;
    ASSERT_TRUE(SaveResourceAs(bank, PathOf("saved.bnk").c_str()));
    // The flag was set on the bank alone. The loaded textures carry it further down, but those in
    // use must not get it from being saved.
    EXPECT_FALSE(SetBankActiveTexture(bank, 0)->textureFlags & TEXTURE_LINEAR) << "saving changed the bank in use";

    T_TEXTURE_BANK* loaded = Open(PathOf("saved.bnk"));
    ASSERT_TRUE(loaded);
    ASSERT_EQ(loaded->textures.count, 8u);
    EXPECT_EQ(loaded->hotX, 3);
    EXPECT_EQ(loaded->hotY, -4);
    EXPECT_EQ(loaded->value, 77);
    EXPECT_TRUE(loaded->textureFlags & TEXTURE_LINEAR) << "the next save would lose it";
    EXPECT_EQ(loaded->scale, 2.5f);
    // This is the size of the whole picture, 4 * 8 by 2 * 8, and not that of a cell.
    EXPECT_EQ(loaded->sourceWidth, 32);
    EXPECT_EQ(loaded->sourceHeight, 16);
    EXPECT_STREQ(loaded->sourceBitmap.text, PathOf("icons.png").c_str());
    for (uint32_t i = 0; i < 8; ++i)
    {
        EXPECT_EQ(FirstTexel(loaded, i), CellColour(i));
        EXPECT_TRUE(SetBankActiveTexture(loaded, i)->textureFlags & TEXTURE_LINEAR);
        EXPECT_EQ(SetBankActiveTexture(loaded, i)->hotX, 3);
    }
    // The check gets the loader as a function that tells whether a path was accepted, so a null
    // bank counts as refused.
    ExpectAllCutsRefused(PathOf("saved.bnk"), [](const char* path) { return LoadTextureBank(path) != nullptr; });
}

// Pixels that went to the card come back for the file; compressed ones can't, and then the old file stays.
TEST_F(TextureBanks, SavedFromTheCard)
{
    const std::string picture = SaveCells("icons.png"), target = PathOf("saved.bnk");
    T_TEXTURE_BANK*   bank = CreateBankFromBitmap(&_PicassoBase->textureBanks, picture.c_str(), 8, 8, &CONVERSION, true);
    // Null data shows that the pixels are no longer in memory, without which the save below would
    // prove nothing.
    ASSERT_FALSE(SetBankActiveTexture(bank, 0)->data);
    ASSERT_TRUE(SaveResourceAs(bank, target.c_str()));
    // Pixels fetched for the file must not stay in memory afterwards.
    EXPECT_FALSE(SetBankActiveTexture(bank, 0)->data);
    EXPECT_EQ(FirstTexel(Open(target), 5), CellColour(5));

    const BankConversionParams compressed = {1, 1, MODE_DXT5};
    // Taken after the good save, so that the failed one has something to spoil.
    const auto                 before = BytesOf(target);
    bank = CreateBankFromBitmap(&_PicassoBase->textureBanks, picture.c_str(), 8, 8, &compressed, true);
    EXPECT_FALSE(SaveResourceAs(bank, target.c_str()));
    EXPECT_EQ(BytesOf(target), before);
}

TEST_F(TextureBanks, CutAgainWhenThePictureGrows)
{
    const std::string picture = SaveCells("icons.png");
    T_TEXTURE_BANK*   bank = MakeBank(picture);
    bank->hotX = 2;
    bank->textureFlags = TEXTURE_LINEAR;
    // Writes over the same file with cells of 16, which makes the picture 64 x 32.
    SaveCells("icons.png", 16);
    // The bank gets no path here and has to find its picture by itself.
    ASSERT_TRUE(ReOpen(bank));
    // The grid of 4 x 2 is kept and the cells grow. Cutting by the old 8 pixels would give 8 * 4 =
    // 32 textures.
    ASSERT_EQ(bank->textures.count, 8u);
    EXPECT_EQ(SetBankActiveTexture(bank, 6)->width, 16);
    // The new textures take the hot spot that was set on the bank before the cut.
    EXPECT_EQ(SetBankActiveTexture(bank, 6)->hotX, 2);
    EXPECT_EQ(bank->textureFlags, uint32_t{TEXTURE_LINEAR});

    // Without the picture everything stays.
    std::filesystem::remove(m_folder / "icons.png");
    EXPECT_FALSE(ReOpen(bank));
    EXPECT_EQ(bank->textures.count, 8u);
}

TEST_F(TextureBanks, PaddedCellsStayWhenCutAgain)
{
    // 24 is no power of two. The picture is 96 x 48, so cells of 24 give 4 * 2 = 8 textures, while
    // a side rounded up to 32 would give only 3 * 1.
    T_TEXTURE_BANK* bank = CreateBankFromBitmap(&_PicassoBase->textureBanks, SaveCells("icons.png", 24).c_str(),
                                                24, 24, &CONVERSION, false);
    ASSERT_TRUE(SaveResourceAs(bank, PathOf("saved.bnk").c_str()));
    // The loaded bank must know its true cell size from the file, just as the first knows it from
    // being made.
    for (T_TEXTURE_BANK* each : {bank, Open(PathOf("saved.bnk"))})
    {
        ASSERT_TRUE(ReloadBankFromBitmap(each, PathOf("icons.png").c_str(), &CONVERSION));
        EXPECT_EQ(each->textures.count, 8u);
    }
}

TEST_F(TextureBanks, WithoutAPictureThereIsNone)
{
    EXPECT_FALSE(MakeBank(PathOf("missing.png")));
    EXPECT_THAT(cExecScope::boxes, testing::Contains(testing::HasSubstr("The bitmap could not be opened.")));
    // A failed cut leaves no half-made bank in the list.
    EXPECT_TRUE(IsListEmpty(&_PicassoBase->textureBanks));

    const T_TEXTURE_BANK_INIT nothing = {};
    auto* empty = static_cast<T_TEXTURE_BANK*>(CreateResource(&_PicassoBase->textureBanks, "empty", &nothing, RES_OWN_NAME));
    EXPECT_FALSE(SetBankActiveTexture(empty, 0));
    // There is nothing to compare: the test passes if drawing from a bank without textures
    // returns.
    DrawImage(empty, 0, 10, 10);
}

// Windows and tools ask for images by number.
TEST_F(TextureBanks, TheInstallationHasAllIconsAndPointers)
{
    const struct
    {
        const char* name;
        // A lower limit, as a bank may hold more images than are asked for.
        uint32_t    images;
    } banks[] = {{"IntuitionIcons", 22}, {"MousePointers", 19}, {"AppConsoleIcons", 1}, {"AppPrefsIcons", 7}, {"AppWalkerIcons", 7},
                 {"AppFinderIcons", 16}, {"AppMagnifyIcons", 1}, {"AppKortalIcons", 7}, {"AppQDLIcons", 1}};
    for (const auto& [name, images] : banks)
    {
        T_TEXTURE_BANK* bank = Open(ToEnginePath((INSTALLATION_FOLDER + "/System/Resources/TextureBanks/").c_str()) + name + ".bnk");
        ASSERT_TRUE(bank) << name;
        EXPECT_GE(bank->textures.count, images) << name;
        for (const T_TEXTURE& texture : bank->textures)
        {
            // Reads the pixels as 32 x 32 texels of four bytes with alpha on top. One opaque texel
            // is enough to show that an image isn't blank.
            const auto* texels = reinterpret_cast<const uint32_t*>(texture.data);
            EXPECT_EQ(texture.width, 32) << name;
            EXPECT_TRUE(std::any_of(texels, texels + 32 * 32, [](uint32_t texel) { return texel >> 24 == 255; })) << name;
        }
    }
}

class DrawnBanks : public cPicassoTest
{
};

// Quads that are queued when a bank grows are dropped, not drawn from where their texture was.
TEST_F(DrawnBanks, ImagesLieAtTheBanksHotSpot)
{
    T_TEXTURE_BANK_INIT init = {};
    // The hot spot is taken off the position: an image drawn at (100, 100) starts at (98, 99).
    init.hotX = 2;
    init.hotY = 1;
    auto* bank = static_cast<T_TEXTURE_BANK*>(CreateResource(&_PicassoBase->textureBanks, "drawn", &init, RES_OWN_NAME));
    AddTextureToBank(bank, MakeTexture("red", 4, 4, T_COLOURS(16, 0xFFFF0000)));
    AddTextureToBank(bank, MakeTexture("green", 4, 4, T_COLOURS(16, 0xFF00FF00)));
    Draw([&]
    {
        DrawImage(bank, 0, 100, 100);
        DrawImage(bank, 1, 10, 10);
    });
    EXPECT_EQ(PixelAt(98, 99), 0xFF0000u);
    EXPECT_EQ(PixelAt(101, 102), 0xFF0000u);
    // Right and bottom lie one past the last pixel. The green image starts at (10 - 2, 10 - 1),
    // and the red one ends at (98 + 4, 99 + 4).
    EXPECT_EQ(DrawnArea(), (T_RECT{8, 9, 102, 103}));

    Draw([&]
    {
        DrawImage(bank, 0, 100, 100);
        // Grows the bank while image 0 is still queued, so that quad is dropped.
        AddTextureToBank(bank, MakeTexture("blue", 4, 4, T_COLOURS(16, 0xFF0000FF)));
        DrawImage(bank, 2, 50, 50);
    });
    // Only the blue image is left, from (50 - 2, 50 - 1) and 4 pixels wide and high.
    EXPECT_EQ(DrawnArea(), (T_RECT{48, 49, 52, 53}));
}
}
