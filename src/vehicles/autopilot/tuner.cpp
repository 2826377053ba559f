// The search for each turn's best madness.
#include <chrono>
#include <utility>
#include <vector>

#include "exec/Platform/time.h"
#include "exec/core/log.h"
#include "vehicles/autopilot/autopilot_internal.h"
#include "vehicles/autopilot/long_run_internal.h"
#include "vuzivov/random.h"

constexpr uint32_t TRIALS = 10;             // of a turn, half of them below its madness
constexpr float    FIRST_STEP = 0.1f;
constexpr float    STEP_SHARE = 0.01f;      // of a turn's madness, in the first lap
constexpr float    LARGEST_STEP = 2;

// Metres.
constexpr float RUN_UP = 200;
constexpr float RUN_OUT = 300;
constexpr float BEFORE_THE_END = 10;

constexpr int32_t              MOST_FAILURES = 5;
constexpr std::chrono::minutes LONGEST_RUN{100};

void TunerReset(T_TUNER* tuner, cCar* car)
{
    if (GameLink.switchToAutopilot && car->player)
        GameLink.switchToAutopilot(car->player, true);
    // The assignment below clears all but the active mark, so counters, news and the armed mark
    // start from zero. Without a track or turns the turn stays null, and TunerStep and TunerStop
    // then leave the track alone.
    car->flags &= ~DYNOBJ_AUTOPILOT;
    car->race.mCurrentLap = 0;
    car->race.mOnLap = 0;
    car->race.mLapBest = NO_LAP_TIME;

    *tuner = {.active = tuner->active, .step = FIRST_STEP, .bestLapTime = NO_TUNER_TIME};
    const T_TRACK* main = car->autopilot.mainTrack;
    if (!main)
        return;
    for (T_TRACK& track : TracksOf(GameLink.tracks))
        track.header.flags &= ~TRACK_RUN_MARK;
    if (main->turns.count != 0)
    {
        tuner->turn = &TurnsOf(main).front();
        // Kept from the start, so that a stop before the first trial puts back the value that is
        // already there.
        tuner->savedMadness = tuner->turn->config.madness;
    }
}

void TunerRestart(T_TUNER* tuner, cCar* car)
{
    // Must come first, because TunerReset carries the mark over.
    tuner->active = true;
    TunerReset(tuner, car);
}

// Between two turns the saved madness is the present one already.
void TunerStop(T_TUNER* tuner, cCar* car)
{
    // The mark is cleared even when there is no turn to restore, and a second call changes
    // nothing.
    if (!std::exchange(tuner->active, false) || !tuner->turn)
        return;
    tuner->turn->config.madness = tuner->savedMadness;
    CalcTrackSpeeds(car->autopilot.mainTrack);
}

// --- The trials

// The steps get finer from lap to lap.
static void BeginTrials(T_TUNER* tuner, const T_TRACK* track)
{
    float& madness = tuner->turn->config.madness;
    // With 8 turns the divisor is trial / 80 in whole numbers: 88 / 80 gives 1 when the second
    // round begins, 176 / 80 gives 2 when the third does, which halves the step.
    tuner->step = madness * STEP_SHARE / static_cast<float>(std::max(tuner->trial / (track->turns.count * TRIALS), 1u));
    tuner->savedMadness = madness;
    tuner->bestTime = NO_TUNER_TIME;
    // From a madness of 1 with a step of 0.01 the trials run from 0.95 to 1.04, as the old value
    // itself is the sixth of the ten.
    madness -= TRIALS / 2 * tuner->step;
}

static void JudgeTrial(T_TUNER* tuner, const T_TRACK* track, uint32_t time)
{
    float& madness = tuner->turn->config.madness;
    // The first trial always passes, since bestTime starts at the largest value, so bestMadness is
    // set for each turn. Of equal times the later trial wins.
    if (time <= tuner->bestTime)
    {
        tuner->bestTime = time;
        tuner->bestMadness = madness;
    }
    madness += tuner->step;
    // Each turn takes eleven counts: remainder 0 begins its trials, and 1 to 10 judge one each. At
    // 10 the best value replaces the one just raised, and the next turn's madness is saved before
    // it is touched.
    if (tuner->trial % (TRIALS + 1) != TRIALS)
        return;
    madness = tuner->bestMadness;
    tuner->turn = &TurnsOf(track)[(tuner->turn->index + 1) % track->turns.count];
    tuner->savedMadness = tuner->turn->config.madness;
}

