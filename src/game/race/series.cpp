// What a finished race means for its player: his place in a duel or championship, trophies, rewards, records and rating.
#include <algorithm>

#include "exec/exec_base.h"
#include "game/race/race_internal.h"

static T_SERIES& Series()
{
    return _GameBase.race.series;
}

static bool IsRunInRounds()
{
    const bool isShared = HasGameFlag(GAME_NETWORK) && (GameLink.mode == GAME_MODE_RACE || GameLink.mode == GAME_MODE_NETWORK);
    return isShared || GameLink.mode == GAME_MODE_DUEL;
}

bool Game_IsSeriesFinished()
{
    if (IsRunInRounds())
        return Series().round + 1 >= Series().rounds;
    return GameLink.mode != GAME_MODE_CHAMPIONSHIP || Series().eventIndex + 1 >= Series().events;
}

static bool HasWonSeries(const T_PLAYER* player)
{
    return Game_IsSeriesFinished() && player->seriesPlace == 0;
}

bool Game_IsPlayerCounted(const T_PLAYER* player)
{
    return GameLink.mode == GAME_MODE_ARCADE || !(player->extras & EXTRA_NOT_COUNTED);
}

// --- The place in a series

// Of the players at this machine: a computer driver's win stands.
static bool IsEarlierWinnerOut()
{
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        if (IsLocalCar(car) && car->player->previousPlace == 0 && car->resultMessage != RACE_MESSAGE_NONE)
            return true;
    return false;
}

// With a round each, the faster of the two wins decides, unless its driver is out.
static T_DUEL_PLACE DecideDuel(const T_PLAYER* player)
{
    const bool     wonNow = player->place == 0;
    const bool     wonBefore = Series().round > 0 ? player->previousPlace == 0 : wonNow;
    const uint32_t now = _GameBase.race.order.finish.entries[0].value, before = Series().previousLeaderTime;
    if (wonNow == wonBefore || (wonNow && IsEarlierWinnerOut()))
        return wonNow ? DUEL_WON : DUEL_LOST;
    if (now == before)
        return DUEL_TIE;
    return wonNow == (now < before) ? DUEL_WON : DUEL_LOST;
}

void Game_ComputeSeriesPlace(T_PLAYER* player)
{
    if (GameLink.mode == GAME_MODE_CHAMPIONSHIP)
        Game_SyncNetworkPlayers();
    else if (GameLink.mode != GAME_MODE_DUEL)
        player->seriesPlace = player->place;
    else if (Game_IsSeriesFinished())
        player->seriesPlace = DecideDuel(player);
}

// --- From race to race

// Those who are still on their way are placed by their progress.
static void Game_FoldRacePoints()
{
    Game_SyncNetworkPlayers();
    for (const cCar* car : CarsOf(GameLink.raceWorld))
    {
        T_PLAYER* player = car->player;
        if (!player)
            continue;
        player->totalPoints += player->eventPoints;
        player->totalScore += player->eventScore;
        player->previousPlace = player->place;
        player->lastEvent = static_cast<uint8_t>(Series().eventIndex);
    }
}

void Game_NextSeriesRound()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    Game_FoldRacePoints();
    const T_RANK_ENTRY& leader = _GameBase.race.order.finish.entries[0];
    Series().previousLeaderTime = leader.player ? leader.value : NO_TIME_MARKER;    // any win is faster than a round without one
    if (++Series().round >= Series().rounds)
        Series().round = 0;
}

void Game_NextChampionshipEvent()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    ++Series().eventIndex;
    Game_FoldRacePoints();
}

// --- Trophies and rewards

// The columns of a series' trophies; those of a single race are its first three places and all others.
enum T_SERIES_TROPHY : uint32_t
{
    TROPHY_WON,
    TROPHY_WON_FROM_START,
    TROPHY_LOST,
};

