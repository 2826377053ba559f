// Finding out which key, button or axis the player means: the first that moves once all have been let go.
// What stays down, such as a gear lever, is passed over until it has left its place.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

struct t_device;

struct T_MOVED_ELEMENT
{
    uint16_t element;
    bool     isAxis;
    bool     fell;              // of an axis: towards its minimum
    bool     restsInMiddle;     // of an axis: a stick or a wheel, not a pedal
};

class cElementCapture
{
public:
    explicit cElementCapture(t_device* device) : m_device(device) {}

    // Once a frame. Gives the element when it has been moved and let go again, so that it does nothing else; the last time also without.
    std::optional<T_MOVED_ELEMENT> Poll(bool isLast);

    t_device* Device() const { return m_device; }

private:
    std::vector<int32_t>           ReadElements() const;
    std::optional<T_MOVED_ELEMENT> FindMoved(const std::vector<int32_t>& values) const;

    t_device*                      m_device;
    std::vector<int32_t>           m_rest;      // empty until no key or button is down, or nobody lets it go
    uint32_t                       m_waited = 0;        // frames, for that
    std::optional<T_MOVED_ELEMENT> m_moved;
};
