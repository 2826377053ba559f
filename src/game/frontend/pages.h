// The game's pages. A page's number is also that of its title among the game's texts.
// To add one: write its T_MENU_PAGE beside its create function (see menu/page.h), name it below and in the table of game_window.cpp, and
// give it a free number and a title, in "Game.table". A link on another page leads to it.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "game/frontend/page_texts.h"
#include "game/game_base.h"
#include "game/menu/page.h"

enum T_PAGE_ID : uint32_t
{
    PAGE_NETWORK = 55,
    PAGE_SKINS   = 687,
    PAGE_MODEL,
    PAGE_EFFECTS,           // a new page goes below: 690 to 699 are free
    PAGE_HOME    = 700,     // to 719, all taken: the names of the game modes follow
    PAGE_RACE,
    PAGE_TRUCK,
    PAGE_BEFORE_RACE,
    PAGE_PAUSE,
    PAGE_RESULTS,
    PAGE_STANDINGS,
    PAGE_VENUE_RESULTS,
    PAGE_REPLAYS,
    PAGE_RECORDS,
    PAGE_PLAYER,
    PAGE_ACCOUNT,
    PAGE_OPTIONS,
    PAGE_SOUND,
    PAGE_DISPLAY,
    PAGE_DRIVING,
    PAGE_CONTROLS,
    PAGE_SEAT,
    PAGE_HOST,
    PAGE_EXPORT,
};

extern const T_MENU_PAGE HomePage, RacePage, TruckPage, SkinsPage, BeforeRacePage, PausePage, ResultsPage, StandingsPage, VenueResultsPage,
    ReplaysPage, RecordsPage, PlayerPage, OptionsPage, SoundPage, DisplayPage, EffectsPage, DrivingPage, ControlsPage, ModelPage,
    SeatPage, ExportPage, NetworkPage, HostPage, AccountPage;

void Game_OpenHomePage();
void Game_OpenNetworkPage();
void Game_AskToQuit(bool always);               // else only when the player's options say so
void Game_OpenRacePage(t_Window* raceWindow);   // the one that fits the race as it stands

// The message function of pages that change a player or the configuration. Both are stored when the page is left, as the machine may be
// turned off next; at a venue, never.
uint32_t SaveWhenLeft(t_Window* window, uint32_t item, uint32_t message, void* data);

void ShowBrightness();                          // as the local player has chosen it

// --- What several pages show

std::string RaceTimeText(uint32_t milliseconds);        // a dash for 0 and for "no time"
std::string LevelAndModeText();                         // of the loaded level
cLabel      DeviceLabel(const char* name);

std::string RulesText(const T_RACE_SETUP& race);        // "Laps 3 • Opponents 7 • Damage"
cLabel      EventLabel(const char* name);               // of a track or championship: "RidgeCup" as "Ridge Cup"

// Choices among the nodes of a list, among the categories that can be played, and among the devices that one can drive with.
cPageRow& AddNodeChoice(cMenuPage& page, cLabel label, const std::vector<const t_Node*>& nodes, const char* current,
                        std::function<void(const char* name)> set);
void      AddPlayersCategory(cMenuPage& page, T_PLAYER* player);           // nothing where there is only one
cPageRow& AddDifficulty(cMenuPage& page, T_PLAYER* player);
void      ShowChampionship(cMenuPage& page, const std::string& name);     // beside the panel: its tracks
cPageRow& AddEventChoice(cMenuPage& page, cLabel label, const std::vector<const t_Node*>& events, const char* current,
                         std::function<void(const char* name)> set);
cPageRow& AddCategoryChoice(cMenuPage& page, cLabel label, uint32_t current, std::function<void(uint32_t id)> set);
cPageRow& AddDeviceChoice(cMenuPage& page, T_PLAYER* player);
void      AddDrivingHelps(cMenuPage& page, T_PLAYER* player);
void      AddControls(cMenuPage& page, T_PLAYER* player);       // all about his device; the page gives its messages to ControlsPage.message
std::vector<const t_Node*> NodesIn(const t_List& list);
std::vector<const T_CATEGORY*> PlayableCategories();

std::string FreePlayerName(uint32_t number = 2);                // "Player 2", or the next that nobody has

// --- Who races at this machine
void FillLocalSlots(uint32_t count);                            // each with a free device, a new one with a skin that tells him apart
void DismissSpareGuests();                                      // who was made on the way to another count, when the page is left
std::vector<const t_Node*> CandidatesFor(uint32_t slot);        // its own player, and all who have no other
void GiveFreeSkin(T_PLAYER* player, std::span<T_PLAYER* const> others);     // the first that none of them has for this truck
void GiveTruck(T_PLAYER* player, const char* name);             // with such a skin, when he has never had it

// A row of cards across the top of the area, each a caption and a value beside an optional picture. Returns the rest of the area.
struct T_FIGURE
{
    cLabel     caption, value;
    T_TEXTURE* picture = nullptr;
};
constexpr float FIGURE_HEIGHT = 132;        // in the design's screen
T_RPOS DrawFigures(T_RPOS area, std::span<const T_FIGURE> figures, float opacity = 1);

cTable StandingsTable();            // the order of the race as it stands
cTable QualifyingTable();

struct T_RANKED_RECORD
{
    uint32_t              place;        // from 1, among the races of its length
    const T_RECORD_ENTRY* entry;
};

// The winners of all lengths go before the second ones, or short races would leave no room for long ones. The driver's best also stays.
void KeepBestRecords(std::vector<T_RANKED_RECORD>* records, size_t most, const char* driver);

T_RPOS DrawLevelCard(T_RPOS area, const std::string& level, const std::string& name);       // returns the rest of the area

constexpr uint32_t LONGEST_PLAYER_NAME   = 20;      // characters
constexpr uint32_t LONGEST_GAME_PASSWORD = 15;      // so that it fits the configuration in any alphabet of the game

// --- In a network game
void CreateSessionPage(cMenuPage& page, uint32_t id);       // in place of the pages before, in and after a race
void RebuildWithNetwork(cMenuPage& page);                   // whenever something there has changed
