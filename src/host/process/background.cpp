#include "host/process/background.h"

#include <signal.h>

#include <atomic>

static std::atomic<bool> terminationRequested;

void CatchTerminationSignals()
{
    terminationRequested = false;

    struct sigaction action{};
    action.sa_handler = [](int) { terminationRequested = true; };
    action.sa_flags   = SA_RESTART;
    for (const int signal : {SIGTERM, SIGINT})
        sigaction(signal, &action, nullptr);
}

bool IsTerminationRequested()
{
    return terminationRequested;
}
