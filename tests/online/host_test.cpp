// The game as the host of scripted guests.
#include "game/skin/skin_set.h"
#include "game/system/race_options.h"
#include "intuition/input/host_event.h"
#include "online/network_table.h"
#include "picasso/texture/texture.h"
#include "support/race_scope.h"
#include "vehicles/track/track.h"
#include "vision/scene/material.h"

// Plays the host's side of a network game on this machine against scripted guests. A test builds
// its own cNetworkTable, opens a game, admits guests, and may then start a race, in that order.
// Guests act by sending events and truck states, the host by menu choices and keys, and the table
// must run before the effect of what was sent is looked at. Results are read from the globals
// NetworkGame, GameLink and _GameBase and from the ranking that table.Order() spells out.
TEST(Host, ChecksEveryProposalItselfAndCountsEachVoterOnce)
{
    cNetworkTable table;
    table.Host();
    cRemote &bob = table.Admit("Bob"), &eve = table.Admit("Eve");
    // A reference to the live global, so the later expectations see the current counts without
    // fetching the vote again.
    const T_VOTE& vote = NetworkGame.vote;

    // The unary plus turns each enumerator into its integer, because a braced list in a range-for
    // must have a single element type, here that of 700u. None of the four may open a vote, and
    // only one brings Eve a chat line.
    for (const uint32_t refused : {+MENU_ACTION_LOBBY, +MENU_ACTION_FREE_RUN, +MENU_ACTION_OTHER_LEVEL, 700u})
        eve.Propose(refused);
    table.Run();
    EXPECT_FALSE(NetworkGame.isVoteOpen);
    EXPECT_EQ(eve.CountHeard(NET_EVENT_CHAT_TO_ALL), 1u);       // that this machine lacks the track

    eve.Propose(MENU_ACTION_RESTART);
    // The first value claims another voter each time. The expected single yes shows that the host
    // goes by the sender: Eve's proposal and her three answers together are one vote.
    for (const uint32_t claimed : {0, 1, 2})
        eve.Send(NET_EVENT_ANSWER_VOTE, {claimed, VOTE_YES});
    table.Run();
    // Eve proposed a restart, but the vote is kept as a start, since the game is still at the
    // preview. That makes a later MENU_ACTION_START the same proposal.
    EXPECT_EQ(std::tuple(std::string(vote.name), vote.voteId, vote.counts[VOTE_YES]), std::tuple("Eve", +MENU_ACTION_START, 1));
    EXPECT_EQ(GameLink.stage, STAGE_PREVIEW);

    // The same proposal again is a yes, also the host's while somebody loads.
    cRemote& max = table.Add("Max");
    max.JoinWith("Badger", "Green");
    ASSERT_TRUE(table.RunUntil([&] { return max.IsIn() && WaitsForLoaders(); }));
    EXPECT_TRUE(Game_DoMenuAction(Game_LocalPlayer(), MENU_ACTION_START));
    EXPECT_EQ(vote.counts[VOTE_YES], 2);

    // Anybody may change his mind, and back: a member who is away can't stop the evening then.
    for (const uint32_t choice : {VOTE_NO, VOTE_YES})
    {
        // A new answer replaces the old one: the yes count goes from 2 to 1 and back to 2, while
        // votesCast stays at 2.
        eve.Send(NET_EVENT_ANSWER_VOTE, {2, choice});
        table.Run();
        EXPECT_EQ(std::pair(vote.counts[VOTE_YES], vote.votesCast), std::pair(choice == VOTE_YES ? 2 : 1, 2));
    }

    // A vote without a time limit ends with its majority.
    max.Send(NET_EVENT_PLAYER_READY, {0});
    // Bob's proposal equals the open one and so is the third yes among four players, which is the
    // majority. Max has to be ready first, since the start waits for those who load.
    bob.Propose(MENU_ACTION_START);
    EXPECT_TRUE(table.RunUntil([] { return GameLink.stage == STAGE_RACE; }));
    EXPECT_EQ(table.Order(), "Ann, Bob, Eve, Max, ");
}

// Others look for races at one port of each machine.
TEST(Host, IsToldThatAnotherGameHereHasOpenedARace)
{
    cNetworkTable table;
    cUdpSocket    other;
    // Moves this game's own session to the next port, so that the other socket can take the one at
    // which races are looked for. The first attempt to open a game must then end in a message box
    // and leave the network flag clear.
    UDPSession.ReopenPort(SESSION_PORT + 1);
    ASSERT_TRUE(other.ListenUDPPort(SESSION_PORT));
    Choose({PAGE_NETWORK, PAGE_HOST, TEXT_OPEN_GAME});
    table.Run();
    ASSERT_TRUE(_GameBase.menu.box);
    EXPECT_FALSE(HasGameFlag(GAME_NETWORK));

    other.Close();
    table.game.Key(KEY_ENTER);
    // The Enter before this closes the box. The choice and the extra Enter then both arrive before
    // a picture is drawn, and only one of them may enter the race.
    ChooseAndAnswer(TEXT_OPEN_GAME, KEY_ENTER);     // pressed twice during one slow picture
    EXPECT_TRUE(table.RunUntil([] { return Game_CurrentPageId() == PAGE_BEFORE_RACE; }));
    table.Run();
    // Leaving removes one hook. Had the race been entered twice, a second "Remote cars" node would
    // remain in the list.
    Choose({GAME_TEXT_LEAVE});
    EXPECT_FALSE(FindNode(_GameBase.race.preMainTask->hooks.head, "Remote cars")) << "the race was entered twice, and left once";
}

