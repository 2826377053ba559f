// One device: its record, its axes, and its operations by code.
#include <algorithm>
#include <string>

#include "dynamics/device/drivers.h"
#include "exec/core/log.h"
#include "exec/core/text.h"
#include "exec/memory/memory.h"

// Makes, changes and destroys device records and turns calls into operation codes for their
// drivers. NewDevice puts a named record with its first axes on the list; a driver that needs a
// block attaches it before CreateDevice opens and resets the device. DestroyDevice closes it and
// frees its axes and name, and RemoveDevice also takes it off the list. Item requests, flags and
// effect settings go through deviceLock, while reset, acquire and clear call the driver without
// taking it.
constexpr uint32_t FIRST_AXES = 8;
constexpr double   MOST_SENSITIVE = 110;
constexpr double   SENSITIVITY_STEP = 10;
constexpr float    FULL_AXIS_FACTOR = 30000;

// Players choose their devices by name, so each of one product needs its own: "Pad", "Pad(2)", "Pad(3)".
static std::string FreeDeviceName(const char* name)
{
    std::string own = name;
    // The number is put behind the original name each time, so it never becomes "Pad(2)(3)". Case
    // doesn't count: "pad" is taken if there is a "Pad".
    for (uint32_t number = 2; FindDevice(own.c_str()); ++number)
        own = FormatText("%s(%u)", name, number);
    return own;
}

t_device* NewDevice(uint16_t classId, t_DeviceDriver driver, t_DeviceRefresh refresh, const char* name)
{
    const std::string own = FreeDeviceName(name);
    t_device* device = NewTailOf<t_device>(&_DeviceBase.devices, nullptr);
    if (!device)
        return nullptr;
    char* copy;
    // The record owns this copy until DestroyDevice frees it.
    allocString(own.c_str(), &copy, &device->nameSize);
    device->name = copy;
    device->classId = classId;
    device->driver = driver;
    device->refresh = refresh;
    SetDeviceAxisCount(device, FIRST_AXES);
    return device;
}

// A device that fails to open stays on the list; the caller has to remove it.
int32_t CreateDevice(t_device* device)
{
    const int32_t opened = device->driver(device, DEVICE_OPEN);
    if (opened)
        ResetDevice(device);
    else
        ReportFault("DeviceMain", 98, "CreateDevice: Could not create device %s", device->name);
    return opened;
}

void DestroyDevice(t_Node* node)
{
    t_device* device = static_cast<t_device*>(node);
    // The driver closes first, while the record still has its axes, name and block.
    device->driver(device, DEVICE_CLOSE);
    SetDeviceAxisCount(device, 0);
    FreeMem(const_cast<char*>(device->name));
    device->name = nullptr;
}

void RemoveDevice(t_device* device)
{
    DestroyDevice(device);
    DelNode(device);
}

void InitDeviceAxis(T_DEVICE_AXIS* axis)
{
    *axis = {0, 0, 1.0f};
}

// Keeps the axes that fit, factors included: from 8 to 16, axes 0 to 7 stay and 8 to 15 start at 0
// with factor 1.
void SetDeviceAxisCount(t_device* device, uint32_t count)
{
    T_DEVICE_AXIS* axes = count ? static_cast<T_DEVICE_AXIS*>(AllocMem(count * sizeof(T_DEVICE_AXIS))) : nullptr;
    // Without memory the device ends up with no axes. Count and pointer must agree, as loops
    // elsewhere go by the count alone.
    if (!axes)
        count = 0;
    for (uint32_t i = 0; i < count; ++i)
        if (i < device->axisCount)
            axes[i] = device->axes[i];
        else
            InitDeviceAxis(&axes[i]);
    // The old axes may go only now that they have been copied.
    if (device->axes)
        FreeMem(device->axes);
    device->axes = axes;
    device->axisCount = count;
}

// Frees nothing, so the record mustn't own axes or a block yet.
void InitDeviceState(t_device* device)
{
    *device = {};
}

