// What the operator's commands send, and what the panels allow meanwhile.
#include <csignal>

#include "exec/file/file.h"
#include "host/process/background.h"
#include "server/launch_manager/game_command_line.h"
#include "venue/context.h"

namespace
{
// The panel's state, and the controls that are on.
std::string Panel(cVenueScene& scene, uint32_t number)
{
    const cSimulatorSlot& slot = scene[number];
    std::string           text = PanelStateText(slot);
    for (const auto& [on, name] : {std::pair{CanChoosePlayer(slot), " player"}, {IsOptionEnabled(scene, slot, SIM_TRACK), " track"},
                                   {IsOptionEnabled(scene, slot, SIM_ABS), " abs"}, {CanRestart(slot), " restart"},
                                   {CanPause(slot), " pause"}, {CanQuit(slot), " quit"}})
        text += on ? name : "";
    return text;
}

// The login request as it comes from a simulator. The 77 turns up again as the player's value once
// he is registered. The panel number is only the sender's claim: some tests pass a seat that is
// not his, or 99, which no panel has.
T_DATAGRAM Login(uint32_t panel, std::string_view nickname)
{
    return Datagram(NET_REQUEST_CLIENT_LOGIN, 77, panel, 0, nickname);
}

void StartThree(cVenueScene& scene)
{
    for (const uint32_t panel : {0, 1, 2})
        scene.Sell(panel, "P" + std::to_string(panel));
    StartMultiSession(scene, {});
    scene.Pass(10);
}
}

TEST(CommandLine, SaysWhatToRace)
{
    // The fields 3, 0, 4 and 1 go out one higher, as 4 1 5 2, and the 5 after them goes out as it
    // is. In the second race, which has 0 in its third field, that same 5 becomes 0.
    const T_PANEL_RACE race = {2, "Cup", 1, 3, 0, 4, 1, 5, 3, false, true, true};
    EXPECT_EQ(BuildGameCommandLine(race, "Max", 900, 2),
              "-conf 1 2 1 4 1 5 2 5 0 -Time 900 -PlayerName Max -FD_TYPE 2 -FD_PORT 25010 -Session Cup");

    const T_PANEL_RACE freeDrive = {2, "Cup", 0, 3, 0, 4, 1, 5, 3, true, true, false};
    // Quotes keep this nickname a single argument, so that its -NoSound is not read as a switch;
    // Max has no space and goes bare. The last argument of the call, 2 above and 3 here, gives
    // -FD_TYPE 2 with a port and -FD_TYPE 4 without one.
    EXPECT_EQ(BuildGameCommandLine(freeDrive, "A -NoSound", 0, 3),
              "-conf 1 2 0 4 1 5 2 0 0 -NoCatchUp -NoCheckPoint -NoRespawn -Time 0 -PlayerName \"A -NoSound\" -FD_TYPE 4 -Session Cup");
}

