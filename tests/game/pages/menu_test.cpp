// The pieces that pages are made of.
#include <numbers>

#include "game/level/title_loop.h"
#include "game/menu/display_gadget.h"
#include "game/menu/title_vehicle.h"
#include "game/online/online.h"
#include "game/online/online_texts.h"
#include "game/pages/page_player.h"
#include "intuition/dialog/message_box.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/scroll_bar.h"
#include "vision/view/viewport.h"

// Tries the parts that menu pages are made of, one rule a test: name filters, sliders and amounts,
// message boxes, text measuring, held keys and the mouse, the turning truck and the skins'
// thumbnails. Apart from the name filters, the tests start a cGameScope on a cGameInstallation
// that must exist first and outlive it. They act with keys, mouse events or direct calls, let the
// game pass some frames where it needs them, and read the outcome from rows, gadgets, pixels,
// files or globals such as _GameBase. Pixels are read back under the Card backend.
TEST(Menu, CleansNames)
{
    // The last case keeps Ğ and ç but drops §, so a letter outside ASCII stays while a sign
    // outside it goes.
    const std::pair<std::string, std::string> cases[] = {{"", ""}, {"Ann Lee", "Ann Lee"}, {"a.b", "ab"}, {"..\\§Ğ/|;`'\"<>*?:ç", "Ğç"}};
    for (const auto& [name, clean] : cases)
    {
        // The filter edits the buffer in place, so it gets a copy of the constant case.
        std::string text = name;
        // The result tells whether the name was clean already: true for "Ann Lee", false for
        // "a.b", which has shrunk to "ab".
        EXPECT_EQ(Game_CleanName(text.data()), name == clean);
        EXPECT_EQ(text.c_str(), clean);
    }

    // Players may keep the apostrophe that Game_CleanName takes away. Spaces go at both ends, also
    // the one that becomes the last when the question mark is dropped.
    std::string player = " O'Neil? ";
    EXPECT_FALSE(Game_CleanPlayerName(player.data()));
    EXPECT_STREQ(player.c_str(), "O'Neil");
}

TEST(Menu, SlidersTakeTheNearestMultipleOfTheirStep)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    for (const uint16_t type : {GADGET_TYPE_SCROLLBAR, GADGET_TYPE_SLIDER})
    {
        t_gadget* gadget = NewGadget(_GameBase.system.window->gadgets, "", {.type = type});
        Game_SetSliderRange(gadget, -180, 180, 10);
        // 15 lies halfway and goes up to 20. Cutting off instead of rounding would turn -16 into
        // -10, and -180 shows that the lower end itself can be stored.
        for (const auto& [value, stored] : {std::pair{14, 10}, {15, 20}, {-180, -180}, {-16, -20}, {-14, -10}})
        {
            Game_SetSliderValue(gadget, value);
            EXPECT_EQ(Game_GetSliderValue(gadget), stored) << value;
        }
    }
}

TEST(Menu, AnAmountReachesBothEndsOfItsRange)
{
    // Static, so that both lambdas can use it without a capture.
    static int32_t s_place;
    const auto     addRow = [](cMenuPage& page)
    {
        page.Amount("Place", s_place, {1, 40, 16}, Game_ShowNumber, [](int32_t place) { s_place = place; });
    };
    // Page and list are declared ahead of the scope, because menu.pages still points at them when
    // the scope closes.
    const T_MENU_PAGE        page    = {.title = PAGE_RACE, .id = PAGE_RACE, .create = addRow};
    const T_MENU_PAGE* const pages[] = {&page, nullptr};

    const cGameInstallation installation;
    cGameScope              game(installation);
    // Has to come before OpenMenuPage, which then finds this page of one row under PAGE_RACE.
    // Whole steps of 16 from 1 give 17, 33 and 49, so 40 is reached only if the last step stops at
    // the end.
    _GameBase.menu.pages = pages;
    // A static keeps its value when the test is repeated in one process.
    s_place              = 1;
    OpenMenuPage(PAGE_RACE);
    Step("Place", 3);
    EXPECT_EQ(s_place, 40);
    Step("Place", -3);
    EXPECT_EQ(s_place, 1);
}

