// Whatever changes the run for all is voted on. Proposals and answers go to the host, who passes on those that count; every
// machine keeps the tally, and the host acts on it.
#include <algorithm>

#include "game/online/online_internal.h"

namespace
{
constexpr int32_t UNLIMITED = 0x7FFFFFFF;       // seconds

struct T_ACTION
{
    T_MENU_ACTION id;
    uint32_t      permission;       // among the host's extras; 0: none is needed
    T_RUN_STAGE   stage;            // to which it leads
};

constexpr T_ACTION ACTIONS[] = {
    {MENU_ACTION_START,               0,                     STAGE_RACE},
    {MENU_ACTION_START_FROM_PRACTICE, 0,                     STAGE_RACE},
    {MENU_ACTION_RESTART,             EXTRA_VOTE_RESTART,    STAGE_RACE},
    {MENU_ACTION_FREE_RUN,            EXTRA_VOTE_FREE_RUN,   STAGE_FREE_RUN},
    {MENU_ACTION_QUALIFYING,          EXTRA_VOTE_QUALIFYING, STAGE_QUALIFYING},
    {MENU_ACTION_LOBBY,               EXTRA_VOTE_LOBBY,      STAGE_PREVIEW},
    {MENU_ACTION_OTHER_LEVEL,         EXTRA_VOTE_LEVEL,      STAGE_PREVIEW},
    {MENU_ACTION_NEXT_LEVEL,          EXTRA_VOTE_LEVEL,      STAGE_PREVIEW},
};

T_VOTE&         vote    = NetworkGame.vote;
T_VOTE_REQUEST& request = NetworkGame.request;

const T_ACTION* FindAction(uint32_t id)
{
    const T_ACTION* action = std::ranges::find(ACTIONS, id, &T_ACTION::id);
    return action == std::end(ACTIONS) ? nullptr : action;
}

const t_Node* FindLevel(const char* name)
{
    return FindNode(_GameBase.system.script.category->levels.head, name);
}

bool IsRaceOn()
{
    return GameLink.networkStage == NETWORK_RACING || GameLink.networkStage == NETWORK_DEADLINE;
}

bool MayPropose(uint32_t action)
{
    return Game_IsActionAllowed(action) && !IsCountdownOn();
}

void ClearVoters(uint32_t flags)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    for (const T_NETWORK_MEMBER& member : NetworkGame.members)
        if (member.player)
            member.player->flags &= ~flags;
    NoteChange();
}

// --- The two messages

void SendProposal(const T_VOTE_REQUEST& proposal, int32_t to)
{
    CNetObjectMTU event(NET_EVENT_PROPOSE_VOTE);
    event.WriteU32(proposal.proposer);
    event.WriteU32(proposal.action);
    event.WriteBytes(proposal.text, sizeof(proposal.text));
    event.WriteU32(static_cast<uint32_t>(vote.duration == UNLIMITED ? UNLIMITED : GetVoteTimeLeft(&vote)));
    Game_SendNetEvent(&event, to);
}

void SendAnswer(int32_t voter, int32_t choice, int32_t to)
{
    Game_SendNetEvent(NET_EVENT_ANSWER_VOTE, {static_cast<uint32_t>(voter), static_cast<uint32_t>(choice)}, to);
}

T_VOTE_REQUEST MakeRequest(const T_PLAYER* proposer, uint32_t action, const char* text)
{
    T_VOTE_REQUEST made{static_cast<uint32_t>(proposer->netId), action};
    CopyNetText(made.text, text);
    return made;
}

// --- From the proposal to the deed

// While people drive, those who don't answer must not keep it open.
void OpenVote(T_PLAYER* proposer, uint32_t action, const char* text)
{
    const uint8_t* settings = NetworkGame.description.race.further;
    const bool     isTimed  = GameLink.networkStage == NETWORK_RACING || GameLink.networkStage == NETWORK_FREE_RUN;
    const float    majority = static_cast<float>(std::clamp<int32_t>(settings[SETTING_MAJORITY], 50, 100)) / 100.0f;
    ClearVoters(PLAYER_VOTE_PENDING);
    StartVote(&vote, proposer->name, static_cast<int32_t>(action), static_cast<int32_t>(CountMembers()), VOTE_NO + 1, majority,
              isTimed ? settings[SETTING_VOTE_TIME] : UNLIMITED, settings[SETTING_VOTE_GRACE]);
    request                = MakeRequest(proposer, action, text);
    NetworkGame.isVoteOpen = true;
    NetworkGame.voteOpened = NetworkClock();
    Game_CastNetworkVote(proposer, VOTE_YES, false);
}

bool IsForUnknownTrack(uint32_t action, const char* text)
{
    return (text[0] || action == MENU_ACTION_OTHER_LEVEL) && !FindLevel(text);
}

const char* NextLevel()
{
    const t_List& levels = _GameBase.system.script.category->levels;
    const auto    next   = static_cast<uint32_t>(GetNodePosition(&levels, FindLevel(NetworkGame.description.level)) + 1);
    return StepListEntries(&levels, next % CountListEntries(&levels))->name;
}

