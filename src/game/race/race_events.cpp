// The finish of a car, and the end of its race when it is out.
#include <algorithm>
#include <utility>

#include "exec/exec_base.h"
#include "game/game_options.h"
#include "game/menu/page.h"
#include "game/online/online.h"
#include "game/race/race_internal.h"
#include "game/replay/replay_internal.h"
#include "intuition/input/mouse.h"
#include "network/message/messages.h"
#include "vehicles/replay/replay.h"

// --- The end of the race for the local players

static bool DoesLocalCarRace()
{
    // Turns the found car into a yes or no: FindLocalCar gives null when no local car is still
    // racing, also when there is no local car at all.
    return FindLocalCar([](const cCar* car) { return !IsRaceOverFor(car); });
}

// A car that is out has its race over too, but carries a result message. Only a race that is over
// without one counts as a finish.
static bool HasLocalCarFinished()
{
    return FindLocalCar([](const cCar* car) { return IsRaceOverFor(car) && car->resultMessage == RACE_MESSAGE_NONE; });
}

static void EndLocalRace()
{
    // Both a finish and a wreck can lead here, so the phase check keeps the series from being
    // decided twice for one race.
    if (_GameBase.race.phase >= PHASE_ENDED)
        return;
    Game_DecideSeries();
    Game_StopRecording();
    _GameBase.race.phase = PHASE_ENDED;
}

void Game_ShowPlayerFinished(T_PLAYER* player)
{
    GameLink.stepsPerFrame = 1;
    // One bit per local slot: slot 0 sets 1, slot 1 sets 2. The bits add up, so two players who
    // finish close together are both served.
    _GameBase.race.finishViewsRequested |= 1u << SlotOf(player);
    if (player == Game_LocalPlayer())
        Game_SetMotionSeatActive(false);
    // With several local players the first finish leaves the race running. Only when none of them
    // races any more does it end.
    if (!DoesLocalCarRace())
        EndLocalRace();
}

// Places count from 0, so the winner gets MUSIC_WINNER itself and later places the pieces after
// it, up to MUSIC_OTHERS. Once a series is finished its own place decides instead of that of the
// last race. A duel has no second prize: every place but 0 gets MUSIC_OTHERS.
static uint32_t ChooseEndMusic(const T_PLAYER* player)
{
    const uint32_t place = Game_IsSeries() && Game_IsSeriesFinished() ? player->seriesPlace : player->place;
    if (GameLink.mode == GAME_MODE_DUEL && place > 0)
        return MUSIC_OTHERS;
    return std::min<uint32_t>(MUSIC_WINNER + place, MUSIC_OTHERS);
}

void ShowResultsUnasked()
{
    UnHideMouse();
    ShowResultsPage();
    if (cMenuPage* page = cMenuPage::Of(Game_CurrentPage()))
        page->GiveTimeToRead();
}

void Game_ShowRaceEnd(T_PLAYER* player)
{
    // Leaves only when the player isn't racing and has no vote pending. With both flags set the
    // masked value differs from PLAYER_NOT_RACING, and the function goes on.
    if ((player->flags & (PLAYER_NOT_RACING | PLAYER_VOTE_PENDING)) == PLAYER_NOT_RACING)
        return;
    {
        // The control task changes places and series places, so they are read under its semaphore.
        // The block ends before the results page opens, which then doesn't hold that task up.
        const cSemaphoreLock lock(&_ExecBase.control);
        Game_PlayMenuMusic(ChooseEndMusic(player));
    }
    // A dashboard that shows the result message itself makes the page unnecessary; the music has
    // started by then all the same.
    if (player->car && player->car->dashboard.ShowsValue("ResultMessageID"))
        return;
    Game_SetPause(PAUSE_OFF);
    ShowResultsUnasked();
}

// --- The finish

