// A dashboard's lamps and messages, and the readings that it hands to the display.
#include "vehicles/show/dashboard.h"

#include <algorithm>

#include "vehicles/car.h"
#include "vehicles/units.h"

// Keeps a car's lamps, damage flashes and driver messages going one control step at a time, and
// packs them with the state of machine, driver and race into one T_CAR_READINGS. Refresh moves the
// counters on; StorePosition only reads them, so a step's changes show up in the readings stored
// after it. Messages can come from another task, so every access to m_message takes m_messageLock,
// while lamps and counters have no lock and belong to the control task.
constexpr int32_t LAMP_DARK = 255;

void cDashboard::Reset()
{
    m_blinkPhase = 0;
    std::ranges::fill(m_damageFlash, 0);
    m_waterTempLight = m_damageLight = LAMP_DARK;
    m_boostTime = 0;
    // Taken this late because only the message is shared; the fields above are the control task's
    // own.
    const std::lock_guard lock(m_messageLock);
    m_message = {};
}

// --- Messages

static uint32_t StepsOf(uint32_t seconds)
{
    // Rounds down to whole steps. The product is 32 bits wide, so seconds must stay below
    // 4,294,968.
    return seconds * 1000 / FRAME_PERIOD;
}

void cDashboard::ShowMessage(uint32_t number, uint32_t seconds)
{
    const std::lock_guard lock(m_messageLock);
    // Only the message on show can be taken away: 0 seconds for any other number falls through
    // both branches and changes nothing. With MESSAGE_WRONG_WAY (4) up, a request for
    // MESSAGE_LAST_LAP (1) is ignored, MESSAGE_TIME_IS_UP (7) replaces it, and a second 4 restarts
    // the counter.
    if (seconds == 0 && number == m_message.id)
    {
        m_message.id = 0;
        m_message.counter = m_message.blink = 0;
    }
    else if (seconds != 0 && number >= m_message.id)
    {
        // Warnings stand still; good news slides in.
        const bool isWarning = number == MESSAGE_WRONG_WAY || number == MESSAGE_TIME_IS_UP;
        m_message.id = static_cast<uint8_t>(number);
        m_message.offset = {0.0f, 0.0f, isWarning ? 0.0f : 1.0f};
        m_message.counter = StepsOf(seconds);
    }
}

// Ranks result messages among themselves by resultId, apart from the driver's messages, but writes
// the same offset and counter as ShowMessage: the later call sets the slide and the time for both.
void cDashboard::ShowResultMessage(uint32_t number, uint32_t seconds)
{
    const std::lock_guard lock(m_messageLock);
    if (seconds == 0 && number == m_message.resultId)
    {
        m_message.resultId = 0;
    }
    else if (seconds != 0 && number >= m_message.resultId)
    {
        m_message.resultId = static_cast<uint8_t>(number);
        m_message.offset = {0.0f, 0.0f, 1.0f};
        m_message.counter = StepsOf(seconds);
    }
}

void cDashboard::CountMessageDown()
{
    constexpr uint32_t    blinkStep = 10;
    const std::lock_guard lock(m_messageLock);
    if (m_message.counter == 0)
    {
        m_message.id = 0;
        m_message.blink = 0;
        return;
    }
    --m_message.counter;
    // Grows only while a counter runs and goes back to 0 when it has run out.
    m_message.blink += blinkStep;
}

// The boost is worth a hint when it has been left unused for long, at speed and where the track recommends it.
void cDashboard::AdviseDriver(const cCar* car)
{
    constexpr float    fast = 100.0f / KMH_PER_M_S, firing = 0.01f;
    constexpr int64_t  worthwhilePercent = 20;
    constexpr uint32_t patience = 480;          // steps, which is most of a long straight
    constexpr int32_t  wrongWayTime = 1000;     // milliseconds
    const T_JET&       jet = car->jet;
    const auto&        reserve = jet.boostReserve;
    // The refill test comes first to keep the division from a zero. The product is 64 bits wide
    // since 100 times the value may not fit in 32. The division drops the fraction, so 209 of 1000
    // gives 20 and is not yet enough; 210 is.
    const bool         hasReserve = reserve.refill > 0 && int64_t{100} * reserve.value / reserve.refill > worthwhilePercent;
    // Firing, slowness or a low reserve starts the wait over. A point without TRACK_USE_BOOST
    // merely pauses it, so several marked stretches can add up to the 480 steps.
    if (jet.boostRequest >= firing || car->ForwardSpeed() <= fast || !hasReserve)
        m_boostTime = 0;
    else if (car->autopilot.point && car->autopilot.point->flags & TRACK_USE_BOOST)
        ++m_boostTime;

    // The wait above is counted for other cars too; only a local player without a link is told.
    if (car->device.playerKind != PLAYER_LOCAL || car->device.link.type != LINK_NONE)
        return;
    // The condition serves as the seconds: true asks for 1 second and is renewed each step, false
    // takes the message away at once.
    ShowMessage(MESSAGE_WRONG_WAY, car->autopilot.mWrongWayCnt > wrongWayTime);
    ShowMessage(MESSAGE_USE_BOOST, m_boostTime > patience && HasJet(car));
}

// --- Lamps

void cDashboard::FlashDamage(uint32_t slot, float amount)
{
    constexpr float    noticeable = 0.0001f;
    constexpr uint32_t steps = 60;
    // The total in the last damage slot has no flash of its own, so the bound is FLASHES and not
    // DASHBOARD_DAMAGES.
    if (slot < FLASHES && amount > noticeable)
        m_damageFlash[slot] = steps;
}

// A lamp blinks by running down and starting again: the worse things are, the faster.
static int32_t RunDown(int32_t lamp, int32_t step)
{
    return lamp - step < 0 ? LAMP_DARK : lamp - step;
}

