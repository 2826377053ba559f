// The paint shop as a player uses it.
#include "editors/skin/palettes.h"
#include "game/menu/title_vehicle.h"
#include "game/pages/page_player.h"
#include "intuition/gadget/colour_gadget.h"
#include "skins/paint_shop.h"
#include "tools/finder/objects.h"
#include "tools/palette/palette_window.h"

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace
{
// The helpers are static, so lambdas in the tests can call them without capturing anything.
class PaintShop : public testing::Test, protected cPaintShop
{
protected:
    explicit PaintShop(DisplayBackend backend = DisplayBackend::Null) : cPaintShop(backend, "800x600x32") {}

    // Valid only while a skin is being edited: SkinTool is null once its pages are closed. Asking
    // anew each time avoids holding on to a skin that is gone.
    static T_SKIN& Skin() { return *SkinTool->skin; }
    static uint32_t Stickers() { return CountListEntries(&Skin().stickers); }

    static void Drop(const char* picture, T_POINT to) { cGameScope::Drag(TileNamed(picture).x, TileNamed(picture).y, to.x, to.y); }

    // Key alone leaves the key down. The release posted here ends the key stroke, so two taps
    // count as two steps, while repeated calls of Key are taken together as one.
    static void Tap(uint16_t key)
    {
        cGameScope::Key(key);
        PostKeyMessage(key, QUALIFIER_KEYBOARD | QUALIFIER_UP);
        cGameScope::Pass();
    }

    static void Rename(const char* name)
    {
        Choose({GAME_TEXT_NAME});
        // Twenty are enough for the names used here, the longest of which, "New palette 2", has 13
        // characters.
        for (int i = 0; i < 20; ++i)
            cGameScope::Key(KEY_BACKSPACE);
        cGameScope::Type(name);
        cGameScope::Key(KEY_ENTER);
    }

    static void Answer(uint32_t button)
    {
        // A failed ASSERT leaves only this helper, not the test that called it.
        ASSERT_NE(_GameBase.menu.box, nullptr);
        Choose({FrontPage().Rows()[button].Label()});
    }
    // The positions of the buttons in the box, which are reached as rows of the front page.
    static constexpr uint32_t YES = 0, NO = 1, CANCEL = 2;

    // Keeps the order of the set, on which the ElementsAre checks rely.
    static std::vector<std::string> Entries()
    {
        std::vector<std::string> names;
        for (const T_SKIN_ENTRY* entry : FindVehicleSkinSet("Anvil")->entries)
            if (!entry->isShipped)
                names.push_back(entry->name);
        return names;
    }

    static std::string Bytes(const std::string& path) { return cGameInstallation::Read(ToHostPath(path.c_str())); }
    static bool        IsBaked(const char* name) { return FileExists(BakedSkinPath("Anvil", name).c_str()); }
    static std::string Worn() { return TextOf(Game_LocalPlayer()->objConfig->skin); }
};

class PaintShopOnCard : public PaintShop
{
protected:
    PaintShopOnCard() : PaintShop(DisplayBackend::Card) {}
};
}

