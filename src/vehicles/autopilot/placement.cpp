#include "dynamics/world.h"
#include "vehicles/autopilot/ground_fit_internal.h"

namespace
{
// --- Placing

constexpr float STEEP_BANK = 35 * RAD_PER_DEGREE;
constexpr float ABOVE_THE_POINT = 1;        // metres, where no ground is found
constexpr float CAMBER_SPEED = 10;          // m/s more on a vertical wall, to stay on it

struct T_PLACING
{
    cCar*            car;
    T_PLACEMENT_MODE mode;
    float            offset;
    float            speed;

    float OffsetAt(const T_TRACK_INFO& point) const
    {
        return mode == PLACE_AT_OFFSET ? offset : mode == PLACE_ON_IDEAL_LINE ? point.idealOffset : 0;
    }

    fvector PlaceAt(const T_TRACK_INFO& point) const
    {
        const fvector place = PositionBeside(point, OffsetAt(point));
        return {place.x, place.y, mode == PLACE_ON_IDEAL_LINE ? point.idealHeight : place.z};
    }

    fvector LevelPlaceAt(const T_TRACK_INFO& point) const
    {
        const fvector place = PositionBeside(point, OffsetAt(point));
        return {place.x, place.y, point.position.z};
    }
};

// At the end of an open track there is nothing to look at but the way on.
FMATRIX FrameTowards(const cAutoPilot& pilot, const fvector& start, const fvector& next)
{
    const bool    atEnd = &PointBeyond(&pilot, pilot.mDirection) == pilot.point;
    const fvector aim = atEnd ? start + pilot.point->direction * pilot.mDirection : next;
    FMATRIX       frame = *GetIdentityMatrix();
    LookAtFrame(&frame, &start, &aim);
    return frame;
}

// A car that is put into a bend faces where its autopilot will steer.
FMATRIX TurnedToTarget(const T_PLACING& placing, FMATRIX frame)
{
    const cAutoPilot* pilot = &placing.car->autopilot;
    T_RIGID_BODY*     body = placing.car->body;
    UpdateBody(body, &frame);
    body->mDQ = pilot->point->direction * (placing.speed * pilot->mDirection);
    body->localVelocity.y = -placing.speed;

    const float distance = LookAheadDistance(pilot, placing.car, pilot->lookAheadTime);
    const auto [from, to, fraction] = FindLookAheadPoints(pilot, pilot->mCurrentTi, pilot->point->distance, distance);
    const fvector target = placing.PlaceAt(*from) * (1 - fraction) + placing.PlaceAt(*to) * fraction;
    TurnFrame(&frame, ExactAsin(FDotProduct(Normalised(target - PositionOf(frame)), AxisOf(frame, 0))));
    return frame;
}

// The first that fits the ground of ever plainer frames, down to the middle of the road.
FMATRIX FindFrame(const T_PLACING& placing)
{
    const cCar*         car = placing.car;
    const cAutoPilot&   pilot = car->autopilot;
    const T_TRACK_INFO &point = *pilot.point, &next = PointBeyond(&pilot, pilot.mDirection);
    const float         bank = ExactAsin(pilot.mDirection > 0 ? point.lateral.z : -point.lateral.z);

    FMATRIX banked = FrameTowards(pilot, placing.PlaceAt(point), placing.PlaceAt(next)), asTheGround = banked;
    TiltFrame(&banked, bank);
    TiltFrame(&asTheGround, ProbeWheelGround(car, banked).tilt);
    const FMATRIX turned = placing.mode != PLACE_ON_CENTRE && std::fabs(bank) < STEEP_BANK ? TurnedToTarget(placing, banked) : banked;
    const FMATRIX level = FrameTowards(pilot, placing.LevelPlaceAt(point), placing.LevelPlaceAt(next));
    FMATRIX       middle = FrameTowards(pilot, point.position, next.position);

    for (FMATRIX frame : {turned, banked, asTheGround, level, middle})
        if (FitCarToGround(car, &frame, point.position.z))
        {
            AlignWithGround(car, &frame, point.position.z);
            return frame;
        }
    PositionOf(middle).z += ABOVE_THE_POINT;
    TiltFrame(&middle, bank);
    return middle;
}

void PutAtRest(cCar* car, const FMATRIX& frame)
{
    UpdateBody(car->body, &frame);
    UpdateBodyDerived(car->body);       // the matrix to the last bit as a loaded state has it
    {
        const cSemaphoreLock lock(&DynamicsWorld->poseLock);
        car->cVehicle::Reset();
    }
    car->dashboard.Reset();
    for (cWheel& wheel : car->chassis.Wheels())
        wheel.cObject::Reset();
    car->chassis.mIsSlowCounter = car->chassis.mAutoTurnFactor = 0;
}

// --- Respawning

constexpr float    SHORT_WAY_BACK = 30;     // metres
constexpr float    LONG_WAY_BACK = 100;
constexpr uint32_t FREE_POINTS = 2;         // in a row, beyond that distance
constexpr float    RESPAWN_SKILL = 0.8f;    // it starts as fast as such a driver goes in an easy race
constexpr float    STEERED_FRAMES = FRAMES_A_SECOND / 2;
constexpr float    GHOSTLY_SUBSTEPS = 5 * FRAMES_A_SECOND * SUBSTEPS;

// Takes the autopilot to the track that the car last stood on, or to the nearest one below that which allows a respawn.
bool GoToRespawnTrack(cAutoPilot* pilot, const cCar* car)
{
    T_TRACK*            track = pilot->groundTrack;
    const T_TRACK_INFO* point = track == pilot->track ? pilot->point : pilot->groundPoint;
    for (uint32_t depth = 0; track->header.flags & TRACK_NO_RESPAWN; ++depth)
    {
        const T_TRACK_INFO& start = PointsOf(track).front();
        if (track->index == 0 || !start.linkTrack || depth == MAX_RETURN_TRACKS)
            return false;
        track = start.linkTrack;
        point = start.linkPoint;
    }
    RelocateAutoPilot(pilot, car, track, point);
    return true;
}

// False at the end of an open track that leads nowhere.
bool StepAlongTracks(cAutoPilot* pilot, const cCar* car, int32_t direction)
{
    const bool atEnd = pilot->mCurrentTi == (direction > 0 ? pilot->track->points.count - 1 : 0);
    if (atEnd && pilot->track->index != 0 && pilot->point->linkTrack)
    {
        LeaveAlternateTrack(pilot, car, *pilot->point);
        return true;
    }
    if (atEnd && !IsClosed(pilot->track))
        return false;
    if (atEnd)
        CountOriginCrossing(pilot, car, direction);
    SetAutoPilotPoint(pilot, PointBeyond(pilot, direction).index);
    return true;
}

// Backwards, until a stretch sends it forwards. Gives the flags that say how to respawn: those of the last forbidden stretch
// on the way, else those of the place itself.
uint16_t WalkToRespawnPoint(cAutoPilot* pilot, const cCar* car, float distance)
{
    const T_TRACK_INFO* forbidden = nullptr;
    int32_t             direction = -1;
    uint32_t            freePoints = 0;
    for (uint32_t left = pilot->track->points.count + pilot->mainTrack->points.count; left > 0 && freePoints < FREE_POINTS; --left)
    {
        if (pilot->point->flags & TRACK_RESPAWN_FORWARD)
            direction = 1;
        if (!StepAlongTracks(pilot, car, direction))
            break;
        distance -= pilot->point->segmentLength;
        if (pilot->point->flags & TRACK_NO_RESPAWN)
        {
            forbidden = pilot->point;
            freePoints = 0;
        }
        else if (distance <= 0)
            ++freePoints;
    }
    return (forbidden ? forbidden : pilot->point)->flags;
}
}

