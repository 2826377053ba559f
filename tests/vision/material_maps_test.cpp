// From the pictures that a scene's materials name to the textures that show them.
#include "vision/file/material_maps.h"

#include "scene_file_context.h"
#include "vision/file/scene_loader.h"
#include "vision/view/advert_statistics.h"

using testing::HasSubstr;

// With an installation of its own, where converted textures are stored.
class cMaterialMaps : public cSceneFileTest
{
protected:
    // The root is made twice because m_root does not exist yet when the base class needs the path.
    // Both calls give the same path.
    explicit cMaterialMaps(uint32_t level = 0, DisplayBackend backend = DisplayBackend::Null)
        : cSceneFileTest({.root = MakeRoot(), .level = level, .backend = backend}), m_root(MakeRoot())
    {
    }

    static std::string MakeRoot()
    {
        // Folders that exist already are no error for create_directories, so repeated calls do no
        // harm. The function is static because it runs before any part of the object is built.
        const std::filesystem::path root = std::filesystem::current_path() / "installation";
        std::filesystem::create_directories(root / "System");
        return root;
    }

    // Converted textures stay on the disk after a test. Without this, a test that expects a
    // conversion could find the result of an earlier one and pass or fail for the wrong reason.
    void SetUp() override
    {
        for (const char* folder : {"System/Resources", "Pictures"})
            std::filesystem::remove_all(m_root / folder);
    }

    // Writes a square of a single colour. The tests use it for source pictures (.png) as well as
    // for textures that count as converted already (.tex); the missing folders on the way are made
    // first.
    void SavePicture(const std::string& path, uint32_t colour, uint32_t side = 16)
    {
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        // The lambda captures nothing, so the colour reaches it through the pointer that follows
        // it.
        T_TEXTURE* picture = CreateProceduralTexture("Picture", MODE_ARGB_8888, side, side, [](T_FCOLOUR* out, void* colour, float, float)
        {
            IntToFColour(*static_cast<const uint32_t*>(colour), out);
        }, &colour);
        EXPECT_NE(SaveResourceAs(picture, ToEnginePath(path.c_str()).c_str()), 0u);
        RemoveResource(picture);
    }

    // Asks for the time at which the file arrived, not the date of its last writing. The two
    // differ for a picture that was copied here with its old date.
    static uint64_t WhenItCame(const std::filesystem::path& file)
    {
        T_FILE_INFO info = {};
        EXPECT_TRUE(GetFileInfo(ToEnginePath(file.c_str()).c_str(), &info));
        return info.arrived;
    }

    std::string TexturePath(const char* name) const { return m_root / "System" / "Resources" / "Textures" / name; }

    // Puts two materials into the model and loads the scene anew with each call, so that calls in
    // a row stand for loading it several times. The material returned belongs to the scene just
    // loaded.
    const T_MATERIAL* LoadMaterial(const std::vector<T_MODEL_MAP>& maps, uint32_t flags = SCENE_LOAD_TEXTURES)
    {
        m_model.materials = {{.name = "Plain"}, {.name = "Mapped", .maps = maps}};
        return FindIn<T_MATERIAL>(Load(flags)->materials, "Mapped");
    }

    std::filesystem::path m_root;
};

TEST_F(cMaterialMaps, APictureBesideTheSceneIsConvertedOnce)
{
    SavePicture(m_folder / "Maps" / "Yard" / "Wood.png", 0xFF804020);
    // The scene names its picture with a backslash and without an ending; it is found as
    // Maps/Yard/Wood.png beside the scene. The tiling asks for a repeated u and a mirrored v,
    // which the two address modes below must show.
    const std::vector<T_MODEL_MAP> wood = {{.slot = SLOT_DIFFUSE, .picture = "Yard\\Wood", .tiling = TILE_U | MIRROR_V}};
    const T_TEXTURE* texture = LoadMaterial(wood)->slots[SLOT_DIFFUSE];
    EXPECT_STREQ(texture->name, "Wood");
    EXPECT_EQ(texture->addressU, ADDRESS_WRAP);
    EXPECT_EQ(texture->addressV, ADDRESS_MIRROR);
    EXPECT_GT(texture->levelCount, 1u);
    EXPECT_TRUE(std::filesystem::exists(TexturePath("Yard/Wood.tex")));

    // With the picture gone nothing can be converted again, so the second load has to come back
    // with the very same texture.
    std::filesystem::remove_all(m_folder / "Maps");
    EXPECT_EQ(LoadMaterial(wood)->slots[SLOT_DIFFUSE], texture);
}

