// Choosing a race.
#include <algorithm>
#include <span>

#include "game/frontend/pages.h"
#include "game/system/race_options.h"

// Builds the page on which the local player sets up a race at this machine. CreateRacePage first
// brings his stored choices into line with the category, then adds the rows from top to bottom.
// The rows' callbacks write straight into his T_PLAYER or into the active player slots, and the
// picture beside the panel is made from the same data. Starting goes through one shared check of
// locks and devices before a level is launched. When the page is terminated, spare guests are
// dismissed first and the message then goes on to be saved.
constexpr int32_t LONGEST_RACE = 20;     // laps

static bool IsChampionship(const T_PLAYER* player)
{
    return player->mode == GAME_MODE_CHAMPIONSHIP;
}

// --- What is raced

// The others are had through the network page, a replay or the command line.
static std::vector<T_GAME_MODE> OfferedModes()
{
    // Keeps the category's own order. The result can be empty, so callers must not take its front
    // without asking.
    const T_CATEGORY*        category = _GameBase.system.script.category;
    std::vector<T_GAME_MODE> modes;
    // The comparison goes by the numeric order of the modes: whatever lies above GAME_MODE_RATED
    // is left out. A championship is offered only where the category has at least one.
    for (const T_GAME_MODE mode : std::span(category->modes, category->modeCount))
        if (mode <= GAME_MODE_RATED && (mode != GAME_MODE_CHAMPIONSHIP || !IsListEmpty(&category->championships)))
            modes.push_back(mode);
    return modes;
}

// A mode that the category does not offer gives way to the first one offered. With nothing offered
// the mode stays, since front() of an empty vector is undefined. The level is checked after the
// mode, because which events can be chosen depends on it.
static void ValidateChoices(T_PLAYER* player)
{
    const std::vector<T_GAME_MODE> modes = OfferedModes();
    Game_SetPlayerGameMode(player, modes.empty() || std::ranges::count(modes, player->mode) != 0 ? player->mode : modes.front());
    Game_ValidatePlayerLevel(player);
}

// A championship brings its own tracks. After it the one that was chosen before comes back.
static void ChooseMode(T_PLAYER* player, T_GAME_MODE mode)
{
    // Outlives the call, so it remembers the track while a championship's name sits in the event
    // field. On track A, choosing the championship stores "A"; choosing free drive afterwards
    // writes "A" back, and does so before the mode changes. It is still empty if no other mode has
    // been left since the program started.
    static std::string track;
    if (IsChampionship(player))
        AllocString(&player->categoryConfig->event, track.c_str());
    else
        track = TextOf(player->categoryConfig->event);
    Game_SetPlayerGameMode(player, mode);
}

static void AddModeChoice(cMenuPage& page, T_PLAYER* player)
{
    const std::vector<T_GAME_MODE> modes = OfferedModes();
    std::vector<cLabel>            names;
    for (const T_GAME_MODE mode : modes)
        names.push_back(GAME_TEXT_MODE + +mode);
    // Names and modes run in parallel, so the row's index picks the mode. The callback has its own
    // copy of the list, as the local one is gone by the time it runs. With no modes, find gives
    // the end and the index is 0.
    page.Choice(TEXT_MODE, names, static_cast<int32_t>(std::ranges::find(modes, player->mode) - modes.begin()),
                [player, modes](int32_t index) { ChooseMode(player, modes[static_cast<size_t>(index)]); })
        .Hint(modes.empty() ? cLabel() : cLabel(TEXT_MODE_HINT + +player->mode));
}

static void AddLevelChoice(cMenuPage& page, T_PLAYER* player)
{
    const T_CATEGORY* category = _GameBase.system.script.category;
    const char*       event    = TextOf(player->categoryConfig->event);
    // The event field holds either a track or a championship, so one row serves both and only its
    // label and its list change with the mode.
    AddEventChoice(page, IsChampionship(player) ? GAME_TEXT_MODE + +GAME_MODE_CHAMPIONSHIP : +TEXT_TRACK,
                  NodesIn(Game_EventsOf(category, player->mode)), event,
                  [player](const char* name) { AllocString(&player->categoryConfig->event, name); })
        .Hint(Game_IsItemAvailable(player, event) ? cLabel() : cLabel(TEXT_LOCKED));
}

cPageRow& AddDifficulty(cMenuPage& page, T_PLAYER* player)
{
    // The three levels are stored as 50, 75 and 100: 75 / 25 - 2 gives index 1, and (1 + 2) * 25
    // gives 75 again. A value in between is shown as the level below it, 80 as normal.
    return page.Choice(TEXT_DIFFICULTY, {TEXT_EASY, TEXT_NORMAL, TEXT_HARD}, player->difficulty / 25 - 2,
                       [player](int32_t level) { player->difficulty = static_cast<uint16_t>((level + 2) * 25); });
}

