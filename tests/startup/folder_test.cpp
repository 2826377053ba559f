// The folder that a player has, through the scripts that he starts.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "exec/file/crypt.h"
#include "exec/file/crypt_objects.h"
#include "host/files/files.h"
#include "support/child_process.h"
#include "support/own_installation.h"
#include "support/test_disk.h"

namespace fs = std::filesystem;

namespace
{
// This project stands in for the real one, whose programs and installation it takes as they are: ./run would compile for minutes.
const std::string PROJECT = "cmake_minimum_required(VERSION 3.25)\n"
                            "project(hvn NONE)\n"
                            "set(built \"" + BUILD_FOLDER + R"(")
add_custom_target(hvn COMMAND ln -sf ${built}/hvn ${built}/libskelda.so . VERBATIM)
add_custom_target(plugins)
add_custom_target(installation VERBATIM
    COMMAND rm -rf installation
    COMMAND cp -rl ${built}/installation .
    COMMAND cp -r --remove-destination ${CMAKE_SOURCE_DIR}/new/. installation)
)";

constexpr char SCRIPTS[] = "HVN/Resources/Scripts", SESSION[] = "System/Users/Default/Sessions/Game";

// Builds a project from the real scripts and the small CMakeLists.txt above. It first deletes the
// parent of the given folder with all that is in it, so each test needs a parent of its own.
fs::path MakeProject(const fs::path& folder)
{
    fs::remove_all(folder.parent_path());
    fs::create_directories(folder / "data");
    for (const char* part : {"run", "cmake", "CMakePresets.json", "data/deliver"})
        fs::copy(fs::path(SOURCE_FOLDER) / part, folder / part, fs::copy_options::recursive);
    cOwnInstallation::Write(folder / "CMakeLists.txt", PROJECT);
    // The project's installation target copies from "new", which therefore has to exist even when
    // a test puts nothing there.
    fs::create_directories(folder / "new" / SCRIPTS);
    fs::create_directories(folder / "new" / SESSION);
    return folder;
}

// Until the home page stands, and through a link from elsewhere. What it prints is the result, empty when all went well.
std::string Play(const fs::path& folder, const std::vector<std::string>& options = {})
{
    const fs::path log = folder / "saved/game/Log.txt", link = folder.parent_path() / "play";
    // The wait below looks for a line in this log, and one left from an earlier run would end it
    // at once.
    fs::remove(log);
    fs::remove(link);
    fs::create_symlink(folder / "run", link);
    // The first two words take HVN_SETTINGS out of the environment, so that the scripts choose the
    // place of the settings themselves.
    std::vector<std::string> words = {"-u", "HVN_SETTINGS", "./play", "-DEBUG_LEVEL", "3"};
    words.insert(words.end(), options.begin(), options.end());
    cChildProcess run(link.parent_path(), words);
    // A wait that runs out just begins again, so a slow build has the time it needs. A program
    // that ends by itself ends the loop too.
    while (!Eventually([&] { return ReadText(log).find("Total Init Time") != std::string::npos || !run.Runs(); })) {}
    return run.End() == 0 ? "" : run.Output();
}

// Gives the copy key files that a test may delete or give away. fs::remove takes a single entry
// and not what a link leads to, so the files in INSTALLATION_FOLDER stay as they are.
fs::path GiveOwnKeys(const cOwnInstallation& copy)
{
    const fs::path resources = fs::path(copy.Path()) / "System/Resources";
    fs::remove(resources);
    fs::copy(fs::path(INSTALLATION_FOLDER) / "System/Resources", resources, fs::copy_options::recursive);
    return resources / "Auth";
}
}

