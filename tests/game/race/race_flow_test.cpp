// From the lights to the results, in every mode.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/system/race_options.h"
#include "support/race_scope.h"

namespace
{

// For reading only; a test that must change the race writes to _GameBase.race itself.
const T_GAME_RACE& Race = _GameBase.race;

// One character for each lamp, with its state as the index: 0 is dark, 1 red and 2 green.
std::string Lights()
{
    std::string lights;
    for (const uint8_t light : GameLink.countdown.lights)
        lights += "-RG"[light];
    return lights;
}

// Gives 0 where nothing is stored. The kind chooses both the record that is looked for and the
// field that is read from it.
uint32_t RecordOf(const char* level, T_RECORD_KIND kind, uint32_t keys = 0)
{
    const T_RECORD_ENTRY* entry = Game_FindBestRecord({.level = level, .kind = kind, .keys = keys, .laps = 1});
    return !entry ? 0 : kind == RECORD_TIME ? entry->result.raceTime : entry->result.score;
}

std::filesystem::path RecordFile(const cGameInstallation& installation)
{
    return installation.User("Default", "Sessions/Game/AppQDLRecords_Default.ini.crf");
}

// Counts the times that the front end is asked for its page over the race.
struct T_RESULTS_SPY
{
    // The hook stays in place after the object is gone, which the static count allows for. Each
    // new spy starts the count at 0 again; within the life of one spy the races add up.
    T_RESULTS_SPY()
    {
        count = 0;
        _GameBase.system.init.openResults = [](t_Window*) { ++count; };
    }
    static inline int count;
};

// --- The start

TEST(Countdown, FourRedLightsThenGreenAndAPauseStopsIt)
{
    cRaceScope               race({.mode = GAME_MODE_ARCADE});
    std::vector<std::string> seen = {Lights()};
    uint32_t                 heldFrames = 0;
    for (int frame = 0; frame < 1400; ++frame)
    {
        if (frame == 100)
        {
            // At 16 milliseconds a frame the clock stands at 100 * 16 = 1600, and the 200 frames
            // of the pause add nothing.
            Game_SetPause(PAUSE_ON);
            race.Drive(200);
            EXPECT_EQ(Race.clock, 1600u);
            Game_SetPause(PAUSE_OFF);
        }
        // Counted before the frame is run, so the frame that ends the countdown still belongs to
        // it.
        heldFrames += HasGameFlag(GAME_COUNTDOWN);
        Game_RunControlFrame();
        if (Lights() != seen.back())
            seen.push_back(Lights());
    }
    EXPECT_THAT(seen, testing::ElementsAre("R-------", "RR------", "RRR-----", "RRRR----", "GGGGGGGG", "--------"));
    EXPECT_EQ(heldFrames, 316u);
    // The truck's own time begins when the countdown is over: 1084 frames make 17344 milliseconds.
    EXPECT_EQ(race.Truck()->race.mRaceTime, (1400 - 316) * 16);
}

TEST(Countdown, ANetworkRaceWaitsForEveryPlayersCar)
{
    cRaceScope race({.mode = GAME_MODE_ARCADE, .opponents = 1});
    T_PLAYER*  other = Game_CreateNewPlayer(&_GameBase.players.network, "Other", 4, 0);
    other->car = race.Trucks()[0];
    GameLink.flags |= GAME_NETWORK;
    _GameBase.players.options |= OPTION_NO_COUNTDOWN;       // which is for his own races
    // The countdown is set up afresh for the network race. The 900 frames that follow are far more
    // than the 316 it takes otherwise, so it is the other car that holds it at four red lights.
    Game_RearmCountdown();
    race.Drive(900);
    EXPECT_EQ(Lights(), "RRRR----");
    other->car->body->mFlags |= BODY_REMOTE;
    race.Drive(1);
    EXPECT_FALSE(HasGameFlag(GAME_COUNTDOWN));
    GameLink.flags &= ~GAME_NETWORK;
}

// --- Pause

TEST(Pause, EscapeReachesARaceThatWasStartedDirectly)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "-TRACK 1 -NUMAI 0");
    game.Key(KEY_ESCAPE, QUALIFIER_REPEATED);
    EXPECT_FALSE(Game_IsPaused()) << "held since the pause before";
    game.Key(KEY_ESCAPE);
    EXPECT_TRUE(Game_IsPaused());
}

