// The session in which players meet before a network race. It only finds them and learns when all are ready: the race is the
// core's own, which tells the machines about trucks, rules and the grid itself.
#pragma once

#include <memory>
#include <set>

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
    void Leave() { *this = {}; }

    News Pump();        // once a display pass

private:
    void Hear(const T_NET_EVENT& event);
    void Search();
    void Send(uint32_t type);
    News FollowWait();

    std::unique_ptr<cNetSession> m_session;
    std::set<uint32_t>           m_ready;               // players' ids
    std::vector<uint32_t>        m_listed;              // ids of the sessions found
    News                         m_news = News::None;
    bool                         m_isWaiting = false;   // for the others to be ready
    uint32_t                     m_waitsSince = 0;      // milliseconds
};
}