// As the car was when it came by there.
static void PutBackBeforeTurn(cCar* car, const T_TURN* turn)
{
    // The turn's indices count along the main track; RunTrials has made sure that the car is on
    // it. The walk goes backwards only, from the car's present point, and stops at the track's
    // first point when there is less than the run-up before the turn.
    const std::span<T_TRACK_INFO> points = PointsOf(car->autopilot.track);
    const T_TRACK_INFO*           point = car->autopilot.point;
    while (point->index > 0 && point->distance > points[turn->first].distance - RUN_UP)
        --point;
    PlaceCarOnTrack(car, point->index, point->recordedSpeed / KMH_PER_M_S, PLACE_AT_OFFSET, point->recordedOffset);
}

static void RunTrials(T_TUNER* tuner, cCar* car)
{
    const cAutoPilot& pilot = car->autopilot;
    T_TRACK*          track = pilot.mainTrack;
    // For a turn that ends at 1900 m on a track of 2000 m this is 1990 rather than 2200, so the
    // trial is over before the line, where distances start again.
    const float       end = std::min(PointsOf(track)[tuner->turn->last].distance + RUN_OUT, track->length - BEFORE_THE_END);
    if (pilot.track != track)
        return;
    const bool isBeyond = pilot.point->distance + pilot.mS > end;
    // Stays set once the car has been seen before the end. After the last turn the car is already
    // beyond the end of the first one; without this mark the trials there would begin at once,
    // before it had crossed the line.
    tuner->armed |= !isBeyond;
    if (!isBeyond || !tuner->armed)
        return;

    // The first arrival only sets up the trials; its time isn't judged. From then on each time
    // runs from the putting back to the end of the run-out.
    if (tuner->trial % (TRIALS + 1) == 0)
        BeginTrials(tuner, track);
    else
        JudgeTrial(tuner, track, car->race.mCurrentLap - tuner->entryTime);
    ++tuner->trial;

    // The way from the last turn to the first one leads over the line: only so is a lap completed.
    if (tuner->trial % (TRIALS + 1) == 0 && tuner->turn->index == 0)
        tuner->armed = false;
    else
        PutBackBeforeTurn(car, tuner->turn);
    tuner->entryTime = car->race.mCurrentLap;
    // Needed after each trial, as the madness has changed and the track's speeds are worked out
    // from it.
    CalcTrackSpeeds(track);
}

// The race's best lap is cleared each time, so it is always the last one.
static T_TUNER_NEWS JudgeLap(T_TUNER* tuner, cCar* car)
{
    tuner->lastLap = car->race.mOnLap;
    tuner->lastLapTime = std::exchange(car->race.mLapBest, NO_LAP_TIME);
    // The unsigned difference wraps and the cast gives it its sign: 59000 against 60000 gives
    // -1000. After the first lap there is no best to compare with and the number means nothing;
    // DescribeLaps shows it from the third lap on.
    tuner->lapDifference = static_cast<int32_t>(tuner->lastLapTime - tuner->bestLapTime);
    car->autopilot.track->header.flags &= ~TRACK_RUN_MARK;
    ++tuner->laps;
    if (tuner->lastLapTime >= tuner->bestLapTime)
        return TUNER_SLOWER_LAP;
    tuner->bestLapTime = tuner->lastLapTime;
    return TUNER_FASTER_LAP;
}

