// The slots: who is in them, how they are emptied, and the pings and loading states that members exchange.
#include <algorithm>
#include <random>
#include <utility>

#include "exec/core/log.h"
#include "network/clock.h"
#include "network/message/messages.h"
#include "network/session/session.h"
#include "network/session/session_link.h"
#include "network/session/session_times_internal.h"

// --- Searches

bool CUDPSession::IsClientActive(int32_t slot) const
{
    // The range is checked before the slot is read, so a number straight from a message may be
    // passed, as OnClientLeave does through DropClient.
    return slot >= 0 && slot < SESSION_SLOTS && Locked(m_slots[slot].active);
}

int32_t CUDPSession::GetClientCount() const
{
    const std::scoped_lock guard(m_lock);
    return int32_t(std::ranges::count(m_slots, true, &CUDPSessionClient::active));
}

// n counts the active members from 0 in slot order and skips the empty slots: with slots 0, 2 and
// 5 filled, n = 1 finds the member in slot 2. A negative n, or one too large, gives NO_SLOT.
int32_t CUDPSession::GetActiveClient(int32_t n) const
{
    const std::scoped_lock guard(m_lock);
    for (const CUDPSessionClient& member : m_slots)
        if (member.active && n-- == 0)
            return member.index;
    return NO_SLOT;
}

int32_t CUDPSession::FindClientByAddress(uint32_t address, uint16_t port) const
{
    const std::scoped_lock guard(m_lock);
    for (const CUDPSessionClient& member : m_slots)
    {
        const bool fromOutside = member.publicAddress == address && member.publicPort == port;
        const bool fromInside  = member.privateAddress == address && member.privatePort == port;
        // Private addresses repeat from one local network to another. A private match therefore
        // counts only for a member that shares this machine's public address.
        if (member.active && (fromOutside || (fromInside && member.publicAddress == m_network.publicAddress)))
            return member.index;
    }
    return NO_SLOT;
}

int32_t CUDPSession::FindClientByDigest(const T_SHA1& digest) const
{
    const std::scoped_lock guard(m_lock);
    for (const CUDPSessionClient& member : m_slots)
        if (member.active && CompareSha1(&member.userDigest, &digest))
            return member.index;
    return NO_SLOT;
}

// --- Coming and going

void CUDPSession::ActivateSlot(int32_t slot, T_MEMBER_DESCRIPTION description, bool peerToPeer)
{
    description.index = slot;
    // A filled slot is left as it is. Its ping key above all must stay, or answers still under way
    // would no longer fit it.
    if (!m_slots[slot].Activate(description, NetworkClock()))
        return Log("CUDPSessionClient(%d)::Activate() => FAILED client already active", slot);
    m_slots[slot].peerToPeer = peerToPeer;
    // SendPeerPing adds this key to the time it sends, and OnPeerPingAnswer takes it off again. A
    // new key with each activation keeps answers meant for the slot's last member from passing as
    // the new one's.
    m_slots[slot].pingKey    = std::random_device()();
    m_description.players    = uint8_t(GetClientCount());
    Log("CUDPSessionClient(%d)::Activate(name=%s) => OK ", slot, description.name);
}

void CUDPSession::EmptySlot(int32_t slot)
{
    if (!IsClientActive(slot))
        return;
    m_slots[slot].Desactivate();
    m_customData.ForgetMember(slot);
    m_description.players = uint8_t(GetClientCount());
    Log("CUDPSessionClient::Desactivate() Client %d", slot);
    // Told last, with the slot and the player count already up to date, because the listener may
    // reset, host or join from within the call.
    Tell(&CUDPSessionListener::OnSessionClientRemoved, slot);
}

void CUDPSession::RemoveClient(int32_t slot)
{
    const std::scoped_lock guard(m_lock);
    // Must be worked out before EmptySlot, after which the slot is no longer active and the loss
    // of the host would go unnoticed.
    const bool             hostIsGone = slot == HOST_SLOT && IsClientActive(slot) && !m_game.isHost;
    EmptySlot(slot);
    if (!hostIsGone)
        return;
    // The reset comes before the news, or it would undo a game that the listener joins or hosts in
    // answer to it.
    Reset();
    Tell(&CUDPSessionListener::OnSessionLost);
}

