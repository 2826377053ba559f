// Characters of an outline font as small pictures, packed on one sheet.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

struct T_SHEET_GLYPH
{
    uint32_t             code;
    uint16_t             x, y;              // on the sheet
    uint16_t             width, height;     // pixels
    int16_t              left, top;         // from the pen, up from the base line
    int16_t              advance;
    std::vector<uint8_t> coverage;          // width * height, 255 inside the outline
};

struct T_KERNED_PAIR
{
    uint32_t first, second;
    int16_t  amount;                        // pixels
};

struct T_GLYPH_SHEET
{
    std::vector<T_SHEET_GLYPH> glyphs;      // by code
    std::vector<T_KERNED_PAIR> kerning;     // by first code
    uint32_t                   width, height;       // powers of two
    std::vector<uint8_t>       pixels;
};

enum T_HINTING
{
    HINT_FULLY,         // as the font's own instructions say
    HINT_HEIGHTS,       // base line and the tops of letters lie on whole pixels; the shapes stay
};

// Throws std::runtime_error when the font can't be read. Characters that it lacks are left out.
T_GLYPH_SHEET RenderGlyphs(const std::string& fontFile, uint32_t pixelSize, const std::set<uint32_t>& codes, T_HINTING hinting);
