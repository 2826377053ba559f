// Texture files of every version.
#include "exec/core/bytes.h"
#include "picasso/card_options.h"
#include "picasso/texture/texture_internal.h"
#include "picture_context.h"

namespace
{
// Writes texture files field by field, as older versions had them.
class cFileBytes
{
public:
    // Each value takes the size of its own type, so the type at the call decides the layout: a
    // plain 0 or 3.0f is four bytes, int16_t{5} is two.
    template <class... Values>
    cFileBytes& Put(Values... values)
    {
        (Append(&values, sizeof(values)), ...);
        return *this;
    }

    cFileBytes& Fill(size_t count, uint8_t value)
    {
        m_bytes.insert(m_bytes.end(), count, value);
        return *this;
    }

    const std::vector<uint8_t>& Bytes() const { return m_bytes; }

private:
    // Values are added one by one, so there is no padding between them as a struct might have.
    void Append(const void* bytes, size_t size)
    {
        m_bytes.insert(m_bytes.end(), static_cast<const uint8_t*>(bytes), static_cast<const uint8_t*>(bytes) + size);
    }

    std::vector<uint8_t> m_bytes;
};

// Twelve bytes that every version starts with: mark, kind, version and a word of 0. The reference
// that Put returns is copied into the result before the temporary ends.
cFileBytes Header(uint16_t version)
{
    return cFileBytes().Put(0x00544558, uint16_t{RESOURCE_TEXTURE}, version, 0);
}

class TextureFiles : public cPictureTest
{
protected:
    // Goes through a real file, written over by each call. The result is null when the loader
    // refuses it.
    T_TEXTURE* Load(const cFileBytes& file)
    {
        const std::string path = PathOf("made.tex");
        EXPECT_TRUE(WriteWholeFile(path.c_str(), file.Bytes().data(), file.Bytes().size()));
        return LoadTextureFile(path.c_str());
    }

    // A texture with its levels, whose texels are numbered.
    static T_TEXTURE* Make(uint32_t width, uint32_t height, uint32_t levels, uint32_t flags = 0)
    {
        T_TEXTURE_INIT init = {};
        CalcMipLevels(&init, width, height, levels);
        init.flags = flags;
        init.mode = MODE_ARGB_8888;
        // Not the 1.0 that files without a scale load with, so a lost value shows.
        init.scale = 0.5f;
        T_TEXTURE* texture = NewLooseTexture(&init);
        // The count runs on through all levels, so a texel's value tells its place in the whole
        // data. In a 32 x 32 texture the second level starts with 1024.
        for (uint32_t i = 0; i < texture->dataSize / 4; ++i)
            reinterpret_cast<uint32_t*>(texture->data)[i] = i;
        return texture;
    }

    // Gives back the path whether or not the save worked; the outcome is in m_isSaved.
    std::string Save(T_TEXTURE* texture, const char* name = "saved.tex")
    {
        const std::string path = PathOf(name);
        // The save takes its path from the name. It is only lent from the local string, so it has
        // to be taken back before that string can go.
        texture->name = path.c_str();
        m_isSaved = SaveTextureFile(texture);
        texture->name = nullptr;
        return path;
    }

    static uint32_t Texel(const T_TEXTURE* texture, uint32_t index) { return reinterpret_cast<uint32_t*>(texture->data)[index]; }

