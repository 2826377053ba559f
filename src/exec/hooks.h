// What the engine's base needs of the modules above it. They set these; each may be null.
#pragma once

#include <cstdint>

// Device calls that only the main thread may make. The display layer installs them.
struct T_DEVICE_REQUESTS
{
    int32_t (*reset)(int32_t screen);
    int32_t (*test)();
};
extern T_DEVICE_REQUESTS DeviceRequests;