TEST(Pause, ANetworkRaceGoesOnWithTheAutopilotAtTheWheel)
{
    cRaceScope race({.mode = GAME_MODE_ARCADE, .laps = 9});
    // The 330 frames outlast the 316 of the countdown, and nine laps keep the race from ending
    // during the test.
    race.Drive(330);
    race.Truck()->race.mOnLap = 1;
    GameLink.flags |= GAME_NETWORK;
    EXPECT_TRUE(Game_SetPause(PAUSE_TOGGLE));
    race.Drive(180);
    EXPECT_GT(race.Truck()->ForwardSpeed(), 3.0f);
    EXPECT_FALSE(Game_SetPause(PAUSE_TOGGLE));
    race.Drive(1);
    EXPECT_FALSE(race.Truck()->autopilotDrives);

    // The truck may be backing off from something.
    cCar* truck = race.Truck();
    race.Hold(SCAN_UP);
    for (const bool automatic : {true, false})
    {
        Game_LocalPlayer()->helps.automaticGearbox = automatic;
        Game_SetPause(PAUSE_ON);
        truck->autopilot.mState = AUTOPILOT_REVERSING;
        truck->autopilot.mStateCnt = 0;
        SetCarSpeed(truck, -3);
        race.Drive(30);
        // Makes sure that the truck is really going backwards when the player takes over;
        // otherwise the check below could hold without any change of direction.
        ASSERT_LT(truck->ForwardSpeed(), -2.0f);
        Game_SetPause(PAUSE_OFF);
        race.Drive(180);
        EXPECT_GT(truck->ForwardSpeed(), 0.0f) << (automatic ? "automatic" : "manual");
    }

    // A qualifying is held, and he goes on in his own gear.
    GameLink.stage                  = STAGE_QUALIFYING;
    // Set by hand before the pause. No autopilot drives during this one, so going on must leave
    // the gear alone, unlike in the race above.
    truck->drivetrain.gearbox.mGear = GEAR_REVERSE;
    Game_SetPause(PAUSE_ON);
    race.Drive(30);
    Game_SetPause(PAUSE_OFF);
    EXPECT_EQ(truck->drivetrain.gearbox.mGear, GEAR_REVERSE);
    GameLink.stage = STAGE_RACE;
    GameLink.flags &= ~GAME_NETWORK;

    // Only the laps after this one will be all his own, and count though they are slower.
    for (const auto& [time, best] : {std::pair{70000u, 0u}, {75000u, 75000u}, {76000u, 75000u}, {74000u, 74000u}})
    {
        // The autopilot had a part in the lap of 70000, so nothing is pending after it. Then 75000
        // counts, 76000 changes nothing, and 74000 takes its place.
        race.FinishLap(race.Truck(), time);
        EXPECT_EQ(Race.pendingLaps[0].raceTime, best) << time;
    }
}

TEST(Pause, KeepsLapRecords)
{
    cRaceScope race({.laps = 3});
    race.Truck()->race.mOnLap = 1;
    race.FinishLap(race.Truck(), 75000);
    // So far the lap is only pending; opening the menu is what stores it and writes the file.
    EXPECT_FALSE(exists(RecordFile(race)));
    Game_TogglePauseMenu();
    EXPECT_EQ(RecordOf("Ridge", RECORD_TIME), 75000u);
    EXPECT_TRUE(exists(RecordFile(race)));      // the machine may be turned off before he drives on
}

TEST(Pause, HoldsARaceWhileItsWindowIsAway)
{
    cRaceScope race({.stage = STAGE_FREE_RUN});
    race.Drive(10);
    EXPECT_FALSE(Game_IsPaused());
    MainLoop.windowActive = 0;
    race.Drive(10);
    EXPECT_TRUE(Game_IsPaused());
    MainLoop.windowActive = 1;
    race.Drive(10);
    EXPECT_TRUE(Game_IsPaused()) << "the player goes on when he is ready";
}

TEST(PendingAction, OneThatAnotherTaskLeftIsRunWithTheNextPicture)
{
    cRaceScope race({.stage = STAGE_FREE_RUN});
    race.Drive(10);
    // This alone leaves the stage as it is; the change comes with the restart that follows.
    Game_BeginRaceNow();
    EXPECT_EQ(GameLink.stage, STAGE_FREE_RUN);
    Game_RequestRestart();
    EXPECT_EQ(GameLink.stage, STAGE_RACE);

    race.Drive(400);
    // Written straight into the field, as another task would do it. The 400 frames before have
    // taken the clock off 0, so a 0 afterwards proves the restart.
    _GameBase.race.pendingAction = ACTION_RESTART;
    race.Pass();
    EXPECT_EQ(Race.clock, 0u);

    // With the option set, quitting would ask first, and the level would still be loaded at the
    // next check.
    _GameBase.players.options &= ~OPTION_CONFIRM_QUIT;
    Game_RunAction(ACTION_QUIT_RACE);
    EXPECT_FALSE(Game_IsLevelLoaded());
    EXPECT_FALSE(Game_SetPause(PAUSE_ON));
}

