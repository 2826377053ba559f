// What is kept of past races: saved replays and records.
#include <algorithm>
#include <map>

#include "game/frontend/pages.h"
#include "game/online/online_texts.h"
#include "game/online/profile_client.h"
#include "game/replay/game_replay.h"

// --- Replays

static void CreateReplaysPage(cMenuPage& page)
{
    // One line for each replay, which plays it from a path worked out now and kept in the
    // callback.
    page.List({{GAME_TEXT_NAME, 1}});
    const std::vector<std::string> names = Game_ListSavedReplays();
    // The names must be walked by reference: the first line is recognised by its address, which a
    // copy would not share. With no replays the body does not run, so front() is not called on an
    // empty list.
    for (const std::string& name : names)
        page.Line({name}, [path = Game_GetReplayPath(name.c_str())] { Game_PlaySavedReplay(path.c_str(), false); })
            .Prefer(&name == &names.front());
    page.Side([](const T_RPOS&)
    {
        Game_DrawParagraph(Inset(GetGadgetRect(RECT_HINT), Game_RowMargin(), 0), Game_Text(TEXT_SAVING_HINT),
                           {Game_Font(FONT_CAPTION), Game_Colour(INK_MUTED)});
    });
}

const T_MENU_PAGE ReplaysPage = {.title = PAGE_REPLAYS, .id = PAGE_REPLAYS, .create = CreateReplaysPage};

// --- Records

namespace
{
// Also the step between the places that can be asked for online, and the number of lines requested
// at a time.
constexpr size_t MOST_LINES = 16;

// The order must match the labels of the view row in CreateRecordsPage, whose index is stored as
// the view without conversion.
enum T_RECORD_VIEW : int32_t
{
    VIEW_LAPS, VIEW_RACES, VIEW_SCORES,
};

// Choosing a level or a view assigns a whole new state, so the ranking is hidden and firstPlace
// returns to 1 unless they are named there.
struct T_RECORDS_STATE
{
    std::string level;
    int32_t     view = VIEW_LAPS;           // as chosen
    bool        showsRanking = false;       // of the online service, for this level and view
    int32_t     firstPlace = 1;             // that it shows
};
}

static bool IsChampionship(const T_RECORDS_STATE& state)
{
    // Tracks and championships share one list on the page, so the name alone is kept and looked up
    // here.
    return FindNode(_GameBase.system.script.category->championships.head, state.level.c_str());
}

// A championship has no records but scores. The tracks after it are shown as before.
static int32_t ViewOf(const T_RECORDS_STATE& state)
{
    return IsChampionship(state) ? +VIEW_SCORES : state.view;
}

static bool IsOf(const T_RECORD_ENTRY* entry, const char* driver)
{
    return CompareNoCase(TextOf(entry->player), driver) == 0;
}

// The driver should find himself even if he is not among the best. With 16 lines and his best
// record thirtieth, that record replaces the sixteenth line and still says place 30.
void KeepBestRecords(std::vector<T_RANKED_RECORD>* records, size_t most, const char* driver)
{
    std::ranges::stable_sort(*records, {}, &T_RANKED_RECORD::place);
    if (records->size() <= most)
        return;
    // Needs most to be at least 1. The early return above has made sure that there are more
    // records than that.
    const auto last = records->begin() + static_cast<ptrdiff_t>(most) - 1;
    // After the sort the first match is the driver's best one. If it lies within the lines that
    // stay, nothing is replaced.
    const auto own  = std::ranges::find_if(*records, [driver](const T_RANKED_RECORD& record) { return IsOf(record.entry, driver); });
    if (own > last && own != records->end())
        *last = *own;
    records->resize(most);
}

// Times are kept once for each mode, a race of one lap like a lap, and scores once for each difficulty. Nothing would tell a driver's
// lines apart: only his best of each length is shown, and his best score in each mode.
static std::vector<T_RANKED_RECORD> RecordsToShow(const T_LEVEL_RECORD* record, int32_t view)
{
    // The result points into the record's own entries, so the caller must hold the records'
    // semaphore for as long as it uses them.
    const bool                   isScore = view == VIEW_SCORES;
    std::map<uint8_t, uint32_t>  counts;        // by length; scores compete whatever it was
    std::vector<T_RANKED_RECORD> records;
    for (const T_RECORD_ENTRY* entry : isScore ? record->scores : record->times)
    {
        const T_RACE_RESULT& result = entry->result;
        const T_RECORD_QUERY own    = {.level = record->name, .player = TextOf(entry->player), .kind = isScore ? RECORD_SCORE : RECORD_TIME,
                                       .keys = isScore ? RECORD_KEY_MODE : RECORD_KEY_LAPS, .mode = result.mode, .laps = result.laps};
        // An entry stays if the query for its driver, with its length or mode, leads back to this
        // very entry. Places are counted in the order of the list, so they rely on its running
        // from best to worst. Of three laps by Ann, Ann and Bob, Ann's first is 1, her second is
        // dropped and Bob is 2.
        if ((isScore || (view == VIEW_LAPS) == (result.laps == 1)) && entry == Game_FindBestRecord(own))
            records.push_back({++counts[isScore ? 0 : result.laps], entry});
    }
    KeepBestRecords(&records, MOST_LINES, Game_LocalPlayer()->name);
    // The cut has to come first: it goes by place, so the winners of each length are kept before
    // any second place. Sorting by time then changes only the order of the lines, not the places,
    // which may read 1, 1, 2.
    if (view == VIEW_RACES)
        std::ranges::stable_sort(records, {}, [](const T_RANKED_RECORD& race) { return race.entry->result.raceTime; });
    return records;
}

