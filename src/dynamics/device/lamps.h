// What a cabinet's controller may light up. Its driver hears of it as DEVICE_VALUE_AUX (on) and DEVICE_VALUE_ALT (off), with the lamp
// as the item. The drivers here have no lamps, and ignore both.
#pragma once

#include "dynamics/device/device.h"

enum T_DEVICE_LAMP : uint32_t
{
    LAMP_RACING,
    LAMP_LEADING,
    LAMP_SPARE,
};
constexpr T_DEVICE_LAMP DEVICE_LAMPS[] = {LAMP_RACING, LAMP_LEADING, LAMP_SPARE};

// Null has none.
inline void SetDeviceLamp(t_device* device, T_DEVICE_LAMP lamp, bool on)
{
    if (device)
        (on ? GetDeviceValueAux : GetDeviceValueAlt)(device, lamp);
}