TEST_F(PaintShopOnCard, AStickerLandsUnderThePointerFollowsItAndEveryStepCanBeUndone)
{
    Paint(NewSkin("Mine"), PAGE_STICKERS);
    const T_POINT door = Showing(LEFT_DOOR), fairing = Showing(LEFT_FAIRING);
    // Asks what point of the skin lies under the pointer and compares it with the first sticker,
    // allowing less than 2 units for rounding. The value() call throws if the pointer misses the
    // truck.
    const auto    isAt = [](T_POINT at)
    {
        const T_SKIN_STICKER* sticker = FirstOf(Skin().stickers);
        const fvector2        point   = Page().PickAt(at.x, at.y).point.value();
        return sticker && std::hypot(sticker->x - point.x, sticker->y - point.y) < 2;
    };
    Drop("Bolt", door);
    EXPECT_TRUE(isAt(door));
    game.Drag(door.x, door.y, fairing.x, fairing.y);
    EXPECT_TRUE(isAt(fairing));
    Press(SKIN_TEXT_MIRROR_H);
    Press(SKIN_TEXT_MIRROR_V);
    // The second mirror has replaced the first; they do not add up.
    EXPECT_EQ(SkinTool->selected->stickerFlags, STICKER_MIRROR_V);
    // No release comes between these keys, so the three turns make a single step to undo.
    for (int repeats = 0; repeats < 3; ++repeats)
        game.Key(KEY_PAGE_UP);
    Tap(KEY_DELETE);
    EXPECT_EQ(Stickers(), 0u);

    // Six steps were made: drop, drag, two mirrors, the turn and the deletion. Taking back five
    // leaves only the drop, so the sticker is at the door again.
    for (int steps = 0; steps < 5; ++steps)
        Tap(KEY_CTRL_Z);
    EXPECT_TRUE(isAt(door) && Skin().dirty);
    Press(SKIN_TEXT_UNDO);
    // With the last step taken back the skin equals its file and no longer counts as changed.
    EXPECT_TRUE(Stickers() == 0 && !Skin().dirty && !CanUndo());
    Tap(KEY_CTRL_Y);
    Tap(KEY_CTRL_Y);
    EXPECT_TRUE(isAt(fairing) && Skin().dirty && CanRedo());
    // A new step after an undo drops the steps that could have been redone.
    Drop("Board", door);
    EXPECT_FALSE(CanRedo());
}

TEST_F(PaintShop, ADroppedColourGoesToWhatLiesUnderThePointer)
{
    Paint(NewSkin("Mine"), PAGE_COLOURS);
    // The mouse has to be moved first, so that pointer and drop agree. The fourth value of the
    // colour is 0, yet the stored colours below have full alpha.
    const auto drop = [](T_POINT at, T_RGBA colour)
    {
        const T_HSIA hsi = {};
        cGameScope::MoveMouse(at.x, at.y);
        DropColour(&colour, &hsi, at.x, at.y);
    };
    // The motif divides the truck: the door shows its first colour and the fairing the base
    // colour, so two drops can be told apart.
    Press("Wedge");
    const T_POINT door = Showing({150, 450}), fairing = Showing(LEFT_FAIRING);
    drop(door, {0, 255, 0, 0});
    drop(fairing, {0, 0, 255, 0});
    EXPECT_EQ(std::pair(Skin().layers[0].firstColour, Skin().base_colour), std::pair(0xFF00FF00, 0xFF0000FF));
    // The last drop has also made the base colour the current one, so the red slider works on it:
    // one step raises red from 0 to 3.
    Step(SKIN_TEXT_RED, 1);
    EXPECT_EQ(Skin().base_colour, 0xFF0300FF);

    const T_RPOS glassRow = FrontPage().Rows()[3].Place();
    drop({static_cast<int16_t>(glassRow.x + 5), static_cast<int16_t>(glassRow.y + 5)}, {1, 2, 3, 0});
    EXPECT_EQ(Skin().layers[1].firstColour, 0xFF010203);

    const fvector2  point   = Page().PickAt(door.x, door.y).point.value();
    T_SKIN_STICKER* sticker = AddSticker(&Skin(), "Disc.png",
                                         {static_cast<int16_t>(point.x), static_cast<int16_t>(point.y), 0, 50, 0x40FFFFFF});
    // A sticker lies above the zone, so it takes the colour, and its alpha of 0x40 becomes full.
    drop(door, {255, 255, 0, 0});
    EXPECT_EQ(sticker->colour, 0xFFFFFF00);

    // The swatch above the palette's icons carries the current zone's colour.
    const T_POINT icon   = TileNamed(SKIN_TEXT_NEW_PALETTE);
    // Mirrors the place of the delete icon at the icon above it: with icons at y = 100 and 130 the
    // swatch is sought at 70.
    const int32_t swatch = 2 * icon.y - TileNamed(SKIN_TEXT_DELETE_PALETTE).y;
    // The glass was coloured last, so the swatch carries 1, 2, 3. Dropped on the truck it colours
    // the sticker, dropped on the palette it becomes a new entry at the end.
    game.Drag(icon.x, swatch, door.x, door.y);
    EXPECT_EQ(sticker->colour, 0xFF010203);
    game.Drag(icon.x, swatch, icon.x + 60, icon.y);
    EXPECT_EQ(PaletteOfWindow(FirstOf(Game_CurrentPage()->children))->entries.back().colour.b, 3);
}