TEST(Host, ALostVoteOrOneThatALeaverDecidesMakesRoomForTheNext)
{
    cNetworkTable table;
    table.Host();
    cRemote& bob = table.Admit("Bob");
    bob.Propose(MENU_ACTION_NEXT_LEVEL);
    ASSERT_TRUE(table.RunUntil([] { return NetworkGame.isVoteOpen; }));
    EXPECT_STREQ(NetworkGame.request.text, "Tarn") << "Bob's next one may be another";
    // A single step puts the question on the screen, but too recently for a click to count. After
    // the longer run below, the same choice is taken as a no.
    table.Run(1);
    Choose({TEXT_VOTE_NO});             // a click on what stood there just now
    table.Run();
    EXPECT_TRUE(NetworkGame.isVoteOpen);
    Choose({TEXT_VOTE_NO});
    table.Run();
    // With two players, one yes and one no can't become a majority, so the vote closes and the
    // game stays at the preview.
    EXPECT_FALSE(NetworkGame.isVoteOpen);
    EXPECT_EQ(GameLink.stage, STAGE_PREVIEW);

    // Tries repeatedly, as the host's proposal need not be accepted in the first moment after the
    // lost vote.
    ASSERT_TRUE(Eventually([] { return Game_DoMenuAction(Game_LocalPlayer(), MENU_ACTION_START); }));
    // Bob doesn't say goodbye, he just stops answering. Once the host has given him up, the host's
    // own yes is the majority of those left, and the race starts with Ann alone.
    bob.silent = true;
    EXPECT_TRUE(table.RunUntil([] { return GameLink.stage == STAGE_RACE; }, 1400));
    EXPECT_EQ(table.Order(), "Ann, ");
}

// A newcomer may get the proposer's slot.
TEST(Host, AProposalWhoseProposerLeavesIsThatOfTheOthersWhoAreForIt)
{
    cNetworkTable table;
    table.Host();
    cRemote &bob = table.Admit("Bob"), &eve = table.Admit("Eve");
    for (const char* undecided : {"Max", "Joe"})
        table.Admit(undecided);
    bob.Propose(MENU_ACTION_START);
    // Makes two yeses among five players, too few to decide. Eve's yes is what keeps the proposal
    // alive when Bob goes.
    eve.Send(NET_EVENT_ANSWER_VOTE, {0, VOTE_YES});
    table.Run();
    bob.Leave();
    bob.silent = true;
    const cRemote& newcomer = table.Admit("Lia");
    // Slot 2 is Eve's, after Ann in 0 and Bob in 1. If the proposal stayed with slot 1, it could
    // pass to Lia, who never voted for it.
    EXPECT_TRUE(table.RunUntil([&] { return newcomer.proposer == 2; }));
    EXPECT_TRUE(NetworkGame.isVoteOpen);
    // With Eve goes the last yes. The vote has to close rather than wait for Max, Joe and Lia, and
    // it must not start anything.
    eve.Leave();
    table.Run();
    EXPECT_FALSE(NetworkGame.isVoteOpen);
    EXPECT_EQ(GameLink.stage, STAGE_PREVIEW);
}

TEST(Host, TheDeadlinePlacesTheOthersByWhereTheyAreThen)
{
    cNetworkTable table;
    table.Host();
    cRemote &bob = table.Admit("Bob"), &eve = table.Admit("Eve");
    table.StartRace();

    // Of the run before; no time; without his laps; twice; and the host's word from a guest.
    bob.Send(NET_EVENT_FINISH_RACE, {1000}, NetworkGame.run - 1);
    bob.Send(NET_EVENT_FINISH_RACE, {0x7FFFFFFF});
    bob.Send(NET_EVENT_FINISH_RACE, {1000});
    // Lets the host see Eve's truck complete the race, which makes her 80000 believable. Her
    // second time, 70000, comes too late to replace it, and her word that the race has ended is
    // ignored.
    table.SeeFinish(eve);
    eve.Send(NET_EVENT_FINISH_RACE, {80000});
    eve.Send(NET_EVENT_FINISH_RACE, {70000});
    eve.Send(NET_EVENT_RACE_END, {0});
    table.Run();
    EXPECT_EQ(GameLink.networkStage, NETWORK_DEADLINE);
    EXPECT_EQ(table.Order(), "Eve 80000, Ann, Bob, ");

    // Bob's truck overtakes the host's, which stands.
    Game_SwitchCarToAutopilot(bob.Player(), true);
    ForgetCarStates();
    // The first finisher has set the deadline running. The race must still be open after 14 * 60
    // steps, and the results page has to come within 3 * 60 more. At 60 steps to a second that is
    // between 14 and 17 seconds.
    EXPECT_FALSE(table.RunUntil([] { return GameLink.networkStage == NETWORK_RACE_OVER; }, 14 * 60));
    EXPECT_TRUE(table.RunUntil([] { return Game_CurrentPageId() == PAGE_RESULTS; }, 3 * 60));
    EXPECT_EQ(table.Order(), "Eve 80000, Bob on his way, Ann on his way, ");

    // Nothing changes the result any more, and the next round starts in its order with its points.
    bob.Send(NET_EVENT_FINISH_RACE, {60000});
    table.Run(300);
    EXPECT_EQ(table.Order(), "Eve 80000, Bob on his way, Ann on his way, ");
    EXPECT_EQ(bob.CountHeard(NET_EVENT_RACE_END), 1u);
    table.StartRace();
    // Eve, who won, starts from position 0 and has 50 points. The host came third and has 34, so
    // the late finish that Bob sent has moved nobody.
    EXPECT_EQ(std::tuple(eve.Player()->startPosition, eve.Player()->totalPoints, Game_LocalPlayer()->totalPoints), std::tuple(0, 50u, 34u));
}

