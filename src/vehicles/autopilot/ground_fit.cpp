/*
 * Measures the ground under a car placed at a trial frame, and moves or turns that frame until the
 * wheels suit it. Each probe sends a line from every wheel along the frame's up axis through the
 * level's octree and condenses the hits into heights and a tilt. The fitting functions work by
 * trial: they change a frame, probe again and keep the result if it stands well. The car is only
 * read, for its wheels and their mounts. AlignWithGround settles the height to within whole
 * metres, and LowerOntoGround does the fine part.
 */
#include "dynamics/geometry/geom_static.h"
#include "vehicles/autopilot/ground_fit_internal.h"
#include "vision/scene/material.h"

namespace
{
// Heights of a wheel, metres.
constexpr float DEEPEST = -2;
constexpr float HIGHEST = 5;                // at which it counts as near the ground
constexpr float FARTHEST = 20;              // at which it finds any
constexpr float DROP = 0.2f;                // from which a car is let go
constexpr float TOUCHING = 0.02f;

constexpr int      SEARCH_RANGE = 10;       // metres above and below a frame
constexpr uint32_t MOST_TRIANGLES = 256;    // along a wheel's line

bool IsNearGround(float height)
{
    return height > DEEPEST && height < HIGHEST;
}

// A probe without a hit fails here, since its lowest is still NO_GROUND.
bool StandsWell(const T_GROUND_PROBE& probe)
{
    return IsNearGround(probe.lowest) && IsNearGround(probe.highest);
}

// Turns the frame's one axis towards its other.
void RotateFrame(FMATRIX* frame, int axis, int towards, float angle)
{
    const T_SINE_COSINE turn = ExactSinCos(angle);
    // Both axes are copied first, because the second assignment needs the old value of the first.
    // A quarter turn puts the one axis where the other was, and the other opposite to where the
    // first was.
    const fvector       first = AxisOf(*frame, axis), second = AxisOf(*frame, towards);
    AxisOf(*frame, axis) = first * turn.cosine + second * turn.sine;
    AxisOf(*frame, towards) = second * turn.cosine - first * turn.sine;
}

constexpr int LEFT = 0, BACK = 1, UP = 2;

float TiltOf(const FMATRIX& frame)
{
    // The left axis has length 1, so its z is the sine of its slope: z = -0.5 means the left side
    // points down and gives a tilt of +30 degrees.
    return ExactAsin(-AxisOf(frame, LEFT).z);
}

void Raise(FMATRIX* frame, float height)
{
    PositionOf(*frame) += AxisOf(*frame, UP) * height;
}

// Null without a level.
const T_OCTREE* FindLevelGround()
{
    // The first object with an octree for its shape is taken as the ground.
    if (GameLink.raceWorld)
        for (const T_OBJECT_NODE* node : GameLink.raceWorld->objects)
            if (const cGeom* shape = node->object->shape; shape && shape->type == GEOM_OCTREE)
                return static_cast<const cGeomOctree*>(shape)->octree;
    return nullptr;
}

struct T_GROUND_HIT
{
    const T_COLLISION_TRIANGLE* triangle = nullptr;
    // Starts at the limit, so that one comparison both rejects ground too far down and finds the
    // nearest.
    float                       height = FARTHEST;
};

// The uppermost ground that faces the wheel, on the line through its bottom.
T_GROUND_HIT FindGround(const T_OCTREE* octree, const fvector& bottom, const fvector& up)
{
    // The line runs from 2 metres above the wheel's bottom to 20 below it: half its length is 11,
    // and its middle lies 9 below the bottom.
    constexpr float reach = (FARTHEST - DEEPEST) / 2;
    const fvector   middle = bottom - up * (DEEPEST + reach), still = {};
    // The upright box around a slanting line; the small addition keeps it from having no thickness
    // when the line runs along an axis.
    const fvector   half = fvector{std::fabs(up.x), std::fabs(up.y), std::fabs(up.z)} * reach + fvector{TOUCHING, TOUCHING, TOUCHING};
    T_TRIANGLE_LIST list;
    InitTriangleList(&list, MOST_TRIANGLES);
    OctreeBoxQuery(octree, &middle, &half, &still, &list);

    T_GROUND_HIT hit;
    for (const T_COLLISION_TRIANGLE* triangle : std::span(list.entries, list.count))
    {
        const float facing = FDotProduct(triangle->normal, up);
        // Drops undersides and walls parallel to the line, for which the division below would be
        // by zero.
        if (facing <= 0)
            continue;
        const fvector fromCorner = bottom - triangle->corners[0];
        // The distance to the plane, converted to one along the up axis: 2.4 metres from a slope
        // with facing 0.8 are 3 metres along the line. Negative when the ground is above the
        // wheel's bottom.
        const float   height = FDotProduct(triangle->normal, fromCorner) / facing;
        if (height > DEEPEST && height < hit.height && IsInsideTriangle(*triangle, fromCorner - up * height))
            hit = {triangle, height};
    }
    FreeTriangleList(&list);
    return hit;
}

// By which the line between two wheels stands off the ground; 0 unless both have found it.
float AngleBetweenWheels(const cCar* car, const T_GROUND_PROBE& probe, uint32_t first, uint32_t second)
{
    if (probe.heights[first] == NO_GROUND || probe.heights[second] == NO_GROUND)
        return 0;
    const float spacing = FDist(&car->chassis.suspensions[first].mount, &car->chassis.suspensions[second].mount);
    // Heights of 0.5 and 0.2 over a spacing of 3 metres give about 0.1 radians, positive when the
    // first wheel is the higher above the ground.
    return std::clamp(ExactAtan2(probe.heights[first] - probe.heights[second], spacing), -1.0f, 1.0f);
}
}