TEST_F(cMaterialMaps, AStoredTextureNeedsNoPicture)
{
    // Only the converted file exists here; no picture of that name is written anywhere.
    SavePicture(TexturePath("Yard/Stone.tex"), 0xFF808080);
    const T_MATERIAL* material = LoadMaterial({{.slot = SLOT_DIFFUSE, .picture = "Yard\\Stone"}});
    EXPECT_STREQ(material->slots[SLOT_DIFFUSE]->name, "Stone");
    EXPECT_EQ(material->mode & VT_COMBINE_MASK, uint32_t{VT_TEX});
}

// Also one that keeps its old date, for a player who wants small textures, and while another scene shows the old one.
TEST_F(cMaterialMaps, AChangedPictureIsSeenAtTheNextStart)
{
    const cResourceFolder          game(ToEnginePath((m_root / "Game").c_str()).c_str());
    const std::filesystem::path    stored  = m_root / "Game/Resources/Textures/Yard/Brick.tex";
    const std::vector<T_MODEL_MAP> brick   = {{.slot = SLOT_DIFFUSE, .picture = "Yard\\Brick"}};
    // An hour ago is before the stored texture was written, so a comparison of the writing dates
    // alone would miss the new picture.
    const auto                     longAgo = std::filesystem::file_time_type::clock::now() - std::chrono::hours(1);
    SavePicture(stored, 0xFF808080);
    // The width tells which picture the stored texture came from: it starts at 16, the one beside
    // the scene has 32 and the one under Pictures 64.
    uint32_t side = LoadMaterial(brick)->slots[SLOT_DIFFUSE]->width;
    for (const std::filesystem::path& folder : {m_folder / "Maps", m_root / "Pictures"})
    {
        side *= 2;
        SavePicture(folder / "Yard/Brick.png", 0xFF804020, side);
        // Setting the old date again also renews the time of arrival. The loop ends once that is
        // later than the stored texture's, while the writing date stays an hour back.
        do
            std::filesystem::last_write_time(folder / "Yard/Brick.png", longAgo);
        while (WhenItCame(folder / "Yard/Brick.png") <= WhenItCame(stored));        // the disk's clock is coarse
        // The second start finds the texture converted already and must leave it as it is.
        for (int start = 0; start < 2; ++start)
        {
            // The limit of 8 is below each picture's side, and the stored file must have the full
            // side all the same. The old limit returns before the file is read back, or the width
            // could be that of a reduced texture.
            const uint32_t largest = std::exchange(_PicassoBase->maxTextureSize, 8);
            LoadMaterial(brick, SCENE_LOAD_TEXTURES | SCENE_LOAD_CHECK_SOURCES);
            _PicassoBase->maxTextureSize = largest;
            T_TEXTURE* texture = LoadTextureFile(ToEnginePath(stored.c_str()).c_str());
            ASSERT_NE(texture, nullptr);
            EXPECT_EQ(texture->width, side) << folder;
            FreeTexture(texture);
        }
    }
}

TEST_F(cMaterialMaps, AdvertsAreKnownByTheirFolder)
{
    SavePicture(m_folder / "Maps" / "Adverts" / "Oil.png", 0xFF804020);
    EXPECT_TRUE(IsAdvertTexture(LoadMaterial({{.slot = SLOT_DIFFUSE, .picture = "Adverts\\Oil"}})->slots[SLOT_DIFFUSE]));
}

