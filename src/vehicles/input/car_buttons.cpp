// What the buttons of a device record do to the car.
#include <utility>

#include "vehicles/autopilot/placement.h"
#include "vehicles/car.h"
#include "vehicles/units.h"

// Splits the record's button word in two: buttons that are down set the jet, the brakes and the
// horn afresh on each call, while buttons that have just gone down shift gears, start the boost
// timer or ask for a respawn. ApplyInput leads, and keeps the last word in previousButtons to tell
// the two apart. The timer and the seat cue read the throttle that ApplyHeldButtons has just set,
// so they come after it.
constexpr uint8_t  FULL_JET            = 255;
constexpr float    BOOST_REVERSE_LIMIT = -2;        // km/h: no boost in reverse once it rolls back faster
constexpr float    JET_SPOOLED_UP      = 0.8f;      // of its highest rpm
constexpr uint8_t  JET_OFF_BELOW       = 20;
constexpr uint8_t  JET_FULL_ABOVE      = 250;

static float SpeedInKmh(const cCar* car)
{
    return car->ForwardSpeed() * KMH_PER_M_S;
}

static void ShiftGears(cCar* car, uint32_t pressed)
{
    if (pressed & CAR_BUTTON_GEAR_UP)
        car->drivetrain.gearbox.Shift(&car->motor, SHIFT_UP);
    if (pressed & CAR_BUTTON_GEAR_DOWN)
        car->drivetrain.gearbox.Shift(&car->motor, SHIFT_DOWN);
}

static bool CanBoost(const cCar* car)
{
    const bool reversing = car->drivetrain.gearbox.mGear == GEAR_REVERSE && SpeedInKmh(car) <= BOOST_REVERSE_LIMIT;
    return HasJet(car) && !reversing && car->jet.boostReserve.value > 0;
}

static void AskForRespawn(cCar* car)
{
    const bool underWay = IsFieldAway() || GetDrivingRules() == GAME_MODE_FREE_DRIVE || GameLink.stage == STAGE_FREE_RUN;
    if (underWay && SpeedInKmh(car) < GameLink.respawnSpeedLimit)
        RequestRespawn(car, RESPAWN_KEY);
}

static void CueBoost(const cCar* car, bool wasBoosting)
{
    if (wasBoosting && car->jet.jetThrottle < JET_OFF_BELOW)
        SendMotionSeatEvent(car, SEAT_EVENT_BOOST_STOP);
    else if (!wasBoosting && car->jet.jetThrottle > JET_FULL_ABOVE)
        SendMotionSeatEvent(car, SEAT_EVENT_BOOST_START);
}

void ApplyHeldButtons(cCar* car, uint32_t held)
{
    T_JET&     jet         = car->jet;
    const bool isBoosting  = held & CAR_BUTTON_BOOST && CanBoost(car);
    const bool isSpooledUp = float(jet.mRpm) > JET_SPOOLED_UP * float(jet.maxRpm);
    jet.jetThrottle        = isBoosting ? FULL_JET : 0;
    // The jet gets full throttle at once, but boost is requested only when it turns fast enough:
    // with a maxRpm of 1000, above 800.
    jet.boostRequest       = isBoosting && isSpooledUp ? 1.0f : 0.0f;
    car->chassis.handbrake = held & CAR_BUTTON_HAND_BRAKE;
    car->chassis.airBrake  = held & CAR_BUTTON_FLAPS;
    car->sound.hornOn      = held & CAR_BUTTON_HORN;
}

void cCarDevice::ApplyInput()
{
    // The game also hears of the frame in which the last button is let go.
    uint32_t held = record.mButtons;
    if (car->eventCallback && (held || previousButtons))
        car->eventCallback(car, VEHICLE_CONTROLS, held, &held);
    // The exchange stores this word and returns the last one: 6 after 2 gives 4, the new bit
    // alone. It comes before the pause check, so a button held through a pause is no new press
    // afterwards.
    const uint32_t pressed = held & ~std::exchange(previousButtons, held);

    if (HasGameFlag(GAME_PAUSED))
        return ApplyHeldButtons(car, 0);

    if (link.type != LINK_DRONE && link.type != LINK_UDP)       // there they take off and land
        ShiftGears(car, pressed);
    // Taken before ApplyHeldButtons overwrites boostRequest, because CueBoost compares the state
    // before with the throttle after.
    const bool wasBoosting = car->jet.boostRequest != 0;
    ApplyHeldButtons(car, held);
    if (pressed & CAR_BUTTON_BOOST && car->jet.jetThrottle == FULL_JET)
        car->jet.boostTimer = GameLink.boostDuration;
    if (pressed & CAR_BUTTON_RESPAWN)
        AskForRespawn(car);
    CueBoost(car, wasBoosting);
}
