#include "host/input/axis_slots.h"

#include <algorithm>

#include "host/input/input.h"

constexpr uint32_t NAMED_AXES = 6;                  // X, Y, Z and their rotations have the codes of their slots
constexpr uint32_t FIRST_HAT = 0x10, LAST_HAT = 0x17;

std::vector<uint8_t> AxisSlotsOf(uint64_t codes)
{
    // Throttles, rudders and pedals go to the sliders first, then wherever there is room.
    std::vector<uint8_t> free;
    for (uint8_t slot : {6, 7, 0, 1, 2, 3, 4, 5})
        if (slot >= NAMED_AXES || !(codes >> slot & 1))
            free.push_back(slot);

    std::vector<uint8_t> slots;
    for (uint32_t code = 0; code < 64; ++code)
    {
        if (!(codes >> code & 1) || (code >= FIRST_HAT && code <= LAST_HAT))
            continue;
        if (code < NAMED_AXES)
            slots.push_back(uint8_t(code));
        else if (free.empty())
            slots.push_back(NO_SLOT);
        else
        {
            slots.push_back(free.front());
            free.erase(free.begin());
        }
    }
    return slots;
}

uint64_t ParseAxisCodes(const std::string& text)
{
    const size_t end = text.find_last_not_of(" \n");
    if (end == text.npos)
        return 0;
    const size_t space = text.find_last_of(' ', end);
    return strtoull(text.c_str() + (space == text.npos ? 0 : space + 1), nullptr, 16);
}
