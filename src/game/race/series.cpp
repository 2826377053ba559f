// What a finished race means for its player: his place in a duel or championship, trophies, rewards, records and rating.
#include <algorithm>
#include <utility>

#include "exec/exec_base.h"
#include "game/race/race_internal.h"

static T_SERIES& Series()
{
    return _GameBase.race.series;
}

bool Game_IsSeriesAtStart()
{
    return Series().round == 0 && Series().eventIndex == 0;
}

bool Game_IsSeriesFinished()
{
    return GameLink.mode == GAME_MODE_CHAMPIONSHIP ? Series().eventIndex + 1 >= Series().events : Series().round + 1 >= Series().rounds;
}

bool Game_IsSeries()
{
    return GameLink.mode == GAME_MODE_DUEL || GameLink.mode == GAME_MODE_CHAMPIONSHIP;
}

static bool HasWonSeries(const T_PLAYER* player)
{
    return Game_IsSeriesFinished() && player->seriesPlace == 0;
}

bool Game_IsRaceCounted()
{
    return GameLink.mode == GAME_MODE_ARCADE || !(_GameBase.race.setup.extras & EXTRA_NOT_COUNTED);
}

// --- The place in a series

static bool IsOut(const T_PLAYER* player)
{
    return Holds(_GameBase.race.order.out, player);
}

// Of the players at this machine: a computer driver's win stands.
static bool IsEarlierWinnerOut()
{
    return FindLocalCar([](const cCar* car) { return car->player->previousPlace == 0 && IsOut(car->player); });
}

// Any win is faster than a round without one.
static uint32_t WinnersTime()
{
    const T_RANK_ENTRY& leader = _GameBase.race.order.finish.entries[0];
    return leader.player ? leader.value : NO_TIME_MARKER;
}

// More wins decide. With one each it is the faster of the two, unless its driver is out.
static T_DUEL_PLACE DecideDuel(const T_PLAYER* player)
{
    const bool     wonNow = player->place == 0;
    const bool     wonBefore = Series().round > 0 ? player->previousPlace == 0 : wonNow;
    const uint32_t now = WinnersTime(), before = Series().previousLeaderTime;
    if (wonNow == wonBefore || (now != NO_TIME_MARKER && IsEarlierWinnerOut()))
        return wonNow ? DUEL_WON : DUEL_LOST;
    if (now == before)
        return DUEL_TIE;
    return wonNow == (now < before) ? DUEL_WON : DUEL_LOST;
}

void Game_ComputeSeriesPlace(T_PLAYER* player)
{
    if (GameLink.mode == GAME_MODE_DUEL && Game_IsSeriesFinished())
        player->seriesPlace = DecideDuel(player);
    else if (!Game_IsSeries())
        player->seriesPlace = player->place;
}

// Asked before he gets them: nobody is told twice that something is unlocked.
static bool HasNewReward(const T_REWARD_SET& rewards, const T_PLAYER* player)
{
    for (const T_REWARD* reward : rewards.elements)
        if (!FindNode(player->rewards.elements.head, reward->name))
            return true;
    return false;
}

static void SetSeriesNotices()
{
    const T_GAME_PLAYERS& players = _GameBase.players;
    const T_REWARD_SET&   rewards = GameLink.mode == GAME_MODE_CHAMPIONSHIP ? players.championship.rewards : players.levelRewards;
    bool                  hasWon = false, isRewarded = false;
    for (const cCar* car : CarsOf(GameLink.raceWorld))
    {
        const bool isWinner = HasLocalPlayer(car) && HasWonSeries(car->player);
        hasWon |= isWinner;
        isRewarded |= isWinner && Game_IsRaceCounted() && HasNewReward(rewards, car->player);
    }
    T_REWARD_NOTICES& notices = _GameBase.race.notices;
    if (GameLink.mode == GAME_MODE_CHAMPIONSHIP)
    {
        notices.championshipWon = hasWon;
        notices.championshipReward = isRewarded;
    }
    else
    {
        notices.podium = hasWon;
        notices.reward = isRewarded;
    }
}

void Game_DecideSeries()
{
    if (GameLink.stage != STAGE_RACE)
        return;
    if (Game_IsSeries())
        Game_SyncNetworkPlayers();      // which ranks a championship by its points
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        if (car->player)
            Game_ComputeSeriesPlace(car->player);
    if (Game_IsSeries())
        SetSeriesNotices();
}

// --- From race to race

// Those who are still on their way are placed by their progress.
static void Game_FoldRacePoints()
{
    Game_SyncNetworkPlayers();
    for (const cCar* car : CarsOf(GameLink.storeWorld))     // their drivers have watched or given up
        if (car->player)
            car->player->previousPlace = PLACE_OUT;
    for (const cCar* car : CarsOf(GameLink.raceWorld))
    {
        T_PLAYER* player = car->player;
        if (!player)
            continue;
        player->totalPoints += player->eventPoints;
        player->totalScore += player->eventScore;
        player->previousPlace = player->place;
    }
}

void Game_NextSeriesRound()
{
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        Game_CountSeries();
        Game_FoldRacePoints();
        Series().previousLeaderTime = WinnersTime();
        if (++Series().round >= Series().rounds)
            Series().round = 0;
        else
            _GameBase.race.order.bestValues = {};       // until they qualify anew, the next grid is this result
    }
    KeepRun();
}

