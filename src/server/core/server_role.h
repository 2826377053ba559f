// What the network server is in one run mode. A role sees the messages that the server doesn't answer itself, and no other role's
// requests ever reach it: nobody can shut a master browser's machine down, or list games on a launch client.
#pragma once

#include <compare>
#include <cstdint>

class CNetObject;

struct T_ENDPOINT
{
    uint32_t address = 0;
    uint16_t port    = 0;

    auto operator<=>(const T_ENDPOINT&) const = default;
};

class cServerRole
{
public:
    virtual ~cServerRole() = default;

    virtual bool Start() { return true; }       // the port is bound; false fails the server's start
    virtual void Stop() {}                      // after the last message; it may still send

    // --- On the receive thread
    virtual void OnMessage(const T_ENDPOINT& sender, CNetObject* message) = 0;

    // After each message and each wait in vain. Returns the microseconds that the next wait may last.
    virtual uint32_t OnRound() { return IDLE_WAIT; }

    static constexpr uint32_t IDLE_WAIT = 200'000;
};
