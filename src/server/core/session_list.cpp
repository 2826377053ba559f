#include "server/core/session_list.h"

#include <algorithm>
#include <cstring>

#include "exec/core/text.h"
#include "server/core/clock.h"
#include "server/core/logs.h"

namespace
{
// Seconds of silence.
struct T_LIMITS
{
    int64_t state;      // until the state falls back
    int64_t drop;       // until the item goes
};

constexpr T_LIMITS USUAL_LIMITS = {60, 60};
constexpr T_LIMITS SHORT_LIMITS = {2, 20};

constexpr size_t MOST_HOSTS = 16'384;       // more than any venue has, but one machine can forge a new sender with each datagram
}

void CMBOneSessionItem::Introduce(int32_t user, int32_t profile, uint32_t address)
{
    introduced.users.insert(user);
    introduced.profiles[profile].insert(address);
}

bool CMBOneSessionItem::WasIntroduced(int32_t user, int32_t profile) const
{
    return introduced.users.contains(user) && introduced.profiles.contains(profile);
}

bool CMBOneSessionItem::AreNeighbours(std::span<const int32_t> profiles) const
{
    std::set<uint32_t> addresses;
    for (const int32_t profile : profiles)
        if (const auto found = introduced.profiles.find(profile); found != introduced.profiles.end())
            addresses.insert(found->second.begin(), found->second.end());
    return addresses.size() < 2;
}

// A member who looks for a game has begun anew. His old place is free for him, also in a full game.
CMBGameDesc5 CMBOneSessionItem::DescribeFor(const T_ENDPOINT& reader) const
{
    CMBGameDesc5 seen = description;
    if (seen.players > 0 && std::ranges::count(members, reader) != 0)
        --seen.players;
    return seen;
}

std::span<T_SESSION_INFO_ENTRY> CMBOneSessionItem::Players()
{
    return {players, std::min<size_t>(description.players, SESSION_SLOTS)};
}

T_SESSION_INFO_ENTRY* CMBOneSessionItem::FindSlotByName(const char* name)
{
    for (T_SESSION_INFO_ENTRY& player : Players())
        if (strcmp(player.name, name) == 0)
            return &player;
    return nullptr;
}

CMBOneSessionItem& cSessionList::Add(const CMBGameDesc5& description)
{
    return m_items[description.sessionId] = {.description = description, .lastRefresh = ServerClock.seconds()};
}

void cSessionList::Clear()
{
    m_items.clear();
    m_lastSessionId = 0;
}

size_t cSessionList::CountGamesFrom(uint32_t address) const
{
    return size_t(std::ranges::count_if(m_items, [=](const auto& entry) { return entry.second.speaker.address == address; }));
}

void cSessionList::ForgetListing(uint32_t address, int32_t profile)
{
    for (auto& [sessionId, item] : m_items)
        if (item.speaker.address == address)
            item.listedSince.erase(profile);
}

CMBOneSessionItem* cSessionList::Find(auto matches)
{
    for (auto& [sessionId, item] : m_items)
        if (matches(item))
            return &item;
    return nullptr;
}

CMBOneSessionItem* cSessionList::FindSessionById(uint32_t sessionId)
{
    const auto found = m_items.find(sessionId);
    return found != m_items.end() ? &found->second : nullptr;
}

CMBOneSessionItem* cSessionList::FindSessionAfter(uint32_t sessionId)
{
    const auto found = m_items.upper_bound(sessionId);
    return found != m_items.end() ? &found->second : nullptr;
}

CMBOneSessionItem* cSessionList::FindSessionBySpeaker(const T_ENDPOINT& speaker)
{
    return Find([&](const CMBOneSessionItem& item) { return item.speaker == speaker; });
}

CMBOneSessionItem* cSessionList::FindHostByName(const char* name)
{
    return Find([&](const CMBOneSessionItem& item) { return CompareNoCase(item.description.name, name) == 0; });
}

void cSessionList::CheckSessionTimeouts()
{
    const std::scoped_lock guard(*this);
    const int64_t          now = ServerClock.seconds();
    for (auto entry = m_items.begin(); entry != m_items.end();)
    {
        CMBOneSessionItem& item   = entry->second;
        const T_LIMITS&    limits = item.description.raceState != 0 ? SHORT_LIMITS : USUAL_LIMITS;
        if (now > item.lastState + limits.state)
            item.state = 0;
        if (now > item.lastRefresh + limits.drop)
        {
            MBLog("Session %u Timed out", entry->first);
            entry = m_items.erase(entry);
        }
        else
            ++entry;
    }
}

void cSessionList::UpdateHost(const T_ENDPOINT& host, const char* name, std::optional<uint8_t> loading, std::optional<uint8_t> state)
{
    const std::scoped_lock guard(*this);
    const int64_t          now  = ServerClock.seconds();
    CMBOneSessionItem*     item = FindHostByIp(host.address);
    if (!item && m_items.size() >= MOST_HOSTS)
        return;
    if (!item)
    {
        item = &Add({.publicAddress = host.address, .publicPort = host.port, .raceState = 1, .sessionId = host.address});
        item->description.SetName(name);
        item->lastState = now;
    }
    if (item->state == HOST_STATE_CLOSING)
        return;

    item->lastRefresh = now;
    if (loading)
        item->description.raceState = *loading;
    if (state)
    {
        item->lastState = now;
        item->state     = *state;
    }
}
