// What the editors tell about a truck in figures and words.
#include <cmath>

#include "editors/vehicle/characteristics.h"
#include "game/game_base.h"
#include "tools/frame/texts.h"
#include "vehicles/car.h"
#include "vehicles/units.h"
#include "vuzivov/matrix.h"

// Tries each whole rpm from 0 up to and including the maximum, once for each curve. Only a greater
// value replaces the best, so the lowest rpm of a flat peak is told, and an engine without output
// gives 0 at 0 rpm.
std::string EnginePeakText(const T_ENGINE& engine)
{
    const auto peak = [&](const char* format, float (*curve)(const T_ENGINE&, int32_t))
    {
        float   most = 0.0f;
        int32_t at   = 0;
        for (int32_t rpm = 0; rpm <= engine.maxRpm; ++rpm)
            if (const float value = curve(engine, rpm); value > most)
            {
                most = value;
                at   = rpm;
            }
        return Formatted(format, most, at);
    };
    return peak("Max Power : %1.0f hp at %d rpm\n", FullPower) + peak("Max Torque : %1.1f N.m at %d rpm\n", FullTorque);
}

// Sums each surface's coefficient times its area, so the totals are areas in effect; dividing them
// by the frontal area makes them coefficients again.
std::string AeroText(const cCar& car)
{
    // Only the left elevon is read and counts twice, for both sides; the body's side adds drag but
    // no lift.
    constexpr struct
    {
        const char*    name;
        T_AERO_SURFACE surface;
        float          dragCount, liftCount;        // how often it counts for the whole
    } SURFACES[] = {{"Body", AERO_BODY, 1, 1}, {"Body Vert", AERO_BODY_SIDE, 1, 0},
                    {"Front", AERO_LEFT_ELEVON, 2, 2}, {"Depth", AERO_ELEVATOR, 1, 1}};

    const cAerodynamics& aero   = car.chassis.aero;
    const FMATRIX&       matrix = car.body->worldMatrix;
    // The nose angle in degrees, from the heights of two body axes: on a level truck the first has
    // z 0 and the second z 1, which gives 0.
    const float          pitch  = std::atan2(AxisOf(matrix, 1).z, AxisOf(matrix, 2).z) / RAD_PER_DEGREE;
    std::string          text;
    // The ground effect is a coefficient of the body's area and enters the lift with its sign
    // turned, before the surfaces are added.
    float                drag = 0.0f, lift = -aero.surfaces[AERO_BODY].area * aero.groundEffect;
    for (const auto& [name, index, dragCount, liftCount] : SURFACES)
    {
        const cAeroSurface&       surface = aero.surfaces[index];
        // The arc tangent gives -180 to 180; a negative angle is moved on by half a turn, so -10
        // is looked up at 170.
        const T_AERO_COEFFICIENTS now     = surface.CoefficientsAt(pitch < 0.0f ? pitch + 180.0f : pitch);
        drag += dragCount * now.drag * surface.area;
        lift += liftCount * now.lift * surface.area;
        text += Formatted("%s Cx,Cz : %1.3f, %1.3f\n", name, now.drag, now.lift);
    }
    text += Formatted("Ground Effect Cz : %1.3f\n\nTotal Cx,Cz : %1.3f, %1.3f\n", aero.groundEffect, drag, lift);
    // Full width times full height from the half extents: 1.25 and 1.5 give 7.5. Without a model
    // the area is 0, and the line is left out instead of dividing by it.
    if (const float front = car.model ? 4.0f * car.model->halfExtents.x * car.model->halfExtents.z : 0.0f; front > 0.0f)
        text += Formatted("Total Frontal Cx,Cz : %1.3f, %1.3f\n", drag / front, lift / front);
    return text;
}

std::string WheelsText(const cCar& car)
{
    // Indexed by slot, so the order must match that of the chassis' wheels: front ones first, left
    // before right.
    constexpr const char* NAMES[MAX_WHEELS] = {"Front Left", "Front Right", "Rear Left", "Rear Right"};
    std::string           text;
    for (int32_t slot = 0; const cWheel& wheel : car.chassis.Wheels())
    {
        const fvector& inverse = wheel.body->inverseInertia;
        text += Formatted("Wheel N° %d : %s\n Mass\t\t: %1.1f\n R,W\t\t: %1.3f,%1.3f\n InvI\t\t: %1.1f, %1.1f, %1.1f\n", slot, NAMES[slot],
                          wheel.body->mass, wheel.radius, wheel.width, inverse.x, inverse.y, inverse.z);
        ++slot;
    }
    return text;
}