TEST(Folder, ANewVersionReplacesWhatNobodyHasChanged)
{
    const fs::path root = fs::absolute("delivery"), game = root / "saved/game", scenes = "HVN/Resources/Scenes", keys = "System/Resources/Auth";
    const fs::path scripts = SCRIPTS, session = SESSION, skin = "HVN/Resources/Skins/Anvil/Skin01.skin";
    const fs::path pictures = "HVN/Resources/Textures/Skins", truck = scripts / "Vehicules/Anvil.ini", plugin = "Plugins/Mine.vix";
    fs::remove_all(root);
    // Delivers "built" as it is, which is what a start without a new version does.
    const auto start = [&] { EXPECT_EQ(cChildProcess(root, {SOURCE_FOLDER + "/data/deliver", "built", "saved/game"}).Wait(), 0); };
    // Writes the given text into each built file, as a new version would, and then delivers it.
    // The truck's settings are the exception: they name the skin Red each time, which makes
    // Anvil_Red.tex part of the delivery, while Anvil_Mine.tex is named nowhere.
    const auto deliver = [&](const std::string& text)
    {
        for (const fs::path& file : {scripts / "mine.ini", scripts / "other.ini", session / "session.ini", keys / "key.pem", keys / "Online.ini",
                                     skin, pictures / "Anvil_Red.tex", pictures / "Anvil_Mine.tex", truck, scenes / "Ridge/Ridge.vsf",
                                     scenes / "Ridge/World.ini", scenes / "Mine/Mine.vsf", scenes / "Mine/Mine.cdb",
                                     scenes / "Mine/World.ini", plugin})
        {
            fs::create_directories((root / "built" / file).parent_path());
            cOwnInstallation::Write(root / "built" / file, file == truck ? "[SKINS]\nSKIN = Red, 255\n" : text);
        }
        start();
    };
    deliver("first");
    // From here on the player has changed three delivered files and added two of his own.
    for (const fs::path& file : {scripts / "mine.ini", scripts / "added.ini", scenes / "Mine/Mine.vsf", scenes / "Ridge/World.ini",
                                 scenes / "Ridge/Ridge_00.tti"})
        cOwnInstallation::Write(game / file, "mine");
    // Twice, because a file that was kept at the second version must still count as changed at the
    // third.
    for (const std::string version : {"second", "third"})
    {
        deliver(version);
        for (const fs::path& file : {scripts / "mine.ini", scripts / "added.ini", scenes / "Mine/Mine.vsf", scenes / "Ridge/World.ini"})
            EXPECT_EQ(ReadText(game / file), "mine") << file;
        // Nobody has changed these, so they follow each version.
        for (const fs::path& file : {scripts / "other.ini", keys / "Online.ini", pictures / "Anvil_Red.tex", scenes / "Ridge/Ridge.vsf"})
            EXPECT_EQ(ReadText(game / file), version) << file;
        // These stay as first delivered although nobody has changed them. The last two belong to
        // the scene Mine, whose Mine.vsf the player has changed, and new ones wouldn't fit it.
        for (const fs::path& file : {session / "session.ini", keys / "key.pem", skin, pictures / "Anvil_Mine.tex", scenes / "Mine/Mine.cdb",
                                     scenes / "Mine/World.ini"})
            EXPECT_EQ(ReadText(game / file), "first") << file;
        EXPECT_EQ(ReadText(game / scenes / "Ridge/Ridge_00.tti"), "") << "it was made for the track that lay here before";
    }
    // A delivered file that the player deletes comes back with the next delivery, even though he
    // had changed it before.
    fs::remove(game / scripts / "mine.ini");
    cOwnInstallation::Write(game / scenes / "Ridge/Ridge_00.tti", "mine");
    const fs::file_time_type past = fs::last_write_time(game / scripts / "other.ini") - std::chrono::hours(1);
    // If the plugin were one file under two names, a hard link, this date would reach the one in
    // "built" as well.
    for (const fs::path& file : {scripts / "other.ini", plugin})
        fs::last_write_time(game / file, past);
    // The same text as before, only written anew. Newer dates alone must not count as a new
    // version.
    deliver("third");
    EXPECT_NE(fs::last_write_time(root / "built" / plugin), past) << "or each build would link it again";
    EXPECT_EQ(fs::last_write_time(game / scripts / "other.ini"), past) << "or an update for friends would hold it";
    EXPECT_EQ(ReadText(game / scenes / "Ridge/Ridge_00.tti"), "mine") << "the track was only built anew";
    EXPECT_EQ(ReadText(game / scripts / "mine.ini"), "third");

    // The player takes back one change of two. The game had made the collision anew from his scene, and its driving settings.
    for (const char* file : {"Mine/Mine.cdb", "Mine/Mine_00.tti", "Mine/World.ini"})
        cOwnInstallation::Write(game / scenes / file, "mine");
    // With his scene gone, the delivered one returns and brings its collision along, although that
    // file differs from the delivery too. What was made for his scene goes, but the driving
    // settings stay his.
    fs::remove(game / scenes / "Mine/Mine.vsf");
    deliver("third");
    EXPECT_EQ(ReadText(game / scenes / "Mine/Mine.vsf") + ReadText(game / scenes / "Mine/Mine.cdb"), "thirdthird");
    EXPECT_EQ(ReadText(game / scenes / "Mine/Mine_00.tti"), "");
    EXPECT_EQ(ReadText(game / scenes / "Mine/World.ini"), "mine");

    // The player has copied his changes into the project.
    for (const char* file : {"Mine/Mine.vsf", "Mine/Mine_00.tti"})
        cOwnInstallation::Write(game / scenes / file, "mine");
    // The delivery now equals what the player has, so his scene isn't replaced and the file made
    // for it stays valid.
    deliver("mine");
    EXPECT_EQ(ReadText(game / scenes / "Mine/Mine.vsf") + ReadText(game / scenes / "Mine/Mine_00.tti"), "minemine");

    // The player lays an old backup over his folder, with a list of what had come by then. A power cut has emptied a file of his.
    cOwnInstallation::Write(game.parent_path() / "delivered", "0123  HVN/older.ini\n");
    // A start without a new version has to put the list right: files equal to the delivery count
    // as delivered again, and the next version may replace them.
    start();
    // A skin that is there is normally kept, as seen above. An empty one holds nothing worth
    // keeping and is delivered again.
    fs::resize_file(game / skin, 0);
    deliver("fourth");
    EXPECT_EQ(ReadText(game / scripts / "other.ini") + ReadText(game / skin), "fourthfourth");
}

