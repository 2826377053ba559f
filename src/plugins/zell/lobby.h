// The session in which players meet before a network race. It finds them, tells each machine how the others' trucks are set up,
// and starts all machines at once when everybody is ready. The race itself is the core's own.
#pragma once

#include <map>
#include <memory>

#include "plugins/zell/driver_record.h"
#include "tools/net_session/net_session.h"

namespace zell
{
class cLobby
{
public:
    enum class Stage { Provider, Sessions, Setup };
    enum class News { None, Changed, JoinFailed, SessionLost, WaitedInVain, AllReady };

    Stage              GetStage() const;
    const cNetSession& Session() const { return *m_session; }       // beyond the first stage
    bool               IsWaiting() const { return m_isWaiting; }

    bool Connect();
    bool Create(const std::string& player, const std::string& name);
    void Join(const std::string& player, const T_FOUND_SESSION& session);
    void SayReady();
    void Withdraw();        // he isn't ready after all
    void Leave() { *this = {}; }

    News Pump();        // once a display pass

    // --- The race that has begun; nothing without one
    struct T_RACER
    {
        T_DRIVER_RECORD record;
        uint32_t        id;                     // in the session
        uint32_t        startPosition;
        bool            isLocal;
    };
    const std::vector<T_RACER>& Racers() const { return m_racers; }         // by their start positions
    const T_DRIVER_RECORD*      Host() const { return m_host ? &*m_host : nullptr; }
    void                        TellTuning();       // once a display pass: he may change it in the pause

private:
    struct T_MEMBER
    {
        T_DRIVER_RECORD record;
        uint32_t        partsHeard = 0;     // a bit for each; none counts from before he was ready
        uint32_t        startPosition = 0;
        bool            isReady = false;
    };

    void Search();
    void Send(uint32_t type, uint32_t second = 0, uint32_t third = 0);
    void SendOwnRecord();
    void Hear(const T_NET_EVENT& event);
    void HearMessage(uint32_t sender, std::span<const uint8_t> bytes);
    void HearReady(uint32_t sender, bool isReady);
    void HearRecord(uint32_t sender, uint32_t part, std::span<const uint8_t> message);
    void HearStartPosition(uint32_t player, uint32_t position);
    void HearStart(uint32_t seed);
    bool AreAllReady() const;
    void StartRace();
    News FollowWait();

    std::unique_ptr<cNetSession> m_session;
    std::map<uint32_t, T_MEMBER> m_members;             // by their ids in the session
    std::vector<uint32_t>        m_listed;              // ids of the sessions found
    News                         m_news = News::None;
    bool                         m_isWaiting = false;   // for the others to be ready
    uint32_t                     m_waitsSince = 0;      // milliseconds
    std::vector<T_RACER>         m_racers;
    std::optional<T_DRIVER_RECORD> m_host;
};

// --- network_race.cpp
const T_CHOICES& RaceRules();           // the host's, or the player's own
void             OrderNetworkGrid();    // once a display pass; it only acts before the first run of a network race
void             TuneNetworkTrucks();   // when a run begins
}