TEST_F(PaintShop, CancellingACopyAndDiscardingLeaveNoTrace)
{
    // The variables are initialised from left to right, so the file exists by the time its bytes
    // are read.
    const std::string other = NewSkin("Other"), path = NewSkin("Mine"), before = Bytes(path);
    Paint(other, PAGE_STICKERS);
    const T_POINT door = Showing(LEFT_DOOR);
    Drop("Bolt", door);
    Drop("Board", door);
    Game_CloseMenuPages();
    EXPECT_EQ(SkinTool, nullptr);

    Paint(path, PAGE_STICKERS);
    Drop("Chequers", door);
    // The copy shows at once: the two stickers of "Other" replace the single one here. Escape has
    // to bring that one back, and choosing the skin makes the copy a step that can be undone.
    Press(SKIN_TEXT_COPY);
    EXPECT_EQ(Stickers(), 2u);
    Tap(KEY_ESCAPE);
    EXPECT_EQ(Stickers(), 1u);
    Press(SKIN_TEXT_COPY);
    Choose({"Other"});
    EXPECT_EQ(Stickers(), 2u);
    Tap(KEY_CTRL_Z);
    EXPECT_STREQ(Skin().stickers.head->name, "Chequers.png");

    // Both keys write the file.
    Tap(KEY_F4);
    const uint32_t size = SkinTool->texture_size;
    // A key held down must not change the size again.
    game.Key(KEY_F4, QUALIFIER_REPEATED);
    EXPECT_EQ(SkinTool->texture_size, size);
    game.Key(KEY_F1 + 8);
    game.Key(KEY_F1 + 8, QUALIFIER_REPEATED);
    EXPECT_FALSE(_GameBase.menu.box) << "nobody else has written it";
    const std::string exported = installation.Path() + "/HVN/Creation/Skins/Anvil_Mine.png";
    EXPECT_TRUE(std::filesystem::exists(exported));
    // Cutting the file to 8 bytes plays the part of another program that has written it. Now the
    // export has to ask, and NO has to leave those 8 bytes alone.
    std::filesystem::resize_file(exported, 8);
    Tap(KEY_F1 + 8);
    Answer(NO);
    EXPECT_EQ(std::filesystem::file_size(exported), 8u) << "it may have been painted over";
    // The skin's file has already changed on disk, so discarding below must restore the old
    // contents and not merely skip a save.
    EXPECT_NE(Bytes(path), before);
    // The first Escape leaves the page for the skin tool, the second wants to leave the tool and
    // brings up the question.
    Tap(KEY_ESCAPE);
    Tap(KEY_ESCAPE);
    Answer(CANCEL);
    ASSERT_EQ(Game_CurrentPageId(), PAGE_SKIN_TOOL);
    Tap(KEY_ESCAPE);
    Answer(NO);
    EXPECT_EQ(SkinTool, nullptr);
    EXPECT_EQ(Bytes(path), before);

    // What was saved on the way stays, and so do the steps to undo: also when the saved one is lost to a new change.
    Paint(path, PAGE_MATERIAL);
    const uint8_t opened = Skin().layers[0].env_strength;
    Step(SKIN_TEXT_REFLECTION, 1);
    Tap(KEY_ESCAPE);
    Choose({SKIN_TEXT_VIEW});
    Tap(KEY_ESCAPE);
    Answer(YES);
    ASSERT_EQ(Game_CurrentPageId(), PAGE_SKIN_TOOL);
    // From here on this is the state that discarding must return to, no longer the one from before
    // the page was opened.
    const std::string saved = Bytes(path);
    EXPECT_NE(saved, before);
    Choose({PAGE_MATERIAL});
    Tap(KEY_CTRL_Z);
    // Undo reaches back beyond the save. The skin then differs from its file, so it must count as
    // changed.
    EXPECT_TRUE(Skin().layers[0].env_strength == opened && Skin().dirty);
    // This change drops the redo step that led to the saved state, so discarding cannot find that
    // state among the steps.
    Step(SKIN_TEXT_SHININESS, 1);
    Tap(KEY_ESCAPE);
    Tap(KEY_ESCAPE);
    Answer(NO);
    EXPECT_EQ(SkinTool, nullptr);
    EXPECT_EQ(Bytes(path), saved);
}

