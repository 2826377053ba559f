// Follows a car along the tracks, whoever drives it: its point and turn, its choice of alternate tracks, its race distance, and
// whether it is lost, slow or going the wrong way.
#include "dynamics/world.h"
#include "vehicles/autopilot/autopilot_internal.h"
#include "vuzivov/random.h"

// Tested against the depth before the branch is entered, so a driver's own choice can take him to
// depth 3 and no further; a forced track may go deeper, up to MAX_RETURN_TRACKS.
constexpr uint32_t DEEPEST_CHOSEN_BRANCH = 3;
constexpr uint32_t MOST_TRACK_CHANGES = 8;      // in a substep; links that lead in a circle end there

constexpr float BEFORE_THE_START = 500;         // metres that keep a car behind all that have crossed the line
constexpr float DRIFT_TIME = 0.1f;              // seconds by which targetT is ahead of mT

constexpr float   LOST_DISTANCE = 100;          // metres
constexpr int16_t LOST_WRONG_WAY = 1000;        // milliseconds
constexpr float   LOST_FRAMES = 5 * FRAMES_A_SECOND;
constexpr float   SLOW_RACER = 50;              // km/h
constexpr float   SLOW_TRAFFIC = 10;

// Metres along the point's direction, negative while the car is still before the point. The sign
// alone decides about Advance and Retreat.
static float DistanceBeyond(const cCar* car, const T_TRACK_INFO& point)
{
    return FDotProduct(car->body->mQ - point.position, point.direction);
}

static float OffsetBeside(const cCar* car, const T_TRACK_INFO& point)
{
    return FDotProduct(car->body->mQ - point.position, point.lateral);
}

// --- Alternate tracks

static bool NamesCar(const t_List& list, const cCar* car)
{
    // The part after the last underscore is cut off, so "Anvil_01" is looked up as "Anvil". A name
    // without an underscore is looked up whole.
    const std::string name = TextOf(car->name);     // "Anvil_01"
    return FindNode(list.head, name.substr(0, name.rfind('_')).c_str()) != nullptr;
}

// The kinds of the wheels and of the suspensions stand for their means.
static float DamageOfKind(const cCar* car, uint32_t kind)
{
    // A kind beyond the last slot reads the last one instead of memory past the array.
    const float* damage = &car->chassis.damage[std::min(kind, DAMAGE_SLOTS - 1u)];
    if (kind == DAMAGE_WHEEL)
        return (damage[0] + damage[1]) / 2;
    return kind == DAMAGE_SUSPENSION ? (damage[0] + damage[1] + damage[2] + damage[3]) / 4 : damage[0];
}

static bool ChoosesTrack(cAutoPilot* pilot, const cCar* car, const T_TRACK* track)
{
    // True for 51 to 99, which is 49 of 100 remainders. The number is drawn before the lists are
    // looked at, so each call uses up one number, whatever the lists say.
    const bool  inclined = RandomSeeded(&pilot->randomState) % 100 > 50;
    const float speed = std::fabs(car->ForwardSpeed()), damage = DamageOfKind(car, track->damageKind);
    if (NamesCar(track->forceList, car))
        return true;
    // The names are crosswise: speedLower and damageLower are the upper bounds, speedHigher and
    // damageHigher the lower ones. With speedHigher 20 and speedLower 60, a speed of 45 passes and
    // 70 does not. An empty allowList admits every car, but denyList still excludes.
    return inclined && (IsListEmpty(&track->allowList) || NamesCar(track->allowList, car)) && !NamesCar(track->denyList, car)
        && speed <= track->speedLower && speed >= track->speedHigher && damage <= track->damageLower && damage >= track->damageHigher;
}

static bool MayBranch(const cCar* car, const T_TRACK* track)
{
    // A forcedTrack of -1 forces none. With any other value, links to the remaining alternate
    // tracks are closed.
    return track && track->index != 0 && car->device.mode == DRIVING_AUTOPILOT && HasRaceOption(RACE_ALTERNATE_TRACKS)
        && (GameLink.forcedTrack == -1 || GameLink.forcedTrack == static_cast<int32_t>(track->index));
}