T_TUNER_NEWS TunerStep(T_TUNER* tuner, cCar* car)
{
    const cAutoPilot& pilot = car->autopilot;
    if (!tuner->active || !tuner->turn)
        return TUNER_NOTHING;
    if (IsRaceOverFor(car))
        return tuner->news = TUNER_FINISHED;
    if (pilot.turn)
        pilot.turn->config.flags &= ~TRACK_DETECTED;
    RunTrials(tuner, car);
    // The lap number stays the same for many substeps; lastLap sees to it that each lap is judged
    // once. A new point is returned but not kept in news, so it can't overwrite a lap that
    // OptimizeSpeeds has yet to see.
    if (car->race.mOnLap > 1 && car->race.mOnLap != tuner->lastLap)
        return tuner->news = JudgeLap(tuner, car);
    return std::exchange(tuner->lastPoint, pilot.mCurrentTi) != pilot.mCurrentTi ? TUNER_NEW_POINT : TUNER_NOTHING;
}

// --- The whole run

using T_TURN_SETTINGS = std::vector<T_SPEED_CONFIG>;

static T_TURN_SETTINGS SettingsOf(const T_TRACK* track)
{
    T_TURN_SETTINGS settings;
    for (const T_TURN& turn : TurnsOf(track))
        settings.push_back(turn.config);
    return settings;
}

static void ApplySettings(T_TRACK* track, const T_TURN_SETTINGS& settings)
{
    // The settings were gathered in the order of the turns, so a turn's index finds its own.
    for (T_TURN& turn : TurnsOf(track))
        turn.config = settings[turn.index];
    CalcTrackSpeeds(track);
}

// After a faster lap the step shrinks by up to a tenth; after another it may grow as much.
static void LearnFromLap(T_TUNER* tuner, T_TRACK* track, bool faster, T_TURN_SETTINGS* best)
{
    if (faster)
        *best = SettingsOf(track);
    tuner->failures = faster ? 0 : tuner->failures + 1;
    // The sixth lap in a row without a gain brings back the best settings.
    if (tuner->failures > MOST_FAILURES)
    {
        ApplySettings(track, *best);
        tuner->failures = 0;
    }
    const float factor = 0.9f + static_cast<float>(Random() % (faster ? 10000 : 20000)) * 0.00001f;
    tuner->step = std::min(tuner->step * factor, LARGEST_STEP);
}

static const char* DescribeLaps(const T_TUNER* tuner)
{
    constexpr int32_t LAPS_TO_COMPARE = 3;

    char first[32], second[32];
    if (tuner->laps == 0)
        return "First lap";
    if (tuner->laps < LAPS_TO_COMPARE)
        return FormatText("Lap time :%s", FormatRaceTime(first, sizeof(first), static_cast<int32_t>(tuner->lastLapTime)));
    return FormatText("Difference : %c%s    Best :%s Step:%1.3f", tuner->lapDifference < 0 ? '-' : '+',
                      FormatRaceTime(first, sizeof(first), tuner->lapDifference),
                      FormatRaceTime(second, sizeof(second), static_cast<int32_t>(tuner->bestLapTime)), tuner->step);
}

int32_t OptimizeSpeeds(T_TUNER* tuner, cCar* car)
{
    T_TRACK* track = car->autopilot.mainTrack;
    if (!track || track->turns.count == 0 || !GameLink.runRaceFrame)
        return 0;
    // Starts as the present settings: a run without a faster lap leaves the turns as they were.
    T_TURN_SETTINGS best = SettingsOf(track);
    cLongRun        run("Optimizing speeds", car);
    const auto      deadline = std::chrono::steady_clock::now() + LONGEST_RUN;
    const auto      laps = static_cast<int32_t>(GameLink.laps);

    TunerRestart(tuner, car);
    // The text is put together only when the display is due, as IsDue is asked first.
    while (tuner->laps < laps && std::chrono::steady_clock::now() < deadline && !(run.IsDue() && run.ShowCancels(DescribeLaps(tuner))))
    {
        GameLink.runRaceFrame();
        // Taken and cleared at once, so that a lap is learned from only once.
        const T_TUNER_NEWS news = std::exchange(tuner->news, TUNER_NOTHING);
        if (news == TUNER_FINISHED)
            break;
        if (news != TUNER_NOTHING)
            LearnFromLap(tuner, track, news == TUNER_FASTER_LAP, &best);
    }
    // TunerStop isn't needed here: the best settings replace those of every turn, including the
    // one whose trials were under way.
    tuner->active = false;
    ApplySettings(track, best);
    return tuner->laps;
}
