/*
 * Keeps the list of players, sells them time and seats them at panels. A player sits where a
 * slot's player pointer holds his address; PanelOf searches for that, so the pointer must be
 * cleared before he leaves the list. Credit belongs to the player, but the time of a session
 * belongs to the slot, and so a change of seat has to book or move it. ChoosePlayer decides
 * whether a change is allowed and SeatPlayer carries it out. Sales and removals save the accounts
 * themselves, while a new visitor's login only marks them for the refresh.
 */
#include "server/launch_manager/players.h"

#include <algorithm>

#include "exec/core/log.h"
#include "server/launch_manager/credits.h"
#include "server/launch_manager/hosts.h"
#include "server/launch_manager/simulator_control.h"
#include "server/launch_manager/venue_files.h"

namespace
{
constexpr ptrdiff_t MOST_VISITORS = 20;     // from one simulator

// A nickname goes into files, and into the game's command line.
bool IsUsableNickname(const std::string& nickname)
{
    // Bytes are compared unsigned, so those of UTF-8 letters pass instead of counting as negative
    // and below a space. A quote would end the argument on the command line.
    return !nickname.empty() && std::ranges::none_of(nickname, [](uint8_t byte) { return byte < ' ' || byte == 0x7F || byte == '"'; });
}

std::optional<T_SALE> AskSale(T_VENUE& venue, const std::string& nickname, uint32_t type)
{
    T_OFFER offer = {nickname};
    // For a given type, a formula without seconds on it isn't offered.
    for (uint32_t formula = 0; formula < venue.catalogue.sessionTypes.size(); ++formula)
        if (type == ANY_SIMULATOR_TYPE || SecondsFor(venue.catalogue.sessionTypes[formula].durations, type))
            offer.formulas.push_back(formula);

    const std::optional<T_SALE> sale = venue.desk.AskSale(offer);
    // The answer is held against the offer: with formulas 0 and 2 offered, an answer of 1 is no
    // sale.
    return sale && std::ranges::count(offer.formulas, sale->formula) ? sale : std::nullopt;
}

cSimulatorSlot* PanelOf(T_VENUE& venue, const cPlayer* player)
{
    // Without the test for a player, asking for nobody would find the first empty panel.
    for (cSimulatorSlot& slot : venue.Panels())
        if (player && slot.player == player)
            return &slot;
    return nullptr;
}

// Nobody inherits the time of the player before him. A desk that was killed while a game loaded, be it a demo, doesn't know of it:
// the next launch would fail there, and that game's time count for his. True when the accounts have changed.
bool SeatPlayer(T_VENUE& venue, cSimulatorSlot& slot, cPlayer* player)
{
    // Booking and quitting come before slot.player changes, so both still see the player who
    // leaves.
    const bool isBooked = BookTimeLeft(venue, slot);
    QuitGame(venue, slot);
    // Looked up before he takes the new seat, or PanelOf could find this slot instead of the one
    // he leaves.
    cSimulatorSlot* former = PanelOf(venue, player);
    slot.player            = player;
    if (!former)
        return isBooked;

    const bool hasMoved = MoveTimeLeft(venue, *former, slot);
    if (hasMoved)
        QuitGame(venue, *former);
    // Cleared last, so he sits at one panel only. The fresh visit holds off a demo while he gets
    // out.
    former->player    = nullptr;
    former->lastVisit = venue.desk.Now();
    return isBooked || hasMoved;
}

// What he has paid for and not played, at his panel too.
uint32_t TimeOf(T_VENUE& venue, const cPlayer& player)
{
    const cSimulatorSlot* slot = PanelOf(venue, &player);
    // With 600 seconds of credit and 300 paid at his panel, this gives 900.
    return TotalSeconds(player.credit) + (slot ? PaidTime(*slot) : 0);
}

// A game that runs goes on to its end, but not one whose cable is out: what it has left is given up.
void Forget(T_VENUE& venue, cPlayer& player)
{
    cSimulatorSlot* slot = PanelOf(venue, &player);
    if (slot && !slot->sessionRuns)
    {
        BookTimeLeft(venue, *slot);
        QuitGame(venue, *slot);
    }
    // The launch record outlives him, so his name is emptied there. The pointer is followed for a
    // paid session only.
    if (slot && slot->session == PAID_SESSION)
        slot->launchRecord->player.clear();
    if (slot)
        slot->player = nullptr;
    // Found by address, not by name. From here on the reference to him is dead, which is why the
    // seat was emptied first.
    venue.players.remove_if([gone = &player](const cPlayer& other) { return &other == gone; });
}

// Null when too many have come from there. The refresh saves him.
cPlayer* AddVisitor(T_VENUE& venue, const cSimulatorSlot& slot, const std::string& nickname, uint32_t value)
{
    // Counted by the simulator they came from: the twenty-first from one gets null, while the
    // others still have room.
    if (std::ranges::count(venue.players, slot.number, &cPlayer::visits) >= MOST_VISITORS)
        return nullptr;
    venue.hasUnsavedAccounts = true;
    return &venue.players.emplace_back(cPlayer{.nickname = nickname, .value = value, .visits = slot.number});
}
}

