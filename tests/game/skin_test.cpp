// Skins: their files, the vehicles' sets, and what a truck wears.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/level/game_vehicles.h"
#include "game/skin/skin_set.h"
#include "network/message/net_object.h"
#include "picasso/texture/texture.h"
#include "support/game_scope.h"
#include "vehicles/world_cars.h"
#include "vision/scene/material.h"

namespace
{
// Builds skin files byte by byte in memory, reads them back, and then follows skins through whole
// game sessions. A chain of calls on the byte builder lays out a file, and a small owner hands it
// to the reader and frees what comes back. The later tests work on an installation and a game
// scope: the installation keeps its files while game scopes open and close, so a second scope sees
// what the first one saved. They look at the materials of the trucks' models, since that is where
// a chosen skin or a plate's text must arrive.
class cBytes
{
public:
    // Every value goes in with the width of its own type and in the order given, so 3u takes four
    // bytes and uint8_t{4} one. A changed suffix or cast in a call therefore shifts everything
    // behind it.
    template <class... Values>
    cBytes& Put(Values... values)
    {
        (bytes.append(reinterpret_cast<const char*>(&values), sizeof(values)), ...);
        return *this;
    }
    cBytes& Raw(const std::string& text) { bytes += text + '\0'; return *this; }
    // The length in front counts the terminator too: "Mine" is stored as 5 and five bytes.
    cBytes& Text(const std::string& text) { return Put(static_cast<uint32_t>(text.size() + 1)).Raw(text); }
    // Fills with zeros up to an offset counted from the start of this object. An offset below the
    // present size would cut off bytes already written.
    cBytes& To(size_t offset) { bytes.resize(offset); return *this; }

    // Three layers, the gains, the base colour and the grain's scale.
    cBytes& Paint() { return Put(0x00112233u, 0u, 0u, 0u, 0u, 0u, 0u, 0u, 0x04030201u, 0x00000007u, 0x00445566u, 0.5f); }
    cBytes& Names(const char* folder, const char* name) { return Text(folder).Text(name).Put(0u, 0u).Text("Oak.png"); }
    cBytes& Sticker() { return Put(int16_t{10}, int16_t{20}, 1.0f, 255, 0xFFFFFFFFu, uint16_t{75}, uint8_t{4}).Text("Star.png"); }

    // The sizes stand far ahead of their texts: 5 at offset 76 is "Mine" with its terminator, and
    // the 8 at offset 100 is "Oak.png" with its own. The paint starts at 116 and takes 48 bytes,
    // so the name begins at 164.
    cBytes& LegacyHeader(uint32_t firstWord, uint32_t nameSize = 5)
    {
        return Put(firstWord).To(76).Put(nameSize).To(100).Put(8u).To(116).Paint().Raw("Mine").Raw("Oak.png");
    }

    std::string bytes;
};

struct T_READ_SKIN
{
    // The path matters as well as the bytes: the file's name comes from it, and so does the folder
    // "Anvil" for the old layouts, which don't hold one.
    explicit T_READ_SKIN(const cBytes& file) : skin(ReadSkinFile(file.bytes.data(), file.bytes.size(), "C:\\Skins\\Anvil\\Skin01.skin")) {}
    ~T_READ_SKIN()
    {
        // A refused file gives null, and there is no name to reach through it.
        if (!skin)
            return;
        // The name is a block of its own and is found through the skin, so it goes first.
        FreeMem(const_cast<char*>(skin->name));
        FreeSkin(skin);
    }

    T_SKIN* skin;
};
}

