// What the game decides for its vehicles, and how they call it. Vehicles lie below the game, so these values live here, once:
// the game fills the record at its start and resets it at its end. With the defaults a truck drives without any game.
#pragma once

#include <atomic>
#include <cstdint>

#include "exec/core/table.h"

class cByteReader;
class cByteWriter;
class cCar;
class cSoundBank;
struct APPLICATION_STATE;
struct T_DYNAMICS_SCENE;
struct T_PLAYER;
struct T_TRACK;

// Both tasks change them: use |= and &=, never a read and a write.
enum T_GAME_FLAGS : uint32_t
{
    GAME_PAUSED          = 0x1,
    GAME_UP              = 0x4,         // between the game's start and its stop, also without a level
    GAME_RACE_RUNS       = 0x8,
    GAME_COUNTDOWN       = 0x10,        // the cars are held on the grid
    GAME_SOUNDS_PAUSED   = 0x20,
    GAME_NEW_GHOST       = 0x80,        // this race has beaten the ghost, or there is none
    GAME_REPLAYING       = 0x200,
    GAME_FEEDBACK        = 0x400,       // force feedback and the motion seat act
    GAME_PREPARING       = 0x10000,     // a race is being set up: devices idle, replays do nothing
    GAME_ATTRACT         = 0x40000,     // a replay of the title screen plays; any key leaves it
    GAME_BROWSER_ALIVE   = 0x80000,     // the master browser has answered
    GAME_CAR_EXCHANGED   = 0x100000,    // a network player's car
    GAME_NETWORK         = 0x200000,
    GAME_HOST_FOUND      = 0x400000,    // by the search of a direct start
    GAME_REPLAY_MOVED    = 0x800000,    // the replay's position was changed
};

// The rules of this race; not the options of its player.
enum T_RACE_OPTIONS : uint32_t
{
    RACE_NETWORK_COLLISIONS  = 0x1,
    RACE_RESPAWN             = 0x2,
    RACE_DAMAGE              = 0x4,     // also tyre wear, overheating and misfires
    RACE_ELIMINATION         = 0x8,     // a car's race result ends its race
    RACE_SHARED              = 0x10,    // a network race: only people have a place
    RACE_ALTERNATE_TRACKS    = 0x100,
    RACE_COLLISION_VIBRATION = 0x200,
    RACE_PARK_SEAT_AT_END    = 0x400,   // of a venue's race,
    RACE_PARK_SEAT_AT_TIME   = 0x800,   // and when the paid time is up
    RACE_DRIVERS_WAIT        = 0x1000,  // computer drivers, for a player who falls behind; else AI_CATCHUP decides
    RACE_SEAT_OPTIONS        = RACE_PARK_SEAT_AT_END | RACE_PARK_SEAT_AT_TIME,
};

// Players' files, replays, datagrams and the game script hold these numbers: a new mode goes to the end. Beside its rules, in
// game/race/race_setup.cpp and IsRaceMode, it needs a name in "Game.table", its place on the page "Race" (OfferedModes), its points
// (Game_ScoreItemList), and its number behind MODES in "HVN.ini".
enum T_GAME_MODE : uint16_t
{
    GAME_MODE_FREE_DRIVE,
    GAME_MODE_RACE,             // rolling start: the autopilot drives up to the line
    GAME_MODE_ARCADE,
    GAME_MODE_DUEL,             // starts as a race
    GAME_MODE_CHAMPIONSHIP,
    GAME_MODE_TIME_TRIAL,
    GAME_MODE_RATED,            // these two change the rating and give no score
    GAME_MODE_RATED2,
    GAME_MODE_NETWORK,
    GAME_MODE_REPLAY,
    GAME_MODE_NO_RACE,
    GAME_MODE_AUTOPILOT,        // nobody drives
};
constexpr uint32_t GAME_MODES = GAME_MODE_AUTOPILOT + 1;

// The last lap ends such a race, and its results are kept.
constexpr bool IsRaceMode(T_GAME_MODE mode)
{
    return mode >= GAME_MODE_RACE && mode <= GAME_MODE_NETWORK;
}

enum T_RUN_STAGE : uint16_t
{
    STAGE_PREVIEW,              // behind the menus
    STAGE_DEMONSTRATION,
    STAGE_FREE_RUN,
    STAGE_QUALIFYING,
    STAGE_RACE,
};

// All that a step of the race reads beside the state of its world: what is played again under other rules goes another way.
struct T_RACE_RULES
{
    T_GAME_MODE mode;
    T_RUN_STAGE stage;
    uint16_t    laps;
    uint16_t    difficulty;
    uint32_t    raceOptions;
    uint8_t     autoRespawn;
    bool        checkpointRacing;
};

