#include "server/launch_manager/simulator_control.h"

#include <algorithm>

#include "exec/core/log.h"
#include "host/process/background.h"
#include "network/message/messages.h"
#include "network/message/net_object.h"
#include "network/session/session_link.h"
#include "server/core/clock.h"
#include "server/launch_manager/credits.h"
#include "server/launch_manager/group.h"
#include "server/launch_manager/hosts.h"
#include "server/launch_manager/panel.h"
#include "server/launch_manager/players.h"
#include "server/launch_manager/venue_files.h"

namespace
{
constexpr uint32_t PARK_AT_FINISH   = 0x400;    // beside the seat's level
constexpr uint32_t PARK_AT_TIME_OUT = 0x800;

struct T_GAME_OPTION
{
    T_SIMULATOR_OPTION option;
    T_LAUNCH_OPTION    id;
    bool               isAskedFor = false;      // by a game that has just started, in this order
};

constexpr T_GAME_OPTION GAME_OPTIONS[] = {
    {SIM_ASR,            LAUNCH_OPTION_ASR,        true},
    {SIM_ABS,            LAUNCH_OPTION_ABS,        true},
    {SIM_ESP,            LAUNCH_OPTION_ESP,        true},
    {SIM_ASC,            LAUNCH_OPTION_ASC,        true},
    {SIM_MANUAL_GEARBOX, LAUNCH_OPTION_GEARBOX,    true},
    {SIM_MANUAL_CLUTCH,  LAUNCH_OPTION_CLUTCH,     true},
    {SIM_CAMERA,         LAUNCH_OPTION_CAMERA,     true},
    {SIM_DIFFICULTY,     LAUNCH_OPTION_DIFFICULTY, true},
    {SIM_LAPS,           LAUNCH_OPTION_LAPS},
    {SIM_AI_COUNT,       LAUNCH_OPTION_COMPUTER_DRIVERS},
    {SIM_CHECKPOINTS,    LAUNCH_OPTION_UNUSED},
    {SIM_DAMAGES,        LAUNCH_OPTION_DAMAGE},
    {SIM_RESPAWN,        LAUNCH_OPTION_RESPAWN},
    {SIM_MOTION,         LAUNCH_OPTION_SEAT_LEVEL},
};

// A player who has no credit and buys none is launched all the same, without time.
bool FindPlayerToLaunch(T_VENUE& venue, cSimulatorSlot& slot)
{
    if (!slot.player)
    {
        venue.desk.Tell(GetServerText(TEXT_SELECT_PLAYER));
        if (!SelectPlayerForPanel(venue, slot))
            return false;
    }
    if (TimeToPlay(slot) == 0 && venue.desk.Ask(FormatText(GetServerText(TEXT_CREDIT_TOO_LOW), slot.player->nickname.c_str()), TEXT_ERROR))
        SelectPlayerForPanel(venue, slot);
    return slot.player && !IsTerminationRequested();        // the desk's end answers its questions with Cancel
}

// A game takes how its seat is parked from the same value: without it, a new level would leave the seat up after the race.
uint32_t SeatLevelOf(const T_VENUE& venue, const cSimulatorSlot& slot)
{
    const uint32_t parking = (venue.Has(CASHIER_PARK_AT_FINISH) ? PARK_AT_FINISH : 0) |
                             (venue.Has(CASHIER_PARK_AT_TIME_OUT) ? PARK_AT_TIME_OUT : 0);
    return slot.options[SIM_MOTION] | (slot.session == DEMO_SESSION ? 0 : parking);
}

void SendLaunchOption(T_VENUE& venue, const cSimulatorSlot& slot, const T_ENDPOINT& game)
{
    const auto send = [&](T_LAUNCH_OPTION id, uint32_t value) { SendValues(venue, game, NET_REQUEST_LM_OPTION, {id, value}); };
    for (const T_GAME_OPTION& option : GAME_OPTIONS)
        if (option.isAskedFor)
            send(option.id, slot.options[option.option]);

    const uint32_t level = SeatLevelOf(venue, slot);
    if (slot.session != DEMO_SESSION)
        return send(LAUNCH_OPTION_SEAT_LEVEL, level);
    const cSimulatorType type = venue.catalogue.TypeAt(slot.type);
    send(LAUNCH_OPTION_SEAT_SPEED, type.demoIntensity);
    send(LAUNCH_OPTION_SEAT_LEVEL, type.technology == MOTION_DBOX ? type.demoIntensity : level);
    SendValues(venue, game, NET_REQUEST_LM_FORCE_AI);
}

void OnLogin(T_VENUE& venue, cSimulatorSlot& slot, CNetObject* message)
{
    const uint32_t value = message->ReadU32();
    const uint32_t panel = message->ReadU32();
    char           nickname[128];
    message->ReadU32();
    message->ReadString(nickname);
    if (message->Good())
        AddLoggedInPlayer(venue, slot, value, nickname, panel);
}

// A simulator's game may play on where no Quit reaches it. What is left of the player's time then waits at the panel, as after a crash.
bool IsPlayedOutOfReach(T_VENUE& venue, const cSimulatorSlot& slot)
{
    const std::optional<CMBOneSessionItem> host = CopyHost(venue, slot.name, slot.address);
    return PaidTime(slot) != 0 && !(host && IsHeard(*host));
}
}

