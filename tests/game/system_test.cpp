// The game's start and stop, its configuration, and what the command line and a launch manager ask of it.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include "support/game_scope.h"
#include "support/test_disk.h"
#include "vehicles/world_cars.h"

namespace
{
namespace fs = std::filesystem;

// Starts and stops whole games on a temporary installation and checks what remains between the
// runs: the saved configuration, the players, memory and the state of the main loop. The command
// line is tested alone through the option parser and then together with a running game. Most tests
// share one pattern, in which a game scope opens the game, its end closes and saves it, and a
// second scope on the same installation shows what was kept. Damage is staged directly on the
// configuration file, whose path this helper gives. The last tests play the part of a launch
// manager that starts a race and commands it through the session link.
fs::path ConfigFile(const cGameInstallation& installation)
{
    return installation.User("Default", "Sessions/Game/AppHVNConfig.icfg");
}

// The words that each option takes.
std::vector<uint32_t> Parse(std::vector<std::string> texts)
{
    // These pointers lead into the strings of the parameter, which is taken by value so that the
    // parser gets writable text that lives until the return.
    std::vector<char*> words;
    for (std::string& text : texts)
        words.push_back(text.data());
    // The options are global, so what an earlier call set would otherwise show up in this one.
    GameOptions = {};
    std::vector<uint32_t> taken;
    // An unknown word takes 0, and the step of at least 1 keeps the loop from standing still on
    // it. The last result can be read here because the body has always added one first.
    for (uint32_t i = 0; i < words.size(); i += std::max(taken.back(), 1u))
        taken.push_back(Game_ParseOption(static_cast<uint32_t>(words.size()), words.data(), i));
    return taken;
}
}

TEST(CommandLine, AConfigurationEndsAtTheFirstWordThatIsNoNumber)
{
    // "-conf" takes itself and nine numbers, which makes 10; the -1 counts as a number in spite of
    // its dash. "-Time" takes 2, the unknown "-Session" 0, "kmh" 1, and "-LAPS" without a value
    // only itself. Upper and lower case make no difference.
    EXPECT_THAT(Parse({"-conf", "1", "2", "2", "1", "2", "-1", "3", "5", "0", "-Time", "90", "-Session", "kmh", "-LAPS"}),
                testing::ElementsAre(10, 2, 0, 1, 1));
    const T_GAME_OPTIONS& options = GameOptions;
    EXPECT_EQ(std::tuple(options.style, options.category, options.track, options.car, options.laps, options.computerDrivers, options.asr),
              std::tuple(1, 2, 0, 1, 3, 5, NOT_GIVEN));
    EXPECT_EQ(std::tuple(options.raceTime, options.speedUnit), std::tuple(90, 1));

    // Twenty-two numbers follow the option but it takes at most twenty, so 21 words are gone and
    // the last two are left as unknown.
    std::vector<std::string> full(23, "1");
    full[0] = "-CONF";
    EXPECT_THAT(Parse(full), testing::ElementsAre(21, 0, 0));
    EXPECT_EQ(options.carsOnAutopilot, 1);

    Parse({"-LAPS", "300", "-TIME", "40000", "-TRACK", "-300"});
    // Values too large for their fields stop at the highest one, 127 laps for 300 and 32767 for
    // 40000, instead of wrapping round. A track of -300 counts as none given.
    EXPECT_EQ(std::tuple(options.laps, options.raceTime, options.track), std::tuple(INT8_MAX, INT16_MAX, NOT_GIVEN));

    // The accented letter takes two bytes in UTF-8, so the text has 64. One byte of it alone would
    // be broken text, so the whole letter goes and 62 stay.
    Parse({"-PLAYERNAME", std::string(62, 'a') + "é"});
    EXPECT_EQ(options.playerName, std::string(62, 'a')) << "cut between characters";
    GameOptions = {};
}

