// What a player does with the pages, with keys posted as he would press them.
#include <set>

#include "game/frontend/element_capture.h"
#include "game/menu/menu_internal.h"
#include "game/menu/page_helpers.h"
#include "game/pages/page_player.h"
#include "game/replay/game_replay.h"
#include "game/skin/skin.h"
#include "game/skin/skin_set.h"
#include "support/race_scope.h"

// Plays sessions as players would: from the home page through races, replays and championships,
// then who sits where with which controller, how controls are bound and what is saved. Rows are
// found by their labels with the helpers of page_player.h, and fake units in game.machine stand
// for pads and wheels. A change to a unit counts once Pass or Drive has let the game read it.
// Players, pages and the race are shared through _GameBase. The installation must outlive its
// scopes, and a page that came unasked needs TIME_TO_READ frames before it takes Enter.
TEST(Play, FromTheHomePageThroughARaceAndItsReplayAndBack)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-NUMAI 2 -LAPS 1");
    Choose({PAGE_RACE, PAGE_TRUCK});
    Step(PAGE_TRUCK, 1);
    // One Back is enough, because choosing a paint has already led back to the truck page.
    Choose({TEXT_SKIN, "Orange", GAME_TEXT_BACK, TEXT_START});
    ASSERT_TRUE(Game_IsLevelLoaded());
    EXPECT_EQ(Game_CurrentPage(), nullptr);
    EXPECT_STREQ(Game_LocalPlayer()->objConfig->name, "Badger");
    EXPECT_STREQ(TextOf(Game_LocalPlayer()->objConfig->skin), "Orange");

    game.Drive(500);
    game.Key(KEY_ESCAPE);
    ASSERT_EQ(Game_CurrentPageId(), PAGE_PAUSE);
    // The visit to the options and the refused question below must not let the race run on.
    const uint32_t stopped = _GameBase.race.clock;
    Choose({PAGE_OPTIONS, GAME_TEXT_BACK});
    ChooseAndAnswer(GAME_TEXT_LEAVE, KEY_ESCAPE);
    // The plus gives PAGE_PAUSE the integer type of the page's id, and load() takes a plain value
    // out of the atomic clock.
    EXPECT_EQ(std::pair(Game_CurrentPageId(), _GameBase.race.clock.load()), std::pair(+PAGE_PAUSE, stopped));
    game.Key(KEY_ESCAPE);
    EXPECT_FALSE(Game_IsPaused() || Game_IsMenuOpen());

    game.Key(KEY_ESCAPE);
    Choose({GAME_TEXT_RESTART});
    // A smaller clock than at the pause proves that the race began anew instead of going on.
    EXPECT_LT(_GameBase.race.clock, stopped);
    ASSERT_TRUE(DriveToTheResults());

    Choose({TEXT_REPLAY});
    EXPECT_TRUE(Game_AreReplayControlsOpen() && HasGameFlag(GAME_REPLAYING) && !Game_IsMenuOpen());
    game.Drive(100);
    // The folder has to exist before the file can be written into it.
    MakeEntireDirectory(Game_GetReplayFolder());
    ASSERT_TRUE(Game_SaveReplayFile((std::string(Game_GetReplayFolder()) + "First.rpl").c_str()));
    // Leaves the replay for the results it was started from, not for the home page.
    game.Key(KEY_ESCAPE);
    ASSERT_EQ(Game_CurrentPageId(), PAGE_RESULTS);
    Choose({GAME_TEXT_LEAVE});
    ASSERT_EQ(Game_CurrentPageId(), PAGE_HOME);
    EXPECT_FALSE(Game_IsLevelLoaded());
    // The record is filed under level, player and truck together, so it is looked up with the
    // truck chosen above.
    EXPECT_NE(Game_FindBestRecord({.level = "Ridge", .player = "Default", .car = "Badger"}), nullptr);

    // The row shows the file's name without its ending.
    Choose({PAGE_REPLAYS, "First"});
    EXPECT_TRUE(Game_IsLevelLoaded() && HasGameFlag(GAME_REPLAYING));
    EXPECT_THAT(cExecScope::boxes, testing::IsEmpty());
}

// Presses that came during one slow picture. A second question opens while the first still waits; without questions the second press meets
// the home page.
TEST(Play, EnterPressedAgainAndAgainOnLeaveLeadsHome)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    // The first round clears no option and meets the question. The second switches the question
    // off, so the first Enter leaves at once.
    for (const uint32_t withoutQuestion : {0u, +OPTION_CONFIRM_QUIT})
    {
        _GameBase.players.options &= ~withoutQuestion;
        Choose({PAGE_RACE, TEXT_START});
        game.Key(KEY_ESCAPE);
        ASSERT_NO_FATAL_FAILURE(GoToRow(GAME_TEXT_LEAVE));
        // Posted without a frame between them, so they wait in the queue together. The Key below
        // adds a fourth press and lets the game handle them.
        for (int press = 0; press < 3; ++press)
            PostKeyMessage(KEY_ENTER, QUALIFIER_KEYBOARD | QUALIFIER_DOWN);
        game.Key(KEY_ENTER);
        // An Enter too many would have opened a page from here.
        EXPECT_EQ(Game_CurrentPageId(), uint32_t{PAGE_HOME});
        // The home page came unasked and ignores Enter at first. Without the wait, the next
        // round's first choice would be lost.
        game.Pass(TIME_TO_READ);
    }
}

TEST(Play, OnlyTheRaceThatTheCommandLineStartedIsLeftWithoutAQuestion)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 1 -MODE 0");
    game.Key(KEY_ESCAPE);
    Choose({GAME_TEXT_LEAVE});
    ASSERT_EQ(Game_CurrentPageId(), uint32_t{PAGE_HOME});
    game.Pass(TIME_TO_READ);
    Choose({PAGE_RACE, TEXT_START});
    game.Key(KEY_ESCAPE);
    // The same way out of a race that was started from the pages does ask. QuestionAt catches the
    // box's text and refuses it with Escape.
    EXPECT_THAT(QuestionAt(GAME_TEXT_LEAVE), testing::HasSubstr(Game_Text(GAME_TEXT_REALLY_LEAVE)));
}

TEST(Play, AChampionshipCarriesItsPointsOnAndUnlocksItsReward)
{
    const cGameInstallation installation;
    // Two races instead of three are enough to see points carried from one to the next.
    installation.Edit("Scripts/Levels/RidgeCup.ini", "Ridge, Tarn, Ridge", "Ridge, Ridge");
    // Without computer drivers the player comes first each time, on which the sum of points below
    // relies.
    cGameScope      game(installation, "-NUMAI 0 -LAPS 1 -MODE 4");
    const T_PLAYER* player = Game_LocalPlayer();
    EXPECT_FALSE(Game_IsItemAvailable(player, "Black"));

    Choose({PAGE_RACE, TEXT_START});
    ASSERT_TRUE(DriveToTheResults());
    Choose({TEXT_CONTINUE});
    game.Pass(TIME_TO_READ);
    // Set here so that the question comes whatever the player's settings say.
    _GameBase.players.options |= OPTION_CONFIRM_QUIT;
    EXPECT_THAT(QuestionAt(GAME_TEXT_LEAVE), testing::HasSubstr(Game_Text(GAME_TEXT_LEAVE_CHAMPIONSHIP)));
    Choose({TEXT_NEXT_RACE});
    ASSERT_TRUE(DriveToTheResults());
    ChooseAndAnswer(TEXT_CONTINUE, KEY_ENTER);      // pressed twice during one slow picture, it doesn't skip the cup
    EXPECT_EQ(Game_CurrentPageId(), PAGE_STANDINGS);
    // Twice what the first place brings: 10 points a win would make 20. A second press that
    // counted the race again would show here.
    EXPECT_EQ(player->totalPoints, 2 * Game_RacePoints(0));
    game.Pass(TIME_TO_READ);
    Choose({GAME_TEXT_DONE});
    EXPECT_EQ(Game_CurrentPageId(), PAGE_HOME);
    EXPECT_TRUE(Game_IsItemAvailable(player, "Black"));
}

