// The record of a car's race, and what replays keep of it.
#include "vehicles/race/race_state.h"

#include <algorithm>

#include "dynamics/described_fields.h"
#include "vehicles/car.h"

// Keeps one car's race record from construction through resets to saved replay states, and decides
// when the car is out. The trigger code in laps.cpp advances the record as the car passes lines
// and checkpoints. Saving, loading and sizing all go by one field table. The autopilot flag on the
// car, not a field of the record, marks its race as over.
static constexpr int32_t FIRST_TIME_LEFT = 60000;       // milliseconds to the first checkpoint

cRaceState::cRaceState()
{
    constexpr uint32_t usualLaps = 16;
    InitTriggerFlags(&touched, TRIGGER_KINDS);
    mTimeLeft = FIRST_TIME_LEFT;
    // The entry size must match the uint32_t that GetLapTime reads the table as.
    AddTable(&mLapTimes, sizeof(uint32_t), usualLaps);
}

cRaceState::~cRaceState()
{
    SubTable(&mLapTimes);
}

void ResetRaceState(cRaceState* state, cCar* car)
{
    ResetTriggerFlags(&state->touched);
    // OnRaceTrigger skips the action of these kinds while their bit is still set in mFlags. Shadow
    // and reverb act on each call.
    state->touched.mOneShotKinds = 1 << TRIGGER_LAP | 1 << TRIGGER_CHECKPOINT | 1 << TRIGGER_GREAT_JUMP | 1 << TRIGGER_MULTICHECK;
    state->mShadowTrigger = state->mReverbTrigger = nullptr;
    state->mOnLap = 0;
    state->mCurrentLap = 0;
    // KeepBestLap takes the minimum, so the first completed lap replaces this.
    state->mLapBest = NO_LAP_TIME;
    state->mRaceTime = 0;
    state->mCheckPointMask = 0;
    state->mMultiCheckValue = 0;
    state->mTimeLeft = FIRST_TIME_LEFT;
    state->mLastWorldPos = {};
    EmptyTable(&state->mLapTimes);
    car->body->stepBias = 0.0f;
}

uint32_t GetLapTime(const cRaceState* state, uint32_t lap)
{
    const T_TABLE& times = state->mLapTimes;
    // A lap past the end gives the last time kept: with three times, lap 7 reads index 2.
    return times.count == 0 ? 0 : EntriesOf<uint32_t>(times)[std::min(lap, times.count - 1)];
}

// Traffic doesn't race, and in a network race the computer drivers do so for company only.
bool IsRanked(const cCar* car)
{
    return car->autopilot.mMode != AUTOPILOT_TRAFFIC && !(HasRaceOption(RACE_SHARED) && car->device.playerKind == PLAYER_COMPUTER);
}

// --- Saved state

static constexpr T_FIELD_DESC RACE_FIELDS[] = {
    {"mFlags", DESCRIBE_FIELD(cRaceState, touched.mFlags, FIELD_S32)},
    {"mDFlags", DESCRIBE_FIELD(cRaceState, touched.mDFlags, FIELD_S32)},
    {"mOnLap", DESCRIBE_FIELD(cRaceState, mOnLap, FIELD_S32)},
    {"mCurrentLap", DESCRIBE_FIELD(cRaceState, mCurrentLap, FIELD_S32)},
    {"mLapBest", DESCRIBE_FIELD(cRaceState, mLapBest, FIELD_S32)},
    {"mCheckPointMask", DESCRIBE_FIELD(cRaceState, mCheckPointMask, FIELD_S32)},
    {"mMultiCheckValue", DESCRIBE_FIELD(cRaceState, mMultiCheckValue, FIELD_S32)},
    {"mTimeLeft", DESCRIBE_FIELD(cRaceState, mTimeLeft, FIELD_S32)},
    {"mDFlags", DESCRIBE_FIELD(cRaceState, touched.mDFlags, FIELD_S32)},        // stored states have it twice
    {"mLastWorldPos", DESCRIBE_FIELD(cRaceState, mLastWorldPos, FIELD_FLOAT)},
};
// Lap times, mRaceTime and the zone pointers are not in the table, so they aren't saved.
static constexpr T_FIELD_TABLE RACE_TABLE = {RACE_FIELDS, std::size(RACE_FIELDS)};

uint32_t GetRaceStateSize()
{
    return DescribedFieldsSize(RACE_TABLE);
}

void SaveRaceState(const cRaceState* state, cByteWriter& stream)
{
    SaveDescribedFields(RACE_TABLE, state, stream);
}

void LoadRaceState(cRaceState* state, cByteReader& stream)
{
    constexpr int32_t mostLaps = 0xFFFF;        // keeps a forged count from overflowing
    LoadDescribedFields(RACE_TABLE, state, stream);
    // A negative lap becomes 0, which CrossLapLine takes as not yet started; 70000 becomes 65535,
    // far from overflowing when CompleteLap increments it.
    state->mOnLap = std::clamp(state->mOnLap, 0, mostLaps);
}

// --- What ends a race

void RequestRespawn(cCar* car, uint32_t reason)
{
    // Only notes the reason; a later request overwrites an earlier one.
    car->pendingRespawn = reason;
}

bool IsRaceOverFor(const cCar* car)
{
    return car->flags & DYNOBJ_AUTOPILOT;
}

void TakeCarOut(cCar* car)
{
    car->device.mode = DRIVING_OUT;
    // From here on CrossLapLine and PassCheckpoint ignore the car.
    car->flags |= DYNOBJ_AUTOPILOT;
}

// Reads resultMessage but doesn't set it, so the caller must do that to keep a second call silent.
void ReportCarOut(cCar* car, uint32_t result, bool notify)
{
    // A replay only shows what was reported when it happened.
    if (car->device.playerKind >= PLAYER_GHOST || car->resultMessage != RACE_MESSAGE_NONE || HasGameFlag(GAME_REPLAYING))
        return;
    if (GameLink.playerOut && car->player)
        GameLink.playerOut(car->player);
    if (notify && HasGameFlag(GAME_NETWORK) && GameLink.reportRaceOver)
        GameLink.reportRaceOver(result);
}
