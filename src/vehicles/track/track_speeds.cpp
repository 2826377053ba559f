// The speed that drivers aim at, point by point: what the bend allows, lowered where they must brake for what follows.
#include <algorithm>

#include "vehicles/track/track_internal.h"

constexpr float SPEED_LAW_TOP = 400;        // km/h that the law would give without any bend
constexpr float BRAKING_SCALE = 14.4f;      // (km/h)^2 a metre for each unit of braking power
constexpr float STEEP = 0.5f;               // sine of the slope beyond which a bend seen from above means nothing

float PointCurvature(const T_TRACK_INFO* point)
{
    if (std::fabs(point->direction.z) > STEEP)
        return 0;
    const auto ideal = [](const T_TRACK_INFO& each) { return Level(PositionBeside(each, each.idealOffset)); };
    return TurningAngle(Normalised(ideal(point[0]) - ideal(point[-1])), Normalised(ideal(point[1]) - ideal(point[0])));
}

// A fitted law, not a physical one: it falls from its top to 0 at a full about-turn, the sooner the smaller the madness. The
// curvature is an angle for each point, so a track's madness holds only for the spacing of its points.
static float SpeedInBend(const T_SPEED_CONFIG& config, float curvature)
{
    float speed = config.maxSpeed;
    if (std::fabs(curvature) >= LEAST_BEND)
        speed = (1 - ExactPow(std::fabs(config.curveFactor * curvature / std::numbers::pi_v<float>), config.madness)) * SPEED_LAW_TOP;
    return std::min(std::max(speed, config.minSpeed), config.maxSpeed);
}

// Halfway between the speed at a segment's end and the one from which steady braking would reach it.
static float SpeedBeforeBraking(float speed, float length, float brakingPower)
{
    return (std::sqrt(length * (brakingPower * BRAKING_SCALE) + speed * speed) + speed) / 2;
}

void PropagateBraking(T_TRACK* track, const T_SPEED_CONFIG& config, uint32_t index)
{
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    T_TRACK_INFO&                 from = points[index];
    if (track->index != 0 && &from == &points.back() && from.linkPoint)
        from.speed = from.linkPoint->speed;         // cars join the main track at its speed

    for (size_t steps = 0; steps < points.size() && (index > 0 || IsClosed(track)); ++steps)
    {
        T_TRACK_INFO& previous = points[OffsetPointIndex(track, index, -1)];
        const float   speed = SpeedBeforeBraking(points[index].speed, previous.segmentLength, config.brakingPower);
        if (!(speed < previous.speed) || (previous.inSection && previous.section != from.section))
            return;
        previous.speed = speed;
        index = previous.index;
    }
}

static const T_SPEED_CONFIG& ConfigAt(const T_TRACK* track, uint32_t index)
{
    for (const T_TURN& turn : TurnsOf(track))
        if (index <= turn.last)
            return index >= turn.first ? turn.config : track->header;
    return track->header;
}

void CalcPointSpeeds(T_TRACK* track, uint32_t first, uint32_t last)
{
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    last = std::min(last, track->points.count - 1);
    track->header.flags |= TRACK_USE_BOOST;
    for (uint32_t i = first; i <= last; ++i)
    {
        const T_SPEED_CONFIG& config = ConfigAt(track, i);
        T_TRACK_INFO&         point = points[i];
        point.flags = (point.flags & ~TRACK_POINT_INHERITS) | (config.flags & TRACK_POINT_INHERITS);
        point.type = config.type;
        if (i > 0 && i + 1 < points.size())
            point.curvature = PointCurvature(&point);
        point.speed = SpeedInBend(config, point.curvature);
        PropagateBraking(track, config, i);
    }

    // The last points got their own speeds after the first ones had slowed them.
    if (IsClosed(track))
        PropagateBraking(track, ConfigAt(track, 0), 0);

    for (const T_TURN& section : track->dummySections)
        for (uint32_t i = std::max(first, section.first); i <= std::min(last, section.last); ++i)
            points[i].flags |= section.config.flags;
}

void CalcTrackSpeeds(T_TRACK* track)
{
    CalcPointSpeeds(track, 0, track->points.count - 1);
}
