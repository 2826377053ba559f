// Real programs race one lap of a short track against each other, their trucks on the autopilot. They have no display, and take the
// lap's real time.
#include <gmock/gmock.h>

#include "game/online/online.h"
#include "support/game_scope.h"
#include "support/real_server.h"

namespace
{
// The blank at the end keeps the last word apart from the options that Start() appends right
// behind it.
constexpr char ON_AUTOPILOT[] = "-CONF 0 4 8 1 1 1 1 0 0 2 2 2 1 0 0 2 2 9 0 1 -NOCHECKPOINT ";

// Four machines with routers between them: "server" at 198.51.100.10, "ann", and "bob" with "eve".
class cHomeNetworks
{
public:
    // Waits until the script's output ends in "ready" or the script exits. An exit also stops the
    // waiting, so the second Runs() is what turns it into false.
    bool AreUp()
    {
        return Eventually([this] { return m_keeper.Output().ends_with("ready\n") || !m_keeper.Runs(); }) && m_keeper.Runs();
    }

    // Words to put in front of a command so that it runs on the given machine. They open with an
    // option for env, not with a program, so they have to be handed to env. The mount namespace is
    // entered along with the network's because "ip netns exec" looks up machine names in a mounted
    // folder that may exist only there.
    std::vector<std::string> On(const char* machine) const
    {
        return {"-u", "HVN_ADDRESS", "nsenter", "--mount", "--net", "--target", std::to_string(m_keeper.Id()),
                "ip", "netns", "exec", machine};
    }

    std::string WhyNot() const { return m_keeper.Output(); }

private:
    // On() reaches the networks through the id of this process, so it has to run for as long as
    // programs are started in them.
    cChildProcess m_keeper{"home_networks", {SOURCE_FOLDER + "/tests/online/home_networks"}};
};

// Each player has an installation of its own, and with it its own settings and log. Start() may be
// called again on the same installation once the former program has ended.
class cPlayer
{
public:
    explicit cPlayer(const char* name) : installation(name), m_name(name)
    {
        namespace fs = std::filesystem;
        // Merges the folder into the installation. No option to overwrite is given, so a file that
        // exists on both sides makes the copy throw. The edit below then puts Oval ahead of Ridge.
        fs::copy(BUILD_FOLDER + "/tests/oval/HVN", installation.Path() + "/HVN", fs::copy_options::recursive);
        installation.Edit("Scripts/Games/HVN.ini", "LEVELS = Ridge", "LEVELS = Oval, Ridge");
        fs::create_symlink(BUILD_FOLDER + "/tests/liblossy_network.so", installation.Path() + "/lossy.so");     // its path may have blanks
    }

    // The place as for cRealServer.
    void Start(std::vector<std::string> words, const std::string& options, bool overBadLine = false)
    {
        // The words for the place come first, then env, the program and its arguments. "env -C"
        // changes the folder before the program starts, which is why "-LOGPATH ." and "-PATH ."
        // below mean the installation.
        words.insert(words.end(), {"env", "-C", installation.Path(), "HVN_SETTINGS=" + installation.Path(), "SDL_VIDEODRIVER=dummy"});
        // LD_PRELOAD is split at blanks, hence the short relative name, which resolves because env
        // has already changed the folder. The library is loaded ahead of AddressSanitizer's
        // runtime, which would refuse to run if it still checked the link order.
        if (overBadLine)
            words.insert(words.end(), {"LD_PRELOAD=./lossy.so", "LOSSY_NETWORK=0.1 0 100 20",
                                       "ASAN_OPTIONS=detect_leaks=0:verify_asan_link_order=0"});
        words.push_back(BUILD_FOLDER + "/hvn");
        // The line is split at white space, so neither a player's name nor an option can contain a
        // blank.
        std::istringstream line("-WINDOWED -WIDTH 640 -HEIGHT 480 -DEBUG_LEVEL 3 -LOGPATH . -PATH . -PLAYERNAME " + m_name +
                                " " + ON_AUTOPILOT + options);
        words.insert(words.end(), std::istream_iterator<std::string>(line), {});
        // Awaits() and Result() read this file, and a log left by an earlier start would answer
        // for the new one.
        std::filesystem::remove(installation.Path() + "/Log.txt");
        process.emplace(installation.Path(), words);
    }

