// Money adds up: whatever happens in a day, after every step
//
//     seconds sold = credits + launch records + what was given up
//
// in memory, in the files as a crash would leave them, and in the reports.
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <numeric>

#include "support/test_disk.h"
#include "venue/context.h"

// Every write of a file ends with this call: the process can be killed before any of them.
static int s_writesToLive = -1;

// Stands in for the C library's function in the whole test program, so the saves of the server
// code pass through here. At -1 the counter only moves away from zero, and nothing is cut short
// until a test sets it.
extern "C" int rename(const char* from, const char* to) noexcept
{
    // The value before the decrement decides: 0 ends the process at the first rename, 2 at the
    // third. It ends before the rename, so the old file still stands under its name. The exit
    // status 1 tells the parent that the act was cut short.
    if (s_writesToLive-- == 0)
        _exit(true);
    // The same work through another call, because rename would call itself here.
    return renameat(AT_FDCWD, from, AT_FDCWD, to);
}

// A killed process loses nothing that it has written, and the disk would hold thousands of writes up for minutes.
static bool s_keepsOnDisk = false;

// Reports success without waiting for the disk unless s_keepsOnDisk is set. The waiting is then
// done by fdatasync, since fsync would come back here.
extern "C" int fsync(int file)
{
    return s_keepsOnDisk ? fdatasync(file) : 0;
}

