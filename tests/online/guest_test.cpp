// The game as the guest of a scripted host.
#include <mutex>
#include <set>

#include "game/system/race_options.h"
#include "online/network_table.h"
#include "support/lossy_link.h"

namespace
{
// What Bob offers unless a test says otherwise. "Bob's" is also the label of the row that is
// chosen in the list. The 7 in race is what GameLink.laps has to be later, and as EXTRA_DAMAGE is
// the only flag, network collisions are off.
CMBGameDesc5 Description(const char* level = "Ridge", uint8_t maxPlayers = 4)
{
    CMBGameDesc5 game{.flags = EXTRA_DAMAGE, .maxPlayers = maxPlayers, .category = 4, .gameMode = GAME_MODE_NETWORK, .race = {1, 3, 7}};
    game.SetName("Bob's");
    game.SetName2(level);
    return game;
}

// Lets Bob host the game and the guest choose it on the network page. A table that has a remote
// already keeps the first one as the host, so a test can add Bob beforehand or call this again for
// the next game. It doesn't check that the guest got in: tests of a refusal use it too, and look
// at the box that is left behind.
cRemote& JoinFromTheList(cNetworkTable& table, const CMBGameDesc5& game)
{
    cRemote& host = table.remotes.empty() ? table.Add("Bob") : table.remotes.front();
    host.session.HostGame(game, "Bob");
    host.session.Client(HOST_SLOT).SetText2("Badger");
    Game_OpenNetworkPage();
    Choose({TEXT_REFRESH});
    table.Run(5);
    Choose({"Bob's"});
    table.Run();
    return host;
}

// Takes the guest from the lobby into the race. After their number the places follow in threes of
// slot, place and points: Bob starts from 0 and the guest from 1, both without points. They go
// ahead of the stage, which brings him to the track.
void BeginRace(cRemote& host)
{
    host.Send(NET_EVENT_START_POS, {2, 0, 0, 0, 1, 1, 0});
    host.Send(NET_ANSWER_UB_MODE, {0, STAGE_RACE}, 5);
}

std::mutex  logLock;    // the session's thread writes while a level loads
std::string logged;
// The lambdas given to SetPrintfPipe capture nothing, so they find the remote here. They clear
// this before the remote acts, so that it does so once, even if its action writes to the log.
cRemote*    speaker;    // while the game loads his level

void KeepLine(const char* line)
{
    const std::lock_guard guard(logLock);
    logged += line;
}

// Gives what was written since the last call and forgets it. Otherwise a box could pass on the
// text of an earlier one, as with "Elsewhere", which is refused twice in the same test.
std::string TakeLog()
{
    const std::lock_guard guard(logLock);
    return std::exchange(logged, "");
}

// Reads the box, answers it, and gives the page below it.
uint32_t PageAfterBox(const std::string& text)
{
    EXPECT_NE(_GameBase.menu.box, nullptr) << text;
    EXPECT_THAT(TakeLog(), testing::HasSubstr(text));
    // A box doesn't take a key that comes right after it has opened, as the case of the silent
    // host shows, so it gets some time before the Enter.
    cGameScope::Pass(30);
    cGameScope::Key(KEY_ENTER);
    EXPECT_FALSE(Game_IsLevelLoaded() || HasGameFlag(GAME_NETWORK));
    return Game_CurrentPageId();
}
}

