// Getting into a game. On a local network the login goes out at once. On the internet the master browser first tells the
// host, whose forward opens its router, while the joiner's pings open its own.
#include "network/clock.h"
#include "network/message/messages.h"
#include "network/session/session.h"
#include "network/session/session_times_internal.h"

namespace
{
// While it knocks, a joiner sends relay requests in one part of each cycle and pings in another; milliseconds.
constexpr uint32_t KNOCK_CYCLE = 200;
constexpr uint32_t RELAY_END   = 50;
constexpr uint32_t PING_START  = 101;
constexpr uint32_t PING_END    = 150;

T_MEMBER_DESCRIPTION DescribeHost(const CMBGameDesc5& game)
{
    T_MEMBER_DESCRIPTION host{.publicAddress  = game.publicAddress,
                              .privateAddress = game.privateAddress,
                              .publicPort     = game.publicPort,
                              .privatePort    = game.privatePort};
    host.SetName(game.name);
    return host;
}
}

bool CUDPSession::JoinGame(const CMBGameDesc5& game, const T_MEMBER_DESCRIPTION& self)
{
    const std::scoped_lock guard(m_lock);
    CMBGameDesc5           joined = game;       // it may be the session's own, which the reset touches
    joined.publicAddress          = AnsweringAddress(game.publicAddress);
    m_self                        = self;
    Reset();
    if (!m_socket.IsOpen())
        return false;

    ActivateSlot(HOST_SLOT, DescribeHost(joined), true);
    m_description                = joined;
    m_description.privateAddress = m_self.privateAddress = m_network.address;
    m_description.privatePort    = m_self.privatePort    = m_port;
    m_self.userDigest            = m_userDigest;
    m_self.publicAddress         = m_network.publicAddress;
    m_self.publicPort            = m_network.publicPort;
    m_game.phaseStart            = m_game.lastPingCycle = NetworkClock();

    if (!HasMasterBrowser())
    {
        SendLogin(joined.publicAddress, joined.publicPort);
        return true;
    }
    m_game.state = e_active_joining_nat_relay;
    SendTo(joined.publicAddress, joined.publicPort, CNetObjectMTU(NET_REQUEST_PING));
    return true;
}

void CUDPSession::KnockAtHost(uint32_t now)
{
    const uint32_t phase = now % KNOCK_CYCLE;
    if (phase < RELAY_END)
    {
        // The digest is as good as the password, so only the host for whom it was typed gets it.
        const bool isAsked = (m_description.flags & GAME_PROTECTED) && m_joinPasswordGame == m_description.sessionId;
        CNetObjectMTU request(NET_NAT_RELAY_PACKET_C2MB);
        request.WriteString(m_self.name);
        request.WriteDigest(m_userDigest);
        request.WriteDigest(isAsked ? m_joinPassword : T_SHA1{});
        request.WriteU32(m_description.sessionId);
        request.WriteU32(m_network.address);
        request.WriteU16(m_port);
        request.WriteU32(m_description.publicAddress);
        request.WriteU16(m_description.publicPort);
        SendToBrowser(request);
        Log("[sending NAT RELAY to MB]");
    }
    else if (phase >= PING_START && phase < PING_END)
    {
        SendTo(m_description.publicAddress, m_description.publicPort, CNetObjectMTU(NET_REQUEST_PING));
        Log("[sending REQUEST_PING to Host]");
    }
}

void CUDPSession::OnRelayForward(const T_SENDER& sender, CNetObject* message)
{
    T_MEMBER_DESCRIPTION self   = m_self;
    const T_SHA1         digest = message->ReadDigest();
    self.userId              = message->ReadU32();
    self.profileId           = message->ReadU32();
    self.rating              = message->ReadU32();
    const uint32_t sessionId = message->ReadU32();
    self.publicPort          = message->ReadU16();
    Log("[NAT_RELAY_FORWARD] sessionID = %u, ProfileID = %u", sessionId, self.profileId);

    CUDPSessionClient& host  = m_slots[HOST_SLOT];
    const bool         isFor = CompareSha1(&digest, &m_userDigest) && sessionId == m_description.sessionId;
    if (!message->Good() || !isFor || !host.IsAt(sender.address))
        return;

    // The host's router may have another port for everybody.
    (sender.address == host.publicAddress ? host.publicPort : host.privatePort) = sender.port;
    m_self               = self;
    m_network.publicPort = self.publicPort;
    SendLogin(sender.address, sender.port);
}

void CUDPSession::SendLogin(uint32_t address, uint16_t port)
{
    m_game.state       = e_active_joining_nat_forward_received;
    m_game.phaseStart  = NetworkClock();
    m_game.loginTo     = {address, port};
    m_game.lastRequest = m_game.phaseStart - REQUEST_PERIOD;
    RepeatLogin(m_game.phaseStart);
}

// The login or its acceptance may be lost. It is repeated for as long as the host takes that for an echo.
void CUDPSession::RepeatLogin(uint32_t now)
{
    if (TimeSince(now, m_game.lastRequest) < REQUEST_PERIOD || TimeSince(now, m_game.phaseStart) > LOGIN_ECHO_TIME - 2 * REQUEST_PERIOD)
        return;
    m_game.lastRequest = now;
    CNetObjectMTU login(NET_REQUEST_QUERY_LOGIN);
    WriteRecord(&login, m_self);
    SendTo(m_game.loginTo.address, m_game.loginTo.port, login);
}

void CUDPSession::OnAccepted(const T_SENDER&, CNetObject* message)
{
    if (m_game.state != e_active_joining_nat_forward_received)
        return Log("[EVENT_ACCEPTED_LOGIN] from host : failed (not in e_active_joining_nat_forward_received state)");
    Log("[EVENT_ACCEPTED_LOGIN] from host ");

    const T_SHA1   digest     = message->ReadDigest();
    const uint32_t slot       = message->ReadU32();
    const uint32_t firstEvent = message->ReadU32();
    if (!CompareSha1(&digest, &m_userDigest) || slot == HOST_SLOT || slot >= SESSION_SLOTS || !ReadRecord(message, &m_description))
        return;

    const uint32_t now     = NetworkClock();
    m_game.state           = e_active_connected;
    m_game.ownSlot         = int32_t(slot);
    m_game.nextHostEvent   = firstEvent;
    m_game.peerCheckStart  = now;
    m_game.lastEventAnswer = now;
    m_game.lastRefresh     = now - 2 * BROWSER_REFRESH_PERIOD;      // due at once
    ActivateSlot(m_game.ownSlot, m_self, true);
    Tell(&CUDPSessionListener::OnSessionJoinSuccessFull);
}