static bool TakeBranch(cAutoPilot* pilot, const cCar* car)
{
    T_TRACK_INFO* point = pilot->point;
    if (!MayBranch(car, point->linkTrack))
    {
        // Forgetting the point here lets the car draw anew when it comes to the same link again,
        // for example a lap later.
        pilot->branchPoint = nullptr;
        return false;
    }
    // Only a link to a track's first point is an entrance. A car stays at one point for many
    // substeps; without branchPoint it would draw in each of them and sooner or later turn off
    // nearly always.
    if (point->linkPoint->index != 0 || point == pilot->branchPoint)
        return false;

    pilot->branchPoint = point;
    const bool chosen = ChoosesTrack(pilot, car, point->linkTrack) && pilot->returnDepth < DEEPEST_CHOSEN_BRANCH;
    // A forced track overrides the choice and its depth limit, but not the size of returnTracks,
    // past which the next write would go.
    if (!(chosen || GameLink.forcedTrack != -1) || pilot->returnDepth == MAX_RETURN_TRACKS)
        return false;
    pilot->returnTracks[pilot->returnDepth++] = pilot->track;
    pilot->branchPoint = nullptr;
    SetAutoPilotTrackPoint(pilot, point->linkTrack, point->linkPoint);
    return true;
}

static bool TakeWayBack(cAutoPilot* pilot, const cCar* car)
{
    // The way back is taken one point early, when the next point is the track's last and links to
    // the track on top of returnTracks. Any other link there is left alone.
    const T_TRACK_INFO& next = PointBeyond(pilot, 1);
    if (pilot->returnDepth == 0 || &next != &PointsOf(pilot->track).back() || next.linkTrack != pilot->returnTracks[pilot->returnDepth - 1])
        return false;
    LeaveAlternateTrack(pilot, car, next);
    return true;
}

// --- From point to point

static void SetPoint(cAutoPilot* pilot, T_TRACK_INFO* point, uint32_t turn)
{
    pilot->point = point;
    pilot->mCurrentTi = static_cast<uint16_t>(point->index);
    pilot->mCurrentTurn = static_cast<uint16_t>(turn);
    // A null turn stays null, so that the turns are not indexed for it.
    pilot->turn = pilot->turn ? &TurnsOf(pilot->track)[turn] : nullptr;
}

static bool Advance(cAutoPilot* pilot, const cCar* car)
{
    T_TRACK_INFO& next = PointBeyond(pilot, 1);
    // The negated comparison also stops a position that is not a number; Retreat does the same.
    // The first test ends the move where PointBeyond has no other point to give.
    if (&next == pilot->point || !(DistanceBeyond(car, next) >= 0))
        return false;
    if (next.index == 0)
        CountOriginCrossing(pilot, car, 1);
    // Only forward moves record; Retreat leaves the point's values as they are.
    next.recordedSpeed = SpeedInKmh(car);
    next.recordedOffset = Limited(OffsetBeside(car, next), -next.leftLimit, next.rightLimit);

    const std::span<T_TURN> turns = TurnsOf(pilot->track);
    const uint32_t          turn = next.index == 0 ? 0 : pilot->mCurrentTurn;
    // The turn counts as left on reaching its last point, not after it: with last = 40, the move
    // to point 40 already selects the next turn. The final turn stays selected until point 0
    // resets the number, and the size test also covers a track without turns.
    const bool              leavesTurn = turn + 1 < turns.size() && next.index >= turns[turn].last && next.inSection;
    SetPoint(pilot, &next, turn + leavesTurn);
    return true;
}

