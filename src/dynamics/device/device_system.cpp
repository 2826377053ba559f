// The device list: start and stop, looking up, refreshing and taking devices.
#include "dynamics/device/drivers.h"
#include "exec/Platform/main_thread.h"
#include "exec/Platform/time.h"
#include "exec/core/log.h"
#include "exec/core/text.h"
#include "exec/memory/memory.h"
#include "vuzivov/random.h"

// Starts and stops the device list and walks it to find, refresh and acquire devices. Starting
// fills the noise table, opens the drivers on the host input, adds "Null" and then acquires
// everything. The running flag gates lookups and walks, and deviceLock keeps a refresh and a
// change of focus apart.
constexpr uint16_t DEVICE_LIST_TYPE = 8;
constexpr uint32_t SECOND_REFRESH_TIME = 16667;     // microseconds
constexpr int32_t  NOISE_RANGE = 10000;

T_DEVICE_BASE               _DeviceBase;
std::recursive_mutex        deviceLock;
std::unique_ptr<cHostInput> hostInput;

static uint32_t lastSecondRefresh;                  // microseconds

static int32_t NullDriver(t_device*, uint32_t) { return 0; }
static int32_t NullRefresh(t_device*) { return 0; }

static void FillNoise()
{
    for (int32_t& value : _DeviceBase.noise)
        value = Random() % (2 * NOISE_RANGE) - NOISE_RANGE;
}

bool InitDeviceSystem(void* window)
{
    return InitDeviceSystem(window, OpenHostInput());
}

bool InitDeviceSystem(void*, std::unique_ptr<cHostInput> input)
{
    const uint64_t available = AvailableMem(MEM_MAIN);
    lastSecondRefresh = GetTimeMicro();
    InitList(&_DeviceBase.devices, "Devices", DestroyDevice, DEVICE_LIST_TYPE);
    // Has to come before the controllers, whose noise effect is sent with this table as its
    // samples.
    FillNoise();
    _DeviceBase.updateForces = 1;
    MainLoop.windowActive = 1;
    // Must be set before devices are made: FindDevice finds nothing until then, and equal names
    // would get no number.
    _DeviceBase.running = 1;

    hostInput = std::move(input);
    if (hostInput)
    {
        OpenKeyboardDevice();
        OpenControllerDevices();
        OpenHeadTracker();
    }
    // Computer drivers hold this one: it must be there whatever else is.
    NewDevice(DEVICE_NULL, NullDriver, NullRefresh, "Null");

    char used[64];
    myprintf(3, "InitDeviceSystem Allocated %s", MemUnitExact(available - AvailableMem(MEM_MAIN), used));
    // Controllers without forces are first acquired here.
    AcquireAllDevices();
    return hostInput != nullptr;
}

void KillDeviceSystem()
{
    std::lock_guard lock(deviceLock);
    if (!_DeviceBase.running)
        return;
    _DeviceBase.running = 0;
    // Closing the devices frees their host controllers, so the list is emptied while the host
    // input still exists.
    EmptyList(&_DeviceBase.devices, sizeof(t_device));
    hostInput.reset();
}

t_device* FindDevice(const char* name)
{
    return _DeviceBase.running ? static_cast<t_device*>(FindNode(_DeviceBase.devices.head, name)) : nullptr;
}

t_device* FindDeviceById(uint16_t classId)
{
    // The first of its class wins; among controllers, those with forces were put on the list
    // first.
    if (_DeviceBase.running)
        for (t_device* device : _DeviceBase.devices)
            if (device->classId == classId)
                return device;
    return nullptr;
}

uintptr_t RefreshDevice(t_Node* node)
{
    t_device* device = static_cast<t_device*>(node);
    std::lock_guard lock(deviceLock);
    if (device->flags & DEVICE_POLLED)
        device->refresh(device);
    return 0;
}

uintptr_t RefreshDeviceSecond(t_Node* node)
{
    t_device* device = static_cast<t_device*>(node);
    std::lock_guard lock(deviceLock);
    if ((device->flags & DEVICE_POLLED) && device->refreshSecond)
        device->refreshSecond(device);
    return 0;
}

void RefreshAllDevices()
{
    const uint32_t now = GetTimeMicro();
    // The unsigned difference survives the clock's wrap: from 4294967290 to 10 is 16 microseconds.
    if (!_DeviceBase.running || !MainLoop.windowActive || now - lastSecondRefresh <= SECOND_REFRESH_TIME)
        return;
    lastSecondRefresh = now;
    ApplyFuncToList(&_DeviceBase.devices, RefreshDeviceSecond);
}

void AcquireAllDevices()
{
    std::lock_guard lock(deviceLock);
    // "Multiple" stands behind the controllers, so when the focus goes it merges states that have
    // already been let go.
    if (_DeviceBase.running)
        for (t_device* device : _DeviceBase.devices)
            AcquireDevice(device);
}
