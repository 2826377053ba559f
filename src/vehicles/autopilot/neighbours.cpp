// What a computer driver makes of the other cars. With racers he shares the road. Traffic he feels: he steers away from its sides,
// and lifts or brakes behind it. Those that he is gaining on, or who come towards him, become the obstacles among which he chooses
// his lane.
#include "vehicles/autopilot/driving_internal.h"
#include "vehicles/autopilot/placement.h"

namespace
{
constexpr float FULL_PUSH = 127;

// Metres.
constexpr float NEAR = 30;
constexpr float TOUCHING_SIDES = 4;         // between the cars' middles
constexpr float SAFETY_GAP = 5;
constexpr float FAR_OBSTACLE = 100;
constexpr float SWERVING_DISTANCE = 10;

// Closing speeds, km/h.
constexpr float LEVEL_PEGGING = 5;
constexpr float TAKEN_BY_SURPRISE = 30;     // a racer, who else brakes in time
constexpr float TOO_FAST_TO_COAST = 10;
constexpr float RUSHING = 100;
constexpr float ONCOMING = 200;

constexpr float WALKING = 5;                // km/h; slower, its velocity says little about where it is going

// How soon it is back on its line, and the shares of its look-ahead time that go with that.
constexpr float CALM_GAIN = 0.01f;
constexpr float ALERT_GAIN = 0.02f;
constexpr float URGENT_GAIN = 0.08f;
constexpr float ALERT_LOOK = 0.6f;
constexpr float URGENT_LOOK = 0.125f;

struct T_NEIGHBOUR
{
    const cCar* car;
    T_SPOT      spot;
    fvector     offset;         // from it to the driver's car: to the right, ahead and up, as that car travels
    float       distance;
    float       closing;        // km/h
    float       radii;          // of both cars together
};

float RadiusOf(const cCar* car)
{
    return car->shape ? car->shape->radius : 0;
}

// --- Cars nearby

void FeelAhead(T_DRIVE* drive, const T_NEIGHBOUR& other)
{
    constexpr float REACH_PER_UNIT = 0.1f;      // metres for each step of skill and each km/h of closing speed

    cAutoPilot* pilot = drive->pilot;
    const float gap = other.radii + SAFETY_GAP;
    const float reach = pilot->mMode == AUTOPILOT_TRAFFIC ? NEAR : gap + (pilot->mSkill + other.closing) * REACH_PER_UNIT;
    pilot->view.ahead = PROXIMITY_SEEN;
    if (other.closing < 0 || drive->kmh <= WALKING || other.distance >= reach)
        return;
    pilot->view.ahead = PROXIMITY_CLOSE;
    if (other.closing >= TOO_FAST_TO_COAST || other.distance <= gap)
        drive->brakesHard = true;
    else if (drive->margin < AMPLE_MARGIN)
        drive->coasts = true;
}

void FeelBehind(T_DRIVE* drive, const T_NEIGHBOUR& other)
{
    cAutoPilot* pilot = drive->pilot;
    pilot->view.behind = PROXIMITY_SEEN;
    if (other.distance >= other.radii || pilot->mMode != AUTOPILOT_RACER)
        return;
    pilot->view.behind = PROXIMITY_CLOSE;
    pilot->mState = AUTOPILOT_FORWARD;
}

void FeelBeside(T_DRIVE* drive, const T_NEIGHBOUR& other, T_PROXIMITY* side, float away)
{
    constexpr float LEAST_SHARE = 0.2f;

    *side = other.distance < TOUCHING_SIDES ? PROXIMITY_CLOSE : PROXIMITY_SEEN;
    if (*side == PROXIMITY_CLOSE)
        drive->push += away * std::max(1 - other.distance / TOUCHING_SIDES, LEAST_SHARE) * FULL_PUSH;
}

// Ahead and behind are cones, the wider the nearer the other car is; the rest is beside.
void FeelNearCar(T_DRIVE* drive, const T_NEIGHBOUR& other)
{
    constexpr float WIDEST_CONE = PI / 6, NARROWEST_SHARE = 0.15f;

    const float cone = std::max((NEAR - other.distance) / NEAR, NARROWEST_SHARE) * WIDEST_CONE;
    const float bearing = ExactAtan2(other.offset.y, other.offset.x);
    if (std::fabs(bearing) > PI / 2 + cone)
        FeelBeside(drive, other, &drive->pilot->view.right, -1);
    else if (std::fabs(bearing) < PI / 2 - cone)
        FeelBeside(drive, other, &drive->pilot->view.left, 1);
    else if (bearing > 0)
        FeelBehind(drive, other);
    else
        FeelAhead(drive, other);
}

// --- Cars to pass

bool IsObstacle(const T_DRIVE& drive, const T_NEIGHBOUR& other, float lead)
{
    constexpr float LEAST_SIGHT = 20, MOST_SIGHT = 500;     // metres; between them one for each km/h of closing speed

    const bool  gaining = lead < other.radii ? other.closing > -LEVEL_PEGGING : other.closing > 0;
    const bool  impatient = drive.deficit > LEVEL_PEGGING / KMH_PER_M_S;
    const float farthest = other.closing < drive.topSpeed * KMH_PER_M_S / 2 ? FAR_OBSTACLE : MOST_SIGHT;
    const float nearest = drive.pilot->mMode == AUTOPILOT_RACER ? 0 : -other.radii;     // with those abreast a racer shares the road
    return lead > nearest && (gaining || impatient) && lead < std::clamp(other.closing + LEAST_SIGHT, LEAST_SIGHT, farthest);
}

// So does a racer who crawls, or who comes towards the others: all are passed with the same care.
bool StandsInTheWay(const cCar* car)
{
    constexpr float   SLOW = 30;                // km/h; the field is faster in any bend
    constexpr int32_t SETTING_OFF = 5000;       // milliseconds; where no lights hold the field, it counts as away at once
    const bool        isLost = car->autopilot.mMode == AUTOPILOT_RACER && car->autopilot.mWrongWayCnt > 0;
    return IsFieldAway() && car->race.mRaceTime > SETTING_OFF && (isLost || std::fabs(SpeedInKmh(car)) < SLOW);
}

// A player counts as on the main track wherever he goes, so trucks that stand are looked for on the road itself.
T_SPOT FindOnTrack(const cCar* car, const T_TRACK* track)
{
    if (car->autopilot.track == track)
        return {car->autopilot.point, car->autopilot.mTotLen, car->autopilot.mT};
    if (!StandsInTheWay(car))
        return {};

    constexpr float     VERGE = 3;          // metres on which it still reaches into the road
    float               away;
    const T_TRACK_INFO* point = FindClosestTrackPoint(car->body->mQ, track, &away);
    const fvector       way = car->body->mQ - point->position;
    const float         across = FDotProduct(way, point->lateral);
    const bool          isOnRoad = across > -point->leftLimit - VERGE && across < point->rightLimit + VERGE;
    return isOnRoad ? T_SPOT{point, point->distance + FDotProduct(way, point->direction), across} : T_SPOT{};
}

// Unless the other car is about to gather speed too, the driver counts on the speed that he still lacks.
T_OBSTACLE MeasureObstacle(const T_DRIVE& drive, const T_NEIGHBOUR& other, float lead)
{
    constexpr float ACCELERATING = 10;      // m/s that the other car lacks
    constexpr float KMH_PER_DEFICIT = 6;

    const cAutoPilot& its = other.car->autopilot;
    const bool        staysSlow = its.mWSpeed - other.car->ForwardSpeed() < ACCELERATING;
    const float       closing = staysSlow ? drive.deficit * KMH_PER_DEFICIT + other.closing : other.closing;

    const fvector half = HalfExtentsOf(other.car);
    const auto    across = [&](int axis)
    {
        return std::fabs(FDotProduct(AxisOf(other.car->body->worldMatrix, axis), other.spot.point->lateral));
    };
    const bool  stands = StandsInTheWay(other.car);         // after a spin, askew: then the corners count
    const float sides[] = {half.x * across(0), half.y * across(1), half.z * across(2)};
    const float halfWidth = stands ? sides[0] + sides[1] + sides[2] : *std::ranges::max_element(sides);
    return {.lateral = other.spot.across, .gap = lead - other.radii, .time = lead / std::max(closing, 1.0f),
            .halfWidth = halfWidth, .stands = stands};
}

void SetUrgency(T_DRIVE* drive, const T_NEIGHBOUR& other, float lead)
{
    constexpr float SLOPE_GAIN_PER_KMH = 0.0002f;

    const auto set = [drive](float gain, float look)
    {
        drive->shiftGain = gain;
        drive->lookTime = drive->pilot->lookAheadTime * look;
    };
    if (lead >= FAR_OBSTACLE)
    {
        if (other.closing > ONCOMING)
            set(ALERT_GAIN, ALERT_LOOK);
    }
    else if (other.closing > RUSHING || drive->brakesHard)
        set(URGENT_GAIN, URGENT_LOOK);
    else if (lead < NEAR && drive->turn.config.type == SECTION_SLOPE)
        set(drive->kmh * SLOPE_GAIN_PER_KMH + ALERT_GAIN, URGENT_LOOK);
    else
        drive->shiftGain = CALM_GAIN;
}

void Swerve(T_DRIVE* drive, const T_NEIGHBOUR& other, const T_OBSTACLE& obstacle)
{
    if (std::fabs(other.offset.x) >= drive->halfWidth + obstacle.halfWidth + PASSING_ROOM)
        return;
    drive->push = other.offset.x > 0 ? FULL_PUSH : -FULL_PUSH;
    if (drive->pilot->mMode == AUTOPILOT_TRAFFIC)
        drive->car->device.record.mButtons |= CAR_BUTTON_HORN;
}

void WatchObstacle(T_DRIVE* drive, const T_NEIGHBOUR& other)
{
    constexpr float ASKEW = 2;              // metres of half his width, from where he blocks the road like two

    T_AUTOPILOT_VIEW& view = drive->pilot->view;
    const float       lead = LeadOf(other.spot, *drive->pilot);
    if (view.obstacleCount == MAX_OBSTACLES || !IsObstacle(*drive, other, lead))
        return;
    const T_OBSTACLE& obstacle = view.obstacles[view.obstacleCount++] = MeasureObstacle(*drive, other, lead);
    SetUrgency(drive, other, lead);
    if (obstacle.stands)
    {
        drive->standing += obstacle.halfWidth > ASKEW ? 2 : 1;
        drive->sight = std::min(drive->sight, obstacle.gap);
    }
    if (lead < SWERVING_DISTANCE && other.closing > (drive->pilot->mMode == AUTOPILOT_RACER ? TAKEN_BY_SURPRISE : LEVEL_PEGGING))
        Swerve(drive, other, obstacle);
}
}

