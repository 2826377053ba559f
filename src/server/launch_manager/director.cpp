#include "server/launch_manager/director.h"

#include <algorithm>

#include "exec/core/log.h"
#include "network/message/messages.h"
#include "server/launch_manager/credits.h"
#include "server/launch_manager/hosts.h"
#include "server/launch_manager/passwords.h"
#include "server/launch_manager/venue_files.h"

namespace
{
constexpr uint32_t NAMES_WAIT     = 2000;       // milliseconds
constexpr uint32_t ADDRESSES_WAIT = 1000;

// New ones take the free panels in the order of their names, as each panel begins with a skin of its own.
void AddAnsweringHosts(T_VENUE& venue)
{
    std::vector<cCabinet>& cabinets = venue.catalogue.cabinets;
    const size_t           known    = cabinets.size();
    const std::scoped_lock guard(venue.hosts);
    for (const auto& [id, host] : venue.hosts.Items())
        if (host.description.name[0] && venue.catalogue.FindCabinetByName(host.description.name) == NO_POSITION)
            venue.catalogue.AddCabinet({host.description.name});
    std::ranges::sort(cabinets.begin() + known, cabinets.end(), NameSortsFirst, &cCabinet::name);
}

void UpdateCabinet(T_VENUE& venue, cCabinet& cabinet)
{
    const std::optional<CMBOneSessionItem> host = CopyHost(venue, cabinet.name);
    cabinet.detected                            = host.has_value();
    if (!host)
        return;
    cabinet.name = host->description.name;      // the desk knows it only by these very letters
    if (std::ranges::any_of(host->macAddress, std::identity{}))
        std::ranges::copy(host->macAddress, cabinet.macAddress.begin());
}

// --- Positions

void FollowRemoval(uint32_t& reference, uint32_t removed)
{
    if (reference == removed)
        reference = NO_POSITION;
    else if (reference > removed && reference != NO_POSITION)
        --reference;
}

void FollowRemoval(T_SECONDS_BY_TYPE& seconds, uint32_t removed)
{
    *std::shift_left(seconds.begin() + removed, seconds.end(), 1) = 0;
}

bool Erase(auto& list, uint32_t position)
{
    if (position >= list.size())
        return false;
    list.erase(list.begin() + position);
    return true;
}

void RemoveTypeFromFormulas(T_VENUE& venue, uint32_t type)
{
    std::vector<cSessionType>& formulas = venue.catalogue.sessionTypes;
    for (uint32_t formula = uint32_t(formulas.size()); formula-- > 0;)
    {
        const bool hadTime = formulas[formula].durations[type] != 0;
        FollowRemoval(formulas[formula].durations, type);
        if (hadTime && TotalSeconds(formulas[formula].durations) == 0)
            RemoveSessionType(venue, formula);
    }
}

// What the operator has chosen at a cabinet's panel and at the next one's. Cabinets beyond the panels have nothing to change.
void SwapPanelOptions(T_VENUE& venue, uint32_t cabinet)
{
    const uint32_t panel = cabinet - venue.firstCabinet;
    if (panel >= MAX_PANELS - 1)
        return;
    std::swap(venue.slots[panel].options, venue.slots[panel + 1].options);
    std::swap(venue.slots[panel].autoDemo, venue.slots[panel + 1].autoDemo);
}

// The panels stand in this order.
void SortCabinets(T_VENUE& venue)
{
    std::vector<cCabinet>&      cabinets = venue.catalogue.cabinets;
    const std::vector<cCabinet> before   = cabinets;
    for (uint32_t sorted = 1; sorted < cabinets.size(); ++sorted)
        for (uint32_t next = sorted; next > 0 && NameSortsFirst(cabinets[next].name, cabinets[next - 1].name); --next)
        {
            std::swap(cabinets[next - 1], cabinets[next]);
            SwapPanelOptions(venue, next - 1);
        }
    for (cLaunchRecord& launch : venue.launches)
        launch.cabinet = launch.cabinet < before.size() ? venue.catalogue.FindCabinetByName(before[launch.cabinet].name) : NO_POSITION;
}

void ResetLog(T_VENUE& venue, auto& records, auto isClosed)
{
    if (!venue.desk.Ask(GetServerText(TEXT_ASK_DELETE_LOG)))
        return;
    std::erase_if(records, isClosed);
    SaveVenue(venue);
}
}