// Why no car reads its controls.
enum T_INPUT_HOLD : uint32_t
{
    HOLD_CHAT = 0x1,            // a chat line is open
    HOLD_TOOL = 0x2,            // the keys go to a text field or a question
};

constexpr uint32_t FRAME_PERIOD = 16;       // milliseconds that the race's clocks count for a step of 1/60 s

struct T_COUNTDOWN
{
    uint16_t CountDownCount;        // the step, 0 to 20
    uint16_t CountDownOn;
    uint32_t CountDownCounter;      // milliseconds spent in the step
    uint8_t  lights[8];             // 0 off, 1 red, 2 green
};

// A player's choices. The levels go from 0 (off) to 2.
struct T_DRIVING_HELPS
{
    uint8_t abs, asr, esp, asc;
    bool    automaticGearbox;
    bool    automaticClutch;
};

constexpr uint32_t SKILL_COUNT = 16;

// How fast computer drivers go: the game script's values. Its percentages are fractions here.
struct T_DRIVER_SETTINGS
{
    float skills[SKILL_COUNT] = {};     // AI_SKILL: where each skill stands between the best driver (0) and the worst (1)
    float bestEasy = 1;                 // BEST_EASY_COEF: share of the track's speeds; for the best in a hard race it is 1
    float worstEasy = 1;                // WORST_EASY_COEF
    float worstHard = 1;                // WORST_HARD_COEF
    float globalSkill = -1;             // GLOBAL_SKILL: from 0 (hard) to 1 (easy) for all races; below 0 the difficulty decides
    float catchUpDistance = 0;          // AI_CATCHUP: so many metres ahead of the player they begin to ease off,
    float catchUpFactor = 0;            // by this for each metre, whatever the difficulty; 0 is off
    float fallBackDistance = 0;         // AI_FINISH_LINE_FALLBACK: in the race's last so many metres they ease off further,
    float fallBackFactor = 0;           // by up to this
};

// How far a network race has come, as its host announces it.
enum T_NETWORK_STAGE : uint32_t
{
    NETWORK_PREVIEW,
    NETWORK_RACING,
    NETWORK_DEADLINE,           // the first car has finished
    NETWORK_STARTING,
    NETWORK_RACE_OVER,
    NETWORK_FREE_RUN,           // or qualifying
};

// In a network race, time runs a little faster for a player who has fallen behind.
struct T_HUMAN_CATCH_UP
{
    float maximum;      // seconds added to a substep: the script's percentage of SUBSTEP_TIME. 0 for no catch-up
    float start;        // metres behind the leader at which it begins
    float range;        // metres more until it is full
    float riseRate;     // share of the difference that a substep makes up, as the next
    float fallRate;
};

// What instruments may show of the game, beside their car.
struct T_SHOWN_RACE
{
    float    frame;                 // steps since the race's start
    uint32_t sessionTimeLeft;       // milliseconds of a limited play time
    int32_t  resultCounter;         // steps since the race was over
    uint16_t worldCamera;           // number of the level's camera in use; 0 for none
};

// What one task writes and the other reads without a lock is atomic.
struct T_GAME_LINK
{
    // --- The race
    std::atomic<uint32_t> flags{GAME_RACE_RUNS};    // T_GAME_FLAGS
    std::atomic<uint32_t> raceOptions{0};           // T_RACE_OPTIONS
    std::atomic<uint32_t> stepsPerFrame{1};         // up to 16 while a replay plays
    std::atomic<uint32_t> inputHold{0};             // T_INPUT_HOLD
    T_GAME_MODE           mode  = GAME_MODE_FREE_DRIVE;
    T_RUN_STAGE           stage = STAGE_FREE_RUN;
    T_COUNTDOWN           countdown{};
    T_DYNAMICS_SCENE*     raceWorld  = nullptr;
    T_DYNAMICS_SCENE*     storeWorld = nullptr;     // the cars that are loaded and don't race
    APPLICATION_STATE*    application = nullptr;    // in whose folder the vehicles' files lie

    // --- Driving: engines, drivetrain, chassis
    int32_t  misfireSeed       = 0x1234;            // of the only random numbers that a car's physics draws
    float    jetInertiaFactor  = 1.0f;
    float    driveTorqueFactor = 1.0f;              // for players
    bool     countdownApplies  = false;             // this race starts with one

    // --- Controls, force feedback and the seat
    std::atomic<T_PLAYER*> localPlayer{nullptr};    // whose car drives the wheel's forces
    int32_t boostDuration     = 0;                  // substeps of full power that a press of "Boost" gives
    float   respawnSpeedLimit = 40;                 // km/h below which the respawn key works
    float   springFactor      = 1.0f;               // of the wheel's centring spring