// Rules that the mode fixes stay in their places, greyed.
static void AddRules(cMenuPage& page, T_PLAYER* player)
{
    // The rows show the rules as the mode makes them, not the player's own fields, while their
    // callbacks write to the player. A greyed row thus shows the fixed value and leaves his own
    // setting untouched for the next mode.
    const T_RACE_SETUP race    = Game_ChosenRace();
    const T_RACE_RULES rules   = Game_RulesOf(race, STAGE_RACE);
    const T_GAME_MODE  mode    = race.mode;
    const bool         isAlone = mode == GAME_MODE_FREE_DRIVE || mode == GAME_MODE_TIME_TRIAL, isDuel = mode == GAME_MODE_DUEL;
    // Each player at this machine takes a place from the computer drivers.
    const int32_t      room    = static_cast<int32_t>(MAX_RACERS - player->localPlayers);

    // The limit grows with a higher number that the player already has: with 30 laps stored the
    // row goes to 30, otherwise to 20.
    page.Amount(TEXT_LAPS, rules.laps, {1, std::max<int32_t>(LONGEST_RACE, player->laps)}, Game_ShowNumber,
                [player](int32_t laps) { player->laps = static_cast<uint8_t>(laps); })
        .Enable(mode != GAME_MODE_FREE_DRIVE && !isDuel);
    page.Amount(TEXT_OPPONENTS, static_cast<int32_t>(Game_OpponentsOf(race)), {0, room}, Game_ShowNumber,
                [player](int32_t count) { player->computerDrivers = static_cast<uint16_t>(count); })
        .Enable(!isAlone && !isDuel);
    // A time trial keeps the row usable but without the hint; free drive greys it.
    AddDifficulty(page, player).Hint(isAlone ? cLabel() : cLabel(TEXT_DIFFICULTY_HINT)).Enable(mode != GAME_MODE_FREE_DRIVE);
    page.Switch(TEXT_DAMAGE, rules.raceOptions & RACE_DAMAGE,
                [player](bool on) { SetFlagsFromCondition(&player->extras, on, EXTRA_DAMAGE); })
        .Enable(HasDamage(mode));
}

// --- Who races at this machine

static std::vector<const t_Node*> CarsOpenTo(const T_PLAYER* player)
{
    std::vector<const t_Node*> cars = NodesIn(_GameBase.system.script.category->cars);
    std::erase_if(cars, [player](const t_Node* car) { return !Game_IsItemAvailable(player, car->name); });
    return cars;
}

// As a wheel that nobody has set up: the truck would stand still.
static bool HasNoAccelerator(const T_PLAYER* player)
{
    // Having no device at all does not count here, only a device without a throttle.
    const t_device* device = Game_GetPlayerDevice(player);
    return device && !Game_HasThrottle(device);
}

void AddPlayersCategory(cMenuPage& page, T_PLAYER* player)
{
    if (PlayableCategories().size() > 1)
        AddCategoryChoice(page, TEXT_CATEGORY, player->categoryId, [player](uint32_t id) { Game_SelectPlayerCategory(player, id, true); });
}

static void AddGuests(cMenuPage& page, T_PLAYER* player)
{
    // Slot 0 is no guest, so with three players this covers slots 1 and 2. It needs localPlayers
    // to be at least 1, or the subtraction wraps round.
    const std::span guests = std::span(_GameBase.players.active).subspan(1, player->localPlayers - 1u);
    page.Amount(TEXT_PLAYERS, player->localPlayers, {1, LOCAL_SLOTS}, Game_ShowNumber,
                [](int32_t count) { FillLocalSlots(static_cast<uint32_t>(count)); })
        .Hint(std::ranges::any_of(guests, HasNoAccelerator) ? TEXT_UNBOUND_HINT : TEXT_PLAYERS_HINT);
    for (uint32_t slot = 1; slot < player->localPlayers; ++slot)
    {
        T_PLAYER* guest = _GameBase.players.active[slot];
        page.Heading(Game_FormatText(TEXT_PLAYER_NUMBER, slot + 1));
        // Choosing a name puts another player into the slot, so this callback keeps the slot's
        // number. The truck's callback keeps the guest who was there when the row was made.
        AddNodeChoice(page, TEXT_NAME, CandidatesFor(slot), guest->name,
                      [slot](const char* name) { Game_SetActivePlayer(Game_FindPlayer(name), slot); }).Hint(TEXT_GUEST_NAME_HINT);
        AddNodeChoice(page, PAGE_TRUCK, CarsOpenTo(guest), TextOf(guest->categoryConfig->car),
                      [guest](const char* name) { GiveTruck(guest, name); });
        AddDeviceChoice(page, guest).Hint(HasNoAccelerator(guest) ? cLabel(TEXT_UNBOUND_HINT) : cLabel());
    }
}

// --- Beside the panel

static uint32_t BestLapOf(const char* level, const char* player)
{
    // Held until the return value has been read from the entry, which belongs to the shared
    // records. Without a driver the query is for the best lap of anyone; 0 means that there is
    // none.
    const cSemaphoreLock  lock(&_GameBase.players.records);
    const T_RECORD_ENTRY* entry =
        Game_FindBestRecord({.level = level, .player = player, .kind = RECORD_TIME, .keys = RECORD_KEY_LAPS, .laps = 1});
    return entry ? entry->result.raceTime : 0;
}