std::string RadioStatisticsText()
{
    // Never below the error count or 1, so the share can't pass 100 % or divide by zero: 20 errors
    // in 400 frames give 5, and 30 errors before any frame is counted give 100. The 64 bits keep
    // the product with 100 from overflowing.
    const uint64_t frames = std::max({_GameBase.race.frameCounter.load(), ModelTelemetry.errorCount, 1u});
    return Formatted("RSSI  : %d\n\nVBat  : %d %%\n\nLost  : %d %%\n\n", ModelTelemetry.rxRssi, ModelTelemetry.battery,
                     static_cast<int32_t>(uint64_t{ModelTelemetry.errorCount} * 100 / frames));
}

// --- Steering, by the linear single-track model: each axle is one tyre whose side force grows with its slip angle.

namespace
{
struct T_AXLE
{
    float load;         // N
    float arm;          // m from the centre of mass
    float stiffness;    // N/rad: the slope of its tyres' side force under that load
};

struct T_SINGLE_TRACK
{
    float  wheelbase;   // m
    float  speed;       // m/s
    T_AXLE front, rear;
};
}

constexpr float KILO = 1000.0f;

// Needs a wheel on each axle, which SteeringCharacteristicsText checks before it calls.
static T_SINGLE_TRACK SingleTrackOf(const cCar& car)
{
    const cChassis& chassis   = car.chassis;
    // Front wheels fill the first slots, so their count is also the slot of the first rear wheel.
    const uint32_t  firstRear = chassis.frontWheelCount;
    const float     wheelbase = std::fabs(chassis.suspensions[firstRear].mount.y - chassis.suspensions[0].mount.y);
    const float     speed     = std::fabs(car.ForwardSpeed());
    // The share is the axle's part of the weight. The axle that carries more lies nearer to the
    // centre of mass: with a wheelbase of 4 m and a front share of 0.6 the arms are 1.6 m in front
    // and 2.4 m behind.
    const auto      axle      = [&](uint32_t slot, uint32_t wheels, float share) -> T_AXLE
    {
        const float load = car.body->mass * RaceGravity() * share, count = static_cast<float>(wheels);
        // The tyre is asked at the load of one wheel and the answer multiplied by the wheels,
        // because stiffness needn't grow in step with load. The first wheel stands for its whole
        // axle.
        return {load, wheelbase * (1.0f - share), count * chassis.wheels[slot].tire.Coefficients(load / count, speed).corneringStiffness};
    };
    return {wheelbase, speed, axle(0, firstRear, chassis.comFraction),
            axle(firstRear, chassis.RearWheelCount(), 1.0f - chassis.comFraction)};
}

// The gradient is the steering angle, in rad, that each g of cornering needs beyond the geometry's.
static std::string VerdictText(const T_SINGLE_TRACK& model)
{
    // With 60000 N on 300000 N/rad in front and 40000 N on 250000 N/rad behind, 0.20 - 0.16 leaves
    // 0.04: the front slips more, which is understeer. With a wheelbase of 4 m that gives
    // sqrt(9.81 * 4 / 0.04) = 31.3 m/s, about 113 km/h.
    const float gradient = model.front.load / model.front.stiffness - model.rear.load / model.rear.stiffness;
    // Also keeps a zero out of the division below.
    if (gradient == 0.0f)
        return "Neutral Steer\n\n";
    const float speed = std::sqrt(RaceGravity() * model.wheelbase / std::fabs(gradient)) * KMH_PER_M_S;
    return Formatted(gradient > 0.0f ? "UnderSteer\n\nCharacteristic Speed : %3.1f Km/h\n\n"
                                     : "OverSteer\nCritical Speed : %3.1f Km/h\n\n", speed);
}

// One suspension speaks for each axle. The track is twice its distance from the middle, which
// takes the two sides as mirror images.
static std::string GeometryText(const cChassis& chassis, const T_SINGLE_TRACK& model)
{
    const cSuspension &front = chassis.suspensions[0], &rear = chassis.suspensions[chassis.frontWheelCount];
    return Formatted("L,Tf,Tr : %3.2f,%3.2f,%3.2f m\n", model.wheelbase, 2.0f * std::fabs(front.mount.x), 2.0f * std::fabs(rear.mount.x))
         + Formatted("G_height : %3.2f m\n", chassis.comHeight - chassis.wheels[0].body->mQ.z)
         + Formatted("Suspension rate f,r : %3.0f , %3.0f kN/m\n", front.spring.stiffness / KILO, rear.spring.stiffness / KILO)
         + Formatted("Bump Damping f,r : %3.0f , %3.0f kNs/m\n", front.damper.bumpRate / KILO, rear.damper.bumpRate / KILO)
         + Formatted("Rebound Damping f,r : %3.0f , %3.0f kNs/m\n", front.damper.reboundRate / KILO, rear.damper.reboundRate / KILO)
         + Formatted("Cf : %3.0f kN/rad\nCr : %3.0f kN/rad\n\n", model.front.stiffness / KILO, model.rear.stiffness / KILO);
}