    // --- What is seen and heard
    std::atomic<float> volume{1.0f};                // of all that the cars sound, 0 to 1
    std::atomic<bool>  tyreMarks{true};
    uint32_t           particleBudget = 60;         // bursts of one kind that may live at once; 0: no particles from the ground
    cSoundBank*        rollSounds = nullptr;        // of the surfaces, which each car copies; any may be null
    cSoundBank*        slipSounds = nullptr;
    cSoundBank*        hitSounds = nullptr;
    T_SHOWN_RACE       shown{};                     // the display task's

    // --- Computer drivers
    T_TABLE_OF<T_TRACK>* tracks = nullptr;      // the level's, and null without one
    T_DRIVER_SETTINGS    drivers;
    uint32_t             difficulty = 100;      // percent: 50 easy, 75 medium, 100 hard
    uint32_t             laps = 3;              // of this race
    uint32_t             lapsOfMode[GAME_MODES] = {};
    uint32_t             autoRespawn = 0;       // 1 puts back who has left the track for good, 2 also who is slow or turns round; 0 is off
    float                progression = 1;       // below 1, the hardest races are easier
    uint32_t             trafficCounter = 0;    // traffic that fell behind comes back 30 m further ahead for each
    int32_t              forcedTrack = -1;      // index of the only alternate track that is taken, and then always
    bool                 hostsRace = false;     // of a network race: this program moves the traffic

    // --- Laps, checkpoints and results
    bool                  checkpointRacing = false;     // a local car is out when its time to the next checkpoint is up
    uint32_t              checkpointAdd = 0;            // milliseconds more at each checkpoint of an easy race
    bool                  shadowZones = false;          // the local player wants to see them
    float                 shootIA = 0.0f;               // by this share a player's car hits a computer driver's harder than it is hit
    T_HUMAN_CATCH_UP      humanCatchUp{};
    std::atomic<uint32_t> racingCars{0};                // that aren't out; counted for a local player's place
    std::atomic<uint32_t> game_over{0};                 // the result with which the local cars are out; 0 while one races
    std::atomic<uint32_t> networkStage{0};              // T_NETWORK_STAGE
    void (*playRaceSound)(uint32_t sound) = nullptr;    // these may be null; a number of the game's sounds
    void (*onLap)(cCar* car) = nullptr;                 // completed by a local car
    void (*onTimeOut)(cCar* car) = nullptr;
    void (*onReplayFinish)(cCar* car) = nullptr;        // it has done its laps again, and the autopilot takes it as it did then
    void (*reportTimeGain)(uint32_t checkpointBit, uint32_t timeLeft) = nullptr;    // to a network race; bit 0: the lap line

    // --- Replays
    T_GAME_MODE recordedMode = GAME_MODE_FREE_DRIVE;    // of the race that a saved replay shows
    uint32_t (*gameStateSize)() = nullptr;              // the game's part of a snapshot; all three or none
    void (*saveGameState)(cByteWriter& stream) = nullptr;
    void (*loadGameState)(cByteReader& stream) = nullptr;

    // --- Calls into the game. Any may be null.
    void (*playerOut)(T_PLAYER* player) = nullptr;
    void (*reportRaceOver)(uint32_t message) = nullptr;                 // of a local player, to the others of a network race
    void (*carFreed)(T_PLAYER* player, const cCar* car) = nullptr;      // a player who still points to it forgets it
    T_DRIVING_HELPS (*drivingHelpsOf)(const T_PLAYER* player) = nullptr;
    void (*carPlaced)(cCar* car) = nullptr;         // put elsewhere, perhaps by the control task: its views must be set up anew
    void (*switchToAutopilot)(T_PLAYER* player, bool reset) = nullptr;
    void (*runRaceFrame)() = nullptr;               // one control frame, without waiting or drawing
    void (*restartLevel)(const T_RACE_RULES& rules) = nullptr;      // at once, and nothing is booked
};
extern T_GAME_LINK GameLink;

void ResetGameLink();

inline bool HasGameFlag(uint32_t flags) { return (GameLink.flags.load(std::memory_order_relaxed) & flags) != 0; }
inline bool HasRaceOption(uint32_t options) { return (GameLink.raceOptions.load(std::memory_order_relaxed) & options) != 0; }

void SetRaceOptions(uint32_t options, bool on);

// The mode by whose rules the cars drive: a saved replay must repeat those of its race.
inline T_GAME_MODE GetDrivingRules() { return GameLink.mode == GAME_MODE_REPLAY ? GameLink.recordedMode : GameLink.mode; }

T_RACE_RULES GetRaceRules();
void         SetRaceRules(const T_RACE_RULES& rules);       // the mode stays GAME_MODE_REPLAY when it is that