// The delivery's last file is a pipe, for which it waits as for a slow disk.
TEST(Folder, APowerCutDuringTheFirstDeliveryDamagesNothing)
{
    const fs::path built = fs::absolute("cut delivery"), last = built / "Plugins/last.vix";
    const auto     files = {fs::path(SCRIPTS) / "a.ini", fs::path(SESSION) / "session.ini"};
    fs::remove_all(built);
    for (const fs::path& file : files)
    {
        fs::create_directories((built / file).parent_path());
        cOwnInstallation::Write(built / file, "delivered");
    }
    fs::create_directory(last.parent_path());
    // Whoever reads a pipe waits until somebody opens it for writing, so the delivery stops at
    // this file for as long as the test wants.
    ASSERT_EQ(mkfifo(last.c_str(), 0600), 0);

    const cTestDisk disk;
    if (!disk.IsThere())
        GTEST_SKIP() << cTestDisk::NEEDS;
    const std::vector<std::string> deliver = {SOURCE_FOLDER + "/data/deliver", built, "game"};
    fs::path                       after;
    {
        const cChildProcess delivery(".", deliver);
        int                 pipe = -1;
        // Opening a pipe for writing without waiting fails until it has a reader. Success
        // therefore means that the delivery has reached its last file and is held there.
        EXPECT_TRUE(Eventually([&] { return (pipe = open(last.c_str(), O_WRONLY | O_NONBLOCK)) >= 0; }));
        // Has to happen while the pipe is still held, or the delivery could end before the power
        // does.
        after = disk.AfterPowerCut();
        // The reader now meets the end of the file, and the delivery can finish.
        close(pipe);
    }
    // The next start would wait at the pipe again, this time with nobody to open it.
    fs::remove(last);
    cChildProcess nextStart(after, deliver);
    EXPECT_EQ(nextStart.Wait(), 0);
    EXPECT_EQ(nextStart.Output(), "");
    // A file that the cut left empty or half written must not pass for one that the player has
    // changed, or it would stay so.
    for (const fs::path& file : files)
        EXPECT_EQ(ReadText(after / "game" / file), "delivered") << file;
}

TEST(Folder, ADesksFirstStartLastsThroughAPowerCut)
{
    const cTestDisk disk;
    if (!disk.IsThere())
        GTEST_SKIP() << cTestDisk::NEEDS;
    const char* categories = "System/Venue/category.ini";
    fs::create_directories("System/Venue");
    fs::copy(fs::path(INSTALLATION_FOLDER) / categories, categories);
    cOwnInstallation::Write("category.ini", "");        // an older version's start ended so
    fs::create_directory("settings");
    disk.Settle();
    EXPECT_EQ(cChildProcess(".", {"HVN_SETTINGS=" + fs::absolute("settings").string(), SOURCE_FOLDER + "/data/venue/set_up"}).Wait(), 0);

    const fs::path after = disk.AfterPowerCut();
    for (const char* file : {"category.ini", "first_passwords.txt", "settings/Software-Pelomir-LaunchManager.settings"})
    {
        EXPECT_EQ(ReadText(after / file), ReadText(file));
        // ReadText gives an empty text for a file that isn't there, so two missing files would
        // pass the comparison above.
        EXPECT_NE(ReadText(file), "") << file;
    }
}