// From the results, to which the pause led back, the race would have counted twice.
TEST(Play, APadsButtonsBelongToThePagesAndAStartThatIsBoundToThePauseIsOnePress)
{
    // The last value is the hat's: -1 leaves it alone and 18000 points it down.
    const T_CONTROLLER_STATE start = {{}, 1 << 7, -1}, down = {{}, 0, 18000}, brake = {{}, 1, -1};
    const cGameInstallation  installation;
    cGameScope game(installation, "-NUMAI 0 -LAPS 1 -MODE 4", DisplayBackend::Null, "1024x768x32", {{.name = "Pad", .kind = ControllerKind::Pad}});
    const auto press = [&game](const T_CONTROLLER_STATE& pressed)
    {
        T_CONTROLLER_STATE& pad = game.machine.units[0].state;
        // The resting state is kept and put back, and three frames each way let the game see both
        // the press and the release.
        const auto          rest = std::exchange(pad, pressed);
        game.Pass(3);
        pad = rest;
        game.Pass(3);
    };
    // The pad must be his before the controls page opens, so that the binding is made for it.
    Game_SetPlayerDevice(Game_LocalPlayer(), "Pad");
    Choose({PAGE_OPTIONS, PAGE_CONTROLS, GAME_TEXT_PAUSE});
    // The row chosen above waits for a button, and this press becomes the pause's.
    press(start);
    Choose({GAME_TEXT_BACK, GAME_TEXT_BACK, PAGE_RACE, TEXT_START});
    game.Drive(500);
    press(start);
    // The same button also works the pages by itself. If one press counted for both, the pause
    // would open and close at once.
    EXPECT_EQ(Game_CurrentPageId(), PAGE_PAUSE);
    press(start);
    EXPECT_FALSE(Game_IsMenuOpen());

    // Zero frames at the results, so that the next press comes as early as it can.
    ASSERT_TRUE(DriveToTheResults(0));
    press(brake);
    EXPECT_EQ(Game_CurrentPageId(), PAGE_RESULTS) << "it was meant for the truck";
    game.Pass(30);
    // After the wait one press leads on to the standings, and the other comes too early to skip
    // them.
    press(brake);
    press(start);
    EXPECT_EQ(Game_CurrentPageId(), PAGE_STANDINGS);
    const uint32_t music = _GameBase.audio.raceMusic;
    press(down);
    // The hat's press moves the choice by one row and must not reach the race's music as well.
    EXPECT_EQ(std::pair(ChosenLabel(), _GameBase.audio.raceMusic), std::pair(std::string(Game_Text(GAME_TEXT_LEAVE)), music));
}

// Which has no Start of its own.
TEST(Play, AWheelsButtonForThePauseLeadsInAndOut)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-NUMAI 0 -MODE 1", DisplayBackend::Null, "1024x768x32", {{.name = "Wheel"}});
    const auto              press = [&game]
    {
        // The button is down for three frames and up for three, as a press counts once it has been
        // let go.
        for (const uint32_t buttons : {1u << 9, 0u})
        {
            game.machine.units[0].state.buttons = buttons;
            game.Pass(3);
        }
    };
    Game_SetPlayerDevice(Game_LocalPlayer(), "Wheel");
    Choose({PAGE_OPTIONS, PAGE_CONTROLS, GAME_TEXT_PAUSE});
    press();
    Choose({GAME_TEXT_BACK, GAME_TEXT_BACK, PAGE_RACE, TEXT_START});
    game.Drive(500);
    // The wheel must lead out of the pause no matter whether it or the keyboard led in.
    for (const bool isPausedByWheel : {true, false})
    {
        isPausedByWheel ? press() : game.Key(KEY_ESCAPE);
        EXPECT_EQ(Game_CurrentPageId(), PAGE_PAUSE);
        press();
        EXPECT_FALSE(Game_IsPaused() || Game_IsMenuOpen());
    }
}

TEST(Play, TheBoostHasARowForItsKeyOnlyInATruckWithJets)
{
    const cGameInstallation installation;
    const cGameScope        game(installation);
    for (const auto& [truck, rows] : {std::pair{"Anvil", 0}, {"Cinder", 1}})
    {
        // The truck is given before the page opens, since the page makes its rows for the truck of
        // that moment.
        GiveTruck(Game_LocalPlayer(), truck);
        OpenMenuPage(PAGE_CONTROLS);
        EXPECT_EQ(std::ranges::count(FrontPage().Rows(), std::string(Game_Text(TEXT_BOOST)), &cPageRow::Label), rows) << truck;
        game.Key(KEY_ESCAPE);
    }
}

TEST(Play, ALockedSkinIsShownButRefused)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    Choose({PAGE_RACE, PAGE_TRUCK});
    // From Anvil on to Badger, whose "Black" is still locked.
    Step(PAGE_TRUCK, 1);
    Choose({TEXT_SKIN, "Black"});
    // A refused skin leaves the page open and puts the reason in the notice.
    EXPECT_EQ(std::pair(Game_CurrentPageId(), _GameBase.menu.notice.load()), std::pair(+PAGE_SKINS, +TEXT_LOCKED));
    game.Key(KEY_ESCAPE);
    EXPECT_STRNE(TextOf(Game_LocalPlayer()->objConfig->skin), "Black");
}

TEST(Play, APaintedSkinMayHaveTheNameOfALockedOne)
{
    const cGameInstallation installation;
    const cGameScope        game(installation);
    // Made for Anvil, while the locked "Black" above is Badger's. A lock that went by the name
    // alone would refuse this one too.
    RemoveResource(CreateSkinResource(FindVehicleSkinSet("Anvil"), "Black"));
    Choose({PAGE_RACE, PAGE_TRUCK, TEXT_SKIN, "Black"});
    EXPECT_STREQ(TextOf(Game_LocalPlayer()->objConfig->skin), "Black");
}

TEST(Play, GuestsGetPlayersOfTheirOwnAndAViewEach)
{
    const cGameInstallation installation;
    // Two controllers and the keyboard make three devices, one for each of the three players
    // below.
    cGameScope              game(installation, "-NUMAI 15", DisplayBackend::Null, "1024x768x32", {{.name = "One"}, {.name = "Two"}});
    Game_SetPlayerSkinByName(Game_LocalPlayer(), "Blue");
    // New players take this setting over from the first one, which is checked for all three at the
    // end.
    Game_LocalPlayer()->miles = true;
    Choose({PAGE_RACE});
    Step(TEXT_PLAYERS, 2);
    // Each round leaves the choice on the row below a name, so the next search finds the next
    // guest's name.
    for (uint32_t guest = 1; guest < 3; ++guest)
    {
        GoToRow(TEXT_NAME);
        game.Key(KEY_DOWN);
        game.Key(KEY_RIGHT);
        EXPECT_STREQ(_GameBase.players.active[guest]->objConfig->name, "Badger");
    }
    // GoToRow stays where it is if the label fits already. Leaving the guest's row first makes the
    // search for the truck begin elsewhere.
    GoToRow(TEXT_START);
    Choose({PAGE_TRUCK});
    Step(PAGE_TRUCK, 1);
    EXPECT_STREQ(Game_LocalPlayer()->objConfig->name, "Badger");
    game.Key(KEY_ESCAPE);
    Choose({TEXT_START});
    EXPECT_EQ(std::pair(Game_CountPlayers(), _GameBase.level.openWindows), std::pair(3u, 3u));
    // Fifteen computer drivers were asked for beside three players, and the field comes to exactly
    // MAX_RACERS.
    EXPECT_EQ(Game_GetRaceStandings().size(), MAX_RACERS);

    // A set drops duplicates and sorts, so three entries mean that no two are alike, and the
    // devices can be listed in a fixed order.
    std::set<std::string> devices, skins;
    for (const T_PLAYER* player : std::span(_GameBase.players.active, 3))
    {
        // The truck's own device is what really steers it, whatever the pages show for the player.
        devices.insert(player->car->device.device->name);
        skins.insert(TextOf(player->objConfig->skin));
        EXPECT_TRUE(player->miles);
    }
    EXPECT_THAT(devices, testing::ElementsAre("Keyboard", "One", "Two"));
    EXPECT_EQ(skins.size(), 3u);
}