TEST(Guest, IsToldWhyHeCannotJoinOrStay)
{
    cNetworkTable table;
    SetPrintfPipe(KeepLine);
    cRemote& host = JoinFromTheList(table, Description("Ridge", 1));
    EXPECT_EQ(PageAfterBox(Game_Text(GAME_TEXT_RACE_FULL)), PAGE_NETWORK);
    // Now there are four places, but nobody refreshes the list. The first choice is still refused
    // by what the list knew; the second, after the box, gets in.
    host.session.HostGame(Description(), "Bob");
    Choose({"Bob's"});
    table.Run();
    EXPECT_EQ(PageAfterBox(Game_Text(GAME_TEXT_RACE_FULL)), PAGE_NETWORK);
    Choose({"Bob's"});
    table.Run();
    EXPECT_TRUE(HasGameFlag(GAME_NETWORK)) << "a place is free, and the list has found out by itself";
    Choose({GAME_TEXT_LEAVE});
    // Ridge is installed, as the other joins show, but the host may send a name only: a path to it
    // counts as a level that isn't there.
    JoinFromTheList(table, Description("..\\Levels\\Ridge"));
    EXPECT_EQ(PageAfterBox("\"..\\Levels\\Ridge\", which isn't installed"), PAGE_NETWORK);

    JoinFromTheList(table, Description());
    CNetObjectMTU newTrack(NET_EVENT_NEW_TRACK);
    WriteRecord(&newTrack, Description("Elsewhere"));
    newTrack.WriteU32(0);
    host.session.SendForward(newTrack, TO_ALL);
    table.Run();
    EXPECT_EQ(PageAfterBox("\"Elsewhere\", which isn't installed"), PAGE_NETWORK);
    EXPECT_STREQ(TextOf(Game_LocalPlayer()->categoryConfig->event), "Ridge");
    const cSound* menuMusic = _GameBase.audio.musics->GetMember(MUSIC_MENU);
    EXPECT_EQ(_GameBase.audio.music, menuMusic);

    // As "-CLIENT" begins: without a page or music.
    Game_CloseMenuPages();
    Game_StopMusic();
    Game_JoinNetworkGame(Description("Elsewhere"), "");
    EXPECT_EQ(PageAfterBox("\"Elsewhere\", which isn't installed"), PAGE_NETWORK);
    EXPECT_EQ(_GameBase.audio.music, menuMusic);

    JoinFromTheList(table, Description());
    host.session.SendToOthers(CNetObjectMTU(NET_REQUEST_KICK_CLIENT));
    table.Run();
    EXPECT_EQ(PageAfterBox(Game_Text(TEXT_SENT_AWAY)), PAGE_NETWORK);

    JoinFromTheList(table, Description());
    host.silent = true;
    ASSERT_TRUE(table.RunUntil([] { return _GameBase.menu.box != nullptr; }, 11 * 60));
    // One frame that lasts a second must not use up the time in which the box ignores keys. Enter
    // and Escape come at once, and PageAfterBox must still find the box and close it with a later
    // Enter.
    const uint32_t frameTime = MainLoop.displayFrameTime.exchange(1'000'000);       // microseconds: a race has been closed
    table.game.Key(KEY_ENTER);
    MainLoop.displayFrameTime = frameTime;
    table.game.Key(KEY_ESCAPE);         // both were meant for his truck
    EXPECT_EQ(PageAfterBox(Game_Text(TEXT_HOST_LOST)), PAGE_NETWORK);

    Step(TEXT_WHERE, 1);
    Fill(TEXT_ADDRESS, " ");
    EXPECT_STREQ(Game_MasterBrowserName(), _GameBase.system.init.masterBrowser) << "a blank behind the address";
    table.Run(6 * 60);
    EXPECT_EQ(_GameBase.menu.notice, +TEXT_BROWSER_SILENT);
    EXPECT_EQ(_GameBase.menu.box, nullptr) << "it would take the keys that correct the address";
    EXPECT_TRUE(Game_ShowsNotice());
    OpenMenuPage(PAGE_TRUCK);
    EXPECT_FALSE(Game_ShowsNotice()) << "of the list, on a page above it";
    SetPrintfPipe(nullptr);
}

TEST(Guest, IsToldThatTheHostHasLeftWhileHeLoaded)
{
    cNetworkTable table;
    speaker = &table.Add("Bob");
    SetPrintfPipe([](const char* line)
    {
        KeepLine(line);
        // The line is written while the level loads, so Bob leaves at a moment when the guest is
        // busy. The box has to come all the same.
        if (strstr(line, "All Objects init") && speaker)
            std::exchange(speaker, nullptr)->Leave();
    });
    _ExecBase.debugLevel = 3;
    JoinFromTheList(table, Description());
    EXPECT_EQ(PageAfterBox(Game_Text(TEXT_HOST_LOST)), PAGE_NETWORK);
    SetPrintfPipe(nullptr);
}

