// The whole engine, from the program entry to its end.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

#include "exec/Platform/main_thread.h"
#include "exec/exec.h"
#include "host/settings/settings.h"
#include "host/window/window.h"
#include "intuition/session/session.h"
#include "support/own_installation.h"
#include "startup/program.h"

namespace
{
const char* const ALL_STEPS[] = {
    "Init Exec", "Init Vuzivov", "Init Picasso", "Init Device", "Init Dynamics", "Init Intuition", "Init Sessions",
    "Init Applications", "Init Vision", "Total Init Time", "Kill all 2", "Kill all 2", "Removing all systems", "Kill Vision",
    "Kill Application", "Kill Session", "Kill Intuition", "Kill Dynamics", "Kill Devices", "Kill Picasso", "Kill all",
    "Kill Vuzivov", "Kill Exec", "Total Kill Time",
};

// Every log line that names one of these steps, without its time. The display logs steps of its own.
std::vector<std::string> LoggedSteps()
{
    std::vector<std::string> steps;
    std::ifstream            log("Log.txt");
    for (std::string line; std::getline(log, line);)
    {
        line.erase(0, line.find_first_not_of('-'));
        line.resize(std::min(line.size(), line.find(" :")));
        if (std::ranges::find(ALL_STEPS, line) != std::end(ALL_STEPS))
            steps.push_back(line);
    }
    return steps;
}

// The display has shown something, the controls were read more than once, and a replay that is being filmed would know of it.
bool HasRun()
{
    return !MainLoop.starting && MainLoop.displayFrameTime != 0 && MainLoop.lastFrameTime != 0 && _ExecBase.controlPassDone != 0;
}

void QuitAfterSomeFrames()
{
    constexpr int LONGEST_WAIT = 20'000;        // milliseconds
    for (int waited = 0; waited < LONGEST_WAIT && !HasRun(); ++waited)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_TRUE(HasRun());
    RequestQuit();
}

// In an installation of its own, with the log here.
std::string CommandLine(const std::string& options)
{
    static const cOwnInstallation installation("installation");
    return "-LOGPATH \"" + std::filesystem::current_path().string() + "\" -PATH \"" + installation.Path() + "\" -DEBUG_LEVEL 3 " + options;
}

int32_t RunSomeFrames(const char* options, void (*player)() = QuitAfterSomeFrames)
{
    MainLoop.displayFrameTime = 0;
    MainLoop.lastFrameTime    = 0;
    _ExecBase.controlPassDone = 0;
    std::thread   thread(player);
    const int32_t result = WinMain(CommandLine(options).c_str());
    CloseHostWindow();
    thread.join();
    return result;
}
}

TEST(Engine, StartsRunsAndStopsAgainAndAgain)
{
    const std::string strangeFile = "-FILE none." + std::string(600, 'x');
    for (const char* options : {"", "-MONOTASK", "-NO_EXEC_MEM", strangeFile.c_str()})
    {
        EXPECT_EQ(RunSomeFrames(options), 1) << options;
        EXPECT_THAT(LoggedSteps(), testing::ElementsAreArray(ALL_STEPS)) << options;
    }
}

// Tools ask from wherever they run. The display and the control task hand the device over between them.
TEST(Engine, ReloadsTheSessionAndChangesTheScreenModeWhileItRuns)
{
    const auto askForBoth = []
    {
        constexpr int LONGEST_WAIT = 10'000;        // milliseconds
        const auto    isDone       = [] { return _SessionBase.screenRequest == SCREEN_REQUEST_NONE && _SessionBase.reloadRequest == 0; };
        while (!HasRun())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        _SessionBase.reloadRequest = 1;
        _SessionBase.screenRequest = SCREEN_REQUEST_NEW;
        for (int waited = 0; waited < LONGEST_WAIT && !isDone(); ++waited)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_TRUE(isDone());
        QuitAfterSomeFrames();
    };
    for (const char* options : {"", "-MONOTASK"})
        EXPECT_EQ(RunSomeFrames(options, askForBoth), 1) << options;
    const std::string log = cOwnInstallation::Read("Log.txt");
    EXPECT_THAT(log, testing::HasSubstr("Opened session Game [1]"));
    EXPECT_THAT(log, testing::Not(testing::HasSubstr("Timeout")));
}

TEST(Engine, GoesOnWithTheLastUserUnlessTheLauncherNamesAnother)
{
    const auto chooseDefault = []
    {
        cHostSettings launcher("Software\\Pelomir\\Obrenn");
        launcher.SetText("User", "Ann;Default;");
        launcher.SetNumber("Active User", 1);
        launcher.Save();
    };
    const auto start = [](const char* options)
    {
        RunSomeFrames(options);
        return std::string(_SessionBase.loggedIn);
    };
    chooseDefault();
    EXPECT_EQ(start("-USER Ann"), "Ann");
    EXPECT_EQ(start(""), "Ann");
    EXPECT_EQ(start("-USER Bob"), "Bob");
    EXPECT_EQ(start(""), "Bob") << "he is new to the launcher";
    chooseDefault();
    EXPECT_EQ(start(""), "Default");
    std::filesystem::remove_all(GetSettingsFolder());
}

TEST(Engine, HelpAloneStartsNothing)
{
    std::remove("Log.txt");
    testing::internal::CaptureStdout();
    EXPECT_EQ(WinMain("-h"), 1);
    CloseHostWindow();
    EXPECT_THAT(testing::internal::GetCapturedStdout(), testing::HasSubstr("Usage :"));
    EXPECT_FALSE(std::ifstream("Log.txt").good());
}

// As a process of its own: a second one ends at once, and a termination signal ends the first in order. The reader of its output has ended
// before, as "tee" does with a terminal.
TEST(Engine, EndsInOrderWhenTerminated)
{
    std::remove("Log.txt");
    const std::string script = R"(timeout 60 bash -c '
        "$0" "$@" 2> >(true) & first=$!
        until grep -q "Total Init Time" Log.txt 2>/dev/null; do sleep 0.02; done
        "$0"; second=$?
        kill -TERM $first; wait $first; [ $? = 1 ] && [ $second = 255 ]' ')" + BUILD_FOLDER + "/hvn' " + CommandLine("2>/dev/null");
    EXPECT_EQ(std::system(script.c_str()), 0);
    EXPECT_THAT(LoggedSteps(), testing::ElementsAreArray(ALL_STEPS));
}

// As at a logout: the desktop still gets a property that is new to the program, and nobody answers any more what it is called. Whichever
// thread finds out is in the middle of the X or graphics library, which the checkers don't see through.
TEST(Engine, EndsInOrderWhenItsDisplayHasGone)
{
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    GTEST_SKIP();
#endif
    std::remove("Log.txt");
    const std::string script = R"(timeout 60 bash -c '
        rm -f display
        Xvfb -displayfd 3 3>display & server=$!
        until [ -s display ]; do sleep 0.02; done
        DISPLAY=:$(<display) SDL_VIDEODRIVER=x11 "$0" "$@" & program=$!
        until grep -q "Total Init Time" Log.txt 2>/dev/null; do sleep 0.02; done
        kill -STOP $program
        DISPLAY=:$(<display) xdotool search --maxdepth 0 --name "" set_window --role "gone"
        kill -STOP $server
        kill -CONT $program
        sleep 0.2
        kill -KILL $server
        wait $program' ')" + BUILD_FOLDER + "/hvn' " + CommandLine("-WINDOWED 2>/dev/null");
    EXPECT_EQ(WEXITSTATUS(std::system(script.c_str())), 1);
    EXPECT_THAT(LoggedSteps(), testing::ElementsAreArray(ALL_STEPS));
}
