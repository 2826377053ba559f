// The start: four red lights, one a second, then all green. In a network race it waits for every player's car.
#include <algorithm>

#include "dynamics/world.h"
#include "exec/exec_base.h"
#include "game/online/online.h"
#include "game/race/race_internal.h"
#include "network/message/messages.h"
#include "vehicles/seat/motion_seat.h"

static constexpr uint16_t START_STEP = 4;           // at its end the cars go
static constexpr uint16_t LAST_STEP = 20;
static constexpr uint32_t STEP_LENGTH = 1000;       // milliseconds
static constexpr char     HOOK_NAME[] = "Countdown hook";

// --- Arming

// In a network race all wait for the same signal, whatever they prefer.
bool Game_CountdownApplies()
{
    const bool isWanted = HasGameFlag(GAME_NETWORK) || !Game_HasOption(OPTION_NO_COUNTDOWN);
    return isWanted && _GameBase.level.settings.countdown &&
           (GameLink.stage == STAGE_DEMONSTRATION || GameLink.stage == STAGE_RACE);
}

void Game_InstallCountdownHook()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    if (!FindNode(_GameBase.race.mainTask->hooks.head, HOOK_NAME))
        Game_NewBaseHook(HOOK_NAME, Game_CountdownTick, 0);
}

void Game_UpdateCountdownLights(T_COUNTDOWN* countdown)
{
    const uint32_t step = countdown->CountDownCount;
    for (uint32_t i = 0; i < std::size(countdown->lights); ++i)
    {
        const T_START_LIGHT light = step >= START_STEP ? LIGHT_GREEN : i <= step ? LIGHT_RED : LIGHT_OFF;
        countdown->lights[i] = countdown->CountDownOn && step < LAST_STEP ? light : LIGHT_OFF;
    }
}

void Game_CancelCountdown(T_COUNTDOWN* countdown)
{
    countdown->CountDownOn = 0;
    countdown->CountDownCount = LAST_STEP;      // what waits for the start to be over, as the respawn key does, needn't
    Game_UpdateCountdownLights(countdown);
    GameLink.flags &= ~GAME_COUNTDOWN;
}

bool Game_ArmCountdown(T_COUNTDOWN* countdown)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    GameLink.countdownApplies = Game_CountdownApplies();
    if (!GameLink.countdownApplies)
    {
        Game_CancelCountdown(countdown);
        return false;
    }
    countdown->CountDownCount = 0;
    countdown->CountDownCounter = 0;
    countdown->CountDownOn = 1;
    Game_UpdateCountdownLights(countdown);
    Game_InstallCountdownHook();
    GameLink.flags |= GAME_COUNTDOWN;
    return true;
}

void Game_RearmCountdown()
{
    if (!Game_BeginReplayMode())
        Game_ArmCountdown(&GameLink.countdown);
}

// --- Counting

namespace
{

struct T_READINESS
{
    uint32_t mask = 1;      // bit n: the player with that network id is ready; the host always is
    bool     all = true;
};

}

// A player is ready once the first state of his car has come from his machine.
static T_READINESS CheckNetworkPlayers()
{
    T_READINESS ready;
    if (!HasGameFlag(GAME_NETWORK) || HasGameFlag(GAME_REPLAYING))
        return ready;
    for (const T_PLAYER* player : _GameBase.players.network)
    {
        if (!player->car || player->flags & PLAYER_NOT_RACING)
            continue;
        if (player->car->body->mFlags & BODY_REMOTE)
            ready.mask |= 1u << (static_cast<uint32_t>(player->netId) % MAX_RANKED);
        else
            ready.all = false;
    }
    return ready;
}

static bool IsHeldUp()
{
    if (DynamicsWorld->flags & DYN_PAUSED || !GameLink.raceWorld)
        return true;
    const bool waitsForSeat = MotionSeat && !MotionSeat->IsSettled() && HasGameFlag(GAME_FEEDBACK);
    return !HasGameFlag(GAME_NETWORK) && (HasGameFlag(GAME_PAUSED) || waitsForSeat);
}

static void GiveStartSignal()
{
    if (!HasGameFlag(GAME_REPLAYING))
    {
        _GameBase.race.startFrame = _GameBase.race.frameCounter + 1;
        Game_NextRaceMusic();
    }
    GameLink.flags &= ~GAME_COUNTDOWN;
}

static void EndStep(T_COUNTDOWN* countdown, uint32_t readyMask)
{
    const uint32_t step = countdown->CountDownCount;
    if (IsRaceHost() && (step == 0 || step == START_STEP))
        SendRaceEvent(NET_EVENT_START_RACE, {step + 1, readyMask});
    if (step <= START_STEP && GameLink.stepsPerFrame == 1)
        Game_PlayMenuSound(step < START_STEP ? MENU_SOUND_COUNTDOWN : MENU_SOUND_START);
    if (step == START_STEP)
        GiveStartSignal();

    Game_UpdateCountdownLights(countdown);
    countdown->CountDownCounter = 0;
    if (++countdown->CountDownCount >= LAST_STEP)
        Game_CancelCountdown(countdown);
}

// Those who aren't ready get five seconds before the first light. They hold up the start, too, but only until the host's patience ends.
static bool MayEndStep(const T_COUNTDOWN& countdown, bool allReady)
{
    constexpr uint32_t patience = 5000;
    if (allReady)
        return true;
    if (countdown.CountDownCount == START_STEP)
        return IsRaceHost() && countdown.CountDownCounter > uint32_t{LOADING_TIME};
    return countdown.CountDownCount != 0 || countdown.CountDownCounter > patience;
}

void Game_CountdownTick(T_Hook*)
{
    T_COUNTDOWN* countdown = &GameLink.countdown;
    if (!countdown->CountDownOn || IsHeldUp())
        return;
    if (countdown->CountDownCounter > STEP_LENGTH)
    {
        const T_READINESS ready = CheckNetworkPlayers();
        if (MayEndStep(*countdown, ready.all))
            EndStep(countdown, ready.mask);
        else if (countdown->CountDownCount == START_STEP && countdown->CountDownCounter % STEP_LENGTH < FRAME_PERIOD)
            Game_PlayMenuSound(MENU_SOUND_COUNTDOWN);
    }
    countdown->CountDownCounter += FRAME_PERIOD;
}

void Game_CatchUpCountdown(uint32_t step, uint32_t age)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    T_COUNTDOWN*         countdown = &GameLink.countdown;
    if (!countdown->CountDownOn || step > START_STEP + 1 || countdown->CountDownCount >= step)
        return;
    countdown->CountDownCount = static_cast<uint16_t>(step - 1);
    EndStep(countdown, 0);
    countdown->CountDownCounter = std::min(age, STEP_LENGTH);
}