TEST(CommandLine, OptionsReachThePlayer)
{
    const cGameInstallation installation;
    const cGameScope game(installation,
                          "-PLAYERNAME Ada -CAR 2 -SKIN 3 -DIFFICULTY 1 -ABS 0 -AGB 1 MPH -CAM 3 -MUSICVOLUME 0.55 -PLAYERCOUNT 4 "
                                        "-NUMAI 0 -NORESPAWN");
    const T_PLAYER* player = Game_LocalPlayer();
    EXPECT_STREQ(player->name, "Ada");
    EXPECT_STREQ(TextOf(player->objConfig->skin), "Silver");
    EXPECT_STREQ(TextOf(player->camera), "G09FollowFar");
    // The numbers are translated on their way: a difficulty of 1 becomes 75, a volume of 0.55
    // becomes 5, and "-AGB 1" leaves the automatic gearbox off.
    EXPECT_EQ(std::tuple(GameLink.difficulty, player->car->chassis.mABS, player->helps.automaticGearbox,
                         player->miles, player->musicVolume),
              std::tuple(75u, 0, false, true, 5));
    EXPECT_EQ(_GameBase.system.config.maxPlayers, 16u) << "which he hosts with another evening";
    EXPECT_FALSE(HasRaceOption(RACE_RESPAWN));
}

// What the player changes himself in such a run stays.
TEST(CommandLine, WhatAnotherProgramChoosesHoldsForItsRun)
{
    const cGameInstallation installation;
    // Collects the choices as copies, with the texts as strings of their own, because they are
    // compared after the game they were read from has closed.
    const auto              choices = []
    {
        const T_PLAYER& player = *Game_LocalPlayer();
        const auto&     gains  = _GameBase.system.config.motion.gains;
        return std::tuple(player.helps.automaticGearbox, player.helps.asr, std::string(TextOf(player.camera)),
                          std::string(TextOf(player.categoryConfig->car)), player.laps, std::vector<int>(std::begin(gains), std::end(gains)));
    };
    // Choices can be read only while a game is open, so this stays empty until the first scope
    // fills it.
    std::optional<decltype(choices())> before;
    {
        const cGameScope game(installation);
        // A truck picked by the player gives the later runs a choice of his own that they could
        // spoil.
        Game_SetPlayerCar(Game_LocalPlayer(), "Cinder");
        before = choices();
    }
    for (const char* conf : {"-CONF 0 4 1 1 2 2 3 1 0 0 0 0 0 1 1 3 0 4 50 1", "-CONF 0 4 1 0 0 0 9"})
    {
        const cGameScope game(installation, conf);
        EXPECT_NE(choices(), *before) << conf;
        // This is set by the player during the run and not by the command line, so it is left out
        // of the collected choices and checked by itself at the end.
        Game_LocalPlayer()->helps.abs = 1;
    }
    const cGameScope game(installation);
    EXPECT_EQ(choices(), *before);
    EXPECT_EQ(Game_LocalPlayer()->helps.abs, 1);
}

TEST(CommandLine, TheNameOfAKnownPlayerChoosesHim)
{
    const cGameInstallation installation;
    {
        const cGameScope game(installation);
        // A player created here would be the local one at the next start, so finding "Default"
        // there is the doing of the option.
        Game_CreateNewLocalPlayer("Ada", 4, 0);
    }
    const cGameScope game(installation, "-PLAYERNAME Default");
    EXPECT_STREQ(Game_LocalPlayer()->name, "Default");
    EXPECT_NE(Game_FindPlayer("Ada"), nullptr);
}

TEST(System, ThatNothingCouldBeSavedIsShownUntilItIs)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-NUMAI 1");
    // Plays a race only as far as launching and leaving it, which makes the game save, and returns
    // the notice that the menu shows two passes later.
    const auto              noticeAfterRace = [&]
    {
        EXPECT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false));
        Game_LeaveRace();
        game.Pass(2);
        return _GameBase.menu.notice.load();
    };
    const fs::path file = ConfigFile(installation);
    fs::remove(file);
    // A folder in the file's place makes every attempt to write the file fail.
    fs::create_directory(file);
    // The plus turns the enumerator into a plain number for the comparison.
    EXPECT_EQ(noticeAfterRace(), +GAME_TEXT_NOT_SAVED);
    fs::remove(file);
    EXPECT_EQ(noticeAfterRace(), 0u);
}

TEST(System, WhoMakesRoomOnTheDiskWhenHeQuitsStillSavesHisPlayers)
{
    const cGameInstallation installation;
    // The message box function has no captures, so what it uses must be static. Both are set anew
    // below because statics outlive a repeated run of the test.
    static fs::path         file;
    static int              asked;
    file = ConfigFile(installation), asked = 0;
    {
        const cGameScope game(installation, "-PLAYERNAME Ada");
        fs::remove(file);
        fs::create_directory(file);
        SetMessageBoxFunction([](const char*, const char*, MessageButtons, MessageIcon)
                              { return ++asked == 2 && fs::remove(file), MessageAnswer::Yes; });
    }
    EXPECT_EQ(asked, 2);
    const cGameScope game(installation);
    EXPECT_STREQ(Game_LocalPlayer()->name, "Ada");
}

