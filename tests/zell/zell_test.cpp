// Zell from its real library, played through its pages.
#include "game/level/level_windows.h"
#include "game/pages/page_player.h"
#include "support/tool_desk.h"
#include "vehicles/car.h"
#include "vehicles/input/car_device.h"

namespace
{
using testing::ElementsAre;

// Compared with Game_CurrentPageId(). HOME is Zell's own first page and differs in use from
// PAGE_HOME, which the tests at the end expect while the game itself is open.
constexpr uint32_t HOME = 4096, PAUSE = 4107;

// Steps count from the tab that is open, not from the first, so a test has to keep track of where
// it stands: 3 and then -2 leads to tab 1.
void TurnTab(int32_t steps)
{
    Step("Page", steps);
}

void Back()
{
    cGameScope::Key(KEY_ESCAPE);
}

// Counts only the rows of kind Line on the page in front; headings or buttons of another kind
// don't disturb the number.
size_t CountLines()
{
    return static_cast<size_t>(std::ranges::count(FrontPage().Rows(), cPageRow::Kind::Line, &cPageRow::GetKind));
}

// Of the best times and of the standings.
std::vector<size_t> CountRecords(const cToolDesk& desk)
{
    // Has to be called where "Best times" can be chosen, and goes back there at the end. The tab
    // is turned between the two counts, so the order of the result is times first, standings
    // second.
    Choose({"Best times"});
    const size_t times = CountLines();
    desk.Picture("zell best times");
    TurnTab(1);
    const size_t standings = CountLines();
    desk.Picture("zell standings");
    Back();
    return {times, standings};
}

// Zell shows no page at the finish.
bool DriveToTheFinish()
{
    // Gives false if the race has not ended within the limit. The two passes after it let the
    // pages follow the end of the race before the caller presses a key.
    cGameScope::TakeTheWheel();
    const bool finished = cGameScope::DriveUntil([] { return _GameBase.race.phase >= PHASE_ENDED; }, 400);
    cGameScope::Pass(2);
    return finished;
}

float WheelHeight()
{
    return Game_LocalPlayer()->car->chassis.suspensions[0].lowTravel;
}
}

TEST(Zell, RacesWhatWasChosenAndKeepsItsTimesForTheNextStart)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    // Both starts share one installation, so the second finds what the first has stored.
    for (int start = 0; start < 2; ++start)
    {
        t_Window* window = desk.Start("Zell");
        ASSERT_EQ(Game_CurrentPageId(), HOME);
        EXPECT_EQ(CountListEntries(&_GameBase.players.computer), 100u);
        // Nobody is in the standings at first. The first race leaves three lines, one for each who
        // took part, and the second start must show them again.
        EXPECT_EQ(CountRecords(desk)[1], start == 0 ? 0u : 3u);

        Choose({PAGE_RACE});
        // Chosen in the first start only. The checks below are the same for both, so one lap,
        // three in the race and the "Badger" must have been kept.
        if (start == 0)
        {
            Step(TEXT_LAPS, -2);
            Step(TEXT_OPPONENTS, -3);
            TurnTab(1);
            Step(PAGE_TRUCK, 1);
            TurnTab(-1);
        }
        Choose({TEXT_START});
        ASSERT_TRUE(Game_IsLevelLoaded());
        EXPECT_EQ(GameLink.laps, 1u);
        EXPECT_EQ(Game_GetRaceStandings().size(), 3u);
        EXPECT_STREQ(Game_LocalPlayer()->objConfig->name, "Badger");

        ASSERT_TRUE(DriveToTheFinish());
        desk.Key(KEY_DOWN);
        EXPECT_FALSE(Game_AreReplayControlsOpen()) << "he still brakes";
        // The same wish to open the controls is refused right after the finish and granted once
        // the truck has had time to roll out.
        desk.Drive(150);
        desk.Key(KEY_ENTER);
        EXPECT_TRUE(Game_AreReplayControlsOpen());
        Back();
        // One Escape may close the replay controls only. A second follows just if the pause page
        // is not yet in front, since there it would resume the race.
        if (Game_CurrentPageId() != PAUSE)
            Back();
        Choose({GAME_TEXT_LEAVE});
        ASSERT_EQ(Game_CurrentPageId(), HOME);
        // The standings stay at three lines after the second race too: the same drivers must not
        // be listed twice. The times may grow, so only a lower bound is asked for.
        EXPECT_THAT(CountRecords(desk), ElementsAre(testing::Ge(1u), 3u));
        // The system has to be closed entirely, or the next round would not begin from what was
        // stored.
        desk.Close(window);
        ASSERT_FALSE(_GameBase.system.isOpen);
    }
}