// --- The end

TEST(Modes, EachSingleRaceIsDrivenToItsResults)
{
    cRaceScope race;
    for (const T_GAME_MODE mode : {GAME_MODE_RACE, GAME_MODE_ARCADE, GAME_MODE_TIME_TRIAL, GAME_MODE_RATED})
    {
        const T_RESULTS_SPY results;
        ASSERT_TRUE(race.Launch({.mode = mode, .opponents = 1}));
        ASSERT_TRUE(race.DriveToTheEnd()) << mode;
        // The results open some time after the end, so the race is driven on before the count is
        // read. Exactly one call is expected.
        race.Drive(200);
        EXPECT_EQ(results.count, 1) << mode;
        EXPECT_EQ(Race.lastResult.mode, mode);
        EXPECT_EQ(Race.lastResult.raceTime, static_cast<uint32_t>(race.Truck()->race.mRaceTime));
        EXPECT_EQ(Race.lastResult.score > 0, mode != GAME_MODE_RATED);
        EXPECT_GT(race.Truck()->ForwardSpeed(), 5.0f) << "it drives on";
        // Trophies are counted by mode and by the place reached. Each mode is driven once, so the
        // count is 1, or 0 for the time trial.
        EXPECT_EQ(Game_LocalPlayer()->categoryConfig->trophies[mode][Game_LocalPlayer()->place], mode != GAME_MODE_TIME_TRIAL);
    }
    EXPECT_GT(Game_LocalPlayer()->categoryConfig->form, 70u);
}

TEST(Modes, ARaceIsBookedOnce)
{
    cRaceScope               race({.opponents = 2, .laps = 2});
    const T_CATEGORY_CONFIG& career = *Game_LocalPlayer()->categoryConfig;
    race.Finish(race.Truck(), 160000);
    // His time is better though it comes later, so the player drops to second, with 40 points and
    // a result place of 2, counted from 1.
    race.Finish(race.Trucks()[1], 150000);      // heard of later, as of a network race's guest
    const std::vector<T_STANDING> standings = Game_GetRaceStandings();
    ASSERT_EQ(standings.size(), 3u);
    EXPECT_EQ(standings[1].player, Game_LocalPlayer());
    EXPECT_EQ(standings[1].points, 40u);
    EXPECT_EQ(standings[2].state, STANDING_RACING);
    EXPECT_EQ(GameOptions.resultPlace, 2);

    EXPECT_FALSE(exists(RecordFile(race)));
    race.Pass(1);
    EXPECT_TRUE(exists(RecordFile(race)));      // at the results already, where the machine may be turned off

    Game_RequestRestart();
    // The best lap is carried over into the next start: 160000 over two laps is 80000 each.
    EXPECT_EQ(Race.recordLap, 80000u);
    EXPECT_TRUE(Race.order.finishers.All().empty());
    // Restarting and closing both come after the same finish, yet only one race may be booked:
    // entered 1, won 0.
    Game_CloseLevel(true);
    EXPECT_EQ(std::tuple(career.racesEntered, career.racesWon, career.rating), std::tuple(1u, 0u, 1499u + 7));
    EXPECT_EQ(Game_LocalPlayer()->date.day, 4);
    EXPECT_GT(RecordOf("Ridge", RECORD_SCORE), 0u);
}

