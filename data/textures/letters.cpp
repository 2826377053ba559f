/*
 * Draws a line of text with FreeType into a picture of coverage, and turns text into capitals.
 * DrawLetters walks through the glyphs twice with the same function, first to learn the width and
 * then, once the picture has its size, to let AddGlyph copy them in. T_FACE holds the font open
 * for one call.
 */
#include "letters.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cmath>
#include <cwctype>
#include <locale.h>
#include <stdexcept>

#include "exec/core/utf8.h"

namespace
{
constexpr float FIXED = 65536;              // FreeType's 16.16 numbers
constexpr float CAPITALS = 0.729f;          // height of the capitals in this font, of its size

struct T_FACE
{
    FT_Library library = nullptr;
    FT_Face    face = nullptr;

    explicit T_FACE(float pixels)
    {
        // At 72 dots an inch a point is a pixel, and FreeType counts sizes in 64ths.
        if (FT_Init_FreeType(&library) != 0 || FT_New_Face(library, HVN_LETTERING_FONT, 0, &face) != 0 ||
            FT_Set_Char_Size(face, 0, std::lround(pixels * 64), 72, 72) != 0)
            throw std::runtime_error("can't read the font " HVN_LETTERING_FONT);
    }

    ~T_FACE()
    {
        // The face goes first, because closing the library frees its faces as well.
        FT_Done_Face(face);
        FT_Done_FreeType(library);
    }
};

void AddGlyph(T_LETTERS* letters, const FT_GlyphSlot slot, int32_t pen)
{
    const FT_Bitmap& bitmap = slot->bitmap;
    for (uint32_t row = 0; row < bitmap.rows; ++row)
    {
        for (uint32_t column = 0; column < bitmap.width; ++column)
        {
            const int32_t x = pen + slot->bitmap_left + static_cast<int32_t>(column),
                          y = letters->baseLine - slot->bitmap_top + static_cast<int32_t>(row);
            // Parts of a glyph that reach beyond the picture are dropped.
            if (x < 0 || y < 0 || x >= static_cast<int32_t>(letters->width) || y >= static_cast<int32_t>(letters->height))
                continue;
            uint8_t& pixel = letters->coverage[static_cast<size_t>(y) * letters->width + static_cast<size_t>(x)];
            // Slanted neighbours can overlap. The larger value wins, so the empty corner of one
            // glyph doesn't erase the other. Rows lie pitch bytes apart, which need not be the
            // width.
            pixel = std::max(pixel, bitmap.buffer[static_cast<int32_t>(row) * bitmap.pitch + static_cast<int32_t>(column)]);
        }
    }
}
}

T_LETTERS DrawLetters(const std::string& text, float height, float stretch, float slant)
{
    // The font's size is larger than its capitals: for capitals of 72.9 pixels it has to be 100.
    const T_FACE face(height / CAPITALS);
    // The slant moves a point to the right by its share of the height above the base line, so the
    // base line itself stays put.
    FT_Matrix    shape = {std::lround(stretch * FIXED), std::lround(slant * FIXED), 0, std::lround(FIXED)};
    FT_Set_Transform(face.face, &shape, nullptr);

    const auto forEachGlyph = [&](const auto& function)
    {
        // In 64ths of a pixel. Rounding only what is handed on keeps the error from growing along
        // the line.
        FT_Pos pen = 0;
        for (const char* at = text.c_str(); *at;)
        {
            uint16_t code;
            at = Utf8Decode(at, &code);
            if (FT_Load_Char(face.face, code, FT_LOAD_RENDER | FT_LOAD_NO_HINTING) != 0)
                throw std::runtime_error("can't draw \"" + text + "\"");
            // FreeType reuses this slot for the next letter, so the function must finish with it
            // here.
            function(face.face->glyph, static_cast<int32_t>(pen >> 6));
            pen += face.face->glyph->advance.x;
        }
        return pen >> 6;
    };

    T_LETTERS letters;
    // The slant pushes the tops past the last advance, hence the extra room.
    letters.width = static_cast<uint32_t>(forEachGlyph([](FT_GlyphSlot, int32_t) {}) + std::lround(std::abs(slant) * height) + 1);
    letters.height = static_cast<uint32_t>(std::lround(height * 1.8f));
    // Capitals 100 high get a picture of 180 with the base line at 135: 35 rows remain above for
    // accents and 45 below for descenders.
    letters.baseLine = static_cast<int32_t>(std::lround(height * 1.35f));
    letters.coverage.resize(size_t{letters.width} * letters.height);
    forEachGlyph([&](FT_GlyphSlot glyph, int32_t pen) { AddGlyph(&letters, glyph, pen); });
    return letters;
}

std::string ToCapitals(const std::string& text)
{
    // Made once and kept. It knows accented letters whatever locale the program runs in.
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    std::string           capitals;
    for (const char* at = text.c_str(); *at;)
    {
        uint16_t code;
        at = Utf8Decode(at, &code);
        capitals += Utf8Encode(towupper_l(code, unicode));
    }
    return capitals;
}