void CUDPSession::DropClient(int32_t slot)
{
    const std::scoped_lock guard(m_lock);
    if (!IsClientActive(slot))
        return;
    // Read while the slot is still filled, since RemoveClient empties it and the address is needed
    // for NoteLeave below.
    const uint32_t address = EndOf(m_slots[slot]).address;
    RemoveClient(slot);
    if (!IsConnectedHost())
        return;
    m_game.strangers.NoteLeave(address, NetworkClock());
    CNetObjectMTU leave(NET_EVENT_LEAVE_PLAYER);
    leave.WriteU32(slot);
    SendEvent(leave);
    m_game.lastRefresh = NetworkClock() - 2 * BROWSER_REFRESH_PERIOD;      // due at once: a player who leaves looks at the list next
}

void CUDPSession::LoseSession()
{
    // Goes from the top down so that the host's slot comes last. Its removal resets the session
    // and reports the loss, and by then the listener has heard of the other members' removal.
    for (int32_t slot = SESSION_SLOTS - 1; slot >= 0; --slot)
        RemoveClient(slot);
}

void CUDPSession::OnClientLeave(const T_SENDER& sender, CNetObject* message)
{
    const int32_t slot = int32_t(message->ReadU32());
    // A member may announce its own leaving, and the host that of others, but nobody can remove
    // this machine's own slot this way.
    if (message->Good() && slot != m_game.ownSlot && (slot == sender.slot || MaySend(sender, From::Host)))
        DropClient(slot);
}

void CUDPSession::OnKickOrder(const T_SENDER&, CNetObject* message)
{
    const int32_t slot = FindClientByDigest(message->ReadDigest());
    if (!message->Good() || slot == NO_SLOT)
        return;
    // The order names a player by digest, not by slot. If that player holds the host's slot, the
    // whole session is reset instead of one slot being emptied.
    if (slot == HOST_SLOT)
        Reset();
    else
        Expel(slot);
    Log("[MB_REQUEST_KICK_CLIENT] kick client %d", slot);
}

void CUDPSession::OnKicked(const T_SENDER&, CNetObject*)
{
    Reset();
    Log("[REQUEST_KICK_CLIENT] I've been kicked by the host");
}

// --- Pings

void CUDPSession::OnPeerPing(const T_SENDER& sender, CNetObject* message)
{
    const uint32_t timeSent = message->ReadU32();
    if (!message->Good())
        return;
    // A ping that arrives proves the direct way as well as an answer does. CheckPeers gives up the
    // session over an earlier member that still lacks this mark.
    m_slots[sender.slot].peerToPeer  = true;
    m_slots[sender.slot].lastReceive = NetworkClock();

    CNetObjectMTU answer(NET_ANSWER_P2P_PING);
    // The stamp goes back unchanged, since the asker alone knows the key in it. The digest lets an
    // asker that doesn't recognize the port find the member in FollowMember.
    answer.WriteU32(timeSent);
    answer.WriteDigest(m_userDigest);
    SendToClient(sender.slot, answer);
}

void CUDPSession::SendPeerPing(const CUDPSessionClient& member)
{
    CNetObjectMTU ping(NET_REQUEST_P2P_PING);
    // The cycle's time is sent, not the present one, because FollowMember compares it for
    // equality. With a cycle at 5000 and a key of 70, 5070 goes out; if the answer comes at 5040,
    // the round trip is 5040 - (5070 - 70) = 40.
    ping.WriteU32(m_game.lastPingCycle + member.pingKey);
    SendToClient(member.index, ping);
}

void CUDPSession::OnPeerPingAnswer(const T_SENDER& sender, CNetObject* message)
{
    const uint32_t stamp  = message->ReadU32();
    const T_SHA1   digest = message->ReadDigest();
    if (!message->Good() || sender.slot == m_game.ownSlot)
        return;
    if (sender.slot == NO_SLOT)
    {
        // FollowMember only corrects the port and measures no ping.
        FollowMember(sender, stamp, digest);
        return TakeProof(sender, stamp);
    }

    CUDPSessionClient& member    = m_slots[sender.slot];
    const uint32_t     now       = NetworkClock();
    const int32_t      roundTrip = TimeSince(now, stamp - member.pingKey);
    // A ping can't have taken longer than the member has been in its slot: after 10000 ms, 0 to
    // 10000 is accepted. A stamp made with another key lands almost anywhere in 32 bits and is
    // most likely dropped here.
    if (roundTrip < 0 || roundTrip > TimeSince(now, member.activationTime))
        return;
    member.peerToPeer  = true;
    member.lastReceive = now;
    member.AddPing(roundTrip);
}