TEST(Modes, APowerCutAtTheResultsLosesNoRaceAndAtTheCupNoCup)
{
    namespace fs = std::filesystem;
    // With 0 the cut falls at the results of the race, with 1 after the cup has been closed. The
    // cup has a single event, so the first step to the next one ends it.
    for (const uint16_t cups : {0, 1})
    {
        const cGameInstallation installation;
        const fs::path          sessions = installation.User("Default", "Sessions"), atTheCut = installation.User("Default", "Kept");
        installation.Replace("Scripts/Levels/RidgeCup.ini", "[Event]\nLEVELS=Ridge\n");
        {
            const cGameScope game(installation);
            cRaceScope::Launch({.mode = GAME_MODE_CHAMPIONSHIP});
            cRaceScope::Finish(cRaceScope::Truck(), 160000);
            game.Pass();
            if (cups > 0)
                Game_NextChampionshipEvent();
            Game_SaveGameConfig();      // as whoever leaves the options there does
            fs::copy(sessions, atTheCut, fs::copy_options::recursive);
            Game_SaveGameConfig();
            EXPECT_EQ(Game_LocalPlayer()->categoryConfig->racesEntered, 1u) << "it is counted once, however often it is saved";
        }
        // The files of the orderly end are exchanged for those of the cut, so what the next game
        // reads comes from the copy alone.
        fs::remove_all(sessions);
        fs::rename(atTheCut, sessions);

        const cGameScope         game(installation);
        const T_CATEGORY_CONFIG& career = *Game_LocalPlayer()->categoryConfig;
        EXPECT_EQ(std::tuple(career.racesEntered, career.racesWon, career.rating), std::tuple(1u, 1u, 1499u + 10));
        EXPECT_EQ(career.trophies[GAME_MODE_CHAMPIONSHIP][0], cups);
        Game_SaveGameConfig();
        EXPECT_EQ(career.racesEntered, 1u) << "nor does a start without a race";
        EXPECT_EQ(Game_LocalPlayer()->date.day, 4);
    }
}

TEST(Modes, TheBestLapOfARaceIsTheBestOfAllDrivers)
{
    cRaceScope race({.opponents = 1, .laps = 3});
    cCar*      truck = race.Truck();
    truck->race.mOnLap = 1;
    // Neither lap below reaches this record, so only the comparison with the other driver's 75000
    // is left to decide.
    _GameBase.race.recordLap = 60000;
    race.Trucks()[0]->race.mLapBest = 75000;
    const auto messageFor = [&](uint32_t lap)
    {
        race.FinishLap(truck, lap);
        race.Drive(1);
        truck->dashboard.Display();
        return truck->dashboard.shown.message.id;
    };
    // 80000 is the truck's only lap so far, but slower than the rival's 75000, so nothing is
    // shown. 74000 beats both.
    EXPECT_EQ(messageFor(80000), 0);
    EXPECT_EQ(messageFor(74000), MESSAGE_BEST_LAP);
}

TEST(Modes, ARaceThatIsShortenedEndsForWhoIsFurtherAlready)
{
    cRaceScope race({.laps = 5});
    race.Truck()->race.mOnLap = 3;
    // On lap 3 the truck is beyond the new length of 1, so the end has to be found by being past
    // it and not only by meeting it exactly.
    Game_LocalPlayer()->laps = 1;
    race.Finish(race.Truck(), 200000);
    EXPECT_TRUE(Race.phase >= PHASE_ENDED);
}

TEST(Modes, ADuelIsWonInTwoRounds)
{
    cRaceScope race({.mode = GAME_MODE_DUEL});
    race.Finish(race.Trucks()[0], 150000);
    race.Finish(race.Truck(), 151000);
    EXPECT_FALSE(Game_IsSeriesFinished());
    EXPECT_EQ(RecordOf("Ridge", RECORD_SCORE), 0u);
    // Kept here because lastResult is overwritten by the second round. No score is stored until
    // the duel is over.
    const uint32_t firstScore = Race.lastResult.score;
    Game_NextSeriesRound();
    Game_RequestRestart();

    race.Finish(race.Truck(), 149000);
    EXPECT_TRUE(Game_IsSeriesFinished());
    EXPECT_EQ(Game_LocalPlayer()->seriesPlace, DUEL_WON);
    EXPECT_TRUE(Race.notices.podium);
    Game_NextSeriesRound();
    EXPECT_THAT(Game_LocalPlayer()->categoryConfig->trophies[GAME_MODE_DUEL], testing::ElementsAre(1, 1, 0, 0));
    EXPECT_GT(RecordOf("Ridge", RECORD_SCORE), firstScore + Race.lastResult.score);
    EXPECT_EQ(Race.series.round, 0);
    EXPECT_EQ(Game_LocalPlayer()->totalPoints, 10u);
}

TEST(Modes, ADuelIsWonByTheOnlyOneWhoWonARound)
{
    cRaceScope race({.mode = GAME_MODE_DUEL});
    // With both out, round one has no winner, and a single won round then decides the duel.
    for (const cCar* truck : race.Trucks())
        Game_PlayerOut(truck->player);
    Game_NextSeriesRound();
    Game_RequestRestart();
    race.Finish(race.Truck(), 149000);
    EXPECT_EQ(Game_LocalPlayer()->seriesPlace, DUEL_WON);
}

