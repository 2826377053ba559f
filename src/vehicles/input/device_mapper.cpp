// Mappers, their controls and their bindings.
#include "vehicles/input/device_mapper.h"

#include <algorithm>
#include <cstring>

#include "dynamics/device/device.h"

// Keeps a list of named mappers, each with a table of control definitions and, for each slot, a
// list of bindings keyed by device name. A binding's entries join a control to the device elements
// that work it and to the address its value belongs to. Controls are defined first, then bindings
// are made on demand and filled by BindControl. Entries hold bare pointers to definitions, devices
// and targets, so whoever owns a target has it forgotten through ForgetMapperTargets before it
// goes.
constexpr uint32_t FIRST_CAPACITY = 8;
constexpr uint32_t CONTROLS_STEP  = 4;
constexpr uint32_t ENTRIES_STEP   = 5;
constexpr uint16_t NO_ELEMENTS[BINDING_ELEMENTS] = {NO_ELEMENT, NO_ELEMENT, NO_ELEMENT};

t_List DeviceMapperList;

// --- Mappers

static void DestroyBinding(t_Node* node)
{
    auto* binding = static_cast<T_DEVICE_BINDING*>(node);
    SubTable(&binding->entries);
    FreeString(&binding->deviceName);
}

static void DestroyMapper(t_Node* node)
{
    auto* mapper = static_cast<T_DEVICE_MAPPER*>(node);
    // Bindings go before the controls, as their entries point into that table.
    for (t_List& bindings : mapper->bindings)
        EmptyList(&bindings, sizeof(T_DEVICE_BINDING));
    SubTable(&mapper->controls);
    FreeString(&mapper->mapperName);
}

// A vehicle also drives in a program that has never made the list.
static bool HasMapperList()
{
    // The list is zero until InitDeviceMappers runs, so a null head means that it was never made.
    return DeviceMapperList.head != nullptr;
}

void InitDeviceMappers()
{
    InitList(&DeviceMapperList, "DeviceMappers", DestroyMapper, 0);
}

void KillDeviceMappers()
{
    if (HasMapperList())
        EmptyList(&DeviceMapperList, sizeof(T_DEVICE_MAPPER));
}

T_DEVICE_MAPPER* NewDeviceMapper(const char* name)
{
    auto* mapper = NewTailOf<T_DEVICE_MAPPER>(&DeviceMapperList, nullptr);
    if (!mapper)
        return nullptr;
    mapper->name = AllocString(&mapper->mapperName, name);
    AddTable(&mapper->controls, sizeof(T_CONTROL_DEFINITION), FIRST_CAPACITY);
    for (t_List& bindings : mapper->bindings)
        InitList(&bindings, "Controller Devices", DestroyBinding, 0);
    return mapper;
}

T_DEVICE_MAPPER* FindDeviceMapper(const char* name)
{
    return HasMapperList() ? static_cast<T_DEVICE_MAPPER*>(FindNode(DeviceMapperList.head, name)) : nullptr;
}

void FreeDeviceMapper(T_DEVICE_MAPPER* mapper)
{
    // The contents are reached through the mapper, so they are released before its node is.
    DestroyMapper(mapper);
    DelNode(mapper);
}

void DefineAxisControl(T_DEVICE_MAPPER* mapper, const char* name, bool exclusive, bool bipolar, uint16_t id, int32_t minimum,
                       int32_t maximum, float pressRate, float releaseRate, T_KEY_FILTER keyFilter)
{
    // The 0 is the mask, which belongs to buttons. Define all controls before the first binding:
    // entries keep pointers into this table, and a table that grows may move.
    const T_CONTROL_DEFINITION control{name, keyFilter, id, CONTROL_AXIS, bipolar, exclusive, 0, minimum, maximum, pressRate, releaseRate};
    AddTableEntryResize(&mapper->controls, &control, CONTROLS_STEP);
}

void DefineButtonControl(T_DEVICE_MAPPER* mapper, const char* name, bool exclusive, uint16_t id, uint32_t mask)
{
    const T_CONTROL_DEFINITION control{.name = name, .id = id, .kind = CONTROL_BUTTON, .exclusive = exclusive, .mask = mask, .maximum = 1};
    AddTableEntryResize(&mapper->controls, &control, CONTROLS_STEP);
}

const T_CONTROL_DEFINITION* FindControlDefinition(const T_DEVICE_MAPPER* mapper, uint16_t id)
{
    for (const T_CONTROL_DEFINITION& control : mapper->controls)
        if (control.id == id)
            return &control;
    return nullptr;
}

// --- Bindings

T_DEVICE_BINDING* FindDeviceBinding(const T_DEVICE_MAPPER* mapper, const char* deviceName, uint32_t slot)
{
    return slot < MAPPER_SLOTS ? static_cast<T_DEVICE_BINDING*>(FindNode(mapper->bindings[slot].head, deviceName)) : nullptr;
}

T_DEVICE_BINDING* GetDeviceBinding(T_DEVICE_MAPPER* mapper, const char* deviceName, uint32_t slot, void* user)
{
    T_DEVICE_BINDING* binding = FindDeviceBinding(mapper, deviceName, slot);
    // An existing binding comes back unchanged, without taking over the user passed in, so callers
    // that need theirs set it themselves. A slot out of range gives null.
    if (binding || slot >= MAPPER_SLOTS)
        return binding;
    binding = NewTailOf<T_DEVICE_BINDING>(&mapper->bindings[slot], nullptr);
    if (!binding)
        return nullptr;
    binding->name   = AllocString(&binding->deviceName, deviceName);
    binding->device = FindDevice(deviceName);
    binding->user   = user;
    AddTable(&binding->entries, sizeof(T_BINDING_ENTRY), FIRST_CAPACITY);
    return binding;
}

