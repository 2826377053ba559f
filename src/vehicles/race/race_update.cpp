// A substep of a car's race: its place, the triggers, its clocks and the time limit.
#include <algorithm>

#include "dynamics/timing.h"
#include "vehicles/race/race_internal.h"
#include "vehicles/world_cars.h"

// --- Place and catch-up

// Counts the cars that race and those ahead of this one. Returns the metres by which the first of them leads.
static float CountCarsAhead(cCar* car)
{
    uint32_t racing = 0;
    int32_t  ahead = 0;
    float    lead = 0.0f;
    for (const cCar* other : CarsOf(car->node->scene))
    {
        if (!IsRanked(other) || other->device.mode == DRIVING_OUT)
            continue;
        const float gap = other->autopilot.mRaceTotLen - car->autopilot.mRaceTotLen;
        ++racing;
        ahead += other != car && (gap > 0.0f || IsRaceOverFor(other));
        lead = std::max(lead, gap);
    }
    GameLink.racingCars.store(racing, std::memory_order_relaxed);
    car->race.mCarsAhead = ahead;
    return lead;
}

// The seconds by which a substep is longer for a player who is so far behind: a ramp over the lead, through a low-pass filter.
static float FollowCatchUp(float boost, float lead)
{
    constexpr float         shortestRange = 0.1f;
    const T_HUMAN_CATCH_UP& catchUp = GameLink.humanCatchUp;
    if (catchUp.maximum <= 0.0f)
        return 0.0f;
    const float target = catchUp.maximum * std::clamp((lead - catchUp.start) / std::max(catchUp.range, shortestRange), 0.0f, 1.0f);
    return boost + (target - boost) * (target >= boost ? catchUp.riseRate : catchUp.fallRate);
}

static void UpdateCatchUp(cCar* car)
{
    float& boost = car->body->stepBias;
    if (GameLink.stage != STAGE_RACE || IsRaceOverFor(car))        // its place stays what it was at the line
    {
        boost = 0.0f;
        return;
    }
    const float lead = CountCarsAhead(car);
    const bool  applies = HasGameFlag(GAME_NETWORK) && !HasGameFlag(GAME_COUNTDOWN) && car->resultMessage == RACE_MESSAGE_NONE;
    boost = applies ? FollowCatchUp(boost, lead) : 0.0f;
}

// --- Triggers

static void DetectTriggers(cCar* car)
{
    if (!car->shape || car->shape->type != GEOM_AGGREGATE)
        return;
    const fvector point = car->shape->WorldCentre();
    ApplyFuncToTriggersAt(point, [](const T_TRIGGER& trigger, void* user) { OnRaceTrigger(static_cast<cCar*>(user), trigger); }, car);
    car->race.mLastWorldPos = point;
}

// --- The time limit

static void CountLastSeconds(int32_t before, int32_t now)
{
    constexpr int32_t second = 1000, firstWarning = 10000, lastWarnings = 5000;
    if (now < firstWarning && now / second < before / second)
        PlayRaceSound(now < lastWarnings ? RACE_SOUND_LAST_SECONDS : RACE_SOUND_SECOND);
}

// A car whose time is up may coast to the checkpoint.
static bool MayCoast(const cCar* car)
{
    constexpr int32_t networkGrace = 4000, grace = 8000;        // milliseconds
    constexpr float   slowest = 10.0f / 3.6f;                   // m/s
    const fvector&    velocity = car->body->mDQ;
    return car->race.mTimeLeft >= -(HasGameFlag(GAME_NETWORK) ? networkGrace : grace) &&
           FDotProduct(velocity, velocity) >= slowest * slowest;
}

static void RunOutOfTime(cCar* car)
{
    constexpr uint32_t messageSeconds = 1000;
    SetCarRaceMessage(car, RACE_MESSAGE_TIME_OUT, true);
    car->dashboard.ShowMessage(MESSAGE_TIME_IS_UP, messageSeconds);
    if (GameLink.onTimeOut)
        GameLink.onTimeOut(car);
}

static void RunClocks(cCar* car)
{
    constexpr int32_t step = FRAME_PERIOD / SUBSTEPS;
    cRaceState&       race = car->race;
    race.mRaceTime += step;
    race.mCurrentLap += step;
    race.mTimeLeft -= step;
    if (!GameLink.checkpointRacing || !IsLocalCar(car))
        return;

    if (race.mTimeLeft >= 0)
        CountLastSeconds(race.mTimeLeft + step, race.mTimeLeft);
    else if (MayCoast(car))
        car->device.mode = DRIVING_OVERTIME;
    else
        RunOutOfTime(car);
}

// --- The whole

void UpdateRaceState(cRaceState* state, cCar* car)
{
    if (IsLocalCar(car))
        UpdateCatchUp(car);
    if (HasGameFlag(GAME_COUNTDOWN))
        return;
    DetectTriggers(car);
    SettleTriggerFlags(&state->touched);
    if (!IsRaceOverFor(car) && !HasGameFlag(GAME_REPLAYING))
        RunClocks(car);
}
