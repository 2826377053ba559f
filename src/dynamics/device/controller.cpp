// Game controllers: one device each, named after its product.
#include "dynamics/device/controller.h"

#include <algorithm>

#include "dynamics/device/merged_device.h"
#include "exec/Platform/main_thread.h"
#include "exec/core/text.h"

// Fills device records from the host's controllers and combines those records into "Multiple". A
// refresh reads the host, tries once more after acquiring, stores axes and buttons beside their
// previous values and then drives the forces. "Multiple" refreshes the controllers that aren't set
// apart, hands them its force input and lines up their axes in its own record. Both drivers number
// items alike, axes first and buttons after. The controllers must be on the list before "Multiple"
// is opened, because its reset counts their axes.
constexpr uint32_t FIRST_CYCLE = 120;               // refreshes before the first round of effects
constexpr int32_t  UNTOUCHED_PEDAL = 32767;
constexpr uint32_t FIRST_PEDAL = 3, PEDALS = 3;
constexpr uint32_t WORD_BITS = 32;

// Up, right, down and left. The first one shares its bit with the last button.
constexpr uint32_t FIRST_HAT_BIT = 27;
constexpr int32_t  FULL_TURN = 36000, HAT_STEP = 9000, HAT_REACH = 4500;

// Angles are hundredths of a degree, and a negative one means that the hat is at rest. Both ends
// of a side's reach count, so a diagonal sets two bits: 4500 is 4500 from up and from right and
// gives bits 27 and 28.
static uint32_t HatBits(int32_t angle)
{
    uint32_t bits = 0;
    for (int32_t side = 0; side < 4 && angle >= 0; ++side)
    {
        const int32_t off = std::abs(angle - side * HAT_STEP);
        // The shorter way round counts: 31500 is 4500 from up, not 31500, so it gives up and left.
        if (std::min(off, FULL_TURN - off) <= HAT_REACH)
            bits |= 1u << (FIRST_HAT_BIT + uint32_t(side));
    }
    return bits;
}

// An axis that no controller moves reads like a button that is up: 0 would be a floored pedal on many a wheel.
constexpr int32_t NOBODYS_AXIS = -1;

// With 8 axes, item 8 is button 0, so a new axis count renumbers the buttons. A button that is
// down returns its bit, not 1: button 5 gives 32.
int32_t ControllerItem(const t_device* device, uint32_t item, bool previous)
{
    if (item < device->axisCount)
    {
        const int32_t value = previous ? device->axes[item].previous : device->axes[item].value;
        return value == NOBODYS_AXIS ? 0 : int32_t(uint32_t(value) | DEVICE_VALUE_IS_AXIS);
    }
    const uint32_t button = item - device->axisCount;
    const uint32_t buttons = previous ? device->previousButtons : device->buttons;
    // Shifting by 32 or more is undefined, so items past the last button have to stop here.
    return button < WORD_BITS ? int32_t(buttons & 1u << button) : 0;
}

static void ForgetButtons(t_device* device)
{
    // Both go, or the next comparison would take the cleared buttons for releases.
    device->buttons = device->previousButtons = 0;
}

// What can't be read is let go of, or its truck would drive on at full throttle.
static void LetGo(t_device* device)
{
    constexpr int32_t MIDDLE = 32768;
    constexpr int32_t RESTS[CONTROLLER_AXES] = {MIDDLE, MIDDLE, 0, MIDDLE, MIDDLE, 0, 0, 0};

    ForgetButtons(device);
    const bool isPad = device->kind == uint16_t(ControllerKind::Pad);
    // A wheel's axes become nobody's, since no single number is a rest position for all pedals.
    // Previous and current agree, so that letting go doesn't look like a movement.
    for (uint32_t i = 0; i < std::min<uint32_t>(device->axisCount, CONTROLLER_AXES); ++i)
        device->axes[i].previous = device->axes[i].value = isPad ? RESTS[i] : NOBODYS_AXIS;
}

static void SetForceLevel(t_device* device, int16_t level)
{
    // The host takes the size alone: -5000 sets a gain of 5000, and the sign goes into the
    // effects. In the background nothing is sent, as AcquireController sends the level when the
    // focus returns.
    if (MainLoop.windowActive && (device->flags & DEVICE_HAS_FORCES))
        ControllerOf(device)->host->SetForceGain(std::abs(int32_t(level)));
}

static void AcquireController(t_device* device)
{
    cController* controller = ControllerOf(device);
    if (MainLoop.windowActive)
    {
        controller->host->Acquire();
        SetForceLevel(device, device->forceSettings.level);     // it may have changed while the focus was elsewhere
        // Marks the effects as stopped, so the next update of each is sent with the start flag.
        RestartEffects(controller);
    }
    else
    {
        controller->host->Release();
        LetGo(device);
    }
    // Runs both ways, so that a spring or vibration asked for before the change isn't felt after
    // it.
    ClearDeviceState(&device->forceInput);
}