TEST(SkinFile, EveryLayoutGivesTheSameSkin)
{
    const cExecScope exec;
    // Built apart because its offsets count from the sticker's own start. The 9 is the size of
    // "Star.png" with its terminator.
    const cBytes     legacySticker = cBytes().To(20).Put(9u, int16_t{10}, int16_t{20}).To(32).Put(1.0f, 255, ~0u).To(47).Put(uint8_t{4})
        .To(56).Raw("Star.png");
    // After a first word of 3 comes the number of layers; after a 2 the paint follows at once and
    // three layers are meant. The third file joins an old header to a sticker of the newer form,
    // the fourth has both in the old one.
    cBytes           files[] = {cBytes().Put(3u, 3u).Paint().Names("Anvil", "Mine").Put(1u).Sticker(),
                                cBytes().Put(2u).Paint().Names("Anvil", "Mine").Put(1u).Sticker(),
                                cBytes().LegacyHeader(0x1234).Put(1u).Sticker(), cBytes().LegacyHeader(1).Put(1u)};
    files[3].bytes += legacySticker.bytes;
    for (const cBytes& file : files)
    {
        SCOPED_TRACE(&file - files);
        const T_READ_SKIN read(file);
        const T_SKIN*     skin = read.skin;
        ASSERT_NE(skin, nullptr);
        EXPECT_THAT((std::vector<std::string>{TextOf(skin->skin_name), TextOf(skin->bitmap_folder), TextOf(skin->grain_name),
                                              TextOf(skin->file_name)}),
                    testing::ElementsAre("Mine", "Anvil", "Oak.png", "Skin01.skin"));
        // The masked colour leaves its top byte out of the comparison. The strength 4 is the last
        // byte that 0x04030201 leaves in a little-endian file, and the gain 7 is the word after
        // it.
        EXPECT_EQ(std::tuple(skin->layer_count, skin->layers[0].firstColour & 0xFFFFFF, skin->layers[2].env_strength,
                             skin->rgb_gain, skin->grain_scale),
                  std::tuple(3u, 0x112233u, 4, 7, 0.5f));
        const auto* sticker = FirstOf(skin->stickers);
        ASSERT_NE(sticker, nullptr);
        EXPECT_STREQ(sticker->name, "Star.png");
        EXPECT_EQ(std::tuple(sticker->y, sticker->size, sticker->stickerFlags), std::tuple(20, 255, 4));
    }
}

TEST(SkinFile, CountsAreBoundedAndNamesThatLeadElsewhereRefused)
{
    const cExecScope exec;
    // A count of four thousand million layers ends at the four a skin can hold. The temporary
    // reader lives to the end of the statement, so the skin is freed only after the comparison.
    EXPECT_EQ(T_READ_SKIN(cBytes().Put(3u, ~0u).Paint()).skin->layer_count, 4u);
    // The count promises far more stickers than the one that follows; reading stops with the
    // bytes.
    EXPECT_EQ(CountListEntries(&T_READ_SKIN(cBytes().Put(2u).Paint().Names("Anvil", "Mine").Put(~0u).Sticker()).skin->stickers), 1u);
    EXPECT_EQ(T_READ_SKIN(cBytes().Put(2u)).skin->layers[0].firstColour, 0xFFFF0000) << "a short file keeps the defaults";

    // The last file claims a name of 129 bytes, though only 13 follow its paint.
    for (const cBytes& file : {cBytes().Put(2u).Paint().Names("Anvil", "..\\Mine"), cBytes().Put(2u).Paint().Names("Anvil", "*"),
                               cBytes().Put(2u).Paint().Names("..\\..", "Mine"), cBytes().LegacyHeader(7, 129)})
        EXPECT_EQ(T_READ_SKIN(file).skin, nullptr);
}

TEST(SkinSet, ANewSkinIsThereAtTheNextStart)
{
    const cGameInstallation installation;
    // The section's heading is the text being replaced, so it is written again behind the new
    // line. Zone 3 needs the layers 0 to 3, which makes the count of 4 expected below.
    installation.Edit("Scripts/Vehicules/Anvil.ini", "\n[Handlers]", "COLOUR = 3, Mirrors, Specular\n\n[Handlers]");
    {
        const cGameScope game(installation);
        EXPECT_EQ(FindVehicleSkin("anvil", "blue")->layer_count, 4u) << "as the zones need, wherever their lines stand";
        // A backslash would make the name a path, so no skin is created.
        EXPECT_EQ(CreateSkinResource(FindVehicleSkinSet("Anvil"), "a\\b"), nullptr);
        T_SKIN* skin = CreateSkinResource(FindVehicleSkinSet("Anvil"), "Mine");
        skin->layers[3].secondColour = 0xFF102030;
        EXPECT_TRUE(UpdateVehicleSkin("Anvil", skin, true));
        RemoveResource(skin);
    }
    const cGameScope    game(installation);
    const T_SKIN_ENTRY* entry = FindVehicleSkin("Anvil", "Mine");
    ASSERT_NE(entry, nullptr);
    EXPECT_EQ(entry->layers[3].secondColour, 0xFF102030);
    EXPECT_STREQ(TextOf(entry->picture), "Anvil_Mine.tex");
}

