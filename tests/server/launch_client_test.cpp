/*
 * Runs a launch client behind a real server and checks which orders it obeys and what it then does
 * to the game. Orders arrive as datagrams from the manager, or are handed straight to the receive
 * handler under a made-up sender address. The game is a shell script that writes its arguments to
 * a file, and a second client stands in for the running game on its own port. The last test adds a
 * fake drone and follows commands to it and telemetry back. The server has to be stopped before
 * anything that its thread uses is destroyed.
 */
#include "server/launch_client/launch_client.h"

#include "host/process/process.h"
#include "server/context.h"
#include "support/fake_drone.h"

using testing::internal::CaptureStderr;
using testing::internal::GetCapturedStderr;

namespace
{
// The launch client lies in the folder "LaunchClient" of an installation whose game writes down how it was started.
class LaunchClient : public testing::Test
{
protected:
    void SetUp() override
    {
        // Field 6 of the process's stat file is its session id, written beside its own process id.
        // Each argument gets its own angle brackets, so empty ones and ones with spaces stay
        // visible. The line break comes last and marks the file as complete.
        installation.WriteScript("Bin/Obrenn.exe", "echo $(cut -d ' ' -f 6 /proc/$$/stat) $$ > session.txt\n"
                                                   "printf '<%s>' \"$@\" >> started.txt; echo >> started.txt");
        ASSERT_TRUE(server.Init(5656, &role));
    }
    // The role is declared after the server and so destroyed before it. Without this the receive
    // thread could still call it.
    void TearDown() override { server.Stop(); }

    // The game has written its last line, too: then it writes no more into a folder that may be removed.
    bool HasGameStarted() { return Eventually([this] { return installation.Read("started.txt").ends_with('\n'); }); }

    // Runs the handler in the test's own thread, so what it prints can be captured as soon as this
    // returns.
    void Inject(uint32_t sender, const T_DATAGRAM& datagram) { server.Thread_OnRecv({sender, 1}, datagram.data(), datagram.size()); }

    cServerFolder  installation{"venue"}, folder{"venue/LaunchClient"};
    cServerClient  manager{2, 5656}, game{1, 5656, 5555};
    cMasterBrowser server;
    cLaunchClient  role{server};
};
}

TEST_F(LaunchClient, StartsTheGameWithWordsThatNoShellHasSeen)
{
    Inject(MakeAddress(203, 0, 113, 20), Datagram(NET_REQUEST_LM_LAUNCH, "-from afar"));
    // Runs of spaces part the words, quotes keep "Jo Ann" together and "" is a word of its own.
    // The last word must arrive unexpanded.
    manager.Send(Datagram(NET_REQUEST_LM_LAUNCH, "-Time 60  -PlayerName \"Jo Ann\" \"\" $(reboot);*"));
    ASSERT_TRUE(HasGameStarted());
    EXPECT_EQ(installation.Read("started.txt"), "<-REMOTE><" + std::to_string(manager.end.address) + "><" +
              std::to_string(manager.end.port) + "><-Time><60><-PlayerName><Jo Ann><><$(reboot);*>\n");
    EXPECT_THAT(folder.Read("Software-Pelomir-LaunchClient.settings"), ContainsRegex("Path=\".*venue\\\\\\\\\"\nExe name=\"Obrenn.exe\""));

    // Ctrl+C in the launch client's terminal goes to its whole session.
    std::istringstream session(installation.Read("session.txt"));
    // The two start out different, so an empty or unreadable file fails the comparison.
    pid_t              leader = 0, game = 1;
    session >> leader >> game;
    EXPECT_EQ(leader, game);
}

TEST_F(LaunchClient, KnowsWhetherTheGameRuns)
{
    const auto expectRunning = [&](int running)
    { EXPECT_EQ(manager.Ask(Datagram(NET_REQUEST_MB_GAME_LAUNCHED)), Datagram(NET_ANSWER_MB_GAME_LAUNCHED, running)); };

    expectRunning(0);
    ASSERT_EQ(TakeInstanceLock("WOProgramInstance"), InstanceLock::Taken);
    expectRunning(1);
    ReleaseInstanceLock();
    expectRunning(0);
}

TEST_F(LaunchClient, SaysWhyALaunchFails)
{
    // The test holds the game's lock itself. A launch then still goes on to look for the program,
    // so both reasons are printed.
    ASSERT_EQ(TakeInstanceLock("WOProgramInstance"), InstanceLock::Taken);
    std::filesystem::remove(installation.path / "Bin/Obrenn.exe");
    CaptureStderr();
    Inject(TestAddress(2), Datagram(NET_REQUEST_LM_LAUNCH, "-Time 60"));
    EXPECT_THAT(GetCapturedStderr(), ContainsRegex("another game is open here\nThe game was not found in .*venue"));
    ReleaseInstanceLock();
}

// One that is still starting hears nothing, and the launch manager may be closed by the time it could.
TEST_F(LaunchClient, TellsTheGameToQuitUntilTheNextIsLaunched)
{
    manager.Send(Datagram(NET_REQUEST_LM_QUIT));
    for (int round = 0; round < 3; ++round)
        EXPECT_EQ(game.Receive(), Datagram(NET_REQUEST_LM_QUIT));
    manager.Send(Datagram(NET_REQUEST_LM_LAUNCH, "-Time 60"));
    manager.Take();
    // Throws away the calls to quit that were sent before the launch took effect. From here on
    // none may come.
    game.Take();
    EXPECT_THAT(game.Take(), IsEmpty());
    EXPECT_TRUE(HasGameStarted());
}