namespace
{
using T_ACT = std::function<void(cVenueScene&)>;

// The balance takes a step's word for what was given up. A step written as its act alone claims
// that not a second was lost.
struct T_STEP
{
    T_ACT    act;
    uint32_t givenUp = 0;       // seconds, by this step
};

struct T_DAY
{
    const char*           name;
    uint32_t              flags;
    std::vector<T_STEP>   steps;
    // In the order of the log. A launch that ended while its game still loaded stays in the list
    // with 0 seconds.
    std::vector<uint32_t> launches;     // their durations in the end
    // The ten-minute formula also gives 900 seconds on type 1. The balance counts them, this field
    // doesn't.
    uint32_t              annsCredit;   // on type 0
};

// Only builds the act; nothing is sold before the step runs. The name is kept as a pointer, so it
// has to outlive the table, as a literal does.
T_ACT Sell(uint32_t panel, const char* name, uint32_t formula = 0) { return [=](auto& scene) { scene.Sell(panel, name, formula); }; }
T_ACT Race(uint32_t panel, uint32_t seconds) { return [=](auto& scene) { scene.Race(panel, seconds); }; }
T_ACT Pass(uint32_t seconds) { return [=](auto& scene) { scene.Pass(seconds); }; }
// Takes any desk function with the parameters venue and panel. The panel is looked up when the
// step runs, because an earlier step may have opened the venue anew.
T_ACT Press(uint32_t panel, auto button) { return [=](auto& scene) { button(scene, scene[panel]); }; }
T_ACT Group(T_GROUP_COMMAND command) { return [=](auto& scene) { GroupCommand(scene, command, {}); }; }
T_ACT Choose(uint32_t panel, const char* name) { return [=](auto& scene) { ChoosePlayer(scene, scene[panel], FindPlayer(scene, name)); }; }

// Nothing is saved first, so the venue goes on with what its files held at this moment.
void Crash(cVenueScene& scene) { scene.Open(); }
// Differs from Terminate by the flag alone: with true the manager can ask the operator whether he
// wants to quit.
void Close(cVenueScene& scene) { CloseLaunchManager(scene, true), SaveVenue(scene), scene.Open(); }
void Terminate(cVenueScene& scene) { CloseLaunchManager(scene, false), SaveVenue(scene), scene.Open(); }
// As if the message with the new time had been lost: the game has none left while the manager
// counts on it.
void LoseNewTime(cVenueScene& scene) { scene.machines[0].timeLeft = 0; }
void BreakLaunches(cVenueScene& scene) { scene.machines[0].launches = false; }
void MendLaunches(cVenueScene& scene) { scene.machines[0].launches = true; }
// One second more than the loading time, so that both games answer before the next step.
void StartPair(cVenueScene& scene) { StartMultiSession(scene, {&scene[0], &scene[1]}), scene.Pass(T_MACHINE::LOADING_TIME + 1); }
void LaunchWithoutTime(cVenueScene& scene) { LaunchSolo(scene, scene[0]); }      // she buys nothing when asked
void RemoveAnn(cVenueScene& scene) { RemovePlayer(scene, *FindPlayer(scene, "Ann")); }
void TakeTypeAway(cVenueScene& scene) { scene[1].type = NO_POSITION; }      // as the director can
void SetClockBack(cVenueScene& scene) { scene.clock.Step(-3'600'000); }

// Each until the manager has noticed.
void EndGame(cVenueScene& scene) { scene.machines[0].gameRuns = false, scene.Pass(15); }
// Needs longer than EndGame, where the machine still answers and says that its game is over. Here
// there is only silence, which the manager has to wait out.
void PullPlug(cVenueScene& scene) { scene.machines[0].isOn = false, scene.Pass(25); }
// The game uses up its time during these 25 seconds too. Hence the launch of 174 seconds in a day
// that races 99 and passes another 50 afterwards.
void PullCable(cVenueScene& scene) { scene.machines[0].hasCable = false, scene.Pass(25), scene.machines[0].hasCable = true; }

// The restart goes out while nothing can arrive, so the game can get its new time only after the
// cable is back.
void RestartWithoutCable(cVenueScene& scene)
{
    scene.machines[0].hasCable = false;
    RestartSimulator(scene, scene[0]);
    scene.Pass(15);
    scene.machines[0].hasCable = true;
}

void AllowDemos(cVenueScene& scene)
{
    scene.venue->settings.demoFrequency = 5;
    scene.venue->settings.demoDuration  = 2;
    scene[0].autoDemo                   = true;
}

constexpr uint32_t KEEP = CASHIER_KEEP_TIME, MORE = CASHIER_MULTIPLE_SESSIONS;

// QUIT claims no loss. Days that don't keep time reuse its act with the seconds lost, as in
// {QUIT.act, 400}.
const T_STEP ANN = {Sell(0, "Ann")}, QUIT = {Press(0, QuitSimulator)}, SETTLE = {Pass(15)};

// A new day can be worked out by hand. In "a group goes on", 60 + 60 + 600 + 60 = 780 seconds are
// sold and 4 launches take 160, so quitting gives up 620: 580 of Ann's and 40 of Bob's. Credit on
// type 1 can be left out of such a sum while nobody uses or loses it; "she is removed" has to add
// its 900.
const T_DAY DAYS[] = {
    {"played to the end", 0, {ANN, {Race(0, 700)}, QUIT}, {600}, 0},
    {"quit early", 0, {ANN, {Race(0, 200)}, {QUIT.act, 400}}, {200}, 0},
    {"quit early, and the rest played later", KEEP, {ANN, {Race(0, 200)}, QUIT, SETTLE, {Race(0, 100)}, QUIT}, {200, 100}, 300},
    {"a pause costs nothing", KEEP, {ANN, {Race(0, 59)}, {Press(0, PauseSimulator)}, {Pass(300)}, QUIT}, {60}, 540},
    {"quit in the second after new time", KEEP | MORE,
     {{Sell(0, "Ann", 1)}, {Race(0, 70)}, ANN, {Press(0, RestartSimulator)}, {Pass(1)}, QUIT}, {60, 0}, 600},
    {"the game doesn't hear of its new time", KEEP | MORE,
     {{Sell(0, "Ann", 1)}, {Race(0, 70)}, ANN, {Press(0, RestartSimulator)}, {LoseNewTime}, {Pass(50)}, QUIT}, {60, 46}, 554},
    {"new time is sold while the cable is out", KEEP | MORE,
     {{Sell(0, "Ann", 1)}, {Race(0, 70)}, ANN, {RestartWithoutCable}, {Pass(50)}, QUIT}, {60, 46}, 554},
    {"no new time for a game that still loads", KEEP | MORE,
     {{Sell(0, "Ann", 1)}, {Race(0, 70)}, QUIT, SETTLE, {LaunchWithoutTime}, ANN, {Press(0, RestartSimulator)}, SETTLE, QUIT},
     {60, 0}, 600},
    {"the desk's clock is set back", 0, {ANN, {Race(0, 99)}, {SetClockBack}, {Pass(600)}, QUIT}, {600}, 0},
    {"a launch fails, and the next plays on its time", 0,
     {ANN, {BreakLaunches}, {Race(0, 70)}, {MendLaunches}, {Race(0, 700)}, QUIT}, {600}, 0},
    {"the simulator is lost, and she moves", 0, {ANN, {Race(0, 99)}, {PullPlug}, {Choose(1, "Ann")}, {Race(1, 700)}}, {600}, 0},
    {"the simulator is lost for the day", KEEP, {ANN, {Race(0, 99)}, {PullPlug}, {Close}, {Choose(1, "Ann")}, {Choose(1, "")}}, {100}, 500},
    {"the game plays on without its cable", KEEP, {ANN, {Race(0, 99)}, {PullCable}, {Pass(50)}, QUIT}, {174}, 426},
    {"the manager is closed while the game plays on without its cable", KEEP,
     {ANN, {Race(0, 99)}, {PullCable}, {Close}, {Pass(50)}, QUIT}, {177}, 423},
    {"the same where time isn't kept", 0, {ANN, {Race(0, 99)}, {PullCable}, {Close}, {Pass(600)}, QUIT}, {600}, 0},
    {"the manager is killed", KEEP, {ANN, {Race(0, 99)}, {Crash}, {Pass(50)}, QUIT, SETTLE, {Race(0, 49)}, QUIT}, {152, 49}, 399},
    {"the manager is killed, and another player buys time", KEEP,
     {ANN, {Race(0, 100)}, {Crash}, {Sell(1, "Bob")}, {Choose(0, "Bob")}, {Pass(47)}, QUIT}, {150}, 450},
    {"the manager is killed before she plays on", KEEP,
     {ANN, {BreakLaunches}, {Race(0, 70)}, {Crash}, {MendLaunches}, {Race(0, 700)}}, {600}, 0},
    {"the manager is closed", KEEP, {ANN, {Race(0, 100)}, {Close}, SETTLE, {Choose(0, "Ann")}, {Race(0, 600)}}, {100, 500}, 0},
    {"the manager is closed while her game loads", KEEP, {ANN, {Press(0, LaunchSolo)}, {Close}, {Pass(60)}}, {0}, 600},
    {"the manager is killed while her game loads, and another player takes the seat", KEEP,
     {{Sell(1, "Bob")}, ANN, {Press(0, LaunchSolo)}, {Crash}, {Choose(0, "Bob")}, {Pass(60)}}, {0}, 600},
    {"the manager is closed, and the game plays on", 0, {ANN, {Race(0, 100)}, {Close}, {Pass(600)}, QUIT}, {600}, 0},
    {"a signal ends the manager while her time waits", 0, {ANN, {Race(0, 99)}, {EndGame}, {Terminate}, {Race(0, 700)}}, {600}, 0},
    {"another player takes the seat", KEEP, {{Sell(1, "Bob")}, ANN, {Race(0, 99)}, {EndGame}, {Choose(0, "Bob")}}, {100}, 500},
    {"another player takes the seat, and time isn't kept", 0,
     {{Sell(1, "Bob")}, ANN, {Race(0, 99)}, {EndGame}, {Choose(0, "Bob"), 500}, {Race(0, 700)}}, {100, 600}, 0},
    {"she moves with her time", KEEP,
     {ANN, {Race(0, 99)}, {EndGame}, {Choose(1, "Ann")}, {Race(1, 50)}, {Press(1, QuitSimulator)}}, {150}, 450},
    {"she moves to a simulator whose type was removed", KEEP,
     {ANN, {Race(0, 99)}, {EndGame}, {TakeTypeAway}, {Choose(1, "Ann")}, {Race(1, 50)}, {Press(1, QuitSimulator)}}, {150}, 450},
    {"no demo on paid time", KEEP, {ANN, {Race(0, 99)}, {AllowDemos}, {EndGame}, {Pass(900)}, {Choose(0, "")}}, {100}, 500},
    {"a demo is quit", KEEP, {ANN, {Race(0, 100)}, QUIT, {AllowDemos}, {Pass(340)}, QUIT, {Pass(400)}, {Close}}, {100}, 500},
    {"the manager is killed during a demo, after she has played to the end", KEEP | MORE,
     {ANN, {Sell(1, "Bob")}, {Sell(1, "Bob")}, {Race(1, 10)}, {Race(0, 620)}, {AllowDemos}, {EndGame}, {Pass(330)}, {Crash}, {Pass(5)}, QUIT},
     {1200, 600}, 0},
    {"the manager is killed after she has played to the end and moved", KEEP | MORE,
     {ANN, {Sell(1, "Bob")}, {Sell(1, "Bob")}, {Race(1, 10)}, {Race(0, 620)}, {EndGame}, {Choose(2, "Ann")}, {Pass(20)}, {Crash}, {Choose(0, "")}},
     {1200, 600}, 0},
    {"the manager is killed while a demo loads, and she takes the seat", KEEP,
     {{Pass(15)}, {AllowDemos}, {Pass(1)}, {Crash}, ANN, {Race(0, 100)}, QUIT}, {100}, 500},
    {"a demo ends early", 0, {{AllowDemos}, {Pass(40)}, ANN, {EndGame}, {Race(0, 700)}}, {600}, 0},
    {"a group", KEEP, {ANN, {Sell(1, "Bob", 1)}, {StartPair}, {Pass(90)}, {Group(GROUP_RESTART)}, {Group(GROUP_QUIT)}}, {90, 60}, 510},
    {"a group goes on", MORE,
     {{Sell(0, "Ann", 1)}, {Sell(1, "Bob", 1)}, {StartPair}, {Pass(70)}, ANN, {Group(GROUP_RESTART)}, {Sell(1, "Bob", 1)},
      {Group(GROUP_RESTART)}, {Pass(21)}, {Group(GROUP_QUIT), 620}}, {60, 60, 20, 20}, 0},
    {"she is removed", 0, {ANN, {Race(0, 99)}, {EndGame}, {RemoveAnn, 500 + 900}, {Sell(0, "Ann", 1)}}, {100}, 60},
};

// atoi stops at the unit and makes 0 of words, so "09/09/2001|1|Ten|10 $" adds 10 and a heading
// nothing. In a "-" row rfind finds nothing, npos + 1 is 0, and the whole row is read, which gives
// 0 as well.
uint64_t SumOfLastColumn(const T_TEXTS& report)
{
    uint64_t sum = 0;
    for (const std::string& row : report)
        sum += uint64_t(atoi(row.c_str() + row.rfind('|') + 1));
    return sum;
}

// The venue is the scene's own or one loaded from its files. Both have the scene as their desk, so
// the reports of either arrive in scene.Report().
void ExpectBalance(cVenueScene& scene, T_VENUE& venue, uint64_t givenUp)
{
    uint64_t sold = 0, takings = 0, held = 0, minutes = 0;
    // Seconds and prices come from the formula as it is now, not from the sale. A step that
    // changed or removed a formula already sold would upset the sums.
    for (const cCreditRecord& sale : venue.sales)
    {
        sold += TotalSeconds(venue.catalogue.sessionTypes[sale.formula].durations);
        takings += venue.catalogue.sessionTypes[sale.formula].price;
    }
    for (const cPlayer& player : venue.players)
        held += TotalSeconds(player.credit);
    for (const cLaunchRecord& launch : venue.launches)
    {
        held += launch.duration;
        // Rounded down for each launch, as the reports do it: 100 and 50 seconds make 1 + 0
        // minutes, not the 2 of their sum.
        minutes += launch.duration / 60;
    }
    EXPECT_EQ(sold, held + givenUp);

    // The three levels of detail group the same records differently, so each has to end in the
    // same totals.
    for (const T_REPORT_DETAIL detail : {REPORT_RECORDS, REPORT_DETAILED_SUMMARY, REPORT_SUMMARY})
    {
        WriteActivityReports(venue, detail);
        EXPECT_EQ(SumOfLastColumn(scene.Report()), minutes);
        WriteCreditReports(venue, detail);
        EXPECT_EQ(SumOfLastColumn(scene.Report()), takings);
    }
    WriteCreditDayReport(venue);
    // The day report shows the same money in several tables, as records, by formula and as a daily
    // total. Only its last row is taken, or the takings would count more than once.
    EXPECT_EQ(SumOfLastColumn({scene.Report().back()}), takings);
}

std::vector<uint32_t> Durations(const T_VENUE& venue)
{
    std::vector<uint32_t> durations;
    for (const cLaunchRecord& launch : venue.launches)
        durations.push_back(launch.duration);
    return durations;
}
}