// --- A panel's controls

void LaunchSolo(T_VENUE& venue, cSimulatorSlot& slot)
{
    const std::optional<T_PANEL_RACE> race = ChosenRace(venue, slot);
    if (!race)
        return TellNothingToRace(venue);
    if (!FindPlayerToLaunch(venue, slot))
        return;
    if (!IsReadyToLaunch(venue, slot))
        return venue.desk.Tell(GetServerText(TEXT_ALL_MUST_BE_READY));

    // In this order a crash between the two leaves him his time.
    TakeSessionCredit(venue, slot);
    SaveAccounts(venue);
    StartGameOn(venue, slot, *race, slot.player->nickname);
}

void RestartSimulator(T_VENUE& venue, cSimulatorSlot& slot)
{
    if (TakeNewTime(venue, slot))
    {
        SaveAccounts(venue);
        GiveNewTime(venue, slot);
    }
    SendToGame(venue, slot, NET_REQUEST_LM_RESTART);
}

void PauseSimulator(T_VENUE& venue, cSimulatorSlot& slot)
{
    SendToGame(venue, slot, NET_REQUEST_LM_PAUSE);
}

void AbandonSimulator(T_VENUE& venue, cSimulatorSlot& slot)
{
    SendToGame(venue, slot, NET_REQUEST_LM_ABANDON);
}

void QuitSimulator(T_VENUE& venue, cSimulatorSlot& slot)
{
    if (LosesTimeByQuitting(venue, slot) && !venue.desk.Ask(GetServerText(TEXT_ASK_LOSE_TIME)))
        return;
    if (EndSimulatorSession(venue, slot))
        SaveAccounts(venue);
}

void SetSimulatorOption(T_VENUE& venue, cSimulatorSlot& slot, T_SIMULATOR_OPTION option, uint32_t value)
{
    StoreOption(venue, slot, option, value);
    SendOption(venue, slot, option, option == SIM_MOTION ? SeatLevelOf(venue, slot) : slot.options[option]);
    SaveLaunchConfig(venue);        // so that a customer who asked for weak motion still has it after a power cut at the desk
}

void OnSimulatorRequest(T_VENUE& venue, const T_ENDPOINT& sender, CNetObject* message)
{
    cSimulatorSlot* slot = FindSimulatorByIp(venue, sender.address);
    if (slot && message->Id() == NET_REQUEST_CONFIG)
    {
        SendLaunchOption(venue, *slot, sender);
        RepeatGroupOptions(venue, *slot);
    }
    else if (slot && message->Id() == NET_REQUEST_CLIENT_LOGIN)
        OnLogin(venue, *slot, message);
}

