// What is kept of a race, at its end and when it is left: best laps, the ghost, and every finisher's career.
#include <algorithm>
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

static void StoreBestLaps()
{
    for (uint32_t slot = 0; slot < LOCAL_SLOTS; ++slot)
    {
        const T_RACE_RESULT lap = std::exchange(_GameBase.race.pendingLaps[slot], {});
        T_PLAYER*           player = _GameBase.players.active[slot];
        if (lap.raceTime == 0 || !player)
            continue;
        Game_StoreLapRecord({_GameBase.level.name.text, player->name, player->objConfig->name, lap});
    }
}

// --- Careers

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

void BeginCareersOfRun()
{
    ForEachCareer([](T_PLAYER* player, const T_CATEGORY_CONFIG*) { player->ofThisRun = {}; });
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
static T_CAREER CareerOfRun(const T_PLAYER* player, uint32_t ratingBefore)
{
    const bool isRated = player->car && HasLocalPlayer(player->car) && player->car->resultMessage == RACE_MESSAGE_NONE;
    return {.racesEntered = 1,
            .racesWon     = player->place == 0,
            .rating       = isRated ? Game_ComputeRating(ratingBefore, player->place) - ratingBefore : 0};
}

static void CountRun(T_PLAYER* player, T_CATEGORY_CONFIG* config, bool counts)
{
    const T_CAREER before = std::exchange(player->ofThisRun, {});
    if (counts && HasFinished(player))
        player->ofThisRun = CareerOfRun(player, config->rating - before.rating);
    config->racesEntered += player->ofThisRun.racesEntered - before.racesEntered;
    config->racesWon += player->ofThisRun.racesWon - before.racesWon;
    config->rating += player->ofThisRun.rating - before.rating;
}

void Game_CountCareers()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    const bool           isBooked = _GameBase.race.phase == PHASE_BOOKED, counts = !isBooked && CountsInCareers();
    ForEachCareer([=](T_PLAYER* player, T_CATEGORY_CONFIG* config)
    {
        if (!isBooked)
            CountRun(player, config, counts);
        Game_NoteCareer(player);
    });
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
