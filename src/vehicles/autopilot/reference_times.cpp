// A level's reference times: what the autopilot needs for a lap with each skill in a hard, a medium and an easy race, and the
// best driver for a whole race.
#include <string>

#include "exec/Platform/time.h"
#include "exec/core/log.h"
#include "exec/script/script.h"
#include "vehicles/autopilot/autopilot_internal.h"
#include "vehicles/autopilot/long_run_internal.h"

namespace
{
constexpr int32_t  NOT_MEASURED = 0x7FFFFFFF;       // less the skill, so that such times still sort by it
constexpr uint16_t ENDLESS = 100;                   // laps: the game never ends one of these races
constexpr int32_t  FIRST_FLYING_LAP = 2;
constexpr uint32_t EXPECTED_LAPS = 64;              // of all passes together
constexpr float    SLOW = 50;                       // km/h

// The first three index the races array and are written to the script as numbers, so their order
// matters. RACE_TIMES is their count, and NO_RACE_TIME lies beyond it because it has no slot.
enum T_RACE_TIME { RACE_TIME_HARD, RACE_TIME_ARCADE, RACE_TIME_TWO_LAPS, RACE_TIMES, NO_RACE_TIME };

struct T_PASS
{
    const char* name;
    T_GAME_MODE mode;
    uint16_t    difficulty;
    bool        damage;
    T_RACE_TIME raceTime;       // that its best driver sets, in a race of the mode's length
};

// A pass's place here is its row in the lap times and its number in the TIME lines, so passes
// without a row must come last.
constexpr T_PASS PASSES[] = {
    {"Hard", GAME_MODE_RACE, 100, true, RACE_TIME_HARD},
    {"Medium", GAME_MODE_RACE, 75, true, NO_RACE_TIME},
    {"Easy", GAME_MODE_RACE, 50, true, NO_RACE_TIME},
    {"Arcade", GAME_MODE_ARCADE, 100, false, RACE_TIME_ARCADE}};
constexpr uint32_t LAP_PASSES = 3;                  // the first ones, in which every skill drives a lap

// Milliseconds.
struct T_REFERENCE_TIMES
{
    uint32_t bestLap = 0;
    int32_t  races[RACE_TIMES] = {};
    uint32_t laps[LAP_PASSES][SKILL_COUNT];
};

// What the runs change beside the rules, for as long as they last.
class cBorrowedRace
{
public:
    explicit cBorrowedRace(cCar* car) : m_car(car)
    {
        GameLink.forcedTrack = 0;       // the main track only
    }

    ~cBorrowedRace()
    {
        GameLink.forcedTrack = -1;
        m_car->autopilot.mSkill = m_skill;
        // The restart comes last, when the forced track and the skill have already been put back.
        GameLink.restartLevel(rules);
    }

    const T_RACE_RULES rules = GetRaceRules();

private:
    // Must stay declared before m_skill, whose initialiser reads the car through it.
    cCar* const   m_car;
    const uint8_t m_skill = m_car->autopilot.mSkill;
};

// Drives the passes one after the other with a single car. Within a pass the skills follow each
// other without a restart, so after the first driver each needs just one lap, which he begins at
// speed. Only a race that ends early makes the car start from the grid again.
class cReferenceRun
{
public:
    cReferenceRun(T_TUNER* tuner, cCar* car, const T_RACE_RULES& rules)
        : m_tuner(tuner), m_car(car), m_rules(rules), m_run("Calculating Reference Times", car)
    {
        for (auto& pass : times.laps)
            for (uint32_t skill = 0; skill < SKILL_COUNT; ++skill)
                pass[skill] = NOT_MEASURED - skill;
    }

    // False when it was cancelled.
    bool RunPass(uint32_t number)
    {
        // Set before Restart, which takes the rules from this pass.
        m_pass = number;
        m_skill = 0;
        Restart();
        while (m_skill < (m_pass < LAP_PASSES ? SKILL_COUNT : 1))
        {
            if (m_run.IsDue() && m_run.ShowCancels(Describe().c_str()))
                return false;
            RunFrame();
        }
        return true;
    }

    T_REFERENCE_TIMES times;

private:
    const T_PASS& Pass() const { return PASSES[m_pass]; }
    bool          IsTimingRace() const { return m_skill == 0 && Pass().raceTime != NO_RACE_TIME; }
    // At least 1 and below ENDLESS, so that the timing is complete before the race could run out:
    // 0 laps are timed as 1, and 120 as 99.
    int32_t       RaceLaps() const { return static_cast<int32_t>(std::clamp<uint32_t>(GameLink.lapsOfMode[Pass().mode], 1, ENDLESS - 1)); }

    void Restart()
    {
        // The other options stay as in the borrowed race; damage alone is decided by the pass.
        const uint32_t others = m_rules.raceOptions & ~RACE_DAMAGE;
        GameLink.restartLevel({.mode        = Pass().mode,
                               .stage       = STAGE_RACE,
                               .laps        = ENDLESS,
                               .difficulty  = Pass().difficulty,
                               .raceOptions = Pass().damage ? others | RACE_DAMAGE : others});
        TunerRestart(m_tuner, m_car);
        m_tuner->active = false;
    }

    void RunFrame()
    {
        // Read before the frame, so that a change shows up after it and TimeLap gets the number of
        // the lap just finished.
        const int32_t lap = m_car->race.mOnLap;
        SetAutoPilotSkill(&m_car->autopilot, m_skill);
        GameLink.runRaceFrame();
        // This skill is given up and keeps its unmeasured time. The next one starts from the grid
        // and drives a first lap that isn't timed, hence one more expected lap. Without a message,
        // a race that is over is simply started again with the same skill.
        if (m_car->resultMessage != RACE_MESSAGE_NONE)
        {
            ++m_expectedLaps;
            ++m_skill;
            Restart();
        }
        else if (IsRaceOverFor(m_car))
            Restart();
        else if (m_car->race.mOnLap != lap)
            TimeLap(lap);
    }