// Checks both the running venue and a second one read from the files, after every step and not
// just at the end of a day. An error that a later step would cancel out is found too, and the
// trace names the step.
TEST(Money, AddsUpAfterEveryStepOfEveryDay)
{
    for (const T_DAY& day : DAYS)
    {
        cVenueScene scene(day.flags);
        uint64_t    givenUp = 0;
        for (const T_STEP& step : day.steps)
        {
            SCOPED_TRACE(std::string(day.name) + ", step " + std::to_string(&step - day.steps.data()));
            step.act(scene);
            givenUp += step.givenUp;
            ExpectBalance(scene, scene, givenUp);

            // Loaded without a save beforehand: each step has to leave its files complete by
            // itself, since the manager could be killed right after it.
            T_VENUE stored = {scene, scene.hosts};
            LoadVenue(stored);
            ExpectBalance(scene, stored, givenUp);
            EXPECT_EQ(Durations(stored), Durations(scene));
            // Equal sums could still hide a sale that is missing together with its credit, hence
            // the count.
            EXPECT_EQ(stored.sales.size(), scene.venue->sales.size());
        }
        EXPECT_EQ(Durations(scene), day.launches) << day.name;
        EXPECT_EQ(scene.Credit("Ann"), day.annsCredit) << day.name;

        // The machines' own count. A panel is up to a second behind.
        const uint32_t played = scene.machines[0].played + scene.machines[1].played;
        // The sum starts with the number of launches, which allows one second for each: with {200,
        // 100} the machines may have played up to 302 seconds. Less is no error, for instance
        // after a plug was pulled.
        EXPECT_LE(played, std::accumulate(day.launches.begin(), day.launches.end(), day.launches.size())) << day.name;
    }
}

