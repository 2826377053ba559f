// Zell's pages, and what they are made of. Most are sets of tabs: the first row turns from one tab to the next.
#pragma once

#include "intuition/gadget/gadget_type.h"
#include "picasso/raster/colour.h"
#include "picasso/text/font.h"
#include "plugins/zell/pages/look.h"
#include "plugins/zell/zell.h"

namespace zell
{
extern const T_MENU_PAGE Home, GamePages, NetworkPages, OptionsPages, PausePages, PlayersPages, BestTimesPages, Languages, Credits, Tools;

enum T_ZELL_PAGE_ID : uint32_t
{
    ID_HOME = 4096, ID_GAME, ID_NETWORK, ID_LANGUAGES = 4100, ID_OPTIONS, ID_PLAYERS, ID_BEST_TIMES, ID_CREDITS = 4105, ID_PAUSE = 4107,
};

void ZellHomePage();
bool MayQuit();                         // asks, when the player wants to be asked
bool CanReplay();
void FollowLobby(t_Handler* handler);

// --- The frame
constexpr uint32_t OWN_TITLE = 0xFFFF;  // no text of the game: BeginPage gives the title

// The head-up display shares its colours with the pages, so over a race they keep the game's dark look.
constexpr char MENU_DESIGN[] = "Zell", RACE_DESIGN[] = "ZellPause";
void           UseDesign(const char* design);

struct T_TAB
{
    cLabel      title;
    void      (*build)(cMenuPage& page);
    void      (*leave)(cMenuPage& page) = nullptr;      // for another tab, or with the page
    T_ZELL_ICON icon = ICON_NONE;
};

void     BeginPage(cMenuPage& page, cLabel title);
void     Above(cMenuPage& page, std::function<void()> draw);       // in every frame, over its rows
void     ShowTabs(cMenuPage& page, cLabel title, const std::vector<T_TAB>& tabs);      // the page's message function calls TabsMessage
uint32_t TabsMessage(t_Window* window, uint32_t item, uint32_t message, void* data);

// --- Rows
T_PLAYER* EditedPlayer();
void      AddPlayerSelector(cMenuPage& page);       // only when several play here
cPageRow& AddSlider(cMenuPage& page, cLabel label, T_CHOICE choice, t_GadgetDisplay show = Game_ShowNumber, int32_t step = 1);
cPageRow& AddPick(cMenuPage& page, cLabel label, T_CHOICE choice, const std::vector<cLabel>& names);

// --- Tabs that several pages have
cPageRow& AddStartButton(cMenuPage& page, void (*start)());
void      AddRaceRules(cMenuPage& page);
void      ZellCarChooser(cMenuPage& page);
void      ZellClearChooser(cMenuPage& page);
void      ZellLevelChooser(cMenuPage& page);
void      ZellCarPage(cMenuPage& page);
void      ZellPlayersPage(cMenuPage& page);
void      ZellControlsPage(cMenuPage& page);
void      LeaveControls(cMenuPage& page);
}
