// Where across the road a computer driver goes. With nobody to pass he keeps to his line. Else he cuts the road into lanes,
// gives each a cost for the cars in it, for those that he would cross on his way there and for leaving his line, and drifts
// towards the cheapest.
#include <numeric>

#include "dynamics/timing.h"
#include "vehicles/autopilot/driving_internal.h"

namespace
{
constexpr float LANE_WIDTH = 0.5f;          // metres
constexpr float EDGE_ROOM = 1.5f;           // half widths of the car between its middle and the road's edge
constexpr float TRAFFIC_LINE = 0.55f;       // of the way to the edge
constexpr float OFF_ROAD = 5;               // metres beyond the edge

// Costs. They are compared with each other; their size also says how quickly he changes lanes.
constexpr float BLOCKED_COST = 300;
constexpr float NEIGHBOUR_COST = 70;
constexpr float CROSSING_SHARE = 0.08f;     // of the cost of each lane on the way
constexpr float STRAIGHT_COST = 5;          // for each metre, as the next two
constexpr float INSIDE_COST = 10;
constexpr float OUTSIDE_COST = 50;

struct T_LANES_AHEAD
{
    float            first;                 // across the track
    std::span<float> costs;

    float At(size_t lane) const { return first + LANE_WIDTH * static_cast<float>(lane); }
};

struct T_SHIFT_WISH
{
    float shift;                            // from the line
    float gain;                             // share of the way there in one step
};

float LineAt(const cAutoPilot* pilot, const T_TRACK_INFO* point)
{
    if (pilot->mMode != AUTOPILOT_TRAFFIC)
        return point->idealOffset;
    return TRAFFIC_LINE * (pilot->mDirection > 0 ? point->rightLimit : -point->leftLimit);
}

// What he may use of the grass on either side, in metres: a single truck that stands leaves a way on the road, unless that is narrow
// or the truck stands across it.
float VergeOf(const T_DRIVE& drive)
{
    constexpr float NARROW = 10;
    const bool      isNarrow = drive.aim.from->leftLimit + drive.aim.from->rightLimit < NARROW;
    return drive.standing > (isNarrow ? 0u : 1u) ? 3 : 0;
}

float LeftmostAt(const T_DRIVE& drive, const T_TRACK_INFO* point)
{
    return EDGE_ROOM * drive.halfWidth - point->leftLimit - VergeOf(drive);
}

float RightmostAt(const T_DRIVE& drive, const T_TRACK_INFO* point)
{
    return point->rightLimit - EDGE_ROOM * drive.halfWidth + VergeOf(drive);
}

// Traffic passes nobody in or just before a turn.
bool WantsToPass(const T_DRIVE& drive)
{
    constexpr uint32_t POINTS_BEFORE_TURN = 5;

    const cAutoPilot* pilot = drive.pilot;
    const uint32_t    count = pilot->track->points.count;
    const bool        nearTurn = (drive.turn.first + count - POINTS_BEFORE_TURN % count) % count < pilot->mCurrentTi;
    const bool        holdsBack = pilot->mMode == AUTOPILOT_TRAFFIC && pilot->mState != AUTOPILOT_REVERSING && nearTurn;
    return pilot->view.obstacleCount > 0 && IsOnGround(drive.car) && !holdsBack;
}

// --- The lanes' costs

T_LANES_AHEAD CutIntoLanes(const T_DRIVE& drive)
{
    T_AUTOPILOT_VIEW& view = drive.pilot->view;
    T_LANES_AHEAD     lanes = {std::max(drive.pilot->mT - MAX_LANES * LANE_WIDTH / 2, LeftmostAt(drive, drive.aim.from))};
    size_t            count = 0;
    while (count < MAX_LANES && lanes.At(count) <= RightmostAt(drive, drive.aim.from))
        ++count;
    view.laneCount = static_cast<int32_t>(count);
    lanes.costs = std::span(view.laneCosts, count);
    return lanes;
}

std::span<const T_OBSTACLE> ObstaclesOf(const T_DRIVE& drive)
{
    return std::span(drive.pilot->view.obstacles).first(drive.pilot->view.obstacleCount);
}

void AddObstacleCosts(const T_DRIVE& drive, const T_LANES_AHEAD& lanes)
{
    for (const T_OBSTACLE& obstacle : ObstaclesOf(drive))
        for (size_t lane = 0; lane < lanes.costs.size() && !obstacle.stands; ++lane)
        {
            const float apart = std::fabs(lanes.At(lane) - obstacle.lateral), time = std::max(obstacle.time, 0.0f);
            const bool  blocked = apart < PASSING_ROOM + drive.halfWidth + obstacle.halfWidth;
            lanes.costs[lane] += blocked ? BLOCKED_COST / (time + apart + 1) : NEIGHBOUR_COST / (time + 1 + 2 * apart);
        }
}

// A truck that stands still is passed with more room, on its freer side. That side is chosen from far away: the nearer the truck is, the
// more it costs to change the side.
void AddStandingCosts(const T_DRIVE& drive, const T_LANES_AHEAD& lanes)
{
    constexpr float COST = 2000, ROOM = 2.5f;                   // the room in metres
    constexpr float NO_WAY_COST = 8000;                         // of a lane in which he would hit him
    constexpr float WAY_ACROSS = 4, MOST_TO_CROSS = 0.9f;       // metres ahead for each one across; a share of the cost
    for (const T_OBSTACLE& obstacle : ObstaclesOf(drive))
    {
        const float widths = drive.halfWidth + obstacle.halfWidth, aside = drive.pilot->mT - obstacle.lateral;
        const float crossing = std::min((widths + std::fabs(aside)) * WAY_ACROSS / std::max(obstacle.gap, 1.0f), MOST_TO_CROSS);
        for (size_t lane = 0; lane < lanes.costs.size() && obstacle.stands; ++lane)
        {
            const float place = lanes.At(lane) - obstacle.lateral;
            const float closeness = std::clamp((widths + ROOM - std::fabs(place)) / ROOM, 0.0f, 1.0f);
            lanes.costs[lane] += COST * (closeness + (place * aside < 0 ? crossing : 0)) + (std::fabs(place) < widths ? NO_WAY_COST : 0);
        }
    }
}

// A truck that stands still may block a narrow road, and two of them any road. The driver then goes round them on the grass.
void AddVergeCosts(const T_DRIVE& drive, const T_LANES_AHEAD& lanes)
{
    constexpr float COST = 4000;                                // less than where somebody stands
    const float     left = LeftmostAt(drive, drive.aim.from) + VergeOf(drive), right = RightmostAt(drive, drive.aim.from) - VergeOf(drive);
    for (size_t lane = 0; lane < lanes.costs.size(); ++lane)
        lanes.costs[lane] += lanes.At(lane) < left || lanes.At(lane) > right ? COST : 0;
}

void AddCrossingCosts(const T_DRIVE& drive, const T_LANES_AHEAD& lanes)
{
    const float count = static_cast<float>(lanes.costs.size()), middle = drive.pilot->mT - lanes.first;
    const auto  laneAt = [&](float number) { return lanes.costs.begin() + static_cast<int>(std::fmin(std::fmax(number, 0.0f), count)); };
    const auto  left = laneAt(std::round((middle - drive.halfWidth) / LANE_WIDTH));
    const auto  right = laneAt(std::ceil((middle + drive.halfWidth) / LANE_WIDTH + 0.5f));
    for (auto lane = lanes.costs.begin(); lane != lanes.costs.end(); ++lane)
    {
        if (lane < left)
            *lane += CROSSING_SHARE * std::accumulate(lane, left, 0.0f);
        else if (lane > right)
            *lane += CROSSING_SHARE * std::accumulate(right, lane, 0.0f);
    }
}

bool IsBend(const T_TRACK_INFO* point)
{
    return point->inSection && point->type != SECTION_JUMP;
}

float DistanceTo(const T_DRIVE& drive, uint32_t index)
{
    return PointsOf(drive.pilot->track)[index].distance - drive.pilot->mTotLen;
}

// A turn is near from as many metres as the car has km/h.
bool LineMatters(const T_DRIVE& drive)
{
    const T_TRACK_INFO* point = drive.pilot->point;
    const float         toTurn = DistanceTo(drive, drive.turn.first);
    const bool          turning = IsBend(point) || IsBend(drive.aim.to) || (toTurn > 0 && toTurn < drive.kmh);
    return (point->type != SECTION_SLOPE && turning) || drive.margin < AMPLE_MARGIN;
}

// Leaving the line costs the more, the sharper the turn is and the less speed the car has to spare, and most on the outside.
void AddTurnCosts(const T_DRIVE& drive, const T_LANES_AHEAD& lanes, float line)
{
    constexpr float SHARPNESS_SCALE = 1000;

    const float curvature = drive.turn.totalCurvature;
    const float toFirst = DistanceTo(drive, drive.turn.first), toLast = DistanceTo(drive, drive.turn.last);
    const bool  committed = toFirst < drive.kmh / 2 && toLast > 0;
    const float sharpness = committed ? std::fabs(curvature) * SHARPNESS_SCALE / std::max((toLast - toFirst) * drive.margin, 1.0f) : 1;
    for (size_t lane = 0; lane < lanes.costs.size(); ++lane)
    {
        const float shift = lanes.At(lane) - line;
        const bool  inside = (curvature < 0 && shift <= 0) || (curvature > 0 && shift >= 0);
        lanes.costs[lane] += (inside ? INSIDE_COST : OUTSIDE_COST) * std::fabs(shift) * sharpness;
    }
}

void AddStraightCosts(const T_DRIVE& drive, const T_LANES_AHEAD& lanes, float line)
{
    for (size_t lane = 0; lane < lanes.costs.size(); ++lane)
        lanes.costs[lane] += STRAIGHT_COST * (std::fabs(lanes.At(lane) - drive.pilot->mT) + std::fabs(lanes.At(lane) - line));
}

// The track's speeds are those of its line, which only matters for them in a bend, and where he brakes for one.
void SlowDownOffLine(const T_DRIVE& drive, float line)
{
    constexpr float LOSS_A_METRE = 0.03f, GAIN_BY_MARGIN = 0.02f, SLOWEST = 0.7f;
    constexpr float BRAKING_DISTANCE = 60;
    const float     toTurn = std::max(DistanceTo(drive, drive.turn.first), 0.0f);
    const bool      turning = IsBend(drive.pilot->point) || IsBend(drive.aim.to);
    const float     weight = turning ? 1 : std::max(1 - toTurn / BRAKING_DISTANCE, 0.0f);
    const float     loss = weight * LOSS_A_METRE * std::fabs(drive.pilot->mT - line);
    drive.pilot->mWSpeed *= std::clamp(1 - loss + GAIN_BY_MARGIN * drive.margin, SLOWEST, 1.0f);
}

// --- The choice

// The dearer the lanes around the driver are, the quicker he moves.
T_SHIFT_WISH TakeCheapestLane(const T_DRIVE& drive, const T_LANES_AHEAD& lanes, float line)
{
    constexpr float LEAST_GAIN = 0.02f, MOST_GAIN = 0.1f, GAIN_BY_COST = 0.00005f;

    if (lanes.costs.empty())
        return {0, LEAST_GAIN};
    size_t best = 0;
    float  gain = LEAST_GAIN;
    for (size_t lane = 0; lane < lanes.costs.size(); ++lane)
    {
        if (lanes.costs[lane] <= lanes.costs[best])
            best = lane;
        gain += lanes.costs[lane] * GAIN_BY_COST / (std::fabs(lanes.At(lane) - drive.pilot->mT) + 1);
    }
    drive.pilot->view.bestLane = static_cast<int32_t>(best);
    lanes.costs[best] = lanes.At(best);
    return {lanes.At(best) - line, std::min(gain, MOST_GAIN)};
}

T_SHIFT_WISH PlanPassing(const T_DRIVE& drive)
{
    const float         line = Blend(LineAt(drive.pilot, drive.aim.from), LineAt(drive.pilot, drive.aim.to), drive.aim.fraction);
    const T_LANES_AHEAD lanes = CutIntoLanes(drive);
    AddObstacleCosts(drive, lanes);
    AddCrossingCosts(drive, lanes);
    AddStandingCosts(drive, lanes);
    AddVergeCosts(drive, lanes);
    const bool lineMatters = LineMatters(drive);
    if (lineMatters)
        SlowDownOffLine(drive, line);
    if (lineMatters && !std::isfinite(drive.sight))
        AddTurnCosts(drive, lanes, line);
    else
        AddStraightCosts(drive, lanes, line);
    return TakeCheapestLane(drive, lanes, line);
}

// The line's own way across the road in this step, where he looks.
float SwingOfLine(const T_DRIVE& drive)
{
    const auto [from, to, fraction] = drive.aim;
    const float way = drive.speed * STEP_TIME * drive.pilot->mDirection;
    return from->segmentLength > 0 ? (LineAt(drive.pilot, to) - LineAt(drive.pilot, from)) * way / from->segmentLength : 0;
}

void SetTarget(const T_DRIVE& drive)
{
    cAutoPilot* pilot = drive.pilot;
    const auto  offsetAt = [&](const T_TRACK_INFO* point)
    {
        const float free = Limited(pilot->mShiftT + LineAt(pilot, point), drive.leftRoom, drive.rightRoom);
        return Limited(free, LeftmostAt(drive, point), RightmostAt(drive, point));
    };

    const auto [from, to, fraction] = drive.aim;
    pilot->targetT = Blend(offsetAt(from), offsetAt(to), fraction);
    pilot->target = PositionBeside(*from, offsetAt(from)) * (1 - fraction) + PositionBeside(*to, offsetAt(to)) * fraction;
    pilot->target.z = Blend(from->idealHeight, to->idealHeight, fraction);
}
}

void ChooseLane(const T_DRIVE& drive)
{
    cAutoPilot*         pilot = drive.pilot;
    const T_TRACK_INFO* point = drive.aim.from;
    T_SHIFT_WISH        wish = WantsToPass(drive) ? PlanPassing(drive) : T_SHIFT_WISH{0, drive.shiftGain};

    // From the verge he comes back along the road's near edge.
    if (pilot->mT < -point->leftLimit - OFF_ROAD)
        wish.shift = LeftmostAt(drive, point);
    else if (pilot->mT > point->rightLimit + OFF_ROAD)
        wish.shift = RightmostAt(drive, point);

    // Round one who stands he goes by the road: in a bend his line would take him back.
    if (std::isfinite(drive.sight))
        pilot->mShiftT -= SwingOfLine(drive);

    constexpr float MOST_DRIFT = 0.04f;     // metres in a step: quicker, he would overshoot at speed
    pilot->mShiftT += std::clamp(wish.gain * (wish.shift - pilot->mShiftT), -MOST_DRIFT, MOST_DRIFT);
    SetTarget(drive);
}
