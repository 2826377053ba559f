// One member of a session: how it describes itself to the others, and what the session keeps about it.
#pragma once

#include <cstdint>
#include <string_view>

#include "network/session/game_description.h"
#include "network/session/queue_share.h"
#include "network/session/sender_budget.h"

constexpr uint32_t FIRST_EVENT_ID = 1;
constexpr uint32_t EVENTS_AT_ONCE = 12;     // of a member: those of 15 fit into the host's queue, and leave room for his own

// The last round trips, in milliseconds.
class cPingWindow
{
public:
    static constexpr uint32_t CAPACITY = 30;

    void  Add(float sample);
    float Mean() const;         // all three are 0 without samples
    float Deviation() const;
    float Least() const;        // the line alone: the others have what a machine that loads a level takes to answer

private:
    float    m_samples[CAPACITY]{};
    uint32_t m_count = 0;
    uint32_t m_next  = 0;
};

// The part that is sent.
struct T_MEMBER_DESCRIPTION
{
    char     name[NET_NAME_SIZE]{};
    char     vehicle[NET_NAME_SIZE]{};      // from a peer: to be looked up, never to become a path
    char     skin[NET_NAME_SIZE]{};
    int32_t  index          = 0;            // the slot; 0 is the host's
    T_SHA1   userDigest{};
    uint32_t publicAddress  = 0;            // 0 on a local network
    uint32_t privateAddress = 0;
    uint16_t publicPort     = 0;
    uint16_t privatePort    = 0;
    uint32_t userId         = 0;            // these three come from the master browser
    uint32_t profileId      = 0;
    uint32_t rating         = 0;
    uint32_t gameWord       = 0;            // these three are the game's
    uint32_t playerFlags    = 0;
    uint8_t  country        = 0;
    char     plate[NET_NAME_SIZE]{};        // empty from older games

    void SetName(std::string_view text) { CopyNetText(name, text); }
    void SetText2(std::string_view text) { CopyNetText(vehicle, text); }
    void SetText3(std::string_view text) { CopyNetText(skin, text); }

    // Whatever the port: a router may give each destination another.
    bool IsAt(uint32_t address) const { return address == publicAddress || address == privateAddress; }

    bool IsAt(uint32_t address, uint16_t port) const
    {
        return (address == publicAddress && port == publicPort) || (address == privateAddress && port == privatePort);
    }

    bool Serialize(CNetObject* object) const;
    bool Unserialize(CNetObject* object);   // false leaves the record as it was
};

// Times are those of the network's clock.
struct T_MEMBER_STATE
{
    bool        active        = false;
    bool        peerToPeer    = false;      // known to be reached directly
    bool        cameLater     = false;      // than this machine: if the two can't reach each other, he is the one to leave
    uint32_t    loading       = 0;          // not 0 while its level loads: the game's word, or its own last answer
    int32_t     timeInSession = 0;          // milliseconds
    int32_t     lastPing      = 0;          // milliseconds of a round trip
    float       meanPing      = 0;
    float       pingDeviation = 0;
    cPingWindow pings;
    uint32_t    activationTime = 0;
    uint32_t    lastReceive    = 0;         // of a ping or its answer
    uint32_t    pingKey        = 0;         // added to the time in the pings that it gets, so that nobody else can answer them
    cBudget     messages, lines, data;      // that it may send, have written into the log, and be sent (in bytes) when it asks

    // --- Kept by the host
    uint32_t firstHostEvent  = 0;           // with which it was told to begin
    uint32_t wantedHostEvent = 0;           // it has all before
    uint32_t unsentHostEvent = 0;           // those from the wanted one up to here are on their way
    uint32_t lastRepeat      = 0;           // when they were all sent again
    uint32_t lastFetch       = 0;           // when it asked for an event; 0: not yet
    uint32_t nextEventId     = FIRST_EVENT_ID;  // wanted from it
    uint32_t lastEventPoll   = 0;           // 0: poll at once
    bool     isPolled        = false;       // and hasn't answered yet
    cQueueShare<EVENTS_AT_ONCE> events;
};

struct CUDPSessionClient : T_MEMBER_DESCRIPTION, T_MEMBER_STATE
{
    bool Activate(const T_MEMBER_DESCRIPTION& description, uint32_t now);       // refuses an active slot
    void Desactivate();                     // its names stay, for whoever hears of the leave
    void AddPing(int32_t milliseconds);
};
