// The curves of a truck's tyres, engines, aerodynamic surfaces and filters, as the editors draw them.
#include <cmath>

#include "editors/vehicle/characteristics.h"
#include "editors/vehicle/pages.h"
#include "vehicles/car.h"
#include "vehicles/units.h"

// One sample for each hundredth of a degree over the quarter turn of the slip angles.
constexpr uint32_t SAMPLES = 9000;

// The length of the gravity vector, so positive whichever way it points. A race world must exist.
float RaceGravity()
{
    return FVectorNorm(&GameLink.raceWorld->gravity);
}

// --- Tyres

namespace
{
// A copy of a tyre that is drawn over the ground at a steady speed. Its forces are given as shares of the graph's height.
class cTyreBench
{
public:
    static constexpr float FULL_SCALE = 2.5f;       // of the load

    // The grip is worked out once, for this load and speed, so another load needs another bench.
    // The tyre is a copy, because Slide changes its motion and the car's own must stay untouched.
    cTyreBench(const cTire& tyre, float load) : m_tyre(tyre), m_grip(tyre.Coefficients(load, SPEED)) {}

    T_CORNERING Cornering(float degrees, float slipRatio)
    {
        // Sets the motion that the force below is computed from, so it must come first.
        Slide(degrees, slipRatio);
        const T_CORNERING cornering = m_tyre.LateralForce(m_grip, 0.0f);
        return {Share(cornering.force), Share(cornering.aligningTorque)};
    }

    float Traction(float slipRatio)
    {
        Slide(0.0f, slipRatio);
        // Grows in proportion to the slip until friction times load caps it.
        return Share(std::min(slipRatio / m_tyre.SlipCompliance(m_grip), m_grip.friction * m_grip.load));
    }

private:
    static constexpr float SPEED = 10.0f;           // m/s

    void Slide(float degrees, float slipRatio)
    {
        // Angle 0 is straight rolling and 90 pure sideways sliding; the total speed stays 10 m/s,
        // the one the grip was computed for.
        m_tyre.longVelocity = -SPEED * std::cos(degrees * RAD_PER_DEGREE);
        m_tyre.latVelocity  = -SPEED * std::sin(degrees * RAD_PER_DEGREE);
        m_tyre.mSr          = slipRatio;
    }

    // A force equal to the load gives 0.4 of the graph's height.
    float Share(float force) const { return force / (FULL_SCALE * m_grip.load); }

    cTire       m_tyre;
    T_TYRE_GRIP m_grip;
};
}

constexpr T_GRAPH_AXIS SLIP_ANGLES = {0, 90, "°"};
constexpr T_GRAPH_AXIS SIDE_FORCES = {0, cTyreBench::FULL_SCALE, "Fy / load"};

static float SlipAngleAt(uint32_t sample)
{
    return static_cast<float>(sample) / 100.0f;
}

static float ShareAt(uint32_t sample)
{
    return static_cast<float>(sample) / SAMPLES;
}

// Eight curves, of which the red one is the usual case. The function gets the curve and the sample.
template <class T_FUNCTION>
static T_CURVES Family(const T_GRAPH_AXES& axes, uint32_t usual, const T_FUNCTION& share)
{
    // Shades for the other curves by their index; the usual one's shade goes unused.
    constexpr uint32_t colours[T_CURVES::MOST] = {0xFF00FF00, 0xFF00DF00, 0xFF00BF00, 0xFF009F00,
                                                  0xFF0000FF, 0xFF0000DF, 0xFF0000BF, 0xFF00009F};
    T_CURVES           curves = {SAMPLES, axes};
    for (uint32_t curve = 0; curve < T_CURVES::MOST; ++curve)
        curves.Add(curve == usual ? CURVE_RED : colours[curve], [&](uint32_t i) { return share(static_cast<float>(curve), i); });
    return curves;
}

T_CURVES TyreCurves(const cCar& car, uint32_t kind)
{
    const cTire& tyre = car.chassis.wheels[0].tire;
    // A quarter of the body's weight, as if it rested evenly on four wheels.
    const float  load = car.body->mass * RaceGravity() / 4.0f;
    cTyreBench   bench(tyre, load);
    if (kind == GRAPH_BY_LOAD)
        return Family({SLIP_ANGLES, SIDE_FORCES}, 3, [&](float curve, uint32_t i)
        {
            // The load is new for each curve, so the bench is rebuilt at the curve's first sample;
            // this relies on sample 0 being asked before the rest. The loads run from a quarter to
            // twice the usual one, which is curve 3: (3 + 1) / 4 = 1.
            if (i == 0)
                bench = cTyreBench(tyre, load * (curve + 1.0f) / 4.0f);
            return bench.Cornering(SlipAngleAt(i), 0.0f).force;
        });
    if (kind == GRAPH_BY_SLIP_RATIO)
        return Family({SLIP_ANGLES, SIDE_FORCES}, 4, [&](float curve, uint32_t i)
        {
            // Slip ratios from -1 to 0.75 in quarters; curve 4 is 0, free rolling, hence the red
            // one.
            return bench.Cornering(SlipAngleAt(i), curve / 4.0f - 1.0f).force;
        });
    if (kind == GRAPH_BY_SLIP_ANGLE)
        return Family({{-1, 1, "sr"}, SIDE_FORCES}, 4, [&](float curve, uint32_t i)
        {
            // Slip angles from 0 to 8.75 degrees, with 5 for the red curve, while the samples
            // sweep the ratio from -1 to 1.
            return bench.Cornering(curve * 1.25f, 2.0f * ShareAt(i) - 1.0f).force;
        });
    if (kind == GRAPH_TRACTION)
    {
        T_CURVES curves = {SAMPLES, {{0, 1, "sr"}, {0, cTyreBench::FULL_SCALE, "Fx / load"}}};
        curves.Add(CURVE_RED, [&](uint32_t i) { return bench.Traction(ShareAt(i)); });
        return curves;
    }
    // Both curves come as shares of 2.5 times the load. The force axis is labelled by load, but
    // the moment axis is in N.m, so its top has to be multiplied by the load.
    T_CURVES curves = {SAMPLES, {SLIP_ANGLES, {0, cTyreBench::FULL_SCALE, "Fy / load", CURVE_GREEN},
                                 {0, cTyreBench::FULL_SCALE * load, "Mz N.m", CURVE_RED}}};
    curves.Add(CURVE_GREEN, [&](uint32_t i) { return bench.Cornering(SlipAngleAt(i), 0.0f).force; });
    curves.Add(CURVE_RED, [&](uint32_t i) { return bench.Cornering(SlipAngleAt(i), 0.0f).aligningTorque; });
    return curves;
}

