// The console's client, and what its refresh does about a service that is down.
#include "server/context.h"
#include "server/server.h"
#include "support/fake_service.h"

TEST(Console, ReadsUsersFromAnyAnswer)
{
    // The first field is the number online and also limits how many pairs are read: with 1, bob is
    // left out. With 9 the list still ends at the ";", and with 2000000000 where the answer ends,
    // so that anna's missing value reads as ERROR.
    const std::pair<const char*, const char*> cases[] = {
        {"2|anna|5|bob|7|;|", "2 anna=5 bob=7"}, {"1|anna|5|bob|7|;|", "1 anna=5"}, {"9|anna|5|;|", "9 anna=5"},
        {"2000000000|anna|", "2000000000 anna=ERROR"}, {"nonsense", "0"}, {"-1|anna|5|", "-1"},
    };
    cFakeService   service;
    cServerConsole console;
    console.SetPort(service.Port());
    for (const auto& [answer, expected] : cases)
    {
        service.Answer("USERS|", answer);
        const T_SERVICE_USERS users = console.Users().value();
        std::string           read  = std::to_string(users.online);
        for (const auto& [name, value] : users.listed)
            read += " " + name + "=" + value;
        EXPECT_EQ(read, expected);
    }

    service.Answer("DEBUG_INFO|", std::string(70'000, 'x') + "|");
    EXPECT_EQ(console.DebugInfo(), "ERROR");
    EXPECT_EQ(console.GetLastError(), "Internal buffer too small");
}

TEST(Console, TellsItsFailuresApart)
{
    cServerConsole console;
    EXPECT_EQ(console.Status(), -50);
    EXPECT_EQ(console.GetLastError(), "Failed to connect" + std::to_string(ECONNREFUSED));
    // Without a connection even DebugInfo() holds no value, while an answer that can't be received
    // gives the text "ERROR".
    EXPECT_FALSE(console.Users() || console.MemInfo() || console.DebugInfo());

    cFakeService service;
    console.SetPort(service.Port());
    // The status is one signed byte: 0xFE is 254, and 254 - 256 = -2.
    service.Answer("STATUS|", "\xFE");
    EXPECT_EQ(console.Status(), -2);
    EXPECT_EQ(console.AllDisconnect(), -51);

    std::atomic<bool> done = false;
    const cTcpServer  silent([&](int) { Eventually([&] { return done.load(); }); });
    console.SetPort(silent.Port());
    console.patience = 200;
    EXPECT_EQ(console.Status(), -51);
    EXPECT_EQ(console.DebugInfo(), "ERROR");
    EXPECT_EQ(console.GetLastError(), "Could not receive client request");
    done = true;
}

TEST(Console, MailsFromTheSecondFailureOnAndThenEveryQuarterHour)
{
    const cServerFolder       folder;
    const cSteppedServerClock clock;
    MarvaneApp                app;
    app.mode = ModeVQ;
    // The steps add up. The second failure, at 5 seconds, mails. At 905 seconds exactly 900 have
    // passed since that mail, which is not yet enough, and at 906 the next one is due.
    for (const auto& [seconds, mails] : {std::pair{0, false}, {5, true}, {900, false}, {1, true}})
    {
        clock.Step(seconds * 1000);
        testing::internal::CaptureStderr();
        RefreshServerPage(app);
        EXPECT_EQ(testing::internal::GetCapturedStderr(),
                  mails ? "Asked to mail " + (folder.path / "mail_alert_vq.txt").string() + "\n" : "");
    }
}

TEST(Console, AutostartRevivesOnlyAServiceOnThisMachine)
{
    const cServerFolder folder;
    folder.WriteScript("Tools/Start_GameServer.sh", "echo start >> done.txt");
    folder.WriteScript("Tools/Stop_GameServer.sh", "echo stop >> done.txt");
    // Both hosts are down and share one folder, so a script run for the remote one would leave a
    // second "stop" and "start" in done.txt.
    for (const char* host : {"192.0.2.1", "127.0.0.1"})
    {
        MarvaneApp app;
        ParseMarvaneOptions(app, std::vector<std::string>{"-as", "-autostart", "-IP", host});
        RefreshServerPage(app);
    }
    EXPECT_EQ(folder.Read("done.txt"), "stop\nstart\n");
}
