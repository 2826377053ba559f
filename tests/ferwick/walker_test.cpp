// The Ferwick's tree, its descriptions and its settings.
#include <gmock/gmock.h>

#include "ferwick/browsing.h"
#include "intuition/application/tool_setup.h"
#include "intuition/input/clipboard.h"
#include "tools/controls/controls.h"
#include "tools/palette/palette.h"
#include "vehicles/car.h"
#include "vision/collision/collision_occluder.h"
#include "vision/scene/scene.h"

using testing::HasSubstr;

// Opens the walker over a loaded level, changes the game under it and checks that the tree, the
// descriptions and the stored settings keep up. A test selects an entry, chooses a menu item or
// presses a key, and lets passes run where the walker has to catch up. The last two tests work on
// the stored record itself. IsThere climbs through the parents first and asks an entry's own check
// only when all above it still stand; a null entry counts as there, which ends the climb.
static bool IsThere(const T_WALKER_ITEM* item)
{
    return !item || (IsThere(item->above) && (!item->isThere || item->isThere()));
}

TEST(Ferwick, ShowsEveryKindOfEntryAndSurvivesTheEndOfTheRaceUnderEach)
{
    const cToolInstallation installation("ferwick");
    cBrowsing               browsing(installation);
    ASSERT_TRUE(browsing.walker && Game_IsLevelLoaded());
    for (const uint32_t item : {WALKER_SHOW_ANCHOR, WALKER_SHOW_MAIN_HANDLER, WALKER_SHOW_LODS})
        browsing.Choose(item);
    browsing.Drive(400);

    // One of each list, type and depth.
    std::vector<T_TREE_PATH>                             paths;
    std::set<std::tuple<std::string, uint16_t, int32_t>> kinds;
    const auto isNew = [&](const T_WALKER_ITEM& item)
    {
        if (!IsThere(&item))        // pages come and go as entries are chosen, and their handlers with them
            return false;
        // An entry without an object has no type, so whether it hangs directly from the level's
        // scene, 1 or 0, takes its place. The min below folds the sub-numbers from 0 up into one,
        // so 0 and 7 are the same kind and -1 is another.
        const bool isOfLevel = item.above && item.above->object == _GameBase.level.scene;
        return kinds.emplace(item.listName, item.object ? item.object->type : isOfLevel, std::min(item.subNumber, 0)).second;
    };
    while (browsing.walker->tree.Select(isNew))
    {
        browsing.Pass(2);
        const T_WALKER_ITEM* item = browsing.walker->tree.Selected();
        ASSERT_TRUE(item);
        EXPECT_TRUE(!item->page || !(item->page->Window()->state & WINDOW_HIDDEN)) << item->entry->name;
        EXPECT_TRUE(!item->page || !browsing.Description().empty()) << item->entry->name;
        // Kept as paths because some of the entries' objects go with the level, while a path can
        // still be looked up after it is closed.
        paths.push_back(browsing.walker->tree.SelectedPath());
        cToolDesk::Picture(Formatted("%02zu %s", paths.size(), item->listName.c_str()));
    }
    EXPECT_GT(paths.size(), 30u);

    // The tree is not rebuilt in between: what the level took with it is found to be gone.
    GameLink.forcedTrack = 1;
    cToolDesk::InPass([] { Game_CloseLevel(true); });
    EXPECT_EQ(GameLink.forcedTrack, -1) << "the next race has all its tracks";
    size_t gone = 0;
    for (const T_TREE_PATH& path : paths)
    {
        // Choosing the path must succeed even when its object is gone; Selected() is null then.
        // The description is asked for only to see that it copes with such an entry.
        ASSERT_TRUE(browsing.walker->tree.Select(path));
        gone += browsing.walker->tree.Selected() == nullptr;
        browsing.Description();
    }
    EXPECT_GT(gone, 3u);
    browsing.Pass(3);
    EXPECT_FALSE(browsing.Select({"Track Info"}));
}

