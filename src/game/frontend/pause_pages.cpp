// The pages over a race that has not ended: before it, and in its pause.
#include <algorithm>

#include "dynamics/world.h"
#include "exec/exec_base.h"
#include "game/frontend/pages.h"
#include "game/online/online.h"
#include "game/online/online_texts.h"
#include "game/replay/game_replay.h"
#include "vehicles/car.h"
#include "vehicles/world_cars.h"

// Builds the menu pages shown before a race and in its pause, and picks the page that fits the
// race. Game_OpenRacePage goes by the stage and by whether the race is over for those who drive
// here. In a network game both create functions hand over to CreateSessionPage. Otherwise their
// rows act through GameLink, the game's actions and the pause state, and the pause page draws a
// table of times or standings at its side.
static void BeginStage(T_RUN_STAGE stage)
{
    // Set before the action runs, so that the set-up already finds the new stage.
    GameLink.stage = stage;
    Game_RunAction(ACTION_SET_UP);
}

static void AddOptionsAndLeave(cMenuPage& page)
{
    page.Link(PAGE_OPTIONS, PAGE_OPTIONS);
    page.Button(GAME_TEXT_LEAVE, [] { Game_RunAction(ACTION_QUIT_RACE); });
}

// --- Before the race

static void CreateBeforeRacePage(cMenuPage& page)
{
    if (HasGameFlag(GAME_NETWORK))
        return CreateSessionPage(page, PAGE_BEFORE_RACE);
    page.Subtitle(LevelAndModeText());
    page.Button(TEXT_START_RACE, Game_BeginRaceNow);
    page.Button(TEXT_FREE_RUN, [] { BeginStage(STAGE_FREE_RUN); });
    page.Button(TEXT_QUALIFYING, [] { BeginStage(STAGE_QUALIFYING); }).Hint(TEXT_QUALIFYING_HINT);
    AddOptionsAndLeave(page);
    // Going back from here quits the race, like the leave button, while on the pause page it
    // resumes.
    page.OnBack([] { Game_RunAction(ACTION_QUIT_RACE); });
}

const T_MENU_PAGE BeforeRacePage = {.title = PAGE_BEFORE_RACE, .id = PAGE_BEFORE_RACE, .create = CreateBeforeRacePage,
                                    .flags = PAGE_NO_WAY_BACK | PAGE_LARGE_ROWS};

// --- The pause

static void Resume()
{
    Game_SetPause(PAUSE_OFF);
}

cTable QualifyingTable()
{
    // Held until the table is filled, so that the entries cannot change between reading a player
    // and his value.
    const cSemaphoreLock lock(&_ExecBase.control);
    cTable               table({{"#", 1, TEXT_AT_RIGHT}, {TEXT_DRIVER, 8}, {TEXT_BEST_LAP, 3, TEXT_AT_RIGHT}});
    uint32_t             place = 0;
    // Entries without a player are skipped before the place is counted: with one between two
    // drivers, these are still 1 and 2.
    for (const T_RANK_ENTRY& entry : _GameBase.race.order.bestValues.entries)
        if (entry.player)
            table.AddLine({std::to_string(++place), entry.player->name, RaceTimeText(entry.value)}, Game_IsPlayerInLevel(entry.player));
    return table;
}

static bool HaveQualified()
{
    // Whoever has a car and is not yet done still drives. Without any such player none_of is true,
    // so qualifying then counts as done.
    const auto drives = [](const T_PLAYER* player) { return player && player->car && !IsRaceOverFor(player->car); };
    return GameLink.stage == STAGE_QUALIFYING && std::ranges::none_of(_GameBase.players.active, drives);
}

static std::vector<T_PLAYER*> DriversHere()
{
    std::vector<T_PLAYER*> drivers(_GameBase.players.active, _GameBase.players.active + _GameBase.players.activeCount);
    // Empty seats, players without a car and those marked as not racing are dropped, so callers
    // can use each pointer and its car unchecked.
    std::erase_if(drivers, [](const T_PLAYER* player) { return !player || !player->car || player->flags & PLAYER_NOT_RACING; });
    return drivers;
}