// One panel goes through its whole round here, and the steps lean on those before them. Heard and
// Told hand over what has come since they were last asked and then forget it, so moving or
// dropping one of these checks changes what the later ones see.
TEST(Panel, FollowsASessionFromItsLaunchToTheNext)
{
    cVenueScene scene;
    EXPECT_EQ(Panel(scene, 0), "Ready player track abs");
    scene.Sell(0, "Jo Ann", scene.ONE_MINUTE);
    LaunchSolo(scene, scene[0]);
    EXPECT_THAT(scene.Heard(0), ElementsAre("-conf 1 2 1 2 1 1 2 15 0 -NoCheckPoint -Time 60 -PlayerName \"Jo Ann\" -Session Game"));
    scene.Pass(4);
    EXPECT_EQ(Panel(scene, 0), "Loading");
    scene.Pass(10);
    EXPECT_EQ(Panel(scene, 0), "Race abs restart pause quit");

    // A change made during the race goes to the game at once: it is the first "option 10 1" below.
    // The nine options after it answer the config request of the simulator itself. The request
    // from the unknown address adds nothing.
    SetSimulatorOption(scene, scene[0], SIM_ABS, 1);
    scene.venue->settings.cashierFlags = CASHIER_PARK_AT_TIME_OUT;
    scene.Receive(0x0A000009, Datagram(NET_REQUEST_CONFIG));
    scene.Receive(scene.machines[0].address, Datagram(NET_REQUEST_CONFIG));
    EXPECT_THAT(scene.Heard(0), ElementsAre("option 10 1", "option 9 2", "option 10 1", "option 11 2", "option 12 1", "option 7 0",
                                            "option 8 0", "option 13 1", "option 3 3", "option 14 2057"));
    SetSimulatorOption(scene, scene[0], SIM_MOTION, 4);
    // 2052 is 4 + 2048, as 2057 above is 9 + 2048. The 2048 goes with the parking flag and has to
    // survive a change of the motion option, or the change would undo the parking.
    EXPECT_THAT(scene.Heard(0), ElementsAre("option 14 2052")) << "the seat is parked all the same";
    T_VENUE afterPowerCut{scene, scene.hosts};
    LoadVenue(afterPowerCut);
    EXPECT_EQ(afterPowerCut.slots[0].options[SIM_MOTION], 4u);

    scene.agrees = false;
    QuitSimulator(scene, scene[0]);
    EXPECT_THAT(scene.Told(), ElementsAre(HasSubstr("time left will be lost")));
    // The one minute that was sold runs out. Restart and pause go off with it, and are back once
    // ten more minutes are sold and the game is restarted.
    scene.Pass(60);
    EXPECT_EQ(Panel(scene, 0), "Race abs quit");
    scene.Sell(0, "");
    RestartSimulator(scene, scene[0]);
    scene.Pass(1);
    EXPECT_EQ(Panel(scene, 0), "Race abs restart pause quit");

    scene.agrees = true;
    QuitSimulator(scene, scene[0]);
    EXPECT_THAT(scene.Heard(0), ElementsAre("time 600", "restart", "quit"));
    EXPECT_EQ(Panel(scene, 0), "Closing");
    scene.Pass(5);
    EXPECT_EQ(Panel(scene, 0), "Ready player");
    scene.Pass(7);
    EXPECT_EQ(Panel(scene, 0), "Ready player track abs");
    scene.machines[0].isOn = false;
    scene.Pass(22);
    EXPECT_EQ(Panel(scene, 0), "Disconnected");
}

TEST(Panel, WaitsAMinuteForItsGame)
{
    cVenueScene scene;
    scene.machines[0].launches = false;
    scene.Sell(0, "Ann");
    scene.Race(0, 50);
    EXPECT_EQ(Panel(scene, 0), "Loading");
    scene.Pass(6);
    EXPECT_EQ(Panel(scene, 0), "Ready player track abs");
}

TEST(Panel, FindsAGameThatAnswersBeforeItsLaunchClient)
{
    cVenueScene scene;
    scene.Sell(1, "Ann");
    scene.Race(1, 10);
    scene.machines[1].isOn = false;
    // Without this file the reopened desk cannot tell whose race it finds. So the player can be
    // chosen here during a race, which the panel in the session test above does not allow.
    RemoveFile("Logs\\Activity.ini.crf");
    scene.Open(1);
    scene.Receive(scene.machines[1].address, Datagram(NET_ANSWER_LOADING_STATE, 0, 0, uint8_t{STATE_RACE}));
    scene.machines[1].isOn = true;
    scene.Pass(3);
    EXPECT_EQ(scene.venue->panelCount, 2u);
    EXPECT_EQ(scene[0].name + ' ' + Panel(scene, 0), "SimB Race player abs restart pause quit") << "the operator may know who drives it";
}

