// From the raw values of a device's elements to the values of the controls. A raw value is negative for an axis.
#include <cmath>

#include "dynamics/device/device.h"
#include "vehicles/input/device_mapper.h"

// A ramp only ever comes closer to its end: from this near it jumps there.
constexpr int32_t SNAP_TO_MINIMUM = 2;
// Rising needs the wider margin because the ramp's result is cut to a whole number: at 246 of 255
// with a rate of 0.1 the step is 0.9, the value stays 246, and without the jump the axis would
// never be full.
constexpr int32_t SNAP_TO_MAXIMUM = 16;

int32_t MapAxisValue(const T_BINDING_ENTRY* entry, int32_t raw, int32_t lower, int32_t upper)
{
    const int64_t minimum  = entry->control->minimum;
    const int64_t maximum  = entry->control->maximum;
    const int64_t travel   = uint32_t(raw) & ~DEVICE_VALUE_IS_AXIS;
    const int64_t position = entry->inverted ? upper - travel : travel;
    const int64_t low      = lower + entry->deadLow;
    const int64_t high     = upper - entry->deadHigh;
    // These two returns also keep every divisor below positive, even where the dead zones overlap:
    // past them, low < position < high.
    if (position <= low)
        return int32_t(minimum);
    if (position >= high)
        return int32_t(maximum);
    // A range on one side of zero is a single straight line. For 0 to 255, a device range of 0 to
    // 1000 and 100 dead at both ends, 500 gives 255 * 400 / 800 = 127.
    if (minimum * maximum >= 0)
        return int32_t(minimum + (maximum - minimum) * (position - low) / (high - low));

    // Each half starts from 0 at its edge of the dead centre, so the value doesn't jump there. For
    // -127 to 127, a device range of 0 to 1000 and a deadCentre of 100, the edges are 400 and 600:
    // 200 gives 200 * -127 / 400 = -63.
    const int64_t centre    = (int64_t(lower) + upper) >> 1;
    const int64_t leftEdge  = centre - entry->deadCentre;
    const int64_t rightEdge = centre + entry->deadCentre;
    if (position < leftEdge)
        return int32_t((leftEdge - position) * minimum / (leftEdge - low));
    if (position > rightEdge)
        return int32_t((position - rightEdge) * maximum / (high - rightEdge));
    return int32_t((maximum + minimum) >> 1);
}

static int32_t ReadMainElement(const T_BINDING_ENTRY* entry)
{
    const uint16_t element = entry->elements[ELEMENT_MAIN];
    return element == NO_ELEMENT ? 0 : GetDeviceValue(entry->device, element);
}

static int32_t MapMainAxis(const T_BINDING_ENTRY* entry, int32_t raw)
{
    const uint16_t element = entry->elements[ELEMENT_MAIN];
    return MapAxisValue(entry, raw, GetDeviceMinimum(entry->device, element), GetDeviceMaximum(entry->device, element));
}

static bool IsPairKeyDown(const T_BINDING_ENTRY* entry, T_ELEMENT_POSITION position)
{
    const uint16_t element = entry->elements[position];
    return element != 0 && element != NO_ELEMENT && GetDeviceValue(entry->device, element) > 0;
}

float ReadControlTravel(const T_BINDING_ENTRY* entry)
{
    const int32_t raw = ReadMainElement(entry);
    if (raw < 0)
        return std::abs(float(MapMainAxis(entry, raw)) / float(entry->control->maximum));
    return raw != 0 || IsPairKeyDown(entry, ELEMENT_LEFT) || IsPairKeyDown(entry, ELEMENT_RIGHT);
}

// Changes just the bits of its own mask, so buttons can share a word: with mask 0x4, a release
// turns 0x5 into 0x1.
static int32_t ReadButtonEntry(const T_BINDING_ENTRY* entry)
{
    const int32_t raw     = ReadMainElement(entry);
    const bool    pressed = raw < 0 ? MapMainAxis(entry, raw) > entry->control->maximum / 2 : raw != 0;
    uint32_t*     word    = static_cast<uint32_t*>(entry->target);
    *word = pressed ? *word | entry->control->mask : *word & ~entry->control->mask;
    return pressed;
}

// The signed read undoes the cast in ReadAxisEntry: -63 is stored as 193 and comes back as -63.
static int32_t TargetValue(const T_BINDING_ENTRY* entry)
{
    return entry->control->bipolar ? *static_cast<int8_t*>(entry->target) : *static_cast<uint8_t*>(entry->target);
}

// A first-order lag towards the end of the range that the key stands for.
static int32_t RampByKey(const T_CONTROL_DEFINITION* control, int32_t current, bool pressed)
{
    const int32_t end   = pressed ? control->maximum : control->minimum;
    const int32_t value = int32_t(float(current) + float(end - current) * (pressed ? control->pressRate : control->releaseRate));
    if (control->bipolar)
        return value;
    // A rate has to carry the value out of the margin in one refresh, or it is put back each time:
    // for 0 to 255, a release from 255 must fall below 239, which takes a releaseRate above about
    // 0.063.
    if (value <= control->minimum + SNAP_TO_MINIMUM)
        return control->minimum;
    return value >= control->maximum - SNAP_TO_MAXIMUM ? control->maximum : value;
}

static int32_t AxisValue(const T_BINDING_ENTRY* entry, void* user)
{
    const T_CONTROL_DEFINITION* control = entry->control;
    if (!control->bipolar && entry->elements[ELEMENT_MAIN] == NO_ELEMENT)
        return 0;
    const int32_t raw = ReadMainElement(entry);
    if (raw < 0)
        return MapMainAxis(entry, raw);
    // The target is the ramp's memory, so each call moves it one step; a second call in a frame
    // would speed it up.
    if (!control->keyFilter)
        return RampByKey(control, TargetValue(entry), raw != 0);

    if (control->bipolar)
        control->keyFilter(user, IsPairKeyDown(entry, ELEMENT_LEFT), IsPairKeyDown(entry, ELEMENT_RIGHT));
    else
        control->keyFilter(user, raw != 0, false);
    // The filter has already written the target. Reading it back makes ReadAxisEntry store the
    // same value again.
    return TargetValue(entry);
}

static int32_t ReadAxisEntry(const T_BINDING_ENTRY* entry, void* user)
{
    const int32_t value = AxisValue(entry, user);
    *static_cast<uint8_t*>(entry->target) = uint8_t(value);
    return value;
}

int32_t UpdateBindingEntry(const T_BINDING_ENTRY* entry, void* user)
{
    return entry->control->kind == CONTROL_AXIS ? ReadAxisEntry(entry, user) : ReadButtonEntry(entry);
}

void RefreshDeviceBinding(const T_DEVICE_BINDING* binding)
{
    if (!binding->device)
        return;
    // UpdateBindingEntry writes through the target without a check, so entries that have none are
    // passed over here.
    for (const T_BINDING_ENTRY& entry : binding->entries)
        if (entry.target)
            UpdateBindingEntry(&entry, binding->user);
}
