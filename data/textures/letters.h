// A line of bold letters as a picture of its own.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct T_LETTERS
{
    uint32_t             width = 0, height = 0;     // pixels
    int32_t              baseLine = 0;              // below the upper edge
    std::vector<uint8_t> coverage;                  // width * height, 255 inside the letters
};

// The height is that of the capitals, in pixels. The text is UTF-8. Throws std::runtime_error when the font can't be read.
T_LETTERS DrawLetters(const std::string& text, float height, float stretch, float slant);

std::string ToCapitals(const std::string& text);        // letters with accents, too
