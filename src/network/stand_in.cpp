// Stands in for the network until it is there: nobody is reached.
#include "network/network.h"

CUDPSession           UDPSession;
std::atomic<uint32_t> NetworkStarted;

void CUDPSession::Manage(uint32_t) {}
void CUDPSession::SetUserDigest(const char*, uint32_t) {}

bool StartNetwork(uint32_t) { return false; }
void StopNetwork() {}
void DroneLinkUpdate() {}
void DroneLinkShutdown() {}
