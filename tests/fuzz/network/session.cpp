// Any datagrams from anybody, in every state of a session. An input is the state, then datagrams, each behind three bytes:
// its sender with the time that passes, its kind, and its length. Whatever comes, the slots stay in order.
#include "exec/core/bytes.h"
#include "support/session_peers.h"

namespace
{
constexpr uint32_t KINDS[] = {
    NET_EVENT_INGAME_OBJECT, NET_REQUEST_NEXT_EVENT, NET_REQUEST_NEXT_CLIENT_EVENT, NET_ANSWER_NEXT_EVENT, NET_ANSWER_NEXT_CLIENT_EVENT,
    NET_EVENT_TRIGGER, NET_REQUEST_P2P_PING, NET_ANSWER_P2P_PING, NET_ANSWER_CLIENT_LEAVE, NET_REQUEST_KICK_CLIENT,
    NET_REQUEST_CUSTOM_DATA, NET_ANSWER_CUSTOM_DATA, NET_REQUEST_CUSTOM_DATA_CHUNCK, NET_ANSWER_CUSTOM_DATA_CHUNCK,
    NET_ANSWER_LOADING_STATE, NET_REQUEST_GAMELIST, NET_NAT_RELAY_FORWARD, NET_REQUEST_QUERY_LOGIN, NET_EVENT_ACCEPTED_LOGIN,
    NET_NAT_RELAY_PACKET_MB2H, NET_MB_REQUEST_KICK_CLIENT, NET_ANSWER_CREATEGAME, NET_ANSWER_GAMELIST, NET_ANSWER_SESSIONINFO,
    NET_REQUEST_LM_OPTION, NET_REQUEST_REMOTE_NAVDATA,
};

// Chance would hardly find the length and the identifier of an object inside: these bytes of the input stand for them.
enum T_SHORTHAND : uint8_t
{
    SHORT_MEMBER = 0xF0,
    SHORT_GAME,
    SHORT_OWN_DIGEST,
    SHORT_MEMBER_INFO,      // these three begin an object that takes the rest
    SHORT_LEAVE,
    SHORT_FORWARD,
};

constexpr uint8_t BROWSER = 1, SELF = 2, PEER = 3, STRANGER = 4;    // machines

T_MEMBER_DESCRIPTION MemberOn(uint8_t machine)
{
    return {.userDigest = {{machine}}, .privateAddress = TestAddress(machine), .privatePort = SESSION_PORT};
}

T_SHA1 OwnDigest()
{
    T_SHA1 digest;
    Sha1("Self", 4, &digest);
    return digest;
}

void Expand(CNetObject* message, std::span<const uint8_t> bytes, uint8_t sender)
{
    constexpr uint32_t EVENTS[] = {NET_EVENT_PLAYER_INFOS, NET_EVENT_LEAVE_PLAYER, NET_EVENT_FORWARD};
    for (size_t i = 0; i < bytes.size(); ++i)
        if (bytes[i] == SHORT_MEMBER)
            WriteRecord(message, MemberOn(sender));
        else if (bytes[i] == SHORT_GAME)
            WriteRecord(message, CMBGameDesc5{.raceState = 1});
        else if (bytes[i] == SHORT_OWN_DIGEST)
            message->WriteDigest(OwnDigest());
        else if (bytes[i] >= SHORT_MEMBER_INFO && bytes[i] <= SHORT_FORWARD)
        {
            CNetObject event(EVENTS[bytes[i] - SHORT_MEMBER_INFO]);
            Expand(&event, bytes.subspan(i + 1), sender);
            return message->WriteObject(event);
        }
        else
            message->WriteU8(bytes[i]);
}

// In a block of its own size, so that a read past the end is seen.
void Deliver(cPeer* self, uint8_t sender, const CNetObject& written)
{
    const std::vector<uint8_t> bytes(written.Bytes().begin(), written.Bytes().end());
    CNetObject                 message;
    message.AttachBuffer(bytes.data(), std::min(bytes.size(), NET_MTU));
    self->session._OnCNetObjectReceived(TestAddress(sender), SESSION_PORT, &message);
}

void DeliverShort(cPeer* self, uint8_t sender, uint32_t kind, const std::vector<uint8_t>& bytes)
{
    CNetObject message(kind);
    Expand(&message, bytes, sender);
    Deliver(self, sender, message);
}

// As a real game, since he must answer a ping that only he gets.
void LetPeerIn(cPeers* peers, const cPeer& host)
{
    cPeer& peer = peers->Add("Peer");
    peer.Join(host);
    peers->Settle(4);
    peer.silent = true;
}

// Each of the rows has several states on the way; "steps" says how far it goes.
void EnterState(cPeers* peers, cPeer* self, uint8_t choice)
{
    const bool online = choice & 1;
    const int  row = choice >> 1 & 3, steps = choice >> 3 & 3;
    self->session.SetMasterBrowser(online ? TestAddress(BROWSER) : NO_MASTER_BROWSER, SESSION_PORT);
    if (row == 0 && steps > 0)
        self->session.StartEnumeration(online ? TestAddress(BROWSER) : NO_MASTER_BROWSER, SESSION_PORT);
    if (row == 0 && steps > 1)
        peers->Step(3000);
    if (row == 1)
        self->Host();
    if (row == 1 && steps > 0)
        DeliverShort(self, BROWSER, NET_ANSWER_CREATEGAME, std::vector<uint8_t>(22));
    if (row == 1 && steps > 1)
        LetPeerIn(peers, *self);
    if (row == 2)
        self->Join(CMBGameDesc5{.publicAddress = TestAddress(PEER), .publicPort = SESSION_PORT});
    if (row == 2 && steps > 0)
        peers->Step(4000);
    if (row == 2 && steps > 1)
        DeliverShort(self, PEER, NET_NAT_RELAY_FORWARD, std::vector<uint8_t>(22));
    if (row == 2 && steps > 2)
        DeliverShort(self, PEER, NET_EVENT_ACCEPTED_LOGIN, {SHORT_OWN_DIGEST, 1, 0, 0, 0, 1, 0, 0, 0, SHORT_GAME});
    if (row == 3)
        self->session.Close();
}

void CheckSlots(const CUDPSession& session)
{
    const bool connected = session.GetState() == e_active_connected;
    if (connected && !(session.IsClientActive(HOST_SLOT) && session.IsClientActive(session.GetOwnIndex())))
        abort();
    if (connected ? session.IsHost() != (session.GetOwnIndex() == HOST_SLOT) : session.GetClientCount() > 1)
        abort();
}
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    cByteReader input(data, size);
    cPeers      peers;
    cPeer&      self = peers.Add("Self");
    self.skin        = "skin";
    EnterState(&peers, &self, input.Read<uint8_t>());
    while (input.Left() > 0)
    {
        const uint8_t  head   = input.Read<uint8_t>();
        const uint8_t  kind   = input.Read<uint8_t>();
        const size_t   wanted = input.Read<uint8_t>();
        const size_t   length = std::min(wanted, input.Left());
        const uint8_t* bytes  = input.Take(length);
        const uint8_t  sender = std::array{PEER, BROWSER, STRANGER, SELF}[head & 3];

        CNetObject message;
        if (kind < std::size(KINDS))
            message.Begin(KINDS[kind]);
        Expand(&message, {bytes, length}, sender);
        Deliver(&self, sender, message);
        peers.Step((head >> 2) * 400);
        CheckSlots(self.session);
    }
    return 0;
}
