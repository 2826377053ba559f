#include "plugins/zell/lobby.h"

#include <algorithm>
#include <utility>

#include "host/threads/clock.h"

namespace zell
{
// A message is a header whose first word is its type.
constexpr size_t   HEADER_WORDS  = 4;
constexpr uint32_t MESSAGE_READY = 2, MESSAGE_NOT_READY = 6;
constexpr uint32_t PATIENCE      = 120'000;     // milliseconds

cLobby::Stage cLobby::GetStage() const
{
    return !m_session ? Stage::Provider : m_session->State() == NetState::Joined ? Stage::Setup : Stage::Sessions;
}

bool cLobby::Connect()
{
    auto session = std::make_unique<cNetSession>();
    if (!session->InitialiseConnection())
        return false;
    m_session = std::move(session);
    m_session->SetNetMessageHook([this](const T_NET_EVENT& event) { Hear(event); });
    Search();
    return true;
}

void cLobby::Search()
{
    m_session->TerminateNetworkSession();
    m_session->EnumNetworkSessions(true);
    m_ready.clear();
    m_isWaiting = false;
}

bool cLobby::Create(const std::string& player, const std::string& name)
{
    const bool created = m_session->NewNetworkSession(player, name, true);
    m_session->EnumNetworkSessions(!created);
    return created;
}

void cLobby::Join(const std::string& player, const T_FOUND_SESSION& session)
{
    m_session->JoinNetworkSession(player, session);
    m_session->EnumNetworkSessions(false);
}

void cLobby::Send(uint32_t type)
{
    const uint32_t header[HEADER_WORDS] = {type};
    m_session->SendNetworkMessage(header, sizeof(header));
}

void cLobby::SayReady()
{
    m_isWaiting  = true;
    m_waitsSince = GetHostMilliseconds();
    Send(MESSAGE_READY);
}

void cLobby::Hear(const T_NET_EVENT& event)
{
    const uint32_t type = event.data.size() < HEADER_WORDS * 4 ? 0 : cByteReader(event.data.data(), event.data.size()).Read<uint32_t>();
    if (event.kind == NET_MESSAGE && type == MESSAGE_READY)
        m_ready.insert(event.player);
    else if (event.kind == NET_MESSAGE && type == MESSAGE_NOT_READY)
        m_ready.erase(event.player);
    else if (event.kind == NET_PLAYER_JOINED && m_isWaiting)        // he hasn't heard it yet
        Send(MESSAGE_READY);
    m_news = std::max(m_news, event.kind == NET_SESSION_LOST ? News::SessionLost : News::Changed);
}

cLobby::News cLobby::FollowWait()
{
    const bool allReady = std::ranges::all_of(m_session->Players(), [this](const auto& player) { return m_ready.contains(player.first); });
    if (!allReady && GetHostMilliseconds() - m_waitsSince < PATIENCE)
        return News::None;
    m_isWaiting = false;
    if (!allReady)
        Send(MESSAGE_NOT_READY);
    return allReady ? News::AllReady : News::WaitedInVain;
}

cLobby::News cLobby::Pump()
{
    if (!m_session)
        return News::None;
    m_session->Pump();

    std::vector<uint32_t> listed;
    for (const T_FOUND_SESSION& found : m_session->FoundSessions())
        listed.push_back(found.id);
    if (std::exchange(m_listed, listed) != listed)
        m_news = std::max(m_news, News::Changed);
    if (m_session->State() == NetState::JoinFailed)
        m_news = News::JoinFailed;

    if (m_news == News::JoinFailed || m_news == News::SessionLost)
        Search();
    else if (m_isWaiting)
        m_news = std::max(m_news, FollowWait());
    return std::exchange(m_news, News::None);
}
}