// Or he would race another number of laps than the others in his group.
TEST(Guest, HearsWhatTheLaunchManagerChangesWhileHeLoads)
{
    cNetworkTable table;
    speaker                   = &table.Add("Bob");
    SessionLink.remoteAddress = speaker->address;
    SetPrintfPipe([](const char* line)
    {
        CNetObjectMTU change(NET_REQUEST_LM_OPTION);
        change.WriteU32(LAUNCH_OPTION_LAPS);
        change.WriteU32(4);
        if (strstr(line, "All Objects init") && speaker)
            std::exchange(speaker, nullptr)->session.SendTo(TestAddress(), UDPSession.GetPort(), change);
    });
    _ExecBase.debugLevel = 3;
    JoinFromTheList(table, Description());
    // The option's 4 means five laps. Bob's description says 7, so the 5 can only come from the
    // change, and the rest of the loading must not put the 7 back.
    EXPECT_EQ(GameLink.laps, 5u);
    SetPrintfPipe(nullptr);
}

// By it those behind the same router reach him.
TEST(Guest, KnowsTheAddressThatHisMachineHasGotSinceTheStart)
{
    cNetworkTable    table;
    // Comes after the table, whose session began under another address. Opening the page has to
    // make it look again.
    const cAsMachine elsewhere(9);
    Game_OpenNetworkPage();
    EXPECT_EQ(UDPSession.GetLocalNetwork().address, TestAddress(9));
}

// Else the player could neither leave nor end the program.
TEST(Guest, LoadsOneTrackAtATimeHoweverManyTheHostSends)
{
    cNetworkTable table;
    cRemote&      host = JoinFromTheList(table, Description());
    SetPrintfPipe(KeepLine);
    _ExecBase.debugLevel = 3;
    size_t loaded = 0;
    // Counts the tracks loaded in one frame by their line in the log, which is then emptied for
    // the next frame.
    table.eachFrame = [&]
    {
        size_t inPass = 0;
        for (size_t at = 0; (at = logged.find("Received Network config", at)) != std::string::npos; ++at)
            ++inPass;
        EXPECT_LE(inPass, 1u);
        loaded += inPass;
        logged.clear();
    };
    // All five go out before another frame runs, so they wait together. None may be dropped
    // either: in the end five have been loaded, one per frame at most.
    for (int copy = 0; copy < 5; ++copy)
    {
        CNetObjectMTU newTrack(NET_EVENT_NEW_TRACK);
        WriteRecord(&newTrack, Description());
        newTrack.WriteU32(0);
        host.session.SendForward(newTrack, TO_ALL);
    }
    EXPECT_TRUE(table.RunUntil([&] { return loaded == 5; }));
    SetPrintfPipe(nullptr);
}

TEST(Guest, HearsOfWhoComesAfterHimAndVotesWithTheButtonOnAPage)
{
    cNetworkTable table;
    cRemote&      host = JoinFromTheList(table, Description());
    host.Send(NET_ANSWER_PLAYER_ENTRIES, {TABLE_MEMBER_STATES, 0});
    table.Add("Eve").session.JoinGame({.publicAddress = TestAddress(2), .publicPort = SESSION_PORT}, {.name = "Eve", .vehicle = "Badger"});
    ASSERT_TRUE(table.RunUntil([] { return CountMembers() == 3; }));
    ASSERT_EQ(NetworkGame.chat.size(), 1u);
    EXPECT_EQ(NetworkGame.chat.front().text, "Eve has joined.");

    host.Propose(MENU_ACTION_START);
    ASSERT_TRUE(table.RunUntil([] { return NetworkGame.isVoteOpen; }));
    Choose({MENU_ACTION_START});        // as if he had been about to propose it himself
    // Choosing what is already proposed goes to the host as a proposal too, while the vote key
    // sends an answer.
    EXPECT_TRUE(table.RunUntil([&] { return host.CountHeard(NET_EVENT_PROPOSE_VOTE) == 1; }));
    table.game.Key(GAME_KEY_VOTE);
    EXPECT_TRUE(table.RunUntil([&] { return host.CountHeard(NET_EVENT_ANSWER_VOTE) == 1; }));

    // The host waits for Eve, so the vote that is won stays in sight.
    host.Send(NET_ANSWER_PLAYER_ENTRIES, {TABLE_MEMBER_STATES, 1, 3, 1});
    // With this yes the vote is won. Member 3 is Eve, and as long as her state is 1 the vote stays
    // open; the entry with 0 ends the waiting, and it closes.
    host.Send(NET_EVENT_ANSWER_VOTE, {1, VOTE_YES});
    table.Run();
    EXPECT_TRUE(NetworkGame.isVoteOpen);
    host.Send(NET_ANSWER_PLAYER_ENTRIES, {TABLE_MEMBER_STATES, 1, 3, 0});
    EXPECT_TRUE(table.RunUntil([] { return !NetworkGame.isVoteOpen; }));
}

