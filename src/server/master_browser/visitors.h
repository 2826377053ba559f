// The visitors who may speak to the master browser: an address and a port that have answered a ping. Before that, a request waits here. So
// a forged sender gets no more than he sent, and nobody hears of him. The protocol's answer repeats nothing of the ping, so it can be
// forged, too: against that there are only the allowances.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "exec/file/digest.h"
#include "server/master_browser/recent_senders.h"

struct T_VISITOR
{
    T_ENDPOINT end;
    uint32_t   lastAnswer    = 0;       // milliseconds since boot
    T_SHA1     knownPassword{};         // of the last game whose password he has known

    // --- The list that he is being sent
    uint32_t   gamesLeft     = 0;
    uint32_t   lastSessionId = 0;
};

class cVisitors
{
public:
    T_VISITOR* Find(const T_ENDPOINT& sender);              // null for a stranger
    bool       ShouldPing(const T_ENDPOINT& sender);        // a stranger, and now and then somebody known

    void                 Hold(const T_ENDPOINT& stranger, std::span<const uint8_t> request);    // his latest one
    std::vector<uint8_t> TakeAnswer(const T_ENDPOINT& sender);      // to a ping. Gives the request that has waited for it, or nothing

private:
    cRecentSenders<T_VISITOR, 131'072>          m_visitors;     // a flood that the server can bear takes longer than hosts are silent
    cRecentSenders<std::vector<uint8_t>, 8'192> m_waiting;      // requests of strangers
};