TEST(Host, ASeriesNextGridIsTheLastResultUntilTheyQualifyAnew)
{
    cNetworkTable table;
    Game_LocalPlayer()->rounds = 3;
    table.Host();
    cRemote &bob = table.Admit("Bob"), &eve = table.Admit("Eve");
    // The host has to see the truck finish before the message arrives, as he doesn't accept a time
    // for a truck that is still on its way.
    const auto finish = [&](cRemote& guest, uint32_t time)
    {
        table.SeeFinish(guest);
        guest.Send(NET_EVENT_FINISH_RACE, {time});
        table.Run();
    };
    const auto grid = []
    {
        std::string initials(CountMembers(), '-');
        // Writes the first letter of each running member's name at his place on the grid. Members
        // who sit out leave a dash at the end, and at() throws if a grid position lies beyond the
        // number of members.
        for (const T_NETWORK_MEMBER& member : NetworkGame.members)
            if (Game_IsInRun(member.player))
                initials.at(member.gridPosition) = *member.player->name;
        return initials;
    };
    table.StartRace();
    finish(eve, 80000);
    finish(bob, 90000);
    Game_AbandonRace();
    cRemote& late = table.Admit("Max");
    table.StartRace();
    // Eve won before Bob, the host gave up and is third, and Max, who wasn't in that race, is put
    // behind them.
    EXPECT_EQ(grid(), "EBAM");

    // What happens in a race that is begun again changes nothing.
    eve.Send(NET_EVENT_RACE_OVER, {RACE_MESSAGE_MOTOR});
    finish(late, 70000);
    // Begins the race anew before it has a result, so Max's 70000 and Eve's broken motor are
    // dropped and the grid remains that of the last finished race.
    table.Begin(STAGE_RACE);
    EXPECT_EQ(grid(), "EBAM");

    table.Begin(STAGE_QUALIFYING);
    // Gives the host a truck position to follow. The 10 * 60 steps after it are about ten seconds,
    // which makes the lap of 10000 ms credible.
    late.SendState(StateOf(late.Player()->car));
    table.Run(10 * 60);
    table.SeeFinish(late);
    late.Send(NET_EVENT_QUALIF_TIME, {10000});
    table.Run();
    eve.Send(NET_EVENT_SPECTATE, {1});
    table.Run();
    table.StartRace();
    // Max is first by his qualifying lap. Bob and Ann have no lap and keep their order from the
    // last result, and Eve only watches, hence the dash.
    EXPECT_EQ(grid(), "MBA-");

    // That was for this race alone, and a player who has watched it starts behind the others.
    finish(bob, 80000);
    finish(late, 90000);
    Game_AbandonRace();
    eve.Send(NET_EVENT_SPECTATE, {0});
    table.Run();
    // Bob and Max finished and Ann gave up, which gives B, M, A. Eve has no place in that result
    // and comes last, although she was first on the earlier grid.
    table.StartRace();
    EXPECT_EQ(grid(), "BMAE");
}

TEST(Host, IsOfferedTheNextOfSeveralRacesAlsoInArcade)
{
    cNetworkTable table;
    Choose({PAGE_NETWORK});
    Game_HostNetworkGame(Game_ChosenRace(Game_LocalPlayer()->categoryId, GAME_MODE_ARCADE));
    ASSERT_TRUE(table.RunUntil([] { return Game_CurrentPageId() == PAGE_BEFORE_RACE; }));
    cRemote& bob = table.Admit("Bob");
    table.StartRace();
    Game_AbandonRace();
    table.SeeFinish(bob);
    bob.Send(NET_EVENT_FINISH_RACE, {80000});
    // Giving up shows the host the results early, so the page alone doesn't prove that the race
    // has ended. Game_IsRaceOver() has to hold as well before a next race can be chosen.
    ASSERT_TRUE(table.RunUntil([] { return Game_CurrentPageId() == PAGE_RESULTS && Game_IsRaceOver(); }));
    Choose({TEXT_NEXT_RACE});
}