// The seats' machines and the desk go out at once.
TEST(Money, APowerCutCostsNobodyHisTime)
{
    cVenueScene scene(KEEP);
    scene.Sell(0, "Ann");
    scene.Race(0, 100);
    // No time passes between this and the crash, so the manager has no chance to notice that the
    // game is gone.
    scene.machines[0].gameRuns = false;
    Crash(scene);
    EXPECT_EQ(scene[0].player, FindPlayer(scene, "Ann"));
    // About 100 of 600 seconds are played. The files may be a few seconds off the game's last
    // count, so ten are allowed either way, while the balance below has to be exact.
    EXPECT_NEAR(PaidTime(scene[0]), 500, 10);
    ExpectBalance(scene, scene, 0);
}

TEST(Money, AKillBetweenAnyTwoWritesLeavesTheAccountsWhole)
{
    const T_STEP acts[] = {{Sell(2, "Bob")}, {Press(0, LaunchSolo)}, {StartPair}, {Race(0, 100)}, {Close}, {RemoveAnn, 600 + 900}};
    // Each round lets the act live for one write more. An act with three writes is killed at 0, 1
    // and 2; at 3 it gets through, its status is 0, and the loop ends.
    for (const T_STEP& act : acts)
        for (int writes = 0, killed = true; killed; ++writes)
        {
            SCOPED_TRACE("act " + std::to_string(&act - acts) + ", write " + std::to_string(writes));
            // Built anew in each round and before the fork, so that the act finds untouched files
            // and the countdown meets none of the setup's writes.
            cVenueScene scene(KEEP);
            for (const uint32_t panel : {0, 1})
                scene.Sell(panel, panel ? "Bea" : "Ann");
            const pid_t desk = fork();
            if (desk == 0)
            {
                // Set in the child alone. The parent's counter stays as it was, but both processes
                // see the same files.
                s_writesToLive = writes;
                act.act(scene);
                // Leaves without destructors and exit handlers, because the scene and the test run
                // belong to the parent.
                _exit(false);
            }
            waitpid(desk, &killed, 0);
            // An act that dies of a signal would also give a status other than 0, and the loop
            // would go on as if the countdown had ended it.
            ASSERT_TRUE(WIFEXITED(killed));
            T_VENUE stored = {scene, scene.hosts};
            LoadVenue(stored);
            // Removing Ann may have reached the files or not. If she is still there, all her 1500
            // seconds must be too; if she isn't, all of them are given up.
            ExpectBalance(scene, stored, FindPlayer(stored, "Ann") ? 0 : act.givenUp);
        }
}

