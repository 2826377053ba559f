// From what the vehicle asks for and what the player allows to the effects that run in the controller.
#include <algorithm>
#include <cmath>

#include "dynamics/device/controller.h"
#include "exec/Platform/main_thread.h"
#include "vuzivov/random.h"

// Turns the forces a vehicle asks for, scaled by the player's settings, into effects for the host
// controller. CreateForceEffects fills one slot for each kind, sends them all and notes which ones
// the controller accepts. After that UpdateDeviceForces counts refreshes, and a short-lived
// cForceUpdate shares out the level, then sends the effect whose turn it is and the constant
// force. What has to last between refreshes stays in the cController.
constexpr int32_t  FULL = FULL_FORCE;
constexpr uint32_t FORCE_CYCLE = 8;             // refreshes: one effect each, so that the controller isn't flooded
constexpr int32_t  SPRING_DEAD_BAND = 10;
constexpr uint32_t FIRST_SINE_PERIOD = 50000;   // microseconds
constexpr uint32_t FIRST_NOISE_PERIOD = 300;

// In the phases without a name the constant force is sent alone.
enum FORCE_PHASE : uint32_t { PHASE_FRICTION = 0, PHASE_SPRING = 1, PHASE_VIBRATION = 2, PHASE_DAMPER = 4, PHASE_NOISE = 6 };

int32_t ScaleForce(int32_t a, int32_t b, int32_t c)
{
    // 5000 x 8000 x 10000 gives 4000. The product needs 64 bits: 300000 x 10000 is already too
    // much for 32.
    return int32_t(std::clamp<int64_t>(int64_t(a) * b / FULL * c / FULL, -FULL, FULL));
}

void CreateForceEffects(cController* controller)
{
    for (size_t i = 0; i < controller->effects.size(); ++i)
    {
        // The slot's index is its kind, which is how Effect and Send find it.
        controller->effects[i].kind = ForceKind(i);
        controller->effects[i].gain = FULL;
    }
    T_FORCE_EFFECT& spring = controller->effects[size_t(ForceKind::Spring)];
    spring.coefficient = FULL;
    spring.deadBand = SPRING_DEAD_BAND;
    controller->effects[size_t(ForceKind::Sine)].period = FIRST_SINE_PERIOD;
    T_FORCE_EFFECT& noise = controller->effects[size_t(ForceKind::Custom)];
    noise.gain = 0;
    noise.period = FIRST_NOISE_PERIOD;
    // Points into the shared table, which has to stay in place while the effect is in use.
    noise.samples = _DeviceBase.noise;
    noise.sampleCount = NOISE_VALUES;

    for (size_t i = 0; i < controller->effects.size(); ++i)
        controller->hasEffect[i] = controller->host->SendForce(controller->effects[i], true);
}

namespace {

// One refresh's worth of forces.
class cForceUpdate
{
public:
    explicit cForceUpdate(t_device* device)
        : m_controller(ControllerOf(device)), m_input(device->forceInput), m_settings(device->forceSettings),
          m_limit(std::abs(int32_t(m_settings.level)))
    {
        // Vibration and noise take their share of the level first; the others have what is left.
        const int64_t shaking = std::abs(int64_t(m_input.noise.x)) + m_input.vibration.x;
        // At level 10000, noise 2000 and vibration 3000 leave 5000. The clamp keeps the rest from
        // going below 0.
        m_left = m_limit - int32_t(std::clamp<int64_t>(shaking, 0, m_limit));
    }

    void Run();

private:
    T_FORCE_EFFECT& Effect(ForceKind kind) { return m_controller->effects[size_t(kind)]; }
    bool Has(ForceKind kind) const { return m_controller->hasEffect[size_t(kind)]; }
    void Send(ForceKind kind);
    int32_t Signed(int32_t value) const { return m_settings.level < 0 ? -value : value; }

    void Friction();
    void Spring();
    void Vibration();
    void ConstantForce();
    void Damper();
    void Noise();

