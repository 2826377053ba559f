// Single datagrams: where they go, and who may send which, when, and how many. Handlers count on that.
#include <algorithm>

#include "network/clock.h"
#include "network/message/messages.h"
#include "network/session/session.h"
#include "network/session/session_link.h"

// A second.
constexpr uint32_t KNOWN_SENDERS_MESSAGES = 4000;       // of a member, say: the requests for a skin's chunks are the most
// Spent in SendData, where each answer counts with its full size. Answers to event polls are paid
// from it too, since AnswerPoll sends through SendData, so a burst of large events leaves less for
// other data to that member.
constexpr uint32_t MEMBERS_DATA           = 400'000;    // bytes: a whole skin at once, but a home connection has room for others

// --- Sending

bool CUDPSession::SendTo(uint32_t address, uint16_t port, const CNetObject& message)
{
    // Handlers run with this lock held and still come through here, as InviteJoiner does, so the
    // lock has to be one that the same thread can take again.
    const std::scoped_lock guard(m_lock);
    if (!m_socket.IsOpen())
    {
        Log("CUDPSession::SendTo() => FAILED m_udp_socket == INVALID_SOCKET)");
        return false;
    }

    // A message that went bad while it was written, or that is larger than NET_MTU, is refused
    // before it gets to the socket. A result of 0 or less from the socket counts as a failure too.
    const std::span<const uint8_t> bytes = message.Bytes();
    if (!message.Good() || bytes.size() > NET_MTU || m_socket.UdpSendTo(address, port, bytes.data(), bytes.size()) <= 0)
        return false;
    // Reached after a successful send, so refused and failed messages aren't counted. It is the
    // size of the message alone, without the headers that UDP and IP add.
    m_sent.counted += uint32_t(bytes.size());
    return true;
}

// Few routers let two machines behind them talk by way of the public address.
CUDPSession::T_SENDER CUDPSession::EndOf(const CUDPSessionClient& member) const
{
    // VouchFor fills the pair that is picked here with the end a joiner speaks from: the private
    // one behind the same router, the public one otherwise. The two comparisons with
    // m_network.publicAddress must stay alike, or replies go to the wrong end.
    if (member.publicAddress == m_network.publicAddress)
        return {member.privateAddress, member.privatePort, member.index};
    // The index goes along as the sender's slot, so that the result can stand in for a received
    // sender, as in SendEvent, which hands it on to SendWaitingEvents.
    return {member.publicAddress, member.publicPort, member.index};
}

bool CUDPSession::SendToClient(int32_t slot, const CNetObject& message)
{
    const std::scoped_lock guard(m_lock);
    if (!IsClientActive(slot))
        return false;

    // The end is worked out anew for each datagram, so a member whose addresses have changed, by
    // MoveHost for example, is reached at the new ones from the next send on.
    return Reply(EndOf(m_slots[slot]), message);
}

// Small requests bring large answers. What isn't sent is asked for again.
void CUDPSession::SendData(const T_SENDER& member, const CNetObject& answer)
{
    // The slot is used as an index unchecked, so a stranger with NO_SLOT mustn't get here. The
    // bytes are spent before the send, and nothing tells the caller of a refusal:
    // SendWaitingEvents moves on to the next event all the same, and the member's next poll brings
    // it back to the one that is wanted.
    if (m_slots[member.slot].data.Spend(uint32_t(answer.Bytes().size()), MEMBERS_DATA, NetworkClock()))
        Reply(member, answer);
}

// Returns for how many the send succeeded, which doesn't mean that the message arrived. With five
// active slots, one of them this machine's, and one failed send, that is 3.
int32_t CUDPSession::SendToOthers(const CNetObject& message)
{
    const std::scoped_lock guard(m_lock);
    int32_t                count = 0;
    for (int32_t slot = 0; slot < SESSION_SLOTS; ++slot)
        if (slot != m_game.ownSlot && m_slots[slot].active && SendToClient(slot, message))
            ++count;
    return count;
}

// The order, slot first and then the object, is what OnInGameObject reads back. The receiver skips
// the slot and goes by the sender's address instead.
void CUDPSession::WrapInGameObject(CNetObject* message, const CNetObject& object) const
{
    message->Begin(NET_EVENT_INGAME_OBJECT);
    message->WriteU32(m_game.ownSlot);
    message->WriteObject(object);
}

