// The life of a network game: entering it, its level, and leaving it.
#include <thread>
#include <utility>

#include "exec/core/log.h"
#include "game/online/online_internal.h"
#include "game/online/profile_client.h"
#include "intuition/intuition_base.h"

// Carries the local machine through a session. EnterSession sets up the shared state and loads the
// level; later levels come from the host's ChangeLevel, which reaches the clients through
// TakeNewTrack, and all of them end in LoadLevelOf. Game_NetworkHandler does the regular work in
// between: reports, the vote, the start and the loss of the connection. Game_LeaveSession undoes
// what EnterSession did, and LoseSession adds the reason. A load may end the session, so LoadLevel
// tests isEntered again after it.
T_ONLINE_BASE _OnlineBase;

namespace
{
t_Handler* networkHandler;
T_Hook*    followingHook;

// Loading keeps the display task from the session for longer than the others would wait, so a thread pumps it meanwhile.
// A launch manager can only end the game during that time. The options that it sets wait: all machines must race by the same.
class cPumpWhileLoading
{
public:
    // m_link is declared before m_thread, so the substitute link is in place before the thread
    // pumps for the first time.
    cPumpWhileLoading()
        : m_link(std::exchange(SessionLink, {.remoteAddress  = SessionLink.remoteAddress,
                                             .status         = [] { return GAME_STATUS_RACING; },
                                             .playTimeLeft   = SessionLink.playTimeLeft,
                                             .hasLocalPlayer = [] { return true; },
                                             .quit           = [] { Game_RequestExit(false, false); },
                                             .setRaceOption  = [](T_LAUNCH_OPTION option, uint32_t value)
                                                               { s_options.emplace_back(option, value); }})),
          m_thread(Pump)
    {
    }

    ~cPumpWhileLoading()
    {
        // Assigning an empty thread asks the old one to stop and joins it. Only then can the link
        // be restored and the options passed on, as no callback can come from the pump any more.
        m_thread = {};
        SessionLink = m_link;
        // The list is emptied as it is read, so the next load starts without old options.
        for (const auto& [option, value] : std::exchange(s_options, {}))
            SessionLink.setRaceOption(option, value);
    }

private:
    static void Pump(std::stop_token stop)
    {
        constexpr uint32_t period = 15;     // milliseconds
        for (; !stop.stop_requested(); ESleep(period))
            UDPSession.Manage(period);
    }

    // Static, because the callback has no captures through which it could reach the object.
    inline static std::vector<std::pair<T_LAUNCH_OPTION, uint32_t>> s_options;

    T_SESSION_LINK m_link;
    std::jthread   m_thread;
};

// A client's "race state" is always 1: as a loading host goes on answering, a silent one is gone.
void ShowLoading(bool loads)
{
    UDPSession.SetClientLoading(NetworkGame.ownSlot, loads);
    // Only a loading host shows 0; it returns to 1 when he is done.
    UDPSession.GameDescription().raceState = !loads || !GameLink.hostsRace;
}

void LoadLevel()
{
    LeaveOtherReports();
    ResetVote();
    _GameBase.race.racesRun = 0;
    GameLink.networkStage   = NETWORK_PREVIEW;
    // Ready members are counted afresh for each level; with the old peak, the same number of them
    // would no longer restart the timer.
    NetworkGame.mostReady   = 0;
    ShowLoading(true);
    {
        const cPumpWhileLoading pump;
        Game_RunAction(ACTION_RELOAD);
        LoadMemberTrucks();
    }
    if (!NetworkGame.isEntered)     // the level is damaged
        return;
    ShowLoading(false);
    // The host has no load open for himself and just sends the states; a client answers the load
    // that ExpectLoad counted for him.
    if (GameLink.hostsRace)
        SendMemberStates();
    else
        Game_SendNetEvent(NET_EVENT_PLAYER_READY, {0}, HOST_SLOT);
}

void LoadLevelOf(const CMBGameDesc5& description)
{
    if (!IsLevelKnown(description))
        return LoseSession(Game_FormatText(TEXT_UNKNOWN_LEVEL, CleanPeerText(description.level).c_str()));

    // The race that ends here is booked by its own rules.
    SetPagesAside();
    Game_CloseLevel(false);
    Game_ApplyNetworkConfig(description);
    NetworkGame.description = description;
    LoadLevel();
}

// Single datagrams: a member who misses them all waits for his time-out.
void SayGoodbye()
{
    constexpr uint32_t copies = 3;
    CNetObjectMTU      leave(NET_ANSWER_CLIENT_LEAVE);
    leave.WriteU32(static_cast<uint32_t>(NetworkGame.ownSlot));
    for (uint32_t copy = 0; copy < copies && UDPSession.GetState() == e_active_connected; ++copy)
    {
        UDPSession.SendToOthers(leave);
        if (GameLink.hostsRace && UDPSession.HasMasterBrowser())
            UDPSession.SendU32ToMasterBrowser(NET_ANSWER_LEAVE, UDPSession.GetSessionId());
    }
}

void LeaveSlot(T_PLAYER* player)
{
    player->netId = NO_SLOT;
    player->flags &= ~(PLAYER_NOT_RACING | PLAYER_VOTE_PENDING | PLAYER_VOTED);
    // EnterSession had set the count to 1 for the one local player who takes part.
    _GameBase.players.activeCount = player->localPlayers;
}

void Game_NetworkHandler(t_Handler*)
{
    if (!HasGameFlag(GAME_UP) || _GameBase.system.closing)
        return;
    RunWaitingReports();
    RepeatSearchRequests();
    Game_FollowProfileWork();
    if (!NetworkGame.isEntered || _GameBase.system.exitRequest != 0)
        return;

    // The reports that a level's load has left say why. A member who is kicked hears nothing else of it.
    if (UDPSession.GetState() != e_active_connected)
    {
        // A report that still waits is run by a later call and may give the better reason; only
        // without one is the loss reported here.
        if (!AreReportsWaiting())
            LoseSession(Game_Text(TEXT_SENT_AWAY));
        return;
    }
    if (GameLink.hostsRace)
        UDPSession.GameDescription().race.further[SETTING_OPENING] = IsBetweenRuns() ? 1 : RACE_IS_ON;
    FollowVote();
    StartWhenAllAreThere();
    ShowResultToWatcher();
}

constexpr T_NETWORK_RACE NETWORK_RACE = {
    .prepareRun      = PrepareRun,
    .announceStart   = AnnounceStart,
    .endRace         = Game_NetworkRaceEnd,
    .sendPointsTable = [] { Game_SendPlayerTable(TABLE_POINTS, _GameBase.race.order.points); },
    .voteForRestart  = VoteForRestart,
    .withdrawVote    = WithdrawPlayerVote,
};
}

