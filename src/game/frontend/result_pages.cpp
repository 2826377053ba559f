// After a race: its results, and the standings of a duel or a championship.
#include <algorithm>
#include <functional>
#include <optional>

#include "game/frontend/pages.h"
#include "game/replay/game_replay.h"
#include "game/skin/skin_set.h"
#include "intuition/gadget/gadget_type.h"
#include "picasso/raster/colour.h"

// Builds the pages that follow a race: its results, the standings of a series, and a full-screen
// table for a venue. On the results page the continue button first moves the series on and then
// opens the standings, from which the next race is started or the series is left. The pages read
// the shared race data, the players' results and the game's mode, which can change while a page is
// open. What must not change is therefore copied when a page is made. Networked games leave the
// results page to the session page.
constexpr uint32_t PODIUM = 3;

// A skin's name says little without its truck's, which need not be the one that won it.
static std::string RewardName(const char* reward)
{
    // The first shipped skin of that name decides, whichever truck it belongs to. Any other reward
    // comes back with its name alone.
    for (const T_VEHICLE_SKINS* set : NodesOf<T_VEHICLE_SKINS>(*GetVehicleSkinSets()))
        if (const T_SKIN_ENTRY* skin = FindVehicleSkin(set->name, reward); skin && skin->isShipped)
            return std::string(set->name) + " " + reward;
    return reward;
}

static std::string UnlockedText(const T_REWARD_SET& rewards)
{
    std::string names;
    // The first name brings the space that parts it from the text before it, the others a comma:
    // two rewards give " A, B". Without rewards there is no text at all.
    for (const t_Node* reward : rewards.elements)
        names += (names.empty() ? " " : ", ") + RewardName(reward->name);
    return names.empty() ? "" : Game_Text(TEXT_UNLOCKED) + names;
}

// --- One race

namespace
{

// Copies, not pointers, because the page goes on drawing them while the players' own data may
// change.
struct T_FINISH
{
    std::string   driver;
    T_RACE_RESULT result;
};

}

// Of the players at this machine, the first one first.
static std::vector<T_FINISH> LocalFinishes()
{
    // The index can reach the number of events once a series has ended, so it is kept within the
    // slots of the results.
    const uint32_t        event = std::min<uint32_t>(_GameBase.race.series.eventIndex, MAX_EVENTS - 1);
    std::vector<T_FINISH> finishes;
    // Keeps the order of the standings, so the first entry is the best of these players. Nobody
    // may have finished: callers must check for an empty list before they use front().
    for (const T_STANDING& standing : Game_GetRaceStandings())
        if (Game_IsPlayerInLevel(standing.player) && standing.state == STANDING_FINISHED)
            finishes.push_back({standing.player->name, standing.player->results[event]});
    return finishes;
}

static bool IsAlone()
{
    // Goes by the active players, not by who has finished: if one of two is out, the other's
    // column still carries his name.
    return _GameBase.players.activeCount < 2;
}

// A single player sees beside his points what could have been had; several see whose theirs are.
static cTable ScoreTable(const std::vector<T_FINISH>& finishes)
{
    constexpr float       share = 2.3f;
    const bool            isAlone = IsAlone();
    std::vector<T_COLUMN> columns = {{TEXT_SCORE, finishes.size() > 3 ? 3.7f : 5.0f}};      // its labels can be broken, no number can
    // The cells of each line below must be added in this same order: label, one for each finish,
    // then the target.
    for (const T_FINISH& finish : finishes)
        columns.push_back({isAlone ? cLabel(TEXT_POINTS) : cLabel(finish.driver), share, TEXT_AT_RIGHT});
    if (isAlone)
        columns.push_back({TEXT_TARGET, share, TEXT_AT_RIGHT});

    cTable table(columns);
    // The first finisher's mode decides the lines for all columns, so the list must not be empty.
    for (const T_SCORE_ITEM item : Game_ScoreItemList(finishes.front().result.mode))
    {
        const std::string   sign = item == SCORE_LEVEL_FACTOR || item == SCORE_BONUS_FACTOR ? "×" : Game_ScoreItemSign(item);
        std::vector<cLabel> cells = {Game_ScoreItemLabel(item)};
        for (const T_FINISH& finish : finishes)
            cells.push_back(sign + " " + std::to_string(Game_ScoreItem(&finish.result, item)));
        if (isAlone)
            cells.push_back(std::to_string(Game_ScoreItemBest(&finishes.front().result, item)));
        table.AddLine(cells, item == SCORE_TOTAL);
    }
    return table;
}

