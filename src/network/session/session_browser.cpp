// The session's talk with the master browser, which lists the games of the internet.
#include <algorithm>
#include <cstring>
#include <utility>

#include "network/clock.h"
#include "network/message/messages.h"
#include "network/session/session.h"
#include "network/session/session_times_internal.h"

void CUDPSession::SetMasterBrowser(uint32_t address, uint16_t port)
{
    const std::scoped_lock guard(m_lock);
    m_browserAddress = AnsweringAddress(address);
    m_browserPort    = port;

    // On a local network nobody has a public address, which is what makes members use the private ones.
    if (address == NO_MASTER_BROWSER)
    {
        m_network.publicAddress = 0;
        m_network.publicPort    = 0;
    }
}

void CUDPSession::LearnPublicAddress(uint32_t address, uint16_t port)
{
    m_network.publicAddress = address;
    m_network.publicPort    = port;
    Log("my public IP/Port is %s", AddressText(address, port).c_str());
}

// --- Requests

bool CUDPSession::SendToBrowser(const CNetObject& message)
{
    const std::scoped_lock guard(m_lock);
    return m_browserAddress != 0 && SendTo(m_browserAddress, m_browserPort, message);
}

bool CUDPSession::StartEnumeration(uint32_t masterBrowser, uint16_t port)
{
    const std::scoped_lock guard(m_lock);
    if (m_game.state != active_not_connected && m_game.state != e_enumeration_complete)
    {
        Log("CUDPSession::StartEnumeration() => FAILED GetState() != active_not_connected");
        return false;
    }
    SetMasterBrowser(masterBrowser, port);
    m_game.state      = e_enumeration_in_progress;
    m_game.phaseStart = NetworkClock();
    SendToBrowser(CNetObjectMTU(NET_REQUEST_GAMELIST));
    Log("CUDPSession::StartEnumeration() => In Progress, asked to (%s)...", AddressText(masterBrowser, port).c_str());
    return true;
}

bool CUDPSession::CheckJoinPassword(uint32_t sessionId, const char* password)
{
    const std::scoped_lock guard(m_lock);
    Sha1(password, strlen(password), &m_joinPassword);      // the relay request shows it to the host
    m_joinPasswordGame = sessionId;
    CNetObjectMTU request(NET_REQUEST_JOINGAME);
    request.WriteU32(sessionId);
    request.WriteDigest(m_joinPassword);
    return SendToBrowser(request);
}

bool CUDPSession::PingMasterBrowser()
{
    return SendToBrowser(CNetObjectMTU(NET_REQUEST_PING));
}

bool CUDPSession::SendU32ToMasterBrowser(uint32_t id, uint32_t value)
{
    CNetObjectMTU request(id);
    request.WriteU32(value);
    return SendToBrowser(request);
}

bool CUDPSession::SendStringPairToMasterBrowser(uint32_t id, const char* first, const char* second)
{
    CNetObjectMTU request(id);
    request.WriteString(first);
    request.WriteString(second);
    return SendToBrowser(request);
}

bool CUDPSession::SendRaceResult(uint32_t sessionId, std::span<const uint32_t> profileIds)
{
    CNetObjectMTU request(NET_REQUEST_RACE_RESULT);
    request.WriteU32(sessionId);
    request.WriteU32(uint32_t(profileIds.size()));
    for (const uint32_t profileId : profileIds)
        request.WriteU32(profileId);
    const std::scoped_lock guard(m_lock);
    m_game.raceResult.assign(request.Bytes().begin(), request.Bytes().end());
    return SendToBrowser(request);
}

// Only once more: a server that is slow to answer must not count the race again. It comes before the update, which may lack a member
// who has left since.
void CUDPSession::RepeatRaceResult()
{
    const std::vector<uint8_t> unanswered = std::exchange(m_game.raceResult, {});
    if (unanswered.empty())
        return;
    CNetObject request;
    request.AttachBuffer(unanswered.data(), unanswered.size());
    SendToBrowser(request);
}

static void WriteMember(CNetObject* update, const CUDPSessionClient& member)
{
    update->WriteDigest(member.userDigest);
    update->WriteU32(member.userId);
    update->WriteU32(member.profileId);
    update->WriteU32(member.publicAddress);
    update->WriteU16(member.publicPort);
    update->WriteU32(member.privateAddress);
    update->WriteU16(member.privatePort);
    update->WriteU32(uint32_t(member.meanPing));
}