static bool Retreat(cAutoPilot* pilot, const cCar* car)
{
    // On an open track there is nothing before point 0, so the car stays there with a negative mS.
    if (!(DistanceBeyond(car, *pilot->point) < 0) || (pilot->mCurrentTi == 0 && !IsClosed(pilot->track)))
        return false;
    const std::span<T_TURN> turns = TurnsOf(pilot->track);
    uint32_t                turn = pilot->mCurrentTurn;
    if (pilot->mCurrentTi == 0)
    {
        // Takes back the crossing that Advance counts, so that rolling to and fro over the line
        // gains no laps.
        CountOriginCrossing(pilot, car, -1);
        turn = turns.empty() ? 0 : pilot->track->turns.count - 1;
    }
    T_TRACK_INFO& previous = PointBeyond(pilot, -1);
    // The mirror of Advance: a turn whose first point is 60 is given up for the one before it on
    // moving back to point 60.
    const bool    leavesTurn = turn > 0 && turns[turn].first >= previous.index;
    SetPoint(pilot, &previous, turn - leavesTurn);
    return true;
}

// Brings the point up to the car, however many points it has passed. Track changes are tried
// before each move, since a move could carry the car past a link.
static void FollowPoints(cAutoPilot* pilot, const cCar* car)
{
    // A track allows as many moves as it has points. That ends the loop where Advance and Retreat
    // would undo each other for ever, as they can when the car is beyond the next point but before
    // it by the next test. A change of track starts the count again.
    uint32_t moves = 0, changes = 0;
    while (changes < MOST_TRACK_CHANGES)
    {
        if (TakeWayBack(pilot, car) || TakeBranch(pilot, car))
        {
            ++changes;
            moves = 0;
        }
        else if (moves++ == pilot->track->points.count || !(Advance(pilot, car) || Retreat(pilot, car)))
            return;
    }
}

// --- Measuring

static float RaceDistance(const cAutoPilot* pilot, const cCar* car)
{
    // Before the first crossing the place in the lap is taken as the nearer way to the line. On a
    // lap of 4000 metres, 3950 becomes -50 and then -550, while a car 50 metres past the line gets
    // -450 and ranks ahead.
    const float length = pilot->mainTrack->length, inLap = pilot->point->offsetDistance + pilot->mS;
    if (car->race.mOnLap != 0)
        return length * pilot->mNbRaceLap - pilot->mInitTotLen + inLap;
    return (inLap > length / 2 ? inLap - length : inLap < -length / 2 ? inLap + length : inLap) - BEFORE_THE_START;
}

// For the displays and the other drivers: a player is taken to want the track's speed.
static void ShadowPlayer(cAutoPilot* pilot, const cCar* car)
{
    const T_TRACK_INFO& point = *pilot->point;
    // Points that coincide have no length to divide by; the speed is then that of the first.
    const float         fraction = point.segmentLength > 0 ? pilot->mS / point.segmentLength : 0;
    pilot->target = car->body->mQ;
    pilot->mShiftT = 0;
    pilot->mWSpeed = Blend(point.speed, PointBeyond(pilot, 1).speed, fraction) / KMH_PER_M_S * pilot->speedFactor;
}

static void Measure(cAutoPilot* pilot, const cCar* car)
{
    const T_TRACK_INFO& point = *pilot->point;
    const fvector&      velocity = car->body->mDQ;
    // RaceDistance and ShadowPlayer read mS, so it has to be set before they are called.
    pilot->mS = DistanceBeyond(car, point);
    pilot->mT = OffsetBeside(car, point);
    // The bracket is the speed across the track, without its vertical part. At 3 m/s sideways
    // targetT is 0.3 metres ahead of mT.
    pilot->targetT = pilot->mT + DRIFT_TIME * (velocity.x * point.direction.y - velocity.y * point.direction.x);
    pilot->mTotLen = point.distance + pilot->mS;
    pilot->mRaceTotLen = RaceDistance(pilot, car);

    // The truck will leave the grid in its own lane.
    if (IsHeldOnGrid(pilot))
    {
        // With mT at 4 and the ideal line at -1 the shift is 5, and line plus shift give the 4
        // metres where the truck stands.
        pilot->mShiftT = pilot->mT - point.idealOffset;
        pilot->target = car->body->mQ;
    }
    // Comes after the grid, so for a local player at the wheel the shift is 0 there too.
    if (car->device.playerKind == PLAYER_LOCAL && !car->autopilotDrives)
        ShadowPlayer(pilot, car);
    if (IsOnGround(car))
    {
        // In the air these keep the last place where the car had ground under it.
        pilot->groundTrack = pilot->track;
        pilot->groundPoint = pilot->point;
    }
}