TEST(Menu, ABoxThatNobodyCanAnswerTakesTheSafeAnswer)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    Game_NewMsgBox(nullptr, "First", "stays open", BOX_OK, 0);
    // No key is posted here, so a modal box that waited for its answer behind the first one would
    // never return.
    Game_NewMsgBox(nullptr, "Second", "waits", BOX_OK_CANCEL | BOX_MODAL, 0);
    EXPECT_EQ(_IntBase.messageBoxResult, ACT_REQUESTER_CANCEL);
    ASSERT_NE(_GameBase.menu.box, nullptr);
    EXPECT_STREQ(IGetActiveWindow()->name, "First");
    // One Enter is enough to be back on the page, so the second box wasn't kept for later.
    game.Key(KEY_ENTER);
    EXPECT_EQ(IGetActiveWindow(), Game_CurrentPage());
}

TEST(Menu, ALongPathGoesOnInAnotherLine)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    T_FONT* const           font = Game_Font(FONT_BODY);
    const std::string       path = "/home/ann/games/halvorn-export";
    const int32_t           width = Game_TextWidth(font, path.c_str());
    // The path has no space to break at. With exactly its width it takes one line, and a single
    // pixel less makes it two.
    for (const auto& [room, lines] : {std::pair{width, 1}, {width - 1, 2}})
        EXPECT_EQ(Game_ParagraphHeight(room, path.c_str(), font), lines * font->lineHeight) << room;
}

TEST(Menu, ALoadingTrackLeavesTheDesktopsTextSize)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    SetFontScale(1.5f);
    Game_DisplayLoading("Ridge", 0.5f);
    // The exchange reads the scale and puts 1.0 back in one go, so later tests don't inherit 1.5
    // even if this check fails.
    EXPECT_EQ(std::exchange(_FontBase.scale, 1.0f), 1.5f);
}

TEST(Menu, TheClickThatEndsTheStartPicturesPressesNothingBehindThem)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    static T_RPOS           s_row;
    // The place is noted while the front page is at hand, and the click will land exactly on its
    // chosen row.
    s_row = FrontPage().ChosenRow()->Place();
    game.MoveMouse(s_row.x, s_row.y);

    t_List pictures;
    InitList(&pictures, "Pictures", nullptr, 0);
    NewTailOf<t_Node>(&pictures, "Splash");
    // Game_DoSplashScreen doesn't return until the pictures are over, so the press has to come
    // from a handler that runs meanwhile.
    const auto pressBetweenFrames = [](t_Handler*) { PostMouseEvent(ACT_LMOUSE_DOWN, s_row.x, s_row.y, 0); };
    t_Handler* hand               = NewHandler(&_IntBase.controlHandlers, nullptr, pressBetweenFrames, "Hand", 0);
    Game_DoSplashScreen(&pictures);
    // Must go before the release below, or it would go on posting presses.
    DelHandler(hand);
    EmptyList(&pictures, 0);

    // Had the row seen the press, this release on the same spot would complete a click and open
    // its page.
    game.Mouse(ACT_LMOUSE_UP, s_row.x, s_row.y);
    EXPECT_EQ(Game_CurrentPageId(), uint32_t{PAGE_HOME});
}

TEST(Menu, AKeyHeldFromTheRaceMovesNothing)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    const cMenuPage*        page  = cMenuPage::Of(OpenMenuPage(PAGE_RACE));
    const cPageRow*         first = page->ChosenRow();
    // No fresh press has come since the page opened, so this repeat belongs to a key that was
    // already down.
    game.Key(KEY_DOWN, QUALIFIER_REPEATED);
    EXPECT_EQ(page->ChosenRow(), first);
    game.Key(KEY_DOWN);
    const cPageRow* second = page->ChosenRow();
    EXPECT_NE(second, first);
    // The same message moves the choice now, because a fresh press went before it.
    game.Key(KEY_DOWN, QUALIFIER_REPEATED);
    EXPECT_NE(page->ChosenRow(), second);
}

TEST(Menu, AHeldKeyFlipsASwitchOnce)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    // A reference, so each comparison reads the player's present switches.
    const uint32_t&         extras = Game_LocalPlayer()->extras;
    OpenMenuPage(PAGE_RACE);
    Step(TEXT_DAMAGE, 1);
    const uint32_t flipped = extras;
    for (const uint16_t key : {KEY_RIGHT, KEY_LEFT, KEY_ENTER})
    {
        game.Key(key, QUALIFIER_REPEATED);
        // Checked after each key, since two wrong flips would cancel each other out.
        EXPECT_EQ(extras, flipped) << key;
    }
    game.Key(KEY_RIGHT);
    EXPECT_NE(extras, flipped);
}