bool CUDPSession::SendInGameObjectToPlayer(int32_t slot, const CNetObject& object)
{
    // Held from the connection check to the send, so that no handler can end the session or change
    // ownSlot in between.
    const std::scoped_lock guard(m_lock);
    if (!IsConnected())
    {
        Log("CUDPSession::SendInGameObjectToPlayer() => FAILED not Connected");
        return false;
    }
    CNetObjectMTU message;
    WrapInGameObject(&message, object);
    return SendToClient(slot, message);
}

// A result of 0 can mean that there is no session, that nobody else is in it, or that all sends
// failed.
int32_t CUDPSession::SendInGameObjectToOthers(const CNetObject& object)
{
    const std::scoped_lock guard(m_lock);
    if (!IsConnected())
    {
        Log("CUDPSession::SendInGameObjectToOthers() => FAILED not Connected");
        return 0;
    }
    // Wrapped once, since the contents are the same for everybody; SendToOthers then sends these
    // bytes to one member after the other.
    CNetObjectMTU message;
    WrapInGameObject(&message, object);
    return SendToOthers(message);
}

// Doesn't ask whether there is a session: with no other active slot it sends nothing and returns
// 0. The lock is taken in SendToOthers, since the message is built from the arguments alone.
int32_t CUDPSession::SendSessionInfo(uint32_t sessionId, std::span<const T_SESSION_INFO_ENTRY> entries)
{
    CNetObjectMTU message;
    WriteSessionInfo(&message, sessionId, entries);
    return SendToOthers(message);
}

// --- Receiving

// The most frequent come first.
const CUDPSession::T_ROUTE CUDPSession::ROUTES[] = {
    {NET_EVENT_INGAME_OBJECT,           From::Member,        When::Playing,   &CUDPSession::OnInGameObject},
    {NET_REQUEST_NEXT_EVENT,            From::Member,        When::Hosting,   &CUDPSession::OnHostEventPoll},
    {NET_REQUEST_NEXT_CLIENT_EVENT,     From::Host,          When::Visiting,  &CUDPSession::OnClientEventPoll},
    {NET_ANSWER_NEXT_EVENT,             From::Host,          When::Visiting,  &CUDPSession::OnHostEvent},
    {NET_ANSWER_NEXT_CLIENT_EVENT,      From::Member,        When::Hosting,   &CUDPSession::OnClientEvent},
    {NET_EVENT_TRIGGER,                 From::Member,        When::Playing,   &CUDPSession::OnTrigger},
    {NET_REQUEST_P2P_PING,              From::Member,        When::Always,    &CUDPSession::OnPeerPing},
    {NET_ANSWER_P2P_PING,               From::Anybody,       When::Playing,   &CUDPSession::OnPeerPingAnswer},
    {NET_ANSWER_CLIENT_LEAVE,           From::Member,        When::Always,    &CUDPSession::OnClientLeave},
    {NET_REQUEST_KICK_CLIENT,           From::Host,          When::Visiting,  &CUDPSession::OnKicked},
    {NET_REQUEST_CUSTOM_DATA,           From::Member,        When::Playing,   &CUDPSession::OnCustomRequest, 400},
    {NET_ANSWER_CUSTOM_DATA,            From::Member,        When::Playing,   &CUDPSession::OnCustomOffer, 40},
    {NET_REQUEST_CUSTOM_DATA_CHUNCK,    From::Member,        When::Playing,   &CUDPSession::OnChunkRequest},
    {NET_ANSWER_CUSTOM_DATA_CHUNCK,     From::Member,        When::Playing,   &CUDPSession::OnChunk},

    {NET_REQUEST_PING,                  From::Anybody,       When::Always,    &CUDPSession::OnPing},
    {NET_ANSWER_PING,                   From::Anybody,       When::Always,    &CUDPSession::OnPingAnswer},
    {NET_REQUEST_LOADING_STATE,         From::Anybody,       When::Always,    &CUDPSession::OnLoadingRequest, 100},
    {NET_ANSWER_LOADING_STATE,          From::Anybody,       When::Always,    &CUDPSession::OnLoadingAnswer},
    {NET_REQUEST_GAMELIST,              From::Anybody,       When::Hosting,   &CUDPSession::OnListRequest, 100},
    {NET_NAT_RELAY_FORWARD,             From::Anybody,       When::Knocking,  &CUDPSession::OnRelayForward},
    {NET_REQUEST_QUERY_LOGIN,           From::Anybody,       When::Hosting,   &CUDPSession::OnLogin},
    {NET_EVENT_ACCEPTED_LOGIN,          From::Host,          When::Always,    &CUDPSession::OnAccepted},

    {NET_NAT_RELAY_PACKET_MB2H,         From::Browser,       When::Hosting,   &CUDPSession::OnRelayedJoiner},
    {NET_MB_REQUEST_KICK_CLIENT,        From::Browser,       When::Hosting,   &CUDPSession::OnKickOrder},
    {NET_ANSWER_CREATEGAME,             From::Browser,       When::Creating,  &CUDPSession::OnGameCreated},
    {NET_ANSWER_GAMELIST,               From::BrowserIfAny,  When::Searching, &CUDPSession::OnListEntry},
    {NET_ANSWER_MB_ALIVE,               From::BrowserIfAny,  When::Always,    &CUDPSession::OnBrowserAlive},
    {NET_ANSWER_NAME_FROM_PROFILE_CODE, From::BrowserIfAny,  When::Always,    &CUDPSession::OnProfileName},
    {NET_ANSWER_JOINGAME,               From::BrowserIfAny,  When::Always,    &CUDPSession::OnPasswordAnswer},
    {NET_ANSWER_SESSIONINFO,            From::BrowserOrHost, When::Always,    &CUDPSession::OnSessionInfo},
    {NET_ANSWER_GAMESTATE,              From::BrowserOrHost, When::Always,    &CUDPSession::OnGameState},

    {NET_REQUEST_MB_TIME_LEFT,          From::Anybody,       When::Always,    &CUDPSession::OnTimeLeftRequest},
    {NET_REQUEST_LM_QUIT,               From::LaunchManager, When::Always,    &CUDPSession::OnQuitCommand},
    {NET_REQUEST_LM_PAUSE,              From::LaunchManager, When::Always,    &CUDPSession::OnRaceCommand},
    {NET_REQUEST_LM_ABANDON,            From::LaunchManager, When::Always,    &CUDPSession::OnRaceCommand},
    {NET_REQUEST_LM_FORCE_AI,           From::LaunchManager, When::Always,    &CUDPSession::OnRaceCommand},
    {NET_REQUEST_LM_RESTART,            From::LaunchManager, When::Always,    &CUDPSession::OnRaceCommand},
    {NET_REQUEST_LM_GIVE_TIME,          From::LaunchManager, When::Always,    &CUDPSession::OnRaceCommand},
    {NET_REQUEST_LM_OPTION,             From::LaunchManager, When::Always,    &CUDPSession::OnRaceCommand},
    {NET_ANSWER_REMOTE_CONTROL,         From::ThisMachine,   When::Always,    &CUDPSession::OnDroneProbed},
    {NET_REQUEST_REMOTE_NAVDATA,        From::ThisMachine,   When::Always,    &CUDPSession::OnDroneTelemetry},
};