TEST(Modes, ADuelWonInItsFirstRoundStaysWonWhenNobodyFinishesTheSecond)
{
    cRaceScope race({.mode = GAME_MODE_DUEL});
    race.Finish(race.Truck(), 150000);
    const uint32_t score = Race.lastResult.score;
    Game_NextSeriesRound();
    Game_RequestRestart();
    // The wrecks take effect when the next frame is driven, which is why one follows before the
    // race is left.
    for (cCar* truck : race.Trucks())
        truck->chassis.damage[DAMAGE_CHASSIS] = 1;
    race.Drive(1);
    Game_LeaveRace();
    EXPECT_EQ(Game_LocalPlayer()->categoryConfig->trophies[GAME_MODE_DUEL][0], 1);
    // The second round adds nothing, so the stored score is that of the first alone.
    EXPECT_EQ(RecordOf("Ridge", RECORD_SCORE), score);
}

TEST(Modes, ADuelIsLostToAComputerDriverWhoFinishesAfterAWreck)
{
    cRaceScope race({.mode = GAME_MODE_DUEL});
    race.Finish(race.Truck(), 150000);
    Game_NextSeriesRound();
    Game_RequestRestart();
    // The player has won a round and then wrecks his truck; the rival's finish in round two
    // outweighs that. If nobody finished, the first round would stand.
    race.Truck()->chassis.damage[DAMAGE_CHASSIS] = 1;
    race.Drive(1);
    race.Finish(race.Trucks()[0], 170000);
    Game_NextSeriesRound();
    EXPECT_EQ(Game_LocalPlayer()->seriesPlace, DUEL_LOST);
}

TEST(Modes, AChampionshipCarriesItsPointsAndGivesItsReward)
{
    cRaceScope race;
    race.Replace("Scripts/Levels/RidgeCup.ini", "[Event]\nLEVELS=Ridge,Ridge\n[Rewards]\nREWARDS=Laurel\n");
    race.Launch({.mode = GAME_MODE_CHAMPIONSHIP, .opponents = 2});
    const T_PLAYER* rival = race.Trucks()[0]->player;
    race.Finish(rival->car, 80000);
    race.Finish(race.Truck(), 81000);
    Game_NextChampionshipEvent();
    EXPECT_EQ(std::pair(rival->totalPoints, Game_LocalPlayer()->totalPoints), std::pair(50u, 40u));

    Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false);
    // He now has 40 + 50 = 90. As long as the rival counts as second he too has 50 + 40 = 90, and
    // the last race decides.
    race.Finish(race.Truck(), 79000);
    EXPECT_TRUE(Race.notices.championshipWon) << "with equal points, by the last race";
    // This pushes the rival down to third, worth 34 points, so he ends at 50 + 34 = 84.
    race.Finish(race.Trucks()[1], 80000);
    Game_NextChampionshipEvent();
    EXPECT_EQ(std::pair(rival->totalPoints, Game_LocalPlayer()->totalPoints), std::pair(84u, 90u));
    EXPECT_EQ(Game_LocalPlayer()->seriesPlace, 0);
    EXPECT_NE(FindNode(Game_LocalPlayer()->rewards.elements.head, "Laurel"), nullptr);
    EXPECT_GT(RecordOf("RidgeCup", RECORD_SCORE), RecordOf("Ridge", RECORD_SCORE));
}

TEST(Modes, AChampionshipWithAMissingTrackDoesNotBegin)
{
    cRaceScope race;
    race.Replace("Scripts/Levels/RidgeCup.ini", "[Event]\nLEVELS=Ridge,Tern\n");
    EXPECT_FALSE(race.Launch({.mode = GAME_MODE_CHAMPIONSHIP}));
}

