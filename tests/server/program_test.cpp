// The whole program: its options, its ways out, and real sessions that meet through it.
#include "server/context.h"
#include "server/server.h"
#include "support/fake_service.h"
#include "support/session_peers.h"

using T_WORDS = std::vector<std::string>;

TEST(Options, ChooseModeWindowAndPort)
{
    // The port is a base, 5656 unless -PORT gives another, plus an offset for the mode: -MB adds
    // 1, so 5555 gives 5556. A -PORT with no number after it keeps the base, and -HIDE has no
    // effect on -MBI or -LMM.
    const struct
    {
        T_WORDS       words;
        ServerRunMode mode;
        bool          shown;
        uint16_t      port;
    } cases[] = {
        {{"-mb"}, ModeMB, false, 5657},
        {{"-HIDE", "-MBI", "-PORT", "5555"}, ModeMB, true, 5556},
        {{"-LC", "-HIDE", "nonsense", "-PORT"}, ModeLC, false, 5656},
        {{"-LMM", "-HIDE", "-FIRST_ID", "4"}, ModeLMM, true, 5662},
        {{"-LMULTI", "-RECORDS_DB", "-AS"}, ModeLMULTI, true, 5756},
        {{"-VQ", "-LMDIR"}, ModeLMDIR, true, 5856},
    };
    for (const auto& expected : cases)
    {
        MarvaneApp app;
        ParseMarvaneOptions(app, expected.words);
        EXPECT_EQ(std::tuple(app.mode.load(), app.options.showWindow, GetServicePort(app)),
                  std::tuple(expected.mode, expected.shown, expected.port)) << expected.words[0];
    }
}

TEST(Program, EndsAtOnceWithTheRightCode)
{
    const cServerFolder folder;
    cFakeService        service;
    // Holds the port of -MB until the test ends, so that the last case can't start. -LC uses 5656
    // and isn't disturbed.
    cUdpSocket          taken;
    service.Answer("STATUS|", "\7");
    ASSERT_TRUE(taken.ListenUDPPort(5657));
    folder.Write("Software-Pelomir-LaunchManager.settings", "Language=1036\n");

    // With -CHECK the exit code is the byte that the service answers to STATUS, here 7.
    const std::tuple<T_WORDS, int8_t, const char*> cases[] = {
        {{"-what"}, 0, "Wrong Option -what\n"},
        {{"-CHECK"}, 0, "Unknown server type"},
        {{"-IPORT", std::to_string(service.Port()), "-CHECK", "-MB"}, 7, ""},
        {{"-CV", "-MB"}, 1, ""},
        {{"-MB"}, -53, "did not start on port 5657"},
    };
    for (const auto& [words, code, text] : cases)
    {
        cRealServer server(folder.path, words);
        // An exit status is one byte, so -53 arrives as 203 and both sides are compared unsigned.
        EXPECT_EQ(server.Wait(), uint8_t(code)) << words[0];
        EXPECT_THAT(server.Output(), HasSubstr(text));
    }

    cChildProcess blind(folder.path, {"DISPLAY=", "QT_QPA_PLATFORM=", BUILD_FOLDER + "/marvane", "-MBI"});
    EXPECT_EQ(blind.Wait(), uint8_t(-50));

    cRealServer first(folder.path, {"-LC", "-HIDE"});
    ASSERT_TRUE(first.AwaitStart());
    // The first still holds 5656. Language 1036 in the settings written above makes the message
    // French.
    cRealServer second(folder.path, {"-LC", "-HIDE"});
    EXPECT_EQ(second.Wait(), uint8_t(-53));
    EXPECT_THAT(second.Output(), HasSubstr("Erreur !: Veuillez fermer"));
    EXPECT_EQ(first.End(), 0);
}

TEST(Program, ASilentServiceDoesNotHoldUpItsEnd)
{
    const cServerFolder folder;
    // Both flags are declared before the server whose handler uses them, so they outlive it. The
    // handler keeps its connection waiting until done is set.
    std::atomic<bool>   asked = false, done = false;
    const cTcpServer    silent([&](int) { asked = true; while (!Eventually([&] { return done.load(); })) {} });
    cRealServer         console(folder.path, {"-AS", "-HIDE", "-AUTOSTART", "-IPORT", std::to_string(silent.Port())});
    folder.WriteScript("Tools/Stop_GameServer.sh", "echo stop > done.txt");
    EXPECT_TRUE(Eventually([&] { return asked.load(); }));
    EXPECT_EQ(console.End(), 0);
    // Ending the console is not stopping the service, so the stop script must not have run.
    EXPECT_EQ(folder.Read("done.txt"), "");
    done = true;
}

