#include "server/launch_manager/credits.h"

#include <algorithm>
#include <utility>

constexpr uint32_t LONGEST_SESSION = INT16_MAX;     // seconds: the game reads no larger number

void SellFormula(T_VENUE& venue, cPlayer& player, uint32_t formula)
{
    const cSessionType& sold = venue.catalogue.sessionTypes[formula];
    for (uint32_t type = 0; type < MAX_SIMULATOR_TYPES; ++type)
        player.credit[type] += sold.durations[type];
    venue.sales.push_back({formula, uint32_t(venue.desk.Now()), sold.price, player.nickname});
}

// The time left is the game's word, and no game can give back more than was sold.
uint32_t PaidTime(const cSimulatorSlot& slot)
{
    return slot.launchRecord ? std::min(slot.timeLeft, slot.launchRecord->duration) : 0;
}

uint32_t SessionCredit(const cSimulatorSlot& slot)
{
    return slot.player ? std::min(SecondsFor(slot.player->credit, slot.type), LONGEST_SESSION) : 0;
}

uint32_t TimeToPlay(const cSimulatorSlot& slot)
{
    return PaidTime(slot) ? PaidTime(slot) : SessionCredit(slot);
}

void TakeSessionCredit(T_VENUE& venue, cSimulatorSlot& slot)
{
    const bool holdsTime = PaidTime(slot) != 0;
    slot.timeLeft        = TimeToPlay(slot);
    if (holdsTime)
        return;
    if (slot.timeLeft)
        slot.player->credit[slot.type] -= slot.timeLeft;
    venue.launches.push_back({slot.cabinet, slot.type, uint32_t(venue.desk.Now()), slot.timeLeft});
    slot.launchRecord = &venue.launches.back();
}

bool BookTimeLeft(T_VENUE& venue, cSimulatorSlot& slot)
{
    const uint32_t paid = PaidTime(slot);
    if (paid)
        slot.launchRecord->duration -= paid;
    if (paid && slot.player && venue.Has(CASHIER_KEEP_TIME) && slot.type < MAX_SIMULATOR_TYPES)
        slot.player->credit[slot.type] += paid;
    slot.timeLeft     = 0;
    slot.launchRecord = nullptr;
    return paid != 0;
}

void MoveTimeLeft(cSimulatorSlot& from, cSimulatorSlot& to)
{
    to.timeLeft           = PaidTime(from);
    cLaunchRecord* record = std::exchange(from.launchRecord, nullptr);
    from.timeLeft         = 0;
    if (to.timeLeft == 0)
        return;
    record->cabinet = to.cabinet;
    record->type    = to.type;
    to.launchRecord = record;
}

// Its launch was the last one there. More time than that record holds is a demo's, and nobody's.
void ClaimTimeLeft(T_VENUE& venue, cSimulatorSlot& slot)
{
    for (cLaunchRecord& record : venue.launches)
        if (record.cabinet == slot.cabinet)
            slot.launchRecord = record.duration >= slot.timeLeft ? &record : nullptr;
}

void DropUnpaidTime(cSimulatorSlot& slot)
{
    slot.timeLeft = PaidTime(slot);
}