// Each event is on its own track, and a latecomer finds the present one. After the last the cup begins anew.
TEST(Host, RacesAChampionshipFromTrackToTrackWithOneTotal)
{
    cNetworkTable table;
    // The cup has two events, Ridge and then Tarn. It must be written and selected before Host()
    // is called, which opens the game with it.
    table.installation.Replace("Scripts/Levels/RidgeCup.ini", "[Event]\nLEVELS=Ridge,Tarn\n");
    _OnlineBase.championship = "RidgeCup";
    table.Host();
    cRemote&   bob    = table.Admit("Bob");
    // Runs one event that Bob wins: the host gives up, then Bob's truck is seen to finish and his
    // time is sent. It also checks that the track can't be changed during an event, nor the event
    // restarted once it has counted.
    const auto finish = [&]
    {
        table.StartRace();
        EXPECT_FALSE(Game_IsActionAllowed(MENU_ACTION_NEXT_LEVEL));
        table.game.Key(KEY_ESCAPE);
        Choose({TEXT_GIVE_UP, "OK"});
        table.SeeFinish(bob);
        bob.Send(NET_EVENT_FINISH_RACE, {80000});
        ASSERT_TRUE(table.RunUntil([] { return Game_CurrentPageId() == PAGE_RESULTS && Game_IsRaceOver(); }));
        EXPECT_FALSE(Game_IsActionAllowed(MENU_ACTION_RESTART)) << "it is counted";
        table.Run();        // time to read
    };
    const auto goOn = [&](cLabel label)
    {
        Choose({std::move(label)});
        // The host's choice is only a proposal. With two players it needs Bob's yes as well, and
        // Bob must report himself ready after the change of track.
        bob.Send(NET_EVENT_ANSWER_VOTE, {0, VOTE_YES});
        ASSERT_TRUE(table.RunUntil([] { return GameLink.stage == STAGE_PREVIEW; }));
        bob.Send(NET_EVENT_PLAYER_READY, {0});
        table.Run();
    };
    const auto event = [] { return std::tuple(std::string(TextOf(_GameBase.level.name)), _GameBase.race.series.eventIndex); };
    finish();
    goOn(TEXT_NEXT_RACE);
    EXPECT_EQ(event(), std::tuple("Tarn", 1));
    // The description that the session offers carries the event's index too. From this a latecomer
    // can tell which track of the cup is being driven.
    EXPECT_EQ(UDPSession.GameDescription().race.further[SETTING_EVENT], 1);
    const uint32_t forWinner = bob.Player()->totalPoints;
    EXPECT_GT(forWinner, 0u);
    finish();
    EXPECT_EQ(bob.Player()->startPosition, 0u) << "he won the first race";
    // Bob won both events, so his total in the ranking is twice what the first win brought him.
    // The total has to survive the change of track.
    EXPECT_EQ(_GameBase.race.order.points.entries[0].value, 2 * forWinner);
    goOn(TEXT_AGAIN);
    // After Tarn there is no further event, so the same vote leads back to Ridge with index 0. The
    // points are cleared by the time that race starts.
    EXPECT_EQ(event(), std::tuple("Ridge", 0));
    table.StartRace();
    EXPECT_EQ(bob.Player()->totalPoints, 0u);
}

TEST(Host, NobodyWhoComesLateLeavesOrPausesKeepsTheRaceFromEnding)
{
    cNetworkTable table("-NUMAI 2");
    table.Host();
    cRemote &winner = table.Admit("Bob"), &killed = table.Admit("Eve"), &wrecked = table.Admit("Max"), &quitter = table.Admit("Joe");
    _GameBase.system.config.finishDeadline = 200;
    table.StartRace();
    // Lia comes after the start and is no part of this run. Her time of 1000 would win, but she
    // must not appear in the order at all.
    cRemote& late = table.Admit("Lia");
    table.SeeFinish(late);
    table.SeeFinish(winner);
    late.Send(NET_EVENT_FINISH_RACE, {1000});
    winner.Send(NET_EVENT_FINISH_RACE, {80000});
    wrecked.Send(NET_EVENT_RACE_OVER, {12345});
    wrecked.Send(NET_EVENT_RACE_OVER, {RACE_MESSAGE_MOTOR});
    quitter.Send(NET_EVENT_ABANDON, {});
    table.Run(150);
    EXPECT_FALSE(Game_IsInRun(late.Player()));

    table.game.Key(KEY_ESCAPE);
    winner.silent = killed.silent = true;
    // Of six members the two silent ones are dropped, which leaves Ann, Max, Joe and Lia. The host
    // is in his pause menu all this time, and his truck must go on covering distance.
    ASSERT_TRUE(table.RunUntil([] { return CountMembers() == 4; }, 1400));
    EXPECT_GT(Game_LocalPlayer()->car->autopilot.mRaceTotLen, 200.0f) << "a paused truck drives on";
    EXPECT_EQ(GameLink.networkStage, NETWORK_DEADLINE);
    cRemote& later = table.Admit("Tom");        // not in the place of one who has left

    // The host was the last whose result was still open. His giving up ends the race at once,
    // without waiting for the deadline. Bob keeps his time and first place although he has left.
    Choose({TEXT_GIVE_UP, "OK"});
    EXPECT_EQ(GameLink.networkStage, NETWORK_RACE_OVER);
    EXPECT_THAT(table.Order(),
                testing::AllOf(testing::StartsWith("Bob 80000, "), testing::HasSubstr("Eve out"), testing::HasSubstr("Max out"),
                               testing::HasSubstr("Joe out"), testing::Not(testing::HasSubstr("Lia"))));
    table.Run();
    EXPECT_THAT(wrecked.tables, testing::Contains(TABLE_OUT)) << "all show the same order of those who are out";

    // The next race waits for a player who comes at the results. A latecomer's truck is loaded in the background.
    cRemote& last = table.Add("Kim");
    last.JoinWith("Badger", "Green");
    ASSERT_TRUE(table.RunUntil([&] { return last.IsIn() && last.Player(); }));
    EXPECT_FALSE(Game_DoMenuAction(Game_LocalPlayer(), MENU_ACTION_START));
    last.Propose(MENU_ACTION_START);
    ASSERT_TRUE(table.RunUntil([] { return NetworkGame.isVoteOpen; }));
    // Together with Kim's own proposal this is four yeses among six members. The majority is
    // there, yet the start still waits until Kim reports that she is ready.
    for (cRemote* guest : {&wrecked, &late, &later})
        guest->Send(NET_EVENT_ANSWER_VOTE, {0, VOTE_YES});
    table.Run();
    last.Send(NET_EVENT_PLAYER_READY, {0});
    ASSERT_TRUE(table.RunUntil([&] { return Game_IsInRun(late.Player()); }));
    EXPECT_TRUE(Game_IsInRun(last.Player()));
    // The five are Max, Joe, Lia, Tom and Kim. Bob and Eve must have left no entries behind.
    EXPECT_EQ(CountListEntries(&_GameBase.players.network), 5u);
}

