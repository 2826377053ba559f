// What the session needs of the game above it, which a venue's launch manager asks and commands through it.
// The game fills the record at its start and clears it at its end. All calls come from the pump, outside the session's lock.
#pragma once

#include <cstdint>

// As the launch manager is told.
enum T_GAME_STATUS : uint8_t
{
    GAME_STATUS_IDLE    = 0,
    GAME_STATUS_LOADING = 1,    // the session knows this one itself
    GAME_STATUS_RACING  = 2,
    GAME_STATUS_VIEWING = 3,    // a race runs, in a view mode other than 0
};

// What a launch manager may change during a race, and what the value means.
enum T_LAUNCH_OPTION : uint32_t
{
    LAUNCH_OPTION_GAME_MODE,
    LAUNCH_OPTION_LAPS,                 // one less than the laps
    LAUNCH_OPTION_COMPUTER_DRIVERS,
    LAUNCH_OPTION_DIFFICULTY,           // 0 to 3
    LAUNCH_OPTION_UNUSED,
    LAUNCH_OPTION_DAMAGE,               // 0 off
    LAUNCH_OPTION_RESPAWN,              // 0 off
    LAUNCH_OPTION_GEARBOX,              // 0 automatic
    LAUNCH_OPTION_CLUTCH,               // 0 automatic
    LAUNCH_OPTION_ASR,
    LAUNCH_OPTION_ABS,
    LAUNCH_OPTION_ESP,
    LAUNCH_OPTION_ASC,
    LAUNCH_OPTION_CAMERA,               // among the car's views
    LAUNCH_OPTION_SEAT_LEVEL,           // the two masks below
    LAUNCH_OPTION_SEAT_SPEED,
    LAUNCH_OPTION_COUNT,
};
constexpr uint32_t SEAT_OPTION_LEVEL   = 0xFF;      // never above SEAT_LEVEL_MAX when it reaches the game
constexpr uint32_t SEAT_OPTION_PARKING = 0xC00;
constexpr uint32_t SEAT_LEVEL_MAX      = 10;

// The defaults are a program without a game.
struct T_SESSION_LINK
{
    uint32_t remoteAddress = 0;         // of the launch manager that started the game ("-REMOTE")

    T_GAME_STATUS (*status)()   = [] { return GAME_STATUS_IDLE; };
    uint32_t (*playTimeLeft)()  = [] { return 0u; };        // milliseconds
    bool (*hasLocalPlayer)()    = [] { return false; };

    void (*quit)()              = [] {};
    void (*togglePause)()       = [] {};                    // called only while a race runs

    // --- Called only while there is a local player
    void (*abandon)()           = [] {};
    void (*forceAutopilot)()    = [] {};
    void (*restart)()           = [] {};                    // and play time is left
    void (*setPlayTimeLeft)(uint32_t milliseconds)                = [](uint32_t) {};
    void (*setRaceOption)(T_LAUNCH_OPTION option, uint32_t value) = [](T_LAUNCH_OPTION, uint32_t) {};      // and a race runs
};
inline T_SESSION_LINK SessionLink;