// Only what the game writes lies on the disk.
TEST(System, APowerCutTakesNothingOfTheFirstSession)
{
    const cGameInstallation installation;
    const cTestDisk         disk;
    if (!disk.IsThere())
        GTEST_SKIP() << cTestDisk::NEEDS;
    // Moves both folders to the test disk and leaves links behind, so the game writes there under
    // its usual paths. They are created first because the copy needs a source, and removed before
    // linking because a link can't take the place of a folder.
    for (const fs::path folder : {"System/Users", "HVN/Resources/Replays"})
    {
        const fs::path played = installation.Path() / folder, onDisk = fs::absolute(folder.filename());
        fs::create_directories(played);
        fs::copy(played, onDisk, fs::copy_options::recursive);
        fs::remove_all(played);
        fs::create_directory_symlink(onDisk, played);
    }
    // What the preparation wrote is settled first, so that anything lost later was written by the
    // game.
    disk.Settle();
    {
        cGameScope game(installation, "-TRACK 1 -NUMAI 0");
        game.Drive(100);
        ASSERT_TRUE(Game_SaveReplayFile(Game_GetReplayPath("Mine").c_str()));
        // Asked once while the game is open, so the replay must be on the disk as soon as saving
        // it has returned, and once more after closing for the configuration.
        EXPECT_EQ(disk.LostByPowerCut(), "");
    }
    EXPECT_EQ(disk.LostByPowerCut(), "");
    EXPECT_TRUE(fs::exists(ConfigFile(installation)));
}

TEST(System, PlayersAndSettingsAreThereAtTheNextStart)
{
    const cGameInstallation installation;
    {
        const cGameScope game(installation);
        EXPECT_STREQ(Game_LocalPlayer()->name, "Default");
        Game_SetPlayerCar(Game_CreateNewLocalPlayer("Ada", 4, 0), "Badger");
        strcpy(_GameBase.system.config.gamePassword, "secret");
        _GameBase.system.config.finishDeadline = 2;
        _GameBase.system.config.sessionPort    = 0;
    }
    // The file holds the password of the player's game, so nobody but its owner may read it.
    EXPECT_EQ(fs::status(ConfigFile(installation)).permissions(), fs::perms::owner_read | fs::perms::owner_write);

    const cGameScope     game(installation);
    const T_GAME_CONFIG& config = _GameBase.system.config;
    EXPECT_EQ(Game_CountPlayers(), 2u);
    EXPECT_STREQ(Game_LocalPlayer()->name, "Ada");
    EXPECT_STREQ(TextOf(Game_LocalPlayer()->objConfig->car), "Badger");
    EXPECT_STREQ(config.gamePassword, "secret");
    // Both saved values are out of range: a deadline of 2 comes back as 5, and port 0 as 5555.
    EXPECT_EQ(std::pair(config.finishDeadline, config.sessionPort), (std::pair<uint8_t, uint16_t>(5, 5555)));
}

// A class whose computers are copies of one could not tell their races apart.
TEST(System, ACopysRaceIsNamedAfterItsOwnComputerUnlessThePlayerNamedIt)
{
    const cGameInstallation installation;
    // Starts the game on a computer of the given name and returns the race's name as found at the
    // start. It is copied before a chosen one overwrites it, so a choice shows only in the next
    // call.
    const auto              nameOn = [&](const char* computer, const char* chosen = nullptr)
    {
        setenv("HVN_HOST_NAME", computer, 1);
        const cGameScope  game(installation);
        const std::string name = _GameBase.system.config.gameName;
        if (chosen)
            strcpy(_GameBase.system.config.gameName, chosen);
        EXPECT_TRUE(Game_SaveGameConfig());
        return name;
    };
    EXPECT_EQ(nameOn("room-1"), "room-1");
    // The saved "room-1" gives way to the new computer's name, while the "Class 7" chosen here
    // outlasts the move to the third.
    EXPECT_EQ(nameOn("room-2", "Class 7"), "room-2");
    EXPECT_EQ(nameOn("room-3"), "Class 7");
    // The environment belongs to the whole process and would reach the tests that follow.
    unsetenv("HVN_HOST_NAME");
}