TEST(Host, KeepsTheDifficultyThatTheDeskHasSetSinceHeOpenedTheGame)
{
    cNetworkTable table;
    table.Host();
    SessionLink.setRaceOption(LAUNCH_OPTION_DIFFICULTY, 2);
    // Loading a level sets up the race again and must not fall back to the difficulty with which
    // the game was opened. Option value 2 shows up as 100 in GameLink.
    ChangeLevel("Ridge");
    EXPECT_EQ(GameLink.difficulty, 100u);
}

TEST(Host, SendsHisRaceToTheAccountWhenHeFinishes)
{
    cNetworkTable table;
    table.Host();
    table.Admit("Bob");
    table.StartRace();
    // Static, because the lambda below has no captures and so could not use an ordinary local
    // variable.
    static const T_PLAYER* sent = nullptr;
    _GameBase.players.exchangeSoon = [](const T_PLAYER* player) { sent = player; };
    cRaceScope::Finish(cRaceScope::Truck(), 80000);
    EXPECT_EQ(sent, Game_LocalPlayer());
}

TEST(Host, WinsAgainstWhoHasLeftButNothingAlone)
{
    // The table is built inside the loop, so that the second case starts without anything from the
    // first.
    for (const bool hasRival : {false, true})
    {
        cNetworkTable table("-NUMAI 2");
        table.Host();
        if (hasRival)
            table.Admit("Bob");
        table.StartRace();
        if (hasRival)
            table.remotes[0].Leave();
        table.Run();
        Game_PlayerFinished(Game_LocalPlayer(), 0, 80000);
        _GameBase.race.lastResult.raceTime = 80000;     // by his own machine
        Game_LeaveRace();
        const T_CATEGORY_CONFIG& career = *Game_LocalPlayer()->categoryConfig;
        // Alone, neither the entry nor the win counts. With a rival who left during the race both
        // count once, although he was gone before the finish.
        EXPECT_EQ(std::pair(career.racesEntered, career.racesWon), std::pair(uint32_t{hasRival}, uint32_t{hasRival}));
    }
}

// Two could restart it under the third, each with the key that he pressed last.
TEST(Host, EnterAtTheResultsIsForNoNewRaceWhileOthersDrive)
{
    cNetworkTable table;
    table.Host();
    cRemote& bob = table.Admit("Bob");
    table.Admit("Eve");
    table.StartRace();
    // While others still drive, Enter at the results must neither open a vote nor add a yes to
    // Bob's. The expected pairs are (false, 0) and then (true, 1), where the 1 is Bob's own.
    for (const bool isProposed : {false, true})
    {
        if (isProposed)
            bob.Propose(MENU_ACTION_RESTART);
        table.Run();
        OpenMenuPage(PAGE_RESULTS);
        table.Run();
        table.game.Key(KEY_ENTER);
        table.Run();
        EXPECT_EQ(std::pair(NetworkGame.isVoteOpen, NetworkGame.vote.counts[VOTE_YES]), std::pair(isProposed, int32_t{isProposed}));
        Game_CloseMenuPages();
    }
    // Removes Bob's proposal, so that the vote expected below can only come from the Enter pressed
    // after the race has ended.
    ResetVote();
    OpenMenuPage(PAGE_RESULTS);
    table.Run();
    Game_NetworkRaceEnd();
    table.Run();
    table.game.Key(KEY_ENTER);
    EXPECT_TRUE(NetworkGame.isVoteOpen) << "on the next one";
}

TEST(Host, WhoHasGivenUpWatchesTheOthersUntilTheEnd)
{
    cNetworkTable table("-NUMAI 2");
    table.Host();
    cRemote &bob = table.Admit("Bob"), &eve = table.Admit("Eve");
    table.StartRace();
    // Points to the live view, so reading its car later shows whom the picture follows at that
    // moment: first Bob, then Eve once Bob has left.
    const T_XGAME_HANDLER* view = _GameBase.views.handlers[0];
    table.game.Key(KEY_ESCAPE);
    EXPECT_EQ(FrontPage().ChosenRow()->Hint(), Game_Text(TEXT_RACE_GOES_ON));
    Choose({TEXT_GIVE_UP, "OK"});
    EXPECT_EQ(view->car, bob.Player()->car) << "rather than a computer's truck";
    bob.Leave();
    table.Run();
    EXPECT_EQ(view->car, eve.Player()->car);

    Choose({TEXT_RESUME});
    table.game.Key(KEY_ESCAPE);
    EXPECT_EQ(Game_CurrentPageId(), PAGE_PAUSE) << "from the results there is no way back to the picture";
    EXPECT_EQ(FrontPage().ChosenRow()->Hint(), Game_Text(TEXT_DRIVES_NEXT));
    table.SeeFinish(eve);
    eve.Send(NET_EVENT_FINISH_RACE, {80000});
    EXPECT_TRUE(table.RunUntil([] { return Game_CurrentPageId() == PAGE_RESULTS; }));
}