bool CUDPSession::IsBrowser(const T_SENDER& sender) const
{
    // The port must match as well, so another program at the same address doesn't pass. Without a
    // master browser nobody passes, whatever address is still stored.
    return HasMasterBrowser() && sender.address == m_browserAddress && sender.port == m_browserPort;
}

// Or the launch client beside this game, which speaks for it. Nobody when a player has started the game himself.
static bool IsLaunchManager(uint32_t address)
{
    // A remoteAddress of 0 closes all the From::LaunchManager routes. The port isn't compared, so
    // any program at a matching address can give orders.
    return SessionLink.remoteAddress != 0 &&
           (address == AnsweringAddress(SessionLink.remoteAddress) || address == AnsweringAddress(ADDRESS_LOOPBACK));
}

// Goes by the sender's address and the slot found from it, not by anything that the message says
// of itself.
bool CUDPSession::MaySend(const T_SENDER& sender, From from) const
{
    const bool local  = !HasMasterBrowser();
    // False on the host's own machine, so messages that the host alone may send, such as a kick or
    // an accepted login, are refused there.
    const bool isHost = sender.slot == HOST_SLOT && !m_game.isHost;
    switch (from)
    {
    case From::Anybody:       return true;
    // Handlers behind this case index m_slots with sender.slot without another check, as OnTrigger
    // does. A route that is opened to anybody needs a handler that copes with NO_SLOT.
    case From::Member:        return sender.slot != NO_SLOT;
    case From::Host:          return isHost;
    case From::Browser:       return IsBrowser(sender);
    case From::BrowserIfAny:  return IsBrowser(sender) || local;
    // On a local network anybody may answer as long as the host's slot is empty, since a player
    // who is still looking has no host to compare with. Once the slot is taken, the host alone
    // may.
    case From::BrowserOrHost: return IsBrowser(sender) || isHost || (local && !m_slots[HOST_SLOT].active);
    case From::LaunchManager: return IsLaunchManager(sender.address);
    case From::ThisMachine:   return IsLoopbackAddress(sender.address);
    }
    return false;
}

