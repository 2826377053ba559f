// Opening a game and letting joiners in.
#include <algorithm>

#include "network/clock.h"
#include "network/message/messages.h"
#include "network/session/session.h"
#include "network/session/session_times_internal.h"

constexpr size_t   MOST_ADMITTED = 4 * SESSION_SLOTS;
constexpr uint32_t NO_PROFILE    = 0xFFFFFFFF;

static auto IsUser(const T_SHA1& digest)
{
    return [digest](const T_MEMBER_DESCRIPTION& member) { return CompareSha1(&member.userDigest, &digest); };
}

// --- Opening

bool CUDPSession::HostGame(const CMBGameDesc5& game, const char* profileName)
{
    const std::scoped_lock guard(m_lock);
    const CMBGameDesc5     hosted = game;       // it may be the session's own, which the reset touches
    Reset();
    if (!m_socket.IsOpen())
        return false;

    m_description                = hosted;
    m_description.privateAddress = m_network.address;
    m_description.privatePort    = m_port;
    m_game.isHost                = true;
    if (!HasMasterBrowser())
    {
        OpenGame({});
        return true;
    }

    m_game.state      = e_active_creating_game;
    m_game.phaseStart = NetworkClock();
    CNetObjectMTU request(NET_REQUEST_CREATEGAME);
    WriteRecord(&request, m_description);
    request.WriteString(profileName);
    request.WriteDigest(m_userDigest);
    request.WriteDigest(m_passwordDigest);
    SendToBrowser(request);
    Log("HostGame() => request sent to MB(%s)...", AddressText(m_browserAddress, m_browserPort).c_str());
    return true;
}

void CUDPSession::OnGameCreated(const T_SENDER&, CNetObject* message)
{
    T_MEMBER_DESCRIPTION self;
    const uint32_t       sessionId = message->ReadU32();
    self.publicAddress             = message->ReadU32();
    self.publicPort                = message->ReadU16();
    self.userId                    = message->ReadU32();
    self.profileId                 = message->ReadU32();
    self.rating                    = message->ReadU32();
    Log("[ANSWER_CREATEGAME] SessionID = %u, UserID = %u, ProfileID = %u", sessionId, self.userId, self.profileId);
    if (!message->Good() || m_game.state != e_active_creating_game)
        return;

    m_description.sessionId     = sessionId;
    m_description.publicAddress = self.publicAddress;
    m_description.publicPort    = self.publicPort;
    LearnPublicAddress(self.publicAddress, self.publicPort);
    OpenGame(self);
}

// "self" holds what the master browser knows of the host.
void CUDPSession::OpenGame(T_MEMBER_DESCRIPTION self)
{
    self.SetName(m_description.name);
    self.userDigest      = m_userDigest;
    self.privateAddress  = m_network.address;
    self.privatePort     = m_port;
    m_game.state         = e_active_connected;
    m_game.lastPingCycle = m_game.lastRefresh = NetworkClock();
    ActivateSlot(HOST_SLOT, self, true);
    Tell(&CUDPSessionListener::OnHostGameSuccess);
}

void CUDPSession::OnListRequest(const T_SENDER& sender, CNetObject*)
{
    if (!IsConnectedHost() || HasMasterBrowser())
        return;
    m_description.players = uint8_t(GetClientCount());
    CNetObjectMTU answer(NET_ANSWER_GAMELIST);
    answer.WriteU32(sender.address);
    answer.WriteU16(sender.port);
    WriteRecord(&answer, m_description);
    Reply(sender, answer);
    Log("CUDPSession::_OnCNetObjectReceived(REQUEST_GAMELIST)...");
}

// --- Joiners

// The master browser tells of a joiner.
void CUDPSession::OnRelayedJoiner(const T_SENDER&, CNetObject* message)
{
    T_MEMBER_DESCRIPTION joiner;
    joiner.userDigest        = message->ReadDigest();
    const T_SHA1 password    = message->ReadDigest();
    joiner.userId            = message->ReadU32();
    joiner.profileId         = message->ReadU32();
    joiner.rating            = message->ReadU32();
    const uint32_t sessionId = message->ReadU32();
    joiner.publicAddress     = message->ReadU32();
    joiner.publicPort        = message->ReadU16();
    joiner.privateAddress    = message->ReadU32();
    joiner.privatePort       = message->ReadU16();
    if (!message->Good() || !IsConnectedHost() || sessionId != m_description.sessionId)
        return Log("[NAT_RELAY_PACKET_MB2H] sessionID=%u => FAILED,Sorry", sessionId);
    if ((m_description.flags & GAME_PROTECTED) && !CompareSha1(&password, &m_passwordDigest))
        return Log("[NAT_RELAY_PACKET_MB2H] Failed : Wrong password");

    std::erase_if(m_game.admitted, IsUser(joiner.userDigest));
    m_game.admitted.push_back(joiner);
    if (m_game.admitted.size() > MOST_ADMITTED)
        m_game.admitted.erase(m_game.admitted.begin());
    InviteJoiner(joiner);
}