// The host's truck has lost that time to the others, and his lap is no better for it.
TEST(Host, CountsTheTimeInWhichHisMachineStoodStill)
{
    cNetworkTable table;
    table.Host();
    table.Admit("Bob");
    table.StartRace();
    table.Run(60);
    const cRaceState& race   = Game_LocalPlayer()->car->race;
    const int32_t     before = race.mRaceTime;
    // The clock jumps by five seconds without a picture in between. The single step after it must
    // add all of that to the race time, give or take two frames.
    cSteppedClock::Step(5000);
    table.Run(1);
    EXPECT_NEAR(race.mRaceTime - before, 5000, 2 * FRAME_PERIOD);
}

// The host is told a time at which the truck was still on its way, and counts his own.
TEST(Host, BelievesNoFinishBeforeTheTruckIsThere)
{
    cNetworkTable table;
    table.Host();
    cRemote& bob = table.Admit("Bob");
    table.StartRace();
    // Bob claims a finish after 1 ms while his truck still stands at the start. The claim is kept
    // out of the order until the truck has been seen to finish.
    bob.Send(NET_EVENT_FINISH_RACE, {1});
    table.Run(10 * 60);
    bob.SendState(StateOf(bob.Player()->car));
    table.Run();
    EXPECT_EQ(table.Order(), "Ann, Bob, ");

    table.SeeFinish(bob);
    table.Run();
    // By then about 10 * 60 steps have passed, so the host's own count is a little over 10000 ms.
    // That is what stands in the ranking, not the 1 that Bob sent.
    EXPECT_THAT(table.Order(), testing::MatchesRegex("Bob 10[0-9]{3}, Ann, "));

    // Nor a qualifying lap.
    SetUpRun(STAGE_QUALIFYING);
    bob.SendState(StateOf(bob.Player()->car));
    bob.Send(NET_EVENT_QUALIF_TIME, {1});
    table.Run(10 * 60);
    const T_RANK_ENTRY& best = _GameBase.race.order.bestValues.entries[0];
    EXPECT_EQ(best.player, nullptr);
    // Remembers how many tables Bob has had so far, so that the last check can tell a newly sent
    // one from these.
    const size_t tables = bob.CountHeard(NET_ANSWER_PLAYER_ENTRIES);
    table.SeeFinish(bob);
    table.Run();
    EXPECT_EQ(best.player, bob.Player());
    EXPECT_NEAR(best.value, 10000.0, 1000.0);
    EXPECT_TRUE(bob.Player()->car->flags & DYNOBJ_AUTOPILOT) << "he drives on without being timed";
    EXPECT_TRUE(table.RunUntil([&] { return bob.CountHeard(NET_ANSWER_PLAYER_ENTRIES) > tables; })) << "from him the others hear it";
}

// A pause holds his truck and its clock; the host's holds the clocks of all trucks here, while the others drive on.
TEST(Host, CountsNoPauseInAQualifyingLap)
{
    constexpr uint32_t pause = 10000, step = 50;        // milliseconds
    cNetworkTable      table;
    table.Host();
    const cRemote& bob = table.Admit("Bob");
    SetUpRun(STAGE_QUALIFYING);
    cCar*               car   = bob.Player()->car;
    const T_TRACK*      track = car->autopilot.mainTrack;
    float               aside;
    const T_TRACK_INFO* start = FindClosestTrackPoint(car->body->mQ, track, &aside);
    for (const bool hostPauses : {false, true})
    {
        T_SEEN_RACE seen;
        uint32_t    time  = 0;
        // Moves the truck along the track one unit at a time, 50 ms for each. The first 200 units
        // thus take 10000 ms, as long as the pause itself.
        const auto  drive = [&](float from, float to)
        {
            for (; from < to; from += 1)
            {
                cSteppedClock::Step(step);
                time += step;
                car->race.mRaceTime = hostPauses ? 0 : static_cast<int32_t>(time);
                WatchRace(&seen, car, FindPointAtDistance(track, start, from)->position, time, 0);
            }
        };
        drive(0, 200);
        // Can be read only after the first stretch, in which the truck crosses the line and its
        // lap begins.
        const auto began = static_cast<uint32_t>(seen.firstLapBegan);
        cSteppedClock::Step(pause);
        time += pause;
        // Drives on past the start by 100 units, which closes the lap. A pause that was counted
        // would make the time 10000 ms too long, whoever had paused.
        drive(200, track->length + 100);
        seen.reportedFinish = time - began - pause;
        EXPECT_EQ(TakeSeenFinish(&seen, car), time - began - pause) << hostPauses;
    }
}

TEST(Host, WaitsHalfAMinuteForWhoLoadsAndForWhoSendsNoTruck)
{
    cNetworkTable table;
    table.Host();
    _OnlineBase.isDirectStart = true;
    table.Admit("Bob");
    table.Add("Eve").JoinWith("Badger", "Green");

    // A venue's customer tries his wheel's buttons meanwhile.
    _GameBase.system.style = STYLE_VENUE;
    table.Run();
    for (const uint16_t key : {KEY_ENTER, KEY_UP, KEY_ENTER, KEY_LEFT, KEY_PAGE_DOWN, KEY_ESCAPE})
        table.game.Key(key);
    // Eve joins but never reports that she is ready. The start waits for her for more than 25
    // seconds, but for less than 35.
    EXPECT_FALSE(table.RunUntil([] { return GameLink.stage == STAGE_RACE; }, 25 * 60));
    // Max comes while the wait is running and must not prolong it. The order shows that the race
    // starts with Ann and Bob only.
    table.Add("Max").JoinWith("Badger", "Green");
    EXPECT_TRUE(table.RunUntil([] { return GameLink.stage == STAGE_RACE; }, 10 * 60));
    EXPECT_EQ(table.Order(), "Ann, Bob, ");
    // Bob is in the race but has sent no truck state, so the countdown is held as well, for more
    // than 35 seconds and less than 45.
    EXPECT_FALSE(table.RunUntil([] { return !HasGameFlag(GAME_COUNTDOWN); }, 35 * 60));
    EXPECT_TRUE(table.RunUntil([] { return !HasGameFlag(GAME_COUNTDOWN); }, 10 * 60));

    // Nor does he end the race for all later on.
    table.game.Key(KEY_ESCAPE);
    ASSERT_EQ(Game_CurrentPageId(), PAGE_PAUSE);
    EXPECT_EQ(std::ranges::count(FrontPage().Rows(), std::string(Game_Text(GAME_TEXT_LEAVE)), &cPageRow::Label), 0);
}