T_BINDING_ENTRY* FindDeviceMapperEntry(const T_DEVICE_BINDING* binding, uint16_t id)
{
    for (T_BINDING_ENTRY& entry : binding->entries)
        if (entry.id == id)
            return &entry;
    return nullptr;
}

T_BINDING_ENTRY* CreateBindingEntry(T_DEVICE_MAPPER* mapper, T_DEVICE_BINDING* binding, uint16_t id, const uint16_t* elements,
                                    bool keyPair, bool inverted)
{
    // An id that the mapper doesn't define gets no entry, so an entry that is returned has a
    // control.
    const T_CONTROL_DEFINITION* control = FindControlDefinition(mapper, id);
    auto* entry = control ? static_cast<T_BINDING_ENTRY*>(NewTableEntry(&binding->entries, ENTRIES_STEP)) : nullptr;
    if (!entry)
        return nullptr;
    *entry = {.device = binding->device, .control = control, .id = id, .inverted = inverted, .keyPair = keyPair,
              .analog = control->kind == CONTROL_AXIS};
    // The caller's array must hold BINDING_ELEMENTS ids for a key pair, but just one otherwise.
    std::copy_n(elements, keyPair ? BINDING_ELEMENTS : 1, entry->elements);
    return entry;
}

// Not asked by its value: while a wheel is switched off, its axes read like buttons.
static bool IsAxis(const t_device* device, uint16_t element)
{
    return !device->keys && element < device->axisCount;
}

static void AssignElements(T_BINDING_ENTRY* entry, t_device* device, const uint16_t* elements, bool keyPair, bool inverted)
{
    entry->device   = device;
    entry->inverted = inverted;
    entry->analog   = device && IsAxis(device, elements[ELEMENT_MAIN]);
    // A real axis covers both directions by itself, so it overrides a request for a key pair.
    entry->keyPair  = keyPair && !entry->analog;
    memmove(entry->elements, elements, sizeof(entry->elements));        // they may be the entry's own
}

T_BINDING_ENTRY* BindControl(T_DEVICE_MAPPER* mapper, T_DEVICE_BINDING* binding, void* target, uint16_t id, const uint16_t* elements,
                             bool keyPair, bool inverted)
{
    // Finds or creates the entry, then changes only what is passed: null elements keep the present
    // assignment, and a null target keeps the present address. A car can thus redirect the values
    // to its own record without losing the player's keys.
    T_BINDING_ENTRY* entry = FindDeviceMapperEntry(binding, id);
    if (!entry)
        entry = CreateBindingEntry(mapper, binding, id, NO_ELEMENTS, keyPair, inverted);
    if (!entry)
        return nullptr;
    if (elements)
        AssignElements(entry, binding->device, elements, keyPair, inverted);
    if (target)
        entry->target = target;
    return entry;
}

void BindDeviceMapper(const char* mapperName, t_device* device, uint32_t slot, void* user)
{
    T_DEVICE_MAPPER*  mapper  = FindDeviceMapper(mapperName);
    T_DEVICE_BINDING* binding = mapper && device ? GetDeviceBinding(mapper, device->name, slot, user) : nullptr;
    if (!binding)
        return;
    binding->device = device;
    binding->user   = user;
    // Adds the entries that are still lacking, with no elements assigned. BindControl leaves the
    // device of an existing entry alone when it gets no elements, so it is set here.
    for (const T_CONTROL_DEFINITION& control : mapper->controls)
        if (T_BINDING_ENTRY* entry = BindControl(mapper, binding, nullptr, control.id, nullptr, control.bipolar))
            entry->device = device;
    SetDevicePolled(device, true);
}

void UnbindConflictingElements(const char* mapperName, const t_device* device, uint32_t slot, uint16_t id, uint32_t position,
                               uint16_t element)
{
    const T_DEVICE_MAPPER*      mapper  = FindDeviceMapper(mapperName);
    const T_DEVICE_BINDING*     binding = mapper ? FindDeviceBinding(mapper, device->name, slot) : nullptr;
    const T_CONTROL_DEFINITION* control = binding ? FindControlDefinition(mapper, id) : nullptr;
    if (!control || position >= BINDING_ELEMENTS)
        return;
    // A clash needs the same element in the same position and at least one exclusive control. In
    // the mapper "Car", giving the horn's key to the boost takes it from the horn, while boost and
    // flaps may share one. Entries on a real axis are left alone.
    for (T_BINDING_ENTRY& other : binding->entries)
        if (other.id != id && other.elements[position] == element && !other.analog && (control->exclusive || other.control->exclusive))
            other.elements[position] = NO_ELEMENT;
}

void ForgetMapperTargets(const void* start, size_t size)
{
    if (!HasMapperList())
        return;
    const auto forget = [=](void*& pointer) {
        // One unsigned comparison tests both ends of the range. With start 1000 and size 16, the
        // address 1015 gives 15 and is cleared, 1016 gives 16 and stays, and 996 wraps round to a
        // huge number and stays too.
        if (reinterpret_cast<uintptr_t>(pointer) - reinterpret_cast<uintptr_t>(start) < size)
            pointer = nullptr;
    };
    // Goes through each slot of each mapper, since a binding is shared by device name and may
    // still point to an object that was bound earlier.
    for (const T_DEVICE_MAPPER* mapper : NodesOf<T_DEVICE_MAPPER>(DeviceMapperList))
        for (const t_List& bindings : mapper->bindings)
            for (T_DEVICE_BINDING* binding : NodesOf<T_DEVICE_BINDING>(bindings))
            {
                forget(binding->user);
                for (T_BINDING_ENTRY& entry : binding->entries)
                    forget(entry.target);
            }
}