cPlayer* FindPlayer(T_VENUE& venue, const std::string& nickname)
{
    for (cPlayer& player : venue.players)
        if (SameName(player.nickname, nickname))
            return &player;
    return nullptr;
}

uint32_t PlayerEntry(const T_VENUE& venue, const cPlayer* player)
{
    uint32_t entry = 0;
    // The count goes up before the comparison, so the first player is entry 1. Null or a stranger
    // ends at 0, which is nobody.
    for (const cPlayer& other : venue.players)
        if (++entry; &other == player)
            return entry;
    return 0;
}

cPlayer* PlayerAtEntry(T_VENUE& venue, uint32_t entry)
{
    return entry >= 1 && entry <= venue.players.size() ? &*std::next(venue.players.begin(), entry - 1) : nullptr;
}

// --- Selling

void CreditPlayer(T_VENUE& venue, cPlayer& player, uint32_t type)
{
    // Unless the venue allows several sessions, he must use up his credit before he buys again.
    if (!venue.Has(CASHIER_MULTIPLE_SESSIONS) && TotalSeconds(player.credit) != 0)
        return venue.desk.Tell(GetServerText(TEXT_CREDIT_LEFT));
    if (cSimulatorSlot* slot = PanelOf(venue, &player))
        slot->lastVisit = venue.desk.Now();
    if (const std::optional<T_SALE> sale = AskSale(venue, player.nickname, type))
    {
        SellFormula(venue, player, sale->formula);
        SaveAccounts(venue);
    }
}

cPlayer* NewPlayer(T_VENUE& venue, uint32_t type)
{
    const std::optional<T_SALE> sale = AskSale(venue, "", type);
    if (!sale)
        return nullptr;
    // The prompt left in the field counts as no name at all.
    const bool isNamed = IsUsableNickname(sale->nickname) && sale->nickname != GetServerText(TEXT_ENTER_NICKNAME);
    if (!isNamed || FindPlayer(venue, sale->nickname))
    {
        venue.desk.Tell(GetServerText(isNamed ? TEXT_NICKNAME_EXISTS : TEXT_NICKNAME_MISSING));
        return nullptr;
    }
    // He is added after all the checks, so a refused sale leaves no player behind.
    cPlayer& player = venue.players.emplace_back(cPlayer{sale->nickname});
    SellFormula(venue, player, sale->formula);
    SaveAccounts(venue);
    return &player;
}

// --- At a panel

