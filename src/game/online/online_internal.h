// What the sources of the network game share.
#pragma once

#include <functional>

#include "exec/exec_base.h"
#include "game/online/online.h"
#include "game/online/online_texts.h"
#include "game/race/race_internal.h"
#include "network/network.h"

inline T_NETWORK_GAME& NetworkGame = _OnlineBase.game;

inline void NoteChange()
{
    ++_OnlineBase.revision;
}

// --- session_listener.cpp
// The session is pumped in places where nothing of the game may change, so what it reports waits for "Game Network".
void InstallSessionListener(bool on);
void RunWaitingReports();
bool AreReportsWaiting();
void LeaveOtherReports();           // until the next pass: this one has loaded a level or set up a run
void DropWaitingReports();

// --- game_search.cpp
void LoadNetworkSettings();
void RepeatSearchRequests();
void TellFailure(const std::string& text);      // over the network page
void TakeListedGame(const CMBGameDesc5& game);
void TakeListEnd();
void TakeListedPing(uint32_t address, uint16_t port, uint32_t time);
void TakeListedMembers(uint32_t sessionId, const std::vector<T_SESSION_INFO_ENTRY>& members);
void TakeBrowserAnswer(uint32_t latestVersion);
void TakePasswordAnswer(bool isRight);
void TakeProfileName(const std::string& name);
void HostOn(bool usesMasterBrowser, const T_RACE_SETUP& race, uint32_t players);
void FailAttempt(T_ONLINE_TEXT reason);
void FailJoin();
void EndAttempt();

// --- network_config.cpp
bool                 IsLevelKnown(const CMBGameDesc5& description);
T_MEMBER_DESCRIPTION DescribeLocalPlayer(uint32_t categoryId);

// Of the description's further race settings.
enum T_RACE_SETTING : uint32_t
{
    SETTING_MAJORITY,           // percent
    SETTING_SECOND_MAJORITY,
    SETTING_OPENING,            // 1, as always in older games, or RACE_IS_ON
    SETTING_VOTE_TIME,          // seconds, as the next
    SETTING_VOTE_GRACE,
    SETTING_DIFFICULTY,         // percent
    SETTING_EVENT,              // of a championship, from 0
};

constexpr uint8_t RACE_IS_ON = 2;       // a player who joins now watches until the next start

// --- network_game.cpp
void EnterSession(const CMBGameDesc5& description, int32_t ownSlot);
void LoseSession(const std::string& reason);
void ChangeLevel(const char* level);            // the host
void TakeNewTrack(int32_t from, CNetObject* event);

// --- members.cpp
T_PLAYER* PlayerInSlot(uint32_t slot);          // null for any number that isn't a member's
uint32_t  CountMembers();
void      AddMember(int32_t slot, const T_MEMBER_DESCRIPTION& description);
void      RemoveMember(int32_t slot);
void      FreeMember(T_NETWORK_MEMBER* member);
void      LoadMemberTrucks();
void      ExpectLoad(int32_t slot);             // the host
bool      IsBetweenRuns();                      // in the lobby or at the results
bool      WaitsForLoaders();                    // the host's next run, but not for ever
void      TakeRatings(uint32_t sessionId, const std::vector<T_SESSION_INFO_ENTRY>& entries);
void      SendMemberStates();                   // the host
void      TakeMemberStates(const T_RANK_TABLE& states);
void      TakeReady(int32_t from, CNetObject* event);
void      TakeSpectate(int32_t from, CNetObject* event);
void      TakeAbandon(int32_t from, CNetObject* event);

// --- runs.cpp
void PrepareRun();
void AnnounceStart();
void TellNewcomer(int32_t slot);
void SetUpRun(T_RUN_STAGE stage);
void StartWhenAllAreThere();
void TakeStartPositions(int32_t from, CNetObject* event);
void TakeNextRound(int32_t from, CNetObject* event);
void TakeRun(int32_t from, CNetObject* event);
void TakeCountdown(int32_t from, CNetObject* event);

// --- race_end.cpp. Under the control semaphore, on either task.
enum T_PLAYER_TABLE : uint32_t
{
    TABLE_FINISH = 1,
    TABLE_POINTS,
    TABLE_MEMBER_STATES,
    TABLE_QUALIFYING,
    TABLE_OUT,
};

void Game_CheckNetworkRaceReady(bool noDeadline);
void Game_NetworkRaceEnd();
void Game_EndRaceLocally();
void ShowResultToWatcher();         // display task
void Game_SetNetworkStage(T_NETWORK_STAGE stage, uint32_t seconds);
void Game_SendPlayerTable(T_PLAYER_TABLE type, const T_RANK_TABLE& table, int32_t to = TO_ALL);
void TellRaceSoFar(int32_t slot);
void TakeLap(int32_t from, CNetObject* event);
void TakeCheckpoint(int32_t from, CNetObject* event);
void TakeQualifyingTime(int32_t from, CNetObject* event);
void TakeFinish(int32_t from, CNetObject* event);
void TakeRaceOver(int32_t from, CNetObject* event);
void TakeRaceState(int32_t from, CNetObject* event);
void TakeRaceEnd(int32_t from, CNetObject* event);
void TakePlayerTable(int32_t from, CNetObject* event);
void EnterSeenFinishes();

// --- seen_races.cpp
void     WatchRace(T_SEEN_RACE* seen, const cCar* car, const fvector& position, uint32_t sent, int32_t age);
float    WayToFinish(const T_SEEN_RACE& seen, const cCar* car);     // metres; negative behind the line
uint32_t TakeSeenFinish(T_SEEN_RACE* seen, const cCar* car);        // the time that counts; 0 while there is none

// --- votes.cpp
bool IsCountdownOn();           // a replay of one holds nobody up
bool Game_StartNetworkVote(T_PLAYER* player, uint32_t action, const char* text, bool send);
bool Game_CastNetworkVote(T_PLAYER* player, T_VOTE_CHOICE choice, bool send);
void ResetVote();
void WithdrawPlayerVote(T_PLAYER* player);
void VoteForRestart(uint32_t action);
void FollowVote();
void TellVoteSoFar(int32_t slot);
void TakeProposal(int32_t from, CNetObject* event);
void TakeVoteAnswer(int32_t from, CNetObject* event);

// --- chat.cpp
std::string CleanPeerText(std::string_view text);       // whole characters that can be shown
void        Announce(const std::string& text);
void        TellMember(int32_t slot, const std::string& text);
void        CloseChatLine();
void        SetPagesAside();        // a run or a track begins: the chat line that he types stays, and the replay that he names is saved
void        TakeChat(int32_t from, CNetObject* event);

// --- race_messages.cpp. Sending ends the event with the number of the run.
void Game_SendNetEvent(CNetObject* event, int32_t to);
void Game_SendNetEvent(uint32_t id, std::initializer_list<uint32_t> fields, int32_t to);
void DispatchRaceEvent(int32_t from, CNetObject* event);

// --- car_state.cpp
void WriteCarState(CNetObject* message, cCar* car);
void TakeCarState(int32_t from, CNetObject* message);   // any task
void ForgetCarStates();
void FollowRemoteCars(T_Hook* hook);

// --- network_skins.cpp
void OfferSkin(int32_t slot, const std::string& car, const std::string& skin);
void TakeSkin(int32_t slot, const std::string& car, const std::string& skin, std::span<const uint8_t> bytes);