static std::vector<T_FIGURE> ResultFigures(const T_RACE_RESULT& result)
{
    const auto     label = [](T_SCORE_ITEM item) { return cLabel(Game_ScoreItemLabel(item)); };
    // The finishing order counts from 0 and also picks the medal: 0 is shown as place 1. Without
    // rivals there is no medal, as coming first would mean nothing.
    const uint32_t medal = HasRivals() ? result.finishOrder : +MEDAL_NONE;
    return {{TEXT_PLACE, std::to_string(result.finishOrder + 1), Game_TrophyImage(TROPHY_MEDAL, medal)},
            {label(SCORE_TIME_BONUS), RaceTimeText(result.raceTime), Game_TrophyImage(TROPHY_TIMER, result.timeMedal)},
            {TEXT_BEST_LAP, RaceTimeText(result.bestLap), Game_TrophyImage(TROPHY_TIMER, result.lapMedal)}};
}

static std::string Congratulation(const T_RACE_RESULT& best)
{
    const T_GAME_RACE& race = _GameBase.race;
    // Without rivals a podium is worth a word only if it brought a reward.
    if (!race.notices.podium || (!HasRivals() && !race.notices.reward))
        return "";
    // In a duel the podium notice is praised as a win whatever the finishing order says.
    const bool        hasWon = GameLink.mode == GAME_MODE_DUEL || best.finishOrder == 0;
    const std::string praise = Game_Text(hasWon ? TEXT_WINNER : TEXT_ON_PODIUM);
    return race.notices.reward ? praise + "\n" + UnlockedText(_GameBase.players.levelRewards) : praise;
}

static void DrawResult(const T_RPOS& side, const std::vector<T_FINISH>& finishes, size_t buttons)
{
    const T_RACE_RESULT& best = finishes.front().result;
    // A single player's figures come first and the standings go below them. What the table leaves
    // free is then used for the picture of the reward.
    const T_RPOS         rest = StandingsTable().Draw(IsAlone() ? DrawFigures(side, ResultFigures(best)) : side);
    if (_GameBase.race.notices.reward)
        Game_DrawImageWithin(Game_GetRewardBitmap(&_GameBase.players.levelRewards, 0), rest);

    // The score table shares the panel with the page's buttons, so their height is taken off
    // first.
    T_RPOS panel = GetGadgetRect(RECT_ROWS);
    TakeTop(&panel, static_cast<int32_t>(buttons) * Game_RowHeight(), 2 * CARD_GAP);
    if (Game_ScoreItemCount(&best) != 0)
        ScoreTable(finishes).Draw(panel);
    Game_DrawParagraph(Inset(GetGadgetRect(RECT_HINT), Game_RowMargin(), 0), Congratulation(best).c_str(),
                       {Game_Font(FONT_ROW), Game_Colour(INK_ACCENT)});
}

static void CloseRound()
{
    // The series must move on before the standings open, because that page decides by the event
    // index and the round whether the series is over.
    if (GameLink.mode == GAME_MODE_CHAMPIONSHIP)
        Game_NextChampionshipEvent();
    else
        Game_NextSeriesRound();
    if (cMenuPage* page = cMenuPage::Of(OpenMenuPage(PAGE_STANDINGS)))
        page->GiveTimeToRead();     // else "Continue", pressed again in a slow picture, would take the cup out of sight
}

static void CreateResultsPage(cMenuPage& page)
{
    if (HasGameFlag(GAME_NETWORK))
        return CreateSessionPage(page, PAGE_RESULTS);
    page.Subtitle(LevelAndModeText());
    if (Game_IsSeries())
        page.Button(TEXT_CONTINUE, CloseRound);
    else
        page.Button(TEXT_AGAIN, Game_RequestRestart);
    page.Button(TEXT_REPLAY, Game_OpenReplayControlsWindow).Enable(Game_GetWorldReplay() != nullptr);

    // In the middle of a series there is something to lose.
    page.Button(GAME_TEXT_LEAVE, [] { Game_IsSeriesFinished() ? Game_LeaveRace() : Game_RunAction(ACTION_QUIT_RACE); });
    // The rows are counted here, after the last button has been added, so that DrawResult can keep
    // clear of them. With no finisher only the standings are drawn, since DrawResult needs at
    // least one.
    if (const std::vector<T_FINISH> finishes = LocalFinishes(); !finishes.empty())
        page.Side([finishes, buttons = page.Rows().size()](const T_RPOS& area) { DrawResult(area, finishes, buttons); });
    else
        page.Side([](const T_RPOS& area) { StandingsTable().Draw(area); });
}