TEST(Host, WithServerStartsThoughSomebodyComesAndGoesAllTheTime)
{
    cNetworkTable table;
    Game_HostAtOnce(Game_ChosenRace(), 4);
    ASSERT_TRUE(table.RunUntil([] { return Game_CurrentPageId() == PAGE_BEFORE_RACE; }));
    EXPECT_EQ(NetworkGame.description.maxPlayers, 4u);
    _GameBase.system.config.startDelay = 30;
    table.Admit("Bob");
    const auto hasStarted = [] { return GameLink.stage == STAGE_RACE; };
    // A visitor stays for at most 9 * 60 steps. If each arrival began the start delay anew, the
    // race would not have started after the four visits.
    for (int visit = 0; visit < 4 && !hasStarted(); ++visit)
    {
        cRemote& guest = table.Admit("Eve");
        table.RunUntil(hasStarted, 9 * 60);
        guest.Leave();
        guest.silent = true;
        table.Run();
    }
    EXPECT_TRUE(hasStarted());
}

TEST(Host, ShowsNoLossOfARatingThatTheServerDoesNotKnowYet)
{
    cNetworkTable table;
    table.Host();
    const cRemote& bob  = table.Admit("Bob");
    const auto     hear = [&](uint32_t rating)
    {
        TakeRatings(UDPSession.GetSessionId(), {{.name = "Bob", .rating = rating}});
        return Game_NameWithRating(bob.Player());
    };
    EXPECT_EQ(hear(1500), "Bob 1500");
    // A rating of 0 means that none is known, so the last one stays. Taken as a number, it would
    // show a loss of 1500. The later 1525 is compared with the first 1500, hence +25.
    EXPECT_EQ(hear(0), "Bob 1500");
    EXPECT_EQ(hear(1500), "Bob 1500");
    EXPECT_EQ(hear(1525), "Bob 1525 (+25)");
}

TEST(Host, WhatAPeerWritesIsOnlyEverShown)
{
    cNetworkTable table;
    table.Host();
    table.StartRace();
    // The name holds format specifiers, a line break and a byte that is not valid UTF-8. The
    // specifiers must appear literally in the chat, and the other two are left out.
    cRemote& eve = table.Add("%s\n\xFF%n");
    eve.JoinWith("..\\..\\Anvil", "..\\Red");
    ASSERT_TRUE(table.RunUntil([] { return CountMembers() == 2; }));
    EXPECT_THAT(NetworkGame.chat.back().text, testing::StartsWith("%s%n drives"));
    // The names with path parts fit no car here, so the player is given one that the game knows.
    EXPECT_TRUE(Game_IsKnownCar(PlayerInSlot(1)->objConfig->name));

    // A repeated Enter comes from a key that is still held down, perhaps for driving, and must not
    // open the chat line.
    table.game.Key(KEY_ENTER, QUALIFIER_REPEATED);
    EXPECT_EQ(GameLink.inputHold, 0u);
    table.game.Key(KEY_ENTER);
    table.game.Type("Hé");
    PostUtf8Key(0x43F, QUALIFIER_KEYBOARD | QUALIFIER_DOWN, 'g');       // as a Russian types it
    table.game.Type("!!");
    // The two backspaces remove the two exclamation marks. The second is a repeat, which counts
    // while typing, unlike the repeated Enter that may not open the line.
    table.game.Key(KEY_BACKSPACE);
    table.game.Key(KEY_BACKSPACE, QUALIFIER_REPEATED);
    table.game.Key(KEY_ENTER);
    EXPECT_EQ(std::pair(NetworkGame.chat.back().text, GameLink.inputHold.load()), std::pair(std::string("Héп"), 0u));
    EXPECT_TRUE(table.RunUntil([&] { return eve.CountHeard(NET_EVENT_CHAT_TO_ALL) == 1; }));
}

TEST(Host, WhoDrivesWithEnterChatsWithTheOtherOne)
{
    constexpr uint8_t  SCAN_ENTER = 0x1C, SCAN_PAD_ENTER = 0x9C;
    constexpr uint16_t ELEMENTS[BINDING_ELEMENTS] = {SCAN_ENTER, NO_ELEMENT, NO_ELEMENT};
    cNetworkTable      table;
    table.Host();
    table.StartRace();
    T_DEVICE_MAPPER* mapper = FindDeviceMapper(CAR_MAPPER);
    BindControl(mapper, FindDeviceBinding(mapper, "Keyboard", 0), nullptr, IOCMD_ACCELERATE, ELEMENTS);
    // Both keys arrive as KEY_ENTER, so the game has to look at which scan code is held. The main
    // Enter accelerates and must leave the chat shut, while the one on the number pad opens it.
    for (const auto& [key, hold] : {std::pair{SCAN_ENTER, 0u}, {SCAN_PAD_ENTER, +HOLD_CHAT}})
    {
        table.game.Hold(key);
        table.Run();
        table.game.Key(KEY_ENTER);
        EXPECT_EQ(GameLink.inputHold, hold);
        table.game.Hold(key, false);
    }
}

