// The whole transport of a network race: one socket, sixteen slots, no thread.
//
//     Init, SetUserDigest, SetListener; then Manage once a frame, also while a level loads
//     to host:   HostGame
//     to join:   StartEnumeration, OnEnumerationItem, CheckJoinPassword when the game is protected, JoinGame
//     Reset ends the game, Close the session
//
// Events and forwards arrive once and in order, by way of the host. In-game objects go straight from member to member and may
// be lost. Without a master browser the session is in local network mode, where hosts answer a broadcast themselves.
//
// Sending and the plain queries are for any task. The pump, the operations that change the state and the references to
// records belong to the display task. The session's one lock is taken last, and let go of for every call into the game.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "host/net/udp_socket.h"
#include "network/local_network.h"
#include "network/session/custom_data.h"
#include "network/session/event_pool.h"
#include "network/session/sender_budget.h"
#include "network/session/session_client.h"
#include "network/session/session_listener.h"
#include "network/session/session_lock.h"

constexpr uint16_t SESSION_PORT      = 5555;
constexpr uint32_t NO_MASTER_BROWSER = ADDRESS_BROADCAST;
constexpr int32_t  HOST_SLOT         = 0;
constexpr int32_t  NO_SLOT           = -1;
constexpr int32_t  TO_ALL            = -1;

enum T_NET_STATE : int32_t
{
    e_inactive = -1,                            // no socket
    active_not_connected,
    e_active_joining_nat_relay,                 // asking the master browser to tell the host, and knocking at the host's router
    e_active_joining_nat_wait,                  // for the host's forward
    e_active_joining_nat_forward_received,      // the login is on its way
    e_active_creating_game,
    e_active_connected,
    e_enumeration_in_progress,
    e_enumeration_complete,
};

class CUDPSession
{
public:
    // --- Life
    bool     Init(uint32_t localAddressHint);       // on the first free port from SESSION_PORT + the address's last number on
    uint16_t ReopenPort(uint16_t port);             // 0: as Init; any port when that one is taken. Returns the bound one.
    void     FollowLocalAddress();                  // outside a session: since Init the machine may have got on a network, or another
    void     Reset();
    void     Close();
    void     Manage(uint32_t milliseconds);         // one pump; the time since the last one

    void SetListener(CUDPSessionListener* listener, uintptr_t user = 0);
    void SetUserDigest(const char* text, uint32_t length);      // by which the other players know this one
    void SetPassword(const char* text);                         // of the protected game to be hosted
    void SetMasterBrowser(uint32_t address, uint16_t port);

    // --- Finding, hosting and joining games
    bool StartEnumeration(uint32_t masterBrowser, uint16_t port);
    bool HostGame(const CMBGameDesc5& game, const char* profileName);
    bool CheckJoinPassword(uint32_t sessionId, const char* password);
    bool JoinGame(const CMBGameDesc5& game, const T_MEMBER_DESCRIPTION& self);

    // --- Single datagrams to the master browser
    bool PingMasterBrowser();
    bool SendU32ToMasterBrowser(uint32_t id, uint32_t value);
    bool SendStringPairToMasterBrowser(uint32_t id, const char* first, const char* second);
    bool SendRaceResult(uint32_t sessionId, std::span<const uint32_t> profileIds);

    // --- Reliable; only within a session
    bool SendEvent(const CNetObject& event);        // a host's to every client (OnHostEvent), a client's to the host (OnClientEvent)
    bool SendForward(const CNetObject& object, int32_t to);     // a slot or TO_ALL, the sender included; NET_FORWARD_MAX bytes
    bool RequestCustomData(int32_t slot, uint32_t type, const char* nameA, const char* nameB);

    // The data is engine memory, and the session's from here on.
    bool SendCustomData(int32_t slot, uint32_t type, const char* nameA, const char* nameB, uint8_t* data, uint32_t size);

    // --- Single datagrams. Those for the others return how many were sent.
    bool    SendInGameObjectToPlayer(int32_t slot, const CNetObject& object);
    int32_t SendInGameObjectToOthers(const CNetObject& object);
    int32_t SendSessionInfo(uint32_t sessionId, std::span<const T_SESSION_INFO_ENTRY> entries);
    bool    RequestLoadingState(uint32_t address, uint16_t port);
    bool    RequestClientLoadingState(int32_t slot);
    bool    SendTo(uint32_t address, uint16_t port, const CNetObject& message);
    bool    SendToClient(int32_t slot, const CNetObject& message);
    bool    SendToHost(const CNetObject& message) { return SendToClient(HOST_SLOT, message); }
    int32_t SendToOthers(const CNetObject& message);

