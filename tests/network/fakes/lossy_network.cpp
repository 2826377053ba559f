// Preloaded into a whole program, this spoils the datagrams that it sends: see support/lossy_link.h.
#include <cstdio>
#include <cstdlib>
#include <thread>

#include "support/lossy_link.h"

static uint32_t Milliseconds()
{
    return uint32_t(std::chrono::steady_clock::now().time_since_epoch() / std::chrono::milliseconds(1));
}

__attribute__((constructor)) static void SpoilTheNetwork()
{
    T_LINK_FAULTS faults;
    if (const char* text = getenv("LOSSY_NETWORK"))
        sscanf(text, "%lf %lf %u %u", &faults.loss, &faults.doubles, &faults.delay, &faults.jitter);

    // Both stay to the very end of the program.
    auto* link = new cLossyLink(faults, Milliseconds, Milliseconds());
    std::thread([link]
    {
        for (;; std::this_thread::sleep_for(std::chrono::milliseconds(1)))
            link->Deliver();
    }).detach();
}