TEST(System, AConfigurationOfAnotherVersionOrCutShortIsKeptAndGivesANewPlayer)
{
    constexpr size_t        versionMinorAt = RESOURCE_HEADER_SIZE + 8 + 6;
    const cGameInstallation installation;
    {
        const cGameScope game(installation, "-PLAYERNAME Ada");
    }
    const std::string good  = installation.Read(ConfigFile(installation));
    std::string       older = good;
    // One byte less in the version is the only difference from a good file.
    --older[versionMinorAt];
    uint32_t number = 0;
    for (const std::string& file : {older, good.substr(0, 900)})
    {
        installation.Write(ConfigFile(installation), file);
        const cGameScope game(installation);
        EXPECT_STREQ(Game_LocalPlayer()->name, "Default");
        // The refused file is kept byte for byte, and each gets the next number, .kept1 and then
        // .kept2, so an earlier one is not overwritten.
        EXPECT_EQ(installation.Read(ConfigFile(installation).string() + ".kept" + std::to_string(++number)), file);
        EXPECT_NE(_GameBase.menu.box, nullptr);
    }

    // A pipe stands for a file that can't be read, as one of somebody else's.
    fs::remove(ConfigFile(installation));
    ASSERT_EQ(mkfifo(ConfigFile(installation).c_str(), 0600), 0);
    {
        const cGameScope game(installation);
    }
    // It is still a pipe under the third number, so it was renamed; a copy would have been an
    // ordinary file.
    EXPECT_TRUE(fs::is_fifo(ConfigFile(installation).string() + ".kept" + std::to_string(++number)));
}

TEST(System, WithoutAGameScriptToRaceByItSaysSoAndSavesNothing)
{
    // The script is missing, empty, or has nothing but a section of categories. The cast gives the
    // list one element type, which a bare null pointer beside texts would not.
    for (const char* script : {static_cast<const char*>(nullptr), "", "[Categories]\nCARS=Anvil\nCATEGORY=4\nLEVELS=Ridge\nMODES=1\n"})
    {
        const cGameInstallation installation;
        fs::remove(installation.Resource("Scripts/Games/HVN.ini"));
        if (script)
            installation.Replace("Scripts/Games/HVN.ini", script);
        {
            cGameScope game(installation);
            game.Pass(2);
            EXPECT_EQ(_GameBase.system.window, nullptr);
            EXPECT_THAT(game.BoxText(), testing::HasSubstr("cannot start"));
        }
        // Closing after a failed start must not leave a configuration of a player who never
        // played.
        EXPECT_FALSE(fs::exists(ConfigFile(installation)));
    }
}

TEST(System, ClosesInMidRaceAndOpensAgainWithNoBlockLeft)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 1 -NUMAI 2");
    EXPECT_EQ(game.OpenGame(), nullptr) << "there is only one";

    std::vector<uint64_t> freeMemory;
    for (int run = 0; run < 3; ++run)
    {
        ASSERT_TRUE(Game_IsLevelLoaded());
        game.Drive(330);
        // The second run closes with the pause menu open, so its windows have to go as well.
        if (run == 1)
            Game_TogglePauseMenu();
        game.CloseGame();
        game.Pass(2);
        EXPECT_EQ(std::pair(CountListEntries(&_VisionBase.scenes), CountListEntries(&_ApplicationBase.states)), std::pair(0u, 0u));
        // Measured while the game is closed, as the next opening takes memory again.
        freeMemory.push_back(AvailableMem(MEM_MAIN));
        ASSERT_NE(game.OpenGame(), nullptr);
    }
    // The first closing is not compared; from the second on, the free memory must stand still.
    EXPECT_EQ(freeMemory[2], freeMemory[1]);
    EXPECT_THAT(cExecScope::boxes, testing::IsEmpty());
}

