// Races over the network. The host decides every run; each machine drives its own truck and reports its own finish.
//
//     game_search     finding, hosting and joining           network_game    the life of a session, and its level
//     members         who is there, and their trucks         runs            the grid of each run, from the host to the others
//     race_end        finishes, the deadline, the result     seen_races      which finishes the host believes
//     race_messages   the events between the machines        car_state       how the others' trucks are followed
//     votes, chat     what the players decide and say        network_skins   paint jobs that a machine lacks
//     profile_client  the records service, which needs no session
//
// All of it runs on the display task unless it says otherwise. What the control task reads changes under the control semaphore.
#pragma once

#include <deque>
#include <initializer_list>
#include <string>
#include <vector>

#include "game/menu/typed_line.h"
#include "network/session/session.h"
#include "vuzivov/vote.h"

class cCar;
struct T_PLAYER;
struct T_RACE_SETUP;

// What players vote on. Each is also the number of its name among the game's texts.
enum T_MENU_ACTION : uint32_t
{
    MENU_ACTION_START_FROM_PRACTICE = 178,
    MENU_ACTION_START               = 217,
    MENU_ACTION_OTHER_LEVEL         = 232,      // the request's text names it
    MENU_ACTION_RESTART             = 234,
    MENU_ACTION_FREE_RUN            = 602,
    MENU_ACTION_QUALIFYING          = 603,
    MENU_ACTION_LOBBY               = 604,
    MENU_ACTION_NEXT_LEVEL          = 663,      // the host adds the track's name
};

enum T_VOTE_CHOICE : int32_t
{
    VOTE_YES,
    VOTE_NO,
};

struct T_VOTE_REQUEST
{
    uint32_t proposer;      // his slot
    uint32_t action;        // T_MENU_ACTION
    char     text[64];
};

constexpr uint8_t NOT_ON_GRID = 0xFF;

// Of a truck that another machine drives, in this run.
struct T_SEEN_RACE
{
    uint32_t sent           = 0;        // the last state that counted, on its sender's clock
    uint32_t moment         = 0;        // when that was, on the network's
    float    distance       = 0;        // metres from the first crossing of the lap line; infinite on a level without a closed track
    int32_t  raceTime       = 0;        // the truck's then, in milliseconds, as the next two: the host's pause may hold it
    int32_t  firstLapBegan  = 0;        // later by the time for which it was held since
    int32_t  earliestFinish = 0;        // at top speed, from where it was last seen short of it
    uint32_t reportedFinish = 0;        // its time, or that of a qualifying lap; 0 for none that still waits to be seen
};

struct T_NETWORK_MEMBER
{
    T_PLAYER* player       = nullptr;       // null in a free slot
    bool      isPresent    = false;         // a player who leaves in a race stays in its results until the next run
    bool      isLoading    = false;
    bool      watches      = false;         // by his own choice, from the next run on
    uint8_t   gridPosition = NOT_ON_GRID;   // among the people of the next run
    uint32_t  profileId    = 0;             // at the master browser
    uint32_t  loadsOpen    = 0;             // the host's count of levels that he has yet to report as loaded
    uint32_t  skinOffered  = 0;             // to him, on the network's clock; 0 not yet
    uint32_t  rating       = 0;             // at the master browser; 0 without one
    int32_t   ratingChange = 0;             // by the last race
    T_SEEN_RACE seen;                       // by the host
};

constexpr uint32_t CHAT_LINE_LENGTH = 80;       // characters

struct T_CHAT_LINE
{
    std::string speaker;    // empty: the game says it
    std::string text;
    uint32_t    time;       // on the network's clock
};

struct T_NETWORK_GAME
{
    bool                    isEntered = false;
    int32_t                 ownSlot   = HOST_SLOT;
    CMBGameDesc5            description;
    T_NETWORK_MEMBER        members[SESSION_SLOTS];
    bool                    isIntroduced = false;   // a joiner has heard of all who were there before him
    uint32_t                mostReady = 0;          // members at once, on this level: the host's
    uint32_t                placesGiven = 0;        // on the host's grid, to people: a guest may know already that one has left
    uint32_t                run = 0;                // counts the host's set-ups: what was said in one means nothing in the next
    uint32_t                runShown = 0;           // since when this run can be seen, on the network's clock
    uint32_t                resultShown = 0;        // the last run whose result a watcher has seen
    T_VOTE                  vote{};
    T_VOTE_REQUEST          request{};
    bool                    isVoteOpen = false;
    uint32_t                voteOpened = 0;         // on the network's clock
    std::deque<T_CHAT_LINE> chat;                   // the last lines, the newest at the end
    cTypedLine              typed{CHAT_LINE_LENGTH};        // in the chat line, which is open while GameLink.inputHold has HOLD_CHAT
};