    std::string Log() const { return ReadText(installation.Path() + "/Log.txt"); }

    // The limit only keeps a broken test from hanging.
    bool Awaits(const std::string& text)
    {
        // 6000 rounds of 100 ms make at least ten minutes. The wait also ends when the program
        // exits, and the log is then read once more, because the text may have been written just
        // before the exit. Start() must have been called.
        for (int tenths = 0; tenths < 6000 && Log().find(text) == std::string::npos && process->Runs(); ++tenths)
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        return Log().find(text) != std::string::npos;
    }

    // Returns the part of each result line behind the 22 characters of the searched text, in the
    // order of the log: "Network race result : 1, Ann, 65000 ms" gives "1, Ann, 65000 ms".
    // Whatever stands in front of it is dropped, so the lists of different players can be
    // compared.
    std::vector<std::string> Result() const
    {
        std::vector<std::string> lines;
        std::istringstream       log(Log());
        for (std::string line; std::getline(log, line);)
            if (const size_t at = line.find("Network race result : "); at != std::string::npos)
                lines.push_back(line.substr(at + 22));
        return lines;
    }

    // What the host's page and the network page would have stored.
    void Configure(const char* password, const std::string& masterBrowser = AddressText(TestAddress())) const
    {
        // Fills in the game's global settings inside the test process and saves them with the
        // game's own functions. The tests call this only while the player's program isn't running.
        const cGameScope game(installation);
        snprintf(_GameBase.system.config.gamePassword, sizeof(_GameBase.system.config.gamePassword), "%s", password);
        _GameBase.system.config.finishDeadline = 120;
        _OnlineBase.settings.masterBrowser     = masterBrowser;
        EXPECT_TRUE(Game_SaveGameConfig() && Game_SaveNetworkSettings());
    }

    cGameInstallation            installation;
    std::optional<cChildProcess> process;

private:
    std::string m_name;
};

// Place, name and a time of five or six digits, that is from 10 seconds to just under 17 minutes.
auto HasFinished()
{
    return testing::MatchesRegex("[1-3], [A-Za-z]+, [1-9][0-9]{4,5} ms");
}
}

TEST(Programs, ThreeRaceOverABadLineAgreeOnTheResultAndAreToldWhenTheHostDies)
{
    cPlayer ann("Ann"), bob("Bob"), eve("Eve");
    ann.Configure("");
    ann.Start(OnMachine(2), "-SERVER -PLAYERCOUNT 3", true);
    // The clients start only after the host has logged this, so that there is a game for them to
    // join.
    ASSERT_TRUE(ann.Awaits("Received Network config")) << ann.process->Output();
    bob.Start(OnMachine(3), "-CAR 2 -CLIENT " + AddressText(TestAddress(2)), true);
    eve.Start(OnMachine(4), "-CLIENT " + AddressText(TestAddress(2)), true);

    // The lists are compared only after the third place is in every log, or one of them might
    // still be incomplete.
    for (cPlayer* player : {&ann, &bob, &eve})
        ASSERT_TRUE(player->Awaits("Network race result : 3")) << player->process->Output();
    EXPECT_THAT(ann.Result(), testing::AllOf(testing::SizeIs(3), testing::Each(HasFinished())));
    // Whole lines are compared, so places, names and times must agree to the millisecond.
    EXPECT_EQ(bob.Result(), ann.Result());
    EXPECT_EQ(eve.Result(), ann.Result());

    EXPECT_EQ(eve.process->End(), 1) << eve.process->Output();
    EXPECT_TRUE(ann.Awaits("Eve has left"));
    // SIGKILL can't be caught, so Ann's program has no chance to say goodbye and Bob's must notice
    // the loss by itself.
    ann.process->End(SIGKILL);
    EXPECT_TRUE(bob.Awaits("The host has left"));
    EXPECT_EQ(bob.process->End(), 1) << bob.process->Output();
    // A killed program has no exit status of its own to check, so its output is searched for
    // sanitizer reports instead.
    EXPECT_THAT(ann.process->Output(), testing::Not(testing::HasSubstr("Sanitizer")));
}

