// What the triggers that a car passes mean for its race: laps, checkpoints, gates and zones.
#include "vehicles/autopilot/placement.h"
#include "vehicles/race/race_internal.h"

static constexpr uint32_t MESSAGE_SECONDS = 3;

// The tuner drives as long as it likes, and its laps are no player's.
static bool IsDrivenHereAndNow(const cCar* car)
{
    return IsLocalCar(car) && !HasGameFlag(GAME_REPLAYING) && !car->autopilot.tuner.active;
}

// --- Checkpoint racing

// Milliseconds to the next checkpoint. An easy race gives 15 seconds and the game script's supplement more than a hard one.
static uint32_t TimeGivenBy(const T_TRIGGER& trigger)
{
    constexpr uint32_t easyBonus = 15000;
    constexpr uint32_t hard = 100, easy = 50;
    return trigger.value + (hard - std::min(GameLink.difficulty, hard)) * (GameLink.checkpointAdd + easyBonus) / (hard - easy);
}

static void GiveTime(cCar* car, uint32_t time)
{
    car->race.mTimeLeft = static_cast<int32_t>(time);
    car->device.RestoreVehicleDeviceMode();         // out of overtime
}

static void AnnounceTimeGain(const cCar* car, const T_TRIGGER& trigger)
{
    if (!GameLink.checkpointRacing || !IsDrivenHereAndNow(car))
        return;
    PlayRaceSound(RACE_SOUND_CHECKPOINT);
    if (HasGameFlag(GAME_NETWORK) && GameLink.reportTimeGain && (trigger.kind == TRIGGER_LAP || trigger.value != 0))
        GameLink.reportTimeGain(trigger.checkpointBit, TimeGivenBy(trigger));
}

// Also while the deadline runs and in a qualifying: without its checkpoints nobody could complete a lap.
static bool IsNetworkRaceOpen()
{
    const uint32_t stage = GameLink.networkStage;
    return stage == NETWORK_RACING || stage == NETWORK_DEADLINE || stage == NETWORK_FREE_RUN;
}

bool AcceptCheckPoint(cCar* car, uint32_t bit, uint32_t time)
{
    const auto passed = static_cast<uint32_t>(car->race.mCheckPointMask);
    const bool isNext = !(passed & bit) && (bit == 1 || passed & bit >> 1);
    const bool isOut = GameLink.game_over && IsLocalCar(car);
    if (!isNext || isOut || (HasGameFlag(GAME_NETWORK) && !IsNetworkRaceOpen()))
        return false;
    if (time > 0)
        GiveTime(car, time);
    car->race.mCheckPointMask |= static_cast<int32_t>(bit);
    return true;
}

static void PassCheckpoint(cCar* car, const T_TRIGGER& trigger)
{
    if (IsRaceOverFor(car) || !AcceptCheckPoint(car, trigger.checkpointBit, TimeGivenBy(trigger)))
        return;
    car->race.touched.mEvents |= RACE_EVENT_CHECKPOINT;
    AnnounceTimeGain(car, trigger);
}

// --- The lap line

// A venue's desk may shorten a race for drivers who are further.
bool IsFinishingLap(int32_t lap)
{
    if (!IsRaceMode(GetDrivingRules()))
        return false;
    return GameLink.stage == STAGE_QUALIFYING ? lap == 1 : GameLink.stage == STAGE_RACE && lap >= static_cast<int32_t>(GameLink.laps);
}

static void BeginFirstLap(cCar* car)
{
    car->race.mCurrentLap = 0;
    car->race.mOnLap = 1;
    car->race.mCheckPointMask = 0;      // those of a drive before the line
    car->autopilot.mInitTotLen = car->autopilot.mTotLen;
}

static void KeepLapTime(cCar* car)
{
    constexpr uint32_t growth = 10;
    cRaceState&        race = car->race;
    AddTableEntryResize(&race.mLapTimes, &race.mCurrentLap, growth);
    if (IsLocalCar(car) && GameLink.stage == STAGE_RACE && !IsFinishingLap(race.mOnLap) && IsFinishingLap(race.mOnLap + 1))
        car->dashboard.ShowMessage(MESSAGE_LAST_LAP, MESSAGE_SECONDS);
}

