// The real game with a race on Ridge.
//
//     cRaceScope race({.mode = GAME_MODE_RACE, .opponents = 7});
//     race.DriveToTheEnd();
#pragma once

#include "support/game_scope.h"
#include "vehicles/replay/replay.h"
#include "vehicles/world_cars.h"

// What Launch takes over for the next race. The defaults give one lap without opponents; stage
// goes to the launch itself, the rest into the local player.
struct T_RACE_CHOICE
{
    T_GAME_MODE mode = GAME_MODE_RACE;
    uint16_t    opponents = 0;
    uint8_t     laps = 1;
    T_RUN_STAGE stage = STAGE_RACE;
};

// The installation must stay the first base: bases are built in the order listed, and cGameScope
// receives a reference to it.
class cRaceScope : public cGameInstallation, public cGameScope
{
public:
    cRaceScope() : cGameScope(static_cast<cGameInstallation&>(*this)) {}
    explicit cRaceScope(const T_RACE_CHOICE& choice) : cRaceScope() { Launch(choice); }

    // Its result reaches only direct callers; the constructor that takes a choice drops it.
    static bool Launch(const T_RACE_CHOICE& choice)
    {
        T_PLAYER* player = Game_LocalPlayer();
        player->mode = choice.mode;
        player->laps = choice.laps;
        player->difficulty = 100;
        player->computerDrivers = choice.opponents;
        return Game_LaunchLevel(Game_ChosenRace(), choice.stage, false);
    }

    // Beside the local one; for the next launch.
    static T_PLAYER* AddSecondPlayer()
    {
        T_PLAYER* first = Game_LocalPlayer();
        T_PLAYER* second = Game_CreateNewLocalPlayer("Second", first->categoryId, 0);
        first->localPlayers = 2;
        Game_SetActivePlayer(first, 0);
        Game_SetActivePlayer(second, 1);
        return second;
    }

    static cCar* Truck() { return Game_LocalPlayer()->car; }

    static std::vector<cCar*> Trucks()
    {
        std::vector<cCar*> trucks;
        for (cCar* car : CarsOf(GameLink.raceWorld))
            trucks.push_back(car);
        return trucks;
    }

    // Up to the results.
    static bool DriveToTheEnd()
    {
        // Multiplied by the laps to be driven, so three laps get 450 seconds.
        constexpr uint32_t slowLap = 150;       // seconds
        TakeTheWheel();
        return DriveUntil([] { return _GameBase.race.phase >= PHASE_ENDED; }, slowLap * GameLink.laps);
    }

    // Without driving: through all gates, so that the lap has taken that long.
    static void FinishLap(cCar* car, uint32_t milliseconds)
    {
        // Set before the gates are passed, so that the lap trigger finds this time; the
        // checkpoints come first for the same reason.
        car->race.mCurrentLap = milliseconds;
        PassAll(car, TRIGGER_CHECKPOINT);
        PassAll(car, TRIGGER_LAP);
    }

    // The same with the whole race.
    static void Finish(cCar* car, int32_t milliseconds)
    {
        // One pass comes before the loop, so a race of three laps passes the lap triggers four
        // times.
        PassAll(car, TRIGGER_LAP);
        car->race.mRaceTime = milliseconds;
        // Whole milliseconds only: 100000 over three laps gives 33333 each, one less in sum than
        // mRaceTime.
        for (uint32_t lap = 0; lap < GameLink.laps; ++lap)
            FinishLap(car, static_cast<uint32_t>(milliseconds) / GameLink.laps);
    }

    static std::vector<uint8_t> Snapshot()
    {
        std::vector<uint8_t> snapshot(GetSnapshotSize(GameLink.raceWorld));
        SaveSnapshot(GameLink.raceWorld, snapshot);
        return snapshot;
    }

private:
    static void PassAll(cCar* car, T_TRIGGER_KIND kind)
    {
        for (const T_TRIGGER& trigger : LevelTriggers.triggers)
        {
            // Cleared before every trigger, so that no touch left from the one before counts for
            // the next.
            ResetTriggerFlags(&car->race.touched);
            if (trigger.kind == kind)
                OnRaceTrigger(car, trigger);
        }
    }
};