void DetectSimulators(T_VENUE& venue, const std::function<void(uint32_t)>& wait)
{
    SendValues(venue, {ADDRESS_BROADCAST, venue.clientPort}, NET_REQUEST_MB_ALIVE, {0});
    wait(NAMES_WAIT);
    SendValues(venue, {ADDRESS_BROADCAST, venue.clientPort}, NET_REQUEST_MB_MAC_ADDR, {0});
    wait(ADDRESSES_WAIT);
    AddAnsweringHosts(venue);
    for (cCabinet& cabinet : venue.catalogue.cabinets)
        UpdateCabinet(venue, cabinet);
}

// --- The catalogue

void NewSimulatorType(T_VENUE& venue, const cSimulatorType& type)
{
    if (venue.catalogue.FindSimulatorTypeByName(type.name) != NO_POSITION)
        venue.desk.Tell(GetServerText(TEXT_TYPE_EXISTS));
    else
        venue.catalogue.AddSimulatorType(type);
}

void RemoveSimulatorType(T_VENUE& venue, uint32_t position)
{
    const bool losesTime = std::ranges::any_of(venue.players, [=](const cPlayer& player) { return SecondsFor(player.credit, position); });
    if (losesTime && !venue.desk.Ask(GetServerText(TEXT_ASK_LOSE_TIME)))
        return;
    if (!Erase(venue.catalogue.simulatorTypes, position))
        return;
    RemoveTypeFromFormulas(venue, position);
    for (cCabinet& cabinet : venue.catalogue.cabinets)
        FollowRemoval(cabinet.type, position);
    for (cPlayer& player : venue.players)
        FollowRemoval(player.credit, position);
    for (cLaunchRecord& launch : venue.launches)
        FollowRemoval(launch.type, position);
}

void RemoveSessionType(T_VENUE& venue, uint32_t position)
{
    if (Erase(venue.catalogue.sessionTypes, position))
        for (cCreditRecord& sale : venue.sales)
            FollowRemoval(sale.formula, position);
}

// Where a machine answers, its game may still play the time that the player would get back: the operator ends that session first.
static bool IsPlayedOn(T_VENUE& venue, uint32_t position)
{
    const cCabinet& cabinet = venue.catalogue.cabinets[position];
    const auto      session = std::ranges::find_if(venue.launches, [=](const cLaunchRecord& launch)
    {
        return launch.cabinet == position && !launch.player.empty() && launch.left != 0;
    });
    if (!cabinet.detected || session == venue.launches.end())
        return false;
    venue.desk.Tell(FormatText(GetServerText(TEXT_SESSION_UNFINISHED), session->player.c_str(), cabinet.name.c_str()));
    return true;
}

void RemoveCabinet(T_VENUE& venue, uint32_t position)
{
    if (position >= venue.catalogue.cabinets.size() || IsPlayedOn(venue, position))
        return;
    Erase(venue.catalogue.cabinets, position);
    for (uint32_t next = position; next < MAX_CABINETS; ++next)
        SwapPanelOptions(venue, next);
    for (cLaunchRecord& launch : venue.launches)
    {
        if (launch.cabinet == position)
            GiveTimeBack(venue, launch);
        FollowRemoval(launch.cabinet, position);
    }
}

bool MayOfferCategory(const T_VENUE& venue, const cCabinet& cabinet, const cCategory& category)
{
    const auto taken = std::ranges::count_if(venue.catalogue.cabinets, [&](const cCabinet& other) { return other.Offers(category); });
    return category.id < MAX_CATEGORIES && (cabinet.Offers(category) || taken < category.seats);
}

void SetDemo(T_VENUE& venue, uint32_t frequency, uint32_t duration)
{
    const bool isTooLong         = frequency != 0 && duration + 1 >= frequency;
    venue.settings.demoFrequency = frequency;
    venue.settings.demoDuration  = isTooLong ? frequency - 2 : duration;
    if (isTooLong)
        venue.desk.Tell(GetServerText(TEXT_DEMO_SHORTENED), TEXT_CAUTION);
}

// --- Saving

// What is left of a session is known by its record alone.
void ResetActivityLog(T_VENUE& venue)
{
    ResetLog(venue, venue.launches, [](const cLaunchRecord& launch) { return launch.player.empty() || launch.left == 0; });
}

void ResetCashierLog(T_VENUE& venue)
{
    ResetLog(venue, venue.sales, [](const cCreditRecord&) { return true; });
}

bool SaveAdministration(T_VENUE& venue, const std::string& directorPassword, const std::string& adminPassword)
{
    if (!StoreZonePassword(DIRECTOR_ZONE, directorPassword) || !StoreZonePassword(ADMIN_ZONE, adminPassword))
    {
        TellNotSaved(venue, Translated("The password", "Le mot de passe"));
        return false;
    }
    SortCabinets(venue);
    return SaveVenue(venue);
}