    // --- Members. The searches give NO_SLOT when they find none.
    int32_t GetClientCount() const;
    int32_t GetActiveClient(int32_t n) const;       // the slot of the n-th, from 0
    int32_t FindClientByAddress(uint32_t address, uint16_t port) const;
    int32_t FindClientByDigest(const T_SHA1& digest) const;
    bool    IsClientActive(int32_t slot) const;     // any number may be asked about
    bool    AnyClientLoading() const;
    bool    IsOwnClientLoading() const;
    void    SetClientLoading(int32_t slot, bool loading);
    void    KeepSlot(int32_t slot, bool kept);      // once its member has left, a host gives it away only when no other is free
    void    RemoveClient(int32_t slot);             // here only
    void    DropClient(int32_t slot);               // a host tells the others too

    // --- Queries
    T_NET_STATE       GetState() const { return Locked(m_game.state); }
    bool              IsHost() const { return Locked(m_game.isHost); }
    int32_t           GetOwnIndex() const { return Locked(m_game.ownSlot); }
    uint32_t          GetSessionId() const { return Locked(m_description.sessionId); }     // a host's may change
    uint16_t          GetPort() const { return Locked(m_port); }
    bool              HasMasterBrowser() const { return Locked(m_browserAddress) != NO_MASTER_BROWSER; }
    T_LOCAL_NETWORK   GetLocalNetwork() const { return Locked(m_network); }
    CUDPSessionClient CopyClient(int32_t slot) const { return Locked(m_slots[slot]); }
    uint32_t          GetBytesSentPerSecond() const { return Locked(m_sent.perSecond); }
    uint32_t          GetBytesReceivedPerSecond() const { return Locked(m_received.perSecond); }

    // --- The records themselves. A host fills in its own slot's names before anybody joins, and sets the game's raceState.
    CUDPSessionClient&    Client(int32_t slot) { return m_slots[slot]; }
    CMBGameDesc5&         GameDescription() { return m_description; }
    const T_SESSION_INFO& SessionInfo() const { return m_sessionInfo; }

    // One datagram, as the pump hands it in.
    void _OnCNetObjectReceived(uint32_t address, uint16_t port, CNetObject* message);

private:
    struct T_SENDER
    {
        uint32_t address;
        uint16_t port;
        int32_t  slot;      // NO_SLOT for a stranger

        bool operator==(const T_SENDER&) const = default;
    };

    // The senders from whom a kind of message is taken.
    enum class From : uint8_t
    {
        Anybody,
        Member,
        Host,
        Browser,            // the master browser and nobody else
        BrowserIfAny,       // without one, anybody
        BrowserOrHost,      // without either, anybody
        LaunchManager,      // that has started this game
        ThisMachine,
    };

    // When it can be true.
    enum class When : uint8_t
    {
        Always,
        Searching,
        Creating,
        Knocking,           // at the host of a game
        Hosting,
        Visiting,           // as a client in a game
        Playing,            // as either
    };

    struct T_ROUTE
    {
        uint32_t id;
        From     from;
        When     when;
        void (CUDPSession::*handle)(const T_SENDER& sender, CNetObject* message);
        uint32_t cost = 1;  // of the sender's budget
    };
    static const T_ROUTE ROUTES[];

    // A joiner who has yet to show that he receives what is sent to him.
    struct T_KNOCK
    {
        T_SENDER             from;
        uint32_t             stamp;     // of the ping that he must answer
        T_MEMBER_DESCRIPTION joiner;
    };

    // What Reset forgets. Times are those of the network's clock.
    struct T_GAME
    {
        T_NET_STATE     state          = e_inactive;
        bool            isHost         = false;
        int32_t         ownSlot        = HOST_SLOT;
        uint32_t        phaseStart     = 0;     // of a state that ends by itself
        uint32_t        lastPingCycle  = 0;
        uint32_t        lastRefresh    = 0;     // of the master browser
        uint32_t        lastPump       = 0;     // 0: none yet
        cStrangerBudgets strangers;

        // --- A client's
        uint32_t nextHostEvent   = FIRST_EVENT_ID;
        uint32_t lastEventPoll   = 0;           // 0: poll at once
        uint32_t lastEventAnswer = 0;
        uint32_t peerCheckStart  = 0;
        bool     peerCheckDone   = false;
        T_SENDER loginTo{};                     // while the login is on its way
        uint32_t lastRequest     = 0;           // a login's, or a host's to open his game: repeated until it is answered

        // --- A host's
        std::string                       profileName;
        uint32_t                          listedSince = 0;      // by the master browser, which knows only who has come since
        uint32_t                          lastListed  = 0;      // when it said so
        std::vector<uint8_t>              raceResult;   // the message, until the master browser answers it
        std::vector<T_MEMBER_DESCRIPTION> admitted;     // the last users that the master browser has introduced, with the right password
        std::vector<T_KNOCK>              knocks;
        cQueueShare<12>                   joins;        // each takes up to 17 entries
        bool                              isKept[SESSION_SLOTS]{};
    };

