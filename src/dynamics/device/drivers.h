// The drivers behind the device records, and what they share.
#pragma once

#include <mutex>

#include "dynamics/device/device.h"
#include "host/input/input.h"

// The main thread takes and lets go of devices while the control task reads them. Nothing else is locked under it.
extern std::recursive_mutex deviceLock;
extern std::unique_ptr<cHostInput> hostInput;

constexpr uint16_t KIND_KEYBOARD = 19, KIND_HEAD_TRACKER = 28;

inline uint32_t OperationOf(uint32_t code) { return code & DEVICE_OPERATION_MASK; }
inline uint32_t ItemOf(uint32_t code) { return code >> 8; }

bool OpenKeyboardDevice();
void OpenControllerDevices();
bool OpenHeadTracker();

void RemoveDevice(t_device* device);        // closes it and takes it off the list

// --- Controllers
int32_t ReadController(t_device* device);
int32_t ReadMergedDevice(t_device* device);

// An axis or a button bit, from the current or the previous state; 0 for an item that the device doesn't have.
int32_t ControllerItem(const t_device* device, uint32_t item, bool previous);
