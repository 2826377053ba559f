// The role of the master browser: it lists hosted games, checks their passwords, introduces joiners to hosts and has races rated.
//
// A request that needs the database is put aside and finished by the database thread, so that a slow database holds up nobody
// else. Both threads do everything but that waiting under the lock of the session list, which therefore guards the map files too.
#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <vector>

#include "server/core/master_browser.h"
#include "server/master_browser/database_thread.h"
#include "server/master_browser/db_connection.h"
#include "server/master_browser/profiles_map.h"
#include "server/master_browser/users_map.h"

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

    struct T_CREATE_REQUEST
    {
        CMBGameDesc5 game;
        T_SHA1       password;
        int32_t      user;
    };

    struct T_REFUSALS
    {
        const char *noRoom, *isElsewhere;
    };

    // A list that is being sent.
    struct T_LISTING
    {
        T_ENDPOINT to;
        uint32_t   lastSessionId = 0;
    };

    // --- lobby.cpp: looking for a game
    void OnList(const T_ENDPOINT& sender, CNetObject* message);
    bool ContinueListing(T_LISTING* listing);
    void OnSessionInfo(const T_ENDPOINT& sender, CNetObject* message);
    void SendSessionInfo(const T_ENDPOINT& to, uint32_t sessionId);
    void OnGameState(const T_ENDPOINT& sender, CNetObject* message);
    void OnJoin(const T_ENDPOINT& sender, CNetObject* message);
    void OnRelay(const T_ENDPOINT& sender, CNetObject* message);

    // --- lobby_hosting.cpp
    void    OnCreate(const T_ENDPOINT& sender, CNetObject* message);
    void    OpenGame(const T_CREATE_REQUEST& request, int32_t profile);
    void    OnUpdate(const T_ENDPOINT& sender, CNetObject* message);
    void    OnLeave(const T_ENDPOINT& sender, CNetObject* message);

    // The record of a user who may play; NO_RECORD after one of the refusals, which is logged.
    int32_t AdmitUser(const T_USER_CLAIM& user, uint32_t sessionId, const T_ENDPOINT& host, const T_REFUSALS& refusals);
    void    KickClient(const T_SHA1& digest, const T_ENDPOINT& host);
    void    KickUser(int32_t user);

    // --- lobby_profiles.cpp: all that reaches the database
    void                 WithProfile(const std::string& name, uint32_t sessionId, std::function<void(int32_t profile)> then);
    bool                 PostLoad(size_t limit, const std::string& name, std::function<void(int32_t profile)> then);
    int32_t              KeepProfile(const std::string& name, const std::optional<T_PROFILE_FIGURES>& figures);
    void                 ReloadIfStale(int32_t profile);
    T_SESSION_INFO_ENTRY DescribePlayer(int32_t profile, uint32_t ping);
    void                 OnProfileCode(const T_ENDPOINT& sender, CNetObject* message);
    void                 OnRaceResult(const T_ENDPOINT& sender, CNetObject* message);
    void                 RateAndAnswer(const T_ENDPOINT& host, uint32_t sessionId, const std::vector<int32_t>& profiles);

    cMasterBrowser&                m_server;
    cSessionList&                  m_sessions;
    const T_DATABASE_SETTINGS      m_settings;
    cUsersMapFile                  m_users;
    cProfilesMapFile               m_profiles;
    std::deque<T_LISTING>          m_listings;
    std::optional<cDatabaseThread> m_database;
};