// The host's checks, for whoever proposes. Everybody shall see for which track he votes: his own list may have another next one.
bool Propose(T_PLAYER* proposer, uint32_t action, const char* text)
{
    if (!MayPropose(action) || IsForUnknownTrack(action, text))
        return false;
    if (action == MENU_ACTION_RESTART && _GameBase.race.racesRun == 0)
        action = MENU_ACTION_START;
    const char* level = action == MENU_ACTION_NEXT_LEVEL ? NextLevel() : action == MENU_ACTION_OTHER_LEVEL ? text : "";
    return Game_StartNetworkVote(proposer, action, level, true);
}

// A timed vote runs its time, unless everybody has spoken. When all who were for it have left, nobody wants it any more.
bool IsDecided()
{
    vote.voterCount = static_cast<int32_t>(CountMembers());
    vote.result     = VOTE_NONE;
    if (vote.counts[VOTE_YES] == 0)
        vote.result = VOTE_UNREACHABLE;
    else if (GetVoteWinner(&vote) == VOTE_NONE)
        return IsVoteOver(&vote);
    return vote.duration == UNLIMITED || vote.votesCast >= vote.voterCount || IsVoteOver(&vote);
}

// The vote's grace begins now.
void CloseVote()
{
    vote.duration          = vote.duration - GetVoteTimeLeft(&vote) - 1;
    NetworkGame.isVoteOpen = false;
    ClearVoters(PLAYER_VOTE_PENDING);
}

// Guests don't know for how long the host waits, but his next run closes their vote, too.
bool IsHeldUpByLoaders()
{
    const auto loads = [](const T_NETWORK_MEMBER& member) { return member.isPresent && member.isLoading; };
    return GameLink.hostsRace ? WaitsForLoaders() : IsBetweenRuns() && std::ranges::any_of(NetworkGame.members, loads);
}

// After the last one it begins anew.
void BeginNextEvent()
{
    T_SERIES& series = _GameBase.race.series;
    Game_NextChampionshipEvent();
    series.eventIndex = static_cast<uint16_t>(series.eventIndex % std::max<uint16_t>(series.events, 1));
    ChangeLevel(std::string(NetworkGame.description.level).c_str());
}

void Perform(const T_VOTE_REQUEST won)
{
    if (GameLink.mode == GAME_MODE_CHAMPIONSHIP && Game_IsRaceOver())
        return BeginNextEvent();
    if (won.text[0])
        ChangeLevel(FindLevel(won.text)->name);
    else
        SetUpRun(FindAction(won.action)->stage);
}
}

bool IsCountdownOn()
{
    return HasGameFlag(GAME_COUNTDOWN) && !HasGameFlag(GAME_REPLAYING);
}

// In a race that is on, to start one is to restart it. A championship has its own tracks, and goes on once a race is over.
bool Game_IsActionAllowed(uint32_t id)
{
    const T_ACTION* action = FindAction(id);
    if (!action)
        return false;
    if (GameLink.mode == GAME_MODE_CHAMPIONSHIP && (action->permission == EXTRA_VOTE_LEVEL || (Game_IsRaceOver() && id != MENU_ACTION_START)))
        return false;
    const bool     restarts   = IsRaceOn() || (id == MENU_ACTION_RESTART && _GameBase.race.racesRun > 0);
    const uint32_t permission = action->stage != STAGE_RACE ? action->permission : restarts ? +EXTRA_VOTE_RESTART : 0;
    return (NetworkGame.description.flags & permission) == permission;
}

bool Game_DoMenuAction(T_PLAYER* player, uint32_t action, const char* text)
{
    if (GameLink.hostsRace)
        return (NetworkGame.isVoteOpen || !WaitsForLoaders()) && Propose(player, action, text);
    if (!MayPropose(action) || (!NetworkGame.isVoteOpen && !IsVoteOverGrace(&vote)))
        return false;
    SendProposal(MakeRequest(player, action, text), HOST_SLOT);
    return true;
}

bool Game_StartNetworkVote(T_PLAYER* player, uint32_t action, const char* text, bool send)
{
    if (!IsVoteOverGrace(&vote))
    {
        const bool isSame = NetworkGame.isVoteOpen && action == request.action && CompareNoCase(text, request.text) == 0;
        if (isSame)
            Game_CastNetworkVote(player, VOTE_YES, true);
        return isSame;
    }
    OpenVote(player, action, text);
    if (send)
        SendProposal(request, TO_ALL);
    return true;
}

bool Game_CastNetworkVote(T_PLAYER* player, T_VOTE_CHOICE choice, bool send)
{
    if (!NetworkGame.isVoteOpen || vote.choices[player->netId] == choice)
        return false;
    const cSemaphoreLock lock(&_ExecBase.control);
    WithdrawPlayerVote(player);     // he may change his mind: one "No" and an absent member would else keep a vote open for good
    player->flags |= PLAYER_VOTE_PENDING | PLAYER_VOTED;
    CastVote(&vote, player->netId, choice);
    if (send)
        SendAnswer(player->netId, choice, TO_ALL);
    NoteChange();
    return true;
}

