#include "host/process/background.h"

#include <signal.h>
#include <time.h>

#include <atomic>
#include <cstdint>

namespace
{
constexpr int SIGNALS[] = {SIGTERM, SIGINT, SIGHUP};

std::atomic<bool>     isRequested;      // since the last refusal
std::atomic<uint32_t> waiting;          // requests that nobody has taken
std::atomic<int64_t>  lastSignal;       // milliseconds

// The end of a terminal reaches a program up to three times: from the system, from the shell, and from a script that passes it on.
void NoteSignal(int)
{
    constexpr int64_t TOGETHER = 500;       // milliseconds

    timespec time;
    clock_gettime(CLOCK_MONOTONIC, &time);
    const int64_t now = int64_t{time.tv_sec} * 1000 + time.tv_nsec / 1'000'000;
    if (now - lastSignal.exchange(now) <= TOGETHER)
        return;
    AddTerminationRequest();
}

void HandleSignals(void (*handler)(int))
{
    struct sigaction action{};
    action.sa_handler = handler;
    action.sa_flags   = SA_RESTART;
    for (const int signal : SIGNALS)
    {
        struct sigaction old;
        sigaction(signal, nullptr, &old);
        if (signal != SIGHUP || old.sa_handler != SIG_IGN)
            sigaction(signal, &action, nullptr);
    }
}
}

void CatchTerminationSignals()
{
    // A program that reads the output, such as "tee", ends with the terminal too. The next line of the log would then end this one unsaved.
    signal(SIGPIPE, SIG_IGN);
    RefuseTermination();
    lastSignal = INT32_MIN;
    HandleSignals(NoteSignal);
}

void ReleaseTerminationSignals()
{
    HandleSignals(SIG_DFL);
}

void AddTerminationRequest()
{
    isRequested = true;
    ++waiting;
}

bool IsTerminationRequested()
{
    return isRequested;
}

bool TakeTerminationRequest()
{
    uint32_t count = waiting;
    while (count != 0 && !waiting.compare_exchange_weak(count, count - 1))
        continue;
    return count != 0;
}

void RefuseTermination()
{
    waiting     = 0;
    isRequested = false;
}