TEST(Zell, WhoDrivesAloneHasATimeButBeatsNobody)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    desk.Start("Zell");
    Choose({PAGE_RACE});
    // One step back from the first mode is the time trial, as the last check of this test
    // confirms; one step forward would be the chase.
    Step(TEXT_MODE, -1);
    Step(TEXT_LAPS, -2);
    Choose({TEXT_START});
    ASSERT_TRUE(DriveToTheFinish());
    Back();
    Choose({GAME_TEXT_LEAVE});
    // One time and no line in the standings, because there was nobody to beat.
    EXPECT_THAT(CountRecords(desk), ElementsAre(1u, 0u));

    // A ghost brings no rule that he could not see.
    Choose({PAGE_RACE});
    Step("Ghost", 1);
    Choose({TEXT_START});
    EXPECT_EQ(std::pair(GameLink.mode, HasRaceOption(RACE_DAMAGE)), std::pair(GAME_MODE_TIME_TRIAL, false));
}

TEST(Zell, WhoHasFinishedKeepsHisTimeWhenTheOtherGivesUp)
{
    const cToolInstallation installation("zell");
    // The scope is built directly instead of through cToolDesk, because it takes the list of
    // controllers: the second player needs a pad.
    const cGameScope        game(installation, "", DisplayBackend::Null, "1024x768x32", {{.name = "One", .kind = ControllerKind::Pad}},
                                 InitApplicationsWithoutGame);
    cToolDesk::Start("Zell");
    Choose({PAGE_RACE});
    Step(TEXT_PLAYERS, 1);
    Step(TEXT_LAPS, -2);
    // Takes away all opponents. The two standings checked below are then the two local players.
    Step(TEXT_OPPONENTS, -5);
    Choose({TEXT_START});
    ASSERT_EQ(Game_GetRaceStandings().size(), 2u);
    cGameScope::TakeTheWheel();     // the other stands at the start
    // Asks for the leader's state and not for the end of the race, as the other truck has not
    // driven at all.
    EXPECT_TRUE(cGameScope::DriveUntil([] { return Game_GetRaceStandings()[0].state == STANDING_FINISHED; }, 400));
    Back();
    Choose({GAME_TEXT_LEAVE, "Best times"});
    // The one line is the finisher's time, kept although the race was left while the other was
    // still in it.
    EXPECT_EQ(CountLines(), 1u);
}

TEST(Zell, TuningReachesTheTruckAtOnceAndDoesNotAddUpOverRestartsOrGetLostWithAName)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    desk.Start("Zell");
    Choose({"Quick race"});
    const float untuned = WheelHeight();

    Back();
    TurnTab(3);
    Step("Ride height", 5);
    // Five steps take 0.02 off the travel, 0.004 a step. It is read while the game is still
    // paused, so the change must not wait for a restart.
    EXPECT_NEAR(WheelHeight(), untuned - 0.02f, 1e-5f);
    // From the tuning on tab 3 to the player's tab 1. Renaming him must leave the tuning alone,
    // which the check after the restart shows.
    TurnTab(-2);
    Choose({TEXT_NAME});
    desk.Type(" Longer");
    desk.Key(KEY_ENTER);
    EXPECT_THAT(Game_LocalPlayer()->name, testing::EndsWith("Longer"));

    TurnTab(-1);
    Choose({GAME_TEXT_RESTART});
    EXPECT_FALSE(Game_IsPaused());
    // Were the tuning applied again to a truck that already has it, the difference would now be
    // 0.04.
    EXPECT_NEAR(WheelHeight(), untuned - 0.02f, 1e-5f);

    Back();
    TurnTab(3);
    Choose({"Reset"});
    // Compared exactly, unlike above: the original value has to come back itself, not a sum that
    // is off by a rounding.
    EXPECT_EQ(WheelHeight(), untuned);

    Step("Ride height", 5);
    EXPECT_NE(WheelHeight(), untuned);
    // Called on the car directly, without the page, while the slider is still moved.
    TakeTuningOff(Game_LocalPlayer()->car);
    EXPECT_EQ(WheelHeight(), untuned) << "as an editor may save it";
}