TEST_F(cMaterialMaps, WhatIsMissingOrElsewhereStaysWhite)
{
    // Just the plain name may lead to a message. The paths that climb out of the folder give the
    // white texture too; the last one first goes down into Yard, so a look at the beginning of the
    // path would not be enough to catch it.
    m_expectedBoxes = {HasSubstr("Could not open X:\\None.png")};
    for (const char* picture : {"None", "..\\..\\Secret", "Yard\\..\\..\\..\\Secret"})
        EXPECT_EQ(LoadMaterial({{.slot = SLOT_DIFFUSE, .picture = picture}})->slots[SLOT_DIFFUSE], _VisionBase.whiteTexture) << picture;
}

TEST_F(cMaterialMaps, ADamagedPictureLeavesTheStoredTexture)
{
    const std::string stored = TexturePath("Rust.tex"), picture = m_folder / "Rust.png";
    SavePicture(stored, 0xFF802000);
    const std::string source = ToEnginePath(picture.c_str()), converted = ToEnginePath(stored.c_str());
    // Opens the stored texture afresh for each attempt. UpdateTexture takes it and returns the one
    // to go on with, so the test removes the returned one and not the one it passed.
    const auto        open = [&]
    {
        return OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, converted.c_str(), RES_FULL_PATH | RES_ACTIVATE | RES_OWN_NAME);
    };
    // Ten bytes of text under the name of a picture: the conversion must fail and the stored
    // texture must still come back.
    SaveFile(source.c_str(), "no picture", 10);
    T_TEXTURE* texture = UpdateTexture(open(), source.c_str(), converted.c_str());
    ASSERT_NE(texture, nullptr);
    RemoveResource(texture);

    SavePicture(picture, 0xFF00FF00);
    texture = UpdateTexture(open(), source.c_str(), converted.c_str());
    ASSERT_NE(texture, nullptr);
    // The own name is now the path of the source, which shows that the good picture was converted
    // and the stored texture was not merely handed back.
    EXPECT_STREQ(texture->ownName.text, source.c_str());
    RemoveResource(texture);
}

// --- Bumps

TEST_F(cMaterialMaps, WithoutProgramsThereAreNoBumps)
{
    // The fixture runs at level 0, where the bump is dropped and the material falls back to white.
    SavePicture(m_folder / "Maps" / "Dents.png", 0xFF808080);
    const T_MATERIAL* material = LoadMaterial({{.slot = SLOT_BUMP, .picture = "Dents"}});
    EXPECT_EQ(material->slots[SLOT_BUMP], nullptr);
    EXPECT_EQ(material->slots[SLOT_DIFFUSE], _VisionBase.whiteTexture);
}

// The same fixture at level 2 and on a real display backend, where bumps are shown.
class cMaterialMapsWithPrograms : public cMaterialMaps
{
protected:
    cMaterialMapsWithPrograms() : cMaterialMaps(2, DisplayBackend::Card) {}
};

TEST_F(cMaterialMapsWithPrograms, BumpsBecomeNormals)
{
    SavePicture(m_folder / "Maps" / "Dents.png", 0xFF808080);
    const T_MATERIAL* material = LoadMaterial({{.slot = SLOT_BUMP, .picture = "Dents", .strength = 0.5f}});
    ASSERT_NE(material->slots[SLOT_BUMP], nullptr);
    EXPECT_EQ(material->slots[SLOT_BUMP]->mode, MODE_X8L8V8U8);
    EXPECT_EQ(material->amounts[SLOT_BUMP], 105);
    // The material names no picture for its colour, so the white texture fills that slot and the
    // bumps still have something to shade.
    EXPECT_EQ(material->slots[SLOT_DIFFUSE], _VisionBase.whiteTexture);
    EXPECT_EQ(material->mode & VT_COMBINE_MASK, uint32_t{VT_DOT3});
}
