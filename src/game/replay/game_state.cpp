// The game's part of a replay's snapshot: whatever a step reads that no object has saved. The order of the finishers isn't in
// it, since the race is booked from that afterwards.
#include <type_traits>

#include "game/game_options.h"
#include "game/replay/replay_internal.h"
#include "vehicles/world_cars.h"

namespace
{

// Packs the part of the race that no object saves into a snapshot and puts it back: one record of
// countdown, clocks and counters, then each car's carried state and mCarsAhead. Size, save and
// load walk the world's cars in the same order, and nothing in the stream names a car, so the cars
// must be the same at saving and loading. A value added to one of the three belongs in the other
// two.
struct T_RACE_MOMENT
{
    // Flags are widened to 32 bits so that no padding appears: twelve fields of four bytes make
    // 48.
    uint32_t countdownApplies;
    uint32_t countdownStep;
    uint32_t countdownOn;
    uint32_t countdownElapsed;
    uint32_t carsHeld;
    uint32_t clock;
    uint32_t frameCounter;
    uint32_t timeLeft;
    uint32_t gameOver;
    uint32_t narrowScreen;
    uint32_t trafficCounter;
    int32_t  misfireSeed;
};
static_assert(std::has_unique_object_representations_v<T_RACE_MOMENT>);     // it is stored as it lies in memory

}

uint32_t GameStateSize()
{
    uint32_t size = sizeof(T_RACE_MOMENT);
    for (cCar* car : CarsOf(GameLink.raceWorld))
        size += car->GetCarriedStateSize() + static_cast<uint32_t>(sizeof car->race.mCarsAhead);
    return size;
}

void SaveGameState(cByteWriter& stream)
{
    const T_GAME_RACE& race = _GameBase.race;
    const T_COUNTDOWN& countdown = GameLink.countdown;
    const T_RACE_MOMENT moment = {GameLink.countdownApplies, countdown.CountDownCount, countdown.CountDownOn, countdown.CountDownCounter,
                                  HasGameFlag(GAME_COUNTDOWN), race.clock, race.frameCounter, race.time_left, GameLink.game_over,
                                  race.narrow_screen, GameLink.trafficCounter, GameLink.misfireSeed};
    stream.Write(&moment, sizeof moment);
    for (cCar* car : CarsOf(GameLink.raceWorld))
    {
        car->SaveCarriedState(stream);
        stream.Write(car->race.mCarsAhead);
    }
}

// The flag is cleared as well as set, because a jump can lead out of the countdown as well as back
// into it. The lights come after the three fields, since they are updated from the countdown.
static void RestoreCountdown(const T_RACE_MOMENT& moment)
{
    T_COUNTDOWN& countdown = GameLink.countdown;
    GameLink.countdownApplies = moment.countdownApplies != 0;
    countdown.CountDownCount = static_cast<uint16_t>(moment.countdownStep);
    countdown.CountDownOn = moment.countdownOn != 0;
    countdown.CountDownCounter = moment.countdownElapsed;
    Game_UpdateCountdownLights(&countdown);
    if (moment.carsHeld)
        GameLink.flags |= GAME_COUNTDOWN;
    else
        GameLink.flags &= ~GAME_COUNTDOWN;
}

void LoadGameState(cByteReader& stream)
{
    T_GAME_RACE&  race = _GameBase.race;
    T_RACE_MOMENT moment;
    stream.Read(&moment, sizeof moment);
    RestoreCountdown(moment);
    race.clock = moment.clock;
    race.frameCounter = moment.frameCounter;
    // The value has been read with the record either way, so skipping it doesn't shift the stream.
    if (GameOptions.managerPort == 0)       // time that was paid for can't be wound back
        race.time_left = moment.timeLeft;
    race.narrow_screen = moment.narrowScreen;
    GameLink.game_over = moment.gameOver;
    GameLink.trafficCounter = moment.trafficCounter;
    GameLink.misfireSeed = moment.misfireSeed;
    for (cCar* car : CarsOf(GameLink.raceWorld))
    {
        car->LoadCarriedState(stream);
        car->race.mCarsAhead = stream.Read<int32_t>();
    }
}