TEST(Panel, ALaunchThatCannotHappenCostsNothing)
{
    cVenueScene scene;
    scene.venue->catalogue.cabinets[0].categories = {};
    scene.Sell(0, "Ann");
    LaunchSolo(scene, scene[0]);
    EXPECT_THAT(scene.Told(), ElementsAre(HasSubstr("nothing to race")));

    // The machine goes while she is asked to pay.
    scene.Receive(scene.machines[1].address, Login(1, "Eve"));
    // Runs while the question is open. The machine goes off, and 25 seconds are enough for the
    // desk to miss it, so what held when the launch was asked for no longer holds once Eve has
    // paid.
    scene.whileAsked = [&] { scene.machines[1].isOn = false, scene.Pass(25); };
    scene.nextSale   = {"", scene.TEN_MINUTES};
    LaunchSolo(scene, scene[1]);
    EXPECT_THAT(scene.Told(), ElementsAre("Player Eve credit too low !", HasSubstr("must be ready")));
    EXPECT_EQ(scene.Credit("Ann") + scene.Credit("Eve"), 1200u);
    EXPECT_THAT(scene.venue->launches, IsEmpty());

    // The desk is ended while it asks, which answers the question.
    scene.Receive(scene.machines[2].address, Login(2, "Max"));
    scene.agrees     = false;
    // SIGTERM ends a process by default, so it has to be caught before this launch is tried. The
    // refusal must then bring neither a second message nor a launch.
    scene.whileAsked = [] { raise(SIGTERM); };
    CatchTerminationSignals();
    LaunchSolo(scene, scene[2]);
    CatchTerminationSignals();
    EXPECT_THAT(scene.Told(), ElementsAre("Player Max credit too low !"));
    EXPECT_THAT(scene.venue->launches, IsEmpty());
}

TEST(Panel, ListsWhatIsOfferedAndKeepsTheLocks)
{
    cVenueScene scene;
    scene.venue->catalogue.cabinets[1].categories[5] = true;
    scene.venue->locks[SIM_LAPS]                     = 5;
    scene.venue->locks[SIM_SKIN]                     = 1;
    scene[1].options[SIM_SKIN] = scene[1].options[SIM_TRACK] = scene[1].options[SIM_CATEGORY] = 9;
    OpenPanels(scene);
    EXPECT_THAT(OptionChoices(scene, scene[0], SIM_CATEGORY), ElementsAre("Trucks"));
    EXPECT_THAT(OptionChoices(scene, scene[1], SIM_TRACK), ElementsAre("Ridge", "Long Lake"));
    EXPECT_FALSE(IsOptionEnabled(scene, scene[1], SIM_LAPS));
    EXPECT_THAT(BuildGameCommandLine(*ChosenRace(scene, scene[1]), "Ann", 1, 0), HasSubstr("-conf 1 2 1 3 1 2 5 15 0"));

    // The option is a position among the offered categories, not a category's number. This cabinet
    // offers 2 and 5, so entry 1 goes out as 5.
    SetSimulatorOption(scene, scene[1], SIM_CATEGORY, 1);
    EXPECT_THAT(BuildGameCommandLine(*ChosenRace(scene, scene[1]), "Ann", 1, 0), HasSubstr("-conf 1 5 0 1 1 2 5 0 0"));
}

TEST(Demo, RacesByItselfAndComesAgainAfterThePause)
{
    cVenueScene scene;
    scene.venue->settings = {.demoFrequency = 10, .demoDuration = 2};
    scene[2].autoDemo     = true;
    scene.Pass(20);
    EXPECT_THAT(scene.Heard(2), ElementsAre("-conf 1 2 1 2 1 3 2 15 0 -NoCatchUp -NoCheckPoint -Time 180 -PlayerName Demo "
                                            "-FD_TYPE 2 -FD_PORT 25010 -Session Game"));
    scene.Receive(scene.machines[2].address, Datagram(NET_REQUEST_CONFIG));
    const T_TEXTS options = scene.Heard(2);
    EXPECT_THAT(T_TEXTS(options.end() - 3, options.end()), ElementsAre("option 15 5", "option 14 9", "autopilot"));

    // The demo and its pause take 120 + 600 = 720 seconds, and loading comes on top. So 760 hold
    // the quit but not yet the next launch. The 30 after them bring it, with a 3 where the first
    // demo had a 2.
    scene.Pass(760);
    EXPECT_THAT(scene.Heard(2), ElementsAre("quit"));
    scene.Pass(30);
    EXPECT_THAT(scene.Heard(2), ElementsAre(HasSubstr("-conf 1 2 1 3 ")));

    // This simulator's truck has finished, and its clock stands.
    scene.machines[2].paused = true;
    // A clock that stands never reaches its end, so the desk has to count the demo's two minutes
    // itself.
    scene.Pass(300);
    EXPECT_THAT(scene.Heard(2), ElementsAre("quit"));
    EXPECT_THAT(scene.Heard(0), IsEmpty());

    // Nobody would end it once the desk is closed.
    scene.Pass(550);
    CloseLaunchManager(scene, true);
    EXPECT_THAT(scene.Heard(2), ElementsAre(HasSubstr("Demo"), "quit"));
}