// --- With the game

void Game_OpenOnline()
{
    _OnlineBase            = {};
    _GameBase.race.network = &NETWORK_RACE;
    LoadNetworkSettings();
    InstallSessionListener(true);
    networkHandler = NewHandler(_IntBase.displayHandlers, nullptr, Game_NetworkHandler, "Game Network", DISPLAY_GAME_NETWORK);
    Game_OpenProfiles();
}

void Game_CloseOnline()
{
    Game_StopSearch();
    InstallSessionListener(false);
    DelHandler(networkHandler);
    Game_CloseProfiles();
    _OnlineBase = {};
}

// --- A session

void EnterSession(const CMBGameDesc5& description, int32_t ownSlot)
{
    EndAttempt();
    // The connection can be gone by the time this runs; then no state has been set up that would
    // need undoing.
    if (UDPSession.GetState() != e_active_connected)
        return;
    T_PLAYER*               player = Game_LocalPlayer();
    const CUDPSessionClient self   = UDPSession.CopyClient(ownSlot);
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        NetworkGame                  = {.isEntered = true, .ownSlot = ownSlot, .description = description};
        NetworkGame.members[ownSlot] = {.player = player, .isPresent = true, .profileId = self.profileId, .rating = self.rating};
        player->netId                = ownSlot;
        player->totalPoints          = 0;
        // Must be known before the level loads: ShowLoading and the report after the load differ
        // between host and client.
        GameLink.hostsRace           = ownSlot == HOST_SLOT;
        GameLink.flags |= GAME_NETWORK;
        _GameBase.players.activeCount = 1;
        followingHook                 = Game_NewPreMainHook("Remote cars", FollowRemoteCars, 0);
    }
    LoadLevelOf(description);
}

void ChangeLevel(const char* level)
{
    CMBGameDesc5& own = UDPSession.GameDescription();
    own.SetName2(level);
    own.race.further[SETTING_EVENT]      = static_cast<uint8_t>(_GameBase.race.series.eventIndex);
    own.race.further[SETTING_DIFFICULTY] = static_cast<uint8_t>(_GameBase.race.setup.difficulty);    // a desk may have changed it
    // A copy, since ShowLoading changes the race state in the session's own description during the
    // load.
    const CMBGameDesc5 description = own;
    CNetObjectMTU      event(NET_EVENT_NEW_TRACK);
    WriteRecord(&event, description);
    Game_SendNetEvent(&event, TO_ALL);
    // Counted before the own load starts, because TakeReady drops reports that nobody expects, and
    // a quick client may be ready first. ExpectLoad skips the empty slots.
    for (int32_t slot = HOST_SLOT + 1; slot < SESSION_SLOTS; ++slot)
        ExpectLoad(slot);
    LoadLevelOf(description);
}

void TakeNewTrack(int32_t, CNetObject* event)
{
    CMBGameDesc5 description;
    if (ReadRecord(event, &description))
        LoadLevelOf(description);
}

void Game_LeaveSession()
{
    if (!NetworkGame.isEntered)
        return;
    // Must come before the reset, as it sends only while the connection is up.
    SayGoodbye();
    UDPSession.Reset();
    DropWaitingReports();
    CloseChatLine();

    {
        const cSemaphoreLock lock(&_ExecBase.control);
        // The hook for the remote cars goes before the players are deleted, and the semaphore
        // covers both steps.
        Game_RemoveHook(std::exchange(followingHook, nullptr));
        for (T_NETWORK_MEMBER& member : NetworkGame.members)
            FreeMember(&member);
        ForgetCarStates();
        GameLink.flags &= ~GAME_NETWORK;
        GameLink.hostsRace = false;
        LeaveSlot(Game_LocalPlayer());
        // This clears isEntered, so a second call returns at once and LoadLevel stops after a load
        // that lost the session.
        NetworkGame               = {};
        _OnlineBase.returnsToList = true;
        NoteChange();
    }
}

void LoseSession(const std::string& reason)
{
    if (!NetworkGame.isEntered)
        return;
    Game_LeaveRace();
    Game_LeaveSession();        // there may have been no level
    TellFailure(reason);
}