static int32_t ControllerDriver(t_device* device, uint32_t code)
{
    switch (OperationOf(code))
    {
    // Opening and resetting come before the host controller is attached, so neither may touch it.
    case DEVICE_OPEN:
        return 1;
    case DEVICE_RESET:
        ClearDeviceState(&device->forceInput);
        return 0;
    case DEVICE_CLOSE:
        // Frees the host controller too. The block may still be null here when making the device
        // failed, and deleting null does nothing.
        delete ControllerOf(device);
        device->block = nullptr;
        return 1;
    case DEVICE_ACQUIRE:
        AcquireController(device);
        return 0;
    case DEVICE_VALUE:
    case DEVICE_PREVIOUS_VALUE:
        return ControllerItem(device, ItemOf(code), OperationOf(code) == DEVICE_PREVIOUS_VALUE);
    case DEVICE_MAXIMUM:
        return CONTROLLER_AXIS_MAXIMUM;
    case DEVICE_FORCE_LEVEL:
        // The item holds the level's 16 bits without a sign; the cast restores it: 60536 is -5000
        // again.
        SetForceLevel(device, int16_t(ItemOf(code)));
        return 0;
    default:
        return 0;
    }
}

static void NoteLoss(t_device* device, bool isLost)
{
    // Without this the counter would grow with each refresh of a lost controller. The flag is
    // 0x10, so it must become a bool before it is compared.
    if (isLost == bool(device->flags & DEVICE_AWAY))
        return;
    device->flags ^= DEVICE_AWAY;
    ++_DeviceBase.lossesAndReturns;
}

// A lost controller is asked for once a refresh.
static bool ReadState(t_device* device, T_CONTROLLER_STATE* state)
{
    cController* controller = ControllerOf(device);
    bool isHere = controller->host->Read(state);
    // A failed read may just mean that the controller was lost for a while. Its effects are
    // restarted even if the second read fails too.
    if (!isHere && controller->host->Acquire())
    {
        isHere = controller->host->Read(state);
        RestartEffects(controller);
    }
    NoteLoss(device, !isHere);
    if (!isHere)
        LetGo(device);
    return isHere;
}

static void StoreState(t_device* device, T_CONTROLLER_STATE* state)
{
    const auto pedals = state->axes.begin() + FIRST_PEDAL;
    // All three pedals must stand at exactly 32767. As soon as one differs, the values are taken
    // as they come.
    if (ControllerOf(device)->reportsLatePedals &&
        std::all_of(pedals, pedals + PEDALS, [](int32_t value) { return value == UNTOUCHED_PEDAL; }))
        std::fill_n(pedals, PEDALS, CONTROLLER_AXIS_MAXIMUM);

    for (uint32_t i = 0; i < std::min<uint32_t>(device->axisCount, CONTROLLER_AXES); ++i)
    {
        // The old value must move over before the new one lands, or no change could be seen.
        device->axes[i].previous = device->axes[i].value;
        device->axes[i].value = state->axes[i];
    }
    device->previousButtons = device->buttons;
    // The hat is read through the button bits, so up can't be told from the button that shares bit
    // 27.
    device->buttons = state->buttons | HatBits(state->hat);
}

int32_t ReadController(t_device* device)
{
    T_CONTROLLER_STATE state;
    // A controller that can't be read gets no forces either, and its record stays as LetGo left
    // it.
    if (!MainLoop.windowActive || !ReadState(device, &state))
        return 0;
    StoreState(device, &state);
    UpdateDeviceForces(device);
    return 0;
}

static void NewControllerDevice(std::unique_ptr<cHostController> host)
{
    t_device* device = NewDevice(DEVICE_CONTROLLER, ControllerDriver, ReadController, host->Name().c_str());
    if (!device)
        return;
    cController* controller = new cController;
    // Attached before opening, so that RemoveDevice frees it through the driver's close if opening
    // fails.
    device->block = controller;
    if (!controller || !CreateDevice(device))
        return RemoveDevice(device);

    device->kind = uint16_t(host->Kind());
    // The host is empty after this, so its name and kind have to be taken before.
    controller->host = std::move(host);
    controller->cycleLength = FIRST_CYCLE;
    controller->reportsLatePedals = CompareNoCase(device->name, "Clubsport Pedals") == 0;
    if (controller->host->HasForces())
    {
        // The flag opens the way for levels and updates. The controller is acquired before its
        // effects are sent to it.
        device->flags |= DEVICE_HAS_FORCES;
        controller->host->Acquire();
        CreateForceEffects(controller);
    }
}

// --- "Multiple"

// Pads come last: a friend's pad moves no axis of a wheel and its pedals.
template <class Function>
static void ForEachController(const t_device* merged, Function function)
{
    // This order fixes where each controller's axes stand in "Multiple". The merged device has the
    // same class and must be left out, or its refresh would call itself.
    for (const bool isPad : {false, true})
        for (t_device* device : _DeviceBase.devices)
            if (device->classId == DEVICE_CONTROLLER && device != merged && (device->kind == uint16_t(ControllerKind::Pad)) == isPad)
                function(device);
}

