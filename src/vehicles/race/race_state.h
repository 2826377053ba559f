// A car's race: laps, checkpoints, times and what ends it. In every substep, after its forces, the car calls CheckRaceStatus and
// then UpdateRaceState; a completed lap reaches the game through the car's event callback.
#pragma once

#include <cstdint>

#include "exec/core/bytes.h"
#include "exec/core/table.h"
#include "vehicles/damage.h"
#include "vehicles/race/trigger.h"

class cCar;

enum T_RACE_EVENTS : int32_t
{
    RACE_EVENT_LAP        = 1 << TRIGGER_LAP,
    RACE_EVENT_SHADOW     = 1 << TRIGGER_SHADOW,
    RACE_EVENT_REVERB     = 1 << TRIGGER_REVERB,
    RACE_EVENT_CHECKPOINT = 1 << TRIGGER_CHECKPOINT,        // it was accepted
};

constexpr uint32_t NO_LAP_TIME = 0xFFFFFFFF;

// Times are milliseconds of the race's clock. They stand still while a replay plays, and once the car has finished.
struct cRaceState
{
    cRaceState();
    ~cRaceState();
    cRaceState(const cRaceState&) = delete;
    cRaceState& operator=(const cRaceState&) = delete;

    T_TRIGGER_FLAGS  touched{};
    const T_TRIGGER* mShadowTrigger = nullptr;      // the last ones touched
    const T_TRIGGER* mReverbTrigger = nullptr;
    int32_t          mOnLap = 0;                    // 0 before the first crossing of the lap line, 1 in the first lap
    uint32_t         mCurrentLap = 0;               // time in this lap
    uint32_t         mLapBest = NO_LAP_TIME;
    int32_t          mRaceTime = 0;
    int32_t          mCheckPointMask = 0;           // accepted in this lap
    int32_t          mMultiCheckValue = 0;          // number of the gate that was entered and awaits its partner; 0 for none
    int32_t          mTimeLeft = 0;                 // to the next checkpoint; negative in overtime
    int32_t          mCarsAhead = 0;                // its place minus one; kept for local players only
    fvector          mLastWorldPos{};               // of the point that touches triggers
    T_TABLE          mLapTimes{};                   // uint32_t of each completed lap
};

void ResetRaceState(cRaceState* state, cCar* car);
void UpdateRaceState(cRaceState* state, cCar* car);

uint32_t GetRaceStateSize();
void     SaveRaceState(const cRaceState* state, cByteWriter& stream);
void     LoadRaceState(cRaceState* state, cByteReader& stream);

uint32_t GetLapTime(const cRaceState* state, uint32_t lap);     // from 0; 0 when no lap is complete

bool IsFinishingLap(int32_t lap);                               // whoever completes it has finished this run

void OnRaceTrigger(cCar* car, const T_TRIGGER& trigger);        // the car is in it

// The time is what is left from then on; 0 changes nothing. False out of order, for the second time, and while nothing counts.
bool AcceptCheckPoint(cCar* car, uint32_t bit, uint32_t time);

bool IsRanked(const cCar* car);                                 // it can win a place

// --- What ends a race
// Point and direction are in the car's axes; the velocity's z is along the direction.
void ApplyContactDamage(cCar* car, const fvector& point, const fvector& velocity, const fvector& direction);

void RequestRespawn(cCar* car, uint32_t reason);        // T_RESPAWN_REASON; carried out at the end of the step
bool IsRaceOverFor(const cCar* car);                    // it has finished or is out
void TakeCarOut(cCar* car);                             // it brakes and stands

// Tells the game that the car's race ends with this result, unless another machine or the computer drives it or it had one before.
// With notify the players of a network race hear of it too.
void ReportCarOut(cCar* car, uint32_t result, bool notify);
