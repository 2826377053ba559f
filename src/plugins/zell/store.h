// What Zell keeps beside the core's players and records: the choices that only its pages have, its best times and its standings.
// Everybody is known by his name.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace zell
{
struct T_RANGE
{
    int32_t least, most, usual;
};

enum T_ZELL_MODE : int32_t { MODE_ALONE, MODE_RACE, MODE_CHASE };
enum T_PLAY_MODE : int32_t { PLAY_PURE, PLAY_SWEET, PLAY_WILD };       // no page starts a wild race

enum T_CHOICE : uint32_t
{
    CHOICE_MODE, CHOICE_PLAY_MODE, CHOICE_GHOST, CHOICE_LAPS, CHOICE_OPPONENTS, CHOICE_SKILL, CHOICE_VIEW_RANGE, CHOICE_AUDIO_SWITCH,
    CHOICE_EXTRAS, CHOICE_SWITCHES, CHOICES,
};

// Bits of CHOICE_SWITCHES and CHOICE_EXTRAS that have an effect. They are not the core's: see switches.cpp.
enum T_SWITCH : int32_t
{
    SWITCH_SHOW_AXES        = 0x1,
    SWITCH_TASK_BAR         = 0x2,
    SWITCH_CONFIRM_QUIT     = 0x4,
    SWITCH_SHOW_SHAPES      = 0x8,
    SWITCH_START_PAUSED     = 0x10,
    SWITCH_WIRE_FRAME       = 0x20,
    SWITCH_SHOW_FORCES      = 0x80,
    SWITCH_SHOW_BOUNDS      = 0x100,
    SWITCH_NO_HUD           = 0x200,
    SWITCH_AUTOPILOT        = 0x800,
    SWITCH_FRAMED_WINDOWS   = 0x1000,
    SWITCH_QUICK_ATTRACT    = 0x2000,
    SWITCH_KEEP_TRUCKS      = 0x4000,
    SWITCH_SPLASH           = 0x8000,
    SWITCH_STAY_OFF         = 0x20000,      // trucks that left the track or overturned
    SWITCH_NO_DUST          = 0x40000,
    SWITCH_NO_TYRE_MARKS    = 0x80000,
    SWITCH_NO_MIRRORS       = 0x100000,
    SWITCH_NO_END_SCREEN    = 0x200000,
    SWITCH_KEEP_MUSIC       = 0x400000,     // no page changes its volume
    SWITCH_STILL_BACKGROUND = 0x800000,
    SWITCH_NO_COUNTDOWN     = 0x1000000,
};

enum T_EXTRA : int32_t
{
    EXTRA_NO_RESPAWN  = 0x1,
    EXTRA_TURBO       = 0x200,
    EXTRA_SUPER_GRIP  = 0x800,
};

inline constexpr T_RANGE CHOICE_RANGES[CHOICES] = {
    {MODE_ALONE, MODE_CHASE, MODE_RACE}, {PLAY_PURE, PLAY_SWEET, PLAY_PURE}, {0, 1, 0}, {0, 40, 3}, {0, 60, 5}, {1, 128, 64},
    {0, 4000, 4000}, {0, 1, 1}, {0, INT32_MAX, 0}, {0, INT32_MAX, SWITCH_SPLASH}};

// Positions of the sliders that tune a truck. The usual one stands for the value of its script.
enum T_TUNE : uint32_t { TUNE_HEIGHT, TUNE_BRAKES, TUNE_DAMPERS, TUNE_FINAL_RATIO, TUNE_FIRST_GEAR, TUNES = TUNE_FIRST_GEAR + 6 };
constexpr T_RANGE GEAR_RANGE = {0, 1000, 500};
inline constexpr T_RANGE TUNE_RANGES[TUNES] = {{0, 200, 100}, {0, 128, 64}, {0, 100, 50}, {0, 200, 100},
                                               GEAR_RANGE, GEAR_RANGE, GEAR_RANGE, GEAR_RANGE, GEAR_RANGE, GEAR_RANGE};

constexpr T_RANGE GAMMA_RANGE = {1, 40, 10};        // tenths
inline constexpr T_RANGE GAMMA_RANGES[3] = {GAMMA_RANGE, GAMMA_RANGE, GAMMA_RANGE};

// Numbers that start at the usual values of their ranges.
template <const auto& RANGES>
struct T_VALUES : std::array<int32_t, std::size(RANGES)>
{
    T_VALUES()
    {
        for (size_t i = 0; i < this->size(); ++i)
            (*this)[i] = RANGES[i].usual;
    }
};
using T_CHOICES = T_VALUES<CHOICE_RANGES>;
using T_TUNING  = T_VALUES<TUNE_RANGES>;

struct T_COUNTERS
{
    uint32_t races = 0, wins = 0, points = 0;
};

struct T_DRIVER
{
    T_CHOICES                         choices;
    std::map<std::string, T_TUNING>   tunings;      // by truck
    std::map<std::string, T_COUNTERS> counters;     // by category
};

struct T_BEST_TIME
{
    std::string level, driver;
    uint32_t    time;           // milliseconds, of the whole race
    uint32_t    playMode;       // T_PLAY_MODE
    uint32_t    laps;
};

struct T_STORE
{
    T_VALUES<GAMMA_RANGES>          gamma;          // red, green, blue
    std::map<std::string, T_DRIVER> drivers;
    std::vector<T_BEST_TIME>        bestTimes;      // the fastest first
    std::string                     controls;       // the script of the controllers that a new player gets; empty: the present one

    void AddTime(const T_BEST_TIME& time);          // a driver keeps only his best of each kind of race
    void Rename(const std::string& driver, const std::string& name);
};

T_STORE LoadStore();                    // a damaged one is kept, and gives an empty one
bool    SaveStore(const T_STORE& store);
}
