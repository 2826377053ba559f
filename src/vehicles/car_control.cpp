// A car's part in a step of the physics.
#include <utility>

#include "vehicles/car.h"
#include "vehicles/car_profile.h"

void cCar::AutoPilot()
{
    cVehicle::Control();
    cCarClock clock;
    AutoPilotStep(&autopilot, this);
    clock.End(CAR_PHASE_AUTOPILOT);
}

// A truck that stands for a model never gets to the line.
static bool AutopilotDrives(const cCar& car)
{
    const T_GAME_MODE rules = GetDrivingRules();
    const bool isRolling    = (rules == GAME_MODE_RACE || rules == GAME_MODE_DUEL) && car.device.link.type == LINK_NONE;
    const bool rollsToStart = isRolling && car.race.mOnLap == 0;
    const bool fastForward = GameLink.stepsPerFrame.load(std::memory_order_relaxed) > 1 && !HasGameFlag(GAME_REPLAYING);
    return car.flags & (DYNOBJ_AUTOPILOT | DYNOBJ_AUTOPILOT2) || rollsToStart || fastForward || car.device.autopilotHoldCount > 0 ||
           car.device.playerKind == PLAYER_COMPUTER || car.device.mode == DRIVING_AUTOPILOT;
}

void cCar::Control()
{
    cCarClock clock;
    autopilotDrives = AutopilotDrives(*this);
    device.Update(this);
    clock.End(CAR_PHASE_DEVICE);
    MotorStep(&motor, this);
    JetStep(&jet, this);
    clock.End(CAR_PHASE_MOTOR);
    CarGearBoxStep(&drivetrain.gearbox, this);
    clock.End(CAR_PHASE_GEARBOX);
    chassis.ChassisForceStep();
    if (body->mFlags & BODY_REMOTE)
        encounters.Step(this);
    clock.End(CAR_PHASE_FORCE);
    CheckRaceStatus();
    UpdateRaceState(&race, this);
}

// The respawn is carried out here and not by the display, so that a race is the same without one.
void cCar::Refresh()
{
    const uint32_t reason = std::exchange(pendingRespawn, RESPAWN_NONE);
    if (reason != RESPAWN_NONE && HasRaceOption(RACE_RESPAWN))
        RespawnCar(this, reason);
    sound.RefreshCarSound(this);
    effects.Refresh(this);
    dashboard.Refresh(this);
    chassis.Refresh();
    PublishCarPhaseTimes();
}