TEST(SkinSet, EachTruckOfAKindWearsItsOwnSkin)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "-TRACK 1 -MODE 1 -NUMAI 7");
    for (cCar* car : CarsOf(GameLink.raceWorld))
    {
        const T_OBJCONFIG* choice = car->player->objConfig;
        const T_MATERIAL*  body   = FindModelMaterial(car->model, "body");
        // The material's first stage is named after the truck and the skin its driver chose, which
        // shows that trucks sharing a model file don't share a body material.
        EXPECT_EQ(body->stages[0]->name, std::string(TextOf(choice->car)) + "_" + TextOf(choice->skin));
        EXPECT_LT(FindModelMaterial(car->model, "Glass")->opacity, 255);
    }

    // One that was never baked changes the colours alone.
    t_object*          model   = Game_LocalPlayer()->car->model;
    const T_TEXTURE*   picture = FindModelMaterial(model, "body")->slots[SLOT_DIFFUSE];
    const T_SKIN_LAYER layer   = {.secondColour = 0xFFFF0000, .shininess_level = 10};
    T_VEHICLE_SKINS*   set     = FindVehicleSkinSet("Anvil");
    ApplySkinToModel(set, model, AddSkinEntry(set, "Unbaked", &layer, 1));
    const T_MATERIAL* body = FindModelMaterial(model, "body");
    // The picture is the one from before. The level of 10 arrives as 40, and the pure red second
    // colour leaves no green in the highlight.
    EXPECT_EQ(std::tuple(body->slots[SLOT_DIFFUSE], body->specularLevel, body->specular.g), std::tuple(picture, 40, 0.0f));
}

TEST(SkinSet, APictureOfAnotherProgramIsTakenAgainOnceItHasChanged)
{
    const cGameInstallation     installation;
    const cGameScope            game(installation, "-TRACK 1 -MODE 1 -NUMAI 0");
    const std::filesystem::path baked   = installation.Resource("Textures/Skins/Anvil_Own.tex");
    const std::filesystem::path painted = installation.Resource("../Creation/Textures/Anvil_Own.tga");
    const T_SKIN_LAYER          layer;
    T_VEHICLE_SKINS*            set = FindVehicleSkinSet("Anvil");
    const T_SKIN_ENTRY*         own = AddSkinEntry(set, "Own", &layer, 1);
    // Paints the picture in one grey, puts the skin on the truck and returns the bytes of the
    // baked texture.
    const auto bakedFrom = [&](char grey)
    {
        // An 18-byte TGA header for an uncompressed picture of 64 by 64 pixels with four bytes
        // each.
        const cBytes header = cBytes().Put(uint16_t{0}, uint8_t{2}).To(12).Put(uint16_t{64}, uint16_t{64}, uint16_t{0x820});
        installation.Replace("../Creation/Textures/Anvil_Own.tga", header.bytes + std::string(64 * 64 * 4, grey));
        // A copied file can keep an old date. Both pictures are thus older than the baked texture,
        // and asking only which is newer would miss the second one.
        std::filesystem::last_write_time(painted, std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));     // copied
        ApplySkinToModel(set, Game_LocalPlayer()->car->model, own);
        return installation.Read(baked);
    };
    const std::string first = bakedFrom(0x10);
    EXPECT_NE(first, bakedFrom(0x70));
}

TEST(NumberPlate, ShowsTheTextOfItsDriver)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "-TRACK 1 -MODE 1 -NUMAI 1");
    // Adds up how far each byte of the plate's picture is from white, four bytes to a pixel, so
    // more ink gives a larger sum.
    const auto              dark = [](const cCar* car)
    {
        const T_TEXTURE* plate = FindModelMaterial(car->model, "Plate")->slots[SLOT_DIFFUSE];
        uint32_t         sum   = 0;
        for (uint32_t i = 0; i < 4u * plate->width * plate->height; ++i)
            sum += 255u - plate->data[i];
        return sum;
    };
    const auto darkWith = [&](const char* text)
    {
        CopyNetText(Game_LocalPlayer()->plate, text);
        Game_DressCar(Game_LocalPlayer()->car, Game_LocalPlayer());
        return dark(Game_LocalPlayer()->car);
    };
    // The declarations run from left to right, so the blank plate is measured before it is
    // subtracted.
    const uint32_t empty = darkWith(""), one = darkWith("Ж") - empty;
    EXPECT_GT(one, 0u);
    // Two letters cost exactly twice the ink of one, so neither is cut off nor laid over the
    // other.
    EXPECT_EQ(darkWith("ЖЖ"), empty + 2 * one);
    // The local player's truck is the yardstick: given each driver's text, it must come out as
    // dark as that driver's own plate.
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        EXPECT_EQ(dark(car), darkWith(car->player->plate)) << car->player->name;
}
