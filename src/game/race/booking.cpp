// What is kept of a race, at its end and when it is left: best laps, the ghost, and every finisher's career.
#include <algorithm>
#include <chrono>
#include <tuple>
#include <utility>

#include "exec/exec_base.h"
#include "game/level/level_internal.h"
#include "game/race/race_internal.h"
#include "game/replay/replay_internal.h"

// --- Best laps

void NoteLap(cCar* car)
{
    constexpr uint32_t messageSeconds = 3;
    T_GAME_RACE&       race = _GameBase.race;
    const uint32_t     slot = SlotOf(car->player), time = car->race.mCurrentLap;
    const bool         isHelped = IsHandedOver(car) || car->race.mOnLap == race.autopilotLap;
    if (!_GameBase.level.settings.records || !car->player || slot == LOCAL_SLOTS || isHelped)
        return;
    T_RACE_RESULT& lap = race.pendingLaps[slot];
    if (lap.raceTime != 0 && lap.raceTime <= time)
        return;
    Game_InitRaceResult(&lap, 1);
    lap.raceTime = lap.bestLap = time;
    lap.lapMedal = Game_LapMedal(time);
    lap.timeMedal = MEDAL_NONE;
    race.playerRecords[slot] = std::min(race.playerRecords[slot].load(), time);
    if (_GameBase.system.style != STYLE_PURE)
        return;
    if (time < race.recordLap)
    {
        race.recordLap = time;
        car->dashboard.ShowMessage(MESSAGE_LAP_RECORD, messageSeconds);
    }
    if (time == car->race.mLapBest && HasFastestLap(car))
        car->dashboard.ShowMessage(MESSAGE_BEST_LAP, messageSeconds);
}

// In the account, which has him as he was before: unless he is sent sooner, the next start does it.
static void NoteUnsent(T_PLAYER* player)
{
    if (player->flags & PLAYER_PROFILE_UPLOADED)
        player->flags &= ~PLAYER_PROFILE_CURRENT;
}

static void StoreBestLaps()
{
    for (uint32_t slot = 0; slot < LOCAL_SLOTS; ++slot)
    {
        const T_RACE_RESULT lap = std::exchange(_GameBase.race.pendingLaps[slot], {});
        T_PLAYER*           player = _GameBase.players.active[slot];
        if (lap.raceTime == 0 || !player)
            continue;
        Game_StoreLapRecord({_GameBase.level.name.text, player->name, player->objConfig->name, lap});
        NoteUnsent(player);
    }
}

// --- Careers

static void AdvanceDate(T_DATE* date, int32_t count)
{
    using namespace std::chrono;
    const year_month_day from{year{date->year}, month{static_cast<unsigned>(date->month)}, day{static_cast<unsigned>(date->day)}};
    if (!from.ok())
        return;
    const year_month_day to{sys_days{from} + days{count}};
    *date = {int{to.year()}, static_cast<int32_t>(unsigned{to.month()}), static_cast<int32_t>(unsigned{to.day()})};
}

// The rating rises with the first four places and falls with the others.
static uint32_t Game_ComputeRating(uint32_t rating, uint32_t place)
{
    constexpr uint32_t forWinner = 10, perPlace = 3;
    return rating + forWinner - std::min(perPlace * place, rating + forWinner);
}

template <class T_FUNCTION>
static void ForEachCareer(T_FUNCTION function)
{
    for (const auto* list : {&_GameBase.players.local, &_GameBase.players.computer})
        for (T_PLAYER* player : *list)
            if (player->categoryConfig)
                function(player, player->categoryConfig);
}

void KeepCareers()
{
    ForEachCareer([](T_PLAYER* player, const T_CATEGORY_CONFIG* config)
    {
        player->careerBefore = {player->date, config->racesEntered, config->racesWon, config->rating};
    });

    // What another machine has added must be here before this run counts: careers that have grown apart can't be added.
    if (_GameBase.race.uploadRecords && _GameBase.level.settings.records)
        for (T_PLAYER* player : GetLocalPlayers())
            _GameBase.race.uploadRecords(player);
}