static T_RACE_RESULT MakeResult(const cCar* car)
{
    constexpr float percentPerDamage = 25.0f;       // the total runs to 4
    const T_SERIES& series = _GameBase.race.series;
    const float     damage = car->chassis.damage[DAMAGE_TOTAL] * percentPerDamage;
    T_RACE_RESULT   result;
    Game_InitRaceResult(&result, GameLink.laps);
    result.raceTime = static_cast<uint32_t>(car->race.mRaceTime);
    result.startPosition = car->player->startPosition;
    // Taken before Game_PlayerFinished appends this driver, so the count is the number of those
    // already in: 0 for the first, 2 for the third.
    result.finishOrder = static_cast<uint8_t>(_GameBase.race.order.finishers.count);
    // The fraction is cut off: a total of 2.5 gives 62.5 and is stored as 62. The bounds keep the
    // value within a percentage and the byte.
    result.damage = static_cast<uint8_t>(damage > 0.0f ? std::min(damage, 100.0f) : 0.0f);
    result.events = static_cast<uint8_t>(GameLink.mode == GAME_MODE_CHAMPIONSHIP ? series.events : 1);
    // Reads finishOrder to settle the event bonus, so it comes after that field is set. The score
    // comes last because it is computed from the filled record.
    Game_FillRaceResult(&result, car);
    result.score = static_cast<uint32_t>(Game_ScoreTotal(&result));
    return result;
}

// Whether the race makes statistics and records. Noted for his series, since the computer drives his truck on afterwards.
static bool CloseRun(const T_PLAYER* player)
{
    // Needs a player with a car. A finish sets DYNOBJ_AUTOPILOT before this is asked, but
    // IsHandedOver tests DYNOBJ_AUTOPILOT2, so finishing alone doesn't disqualify a run.
    const bool isCounted = GameLink.stage == STAGE_RACE && !HasGameFlag(GAME_NETWORK) && _GameBase.level.settings.records &&
                           Game_IsRaceCounted() && !IsHandedOver(player->car);
    if (isCounted)
        _GameBase.race.countedRuns |= 1u << SlotOf(player);
    return isCounted;
}

// There is one lastResult and one set of result options for all local players, so the last of them
// to finish leaves his values there.
static void KeepLocalResult(T_PLAYER* player, const T_RACE_RESULT& result)
{
    T_GAME_RACE& race = _GameBase.race;
    race.lastResult = result;
    GameOptions.resultStatus = RESULT_FINISHED;
    GameOptions.resultFinishTime = result.raceTime;
    Game_SetRewardNotices(player);
    if (!IsHandedOver(player->car))
        Game_ChallengeGhost(player, result);
    // A network race skips CloseRun. Otherwise CloseRun is asked before the mode, so a duel's
    // round is still noted in countedRuns although its statistics and records aren't added here.
    if (HasGameFlag(GAME_NETWORK))
    {
        SendRaceEvent(NET_EVENT_FINISH_RACE, {result.raceTime});
        CheckNetworkRace(false);
    }
    else if (CloseRun(player) && GameLink.mode != GAME_MODE_DUEL)       // whose rounds count only together
    {
        Game_CountRaceStats(player);
        Game_AddRaceRecords(player);
    }
    Game_ExchangeSoon(player);
}

static void FinishRace(cCar* car)
{
    T_PLAYER*           player = car->player;
    // Must precede Game_PlayerFinished, which lengthens the row of finishers that MakeResult
    // counts.
    const T_RACE_RESULT result = MakeResult(car);
    Game_PlayerFinished(player, result.finishOrder, result.raceTime);
    // Game_PlayerFinished may have sorted the driver to another place by his time. This passes the
    // place on as it now stands, to give it its points.
    Game_SetPlayerPlace(player, player->place);
    player->results[std::min<uint32_t>(_GameBase.race.series.eventIndex, MAX_EVENTS - 1)] = result;
    player->eventScore = result.score;
    car->race.mCarsAhead = player->place;
    if (HasLocalPlayer(car))
        KeepLocalResult(player, result);
    if (GameLink.mode == GAME_MODE_RATED || GameLink.mode == GAME_MODE_RATED2)
        Game_AdjustPlayerRating(player);
}