// The datagram also opens this host's router for the joiner's login.
void CUDPSession::InviteJoiner(const T_MEMBER_DESCRIPTION& joiner)
{
    CNetObjectMTU forward(NET_NAT_RELAY_FORWARD);
    forward.WriteDigest(joiner.userDigest);
    for (const uint32_t value : {joiner.userId, joiner.profileId, joiner.rating, m_description.sessionId})
        forward.WriteU32(value);
    forward.WriteU16(joiner.publicPort);

    const bool     sameRouter = joiner.publicAddress == m_description.publicAddress;
    const uint32_t address    = sameRouter ? joiner.privateAddress : joiner.publicAddress;
    const uint16_t port       = sameRouter ? joiner.privatePort : joiner.publicPort;
    SendTo(address, port, forward);
    Log("[NAT_RELAY_PACKET_MB2H] sessionID=%u => forwarding to %s%s (ProfileID = %u)", m_description.sessionId, sameRouter ? "LAN " : "",
        AddressText(address, port).c_str(), joiner.profileId);
}

// Whose rating a race changes is the master browser's word, not the joiner's. False for a stranger to a protected game.
// On a local network no password can be checked: nothing that a joiner sends there carries one.
bool CUDPSession::VouchFor(T_MEMBER_DESCRIPTION* joiner) const
{
    if (!HasMasterBrowser())
        return true;
    const auto known   = std::ranges::find_if(m_game.admitted, IsUser(joiner->userDigest));
    const bool isKnown = known != m_game.admitted.end();
    joiner->userId     = isKnown ? known->userId : NO_PROFILE;
    joiner->profileId  = isKnown ? known->profileId : NO_PROFILE;
    joiner->rating     = isKnown ? known->rating : 0;
    return isKnown || !(m_description.flags & GAME_PROTECTED);
}

bool CUDPSession::MayLogIn(const T_SENDER& sender, const T_MEMBER_DESCRIPTION& joiner) const
{
    if (!joiner.IsAt(sender.address))
        return false;

    // Nobody takes the address of another member, whose datagrams would then count as his.
    const bool    inside = joiner.publicAddress == m_network.publicAddress;
    const int32_t holder = inside ? FindClientByAddress(joiner.privateAddress, joiner.privatePort)
                                  : FindClientByAddress(joiner.publicAddress, joiner.publicPort);
    return holder == sender.slot && holder != HOST_SLOT;
}

void CUDPSession::KeepSlot(int32_t slot, bool kept)
{
    const std::scoped_lock guard(m_lock);
    m_game.isKept[slot] = kept;
}

int32_t CUDPSession::FindFreeSlot() const
{
    if (GetClientCount() >= m_description.maxPlayers)
        return NO_SLOT;
    for (const bool kept : {false, true})
        for (int32_t slot = 0; slot < SESSION_SLOTS; ++slot)
            if (!m_slots[slot].active && m_game.isKept[slot] == kept)
                return slot;
    return NO_SLOT;
}

void CUDPSession::OnLogin(const T_SENDER& sender, CNetObject* message)
{
    T_MEMBER_DESCRIPTION joiner;
    if (!IsConnectedHost())
        return;
    if (!ReadRecord(message, &joiner) || !VouchFor(&joiner) || !MayLogIn(sender, joiner))
        return Log("[REQUEST_QUERY_LOGIN] recv but game bad Client Desc, ignored");
    if (sender.slot == NO_SLOT)
        return Accept(FindFreeSlot(), joiner);

    // A member again: an echo changes nothing. Otherwise it has begun anew, its events too, and all must hear that.
    const CUDPSessionClient& member = m_slots[sender.slot];
    if (!CompareSha1(&member.userDigest, &joiner.userDigest))
        return;
    if (TimeSince(NetworkClock(), member.activationTime) < LOGIN_ECHO_TIME)
        return SendAcceptance(sender.slot);

    // During a race it gets another slot, since the old one stands for what it has driven.
    DropClient(sender.slot);
    if (IsConnectedHost())
        Accept(FindFreeSlot(), joiner);
}

void CUDPSession::SendAcceptance(int32_t slot)
{
    CNetObjectMTU acceptance(NET_EVENT_ACCEPTED_LOGIN);
    acceptance.WriteDigest(m_slots[slot].userDigest);
    acceptance.WriteU32(slot);
    acceptance.WriteU32(m_slots[slot].firstHostEvent);
    WriteRecord(&acceptance, m_description);
    SendToClient(slot, acceptance);
}

void CUDPSession::Accept(int32_t slot, const T_MEMBER_DESCRIPTION& joiner)
{
    if (slot == NO_SLOT)
        return Log("[REQUEST_QUERY_LOGIN] recv but game is full, ignored");
    Log("[REQUEST_QUERY_LOGIN] allocating slot %d for %s (ProfileID=%u)", slot, joiner.name, joiner.profileId);
    ActivateSlot(slot, joiner, true);
    m_slots[slot].firstHostEvent = m_events.NextId();
    SendAcceptance(slot);
    Tell(&CUDPSessionListener::OnSessionClientAdded, slot);

    // The newcomer learns of everybody from these; the others pick out the one slot that they don't know.
    for (const CUDPSessionClient& member : m_slots)
    {
        if (!member.active || !m_slots[slot].active)
            continue;
        CNetObjectMTU info(NET_EVENT_PLAYER_INFOS);
        info.WriteDigest(joiner.userDigest);
        info.WriteU32(member.index);
        WriteRecord(&info, member);
        SendEvent(info);
    }
}