TEST(Play, NobodyIsGivenATruckInThePaintThatTheOneBesideHimHasForIt)
{
    const cGameInstallation installation;
    const cGameScope        game(installation);
    T_PLAYER* const         first   = Game_LocalPlayer();
    // Truck and paint in one string, because the same paint on another truck is no clash.
    const auto              paintOf = [](const T_PLAYER* player)
    {
        return player->objConfig->name + std::string(" in ") + TextOf(player->objConfig->skin);
    };
    GiveTruck(first, "Badger");
    FillLocalSlots(2);
    T_PLAYER* const guest = _GameBase.players.active[1];
    GiveTruck(first, "Anvil");
    EXPECT_NE(paintOf(first), paintOf(guest)) << "the first one has his earlier truck again";
    // There is no clash at this moment, as the first player sits in an Anvil. It would come when
    // he goes back to his Badger.
    GiveTruck(guest, "Badger");
    GiveTruck(first, "Badger");
    EXPECT_NE(paintOf(first), paintOf(guest)) << "the guest took it while the first one drove another";

    // Four players are made and three of them sent away again. They still exist, so the new one
    // below is the fifth.
    FillLocalSlots(4);
    FillLocalSlots(1);
    GiveTruck(first, "Anvil");
    Choose({PAGE_PLAYER, TEXT_NEW_PLAYER});
    EXPECT_NE(paintOf(first), paintOf(Game_LocalPlayer())) << "he is the fifth, of four paints";
}

TEST(Play, ASharedRacesRulesAreThoseOfItsMode)
{
    const cGameInstallation installation;
    const cGameScope        game(installation);
    T_RACE_SETUP            race{.mode = GAME_MODE_NETWORK, .laps = 3, .computerDrivers = 7, .extras = EXTRA_DAMAGE};
    EXPECT_EQ(RulesText(race), "Laps 3 • Opponents 7 • Damage");
    race.mode = GAME_MODE_ARCADE;
    // The switch is still set in race.extras. The mode alone decides that it isn't mentioned.
    EXPECT_EQ(RulesText(race), "Laps 3 • Opponents 7");
}

TEST(Play, WhoStopsDrivingKeepsNobodyFromTheResults)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "-NUMAI 0 -LAPS 1 -MODE 4", DisplayBackend::Null, "1024x768x32", {{.name = "One"}});
    Choose({PAGE_RACE});
    Step(TEXT_PLAYERS, 1);
    Choose({TEXT_START});
    game.Drive(400);
    // Brings the first truck home without driving a whole lap, while the guest is still on the
    // road.
    cRaceScope::Finish(cRaceScope::Truck(), 80000);
    game.Drive(10);
    game.Key(KEY_ESCAPE);
    // The row on the pause page by which a driver gives up and asks for the results.
    Choose({PAGE_RESULTS});
    // The short limit matters: a race that waited for the guest would not get there in time.
    ASSERT_TRUE(game.DriveUntil([] { return Game_CurrentPageId() == PAGE_RESULTS; }, 10));
    EXPECT_EQ(Game_GetRaceStandings()[1].state, STANDING_OUT);
    // The results ignore an Enter that comes right after they appear.
    game.Pass(30);
    Choose({TEXT_CONTINUE});
    game.Pass(TIME_TO_READ);
    Choose({TEXT_NEXT_RACE});
    // The events are counted from 0, so this is the second race.
    EXPECT_EQ(_GameBase.race.series.eventIndex, 1);

    // Nor does he when the other's truck is a wreck.
    game.Drive(400);
    SetCarRaceMessage(cRaceScope::Truck(), RACE_MESSAGE_MOTOR, true);
    game.Drive(10);
    game.Key(KEY_ESCAPE);
    Choose({PAGE_RESULTS});
    EXPECT_TRUE(game.DriveUntil([] { return Game_CurrentPageId() == PAGE_RESULTS; }, 10));
}

TEST(Play, TwoDoNotRaceWithOneKeyboard)
{
    const cGameInstallation installation;
    const cGameScope        game(installation);
    Choose({PAGE_RACE});
    Step(TEXT_PLAYERS, 1);
    Choose({TEXT_START});
    // The race is refused while two players have a single device between them.
    EXPECT_FALSE(Game_IsLevelLoaded());
    Step(TEXT_PLAYERS, -1);
    Choose({TEXT_START});
    EXPECT_TRUE(Game_IsLevelLoaded());
    EXPECT_EQ(Game_CountPlayers(), 1u) << "who was only counted is gone again";
}

TEST(Play, WhoSatBesideThePlayerSitsThereAgain)
{
    const cGameInstallation installation;
    const cGameScope        game(installation);
    FillLocalSlots(4);
    T_PLAYER* const father = Game_LocalPlayer();
    // Slot 0 is the father's. The friend was made before the daughter, which matters when he is
    // deleted at the end.
    T_PLAYER* const friendOfHers = _GameBase.players.active[1];
    T_PLAYER* const daughter = _GameBase.players.active[2];
    // She takes the friend's place in slot 1, so with two players it is she who drives beside her
    // father.
    Game_SetActivePlayer(daughter, 1);
    FillLocalSlots(2);
    ASSERT_TRUE(Game_SaveGameConfig()) << "as after a race";

    // The father has a look at his daughter's trophies.
    Choose({PAGE_PLAYER});
    Step(PAGE_PLAYER, 2);
    // Stepping through the players only shows them. The seats must be the same after the way back.
    EXPECT_EQ(Game_LocalPlayer(), father) << "he only looks";
    Step(PAGE_PLAYER, -2);
    Choose({GAME_TEXT_BACK, PAGE_RACE});
    EXPECT_EQ(std::pair(Game_LocalPlayer(), _GameBase.players.active[1]), std::pair(father, daughter));

    // Then the father drives alone for a while.
    Step(TEXT_PLAYERS, -1);
    // Saved while he is alone, which must not make the game forget who sat beside him.
    ASSERT_TRUE(Game_SaveGameConfig());
    Step(TEXT_PLAYERS, 1);
    EXPECT_EQ(_GameBase.players.active[1], daughter);

    Step(TEXT_PLAYERS, -1);
    // A neighbour remembered by a place in the list could now mean somebody else.
    Game_DeletePlayer(friendOfHers);
    Step(TEXT_PLAYERS, 1);
    EXPECT_EQ(_GameBase.players.active[1], daughter);
}

TEST(Play, APlayerFromAnotherDayStaysWhenTheRacePageIsLeft)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    FillLocalSlots(2);      // as another front end does
    // The second player stays on record without a seat, so he exists before the race page is
    // opened.
    FillLocalSlots(1);
    game.CloseGame();
    game.OpenGame();
    // The page clears away players who were merely counted in. One from an earlier session isn't
    // among them.
    Choose({PAGE_RACE, GAME_TEXT_BACK});
    EXPECT_EQ(Game_CountPlayers(), 2u);
}