TEST(Program, TwoSessionsMeetThroughItAndAreRated)
{
    cPrivateDatabase&  database = FreshDatabase();
    cRealMasterBrowser server(database);
    EXPECT_THAT(ReadText("/proc/" + std::to_string(server.Id()) + "/maps"), AllOf(HasSubstr("/profiles"), Not(HasSubstr("libQt"))));

    // Time stands still while the other process thinks.
    cPeers     peers;
    cPeer &    ann = peers.Add("Ann"), &bob = peers.Add("Bob");
    // A match is erased from what the peer heard, so a later wait for the same words needs them to
    // come again. Step(0) lets the sessions work without moving their time.
    const auto hears = [&](cPeer& peer, const char* what)
    { return Eventually([&] { return peers.Step(0), std::erase(peer.heard, what) > 0; }); };

    ann.session.SetMasterBrowser(TestAddress(), server.PORT);
    ann.session.SetPassword("secret");
    ann.Host(GAME_PROTECTED);
    ASSERT_TRUE(hears(ann, "hosting"));

    bob.session.StartEnumeration(TestAddress(), server.PORT);
    ASSERT_TRUE(Eventually([&] { return peers.Step(0), !bob.listed.empty(); }));
    peers.Run(3000);
    bob.session.CheckJoinPassword(bob.listed[0].sessionId, "guess");
    EXPECT_TRUE(hears(bob, "password invalid"));
    bob.session.CheckJoinPassword(bob.listed[0].sessionId, "secret");
    EXPECT_TRUE(hears(bob, "password valid"));
    bob.persistent = true;
    bob.Join(bob.listed[0]);
    ASSERT_TRUE(Eventually([&] { return peers.Step(5), bob.IsIn(); })) << bob.log;

    // The race counts once the server has seen both there for long enough.
    const std::vector order = {ann.session.CopyClient(1).profileId, ann.session.CopyClient(0).profileId};
    peers.Run(6000);
    std::string ratings;
    EXPECT_TRUE(Eventually([&]
    {
        // The result is sent anew at each look until the table differs from its first ratings, and
        // the variable keeps the reading that ended the wait.
        ann.session.SendRaceResult(1, order);
        return (ratings = database.Query("SELECT Rating FROM profiles")) != "13\n23\n33";
    }));
    // The winner, client 1, gets 1525 and the other 1475, the figures of two new players in
    // rating_test.cpp, so the 13 and 23 in the table didn't count. The third profile took no part.
    EXPECT_EQ(ratings, "1475\n1525\n33");
    EXPECT_EQ(server.End(), 0);
    std::filesystem::remove_all("master_browser");
}

// As "./run server" does it, from an empty folder.
TEST(Program, ServesWithAPrivateDatabaseAndSurvivesAKill)
{
    const cServerFolder folder;
    cServerClient       ann(2, 5556);
    const T_WORDS       serve  = {SOURCE_FOLDER + "/data/server/serve", BUILD_FOLDER + "/marvane", "."};
    const T_DATAGRAM    create = Datagram(NET_REQUEST_CREATEGAME, CMBGameDesc5{}, "Ann", DigestOf("Ann"), T_SHA1{});
    const auto          isDown = [&] { return !std::filesystem::exists(folder.path / "database/socket"); };

    // The kill comes first, so the second round has to start from whatever it left behind.
    for (const int signal : {SIGKILL, SIGTERM})
    {
        folder.Write("logs/MBLog.txt", "");
        cChildProcess script(folder.path, serve);
        while (!Eventually([&] { return Holds(folder.Log(), "Init") || !script.Runs(); })) {}
        ASSERT_THAT(folder.Log(), HasSubstr("Init OK")) << script.Output();
        if (signal == SIGKILL)
        {
            cChildProcess(folder.path, {"mariadb", "--no-defaults", "--socket=database/socket", "records", "-e",
                                        "INSERT INTO profiles (ProfileName, Rating) VALUES ('Ann', 5)"}, "answer.txt").Wait();
            EXPECT_EQ(cChildProcess(folder.path, serve, "second.txt").Wait(), EXIT_IN_USE & 0xFF);
            // The loop ends only when a database answers on the socket again, so status 0 means
            // that the killed one was replaced.
            EXPECT_EQ(cChildProcess(folder.path, {"sh", "-c", "kill -KILL $(cat database/tables/*.pid); sleep 0.2;"
                                                  "until mariadb --no-defaults --socket=database/socket -e 'SELECT 1'; do sleep 0.1; done"},
                                    "answer.txt").Wait(), 0) << "the database isn't started again";
        }
        // The 5 is the rating typed in during the first round. The second round inserts nothing,
        // so there it proves that the tables outlived the kill.
        EXPECT_EQ(ann.Ask(create), Datagram(NET_ANSWER_CREATEGAME, 1, ann.end, 0, 0, 5));
        EXPECT_EQ(std::filesystem::status(folder.path / "database").permissions(), std::filesystem::perms::owner_all);
        EXPECT_EQ(script.End(signal), signal == SIGKILL ? -1 : 0);
        EXPECT_TRUE(Eventually(isDown));
        // flock waits until the lock is free, so the next round can't run into the holder of this
        // one.
        EXPECT_EQ(cChildProcess(folder.path, {"flock", "database.lock", "true"}, "answer.txt").Wait(), 0);
        folder.Write("Software-Pelomir-MasterBrowser.settings", "Database Socket = \"database/socket\"\r\n");      // edited by hand
        // A log of 11 MB makes the next start move it to database.log.old, which is checked after
        // the loop.
        std::filesystem::resize_file(folder.path / "database/database.log", 11 << 20);
    }
    EXPECT_TRUE(std::filesystem::exists(folder.path / "database/database.log.old"));
    // Both files hold 100,000 records, of 44 and 2460 bytes.
    EXPECT_EQ(std::filesystem::file_size(folder.path / "users"), 4'400'000u);
    EXPECT_EQ(std::filesystem::file_size(folder.path / "profiles"), 246'000'000u);
}
