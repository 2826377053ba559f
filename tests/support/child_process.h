// A program that a test starts. It ends with this object, and with the test's process.
#pragma once

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include "support/loopback.h"

inline std::string ReadText(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

class cChildProcess
{
public:
    // As "env" takes them: NAME=value first, then the program. What it prints goes to that file of the folder.
    cChildProcess(const std::filesystem::path& folder, std::vector<std::string> words, const std::string& outputFile = "output.txt")
        : m_output(std::filesystem::absolute(folder) / outputFile)
    {
        std::filesystem::create_directories(folder);
        words.insert(words.begin(), {"env", "-C", folder});
        std::vector<char*> pointers;
        for (std::string& word : words)
            pointers.push_back(word.data());
        pointers.push_back(nullptr);

        const int output = open(m_output.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
        if ((m_id = fork()) == 0)
        {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            dup2(output, STDOUT_FILENO);
            dup2(output, STDERR_FILENO);
            execv("/usr/bin/env", pointers.data());
            _exit(127);
        }
        close(output);
    }

    ~cChildProcess() { End(SIGKILL); }
    cChildProcess(const cChildProcess&) = delete;
    cChildProcess& operator=(const cChildProcess&) = delete;

    pid_t       Id() const { return m_id; }
    std::string Output() const { return ReadText(m_output); }
    bool        Runs() { return !(m_ended = m_ended || waitpid(m_id, &m_status, WNOHANG) == m_id); }

    // To the main thread: the thread checker would hold back a signal that reaches another while it waits, perhaps for good.
    void Signal(int signal)
    {
        if (Runs())
            tgkill(m_id, m_id, signal);
    }

    // These two give its exit code; -1 when a signal ended it, or nothing did.
    int Wait() { return Eventually([this] { return !Runs(); }) && WIFEXITED(m_status) ? WEXITSTATUS(m_status) : -1; }
    int End(int signal = SIGTERM)
    {
        Signal(signal);
        return Wait();
    }

private:
    std::filesystem::path m_output;
    pid_t                 m_id;
    int                   m_status = 0;
    bool                  m_ended  = false;
};
