#include "server/launch_manager/credits.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "server/launch_manager/players.h"

constexpr uint32_t LONGEST_SESSION = INT16_MAX;     // seconds: the game reads no larger number
constexpr uint32_t ANSWER_TIME     = 10;            // seconds after which no answer from before a launch or a new time is on its way

// The log keeps the record as it is by now. True when there was one.
static bool SettleLaunch(cSimulatorSlot& slot)
{
    cLaunchRecord* record = std::exchange(slot.launchRecord, nullptr);
    if (record)
        record->player.clear();
    return record;
}

void SellFormula(T_VENUE& venue, cPlayer& player, uint32_t formula)
{
    const cSessionType& sold = venue.catalogue.sessionTypes[formula];
    player.visits            = NO_POSITION;
    for (uint32_t type = 0; type < MAX_SIMULATOR_TYPES; ++type)
        player.credit[type] += sold.durations[type];
    venue.sales.push_back({formula, uint32_t(venue.desk.Now()), sold.price, player.nickname});
}

// The time left is the game's word, but it never grows: no game gives back more than was sold, nor what it has played.
uint32_t PaidTime(const cSimulatorSlot& slot)
{
    return slot.launchRecord ? std::min(slot.timeLeft, slot.launchRecord->left) : 0;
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
    SettleLaunch(slot);
    slot.launchRecord = &venue.launches.emplace_back(cLaunchRecord{.cabinet  = slot.cabinet,
                                                                   .type     = slot.type,
                                                                   .start    = uint32_t(venue.desk.Now()),
                                                                   .duration = slot.timeLeft,
                                                                   .player   = slot.player->nickname,
                                                                   .left     = slot.timeLeft});
}

bool GoesBack(const T_VENUE& venue, const cSimulatorSlot& slot)
{
    return venue.Has(CASHIER_KEEP_TIME) && slot.player && slot.launchRecord && slot.launchRecord->type < MAX_SIMULATOR_TYPES;
}

bool BookTimeLeft(T_VENUE& venue, cSimulatorSlot& slot)
{
    const uint32_t paid = PaidTime(slot);
    if (paid)
        slot.launchRecord->duration -= paid;
    if (paid && GoesBack(venue, slot))
        slot.player->credit[slot.launchRecord->type] += paid;
    slot.timeLeft = 0;
    return SettleLaunch(slot);
}

bool MoveTimeLeft(cSimulatorSlot& from, cSimulatorSlot& to)
{
    to.timeLeft   = PaidTime(from);
    from.timeLeft = 0;
    if (to.timeLeft == 0)
        return SettleLaunch(from);

    to.launchRecord          = std::exchange(from.launchRecord, nullptr);
    to.launchRecord->cabinet = to.cabinet;
    if (to.type < MAX_SIMULATOR_TYPES)      // one whose type was removed has no credit that could take it back
        to.launchRecord->type = to.type;
    return true;
}

void DropUnpaidTime(cSimulatorSlot& slot)
{
    slot.timeLeft = PaidTime(slot);
}

void GiveTimeBack(T_VENUE& venue, cLaunchRecord& record)
{
    if (cPlayer* player = FindPlayer(venue, record.player); player && record.type < MAX_SIMULATOR_TYPES)
    {
        player->credit[record.type] += record.left;
        record.duration -= record.left;
    }
    record.player.clear();
}

// Somebody may set the desk's clock back: that makes no launch new again.
static int64_t Age(const T_VENUE& venue, const cLaunchRecord& record)
{
    return std::abs(venue.desk.Now() - record.start);
}

// Nobody plays faster than the clock. The cable may have been out when the game was told.
bool HasMissedItsTime(const T_VENUE& venue, const cSimulatorSlot& slot)
{
    const cLaunchRecord* record = slot.launchRecord;
    return record && slot.timeLeft == 0 && record->left > ANSWER_TIME && Age(venue, *record) < record->left;
}

void NoteTimeLeft(const T_VENUE& venue, cSimulatorSlot& slot)
{
    if (slot.launchRecord && Age(venue, *slot.launchRecord) > ANSWER_TIME)
        slot.launchRecord->left = PaidTime(slot);
}

void ResumeSession(T_VENUE& venue, cSimulatorSlot& slot)
{
    for (cLaunchRecord& record : venue.launches)
        if (cPlayer* player = record.cabinet == slot.cabinet && !record.player.empty() ? FindPlayer(venue, record.player) : nullptr)
        {
            slot.player       = player;
            slot.launchRecord = &record;
            slot.timeLeft     = record.left;
            record.type       = record.type < MAX_SIMULATOR_TYPES ? record.type : slot.type;
            slot.demoRunning  = false;      // as noted before that launch
        }
}