TEST(Money, ASaleIsSafeFromAPowerCut)
{
    const cTestDisk disk;
    if (!disk.IsThere())
        GTEST_SKIP() << cTestDisk::NEEDS;
    cVenueScene scene;
    disk.Settle();
    // From here on the server's saves really wait for the disk. The flag is global, so it is taken
    // back at the end, or all later tests would wait as well.
    s_keepsOnDisk = true;
    for (const char* player : {"Ann", "Bob"})
    {
        scene.Sell(0, player);
        EXPECT_EQ(disk.LostByPowerCut(), "") << player;
    }
    s_keepsOnDisk = false;
}

TEST(Money, NobodyPlaysOnWithTimeThatHasLeftTheSimulator)
{
    // Three ways to take the time away while the cable is out. Moving and removing Ann first wait
    // 25 seconds, until the manager has given the machine up.
    const T_ACT acts[] = {Press(0, QuitSimulator), [](auto& scene) { scene.Pass(25), Choose(1, "Ann")(scene); },
                          [](auto& scene) { scene.Pass(25), RemoveAnn(scene); }};
    for (const T_ACT& act : acts)
    {
        SCOPED_TRACE(&act - acts);
        cVenueScene scene(KEEP);
        scene.Sell(0, "Ann");
        scene.Race(0, 100);
        scene.machines[0].hasCable = false;
        act(scene);
        scene.Pass(5);
        // The game can't be told to stop yet. It must end once the cable is back, or the same
        // seconds would be both driven and credited.
        EXPECT_TRUE(scene.machines[0].gameRuns);

        scene.machines[0].hasCable = true;
        scene.Pass(5);
        EXPECT_FALSE(scene.machines[0].gameRuns);
        scene.Pass(15);
        EXPECT_TRUE(scene[0].controls.launch);
    }
}

