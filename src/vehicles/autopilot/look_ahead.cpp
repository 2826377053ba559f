// How far the autopilot looks and what lies there, and the speeds that skill and gears allow.
#include "vehicles/autopilot/autopilot_internal.h"

// Gives the two points around the goal, which lies lookAhead from distance in the driving
// direction, and the goal's share of the way between them. The search starts at index, so a near
// one keeps the walk short.
T_BETWEEN_POINTS FindLookAheadPoints(const cAutoPilot* pilot, uint32_t index, float distance, float lookAhead)
{
    const T_TRACK*                track = pilot->track;
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    float                         goal = pilot->mDirection > 0 ? distance + lookAhead : distance - lookAhead;
    // Past the origin of a closed track the goal wraps once: on 1000 m, 990 + 30 becomes 20, and
    // the search starts from the end where it now lies.
    if (IsClosed(track) && goal >= track->length)
    {
        goal -= track->length;
        index = 0;
    }
    else if (IsClosed(track) && goal < 0)
    {
        goal += track->length;
        index = track->points.count - 1;
    }

    while (index + 1 < points.size() && goal > points[index + 1].distance)
        ++index;
    while (index > 0 && goal < points[index].distance)
        --index;
    const T_TRACK_INFO& from = points[index];
    // A segment without length would divide by zero. The clamp below holds a goal beyond the ends
    // of an open track to the outermost segment.
    const float         fraction = from.segmentLength > 0 ? (goal - from.distance) / from.segmentLength : 0;
    return {&from, &points[OffsetPointIndex(track, index, 1)], std::clamp(fraction, 0.0f, 1.0f)};
}

static float TopRpm(const cCar* car)
{
    return static_cast<float>(std::min(car->drivetrain.gearbox.topGearLimitRpm, car->motor.maxRpm));
}

static float TopRatio(const cCar* car)
{
    return car->drivetrain.gearbox.ratio[car->drivetrain.gearbox.mMaxGear];
}

// The driver steers at a place that he will reach in a fixed time. He looks further when he is off his line, which keeps his way
// back to it flat, and on worn tyres, which answer the steering slowly.
float LookAheadDistance(const cAutoPilot* pilot, const cCar* car, float timeFactor)
{
    constexpr float AT_FULL_SPEED = 1.2f, SHORTEST = 0.4f;      // shares of the whole distance, which is never exceeded

    const T_TRACK_INFO& point = *pilot->point;
    const float possible = std::min(point.speed / KMH_PER_M_S * pilot->speedFactor, GearSpeed(car, TopRpm(car), TopRatio(car)));
    const float progress = FDotProduct(car->body->mDQ, point.direction) * (pilot->mDirection < 0 ? -1.0f : 1.0f);
    // Full until the car lacks 0.2 / gain of its possible speed, then shrinking. With a gain of
    // 0.02, 10 m/s too slow still gives 1, 30 m/s gives 0.6, and from 40 m/s on it stays at 0.4.
    const float share = std::clamp(AT_FULL_SPEED - (possible - car->ForwardSpeed()) * pilot->lookAheadSpeedGain, SHORTEST, 1.0f);

    float distance = progress * timeFactor * share + LEAST_LOOK_AHEAD + std::fabs(pilot->mT - point.idealOffset);
    for (const cWheel& wheel : car->chassis.Wheels())
        distance += wheel.tire.Worn() * wheel.tire.KCSTD * share * pilot->wearWeight;
    return std::max(pilot->mMode == AUTOPILOT_TRAFFIC ? distance / 2 : distance, LEAST_LOOK_AHEAD);
}

float SkillSpeedCoefficient(const T_TRACK_INFO* point, float skillFraction, float easiness)
{
    const T_DRIVER_SETTINGS& drivers = GameLink.drivers;
    if (point->flags & TRACK_IGNORE_SKILL)
        return 1;
    // Skill is blended first, once for a hard and once for an easy race, then easiness between the
    // two. The best driver in a hard race gets 1, the point's full speed.
    return Blend(Blend(1, drivers.worstHard, skillFraction), Blend(drivers.bestEasy, drivers.worstEasy, skillFraction), easiness);
}

static float RoadSpeed(const cCar* car, float radius, float rpm, float gearRatio)
{
    // Wheel turns a second times the circumference: 0.3 m, 6000 rpm and a total ratio of 10 give
    // about 18.8 m/s. The absolute value keeps the speed positive for a negative ratio.
    return 2 * PI * radius * rpm / (std::fabs(car->drivetrain.gearbox.finalRatio * gearRatio) * 60);
}

float GearSpeed(const cCar* car, float rpm, float gearRatio)
{
    return RoadSpeed(car, car->chassis.wheels[0].tire.RU, rpm, gearRatio);
}

float LoadedGearSpeed(const cCar* car, float rpm, float gearRatio)
{
    if (car->chassis.wheelCount == 0 || !GameLink.raceWorld)
        return 0;
    const cWheel& wheel = car->chassis.wheels[0];
    // An equal share of the body plus the wheel itself: 1200 kg on four wheels of 20 kg make 320
    // kg, at 9.81 m/s² about 3139 N.
    const float   load = (car->body->mass / car->chassis.wheelCount + wheel.body->mass) * std::fabs(GameLink.raceWorld->gravity.z);
    return RoadSpeed(car, wheel.tire.LoadedRadius(load, 0, 0), rpm, gearRatio);
}

float TopGearSpeed(const cCar* car)
{
    return LoadedGearSpeed(car, TopRpm(car), TopRatio(car));
}
