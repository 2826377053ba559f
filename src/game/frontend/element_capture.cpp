/*
 * Compares a device's readings, frame by frame, with a rest state taken earlier, to find the
 * element that moved. Poll drives it: it reads the values, spends the first calls settling m_rest,
 * and from then on hands its readings to FindMoved. The first hit is kept in m_moved and given out
 * once nothing is off its rest, or on the last call.
 */
#include "game/frontend/element_capture.h"

#include <algorithm>
#include <cstdlib>

#include "dynamics/device/device.h"
#include "exec/exec_base.h"

static int32_t TravelOf(int32_t value)
{
    return static_cast<int32_t>(static_cast<uint32_t>(value) & ~DEVICE_VALUE_IS_AXIS);
}

std::vector<int32_t> cElementCapture::ReadElements() const
{
    constexpr uint32_t KEYS = 256, BUTTONS = 32;

    const cSemaphoreLock lock(&_ExecBase.control);
    if (m_rest.empty())     // the key that asked for the capture may be newer than the device's last refresh
        RefreshDevice(m_device);
    std::vector<int32_t> values(m_device->keys ? KEYS : m_device->axisCount + BUTTONS);
    for (uint32_t element = 0; element < values.size(); ++element)
        values[element] = GetDeviceValue(m_device, element);
    return values;
}

std::optional<T_MOVED_ELEMENT> cElementCapture::FindMoved(const std::vector<int32_t>& values) const
{
    for (uint16_t element = 0; element < values.size(); ++element)
    {
        if (values[element] > 0 && m_rest[element] == 0)
            return T_MOVED_ELEMENT{element};
        // An axis counts as moved beyond a quarter of its maximum. With a maximum of 1000 and a
        // rest of 500, a value of 200 gives way = -300: it fell, and 500 lies between 250 and 750,
        // so it rests in the middle.
        const int32_t quarter = GetDeviceMaximum(m_device, element) / 4;
        const int32_t rest = TravelOf(m_rest[element]), way = TravelOf(values[element]) - rest;
        if (values[element] < 0 && std::abs(way) > quarter)
            return T_MOVED_ELEMENT{element, true, way < 0, rest > quarter && rest < 3 * quarter};
    }
    return {};
}

std::optional<T_MOVED_ELEMENT> cElementCapture::Poll(bool isLast)
{
    constexpr uint32_t LONGEST_PRESS = 30;      // frames

    const std::vector<int32_t> values = ReadElements();
    if (m_rest.empty())
    {
        if (std::ranges::none_of(values, [](int32_t value) { return value > 0; }) || ++m_waited > LONGEST_PRESS)
            m_rest = values;
        return {};
    }
    // A key held since the start can be found from here on, since FindMoved takes only keys whose
    // rest is 0.
    for (size_t element = 0; element < values.size(); ++element)
        if (values[element] == 0 && m_rest[element] > 0)        // an axis is 0 only while its device can't be read
            m_rest[element] = 0;
    const std::optional<T_MOVED_ELEMENT> moved = FindMoved(values);
    if (!m_moved)
        m_moved = moved;
    return moved && !isLast ? std::nullopt : m_moved;
}