// A player who lets a key go late hasn't answered the question that it led to.
TEST(Menu, EnterAndEscapeActOnceHoweverLongTheyAreHeld)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    Choose({PAGE_OPTIONS});
    // Leads back to the home page, where another Escape would ask whether to quit.
    game.Key(KEY_ESCAPE);
    game.Key(KEY_ESCAPE, QUALIFIER_REPEATED);
    EXPECT_EQ(_GameBase.menu.box, nullptr) << "asks whether to quit";

    Choose({PAGE_PLAYER, TEXT_NAME});
    game.Key(KEY_ENTER, QUALIFIER_REPEATED);
    EXPECT_TRUE(FrontPage().IsEditing());
}

// The arrows change letters for a player who has only a pad.
TEST(Menu, AKeyboardsArrowsLeaveATypedTextAsItIs)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    const T_GAME_CONFIG&    config = _GameBase.system.config;
    _OnlineBase.settings.usesMasterBrowser = true;      // where a password is heard
    OpenMenuPage(PAGE_HOST);
    // The plus signs turn enumerators of different types into plain integers, so that both pairs
    // have one type.
    for (const auto& [field, text] : {std::pair{+GAME_TEXT_NAME, config.gameName}, {+TEXT_PASSWORD, config.gamePassword}})
        for (const char* typed : {"quarry", ""})
        {
            // The second round types nothing, so the arrows meet the text that the first round
            // left.
            Choose({field});
            game.Type(typed);
            // Down and Up could undo each other. The last Up has no partner, so a changed letter
            // would show.
            for (const uint16_t key : {KEY_DOWN, KEY_UP, KEY_LEFT, KEY_RIGHT, KEY_UP})
                game.Key(key);
            game.Key(KEY_ENTER);
            EXPECT_THAT(text, testing::EndsWith("quarry"));
        }
}

TEST(Menu, WhoPicksAPasswordSeesTheLetterThatHeChanges)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "", DisplayBackend::Card, "640x480x32");
    _OnlineBase.settings.usesMasterBrowser = true;
    OpenMenuPage(PAGE_HOST);
    Choose({TEXT_PASSWORD});
    const T_RPOS row     = FrontPage().ChosenRow()->Place();
    const auto   picture = [&row](uint16_t key)
    {
        // Without QUALIFIER_KEYBOARD the arrows count as a pad's, which do change letters.
        PostKeyMessage(key, 0);
        cGameScope::Pass();
        std::vector<uint32_t> pixels(size_t(row.w) * row.h);
        EXPECT_TRUE(ReadRegion(pixels.data(), row.x, row.y, row.w, row.h, BUFFER_BACK));
        return pixels;
    };
    const auto a = picture(KEY_RIGHT), b = picture(KEY_DOWN);
    // If the letter were hidden, both pictures would be alike. Comparing inside EXPECT_TRUE keeps
    // pixel values out of the log.
    EXPECT_TRUE(a != b);
}

TEST(Menu, TheMouseTurnsTheTruckWithinLimitsAndThrowsIt)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    t_gadget*               gadget  = FindGadget(OpenMenuPage(PAGE_TRUCK), "3d display");
    const T_3D_DISPLAY*     display = DisplayOf(gadget);
    const T_VP_CONFIG*      view    = display->view->config;
    game.Pass();

    const float yaw = view->yaw;
    game.Mouse(ACT_LMOUSE_DOWN, 600, 10);
    game.MoveMouse(600 + gadget->screen.w / 4, 760);
    // A quarter of the gadget's width is a quarter turn, so a drag across all of it turns the
    // truck once round.
    EXPECT_NEAR(view->yaw, yaw - std::numbers::pi / 2, 0.02);
    // The limit is half a degree short of straight up or down: 1.5708 - 0.0087 = 1.5621.
    EXPECT_FLOAT_EQ(view->pitch, -1.5620697f);
    // Posted with a single Pass, so that the spin is read right after the release. It is negative
    // like the drag's own turn.
    PostMouseEvent(ACT_LMOUSE_UP, 600, 760, 0);
    game.Pass();
    EXPECT_NEAR(display->spin, -0.02f, 0.001f);

    const float thrown = view->yaw;
    _GameBase.players.options |= OPTION_STILL_STAGE;
    game.Pass();
    // The option holds the truck still but keeps its spin, which goes on below once the option is
    // cleared.
    EXPECT_EQ(view->yaw, thrown);
    _GameBase.players.options &= ~OPTION_STILL_STAGE;
    game.Pass();
    EXPECT_NE(view->yaw, thrown);

    // Close by and from below, the camera stays above the ground.
    game.Mouse(ACT_RMOUSE_DOWN, 600, 700);
    game.Mouse(ACT_RMOUSE_UP, 600, 0);
    game.Drag(600, 760, 600, 0);
    EXPECT_NEAR(view->distance, 1.2f * display->radius, 0.01f);
    EXPECT_GE(PositionOf(display->view->context.camera.matrix).z, 0.19f);

    // Round both ends of the list: its last truck may be somebody's own.
    for (const auto& turn : {Game_PreviousTitleVehicle, Game_NextTitleVehicle, Game_NextTitleVehicle})
        turn(gadget);
    // One back and two forward make one forward in all, to the truck after the first.
    EXPECT_STREQ(Game_ShownTitleVehicle(gadget)->name, "Badger");
}