TEST(Play, APlayerWhoSatAtTheOthersDeviceIsOfferedAFreeOne)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "", DisplayBackend::Null, "1024x768x32", {{.name = "One"}});
    Choose({PAGE_RACE});
    Step(TEXT_PLAYERS, 1);
    T_PLAYER* const first = Game_LocalPlayer();
    T_PLAYER* const second = _GameBase.players.active[1];
    // Now both would sit at "One". With the keyboard there are two devices in all, so it is left
    // for the second player.
    Game_SetPlayerDevice(first, "One");
    // Each is seated first for a moment, as happens when the player page shows him.
    Game_SeatPlayer(second, 0);
    Game_SeatPlayer(first, 0);
    FillLocalSlots(2);
    EXPECT_STREQ(Game_GetPlayerDevice(second)->name, "Keyboard");
    EXPECT_TRUE(Game_HaveDevicesOfTheirOwn());
}

TEST(Play, ALookAtEverybodysPageLeavesEachHisDevice)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "", DisplayBackend::Null, "1024x768x32", {{.name = "One"}, {.name = "Two"}});
    FillLocalSlots(3);
    T_PLAYER* const first = Game_LocalPlayer();
    T_PLAYER* const second = _GameBase.players.active[1];
    T_PLAYER* const third = _GameBase.players.active[2];
    for (const auto& [player, device] : {std::pair{second, "Two"}, {third, "One"}})
    {
        // He is seated first and then chooses, so the choices are made in slot 0 and not in the
        // slot where he drives.
        Game_SeatPlayer(player, 0);
        Game_SetPlayerDevice(player, device);
    }
    // The first player comes last and has his own slot again before the others are filled in.
    for (T_PLAYER* player : {second, third, first})
        Game_SeatPlayer(player, 0);
    FillLocalSlots(3);
    EXPECT_STREQ(Game_GetPlayerDevice(first)->name, "Keyboard");
    EXPECT_STREQ(Game_GetPlayerDevice(second)->name, "Two");
    EXPECT_STREQ(Game_GetPlayerDevice(third)->name, "One");
}

TEST(Play, AGuestWhoConfirmsAfterALookAtHisMedalsKeepsHisPad)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "", DisplayBackend::Null, "1024x768x32",
                                 {{.name = "One", .kind = ControllerKind::Pad}, {.name = "Two", .kind = ControllerKind::Pad}});
    // The first player has "One", which leaves "Two" for the guest.
    Game_OfferPlayerDevice(Game_LocalPlayer(), "One");
    FillLocalSlots(2);
    Choose({PAGE_PLAYER});
    Step(PAGE_PLAYER, 1);
    // Back to the first player before the page is left, so the seats should be as they were.
    Step(PAGE_PLAYER, -1);
    Choose({GAME_TEXT_BACK});
    // A press on the guest's pad must not make it the first player's, though the guest was shown
    // in his place.
    Game_TakeDevice(FindDevice("Two"));
    EXPECT_STREQ(Game_GetPlayerDevice(Game_LocalPlayer())->name, "One");
    ASSERT_TRUE(_GameBase.players.active[1]);
    EXPECT_STREQ(Game_GetPlayerDevice(_GameBase.players.active[1])->name, "Two");

    // Also one whose page is left while he is shown on it: the two change places.
    Choose({PAGE_PLAYER});
    Step(PAGE_PLAYER, 1);
    Choose({GAME_TEXT_BACK, PAGE_RACE});
    EXPECT_EQ(_GameBase.players.activeCount, 2u);
    // Each takes his pad along to the other slot.
    EXPECT_STREQ(Game_GetPlayerDevice(Game_LocalPlayer())->name, "Two");
    EXPECT_STREQ(Game_GetPlayerDevice(_GameBase.players.active[1])->name, "One");
}

// The guest drove with a pad. The first player has driven alone with it since.
TEST(Play, TheFirstPlayerLeavesAGuestHisPadAndTakesAnother)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "", DisplayBackend::Null, "1024x768x32",
                                 {{.name = "One", .kind = ControllerKind::Pad}, {.name = "Two", .kind = ControllerKind::Pad}});
    Game_OfferPlayerDevice(Game_LocalPlayer(), "One");
    FillLocalSlots(2);
    EXPECT_STREQ(Game_GetPlayerDevice(_GameBase.players.active[1])->name, "Two") << "rather than the keyboard";
    // Set as his own, while the same pad is merely offered to the first player below. The guest's
    // claim wins and the first one goes back to "One".
    Game_SetPlayerDevice(_GameBase.players.active[1], "Two");
    Game_OfferPlayerDevice(Game_LocalPlayer(), "Two");
    FillLocalSlots(2);
    EXPECT_STREQ(Game_GetPlayerDevice(Game_LocalPlayer())->name, "One");
    EXPECT_STREQ(Game_GetPlayerDevice(_GameBase.players.active[1])->name, "Two");
}

TEST(Play, WhoseDeviceIsntThereTodayDrivesWithAFreeOneAndKeepsHisChoice)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "", DisplayBackend::Null, "1024x768x32", {{.name = "One"}, {.name = "Two"}});
    FillLocalSlots(3);
    T_PLAYER* const owners[] = {_GameBase.players.active[1], _GameBase.players.active[2]};
    Game_SetPlayerDevice(owners[0], "Away");
    Game_SetPlayerDevice(owners[1], "Lent");
    // One of the two is also seated first for a while, so that the choice has to survive that way
    // as well.
    Game_SeatPlayer(owners[1], 0);
    FillLocalSlots(3);
    EXPECT_TRUE(Game_HaveDevicesOfTheirOwn());
    // deviceName is the lasting choice and Game_GetPlayerDevice what he drives with today. The
    // first must not be overwritten by the second.
    EXPECT_STREQ(TextOf(owners[0]->deviceName), "Away");
    EXPECT_STREQ(TextOf(owners[1]->deviceName), "Lent");
    EXPECT_TRUE(owners[0]->deviceChosen && owners[1]->deviceChosen);
    EXPECT_STREQ(Game_GetDeviceConfig(owners[0])->name, Game_GetPlayerDevice(owners[0])->name) << "else the absent one gets its forces";
}

TEST(Play, WhoTakesAnotherPadStaysAtIt)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "", DisplayBackend::Null, "1024x768x32",
                                 {{.name = "Empty", .kind = ControllerKind::Pad}, {.name = "New", .kind = ControllerKind::Pad}});
    // "Sold" was never among the units, while "Empty" is unit 0, which comes back below and could
    // claim him again.
    for (const char* last : {"Sold", "Empty"})
    {
        // Written straight into the player, as if it had been loaded, without the steps that
        // choosing a device takes.
        AllocString(&Game_LocalPlayer()->deviceName, last);
        game.machine.units[0].plugged = false;
        game.Drive(2);
        Game_OfferPlayerDevice(Game_LocalPlayer(), "New");
        game.machine.units[0].plugged = true;
        // Two frames for the game to notice the returned pad. He must still be at the new one
        // afterwards.
        game.Drive(2);
        EXPECT_STREQ(Game_GetPlayerDevice(Game_LocalPlayer())->name, "New") << "instead of " << last;
        EXPECT_STREQ(TextOf(Game_LocalPlayer()->deviceName), "New") << "which is saved";
    }
}

// One bit for each button in a unit's state.
constexpr uint32_t PAD_A = 1 << 0, PAD_B = 1 << 1, PAD_START = 1 << 7;

// Holds one button for three frames and releases it for three more, and leaves the unit with no
// button down. It writes the whole button state, so other buttons that were held are released too.
static void Press(cGameScope& game, uint32_t unit, uint32_t button)
{
    for (const uint32_t buttons : {button, 0u})
    {
        game.machine.units[unit].state.buttons = buttons;
        game.Pass(3);
    }
}