// The row that he was on is greyed, and the nearest one is a yes to what came in between.
TEST(Guest, IsNotCountedForAProposalThatComesWhileHeMakesAnother)
{
    cNetworkTable table;
    CMBGameDesc5  game = Description();
    game.flags |= EXTRA_VOTE_FREE_RUN | EXTRA_VOTE_QUALIFYING;
    // All have to agree, so Bob's proposal isn't carried by his own voice and is still open when
    // the guest presses Enter.
    game.race.further[SETTING_MAJORITY] = 100;
    cRemote& host                       = JoinFromTheList(table, game);
    GoToRow(MENU_ACTION_QUALIFYING);

    host.Propose(MENU_ACTION_START);
    ASSERT_TRUE(table.RunUntil([] { return ChosenLabel() == cLabel(MENU_ACTION_START); }));
    table.game.Key(KEY_ENTER);
    table.game.Key(KEY_ESCAPE);
    EXPECT_FALSE(HasGameFlag(GAME_NETWORK)) << "to leave he needs to read no row";
    // Time for a message to arrive. As the test before this shows, a choice of the open proposal
    // would reach the host as NET_EVENT_PROPOSE_VOTE.
    table.Run();
    EXPECT_EQ(host.CountHeard(NET_EVENT_PROPOSE_VOTE), 0u);
}

// In the lobby, and over the race that ends with his line. There the control task hasn't read his Enter yet.
TEST(Guest, WhoChatsStillDrivesWithHisPad)
{
    constexpr uint8_t SCAN_ENTER = 0x1C;
    cNetworkTable     table("", {{.name = "Pad", .kind = ControllerKind::Pad}});
    const auto        drivesWith = [] { return std::string(Game_GetPlayerDevice(Game_LocalPlayer())->name); };
    // Ends a line of chat while Enter is still down. The posted message closes the line at once,
    // and the control task finds the held key only in the next Run. There it must not pass for a
    // wish to drive with the keyboard, which would take the pad from him.
    const auto        write      = [&table](const char* line)
    {
        table.game.Type(line);
        table.game.Hold(SCAN_ENTER);
        PostKeyMessage(KEY_ENTER, QUALIFIER_KEYBOARD | QUALIFIER_DOWN);
        RefreshDisplay();
        EXPECT_EQ(NetworkGame.chat.back().text, line);
    };
    Game_OfferPlayerDevice(Game_LocalPlayer(), "Pad");
    cRemote& host = JoinFromTheList(table, Description());
    Choose({TEXT_CHAT});
    write("gg");
    table.Run();
    table.game.Hold(SCAN_ENTER, false);
    EXPECT_EQ(drivesWith(), "Pad");

    BeginRace(host);
    table.Run();
    host.Send(NET_EVENT_START_RACE, {5, 3});
    table.Run(60);
    table.game.Key(KEY_ENTER);
    Game_PlayerFinished(Game_LocalPlayer(), 0, 95000);
    host.Send(NET_EVENT_RACE_END, {0});
    table.Run();
    ASSERT_EQ(Game_CurrentPage(), nullptr);
    write("Oh no");
    ASSERT_TRUE(table.RunUntil([] { return Game_CurrentPageId() == PAGE_RESULTS; }));
    table.Run();
    EXPECT_EQ(drivesWith(), "Pad");
}

TEST(Guest, TakesTheHostsQualifyingTimes)
{
    cNetworkTable table;
    cRemote&      host = JoinFromTheList(table, Description());
    SetUpRun(STAGE_QUALIFYING);
    // After the table's name come the number of entries and then pairs of member and value.
    // Members count from 1 here, so 1 is the host, unlike the slots in NET_EVENT_START_POS, which
    // begin at 0.
    host.Send(NET_ANSWER_PLAYER_ENTRIES, {TABLE_QUALIFYING, 1, 1, 80000});
    table.Run();
    const T_RANK_ENTRY& best = _GameBase.race.order.bestValues.entries[0];
    EXPECT_EQ(std::pair(best.player, best.value), std::pair(PlayerInSlot(HOST_SLOT), 80000u));

    // What he says of another's last.
    host.Send(NET_ANSWER_PLAYER_ENTRIES, {TABLE_QUALIFYING, 1, 1, 81000});
    table.Run();
    // 81000 is slower than the 80000 before, so a table that kept the better time would fail here.
    // As a reference, best shows the new entry.
    EXPECT_EQ(best.value, 81000u);
}