const T_MENU_PAGE ResultsPage = {.title = PAGE_RESULTS, .id = PAGE_RESULTS, .create = CreateResultsPage, .flags = PAGE_NO_WAY_BACK};

// --- A series, with the race just run counted in

static bool IsSeriesOver()
{
    // Holds only once CloseRound has moved the series on. In a championship of five events the
    // index is then 5 after the last race; in other modes the round is back at 0.
    const T_SERIES& series = _GameBase.race.series;
    return GameLink.mode == GAME_MODE_CHAMPIONSHIP ? series.eventIndex >= series.events : series.round == 0;
}

// Equal points in a duel leave the first place to whoever has won it.
static std::vector<T_STANDING> DriversByPoints()
{
    std::vector<T_STANDING> drivers = Game_GetRaceStandings();
    // Sorted by the lesser key first: the stable sort by points that follows keeps this order
    // among equals. With 10 points each, the driver whose seriesPlace is 0 stays ahead of the one
    // with 1. Otherwise equal drivers keep the order of the race just run.
    if (GameLink.mode == GAME_MODE_DUEL && IsSeriesOver())
        std::ranges::stable_sort(drivers, {}, [](const T_STANDING& driver) { return driver.player->seriesPlace; });
    std::ranges::stable_sort(drivers, std::greater{}, &T_STANDING::totalPoints);
    return drivers;
}

static cTable PointsTable()
{
    cTable   table({{"#", 1, TEXT_AT_RIGHT}, {TEXT_DRIVER, 6}, {PAGE_RACE, 2.5f, TEXT_AT_RIGHT}, {GAME_TEXT_TOTAL, 2.5f, TEXT_AT_RIGHT}});
    uint32_t place = 0;
    // Places are simply counted, so drivers with equal points still get different numbers. Those
    // at this machine are highlighted.
    for (const T_STANDING& driver : DriversByPoints())
        table.AddLine({std::to_string(++place), driver.player->name, "+ " + std::to_string(driver.points),
                       std::to_string(driver.totalPoints)},
                      Game_IsPlayerInLevel(driver.player));
    return table;
}

// The times decide a duel in which each has won one round. But a player who was out in the last round has lost anyway.
static bool IsDecidedByTime()
{
    const std::vector<T_STANDING> drivers = DriversByPoints();
    const auto isLocalAndOut = [](const T_STANDING& driver)
    {
        return Game_IsPlayerInLevel(driver.player) && driver.state != STANDING_FINISHED;
    };
    // The number of drivers is tested before the first two are compared. Equal points above 0 are
    // needed, so a duel without any points does not count as decided by time.
    return GameLink.mode == GAME_MODE_DUEL && drivers.size() > 1 && drivers[0].totalPoints > 0 &&
           drivers[0].totalPoints == drivers[1].totalPoints && !isLocalAndOut(drivers[0]) && !isLocalAndOut(drivers[1]);
}

static void DrawCup(uint32_t place)
{
    const bool isDuel = GameLink.mode == GAME_MODE_DUEL;
    const bool isTie  = isDuel && place == DUEL_TIE;
    // Places count from 0, so in a championship place 2 is still on the podium and place 3 is not.
    // A duel knows no podium: it is won, tied or lost.
    const auto verdict = place == 0 ? TEXT_WINNER : isTie ? TEXT_TIE : !isDuel && place < PODIUM ? TEXT_ON_PODIUM : TEXT_NOT_WON;
    // A duel's cup is shown in metal for the winner alone, while a championship's metal follows
    // the place.
    const auto metal   = isDuel && place != DUEL_WON ? +MEDAL_NONE : place;

    T_RPOS panel = GetGadgetRect(RECT_ROWS);
    // Keeps clear of the page's button: the cup is drawn only when the series is over, and then
    // there is just one.
    TakeTop(&panel, Game_RowHeight(), 3 * CARD_GAP);
    Game_DrawImageWithin(Game_TrophyImage(isDuel ? TROPHY_DUEL_CUP : TROPHY_CHAMPIONSHIP_CUP, metal),
                         TakeTop(&panel, panel.h / 2, CARD_GAP));
    Game_DrawText(TakeTop(&panel, Game_RowHeight() * 3 / 2), Game_Text(verdict),
                  {Game_Font(FONT_HEADING), Game_Colour(INK_TEXT), TEXT_AT_CENTRE});
    if (IsDecidedByTime())
        Game_DrawParagraph(panel, Game_Text(TEXT_FASTER_WIN), {Game_Font(FONT_ROW), Game_Colour(INK_MUTED), TEXT_AT_CENTRE});
    if (!_GameBase.race.notices.championshipReward)
        return;
    const T_REWARD_SET& rewards = _GameBase.players.championship.rewards;
    // The text takes as much height as it turns out to need, and the picture of the reward gets
    // the rest.
    TakeTop(&panel, Game_DrawParagraph(panel, UnlockedText(rewards).c_str(),
                                       {Game_Font(FONT_ROW), Game_Colour(INK_ACCENT), TEXT_AT_CENTRE}), CARD_GAP);
    Game_DrawImageWithin(Game_GetRewardBitmap(&rewards, 0), panel);
}