void Game_AnswerNetworkVote(T_PLAYER* player, T_VOTE_CHOICE choice)
{
    if (IsCountdownOn() || !NetworkGame.isVoteOpen)
        return;
    if (GameLink.hostsRace)
        Game_CastNetworkVote(player, choice, true);
    else
        SendAnswer(player->netId, choice, HOST_SLOT);
}

void VoteForRestart(uint32_t action)
{
    if (NetworkGame.isVoteOpen)
        Game_AnswerNetworkVote(Game_LocalPlayer(), VOTE_YES);
    else
        Game_DoMenuAction(Game_LocalPlayer(), action);
}

bool Game_MayAnswerLateVote()
{
    constexpr int32_t TIME_TO_SEE = 1000;       // milliseconds
    return HasGameFlag(GAME_NETWORK) && TimeSince(NetworkClock(), NetworkGame.runShown) < TIME_TO_SEE;
}

void WithdrawPlayerVote(T_PLAYER* player)
{
    WithdrawVote(&vote, player->netId);
}

void ResetVote()
{
    InitVote(&vote);
    NetworkGame.isVoteOpen = false;
    ClearVoters(PLAYER_VOTE_PENDING | PLAYER_VOTED);
}

void FollowVote()
{
    if (!NetworkGame.isVoteOpen)
    {
        if (IsVoteOverGrace(&vote))     // else it would come back when its stopwatch wraps
            InitVote(&vote);
        return;
    }
    if (!IsDecided() || (vote.result == VOTE_YES && IsHeldUpByLoaders()))
        return;
    CloseVote();
    if (vote.result != VOTE_YES)
        Announce(Game_FormatText(TEXT_VOTE_FAILED, Game_Text(request.action)));
    else if (GameLink.hostsRace)
        Perform(request);
}

std::string Game_DescribeVote()
{
    const std::string subject = request.text[0] ? std::string(Game_Text(request.action)) + " (" + request.text + ")" : Game_Text(request.action);
    const std::string tally   = Game_FormatText(TEXT_VOTE_STANDS, vote.name, subject.c_str(), vote.counts[VOTE_YES], vote.voterCount);
    return vote.duration == UNLIMITED ? tally : tally + "  •  " + std::to_string(std::max(GetVoteTimeLeft(&vote), 0)) + " s";
}

// --- What comes from the others. Only the host speaks for somebody else.

void TellVoteSoFar(int32_t slot)
{
    if (!NetworkGame.isVoteOpen)
        return;

    // A proposal is its proposer's yes. He may have left, and the newcomer may have got his slot.
    T_VOTE_REQUEST told = request;
    if (vote.choices[told.proposer] != VOTE_YES)
        told.proposer = static_cast<uint32_t>(std::ranges::find(vote.choices, +VOTE_YES) - vote.choices);
    SendProposal(told, slot);
    for (int32_t voter = 0; voter < SESSION_SLOTS; ++voter)
        if (vote.choices[voter] != VOTE_NONE)
            SendAnswer(voter, vote.choices[voter], slot);
}

void TakeProposal(int32_t from, CNetObject* event)
{
    constexpr size_t withoutTime = NET_ID_SIZE + 4 * sizeof(uint32_t) + sizeof(T_VOTE_REQUEST::text);       // as older hosts send it
    T_VOTE_REQUEST   proposal{event->ReadU32(), event->ReadU32()};
    event->ReadString(proposal.text);
    const int32_t timeLeft = event->Bytes().size() > withoutTime ? static_cast<int32_t>(event->ReadU32()) : UNLIMITED;
    if (!event->Good())
        return;
    if (GameLink.hostsRace && IsForUnknownTrack(proposal.action, proposal.text))
        TellMember(from, Game_FormatText(TEXT_NO_SUCH_TRACK, CleanPeerText(proposal.text).c_str()));
    else if (GameLink.hostsRace)
        Propose(NetworkGame.members[from].player, proposal.action, proposal.text);
    else if (T_PLAYER* proposer = PlayerInSlot(proposal.proposer); proposer && from == HOST_SLOT && FindAction(proposal.action))
    {
        OpenVote(proposer, proposal.action, CleanPeerText(proposal.text).c_str());
        vote.duration = std::clamp(timeLeft, 0, vote.duration);     // it may have begun before this machine came
        if (IsForUnknownTrack(request.action, request.text))
            Announce(Game_FormatText(TEXT_NO_SUCH_TRACK, request.text));
    }
}

void TakeVoteAnswer(int32_t from, CNetObject* event)
{
    const uint32_t named = event->ReadU32(), choice = event->ReadU32();
    T_PLAYER*      voter = PlayerInSlot(from == HOST_SLOT ? named : static_cast<uint32_t>(from));
    if (voter && choice <= VOTE_NO && (GameLink.hostsRace || from == HOST_SLOT))
        Game_CastNetworkVote(voter, static_cast<T_VOTE_CHOICE>(choice), GameLink.hostsRace);
}