TEST(Menu, ATrailIsDrawnOverTheTruckAndLeavesNothingBehind)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "", DisplayBackend::Card, "640x480x32");
    t_gadget*               gadget  = FindGadget(OpenMenuPage(PAGE_TRUCK), "3d display");
    T_3D_DISPLAY*           display = DisplayOf(gadget);
    const T_RPOS            place   = gadget->screen;
    const auto              draw    = [&](uint8_t passes)
    {
        display->trailPasses = passes;
        // Same yaw and no spin for each picture, so that nothing but the trail can make them
        // differ.
        display->view->config->yaw = -0.9f;
        display->spin = 0;
        game.Pass();
        std::vector<uint32_t> middle(size_t(place.w / 2) * (place.h / 2));
        EXPECT_TRUE(ReadRegion(middle.data(), place.x + place.w / 4, place.y + place.h / 4, place.w / 2, place.h / 2, BUFFER_BACK));
        return middle;
    };
    display->trailLength = 0.6f;
    // A camera that tilts by itself would change the picture between two draws.
    display->autoTilt    = false;
    game.Pass(2);
    const auto plain = draw(0), trail = draw(8), after = draw(0);
    EXPECT_TRUE(plain != trail);
    EXPECT_TRUE(plain == after);
}

TEST(Menu, ThumbnailsAreTakenOnceAndAgainForANewerSkin)
{
    namespace fs = std::filesystem;
    const cGameInstallation installation;
    cGameScope              game(installation, "", DisplayBackend::Card, "640x480x32");
    const auto              taken = [&](const char* skin)
    {
        // The page is opened anew for each call and closed again, as thumbnails are made while it
        // is shown.
        OpenMenuPage(PAGE_SKINS);
        game.Pass();
        PopMenu();
        return fs::last_write_time(ToHostPath(Game_TitleImagePath("Anvil\\Anvil", skin).c_str()));
    };
    const auto red = taken("Red"), blue = taken("Blue");
    // Yellow's bytes make a valid texture, and writing them makes Blue's file newer than its
    // thumbnail.
    installation.Replace("Textures/Skins/Anvil_Blue.tex", cOwnInstallation::Read(installation.Resource("Textures/Skins/Anvil_Yellow.tex")));
    EXPECT_GT(taken("Blue"), blue);
    EXPECT_EQ(taken("Red"), red);
    // Taking the pictures must not leave another skin on the player's truck.
    EXPECT_STREQ(TextOf(Game_LocalPlayer()->objConfig->skin), "Red");
}

TEST(Menu, ATruckWithoutItsModelOrAGameWithoutFontsStillShowsItsPages)
{
    const cGameInstallation installation;
    // Removed before the scope opens, so the game already starts without them.
    for (const char* lost : {"Scenes/Anvil", "Fonts", "Interface", "TextureBanks"})
        std::filesystem::remove_all(installation.Resource(lost));
    cGameScope game(installation);
    Choose({PAGE_PLAYER, GAME_TEXT_BACK, PAGE_RACE, PAGE_TRUCK, TEXT_SKIN, "Blue"});
    EXPECT_STREQ(TextOf(Game_LocalPlayer()->objConfig->skin), "Blue");
}