// Where time isn't kept the games run on, and play what their records hold. Only a demo would never end. What waits at a panel is lost
// only when the operator agrees: a signal leaves it there, as a crash does.
bool CloseLaunchManager(T_VENUE& venue, bool mayAsk)
{
    if (mayAsk)
        SaveAccounts(venue);        // where the disk is full the operator learns it while he can still stay
    const bool losesTime = std::ranges::any_of(venue.Panels(), [&](const auto& slot) { return LosesTimeByQuitting(venue, slot); });
    if (mayAsk && !venue.desk.Ask(GetServerText(losesTime ? TEXT_ASK_QUIT_SESSIONS : TEXT_ASK_QUIT)))
        return false;
    for (cSimulatorSlot& slot : venue.Panels())
    {
        if (IsPlayedOutOfReach(venue, slot))
            continue;
        if (venue.Has(CASHIER_KEEP_TIME) || slot.session == DEMO_SESSION)
            EndSimulatorSession(venue, slot);
        else if (mayAsk && !slot.sessionRuns)
            BookTimeLeft(venue, slot);
    }
    return true;
}

// --- Shared steps

bool IsReadyToLaunch(T_VENUE& venue, const cSimulatorSlot& slot)
{
    const std::optional<CMBOneSessionItem> host = CopyHost(venue, slot.name, slot.address);
    return slot.IsActive() && !slot.sessionRuns && host && host->state == STATE_READY;
}

void TellNothingToRace(T_VENUE& venue)
{
    venue.desk.Tell(Translated("There is nothing to race: this needs a category with a track and a vehicle.",
                               "Aucune course possible : il faut une catégorie avec un circuit et un véhicule."));
}

// The host has the new time at once, or the next refresh would take its old one for the game's word.
void StartGameOn(T_VENUE& venue, cSimulatorSlot& slot, const T_PANEL_RACE& race, const std::string& nickname, const std::string& groupWords)
{
    if (!slot.IsActive())       // it went while a question was open
        return;
    ChangeHost(venue, slot, [&](CMBOneSessionItem& host)
    {
        host.state                 = STATE_LOADING;
        host.lastState             = ServerClock.seconds();
        host.description.raceState = 0;
        host.timeLeft              = TimeLeft(slot);
    });
    SetPanelControls(slot, false);
    slot.state       = STATE_LOADING;
    slot.sessionRuns = true;
    slot.mustQuit    = false;
    LeaveGroup(venue, slot);

    CNetObjectMTU message(NET_REQUEST_LM_LAUNCH);
    message.WriteString(groupWords + BuildGameCommandLine(race, nickname, TimeLeft(slot), venue.catalogue.TypeAt(slot.type).technology));
    venue.desk.Send({slot.address, venue.clientPort}, message);
}

// Hot keys also work while the game loads, and it would not hear of the time.
bool TakeNewTime(T_VENUE& venue, cSimulatorSlot& slot)
{
    if (!slot.sessionRuns || !slot.controls.session || TimeLeft(slot) != 0 || SessionCredit(slot) == 0)
        return false;
    TakeSessionCredit(venue, slot);
    return true;
}

void GiveNewTime(T_VENUE& venue, const cSimulatorSlot& slot)
{
    ChangeHost(venue, slot, [&](CMBOneSessionItem& host) { host.timeLeft = PaidTime(slot); });
    SendToGame(venue, slot, NET_REQUEST_LM_GIVE_TIME, {PaidTime(slot)});
}

void SendOption(T_VENUE& venue, const cSimulatorSlot& slot, T_SIMULATOR_OPTION option, uint32_t value)
{
    for (const T_GAME_OPTION& known : GAME_OPTIONS)
        if (known.option == option)
            SendToGame(venue, slot, NET_REQUEST_LM_OPTION, {known.id, value});
}

// The time of a game that was found running, or whose player was removed, has nobody to go back to.
bool LosesTimeByQuitting(const T_VENUE& venue, const cSimulatorSlot& slot)
{
    return TimeLeft(slot) != 0 && slot.session != DEMO_SESSION && !GoesBack(venue, slot);
}

bool EndSimulatorSession(T_VENUE& venue, cSimulatorSlot& slot)
{
    ChangeHost(venue, slot, [](CMBOneSessionItem& host)
    {
        host.state    = STATE_CLOSING;
        host.timeLeft = 0;      // a game that was opened there by hand runs on, and says nothing of time
    });
    QuitGame(venue, slot);
    SetPanelControls(slot, false);
    slot.state       = STATE_CLOSING;
    slot.sessionRuns = slot.inGroup = false;
    slot.timeLeft    = 0;
    return BookTimeLeft(venue, slot);
}
