// The network session and the drone link.
#pragma once

#include <atomic>
#include <cstdint>

class CUDPSession
{
public:
    void Manage(uint32_t milliseconds);                         // one pump; the time since the last one
    void SetUserDigest(const char* text, uint32_t length);      // by which the other players know this one
};
extern CUDPSession           UDPSession;
extern std::atomic<uint32_t> NetworkStarted;

bool StartNetwork(uint32_t localAddress);       // 0: chosen by itself
void StopNetwork();

void DroneLinkUpdate();         // once a control pass
void DroneLinkShutdown();