TEST_F(LaunchClient, ObeysOnlyItsOwnNetwork)
{
    CaptureStderr();
    // The first sender is public and the second is private but in a network this machine isn't in.
    // Of the six orders only the two from the third sender may be printed.
    for (const uint32_t sender : {MakeAddress(203, 0, 113, 20), MakeAddress(10, 255, 255, 255), TestAddress(2)})
        for (const uint32_t id : {NET_REQUEST_SHUTDOWN, NET_REQUEST_UPDATE_SVN})
            Inject(sender, Datagram(id));
    EXPECT_EQ(GetCapturedStderr(), "Asked to shut down\nAsked to update " + installation.path.string() + "\n");

    manager.Send(Datagram(NET_REQUEST_CREATEGAME, CMBGameDesc5{}, "Ann", T_SHA1{}, T_SHA1{}));
    EXPECT_THAT(manager.Take(), IsEmpty());
}

TEST(LaunchClientOrders, CountOnlyInPrivateNetworks)
{
    constexpr uint32_t   wide       = MakeAddress(255, 0, 0, 0), usual = MakeAddress(255, 255, 255, 0);
    const T_HOST_ADAPTER adapters[] = {{.address = MakeAddress(203, 0, 113, 5), .mask = usual},
                                       {.address = MakeAddress(192, 168, 7, 5), .mask = usual},
                                       {.address = MakeAddress(172, 32, 0, 5), .mask = usual},
                                       {.address = MakeAddress(10, 1, 2, 3), .mask = wide}};
    // A sender counts if an adapter shares his network and that adapter's own address is private.
    // 192.168.8 fails the mask of 192.168.7, and 172.32 lies just past the private range that ends
    // at 172.31. With the wide mask 10.200 and 10.1 are one network. Loopback counts without an
    // adapter.
    const std::pair<const char*, bool> cases[] = {{"203.0.113.6", false}, {"192.168.7.6", true},  {"192.168.8.6", false},
                                                  {"172.32.0.6", false},  {"10.200.0.1", true},   {"127.0.0.1", true}};
    for (const auto& [sender, counts] : cases)
        EXPECT_EQ(IsPrivateAddress(FindOwnAddress(adapters, ResolveHostAddress(sender))), counts) << sender;
}

TEST_F(LaunchClient, FliesADroneForTheGame)
{
    server.Stop();      // the link reads the drone's address on the receive thread
    cFakeDrone          drone;
    cServerClient       pilot{1, 5656, 15557};      // a game may have another port than the usual one
    ASSERT_TRUE(server.Init(5656, &role));
    EXPECT_EQ(pilot.Ask(Datagram(NET_REQUEST_REMOTE_CONTROL)), Datagram(NET_ANSWER_REMOTE_CONTROL, 0));
    EXPECT_EQ(pilot.Ask(Datagram(NET_REQUEST_REMOTE_CONNECT)), Datagram(NET_ANSWER_REMOTE_CONNECT, 0));

    Inject(MakeAddress(192, 168, 1, 2), Datagram(NET_REQUEST_REMOTE_CMD, 1, 1));
    pilot.Send(Datagram(NET_REQUEST_REMOTE_CMD, 2, 1));
    pilot.Send(Datagram(NET_REQUEST_REMOTE_CMD, 0, 1));
    pilot.Send(Datagram(NET_REQUEST_REMOTE_DEVICE, 1.0f, -0.5f, 0.5f, 0.0f));
    std::string commands;
    EXPECT_TRUE(Eventually([&]
    {
        for (const std::string& datagram : drone.TakeCommands())
            commands += datagram;
        // The drone gets each float as the integer with the same bits: 0.5 is 1056964608, -0.5 is
        // -1090519040 and 1.0 is 1065353216. The pilot's four values arrive in the order third,
        // second, fourth, first.
        return Holds(commands, ",1,1056964608,-1090519040,0,1065353216\r") && Holds(commands, ",290718208\r");
    })) << commands;

    drone.SendReading({.state = 3, .battery = 80});
    const T_DATAGRAM telemetry = pilot.Receive(), beginning = Datagram(NET_REQUEST_REMOTE_NAVDATA, 56, 3, 80);
    ASSERT_EQ(telemetry.size(), 64u);
    EXPECT_TRUE(std::equal(beginning.begin(), beginning.end(), telemetry.begin()));

    // The drone lands, and hears nothing more: once when the game is silent, then when that has left its race.
    const auto isLetGo = [&]
    {
        // First the drone must be told to land, then a whole tenth of a second must pass without
        // orders. Without the pause an empty result would prove nothing.
        return Eventually([&] { return drone.TakeOrders() == cFakeDrone::T_ORDERS{}; }) &&
               Eventually([&] { std::this_thread::sleep_for(std::chrono::milliseconds(100)); return !drone.TakeOrders(); });
    };
    EXPECT_TRUE(isLetGo());
    pilot.Take();
    EXPECT_EQ(pilot.Ask(Datagram(NET_REQUEST_REMOTE_CONNECT)), Datagram(NET_ANSWER_REMOTE_CONNECT, 0));
    pilot.Send(Datagram(NET_REQUEST_REMOTE_CMD, 0, 1));
    EXPECT_TRUE(Eventually([&] { return drone.TakeOrders() == cFakeDrone::T_ORDERS{.flies = true}; }));
    pilot.Send(Datagram(NET_ANSWER_REMOTE_SHUTDOWN));
    EXPECT_TRUE(isLetGo());
    // The drone is a local and is gone before TearDown() runs, so the server has to stop here.
    server.Stop();
}