TEST(Play, WhoSavesAReplayWithTheKeyboardDrivesOnWithHisPad)
{
    // The key's scan code. Hold changes the state that a driver's keys are read from, while Key
    // posts a message for the pages.
    constexpr uint8_t       ENTER_KEY = 0x1C;
    const cGameInstallation installation;
    cGameScope              game(installation, "-NUMAI 0", DisplayBackend::Null, "1024x768x32", {{.name = "Pad", .kind = ControllerKind::Pad}});
    const auto              drivesWith = [] { return std::string(Game_LocalPlayer()->car->device.device->name); };
    Game_OfferPlayerDevice(Game_LocalPlayer(), "Pad");
    Choose({PAGE_RACE, TEXT_START});
    game.Drive(500);
    game.Key(KEY_ESCAPE);
    Choose({TEXT_REPLAY});
    game.Drive(20);
    game.Key('S');
    ASSERT_TRUE(Game_IsMenuOpen());
    game.Type("My best");
    // Down before the message and for some frames after it, as a real finger would be. Closing the
    // box must not take the held key for a driver's.
    game.Hold(ENTER_KEY);
    game.Key(KEY_ENTER);
    game.Pass(3);
    game.Hold(ENTER_KEY, false);
    game.Key(KEY_ESCAPE);
    ASSERT_EQ(Game_CurrentPageId(), PAGE_PAUSE);
    // Typing a name is no sign that he wants to drive with the keyboard.
    EXPECT_EQ(drivesWith(), "Pad");
    for (const uint32_t button : {PAD_A, PAD_B, PAD_START})
    {
        // Puts the keyboard in charge again, so that each button has to win the truck back by
        // itself.
        Game_OfferPlayerDevice(Game_LocalPlayer(), "Keyboard");
        EXPECT_EQ(std::pair(Game_CurrentPageId(), drivesWith()), std::pair(+PAGE_PAUSE, std::string("Keyboard")));
        Press(game, 0, button);
        // One press has to do both: end the pause and give the truck to the pad that was pressed.
        EXPECT_EQ(std::pair(Game_IsMenuOpen(), drivesWith()), std::pair(false, std::string("Pad"))) << "after button " << button;
        // Opens the pause again for the next button.
        game.Key(KEY_ESCAPE);
    }

    // "Resume" closes the page before the control task has read his Enter.
    Game_OfferPlayerDevice(Game_LocalPlayer(), "Pad");
    game.Hold(ENTER_KEY);
    PostKeyMessage(KEY_ENTER, QUALIFIER_KEYBOARD | QUALIFIER_DOWN);
    RefreshDisplay();
    // The key is up before the next Pass, so the keyboard gets the truck by the Enter that closed
    // the page and not by a key still held.
    game.Hold(ENTER_KEY, false);
    game.Pass(3);
    EXPECT_EQ(std::pair(Game_IsMenuOpen(), drivesWith()), std::pair(false, std::string("Keyboard")));
}

// An empty battery, or a pad that sleeps. The truck's own device tells who really drives it.
TEST(Play, WhoseControllerIsLostDrivesWithAFreeOneAndHasHisOwnBackAtOnce)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "", DisplayBackend::Null, "1024x768x32",
                                 {{.name = "One", .kind = ControllerKind::Pad}, {.name = "Two", .kind = ControllerKind::Pad}});
    const auto drivesWith = [](uint32_t slot) { return std::string(_GameBase.players.active[slot]->car->device.device->name); };
    const auto plug       = [&game](uint32_t unit, bool isIn)
    {
        // The change is noticed while frames run, so each one is followed by two of them.
        game.machine.units[unit].plugged = isIn;
        game.Drive(2);
    };
    Game_SetPlayerDevice(Game_LocalPlayer(), "One");
    plug(0, false);
    Choose({PAGE_RACE, TEXT_START});
    EXPECT_EQ(drivesWith(0), "Keyboard") << "alone";
    plug(0, true);
    EXPECT_EQ(drivesWith(0), "One");
    T_FORCE_INPUT& forces = FindDevice("One")->forceInput;
    // Pretends that the wheel or pad is pulling and shaking at the moment it gets lost.
    forces.constantForce.x = forces.vibration.x = 10000;
    plug(0, false);
    EXPECT_EQ(drivesWith(0), "Keyboard") << "in the race";
    EXPECT_EQ(std::pair(forces.constantForce.x, forces.vibration.x), std::pair(0, 0)) << "it would pull when it is back in a pause";
    plug(0, true);

    game.Key(KEY_ESCAPE);
    ChooseAndAnswer(GAME_TEXT_LEAVE, KEY_ENTER);
    // After the race has been left, the home page takes Enter only when it has been there for a
    // while.
    game.Pass(TIME_TO_READ);
    Choose({PAGE_RACE});
    Step(TEXT_PLAYERS, 1);
    Game_SetPlayerDevice(_GameBase.players.active[1], "Two");
    // Lost before this start too, but now the first player sits at "One", which leaves the
    // keyboard free for the guest.
    plug(1, false);
    Choose({TEXT_START});
    EXPECT_EQ(drivesWith(1), "Keyboard") << "beside another";
    plug(1, true);
    EXPECT_EQ(drivesWith(1), "Two");
    // The same loss in mid-race. With two at the screen the keyboard isn't handed to either of
    // them.
    plug(1, false);
    EXPECT_EQ(drivesWith(1), "Two") << "nobody says whose the keyboard is";
    EXPECT_EQ(drivesWith(0), "One");

    game.Key(KEY_ESCAPE);
    ASSERT_EQ(Game_CurrentPageId(), PAGE_PAUSE);

    // Both would drive with it.
    Choose({PAGE_OPTIONS, PAGE_CONTROLS});
    // Checked after each step, because the list must pass over the guest's pad and not merely end
    // elsewhere.
    for (uint32_t steps = 0; steps < 4; ++steps)
    {
        Step(TEXT_DEVICE, 1);
        EXPECT_NE(drivesWith(0), "Two");
    }
}

// Whatever the pages say: a mother may work them for two children. A little brother who plays along on a spare pad takes no truck away.
TEST(Play, ATruckThatNobodyHasTouchedSinceTheStartGoesToWhoeverAccelerates)
{
    // The arrow key's scan code, for Hold.
    constexpr uint8_t       UP_KEY = 0xC8;
    const cGameInstallation installation;
    cGameScope              game(installation, "-NUMAI 0 -NOCHECKPOINT", DisplayBackend::Null, "1024x768x32",
                                 {{.name = "One", .kind = ControllerKind::Pad}, {.name = "Two", .kind = ControllerKind::Pad}});
    const auto hold = [&game](uint32_t unit, bool isDown)
    {
        constexpr int32_t CENTRE = 32768, FULL = 65535;
        // The sticks rest in the middle and the last axis is the pedal, so it alone tells the two
        // states apart.
        game.machine.units[unit].state.axes = {CENTRE, CENTRE, 0, CENTRE, CENTRE, isDown ? FULL : 0};
        // Long enough for the start to be over and for the pedal to count.
        game.Drive(70);
    };
    const auto drivers = []
    {
        std::string names;
        for (uint32_t slot = 0; slot < 2; ++slot)
            names += std::string(_GameBase.players.active[slot]->car->device.device->name) + ' ';
        return names;
    };
    FillLocalSlots(2);
    // A free drive has no opponents or finish that could end the test early.
    Game_LocalPlayer()->mode = GAME_MODE_FREE_DRIVE;
    Choose({PAGE_RACE, TEXT_START});
    hold(0, false);
    EXPECT_EQ(drivers(), "Keyboard One ");
    // "One" already belongs to the second truck, so this changes nothing and marks that truck as
    // touched.
    hold(0, true);
    // "Two" belongs to nobody and the first truck hasn't been moved yet, so it goes to this pad.
    hold(1, true);
    EXPECT_EQ(drivers(), "Two One ");
    hold(0, false);
    hold(1, false);
    // The first truck is taken by now, so another device that accelerates gets nothing. The key
    // stays down to the end, which the steps below build on.
    game.Hold(UP_KEY);
    game.Drive(70);
    EXPECT_EQ(drivers(), "Two One ");

    // It is for a driver who has lost his own, or who paused and goes on with it.
    game.machine.units[1].plugged = false;
    game.Drive(2);
    // The pad is gone and the key is still held, so the keyboard steps in until the pad returns.
    EXPECT_EQ(drivers(), "Keyboard One ");
    game.machine.units[1].plugged = true;
    game.Drive(2);
    EXPECT_EQ(drivers(), "Two One ");
    // The first Escape pauses and the second goes on. After that the held key may claim the truck,
    // which it couldn't before.
    for (int press = 0; press < 2; ++press)
    {
        game.Key(KEY_ESCAPE);
        game.Drive(2);
    }
    game.Drive(70);
    EXPECT_EQ(drivers(), "Keyboard One ");
}