TEST(Host, IsAskedWhetherHeWantsToEndTheRaceForTheOthers)
{
    cNetworkTable table;
    table.Host();
    _GameBase.players.options |= OPTION_CONFIRM_QUIT;
    for (const bool isAlone : {true, false})
    {
        if (!isAlone)
            table.Admit("Bob");
        EXPECT_THAT(QuestionAt(GAME_TEXT_LEAVE), testing::HasSubstr(Game_Text(isAlone ? GAME_TEXT_REALLY_LEAVE : GAME_TEXT_LEAVE_FOR_ALL)));
    }
}

// The latecomers' trucks are loaded in the background, each for another race.
TEST(Host, AsksEveryLatecomerForHisPaint)
{
    cNetworkTable table("-NUMAI 2");
    table.Host();
    table.Begin(STAGE_RACE);
    for (const char* name : {"Bob", "Eve"})
    {
        const cRemote& late = table.Admit(name, "Anvil", "Painted");
        // A latecomer isn't in the present race, so another one is begun to bring his truck in.
        // The second guest shows that the asking works again after the first.
        table.Begin(STAGE_RACE);
        EXPECT_TRUE(table.RunUntil([&] { return late.skinsAsked > 0; })) << name;
    }
}

TEST(Host, GivesItsSkinToWhoAsksAndWearsTheOneThatComes)
{
    cNetworkTable table;
    table.Host();
    cRemote&           bob = table.Admit("Bob");
    const T_OBJCONFIG* own = Game_LocalPlayer()->objConfig;
    const auto ask = [&](const char* skin) { bob.session.RequestCustomData(HOST_SLOT, 0, own->name, skin); };
    // A name with a path in it gets no answer. The two equal requests after it get one picture
    // between them.
    ask("..\\Badger_Black");
    ask(TextOf(own->skin));
    ask(TextOf(own->skin));
    ASSERT_TRUE(table.RunUntil([&] { return !bob.skinsReceived.empty(); }));
    EXPECT_GT(bob.skinsReceived[0].size(), 300'000u);
    table.Run(60);
    EXPECT_EQ(bob.skinsReceived.size(), 1u) << "an answer for each request would keep the host from his race";

    // The paint shop has saved another picture since.
    const std::filesystem::path pictures = table.installation.Resource("Textures/Skins");
    const char*                 picture  = TextOf(FindVehicleSkin(own->name, TextOf(own->skin))->picture);
    std::filesystem::remove(pictures / picture);
    // Puts another picture under the same file name. The skin's name hasn't changed, so an answer
    // kept from the first request would send the old bytes.
    std::filesystem::copy_file(pictures / "Badger_Black.tex", pictures / picture);
    ask(TextOf(own->skin));
    ASSERT_TRUE(table.RunUntil([&] { return bob.skinsReceived.size() == 2; }));
    EXPECT_NE(bob.skinsReceived[1], bob.skinsReceived[0]);

    RemoveResource(CreateSkinResource(FindVehicleSkinSet("Anvil"), "Painted"));        // the host's own, of the same name
    // Two guests share a name, a car and a skin name. Received skins are therefore stored under a
    // name that ends in the sender's index, which also keeps them apart from the host's own
    // "Painted".
    cRemote &eve = table.Add("Eve"), &other = table.Add("Eve");
    eve.skin     = bob.skinsReceived[0];
    // Only the first 1000 bytes of the picture. The entry for this guest is still made, but it
    // never gets a texture.
    other.skin   = eve.skin.substr(0, 1000);
    for (cRemote* remote : {&eve, &other})
        remote->JoinWith("Anvil", "Painted");
    const auto receivedFrom = [](const cRemote& remote)
    {
        return FindVehicleSkin("Anvil", ("AA_SKIN_Eve_Painted_" + std::to_string(remote.session.GetOwnIndex())).c_str());
    };
    ASSERT_TRUE(table.RunUntil([&] { return receivedFrom(eve) && receivedFrom(other); }));
    const T_PLAYER*  player = PlayerInSlot(static_cast<uint32_t>(eve.session.GetOwnIndex()));
    const T_TEXTURE* worn   = FindModelMaterial(player->car->model, "body")->slots[SLOT_DIFFUSE];
    EXPECT_EQ(worn, receivedFrom(eve)->received);
    EXPECT_EQ(worn->width, 512);
    EXPECT_TRUE(HasCardTexture(worn->card));
    EXPECT_EQ(receivedFrom(other)->received, nullptr);
    EXPECT_EQ(bob.skinsReceived.size(), 2u);

    // Leaving removes the skins that came from guests, and the guests must learn within five steps
    // that the game is gone.
    Choose({GAME_TEXT_LEAVE});
    EXPECT_EQ(receivedFrom(eve), nullptr);
    EXPECT_EQ(Game_CurrentPageId(), PAGE_NETWORK);
    EXPECT_TRUE(table.RunUntil([&] { return !bob.IsIn(); }, 5));
}