void TurnFrame(FMATRIX* frame, float angle)
{
    RotateFrame(frame, LEFT, BACK, std::clamp(angle, -PI / 2, PI / 2));
}

void TiltFrame(FMATRIX* frame, float angle)
{
    // Turns by what is lacking: from a tilt of 0.1 to one of 0.3 it turns by 0.2.
    RotateFrame(frame, UP, LEFT, std::clamp(angle, -PI / 2, PI / 2) - TiltOf(*frame));
}

T_GROUND_PROBE ProbeWheelGround(const cCar* car, const FMATRIX& frame)
{
    const T_OCTREE* ground = FindLevelGround();
    T_GROUND_PROBE  probe;
    float           lean = 0, hits = 0;
    for (uint32_t slot = 0; slot < car->chassis.wheelCount && ground; ++slot)
    {
        const T_GROUND_HIT hit = FindGround(ground, MovePoint(frame, car->chassis.probes[slot].localPosition), AxisOf(frame, UP));
        // The wheel keeps NO_GROUND and has no part in lowest, highest or tilt.
        if (!hit.triangle || (hit.triangle->material && hit.triangle->material->surface == SURFACE_GAME_OVER))
            continue;
        probe.heights[slot] = hit.height;
        probe.lowest = std::min(probe.lowest, hit.height);
        probe.highest = std::max(probe.highest, hit.height);
        // Positive where the ground falls away to the left, which matches the sign of a tilt.
        lean += ExactAsin(FDotProduct(hit.triangle->normal, AxisOf(frame, LEFT)));
        ++hits;
    }
    // Lean is measured against the frame, so the frame's own tilt is added: 0.1 plus a mean lean
    // of 0.15 gives 0.25.
    if (hits > 0)
        probe.tilt = TiltOf(frame) + lean / hits;
    return probe;
}

// Of a road under a bridge and the bridge, the one nearer to the track wins.
bool FitCarToGround(const cCar* car, FMATRIX* frame, float groundZ)
{
    FMATRIX best;
    float   leastScore = NO_GROUND;
    // Twenty heights, from 9 metres above the frame to 10 below. Each starts from the unchanged
    // frame, and of equal scores the higher place wins.
    for (int height = SEARCH_RANGE - 1; height >= -SEARCH_RANGE; --height)
    {
        FMATRIX tried = *frame;
        Raise(&tried, static_cast<float>(height));
        const T_GROUND_PROBE probe = ProbeWheelGround(car, tried);
        // With groundZ 0, a place on the road at 0 scores about 0 and one on a bridge at 6 about
        // 6, so the road wins although the wheels fit both.
        const float          score = std::fabs(probe.lowest) + std::fabs(PositionOf(tried).z - groundZ);
        if (StandsWell(probe) && score < leastScore)
        {
            leastScore = score;
            best = tried;
        }
    }
    if (leastScore < NO_GROUND)
        *frame = best;
    return leastScore < NO_GROUND;
}

void AlignWithGround(const cCar* car, FMATRIX* frame, float groundZ)
{
    constexpr float STEEPEST_PITCH = PI / 4;

    const cChassis&      chassis = car->chassis;
    const T_GROUND_PROBE before = ProbeWheelGround(car, *frame);
    // Compares the first front wheel with the first rear one. Both angles come from the probe made
    // before any turning.
    const float          pitch = chassis.RearWheelCount() > 0 ? AngleBetweenWheels(car, before, 0, chassis.frontWheelCount) : 0;
    if (chassis.frontWheelCount == 2)
        RotateFrame(frame, UP, LEFT, AngleBetweenWheels(car, before, 0, 1));
    // A steeper pitch is dropped, not limited: wheels 2.5 metres apart whose heights differ by 3
    // give 0.88 radians, more than PI / 4, and the frame keeps its pitch.
    if (std::fabs(pitch) < STEEPEST_PITCH)
        RotateFrame(frame, BACK, UP, pitch);
    FitCarToGround(car, frame, groundZ);

    FMATRIX tilted = *frame;
    TiltFrame(&tilted, ProbeWheelGround(car, *frame).tilt);
    // The tilt is tried on a copy, as turning may lift or sink some wheels too far; then the
    // untilted frame stays.
    if (StandsWell(ProbeWheelGround(car, tilted)))
        *frame = tilted;
}

void LowerOntoGround(const cCar* car, FMATRIX* frame)
{
    const float before = ProbeWheelGround(car, *frame).lowest;
    // Puts the lowest wheel 0.2 metres above its ground: from 1.5 the frame sinks by 1.3, from
    // -0.5 it rises by 0.7. Without ground the frame stays where it is.
    if (before != NO_GROUND)
        Raise(frame, DROP - before);

    // From there the wheels may find another surface, above the first.
    const float lowest = ProbeWheelGround(car, *frame).lowest;
    // A wheel 0.3 metres deep raises the frame by 0.32 and ends just above the surface. NO_GROUND
    // is positive and changes nothing.
    if (lowest < -TOUCHING)
        Raise(frame, TOUCHING - lowest);
}