static void CountSeries(T_PLAYER* player, const T_REWARD_SET* rewards)
{
    uint16_t* trophies = player->categoryConfig->trophies[GameLink.mode];
    if (player->seriesPlace != 0)
    {
        ++trophies[TROPHY_LOST];
        return;
    }
    Game_GiveRewards(rewards, player);
    ++trophies[TROPHY_WON];
    trophies[TROPHY_WON_FROM_START] += Series().startedAtBeginning;
}

static void CountRace(T_PLAYER* player, T_GAME_MODE mode)
{
    ++player->categoryConfig->trophies[mode][std::min<uint32_t>(player->place, TROPHY_COLUMNS - 1)];
    if (player->place == 0)
        Game_GiveRewards(&_GameBase.players.levelRewards, player);
}

void Game_CountRaceStats(T_PLAYER* player)
{
    const T_GAME_PLAYERS& players = _GameBase.players;
    const bool            isDuel = GameLink.mode == GAME_MODE_DUEL, isChampionship = GameLink.mode == GAME_MODE_CHAMPIONSHIP;
    if ((isDuel || isChampionship) && Game_IsSeriesFinished())
        CountSeries(player, isDuel ? &players.levelRewards : &players.championship.rewards);
    if (!isDuel)
        CountRace(player, isChampionship ? GAME_MODE_RACE : GameLink.mode);
}

void Game_SetRewardNotices(T_PLAYER* player)
{
    constexpr uint8_t    podiumPlaces = 3;
    const T_RACE_RESULT& result = _GameBase.race.lastResult;
    const uint8_t        medal = std::min(result.lapMedal, result.timeMedal);
    const bool           isDuel = GameLink.mode == GAME_MODE_DUEL;
    const bool           hasWon = isDuel ? HasWonSeries(player) : player->place == 0;
    const bool           isChampion = GameLink.mode == GAME_MODE_CHAMPIONSHIP && HasWonSeries(player);
    const bool           isCounted = Game_IsPlayerCounted(player);

    // Cleared at the start: who finishes later on a split screen doesn't take away what another has won.
    T_REWARD_NOTICES& notices = _GameBase.race.notices;
    notices.podium |= isDuel ? hasWon : player->place < podiumPlaces;
    notices.medal |= medal != MEDAL_NONE;
    notices.reward |= hasWon && isCounted && !IsListEmpty(&_GameBase.players.levelRewards.elements);
    notices.goldMedal |= medal == MEDAL_GOLD;
    notices.championshipWon |= isChampion;
    notices.championshipReward |= isChampion && isCounted;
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

// The score of all its races so far, and a bonus for each event when the last was won.
static T_RACE_RESULT ResultOfSeries(const T_PLAYER* player)
{
    T_RACE_RESULT whole = _GameBase.race.lastResult;
    const int32_t bonus = Game_ScoreItemBest(&whole, SCORE_LEVEL_FACTOR) * Game_ScoreItem(&whole, SCORE_EVENTS);
    whole.score += player->totalScore + static_cast<uint32_t>(bonus);
    whole.finishOrder = player->seriesPlace;
    return whole;
}

void Game_AddRaceRecords(T_PLAYER* player)
{
    const bool         isChampionship = GameLink.mode == GAME_MODE_CHAMPIONSHIP;
    T_RECORD_CANDIDATE candidate = {_GameBase.level.name.text, player->name, player->objConfig->name, _GameBase.race.lastResult};
    if (GameLink.mode != GAME_MODE_DUEL)        // whose rounds count only together
    {
        Game_StoreRaceRecord(candidate);
        Game_StoreScoreRecord(candidate);
    }
    if (!isChampionship && !(GameLink.mode == GAME_MODE_DUEL && Game_IsSeriesFinished()))
        return;
    if (isChampionship)
        candidate.level = Game_LocalPlayer()->categoryConfig->event.text;
    candidate.result = ResultOfSeries(player);
    Game_StoreScoreRecord(candidate);
}
