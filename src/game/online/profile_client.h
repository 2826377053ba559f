// Players and records at the online service. A request blocks the display task behind a notice, connects when it must, and leaves
// the connection as it found it. Results are T_PROFILE_RESULT, T_ONLINE_RESULT or the service's own: 1 is success.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/online/profile_transport.h"

struct t_Window;
struct T_PLAYER;

enum T_RANKING_KIND : uint32_t
{
    RANKING_OVERALL,
    RANKING_SCORES,     // of a level, as the next
    RANKING_TIMES,
};

struct T_RANKING_LINE
{
    uint32_t    place;
    std::string name;
    uint32_t    value;      // points or milliseconds
};

struct T_PROFILE_CLIENT
{
    ProfileTransport            transport;
    T_ACCOUNT                   kept;           // in the user's folder; without a name there is none
    int32_t                     lastResult = 0;
    std::vector<T_RANKING_LINE> rankings[RANKING_TIMES + 1];    // the last answer of each kind
    std::map<std::string, uint32_t> places;     // among all players there, by the name of each whose records this run has sent
};

// --- The game's one client, and what a thread does unasked: it fetches and sends players at the start, and records after a race.
void              Game_OpenProfiles();
void              Game_FollowProfileWork();     // in every display pass
void              Game_CloseProfiles();
T_PROFILE_CLIENT* Game_ProfileClient();
bool              Game_IsProfileOnline();       // an account is kept
bool              Game_RenamePlayerEverywhere(T_PLAYER* player, const char* name, bool saveNow);      // here, then in the background there

// --- The account
int32_t Game_ProfileConnect(T_PROFILE_CLIENT* client, const T_ACCOUNT& account);
int32_t Game_CreateAccount(T_PROFILE_CLIENT* client, const T_ACCOUNT& account, const std::string& email);      // 5: made, and kept
bool    Game_SetProfileAccount(T_PROFILE_CLIENT* client, const T_ACCOUNT& account);     // keeps it; false when it couldn't be saved

// --- Players
int32_t Game_UploadProfile(T_PROFILE_CLIENT* client, T_PLAYER* player, const T_ACCOUNT& account);
int32_t Game_DeleteProfile(T_PROFILE_CLIENT* client, T_PLAYER* player, const T_ACCOUNT& account);
int32_t Game_RenameProfile(T_PROFILE_CLIENT* client, const std::string& name, const T_ACCOUNT& account, const std::string& newName);
int32_t Game_UploadPlayer(T_PROFILE_CLIENT* client, T_PLAYER* player, const T_ACCOUNT& account);      // and his records
int32_t Game_UploadProfilesAndRecords(T_PROFILE_CLIENT* client, const T_ACCOUNT& account);

// With their records; returns how many came, or why one didn't. Each takes the place of his namesake; only while no level is loaded.
int32_t Game_DownloadAllProfiles(T_PROFILE_CLIENT* client, const T_ACCOUNT& account);

// --- Records
int32_t Game_DownloadWorldRecords(T_PROFILE_CLIENT* client);
int32_t Game_DownloadWorldRecordsFor(T_PROFILE_CLIENT* client, const char* level, uint32_t first, uint32_t count);
int32_t Game_UploadRecords(T_PROFILE_CLIENT* client, T_PLAYER* player, const T_ACCOUNT& account);
int32_t Game_GetRanking(T_PROFILE_CLIENT* client, const T_PLAYER* player, T_RANKING_KIND kind, const char* level, uint32_t first,
                        uint32_t count);

// --- In words
uint32_t Game_GetErrorTextId(int32_t code);     // 0 for an unknown one
void     Game_ShowErrorBox(t_Window* window, int32_t code);