void Game_NextChampionshipEvent()
{
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        Game_CountSeries();
        ++Series().eventIndex;
        Game_FoldRacePoints();
    }
    KeepRun();
}

// --- Trophies and rewards

static void CountSeriesTrophy(T_PLAYER* player)
{
    uint16_t* trophies = player->categoryConfig->trophies[GameLink.mode];
    if (player->seriesPlace != 0)
    {
        ++trophies[TROPHY_LOST];
        return;
    }
    const T_GAME_PLAYERS& players = _GameBase.players;
    Game_GiveRewards(GameLink.mode == GAME_MODE_DUEL ? &players.levelRewards : &players.championship.rewards, player);
    ++trophies[TROPHY_WON];
    trophies[TROPHY_WON_FROM_START] += Series().startedAtBeginning;
}

// Against the clock, or alone on the track, there is nobody to beat. A championship is driven for its cup all the same.
bool HasRivals()
{
    return GameLink.mode == GAME_MODE_CHAMPIONSHIP || (GameLink.mode != GAME_MODE_TIME_TRIAL && Game_GetRaceStandings().size() > 1);
}

void Game_CountRaceStats(T_PLAYER* player)
{
    const T_GAME_MODE mode = GameLink.mode == GAME_MODE_CHAMPIONSHIP ? GAME_MODE_RACE : GameLink.mode;
    if (HasRivals())
        ++player->categoryConfig->trophies[mode][std::min<uint32_t>(player->place, TROPHY_COLUMNS - 1)];
    if (player->place == 0)
        Game_GiveRewards(&_GameBase.players.levelRewards, player);
}

void Game_SetRewardNotices(T_PLAYER* player)
{
    constexpr uint8_t podiumPlaces = 3;
    if (GameLink.mode == GAME_MODE_DUEL)
        return;

    // Cleared at the start: a player who finishes later on a split screen doesn't take away what another has won.
    T_REWARD_NOTICES& notices = _GameBase.race.notices;
    notices.podium |= player->place < podiumPlaces;
    notices.reward |= player->place == 0 && Game_IsRaceCounted() && HasNewReward(_GameBase.players.levelRewards, player);
}

void Game_AdjustPlayerRating(T_PLAYER* player)
{
    static constexpr int32_t changes[] = {10, 7, 5, 2, 0, 0, -2, -5, -7, -10};      // by place
    constexpr int32_t        lowest = 50, highest = 100;
    if (!player->categoryConfig)
        return;
    uint32_t&     form = player->categoryConfig->form;
    const int32_t change = changes[std::min<size_t>(player->place, std::size(changes) - 1)];
    form = static_cast<uint32_t>(std::clamp<int64_t>(int64_t{form} + change, lowest, highest));
}

// --- Records

static T_RECORD_CANDIDATE CandidateOf(const T_PLAYER* player, const char* event, const T_RACE_RESULT& result)
{
    return {event, player->name, player->objConfig->name, result};
}

void Game_AddRaceRecords(T_PLAYER* player)
{
    const T_RECORD_CANDIDATE candidate = CandidateOf(player, _GameBase.level.name.text, _GameBase.race.lastResult);
    Game_StoreRaceRecord(candidate);
    Game_StoreScoreRecord(candidate);
}

// The score of all its races so far, and a bonus for each event when the last was won.
static T_RACE_RESULT ResultOfSeries(const T_PLAYER* player)
{
    T_RACE_RESULT whole = player->results[std::min<uint32_t>(Series().eventIndex, MAX_EVENTS - 1)];
    if (IsOut(player))      // that one is of another race
    {
        Game_InitRaceResult(&whole, GameLink.laps);
        whole.eventBonus = 0;
    }
    const int32_t bonus = Game_ScoreItemBest(&whole, SCORE_LEVEL_FACTOR) * Game_ScoreItem(&whole, SCORE_EVENTS);
    whole.score = player->totalScore + player->eventScore + static_cast<uint32_t>(bonus);
    whole.finishOrder = player->seriesPlace;
    return whole;
}

static void AddSeriesRecord(T_PLAYER* player)
{
    const bool  isChampionship = GameLink.mode == GAME_MODE_CHAMPIONSHIP;
    const char* event = isChampionship ? _GameBase.race.setup.event.c_str() : _GameBase.level.name.text;
    if (!isChampionship && !Game_IsSeriesFinished())
        return;
    Game_StoreScoreRecord(CandidateOf(player, event, ResultOfSeries(player)));
    Game_ExchangeSoon(player);
}

// --- The series with this race

// A wreck makes no statistics, but takes away nothing that is won all the same.
static void CountInSeries(T_PLAYER* player)
{
    if (IsOut(player) && !HasWonSeries(player))
        return;
    if (Game_IsSeriesFinished())
        CountSeriesTrophy(player);
    AddSeriesRecord(player);
}

void Game_CountSeries()
{
    const uint32_t runs = std::exchange(_GameBase.race.countedRuns, 0);
    if (runs == 0 || !Game_IsSeries())
        return;
    Game_DecideSeries();
    for (uint32_t slot = 0; slot < LOCAL_SLOTS; ++slot)
        if (runs >> slot & 1)
            CountInSeries(_GameBase.players.active[slot]);
}