    void TimeLap(int32_t lap)
    {
        const cRaceState& race = m_car->race;
        ++m_lapsDone;
        // The best driver of a timing pass goes the whole race. For the others a lap counts from
        // the second on, as the first includes the standing start.
        if (IsTimingRace())
            TimeRace(lap);
        else if (lap >= FIRST_FLYING_LAP)
            FinishSkill(GetLapTime(&race, race.mLapTimes.count - 1));
    }

    // Called at the end of each lap of the best driver. In a hard race of 5 laps, lap 2 gives the
    // two-lap time, and lap 5 the race time and the best lap, which also becomes his lap time for
    // skill 0.
    void TimeRace(int32_t lap)
    {
        const cRaceState& race = m_car->race;
        const bool        hard = Pass().raceTime == RACE_TIME_HARD;
        if (hard && lap == 2)
            times.races[RACE_TIME_TWO_LAPS] = race.mRaceTime;
        if (lap < RaceLaps())
            return;
        times.races[Pass().raceTime] = race.mRaceTime;
        if (hard)
            times.bestLap = race.mLapBest;
        FinishSkill(race.mLapBest);
    }

    // The next driver takes over a sound car on new, warm tyres.
    void FinishSkill(uint32_t lapTime)
    {
        // The arcade pass has no row, so its lap time is dropped here.
        if (m_pass < LAP_PASSES)
            times.laps[m_pass][m_skill] = lapTime;
        ++m_skill;
        // Without a restart between drivers, damage and wear would otherwise pass on to the next
        // one and slow his lap.
        RepairCar(m_car);
        for (cWheel& wheel : m_car->chassis.wheels)
        {
            wheel.tire.mTd = wheel.tire.TD0;
            wheel.tire.mT  = (wheel.tire.KUSTT.reference + wheel.tire.KCSTT.reference) / 2;
        }
    }

    std::string Describe() const
    {
        // With 64 laps expected, 16 done show 25%; two skills given up make it 66 and 24%. It
        // shows 1% from the start.
        const int   percent = std::max(static_cast<int>(100 * m_lapsDone / m_expectedLaps), 1);
        const char* slow = SpeedInKmh(m_car) < SLOW ? " Slow" : "";
        if (IsTimingRace())
            return FormatText("%s, lap %d/%d\nDone %d%%%s", Pass().name, m_car->race.mOnLap, RaceLaps(), percent, slow);

        char           text[32] = "--'--\"---";
        // The time of the driver before: at skill 3 that of skill 2. Skill 0 finds its own
        // unmeasured entry, and the dashes stay.
        const uint32_t last = times.laps[m_pass][std::max(m_skill, 1u) - 1];
        // The smallest unmeasured value is NOT_MEASURED - (SKILL_COUNT - 1), so this lets through
        // measured times alone.
        if (last <= NOT_MEASURED - SKILL_COUNT)
            FormatRaceTime(text, sizeof(text), static_cast<int32_t>(last));
        return FormatText("Qualif %s, Skill %d %s\nDone %d%%%s", Pass().name, static_cast<int>(m_skill), text, percent, slow);
    }

    T_TUNER*     m_tuner;
    cCar*        m_car;
    T_RACE_RULES m_rules;       // of the race that is borrowed
    cLongRun     m_run;
    uint32_t     m_pass = 0, m_skill = 0;
    uint32_t     m_lapsDone = 0, m_expectedLaps = EXPECTED_LAPS;
};

void WriteLine(t_sList* section, const char* name, std::initializer_list<uint32_t> numbers)
{
    T_SCRIPT_COMMAND_SAVE* line = WriteScriptCommandName(section, name);
    for (const uint32_t number : numbers)
        WriteScriptULong(line, number);
}

bool WriteReferenceTimes(const char* path, const T_REFERENCE_TIMES& times)
{
    t_Script* script = OpenScriptToWrite(path);
    if (!script)
        return false;
    t_sList* section = StartWriteScript(script, "Ref_Times");
    WriteLine(section, "REF_LAP", {0, times.bestLap});
    for (uint32_t race = 0; race < RACE_TIMES; ++race)
        WriteLine(section, "REF_RACE", {race, static_cast<uint32_t>(times.races[race])});
    for (uint32_t pass = 0; pass < LAP_PASSES; ++pass)
        for (uint32_t skill = 0; skill < SKILL_COUNT; ++skill)
            WriteLine(section, "TIME", {pass, skill, times.laps[pass][skill]});
    // The result is taken before the script is removed, as it can't be asked for afterwards.
    const bool saved = FinishWriteScript(script);
    RemoveResource(script);
    return saved;
}
}

// Runs all passes and only then opens the level script, so a cancelled calculation writes nothing
// to it.
T_REFERENCE_RESULT CalculateReferenceTimes(T_TUNER* tuner, cCar* car, const char* levelScript)
{
    if (GameLink.mode == GAME_MODE_CHAMPIONSHIP || !car->autopilot.mainTrack || !GameLink.runRaceFrame || !GameLink.restartLevel)
        return REFERENCE_CANCELLED;
    // Declared before the run and so destroyed after it: the bar is closed and the game's lap
    // callback is back in place before the old race restarts.
    const cBorrowedRace race(car);
    cReferenceRun       run(tuner, car, race.rules);
    for (uint32_t pass = 0; pass < std::size(PASSES); ++pass)
        if (!run.RunPass(pass))
            return REFERENCE_CANCELLED;
    return WriteReferenceTimes(levelScript, run.times) ? REFERENCE_WRITTEN : REFERENCE_NOT_SAVED;
}
