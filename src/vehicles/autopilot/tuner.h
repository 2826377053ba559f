// Two long runs in which the autopilot drives a level by itself: one looks for the madness at which each turn is fastest, the
// other measures the level's reference times. Both run the race's frames themselves, so their caller keeps the control task
// from doing it and leaves the race unpaused. Both show a progress bar from which they can be cancelled.
#pragma once

#include <cstdint>

class cCar;
struct T_TURN;

constexpr uint32_t NO_TUNER_TIME = 0xFFFFFFFF;

enum T_TUNER_NEWS : uint32_t
{
    TUNER_NOTHING    = 0,
    TUNER_FASTER_LAP = 2,
    TUNER_SLOWER_LAP = 3,
    TUNER_NEW_POINT  = 4,
    TUNER_FINISHED   = 5,
};

// Each turn in order is driven ten times, with ten values of its madness. Times are milliseconds.
struct T_TUNER
{
    bool         active;
    bool         armed;             // the car has come up to the turn: a trial begins or ends beyond it
    T_TURN*      turn;              // being tried; null on a track without turns
    float        step;              // of the madness from trial to trial
    float        bestMadness;
    float        savedMadness;      // before the trials; for a user who stops them midway
    uint32_t     trial;             // counts on over all turns
    uint32_t     entryTime;         // the lap's clock when the trial began
    uint32_t     bestTime;          // of this turn's trials
    int32_t      failures;          // laps in a row that were no faster
    int32_t      laps;
    uint32_t     lastPoint;
    int32_t      lastLap;
    uint32_t     lastLapTime;
    uint32_t     bestLapTime;
    int32_t      lapDifference;     // of the last lap to the best before it
    T_TUNER_NEWS news;              // a lap or the finish, from its substep until OptimizeSpeeds has seen it
};

void         TunerReset(T_TUNER* tuner, cCar* car);         // hands the car to the autopilot, with no lap driven
void         TunerRestart(T_TUNER* tuner, cCar* car);       // and makes the tuner active
T_TUNER_NEWS TunerStep(T_TUNER* tuner, cCar* car);          // in every substep, by the autopilot
void         TunerStop(T_TUNER* tuner, cCar* car);          // midway: the turn that is being tried has its madness back

// For as many laps as the race has. Leaves the turns with the settings of the fastest one, and gives the laps driven.
int32_t OptimizeSpeeds(T_TUNER* tuner, cCar* car);

enum T_REFERENCE_RESULT
{
    REFERENCE_WRITTEN,
    REFERENCE_CANCELLED,        // or there is nothing to measure: no track, or a championship
    REFERENCE_NOT_SAVED,
};

// Writes the section "Ref_Times" of the level's script, and restarts the level.
[[nodiscard]] T_REFERENCE_RESULT CalculateReferenceTimes(T_TUNER* tuner, cCar* car, const char* levelScript);
