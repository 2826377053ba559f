// The controls of a computer driver: the speed that he wants, and steering, pedals and buttons to get it and reach his target.
#include "dynamics/world.h"
#include "vehicles/autopilot/driving_internal.h"
#include "vehicles/autopilot/placement.h"
#include "vuzivov/random.h"

namespace
{
constexpr float FULL_TURN = 127;

constexpr float   PATIENCE = 3 * FRAMES_A_SECOND;       // for standing still, and for reversing
constexpr int16_t REVVING_FRAMES = 180;                 // on the grid, before the best driver holds the throttle down

// In the units of the device's record, before smoothing.
struct T_COMMANDS
{
    float steer = 0;
    float throttle = 0;
    float brake = 0;
    float pitch = 0;            // positive puts the nose down
};

// --- Starting, and getting unstuck

// Ever quicker stabs, in a rhythm of his own.
void RevOnGrid(cAutoPilot* pilot, T_DEVICE_RECORD* record)
{
    constexpr float QUICKENING = FRAME_PERIOD * 0.000015f, JITTER = 0.001f;

    const float sine = ExactSin(pilot->mScnt);
    const bool  ready = pilot->mStateCnt > REVVING_FRAMES + 2 * pilot->mSkill || !std::isfinite(sine);
    record->mAccel = static_cast<uint8_t>(ready ? PEDAL_TRAVEL : sine * sine * PEDAL_TRAVEL);
    pilot->mScnt += static_cast<float>(RandomSeeded(&pilot->randomState)) * JITTER * QUICKENING + pilot->mScntSpd;
    pilot->mScntSpd += QUICKENING;
}

// A car that gets nowhere in one direction tries the other; reversing that succeeds lasts as long.
void WatchBlockage(const T_DRIVE& drive)
{
    constexpr float GETTING_ON = 15, ROLLING_BACK = 5;      // km/h, with and against the direction that it tries

    cAutoPilot* pilot = drive.pilot;
    const bool  reversing = pilot->mState == AUTOPILOT_REVERSING;
    const float progress = reversing ? -drive.kmh : drive.kmh;
    const bool  blocked = progress < GETTING_ON && progress > -ROLLING_BACK;
    pilot->mFreezeCnt = blocked ? static_cast<int16_t>(pilot->mFreezeCnt + 1) : 0;
    if (blocked && reversing)
        pilot->mStateCnt = 0;

    if (pilot->mFreezeCnt > PATIENCE)
    {
        pilot->mState = reversing ? AUTOPILOT_FORWARD : AUTOPILOT_REVERSING;
        pilot->mFreezeCnt = pilot->mStateCnt = 0;
    }
    else if (reversing && pilot->mStateCnt > PATIENCE)
        pilot->mState = AUTOPILOT_FORWARD;

    int16_t& gear = drive.car->drivetrain.gearbox.mGear;
    gear = pilot->mState == AUTOPILOT_REVERSING ? int16_t{GEAR_REVERSE} : std::max<int16_t>(gear, GEAR_FIRST);
}

// A driver who has backed off goes round the car before him as soon as he has the room for it. While he stands, he makes way for a car that
// backs off.
void WatchRoomAhead(const T_DRIVE& drive)
{
    constexpr float CLOSE = 4, ROOM = 8, AMPLE_ROOM = 10;       // metres
    constexpr float ROLLING_BACK = -2, STANDING = 1;            // m/s

    cAutoPilot* pilot = drive.pilot;
    if (drive.gapAhead > ROOM && drive.gapAhead < AMPLE_ROOM && drive.speed < ROLLING_BACK)
        pilot->mState = AUTOPILOT_FORWARD;
    else if (drive.gapAhead < CLOSE && drive.speed < STANDING && drive.ahead->drivetrain.gearbox.mGear == GEAR_REVERSE && IsFieldAway())
        pilot->mState = AUTOPILOT_REVERSING;
}

// --- The wanted speed

// 0 for the hardest race, 1 for the easiest.
float EasinessOfRace()
{
    constexpr float    HARDEST_SKILLS = 0.1f;
    constexpr uint32_t HARD = 100, LEVEL = 25;      // percent of difficulty

    const float globalSkill = GameLink.drivers.globalSkill;
    if (globalSkill >= 0)
        return globalSkill < HARDEST_SKILLS ? 1 - (1 - globalSkill) * GameLink.progression : globalSkill;
    const bool progresses = GetDrivingRules() == GAME_MODE_ARCADE && GameLink.difficulty / LEVEL == HARD / LEVEL;
    return 2 - static_cast<float>(GameLink.difficulty) * (progresses ? GameLink.progression : 1) * 2 / HARD;
}

// With a catch-up he goes by his lead over a player, and gives that one a last chance before the finish.
float Easiness(const T_DRIVE& drive)
{
    constexpr float WAIT_DISTANCE = 50, WAIT_FACTOR = 0.7f;     // as AI_CATCHUP gives them

    const T_DRIVER_SETTINGS& settings = GameLink.drivers;
    const cAutoPilot*        pilot = drive.pilot;
    const bool               waits = HasRaceOption(RACE_DRIVERS_WAIT);
    const float              factor = waits ? WAIT_FACTOR : settings.catchUpFactor;
    if (factor <= 0)
        return EasinessOfRace();
    const T_PLAYER_CARS players = FindPlayerCars();
    const cCar*         rival = players.count > 0 ? players.cars[pilot->mSkill % players.count] : nullptr;
    if (!rival || rival == drive.car || rival->device.mode == DRIVING_OUT)
        return EasinessOfRace();

    const float lead = pilot->mRaceTotLen - rival->autopilot.mRaceTotLen;
    const float easiness = std::clamp(factor * (lead - (waits ? WAIT_DISTANCE : settings.catchUpDistance)), 0.0f, 1.0f);
    if (HasGameFlag(GAME_NETWORK) || settings.fallBackDistance <= 0)
        return easiness;
    const float toGo = static_cast<float>(GameLink.laps) * pilot->mainTrack->length - pilot->mRaceTotLen;
    return easiness + std::clamp(std::clamp(1 - toGo / settings.fallBackDistance, 0.0f, 1.0f) * settings.fallBackFactor, 0.0f, 1.0f);
}

struct T_PACE
{
    float speed = 1;            // share of the track's
    float throttleGain;
};

// A lesser driver is slower everywhere, softer on the throttle, and wary of sharp turns that he takes off his line, until somebody
// pushes him.
T_PACE PaceOf(const T_DRIVE& drive, bool turnFollows)
{
    constexpr float SOFTER_WHEN_EASY = 0.3f, SOFTER_WHEN_WORST = 0.5f;
    constexpr float OFF_LINE = 2, SHARP_TURN = PI / 4, WARINESS = 0.95f;

    const cAutoPilot* pilot = drive.pilot;
    T_PACE            pace = {.throttleGain = pilot->throttleGain};
    const bool        isPushed = pilot->view.behind == PROXIMITY_CLOSE;
    if (isPushed || GameLink.stage != STAGE_RACE || pilot->point->flags & TRACK_IGNORE_SKILL)
        return pace;

    const float skill = GameLink.drivers.skills[std::min<uint32_t>(pilot->mSkill, SKILL_COUNT - 1)], easiness = Easiness(drive);
    pace.speed = SkillSpeedCoefficient(pilot->point, skill, easiness);
    if (!pilot->point->inSection)
        pace.throttleGain *= 1 - SOFTER_WHEN_EASY * easiness - SOFTER_WHEN_WORST * skill;
    else if (turnFollows && drive.here.to->type != SECTION_JUMP && std::fabs(pilot->mShiftT) > OFF_LINE
             && std::fabs(drive.turn.totalCurvature) > SHARP_TURN)
        pace.speed *= WARINESS;
    return pace;
}

// The share of a turn's speed that is left by tyres with deep treads, or at the wrong temperature.
float TyreConfidence(const cAutoPilot* pilot, const cCar* car)
{
    const std::span<const cWheel> wheels = car->chassis.Wheels();
    float                         treadLoss = 0, grip = 0;
    for (const cWheel& wheel : wheels)
    {
        treadLoss += wheel.tire.Worn() * wheel.tire.KUSTD;
        grip += wheel.tire.KUSTT.At(wheel.tire.mT);
    }
    const float count = static_cast<float>(wheels.size());
    return wheels.empty() ? 1
                          : (1 - treadLoss / count * pilot->wearSlowdown) * (1 - std::max(0.0f, 1 - grip / count) * pilot->gripSlowdown);
}

void SetWantedSpeed(const T_DRIVE& drive, float share, bool turnFollows)
{
    constexpr float TRAFFIC_LIMIT = 130 / KMH_PER_M_S;

    cAutoPilot* pilot = drive.pilot;
    const float kmh = std::max(share * Blend(drive.here.from->speed, drive.here.to->speed, drive.here.fraction),
                               drive.turn.config.minSpeed);
    pilot->mWSpeed = drive.brakesHard ? 0 : kmh / KMH_PER_M_S * pilot->speedFactor;
    if (pilot->mMode == AUTOPILOT_TRAFFIC)
        pilot->mWSpeed = std::min(pilot->mWSpeed, TRAFFIC_LIMIT);
    if (turnFollows)
        pilot->mWSpeed *= TyreConfidence(pilot, drive.car);
}

// --- Steering

// 0 in the air.
float MeanGrip(const cChassis& chassis)
{
    float grip = 0, wheels = 0;
    for (uint32_t slot = 0; slot < chassis.wheelCount; ++slot)
        if (chassis.surfaceType[slot] != NO_SURFACE)
        {
            grip += chassis.SurfaceUnder(slot).g_uC;
            ++wheels;
        }
    return wheels > 0 ? grip / wheels : 0;
}

// Pursuit of the target, in radians to the left: its bearing, less what the car is about to turn by itself. That damps the
// steering, the more on slippery ground. Where the line must be held, an integral term removes the lasting error.
float HeadingError(const T_DRIVE& drive)
{
    constexpr float YAW_TIME = 0.1f;        // seconds, at full grip
    constexpr float INTEGRAL_RATE = 0.1f, INTEGRAL_LIMIT = 100, INTEGRAL_GAIN = 0.001f;

    cAutoPilot*         pilot = drive.pilot;
    const T_RIGID_BODY* body = drive.car->body;
    const bool          holdsLine = pilot->point->flags & TRACK_AIM_IDEAL_TRAJ && !IsHeldOnGrid(pilot);
    const float         integral = pilot->mIntegrator + INTEGRAL_RATE * (pilot->mT - pilot->targetT);
    pilot->mIntegrator = holdsLine ? std::clamp(integral, -INTEGRAL_LIMIT, INTEGRAL_LIMIT) : 0;

    const fvector target = MovePoint(body->inverseMatrix, pilot->target);
    const float   grip = MeanGrip(drive.car->chassis);
    return ExactAtan2(target.x, -target.y) + INTEGRAL_GAIN * pilot->mIntegrator -
           (grip > 0 ? YAW_TIME / grip : YAW_TIME) * body->mLocalRotVel.z;
}

float Steering(const T_DRIVE& drive, float error)
{
    constexpr float GAIN = 500;             // for each radian
    constexpr float BACKWARDS = -5;         // km/h

    if (drive.car->device.autopilotHold)
        return 0;
    if (drive.pilot->mState == AUTOPILOT_REVERSING && drive.pilot->mStateCnt < FRAMES_A_SECOND / 2)
        error = 0;
    return std::clamp(drive.push - GAIN * (drive.kmh < BACKWARDS ? -error : error), -FULL_TURN, FULL_TURN);
}

// --- Pedals

// A car that is wide of its line gets less throttle; one that won't turn gets none, and at worst the hand brake.
float HoldBackInTurn(const T_DRIVE& drive, float demand, float error)
{
    constexpr float SLOWEST = 50, FASTEST = 300;        // km/h
    constexpr float WIDE = 3;                           // metres
    constexpr float SPINNING = 2;                       // rad/s
    constexpr float LIFTING_ERROR = 50 * RAD_PER_DEGREE, HAND_BRAKE_ERROR = 60 * RAD_PER_DEGREE;

    const cAutoPilot* pilot = drive.pilot;
    if (drive.kmh <= SLOWEST || drive.kmh >= FASTEST || !IsOnGround(drive.car))
        return demand;
    const bool lifts = std::fabs(error) > LIFTING_ERROR || pilot->point->flags & TRACK_USE_HANDBRAKE;
    if (lifts && std::fabs(drive.car->body->mLocalRotVel.z) < SPINNING)
    {
        if (std::fabs(error) > HAND_BRAKE_ERROR)
            drive.car->device.record.mButtons |= CAR_BUTTON_HAND_BRAKE;
        return 0;
    }
    const float wide = std::fabs(pilot->mT - pilot->targetT);
    const bool  holdsLine = pilot->point->flags & TRACK_AIM_IDEAL_TRAJ && !IsHeldOnGrid(pilot);
    return demand > 0 && wide >= WIDE && holdsLine ? demand / (wide - (WIDE - 1)) : demand;
}

// In proportion to the speed that it lacks. A little too fast, it only coasts.
void SetPedals(const T_DRIVE& drive, float throttleGain, float error, T_COMMANDS* commands)
{
    constexpr float GAIN = 100;                 // for each m/s
    constexpr float COASTING_BAND = 100;
    constexpr float RUNAWAY = -20;              // km/h
    constexpr float UPRIGHT = 0.2f;             // height of the car's up axis

    const float lack = (std::min(drive.pilot->mWSpeed, drive.speedLimit) - drive.speed) * GAIN;
    float       demand = std::clamp(lack > 0 ? lack * throttleGain : lack, -PEDAL_TRAVEL, PEDAL_TRAVEL);
    demand = drive.pilot->mState == AUTOPILOT_REVERSING ? PEDAL_TRAVEL : HoldBackInTurn(drive, demand, error);

    if (drive.kmh < RUNAWAY || (drive.brakesHard && UpOf(drive.car).z >= UPRIGHT))
        commands->brake = PEDAL_TRAVEL;
    else if (!drive.coasts)
    {
        commands->throttle = std::max(demand, 0.0f);
        commands->brake = demand < -COASTING_BAND ? -demand : 0;
    }
}

// A driver boosts out of a bend until he needs no more power. With damage on he spares a jet that is hot, the sooner the more the motor
// has suffered, and then lets it cool for a while.
bool WantsBoost(const T_DRIVE& drive, float throttle)
{
    constexpr float LEAST_THROTTLE = 25;
    constexpr float FREEZING = 273, BOILING = 100, SOUND_LIMIT = 104, LIMIT_LOSS = 10, REST = 30;       // K

    const cCar* car = drive.car;
    const bool  isBoosting = car->jet.jetThrottle > 0;
    const float damage = car->chassis.damage[DAMAGE_MOTOR];
    const float limit = FREEZING + std::max(BOILING, SOUND_LIMIT - LIMIT_LOSS * damage * damage);
    const bool  tooHot = car->jet.temperature > (isBoosting ? limit : limit - REST);
    const bool  tooEarly = IsHeldOnGrid(drive.pilot) && drive.pilot->mStateCnt <= REVVING_FRAMES;
    const bool  needsPower = isBoosting ? throttle > LEAST_THROTTLE : throttle == PEDAL_TRAVEL;
    return HasJet(car) && needsPower && drive.pilot->mState != AUTOPILOT_REVERSING && !tooEarly
        && !(tooHot && HasRaceOption(RACE_DAMAGE));
}

// --- In the air

// The nose goes down while the car is high above the line, and up as it falls and where the road rises against it.
float AirbornePitch(const T_DRIVE& drive)
{
    constexpr float BY_HEIGHT = 140, BY_FALL = 80, NOSE_UP = 170, BY_RISE = 1000, DAMPING = 200;
    constexpr float LEANS_RIGHT = PI / 6, LEANS_LEFT = -PI / 3;

    const auto [from, to, fraction] = drive.here;
    const T_RIGID_BODY* body = drive.car->body;
    const fvector&      up = UpOf(drive.car);
    const float         height = body->mQ.z - Blend(from->idealHeight, to->idealHeight, fraction);
    const float         climb = (height - drive.pilot->mHeight) * STEPS_PER_SECOND;
    drive.pilot->mHeight = height;

    const float lean = Blend(FDotProduct(up, from->lateral), FDotProduct(up, to->lateral), fraction);
    const float dive = lean > LEANS_RIGHT  ? PEDAL_TRAVEL
                       : lean < LEANS_LEFT ? 0
                                           : std::min(climb, 0.0f) * BY_FALL + height * BY_HEIGHT - NOSE_UP;

    constexpr float UPSIDE_DOWN = -0.2f;
    const fvector   road = {to->position.x - from->position.x, to->position.y - from->position.y, to->idealHeight - from->idealHeight};
    const float     rise = std::max(FDotProduct(Normalised(road), up), 0.0f);
    return std::clamp((up.z >= UPSIDE_DOWN ? dive : -dive) - rise * BY_RISE - DAMPING * body->mLocalRotVel.x, -PEDAL_TRAVEL, PEDAL_TRAVEL);
}

void Fly(const T_DRIVE& drive, T_COMMANDS* commands)
{
    CountUp(&drive.pilot->mJumpCnt);
    commands->pitch = AirbornePitch(drive);
    if (commands->brake > 0)
    {
        commands->brake = PEDAL_TRAVEL;
        drive.car->device.record.mButtons |= CAR_BUTTON_FLAPS;
    }
}

// --- The record

uint8_t PedalOf(float command)
{
    return static_cast<uint8_t>(std::round(std::clamp(command, 0.0f, PEDAL_TRAVEL)));
}

// Hands and feet take a few steps to follow.
void WriteCommands(cAutoPilot* pilot, const T_COMMANDS& commands, T_DEVICE_RECORD* record)
{
    constexpr float HANDS = 0.2f, FEET = 0.3f;      // shares of the way in one step

    pilot->mTurnC += HANDS * (commands.steer - pilot->mTurnC);
    pilot->mAccelC += FEET * (commands.throttle - pilot->mAccelC);
    pilot->mBrakeC += FEET * (commands.brake - pilot->mBrakeC);
    if (!std::isfinite(pilot->mTurnC + pilot->mAccelC + pilot->mBrakeC + commands.pitch))
    {
        pilot->mTurnC = pilot->mAccelC = pilot->mBrakeC = 0;
        return;
    }
    record->mTurn = static_cast<int8_t>(std::clamp(pilot->mTurnC, -FULL_TURN, FULL_TURN));
    record->mAccel = PedalOf(pilot->mAccelC);
    record->mBrake = PedalOf(pilot->mBrakeC);
    record->mPitchDown = PedalOf(commands.pitch);
    record->mPitchUp = PedalOf(-commands.pitch);
}

T_DRIVE BeginDrive(cAutoPilot* pilot, cCar* car, const T_TURN& turn)
{
    const T_TRACK_INFO& point = *pilot->point;
    const float         speed = car->ForwardSpeed(), topSpeed = TopGearSpeed(car);
    const float         allowed = std::min(point.speed / KMH_PER_M_S * pilot->speedFactor, topSpeed);
    const float         fraction = point.segmentLength > 0 ? std::clamp(pilot->mS / point.segmentLength, 0.0f, 1.0f) : 0;
    return {.pilot = pilot, .car = car, .turn = turn, .speed = speed, .kmh = SpeedInKmh(car), .topSpeed = topSpeed,
            .deficit = pilot->mWSpeed - speed, .margin = allowed - speed, .halfWidth = HalfExtentsOf(car).x,
            .here = {&point, &PointBeyond(pilot, pilot->mDirection), fraction}};
}

T_COMMANDS Decide(T_DRIVE& drive)
{
    cAutoPilot* pilot = drive.pilot;
    WatchNeighbours(&drive);
    WatchRoomAhead(drive);
    const bool   turnFollows = PointBeyond(pilot, 2 * pilot->mDirection).inSection;
    const T_PACE pace = PaceOf(drive, turnFollows);
    SetWantedSpeed(drive, pace.speed, turnFollows);
    const float lookAhead = std::min(LookAheadDistance(pilot, drive.car, drive.lookTime), std::max(drive.sight, LEAST_LOOK_AHEAD));
    drive.aim = FindLookAheadPoints(pilot, pilot->mCurrentTi, pilot->mTotLen, lookAhead);
    ChooseLane(drive);

    const float error = HeadingError(drive);
    T_COMMANDS  commands = {.steer = Steering(drive, error)};
    SetPedals(drive, pace.throttleGain, error, &commands);
    if (WantsBoost(drive, commands.throttle))
        drive.car->device.record.mButtons |= CAR_BUTTON_BOOST;
    if (IsOnGround(drive.car))
        pilot->mJumpCnt = 0;
    else
        Fly(drive, &commands);
    return commands;
}
}

void AutoPilotDrive(cAutoPilot* pilot, cCar* car)
{
    if (!pilot->track || DynamicsWorld->flags & DYN_PAUSED)
        return;
    if (pilot->mMode == AUTOPILOT_TRAFFIC && (!HasGameFlag(GAME_NETWORK) || GameLink.hostsRace))
        RepositionTraffic(car);

    T_DEVICE_RECORD& record = car->device.record;
    record = {};
    pilot->view = {.bestLane = -1};
    pilot->mSpareCnt = 0;
    CountUp(&pilot->mStateCnt);

    const T_TURN noTurn = {pilot->track->header};
    T_DRIVE      drive = BeginDrive(pilot, car, pilot->turn ? *pilot->turn : noTurn);
    if (IsHeldOnGrid(pilot))
    {
        RevOnGrid(pilot, &record);
        Decide(drive);          // for its buttons and its target
        pilot->mTurnC = pilot->mBrakeC = 0;
        pilot->mAccelC = record.mAccel;
        return;
    }
    WatchBlockage(drive);
    WriteCommands(pilot, Decide(drive), &record);
}