// The first to finish leads as long as the other is behind the computer driver.
TEST(Modes, OfTwoLocalPlayersOnlyTheChampionHasTheCupAndTheReward)
{
    cRaceScope race;
    race.Replace("Scripts/Levels/RidgeCup.ini", "[Event]\nLEVELS=Ridge,Ridge\n[Rewards]\nREWARDS=Laurel\n");
    const T_PLAYER* first = Game_LocalPlayer();
    const T_PLAYER* second = race.AddSecondPlayer();
    race.Launch({.mode = GAME_MODE_CHAMPIONSHIP, .opponents = 1});
    int32_t time = 80000;
    // The time grows before each finish, so they come in at 81000, 82000 and 83000, for 50, 40 and
    // 34 points.
    for (cCar* car : {second->car, race.Trucks()[0], first->car})
        race.Finish(car, time += 1000);
    Game_NextChampionshipEvent();

    Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false);
    // Puts the computer driver ahead of whoever is still driving. When first finishes he has 34 +
    // 50 = 84, and second, taken as third, has 50 + 34 = 84; the last race then puts first in
    // front. Once second finishes behind him, he has 50 + 40 = 90 and the cup.
    race.Trucks()[0]->autopilot.mRaceTotLen = 500;
    race.Finish(first->car, 80000);
    race.Finish(second->car, 90000);
    Game_NextChampionshipEvent();
    EXPECT_EQ(std::pair(first->totalPoints, second->totalPoints), std::pair(84u, 90u));
    EXPECT_TRUE(Race.notices.championshipReward);
    for (const T_PLAYER* player : {first, second})
    {
        EXPECT_EQ(player->categoryConfig->trophies[GAME_MODE_CHAMPIONSHIP][0], player == second);
        EXPECT_EQ(FindNode(player->rewards.elements.head, "Laurel") != nullptr, player == second);
    }
}

TEST(Modes, WhatTheChampionHasAlreadyIsNotUnlockedAgain)
{
    cRaceScope race;
    race.Replace("Scripts/Levels/RidgeCup.ini", "[Event]\nLEVELS=Ridge\n[Rewards]\nREWARDS=Laurel\n");
    for (const bool isNew : {true, false})
    {
        race.Launch({.mode = GAME_MODE_CHAMPIONSHIP});
        race.Finish(race.Truck(), 80000);
        Game_NextChampionshipEvent();
        EXPECT_EQ(Race.notices.championshipReward, isNew);
        Game_LeaveRace();
    }
}

TEST(Modes, AChampionshipIsCountedWhenItIsLeftAndNotWhenItsRaceIsDrivenAnew)
{
    cRaceScope race;
    race.Replace("Scripts/Levels/RidgeCup.ini", "[Event]\nLEVELS=Ridge\n");
    T_PLAYER* first = Game_LocalPlayer();
    race.AddSecondPlayer();
    race.Launch({.mode = GAME_MODE_CHAMPIONSHIP});
    for (const uint16_t cups : {0, 1})
    {
        race.Finish(first->car, 80000);
        race.Drive(2);
        Game_PlayWorldReplay();
        // The mode in GameLink is no longer that of the championship when the race is left, so the
        // booking of the cup cannot go by it.
        GameLink.mode = GAME_MODE_RACE;     // as a file does that shows such a race
        cups == 0 ? Game_RequestRestart() : Game_LeaveRace();
        EXPECT_EQ(first->categoryConfig->trophies[GAME_MODE_CHAMPIONSHIP][0], cups);
    }
}

TEST(Modes, OfTwoLocalPlayersEachHasHisOwnPlaceAndScoreInASeries)
{
    cRaceScope      race;
    T_PLAYER*       first = Game_LocalPlayer();
    const T_PLAYER* second = race.AddSecondPlayer();
    race.Launch({.mode = GAME_MODE_DUEL});
    EXPECT_EQ(race.Trucks().size(), 2u);        // two people need no computer driver for a duel
    race.Finish(first->car, 150000);
    race.Finish(second->car, 151000);
    // Copied, since the second round brings a new eventScore; the stored record must reach the sum
    // of both rounds.
    const uint32_t firstScore = first->eventScore;
    EXPECT_GT(firstScore, second->eventScore);
    Game_NextSeriesRound();
    Game_RequestRestart();

    race.Finish(first->car, 152000);
    race.Finish(second->car, 153000);
    EXPECT_EQ(std::pair(first->seriesPlace, second->seriesPlace), std::pair(uint8_t{DUEL_WON}, uint8_t{DUEL_LOST}));
    Game_NextSeriesRound();
    EXPECT_GE(RecordOf("Ridge", RECORD_SCORE), firstScore + first->eventScore);
}