struct T_LISTED_GAME
{
    CMBGameDesc5                      description;
    uint32_t                          pingSent = 0;     // on the network's clock
    int32_t                           ping     = -1;    // milliseconds; -1 until it has answered
    bool                              isRacing = false;
    std::vector<T_SESSION_INFO_ENTRY> members;          // as the master browser knows them
};

// What the player has chosen on the network page.
struct T_NETWORK_SETTINGS
{
    bool        usesMasterBrowser = false;
    std::string masterBrowser;          // empty: the one that the game was made with
};

struct T_ONLINE_BASE
{
    T_NETWORK_GAME             game;
    std::vector<T_LISTED_GAME> listed;
    T_NETWORK_SETTINGS         settings;
    std::string                championship;            // that the player would host; empty for a race on a track of his
    uint32_t                   revision = 0;            // grows with whatever a page may show
    bool                       isDirectStart = false;   // the command line has asked for this session
    bool                       returnsToList = false;   // a session has ended: the front end clears it and shows the network page
};
extern T_ONLINE_BASE _OnlineBase;

// --- With the game's start and stop
void Game_OpenOnline();
void Game_CloseOnline();

// --- Finding a game. Whatever fails is told in a box.
bool        Game_SaveNetworkSettings();
const char* Game_MasterBrowserName();
void        Game_SearchGames();
void        Game_StopSearch();              // also a join, or a host's request to the master browser
void        Game_ClaimProfile(const std::string& code);     // the player gets the name that the master browser has for it
void        Game_HostNetworkGame(const T_RACE_SETUP& race);
void        Game_JoinNetworkGame(const CMBGameDesc5& game, const std::string& password);

// Without a page. The race begins by itself once so many players are there. False when no host is found, or his race is full.
bool        Game_HostAtOnce(const T_RACE_SETUP& race, uint32_t players);
bool        Game_JoinAtOnce(uint32_t host);

// --- The game's description
void Game_FillGameDescription(const T_RACE_SETUP& race, uint32_t maxPlayers, CMBGameDesc5* description);
T_RACE_SETUP Game_RaceOf(const CMBGameDesc5& description);
void Game_ApplyNetworkConfig(const CMBGameDesc5& description);      // the next level's race is the host's, of a known level

// --- In a session
void Game_LeaveSession();               // once the level is closed; nothing outside a session
void Game_AbandonRace();                // the local player gives up, and watches the others
void Game_SetWatching(bool watches);    // from the next run on
bool Game_StartsByItself();             // the lobby of a host with "-SERVER"
bool Game_IsInRun(const T_PLAYER* player);
int32_t Game_MemberPing(int32_t slot);  // milliseconds; -1 for the own slot, and until it is known
std::string Game_NameWithRating(const T_PLAYER* player);    // "Ann 1525 (+25)"; the name alone where nothing is rated
void Game_SendCarState(cCar* car);      // control task

// --- What the race reports: rare things, since a member gets only twelve through in ten seconds. What comes often goes with the truck's
// state. Offline both do nothing.
void SendRaceEvent(uint32_t message, std::initializer_list<uint32_t> fields);       // to every member
void CheckNetworkRace(bool noDeadline);                                             // the host, after a finish or an out

// --- Votes. The first is false when the proposal wasn't even made.
bool        Game_DoMenuAction(T_PLAYER* player, uint32_t action, const char* text = "");
void        Game_AnswerNetworkVote(T_PLAYER* player, T_VOTE_CHOICE choice);
bool        Game_IsActionAllowed(uint32_t action);      // by the host
bool        Game_MayAnswerLateVote();                   // the others' were enough, and the run has only just taken the page away
std::string Game_DescribeVote();        // who proposes what, and how it stands
std::string Game_DescribeDeadline();    // of the race's end, or of a start that needs no vote; empty without one

// --- Chat
void Game_SendChat(const std::string& text);
bool Game_IsTypingChat();                       // on a page or over the race: no results open, where his Enter would choose
bool Game_TakeNetworkKey(uint32_t key);         // of the race's window: the chat line and the vote. False for any other