// Also after a race in which he had the first opponent's own paint.
TEST(Guest, SeesTheOpponentsInTheTrucksThatTheOthersSee)
{
    cNetworkTable table;
    const auto    opponent = []
    {
        const T_PLAYER* driver = FirstOf(_GameBase.players.computer);
        return driver->car ? std::string(TextOf(driver->objConfig->car)) + " " + TextOf(driver->objConfig->skin) : "";
    };
    // Driving alone, he takes the paint that the first opponent would have, and the opponent gets
    // another. In a network game the local player is a different one on each machine, so that rule
    // would show each of them another truck: there the opponent keeps Badger Silver.
    Game_SetPlayerCar(Game_LocalPlayer(), "Badger");
    ASSERT_TRUE(Game_SetPlayerSkinByName(Game_LocalPlayer(), "Silver"));
    Game_LocalPlayer()->computerDrivers = 1;
    ASSERT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false));
    EXPECT_THAT(opponent(), testing::AllOf(testing::Ne(""), testing::Ne("Badger Silver")));
    Game_LeaveRace();
    JoinFromTheList(table, Description());
    EXPECT_EQ(opponent(), "Badger Silver");
}

// Or they would brake before every bend, and be pulled along at the pace that they have on the host's machine.
TEST(Guest, SeesTheOpponentsDriveByTheHostsDifficulty)
{
    cNetworkTable table;
    CMBGameDesc5  hard;
    T_RACE_SETUP  race = Game_ChosenRace();
    race.difficulty    = 100;
    Game_FillGameDescription(race, 2, &hard);
    hard.SetName("Bob's");
    JoinFromTheList(table, hard);
    EXPECT_EQ(GameLink.difficulty, 100u);
    // The host's 100 goes to GameLink. The guest's own setting is still 50, so the host's can't be
    // saved as his.
    EXPECT_EQ(Game_LocalPlayer()->difficulty, 50);
}

// Whatever the file of the players was in the course of the race, a start that finds it there leads to his own choices.
TEST(Guest, FindsHisOwnChoicesAfterAPowerCutAtAnyMoment)
{
    const auto file    = [](const cGameInstallation& installation) { return installation.User("Default", "Sessions/Game/AppHVNConfig.icfg"); };
    const auto choices = []
    {
        const T_RACE_SETUP race = Game_ChosenRace();
        return std::tuple(race.categoryId, race.mode, race.event, race.laps, race.rounds, race.difficulty, race.computerDrivers, race.extras);
    };
    std::set<std::string> saved;
    // Outlives the block below, which has to end the first game before the next ones start from
    // its files.
    decltype(choices())   own;
    {
        // The later starts don't get these options, so there his choices can only come from the
        // file.
        cNetworkTable table("-MODE 5 -DIFFICULTY 1");
        own             = choices();
        // Reads the file in each frame, as a power cut at that moment would leave it. The set
        // keeps equal contents once; an empty text means that there was no file.
        table.eachFrame = [&] { saved.insert(std::filesystem::exists(file(table.installation)) ? cGameInstallation::Read(file(table.installation)) : ""); };
        cRemote& host   = JoinFromTheList(table, Description("Tarn"));
        BeginRace(host);
        table.Run(60);
        Game_PlayerFinished(Game_LocalPlayer(), 0, 95000);
        host.Send(NET_EVENT_RACE_END, {0});
        host.Send(NET_ANSWER_PLAYER_ENTRIES, {TABLE_FINISH, 3, 1, 80000, 99, 81000, 2, 95000});
        ASSERT_TRUE(table.RunUntil([] { return Game_CurrentPageId() == PAGE_RESULTS; }));
        table.Run();
        host.Send(NET_EVENT_NEW_TRACK, {0});
        table.Run();
    }
    saved.erase("");        // before the first time
    EXPECT_GE(saved.size(), 1u) << "the race was saved at its results";
    for (const std::string& content : saved)
    {
        const cGameInstallation installation;
        std::filesystem::create_directories(std::filesystem::path(file(installation)).parent_path());
        cGameInstallation::Write(file(installation), content);
        const cGameScope game(installation);
        EXPECT_EQ(choices(), own);
    }
}

