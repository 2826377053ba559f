// Opening a game, letting joiners in, and sending them out.
#include <algorithm>
#include <random>

#include "network/clock.h"
#include "network/message/messages.h"
#include "network/session/session.h"
#include "network/session/session_times_internal.h"

constexpr size_t MOST_ADMITTED = 4 * SESSION_SLOTS;
constexpr size_t MOST_KNOCKS   = 4 * SESSION_SLOTS;
constexpr int    KICK_COPIES   = 3;         // nothing is heard of a member who has been dropped

// The user's digest is no secret, so where he speaks from counts, too: his address, and the port, which his neighbours don't share.
static auto IsUserAt(const T_SHA1& digest, auto... end)
{
    return [=](const T_MEMBER_DESCRIPTION& member) { return CompareSha1(&member.userDigest, &digest) && member.IsAt(end...); };
}

template <class T_RECORD>
static void KeepNewest(std::vector<T_RECORD>* records, T_RECORD record, size_t most)
{
    if (records->size() >= most)
        records->erase(records->begin());
    records->push_back(std::move(record));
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
    m_game.profileName           = profileName;
    if (!HasMasterBrowser())
    {
        OpenGame({});
        return true;
    }

    m_game.state      = e_active_creating_game;
    m_game.phaseStart = NetworkClock();
    RequestGame(m_game.phaseStart);
    return true;
}

void CUDPSession::RequestGame(uint32_t now)
{
    m_game.lastRequest = now;
    CNetObjectMTU request(NET_REQUEST_CREATEGAME);
    WriteRecord(&request, m_description);
    request.WriteString(m_game.profileName);
    request.WriteDigest(m_userDigest);
    request.WriteDigest(m_description.flags & GAME_PROTECTED ? m_passwordDigest : T_SHA1{});
    SendToBrowser(request);
    Log("HostGame() => request sent to MB(%s)...", AddressText(m_browserAddress, m_browserPort).c_str());
}

// What has cut the master browser off from this machine may also have moved it to another network.
void CUDPSession::ReopenGame(uint32_t now)
{
    FollowAdapter();
    m_description.privateAddress = m_slots[HOST_SLOT].privateAddress = m_network.address;
    RequestGame(now);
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
    if (!message->Good())
        return;

    const bool isOpen = IsConnected();
    if (isOpen)
        MoveHost(self);
    m_description.sessionId     = sessionId;
    m_description.publicAddress = self.publicAddress;
    m_description.publicPort    = self.publicPort;
    m_game.listedSince          = m_game.lastListed = NetworkClock();
    LearnPublicAddress(self.publicAddress, self.publicPort);
    if (!isOpen)
        OpenGame(self);
}