TEST(Play, OnlyTheFirstPlayersPressCountsThePlayers)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "", DisplayBackend::Null, "1024x768x32",
                                 {{.name = "One", .kind = ControllerKind::Pad}, {.name = "Two", .kind = ControllerKind::Pad},
                                  {.name = "Spare", .kind = ControllerKind::Pad}});
    Game_OfferPlayerDevice(Game_LocalPlayer(), "One");
    // The guest gets "Two", so unit 2 is the spare pad that belongs to nobody.
    FillLocalSlots(2);
    T_PLAYER* const guest = _GameBase.players.active[1];
    Choose({PAGE_RACE});
    GoToRow(TEXT_PLAYERS);
    // Neither the guest's pad nor the spare one may change the number, though the choice is on
    // that very row.
    for (const uint32_t unit : {1u, 2u})
        Press(game, unit, PAD_A);
    EXPECT_EQ(Game_LocalPlayer()->localPlayers, 2);
    // The first player's button counts up by one, from two to three.
    Press(game, 0, PAD_A);
    EXPECT_EQ(Game_LocalPlayer()->localPlayers, 3);
    Step(TEXT_PLAYERS, -1);
    // The way passes over "One", which the first player has.
    Step(TEXT_DEVICE, -2);
    EXPECT_STREQ(Game_GetPlayerDevice(guest)->name, "Keyboard");
    // One more step to the left goes round the end of the list and arrives at the last pad.
    Step(TEXT_DEVICE, -1);
    EXPECT_STREQ(Game_GetPlayerDevice(guest)->name, "Spare") << "nobody has bound all controllers as one";
}

TEST(Play, TwoPadsOfOneMakeAreToldApartWhateverTheirNameIs)
{
    const std::string       make = "Interactive Entertainment Wireless Controller";
    const cGameInstallation installation;
    const cGameScope        game(installation, "", DisplayBackend::Null, "1024x768x32",
                                 {{.name = make, .kind = ControllerKind::Pad}, {.name = make, .kind = ControllerKind::Pad}});
    // The second unit of the same name is told apart by a number at the end of it.
    Game_SetPlayerDevice(Game_LocalPlayer(), (make + "(2)").c_str());
    Choose({PAGE_OPTIONS, PAGE_CONTROLS});
    GoToRow(TEXT_DEVICE);
    const t_gadget* value = GetCurrentGadget(Game_CurrentPage());
    EXPECT_THAT(value->name, testing::EndsWith("(2)"));
    const T_FONT* font = value->font;
    // The row may choose a smaller font for a long name, so the width that counts is that of the
    // smallest one.
    while (const T_FONT* smaller = SmallerFont(font))
        font = smaller;
    EXPECT_LE(Game_TextWidth(font, value->name), Game_SliderTrack(value).w) << "else the end is cut";
}

TEST(Play, AWheelIsFoundByTheNextPlayerAndGivenBackToItsOwner)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "", DisplayBackend::Null, "1024x768x32", {{.name = "Wheel", .forces = true}});
    T_PLAYER* const owner = Game_LocalPlayer();
    Game_SetPlayerDevice(owner, "Wheel");
    // The owner has left his seat to the new player, so the wheel is free for the moment.
    Choose({PAGE_PLAYER, TEXT_NEW_PLAYER});
    EXPECT_STREQ(Game_GetPlayerDevice(Game_LocalPlayer())->name, "Wheel");
    // Now both are seated. The owner's choice takes the wheel back, and the new player has to make
    // do with the keyboard.
    FillLocalSlots(2);
    EXPECT_STREQ(Game_GetPlayerDevice(Game_LocalPlayer())->name, "Keyboard");
    EXPECT_STREQ(Game_GetPlayerDevice(owner)->name, "Wheel");
}

// The venue's staff once tried two players on the simulator.
TEST(Play, AVenuesCustomerHasTheScreenForHimselfAndKeepsHisWheel)
{
    const cGameInstallation installation;
    // Returns a pointer, so that one session can be closed and another opened on the same
    // installation, whose saved settings carry over.
    const auto              start = [&installation](const char* commandLine)
    {
        return std::make_unique<cGameScope>(installation, commandLine, DisplayBackend::Null, "1024x768x32",
                                            std::deque<T_FAKE_UNIT>{{.name = "Wheel"}});
    };
    auto game = start("");
    Game_SetPlayerDevice(Game_LocalPlayer(), "Wheel");
    FillLocalSlots(2);
    // Closed first, because the assignment alone would build the new scope while the old one is
    // still open.
    game.reset();
    game = start("-CONF 1 2 2 1 2 1 1 1 0 -PlayerName Guest");
    // Two players are saved from the session before, yet the customer drives alone.
    EXPECT_EQ(_GameBase.level.openWindows, 1u);

    game->Drive(400);
    game->Key(KEY_ESCAPE);
    Choose({PAGE_OPTIONS, PAGE_CONTROLS});
    // Enter on the row that the page opens with, as a customer would press it, must not take the
    // wheel from him.
    game->Key(KEY_ENTER);
    EXPECT_STREQ(Game_GetPlayerDevice(Game_LocalPlayer())->name, "Wheel");
    game.reset();
    game = start("");
    EXPECT_EQ(Game_LocalPlayer()->localPlayers, 2) << "at home nothing has changed";
}

TEST(Play, GuestsAreOfferedWhatDrivesAtOnceAndIsNotTheFirstOnesWheel)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "", DisplayBackend::Null, "1024x768x32",
                                 {{.name = "Wheel", .forces = true}, {.name = "Pad", .kind = ControllerKind::Pad}});
    const auto              devicesOfNewGuests = [](const char* first)
    {
        std::vector<std::string> devices;
        Game_SetPlayerDevice(Game_LocalPlayer(), first);
        // Slot 0 is the first player's, so this makes two new guests.
        FillLocalSlots(3);
        for (T_PLAYER* guest : {_GameBase.players.active[1], _GameBase.players.active[2]})
            devices.push_back(Game_GetPlayerDevice(guest)->name);
        // The pointers are copied into the list before the first deletion, so changes to the slots
        // can't disturb the loop. With the guests gone, the next call starts with new ones.
        for (T_PLAYER* guest : {_GameBase.players.active[1], _GameBase.players.active[2]})
            Game_DeletePlayer(guest);
        return devices;
    };
    // The pad comes before the wheel although the wheel is unit 0, since a pad drives without
    // being set up.
    EXPECT_THAT(devicesOfNewGuests("Keyboard"), testing::ElementsAre("Pad", "Wheel"));
    EXPECT_THAT(devicesOfNewGuests("Wheel"), testing::ElementsAre("Pad", "Keyboard"));
    // Whoever drives with all controllers at once also has the wheel, so guests get the pad and
    // then the keyboard.
    EXPECT_THAT(devicesOfNewGuests("Multiple"), testing::ElementsAre("Pad", "Keyboard"));
    game.machine.units[0].plugged = false;
    game.Drive(2);
    EXPECT_EQ(devicesOfNewGuests("Multiple").front(), "Keyboard") << "the pad is all that the first one has";
}