TEST(Demo, GivesCustomersTimeToChangeSeats)
{
    cVenueScene scene(CASHIER_MULTIPLE_SESSIONS);
    scene.Sell(0, "Ann");
    scene.venue->settings.demoFrequency = 5;
    scene[0].autoDemo                   = true;
    scene.Race(0, 400);
    QuitSimulator(scene, scene[0]);
    // Just under the five minutes of demoFrequency. The sale that follows must begin a new and
    // longer wait, for even 1700 seconds after it bring no demo.
    scene.Pass(290);
    scene.nextSale = {"", scene.TEN_MINUTES};
    CreditPlayer(scene, *FindPlayer(scene, "Ann"), ANY_SIMULATOR_TYPE);
    scene.Pass(1700);       // until all her friends have paid
    scene.venue->settings.cashierFlags |= CASHIER_KEEP_TIME;
    scene.Race(0, 100);
    QuitSimulator(scene, scene[0]);
    scene.Pass(1700);       // until they are ready for another track
    ChoosePlayer(scene, scene[1], FindPlayer(scene, "Ann"));
    scene.Pass(290);
    EXPECT_THAT(scene.Heard(0), ElementsAre(HasSubstr("Ann"), "quit", HasSubstr("Ann"), "quit"));
    scene.Pass(30);
    EXPECT_THAT(scene.Heard(0), ElementsAre(HasSubstr("Demo")));

    // The machine fails during that demo, and is back once the next customer has paid. He goes away.
    scene.machines[0].isOn = scene.machines[0].gameRuns = false;
    scene.Pass(400);
    scene.Sell(0, "Bob");
    scene.machines[0].isOn = true;
    scene.Pass(1700);
    EXPECT_THAT(scene.Heard(0), IsEmpty());
    scene.Pass(500);
    EXPECT_THAT(scene.Heard(0), ElementsAre(HasSubstr("Demo"), "quit", HasSubstr("Demo")));
}

