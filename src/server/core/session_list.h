// The games that a master browser lists; in a launch manager, the simulators that have answered.
#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "host/net/address.h"
#include "network/session/session_info.h"
#include "server/core/server_role.h"

constexpr uint8_t HOST_STATE_CLOSING = 4;       // of a simulator, whose answers then change nothing

// The players whom the master browser has let into a game, and the names they gave, as indexes in its map files. The two aren't pairs: a
// neighbour who asks with a player's identity and a name of his own mustn't put him out.
struct T_INTRODUCED
{
    std::set<int32_t>                     users;
    std::map<int32_t, std::set<uint32_t>> profiles;     // with all addresses that each came from: anybody can ask with any name
};

struct CMBOneSessionItem
{
    CMBGameDesc5         description;           // while its raceState isn't 0 the item times out sooner
    int64_t              lastRefresh = 0;       // these times are the server clock's seconds

    // --- Of a game
    T_ENDPOINT                 speaker;         // the host as the master browser hears him; others may reach him elsewhere
    int32_t                    hostUser = 0;    // his index in the map file
    T_INTRODUCED               introduced;      // the host too
    std::vector<T_ENDPOINT>    members;         // where he reaches them
    std::map<int32_t, int64_t> listedSince;     // by profile: the first update with it after its last result
    T_SHA1                     joinPassword{};
    T_SESSION_INFO_ENTRY       players[SESSION_SLOTS];

    // --- Of a simulator
    uint8_t              state     = 0;         // of its game; falls back to 0 unless it is repeated
    int64_t              lastState = 0;
    uint32_t             timeLeft  = 0;         // seconds
    uint8_t              macAddress[HARDWARE_ADDRESS_SIZE]{};

    T_ENDPOINT                      Host() const { return {description.publicAddress, description.publicPort}; }
    void                            Introduce(int32_t user, int32_t profile, uint32_t address);
    bool                            WasIntroduced(int32_t user, int32_t profile) const;
    bool                            AreNeighbours(std::span<const int32_t> profiles) const;     // all behind one address
    CMBGameDesc5                    DescribeFor(const T_ENDPOINT& reader) const;
    std::span<T_SESSION_INFO_ENTRY> Players();                          // as many as the host says it has
    T_SESSION_INFO_ENTRY*           FindSlotByName(const char* name);
};

// Hold it with std::scoped_lock round every use, and keep no item beyond that: the receive thread removes them at any time.
class cSessionList : public std::recursive_mutex
{
public:
    const auto& Items() const { return m_items; }                       // by session id: of games, the oldest first

    uint32_t           NewSessionId() { return ++m_lastSessionId; }
    uint32_t           LastSessionId() const { return m_lastSessionId; }
    CMBOneSessionItem& Add(const CMBGameDesc5& description);            // under its session id, refreshed now
    void               Remove(uint32_t sessionId) { m_items.erase(sessionId); }
    void               Clear();                                         // ids begin at 1 again

    size_t             CountGamesFrom(uint32_t address) const;
    void               ForgetListing(uint32_t address, int32_t profile);        // in all games from there: he can race in one only

    // Each gives null when there is none.
    CMBOneSessionItem* FindSessionById(uint32_t sessionId);
    CMBOneSessionItem* FindSessionAfter(uint32_t sessionId);
    CMBOneSessionItem* FindSessionBySpeaker(const T_ENDPOINT& speaker);
    CMBOneSessionItem* FindHostByIp(uint32_t address) { return FindSessionById(address); }      // a simulator's id is its address
    CMBOneSessionItem* FindHostByName(const char* name);                // without regard to case

    // --- These two take the lock themselves
    void CheckSessionTimeouts();
    void UpdateHost(const T_ENDPOINT& host, const char* name, std::optional<uint8_t> loading, std::optional<uint8_t> state);

private:
    CMBOneSessionItem* Find(auto matches);

    std::map<uint32_t, CMBOneSessionItem> m_items;
    uint32_t                              m_lastSessionId = 0;
};
