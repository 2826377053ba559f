// What the network server does in every mode, the list of simulators, and the timer.
#include "server/context.h"
#include "server/core/timer_thread.h"

namespace
{
// Answers nothing, so what a client receives comes from the server itself. The count is atomic
// because the server's thread raises it while the test reads it.
struct T_SILENT_ROLE : cServerRole
{
    void OnMessage(const T_ENDPOINT&, CNetObject*) override { ++messages; }

    std::atomic<int> messages = 0;
};
}

TEST(NetworkServer, SaysWhoItIs)
{
    const cServerFolder folder;
    T_SILENT_ROLE       role;
    cServerClient       client(2, 5656);
    cMasterBrowser      server, second;
    setenv("HVN_HOST_NAME", "Seat 1", 1);
    // The version is four pairs of decimal digits, one byte each: 99 becomes 0x63, and what
    // follows the eighth digit is ignored. "0102" is too short and gives 0. The file is read by
    // Init(), hence a new Init() in each round.
    for (const auto& [text, version] : {std::pair{"0102", 0}, {"01020399 and more", 0x01020363}})
    {
        folder.Write("LatestVersion.txt", text);
        ASSERT_TRUE(server.Init(5656, &role));
        EXPECT_EQ(client.Ask(Datagram(NET_REQUEST_MB_ALIVE, 0)), Datagram(NET_ANSWER_MB_ALIVE, "Seat 1", version));
    }

    // The thread checker sees no order in datagrams, and the server's thread reads the environment.
    const auto meetServer = [&]
    {
        // The atomic count gives the two threads an order: once the test sees it change, what the
        // server's thread read before comes before what the test does next. So this is called on
        // both sides of the change of machine, the second time before "later" goes out of scope.
        role.messages = 0;
        client.Send(Datagram(NET_REQUEST_KEEP_ALIVE));
        EXPECT_TRUE(Eventually([&] { return role.messages != 0; }));
    };
    {
        const cAsMachine later(7);      // the network may come after the server
        meetServer();
        const auto       part = [](int shift) { return uint8_t(TestAddress(7) >> shift); };
        EXPECT_EQ(client.Ask(Datagram(NET_REQUEST_MB_MAC_ADDR)),
                  Datagram(NET_ANSWER_MB_MAC_ADDR, uint8_t{2}, uint8_t{0}, part(24), part(16), part(8), part(0)));
        meetServer();
    }

    EXPECT_FALSE(second.Init(5656, &role));
    EXPECT_THAT(folder.Log(), ContainsRegex("Init OK, Client Version : 1.2.3.99\n.*Init FAILED Listen Failed on port 5656\n$"));
}

TEST(NetworkServer, KeepsChatOnOneLineAndDropsWhatIsNoMessage)
{
    const cServerFolder folder;
    T_SILENT_ROLE       role;
    cServerClient       client(2, 5656);
    cMasterBrowser      server;
    ASSERT_TRUE(server.Init(5656, &role));
    client.Send(Datagram(NET_EVENT_CHAT_TO_ALL, "Ann\r", "%s\n[forged]"));
    // An empty datagram, one of 3 bytes and one of 1251 don't reach the role. Neither does the
    // chat line above, which the server handles itself.
    for (const size_t size : {0, 3, 1251})
        client.Send(T_DATAGRAM(size));
    EXPECT_THAT(client.Take(), IsEmpty());
    EXPECT_EQ(role.messages, 0);
    EXPECT_THAT(folder.Read("logs/MBChatLog.txt"), testing::MatchesRegex("\\[../../....:..:..\\] from " + AddressText(TestAddress(2)) +
                                                                         " \\(Ann \\) : %s \\[forged\\]\n"));
}

TEST(Logs, AFullOneIsKeptInPlaceOfTheOneBefore)
{
    const cServerFolder folder;
    // The second round finds a .old file from the first. It must end up with the letter s
    // throughout, so the older log is replaced and not added to.
    for (const char* line : {"first", "second"})
    {
        folder.Write("logs/MBLog.txt", std::string(10 << 20, line[0]));
        MBLog("%s", line);
        EXPECT_THAT(folder.Log(), testing::MatchesRegex("\\[.{16}\\] " + std::string(line) + "\n"));
        EXPECT_EQ(folder.Read("logs/MBLog.txt.old"), std::string(10 << 20, line[0]));
    }
}

