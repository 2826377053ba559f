// What the command line asks of the game, and the race result that an outside launcher reads.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <limits>

constexpr int8_t   NOT_GIVEN = -1;
constexpr uint16_t DEFAULT_SESSION_PORT = 5555;

enum T_RESULT_STATUS : int8_t
{
    RESULT_NONE     = 0,
    RESULT_FINISHED = 1,
    RESULT_OUT      = 2,                    // the race ended otherwise
};

struct T_GAME_OPTIONS
{
    float    soundVolume  = NOT_GIVEN;      // gains, 0 to 1
    float    musicVolume  = NOT_GIVEN;
    float    engineVolume = NOT_GIVEN;
    int8_t   sound        = NOT_GIVEN;      // 0: none
    int8_t   hud          = 1;              // 0: only the start lights
    int8_t   speedUnit    = NOT_GIVEN;      // 1 km/h, 0 mph
    int8_t   style        = NOT_GIVEN;      // T_GAME_STYLE
    uint8_t  interfaceStyle = 0;            // not 0: the home page offers no way out
    char     playerName[64] = {};

    bool     forThisRun   = false;          // by "-CONF": no player keeps what is set here

    // The race
    int8_t   category     = NOT_GIVEN;      // its id
    int8_t   mode         = NOT_GIVEN;      // T_GAME_MODE
    int8_t   track        = NOT_GIVEN;      // positions in the category's lists, from 0
    int8_t   car          = NOT_GIVEN;
    int8_t   skin         = NOT_GIVEN;
    int8_t   laps         = NOT_GIVEN;
    int8_t   computerDrivers = NOT_GIVEN;
    int8_t   difficulty   = NOT_GIVEN;      // 0 easy to 2 hard; above: hard with catch-up
    int8_t   damages      = NOT_GIVEN;
    int8_t   catchUp      = NOT_GIVEN;      // 0: none, as for the next
    int8_t   respawn      = NOT_GIVEN;
    int8_t   checkpoints  = NOT_GIVEN;      // 1: checkpoint racing; the start decides when it isn't given
    int16_t  raceTime     = NOT_GIVEN;      // seconds
    int16_t  carsOnAutopilot = 0;

    // The truck
    int8_t   asr          = NOT_GIVEN;      // levels
    int8_t   abs          = NOT_GIVEN;
    int8_t   esp          = NOT_GIVEN;
    int8_t   asc          = NOT_GIVEN;
    int8_t   agb          = NOT_GIVEN;      // 0: automatic gearbox
    int8_t   act          = NOT_GIVEN;      // 0: automatic clutch
    int8_t   camera       = NOT_GIVEN;      // 0 inside, 1 driver, 2 near behind, 3 far behind
    int8_t   springRate   = NOT_GIVEN;      // of the wheel, percent
    int16_t  motionGain   = NOT_GIVEN;      // of the seat; with two race options in its upper bits
    int16_t  motionSpeed  = NOT_GIVEN;

    // The network
    int8_t   server       = NOT_GIVEN;      // 1: host a race
    int8_t   client       = NOT_GIVEN;      // 1: join one
    int8_t   playerNumber = NOT_GIVEN;
    int8_t   playerCount  = NOT_GIVEN;
    uint32_t clientHost   = 0;              // address, host order
    uint16_t port         = DEFAULT_SESSION_PORT;
    uint16_t managerPort  = 0;              // of the launch manager; 0: there is none
    uint32_t managerAddress = 0;

    // Of the last race
    int8_t   resultStatus = RESULT_NONE;    // T_RESULT_STATUS
    int8_t   resultPlace  = 0;              // from 1
    uint32_t resultFinishTime = 0;          // milliseconds
};
extern T_GAME_OPTIONS GameOptions;

// From a word of the command line. A number that the field can't hold becomes the nearest that it can.
template <class T_FIELD>
void ReadOptionNumber(T_FIELD* field, const char* word)
{
    using T_LIMITS = std::numeric_limits<T_FIELD>;
    *field         = static_cast<T_FIELD>(std::clamp<int64_t>(strtoll(word, nullptr, 10), T_LIMITS::min(), T_LIMITS::max()));
}

// Words that the option at this index takes, itself included; 0 when it isn't the game's. Turns the word into capitals.
uint32_t Game_ParseOption(uint32_t count, char** words, uint32_t index);

// After the start: whether the options ask for a race without any page, and its start. After a false the program should end.
bool Game_WantsDirectStart();
bool Game_DirectStart();
