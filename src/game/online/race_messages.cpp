// The events of a network game: who may send each, and who takes it. The player that an event is about is always its sender.
#include <algorithm>
#include <optional>

#include "exec/core/bytes.h"
#include "game/online/online_internal.h"

namespace
{
// A rule may have several bits, and Counts asks for all of them. FROM_RACER is 0x8 | 0x4 = 0xC: an
// event with OF_RUN alone (0x4) doesn't pass for a racer's, while a racer's must also be of the
// current run.
enum T_EVENT_RULES : uint32_t
{
    FROM_HOST  = 0x1,
    TO_HOST    = 0x2,
    OF_RUN     = 0x4,       // it counts only in the run in which it was sent
    FROM_RACER = 0x8 | OF_RUN,
    UNLOCKED   = 0x10,      // it may set a run up or load a level, and stops the control task itself
};

struct T_RACE_EVENT
{
    uint32_t id;
    uint32_t rules;         // T_EVENT_RULES
    // The run's number, which Game_SendNetEvent adds, isn't among them.
    uint32_t fields;        // of 32 bits, that it has at least
    void (*take)(int32_t from, CNetObject* event);
};

// NET_ANSWER_UB_MODE must do without OF_RUN: it brings the number of a new run, and Counts would
// drop it for not being the current one.
constexpr T_RACE_EVENT EVENTS[] = {
    {NET_EVENT_PLAYER_READY,    TO_HOST,               1, TakeReady},
    {NET_EVENT_SPECTATE,        TO_HOST,               1, TakeSpectate},
    {NET_EVENT_NEW_TRACK,       FROM_HOST | UNLOCKED,  1, TakeNewTrack},
    {NET_EVENT_START_POS,       FROM_HOST,             1, TakeStartPositions},
    {NET_EVENT_NEXT_ROUND,      FROM_HOST,             1, TakeNextRound},
    {NET_ANSWER_UB_MODE,        FROM_HOST | UNLOCKED,  2, TakeRun},
    {NET_EVENT_START_RACE,      FROM_HOST | OF_RUN,    2, TakeCountdown},
    {NET_EVENT_RACE_STATE,      FROM_HOST | OF_RUN,    2, TakeRaceState},
    {NET_EVENT_RACE_END,        FROM_HOST | OF_RUN,    1, TakeRaceEnd},
    {NET_ANSWER_PLAYER_ENTRIES, FROM_HOST,             2, TakePlayerTable},
    {NET_EVENT_LAP,             FROM_RACER,            1, TakeLap},
    {NET_EVENT_CHECKPOINT,      FROM_RACER,            2, TakeCheckpoint},
    {NET_EVENT_QUALIF_TIME,     FROM_RACER,            1, TakeQualifyingTime},
    {NET_EVENT_FINISH_RACE,     FROM_RACER | TO_HOST,  1, TakeFinish},
    {NET_EVENT_RACE_OVER,       FROM_RACER,            1, TakeRaceOver},
    {NET_EVENT_ABANDON,         FROM_RACER | UNLOCKED, 0, TakeAbandon},
    {NET_EVENT_PROPOSE_VOTE,    OF_RUN,                2, TakeProposal},
    {NET_EVENT_ANSWER_VOTE,     OF_RUN,                2, TakeVoteAnswer},
    {NET_EVENT_CHAT_TO_ALL,     0,                     1, TakeChat},
};

// The run is read from the last four bytes, wherever the fields end, so events of variable length,
// such as the grid, need no rule of their own.
bool Counts(const T_RACE_EVENT& kind, int32_t from, std::span<const uint8_t> bytes)
{
    const auto has = [&](uint32_t rule) { return (kind.rules & rule) == rule; };
    // Two fields need NET_ID_SIZE + 12 bytes, the run included. This must come first, as taking
    // the last four bytes of a shorter event is undefined.
    if (bytes.size() < NET_ID_SIZE + (kind.fields + 1) * sizeof(uint32_t))
        return false;
    const uint32_t run = cByteReader(bytes.last<sizeof(uint32_t)>().data(), sizeof(uint32_t)).Read<uint32_t>();
    return (!has(FROM_HOST) || from == HOST_SLOT) && (!has(TO_HOST) || GameLink.hostsRace) && (!has(OF_RUN) || run == NetworkGame.run) &&
           (!has(FROM_RACER) || Game_IsInRun(NetworkGame.members[from].player));
}
}

void Game_SendNetEvent(CNetObject* event, int32_t to)
{
    // It has to be the last thing written, since Counts looks for it at the end. TakeRun reads it
    // as the value after its two fields.
    event->WriteU32(NetworkGame.run);
    UDPSession.SendForward(*event, to);
}

void Game_SendNetEvent(uint32_t id, std::initializer_list<uint32_t> fields, int32_t to)
{
    CNetObjectMTU event(id);
    for (const uint32_t field : fields)
        event.WriteU32(field);
    Game_SendNetEvent(&event, to);
}

void SendRaceEvent(uint32_t message, std::initializer_list<uint32_t> fields)
{
    if (HasGameFlag(GAME_NETWORK) && !HasGameFlag(GAME_REPLAYING))
        Game_SendNetEvent(message, fields, TO_ALL);
}

void CheckNetworkRace(bool noDeadline)
{
    if (!IsRaceHost())
        return;
    Game_SyncNetworkPlayers();
    Game_CheckNetworkRaceReady(noDeadline);
}

void DispatchRaceEvent(int32_t from, CNetObject* event)
{
    const T_RACE_EVENT* kind = std::ranges::find(EVENTS, event->Id(), &T_RACE_EVENT::id);
    if (kind == std::end(EVENTS) || !NetworkGame.members[from].isPresent || !Counts(*kind, from, event->Bytes()))
        return;
    // Once taken, the lock is held until the function returns, so NoteChange is under it as well.
    // It must nest: TakeVoteAnswer runs under it, and Game_CastNetworkVote takes it again.
    std::optional<cSemaphoreLock> lock;
    if (!(kind->rules & UNLOCKED))
        lock.emplace(&_ExecBase.control);
    kind->take(from, event);
    NoteChange();
}
