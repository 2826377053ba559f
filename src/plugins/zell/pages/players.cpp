// A player's name, country and driving helps, and his controls.
#include <algorithm>
#include <cstdio>
#include <numeric>

#include "game/system/race_options.h"
#include "plugins/zell/pages/pages.h"

namespace zell
{
constexpr uint32_t LONGEST_NAME = 15, LONGEST_NICKNAME = 5;     // characters

// --- Who he is

static void Seat(T_PLAYER* player)
{
    // The count is read before the seating and handed back afterwards. SetLocalPlayers clamps it
    // to at least 1, gives the stored controls to active players who have none, and pulls
    // pages.slot back below the active count.
    const uint32_t count = _GameBase.players.activeCount;
    Game_SeatPlayer(player, Zell->pages.slot);
    SetLocalPlayers(count);
    // The switches are read from the first player's choices, and he may be another man after the
    // seating.
    ApplySwitches();
}

static void Rename(cMenuPage& page, T_PLAYER* player, std::string name)
{
    // A copy, because the store still files everything under the old name once the player carries
    // the new one.
    const std::string before = player->name;
    // The cleaning works in the string's own buffer, so the name is read through c_str() from here
    // on, up to its terminator and not up to size().
    Game_CleanPlayerName(name.data());
    if (before == name.c_str())
        return;
    // The store knows people by name alone: two of the same name would share their choices,
    // tunings and counters.
    if (FindNode(_GameBase.players.computer.head, name.c_str()) || !Game_IsPlayerNameFree(name.c_str(), player))
        return page.Refuse(TEXT_NAME_REFUSED);
    if (!Game_RenamePlayer(player, name.c_str(), true))
        return page.Refuse(GAME_TEXT_NOT_SAVED);
    // The store follows only after the core has accepted the name, and takes it from the player,
    // since DriverOf looks him up by exactly that text.
    Zell->store.Rename(before, player->name);
    SaveZell();
}

static void AddCountry(cMenuPage& page, T_PLAYER* player)
{
    const auto            nameOf = [](uint16_t country) { return cLabel(Game_GetCountryName(country)); };
    std::vector<uint16_t> countries(_GameBase.system.countries.texts.count);
    std::iota(countries.begin(), countries.end(), 0);
    std::ranges::sort(countries, std::less<std::string>(), nameOf);

    std::vector<cLabel> names;
    std::ranges::transform(countries, std::back_inserter(names), nameOf);
    // The list is sorted by label, so a position in it isn't a country's number. With countries
    // sorted as {2, 0, 1}, a player of country 0 is shown at position 1, and picking position 0
    // stores 2. The handler holds its own copy of the vector, as it runs after this function has
    // returned.
    page.Choice(TEXT_COUNTRY, names, static_cast<int32_t>(std::ranges::find(countries, player->country) - countries.begin()),
                [player, countries](int32_t index) { player->country = countries[static_cast<size_t>(index)]; })
        .Hint("Choose your players country");
}

void ZellPlayersPage(cMenuPage& page)
{
    T_PLAYER* player = EditedPlayer();
    AddPlayerSelector(page);
    AddNodeChoice(page, PAGE_PLAYER, NodesIn(_GameBase.players.local), player->name, [](const char* name) { Seat(Game_FindPlayer(name)); })
        .Hint("Change the current player").Enable(!Game_IsLevelLoaded());       // another would have no truck
    page.Field(TEXT_NAME, player->name, LONGEST_NAME, [&page, player](const std::string& name) { Rename(page, player, name); }).KeepTyped();
    AddCountry(page, player);
    page.Choice(TEXT_SPEED_UNIT, {TEXT_KMH, TEXT_MPH}, player->miles, [player](int32_t unit) { player->miles = unit != 0; });
    AddDrivingHelps(page, player);
    page.Field(Say(SAY_NICKNAME), player->plate, LONGEST_NICKNAME,
               [player](const std::string& name) { snprintf(player->plate, sizeof(player->plate), "%s", name.c_str()); })
        .Hint(Say(SAY_NICKNAME_HINT)).KeepTyped();
}

static uint32_t ZellPlayersMessage(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    // Key messages go to the controls page's handler whichever tab is open; the rest goes to the
    // tabs.
    return (message == ACT_KEY ? ControlsPage.message : TabsMessage)(window, item, message, data);
}

static void ZellPlayersPages(cMenuPage& page)
{
    ShowTabs(page, TEXT_PLAYERS, {{PAGE_PLAYER, ZellPlayersPage, nullptr, ICON_PLAYERS},
                                   {PAGE_CONTROLS, ZellControlsPage, LeaveControls, ICON_CONTROLS}});
}

const T_MENU_PAGE PlayersPages = {.title = OWN_TITLE, .id = ID_PLAYERS, .create = ZellPlayersPages, .message = ZellPlayersMessage};
}