TEST(Programs, TwoMeetThroughTheServerWithAPasswordAndAreRated)
{
    if (!std::filesystem::exists(BUILD_FOLDER + "/marvane"))
        GTEST_SKIP() << "the server isn't built";
    const cPrivateDatabase database;
    database.Query("INSERT INTO profiles (ProfileName) VALUES ('Ann'), ('Bob')");
    const cRealMasterBrowser server(database);
    // The clients are sent to the address that Configure() stores for the master browser by
    // default, not to Ann's machine.
    const std::string        joining = "-PORT 5556 -CLIENT " + AddressText(TestAddress());

    cPlayer ann("Ann"), bob("Bob");
    ann.Configure("secret");
    bob.Configure("guess");
    ann.Start(OnMachine(2), "-SERVER -PORT 5556 -PLAYERCOUNT 2");
    ASSERT_TRUE(ann.Awaits("Received Network config")) << ann.Log();
    bob.Start(OnMachine(3), joining);
    ASSERT_TRUE(bob.Awaits("The password is wrong"));
    EXPECT_EQ(bob.process->End(), 1);

    bob.Configure("secret");
    bob.Start(OnMachine(3), joining);
    ASSERT_TRUE(ann.Awaits("Network race result : 2") && bob.Awaits("Network race result : 2"));
    ASSERT_THAT(ann.Result(), testing::Each(HasFinished()));
    EXPECT_EQ(bob.Result(), ann.Result());

    // Skips "1, " and takes three letters: "1, Ann, 65000 ms" gives "Ann". This works because both
    // names have three letters.
    const std::string winner = ann.Result().front().substr(3, 3);
    // The ratings may reach the database later than the results reach the logs. The queries below
    // are asked only once, so both rows must be rated before them.
    EXPECT_TRUE(Eventually([&] { return database.Query("SELECT COUNT(*) FROM profiles WHERE Rating > 0") == "2"; }));
    EXPECT_EQ(database.Query("SELECT ProfileName FROM profiles WHERE Rating > 1500"), winner);
    EXPECT_EQ(database.Query("SELECT COUNT(*) FROM profiles WHERE Rating < 1500"), "1");
    EXPECT_EQ(ann.process->End(), 1) << ann.process->Output();
    EXPECT_TRUE(Eventually([&] { return server.Log().find("HOST_LEAVE Success") != std::string::npos; }));
    EXPECT_EQ(bob.process->End(), 1) << bob.process->Output();
    // Neither log may show the password. Bob's log covers only his second start, as Start()
    // removed the first one.
    EXPECT_THAT(ann.Log() + bob.Log(), testing::Not(testing::HasSubstr("secret")));
}

TEST(Programs, ThreeBehindHomeRoutersMeetThroughTheServerAndAgreeOnTheResult)
{
    if (!std::filesystem::exists(BUILD_FOLDER + "/marvane"))
        GTEST_SKIP() << "the server isn't built";
    // Declared ahead of the server and the players, so it is destroyed after them and the programs
    // never outlive their networks.
    cHomeNetworks networks;
    if (!networks.AreUp())
        GTEST_SKIP() << "no networks can be made here: " << networks.WhyNot();
    const cPrivateDatabase database;
    database.Query("INSERT INTO profiles (ProfileName) VALUES ('Ann'), ('Bob'), ('Eve')");
    const cRealMasterBrowser server(database, networks.On("server"));

    cPlayer     ann("Ann"), bob("Bob"), eve("Eve");
    const char* address = "198.51.100.10";
    // The server has another address inside these networks, so the default of Configure() won't
    // do.
    ann.Configure("", address);
    ann.Start(networks.On("ann"), "-SERVER -PORT 5556 -PLAYERCOUNT 3");
    ASSERT_TRUE(ann.Awaits("Received Network config")) << ann.Log();
    bob.Start(networks.On("bob"), std::string("-PORT 5556 -CLIENT ") + address);
    // Bob and Eve share a home network and use the same port, so the port alone doesn't tell them
    // apart.
    eve.Start(networks.On("eve"), std::string("-PORT 5556 -CLIENT ") + address);

    for (cPlayer* player : {&ann, &bob, &eve})
        ASSERT_TRUE(player->Awaits("Network race result : 3")) << player->Log();
    EXPECT_THAT(ann.Result(), testing::AllOf(testing::SizeIs(3), testing::Each(HasFinished())));
    EXPECT_EQ(bob.Result(), ann.Result());
    EXPECT_EQ(eve.Result(), ann.Result());
}
