/*
 * Keeps one atomic callback to be run before waits.
 */
#include "host/threads/waiting.h"

#include <atomic>

#include "host/threads/threads.h"

static std::atomic<void (*)()> waitFunction;

void SetHostWaitFunction(void (*function)())
{
    waitFunction = function;
}

void AnnounceHostWait()
{
    // Read once, so clearing it meanwhile can't lead to a null call.
    if (void (*function)() = waitFunction)
        function();
}