static void EndForWhoeverDrives()
{
    {
        // The inner block releases the world's lock before Resume is called, so the pause is never
        // changed while it is held.
        const cSemaphoreLock lock(&DynamicsWorld->lock);
        for (cCar* car : CarsOf(GameLink.raceWorld))
            if (car->device.playerKind == PLAYER_LOCAL)
                SetCarRaceMessage(car, RACE_MESSAGE_TIME_OUT, true);
    }
    Resume();
}

static void CreatePausePage(cMenuPage& page)
{
    if (HasGameFlag(GAME_NETWORK))
        return CreateSessionPage(page, PAGE_PAUSE);
    const bool isRace = GameLink.stage == STAGE_RACE;
    page.Subtitle(LevelAndModeText());
    page.Button(TEXT_RESUME, Resume);
    page.Button(TEXT_REPLAY, Game_OpenReplayControlsWindow).Enable(Game_GetWorldReplay() != nullptr);
    if (GameLink.mode != GAME_MODE_REPLAY)
    {
        // On a shared screen, a player who has left his controller would keep the others from their results, and from a championship's
        // next race.
        if (isRace && std::ranges::any_of(DriversHere(), Game_IsRaceOverFor))
            page.Button(PAGE_RESULTS, EndForWhoeverDrives).Hint(TEXT_RESULTS_HINT);
        // The plus signs turn both text numbers into plain integers, which gives the two branches
        // one type.
        page.Button(isRace ? +GAME_TEXT_RESTART : +TEXT_START_RACE, Game_RequestRestart).Prefer(HaveQualified());
    }
    AddOptionsAndLeave(page);
    page.OnBack(Resume);

    // The tables are built anew at each drawing, not once with the page, so they follow the race.
    if (GameLink.stage == STAGE_QUALIFYING)     // the others come in while it is open
        page.Side([](const T_RPOS& area) { QualifyingTable().Draw(area); });
    else if (isRace && GameLink.mode != GAME_MODE_FREE_DRIVE)
        page.Side([](const T_RPOS& area) { StandingsTable().Draw(area); });
}

static uint32_t PauseMessage(t_Window*, uint32_t item, uint32_t message, void*)
{
    // The key that pauses also ends the pause. Messages not dealt with here return 0.
    if (message == ACT_KEY && item == GAME_KEY_PAUSE)
        Resume();
    else if (message == ACT_REQUESTER_OK && item == TEXT_GIVE_UP)
        Game_AbandonRace();
    else
        return 0;
    return 1;
}

const T_MENU_PAGE PausePage = {.title = PAGE_PAUSE, .id = PAGE_PAUSE, .create = CreatePausePage, .message = PauseMessage,
                               .flags = PAGE_NO_WAY_BACK | PAGE_LARGE_ROWS};

// --- Which of them

// For those who drive here. A player who only watches, or has given up, waits until it is over for all.
static bool IsRaceOverHere()
{
    const std::vector<T_PLAYER*> drivers = DriversHere();
    // Without drivers all_of would be true at once and show results in the middle of a race, so
    // that case asks about the whole race instead.
    return GameLink.stage == STAGE_RACE && GameLink.mode != GAME_MODE_REPLAY &&
           (drivers.empty() ? Game_IsRaceOver() : std::ranges::all_of(drivers, Game_IsRaceOverFor));
}

void Game_OpenRacePage(t_Window*)
{
    const uint32_t results = _GameBase.system.style == STYLE_VENUE ? PAGE_VENUE_RESULTS : PAGE_RESULTS;
    const uint32_t id      = GameLink.stage == STAGE_PREVIEW ? PAGE_BEFORE_RACE : IsRaceOverHere() ? results : +PAGE_PAUSE;
    // Results and the page before the race replace the pages that are open, such as a pause page
    // when the race ends. The pause page opens without closing others, and a page already in front
    // is not closed first.
    if (id != PAGE_PAUSE && Game_CurrentPageId() != id)
        Game_CloseMenuPages();
    OpenMenuPage(id);
}