TEST_F(PaintShop, SkinsAreCreatedCopiedRenamedAndDeletedWithoutHarmToOthers)
{
    const std::string shipped = Bytes(BakedSkinPath("Anvil", "Red"));
    Choose({PAGE_RACE, PAGE_TRUCK, SKIN_TEXT_PAINT_SHOP});
    GoToRow(SKIN_TEXT_CREATE);
    const T_RPOS create = FrontPage().ChosenRow()->Place();
    // The first click creates "New Skin". The double click that follows must not create another,
    // or the skin created next would not be "New Skin 2".
    game.Click(create.x + 5, create.y + 5);
    game.Mouse(ACT_LMOUSE_DBL, create.x + 5, create.y + 5);     // by those who double click everything
    game.Mouse(ACT_LMOUSE_UP, create.x + 5, create.y + 5);
    Choose({SKIN_TEXT_CREATE, SKIN_TEXT_EDIT, PAGE_MATERIAL});
    game.Pass();
    EXPECT_NE(Showing(LEFT_DOOR).x, 0) << "the truck wears the picture that is being painted";
    Step(SKIN_TEXT_SHININESS, 20);
    Step(SKIN_TEXT_SHININESS, -1);
    EXPECT_GT(Skin().layers[0].shininess, 0) << "the way back from the end";
    Step(SKIN_TEXT_REFLECTION, 2);
    Tap(KEY_ESCAPE);
    Tap(KEY_ESCAPE);
    Answer(YES);
    ASSERT_EQ(Game_CurrentPageId(), PAGE_SKIN_LIST);
    EXPECT_EQ(Worn(), "New Skin 2");
    EXPECT_EQ(FindVehicleSkin("Anvil", "New Skin 2")->layers[0].env_strength, 75);

    // "red" is taken by a shipped skin whatever the case, "New Skin" by the other skin, "..\\Up"
    // would lead out of the folder, "*" cannot be part of a file name, and a lone blank leaves no
    // name.
    for (const char* refused : {"red", "New Skin", "..\\Up", "*", " "})
        Rename(refused);
    EXPECT_THAT(Entries(), ElementsAre("New Skin", "New Skin 2"));
    // Blanks around a name are cut off. "Fire" then differs from "fire" only in case, and a skin
    // must not be refused because of its own name.
    Rename(" fire ");
    Rename("Fire");
    Choose({SKIN_TEXT_DUPLICATE});
    EXPECT_THAT(Entries(), ElementsAre("New Skin", "Fire", "Copy_of_Fire"));
    // Renaming must also remove the picture stored under the old name.
    EXPECT_TRUE(Worn() == "Fire" && IsBaked("Fire") && !IsBaked("New Skin 2"));

    Step(TEXT_SKIN, -1);
    Choose({SKIN_TEXT_DELETE});
    // Enter takes the button that is chosen when the box opens, and that must not be the one that
    // deletes.
    Tap(KEY_ENTER);
    EXPECT_THAT(Entries(), ElementsAre("New Skin", "Fire", "Copy_of_Fire"));
    Choose({SKIN_TEXT_DELETE});
    Answer(YES);
    EXPECT_THAT(Entries(), ElementsAre("New Skin", "Copy_of_Fire"));
    // The deleted skin was worn, so the truck falls back to a shipped one. Only the deleted skin's
    // picture goes.
    EXPECT_TRUE(Worn() == "Red" && !IsBaked("Fire") && IsBaked("Copy_of_Fire") && IsBaked("New Skin"));

    // A file from elsewhere may have the name of a shipped skin.
    T_SKIN* intruder = OpenSkinFile(ScanVehicleSkins("Anvil", "New Skin").c_str());
    AllocString(&intruder->skin_name, "RED");
    ASSERT_TRUE(SaveResourceAs(intruder, FindFreeSkinFileName("Anvil").c_str()));
    RemoveResource(intruder);
    Step(PAGE_TRUCK, 1);
    Step(PAGE_TRUCK, -1);
    Choose({SKIN_TEXT_UPDATE_ALL});
    // Pictures are stored by skin name, so updating or deleting the intruder could hit the shipped
    // picture. Its bytes are compared with those read at the start.
    EXPECT_TRUE(DeleteSkinFiles("Anvil", {ScanVehicleSkins("Anvil", "Red"), "RED", {}}));
    EXPECT_TRUE(Bytes(BakedSkinPath("Anvil", "Red")) == shipped && FindVehicleSkin("Anvil", "Red"));
}