// With one pad plugged in, "all controllers" is that pad; with a second one it is more.
TEST(Play, AllControllersAsOneAreNotAnotherPlayersPad)
{
    const cGameInstallation installation;
    for (const std::deque<T_FAKE_UNIT>& pads : {std::deque<T_FAKE_UNIT>{{.name = "One"}}, {{.name = "One"}, {.name = "Two"}}})
    {
        // A new scope for each round, because the units are handed over when it opens.
        const cGameScope game(installation, "", DisplayBackend::Null, "1024x768x32", pads);
        Choose({PAGE_RACE});
        Step(TEXT_PLAYERS, 1);
        Game_SetPlayerDevice(Game_LocalPlayer(), "Multiple");
        Game_SetPlayerDevice(_GameBase.players.active[1], "One");
        // With one pad the two choices are the same thing and clash. With two they differ and both
        // players may drive.
        EXPECT_EQ(Game_HaveDevicesOfTheirOwn(), pads.size() > 1);
    }
}

TEST(Play, APlayerIsMadeNamedKeptAndDeleted)
{
    const cGameInstallation installation;
    const auto              pressOnPad = [](std::initializer_list<uint16_t> keys)
    {
        // Without QUALIFIER_KEYBOARD, so that the arrows change letters. The keys wait together
        // for a single frame.
        for (const uint16_t key : keys)
            PostKeyMessage(key, 0);
        cGameScope::Pass();
    };
    {
        cGameScope game(installation);
        Choose({PAGE_PLAYER, TEXT_NEW_PLAYER});
        // Equal to the first player's name but for the capital, and still refused. The offered
        // name stays.
        game.Type("default");
        game.Key(KEY_ENTER);
        EXPECT_STREQ(Game_LocalPlayer()->name, "Player 2") << "the name is taken";
        EXPECT_STREQ(TextOf(Game_LocalPlayer()->objConfig->skin), "Blue") << "another than the first player's";

        game.Key(KEY_ENTER);
        // Left takes the 2 away, Right adds a letter and Down turns it into "b". After that the
        // slash and the dot of the typed text are dropped, which makes "Player bŻ".
        pressOnPad({KEY_LEFT, KEY_RIGHT, KEY_DOWN});
        game.Type("/Ż.");
        game.Key(KEY_ENTER);
        // Closed properly, so that the next scope can find the player in what was saved.
        game.CloseGame();
    }
    cGameScope game(installation);
    if (!Game_CurrentPage())
        game.OpenGame();
    EXPECT_STREQ(Game_LocalPlayer()->name, "Player bŻ");
    Choose({PAGE_PLAYER, TEXT_DELETE_PLAYER});
    // The second Enter answers the box with the row it opens on, so nobody is deleted by pressing
    // twice.
    game.Key(KEY_ENTER);
    EXPECT_EQ(Game_CountPlayers(), 2u) << "the box opens on No";
    Choose({TEXT_DELETE_PLAYER, "Yes"});
    EXPECT_EQ(std::pair(Game_CountPlayers(), std::string(Game_LocalPlayer()->name)), std::pair(1u, std::string("Default")));

    game.Pass(30);      // the choice has moved by itself
    Choose({TEXT_NEW_PLAYER});
    // The first Down puts a letter in place of the whole offered name, the second moves on to "b".
    pressOnPad({KEY_DOWN, KEY_DOWN, GAME_KEY_OK});
    EXPECT_STREQ(Game_LocalPlayer()->name, "b") << "in place of the offered name";
}

TEST(Play, QuittingAsksFirstButPlayersAndOptionsAreSavedWhenTheirPageIsLeft)
{
    const cGameInstallation     installation;
    cGameScope                  game(installation);
    const std::filesystem::path settings = installation.User("Default", "Sessions/Game/AppHVNConfig.icfg");
    Choose({GAME_TEXT_QUIT, "No", PAGE_OPTIONS});
    Step(TEXT_SPEED_UNIT, 1);
    // The change is made but the page is still open, so nothing has been written.
    EXPECT_FALSE(exists(settings));
    Choose({PAGE_DRIVING, GAME_TEXT_BACK});
    // remove() is true only if the file was there, and it clears the way for the next check.
    EXPECT_TRUE(std::filesystem::remove(settings));
    Choose({GAME_TEXT_BACK});
    EXPECT_TRUE(std::filesystem::remove(settings));
    // Leaving the race page saves as well, even if nothing was changed on it.
    Choose({PAGE_RACE, GAME_TEXT_BACK});
    EXPECT_TRUE(std::filesystem::remove(settings));
    Choose({PAGE_PLAYER, TEXT_NEW_PLAYER});
    cGameScope::Key(KEY_DOWN);
    Choose({GAME_TEXT_BACK});
    EXPECT_TRUE(exists(settings));
    Choose({GAME_TEXT_QUIT, "Yes"});
    EXPECT_FALSE(MainLoop.running);
}