// Time is lost only for somebody who can come, and when the operator agrees. His game may come back while the desk asks.
void ChoosePlayer(T_VENUE& venue, cSimulatorSlot& slot, cPlayer* player)
{
    // A running session keeps its driver; one that lacks a driver can still be given one.
    if (slot.player == player || (slot.sessionRuns && !slot.LacksDriver()))
        return;
    const cSimulatorSlot* former    = PanelOf(venue, player);
    // He is busy if his own session runs, or if he sits elsewhere and a session runs here, as his
    // time can't join that one.
    const bool            isBusy    = former && (former->sessionRuns || slot.sessionRuns);
    const bool            losesTime = slot.player && LosesTimeByQuitting(venue, slot);
    if (isBusy)
        venue.desk.Tell(FormatText(GetServerText(TEXT_SESSION_UNFINISHED), player->nickname.c_str(), former->name.c_str()));
    // The order matters: a busy player ends it without a question, and sessionRuns is read again
    // after the answer, since it may have changed meanwhile.
    if (losesTime && (isBusy || !venue.desk.Ask(GetServerText(TEXT_ASK_LOSE_TIME)) || slot.sessionRuns))
        return;
    // A running session just gets its driver, and no time is booked. At an idle panel a busy
    // player isn't seated, but whoever sat there still leaves.
    if (slot.sessionRuns && !isBusy)
        slot.player = player;
    else if (!slot.sessionRuns && SeatPlayer(venue, slot, isBusy ? nullptr : player))
        SaveAccounts(venue);
    slot.lastVisit = venue.desk.Now();
}

cPlayer* SelectPlayerForPanel(T_VENUE& venue, cSimulatorSlot& slot)
{
    slot.lastVisit = venue.desk.Now();
    // While a demo runs, the new player is set directly, because ChoosePlayer would turn back at a
    // running session that doesn't lack a driver.
    if (slot.player)
        CreditPlayer(venue, *slot.player, slot.type);
    else if (cPlayer* player = NewPlayer(venue, slot.type); player && slot.sessionRuns && !PaidTime(slot))
        slot.player = player;       // he waits for a demo's end
    else if (player)
        ChoosePlayer(venue, slot, player);
    // May be null although a player was made, when ChoosePlayer didn't seat him.
    return slot.player;
}

void AddLoggedInPlayer(T_VENUE& venue, cSimulatorSlot& slot, uint32_t value, const std::string& nickname, uint32_t panel)
{
    if (!IsUsableNickname(nickname))
        return;
    cPlayer* player = FindPlayer(venue, nickname);
    if (!player)
        player = AddVisitor(venue, slot, nickname, value);
    const cSimulatorSlot* former    = PanelOf(venue, player);
    // Time on either side bars the seat: at a panel that still holds 300 paid seconds, a newcomer
    // is listed but not seated.
    const bool            movesTime = PaidTime(slot) != 0 || (former && (former->sessionRuns || PaidTime(*former) != 0));
    if (player && panel == slot.number && !movesTime)
        ChoosePlayer(venue, slot, player);
}

// --- Removing

void RemovePlayer(T_VENUE& venue, cPlayer& player)
{
    const uint32_t seconds = TimeOf(venue, player);
    // This points into the player, so it may not be used after Forget.
    const char*    name    = player.nickname.c_str();
    if (!venue.desk.Ask(seconds ? FormatText(GetServerText(TEXT_ASK_REMOVE_WITH_CREDIT), seconds / 60, seconds % 60, name)
                                : FormatText(GetServerText(TEXT_ASK_REMOVE), name)))
        return;
    Forget(venue, player);
    SaveAccounts(venue);
}

void RemoveAllPlayers(T_VENUE& venue)
{
    std::string question = FormatText(GetServerText(TEXT_ASK_REMOVE), Translated("all players", "tous les joueurs"));
    if (std::ranges::any_of(venue.players, [&](const cPlayer& player) { return TimeOf(venue, player) != 0; }))
        question += std::string("\n") + GetServerText(TEXT_ASK_LOSE_TIME);
    if (!venue.desk.Ask(question))
        return;
    // Forget takes its player off the list, so the loop goes back to the front each time instead
    // of stepping on from him.
    while (!venue.players.empty())
        Forget(venue, venue.players.front());
    SaveAccounts(venue);
}