void cDashboard::BlinkLamps(cCar* car)
{
    constexpr float    serious = 3.0f, boiling = 373.0f;
    constexpr uint32_t phaseStep = 40;
    const float        damage = car->chassis.damage[DAMAGE_TOTAL], tooHot = car->jet.temperature - boiling;
    // At a damage of 3 the lamp falls by 12 a step: 255, 243 and so on to 3, then 255 again, a
    // round of 22 steps. Below 3 it goes dark at once.
    m_damageLight = damage >= serious ? RunDown(m_damageLight, WholePart(damage, 0, LAMP_DARK) * 4) : LAMP_DARK;

    // Must come before the lamp moves: it is at LAMP_DARK here only when a round begins, so the
    // warning sounds once a round and not every step.
    if (tooHot >= 0.0f && m_waterTempLight == LAMP_DARK && car->device.mode < DRIVING_GHOST && GameLink.stepsPerFrame == 1)
        car->sound.PlayWarning();
    m_waterTempLight = tooHot >= 0.0f ? RunDown(m_waterTempLight, WholePart(tooHot * 0.3f, 0, LAMP_DARK) + 5) : LAMP_DARK;

    // Wraps at 256 by its type: 0, 40, 80 and 120 lie in the dark half, 160, 200 and 240 in the
    // other, and then it goes on from 24.
    m_blinkPhase += phaseStep;
    for (uint32_t& flash : m_damageFlash)
        flash -= flash > 0;
}

void cDashboard::Refresh(cCar* car)
{
    // The countdown freezes everything here: lamps, flashes, messages and the wait for the boost
    // hint.
    if (HasGameFlag(GAME_COUNTDOWN))
        return;
    if (HasRaceOption(RACE_DAMAGE) && !(car->flags & DYNOBJ_AUTOPILOT))
        BlinkLamps(car);
    // Counts before AdviseDriver, so that a message shown in this step keeps its full time until
    // the next.
    CountMessageDown();
    AdviseDriver(car);
}

// --- Readings

static void ReadMachine(const cCar* car, T_CAR_READINGS* out)
{
    const cChassis& chassis = car->chassis;
    out->speed = car->body->localVelocity.y;
    out->rpm = car->motor.mRpm;
    out->jetRpm = car->jet.mRpm;
    out->gear = car->drivetrain.gearbox.mGear;
    out->gearboxMode = car->drivetrain.gearbox.mMode;
    out->fuel = car->motor.fuel.value;
    out->boostLeft = car->motor.boostReserve.value;
    out->waterTemp = car->jet.temperature;
    std::ranges::copy(chassis.damage, out->damage);
    // Slots beyond wheelCount keep the zeros that StorePosition started with. The arrays hold four
    // wheels, which wheelCount must not exceed.
    for (uint32_t slot = 0; slot < chassis.wheelCount; ++slot)
    {
        out->tyreTemp[slot] = chassis.wheels[slot].tire.mT;
        out->tyreWear[slot] = chassis.wheels[slot].tire.mTd;
        out->tyreCondition[slot] = chassis.wheels[slot].tire.Condition();
    }
}

static void ReadDriver(const cCar* car, T_CAR_READINGS* out)
{
    const cCarDevice& device = car->device;
    out->turn = device.appliedTurn;
    out->accel = device.record.mAccel;
    out->brake = device.record.mBrake;
    out->clutch = device.record.mClutch;
    out->abs = car->chassis.mABS;
    out->asr = car->chassis.mASR;
    out->esp = car->chassis.mESP;
    out->asc = car->chassis.mASC;
    out->objectFlags = car->flags;
    out->drivingMode = device.mode;
    out->isLocal = device.playerKind == PLAYER_LOCAL;
}

static void ReadRace(const cCar* car, T_CAR_READINGS* out)
{
    const cRaceState& race = car->race;
    const uint32_t    lapsDone = race.mLapTimes.count;
    out->timeLeft = race.mTimeLeft;
    out->lapTime = race.mCurrentLap;
    out->raceTime = static_cast<uint32_t>(race.mRaceTime);
    // The test also keeps the unsigned index from wrapping when no lap is done.
    out->lastLap = lapsDone > 0 ? GetLapTime(&race, lapsDone - 1) : NO_LAP_TIME;
    out->bestLap = race.mLapBest;
    // A lap below 0 becomes 0 first; the cast alone would make it a huge number.
    out->lap = static_cast<uint32_t>(std::max(race.mOnLap, 0));
    out->carsAhead = static_cast<uint32_t>(race.mCarsAhead);
    out->resultMessage = car->resultMessage;
    out->raceOptions = GameLink.raceOptions;
    out->laps = static_cast<uint16_t>(GameLink.laps);
    out->cars = static_cast<uint8_t>(GameLink.racingCars);
    out->track = {car->autopilot.track, car->autopilot.point, car->autopilot.mS};
    out->ghostSteps = car->chassis.mNoColCnt;
}

void cDashboard::StorePosition(const cCar* car)
{
    constexpr uint8_t halfRound = 128;
    // Fields not named here start at zero, which the |= on the flashing bits relies on.
    T_CAR_READINGS    readings = {.waterTempLight = m_waterTempLight, .damageLight = m_damageLight};
    ReadMachine(car, &readings);
    ReadDriver(car, &readings);
    ReadRace(car, &readings);
    for (uint32_t slot = 0; slot < FLASHES; ++slot)
        readings.flashing |= uint32_t{m_damageFlash[slot] > 0 && m_blinkPhase < halfRound} << slot;
    {
        // Held just for the copy, so that id, offset and counter belong together; Put runs after
        // its release.
        const std::lock_guard lock(m_messageLock);
        readings.message = m_message;
    }
    m_readings.Put(readings);
}
