#include "server/launch_manager/credits.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "server/launch_manager/players.h"

constexpr uint32_t LONGEST_SESSION = INT16_MAX;     // seconds: the game reads no larger number

void SellFormula(T_VENUE& venue, cPlayer& player, uint32_t formula)
{
    const cSessionType& sold = venue.catalogue.sessionTypes[formula];
    player.visits            = NO_POSITION;
    for (uint32_t type = 0; type < MAX_SIMULATOR_TYPES; ++type)
        player.credit[type] += sold.durations[type];
    venue.sales.push_back({formula, uint32_t(venue.desk.Now()), sold.price, player.nickname});
}

uint32_t PaidTime(const cSimulatorSlot& slot)
{
    return slot.session == PAID_SESSION ? slot.launchRecord->left : 0;
}

uint32_t TimeLeft(const cSimulatorSlot& slot)
{
    return slot.session == PAID_SESSION ? slot.launchRecord->left : slot.timeLeft;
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
    if (PaidTime(slot) != 0)
        return;
    BookTimeLeft(venue, slot);
    const uint32_t seconds = SessionCredit(slot);
    if (seconds)
        slot.player->credit[slot.type] -= seconds;
    slot.session      = PAID_SESSION;
    slot.launchRecord = &venue.launches.emplace_back(cLaunchRecord{.cabinet  = slot.cabinet,
                                                                   .type     = slot.type,
                                                                   .start    = uint32_t(venue.desk.Now()),
                                                                   .duration = seconds,
                                                                   .player   = slot.player->nickname,
                                                                   .left     = seconds});
}

bool GoesBack(const T_VENUE& venue, const cSimulatorSlot& slot)
{
    return venue.Has(CASHIER_KEEP_TIME) && slot.player && slot.session == PAID_SESSION && slot.launchRecord->type < MAX_SIMULATOR_TYPES;
}

bool BookTimeLeft(T_VENUE& venue, cSimulatorSlot& slot)
{
    const bool goesBack = GoesBack(venue, slot);
    if (std::exchange(slot.session, NO_SESSION) != PAID_SESSION)
        return false;
    cLaunchRecord& record = *slot.launchRecord;
    if (goesBack)
        slot.player->credit[record.type] += record.left;
    record.duration -= record.left;
    record.player.clear();
    return true;
}

bool MoveTimeLeft(T_VENUE& venue, cSimulatorSlot& from, cSimulatorSlot& to)
{
    if (PaidTime(from) == 0)
        return from.session == PAID_SESSION && BookTimeLeft(venue, from);

    to.session               = std::exchange(from.session, NO_SESSION);
    to.launchRecord          = from.launchRecord;
    to.launchRecord->cabinet = to.cabinet;
    if (to.type < MAX_SIMULATOR_TYPES)      // one whose type was removed has no credit that could take it back
        to.launchRecord->type = to.type;
    return true;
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

// The time never grows: no game gives back more than was sold, nor what it has played. Nor does anybody play faster than the clock: the
// cable may have been out when the game was told. Somebody may set the desk's clock back, which makes no launch new again.
bool NoteTimeLeft(const T_VENUE& venue, const cSimulatorSlot& slot)
{
    cLaunchRecord* record = slot.session == PAID_SESSION ? slot.launchRecord : nullptr;
    if (record && slot.timeLeft == 0 && std::abs(venue.desk.Now() - record->start) < record->left)
        return false;
    if (record)
        record->left = std::min(record->left, slot.timeLeft);
    return true;
}

void ResumeSession(T_VENUE& venue, cSimulatorSlot& slot)
{
    for (cLaunchRecord& record : venue.launches)
        if (cPlayer* player = record.cabinet == slot.cabinet && !record.player.empty() ? FindPlayer(venue, record.player) : nullptr)
        {
            slot.player       = player;
            slot.session      = PAID_SESSION;       // a demo was noted before that launch
            slot.launchRecord = &record;
            record.type       = record.type < MAX_SIMULATOR_TYPES ? record.type : slot.type;
        }
}
