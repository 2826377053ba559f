// One hosted game: what the master browser lists and what a host hands to a joiner.
#pragma once

#include <cstdint>
#include <string_view>

#include "network/message/net_object.h"

constexpr int32_t  SESSION_SLOTS    = 16;
constexpr size_t   NET_NAME_SIZE    = 32;           // bytes, with the terminator
constexpr uint32_t GAME_PROTECTED   = 0x4000000;    // of the flags: joiners need the password

// The session only carries these.
struct T_NET_RACE_SETTINGS
{
    uint8_t computerDrivers = 0;
    uint8_t rounds          = 10;
    uint8_t laps            = 1;
    uint8_t further[7]      = {50, 50, 1, 20, 2, 90, 60};       // the host's other settings, those of the votes among them
};

struct CMBGameDesc5
{
    uint32_t publicAddress  = 0;            // of the host, as the master browser sees it
    uint32_t privateAddress = 0;            // of the host, in its own network
    uint16_t publicPort     = 0;
    uint16_t privatePort    = 0;
    uint32_t flags          = 0;            // the host player's extras, and GAME_PROTECTED
    uint8_t  players        = 0;            // kept up to date by the session
    uint8_t  maxPlayers     = SESSION_SLOTS;
    uint8_t  category       = 0;
    uint8_t  gameMode       = 0;
    T_NET_RACE_SETTINGS race;
    uint8_t  raceState      = 0;            // 1 while the host's level stands: only then a client gives a silent host up
    char     name[NET_NAME_SIZE]{};         // also that of the host's slot
    char     level[NET_NAME_SIZE]{};
    T_SHA1   hostDigest{};
    T_SHA1   passwordDigest{};              // everybody can list it, so a game leaves it zero
    uint32_t sessionId      = 0;            // given by the master browser
    uint32_t averagePing    = 0;            // milliseconds, over the host's members

    // --- Not sent
    uint32_t listTime       = 0;            // of the network's clock, when the list entry came

    void Init(uint32_t address, uint16_t port) { *this = {.publicAddress = address, .publicPort = port}; }
    void SetName(std::string_view text) { CopyNetText(name, text); }
    void SetName2(std::string_view text) { CopyNetText(level, text); }

    bool Serialize(CNetObject* object) const;
    bool Unserialize(CNetObject* object);   // false leaves the record as it was
};
