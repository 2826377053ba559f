// Players and records at the online service. A request blocks the display task behind a notice. Results are T_PROFILE_RESULT,
// T_ONLINE_RESULT or the service's own: 1 is success.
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

std::vector<T_RANKING_LINE> ReadRanking(const std::vector<std::string>& fields);

struct T_PROFILE_CLIENT
{
    ProfileTransport            transport;
    T_ACCOUNT                   kept;           // in the user's folder; without a name there is none
    std::vector<T_RANKING_LINE> rankings[RANKING_TIMES + 1];    // the last answer of each kind
    std::map<std::string, uint32_t> places;     // among all players there, by the name of each whose records this run has sent
};

// --- The game's one client. In the background it exchanges the players here with the account: all at the start, then each after his race.
void              Game_OpenProfiles();
void              Game_FollowProfileWork();     // in every display pass
void              Game_StopProfileWork();       // before a request: what was under way is repeated
void              Game_CloseProfiles();
T_PROFILE_CLIENT* Game_ProfileClient();
bool              Game_IsProfileOnline();       // an account is kept

// --- The account
int32_t Game_CreateAccount(T_PROFILE_CLIENT* client, const T_ACCOUNT& account, const std::string& email);      // 5: made, and kept
bool    Game_SetProfileAccount(T_PROFILE_CLIENT* client, const T_ACCOUNT& account);     // keeps it; false when it couldn't be saved

// --- Players, with their records
int32_t Game_UploadProfilesAndRecords(T_PROFILE_CLIENT* client, const T_ACCOUNT& account);      // also those who were deleted there
int32_t Game_DownloadAllProfiles(T_PROFILE_CLIENT* client, const T_ACCOUNT& account);   // how many came; only while no level is loaded
int32_t Game_DeleteProfile(T_PROFILE_CLIENT* client, T_PLAYER* player, const T_ACCOUNT& account);       // he stays here

// --- Records
int32_t Game_DownloadWorldRecords(T_PROFILE_CLIENT* client);
int32_t Game_DownloadWorldRecordsFor(T_PROFILE_CLIENT* client, const char* level, uint32_t first, uint32_t count);
int32_t Game_GetRanking(T_PROFILE_CLIENT* client, const T_PLAYER* player, T_RANKING_KIND kind, const char* level, uint32_t first,
                        uint32_t count);

// --- In words
uint32_t Game_GetErrorTextId(int32_t code);     // 0 for an unknown one
void     Game_ShowErrorBox(t_Window* window, int32_t code);