// The host's router may have got another address since he opened the game. The members behind it are still his neighbours.
void CUDPSession::MoveHost(const T_MEMBER_DESCRIPTION& self)
{
    for (CUDPSessionClient& member : m_slots)
        if (member.publicAddress == m_description.publicAddress)
            member.publicAddress = self.publicAddress;

    CUDPSessionClient& host = m_slots[HOST_SLOT];
    host.publicPort         = self.publicPort;
    host.userId             = self.userId;
    host.profileId          = self.profileId;
    host.rating             = self.rating;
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

// A member who looks for a game has begun anew. His old place is free for him, also in a full game.
void CUDPSession::OnListRequest(const T_SENDER& sender, CNetObject*)
{
    if (HasMasterBrowser())
        return;
    CMBGameDesc5 game = m_description;
    game.players      = uint8_t(GetClientCount() - (sender.slot != NO_SLOT));
    CNetObjectMTU answer(NET_ANSWER_GAMELIST);
    answer.WriteU32(sender.address);
    answer.WriteU16(sender.port);
    WriteRecord(&answer, game);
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
    if (!message->Good() || sessionId != m_description.sessionId)
        return Log("[NAT_RELAY_PACKET_MB2H] sessionID=%u => FAILED,Sorry", sessionId);
    if ((m_description.flags & GAME_PROTECTED) && !CompareSha1(&password, &m_passwordDigest))
        return Log("[NAT_RELAY_PACKET_MB2H] Failed : Wrong password");

    std::erase_if(m_game.admitted, IsUserAt(joiner.userDigest, joiner.publicAddress));
    KeepNewest(&m_game.admitted, joiner, MOST_ADMITTED);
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

// What the others are told of a joiner: he is where he speaks from, whatever he says, and the rest is the master browser's word.
// False for whom it hasn't introduced. On a local network no password can be checked: nothing that a joiner sends there carries one.
bool CUDPSession::VouchFor(const T_SENDER& sender, T_MEMBER_DESCRIPTION* joiner) const
{
    if (CompareSha1(&joiner->userDigest, &m_userDigest))
        return false;

    T_MEMBER_DESCRIPTION known;
    if (HasMasterBrowser())
    {
        const auto admitted = std::ranges::find_if(m_game.admitted, IsUserAt(joiner->userDigest, sender.address, sender.port));
        if (admitted == m_game.admitted.end())
            return false;
        known = *admitted;
    }
    const bool sameRouter  = known.publicAddress == m_network.publicAddress;
    joiner->publicAddress  = sameRouter ? known.publicAddress : sender.address;
    joiner->publicPort     = sameRouter ? known.publicPort : sender.port;
    joiner->privateAddress = sameRouter ? sender.address : known.privateAddress;
    joiner->privatePort    = sameRouter ? sender.port : known.privatePort;
    joiner->userId         = known.userId;
    joiner->profileId      = known.profileId;
    joiner->rating         = known.rating;
    return true;
}

// A joiner is pinged first. Somebody who forged his address doesn't see that ping, and can't answer it. Until an answer comes, the others
// hear of nobody, and no more is sent than has come.
void CUDPSession::Challenge(const T_SENDER& sender, const T_MEMBER_DESCRIPTION& joiner)
{
    auto knock = std::ranges::find(m_game.knocks, sender, &T_KNOCK::from);
    if (knock == m_game.knocks.end())
    {
        KeepNewest(&m_game.knocks, {sender, std::random_device()()}, MOST_KNOCKS);
        knock = m_game.knocks.end() - 1;
    }
    knock->joiner = joiner;     // a player who has knocked in vain may have taken another truck since
    CNetObjectMTU ping(NET_REQUEST_P2P_PING);
    ping.WriteU32(knock->stamp);
    Reply(sender, ping);
}

void CUDPSession::TakeProof(const T_SENDER& sender, uint32_t stamp)
{
    const auto knock = std::ranges::find(m_game.knocks, sender, &T_KNOCK::from);
    if (knock == m_game.knocks.end() || knock->stamp != stamp || !HasRoomAfter(m_game.joins.Oldest(), 0) ||
        !m_game.strangers.MayJoin(sender.address, NetworkClock()))
        return;
    const T_MEMBER_DESCRIPTION joiner = knock->joiner;
    m_game.knocks.erase(knock);
    Accept(FindFreeSlot(), joiner);
}

// The master browser must introduce him again before he gets back in.
void CUDPSession::Expel(int32_t slot)
{
    const CUDPSessionClient& member = m_slots[slot];
    std::erase_if(m_game.admitted, [&](const auto& admitted) { return CompareSha1(&admitted.userDigest, &member.userDigest); });
    for (int copy = 0; copy < KICK_COPIES; ++copy)
        SendToClient(slot, CNetObjectMTU(NET_REQUEST_KICK_CLIENT));
    DropClient(slot);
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
    if (!ReadRecord(message, &joiner) || !VouchFor(sender, &joiner))
        return Log("[REQUEST_QUERY_LOGIN] recv but game bad Client Desc, ignored");
    if (sender.slot == NO_SLOT)
        return Challenge(sender, joiner);

    // A member again: an echo changes nothing. Otherwise it has begun anew, its events too, and all must hear that.
    const CUDPSessionClient& member = m_slots[sender.slot];
    const uint32_t           now    = NetworkClock();
    if (!CompareSha1(&member.userDigest, &joiner.userDigest))
        return;
    if (TimeSince(now, member.activationTime) < LOGIN_ECHO_TIME)
        return SendAcceptance(sender.slot);
    if (TimeSince(now, member.lastFetch) < REQUEST_PERIOD)
        return;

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
    m_game.joins.Note({NetworkClock(), m_events.NextId()});
    ActivateSlot(slot, joiner, true);
    m_slots[slot].firstHostEvent = m_slots[slot].wantedHostEvent = m_events.NextId();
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
