/*
 * Works out the force of a flow on a flat plate from two tables with an entry for each degree.
 * Building the tables sets the plate's character, and SetRotation turns its axes. Force finds the
 * angle of attack in those axes, takes both coefficients from the tables, adds flap and air brake,
 * and scales by pressure and area.
 */
#include "vehicles/chassis/aero_surface.h"

#include <algorithm>
#include <cmath>

#include "dynamics/medium.h"
#include "vehicles/units.h"
#include "vuzivov/exact_math.h"

cAeroSurface::cAeroSurface()
{
    constexpr float skinFriction = -0.015f, peakLift = -1.5f, stallAngle = 20.0f;
    BuildDragTable(skinFriction, FLAT_PLATE_DRAG);
    BuildLiftTable(0.0f, peakLift, stallAngle);
}

// A parabola in the angle, the same in all four quarters.
void cAeroSurface::BuildDragTable(float edgeOn, float flatOn)
{
    // With the constructor's values, 45 degrees gives -0.015 - 1.165 * 0.25 = -0.306, and so do
    // 135, 225 and 315.
    for (int angle = 0; angle <= 90; ++angle)
        for (const int entry : {angle, 180 - angle, 180 + angle, 360 - angle})
            m_table[entry].drag = edgeOn + (flatOn - edgeOn) * static_cast<float>(angle * angle) / (90.0f * 90.0f);
}

// Lift grows up to the stall angle, falls in a line through 0 flat on, and does the same again with the trailing edge ahead.
void cAeroSurface::BuildLiftTable(float base, float peak, float stallAngle)
{
    // The limits keep both divisors, the stall angle and 180 minus twice it, well away from 0.
    const float stall = std::clamp(stallAngle, 1.0f, 80.0f);
    const int   attached = static_cast<int>(stall);     // whole degrees up to which the flow follows the plate
    // 1 at the stall angle, 0 at 90 degrees and -1 at 180 minus the stall angle. For a stall at
    // 20, 55 degrees gives 1 - 70 / 140 = 0.5.
    const auto  stalled = [stall](int angle) { return 1.0f - 2.0f * (static_cast<float>(angle) - stall) / (180.0f - 2.0f * stall); };
    for (int angle = 0; angle <= attached; ++angle)
    {
        const float way = static_cast<float>(angle) / stall;
        const float lift = peak * way * ExactSin(way * 90.0f * RAD_PER_DEGREE);
        m_table[angle].lift = base + lift;
        m_table[360 - angle].lift = base - lift;
    }
    // Starts from base + peak, the value reached at the stall, so that the curve has no jump
    // there.
    for (int angle = attached + 1; angle < 180 - attached; ++angle)
        m_table[angle].lift = (base + peak) * stalled(angle);
    for (int angle = -attached; angle < attached; ++angle)
        m_table[180 + angle].lift = peak * static_cast<float>(angle) / stall - base;
    for (int angle = attached; angle <= 180 - attached; ++angle)
        m_table[180 + angle].lift = peak * stalled(angle) - base;
}

// The base must not be this surface's own orientation, as its first axis would be overwritten
// before the third is made from it.
void cAeroSurface::SetRotation(const FMATRIX& base, float angle)
{
    const auto [sine, cosine] = angle != 0.0f ? ExactSinCos(angle) : T_SINE_COSINE{0.0f, 1.0f};
    AxisOf(orientation, 0) = AxisOf(base, 0) * cosine - AxisOf(base, 2) * sine;
    AxisOf(orientation, 1) = AxisOf(base, 1);
    AxisOf(orientation, 2) = AxisOf(base, 0) * sine + AxisOf(base, 2) * cosine;
}

T_AERO_COEFFICIENTS cAeroSurface::CoefficientsAt(float degrees) const
{
    // A tiny negative angle plus 360 can round to 360 itself. The entry above is then the spare
    // one at 361, which counts with weight 0.
    const int32_t entry = std::clamp(WholePart(degrees), 0, 360);
    const float   way = degrees - static_cast<float>(entry);
    const T_AERO_COEFFICIENTS& below = m_table[entry];
    const T_AERO_COEFFICIENTS& above = m_table[entry + 1];
    return {below.drag + (above.drag - below.drag) * way, below.lift + (above.lift - below.lift) * way};
}

T_AERO_FORCE cAeroSurface::Force(const cFluid& medium, const fvector& velocity) const
{
    // What flows along the span makes no pressure.
    const fvector& chord = AxisOf(orientation, 0);
    const fvector& normal = AxisOf(orientation, 2);
    const float    along = FDotProduct(chord, velocity);
    const float    across = FDotProduct(normal, velocity);
    const float    squaredFlow = along * along + across * across;
    const float    speed = FVectorNorm(&velocity);
    // Both are divisors below. Motion purely along the span has a speed but no flow across the
    // plate, and gives no force.
    if (squaredFlow == 0.0f || speed == 0.0f)
        return {};

    // The arctangent runs from -180 to 180 and the tables from 0 to 360, so -10 becomes 350.
    const float attack = ExactAtan2(across, along) / RAD_PER_DEGREE;
    const T_AERO_COEFFICIENTS plain = CoefficientsAt(attack < 0.0f ? attack + 360.0f : attack);
    const float ofFlap = flapGain * std::clamp(flap, -1.0f, 1.0f);
    const float braking = flowFactor * std::fabs(along) / speed;
    const float lift = (plain.lift + ofFlap) * (1.0f - liftReduction * braking);
    // Drag is negative, so subtracting adds to it, whichever way the flap is turned.
    const float drag = plain.drag - std::fabs(ofFlap) - dragReduction * braking;

    // Each is its coefficient times the dynamic pressure times the area: lift square to the flow, drag along it.
    const float   pressureForce = 0.5f * medium.density * squaredFlow * area;
    // The vector in brackets is as long as the flow is fast, so the root brings it to length 1.
    const fvector liftDirection = (normal * along - chord * across) * (1.0f / std::sqrt(squaredFlow));
    return {(liftDirection * lift + velocity * (drag / speed)) * pressureForce, ofFlap * pressureForce};
}