static void FinishQualifying(cCar* car, const T_LAP_PASSAGE& passage)
{
    // A qualifying finish has no place of its own: the driver keeps his grid position. The 0
    // passed as value below is never entered, since Game_PlayerFinished fills its tables only in
    // STAGE_RACE.
    Game_RecordBestValue(car->player, static_cast<uint32_t>(passage.time));
    if (HasLocalPlayer(car))
        SendRaceEvent(NET_EVENT_QUALIF_TIME, {static_cast<uint32_t>(passage.bestTime)});
    Game_PlayerFinished(car->player, car->player->startPosition, 0);
}

static void AnnouncePlace(cCar* car)
{
    constexpr uint32_t lastMessage = 4, seconds = 30;
    // Places from 4 on share one message: place 7 shows message 4.
    car->dashboard.ShowResultMessage(std::min<uint32_t>(car->player->place, lastMessage), seconds);
}

// Another player's machine reports his finish itself.
void Game_OnLapPassed(cCar* car, uint32_t tag, const T_LAP_PASSAGE* passage)
{
    // The passage is read only for tag 0 outside a replay, and a car without a player goes no
    // further, so the code below may use car->player.
    if (tag != 0 || GameLink.mode == GAME_MODE_REPLAY || !IsFinishingLap(passage->lap) || !car->player ||
        car->device.playerKind == PLAYER_NETWORK)
        return;
    if (GameLink.stage == STAGE_QUALIFYING)
        FinishQualifying(car, *passage);
    else
        FinishRace(car);
    // The result is booked before the computer takes the wheel, because CloseRun and the ghost's
    // challenge depend on whether the car is handed over.
    Game_SwitchCarToAutopilot(car->player, true);
    if (!HasLocalPlayer(car))
        return;
    Game_ShowPlayerFinished(car->player);
    AnnouncePlace(car);
}

// --- Out of the race

void TakeDriverOut(T_PLAYER* player)
{
    // Called for its note in countedRuns; the answer isn't needed here.
    if (HasLocalPlayer(player->car))
        CloseRun(player);
    Game_PlayerOut(player);
}

static void EndGameOver(cCar* car)
{
    _GameBase.race.narrow_screen = 0;
    // The exchange reads and clears in one step, so the car is released once for each game over,
    // and not at all when there was none.
    if (!GameLink.game_over.exchange(0))
        return;
    car->flags &= ~(DYNOBJ_FIXED | DYNOBJ_AUTOPILOT | DYNOBJ_AUTOPILOT2);
    if (HasGameFlag(GAME_REPLAYING))
        return;
    car->device.RestoreVehicleDeviceMode();
    Game_SetMotionSeatActive(true);
}

static void BeginGameOver(cCar* car, uint32_t result)
{
    t_Replay* replay = Game_GetWorldReplay();
    // A value other than 0 also makes Game_OnCarOut ignore further wrecks until EndGameOver clears
    // it.
    GameLink.game_over = result;
    if (HasGameFlag(GAME_REPLAYING))
    {
        replay->loopPlayback = false;
        return;
    }
    if (replay)
        replay->ringRecording = false;
    GameOptions.resultStatus = RESULT_OUT;
    GameOptions.resultPlace = 0;
    GameOptions.resultFinishTime = static_cast<uint32_t>(car->race.mRaceTime);
    Game_DecideSeries();
    Game_PlayMenuMusic(MUSIC_OUT);
    TakeCarOut(car);
    _GameBase.race.outViewRequested = true;
}

// Of several local players the last decides: the race ends as a finish when one of them has finished, else with "game over".
void Game_OnCarOut(T_PLAYER* player, uint32_t result)
{
    // No message means that the car is back in the race, which undoes the game over.
    if (result == RACE_MESSAGE_NONE)
        return EndGameOver(player->car);
    if (player == Game_LocalPlayer() && HasGameFlag(GAME_FEEDBACK))
        Game_SetMotionSeatActive(false);        // though the others race on
    if (GameLink.game_over || DoesLocalCarRace())
        return;
    // Example with two local players: if one has finished and the other is wrecked, the race ends
    // as a finish. If both are wrecked, the second wreck brings the game over with its own result.
    if (!HasLocalCarFinished())
        BeginGameOver(player->car, result);
    else if (!HasGameFlag(GAME_REPLAYING))
        EndLocalRace();
}