// A power cut costs no more than what was painted on one page.
TEST_F(PaintShop, LeavingAPageStoresTheSkinAndDiscardingStillBringsTheOldOneBack)
{
    const std::string path = NewSkin("Mine"), before = Bytes(path);
    Paint(path, PAGE_MATERIAL);
    Step(SKIN_TEXT_REFLECTION, 1);
    // Leaving the page already writes the file, before any question is asked. The second Escape
    // leaves the tool, and NO must bring back every byte.
    Tap(KEY_ESCAPE);
    EXPECT_NE(Bytes(path), before);
    Tap(KEY_ESCAPE);
    Answer(NO);
    EXPECT_EQ(Bytes(path), before);
}

// As when the program ends.
TEST_F(PaintShopOnCard, ClosingThePagesSavesWhatIsPaintedForTheNextRace)
{
    const std::string path = NewSkin("Mine");
    // The second round changes the same skin again, so the picture from the first no longer fits.
    // The export has then written the skin's file before the pages close, which must not keep the
    // new picture from being made.
    for (const bool isExported : {false, true})
    {
        Paint(path, PAGE_MATERIAL);
        Step(SKIN_TEXT_REFLECTION, 2);
        if (isExported)
            Tap(KEY_F1 + 8);
        Game_CloseMenuPages();
        game.Pass();
        EXPECT_EQ(SkinTool, nullptr);
        EXPECT_TRUE(IsSkinBaked("Anvil", {path, "Mine", {}})) << (isExported ? "exported" : "");
    }
}

TEST_F(PaintShopOnCard, AFriendsFileKeepsItsMissingStickersAndIsToldFromANamesakeByRenaming)
{
    // The first file exists before a free name is sought, so the two paths differ although both
    // skins are called "Fire".
    const std::string own = NewSkin("Fire"), friends = FindFreeSkinFileName("Anvil");
    BakeOutdatedSkins("Anvil");
    const std::string ownPicture = Bytes(BakedSkinPath("Anvil", "Fire"));

    T_SKIN* skin                = OpenSkinFile(own.c_str());
    skin->layers[0].firstColour = 0xFF00FF00;
    // The sticker is added with a picture that exists, and only then is the name changed, so the
    // saved file refers to one that cannot be found.
    AllocString(&AddSticker(skin, "Disc.png", {.size = 100})->picture, "Missing.png");
    AllocString(&skin->motif_name, "Flames.png");
    ASSERT_TRUE(SaveResourceAs(skin, friends.c_str()));
    // Puts the second "Fire" into the set by hand, as the file was written without the game's
    // pages.
    AddSkinEntry(FindVehicleSkinSet("Anvil"), "Fire", skin->layers, skin->layer_count);
    RemoveResource(skin);
    const std::string before = Bytes(friends);

    Choose({PAGE_RACE, PAGE_TRUCK, SKIN_TEXT_PAINT_SHOP});
    Step(TEXT_SKIN, 1);
    Choose({SKIN_TEXT_UPDATE});
    // Updating must not write the skin back without its missing sticker.
    EXPECT_EQ(Bytes(friends), before);
    Step(TEXT_SKIN, -1);
    Rename("Mine");
    // Both skins shared one picture file by name. After renaming, the own picture has moved along,
    // and "Fire" now stands for the friend's green skin alone.
    EXPECT_TRUE(Bytes(BakedSkinPath("Anvil", "Mine")) == ownPicture);
    EXPECT_TRUE(Bytes(BakedSkinPath("Anvil", "Fire")) != ownPicture);
    EXPECT_EQ(FindVehicleSkin("Anvil", "Fire")->layers[0].firstColour, 0xFF00FF00);
}