static void StartNextRace()
{
    if (GameLink.mode == GAME_MODE_CHAMPIONSHIP)
        Game_LaunchLevel(_GameBase.race.setup, STAGE_RACE, false);
    else
        Game_RunAction(ACTION_RESTART);
}

// Of several players at this machine the best has the cup.
static uint32_t PlaceInSeries()
{
    const std::vector<T_STANDING> drivers = DriversByPoints();
    // The drivers are sorted by points, so the first one found at this machine is the best of
    // them.
    const auto                    best    = std::ranges::find_if(drivers, Game_IsPlayerInLevel, &T_STANDING::player);
    if (GameLink.mode == GAME_MODE_DUEL)
        return best == drivers.end() ? +DUEL_LOST : best->player->seriesPlace;
    // The index is the place, counted from 0. If nobody here is among the drivers, it equals their
    // number, one past the last place.
    return static_cast<uint32_t>(best - drivers.begin());
}

static void CreateStandingsPage(cMenuPage& page)
{
    const bool isOver = IsSeriesOver();
    page.Subtitle(GAME_TEXT_MODE + +GameLink.mode);
    if (isOver)
        page.Button(GAME_TEXT_DONE, Game_LeaveRace);
    else
    {
        page.Button(TEXT_NEXT_RACE, StartNextRace);
        page.Button(GAME_TEXT_LEAVE, [] { Game_RunAction(ACTION_QUIT_RACE); });
    }

    // The others may still be on the track: the table keeps the points as they were counted.
    using T_COUNTED = std::optional<std::pair<cTable, uint32_t>>;
    // Lives with the page and outlasts this call, which is why the drawing function may hold a
    // reference to it. It is filled the first time and left alone when the page is made again.
    T_COUNTED& counted = page.State<T_COUNTED>();
    if (!counted)
        counted.emplace(PointsTable(), PlaceInSeries());
    page.Side([&counted, isOver](const T_RPOS& area)
    {
        counted->first.Draw(area);
        if (isOver)
            DrawCup(counted->second);
    });
}

const T_MENU_PAGE StandingsPage = {.title = PAGE_STANDINGS, .id = PAGE_STANDINGS, .create = CreateStandingsPage, .flags = PAGE_NO_WAY_BACK};

// --- At a venue, whose staff ends the race

static void DrawVenueResults()
{
    const T_RPOS whole = Game_InterfaceArea();
    T_RPOS       area  = Inset(whole, whole.w / 8, whole.h / 24);
    // Takes a ninth of the whole height off the bottom, 120 of 1080, so that the table ends above
    // that edge.
    area.h             = static_cast<int16_t>(area.h - whole.h / 9);        // the picture's chequered edge
    Game_FillRect(whole, COLOUR_BLACK);
    Game_DrawImageCovering(Game_InterfaceImage("RaceResultsBack.tga", whole), whole);
    // Both texts go into this one strip, the page's title at the left and the level's name at the
    // right.
    const T_RPOS title = TakeTop(&area, 2 * Game_RowHeight());
    Game_DrawText(title, Game_Text(PAGE_VENUE_RESULTS), {Game_Font(FONT_TITLE), Game_Colour(INK_TEXT)});
    Game_DrawText(title, TextOf(_GameBase.level.name), {Game_Font(FONT_HEADING), Game_Colour(INK_ACCENT), TEXT_AT_RIGHT});
    StandingsTable().Draw(area);
}

// Adds no rows and draws the whole screen itself, so it needs neither a panel nor a way back.
const T_MENU_PAGE VenueResultsPage = {.title = PAGE_VENUE_RESULTS, .id = PAGE_VENUE_RESULTS,
                                      .create = [](cMenuPage& page) { page.Behind(DrawVenueResults); },
                                      .flags = PAGE_NO_WAY_BACK | PAGE_NO_PANEL};