    cController*            m_controller;
    const T_FORCE_INPUT&    m_input;
    const T_FORCE_SETTINGS& m_settings;
    // Members are initialised in the order they are declared, so this must stay below m_settings,
    // which it is computed from.
    const int32_t           m_limit;        // the player's level
    int32_t                 m_left;         // of it
};

void cForceUpdate::Send(ForceKind kind)
{
    if (!Has(kind))
        return;
    bool& isStopped = m_controller->isStopped[size_t(kind)];
    // The start flag goes out once after an acquisition; later calls update an effect that is
    // already running.
    m_controller->host->SendForce(Effect(kind), isStopped);
    isStopped = false;
}

void cForceUpdate::Friction()
{
    const int64_t others = std::abs(int64_t(m_input.constantForce.x)) + std::abs(int64_t(m_input.noise.x)) +
                           std::abs(int64_t(m_input.spring.x) + m_input.vibration.x);
    T_FORCE_EFFECT& friction = Effect(ForceKind::Friction);
    friction.coefficient = Signed(FULL);
    // Friction gets what the other forces leave. At level 10000, vibration 1000 leaves 9000; a
    // constant force of 3000 and that vibration again take 4000, so friction is scaled by 5000.
    friction.gain = ScaleForce(m_input.damping.x, m_settings.dampingGain, m_left - int32_t(std::clamp<int64_t>(others, 0, m_left)));
    Send(ForceKind::Friction);
}

void cForceUpdate::Spring()
{
    constexpr double PI = float(M_PI), HALF_PI = float(M_PI / 2);
    // The scale is steep: 0.01 radians gives about 3647, and the limit is reached near 0.027.
    const double centre = double(m_input.springCentre.x) * FULL * 180.0 / PI / HALF_PI;
    T_FORCE_EFFECT& spring = Effect(ForceKind::Spring);
    spring.coefficient = Signed(FULL);
    // A NaN would pass through the clamp, and turning it into an integer is undefined.
    spring.offset = std::isnan(centre) ? 0 : int32_t(std::clamp<double>(centre, -FULL, FULL));
    spring.gain = ScaleForce(m_input.spring.x, m_settings.springGain, m_left);
    Send(ForceKind::Spring);
}

void cForceUpdate::Vibration()
{
    T_FORCE_EFFECT& sine = Effect(ForceKind::Sine);
    sine.gain = m_input.vibration.x;
    if (!Has(ForceKind::Custom))
        sine.gain += int32_t((Random() + 32000) * int64_t(m_input.noise.x) >> 16);      // without noise of its own the vibration wavers
    // Scaled by the whole level, not by what is left, since vibration takes its share first. Noise
    // does the same.
    sine.magnitude = ScaleForce(FULL, m_settings.vibrationGain, m_limit);
    sine.period = uint32_t(std::max(m_input.vibrationPeriod.x, 1));
    Send(ForceKind::Sine);
}

void cForceUpdate::ConstantForce()
{
    // The sign travels with the scale: a force of 4000 at full gain with 5000 left and a negative
    // level gives -2000.
    Effect(ForceKind::Constant).magnitude = ScaleForce(m_input.constantForce.x, m_settings.constantForceGain, Signed(m_left));
    Send(ForceKind::Constant);
}

void cForceUpdate::Damper()
{
    Effect(ForceKind::Damper).coefficient = ScaleForce(m_input.damping.x, m_settings.dampingGain, m_left);
    Send(ForceKind::Damper);
}

void cForceUpdate::Noise()
{
    T_FORCE_EFFECT& noise = Effect(ForceKind::Custom);
    noise.gain = ScaleForce(m_input.noise.x, m_settings.vibrationGain, m_limit);
    noise.period = uint32_t(std::max(m_input.noisePeriod.x, 1));
    Send(ForceKind::Custom);
}

void cForceUpdate::Run()
{
    switch (m_controller->phase)
    {
    case PHASE_FRICTION:    Friction(); break;
    case PHASE_SPRING:      Spring(); break;
    case PHASE_VIBRATION:   Vibration(); break;
    case PHASE_DAMPER:      Damper(); break;
    case PHASE_NOISE:       Noise(); break;
    default:                break;
    }
    ConstantForce();
}

}

void UpdateDeviceForces(t_device* device)
{
    cController* controller = ControllerOf(device);
    if (!MainLoop.windowActive)
        return;
    // Counts even while forces are off. After an acquisition the first refresh is phase 1, so the
    // spring comes first and friction waits for the cycle to end.
    ++controller->phase;
    if (!(device->flags & DEVICE_HAS_FORCES) || !_DeviceBase.updateForces)
        return;
    // The phase can have run past the length while updateForces was clear, so testing for equality
    // could miss the end.
    if (controller->phase >= controller->cycleLength)
    {
        controller->cycleLength = FORCE_CYCLE;
        controller->phase = 0;
    }
    cForceUpdate(device).Run();
}