static std::string AccelerationText(const T_RIGID_BODY& body, float speed)
{
    // The radius is speed squared over lateral acceleration, so it grows without bound on a
    // straight; below this limit it is told as infinite. At 20 m/s and 4 m/s^2 it is 100 m with
    // 0.4 g.
    constexpr float least   = 0.01f;        // m/s^2
    const float     lateral = std::fabs(body.meanLocalAcceleration.x);
    return (lateral < least ? "R : inf\n" : Formatted("R : %3.0f m   Ay : %3.1f g\n", speed * speed / lateral, lateral / RaceGravity()))
         + Formatted("Ax : %3.1f g\n", -body.meanLocalAcceleration.y / RaceGravity());
}

// Yr is the side force and Nr the yaw moment for a yaw rate, Nd the yaw moment for a steering angle.
static std::string YawModeText(const T_RIGID_BODY& body, const T_SINGLE_TRACK& model)
{
    constexpr float least = 0.1f;           // m/s
    const auto& [wheelbase, speed, front, rear] = model;
    // Doesn't depend on speed, so it is told for a standing truck too; the other values divide by
    // speed and need the test below.
    const std::string steering = Formatted("Nd : %3.0f kN.m/rad\n\n", front.arm * front.stiffness / KILO);
    if (speed < least)
        return "Yr : inf\nNr : inf\n" + steering + "Wn :   0 Hz\nd  : inf\n";

    // Negative when the rear axle holds the stronger moment, as with 1.6 m * 300000 - 2.4 m *
    // 250000 = -120000, which turns the truck back into line.
    const float imbalance = front.arm * front.stiffness - rear.arm * rear.stiffness;
    const float damping   = (front.arm * front.arm * front.stiffness + rear.arm * rear.arm * rear.stiffness) / speed;
    // The square of the natural frequency. The first term fades with the square of the speed, so
    // at high speed the imbalance decides the sign.
    const float squared   = (front.stiffness * rear.stiffness * wheelbase * wheelbase / (body.mass * speed * speed) - imbalance)
                          / body.inertia.z;
    const std::string text = Formatted("Yr : %3.0f kN.s/rad\nNr : %3.0f kN.m.s/rad\n", imbalance / speed / KILO, damping / KILO) + steering;
    // An oversteering truck above its critical speed has no real root and doesn't oscillate.
    // Written as a negation, the test catches a NaN as well.
    if (!(squared > 0.0f))
        return text + "W : 0 Hz\nd  : inf\n";

    const float natural = std::sqrt(squared);       // rad/s
    // Sideways and yaw damping together; half of it over the natural frequency is the damping
    // ratio, and from 1 upwards the yaw no longer swings.
    const float decay   = (front.stiffness + rear.stiffness) / (body.mass * speed) + damping / body.inertia.z;
    return text + Formatted("Wn : %3.1f Hz\nd  : %3.1f\n", natural / (2.0f * std::numbers::pi_v<float>), decay / (2.0f * natural));
}

// The body's mass doesn't include the wheels, so they are added, each axle's wheels at the mass of
// its first.
static std::string MassesText(const cCar& car)
{
    const cChassis& chassis = car.chassis;
    const float     front = chassis.wheels[0].body->mass, rear = chassis.wheels[chassis.frontWheelCount].body->mass;
    return Formatted("Front Wheel Mass  : %3.0f Kg\nRear Wheel Mass  : %3.0f Kg\nTotal Mass  : %3.0f Kg\n", front, rear,
                     car.body->mass + chassis.frontWheelCount * front + static_cast<float>(chassis.RearWheelCount()) * rear);
}

std::string SteeringCharacteristicsText(const cCar& car)
{
    // The functions below index the first wheel of both axles and divide by the wheels of each, so
    // a car without the full set gets an empty text.
    if (car.chassis.wheelCount < MAX_WHEELS || car.chassis.frontWheelCount == 0 || car.chassis.RearWheelCount() == 0)
        return {};
    const T_SINGLE_TRACK model = SingleTrackOf(car);
    return "Caracteristics :\n\n" + VerdictText(model) + GeometryText(car.chassis, model) + AccelerationText(*car.body, model.speed)
         + YawModeText(*car.body, model) + MassesText(car);
}