void PlaceCarOnTrack(cCar* car, uint32_t index, float speed, T_PLACEMENT_MODE mode, float offset)
{
    cAutoPilot* pilot = &car->autopilot;
    if (!pilot->track)
        return;
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    car->ResetWheels();
    SetAutoPilotPoint(pilot, index);
    const T_TRACK_INFO& point = *pilot->point;
    pilot->mT = point.idealOffset;
    speed = std::min({speed, point.speed / KMH_PER_M_S, TopGearSpeed(car)});

    FMATRIX frame = FindFrame({car, mode, offset, speed});
    LowerOntoGround(car, &frame);
    PutAtRest(car, frame);
    const float camber = AxisOf(frame, 0).z;
    SetCarSpeed(car, speed + CAMBER_SPEED * camber * camber);

    pilot->mT = FDotProduct(PositionOf(frame) - point.position, point.lateral);
    pilot->mS = pilot->mShiftT = 0;
    pilot->mTotLen = point.distance;
    pilot->mWrongWayCnt = 0;
    pilot->mDrivingSlowCounter = 0;
    if (GameLink.carPlaced)
        GameLink.carPlaced(car);
}

void RespawnCar(cCar* car, uint32_t reason)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    cAutoPilot*          pilot = &car->autopilot;
    if (!pilot->track || !GoToRespawnTrack(pilot, car))
        return;
    const uint16_t flags = WalkToRespawnPoint(pilot, car, reason == RESPAWN_FORBIDDEN_PLACE ? LONG_WAY_BACK : SHORT_WAY_BACK);
    const float    speed = SkillSpeedCoefficient(pilot->point, RESPAWN_SKILL, 1) * pilot->point->speed / KMH_PER_M_S;
    const auto     mode = flags & TRACK_RESPAWN_CENTRE ? PLACE_ON_CENTRE : PLACE_ON_IDEAL_LINE;
    PlaceCarOnTrack(car, pilot->mCurrentTi, std::min(speed, TopGearSpeed(car) / 2), mode, 0);

    if (flags & TRACK_RESPAWN_NO_IA)
        car->device.autopilotHold = 1;
    car->device.CentreSteering();
    car->device.autopilotHoldCount = static_cast<int16_t>(std::round(STEERED_FRAMES));
    car->chassis.mNoColCnt = static_cast<int16_t>(std::round(GHOSTLY_SUBSTEPS));
    car->chassis.mFlyingCnt = 0;
}

bool IsFieldAway()
{
    constexpr uint16_t lastStepOfStart = 10;
    return GameLink.countdown.CountDownCount > lastStepOfStart;
}