// A friend's track keeps its date, and the clock may have been ahead when the one before it was built.
TEST(Folder, WhatIsNewIsBuiltThoughItIsOlder)
{
    const fs::path folder = MakeProject(fs::absolute("sent/obrenn")), track = folder / "data/track.txt";
    // Replaces the project's rules by a single one: "made" is a copy of the track, so its text
    // tells which version was built last.
    cOwnInstallation::Write(folder / "CMakeLists.txt", R"(cmake_minimum_required(VERSION 3.25)
project(hvn NONE)
add_custom_command(OUTPUT made COMMAND cp ${CMAKE_SOURCE_DIR}/data/track.txt made DEPENDS data/track.txt)
add_custom_target(installation DEPENDS made))");
    const auto date = [](const fs::path& file, int hours) { fs::last_write_time(file, fs::file_time_type::clock::now() + std::chrono::hours(hours)); };
    for (const std::string version : {"first", "second", "after it"})
    {
        cOwnInstallation::Write(track, version);
        // An hour old in each round, and so older than what the round before has built. Comparing
        // dates alone would find nothing to do.
        date(track, -1);
        EXPECT_EQ(cChildProcess(folder, {"bash", "-c", "source cmake/setup.sh; build release installation"}).Wait(), 0);
        EXPECT_EQ(ReadText(folder / "build/release/made"), version);
        // Now the results of the second round lie two hours ahead, as if the clock had been wrong,
        // and the third round has to build all the same.
        if (version == "second")
            for (const char* file : {"made", "build.ninja", ".ninja_log"})
                date(folder / "build/release" / file, 2);
    }
}

// As on a memory stick: he would learn it from a failure late in the build.
TEST(Folder, WhereNoProgramCanRunNothingIsBuilt)
{
    const fs::path folder = MakeProject(fs::absolute("stick/obrenn"));
    // Without the right to execute, as on a disk that grants it to no file.
    fs::permissions(folder / "run", fs::perms::owner_read);
    // A shell function is found before a program of the same name, so each call of xargs in the
    // script fails.
    cChildProcess start(folder, {"bash", "-c", "xargs() { false; }; source cmake/setup.sh; build release installation"});
    EXPECT_EQ(start.Wait(), 1);
    EXPECT_THAT(start.Output(), testing::HasSubstr("Copy the folder"));
    // The refusal has to come before anything is configured, not after a part of the build.
    EXPECT_FALSE(fs::exists(folder / "build"));
}

// With the same settings, and from any folder.
TEST(Folder, WhoStartsAnotherCopysProgramPlaysThatCopy)
{
    // The second name differs from the first only in case, and the third has a blank and a
    // semicolon, which a path or a list of settings could break at.
    for (const char* name : {"given", "Given", "given; too"})
    {
        const cOwnInstallation copy(name);
        const fs::path         program = fs::path(copy.Path()) / "Program";
        fs::create_directories(program);
        // Real copies and not links, so that the program's own place lies inside the copy that it
        // is to play.
        for (const char* file : {"hvn", "libskelda.so"})
            fs::copy(fs::path(BUILD_FOLDER) / file, program / file);
        // Neither the current folder nor a -PATH names the copy. Only the program's own place can
        // lead to it, and the log shows which folder it took.
        cChildProcess run(fs::absolute("elsewhere"), {program / "hvn"});
        EXPECT_TRUE(Eventually([&] { return fs::exists(copy.Path() + "/Log.txt"); })) << name;
        run.End();
    }
}

// Each with settings of his own. Halves of two pairs would let nobody save his records.
TEST(Folder, TwoWhoFirstStartACopyAtOnceShareItsKeys)
{
    const cOwnInstallation copy("shared");
    const fs::path         keys = GiveOwnKeys(copy);
    // With the keys gone, both players find none and set out to make them.
    for (const char* key : OWN_KEY_FILES)
        fs::remove(keys / key);
    {
        // The settings folder is relative, so each player gets his own in the folder he starts
        // from, while both name the same installation.
        const std::vector<std::string> start = {"HVN_SETTINGS=.", BUILD_FOLDER + std::string("/hvn"), "-PATH", copy.Path()};
        cChildProcess                  one(fs::absolute("one"), start), two(fs::absolute("two"), start);
        for (const cChildProcess* player : {&one, &two})
            EXPECT_TRUE(Eventually([&] { return player->Output().find("Exec Log Init") != std::string::npos; }));
    }
    // The key opens only if both halves come from the same player.
    EXPECT_TRUE(OpenOwnPair(ToEnginePath((keys / "").c_str())).key);
}