static void SetFlag(t_device* device, T_DEVICE_FLAGS flag, bool on)
{
    std::lock_guard lock(deviceLock);
    // The flags share one word with DEVICE_AWAY, which a refresh switches. Without the lock one of
    // two changes at once could be lost.
    device->flags = uint16_t(on ? device->flags | flag : device->flags & ~flag);
}

void SetDevicePolled(t_device* device, bool polled) { SetFlag(device, DEVICE_POLLED, polled); }
void SetDeviceApart(t_device* device, bool apart) { SetFlag(device, DEVICE_APART, apart); }

// "Multiple" has no kind. It is there as long as any of its controllers is.
bool IsDeviceAway(const t_device* device)
{
    std::lock_guard lock(deviceLock);
    bool            isAway = true;
    if (device->classId != DEVICE_CONTROLLER || device->kind != 0)
        return device->flags & DEVICE_AWAY;
    // One controller that is there makes the answer false, and other devices don't count. With no
    // controllers at all, "Multiple" is away.
    for (const t_device* other : _DeviceBase.devices)
        isAway &= other->classId != DEVICE_CONTROLLER || other->kind == 0 || other->flags & DEVICE_AWAY;
    return isAway;
}

int32_t ResetDevice(t_device* device) { return device->driver(device, DEVICE_RESET); }
int32_t AcquireDevice(t_device* device) { return device->driver(device, DEVICE_ACQUIRE); }
int32_t ClearDevice(t_device* device) { return device->driver(device, DEVICE_CLEAR); }

// The menus ask from the display task, while the control task refreshes.
static int32_t AskItem(t_device* device, uint32_t item, T_DEVICE_OPERATION operation)
{
    // SetDeviceEffect already holds the lock when it gets here, which works because the mutex is
    // recursive.
    std::lock_guard lock(deviceLock);
    // Item 3 with DEVICE_VALUE becomes 0x305. The item has 24 bits of room.
    return device->driver(device, item << 8 | operation);
}

int32_t GetDeviceValue(t_device* device, uint32_t item) { return AskItem(device, item, DEVICE_VALUE); }
int32_t GetDeviceMinimum(t_device* device, uint32_t item) { return AskItem(device, item, DEVICE_MINIMUM); }
int32_t GetDeviceMaximum(t_device* device, uint32_t item) { return AskItem(device, item, DEVICE_MAXIMUM); }
int32_t GetDeviceValueAux(t_device* device, uint32_t item) { return AskItem(device, item, DEVICE_VALUE_AUX); }
int32_t GetDeviceValueAlt(t_device* device, uint32_t item) { return AskItem(device, item, DEVICE_VALUE_ALT); }

void SetDeviceEffect(t_device* device, uint32_t sensitivity, uint32_t b, uint32_t c, const T_FORCE_SETTINGS* settings)
{
    if (!device)
        return;
    std::lock_guard lock(deviceLock);
    // Sensitivity 100 gives a factor of 1, 50 gives 6 and 0 gives 11, so a larger factor means
    // less sensitive steering.
    const float steering = float((MOST_SENSITIVE - sensitivity) / SENSITIVITY_STEP);
    const float factors[] = {steering, float(b) / FULL_AXIS_FACTOR, float(c) / FULL_AXIS_FACTOR};
    for (uint32_t i = 0; i < std::min<uint32_t>(device->axisCount, std::size(factors)); ++i)
        device->axes[i].factor = factors[i];

    // Without settings the gains stay as they were; level 0 alone silences the forces.
    if (settings)
        device->forceSettings = *settings;
    else
        device->forceSettings.level = 0;
    // Comes last, because "Multiple" passes on the factors and settings stored above. Cut to 16
    // bits, a negative level can't spill out of the item: -1 travels as 0xFFFF.
    AskItem(device, uint16_t(device->forceSettings.level), DEVICE_FORCE_LEVEL);
}

void ResetDeviceRanges(T_FORCE_SETTINGS* settings)
{
    *settings = {FULL_FORCE, FULL_FORCE, FULL_FORCE, FULL_FORCE, FULL_FORCE};
}

void ClearDeviceState(T_FORCE_INPUT* input)
{
    input->damping = input->vibration = input->spring = input->noise = {};
    input->springCentre = {};
}