// The pictures of its motif and sticker lie on the friend's computer. Its own picture is that of "Red".
static std::string NewFriendsSkin(const char* name)
{
    const std::string path = cPaintShop::NewSkin(name);
    T_SKIN*           skin = OpenSkinFile(path.c_str());
    AllocString(&AddSticker(skin, "Disc.png", {.size = 100})->picture, "Missing.png");
    AllocString(&skin->motif_name, "Flames.png");
    EXPECT_TRUE(SaveResourceAs(skin, path.c_str()));
    RemoveResource(skin);
    // The shipped picture serves as a mark: as long as the bytes match "Red", nobody has baked
    // this skin again.
    XCopyFile(BakedSkinPath("Anvil", "Red").c_str(), BakedSkinPath("Anvil", name).c_str(), false);
    return path;
}

// The friend saved the skin's file after its picture.
TEST_F(PaintShopOnCard, APictureFromAFriendStaysWhereItsStickersAreMissing)
{
    const std::string path = NewFriendsSkin("Fire"), picture = BakedSkinPath("Anvil", "Fire");
    // By date alone the picture would now be out of date, an hour older than the skin's file.
    // Baking it anew would lose the missing sticker, so it must still count as baked.
    std::filesystem::last_write_time(ToHostPath(picture.c_str()), std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));

    Choose({PAGE_RACE, PAGE_TRUCK, SKIN_TEXT_PAINT_SHOP});
    EXPECT_TRUE(IsSkinBaked("Anvil", {path, "Fire", {}}));
    Choose({SKIN_TEXT_UPDATE_ALL});
    EXPECT_TRUE(Bytes(picture) == Bytes(BakedSkinPath("Anvil", "Red")));
}

TEST_F(PaintShopOnCard, DiscardingKeepsWhatAFriendsSkinHasMoreThanThisMachineCanShow)
{
    const std::string path = NewFriendsSkin("Fire"), picture = BakedSkinPath("Anvil", "Fire");
    const std::string before = Bytes(path);

    Paint(path, PAGE_MATERIAL);
    Step(SKIN_TEXT_REFLECTION, 1);
    Tap(KEY_ESCAPE);
    EXPECT_NE(Bytes(path), before);
    // The file written on leaving the page has to keep the names of pictures that could not be
    // loaded.
    for (const char* picture : {"Missing.png", "Flames.png"})
        EXPECT_NE(Bytes(path).find(picture), std::string::npos) << picture;
    Tap(KEY_ESCAPE);
    Answer(NO);
    EXPECT_EQ(SkinTool, nullptr);
    EXPECT_EQ(Bytes(path), before);
    // Discarding restores the skin's file but must not bake, as this machine could only make a
    // poorer picture.
    EXPECT_TRUE(Bytes(picture) == Bytes(BakedSkinPath("Anvil", "Red")));
    EXPECT_TRUE(IsSkinBaked("Anvil", {path, "Fire", {}}));
}

