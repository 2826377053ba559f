// What all icons and pointers have in common.
#pragma once

#include <cstdint>

#include "picture.h"

constexpr uint32_t WHITE  = 0xFFFFFFFF;
constexpr uint32_t PALE   = 0xFFE3EAF0;
constexpr uint32_t GREY   = 0xFF8C9BA8;
constexpr uint32_t DARK   = 0xFF3A4754;
constexpr uint32_t BLUE   = 0xFF2F7FCB;
constexpr uint32_t SKY    = 0xFF8CC8F0;
constexpr uint32_t GREEN  = 0xFF3FA35B;
constexpr uint32_t YELLOW = 0xFFF7C13C;
constexpr uint32_t ORANGE = 0xFFE9862E;
constexpr uint32_t RED    = 0xFFD8433B;

// A dark line of one pixel around the whole, which keeps it apart from any ground.
inline cPicture Icon()
{
    return cPicture().Rim(1, 0xFF24303C);
}
