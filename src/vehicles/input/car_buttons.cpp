// What the buttons of a device record do to the car.
#include <utility>

#include "vehicles/autopilot/placement.h"
#include "vehicles/car.h"
#include "vehicles/units.h"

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

static void Boost(cCar* car, bool isNewPress)
{
    T_JET&     jet       = car->jet;
    const bool reversing = car->drivetrain.gearbox.mGear == GEAR_REVERSE && SpeedInKmh(car) <= BOOST_REVERSE_LIMIT;
    if (reversing || jet.boostReserve.value <= 0)
        return;
    jet.jetThrottle = FULL_JET;
    if (isNewPress && GameLink.boostDuration > 0)
        jet.boostTimer = GameLink.boostDuration;
    if (float(jet.mRpm) > JET_SPOOLED_UP * float(jet.maxRpm))
        jet.boostRequest = 1;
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

void cCarDevice::ApplyInput()
{
    // The game also hears of the frame in which the last button is let go.
    uint32_t held = record.mButtons;
    if (car->eventCallback && (held || previousButtons))
        car->eventCallback(car, VEHICLE_CONTROLS, held, &held);
    const uint32_t pressed = held & ~std::exchange(previousButtons, held);

    const bool wasBoosting = std::exchange(car->jet.boostRequest, 0.0f) != 0;
    car->jet.jetThrottle   = 0;
    car->chassis.handbrake = car->chassis.airBrake = car->sound.hornOn = false;

    if (HasGameFlag(GAME_PAUSED))
        return;

    if (link.type != LINK_DRONE && link.type != LINK_UDP)       // there they take off and land
        ShiftGears(car, pressed);
    car->chassis.handbrake = held & CAR_BUTTON_HAND_BRAKE;
    car->chassis.airBrake  = held & CAR_BUTTON_FLAPS;
    car->sound.hornOn      = held & CAR_BUTTON_HORN;
    if (held & CAR_BUTTON_BOOST)
        Boost(car, pressed & CAR_BUTTON_BOOST);
    if (pressed & CAR_BUTTON_RESPAWN)
        AskForRespawn(car);
    CueBoost(car, wasBoosting);
}