static bool CountsInCareers()
{
    return _GameBase.level.settings.records && HasRivals() && !(_GameBase.race.setup.extras & EXTRA_NOT_COUNTED);
}

// A network race's host names its finishers, but he could name anybody: a player's own truck must have come in on his own machine.
static bool HasFinished(const T_PLAYER* player)
{
    const bool isKnownHere = !HasGameFlag(GAME_NETWORK) || _GameBase.race.lastResult.raceTime != 0;
    return isKnownHere && Holds(_GameBase.race.order.finishers, player);
}

// The player's place is that by the times: a network race's host hears of the others' finishes later than of his own.
static T_CAREER CareerWithThisRace(const T_PLAYER* player)
{
    constexpr int32_t daysPerRace = 3;
    T_CAREER          career      = player->careerBefore;
    AdvanceDate(&career.date, daysPerRace);
    ++career.racesEntered;
    career.racesWon += player->place == 0;
    if (player->car && HasLocalPlayer(player->car) && player->car->resultMessage == RACE_MESSAGE_NONE)
        career.rating = Game_ComputeRating(career.rating, player->place);
    return career;
}

void Game_CountCareers()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    if (_GameBase.race.phase == PHASE_BOOKED)
        return;
    const bool counts = CountsInCareers();
    ForEachCareer([counts](T_PLAYER* player, T_CATEGORY_CONFIG* config)
    {
        const bool     isCounted = counts && HasFinished(player);
        const T_CAREER career    = isCounted ? CareerWithThisRace(player) : player->careerBefore;
        if (career.racesEntered != config->racesEntered || career.rating != config->rating)
            NoteUnsent(player);
        player->date             = career.date;
        config->racesEntered     = career.racesEntered;
        config->racesWon         = career.racesWon;
        config->rating           = career.rating;
    });
}

// The numbers of two careers that have grown apart can't be added: they share a beginning. The longer one counts.
static void JoinCategory(T_PLAYER* player, T_CATEGORY_CONFIG* config, const T_CATEGORY_CONFIG* elsewhere)
{
    for (uint32_t mode = 0; mode < TROPHY_MODES; ++mode)
        for (uint32_t column = 0; column < TROPHY_COLUMNS; ++column)
            config->trophies[mode][column] = std::max(config->trophies[mode][column], elsewhere->trophies[mode][column]);
    if (elsewhere->racesEntered <= config->racesEntered)
        return;
    config->racesEntered = elsewhere->racesEntered;
    config->racesWon     = elsewhere->racesWon;
    config->rating       = elsewhere->rating;
    config->form         = elsewhere->form;
    if (config == player->categoryConfig)
        player->careerBefore = {player->careerBefore.date, config->racesEntered, config->racesWon, config->rating};
}

void Game_JoinCareers(T_PLAYER* player, const T_PLAYER* elsewhere)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    const auto           dayOf = [](const T_DATE& date) { return std::tuple(date.year, date.month, date.day); };
    if (dayOf(elsewhere->date) > dayOf(player->date))
        player->date = player->careerBefore.date = elsewhere->date;
    for (const T_REWARD* reward : elsewhere->rewards.elements)
        Game_FindOrAddReward(&player->rewards.elements, reward->name, REWARD_OPEN);
    for (const T_CATEGORY_CONFIG* config : elsewhere->categoryConfigs)
        if (T_CATEGORY_CONFIG* own = Game_FindPlayerCategoryConfig(player, config->categoryId))
            JoinCategory(player, own, config);
}

// --- The whole

void KeepRun()
{
    if (_GameBase.race.phase == PHASE_BOOKED)
        return;
    StoreBestLaps();
    SaveRun();
}

void Game_BookRaceEnd(t_Window* window)
{
    Game_EndWorldReplay();      // which may show a race of other rules
    if (_GameBase.system.init.gameControl)
        _GameBase.system.init.gameControl(window, 0, GAME_MSG_RACE_BOOKED, nullptr);
    Game_CountSeries();
    StoreBestLaps();
    Game_SaveNewGhost();
    Game_CountCareers();
}