    struct T_TRAFFIC
    {
        uint32_t perSecond = 0;     // bytes
        uint32_t counted   = 0;     // bytes since the start
        uint32_t start     = 0;

        void Update(uint32_t now);
    };

    template <class T>
    T Locked(const T& value) const
    {
        const std::scoped_lock guard(m_lock);
        return value;
    }

    // The rest is called under the lock. After Tell, Log or anything that calls them, state and slots may have changed.
    template <class... T_PARAMETERS, class... T_ARGUMENTS>
    void Tell(void (CUDPSessionListener::*operation)(T_PARAMETERS...), T_ARGUMENTS... arguments)
    {
        if (CUDPSessionListener* listener = m_listener)
            m_lock.WhileReleased([&] { (listener->*operation)(arguments...); });
    }
    void Log(const char* format, ...) __attribute__((format(printf, 2, 3)));
    static bool MayLog(cBudget* causersLines);      // null for what nobody else has caused

    bool IsConnected() const { return m_game.state == e_active_connected; }
    bool IsConnectedHost() const { return IsConnected() && m_game.isHost; }
    bool IsConnectedClient() const { return IsConnected() && !m_game.isHost; }

    // session.cpp
    bool     BindFirstFreePort();
    uint16_t DefaultPort() const;
    void     OnPortBound();
    void     FollowAdapter();

    // session_members.cpp
    void ActivateSlot(int32_t slot, T_MEMBER_DESCRIPTION description, bool peerToPeer);
    void EmptySlot(int32_t slot);
    void LoseSession();
    void OnClientLeave(const T_SENDER& sender, CNetObject* message);
    void OnKickOrder(const T_SENDER& sender, CNetObject* message);
    void OnKicked(const T_SENDER& sender, CNetObject* message);
    void SendPeerPing(const CUDPSessionClient& member);
    void FollowMember(const T_SENDER& sender, uint32_t stamp, const T_SHA1& digest);
    void OnPeerPing(const T_SENDER& sender, CNetObject* message);
    void OnPeerPingAnswer(const T_SENDER& sender, CNetObject* message);
    void OnLoadingRequest(const T_SENDER& sender, CNetObject* message);
    void OnLoadingAnswer(const T_SENDER& sender, CNetObject* message);

    // session_datagrams.cpp
    bool IsBrowser(const T_SENDER& sender) const;
    bool MaySend(const T_SENDER& sender, From from) const;
    bool IsTime(When when) const;
    bool SpendBudget(const T_SENDER& sender, const T_ROUTE* route);
    T_SENDER EndOf(const CUDPSessionClient& member) const;
    bool Reply(const T_SENDER& sender, const CNetObject& message) { return SendTo(sender.address, sender.port, message); }
    void SendData(const T_SENDER& member, const CNetObject& answer);
    void WrapInGameObject(CNetObject* message, const CNetObject& object) const;
    void OnInGameObject(const T_SENDER& sender, CNetObject* message);
    void OnPing(const T_SENDER& sender, CNetObject* message);
    void OnPingAnswer(const T_SENDER& sender, CNetObject* message);

    // session_browser.cpp
    bool SendToBrowser(const CNetObject& message);
    void LearnPublicAddress(uint32_t address, uint16_t port);
    bool IsUnlisted(uint32_t now) const;
    bool IsKnownToBrowser(const CUDPSessionClient& member) const;
    void RepeatRaceResult();
    void RefreshBrowser(uint32_t now);
    void OnListEntry(const T_SENDER& sender, CNetObject* message);
    void OnBrowserAlive(const T_SENDER& sender, CNetObject* message);
    void OnProfileName(const T_SENDER& sender, CNetObject* message);
    void OnPasswordAnswer(const T_SENDER& sender, CNetObject* message);
    void OnSessionInfo(const T_SENDER& sender, CNetObject* message);
    void OnGameState(const T_SENDER& sender, CNetObject* message);