TEST(Ferwick, HidesPasswordsAndDeletesOnlyTheSelectedWindow)
{
    const cToolInstallation installation("ferwick");
    cBrowsing               browsing(installation);
    // Six characters, and six stars are expected: the accented letter takes two bytes in UTF-8, so
    // stars counted by bytes would be seven.
    char                    password[16] = "sésame";
    cToolWindow*            console = cToolWindow::Of(cToolDesk::Start("Console"));
    AddTextField(*console, "Secret", 900, Area(0, 0, 100), password)->flags |= GADGET_FLAGS_SECRET;
    ISetActiveWindow(browsing.walker->Window());
    browsing.Choose(WALKER_SHOW_MAIN_HANDLER);

    ASSERT_TRUE(browsing.Select({"Console", "Secret"}));
    EXPECT_THAT(browsing.Description(), HasSubstr("Text : ******\n"));

    // Delete on an entry below the window must leave the window alone; it closes only when it is
    // chosen itself.
    ASSERT_TRUE(browsing.Select({"Window", "Console", "Handlers"}));
    browsing.Key(KEY_DELETE);
    EXPECT_TRUE(IFindWindow("Console"));
    ASSERT_TRUE(browsing.Select({"Window", "Console"}));
    browsing.Key(KEY_DELETE);
    browsing.Pass(2);
    EXPECT_FALSE(IFindWindow("Console"));
    EXPECT_FALSE(browsing.walker->tree.Selected());

    cToolDesk::Start("Console");
    EXPECT_THAT(browsing.Description(), HasSubstr("Window Pos")) << "the selection comes back with its object";

    ISetActiveWindow(browsing.walker->Window());
    for (const char* kept : {"TrackInfo Walker", "Desktop", "QuickLaunch"})
    {
        ASSERT_TRUE(browsing.Select({kept})) << kept;
        browsing.Key(KEY_DELETE);
        EXPECT_TRUE(cToolDesk::Find(kept)) << kept;
    }
}

TEST(Ferwick, ShowsWhatTrucksPalettesAndTheClipboardHold)
{
    const cToolInstallation installation("ferwick");
    cBrowsing               browsing(installation);
    T_PALETTE*              palette = NewPalette("Rainbow");
    // Both changing parts stay within 0 to 255: the last entry, 89, gets 178 and 77.
    for (int32_t i = 0; i < 90; ++i)
        AddPaletteEntry(palette, {static_cast<float>(i * 2), static_cast<float>(255 - i * 2), 80, 255}, "Shade");
    char        copied[] = "copied text";
    T_CLIP_TEXT clip = {.text = copied, .length = sizeof(copied) - 1};
    ClipBoardAction(CLIP_COPY, &clip, CLIP_TEXT);
    browsing.Choose(WALKER_SHOW_ANCHOR);

    ASSERT_TRUE(browsing.Select({"Palettes", "Rainbow"}));
    EXPECT_THAT(browsing.Description(), HasSubstr("Nb entries\t:90"));
    cToolDesk::Picture("palette");
    ASSERT_TRUE(browsing.Select({"Clipboard types", "Text"}));
    EXPECT_THAT(browsing.Description(), HasSubstr("Contents :"));
    cToolDesk::Picture("clipboard");
    RemoveResource(palette);

    ASSERT_TRUE(browsing.Select({"Race", Game_LocalPlayer()->car->node->name}));
    browsing.Drive(600);
    const std::string truck = browsing.Description();
    for (const char* line : {"Device :", "AutoPilot :", "Gear Box :", "Wheel 3 (Rear Right):", "HUD bank\t: TruckHud", "Events :"})
        EXPECT_THAT(truck, HasSubstr(line));
}

TEST(Ferwick, ShowsWhatStopsATruckAndWhatHidesOne)
{
    constexpr uint32_t      triangles = 0x10D;      // in the view's menu
    const cToolInstallation installation("ferwick");
    cBrowsing               browsing(installation);
    t_scene*                scene = _GameBase.level.scene;
    ASSERT_TRUE(browsing.Select({"Resources", "Scenes", scene->name}));
    EXPECT_THAT(browsing.Description(), testing::ContainsRegex("Octree depth\t: [1-9]"));
    // Ends as the smallest of the scene's direct children with the collision flag. While it is
    // null the first match is taken, and if there is none it stays null, which the assertion after
    // the loop catches.
    t_object* wall = nullptr;
    for (t_object* object : ChildrenOf(&scene->root))
        if (object->objectFlags & OBJ_COLLISION && (!wall || object->radius < wall->radius))
            wall = object;
    ASSERT_TRUE(wall && browsing.Select({"Objects", wall->name}));
    browsing.Choose(triangles);
    cToolDesk::Picture("collision triangles");

    // The wall leaves the scene's children before it joins the occluders, so that it is in one
    // list at a time. The walker is then asked to rebuild its tree, where the wall has to turn up
    // under its new heading.
    DetachObject(wall);
    AddTail(&scene->occluders, wall);
    wall->occluder = new HullOccluder;
    wall->occluder->Init(wall);
    browsing.walker->tree.AskForRebuild();
    browsing.Pass(2);
    ASSERT_TRUE(browsing.Select({"Occluders", wall->name}));
    cToolDesk::Picture("occluder");
}

