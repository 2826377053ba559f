// The real program is told to end wherever it waits: it ends in order, without an answer from anybody.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "support/child_process.h"
#include "support/game_installation.h"

namespace
{
bool HasWindow(const std::string& title)
{
    return system(("xdotool search --name '^" + title + "$' >/dev/null 2>&1").c_str()) == 0;
}

// A build with checks starts and ends slowly.
bool Patiently(const std::function<bool()>& condition)
{
    for (int tries = 0; tries < 10; ++tries)
        if (Eventually(condition))
            return true;
    return false;
}

class cProgram
{
public:
    cProgram(uint8_t machine, const std::string& options) : m_installation(("ending" + std::to_string(machine)).c_str())
    {
        std::filesystem::create_directory_symlink(INSTALLATION_FOLDER + "/Plugins", m_installation.Path() + "/Plugins");
        m_machine = "HVN_ADDRESS=" + AddressText(TestAddress(machine));
        m_options = options;
    }

    void Start()
    {
        std::vector<std::string> words = {"HVN_SETTINGS=" + m_installation.Path(), m_machine, BUILD_FOLDER + "/hvn"};
        std::istringstream       line("-WINDOWED -WIDTH 800 -HEIGHT 600 -DEBUG_LEVEL 3 -LOGPATH . -PATH . " + m_options);
        words.insert(words.end(), std::istream_iterator<std::string>(line), {});
        m_process.emplace(m_installation.Path(), words);
    }

    void Await(const std::string& logged)
    {
        EXPECT_TRUE(Patiently([&] { return Log().find(logged) != std::string::npos || !m_process->Runs(); }));
    }

    void ExpectOrderlyEnd()
    {
        EXPECT_TRUE(Patiently([this] { return !m_process->Runs(); }));
        EXPECT_EQ(m_process->Wait(), 1) << m_process->Output();
        EXPECT_NE(Log().find("Total Kill Time"), std::string::npos) << m_process->Output();
    }

    cChildProcess&           Process() { return *m_process; }
    const cGameInstallation& Installation() const { return m_installation; }
    std::string              Log() const { return ReadText(m_installation.Path() + "/Log.txt"); }

private:
    cGameInstallation            m_installation;
    std::string                  m_machine, m_options;
    std::optional<cChildProcess> m_process;
};

struct T_STATE
{
    const char* options;
    const char* logged;             // when it has come so far
    const char* box = nullptr;      // of the host, which then opens
};

// One is terminated, the other hung up.
class cEndingPrograms
{
public:
    cEndingPrograms(const T_STATE& state, uint8_t machine)
        : m_state(state), m_terminated(machine, state.options), m_hungUp(machine + 1, state.options)
    {
        m_terminated.Start();
        m_hungUp.Start();
    }

    void ExpectEnd()
    {
        SCOPED_TRACE(std::string(m_state.options) + " " + m_state.logged);
        m_terminated.Await(m_state.logged);
        m_hungUp.Await(m_state.logged);
        EXPECT_TRUE(!m_state.box || Eventually([this] { return HasWindow(m_state.box); }));
        m_terminated.Process().Signal(SIGTERM);
        m_hungUp.Process().Signal(SIGHUP);
        m_terminated.ExpectOrderlyEnd();
        m_hungUp.ExpectOrderlyEnd();
        EXPECT_FALSE(m_state.box && HasWindow(m_state.box));
    }

private:
    T_STATE  m_state;
    cProgram m_terminated, m_hungUp;
};

// With a palette that has been changed but not saved.
class cUnsavedWork : public cProgram
{
public:
    explicit cUnsavedWork(uint8_t machine) : cProgram(machine, "-SESSION Tools")
    {
        const auto        sessions = Installation().User("Default", "Sessions");
        const std::string stored   = ReadText(sessions / "Game/session.ini");
        const size_t      run      = stored.find("RUN=");
        std::filesystem::create_directory(sessions / "Tools");
        cOwnInstallation::Write(sessions / "Tools/session.ini",
                                std::string(stored).replace(run, stored.find('\n', run) - run, "RUN=Palette,0,0,500,400,8,\"\",0,1"));
        const auto begin = std::chrono::steady_clock::now();
        Start();
        Await("Total Init Time");
        m_pause = std::max<std::chrono::nanoseconds>(std::chrono::seconds(1), std::chrono::steady_clock::now() - begin);
        Pause();

        // A new palette is changed by moving its window.
        for (const char* action : {"windowfocus --sync %1 key ctrl+n", "mousemove --window %1 90 52 mousedown 1",
                                   "mousemove --window %1 150 100", "mousemove --window %1 200 200", "mouseup 1"})
        {
            Do(action);
            Pause();
        }
    }

    // Between two actions of a person, each of which a frame must see: a program that starts slowly draws slowly, too.
    void Pause() const { std::this_thread::sleep_for(m_pause); }

    static void Do(const std::string& action)
    {
        EXPECT_EQ(system(("xdotool search --onlyvisible --name '^Obrenn$' " + action).c_str()), 0) << action;
    }

private:
    std::chrono::nanoseconds m_pause;
};
}

TEST(Ending, ASignalIsHeardWhereverTheProgramWaits)
{
    uint8_t         machine = 2;
    cEndingPrograms refused({"-CLIENT 127.0.0.9", "Network race: No race answers"}, machine);       // after 20 seconds
    for (const T_STATE& state : {T_STATE{"", "Init Picasso"}, {"", "Total Init Time"}, {"-SOUND_MEM 1", "No more Sound Ram", "Sound Ram"},
                                 {"-TRACK 1 -CAR 1 -NUMAI 1", "Total Init Time"}, {"-CLIENT 127.0.0.9", "StartEnumeration"}})
        cEndingPrograms(state, machine += 2).ExpectEnd();
    refused.ExpectEnd();
}

// The close of a terminal is one wish, however often it arrives. Only another one gives up the work.
TEST(Ending, UnsavedWorkIsAskedAboutOnce)
{
    cUnsavedWork program(20);
    for (const int signal : {SIGHUP, SIGTERM, SIGHUP})
        program.Process().Signal(signal);
    program.Await("Closing application Finder");        // a busy machine hears them late, and one more with them
    program.Pause();
    EXPECT_TRUE(program.Process().Runs());
    program.Process().Signal(SIGTERM);
    program.ExpectOrderlyEnd();
}

// At a logout the display goes right after the signal, and with it the question. The checkers don't see through the X library.
TEST(Ending, NobodyIsAskedOnceTheDisplayHasGone)
{
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    GTEST_SKIP();
#endif
    cUnsavedWork program(21);
    program.Process().Signal(SIGTERM);
    program.Do("windowkill");
    program.ExpectOrderlyEnd();
}