// After a restart, or when it hasn't heard of the host for a while, the master browser has forgotten his game, and tells nobody.
bool CUDPSession::IsUnlisted(uint32_t now) const
{
    return IsConnectedHost() && HasMasterBrowser() && TimeSince(now, m_game.lastListed) > LISTING_TIMEOUT;
}

// The master browser sends away players that it doesn't remember to have let in. So it isn't told of those who came before the game was
// listed: they play on, and aren't rated.
bool CUDPSession::IsKnownToBrowser(const CUDPSessionClient& member) const
{
    return member.active && (member.index == HOST_SLOT || TimeSince(member.activationTime, m_game.listedSince) >= 0);
}

// Keeps the game listed, and a client's router open for the master browser.
void CUDPSession::RefreshBrowser(uint32_t now)
{
    if (!IsConnected() || !HasMasterBrowser() || TimeSince(now, m_game.lastRefresh) <= BROWSER_REFRESH_PERIOD)
        return;
    m_game.lastRefresh = now;
    if (IsUnlisted(now))
        return ReopenGame(now);
    RepeatRaceResult();

    CNetObjectMTU update(m_game.isHost ? NET_REQUEST_UPDATEGAME : NET_REQUEST_KEEP_ALIVE);
    if (m_game.isHost)
    {
        m_description.players = uint8_t(GetClientCount());
        update.WriteU32(m_description.sessionId);
        WriteRecord(&update, m_description);
        const auto isKnown = [this](const CUDPSessionClient& member) { return IsKnownToBrowser(member); };
        update.WriteU32(uint32_t(std::ranges::count_if(m_slots, isKnown)));
        for (const CUDPSessionClient& member : m_slots)
            if (isKnown(member))
                WriteMember(&update, member);
    }
    SendToBrowser(update);
    if (m_game.isHost)
        SendU32ToMasterBrowser(NET_REQUEST_SESSIONINFO, m_description.sessionId);      // answered only while it is listed
}

// --- Answers

void CUDPSession::OnListEntry(const T_SENDER& sender, CNetObject* message)
{
    Log("[ANSWER_GAMELIST]...");
    const uint32_t ownAddress = message->ReadU32();
    const uint16_t ownPort    = message->ReadU16();
    CMBGameDesc5   game;
    if (!ReadRecord(message, &game))
        return;

    if (HasMasterBrowser())
        LearnPublicAddress(ownAddress, ownPort);
    else
    {
        game.publicAddress = sender.address;
        game.publicPort    = sender.port;
    }
    game.listTime = NetworkClock();
    Tell(&CUDPSessionListener::OnEnumerationItem, game);
}

void CUDPSession::OnBrowserAlive(const T_SENDER&, CNetObject* message)
{
    message->ViewBytes();       // its host name
    const uint32_t latestVersion = message->ReadU32();
    if (message->Good())
        Tell(&CUDPSessionListener::OnMasterBrowserAlive, latestVersion);
}

void CUDPSession::OnProfileName(const T_SENDER&, CNetObject* message)
{
    char name[NET_TEXT_SIZE];
    message->ReadString(name);
    if (!message->Good())
        return;
    Log("The master browser names the profile %s", name);
    Tell(&CUDPSessionListener::OnNameFromProfileCode, name);
}

void CUDPSession::OnPasswordAnswer(const T_SENDER&, CNetObject* message)
{
    const uint32_t error = message->ReadU32();
    if (message->Good())
        Tell(error == 0 ? &CUDPSessionListener::OnJoinPasswordValid : &CUDPSessionListener::OnJoinPasswordInvalid);
}

void CUDPSession::OnSessionInfo(const T_SENDER&, CNetObject* message)
{
    T_SESSION_INFO info;
    if (!ReadSessionInfo(message, &info))
        return;
    m_sessionInfo = info;

    // After a restart the id may be another game's.
    if (m_game.isHost && info.sessionId == m_description.sessionId && info.entries[HOST_SLOT].name == m_game.profileName)
    {
        m_game.lastListed = NetworkClock();
        m_game.raceResult.clear();
    }
    Tell(&CUDPSessionListener::OnSessionInfo, info.sessionId, info.entries, info.count);
}

void CUDPSession::OnGameState(const T_SENDER&, CNetObject* message)
{
    const uint32_t sessionId = message->ReadU32();
    const uint32_t state     = message->ReadU32();
    if (!message->Good())
        return;
    m_description.raceState = uint8_t(state);
    Log("[ANSWER_GAMESTATE] received SessionID %u, state : %s", sessionId, state ? "Loading" : "Ready");
}
