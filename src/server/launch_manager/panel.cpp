/*
 * Works out what a panel lists, shows and allows from the venue's catalogue, its locks and the
 * slot's own state. An option's value is a position in a list that is built anew at each call, so
 * StoreOption ends in FitOptions, which brings the slot's values back into range. OptionChoices
 * draws the tracks, vehicles, game modes and cameras from the chosen category, so that one has to
 * be settled first. The Can functions only read the control flags, session and player that the
 * rest of the program sets.
 */
#include "server/launch_manager/panel.h"

#include <algorithm>
#include <cstdlib>

#include "exec/core/log.h"
#include "server/launch_manager/credits.h"

namespace
{
constexpr int64_t SHORT_ABSENCE = 7200;     // seconds

// Indexed by the slot's state, so the order must stay that of the states.
constexpr T_SERVER_TEXT STATE_TEXTS[] = {TEXT_READY, TEXT_LOADING, TEXT_PRESENTATION, TEXT_RACE, TEXT_CLOSING};

// These follow controls.live, which stays on while a game races; the other options follow
// controls.launch.
constexpr T_SIMULATOR_OPTION LIVE_OPTIONS[] = {
    SIM_DIFFICULTY, SIM_CAMERA, SIM_ASR, SIM_ABS, SIM_ESP, SIM_ASC, SIM_MANUAL_GEARBOX, SIM_MANUAL_CLUTCH, SIM_MOTION,
};

std::vector<const cCategory*> OfferedCategories(const T_VENUE& venue, const cSimulatorSlot& slot)
{
    std::vector<const cCategory*> offered;
    // The multiplayer panel skips the cabinet's test, so its cabinet is never looked up.
    for (const cCategory& category : venue.catalogue.categories)
        if (category.enabled && (slot.number == MULTIPLAYER_SLOT || venue.catalogue.cabinets[slot.cabinet].Offers(category)))
            offered.push_back(&category);
    return offered;
}

T_CHOICES CategoryChoices(const T_VENUE& venue, const cSimulatorSlot& slot)
{
    T_CHOICES names;
    for (const cCategory* category : OfferedCategories(venue, slot))
        names.push_back(category->name);
    return names;
}

// Locks hold, and no value lies beyond its list. An empty list takes nothing away: its category may be allowed tomorrow.
void FitOptions(const T_VENUE& venue, cSimulatorSlot& slot)
{
    // The category comes first, as OptionChoices below takes several lists from it.
    if (!ChosenCategory(venue, slot))
        slot.options[SIM_CATEGORY] = 0;
    for (uint32_t option = SIM_TRACK; option < SIM_OPTION_COUNT; ++option)
    {
        uint32_t& value = slot.options[option];
        // Lock 0 is free, and lock n forces entry n - 1, so 3 gives value 2. A locked skin gives
        // each panel its own number instead.
        if (const uint32_t lock = venue.locks[option])
            value = option == SIM_SKIN ? slot.number : lock - 1;
        // Without this test, count - 1 would wrap for an empty list. With 5 tracks, a stored 7
        // becomes 4.
        if (const size_t count = OptionChoices(venue, slot, T_SIMULATOR_OPTION(option)).size())
            value = std::min(value, uint32_t(count - 1));
    }
}

// Then the desk was only closed for a while, and people may sit anywhere.
bool HadCustomersLately(const T_VENUE& venue)
{
    // The distance counts in both directions, so a clock that was set back doesn't hide a recent
    // sale.
    const auto isRecent = [&](int64_t time) { return std::abs(venue.desk.Now() - time) < SHORT_ABSENCE; };
    return std::ranges::any_of(venue.sales, isRecent, &cCreditRecord::time) ||
           std::ranges::any_of(venue.launches, isRecent, &cLaunchRecord::start);
}

void InitSimulatorPanel(T_VENUE& venue, cSimulatorSlot& slot)
{
    // FitOptions asks the cabinet which categories it offers, so the cabinet must be set before it
    // runs.
    slot.cabinet = venue.firstCabinet + slot.number;
    slot.name    = venue.catalogue.cabinets[slot.cabinet].name;
    slot.type    = venue.catalogue.cabinets[slot.cabinet].type;
    FitOptions(venue, slot);
    ResumeSession(venue, slot);
    if (HadCustomersLately(venue))
        slot.lastVisit = venue.desk.Now();
}

bool HasOwnButtons(const cSimulatorSlot& slot)
{
    // In a group the simulator loses its own restart and quit; CanPause doesn't look at the group.
    return slot.controls.session && slot.groupHost == NO_POSITION;
}
}

void OpenPanels(T_VENUE& venue)
{
    const uint32_t cabinets = uint32_t(venue.catalogue.cabinets.size());
    // The inner minimum keeps the unsigned subtraction from wrapping: with 4 cabinets and a first
    // one of 6, it is 4 - 4, and no panel opens.
    venue.panelCount        = std::min(cabinets - std::min(venue.firstCabinet, cabinets), MAX_PANELS);
    for (cSimulatorSlot& slot : venue.Panels())
        InitSimulatorPanel(venue, slot);
    FitOptions(venue, venue.slots[MULTIPLAYER_SLOT]);
    SetPanelControls(venue.slots[MULTIPLAYER_SLOT], true);
}