static void PassForceSettings(t_device* merged, int16_t level)
{
    constexpr uint32_t PASSED_FACTORS = 3;
    ForEachController(merged, [&](t_device* device) {
        if (device->flags & DEVICE_APART)
            return;
        // Settings and factors are copied even in the background, where SetForceLevel does
        // nothing, so they are in place when the focus returns.
        for (uint32_t i = 0; i < std::min({PASSED_FACTORS, merged->axisCount, device->axisCount}); ++i)
            device->axes[i].factor = merged->axes[i].factor;
        device->forceSettings = merged->forceSettings;
        SetForceLevel(device, level);
    });
}

// Lists those set apart as well, in the order of the merged axes. Adding up axis counts finds an
// axis's owner: after a first controller with 8 axes, item 8 is the second one's axis 0.
std::vector<const t_device*> ListMergedControllers()
{
    std::vector<const t_device*> controllers;
    ForEachController(FindDevice("Multiple"), [&](const t_device* device) { controllers.push_back(device); });
    return controllers;
}

static void ResetMergedDevice(t_device* merged)
{
    constexpr uint32_t ROOM = MERGED_CONTROLLERS * CONTROLLER_AXES;
    uint32_t           axes = 0;
    ForEachController(merged, [&](t_device* device) { axes += device->axisCount; });
    // The spare room keeps the button items at the same numbers while the controllers' axes fit
    // into it.
    SetDeviceAxisCount(merged, axes == 0 ? 0 : std::max(axes, ROOM));
    ClearDeviceState(&merged->forceInput);
}

static void MergeStates(t_device* merged)
{
    uint32_t   axis = 0, buttons = 0;
    const auto pass = [&](int32_t value) {
        merged->axes[axis].previous = merged->axes[axis].value;
        merged->axes[axis++].value = value;
    };
    ForEachController(merged, [&](const t_device* device) {
        // A controller set apart still takes up its places, or the axes of those behind it would
        // move to other items.
        const bool isApart = device->flags & DEVICE_APART;
        buttons |= isApart ? 0 : device->buttons;
        for (uint32_t i = 0; i < device->axisCount && axis < merged->axisCount; ++i)
            pass(isApart ? NOBODYS_AXIS : device->axes[i].value);
    });
    // Spare axes must read as nobody's; a leftover 0 would count as a real position.
    while (axis < merged->axisCount)
        pass(NOBODYS_AXIS);
    merged->previousButtons = merged->buttons;
    merged->buttons = buttons;
}

static int32_t MergedDriver(t_device* merged, uint32_t code)
{
    switch (OperationOf(code))
    {
    case DEVICE_OPEN:
    case DEVICE_CLOSE:
        return 1;
    case DEVICE_RESET:
        ResetMergedDevice(merged);
        return 0;
    case DEVICE_ACQUIRE:
        ForEachController(merged, AcquireController);
        if (!MainLoop.windowActive)
        {
            MergeStates(merged);        // nothing reads it in the background: its pedals would stay down
            // Merging has just moved the old buttons to the previous state, where they would look
            // like releases.
            ForgetButtons(merged);
        }
        return 0;
    case DEVICE_VALUE:
    case DEVICE_PREVIOUS_VALUE:
        return ControllerItem(merged, ItemOf(code), OperationOf(code) == DEVICE_PREVIOUS_VALUE);
    case DEVICE_MAXIMUM:
        return CONTROLLER_AXIS_MAXIMUM;
    case DEVICE_FORCE_LEVEL:
        PassForceSettings(merged, int16_t(ItemOf(code)));
        return 0;
    default:
        return 0;
    }
}

int32_t ReadMergedDevice(t_device* merged)
{
    ForEachController(merged, [&](t_device* device) {
        if (device->flags & DEVICE_APART)
            return;
        // Called directly, so a controller is read here even if it isn't polled itself.
        device->refresh(device);
        device->forceInput = merged->forceInput;        // felt with the next refresh
    });
    MergeStates(merged);
    return 0;
}

void OpenControllerDevices()
{
    // Those with forces come first in the list.
    std::vector<std::unique_ptr<cHostController>> hosts = hostInput->ListControllers();
    // Stable, so that controllers of the same name keep the host's order, and with it their
    // numbers, within each group.
    std::stable_partition(hosts.begin(), hosts.end(), [](const auto& host) { return host->HasForces(); });
    for (auto& host : hosts)
        NewControllerDevice(std::move(host));

    // Made even when there are no controllers; it then has no axes.
    t_device* merged = NewDevice(DEVICE_CONTROLLER, MergedDriver, ReadMergedDevice, "Multiple");
    if (merged && !CreateDevice(merged))
        RemoveDevice(merged);
}
