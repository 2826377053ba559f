// What the driver of a game controller keeps with its device.
#pragma once

#include <array>

#include "dynamics/device/drivers.h"
#include "exec/memory/memory.h"

class cController : public cPoolObject
{
public:
    std::unique_ptr<cHostController> host;
    bool        reportsLatePedals = false;      // its pedals stand in the middle until they are first touched
    uint32_t    phase = 0;                      // refreshes since the cycle began
    uint32_t    cycleLength;                    // refreshes from one round of effects to the next
    std::array<T_FORCE_EFFECT, size_t(ForceKind::Count)> effects{};
    std::array<bool, size_t(ForceKind::Count)>           hasEffect{};
    std::array<bool, size_t(ForceKind::Count)>           isStopped{};     // since the last acquisition: starts with its next update
};

// From here on the controller's effects stand still until they are sent again.
inline void RestartEffects(cController* controller)
{
    controller->isStopped.fill(true);
    controller->phase = 0;
}

inline cController* ControllerOf(t_device* device) { return static_cast<cController*>(device->block); }

// --- Forces
void    CreateForceEffects(cController* controller);
void    UpdateDeviceForces(t_device* device);           // once a refresh: the constant force, and one of the others in turn
int32_t ScaleForce(int32_t a, int32_t b, int32_t c);    // a x b x c, 10000 being 1; at most 10000 either way