// The folder is open to all, but its keys are the first player's.
TEST(Folder, NobodyReplacesAnothersPlayers)
{
    constexpr uid_t somebody = 65534;
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can give files away";
    const cOwnInstallation copy("shared");
    // One file of the pair is enough to make the folder somebody else's.
    ASSERT_EQ(chown((GiveOwnKeys(copy) / OWN_KEY_FILES[0]).c_str(), somebody, somebody), 0);
    // Without these two capabilities root has to obey the permissions of files as any user does.
    // Otherwise it could read and replace the other's key.
    cChildProcess other(fs::absolute("other"), {"HVN_SETTINGS=.", "setpriv", "--bounding-set=-dac_override,-dac_read_search",
                                                BUILD_FOLDER + std::string("/hvn"), "-PATH", copy.Path()});
    EXPECT_GE(other.Wait(), 0);
    EXPECT_THAT(other.Output(), testing::HasSubstr("Copy it to a folder of your own"));
}

TEST(Folder, TheFirstStartTakesTheSizeOfTheMainScreen)
{
    // The function stands in for the xrandr program and describes two screens side by side. The
    // total of 3286 is 1366 + 1920 and no screen's size, the first output is connected but shows
    // nothing, and the smaller screen is listed before the primary one. Taking the first size
    // found would be wrong each time.
    const char* const script = R"(
        xrandr() { printf '%s\n' 'Screen 0: minimum 320 x 200, current 3286 x 1080, maximum 16384 x 16384' \
            'HDMI-2 connected (normal left inverted right x axis y axis)' \
            'eDP-1 connected 1366x768+1920+0 (normal left inverted right x axis y axis) 309mm x 174mm' '   1366x768      60.00*+' \
            'HDMI-1 connected primary 1920x1080+0+0 (normal left inverted right x axis y axis) 531mm x 299mm' '   1920x1080     60.00*+'; }
        source "$0/cmake/first_start.sh"; desktop_resolution)";
    cChildProcess start(fs::absolute("."), {"bash", "-c", script, SOURCE_FOLDER});
    EXPECT_EQ(start.Wait(), 0);
    EXPECT_EQ(start.Output(), "1920x1080\n");
}

// Killed at any step, the next start ends what it began, and what nobody has changed still follows a new version.
TEST(Folder, AnOldFoldersThingsAreTakenOverWhole)
{
    const fs::path root = fs::absolute("taking over"), old = root / "build/release", scene = "HVN/Scene.vsf", user = "System/Users/Default/user.ini";
    // Runs the takeover and kills it at the given step. Each mv counts as two steps, one before
    // and one after it, so 1 kills before the first move, 2 right after it and 3 before the
    // second. With 0 the counter goes to -1 and below, never meets zero, and the takeover runs to
    // its end.
    const auto     takeOver = [&](const std::string& killedAt)
    {
        const std::string script = "step() { [ $((--left)) -ne 0 ] || kill -KILL $$; }; left=" + killedAt + R"(
            mv() { step; command mv "$@"; step; }
            source "$0/cmake/first_start.sh"; mkdir -p saved && take_over_saved)";
        return cChildProcess(root, {"bash", "-c", script, SOURCE_FOLDER}).Wait();
    };
    const auto make = [&](std::initializer_list<fs::path> files)
    {
        for (const fs::path& file : files)
        {
            fs::create_directories((old / file).parent_path());
            cOwnInstallation::Write(old / file, "old");
        }
    };
    int killedAt = 0;
    // Kills one step later in each round, until the takeover ends before its step comes up and
    // returns 0.
    for (int end = -1; end != 0;)
    {
        // Each round begins with an untouched old folder, so that a kill is met in the state that
        // it really leaves.
        fs::remove_all(root);
        make({"installation" / scene, "installation" / user, "installation/Log.txt", "settings/game.settings", "server/database/a"});
        end = takeOver(std::to_string(++killedAt));
        // The second start, which nothing kills, has to finish from whatever the first one left.
        EXPECT_EQ(takeOver("0"), 0);
        for (const fs::path& file : {"game" / scene, "game" / user, fs::path("settings/game.settings"), fs::path("server/database/a")})
            EXPECT_EQ(ReadText(root / "saved" / file), "old") << file << " after a kill at " << killedAt;
        // The list of delivered files has to name the scene, or it would pass for the player's own
        // and no new version would replace it.
        EXPECT_THAT(ReadText(root / "saved/delivered"), testing::HasSubstr(scene.string())) << killedAt;
    }
    // The last number is one more than the steps there were, so at least six steps, or three
    // moves, were tried. Without this the test would pass if nothing were moved with mv at all.
    EXPECT_GT(killedAt, 6);

    // The player steps back to the old version twice.
    for (int time = 0; time < 2; ++time)
    {
        // The old version makes its folders anew, while "saved" already holds what was taken over
        // before.
        make({"installation" / user, "installation/Log.txt"});
        EXPECT_EQ(takeOver("0"), 0);
        // What is there already wins, so the later things are set aside in "older" and don't
        // replace the game.
        EXPECT_EQ(ReadText(root / "saved/older/game" / user), "old");
    }
    // The second time "older" exists already. It gets a numbered name and isn't overwritten.
    EXPECT_TRUE(fs::exists(root / "saved/older.~1~/game"));
    EXPECT_TRUE(fs::exists(root / "saved/game" / scene));

    // This player's settings lay elsewhere, and he only ran a server.
    fs::remove_all(root);
    // No installation and no settings here, and their absence must not stop the server's data from
    // being taken over.
    make({"server/database/a"});
    EXPECT_EQ(takeOver("0"), 0);
    EXPECT_EQ(ReadText(root / "saved/server/database/a"), "old");
}

