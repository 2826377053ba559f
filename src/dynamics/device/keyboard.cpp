// The device "Keyboard": its items are the scan codes of a PC keyboard.
#include <cstring>

#include "dynamics/device/drivers.h"
#include "exec/Platform/main_thread.h"
#include "exec/memory/memory.h"

struct T_KEYBOARD
{
    bool    acquired;
    uint8_t keys[HOST_KEYS];
};

static T_KEYBOARD* KeyboardOf(t_device* device) { return static_cast<T_KEYBOARD*>(device->block); }

static void ForgetKeys(t_device* device)
{
    if (device->keys)
        memset(device->keys, 0, HOST_KEYS);
}

static int32_t OpenKeyboard(t_device* device)
{
    device->block = AllocRecord<T_KEYBOARD>();
    if (!device->block)
        return 0;
    device->keys = KeyboardOf(device)->keys;
    device->kind = KIND_KEYBOARD;
    return 1;
}

static int32_t CloseKeyboard(t_device* device)
{
    if (device->block)
        FreeMem(device->block);
    device->block = device->keys = nullptr;
    return 1;
}

int32_t AcquireKeyboard(t_device* device)
{
    if (!device || !device->block)
        return 0;
    KeyboardOf(device)->acquired = true;
    return 1;
}

void UnAcquireKeyboard(t_device* device)
{
    std::lock_guard lock(deviceLock);
    if (device)
        ForgetKeys(device);
}

static int32_t KeyboardDriver(t_device* device, uint32_t code)
{
    const uint32_t key = ItemOf(code);
    switch (OperationOf(code))
    {
    case DEVICE_OPEN:
        return OpenKeyboard(device);
    case DEVICE_CLOSE:
        return CloseKeyboard(device);
    case DEVICE_ACQUIRE:
        AcquireKeyboard(device);
        if (!MainLoop.windowActive)     // nothing tells when the keys that are down now are let go
            ForgetKeys(device);
        return 0;
    case DEVICE_CLEAR:
        ForgetKeys(device);
        return 0;
    case DEVICE_VALUE:
    case DEVICE_PREVIOUS_VALUE:
        return device->keys && key < HOST_KEYS ? device->keys[key] : 0;
    case DEVICE_MINIMUM:
        return 1;
    default:
        return 0;
    }
}

static int32_t ReadKeyboard(t_device* device)
{
    if (MainLoop.windowActive && device->block && KeyboardOf(device)->acquired)
        hostInput->ReadKeys(device->keys);
    return 0;
}

bool OpenKeyboardDevice()
{
    t_device* device = NewDevice(DEVICE_KEYBOARD, KeyboardDriver, ReadKeyboard, "Keyboard");
    if (!device)
        return false;
    if (CreateDevice(device))
        return true;
    RemoveDevice(device);
    return false;
}
