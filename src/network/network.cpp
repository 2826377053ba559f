#include "network/network.h"

#include "exec/core/log.h"

CUDPSession           UDPSession;
std::atomic<uint32_t> NetworkStarted;

bool StartNetwork(uint32_t localAddressHint)
{
    myprintf(3, "Starting network");
    const bool bound = UDPSession.Init(localAddressHint);
    NetworkStarted   = 1;
    return bound;
}

void StopNetwork()
{
    NetworkStarted = 0;
    UDPSession.Close();
}
