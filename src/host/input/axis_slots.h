// Which of the fixed axis slots each axis of a controller belongs to.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

constexpr uint8_t NO_SLOT = 0xFF;

// codes: bit n: the controller has axis code n of the kernel. One slot for each axis that isn't part of a hat, in the order of the codes.
std::vector<uint8_t> AxisSlotsOf(uint64_t codes);

// The kernel's own text for such a set: hexadecimal words, the lowest last.
uint64_t ParseAxisCodes(const std::string& text);