    bool m_isSaved = false;
};

TEST_F(TextureFiles, SizesOfLevels)
{
    // The first two arguments are exponents of the longer side: 0 to 3 means levels of 8, 4, 2 and
    // 1.
    EXPECT_EQ(CalcMipRangeSize(0, 3, 0, MODE_ARGB_8888), (64u + 16 + 4 + 1) * 4);
    // An aspect of 2 makes the height a quarter of the width: 8 x 2, 4 x 1, and then a height of
    // 0.
    EXPECT_EQ(CalcMipRangeSize(0, 3, 2, MODE_RGB_565), (8u * 2 + 4 * 1) * 2);      // a side of 0 ends the picture
    EXPECT_EQ(CalcMipRangeSize(3, 2, 0, MODE_ARGB_8888), 0u);
    // Sides of 8 and 4 at one byte a pixel. MODE_DXT1 needs half of that.
    EXPECT_EQ(CalcMipRangeSize(2, 3, 0, MODE_DXT5), 64u + 16);
    EXPECT_EQ(CalcMipRangeSize(2, 3, 0, MODE_DXT1), 32u + 8);
    EXPECT_EQ(GetPowerOfTwoExponent(0), 0u);
    // Rounds up, 100 to 128, and stops at 13, a side of 8192, though 9000 would need 14.
    EXPECT_EQ(GetPowerOfTwoExponent(100), 7u);
    EXPECT_EQ(GetPowerOfTwoExponent(9000), 13u);
    // The aspect is the exponent of width over height: 64 / 16 = 4 gives 2, and 1 / 256 gives -8.
    EXPECT_EQ(GetAspectExponent(64, 16), 2);
    EXPECT_EQ(GetAspectExponent(1, 256), -8);
}

TEST_F(TextureFiles, ComeBackAsTheyWere)
{
    T_TEXTURE*      texture = Make(16, 8, 3, TEXTURE_LINEAR);
    const T_TEX_CUT cuts[] = {{0, 0, 0.5f, 1, 1, 2}, {0.5f, 0, 1, 1, 3, 4}, {0, 0, 1, 0.5f, 5, 6}};
    for (const T_TEX_CUT& cut : cuts)
        AddCutPosToTexture(texture, &cut);
    texture->hotX = -3;
    texture->hotY = 7;
    // Uses fewer levels than there are pixels for. The file must keep both, the count of 2 and the
    // data of all three levels.
    texture->levelCount = 2;
    AllocString(&texture->ownName, "X:\\maps\\road.tga");

    const std::string path = Save(texture);
    ASSERT_TRUE(m_isSaved);
    auto* loaded = OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, path.c_str(), RES_FULL_PATH | RES_OWN_NAME);
    ASSERT_TRUE(loaded);
    // The name comes from the file's path and ownName from inside the file, so the two differ.
    EXPECT_STREQ(loaded->name, "saved");
    EXPECT_STREQ(loaded->ownName.text, "X:\\maps\\road.tga");
    // TEXTURE_ALPHA wasn't asked for. The loader gives it to this mode even when a file's flags
    // are 0, as the old version 5 below shows.
    EXPECT_EQ(loaded->textureFlags, TEXTURE_LINEAR | TEXTURE_ALPHA);
    EXPECT_EQ(loaded->hotX, -3);
    EXPECT_EQ(loaded->hotY, 7);
    EXPECT_EQ(loaded->width, 16);
    EXPECT_EQ(loaded->height, 8);
    EXPECT_EQ(loaded->levelCount, 2u);
    EXPECT_EQ(loaded->scale, 0.5f);
    ASSERT_EQ(loaded->dataSize, texture->dataSize);
    EXPECT_EQ(memcmp(loaded->data, texture->data, texture->dataSize), 0);
    ASSERT_EQ(loaded->cuts->count, 3u);
    EXPECT_EQ(memcmp(loaded->cuts->data, cuts, sizeof(cuts)), 0);
    ExpectAllCutsRefused(path, [](const char* cut) { return LoadTextureFile(cut) != nullptr; });
}

TEST_F(TextureFiles, LevelsThatTheCardCantHoldStayInTheFile)
{
    // The limit is shared by everything that loads textures, so it is put back before the checks.
    const uint32_t limit = _PicassoBase->maxTextureSize;
    _PicassoBase->maxTextureSize = 8;
    T_TEXTURE* plain = LoadTextureFile(Save(Make(32, 32, 6)).c_str());
    T_TEXTURE* cube = LoadTextureFile(Save(Make(32, 32, 6, TEXTURE_CUBE)).c_str());
    _PicassoBase->maxTextureSize = limit;

    EXPECT_EQ(plain->width, 8);
    // Of 32, 16, 8, 4, 2 and 1 the first two are left out.
    EXPECT_EQ(plain->levelCount, 4u);
    EXPECT_TRUE(plain->textureFlags & TEXTURE_LEVELS_CUT);
    // The first texel kept is the one after the skipped levels, 1024 + 256 = 1280.
    EXPECT_EQ(Texel(plain, 0), 32u * 32 + 16 * 16);
    // A level holds all six faces before the next level starts, so six times as many texels are
    // skipped.
    EXPECT_EQ(Texel(cube, 0), 6u * (32 * 32 + 16 * 16));
}