T_RPOS DrawLevelCard(T_RPOS area, const std::string& level, const std::string& name)
{
    // The card is 16:9 but never takes more than two thirds of the height: an area of 320 by 600
    // gives min(180, 400) = 180. What is left below it goes back to the caller.
    T_RPOS card = TakeTop(&area, std::min(area.w * 9 / 16, area.h * 2 / 3), CARD_GAP);
    Game_DrawLevelImage(level.c_str(), card);
    // Leaves the lowest one and a half rows of the picture as a strip for the name.
    TakeTop(&card, card.h - Game_RowHeight() * 3 / 2);
    Game_FillRect(card, Game_Colour(INK_PANEL));
    Game_DrawText(Inset(card, Game_RowMargin(), 0), name.c_str(), {Game_Font(FONT_HEADING), Game_Colour(INK_TEXT)});
    return area;
}

static void ShowLevel(cMenuPage& page, const T_PLAYER* player)
{
    const std::string           level   = TextOf(player->categoryConfig->event);
    // Looked up once as the page is made and copied into the drawing function, so drawing needs no
    // lock on the records.
    const std::vector<T_FIGURE> figures = {{TEXT_LAP_RECORD, RaceTimeText(BestLapOf(level.c_str(), nullptr))},
                                           {TEXT_YOUR_BEST_LAP, RaceTimeText(BestLapOf(level.c_str(), player->name))}};
    page.Side([level, figures](const T_RPOS& area) { DrawFigures(DrawLevelCard(area, level, level), figures); });
}

void ShowChampionship(cMenuPage& page, const std::string& name)
{
    cTable            events({{TEXT_EVENT, 1}, {TEXT_TRACK, 4}});
    std::string       first;
    uint32_t          number = 0;
    // Reading fills the one shared championship, so its tracks are copied into the table at once.
    // If it fails, the card still carries the name, above a table without lines.
    if (Game_ReadChampionship(name.c_str()) != 0)
        for (const t_Node* level : NodesOf<t_Node>(_GameBase.players.championship.levels))
        {
            first = first.empty() ? level->name : first;
            events.AddLine({std::to_string(++number), level->name});
        }
    page.Side([name, first, events](const T_RPOS& area) { events.Draw(DrawLevelCard(area, first, EventLabel(name.c_str()))); });
}

// --- The page

static bool IsUnlocked(const T_PLAYER* player)
{
    return Game_IsItemAvailable(player, TextOf(player->categoryConfig->event)) &&
           Game_IsItemAvailable(player, TextOf(player->categoryConfig->car));
}

static void CreateRacePage(cMenuPage& page)
{
    T_PLAYER* player = Game_LocalPlayer();
    // Must come before any row is added, since the rows read the mode and the event that it may
    // change.
    ValidateChoices(player);
    FillLocalSlots(std::min<uint32_t>(player->localPlayers, Game_CountPlayers()));
    page.CountPlayersIn(TEXT_PLAYERS);

    // The checks run when a button is pressed, so they see the choices as they are then. Locked
    // items are reported before missing devices. The buttons hold copies of this function, as the
    // local one ends with this call.
    const auto launch = [&page, player](T_RUN_STAGE stage)
    {
        if (!IsUnlocked(player))
            page.Refuse(TEXT_LOCKED);
        else if (!Game_HaveDevicesOfTheirOwn())
            page.Refuse(TEXT_NO_DEVICE_EACH);
        else
            Game_LaunchLevel(Game_ChosenRace(), stage, stage == STAGE_PREVIEW);
    };
    page.Subtitle(Game_GetCategoryName(_GameBase.system.script.category));
    page.Button(TEXT_START, [launch] { launch(STAGE_RACE); });
    page.Button(TEXT_PRACTICE, [launch] { launch(STAGE_PREVIEW); }).Hint(TEXT_PRACTICE_HINT).Enable(player->mode != GAME_MODE_FREE_DRIVE);
    AddModeChoice(page, player);
    AddLevelChoice(page, player);
    page.Link(PAGE_TRUCK, PAGE_TRUCK)
        .Detail(player->objConfig ? std::string(player->objConfig->name) + ", " + TextOf(player->objConfig->skin) : "");
    AddRules(page, player);
    AddPlayersCategory(page, player);
    AddGuests(page, player);
    if (IsChampionship(player))
        ShowChampionship(page, TextOf(player->categoryConfig->event));
    else
        ShowLevel(page, player);
}

static uint32_t RaceMessage(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    if (message == ACT_TERMINATE)
        DismissSpareGuests();
    return SaveWhenLeft(window, item, message, data);
}

const T_MENU_PAGE RacePage = {.title = PAGE_RACE, .id = PAGE_RACE, .create = CreateRacePage, .message = RaceMessage};