TEST(SessionList, FollowsASimulator)
{
    const cServerFolder       folder;
    const cSteppedServerClock clock;
    cSessionList              hosts;
    // Returns -1 once the host is gone. The host is stored as "Seat" and looked up as "SEAT", so
    // case must not matter.
    const auto                stateAfter = [&](int32_t seconds)
    {
        clock.Step(seconds * 1000);
        hosts.CheckSessionTimeouts();
        const CMBOneSessionItem* host = hosts.FindHostByName("SEAT");
        return host ? host->state : -1;
    };

    hosts.UpdateHost({7, 1}, "Seat", {}, 3);
    EXPECT_EQ(stateAfter(2), 3);
    EXPECT_EQ(stateAfter(1), 0);

    // While it closes, its answers are passed over.
    hosts.UpdateHost({7, 2}, "Game", 0, HOST_STATE_CLOSING);
    // The closing state came from port 2 under another name and still applies to "Seat": a host is
    // known by its address alone. It stays for 60 seconds and is gone at 61.
    EXPECT_EQ(stateAfter(60), HOST_STATE_CLOSING);
    hosts.UpdateHost({7, 1}, "Seat", 1, 3);
    EXPECT_EQ(stateAfter(0), HOST_STATE_CLOSING);
    EXPECT_EQ(stateAfter(1), -1);

    hosts.UpdateHost({7, 1}, "Seat", {}, 3);
    // Setting the clock forward must not age a host. It still loses its state 3 seconds after its
    // answer, and is dropped by 2 + 1 + 18 = 21 seconds.
    clock.SetForward(3600);
    EXPECT_EQ(stateAfter(2), 3);
    EXPECT_EQ(stateAfter(1), 0);
    EXPECT_EQ(stateAfter(18), -1);
}

TEST(SessionList, AFloodOfForgedSendersNeitherGrowsNorSlowsIt)
{
    const cSteppedServerClock clock;
    cSessionList              hosts;
    hosts.UpdateHost({7, 1}, "Seat", {}, 3);
    // These are 99,900 different addresses. The list must stay below 20,000 entries and still keep
    // the host that was there first.
    for (uint32_t sender = 100; sender < 100'000; ++sender)
        hosts.UpdateHost({sender, 1}, "Forged", {}, {});
    hosts.UpdateHost({7, 1}, "Seat", {}, 1);
    EXPECT_EQ(hosts.FindHostByName("Seat")->state, 1);
    EXPECT_LT(hosts.Items().size(), 20'000u);
}

TEST(Timer, CallsAtOnceAndThenByItsPeriod)
{
    const cSteppedServerClock clock;
    std::atomic<int>          first = 0, second = 0;
    TimerThread               timer;
    EXPECT_FALSE(timer.StopTimer());
    timer.StartTimer(1000, [&] { ++first; });
    ASSERT_TRUE(Eventually([&] { return first == 1; }));

    // Starting again replaces the running timer, so the first callback must stay at its one call.
    timer.StartTimer(5000, [&] { second = int(ServerClock.milliseconds()); });
    EXPECT_TRUE(Eventually([&] { return clock.Step(100), second != 0; }));
    EXPECT_TRUE(timer.StopTimer());
    EXPECT_GT(second, 5000);
    EXPECT_EQ(first, 1);
}

TEST(Timer, AThreadThatWasLeftBehindDoesNotComeBack)
{
    const cSteppedServerClock clock;
    std::atomic<bool>         entered = false, released = false;
    std::thread::id           stuck;
    std::atomic<int>          calls = 0;
    TimerThread               timer;
    timer.StartTimer(1000, [&]
    {
        stuck   = std::this_thread::get_id();
        entered = true;
        Eventually([&] { return released.load(); });
    });
    ASSERT_TRUE(Eventually([&] { return entered.load(); }));
    // The callback is still blocked here, so StopTimer() can't have waited for it to return. Its
    // thread lives on, and once released it must end instead of picking up the callback of the
    // timer started next.
    EXPECT_TRUE(timer.StopTimer());

    timer.StartTimer(1000, [&] { ++calls; EXPECT_NE(std::this_thread::get_id(), stuck); });
    released = true;
    EXPECT_TRUE(Eventually([&] { return clock.Step(2000), calls > 3; }));
}
