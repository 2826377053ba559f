// The role of the master browser: it lists hosted games, checks their passwords, introduces joiners to hosts and has races rated.
//
// OnMessage holds the rules for strangers: only a sender who has answered a ping is heard, and what concerns a game comes from its host.
// Each address has an allowance of whatever costs more than an answer. No handler checks any of this again.
//
// A request that needs the database is put aside and finished by the database thread, so that a slow database holds up nobody
// else. Both threads do everything but that waiting under the lock of the session list, which therefore guards the map files too.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "host/net/lookup.h"
#include "server/core/allowance.h"
#include "server/core/master_browser.h"
#include "server/master_browser/database_thread.h"
#include "server/master_browser/db_connection.h"
#include "server/master_browser/profiles_map.h"
#include "server/master_browser/users_map.h"
#include "server/master_browser/visitors.h"

class cLobby : public cServerRole
{
public:
    cLobby(cMasterBrowser& server, T_DATABASE_SETTINGS settings, uint32_t mapRecords = MAP_RECORDS);

    bool     Start() override;
    void     Stop() override;
    void     OnMessage(const T_ENDPOINT& sender, CNetObject* message) override;
    uint32_t OnRound() override;

private:
    static constexpr int32_t UNKNOWN_PROFILE = -2;      // in place of an index, beside NO_RECORD for a full file

    enum class From { Anybody, Host };

    struct T_SENDER : T_ENDPOINT
    {
        T_VISITOR*         visitor;
        CMBOneSessionItem* game = nullptr;      // his own, in what only a host may say
    };

    struct T_ROUTE
    {
        T_MESSAGE_ID id;
        From         from;
        void (cLobby::*handle)(const T_SENDER& sender, CNetObject* message);
    };
    static const T_ROUTE ROUTES[];

    struct T_CREATE_REQUEST
    {
        T_ENDPOINT   speaker;
        CMBGameDesc5 game;
        T_SHA1       digest, password;      // of the user and of the game
    };

    struct T_JOIN_REQUEST : T_USER_CLAIM
    {
        T_SHA1   password;
        uint32_t sessionId;
    };

    void FollowPublicName();

    // --- lobby.cpp: who may say what
    void               Ping(const T_ENDPOINT& sender, size_t bytesSent) const;
    void               OnPingAnswer(const T_ENDPOINT& sender);
    CMBOneSessionItem* FindGameOf(const T_ENDPOINT& host, uint32_t sessionId);

    // Where the others reach a player. His address in his own network may be 0 for unknown.
    T_ENDPOINT PublicEnd(const T_ENDPOINT& speaker, uint32_t privateAddress = 0) const;

    // --- lobby.cpp: looking for a game
    void OnList(const T_SENDER& sender, CNetObject* message);
    void ContinueList(T_VISITOR* reader);
    void OnSessionInfo(const T_SENDER& sender, CNetObject* message);
    void SendSessionInfo(const T_ENDPOINT& to, uint32_t sessionId);
    void OnGameState(const T_SENDER& sender, CNetObject* message);
    void OnJoin(const T_SENDER& sender, CNetObject* message);
    void OnRelay(const T_SENDER& sender, CNetObject* message);
    static bool HasKnown(const T_SENDER& sender, const CMBOneSessionItem& game);
    bool MayKnock(const T_SENDER& sender, const CMBOneSessionItem* game);
    void Introduce(const T_JOIN_REQUEST& joiner, int32_t profile);

    // --- lobby_hosting.cpp
    void    OnCreate(const T_SENDER& sender, CNetObject* message);
    void    OpenGame(const T_CREATE_REQUEST& request, int32_t profile);
    void    AnswerHost(const CMBOneSessionItem& game, int32_t profile) const;
    void    OnUpdate(const T_SENDER& host, CNetObject* message);
    void    OnLeave(const T_SENDER& host, CNetObject* message);

    // The record of a user at this place; NO_RECORD after the refusal, which is logged.
    int32_t AdmitUser(const T_USER_CLAIM& user, uint32_t sessionId, const T_ENDPOINT& host, const char* refusal);
    void    KickClient(const T_SHA1& digest, const T_ENDPOINT& host);

    // --- lobby_profiles.cpp: all that reaches the database
    void                 WithProfile(const T_ENDPOINT& asker, const std::string& name, std::function<void(int32_t profile)> then);
    bool                 PostLoad(size_t limit, const std::string& name, std::function<void(int32_t profile)> then);
    int32_t              KeepProfile(const std::string& name, const std::optional<T_PROFILE_FIGURES>& figures);
    void                 ReloadIfStale(int32_t profile);
    T_SESSION_INFO_ENTRY DescribePlayer(int32_t profile, uint32_t ping);
    void                 OnProfileCode(const T_SENDER& sender, CNetObject* message);
    void                 OnRaceResult(const T_SENDER& host, CNetObject* message);
    void                 RateAndAnswer(const T_ENDPOINT& host, uint32_t sessionId, const std::vector<int32_t>& profiles);

    cMasterBrowser&                m_server;
    cSessionList&                  m_sessions;
    const T_DATABASE_SETTINGS      m_settings;
    cUsersMapFile                  m_users;
    cProfilesMapFile               m_profiles;
    cVisitors                      m_visitors;
    cAllowance                     m_relays{200, 20};           // a game sends a hundred for each time it joins
    cAllowance                     m_lookups{100, 100};         // of profiles, in the database
    cAllowance                     m_newUsers{64, 20'000};
    cAllowance                     m_guesses{64, 5'000};        // at passwords: four digits take half a day
    std::string                    m_publicName;                // of the server's router, when the server is at home
    uint32_t                       m_publicAddress = 0;         // where the name leads; 0 until that is known
    T_ADDRESS_LOOKUP               m_lookup;                    // valid while it runs
    uint32_t                       m_lastLookup = 0;            // milliseconds since boot
    std::optional<cDatabaseThread> m_database;
};