TEST(Money, NoGameGivesBackMoreThanWasSold)
{
    cVenueScene scene(KEEP);
    scene.Sell(0, "Ann");
    scene.Race(0, 10);
    scene.machines[0].timeLeft = 50'000;
    scene.Pass(2);
    QuitSimulator(scene, scene[0]);
    // The 50'000 seconds that the game claims are ignored: 600 - 11 = 589.
    EXPECT_EQ(scene.Credit("Ann"), 589u) << "ten seconds were played, and one more before the panel knew";
}

TEST(Money, TheOperatorIsAskedBeforeTimeIsLostThatCannotBeKept)
{
    cVenueScene scene(KEEP);
    scene.Sell(0, "Ann");
    scene.Race(0, 10);
    // She is removed in the middle of her race. Even with CASHIER_KEEP_TIME her rest then has no
    // player to go back to, which is why quitting asks.
    RemoveAnn(scene);
    scene.Told();
    scene.agrees = false;
    QuitSimulator(scene, scene[0]);
    EXPECT_THAT(scene.Told(), ElementsAre(HasSubstr("time left will be lost")));
    EXPECT_TRUE(scene.machines[0].gameRuns);

    // Now time isn't kept for anybody, so emptying Bob's seat has to ask although he is still a
    // player.
    scene.venue->settings.cashierFlags = 0;
    scene.Sell(1, "Bob");
    scene.Race(1, 10);
    scene.machines[1].gameRuns = false;
    scene.Pass(15);
    ChoosePlayer(scene, scene[1], nullptr);
    EXPECT_THAT(scene.Told(), ElementsAre(HasSubstr("time left will be lost")));
    EXPECT_EQ(scene[1].player->nickname, "Bob");
    EXPECT_GT(PaidTime(scene[1]), 500u);

    // Nor for somebody who races elsewhere.
    scene.agrees = true;
    // This time the operator would agree. The change is refused all the same, because Cat's own
    // session is still running, and Bob's waiting time must survive the attempt.
    scene.Sell(2, "Cat");
    scene.Race(2, 10);
    ChoosePlayer(scene, scene[1], FindPlayer(scene, "Cat"));
    EXPECT_THAT(scene.Told(), ElementsAre(HasSubstr("hasn't finished")));
    EXPECT_GT(PaidTime(scene[1]), 500u);
}

TEST(Money, ASessionIsNoLongerThanTheGameCanCount)
{
    cVenueScene scene;
    scene.venue->catalogue.sessionTypes[0].durations[0] = 36'000;
    scene.Sell(0, "Ann");
    scene.Race(0, 0);
    // Of the 36'000 seconds sold, 32'767 go into the session. The other 36'000 - 32'767 = 3233
    // stay on her credit instead of being cut off.
    EXPECT_EQ(scene[0].timeLeft, 32'767u);
    EXPECT_EQ(scene.Credit("Ann"), 3233u);
}
