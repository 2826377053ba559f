// The network, and the program's own session.
//
//     message/     objects and their identifiers
//     session/     finding, hosting and joining games; events, in-game objects and custom data
//     online/      the records service over TLS, and the script that says where it is
//     drone/       the link to a drone
#pragma once

#include <atomic>
#include <cstdint>

#include "network/clock.h"
#include "network/drone/drone_link.h"
#include "network/message/messages.h"
#include "network/session/session.h"
#include "network/session/session_link.h"

extern CUDPSession           UDPSession;
extern std::atomic<uint32_t> NetworkStarted;    // while it is set, the display task pumps the session

bool StartNetwork(uint32_t localAddressHint);   // 0: chosen by itself. False when no port was free; it is started all the same.
void StopNetwork();