// A ratio of 1:16 shares its mark with sides that are no powers of two, whose size no file tells.
TEST_F(TextureFiles, NarrowTexturesAreNotMistakenForOddOnes)
{
    T_TEXTURE* narrow = LoadTextureFile(Save(Make(4, 64, 2)).c_str());
    ASSERT_TRUE(narrow);
    EXPECT_EQ(narrow->width, 4);
    EXPECT_EQ(narrow->height, 64);
    // The last texel of the first level, 4 * 64 - 1, shows that the whole of it was read at the
    // right size.
    EXPECT_EQ(Texel(narrow, 255), 255u);

    const std::string path = PathOf("saved.tex");
    const auto        before = BytesOf(path);
    // Goes to the same path, so a refused save must leave the narrow texture's file as it was.
    Save(Make(100, 50, 1));
    EXPECT_FALSE(m_isSaved);
    EXPECT_EQ(BytesOf(path), before);
}

TEST_F(TextureFiles, OldVersions)
{
    // Levels, palette, flags, an unused word, hot spot, pixels.
    T_TEXTURE* first = Load(Header(1).Put(1, 1, 0, MODE_P_8 + 0, 0).Fill(1024, 9)
                                .Put(uint32_t{TEXTURE_LINEAR}, 0, int16_t{5}, int16_t{6}).Fill(4, 3));
    // The exponent 1 makes a picture of 2 x 2, four pixels of one byte after a palette of 256 * 4
    // bytes.
    ASSERT_TRUE(first);
    EXPECT_EQ(first->textureFlags, uint32_t{TEXTURE_LINEAR});
    EXPECT_EQ(first->palette[255], 0x09090909u);
    EXPECT_EQ(first->hotY, 6);
    EXPECT_EQ(first->data[3], 3);
    EXPECT_FALSE(first->cuts);

    // Flags first, cuts of 12 bytes that no longer count.
    T_TEXTURE* fifth = Load(Header(5).Put(0u, 0, 1, 0, MODE_ARGB_8888 + 0, 0, 2, 0).Fill(20, 1).Fill(24, 7));
    // Levels of 2 x 2 and 1 x 1 make five texels, the 20 bytes of pixels. The other 24 are two old
    // cuts.
    ASSERT_TRUE(fifth);
    EXPECT_EQ(fifth->textureFlags, uint32_t{TEXTURE_ALPHA});
    // The number of cuts is kept, but each now covers the whole texture, so u1 is 1 and not the
    // filler from the file.
    ASSERT_EQ(fifth->cuts->count, 2u);
    EXPECT_EQ((*fifth->cuts)[1].u1, 1.0f);
    // This version has no scale, and 1 stands in for it. Version 7 below brings its own.
    EXPECT_EQ(fifth->scale, 1.0f);

    T_TEXTURE* seventh = Load(Header(7).Put(0u, 0, 0, 0, MODE_I_8 + 0, 3.0f, 0, 0, 0).Fill(1, 1));
    ASSERT_TRUE(seventh);
    EXPECT_EQ(seventh->scale, 3.0f);
}

TEST_F(TextureFiles, NonsenseIsRefused)
{
    // A sound file of version 9, apart from the one value that a case changes.
    const auto file = [](uint32_t first, uint32_t last, int32_t aspect, uint32_t mode, uint32_t cuts)
    { return Header(9).Put(0u, first, last, aspect, mode, 1.0f, 1u, 0u, cuts, 0u).Fill(4096, 0); };
    // Has to load, or the refusals below could come from the layout itself.
    EXPECT_TRUE(Load(file(0, 1, 0, MODE_ARGB_8888, 0)));
    // 13 is the largest exponent, so 14 is refused whatever the file's length.
    EXPECT_FALSE(Load(file(0, 14, 0, MODE_ARGB_8888, 0)));
    EXPECT_FALSE(Load(file(0, 13, 0, MODE_ARGB_8888, 0))) << "more pixels than bytes";
    EXPECT_FALSE(Load(file(3, 1, 0, MODE_ARGB_8888, 0)));
    EXPECT_FALSE(Load(file(2, 1, 0, MODE_ARGB_8888, 0))) << "sides, but no pixels";
    EXPECT_FALSE(Load(file(0, 1, 14, MODE_ARGB_8888, 0)));
    // RASTER_MODES itself is no mode that a texture can have.
    EXPECT_FALSE(Load(file(0, 1, 0, RASTER_MODES, 0)));
    // So many cuts can't fit into the bytes that are left, and the count must be checked against
    // them.
    EXPECT_FALSE(Load(file(0, 1, 0, MODE_ARGB_8888, 1000)));
    EXPECT_FALSE(Load(Header(10).Fill(4096, 0))) << "a newer version";
}