// The first player has won the first round. In the second, the win and the wrecks may come in any order.
TEST(Modes, ADuelIsJudgedOnceNobodyHereRaces)
{
    enum T_DRIVER { FIRST, SECOND };
    // A wreck is marked by 0, which is not among the finishing times below.
    constexpr int32_t WRECKED = 0;
    // The pairs stand in the order in which things happen. In the first case each player wins a
    // round and both need 311000 milliseconds in all (150000 + 161000 and 151000 + 160000), and
    // the first player keeps the duel. In the last case nobody finishes, and round one stands.
    struct
    {
        std::vector<std::pair<T_DRIVER, int32_t>> secondRound;      // milliseconds
        uint8_t                                   first, second;
    } const cases[] = {
        {{{SECOND, 160000}, {FIRST, 161000}}, DUEL_WON, DUEL_LOST},
        {{{FIRST, WRECKED}, {SECOND, 160000}}, DUEL_LOST, DUEL_WON},
        {{{SECOND, 160000}, {FIRST, WRECKED}}, DUEL_LOST, DUEL_WON},
        {{{FIRST, WRECKED}, {SECOND, WRECKED}}, DUEL_WON, DUEL_LOST},
    };
    cRaceScope      race;
    const T_PLAYER* first = Game_LocalPlayer();
    const T_PLAYER* second = race.AddSecondPlayer();
    const auto      cups = [](const T_PLAYER* player) { return player->categoryConfig->trophies[GAME_MODE_DUEL][0]; };
    for (const auto& each : cases)
    {
        // The careers run on from case to case, so the cups are compared by their increase, which
        // must be 1 or 0.
        const int before[] = {cups(first), cups(second)};
        race.Launch({.mode = GAME_MODE_DUEL});
        race.Finish(first->car, 150000);
        race.Finish(second->car, 151000);
        Game_NextSeriesRound();
        Game_RequestRestart();

        for (const auto& [driver, time] : each.secondRound)
        {
            cCar* car = driver == FIRST ? first->car : second->car;
            if (time == WRECKED)
                car->chassis.damage[DAMAGE_CHASSIS] = 1;
            else
                race.Finish(car, time);
            // One frame follows each event, so that they are dealt with one by one and in the
            // listed order.
            race.Drive(1);
        }
        Game_NextSeriesRound();
        EXPECT_EQ(std::pair(first->seriesPlace, second->seriesPlace), std::pair(each.first, each.second)) << "case " << &each - cases;
        EXPECT_EQ(cups(first) - before[0], each.first == DUEL_WON) << "case " << &each - cases;
        EXPECT_EQ(cups(second) - before[1], each.second == DUEL_WON) << "case " << &each - cases;
    }
}

TEST(Modes, AQualifyingEndsAfterOneLapAndCountsAsNoRace)
{
    cRaceScope race({.opponents = 1, .stage = STAGE_QUALIFYING});
    race.Finish(race.Truck(), 70000);
    EXPECT_TRUE(Race.phase >= PHASE_ENDED);
    EXPECT_EQ(Race.order.bestValues.entries[0].value, 70000u);
    // Restarting is a moment at which a finished race would be booked, so the count is read only
    // after it.
    Game_RequestRestart();
    EXPECT_EQ(Game_LocalPlayer()->categoryConfig->racesEntered, 0u);
}

TEST(Modes, WhoDrivesAloneWinsNothing)
{
    cRaceScope race;
    for (const T_GAME_MODE mode : {GAME_MODE_TIME_TRIAL, GAME_MODE_RACE, GAME_MODE_ARCADE})
    {
        race.Launch({.mode = mode});
        race.Finish(race.Truck(), 70000);
        race.Drive(1);
        EXPECT_TRUE(Race.phase >= PHASE_ENDED);
        // The figures are read after the restart and run on through all three modes: still nothing
        // entered or won, and the rating unchanged at 1499.
        Game_RequestRestart();
        const T_CATEGORY_CONFIG& career = *Game_LocalPlayer()->categoryConfig;
        EXPECT_EQ(std::tuple(career.racesEntered, career.racesWon, career.rating, career.trophies[mode][0]),
                  std::tuple(0u, 0u, 1499u, 0)) << mode;
    }
}

TEST(Out, WhoStandsStillInAnArcadeRaceGetsTheResultsOnceThePictureHasNarrowed)
{
    cRaceScope race({.mode = GAME_MODE_ARCADE, .opponents = 1});
    race.Finish(race.Truck(), 80000);
    Game_RequestRestart();
    const T_RESULTS_SPY results;
    ASSERT_TRUE(race.DriveUntil([] { return GameLink.game_over != 0; }, 70));
    EXPECT_EQ(GameLink.game_over, RACE_MESSAGE_TIME_OUT);
    // The race is over for him, but the front end has not been asked for its page yet; that
    // follows within the next 210 frames.
    EXPECT_EQ(results.count, 0);
    // A file written before this point is removed, so finding one afterwards proves that it was
    // written at the end of this race.
    std::filesystem::remove(RecordFile(race));
    race.Drive(200);
    race.Drive(10);
    EXPECT_EQ(results.count, 1);
    EXPECT_TRUE(exists(RecordFile(race))) << "his best laps before are kept";
    EXPECT_EQ(Game_GetRaceStandings().back().state, STANDING_OUT);
    EXPECT_EQ(std::tuple(GameOptions.resultStatus, GameOptions.resultPlace, GameOptions.resultFinishTime),
              std::tuple(int8_t{RESULT_OUT}, 0, static_cast<uint32_t>(race.Truck()->race.mRaceTime)));
}