void WatchNeighbours(T_DRIVE* drive)
{
    const cCar*       car = drive->car;
    const cAutoPilot* pilot = drive->pilot;
    drive->lookTime = pilot->lookAheadTime;
    drive->shiftGain = car->device.autopilotHoldCount >= 1 ? ALERT_GAIN : CALM_GAIN;
    if (!(drive->kmh > 0) && !IsFieldAway())
        return;

    const fvector travel = drive->kmh >= WALKING ? car->body->mDQ : -BackOf(car);
    const fvector up = UpOf(car), right = Normalised(FCrossProduct(travel, up)), ahead = FCrossProduct(up, right);
    ForEachRacingCar([&](const cCar* other)
    {
        if (other == car || other->flags & car->flags & DYNOBJ_STATIC)      // in a network race without collisions
            return;
        if (other->body->mFlags & BODY_REMOTE && other->chassis.mNoColCnt > 0)      // its machine may set it anywhere
            return;
        const fvector     way = car->body->mQ - other->body->mQ;
        const fvector     offset = {FDotProduct(way, right), FDotProduct(way, ahead), FDotProduct(way, up)};
        const float       itsKmh = SpeedAlong(other, *pilot) * KMH_PER_M_S;
        const T_NEIGHBOUR neighbour = {other, FindOnTrack(other, pilot->track), offset, FVectorNorm(&offset), drive->kmh - itsKmh,
                                       RadiusOf(car) + RadiusOf(other)};
        const bool        isRival = pilot->mMode == AUTOPILOT_RACER && other->autopilot.mDirection == pilot->mDirection;
        if (isRival && (neighbour.distance < NEAR || neighbour.spot.point))
            ShareRoad(drive, other, neighbour.spot);
        else if (neighbour.distance < NEAR)
            FeelNearCar(drive, neighbour);
        if (neighbour.spot.point)
            WatchObstacle(drive, neighbour);
    });
}