TEST(Guest, KeepsHisCareerWithAHostWhoInventsRaces)
{
    cNetworkTable            table;
    cRemote&                 host   = JoinFromTheList(table, Description());
    const T_CATEGORY_CONFIG& career = *Game_LocalPlayer()->categoryConfig;
    // Three races that nobody drives: start, end and result are all sent before another frame
    // runs. Each race has its own number, which goes with its messages.
    for (uint32_t run = 1; run <= 3; ++run)
    {
        host.Send(NET_EVENT_START_POS, {2, 0, 0, 0, 1, 1, 0}, run);
        host.Send(NET_ANSWER_UB_MODE, {0, STAGE_RACE}, run);
        host.Send(NET_EVENT_RACE_END, {0}, run);
        host.Send(NET_ANSWER_PLAYER_ENTRIES, {TABLE_FINISH, 2, 1, 80000, 2, 81000}, run);
        table.Run();
        EXPECT_EQ(table.Order(), "Bob's 80000, Ann 81000, ");
    }
    Game_SaveGameConfig();
    EXPECT_EQ(std::tuple(career.racesEntered, career.racesWon, career.rating), std::tuple(0u, 0u, 1499u));
}

TEST(Guest, RacesByTheHostsRulesTakesHisResultAndGetsHisOwnChoicesBack)
{
    cNetworkTable table;
    cRemote&      host = JoinFromTheList(table, Description());
    ASSERT_EQ(Game_CurrentPageId(), PAGE_BEFORE_RACE);
    // In threes again: Bob has place 1 and 40 points, the guest place 0 and 50. The guest is still
    // expected on 1, because the computer's truck is put before him and moves him back by one.
    host.Send(NET_EVENT_START_POS, {2, 0, 1, 40, 1, 0, 50});
    host.Send(NET_EVENT_NEXT_ROUND, {1});
    host.Send(NET_ANSWER_UB_MODE, {0, STAGE_RACE}, 5);
    table.Run();
    const T_PLAYER* player = Game_LocalPlayer();
    EXPECT_EQ(std::tuple(GameLink.laps, HasRaceOption(RACE_DAMAGE), HasRaceOption(RACE_NETWORK_COLLISIONS)), std::tuple(7u, true, false));
    EXPECT_EQ(std::tuple(player->startPosition, player->totalPoints), std::tuple(1, 50u)) << "behind the computer's truck";

    table.Run(12 * 60);
    EXPECT_TRUE(HasGameFlag(GAME_COUNTDOWN)) << "the host's truck isn't there yet";
    host.Send(NET_EVENT_START_RACE, {5, 3});
    table.Run();
    EXPECT_FALSE(HasGameFlag(GAME_COUNTDOWN));

    // The guest's own finish came too late for the host. The results wait until he has written his line.
    table.game.Key(KEY_ENTER);
    table.game.Type("Oh no");
    Game_PlayerFinished(Game_LocalPlayer(), 0, 95000);
    host.Send(NET_EVENT_RACE_END, {0});
    // Three pairs of member and time. Nobody has the number 99, so its 81000 must not show up in
    // the order. The guest's value is 0x7F000000, which is shown as being on his way: the host's
    // word counts, not the 95000 of his own machine.
    host.Send(NET_ANSWER_PLAYER_ENTRIES, {TABLE_FINISH, 3, 1, 80000, 99, 81000, 2, 0x7F000000});
    table.Run();
    EXPECT_EQ(Game_CurrentPage(), nullptr);
    table.game.Key(KEY_ENTER);
    ASSERT_TRUE(table.RunUntil([] { return Game_CurrentPageId() == PAGE_RESULTS; }));
    table.game.Key(KEY_ESCAPE);         // of a pad, whose driver looks back
    table.Run();
    EXPECT_EQ(table.Order(), "Bob's 80000, Ann on his way, ");
    ASSERT_EQ(Game_CurrentPageId(), PAGE_RESULTS);

    Choose({GAME_TEXT_LEAVE});
    EXPECT_EQ(std::tuple(player->laps, player->computerDrivers, player->mode, player->netId), std::tuple(1, 0, GAME_MODE_RACE, -1));
    // Five frames are too few for the host to miss him by his silence, so he must have said that
    // he goes.
    EXPECT_TRUE(table.RunUntil([&] { return host.session.GetClientCount() == 1; }, 5));
}