// Each machine of a network race hears of its own driver first.
TEST(Out, WhoeverCameFartherIsListedFirst)
{
    cRaceScope                   race({.opponents = 3});
    const std::vector<cCar*>     trucks = race.Trucks();
    const std::array<float, 3>   reached{200, 300, 100}, later{900, 100, 400};
    trucks[3]->resultMessage = RACE_MESSAGE_CHASSIS;        // all that tells of a computer driver's end
    trucks[3]->autopilot.mRaceTotLen = 250;
    for (size_t i = 0; i < reached.size(); ++i)
    {
        trucks[i]->autopilot.mRaceTotLen = reached[i];
        Game_PlayerOut(trucks[i]->player);
        // What counts is the distance at the moment of going out: 300, 250, 200, 100. By the later
        // values the order would be trucks 0, 2, 3, 1.
        trucks[i]->autopilot.mRaceTotLen = later[i];        // the autopilot drives on
    }
    std::vector<const T_PLAYER*> listed;
    for (const T_STANDING& standing : Game_GetRaceStandings())
        listed.push_back(standing.player);
    EXPECT_THAT(listed, testing::ElementsAre(trucks[1]->player, trucks[3]->player, trucks[0]->player, trucks[2]->player));
}

TEST(Out, PaidTimeRunsOut)
{
    cRaceScope race;
    GameOptions.raceTime = 2;
    race.Launch({.mode = GAME_MODE_FREE_DRIVE});
    // Two seconds at 16 milliseconds a frame: 124 frames make 1984, and the 125th reaches 2000.
    race.Drive(124);
    EXPECT_EQ(GameLink.game_over, 0u);
    race.Drive(1);
    EXPECT_EQ(GameLink.game_over, RACE_MESSAGE_TIME_OUT);
}

TEST(Out, OfTwoLocalPlayersTheLastEndsTheRace)
{
    cRaceScope race;
    T_PLAYER*  first = Game_LocalPlayer();
    T_PLAYER*  second = race.AddSecondPlayer();
    race.Launch({});
    const T_RESULTS_SPY results;

    second->car->chassis.damage[DAMAGE_CHASSIS] = 1;
    race.Drive(400);
    EXPECT_EQ(GameLink.game_over, 0u);
    EXPECT_EQ(results.count, 0);
    race.Finish(first->car, 80000);
    race.Drive(400);
    race.Drive(1);
    EXPECT_EQ(results.count, 1);

    // What is heard then is of this race, not of the one that he has just won.
    const T_GAME_AUDIO& audio = _GameBase.audio;
    EXPECT_EQ(audio.music, audio.musics->GetMember(MUSIC_WINNER));
    Game_RequestRestart();
    first->car->chassis.damage[DAMAGE_CHASSIS] = 1;
    race.Drive(400);
    race.Finish(second->car, 80000);
    race.Drive(400);
    race.Drive(1);
    EXPECT_EQ(results.count, 2);
    EXPECT_EQ(audio.music, audio.musics->GetMember(MUSIC_OTHERS));
}

TEST(Respawn, TheStrictModeBringsBackWhoStandsAround)
{
    cRaceScope    race({.mode = GAME_MODE_ARCADE});
    const fvector grid = race.Truck()->body->mQ;
    GameLink.autoRespawn = 2;
    race.Drive(1000);
    EXPECT_LT(FDist(&grid, &race.Truck()->body->mQ), 1.0f) << "not while the lights are on";
    // After the 316 frames of the countdown the truck has stood for 684, about 10.9 seconds,
    // without being moved; by frame 1020, after about 11.3, it has been. The distance of more than
    // 20 shows that it is not set down where it started.
    race.Drive(20);
    EXPECT_GT(FDist(&grid, &race.Truck()->body->mQ), 20.0f);
}

}