// The end screens run passes of their own, in which a player can press "Yes" once more.
TEST(System, AskingToQuitAgainDuringTheEndScreensEndsTheGameOnce)
{
    const cGameInstallation installation;
    installation.Edit("Scripts/Games/HVN.ini", "// = End", "END_SCREENS = End");
    const cGameScope        game(installation, "", DisplayBackend::Card);
    // Stands for the impatient player: on each display pass in which the game is closing but still
    // open, he asks to quit again.
    NewHandler(_IntBase.displayHandlers, nullptr, [](t_Handler*)
    {
        static uint32_t passes;
        if (_GameBase.system.closing && _GameBase.system.isOpen)
            Game_RequestExit(false, true);
        // From the fifth pass on a key is reported as pressed, so the end screens get a few passes
        // before that.
        _IntBase.keyPending = ++passes > 4;
    }, "Impatience", DISPLAY_FADE);
    Game_RequestExit(true, true);
    // One pass is enough here, because the end screens run theirs inside it.
    game.Pass();
    EXPECT_EQ(_GameBase.system.window, nullptr);
    EXPECT_FALSE(MainLoop.running);
}

// The sounds are taken by their places: one that is missing would shift the rest.
TEST(System, TheGameScriptNamesOnlyWhatIsInstalled)
{
    const cGameInstallation installation;
    const cGameScope        game(installation);
    const T_GAME_SCRIPT&    script = _GameBase.system.script;
    // The last enumerator plus one is the number of places, so a list that is too short or too
    // long fails.
    EXPECT_EQ(std::pair(CountListEntries(&script.music), CountListEntries(&script.sounds)),
              std::pair(MUSIC_OTHERS + 1u, MENU_SOUND_SECOND + 1u));
    for (const t_List* names : {&script.music, &script.raceMusic, &script.sounds})
        for (const t_Node* name : NodesOf<t_Node>(*names))
        {
            const std::string path = std::string(Game_GetFolder("Resources\\Samples")) + name->name;
            EXPECT_TRUE(FileExists((path + ".ogg").c_str()) || FileExists((path + ".wav").c_str())) << name->name;
        }
    for (const T_CATEGORY* category : script.categories)
        for (const t_Node* cup : NodesOf<t_Node>(category->championships))
        {
            // Reading a cup fills the championship whose levels are walked next, so it must come
            // first.
            EXPECT_GT(Game_ReadChampionship(cup->name), 1u);
            for (const t_Node* level : NodesOf<t_Node>(_GameBase.players.championship.levels))
                EXPECT_TRUE(Game_IsKnownLevel(level->name)) << level->name;
        }
    EXPECT_FALSE(Game_IsItemAvailable(Game_LocalPlayer(), "Black")) << "the cup's reward";
}

// --- At a venue

TEST(Venue, AFinishedRaceLeavesItsResultAndEndsTheProgramWithoutSaving)
{
    const cGameInstallation installation;
    {
        cGameScope game(installation, "-CONF 1 2 2 1 2 1 1 1 0 2 2 2 1 0 0 2 0 9 100 1 -Time 600 -PlayerName Guest");
        EXPECT_EQ(_GameBase.system.script.category->id, 2u);
        EXPECT_EQ(_GameBase.race.setup.rounds, 1u) << "what a group hosts is no series";
        // The result is set by the race itself, so the trucks are driven until it appears or the
        // limit is reached.
        EXPECT_TRUE(game.DriveUntil([] { return GameOptions.resultStatus != RESULT_NONE; }, 240));
        EXPECT_EQ(GameOptions.resultStatus, RESULT_FINISHED);
        EXPECT_THAT(GameOptions.resultPlace, testing::AnyOf(1, 2));
        EXPECT_GT(GameOptions.resultFinishTime, 30'000u);
        game.Drive(10);
        // Once the race is over, a command to pause must not take the results away.
        SessionLink.togglePause();
        game.Pass(2);
        EXPECT_TRUE(Game_CurrentPage()) << "the results stay";
        // Nobody presses anything; the program ends by itself after the results.
        EXPECT_TRUE(game.DriveUntil([] { return !MainLoop.running; }, 40));
    }
    EXPECT_FALSE(fs::exists(ConfigFile(installation)));

    // Nor does a termination signal in the middle of the race.
    {
        const cGameScope game(installation, "-CONF 1 2 2 1 2 1 1 1 0 -PlayerName Guest");
    }
    EXPECT_FALSE(fs::exists(ConfigFile(installation)));
}

TEST(Venue, CommandsForARaceLeaveTheHomePageAlone)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-REMOTE 2130706433 7000");
    const t_Window*         home = Game_CurrentPage();
    // No race is loaded here, so each command finds nothing to act on and must leave the page as
    // it is.
    for (const auto& command : {SessionLink.abandon, SessionLink.forceAutopilot, SessionLink.restart, SessionLink.togglePause})
        command();
    SessionLink.setRaceOption(LAUNCH_OPTION_CAMERA, 1);
    game.Pass(2);
    // The page must also exist, since two missing pages would compare equal.
    EXPECT_TRUE(home && Game_CurrentPage() == home);
}