// --- Once a frame

static void WatchWrongWay(cAutoPilot* pilot, const cCar* car)
{
    // Only the horizontal parts count. The sum is positive when the nose points more than a
    // quarter turn away from the track's direction; a single frame the right way clears the
    // counter.
    const fvector &direction = pilot->point->direction, &back = BackOf(car);
    if (direction.x * back.x + direction.y * back.y > 0)
        CountUp<int16_t>(&pilot->mWrongWayCnt, FRAME_PERIOD);
    else
        pilot->mWrongWayCnt = 0;
}

static bool IsLost(const cAutoPilot* pilot, const cCar* car)
{
    // From the car to the point beside it on the track's line, height included. Its square is
    // compared, which saves the root.
    const fvector toLine = pilot->point->position + pilot->point->direction * pilot->mS - car->body->mQ;
    // Being slow or turned round makes only a car in autopilot mode lost; for the others distance
    // alone decides.
    const bool    stuck = pilot->mWrongWayCnt > LOST_WRONG_WAY || (!IsHeldOnGrid(pilot) && SpeedInKmh(car) < SLOW_RACER);
    return FDotProduct(toLine, toLine) > LOST_DISTANCE * LOST_DISTANCE || (car->device.mode == DRIVING_AUTOPILOT && stuck);
}

// A car that is lost for long has perhaps come to another stretch of the road.
static void WatchLost(cAutoPilot* pilot, const cCar* car)
{
    if (IsLost(pilot, car))
        CountUp(&pilot->mLostCnt);
    else
        pilot->mLostCnt = 0;
    if (pilot->mLostCnt <= LOST_FRAMES)
        return;
    // Starting from 0 again leaves the new place at least as long to prove itself before the next
    // search.
    pilot->mLostCnt = 0;
    LocateNearestPoint(pilot, car);
    // The new point may not yet match the car, and mS, mT and the race distance still belong to
    // the old one, hence both steps again in this order.
    FollowPoints(pilot, car);
    Measure(pilot, car);
}

static void WatchSpeed(cAutoPilot* pilot, const cCar* car)
{
    if (SpeedInKmh(car) < (pilot->mMode == AUTOPILOT_RACER ? SLOW_RACER : SLOW_TRAFFIC))
        CountUp<int32_t>(&pilot->mDrivingSlowCounter, FRAME_PERIOD);
    else
        pilot->mDrivingSlowCounter = 0;
}

void AutoPilotStep(cAutoPilot* pilot, cCar* car)
{
    if (!pilot->track || DynamicsWorld->flags & DYN_PAUSED)
        return;
    TunerStep(&pilot->tuner, car);
    // A request for one search, cleared below once it has been served.
    if (pilot->mInitInfo)
        LocateNearestPoint(pilot, car);
    pilot->mInitInfo = 0;

    FollowPoints(pilot, car);
    Measure(pilot, car);
    // The counters below add a whole frame's time, so they may run in only one substep of each
    // frame.
    if (DynamicsWorld->substep != 0 || HasGameFlag(GAME_PREPARING))
        return;
    // Has to precede WatchLost, which reads the wrong way counter.
    WatchWrongWay(pilot, car);
    WatchLost(pilot, car);
    WatchSpeed(pilot, car);
}
