// What the other machines of a network race may say to a host and to a guest: events, the states of trucks, and a skin.
// An input is a row of messages: a byte for the kind and the sender, a byte for the length, then the fields.
#include "fuzz/fuzz_context.h"
#include "game/level/game_vehicles.h"
#include "game/online/online_internal.h"
#include "support/game_scope.h"

namespace
{
constexpr uint32_t KINDS[] = {
    NET_EVENT_PLAYER_READY, NET_EVENT_SPECTATE,    NET_EVENT_START_POS,   NET_EVENT_NEXT_ROUND,      NET_ANSWER_UB_MODE,
    NET_EVENT_START_RACE,   NET_EVENT_RACE_STATE,  NET_EVENT_RACE_END,    NET_ANSWER_PLAYER_ENTRIES, NET_EVENT_LAP,
    NET_EVENT_CHECKPOINT,   NET_EVENT_QUALIF_TIME, NET_EVENT_FINISH_RACE, NET_EVENT_RACE_OVER,       NET_EVENT_ABANDON,
    NET_EVENT_PROPOSE_VOTE, NET_EVENT_ANSWER_VOTE, NET_EVENT_CHAT_TO_ALL, NET_EVENT_NEW_TRACK,       NET_EVENT_CAR_POSITION,
    NET_ANSWER_CUSTOM_DATA,
};
constexpr int32_t MEMBERS = 3;

void StartGame()
{
    SetMessageBoxFunction([](const char*, const char*, MessageButtons, MessageIcon) { return MessageAnswer::Cancel; });
    new cGameScope(*new cGameInstallation("fuzzed_race"), "-NUMAI 0");
    SetPrintfPipe([](const char*) {});
}

// The session itself always hosts; the game is told which slot is its own.
void EnterRace(int32_t ownSlot)
{
    Game_LeaveRace();
    CMBGameDesc5 description;
    Game_FillGameDescription(Game_ChosenRace(), MAX_RACERS, &description);
    UDPSession.Reset();
    UDPSession.HostGame(description, "");
    DropWaitingReports();
    EnterSession(description, ownSlot);
    for (int32_t slot = 0; slot < MEMBERS; ++slot)
    {
        AddMember(slot, {.name = "Peer", .vehicle = "Anvil", .skin = "Own"});
        NetworkGame.members[slot].isLoading    = false;
        NetworkGame.members[slot].gridPosition = static_cast<uint8_t>(slot);
    }
    SetUpRun(STAGE_RACE);
    Game_CancelCountdown(&GameLink.countdown);
}

// A sound state with these bytes laid over it, from the place that the first names.
void TakeChangedState(int32_t from, std::span<const uint8_t> changes)
{
    cCar* car = PlayerInSlot(static_cast<uint32_t>(from))->car;
    if (!car || changes.empty())
        return;
    CNetObject1024 state;
    WriteCarState(&state, car);
    std::vector<uint8_t> bytes(state.Bytes().begin(), state.Bytes().end());
    for (size_t i = 1; i < changes.size(); ++i)
        bytes[(changes[0] + i) % bytes.size()] = changes[i];
    state.AttachBuffer(bytes.data(), bytes.size());
    TakeCarState(from, &state);
}

void Take(uint32_t kind, int32_t from, std::span<const uint8_t> fields)
{
    if (kind == NET_EVENT_CAR_POSITION)
        return TakeChangedState(from, fields);
    if (kind == NET_ANSWER_CUSTOM_DATA)
    {
        TakeSkin(from, "Anvil", "Own", fields);
        return Game_DropPlayerNetworkSkin(PlayerInSlot(static_cast<uint32_t>(from)));
    }
    CNetObjectMTU event(kind);
    for (const uint8_t byte : fields)
        event.WriteU8(byte);
    event.WriteU32(NetworkGame.run);
    event.ParseHeader();
    DispatchRaceEvent(from, &event);
}
}

// A closed window is freed by the display pass after it, and here there is none.
extern "C" const char* __asan_default_options()
{
    return "detect_leaks=0";
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    constexpr uint32_t                 inputsARole = 1000;
    [[maybe_unused]] static const bool started     = (StartGame(), true);
    static uint32_t                    inputs      = 0;
    if (inputs++ % inputsARole == 0 || !NetworkGame.isEntered)
        EnterRace(inputs / inputsARole % 2);

    for (cByteReader input(data, size); input.Left() >= 2 && NetworkGame.isEntered;)
    {
        const uint8_t choice = input.Read<uint8_t>();
        const uint8_t wanted = input.Read<uint8_t>();
        const size_t  length = std::min<size_t>(wanted, input.Left());
        const int32_t from   = (NetworkGame.ownSlot + 1 + choice / 128) % MEMBERS;
        Take(KINDS[choice % 128 % std::size(KINDS)], from, {input.Take(length), length});
    }
    if (!NetworkGame.isEntered)
        return 0;
    FollowVote();
    Game_RunControlFrame();
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        if (!std::isfinite(car->body->mQ.x + car->body->mQ.y + car->body->mQ.z))
            abort();
    Game_GetRaceStandings();
    return 0;
}