TEST(Zell, EveryTabOpensAndARefusedQuitChangesNothing)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    desk.Start("Zell");
    desk.Picture("zell home");
    // Each page comes with the number of its tabs, which has to be raised here when a tab is
    // added, or the new one is not opened.
    for (const auto& [page, tabs] : {std::pair<cLabel, int>{PAGE_RACE, 4}, {PAGE_OPTIONS, 5}, {TEXT_PLAYERS, 2}})
    {
        Choose({page});
        for (int tab = 0; tab < tabs; ++tab)
        {
            EXPECT_GT(FrontPage().Rows().size(), 2u) << page << tab;
            desk.Picture("zell " + page + std::to_string(tab));
            TurnTab(1);
        }
        Back();
    }

    Choose({PAGE_OPTIONS});
    TurnTab(3);
    Step(TEXT_CONFIRM_QUIT, 1);
    Back();
    // The question is answered with Escape, which has to count as a no.
    ChooseAndAnswer(GAME_TEXT_QUIT, KEY_ESCAPE);
    desk.Pass(2);
    EXPECT_TRUE(_GameBase.system.isOpen);
    EXPECT_EQ(Game_CurrentPageId(), HOME);

    // The key is posted beforehand because the test cannot press one while CloseSession() is
    // running and asking. It refuses the question, so false has to come back and the system stays
    // open.
    PostKeyMessage(KEY_ESCAPE, QUALIFIER_KEYBOARD | QUALIFIER_DOWN);
    desk.InPass([] { EXPECT_FALSE(CloseSession(false)); });
    EXPECT_TRUE(_GameBase.system.isOpen);
}

TEST(Zell, InAFrameHasATaskBarThatBringsItBack)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    t_Window*               window = desk.Start("Zell");
    Choose({PAGE_OPTIONS});
    TurnTab(3);
    Step(TEXT_FRAMED_WINDOWS, 1);
    // The frame is looked at after a new start, so the choice must also have been stored.
    desk.Close(window);
    desk.Start("Zell");
    // The result tells whether the bar was hidden before the call, so false means that it was on
    // the screen.
    EXPECT_FALSE(HideTaskBar()) << "it was hidden";
}

TEST(Zell, BindsTheNextKeyAndNotTheOneThatAskedForItAndGivesTheBindingsToNewPlayers)
{
    constexpr uint8_t SCAN_ENTER = 0x1C, SCAN_J = 0x24;

    const cToolInstallation installation("zell");
    cToolDesk               desk(installation);
    desk.Start("Zell");
    Choose({TEXT_PLAYERS});
    TurnTab(1);
    GoToRow(TEXT_HORN);

    // Enter is held down while it chooses the row, so the page begins to listen with that key
    // still pressed.
    desk.Hold(SCAN_ENTER);
    desk.Key(KEY_ENTER);
    // Enter is let go first, then J is pressed and let go. Three passes after each change let the
    // page see them one by one; only J may become the horn.
    for (const auto& [key, down] : {std::pair{SCAN_ENTER, false}, {SCAN_J, true}, {SCAN_J, false}})
    {
        desk.Hold(key, down);
        desk.Pass(3);
    }
    const T_DEVICE_BINDING* binding = FindDeviceBinding(FindDeviceMapper(CAR_MAPPER), Game_GetPlayerDevice(Game_LocalPlayer())->name, 0);
    EXPECT_EQ(FindDeviceMapperEntry(binding, IOCMD_HORN)->elements[ELEMENT_MAIN], SCAN_J);

    Choose({"Set as default device configuration"});
    Back();
    Choose({PAGE_RACE});
    Step(TEXT_PLAYERS, 1);
    // The second player is created after the default was set, so his bindings come from it. 36 is
    // 0x24, the scan code of J.
    EXPECT_THAT(TextOf(_GameBase.players.active[1]->controllers), testing::HasSubstr("IOCMD_HORN,36"));
}