// The guest has heard of their leaving before the host, who has still given them all a place.
TEST(Guest, StandsWhereTheHostSeesHimThoughOthersHaveJustLeft)
{
    cNetworkTable table;
    cRemote&      host = JoinFromTheList(table, Description());
    // Slot 2 is nobody's any more, but its place is the last on the grid. With that taken, no
    // computer's truck can come in and move the guest back. He keeps the 1 that he was given,
    // whereas the test before this moves him from 0 to 1.
    host.Send(NET_EVENT_START_POS, {3, 0, 0, 0, 1, 1, 0, 2, MAX_RACERS - 1, 0});
    host.Send(NET_ANSWER_UB_MODE, {0, STAGE_RACE}, 5);
    table.Run();
    EXPECT_EQ(Game_LocalPlayer()->startPosition, 1) << "there is no place for the computer's truck";
}

TEST(Guest, GoesWhenTheHostDoesHoweverLongTheLineIs)
{
    constexpr uint32_t FRAMES_TO_THE_START = 4 * (1000 / FRAME_PERIOD + 1);     // from the first light's end
    cNetworkTable      table;
    cRemote&           host = JoinFromTheList(table, Description());
    cLossyLink         link({.delay = 150}, cSteppedClock::Now);
    table.eachFrame                     = [&] { link.Deliver(); };
    // Forgets the pings from before the slow line, by which the host would seem nearer than he is.
    // The 100 frames below give time for new ones.
    UDPSession.Client(HOST_SLOT).pings = {};
    BeginRace(host);
    table.Run(100);
    for (int copy = 0; copy < 4; ++copy)
        host.SendState(StateOf(PlayerInSlot(HOST_SLOT)->car));

    host.Send(NET_EVENT_START_RACE, {1, 3});
    // 150 ms are nine frames at 60 a second. Counted from the arrival of the message, the start
    // would come that much late. It has to fall between two frames too early and three too late,
    // so the delay must have been taken off.
    EXPECT_FALSE(table.RunUntil([] { return !HasGameFlag(GAME_COUNTDOWN); }, FRAMES_TO_THE_START - 2));
    EXPECT_TRUE(table.RunUntil([] { return !HasGameFlag(GAME_COUNTDOWN); }, 5));
}

TEST(Guest, FinishesHisLineWhereverTheOthersTakeHimMeanwhile)
{
    enum { TO_THE_RACE, TO_ITS_PAUSE, TO_ANOTHER_TRACK };
    for (const int way : {TO_THE_RACE, TO_ITS_PAUSE, TO_ANOTHER_TRACK})
    {
        cNetworkTable table;
        cRemote&      host = JoinFromTheList(table, Description());
        Choose({TEXT_CHAT});
        table.game.Type("Good lu");
        if (way == TO_ANOTHER_TRACK)
        {
            CNetObjectMTU newTrack(NET_EVENT_NEW_TRACK);
            WriteRecord(&newTrack, Description());
            newTrack.WriteU32(0);
            host.session.SendForward(newTrack, TO_ALL);
        }
        else
            BeginRace(host);
        table.Run();
        // The half line stays in NetworkGame.typed but lets go of the keys, or he couldn't drive.
        // To go on with it he opens the chat again, by Enter in the race and by the button on a
        // page, and "ck" completes it.
        EXPECT_EQ(GameLink.inputHold, 0u);
        if (way == TO_ITS_PAUSE)
            table.game.Key(KEY_ESCAPE);
        if (way == TO_THE_RACE)
            table.game.Key(KEY_ENTER);
        else
            Choose({TEXT_CHAT});
        table.game.Type("ck");
        table.game.Key(KEY_ENTER);
        EXPECT_TRUE(table.RunUntil([&] { return host.CountHeard(NET_EVENT_CHAT_TO_ALL) == 1; }));
        EXPECT_EQ(std::pair(NetworkGame.chat.back().text, NetworkGame.typed.Text()), std::pair(std::string("Good luck"), std::string()));
    }
}