// A file may name more levels than its shorter side has. The card gets those with pixels, in a mode that it takes.
TEST_F(TextureFiles, LevelsEndWithTheShorterSide)
{
    // The file names 7 levels from 64 down, but an aspect of 5 gives 64 x 2 and 32 x 1, and then
    // no height. Only 160 pixels follow, each pointing at palette entry 9.
    T_TEXTURE* texture = Load(Header(9).Put(0u, 0, 6, 5, MODE_P_8 + 0, 1.0f, 7, 0).Fill(1024, 5).Put(0, 0).Fill(64 * 2 + 32, 9).Put(0));
    ASSERT_TRUE(texture);
    // The loaded texture belongs to no list yet. It needs its entry there, marked for the card,
    // before it can be activated.
    AddResourceToList(&_PicassoBase->textures, "flat", texture, RES_OWN_NAME | RES_ON_CARD);
    ASSERT_TRUE(ActivateResource(texture));
    EXPECT_EQ(texture->levelCount, 2u);
    EXPECT_EQ(texture->mode, MODE_ARGB_8888);
    // The last texel of the second level, 128 + 31. Its colour comes from the palette, with alpha
    // set to full.
    EXPECT_EQ(Texel(texture, 64 * 2 + 31), 0xFF050505u);
}

TEST_F(TextureFiles, ReloadedWhenTheFileChanges)
{
    const std::string path = Save(Make(8, 8, 1));
    auto*             texture = OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, path.c_str(),
                                                          RES_FULL_PATH | RES_OWN_NAME | RES_ON_CARD | RES_ACTIVATE);
    // Set in memory and not in the file, so the reload has to carry it over.
    texture->textureFlags |= TEXTURE_LINEAR;
    Save(Make(32, 16, 2));
    // The same object comes back with new contents, so pointers held elsewhere stay good.
    ASSERT_EQ(ReOpen(texture), texture);
    EXPECT_EQ(texture->width, 32);
    EXPECT_EQ(texture->dataSize, 32u * 16 * 4 + 16 * 8 * 4);
    EXPECT_TRUE(texture->textureFlags & TEXTURE_LINEAR);
    // The texture was active, so its larger pixels must be on the card again without another call.
    EXPECT_TRUE(HasCardTexture(texture->card));

    ASSERT_TRUE(WriteWholeFile(path.c_str(), "damaged", 7));
    // A file that can't be read leaves the texture as it was, with its size and its place on the
    // card.
    EXPECT_FALSE(ReOpen(texture));
    EXPECT_EQ(texture->width, 32);
    EXPECT_TRUE(HasCardTexture(texture->card));
}

TEST_F(TextureFiles, ReloadedFromTheirFileAndNotFromTheirPicture)
{
    T_PICTURE picture(4, 4, SpreadColour);
    T_BITMAP  bitmap = {};
    CopyRasterRecord(&picture, &bitmap.raster);
    ASSERT_TRUE(SavePNG(PathOf("source.png").c_str(), &bitmap));
    T_TEXTURE* made = Make(32, 16, 2);
    // Names a picture of another size, 4 x 4, so the width after the reload tells which of the two
    // files was read.
    AllocString(&made->ownName, PathOf("source.png").c_str());

    auto* texture = OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, Save(made).c_str(), RES_FULL_PATH | RES_OWN_NAME);
    ASSERT_EQ(ReOpen(texture), texture);
    EXPECT_EQ(texture->width, 32);
    std::filesystem::remove(m_folder / "source.png");
    // Works without the picture too, as the texture file alone is needed.
    EXPECT_EQ(ReOpen(texture), texture);
}
}
