/*
 * Starts, steers and ends races of several simulators. A group is only marks on its panels: each
 * member's groupHost holds the number of the hosting panel, the host's own included, and lists of
 * hosts and members are worked out from these marks on each call. Options for the next group wait
 * in MULTIPLAYER_SLOT; StartMultiSession copies them to the host's groupOptions, from which
 * RepeatGroupOptions sends laps and computer drivers again.
 */
#include "server/launch_manager/group.h"

#include <algorithm>

#include "exec/core/log.h"
#include "server/launch_manager/credits.h"
#include "server/launch_manager/game_command_line.h"
#include "server/launch_manager/panel.h"
#include "server/launch_manager/simulator_control.h"
#include "server/launch_manager/venue_files.h"

namespace
{
constexpr uint32_t GRID_PLACES = 16;

// The pointers lead into the venue's own slots, so commands change the panels themselves. Sorting
// by name also decides who hosts when StartMultiSession is given no selection.
T_SLOTS PanelsWhere(T_VENUE& venue, auto matches)
{
    T_SLOTS slots;
    for (cSimulatorSlot& slot : venue.Panels())
        if (matches(slot))
            slots.push_back(&slot);
    std::ranges::sort(slots, NameSortsFirst, &cSimulatorSlot::name);
    return slots;
}

T_SLOTS MembersOf(T_VENUE& venue, uint32_t host)
{
    return PanelsWhere(venue, [=](const cSimulatorSlot& slot) { return slot.groupHost == host; });
}

// None while there are several groups.
T_SLOTS MembersOfTheGroup(T_VENUE& venue)
{
    const T_SLOTS hosts = GroupHosts(venue);
    return hosts.size() == 1 ? MembersOf(venue, hosts[0]->number) : T_SLOTS{};
}

// --- Each tells the operator what is wrong

bool CanPay(T_VENUE& venue, const cSimulatorSlot& slot)
{
    if (!slot.player)
        venue.desk.Tell(FormatText(GetServerText(TEXT_SELECT_PLAYER_FOR), slot.name.c_str()));
    else if (TimeToPlay(slot) == 0)
        venue.desk.Tell(FormatText(GetServerText(TEXT_CREDIT_TOO_LOW), slot.player->nickname.c_str()));
    else
        return true;
    return false;
}

bool CanJoin(T_VENUE& venue, const cSimulatorSlot& slot)
{
    if (IsReadyToLaunch(venue, slot))
        return CanPay(venue, slot);
    venue.desk.Tell(GetServerText(TEXT_ALL_MUST_BE_READY));
    return false;
}

// --- Commands. False stops at that group.

bool RestartGroup(T_VENUE& venue, const T_SLOTS& members)
{
    // Everyone is checked before anything is taken. A member with time left needn't pay, and the
    // first who can't pay ends the check, so the operator gets one message.
    if (!std::ranges::all_of(members, [&](const cSimulatorSlot* slot) { return TimeLeft(*slot) != 0 || CanPay(venue, *slot); }))
        return false;
    T_SLOTS given;
    // Time is taken from all who need it, saved once, and only then given, so the accounts are
    // written before a simulator gets its new time.
    std::ranges::copy_if(members, std::back_inserter(given), [&](cSimulatorSlot* slot) { return TakeNewTime(venue, *slot); });
    if (!given.empty())
        SaveAccounts(venue);
    for (const cSimulatorSlot* slot : given)
        GiveNewTime(venue, *slot);
    for (cSimulatorSlot* slot : members)
        RestartSimulator(venue, *slot);
    return true;
}

bool PauseGroup(T_VENUE& venue, const T_SLOTS& members)
{
    for (cSimulatorSlot* slot : members)
        PauseSimulator(venue, *slot);
    return true;
}

bool QuitGroup(T_VENUE& venue, const T_SLOTS& members)
{
    // One question covers the whole group, and it comes before any session ends: a refusal leaves
    // all members racing.
    const bool losesTime = std::ranges::any_of(members, [&](const cSimulatorSlot* slot) { return LosesTimeByQuitting(venue, *slot); });
    if (losesTime && !venue.desk.Ask(GetServerText(TEXT_ASK_LOSE_TIME)))
        return false;
    bool booked = false;
    // With |= the call is made for each member. A short-circuiting || would skip the rest after
    // the first booking.
    for (cSimulatorSlot* slot : members)
        booked |= EndSimulatorSession(venue, *slot);
    if (booked)
        SaveAccounts(venue);
    return true;
}

constexpr bool (*GROUP_COMMANDS[])(T_VENUE&, const T_SLOTS&) = {RestartGroup, PauseGroup, QuitGroup};      // by T_GROUP_COMMAND

// The second character is the first one's key without Shift, for the digits on a French keyboard.
struct T_HOT_KEY
{
    std::string_view key, otherKey;
    // Position in venue.slots. OnHotKey ignores the key when the venue has no such panel.
    uint32_t         panel;
    void (*press)(T_VENUE& venue, cSimulatorSlot& slot);
};

constexpr T_HOT_KEY HOT_KEYS[] = {
    {"1", "&", 0, RestartSimulator}, {"2", "é", 1, RestartSimulator}, {"3", "\"", 2, RestartSimulator},
    {"A", "a", 0, PauseSimulator},   {"E", "e", 1, PauseSimulator},   {"T", "t", 2, PauseSimulator},
    {"S", "s", 0, AbandonSimulator}, {"F", "f", 1, AbandonSimulator}, {"G", "g", 2, AbandonSimulator},
};
}