TEST(Zell, AGuestSaysThatHeIsHereAndNobodyGetsTheOthersTruckInHisPaint)
{
    const cToolInstallation installation("zell");
    cGameScope              game(installation, "", DisplayBackend::Null, "1024x768x32",
                                 {{.name = "One", .kind = ControllerKind::Pad}, {.name = "Two", .kind = ControllerKind::Pad}},
                                 InitApplicationsWithoutGame);
    cToolDesk::Start("Zell");
    T_PLAYER* const first = Game_LocalPlayer();
    // Gives the first player pad "One", which leaves pad "Two" to the guest.
    Game_OfferPlayerDevice(first, "One");
    Choose({PAGE_RACE});
    Step(TEXT_PLAYERS, 1);
    T_PLAYER* const guest = _GameBase.players.active[1];
    // The guest reports by pressing a button on the second pad. The number of local players is
    // kept with the first player, so it is read there.
    game.machine.units[1].state.buttons = 1;
    game.Pass(3);
    EXPECT_EQ(first->localPlayers, 2);

    const auto paintOf = [](const T_PLAYER* player) { return std::string(TextOf(player->objConfig->skin)); };
    TurnTab(1);
    // The driver row picks whose truck the tab changes: first the guest's, then the first
    // player's. Both are moved by one step and so end at the same truck.
    Step(TEXT_DRIVER, 1);
    Step(PAGE_TRUCK, 1);
    Step(TEXT_DRIVER, -1);
    Step(PAGE_TRUCK, 1);
    // Without the same truck the different paints below would prove nothing.
    EXPECT_STREQ(first->objConfig->name, guest->objConfig->name);
    EXPECT_NE(paintOf(guest), paintOf(first));
}

TEST(Zell, KeepsTheDriversOfAFileThatItCannotRead)
{
    const cToolInstallation installation("zell");
    const std::string       file = installation.User("Default", "Sessions/Game/AppZellDrivers.icfg"), foreign = "a later version's";
    installation.Write(file, foreign);
    // Created only after the foreign file was written, so Zell meets it at its very first start.
    const cToolDesk desk(installation);
    desk.Close(desk.Start("Zell"));
    // The unreadable contents are set aside unchanged under a new name before Zell writes a file
    // of its own in the old place.
    EXPECT_EQ(installation.Read(file + ".kept1"), foreign);
    EXPECT_NE(installation.Read(file), foreign);
}

TEST(Zell, IsRefusedBesideTheGame)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    ASSERT_TRUE(desk.Start("HVN"));
    EXPECT_FALSE(desk.Start("Zell"));
    // The refusal is told in a box, while the game that was there first stays on its home page.
    EXPECT_TRUE(_GameBase.menu.box);
    EXPECT_EQ(Game_CurrentPageId(), PAGE_HOME);
}

TEST(Zell, GivesWayToTheGameWhereItWasLeftOpenInTheGamesOwnSession)
{
    const cToolInstallation installation("zell");
    const auto              session = installation.User("Default", "Sessions/Game/session.ini");
    // Both programs are entered before the desk opens the session, so this start comes from the
    // file and not from a call to Start().
    installation.Write(session, installation.Read(session) + "RUN=HVN,0,0,640,400,2,\"\",0,1\r\nRUN=Zell,0,0,640,400,0,\"\",0,1\r\n");
    {
        const cToolDesk desk(installation);
        EXPECT_EQ(Game_CurrentPageId(), PAGE_HOME);
        EXPECT_FALSE(_GameBase.system.window->state & WINDOW_HIDDEN) << "minimised when it had a frame";
        // Giving way happens silently here, unlike the refusal of a start that somebody asked for.
        EXPECT_FALSE(_GameBase.menu.box);
    }
    EXPECT_THAT(installation.Read(session), testing::Not(testing::HasSubstr("RUN=Zell")));
}