static cTable RecordsTable(const T_RECORDS_STATE& state)
{
    const int32_t view    = ViewOf(state);
    const bool    isScore = view == VIEW_SCORES;
    const cLabel  kind    = view == VIEW_LAPS ? cLabel() : cLabel(isScore ? TEXT_MODE : TEXT_LAPS);
    cTable table({{"#", 0.9f, TEXT_AT_RIGHT}, {TEXT_DRIVER, 4}, {PAGE_TRUCK, 2.3f}, {kind, 2.7f},
                  {isScore ? TEXT_POINTS : TEXT_TIME, 2.6f, TEXT_AT_RIGHT}});

    // Taken before the lookup and held until the table is filled, because the entries are read in
    // the loop. A level without a record gives a table without lines.
    const cSemaphoreLock  lock(&_GameBase.players.records);
    const T_LEVEL_RECORD* record  = Game_FindLevelRecord(state.level.c_str());
    for (const auto& [place, entry] : record ? RecordsToShow(record, view) : std::vector<T_RANKED_RECORD>())
    {
        const T_RACE_RESULT& result = entry->result;
        // A stored mode beyond the known ones gets the last mode's name instead of a text past the
        // end of the mode names.
        const cLabel detail = isScore ? cLabel(GAME_TEXT_MODE + std::min<uint32_t>(result.mode, GAME_MODES - 1))
                                      : cLabel(view == VIEW_LAPS ? "" : std::to_string(result.laps));
        table.AddLine({std::to_string(place), TextOf(entry->player), TextOf(entry->car), detail,
                       isScore ? std::to_string(result.score) : RaceTimeText(result.raceTime)},
                      IsOf(entry, Game_LocalPlayer()->name));
    }
    return table;
}

static T_RANKING_KIND RankingKindOf(const T_RECORDS_STATE& state)
{
    return ViewOf(state) == VIEW_SCORES ? RANKING_SCORES : RANKING_TIMES;
}

static cTable RankingTable(const T_RECORDS_STATE& state)
{
    const bool isScore = ViewOf(state) == VIEW_SCORES;
    cTable     table({{"#", 1.4f, TEXT_AT_RIGHT}, {TEXT_DRIVER, 8}, {isScore ? TEXT_POINTS : TEXT_TIME, 2.6f, TEXT_AT_RIGHT}});
    const std::vector<T_RANKING_LINE>& lines = Game_ProfileClient()->rankings[RankingKindOf(state)];
    // Cut to what is there, since first() must not ask a span for more than it has. The places
    // come from the service, so a ranking may begin at 17.
    for (const T_RANKING_LINE& line : std::span(lines).first(std::min(lines.size(), MOST_LINES)))
        table.AddLine({std::to_string(line.place), line.name, isScore ? std::to_string(line.value) : RaceTimeText(line.value)},
                      line.name == Game_LocalPlayer()->name);
    return table;
}

static void AddOnlineRows(cMenuPage& page, T_RECORDS_STATE& state)
{
    page.Button(TEXT_WORLD_RECORDS, [&state]
    {
        Game_DownloadWorldRecords(Game_ProfileClient());
        state.showsRanking = false;
    });
    // The steps are 1, 17, 33 and so on; 1 + 624 * 16 gives 9985, whose lines end at place 10000.
    // Changing the number fetches nothing until the ranking is asked for again.
    page.Amount(TEXT_FROM_PLACE, state.firstPlace, {1, 9985, MOST_LINES}, Game_ShowNumber,
                [&state](int32_t place) { state.firstPlace = place; });
    page.Button(TEXT_RANKING, [&state]
    {
        // The request counts from 0, so place 17 is sent as 16. Unless it succeeds, the local
        // records are shown.
        state.showsRanking = Game_GetRanking(Game_ProfileClient(), Game_LocalPlayer(), RankingKindOf(state), state.level.c_str(),
                                             static_cast<uint32_t>(state.firstPlace - 1), MOST_LINES) == PROFILE_DONE;
    });
}

static void CreateRecordsPage(cMenuPage& page)
{
    const T_CATEGORY*          category = _GameBase.system.script.category;
    std::vector<const t_Node*> levels   = NodesIn(category->levels);
    std::ranges::copy(NodesIn(category->championships), std::back_inserter(levels));

    T_RECORDS_STATE& state = page.State<T_RECORDS_STATE>();
    // Only the first time: later the level chosen on this page must not be overwritten by the
    // player's own.
    if (page.IsNew())
        state.level = TextOf(Game_LocalPlayer()->categoryConfig->event);
    page.Subtitle(Game_GetCategoryName(category));
    // Keeps the view but drops the ranking, which was fetched for the level before.
    AddEventChoice(page, TEXT_TRACK, levels, state.level.c_str(), [&state](const char* name) { state = {name, state.view}; });
    page.Choice(TEXT_SHOW, {TEXT_BEST_LAPS, TEXT_BEST_RACES, TEXT_BEST_SCORES}, ViewOf(state),
                [&state](int32_t view) { state = {state.level, view}; })
        .Hint(ViewOf(state) == VIEW_RACES ? cLabel(TEXT_BEST_RACES_HINT) : cLabel())
        .Enable(!IsChampionship(state));
    if (Game_IsProfileOnline())
        AddOnlineRows(page, state);
    page.Side([table = state.showsRanking ? RankingTable(state) : RecordsTable(state)](const T_RPOS& area) { table.Draw(area); });
}

const T_MENU_PAGE RecordsPage = {.title = PAGE_RECORDS, .id = PAGE_RECORDS, .create = CreateRecordsPage};