// --- Options

const cCategory* ChosenCategory(const T_VENUE& venue, const cSimulatorSlot& slot)
{
    const std::vector<const cCategory*> offered = OfferedCategories(venue, slot);
    return slot.options[SIM_CATEGORY] < offered.size() ? offered[slot.options[SIM_CATEGORY]] : nullptr;
}

T_CHOICES OptionChoices(const T_VENUE& venue, const cSimulatorSlot& slot, T_SIMULATOR_OPTION option)
{
    const cCategory* category   = ChosenCategory(venue, slot);
    // Without a category the list is empty: IsOptionEnabled then turns the option off, and
    // FitOptions leaves its value alone.
    const auto       ofCategory = [&](T_NAMED_ITEMS cCategory::*list) { return category ? NameChoices(category->*list) : T_CHOICES{}; };
    switch (option)
    {
    case SIM_CATEGORY:   return CategoryChoices(venue, slot);
    case SIM_TRACK:      return ofCategory(&cCategory::tracks);
    case SIM_VEHICLE:    return ofCategory(&cCategory::vehicles);
    case SIM_GAME_MODE:  return ofCategory(&cCategory::gameModes);
    case SIM_CAMERA:     return ofCategory(&cCategory::cameras);
    case SIM_DIFFICULTY: return NameChoices(venue.catalogue.difficulties);
    case SIM_SKIN:       return NumberChoices(1, 16);
    case SIM_LAPS:       return NumberChoices(1, 20);
    // Value and number agree where a list starts at 0. Laps start at 1, so there value 4 means 5.
    case SIM_AI_COUNT:   return NumberChoices(0, slot.number == MULTIPLAYER_SLOT ? 11 : 15);
    case SIM_MOTION:     return NumberChoices(1, 10);
    case SIM_ASR:
    case SIM_ABS:
    case SIM_ESP:        return {GetServerText(TEXT_DISABLED), GetServerText(TEXT_MEDIUM), GetServerText(TEXT_HIGH)};
    default:             return {GetServerText(TEXT_DISABLED), GetServerText(TEXT_ON)};
    }
}

bool IsOptionEnabled(const T_VENUE& venue, const cSimulatorSlot& slot, T_SIMULATOR_OPTION option)
{
    const bool isOn = std::ranges::count(LIVE_OPTIONS, option) ? slot.controls.live : slot.controls.launch;
    // A list of one entry or none leaves nothing to choose.
    return isOn && venue.locks[option] == 0 && OptionChoices(venue, slot, option).size() > 1;
}

void StoreOption(const T_VENUE& venue, cSimulatorSlot& slot, T_SIMULATOR_OPTION option, uint32_t value)
{
    slot.options[option] = value;
    // All options are fitted again, since a new category brings new lists: vehicle 6 becomes 2
    // when the new one has 3.
    FitOptions(venue, slot);
}

// --- Controls

void SetPanelControls(cSimulatorSlot& slot, bool on)
{
    // The whole struct is replaced, so session falls back to its default and doesn't outlast a
    // race.
    slot.controls = {.launch = on, .live = on};
}

bool CanChoosePlayer(const cSimulatorSlot& slot)
{
    // The state may be ready while sessionRuns still holds, until the refresh counts the game as
    // gone.
    return slot.IsActive() && (slot.LacksDriver() || (slot.state == STATE_READY && !slot.sessionRuns));
}

bool CanRestart(const cSimulatorSlot& slot)
{
    return HasOwnButtons(slot) && (TimeLeft(slot) || SessionCredit(slot));
}

bool CanPause(const cSimulatorSlot& slot)
{
    return slot.controls.session && TimeLeft(slot);
}

bool CanQuit(const cSimulatorSlot& slot)
{
    return HasOwnButtons(slot);
}

// --- Texts

const char* PanelStateText(const cSimulatorSlot& slot)
{
    return GetServerText(slot.IsActive() ? STATE_TEXTS[slot.state] : TEXT_DISCONNECTED);
}

std::string ListStateText(const cSimulatorSlot& slot)
{
    // The list doesn't set closing apart: what lies past race reads as race.
    const std::string state = GetServerText(STATE_TEXTS[std::min(slot.state, STATE_RACE)]);
    // Host and clients both carry the host's number, counted from 1: with host 0, they read (H1)
    // and (C1).
    return slot.inGroup ? state + FormatText(" (%c%u)", slot.groupHost == slot.number ? 'H' : 'C', slot.groupHost + 1) : state;
}

std::string TimeText(uint32_t seconds)
{
    // Minutes aren't folded into hours: 3725 seconds read 62'05.
    return FormatText("%02u'%02u", seconds / 60, seconds % 60);
}

T_CHOICES NumberChoices(uint32_t first, uint32_t last)
{
    T_CHOICES numbers;
    for (uint32_t number = first; number <= last; ++number)
        numbers.push_back(std::to_string(number));
    return numbers;
}

T_CHOICES NameChoices(const T_NAMED_ITEMS& items)
{
    T_CHOICES names;
    // Positions count enabled items only, so they may differ from those in the catalogue.
    for (const cNamedItem* item : EnabledItems(items))
        names.push_back(item->name);
    return names;
}
