// The game's start and stop, and what holds between them. A front end fills a T_GAMEINIT and calls Game_InitSystem from its
// application's open function; the core reaches pages through that record alone.
#pragma once

#include <atomic>
#include <cstdint>

#include "exec/language/language.h"
#include "game/system/game_config.h"
#include "game/system/game_script.h"
#include "intuition/window/message.h"
#include "network/session/game_description.h"

struct APPLICATION_STATE;
struct T_CREATE_APPLICATION;
struct T_MENU_PAGE;

// What the core tells the front end about a race, beside the messages of the race's windows.
enum T_GAME_MESSAGE : uint32_t
{
    GAME_MSG_LEVEL_PREPARED = 0x801C,       // with the game window
    GAME_MSG_RUN_BEGINS     = 0x801D,       // the pages should close
    GAME_MSG_RACE_BOOKED    = 0x8020,
};

constexpr size_t SERVER_ADDRESS_SIZE = 64;

// The pages and every function but windowMessage may be null.
struct T_GAMEINIT
{
    const char*     title;                  // of the game window
    const char*     configName;             // of the two tool setups
    const char*     recordsName;
    const char*     gameScript;             // below "Resources\Scripts"
    const char*     autopilots;             // the table of computer drivers beside it, without its extension; may be null
    t_WindowMessage windowMessage;          // of the game window; calls Game_KillSystem at ACT_TERMINATE
    t_WindowMessage gameControl;            // gets the keys of the race's windows, and T_GAME_MESSAGE
    const T_MENU_PAGE* const* pages;        // ends with null
    void          (*openHomePage)();        // a level was left, or could not be built
    void          (*openResults)(t_Window* raceWindow);     // the page over a race: before it, paused, or after it
    uint16_t        versionMajor;           // a stored configuration of another version is dropped
    uint16_t        versionMinor;
    uint32_t        defaultCategory;        // of a new local player
    char            masterBrowser[SERVER_ADDRESS_SIZE];
    uint16_t        masterBrowserPort;
    T_MOTION_SETTINGS motion;               // of a new configuration
};

enum T_GAME_STYLE : uint8_t
{
    STYLE_PURE  = 0,
    STYLE_VENUE = 1,                        // no records, no profiles; leaving the race ends the program
};

enum T_EXIT_REQUEST : uint8_t
{
    EXIT_GAME        = 0x1,
    EXIT_END_SCREENS = 0x2,
    EXIT_SAVE        = 0x4,                 // without it nothing of this run is saved
    EXIT_RELAUNCH    = 0x8,                 // alone: no exit, the level is loaded anew
};

struct T_GAME_SYSTEM
{
    T_GAMEINIT           init;
    T_GAME_CONFIG        config;
    T_TOOL_SETUP*        configSetup;       // where it is stored
    T_GAME_SCRIPT        script;
    T_MTEXT              countries;
    t_Window*            window;            // the game window: parent of pages and of the race's windows
    t_Handler*           displayHandler;    // "Game Display"
    t_Handler*           quitHandler;       // "Game Quit"
    T_GAME_STYLE         style;
    bool                 directStart;       // the command line has chosen a car or a track
    bool                 isFramed;          // its windows, as the player's option was at the start
    CMBGameDesc5         foundGame;         // of a direct start's search; the session's listener sets it, and GAME_HOST_FOUND
    bool                 isOpen;            // from Game_InitSystem to Game_KillSystem
    bool                 closing;           // no page opens any more
    std::atomic<uint8_t> exitRequest;       // T_EXIT_REQUEST; "Game Quit" carries it out
};

void      Game_DefaultGameInit(T_GAMEINIT* init);

// Null when it can't start, or when a game is open already: that one comes to the front.
t_Window* Game_InitSystem(T_CREATE_APPLICATION* create, const T_GAMEINIT* init);
void      Game_KillSystem();                // also in mid-race; closes the game window

uint8_t Game_RequestExit(bool endScreens, bool save);

// Clears the bits when all of them are set, else sets them. Whether they are set now.
bool Game_ChangeAndSet(uint32_t* word, uint32_t bits);

const char* Game_GetCountryName(uint32_t number);       // in the current language; null beyond the table

// --- Files of the game's own folder. Good until the thread's next call.
const char* Game_GetFolder(const char* folder);         // "Resources\Ghosts" gives its full path, ending in "\"
t_Script*   Game_OpenScript(const char* name);          // below "Resources\Scripts", with its extension; null when it is missing

// Off also lets go of the wheels; on counts as off in a replay and after the local player's finish.
void Game_SetMotionSeatActive(bool on);

// Keeps the control handlers from running while it lives, without holding up the control task.
class cControlPause
{
public:
    cControlPause();
    ~cControlPause();
    cControlPause(const cControlPause&) = delete;
    cControlPause& operator=(const cControlPause&) = delete;

private:
    bool m_ran;
};

// Textures that are opened while it lives leave out the levels that are larger than the local player wants them.
class cTextureSizeLimit
{
public:
    cTextureSizeLimit();
    ~cTextureSizeLimit();
    cTextureSizeLimit(const cTextureSizeLimit&) = delete;
    cTextureSizeLimit& operator=(const cTextureSizeLimit&) = delete;

private:
    uint32_t m_before;
};