// A router may move a member to another port. Others speak from the same address, and know the digest, but not the last ping.
void CUDPSession::FollowMember(const T_SENDER& sender, uint32_t stamp, const T_SHA1& digest)
{
    // The silence condition keeps a member that is still heard on its old port from being moved.
    // An answer that comes after the next cycle has begun no longer matches lastPingCycle and
    // moves nobody.
    const auto hasMoved = [&](const CUDPSessionClient& member)
    {
        return member.active && member.index != m_game.ownSlot && member.publicAddress == sender.address &&
               CompareSha1(&member.userDigest, &digest) && stamp - member.pingKey == m_game.lastPingCycle &&
               TimeSince(NetworkClock(), member.lastReceive) > SILENCE;
    };
    const auto member = std::ranges::find_if(m_slots, hasMoved);
    // The port is changed by the std::exchange among the arguments, which hands the old one to the
    // log. Without this log line the member would not be moved.
    if (member != std::end(m_slots))
        Log("port changed for client %i (%i->%i)", member->index, std::exchange(member->publicPort, sender.port), sender.port);
}

// --- Loading

bool CUDPSession::AnyClientLoading() const
{
    const std::scoped_lock guard(m_lock);
    return std::ranges::any_of(m_slots, [](const CUDPSessionClient& member) { return member.active && member.loading; });
}

bool CUDPSession::IsOwnClientLoading() const
{
    const std::scoped_lock guard(m_lock);
    return m_slots[m_game.ownSlot].active && m_slots[m_game.ownSlot].loading;
}

void CUDPSession::SetClientLoading(int32_t slot, bool loading)
{
    const std::scoped_lock guard(m_lock);
    if (IsClientActive(slot))
        m_slots[slot].loading = loading;
}

static bool MayAskForLoadingState(T_NET_STATE state)
{
    // Idle, connected or done with a search. While a search, a join or the creation of a game is
    // under way, nothing is asked.
    return state == active_not_connected || state == e_active_connected || state == e_enumeration_complete;
}

bool CUDPSession::RequestLoadingState(uint32_t address, uint16_t port)
{
    const std::scoped_lock guard(m_lock);
    if (!MayAskForLoadingState(m_game.state))
        return false;
    // The result tells only whether the request went out. The state itself arrives later, in
    // OnLoadingAnswer.
    const bool sent = SendTo(address, port, CNetObjectMTU(NET_REQUEST_LOADING_STATE));
    Log("CUDPSession::RequestLoadingState asked to (%s)...", AddressText(address, port).c_str());
    return sent;
}

bool CUDPSession::RequestClientLoadingState(int32_t slot)
{
    return MayAskForLoadingState(GetState()) && SendToClient(slot, CNetObjectMTU(NET_REQUEST_LOADING_STATE));
}

void CUDPSession::OnLoadingRequest(const T_SENDER& sender, CNetObject*)
{
    const int32_t ownSlot = m_game.ownSlot;
    // A host answers for the whole game and counts as loading while any member is; a client speaks
    // for itself. Both values are taken before the lock is released below, as the session may
    // change meanwhile.
    const bool    loading = IsConnected() && (m_game.isHost ? AnyClientLoading() : IsOwnClientLoading());
    Log("REQUEST_LOADING_STATE received");
    // SessionLink.status belongs to the game and must be called outside the session's lock.
    m_lock.WhileReleased([&]
    {
        CNetObjectMTU answer(NET_ANSWER_LOADING_STATE);
        answer.WriteU32(ownSlot);
        answer.WriteU32(loading);
        answer.WriteU8(loading ? GAME_STATUS_LOADING : SessionLink.status());
        Reply(sender, answer);
    });
    Log("ANSWER_LOADING_STATE sent, my Client ID :%d", ownSlot);
}

// Before a game is joined, this is a listed host's answer. Within one, each member speaks for itself.
void CUDPSession::OnLoadingAnswer(const T_SENDER& sender, CNetObject* message)
{
    const uint32_t slot    = message->ReadU32();
    const uint32_t loading = message->ReadU32();
    // With no members yet, the slot named in the answer is taken as it stands. Once there are
    // members, it must be the sender's own.
    if (!message->Good() || slot >= SESSION_SLOTS || (GetClientCount() > 0 && int32_t(slot) != sender.slot))
        return;
    m_slots[slot].loading = loading;
    // WatchHost holds silence against the host only while this is 1, so a host that reports
    // loading isn't given up.
    if (slot == HOST_SLOT)
        m_description.raceState = loading == 0;
    const char* state = loading ? "Loading" : "Ready";
    // Uses only locals and literals, which stay valid while the lock is released.
    m_lock.WhileReleased([&] { myprintf(3, "ANSWER_LOADING_STATE received : Client Id : %u, state : %s", slot, state); });
}
