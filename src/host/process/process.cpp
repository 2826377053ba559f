#include "host/process/process.h"

#include <signal.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <string>
#include <thread>

// Whether a debugger is attached.
static bool IsTraced()
{
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;)
        if (word == "TracerPid:")
        {
            int tracer = 0;
            status >> tracer;
            return tracer != 0;
        }
    return false;
}

void WriteDebugOutput(const char* text)
{
    fputs(text, stderr);
}

void BreakIntoDebugger()
{
    if (IsTraced())
        raise(SIGTRAP);
}

// The terminal's bell is the only sound that every machine has.
void MessageBeep(uint32_t)
{
    if (isatty(STDERR_FILENO))
        fputc('\a', stderr);
}

void Beep(uint32_t, uint32_t milliseconds)
{
    MessageBeep(0);
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

// Other threads may still run: no static object is destroyed under them.
void EndProcess(int32_t code)
{
    fflush(nullptr);
    _exit(code);
}