// --- Engines

float FullTorque(const T_ENGINE& engine, int32_t rpm)
{
    // Of an engine without torque only the rounding of its friction would be left.
    return EngineMaxValue(&engine) > 0.0f ? EngineTorque(&engine, static_cast<int32_t>(PEDAL_TRAVEL), rpm, 1.0f) : 0.0f;
}

// Torque times angular speed is watts: 1000 N.m at 1910 rpm is 200 rad/s and 200 kW, about 272 hp.
float FullPower(const T_ENGINE& engine, int32_t rpm)
{
    constexpr float wattsPerHorse = 736.0f;
    return FullTorque(engine, rpm) * static_cast<float>(rpm) / RPM_PER_RAD_S / wattsPerHorse;
}

T_CURVES EngineCurves(const T_ENGINE& engine)
{
    constexpr int32_t rpmPerSample = 2;
    constexpr double  headroom = 1.2;
    // A fifth of headroom puts each peak at 83 % of the height. An engine without torque isn't
    // asked for its power.
    const double      mostTorque = headroom * EngineMaxValue(&engine), mostPower = mostTorque > 0 ? headroom * EngineMaxPower(&engine) : 0;
    // An engine without output is drawn as a flat line at 0 instead of dividing by zero.
    const auto        shareOf = [](double value, double most) { return most > 0 ? value / most : 0; };

    // The last value reaches a fifth past the engine's maximum, in samples of 2 rpm, and stays
    // within SAMPLES: 2500 rpm gives about 1500.
    T_CURVES curves = {SAMPLES, {{0, SAMPLES * rpmPerSample, "rpm"}, {0, mostTorque, "N.m", CURVE_GREEN}, {0, mostPower, "Hp", CURVE_RED}},
                       std::min(static_cast<uint32_t>(headroom * engine.maxRpm / rpmPerSample), SAMPLES)};
    curves.Add(CURVE_GREEN, [&](int32_t i) { return shareOf(FullTorque(engine, i * rpmPerSample), mostTorque); });
    curves.Add(CURVE_RED, [&](int32_t i) { return shareOf(FullPower(engine, i * rpmPerSample), mostPower); });
    return curves;
}

// --- Air

T_CURVES AeroCurves(const cAeroSurface& surface)
{
    constexpr float mostLift = 2.0f;
    const auto      at = [&](uint32_t i) { return surface.CoefficientsAt(360.0f * ShareAt(i)); };
    // Drag comes with a negative sign, so it is turned for the axis and the curve. The axis
    // reaches at least 2, or a fifth above the drag at angle 0.
    const float     mostDrag = std::max(2.0f, -1.2f * at(0).drag);

    T_CURVES curves = {SAMPLES, {{0, 360, "°"}, {0, mostDrag, "Cx", CURVE_GREEN}, {-mostLift, mostLift, "Cz", CURVE_RED}}};
    curves.Add(CURVE_GREEN, [&](uint32_t i) { return -at(i).drag / mostDrag; });
    // Lift has both signs, so 0 lies at half height: a lift of 1 is drawn at 0.75 and -2 at the
    // bottom.
    curves.Add(CURVE_RED, [&](uint32_t i) { return 0.5f + 0.5f * at(i).lift / mostLift; });
    return curves;
}

// --- Filters

T_CURVES FilterResponseCurve(const T_FILTER& filter)
{
    constexpr uint32_t samples = 1024;
    double             phase   = 0;
    // The frequency is a fraction of the sample rate and ends just short of one half: sample 512
    // is a quarter of the rate. Each call also leaves the phase in the shared variable.
    const auto         gainAt  = [&](uint32_t i) { return GetFilterResponse(&filter, 0.5 * i / samples, &phase); };

    T_CURVES curves = {samples, {{0, filter.sampleRate / 2.0, "Freq Hz"}, {0, 1, "Gain", CURVE_RED}, {0, 360, "Phase °", CURVE_GREEN}}};
    curves.Add(CURVE_RED, gainAt);
    // The gain is computed only for the phase it leaves behind; the comma makes sure that the call
    // comes before the phase is read.
    curves.Add(CURVE_GREEN, [&](uint32_t i) { return gainAt(i), phase; });
    return curves;
}