bool CUDPSession::IsTime(When when) const
{
    switch (when)
    {
    case When::Always:    return true;
    case When::Searching: return m_game.state == e_enumeration_in_progress;
    // A game that is already running but unlisted asks the master browser again through
    // RequestGame. Without the second condition the answer would be dropped, because the state is
    // then no longer e_active_creating_game; OnGameCreated tells the two cases apart by
    // IsConnected.
    case When::Creating:  return m_game.state == e_active_creating_game || IsUnlisted(NetworkClock());
    case When::Knocking:  return m_game.state == e_active_joining_nat_relay || m_game.state == e_active_joining_nat_wait;
    case When::Hosting:   return IsConnectedHost();
    case When::Visiting:  return IsConnectedClient();
    case When::Playing:   return IsConnected();
    }
    return false;
}

bool CUDPSession::SpendBudget(const T_SENDER& sender, const T_ROUTE* route)
{
    // An unknown id costs 1, so nonsense uses up the budget as well. With a cost of 400, a
    // member's 4000 a second allow 10 requests for custom data, if it sends nothing else.
    const uint32_t now = NetworkClock(), cost = route ? route->cost : 1;

    // The launch manager's questions pile up while the game loads, and would leave nothing for the orders behind them.
    if (route && route->from == From::LaunchManager && IsLaunchManager(sender.address))
        return m_ordersBudget.Spend(cost, KNOWN_SENDERS_MESSAGES, now);
    // Each member pays from its own slot, so one that sends too much silences itself and not the
    // others.
    if (sender.slot != NO_SLOT)
        return m_slots[sender.slot].messages.Spend(cost, KNOWN_SENDERS_MESSAGES, now);
    // Strangers are counted by address without the port, so changing ports brings no new budget.
    return IsBrowser(sender) ? m_browserBudget.Spend(cost, KNOWN_SENDERS_MESSAGES, now) : m_game.strangers.Spend(sender.address, cost, now);
}

void CUDPSession::_OnCNetObjectReceived(uint32_t address, uint16_t port, CNetObject* message)
{
    const std::scoped_lock guard(m_lock);
    // Must come before Id() is asked for, which picks both the route and the cost.
    message->ParseHeader();
    const T_SENDER sender{address, port, FindClientByAddress(address, port)};
    const T_ROUTE* route   = std::ranges::find(ROUTES, message->Id(), &T_ROUTE::id);
    const bool     isKnown = route != std::end(ROUTES);
    // Paid before rights and state are checked, so messages that are refused afterwards cost their
    // sender too. What exceeds the budget is dropped without a log line.
    if (!SpendBudget(sender, isKnown ? route : nullptr))
        return;

    // Set for the time of one message: a member has his own entry, all strangers share one. It is
    // set after the early return, so it can't be left pointing at somebody.
    m_speakersLines = sender.slot != NO_SLOT ? &m_slots[sender.slot].lines : &m_strangersLines;
    // The order matters: for an unknown id, route is the end of the table and mustn't be read. A
    // member's message that comes at the wrong time is dropped silently.
    if (isKnown && MaySend(sender, route->from) && IsTime(route->when))
        (this->*route->handle)(sender, message);
    else if (sender.slot == NO_SLOT)
        Log("CUDPSession::_OnUDPCNetObjectReceived() => request from an invalid client");
    m_speakersLines = nullptr;
}

void CUDPSession::OnInGameObject(const T_SENDER& sender, CNetObject* message)
{
    CNetObject object;
    // Read to get past it. If member 2 writes a 5 here, the listener still hears of slot 2.
    message->ReadU32();     // the slot that it claims to come from
    if (message->ViewObject(&object))
        Tell(&CUDPSessionListener::OnInGameObject, sender.slot, &object);
}

void CUDPSession::OnPing(const T_SENDER& sender, CNetObject*)
{
    // Goes back to the end that the ping came from, which also works for somebody without a slot.
    // The answer carries nothing but its id.
    Reply(sender, CNetObjectMTU(NET_ANSWER_PING));
}

void CUDPSession::OnPingAnswer(const T_SENDER& sender, CNetObject*)
{
    // During a session a member's answer shows that the direct way to him works, and the listener
    // isn't told. Outside a session, or from a stranger, it goes to the listener with address and
    // port, since there is no slot to name.
    if (IsConnected() && sender.slot != NO_SLOT)
        m_slots[sender.slot].peerToPeer = true;
    else
        Tell(&CUDPSessionListener::OnPingAnswer, sender.address, sender.port);
}
