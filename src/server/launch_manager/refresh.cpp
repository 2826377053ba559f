#include "server/launch_manager/refresh.h"

#include <algorithm>
#include <cstdlib>

#include "network/message/messages.h"
#include "server/core/clock.h"
#include "server/launch_manager/credits.h"
#include "server/launch_manager/game_command_line.h"
#include "server/launch_manager/group.h"
#include "server/launch_manager/hosts.h"
#include "server/launch_manager/panel.h"
#include "server/launch_manager/simulator_control.h"
#include "server/launch_manager/venue_files.h"

namespace
{
constexpr int64_t  SETTLING_TIME   = 10;        // seconds without a word of a game, after which it counts as gone
constexpr int64_t  DEMO_OVERTIME   = 120;       // seconds for loading; a game's clock stops when its truck has finished
constexpr int64_t  NOTE_PERIOD     = 10;        // seconds
constexpr int64_t  PATIENCE        = 1800;      // seconds after which somebody who has paid and hasn't raced counts as gone
constexpr uint32_t DEMO_GAME_MODE  = 1;         // these two: entries of the panel's lists
constexpr uint32_t DEMO_DIFFICULTY = 2;

// --- Demos

// Nobody must sit on a demo's moving seat: neither who gets in or out, nor who has paid and waits until all his friends have.
bool IsDemoDue(const T_VENUE& venue, const cSimulatorSlot& slot)
{
    const int64_t pause  = int64_t{venue.settings.demoFrequency} * 60;
    const auto    isOver = [&](int64_t time, int64_t wait) { return std::abs(venue.desk.Now() - time) > wait; };
    return slot.autoDemo && pause != 0 && PaidTime(slot) == 0 && isOver(slot.demoEnd, pause) &&
           isOver(slot.lastVisit, SessionCredit(slot) ? std::max(PATIENCE, pause) : pause);
}

void StartDemo(T_VENUE& venue, cSimulatorSlot& slot)
{
    cSimulatorSlot demo          = slot;
    demo.options[SIM_GAME_MODE]  = DEMO_GAME_MODE;
    demo.options[SIM_DIFFICULTY] = DEMO_DIFFICULTY;
    const std::optional<T_PANEL_RACE> race = ChosenRace(venue, demo);
    if (!race)
        return;

    if (BookTimeLeft(venue, slot))
        SaveAccounts(venue);
    slot.session  = DEMO_SESSION;
    slot.timeLeft = (venue.settings.demoDuration + 1) * 60;
    slot.demoEnd  = venue.desk.Now() + slot.timeLeft;
    StartGameOn(venue, slot, *race, "Demo");
    slot.options[SIM_TRACK] = (slot.options[SIM_TRACK] + 1) % uint32_t(OptionChoices(venue, slot, SIM_TRACK).size());
    SaveTimesLeft(venue);
}

void EndDemoIfOver(T_VENUE& venue, cSimulatorSlot& slot)
{
    if (slot.session == DEMO_SESSION && (slot.timeLeft == 0 || venue.desk.Now() > slot.demoEnd + DEMO_OVERTIME))
        EndSimulatorSession(venue, slot);
}

// --- One simulator

bool IsWithoutGame(const CMBOneSessionItem& host)
{
    return ServerClock.seconds() > host.lastState + SETTLING_TIME && IsHeard(host);
}

void ForgetSession(T_VENUE& venue, cSimulatorSlot& slot)
{
    LeaveGroup(venue, slot);
    slot.sessionRuns = false;
    slot.timeLeft    = 0;
}

// Perhaps only a cable is loose, and the game plays on. So what is left of the session waits at the panel, and a demo is still one.
void Disconnect(T_VENUE& venue, cSimulatorSlot& slot)
{
    ForgetSession(venue, slot);
    SetPanelControls(slot, false);
    slot.address = 0;
    slot.state   = STATE_READY;
}

// What is left of a session or a demo counts until its game has answered.
void Bind(T_VENUE& venue, cSimulatorSlot& slot, CMBOneSessionItem& host)
{
    slot.address  = host.Host().address;
    host.timeLeft = slot.session == DEMO_SESSION ? uint32_t(std::max(slot.demoEnd - venue.desk.Now(), int64_t{0})) : PaidTime(slot);
    ChangeHost(venue, slot, [&](CMBOneSessionItem& listed) { listed.timeLeft = host.timeLeft; });
    SetPanelControls(slot, true);
}

// Until it has heard, be its cable out for a while: its time is booked, and a player who went on there would play for nothing.
void AwaitEndOfGame(T_VENUE& venue, cSimulatorSlot& slot)
{
    slot.state = STATE_CLOSING;
    SetPanelControls(slot, false);
    QuitGame(venue, slot);
    SendToClient(venue, slot, NET_REQUEST_MB_GAME_LAUNCHED);
}

void FollowGame(T_VENUE& venue, cSimulatorSlot& slot, const CMBOneSessionItem& host)
{
    slot.state = T_SIMULATOR_STATE(host.state);
    if (slot.state != STATE_READY && slot.mustQuit)
        return AwaitEndOfGame(venue, slot);

    SendToGame(venue, slot, NET_REQUEST_MB_TIME_LEFT);
    if (slot.state != STATE_READY)
    {
        const bool races = slot.state != STATE_LOADING;
        slot.session     = slot.session ? slot.session : FOUND_SESSION;
        slot.sessionRuns = true;
        slot.controls    = {.live = races, .session = races};
        slot.timeLeft    = host.timeLeft;
        if (races && !NoteTimeLeft(venue, slot))
            GiveNewTime(venue, slot);
        if (slot.session != DEMO_SESSION)
            slot.lastVisit = venue.desk.Now();
        EndDemoIfOver(venue, slot);
    }
    else if (IsWithoutGame(host))
    {
        ForgetSession(venue, slot);
        slot.session  = slot.session == PAID_SESSION ? PAID_SESSION : NO_SESSION;     // paid time waits there
        slot.mustQuit = false;
        SetPanelControls(slot, true);
        if (IsDemoDue(venue, slot))
            StartDemo(venue, slot);
    }
}

void RefreshPanel(T_VENUE& venue, cSimulatorSlot& slot)
{
    std::optional<CMBOneSessionItem> host = CopyHost(venue, slot.name, slot.address);
    if (slot.IsActive() && (!host || !SameName(host->description.name, slot.name)))
        return Disconnect(venue, slot);
    if (!slot.IsActive() && host && slot.name == host->description.name)
        Bind(venue, slot, *host);
    if (slot.IsActive())
        FollowGame(venue, slot, *host);
}

// What may be lost by a crash or a power cut: a few seconds of play, and who has just logged in.
void NoteWhatCanWait(T_VENUE& venue)
{
    if (std::abs(venue.desk.Now() - venue.lastNote) < NOTE_PERIOD)      // the clock may be set back
        return;
    venue.lastNote = venue.desk.Now();
    if (venue.hasUnsavedAccounts)
        TryToSaveAccounts(venue);
    if (std::ranges::any_of(venue.Panels(), [](const cSimulatorSlot& slot) { return slot.session == PAID_SESSION; }))
        SaveTimesLeft(venue);
}
}

void RefreshLaunchManager(T_VENUE& venue)
{
    SendValues(venue, {ADDRESS_BROADCAST, venue.clientPort}, NET_REQUEST_MB_ALIVE, {0});
    SendValues(venue, {ADDRESS_BROADCAST, venue.gamePort}, NET_REQUEST_LOADING_STATE);

    for (cSimulatorSlot& slot : venue.Panels())
        RefreshPanel(venue, slot);
    NoteWhatCanWait(venue);
}
