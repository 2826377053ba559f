// A mapper turns the axes, buttons and keys of input devices into named controls, and writes their values straight into the
// memory of whoever owns them.
//
//     NewDeviceMapper, then all of its controls
//     BindControl with elements: which of a device's elements drive a control
//     BindControl with a target: where its value goes
//     RefreshDeviceBinding, once a frame
//
// Mappers have no lock: code that changes one which a car may be reading holds "Dynamics".
#pragma once

#include <cstddef>
#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/table.h"
#include "exec/core/text.h"

struct t_device;

constexpr uint32_t MAPPER_SLOTS     = 4;
constexpr uint32_t BINDING_ELEMENTS = 3;
constexpr uint16_t NO_ELEMENT       = 1000;

// Places among an entry's elements.
enum T_ELEMENT_POSITION : uint32_t
{
    ELEMENT_MAIN,       // an axis, or the button or key of a control that has one direction
    ELEMENT_LEFT,       // the pair of keys of a centred axis; here 0 is no element either
    ELEMENT_RIGHT,
};

// Drives an axis from keys, in place of the ramp. It writes the target itself.
using T_KEY_FILTER = void (*)(void* user, bool left, bool right);

enum T_CONTROL_KIND : uint16_t
{
    CONTROL_BUTTON,
    CONTROL_AXIS,
};

struct T_CONTROL_DEFINITION
{
    const char*    name;
    T_KEY_FILTER   keyFilter;       // may be null
    uint16_t       id;              // unique within the mapper
    T_CONTROL_KIND kind;
    bool           bipolar;         // a centred axis
    bool           exclusive;       // shares its elements with no other control
    uint32_t       mask;            // a button's bit in its target
    int32_t        minimum;
    int32_t        maximum;
    float          pressRate;       // an axis on a key: share of the way to the maximum that one refresh covers
    float          releaseRate;     // and back to the minimum
};

struct T_BINDING_ENTRY
{
    t_device*                   device;
    const T_CONTROL_DEFINITION* control;
    void*                       target;         // a byte for an axis, a 32-bit word for a button; may be null
    uint16_t                    id;
    bool                        inverted;       // an axis is mirrored
    bool                        keyPair;        // all three elements count
    bool                        analog;         // the main element was an axis when it was bound
    uint16_t                    deadLow;        // dead zones, in the device's units
    uint16_t                    deadCentre;
    uint16_t                    deadHigh;
    uint16_t                    elements[BINDING_ELEMENTS];
};

// What one device does for one mapper. It lives as long as the mapper; its node is named after the device.
struct T_DEVICE_BINDING : t_Node
{
    STRING                      deviceName;
    T_TABLE_OF<T_BINDING_ENTRY> entries;    // they move when one is added
    t_device*                   device;     // null when there is none of that name
    void*                       user;       // for the key filters
    uint32_t                    buttons;    // a target for them, where the mapper has no other owner
};

struct T_DEVICE_MAPPER : t_Node
{
    STRING                           mapperName;
    T_TABLE_OF<T_CONTROL_DEFINITION> controls;
    T_LIST_OF<T_DEVICE_BINDING>      bindings[MAPPER_SLOTS];    // "Controller Devices" of each player slot
};

extern t_List DeviceMapperList;         // "DeviceMappers"

void InitDeviceMappers();
void KillDeviceMappers();

// --- Mappers. Entries point at the controls: define them all before the first binding.
T_DEVICE_MAPPER* NewDeviceMapper(const char* name);
T_DEVICE_MAPPER* FindDeviceMapper(const char* name);
void             FreeDeviceMapper(T_DEVICE_MAPPER* mapper);

void DefineAxisControl(T_DEVICE_MAPPER* mapper, const char* name, bool exclusive, bool bipolar, uint16_t id, int32_t minimum,
                       int32_t maximum, float pressRate, float releaseRate, T_KEY_FILTER keyFilter);
void DefineButtonControl(T_DEVICE_MAPPER* mapper, const char* name, bool exclusive, uint16_t id, uint32_t mask);
const T_CONTROL_DEFINITION* FindControlDefinition(const T_DEVICE_MAPPER* mapper, uint16_t id);

// --- Bindings
T_DEVICE_BINDING* FindDeviceBinding(const T_DEVICE_MAPPER* mapper, const char* deviceName, uint32_t slot);
T_DEVICE_BINDING* GetDeviceBinding(T_DEVICE_MAPPER* mapper, const char* deviceName, uint32_t slot, void* user);    // makes a missing one
T_BINDING_ENTRY*  FindDeviceMapperEntry(const T_DEVICE_BINDING* binding, uint16_t id);

// Both give null for a control that the mapper lacks. Elements are BINDING_ELEMENTS numbers; BindControl leaves the target or
// the elements as they are when it is given none.
T_BINDING_ENTRY* CreateBindingEntry(T_DEVICE_MAPPER* mapper, T_DEVICE_BINDING* binding, uint16_t id, const uint16_t* elements,
                                    bool keyPair, bool inverted);
T_BINDING_ENTRY* BindControl(T_DEVICE_MAPPER* mapper, T_DEVICE_BINDING* binding, void* target, uint16_t id,
                             const uint16_t* elements = nullptr, bool keyPair = false, bool inverted = false);

// Gives the device an entry for every control, and has it polled from now on.
void BindDeviceMapper(const char* mapperName, t_device* device, uint32_t slot, void* user);

// After a control was given this element: takes it from the others, where one of the two is exclusive.
void UnbindConflictingElements(const char* mapperName, const t_device* device, uint32_t slot, uint16_t id, uint32_t position,
                               uint16_t element);

// Before an owner's memory goes: no binding keeps a target or a user in it.
void ForgetMapperTargets(const void* start, size_t size);

// --- Reading
int32_t MapAxisValue(const T_BINDING_ENTRY* entry, int32_t raw, int32_t lower, int32_t upper);
float   ReadControlTravel(const T_BINDING_ENTRY* entry);            // from 0 at rest to 1. The target stays as it is
int32_t UpdateBindingEntry(const T_BINDING_ENTRY* entry, void* user);      // writes the target, and gives the value
void    RefreshDeviceBinding(const T_DEVICE_BINDING* binding);
