// Zell, the older front end: other pages over the same game core, which keeps the players, the levels and the race.
//
//     entry       start, stop and the windows' messages        store       what only Zell keeps
//     race        from its choices to the core's race          tuning      its sliders on a truck
//     drivers     its hundred computer drivers                 lobby       the session before a network race
//     switches    what its options do to the core              pages/      what is shown, on the game's page frame
//
// All of it runs on the display task.
#pragma once

#include <memory>
#include <optional>
#include <utility>

#include "game/frontend/pages.h"
#include "game/game_options.h"
#include "plugins/zell/lobby.h"
#include "plugins/zell/pages/look.h"
#include "plugins/zell/store.h"
#include "plugins/zell/texts.h"
#include "plugins/zell/tuning.h"
#include "tools/frame/texts.h"

struct T_3D_CONTEXT;

namespace zell
{
constexpr char TITLE[] = "Zell Demo";

struct T_PAGE_STATE
{
    std::string design = "Default";     // the section of the interface's script that is in use
    int32_t     tab = 0, pauseTab = 0;
    void      (*leaveTab)(cMenuPage& page) = nullptr;
    uint32_t    slot = 0;               // of the local player whom the pages edit
    T_BEST_TIME shownTimes{};           // level, laps and play mode of the best times
    std::string sessionName = "New Game";

    std::optional<uint32_t> screenMode; // chosen on the video tab, until that is left
    uint32_t                brightSince = 0;        // milliseconds, when the last fade began

    std::map<const t_Window*, T_DECORATION> decorations;        // of the open pages, hidden ones too
};

// From the start to the stop.
struct T_ZELL
{
    T_GAME_OPTIONS commandLine = GameOptions;       // its switches change them until it stops
    cTexts         texts{"Zell"};
    cIcons         icons;
    T_STORE        store = LoadStore();
    T_PAGE_STATE   pages;
    cTuner         tuner;
    std::map<const T_3D_CONTEXT*, float> viewRanges;    // metres, as the cameras of the loaded trucks had them
    cLobby         lobby;
    t_Handler*     lobbyHandler = nullptr;
    bool           hasRaced     = false;            // since the last page
    bool           isCounted    = false;            // the run, in the lists of drivers and times
    T_TIMEUNIT     sinceFinish{};                   // on the clock of the race
};
extern std::unique_ptr<T_ZELL> Zell;

inline const char* Say(T_TEXT text) { return Zell->texts[text]; }
inline T_DRIVER&   DriverOf(const T_PLAYER* player) { return Zell->store.drivers[player->name]; }
inline T_CHOICES&  ChoicesOf(const T_PLAYER* player) { return DriverOf(player).choices; }
inline T_TUNING&   TuningOf(const T_PLAYER* player) { return DriverOf(player).tunings[TextOf(player->categoryConfig->car)]; }
inline bool        HasSwitch(T_SWITCH bit) { return ChoicesOf(Game_LocalPlayer())[CHOICE_SWITCHES] & bit; }

void ZellCreateAiPlayers();

// --- race.cpp
void SetLocalPlayers(uint32_t count);       // fills that many slots, in the first player's category
void ApplyGamma();
void TuneCar(const T_PLAYER* player);       // nothing while he has none
void ZellBeginRace(bool quick);             // quick: against opponents, whatever his mode
void BeginNetworkRace();                    // with the players of the lobby
void CountFinishedRace();
void ForgetCars();
void SaveZell();                            // a failure is shown as a notice

// --- switches.cpp: the first player's, handed to the core
void  ApplySwitches();
void  ApplyToLevel();                       // at every run of a race
void  ApplyGraphics();
void  ApplyViewRange();
void  ApplyVolumes();
void  ApplyExtras();
bool  HasUnfairExtras();                    // such a race counts for no record
float GripOfTyres();                        // as a share of the usual
}