TEST(Ferwick, KeepsBookmarksSelectionAndFlagsAndOnlyOneRuns)
{
    const cToolInstallation installation("ferwick");
    cBrowsing               browsing(installation);
    EXPECT_FALSE(cToolDesk::Start("Ferwick plug-in"));
    ASSERT_TRUE(browsing.Select({"Resources", "IntuitionIcons"}));
    // Control with a digit sets that bookmark and the digit alone goes to it; 4 was not set here,
    // so pressing it below leaves the selection where it is.
    browsing.Key(KEY_CTRL_0 + 3, QUALIFIER_CTRL);
    browsing.Choose(WALKER_SHOW_ANCHOR);
    ASSERT_TRUE(browsing.Select({"Anchor", "Semaphore", _ExecBase.display.name}));
    browsing.Choose(WALKER_EXIT);

    browsing.Open("Ferwick plug-in");
    ASSERT_TRUE(browsing.walker);
    // The entry lies under Anchor, which the menu item above made visible, so this checks the
    // stored flag as well as the selection, and that the plug-in takes up what the other
    // application left.
    EXPECT_THAT(browsing.Description(), HasSubstr("Semaphore has no objects waiting"));
    browsing.Key('4');
    EXPECT_THAT(browsing.Description(), HasSubstr("Semaphore"));
    browsing.Key('3');
    EXPECT_THAT(browsing.Description(), HasSubstr("N Image"));
    browsing.Choose(WALKER_LIST_BOOKMARKS);
    EXPECT_THAT(ListBoxOf(FindGadget(cToolDesk::Find("Bookmarks"), "bop"))->entries.head->name, testing::StartsWith("3 - Resources:"));
    cToolDesk::Picture("bookmarks");
}

TEST(Ferwick, AViewComesBackFromAnOlderRecordToo)
{
    constexpr uint32_t      lookAround = 0x103, wireFrame = 0x107;      // in the view's menu
    const cToolInstallation installation("ferwick");
    cBrowsing               browsing(installation);
    ASSERT_TRUE(browsing.Select({"Resources", "Scenes", _GameBase.level.scene->name}));
    browsing.Choose(lookAround);
    browsing.Choose(wireFrame);
    browsing.Choose(WALKER_EXIT);

    T_TOOL_SETUP*  stored = LoadToolSetup("AppFerwick", 0);
    T_WALKER_SETUP setup;
    setup.Read({stored->config, stored->configSize});
    ASSERT_TRUE(setup.FindBlock(SOUND_PAGE, 48) && setup.FindBlock(VISION_PAGE, 180));

    // Once the orbit alone followed the modes.
    const auto parts = [](const std::vector<uint8_t>& block)
    {
        std::vector<uint8_t> bytes;
        // Offsets and sizes in the 180-byte block, laid end to end: 4 + 12 + 8 + 4 makes the older
        // 28 bytes, and what lies at 92 now lay at 4 then.
        for (const auto& [from, size] : {std::pair{0, 4}, {92, 12}, {120, 8}, {160, 4}})
            bytes.insert(bytes.end(), block.begin() + from, block.begin() + from + size);
        return bytes;
    };
    const std::vector<uint8_t> older = parts(setup.FindBlock(VISION_PAGE, 180)->bytes);
    EXPECT_EQ(older[2], 3) << "the mode";
    setup.FindBlock(VISION_PAGE, 180)->bytes = older;
    cRecordWriter writer;
    setup.Write(writer);
    WriteToolConfig(stored, writer.Data(), writer.Size());

    browsing.Open();
    browsing.Pass(2);
    browsing.Choose(WALKER_EXIT);
    setup.Read({stored->config, stored->configSize});
    RemoveResource(stored);
    // Leaving the walker writes the record anew, so the 28-byte block has to have been replaced by
    // one of 180, not kept beside it.
    ASSERT_TRUE(setup.FindBlock(VISION_PAGE, 180) && !setup.FindBlock(VISION_PAGE, 28));
    EXPECT_EQ(parts(setup.FindBlock(VISION_PAGE, 180)->bytes), older);
}

TEST(FerwickSettings, ReadBackEqualAndACutRecordChangesNothing)
{
    T_WALKER_SETUP setup = {.treeWidth = 300, .selection = {{"Anchor", 0}, {"x", 2}}, .blocks = {{5, {1, 2, 3}}, {5, {4}}}};
    setup.bookmarks[9] = {{"Resources", 0}};
    cRecordWriter writer;
    setup.Write(writer);
    // Each step of a path takes 12 bytes and its name with the terminating null, so Resources
    // takes 12 + 10; each block takes 8 and its bytes. With the other 440 that makes 515.
    EXPECT_EQ(writer.Size(), 440u + (12 + 10) + (12 + 7) + (12 + 2) + (8 + 3) + (8 + 1));
    for (uint32_t size = 0; size <= writer.Size(); ++size)
    {
        T_WALKER_SETUP read;
        read.Read({writer.Data(), size});
        const bool isWhole = size == writer.Size();
        // 128 is the width a fresh setup has, so a record cut at whatever byte must leave it
        // untouched.
        EXPECT_EQ(read.treeWidth, isWhole ? 300 : 128);
        EXPECT_EQ(read.selection == setup.selection && read.bookmarks == setup.bookmarks && read.FindBlock(5, 1), isWhole);
    }
}