static void KeepBestLap(cCar* car)
{
    car->race.mLapBest = std::min(car->race.mLapBest, car->race.mCurrentLap);
    if (IsDrivenHereAndNow(car) && GameLink.onLap)
        GameLink.onLap(car);
}

static void ReportLap(cCar* car)
{
    const cRaceState& race = car->race;
    T_LAP_PASSAGE     passage = {race.mOnLap, static_cast<int32_t>(race.mCurrentLap), static_cast<int32_t>(race.mLapBest)};
    if (car->eventCallback && !car->autopilot.tuner.active)
        car->eventCallback(car, VEHICLE_LAP, 0, &passage);
}

// The game must not hear of a finish twice, but the car has to go on as it did then.
static void RepeatFinish(cCar* car)
{
    if (!IsFinishingLap(car->race.mOnLap) || car->device.playerKind == PLAYER_NETWORK)
        return;
    car->flags |= DYNOBJ_AUTOPILOT;
    if (GameLink.onReplayFinish)
        GameLink.onReplayFinish(car);
}

static void CompleteLap(cCar* car, const T_TRIGGER& line)
{
    AnnounceTimeGain(car, line);
    GiveTime(car, TimeGivenBy(line));
    if (HasGameFlag(GAME_REPLAYING))
        RepeatFinish(car);
    else
    {
        KeepLapTime(car);
        KeepBestLap(car);
        ReportLap(car);
    }

    cRaceState& race = car->race;
    ++race.mOnLap;
    race.mCurrentLap = 0;
    race.mCheckPointMask = 0;
}

static void CrossLapLine(cCar* car, const T_TRIGGER& line)
{
    if (IsRaceOverFor(car))
        return;
    car->race.touched.mEvents |= RACE_EVENT_LAP;
    if (car->race.mOnLap == 0)
        BeginFirstLap(car);
    else if (car->race.mCheckPointMask == LevelTriggers.allCheckpoints && GameLink.stage != STAGE_DEMONSTRATION)
        CompleteLap(car, line);
}

// --- Gates

// Gates come in groups of four, from 1. The first of a group must be followed by the second, the third by the fourth.
static void PassGate(cCar* car, const T_TRIGGER& trigger)
{
    int32_t&       armed = car->race.mMultiCheckValue;
    const uint32_t entered = static_cast<uint32_t>(armed) - 1, gate = trigger.value - 1;
    if (armed == 0 || entered / 4 != gate / 4)
    {
        if (trigger.value % 2 == 1)
            armed = static_cast<int32_t>(trigger.value);
    }
    else if (gate == (entered ^ 1))
        armed = 0;
    else if (gate != entered)
        RequestRespawn(car, RESPAWN_FORBIDDEN_PLACE);
}

// --- Zones

static void EnterShadow(cCar* car, const T_TRIGGER& trigger)
{
    if (GameLink.shadowZones)
        car->race.touched.mEvents |= RACE_EVENT_SHADOW;
    car->race.mShadowTrigger = &trigger;
}

static void EnterReverb(cCar* car, const T_TRIGGER& trigger)
{
    car->race.touched.mEvents |= RACE_EVENT_REVERB;
    car->race.mReverbTrigger = &trigger;
}

static void PraiseJump(cCar* car, const T_TRIGGER&)
{
    if (IsDrivenHereAndNow(car) && !IsRaceOverFor(car))
        car->dashboard.ShowMessage(MESSAGE_GREAT_JUMP, MESSAGE_SECONDS);
}

// --- All kinds

void OnRaceTrigger(cCar* car, const T_TRIGGER& trigger)
{
    using T_ACTION = void (*)(cCar*, const T_TRIGGER&);
    static constexpr T_ACTION actions[TRIGGER_KINDS] = {CrossLapLine, EnterShadow, EnterReverb, PassCheckpoint, PraiseJump, PassGate};

    T_TRIGGER_FLAGS& touched = car->race.touched;
    const int32_t    kind = 1 << trigger.kind;
    touched.mDFlags |= kind;
    if (touched.mFlags & touched.mOneShotKinds & kind)
        return;
    touched.mFlags |= kind;
    actions[trigger.kind](car, trigger);
}