TEST_F(PaintShop, NewPalettesKeepTheOldOnesAndDefaultStays)
{
    Paint(NewSkin("Mine"), PAGE_COLOURS);
    // The palette open at first is "Default", which cannot be deleted.
    Press(SKIN_TEXT_DELETE_PALETTE);
    Press(SKIN_TEXT_NEW_PALETTE);
    Press(SKIN_TEXT_NEW_PALETTE);
    for (const char* refused : {"a b", "default", "..\\Skins\\Mine"})
        Rename(refused);
    EXPECT_THAT(cSkinPalettes::Names(), UnorderedElementsAre("Default", "New palette", "New palette 2"));
    Rename("Autumn");
    // Only the case changes, which must not be taken for a collision with the palette itself.
    Rename("AUTUMN");
    EXPECT_THAT(cSkinPalettes::Names(), UnorderedElementsAre("Default", "New palette", "AUTUMN"));
    // NO keeps "AUTUMN" and YES deletes it, after which "Default" is the current palette again.
    for (const uint32_t answer : {NO, YES})
    {
        Press(SKIN_TEXT_DELETE_PALETTE);
        Answer(answer);
    }
    Press(SKIN_TEXT_DELETE_PALETTE);        // "Default"
    EXPECT_THAT(cSkinPalettes::Names(), UnorderedElementsAre("Default", "New palette"));
}

TEST_F(PaintShop, TheWheelReachesEveryColourOfALongPalette)
{
    Paint(NewSkin("Mine"), PAGE_COLOURS);
    const t_Window* palette = FirstOf(Game_CurrentPage()->children);
    const T_RPOS    area    = palette->user;
    // Only the last entry has a name, so its name in the subtitle proves that the wheel has
    // brought it into view.
    for (int added = 0; added < 90; ++added)
        AddPaletteEntry(PaletteOfWindow(palette), {}, added == 89 ? "the last" : "");
    for (int turns = 0; turns < 30; ++turns)
        game.Mouse(ACT_WHEEL_DOWN, area.x + 5, area.y + 5);

    std::set<std::string> seen;
    // Clicks on a grid of 18 units over the whole area instead of working out where each colour
    // lies. The set gathers each subtitle once.
    for (int32_t y = area.y + 8; y < area.y + area.h; y += 18)
        for (int32_t x = area.x + 8; x < area.x + area.w; x += 18)
        {
            game.Click(x, y);
            seen.insert(TextOf(palette->subTitle));
        }
    EXPECT_TRUE(seen.contains("the last"));

    // With the pointer still there the page has its keys.
    const t_Window* page = Game_CurrentPage();
    // The pointer is still over the palette window, yet Escape has to reach the page behind it.
    game.Key(KEY_ESCAPE);
    EXPECT_NE(Game_CurrentPage(), page);
}

TEST_F(PaintShop, TheBorderOfAThumbnailIsClearWhateverThePicture)
{
    const std::string stickers = installation.Resource("Bitmaps/Skins/Stickers/");
    // A JPEG has no alpha, so the clear border must come from making the thumbnail. The file has
    // to be there before the page opens and makes it.
    std::filesystem::copy(installation.Resource("Interface/Common/Levels/Ridge.jpg"), stickers + "Photo.jpg");
    Paint(NewSkin("Mine"), PAGE_STICKERS);
    auto* thumbnail = OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, ToEnginePath((stickers + "Thumbs/Photo.jpg.png").c_str()).c_str(),
                                               RES_FULL_PATH);
    // The mode is checked first, because only in this format is the fourth byte the alpha of the
    // first pixel, which lies in the corner.
    ASSERT_TRUE(thumbnail && thumbnail->raster.mode == MODE_ARGB_8888);
    EXPECT_EQ(thumbnail->raster.data[3], 0);
    RemoveResource(thumbnail);
}

