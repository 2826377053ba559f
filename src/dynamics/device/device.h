// Input devices: the keyboard, each game controller, "Multiple" (all controllers as one), a head tracker and "Null".
// Every device is a record with one driver function that takes operation codes. Only devices with the polled flag are read,
// once a control pass, while the main window has the focus.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

#include "exec/core/list.h"

class cHostInput;
struct t_device;

// --- Forces

// What a vehicle asks of the wheel it is driven with. The first value of each is the one that is felt.
struct T_FORCE_VALUES { int32_t x, y, z; };
struct T_FORCE_ANGLES { float x, y, z; };
struct T_FORCE_INPUT
{
    T_FORCE_VALUES  damping;            // friction and damper
    T_FORCE_VALUES  vibration;
    T_FORCE_VALUES  vibrationPeriod;    // microseconds
    T_FORCE_VALUES  spring;
    T_FORCE_ANGLES  springCentre;       // radians
    T_FORCE_VALUES  constantForce;      // signed
    T_FORCE_VALUES  noise;
    T_FORCE_VALUES  noisePeriod;        // microseconds a sample
};

constexpr int16_t FULL_FORCE = 10000;
struct T_FORCE_SETTINGS
{
    int16_t     level;                  // overall gain, 0 to FULL_FORCE; below 0 turns the forces round
    int16_t     dampingGain;            // 0 to FULL_FORCE, as the others
    int16_t     springGain;
    int16_t     constantForceGain;
    int16_t     vibrationGain;
};

// --- Devices

enum T_DEVICE_CLASS : uint16_t { DEVICE_NULL = 0, DEVICE_KEYBOARD = 1, DEVICE_CONTROLLER = 3, DEVICE_HEAD_TRACKER = 4 };
enum T_DEVICE_FLAGS : uint16_t { DEVICE_POLLED = 0x2, DEVICE_HAS_FORCES = 0x4, DEVICE_APART = 0x8, DEVICE_AWAY = 0x10 };

// The low byte of what a driver is called with; the item stands above it.
enum T_DEVICE_OPERATION : uint32_t
{
    DEVICE_OPEN = 0,            // nonzero on success
    DEVICE_RESET = 1,
    DEVICE_CLOSE = 2,
    DEVICE_ACQUIRE = 3,         // take or let go, after the focus
    DEVICE_CLEAR = 4,
    DEVICE_VALUE = 5,
    DEVICE_PREVIOUS_VALUE = 6,
    DEVICE_MINIMUM = 7,
    DEVICE_MAXIMUM = 8,
    DEVICE_VALUE_AUX = 9,
    DEVICE_VALUE_ALT = 10,
    DEVICE_FORCE_LEVEL = 11,    // the item is the signed 16-bit level
};
constexpr uint32_t DEVICE_OPERATION_MASK = 0xFF;

// Set in the value of an axis, clear in that of a button or key.
constexpr uint32_t DEVICE_VALUE_IS_AXIS = 0x80000000;

using t_DeviceDriver = int32_t (*)(t_device* device, uint32_t operation);
using t_DeviceRefresh = int32_t (*)(t_device* device);

struct T_DEVICE_AXIS
{
    int32_t     value;
    int32_t     previous;
    float       factor;                 // 1 at first; that of axis 0 is the steering sensitivity
};

struct t_device : t_Node
{
    uint32_t            nameSize;       // of the name's own copy
    t_DeviceDriver      driver;
    t_DeviceRefresh     refresh;
    t_DeviceRefresh     refreshSecond;  // may be null
    uint16_t            classId;        // T_DEVICE_CLASS
    uint16_t            flags;          // T_DEVICE_FLAGS
    uint16_t            kind;           // 19 keyboard, 20 to 23 controllers (ControllerKind), 28 head tracker, else 0
    T_DEVICE_AXIS*      axes;
    uint32_t            axisCount;
    uint32_t            buttons;        // bit n: button n is down; a controller's hat has bits 27 to 30
    uint32_t            previousButtons;
    void*               block;          // the driver's own
    uint8_t*            keys;           // the keyboard's 256 key states, bit 7 while down; else null
    T_FORCE_INPUT       forceInput;
    T_FORCE_SETTINGS    forceSettings;
};

constexpr uint32_t NOISE_VALUES = 512;

struct T_DEVICE_BASE
{
    T_LIST_OF<t_device>   devices;              // "Devices"
    std::atomic<uint32_t> running;
    std::atomic<uint32_t> updateForces;         // 1; cleared around refreshes that must not drive the effects
    std::atomic<uint32_t> lossesAndReturns;     // of controllers; only ever grows
    int32_t               noise[NOISE_VALUES];  // -10000 to 9999
};
extern T_DEVICE_BASE _DeviceBase;

// False when the machine's input can't be opened: then there is only "Null".
bool InitDeviceSystem(void* window);
bool InitDeviceSystem(void* window, std::unique_ptr<cHostInput> input);     // with an input of the caller's own
void KillDeviceSystem();

t_device* FindDevice(const char* name);         // without regard to case; null when there is none
t_device* FindDeviceById(uint16_t classId);

void      AcquireAllDevices();                  // after every change of the focus
void      RefreshAllDevices();                  // secondary refreshes, at most once in 16,667 microseconds
uintptr_t RefreshDevice(t_Node* device);        // fits ApplyFuncToList
uintptr_t RefreshDeviceSecond(t_Node* device);

// --- Making devices
t_device* NewDevice(uint16_t classId, t_DeviceDriver driver, t_DeviceRefresh refresh, const char* name);   // a taken name gets a number
int32_t   CreateDevice(t_device* device);       // opens it; 0 on failure, which is reported
void      DestroyDevice(t_Node* device);        // the list's destructor
void      SetDeviceAxisCount(t_device* device, uint32_t count);
void      InitDeviceState(t_device* device);
void      InitDeviceAxis(T_DEVICE_AXIS* axis);

// --- Operations of one device, which must exist
void    SetDevicePolled(t_device* device, bool polled);
void    SetDeviceApart(t_device* device, bool apart);       // "Multiple" does without it
bool    IsDeviceAway(const t_device* device);               // unplugged since the start, or its battery is empty
int32_t ResetDevice(t_device* device);
int32_t AcquireDevice(t_device* device);
int32_t ClearDevice(t_device* device);
int32_t GetDeviceValue(t_device* device, uint32_t item);
int32_t GetDeviceMinimum(t_device* device, uint32_t item);
int32_t GetDeviceMaximum(t_device* device, uint32_t item);
int32_t GetDeviceValueAux(t_device* device, uint32_t item);
int32_t GetDeviceValueAlt(t_device* device, uint32_t item);

int32_t AcquireKeyboard(t_device* keyboard);    // 1 when its keys are read from now on
void    UnAcquireKeyboard(t_device* keyboard);  // forgets the keys that are down

// Steering sensitivity 0 to 100 (most); b and c scale axes 1 and 2 (30000 = 1). No settings: no forces.
void SetDeviceEffect(t_device* device, uint32_t sensitivity, uint32_t b, uint32_t c, const T_FORCE_SETTINGS* settings);
void ResetDeviceRanges(T_FORCE_SETTINGS* settings);
void ClearDeviceState(T_FORCE_INPUT* input);    // constant force and the periods keep their values