// The folder arrives elsewhere, while the one that its settings name is still there, and what he has saved on a larger disk.
TEST(Folder, WhoTakesItElsewhereAndUpdatesItFindsEverythingAgain)
{
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    GTEST_SKIP() << "it is about the scripts, which are the same for every build";
#endif
    // The blank and the apostrophe in the name break any script that doesn't quote its paths.
    const fs::path first = MakeProject(fs::absolute("Bob's games/obrenn")), second = first.parent_path() / "second";
    const auto     inGame = [](const fs::path& folder, const char* part, const char* file) { return folder / "saved/game" / part / file; };
    cOwnInstallation::Write(first / "new" / SCRIPTS / "extra.ini", "delivered");
    ASSERT_EQ(Play(first, {"-PLAYERNAME", "Bob", "-LANG", "2"}), "");
    cOwnInstallation::Write(inGame(first, SCRIPTS, "extra.ini"), "changed");

    const char* const records = "AppQDLRecords_Bob.ini.crf";        // saved at each end, under the player's name
    // Shows that the first run has saved the records, and clears them, so that a new file tells
    // which folder the second run wrote to.
    EXPECT_TRUE(fs::remove(inGame(first, SESSION, records)));
    // The build folder comes along, and CMake's cache in it still names the first folder, which
    // exists and could be used by mistake.
    fs::copy(first, second, fs::copy_options::recursive | fs::copy_options::copy_symlinks);
    fs::create_directory(first.parent_path() / "disk");
    fs::rename(second / "saved", first.parent_path() / "disk/obrenn");
    // A relative link is resolved from the folder that it lies in, so this one leads to
    // "disk/obrenn" beside "second".
    fs::create_symlink("../disk/obrenn", second / "saved");
    fs::remove_all(second / "build/release/installation");
    // The new version changes a file that the player has changed too. His has to stay.
    cOwnInstallation::Write(second / "new" / SCRIPTS / "extra.ini", "new");
    // The delivery's language is 0, but the player chose 2 at his first start, and that has to
    // outlast the update.
    cOwnInstallation::Write(second / "new" / SESSION / "session.ini", "[IntuitionPrefs]\nLANGUAGE=0\n");
    // As long as a real file but all zeros, so a check for an empty file wouldn't notice it.
    cOwnInstallation::Write(inGame(second, "System/Users/Default", "user.ini"), std::string(100, '\0'));      // after a power cut
    ASSERT_EQ(Play(second), "");
    EXPECT_TRUE(fs::exists(inGame(second, SESSION, records)));
    // The records must not have gone back to the folder that the copied settings were made in.
    EXPECT_FALSE(fs::exists(inGame(first, SESSION, records)));
    EXPECT_THAT(ReadText(inGame(second, SESSION, "session.ini")), testing::HasSubstr("LANGUAGE=2"));
    EXPECT_EQ(ReadText(inGame(second, SCRIPTS, "extra.ini")), "changed");
    fs::remove_all(first.parent_path());
}
