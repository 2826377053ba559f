// What Kortal keeps from one session to the next: the block of the setup "AppKortal".
#pragma once

#include <array>

#include "tools/frame/record.h"

// Also their numbers in the setup.
enum T_KORTAL_WINDOW : uint16_t
{
    KORTAL_COUNTERS = 1, KORTAL_TIMES, KORTAL_VALUES, KORTAL_DEVICES, KORTAL_VERSIONS, KORTAL_MEMORY, KORTAL_SOUND,
};

// Where a time is read. Stored: the numbers are fixed.
enum T_TIME_SOURCE : uint16_t
{
    TIME_OF_WINDOW_PART, TIME_OF_DISPLAY_HANDLER, TIME_OF_USER, TIME_OF_WINDOW, TIME_OF_CONTROL_HANDLER, TIME_SOURCES,
};

// A graph knows its source by names alone: what it watches may go and come back.
struct T_GRAPH_SPEC
{
    std::string first;              // a counter's or a value's name; of a time its window's or list's
    std::string second = {};
    uint32_t    colour = 0;         // 0x00BBGGRR
    uint32_t    divider = 5;        // frames without a sample
    uint16_t    history = 64;       // samples
    uint16_t    source = 0;         // T_TIME_SOURCE
    int32_t     minimum = 0, maximum = 0;       // both 0: the scale follows the values

    bool HasSourceOf(const T_GRAPH_SPEC& other) const { return first == other.first && second == other.second && source == other.source; }
};

struct T_GRAPH_SET
{
    uint32_t                  flags = 7;        // T_GRAPH_DISPLAY
    uint32_t                  spare = 15;       // only kept
    std::vector<T_GRAPH_SPEC> graphs;
};

enum T_SOUND_WINDOW_FLAGS : uint32_t
{
    SOUND_LIVE = 0x1, SOUND_SOLID = 0x2, SOUND_SPECTRUM = 0x4, SOUND_FALLING = 0x8,
};

struct T_DRAW_COUNTER
{
    const char*     name;
    const char*     shortName;
    const uint32_t* value;
    uint32_t        colour;         // at first
};
extern const std::array<T_DRAW_COUNTER, 12> DRAW_COUNTERS;

struct T_KORTAL_SETTINGS
{
    T_KORTAL_SETTINGS();

    void Read(cByteReader reader);      // a damaged block leaves the defaults
    void Write(cRecordWriter& writer) const;

    T_GRAPH_SET&              SetOf(uint16_t window) { return sets[window - KORTAL_COUNTERS]; }
    T_GRAPH_SET               sets[3];
    std::vector<T_GRAPH_SPEC> counters;         // the look of each, also while it isn't graphed
    uint32_t                  pool = 0, block = 0, mapLine = 0;     // of the memory explorer
    uint32_t                  soundFlags = 0;   // T_SOUND_WINDOW_FLAGS
    int16_t                   windowParameter = 0;
    uint16_t                  windowKind = 0;
};