T_SLOTS ConnectedSimulators(T_VENUE& venue)
{
    return PanelsWhere(venue, [](const cSimulatorSlot& slot) { return slot.IsActive(); });
}

T_SLOTS GroupHosts(T_VENUE& venue)
{
    return PanelsWhere(venue, [](const cSimulatorSlot& slot) { return slot.groupHost == slot.number; });
}

bool StartMultiSession(T_VENUE& venue, T_SLOTS members)
{
    if (members.empty())
        members = ConnectedSimulators(venue);
    // The check stops at the first member who can't join, after its message. Nothing has been
    // taken or changed by then.
    if (members.size() < 2 || !std::ranges::all_of(members, [&](const cSimulatorSlot* slot) { return CanJoin(venue, *slot); }))
        return false;
    // The race comes from the multiplayer panel. What the members have chosen on their own panels
    // doesn't count.
    std::optional<T_PANEL_RACE> race = ChosenRace(venue, venue.slots[MULTIPLAYER_SLOT]);
    if (!race)
    {
        TellNothingToRace(venue);
        return false;
    }

    cSimulatorSlot& host  = *members[0];
    const uint32_t  count = uint32_t(members.size());
    // Members and computer drivers share the grid: 4 members leave 12 places, so a choice of 15
    // becomes 12.
    race->computerDrivers = std::min(race->computerDrivers, GRID_PLACES - count);
    StoreOption(venue, host, SIM_DIFFICULTY, race->difficulty);
    host.groupOptions = venue.slots[MULTIPLAYER_SLOT].options;
    // All credits are taken and saved before the first game starts.
    for (cSimulatorSlot* slot : members)
        TakeSessionCredit(venue, *slot);
    SaveAccounts(venue);
    for (uint32_t member = 0; member < count; ++member)
    {
        cSimulatorSlot& slot = *members[member];
        // The member's position replaces the chosen skin, so that no two members share one.
        race->skin           = member;
        // CanJoin has let through only slots with a player, so the nickname can be read here.
        StartGameOn(venue, slot, *race, slot.player->nickname, GroupWords(member, count, host.address));
        slot.groupHost = host.number;
        slot.inGroup   = true;
    }
    return true;
}

void GroupCommand(T_VENUE& venue, T_GROUP_COMMAND command, T_SLOTS hosts)
{
    // The list of hosts is fixed before the first command runs, so marks that a command clears
    // don't disturb the loop. A false result keeps the command from the groups after it; those
    // before it have already had theirs.
    for (const cSimulatorSlot* host : hosts.empty() ? GroupHosts(venue) : hosts)
        if (!GROUP_COMMANDS[command](venue, MembersOf(venue, host->number)))
            return;
}

void SetGroupOption(T_VENUE& venue, T_SIMULATOR_OPTION option, uint32_t value, const T_SLOTS& selected)
{
    StoreOption(venue, venue.slots[MULTIPLAYER_SLOT], option, value);
    // An empty selection counts as all in a group, so the change then reaches the race as well.
    // One selected simulator outside a group keeps it for the next.
    const bool isForNextGroup = !std::ranges::all_of(selected, &cSimulatorSlot::inGroup);
    if (isForNextGroup || (option != SIM_DIFFICULTY && option != SIM_LAPS && option != SIM_AI_COUNT))
        return;
    // With no group or several, this list is empty and only the multiplayer panel has changed.
    for (const cSimulatorSlot* slot : MembersOfTheGroup(venue))
    {
        // A slot's number is also its position in venue.slots, which is why groupHost serves as an
        // index.
        cSimulatorSlot& host      = venue.slots[slot->groupHost];
        host.groupOptions[option] = value;
        if (option == SIM_DIFFICULTY)
            StoreOption(venue, host, option, value);        // its game asks for it again at every restart
        SendOption(venue, *slot, option, value);
    }
}

void RepeatGroupOptions(T_VENUE& venue, const cSimulatorSlot& slot)
{
    if (slot.groupHost == NO_POSITION)
        return;
    const cSimulatorSlot& host = venue.slots[slot.groupHost];
    for (const T_SIMULATOR_OPTION option : {SIM_LAPS, SIM_AI_COUNT})
        SendOption(venue, slot, option, host.groupOptions[option]);
    SendOption(venue, slot, SIM_DIFFICULTY, host.options[SIM_DIFFICULTY]);      // all see his opponents
}

void LeaveGroup(T_VENUE& venue, cSimulatorSlot& slot)
{
    // For a host this clears every member, for another member only itself: if 0 hosts 1 and 2,
    // leaving with 1 frees 1 alone, and leaving with 0 frees all three.
    for (cSimulatorSlot& other : venue.Panels())
        if (&other == &slot || other.groupHost == slot.number)
        {
            other.groupHost = NO_POSITION;
            other.inGroup   = false;
        }
}

void OnHotKey(T_VENUE& venue, std::string_view key)
{
    for (const T_HOT_KEY& known : HOT_KEYS)
        if ((key == known.key || key == known.otherKey) && known.panel < venue.panelCount)
            known.press(venue, venue.slots[known.panel]);
    // Does nothing unless exactly one group races.
    if (key == "N" || key == "n")
        for (cSimulatorSlot* slot : MembersOfTheGroup(venue))
            RestartSimulator(venue, *slot);
}