    // session_hosting.cpp
    void    RequestGame(uint32_t now);
    void    ReopenGame(uint32_t now);
    void    OpenGame(T_MEMBER_DESCRIPTION self);
    void    MoveHost(const T_MEMBER_DESCRIPTION& self);
    void    InviteJoiner(const T_MEMBER_DESCRIPTION& joiner);
    bool    VouchFor(const T_SENDER& sender, T_MEMBER_DESCRIPTION* joiner) const;
    void    Challenge(const T_SENDER& sender, const T_MEMBER_DESCRIPTION& joiner);
    void    TakeProof(const T_SENDER& sender, uint32_t stamp);
    void    Expel(int32_t slot);
    int32_t FindFreeSlot() const;
    void    Accept(int32_t slot, const T_MEMBER_DESCRIPTION& joiner);
    void    SendAcceptance(int32_t slot);
    void    OnListRequest(const T_SENDER& sender, CNetObject* message);
    void    OnGameCreated(const T_SENDER& sender, CNetObject* message);
    void    OnRelayedJoiner(const T_SENDER& sender, CNetObject* message);
    void    OnLogin(const T_SENDER& sender, CNetObject* message);

    // session_joining.cpp
    void SendLogin(uint32_t address, uint16_t port);
    void RepeatLogin(uint32_t now);
    void KnockAtHost(uint32_t now);
    void OnRelayForward(const T_SENDER& sender, CNetObject* message);
    void OnAccepted(const T_SENDER& sender, CNetObject* message);

    // session_events.cpp
    bool IsFetched(uint32_t hostEvent) const;
    bool HasRoomAfter(const T_QUEUED* oldest, int32_t shortestTime) const;
    bool QueueForward(int32_t from, int32_t to, const CNetObject& object);
    void AnswerPoll(const T_SENDER& sender, uint32_t wantedId, uint32_t answerId);
    void SendWaitingEvents(const T_SENDER& sender);
    void RelayForward(int32_t from, CNetObject* event);
    void HandleHostEvent(CNetObject* event);
    void TakeMemberInfo(CNetObject* event);
    void TakeLeave(CNetObject* event);
    void TakeForward(CNetObject* event);
    void OnHostEventPoll(const T_SENDER& sender, CNetObject* message);
    void OnClientEventPoll(const T_SENDER& sender, CNetObject* message);
    void OnHostEvent(const T_SENDER& sender, CNetObject* message);
    void OnClientEvent(const T_SENDER& sender, CNetObject* message);
    void OnTrigger(const T_SENDER& sender, CNetObject* message);

    // session_custom_data.cpp
    bool SendCustomRequest(const T_CUSTOM_LABEL& label);
    void RequestChunks();
    void RepeatCustomRequests();
    void OnCustomRequest(const T_SENDER& sender, CNetObject* message);
    void OnCustomOffer(const T_SENDER& sender, CNetObject* message);
    void OnChunkRequest(const T_SENDER& sender, CNetObject* message);
    void OnChunk(const T_SENDER& sender, CNetObject* message);

    // session_remote.cpp
    void OnTimeLeftRequest(const T_SENDER& sender, CNetObject* message);
    void OnQuitCommand(const T_SENDER& sender, CNetObject* message);
    void OnRaceCommand(const T_SENDER& sender, CNetObject* message);
    void OnDroneProbed(const T_SENDER& sender, CNetObject* message);
    void OnDroneTelemetry(const T_SENDER& sender, CNetObject* message);

    // session_pump.cpp
    void ReceiveAll();
    void ExcuseOwnAbsence(uint32_t now);
    void WatchMembers(uint32_t now);
    void WatchHost(uint32_t now);
    void CheckPeers();
    void PingMembers(uint32_t now);
    void AdvanceTimedState(uint32_t now);
    void CountTraffic(uint32_t now);

    mutable cSessionLock        m_lock;
    CUDPSessionListener*        m_listener = nullptr;
    cUdpSocket                  m_socket;
    uint16_t                    m_port = SESSION_PORT;
    T_LOCAL_NETWORK             m_network{};
    uint32_t                    m_localAddressHint = 0;
    uint32_t                    m_browserAddress = NO_MASTER_BROWSER;
    uint16_t                    m_browserPort    = SESSION_PORT;
    T_SHA1                      m_userDigest{};
    T_SHA1                      m_passwordDigest{};         // of the own protected game
    T_SHA1                      m_joinPassword{};           // typed for the game below
    uint32_t                    m_joinPasswordGame = 0;

    T_GAME               m_game;
    CMBGameDesc5         m_description;
    T_MEMBER_DESCRIPTION m_self;        // as a joiner introduces itself
    CUDPSessionClient    m_slots[SESSION_SLOTS];
    CNetEventPool        m_events;      // the own ones, as host or as client
    cCustomData          m_customData;
    T_SESSION_INFO       m_sessionInfo;
    T_TRAFFIC            m_sent;
    T_TRAFFIC            m_received;
    cBudget              m_browserBudget;
    cBudget              m_ordersBudget;                // of the launch manager
    cBudget              m_strangersLines;
    cBudget*             m_speakersLines = nullptr;     // of the log, while a datagram is handled
};