TEST_F(PaintShop, AStickerThatWasChangedGetsANewThumbnailAndAMotifKeepsItsOwn)
{
    namespace fs = std::filesystem;
    const std::string stickers = installation.Resource("Bitmaps/Skins/Stickers/"),
                      motifs   = installation.Resource("Bitmaps/Skins/Anvil/Motifs/");
    for (const std::string& folder : {stickers, motifs})
    {
        const std::string picture = folder + "Mine.png", thumbnail = folder + "Thumbs/Mine.png";
        fs::create_directories(folder + "Thumbs");
        fs::copy(stickers + "Bolt.png", picture);
        // The star stands in as a thumbnail that does not belong to the bolt, so a kept one can be
        // told from a new one.
        fs::copy(stickers + "Star.png", thumbnail);
        const fs::file_time_type now = fs::last_write_time(picture);
        fs::last_write_time(thumbnail, now - std::chrono::hours(1));
        // The picture is now an hour older than its thumbnail, so asking whether the picture is
        // newer would not reveal that it was exchanged.
        fs::last_write_time(picture, now - std::chrono::hours(2));      // a copy keeps its date
    }
    Paint(NewSkin("Mine"), PAGE_STICKERS);
    const std::string before = cGameInstallation::Read(stickers + "Star.png");
    EXPECT_NE(cGameInstallation::Read(stickers + "Thumbs/Mine.png"), before);
    EXPECT_EQ(cGameInstallation::Read(motifs + "Thumbs/Mine.png"), before);
}

TEST_F(PaintShop, TheFinderNamesASkinEvenWithoutLayers)
{
    T_SKIN* skin = OpenSkinFile(NewSkin("Bare").c_str());
    SetSkinLayerCount(skin, 0);
    ASSERT_TRUE(WriteSkinFile(skin));
    RemoveResource(skin);
    std::vector<T_FINDER_OBJECT> objects;
    ASSERT_TRUE(ScanPlace(Game_GetFolder("Resources\\Skins\\Anvil"), "*.skin", nullptr, &objects));
    // Stops the test here if nothing was found, as the next line reads the first object.
    ASSERT_EQ(objects.size(), 1u);
    EXPECT_EQ(objects[0].label, "Bare");
}

// Else a mirror copy lands elsewhere on the truck.
TEST_F(PaintShop, EveryPlaceAndItsTwinLieSymmetricOnThePicture)
{
    Paint(NewSkin("Mine"), PAGE_STICKERS);
    constexpr float FROM_THE_FRONT = -1.5707964f;
    const T_RPOS  area   = GetGadgetRect(RECT_PREVIEW);
    const int16_t middle = static_cast<int16_t>(area.x + area.w / 2);
    size_t        pairs = 0, twins = 0;
    for (const float yaw : {0.0f, 1.0f, 2.4f})
    {
        std::vector<std::optional<fvector2>> seen[2];
        for (const int32_t side : {0, 1})
        {
            // The two cameras stand at the same angle on either side of the front view. At yaw 0
            // they coincide, and the left half of one view is compared with its right half.
            SkinTool->view->yaw      = side ? FROM_THE_FRONT - yaw : FROM_THE_FRONT + yaw;
            SkinTool->view->pitch    = -0.6f;
            SkinTool->view->centre.x = 0;
            game.Pass();
            // Points that miss the truck are stored too, as empty values. Both sides thus have the
            // same number of entries, and index i means mirrored places on the screen.
            for (int16_t y = area.y; y < area.y + area.h; y += 24)
                for (int32_t x = -200; x < 200; x += 24)
                    seen[side].push_back(Page().PickAt(static_cast<int16_t>(middle + (side ? -x : x)), y).point);
        }
        for (size_t i = 0; i < seen[0].size(); ++i)
            if (seen[0][i] && seen[1][i])
            {
                ++pairs;
                // Twins have the same y, and their x add up to SKIN_SIDE: 330 and 1718 make 2048.
                // The sum of both errors as a length must stay below 16.
                twins += std::hypot(seen[0][i]->x + seen[1][i]->x - SKIN_SIDE, seen[0][i]->y - seen[1][i]->y) < 16;
            }
    }
    // Guards against a view that hardly hits the truck, where the share below would prove nothing.
    EXPECT_GT(pairs, 50u);
    // The division rounds down: of 57 pairs more than 51 have to match.
    EXPECT_GT(twins, pairs * 9 / 10);       // a ray along an edge may hit on either side of it
}