TEST(Venue, ALaunchManagerCommandsTheRace)
{
    const cGameInstallation installation;
    cUdpSocket              manager;
    // Port 0 lets the system pick a free one, which the command line then passes to the game.
    ASSERT_TRUE(manager.ListenUDPPort(0));
    cGameScope  game(installation, FormatText("-REMOTE 2130706433 %u -CONF 1 2 2 1 1 1 3 1 0 -Time 20", manager.GetLocalPort()));
    const cCar* car        = Game_LocalPlayer()->car;
    // Empties the socket and keeps the last message's first word, so it tells whether the newest
    // message asks for the configuration. With nothing waiting the word stays 0 and the answer is
    // no.
    const auto  isAskedFor = [&]
    {
        uint32_t id = 0;
        while (manager.UdpWaitReadable(0, 0) > 0 && manager.UdpReceiveFrom(nullptr, nullptr, &id, sizeof(id)) > 0) {}
        return id == NET_REQUEST_CONFIG;
    };
    EXPECT_TRUE(isAskedFor());
    EXPECT_EQ(UDPSession.GetPort(), DEFAULT_SESSION_PORT);
    EXPECT_EQ(SessionLink.status(), GAME_STATUS_VIEWING);

    SessionLink.setRaceOption(LAUNCH_OPTION_LAPS, 4);
    SessionLink.setRaceOption(LAUNCH_OPTION_ESP, 0);
    SessionLink.setRaceOption(LAUNCH_OPTION_COMPUTER_DRIVERS, 3);
    SessionLink.setRaceOption(LAUNCH_OPTION_CAMERA, 99);
    // The option counts laps from zero, so 4 gives 5. The number of computer drivers shows only
    // after the restart further down, where three and the player make four trucks.
    EXPECT_EQ(std::pair(GameLink.laps, car->chassis.mESP), (std::pair<uint32_t, uint8_t>(5, 0)));
    EXPECT_STREQ(TextOf(Game_LocalPlayer()->camera), "G09FollowFar");

    game.Drive(300);
    EXPECT_TRUE(isAskedFor()) << "its answer is lost while a cable is out, and the seat would not be parked";
    SessionLink.setRaceOption(LAUNCH_OPTION_SEAT_LEVEL, 0x809);
    // Called for its side effect: it clears away the requests sent before the seat's level came,
    // so the later check sees only new ones.
    isAskedFor();
    const uint32_t left = SessionLink.playTimeLeft();
    // Of the twenty seconds given, about five have been driven, which leaves some 15,000
    // milliseconds.
    EXPECT_THAT(left, testing::AllOf(testing::Gt(14'000u), testing::Lt(16'000u)));
    Game_PlayWorldReplay();
    game.Drive(50);
    EXPECT_EQ(SessionLink.playTimeLeft(), left) << "a replay neither gives nor takes";
    EXPECT_FALSE(isAskedFor());
    SessionLink.restart();
    EXPECT_EQ(SessionLink.playTimeLeft(), left) << "paid time doesn't come back";
    EXPECT_EQ(CountObjectsOfKind(&GameLink.raceWorld->objects, OBJECT_KIND_VEHICLE), 4u);

    SessionLink.setPlayTimeLeft(7000);
    const auto isOutOfTime = [car] { return car->resultMessage == RACE_MESSAGE_TIME_OUT; };
    // The limit is a little above the seven seconds just given.
    EXPECT_TRUE(game.DriveUntil(isOutOfTime, 8));

    // The player's own restart gives him no race; new time does.
    Game_RequestRestart();
    game.Drive(10);
    EXPECT_TRUE(isOutOfTime());
    // The time has to come before the restart, because a restart without any left gives no race,
    // as just shown.
    SessionLink.setPlayTimeLeft(7000);
    SessionLink.restart();
    game.Drive(10);
    EXPECT_FALSE(isOutOfTime());
    SessionLink.abandon();
    game.Pass(2);
    EXPECT_FALSE(MainLoop.running);
}
