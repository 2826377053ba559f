// The players in a game, as the master browser or the host tells them.
#pragma once

#include <cstdint>
#include <span>

#include "network/session/game_description.h"

constexpr size_t NET_TEXT_SIZE = 128;       // bytes, with the terminator

struct T_SESSION_INFO_ENTRY
{
    char     name[NET_TEXT_SIZE]{};
    uint32_t ping      = 0;                 // milliseconds
    uint32_t highScore = 0xFFFFFFFF;        // none
    uint32_t ranking   = 0;
    uint32_t reserve   = 0;
    uint32_t rating    = 0;
};

struct T_SESSION_INFO
{
    uint32_t             sessionId = 0;
    uint32_t             count     = 0;
    T_SESSION_INFO_ENTRY entries[SESSION_SLOTS];
};

void WriteSessionInfo(CNetObject* message, uint32_t sessionId, std::span<const T_SESSION_INFO_ENTRY> entries);
bool ReadSessionInfo(CNetObject* message, T_SESSION_INFO* info);        // keeps the first SESSION_SLOTS entries