TEST(Guest, IsToldThatHisPointsGoWithHim)
{
    CMBGameDesc5 championship = Description("RidgeCup");
    championship.gameMode     = GAME_MODE_CHAMPIONSHIP;
    for (const CMBGameDesc5& game : {Description(), championship})
    {
        cNetworkTable table;
        cRemote&      host = JoinFromTheList(table, game);
        _GameBase.players.options |= OPTION_CONFIRM_QUIT;
        // There are no points to lose yet, so this is the plain question. Once a race has begun it
        // has to name the points, in a single race as in a championship.
        EXPECT_THAT(QuestionAt(GAME_TEXT_LEAVE), testing::HasSubstr(Game_Text(GAME_TEXT_REALLY_LEAVE))) << "before the first round";
        BeginRace(host);
        table.Run();
        table.game.Key(KEY_ESCAPE);
        EXPECT_THAT(QuestionAt(GAME_TEXT_LEAVE), testing::HasSubstr(Game_Text(GAME_TEXT_LEAVE_POINTS)));
    }
}

TEST(Guest, DrivesWhenHisVoteComesAfterTheStart)
{
    cNetworkTable table;
    BeginRace(JoinFromTheList(table, Description()));
    table.Run();
    // Both were meant for the page that has just gone. Enter would otherwise open the chat line,
    // which holds his input while the others drive off; a second later it may do so.
    table.game.Key(KEY_ENTER);
    table.game.Click(300, 300);
    EXPECT_EQ(GameLink.inputHold, 0u);
    EXPECT_FALSE(Game_IsMenuOpen());

    const std::string line(79, 'a');
    table.Run(60);
    table.game.Key(KEY_ENTER);
    // 79 letters and one é are 80 characters, and the other two are dropped. In UTF-8 an é has two
    // bytes, so a cut at the wrong byte would leave half of one.
    table.game.Type((line + "ééé").c_str());
    table.game.Key(KEY_ENTER);
    EXPECT_EQ(NetworkGame.chat.back().text, line + "é") << "nobody could read more";
}

TEST(Guest, WhoOnlyWatchesSeesTheResultToo)
{
    for (const bool onPage : {true, false})
    {
        cNetworkTable table;
        cRemote&      host = JoinFromTheList(table, Description());
        // Only the host gets a place, so the guest comes to the pause page as a spectator.
        host.Send(NET_EVENT_START_POS, {1, 0, 0, 0});
        host.Send(NET_ANSWER_UB_MODE, {0, STAGE_RACE}, 5);
        host.Send(NET_ANSWER_PLAYER_ENTRIES, {TABLE_OUT, 1, 1, 0x7F000000}, 5);
        table.Run(90);
        EXPECT_EQ(Game_CurrentPageId(), PAGE_PAUSE);
        EXPECT_EQ(table.Order(), "Bob's out, ") << "before he came";

        // The spectator types on the page, or over the race. On the results page his Enter would propose the next one.
        Choose({onPage ? cLabel(TEXT_CHAT) : cLabel(TEXT_RESUME)});
        if (!onPage)
            table.game.Key(KEY_ENTER);
        table.game.Type("Well done");
        host.Send(NET_EVENT_RACE_END, {0});
        host.Send(NET_EVENT_RACE_STATE, {NETWORK_RACE_OVER, 0});
        // The results hold back while he is writing, on the page as over the race. His Enter has
        // to end the line first, and then they come.
        table.Run();
        EXPECT_NE(Game_CurrentPageId(), PAGE_RESULTS);
        table.game.Key(KEY_ENTER);
        table.Run();
        ASSERT_FALSE(NetworkGame.chat.empty());
        EXPECT_EQ(NetworkGame.chat.back().text, "Well done");
        EXPECT_EQ(Game_CurrentPageId(), PAGE_RESULTS);

        Choose({TEXT_REPLAY});
        table.Run();
        table.game.Key(KEY_ESCAPE);
        table.Run();
        EXPECT_EQ(Game_CurrentPageId(), PAGE_RESULTS);
        EXPECT_NE(_GameBase.views.handlers[0]->car, Game_LocalPlayer()->car) << "which isn't in the race";

        // Only once: from there he may go on looking.
        Game_CloseMenuPages();
        table.Run();
        EXPECT_EQ(Game_CurrentPage(), nullptr);
    }
}
