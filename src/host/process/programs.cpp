/*
 * Starts other programs, all through Spawn, and sees to it that each one's end is collected: by a
 * thread in the background, or by the caller, who waits for the result. The browser, the shutdown,
 * the mail and the update ask IsOnlyLogged first and are merely printed while HVN_ADDRESS is set.
 * The programs started by path run regardless of it.
 */
#include "host/process/programs.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <thread>

#include "host/files/files.h"

// Some desktops and launchers ignore their children's end, and whoever they start inherits that: no answer would ever arrive here.
static void HearOfChildren()
{
    // While SIGCHLD is ignored the system discards a child's exit status, and waitpid fails. A
    // handler that somebody installed is left alone.
    struct sigaction action;
    if (sigaction(SIGCHLD, nullptr, &action) == 0 && action.sa_handler == SIG_IGN)
        signal(SIGCHLD, SIG_DFL);
}

// The first word is the program: a host path, or a name to be found along PATH. 0 when it couldn't be started.
static pid_t Spawn(std::vector<std::string> words, const std::string& hostFolder, const char* hostInput = nullptr)
{
    // The call wants writable strings and a null at the end. The pointers lead into our own copy
    // of the words, which mustn't change from here on.
    std::vector<char*> pointers;
    for (std::string& word : words)
        pointers.push_back(word.data());
    pointers.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // The actions run in this order, so a relative input path would start from the new folder.
    posix_spawn_file_actions_addchdir_np(&actions, hostFolder.c_str());
    if (hostInput)
        posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, hostInput, O_RDONLY, 0);

    // The signals that the calling thread blocks, or this program ignores, are none of the new program's business, nor is Ctrl+C in this
    // one's terminal.
    posix_spawnattr_t attributes;
    sigset_t          none, ignored;
    sigemptyset(&none);
    sigemptyset(&ignored);
    sigaddset(&ignored, SIGPIPE);
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setsigmask(&attributes, &none);
    // An ignored signal would stay ignored in the new program; this puts SIGPIPE back to its
    // default.
    posix_spawnattr_setsigdefault(&attributes, &ignored);
    // Mask and defaults count only with their flags. The session of its own is what keeps Ctrl+C
    // away.
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSID);

    HearOfChildren();
    pid_t      child   = 0;
    // The result is an error number, not -1, so only 0 is success.
    const bool started = posix_spawnp(&child, pointers[0], &actions, &attributes, pointers.data(), environ) == 0;
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    return started ? child : 0;
}

// True means started, not ended well. The thread only collects the child, which would otherwise
// remain as a zombie.
static bool LetRun(pid_t child)
{
    if (child)
        std::thread([child] { waitpid(child, nullptr, 0); }).detach();
    return child != 0;
}

static bool EndsWell(pid_t child)
{
    int status = -1;
    // 0 must not reach waitpid, where it stands for any child of the process group. A status of 0
    // means a normal exit with code 0; a signal gives another value.
    return child && waitpid(child, &status, 0) == child && status == 0;
}

// When true, the callers skip the start; those with a result report success.
static bool IsOnlyLogged(const std::string& request)
{
    const bool confined = getenv("HVN_ADDRESS") != nullptr;
    if (confined)
        fprintf(stderr, "Asked to %s\n", request.c_str());
    return confined;
}

static std::vector<std::string> CommandLineOf(const char* path, const std::vector<std::string>& arguments)
{
    // Only the program's path is translated; arguments that are paths must already be host paths.
    std::vector<std::string> words{ToHostPath(path)};
    words.insert(words.end(), arguments.begin(), arguments.end());
    return words;
}

bool StartProgram(const char* path, const std::vector<std::string>& arguments, const char* folder)
{
    return LetRun(Spawn(CommandLineOf(path, arguments), ToHostPath(folder ? folder : GetCurrentFolder().c_str())));
}

bool RunProgram(const char* path)
{
    return EndsWell(Spawn({ToHostPath(path)}, ToHostPath(GetCurrentFolder().c_str())));
}

int32_t RunProgramUntil(const char* path, const std::vector<std::string>& arguments, bool (*shouldEnd)())
{
    const pid_t child = Spawn(CommandLineOf(path, arguments), ToHostPath(GetCurrentFolder().c_str()));
    if (!child)
        return PROGRAM_NOT_STARTED;
    int status = 0;
    while (waitpid(child, &status, WNOHANG) == 0)
    {
        // Sent again every 20 milliseconds for as long as shouldEnd says so. The loop still waits
        // for the real end, however long the program takes.
        if (shouldEnd())
            kill(child, SIGTERM);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    // As a shell reports it: a program ended by SIGTERM, which is 15, gives 143.
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

bool OpenInBrowser(const char* address)
{
    return IsOnlyLogged(std::string("open ") + address) || LetRun(Spawn({"xdg-open", address}, "/"));
}

bool ShutDownMachine()
{
    return IsOnlyLogged("shut down") || LetRun(Spawn({"/sbin/shutdown", "-h", "now"}, "/"));
}

bool SendMail(const char* path)
{
    const std::string hostPath = ToHostPath(path);
    // With "-t" the receivers come from the message's own header, and the file is its standard
    // input.
    return IsOnlyLogged("mail " + hostPath) || LetRun(Spawn({"/usr/sbin/sendmail", "-t"}, "/", hostPath.c_str()));
}

void UpdateWorkingCopy(const char* folder, std::function<void()> whenFailed)
{
    const std::string hostFolder = ToHostPath(folder);
    if (IsOnlyLogged("update " + hostFolder))
        return;
    // The program starts right here, on the calling thread; only the waiting moves to the other
    // one. There whenFailed runs too, also when the program couldn't be started.
    const auto update = [child = Spawn({"svn", "update", "--non-interactive"}, hostFolder), whenFailed = std::move(whenFailed)]
    {
        if (!EndsWell(child))
            whenFailed();
    };
    std::thread(update).detach();
}