TEST(Demo, WaitsForCustomersWhenTheDeskIsOpenedAgain)
{
    cVenueScene scene;
    scene.venue->settings.demoFrequency = 5;
    scene[0].autoDemo                   = true;
    scene.Sell(0, "Ann");
    for (const bool isNextDay : {false, true})
    {
        scene.Pass(200);
        CloseLaunchManager(scene, true);
        SaveVenue(scene);
        // In milliseconds these are ten hours and three minutes. After the short break Ann's
        // purchase still holds the seat and the reopened desk stays quiet; after the long one it
        // starts a demo within twenty seconds.
        scene.clock.Step(isNextDay ? 36'000'000 : 180'000);
        scene.Open();
        scene.Pass(20);
        EXPECT_EQ(scene.Heard(0).size(), size_t{isNextDay});
    }
}

TEST(Demo, EndsInTimeAlthoughTheDeskOrItsMachineWasLost)
{
    for (const bool isDeskLost : {false, true})
    {
        SCOPED_TRACE(isDeskLost);
        cVenueScene scene;
        scene.venue->settings = {.demoFrequency = 10, .demoDuration = 2};
        scene[1].autoDemo     = true;
        scene.Pass(20);
        scene.machines[1].hasCable = false;
        // Opening anew without closing first stands for a desk that broke down and could send no
        // quit. In the other run the desk stays, and 25 seconds of silence make it lose the
        // machine.
        isDeskLost ? scene.Open() : scene.Pass(25);
        scene.machines[1].hasCable = true;
        scene.Pass(100);
        EXPECT_THAT(scene.Heard(1), ElementsAre(HasSubstr("Demo")));
        scene.Pass(90);
        EXPECT_THAT(scene.Heard(1), ElementsAre("quit"));
    }
}

TEST(Players, AreRefusedWithAReason)
{
    cVenueScene scene;
    scene.Sell(0, "Ann");
    // Nothing at all; the text of the prompt; a line break, which would begin a new line in the
    // activity file; and a quote, which would end the quoted name on the game's command line.
    for (const char* nickname : {"", "Enter nickname", "a\nPlayerM", "a\"b"})
    {
        scene.Sell(1, nickname);
        EXPECT_THAT(scene.Told(), ElementsAre("Enter players nickname")) << nickname;
    }
    scene.Sell(1, "ANN");
    scene.Sell(0, "");
    scene.Sell(2, "Eve", scene.ONE_MINUTE);     // which has no time for that type
    scene.Race(0, 10);
    ChoosePlayer(scene, scene[1], FindPlayer(scene, "Ann"));
    scene.agrees = false;
    RemovePlayer(scene, *FindPlayer(scene, "Ann"));
    RemoveAllPlayers(scene);
    // Ann's ten-minute formula holds 600 seconds for one type of simulator and 900 for the other.
    // Ten are raced, and the 1490 that remain are 24'50. Eve's sale leaves no message here; only
    // the counts below show that it came to nothing.
    EXPECT_THAT(scene.Told(), ElementsAre("Nickname already existing", HasSubstr("finish all session times"),
                                          "The player 'Ann' hasn't finished his session on simulator 'SimA'", HasSubstr("24'50 mn"),
                                          testing::StartsWith("Remove all players ?\nCaution, time left will be lost")));
    EXPECT_EQ(scene.venue->sales.size(), 1u);
    EXPECT_EQ(scene.venue->players.size(), 1u);
    EXPECT_EQ(scene[1].player, nullptr);
}

TEST(Players, LogInOnlyFromASimulatorAndNotIntoARace)
{
    cVenueScene scene;
    scene.Sell(0, "Ann");
    scene.Race(0, 10);
    scene.Receive(0x0A000009, Login(1, "Stranger"));
    // The name with the line break is refused. Eve and Far become players but get no seat, as Ann
    // is racing at panel 0 and there is no panel 99. Bob gets the seat, and ann is taken for Ann,
    // who is racing. That makes four players with Ann.
    for (const T_DATAGRAM& login : {Login(1, "x\r\nPlayerM=y"), Login(0, "Eve"), Login(1, "Bob"), Login(1, "ann"), Login(99, "Far")})
        scene.Receive(scene.machines[1].address, login);
    EXPECT_EQ(scene[0].player->nickname + scene[1].player->nickname, "AnnBob");

    scene.Pass(10);
    scene.Open();
    EXPECT_EQ(scene.venue->players.size(), 4u);
    EXPECT_EQ(FindPlayer(scene, "Far")->value, 77u);
}

TEST(Players, WhoWaitsKeepsHisSeatAndHisTime)
{
    cVenueScene scene;
    scene.Sell(0, "Ann");
    scene.Sell(1, "Bob");
    scene.Race(1, 10);
    scene.machines[1].gameRuns = false;
    scene.Pass(15);
    // Bob's game has broken off with time left, so the seat stays his. Neither a new name nor a
    // player from another seat may push him out, and Bob in turn cannot take the seat where Ann
    // waits.
    for (const T_DATAGRAM& login : {Login(0, "Eve"), Login(1, "Eve"), Login(1, "Ann")})
        scene.Receive(scene.machines[1].address, login);
    scene.Receive(scene.machines[0].address, Login(0, "Bob"));
    EXPECT_EQ(scene[0].player->nickname + scene[1].player->nickname, "AnnBob");
    EXPECT_GT(PaidTime(scene[1]), 500u);
}

TEST(Players, CannotBeInventedWithoutEnd)
{
    cVenueScene       scene;
    const std::string before = scene.folder.Read("logs/Activity.ini.crf");
    const auto flood = [&]
    {
        for (uint32_t name = 0; name < 1000; ++name)
            scene.Receive(scene.machines[1].address, Login(1, "Eve" + std::to_string(scene.Now() * 1000 + name)));
    };
    flood();
    // A thousand logins in one moment leave eight players, and five thousand more over five
    // seconds leave twenty. That bound must not keep out Ann, who logs in at another simulator
    // afterwards.
    EXPECT_EQ(scene.venue->players.size(), 8u);
    EXPECT_EQ(scene.folder.Read("logs/Activity.ini.crf"), before) << "written while the operator waits";
    for (uint32_t second = 0; second < 5; ++second)
        scene.Pass(1), flood();
    EXPECT_EQ(scene.venue->players.size(), 20u);

    scene.Receive(scene.machines[0].address, Login(0, "Ann"));
    EXPECT_EQ(scene[0].player->nickname, "Ann");
}

// Another machine takes the name of a simulator that is switched off.
TEST(Players, AreNotRobbedByAnImpostor)
{
    cVenueScene scene(CASHIER_KEEP_TIME);
    scene.Sell(1, "Bob");
    scene.Race(1, 600);
    scene.machines[1].isOn = false;
    // The newcomer claims a running game with 600 seconds left. With CASHIER_KEEP_TIME unused time
    // stays with the player, so believing the claim would give back what Bob has already raced, or
    // hand it to Eve.
    scene.machines.push_back({.name = "SimB", .address = 0x0A000009, .gameRuns = true, .timeLeft = 600});
    scene.Open();
    scene.Receive(scene.machines[3].address, Login(1, "Eve"));
    scene.Pass(5);
    scene.machines[3].isOn = false;
    scene.Pass(70);
    EXPECT_EQ(scene.Credit("Eve"), 0u);
    EXPECT_LE(scene.Credit("Bob"), 10u);
    EXPECT_GE(scene.venue->launches.back().duration, 590u);
}

TEST(Group, StartsOnlyWhenAllAreReadyAndCanPay)
{
    cVenueScene scene;
    scene.Sell(0, "Ann");
    StartMultiSession(scene, {&scene[0]});
    // An empty selection takes all panels, and SimB has no player yet. The call before this one
    // names a single simulator; it starts nothing and leaves no message.
    StartMultiSession(scene, {});
    scene.Receive(scene.machines[1].address, Login(1, "Eve"));
    StartMultiSession(scene, {});
    scene.Sell(2, "Bob");
    scene.Race(2, 10);
    StartMultiSession(scene, {&scene[0], &scene[2]});
    EXPECT_THAT(scene.Told(), ElementsAre(HasSubstr("player for simulator SimB"), HasSubstr("Eve credit"), HasSubstr("must be ready")));
    EXPECT_THAT(scene.Heard(0), IsEmpty());
    EXPECT_EQ(scene.Credit("Ann"), 600u);
}

TEST(Group, RacesAndEndsTogether)
{
    cVenueScene scene;
    StartThree(scene);
    EXPECT_THAT(scene.Heard(0), ElementsAre(testing::StartsWith("-server -PLAYERCOUNT 3 -PLAYERNUMBER 1 -conf 1 2 1 2 1 1 2 11 0")));
    EXPECT_THAT(scene.Heard(2), ElementsAre("-client 10.0.0.1 -PLAYERCOUNT 3 -PLAYERNUMBER 3 -conf 1 2 1 2 1 3 2 11 0 -NoCheckPoint "
                                            "-Time 900 -PlayerName P2 -FD_TYPE 2 -FD_PORT 25010 -Session Game"));
    EXPECT_EQ(Panel(scene, 1), "Race abs pause");

    SetGroupOption(scene, SIM_LAPS, 4, {});
    SetGroupOption(scene, SIM_DAMAGES, 1, {});
    EXPECT_THAT(scene.Heard(1), testing::Contains("option 1 4"));
    scene.Receive(scene.machines[1].address, Datagram(NET_REQUEST_CONFIG));
    EXPECT_THAT(scene.Heard(1), testing::Contains("option 1 4")) << "a game that was loading has not heard it";
    GroupCommand(scene, GROUP_PAUSE, {});
    // Letters of both cases are tried, and a key may mean nothing: these five add at most restart,
    // pause and abandon to the list at the end. The quit there is the one the operator agrees to.
    for (const char* key : {"n", "T", "g", "é", "x"})
        OnHotKey(scene, key);
    // An hour is more than any of the three players has left. If the jump counted as time raced,
    // the group would be over before the next check.
    scene.clock.SetForward(3600);       // as by a time server
    scene.Pass(1);
    scene.agrees = false;
    GroupCommand(scene, GROUP_QUIT, {});
    EXPECT_EQ(ListStateText(scene[0]) + ListStateText(scene[2]), "Race (H1)Race (C1)");

    scene.agrees = true;
    GroupCommand(scene, GROUP_QUIT, {});
    EXPECT_THAT(scene.Heard(2), ElementsAre("option 1 4", "pause", "restart", "pause", "abandon", "quit"));
    scene.Pass(15);
    EXPECT_THAT(GroupHosts(scene), IsEmpty());
}

TEST(Group, KeepsItsRulesWhileTheNextOneIsPrepared)
{
    cVenueScene scene;
    scene.Sell(0, "Ann");
    scene.Sell(1, "Bob");
    StartMultiSession(scene, {&scene[0], &scene[1]});
    scene.Pass(10);
    // A member of the running group stands for that group, and a simulator outside it for the
    // group being prepared. So the 4 goes to the racers, once now and once in answer to the config
    // request, while the 9 waits in the multiplayer slot.
    SetGroupOption(scene, SIM_LAPS, 4, {&scene[1]});
    SetGroupOption(scene, SIM_LAPS, 9, {&scene[2]});
    scene.Receive(scene.machines[1].address, Datagram(NET_REQUEST_CONFIG));
    EXPECT_THAT(scene.Heard(1), testing::AllOf(testing::Contains("option 1 4").Times(2), testing::Not(testing::Contains("option 1 9"))));
    EXPECT_EQ(scene[MULTIPLAYER_SLOT].options[SIM_LAPS], 9u);

    // Each game asks its panel again at every restart, and shows the same opponents.
    SetGroupOption(scene, SIM_DIFFICULTY, 1, {&scene[1]});
    for (const uint32_t member : {0, 1})
    {
        scene.Heard(member);
        scene.Receive(scene.machines[member].address, Datagram(NET_REQUEST_CONFIG));
        EXPECT_THAT(scene.Heard(member), testing::Contains("option 3 1")) << member;
    }
}

TEST(Group, NeitherHoldsNorHarmsThoseWhoHaveLeftIt)
{
    cVenueScene scene;
    StartThree(scene);
    scene.machines[1].gameRuns = false;
    scene.Pass(15);
    scene.Race(1, 10);
    GroupCommand(scene, GROUP_PAUSE, {});
    EXPECT_FALSE(scene.machines[1].paused);

    scene.machines[0].isOn = false;
    scene.Pass(25);
    EXPECT_EQ(Panel(scene, 2), "Race abs restart pause quit");
}

TEST(Machines, AreWokenUpdatedAndShutDown)
{
    cVenueScene scene;
    scene.venue->catalogue.cabinets[1].macAddress = {0x00, 0x11, 0x22, 0x33, 0x44, 0x55};
    PowerOnAll(scene);
    ASSERT_EQ(scene.wakeUps.size(), 3u);
    // Six bytes of 0xFF and then the hardware address sixteen times: 6 + 16 * 6 = 102. Byte k of
    // the address set above is k * 0x11, so at i = 8 the remainder 2 asks for 0x22.
    ASSERT_EQ(scene.wakeUps[1].size(), 102u);
    for (size_t i = 0; i < 102; ++i)
        EXPECT_EQ(scene.wakeUps[1][i], i < 6 ? 0xFF : i % 6 * 0x11);

    UpdateAll(scene);
    for (const bool agrees : {false, true})
        scene.agrees = agrees, ShutdownAll(scene);
    EXPECT_THAT(scene.Heard(1), ElementsAre("update", "shutdown"));
}
