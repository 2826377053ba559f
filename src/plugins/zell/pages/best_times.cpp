// The best times of a level, and the standings of all drivers.
#include <algorithm>
#include <set>

#include "plugins/zell/pages/pages.h"

namespace zell
{
// --- Best times

static std::string TimeText(uint32_t milliseconds)
{
    // Cut off to hundredths, not rounded: 83456 gives 1 minute, 83 % 60 = 23 seconds and 8345 %
    // 100 = 45, so 01.23:45.
    return Formatted("%02d.%02d:%02d", milliseconds / 60000, milliseconds / 1000 % 60, milliseconds / 10 % 100);
}

// Among the numbers of laps that the level has been raced over.
static void AddLapsFilter(cMenuPage& page, T_BEST_TIME& shown)
{
    std::set<uint32_t> raced;
    for (const T_BEST_TIME& best : Zell->store.bestTimes)
        if (best.level == shown.level)
            raced.insert(best.laps);
    // Laps picked for another level may have no time on this one, and then the fewest raced take
    // their place: with 3 and 5 raced, 4 becomes 3.
    if (!raced.empty() && !raced.contains(shown.laps))
        shown.laps = *raced.begin();
    // A level without any time leaves the set empty. With the shown number in it the row has a
    // name to show, and the search below can't end in nothing.
    raced.insert(shown.laps);

    std::vector<cLabel> names;
    for (const uint32_t laps : raced)
        names.push_back(Zell->texts.With(laps == 1 ? SAY_ONE_LAP : SAY_LAPS, std::to_string(laps)));
    // The set is sorted, so the row's index is a position in it. The setter takes a copy, for this
    // set is gone when the function returns.
    page.Choice(TEXT_LAPS, names, static_cast<int32_t>(std::distance(raced.begin(), raced.find(shown.laps))),
                [&shown, raced](int32_t index) { shown.laps = *std::next(raced.begin(), index); }).Hint(Say(SAY_LAPS_SHOWN_HINT));
}

static void ZellLevelSelect(cMenuPage& page)
{
    T_BEST_TIME& shown = Zell->pages.shownTimes;
    AddNodeChoice(page, TEXT_TRACK, NodesIn(_GameBase.system.script.category->levels), shown.level.c_str(),
                  [&shown](const char* level) { shown.level = level; }).Hint(Say(SAY_LEVEL_SHOWN_HINT));
    // Has to come before the list, as it may change the laps that the list goes by.
    AddLapsFilter(page, shown);
    page.Choice(Say(SAY_PLAY_MODE), {"Pure", "Sweet", "Wild"}, static_cast<int32_t>(shown.playMode),
                [&shown](int32_t mode) { shown.playMode = static_cast<uint32_t>(mode); }).Hint("Play Mode");

    page.List({{"#", 1, TEXT_AT_RIGHT}, {TEXT_TIME, 3, TEXT_AT_CENTRE}, {TEXT_DRIVER, 6}});
    // Places count the matching times alone, in the order in which the store holds them; nothing
    // is sorted here.
    uint32_t place = 0;
    for (const T_BEST_TIME& best : Zell->store.bestTimes)
        if (best.level == shown.level && best.laps == shown.laps && best.playMode == shown.playMode)
            page.Line({std::to_string(++place), TimeText(best.time), best.driver}, [] {});
}

// --- Standings

static void ZellStandingsPage(cMenuPage& page)
{
    const char* category = _GameBase.system.script.category->name;
    const auto& drivers  = Zell->store.drivers;

    std::vector<std::pair<const char*, T_COUNTERS>> standings;
    // Local players are gathered first, and the stable sort keeps them ahead of computer drivers
    // with equal points. Equal points still give different places.
    for (const t_List* players : {&_GameBase.players.local, &_GameBase.players.computer})
        for (const T_PLAYER* player : NodesOf<T_PLAYER>(*players))
            if (drivers.contains(player->name) && drivers.at(player->name).counters.contains(category))
                standings.emplace_back(player->name, drivers.at(player->name).counters.at(category));
    std::ranges::stable_sort(standings, std::greater(), [](const auto& standing) { return standing.second.points; });

    page.List({{"#", 1, TEXT_AT_RIGHT}, {TEXT_RACES, 2, TEXT_AT_CENTRE}, {TEXT_WINS, 2, TEXT_AT_CENTRE}, {TEXT_POINTS, 2, TEXT_AT_CENTRE},
               {TEXT_DRIVER, 5}});
    uint32_t place = 0;
    for (const auto& [name, counters] : standings)
        page.Line({std::to_string(++place), std::to_string(counters.races), std::to_string(counters.wins),
                   std::to_string(counters.points), name}, [] {});
}

static void ZellBestTimesPage(cMenuPage& page)
{
    const T_PLAYER*  player  = Game_LocalPlayer();
    const T_CHOICES& choices = ChoicesOf(player);
    // Only a new page starts from the player's own level and rules; a rebuild keeps what has been
    // picked since. A free run counts 0 laps and is looked up as 1. ShowTabs builds the open tab
    // at once, so this has to be filled in before it.
    if (page.IsNew())
        Zell->pages.shownTimes = {.level    = TextOf(player->categoryConfig->event),
                                  .playMode = static_cast<uint32_t>(choices[CHOICE_PLAY_MODE]),
                                  .laps     = static_cast<uint32_t>(std::max(choices[CHOICE_LAPS], 1))};
    ShowTabs(page, Say(SAY_BEST_TIMES), {{Say(SAY_BEST_TIMES_TAB), ZellLevelSelect, nullptr, ICON_BEST_TIMES},
                                         {Say(SAY_STANDINGS), ZellStandingsPage, nullptr, ICON_STANDINGS}});
}

const T_MENU_PAGE BestTimesPages = {.title = OWN_TITLE, .id = ID_BEST_TIMES, .create = ZellBestTimesPage, .message = TabsMessage};
}