TEST(Play, AControlTakesWhatMovesFirst)
{
    constexpr uint8_t       SCAN_W = 0x11;
    constexpr int32_t       FULL = CONTROLLER_AXIS_MAXIMUM;
    const cGameInstallation installation;
    cGameScope              game(installation, "", DisplayBackend::Null, "1024x768x32", {{.name = "Wheel"}});
    const auto entry = [](const char* device, uint16_t command)
    {
        // Returns a copy, so the entry has to be fetched anew after each change.
        return *FindDeviceMapperEntry(FindDeviceBinding(FindDeviceMapper(CAR_MAPPER), device, 0), command);
    };
    // Moves one key or axis for two frames and lets it rest for two more. The rest afterwards
    // keeps the next binding from taking the same movement.
    const auto moveAndLetGo = [&game](auto& element, auto value)
    {
        const auto rest = std::exchange(element, value);
        game.Pass(2);
        element = rest;
        game.Pass(2);
    };

    Choose({PAGE_OPTIONS, PAGE_CONTROLS, TEXT_ACCELERATE});
    moveAndLetGo(game.machine.keys[SCAN_W], uint8_t{0x80});
    // The row took the first key that moved.
    EXPECT_EQ(entry("keyboard", IOCMD_ACCELERATE).elements[ELEMENT_MAIN], SCAN_W);
    Choose({TEXT_HAND_BRAKE});
    moveAndLetGo(game.machine.keys[SCAN_W], uint8_t{0x80});
    // A key serves one command of this kind, so the newer binding takes it from the older.
    EXPECT_EQ(entry("keyboard", IOCMD_ACCELERATE).elements[ELEMENT_MAIN], NO_ELEMENT) << "it would brake whenever it accelerates";
    Choose({TEXT_STEER_LEFT});
    // Ends the wait without a binding and without closing the page. The key pressed next must
    // leave the old one in place.
    game.Key(KEY_ESCAPE);
    moveAndLetGo(game.machine.keys[SCAN_W], uint8_t{0x80});
    EXPECT_EQ(std::pair(Game_CurrentPageId(), entry("keyboard", IOCMD_TURN).elements[ELEMENT_LEFT]),
              std::pair(+PAGE_CONTROLS, uint16_t{SCAN_LEFT}));

    // A key that steers shifts no gears any more, and steers to one side.
    constexpr uint8_t SCAN_A = 0x1E;
    // Bound to the left first and then to the right. The second binding must remove the key from
    // the left side again.
    for (const uint32_t row : {TEXT_STEER_LEFT, TEXT_STEER_RIGHT})
    {
        Choose({row});
        moveAndLetGo(game.machine.keys[SCAN_A], uint8_t{0x80});
        EXPECT_EQ(entry("keyboard", IOCMD_UP_GEAR).elements[ELEMENT_MAIN], NO_ELEMENT);
    }
    // In the order main, left, right: the key is left on the last side alone.
    EXPECT_THAT(entry("keyboard", IOCMD_TURN).elements, testing::ElementsAre(NO_ELEMENT, NO_ELEMENT, SCAN_A));

    // A pedal that rests at the axis's end, and a wheel that is wired the other way round.
    auto& axes = game.machine.units[0].state.axes;
    // Axis 3 rests at its upper end, as a pedal may, and the first three in the middle.
    axes       = {FULL / 2, FULL / 2, FULL / 2, FULL};
    Game_SetPlayerDevice(Game_LocalPlayer(), "Wheel");
    // The device was changed behind the page's back, so its rows have to be made again for the
    // wheel.
    FrontPage().Rebuild();
    Choose({TEXT_BRAKE});
    moveAndLetGo(axes[3], 0);
    Choose({TEXT_STEER_LEFT});
    // The axis rises although the row is for steering left, so the binding has to turn the
    // direction round.
    moveAndLetGo(axes[1], FULL);
    const T_BINDING_ENTRY brake = entry("Wheel", IOCMD_BRAKE), turn = entry("Wheel", IOCMD_TURN);
    EXPECT_EQ(std::pair(brake.elements[ELEMENT_MAIN], turn.elements[ELEMENT_MAIN]), std::pair(uint16_t{3}, uint16_t{1}));
    // The pedal's rest at FULL counts as not pressed, though it is the axis's highest value.
    EXPECT_EQ(MapAxisValue(&brake, FULL, 0, FULL), 0);
    // Below zero is to the left, so the way in which the axis was moved has become left.
    EXPECT_LT(MapAxisValue(&turn, FULL, 0, FULL), 0);

    // Each half of a stick can be a pedal.
    for (const auto& [row, way] : {std::pair{+TEXT_HAND_BRAKE, 0}, {+TEXT_ACCELERATE, FULL}, {+TEXT_BRAKE, 0}})
    {
        // The hand brake and the brake get the lower half of axis 0 and the accelerator the upper
        // one.
        Choose({row});
        moveAndLetGo(axes[0], way);
    }
    const auto elementOf = [&entry](uint16_t command) { return entry("Wheel", command).elements[ELEMENT_MAIN]; };
    // Zero is the axis's number here. Both pedals share it by halves, and the brake has taken its
    // half from the hand brake.
    EXPECT_EQ(std::tuple(elementOf(IOCMD_ACCELERATE), elementOf(IOCMD_BRAKE), elementOf(IOCMD_HANDBRAKE)), std::tuple(0, 0, NO_ELEMENT));

    // Nobody pushes a stick or trigger quite to its end, and not every one gets there.
    for (const int32_t rest : {0, FULL / 2})
    {
        axes[2] = rest;
        // The new rest must be seen before the row starts to wait, or the step to it would pass
        // for a movement.
        game.Pass(2);
        Choose({TEXT_HORN});
        moveAndLetGo(axes[2], FULL);
        const T_BINDING_ENTRY horn = entry("Wheel", IOCMD_HORN);
        const auto            honks = [&](int32_t way)
        {
            uint32_t        buttons = 0;
            T_BINDING_ENTRY pressed = horn;
            // The copied entry writes to a local variable, so that trying the horn leaves the
            // game's own state alone.
            pressed.target          = &buttons;
            axes[2]                 = way;
            game.Pass(2);
            return UpdateBindingEntry(&pressed, nullptr) != 0;
        };
        // 55 % of the axis is a little over half the way from 0, but just a tenth of the half
        // above the middle. Neither is enough, while 95 % is for both.
        EXPECT_TRUE(honks(FULL * 19 / 20) && !honks(rest) && !honks(FULL * 11 / 20)) << "from " << rest;
        axes[2] = rest;
    }

    // A cable that comes out for a moment doesn't turn the wheel. The keyboard steps in, but hasn't the pedal that was held.
    t_device*       wheel = Game_GetPlayerDevice(Game_LocalPlayer());
    // Made while the wheel is plugged in and at rest, so it has a state to compare later ones
    // with.
    cElementCapture capture(wheel);
    const auto      plugIn = [&](bool isPlugged)
    {
        game.machine.units[0].plugged = isPlugged;
        game.Pass(2);
        // Asked after each change, so that the capture sees the wheel vanish and return.
        capture.Poll(false);
    };
    for (const bool isPlugged : {true, false, true})
        plugIn(isPlugged);
    // The values may jump when the cable comes out or goes in again. Not even the stricter
    // question may take that for a movement.
    EXPECT_FALSE(capture.Poll(true));
    const uint16_t brakeKey = entry("keyboard", IOCMD_BRAKE).elements[ELEMENT_MAIN];
    Choose({TEXT_BRAKE});
    // Held down but not let go yet, so no binding has been made when the cable comes out.
    axes[3] = 0;
    game.Pass(2);
    plugIn(false);
    EXPECT_EQ(entry("keyboard", IOCMD_BRAKE).elements[ELEMENT_MAIN], brakeKey);
    // The pedal is up again before the wheel returns, so the next check starts from rest.
    axes[3] = FULL;
    plugIn(true);

    // A wheel without forces stays where it was turned.
    axes[1] = FULL;
    game.Pass(2);
    // The axis is turned and stays there. Poll(false) doesn't take it in that state, and
    // Poll(true) does.
    EXPECT_FALSE(capture.Poll(false));
    EXPECT_TRUE(capture.Poll(true));

    const float fineness = wheel->axes[0].factor;
    Step(TEXT_SENSITIVITY, 4);
    // A higher sensitivity makes the factor smaller.
    EXPECT_LT(wheel->axes[0].factor, fineness) << "it answers sooner";
}

TEST(Play, TheSizeOfTexturesReachesTrucksThatHaveBeenShown)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "");
    // The first round starts from this size and steps down once, so the second expects 512.
    Game_LocalPlayer()->graphics.textureSize = 1024;
    for (const uint16_t size : {1024, 512})
    {
        Choose({PAGE_RACE, PAGE_TRUCK});
        // The texture is loaded in the first round. In the second it must have the new size
        // instead of being found and used again as it was.
        EXPECT_EQ(static_cast<T_TEXTURE*>(FindNode(_PicassoBase->textures.head, "Anvil_Red"))->width, size);
        Choose({GAME_TEXT_BACK, GAME_TEXT_BACK, PAGE_OPTIONS, PAGE_DISPLAY});
        Step(TEXT_TEXTURE_SIZE, -1);
        Choose({GAME_TEXT_BACK, GAME_TEXT_BACK});
    }
}

TEST(Play, TheDetailOfTrucksCountsWithoutAGraphicsCardToo)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "");
    T_GRAPHICS_PREFERENCES& graphics = Game_LocalPlayer()->graphics;
    // Both values as int, so that they compare with the plain pairs below. The reference lets each
    // call read the present ones.
    const auto              biases   = [&graphics] { return std::pair<int, int>(graphics.sceneLodBias, graphics.lodBias); };
    graphics.sceneLodBias = 2;      // as a new player has it there
    graphics.lodBias      = 1;
    Choose({PAGE_OPTIONS, PAGE_DISPLAY});
    Step(TEXT_TRUCK_DETAIL, 3);
    EXPECT_EQ(biases(), std::pair(0, -1));
    Step(TEXT_TRUCK_DETAIL, -3);
    // Three steps up and three down don't lead back to the pair at the start, (2, 1), but to (2,
    // 2).
    EXPECT_EQ(biases(), std::pair(2, 2));
}
