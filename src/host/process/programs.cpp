#include "host/process/programs.h"

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <thread>

#include "host/files/files.h"

// The first word is the program: a host path, or a name to be found along PATH.
static bool Spawn(std::vector<std::string> words, const std::string& hostFolder)
{
    std::vector<char*> pointers;
    for (std::string& word : words)
        pointers.push_back(word.data());
    pointers.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addchdir_np(&actions, hostFolder.c_str());

    // The signals that the calling thread blocks are none of the new program's business.
    posix_spawnattr_t attributes;
    sigset_t          none;
    sigemptyset(&none);
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK);

    pid_t      child   = 0;
    const bool started = posix_spawnp(&child, pointers[0], &actions, &attributes, pointers.data(), environ) == 0;
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    if (started)
        std::thread([child] { waitpid(child, nullptr, 0); }).detach();
    return started;
}

bool StartProgram(const char* path, const std::vector<std::string>& arguments, const char* folder)
{
    std::vector<std::string> words{ToHostPath(path)};
    words.insert(words.end(), arguments.begin(), arguments.end());
    return Spawn(std::move(words), ToHostPath(folder ? folder : GetCurrentFolder().c_str()));
}

bool OpenInBrowser(const char* address)
{
    if (getenv("HVN_ADDRESS"))
        return fprintf(stderr, "Asked to open %s\n", address) > 0;
    return Spawn({"xdg-open", address}, "/");
}
