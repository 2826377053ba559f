// The running race: its clocks, what the control task asks of the display task, its order and its results.
// Laps, the countdown, the run stage and game_over are in GameLink, since the cars read them.
#pragma once

#include <atomic>
#include <cstdint>

#include "game/race/actions.h"
#include "game/race/booking.h"
#include "game/race/control_frame.h"
#include "game/race/countdown.h"
#include "game/race/pause.h"
#include "game/race/race_events.h"
#include "game/race/race_order.h"
#include "game/race/race_result.h"
#include "game/race/race_setup.h"
#include "game/race/race_start.h"
#include "game/race/series.h"
#include "game/race/tasks.h"
#include "game/system/game_config.h"

// What the results page has to tell.
struct T_REWARD_NOTICES
{
    bool podium;
    bool reward;                // of the level
    bool championshipWon;
    bool championshipReward;
};

// What a network race does beside the rules of every race. Each is called only while GAME_NETWORK is set.
struct T_NETWORK_RACE
{
    void (*prepareRun)();                       // before every set-up: who takes part, and from where
    void (*announceStart)();                    // after it
    void (*endRace)();                          // the host, when the deadline has run out
    void (*sendPointsTable)();                  // the host, after a player has left
    void (*voteForRestart)(uint32_t action);    // proposes the action, or agrees to the vote that runs
    void (*withdrawVote)(T_PLAYER* player);
};

// How far a run is. It only moves forward: the next run begins anew.
enum T_RACE_PHASE : uint8_t
{
    PHASE_RUNNING,          // also on the grid
    PHASE_OUT,              // all who race here are out, and have been shown the results so far
    PHASE_ENDED,            // nobody here races any more: "Game Display" shows the results, once no chat line is open
    PHASE_RESULTS,          // they have been shown
    PHASE_PARKED,           // at a venue, a moment later: the seat has come to rest
    PHASE_BOOKED,           // counted and stored; also before the first run
};

constexpr uint32_t NO_RECORD_TIME = 0xFFFFFFFF;
constexpr int32_t  LOADING_TIME   = 30'000;         // milliseconds for which a start waits for a player who isn't ready

struct T_GAME_RACE
{
    T_RACE_SETUP setup;             // of the loaded level, and at home of the race before

    T_GAME_TASK* mainTask;
    T_GAME_TASK* preMainTask;

    // --- Clocks, in milliseconds unless they count frames
    std::atomic<uint32_t> clock;            // since the start; stands in the pause of a local race
    std::atomic<uint32_t> frameCounter;
    std::atomic<uint32_t> startFrame;       // in which the cars went; 0 before that, and without a countdown
    std::atomic<uint32_t> time_left;        // of a level with a time limit
    std::atomic<uint32_t> narrow_screen;    // frames since game_over was set
    std::atomic<uint32_t> endTime;          // grows for each local car that has finished
    std::atomic<int32_t>  deadlineTimer;    // these three count down: for the last drivers of a network race,
    std::atomic<int32_t>  loadingTimer;     // for the players who still load,
    std::atomic<int32_t>  startTimer;       // and to the start of a server's race
    std::atomic<bool>     game_won;         // running out of time_left doesn't end the race

    // --- Requests to the display task
    std::atomic<T_PENDING_ACTION> pendingAction;
    std::atomic<bool>             pauseMenuRequested;
    std::atomic<uint32_t>         finishViewsRequested;     // bit n: the player of slot n has finished
    std::atomic<bool>             outViewRequested;

    // --- Order and results
    std::atomic<T_RACE_PHASE> phase{PHASE_BOOKED};
    T_RACE_ORDER          order;
    T_SERIES              series;
    T_MEDAL_TIMES         medalTimes;       // set with the level
    T_RACE_RESULT         lastResult;       // of the local player who finished last
    T_REWARD_NOTICES      notices;
    uint32_t              countedRuns;      // bit n: the player of slot n has finished or is out, and his series has yet to count it
    int32_t               autopilotLap;     // the last in which the computer drove for somebody here: no record
    std::atomic<uint32_t> recordLap;        // milliseconds or NO_RECORD_TIME: the level's record,
    std::atomic<uint32_t> playerRecords[LOCAL_SLOTS];   // and that of each slot's player
    T_RACE_RESULT         pendingLaps[LOCAL_SLOTS];     // each slot's best lap, stored when the race is booked; time 0 for none
    uint32_t              racesRun;         // on this level

    const T_NETWORK_RACE* network;          // null offline
};
