/*
 * Renders characters with FreeType and packs them on one sheet of coverage values. RenderGlyphs
 * leads the work: it opens the font, renders the characters that the font has, collects their
 * kerning, chooses the sheet's width, has the glyphs placed and then drawn. The order matters,
 * because placing needs the width and yields the height, and drawing needs both as well as the
 * positions. Failures to open the font or to render a character are thrown as std::runtime_error.
 */
#include "glyph_sheet.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H

#include <algorithm>
#include <bit>
#include <memory>
#include <stdexcept>

namespace
{
constexpr uint32_t NARROWEST_SHEET = 256;
constexpr uint32_t GLYPHS_A_ROW = 12;       // at least, of the font's size: the sheet comes out about square
constexpr uint32_t GAP = 1;                 // empty pixels between glyphs, so that enlarged text shows no neighbours

struct T_FREETYPE
{
    FT_Library library = nullptr;
    FT_Face    face = nullptr;

    T_FREETYPE(const std::string& fontFile, uint32_t pixelSize)
    {
        if (FT_Init_FreeType(&library) != 0)
            throw std::runtime_error("FreeType does not start");
        // The older interpreter follows the font's instructions across as well as up: stems fill whole pixels.
        unsigned version = 35;
        // The result is not tested: a FreeType that refuses this version goes on with its default.
        FT_Property_Set(library, "truetype", "interpreter-version", &version);
        // Takes the first face in the file; a width of 0 means the same as the height.
        if (FT_New_Face(library, fontFile.c_str(), 0, &face) != 0 || FT_Set_Pixel_Sizes(face, 0, pixelSize) != 0)
            throw std::runtime_error("can't read the font " + fontFile);
    }

    ~T_FREETYPE()
    {
        // The face belongs to the library, so it goes first.
        FT_Done_Face(face);
        FT_Done_FreeType(library);
    }
};

T_SHEET_GLYPH RenderGlyph(FT_Face face, uint32_t code, T_HINTING hinting)
{
    if (FT_Load_Char(face, code, FT_LOAD_RENDER | (hinting == HINT_HEIGHTS ? FT_LOAD_TARGET_LIGHT : FT_LOAD_TARGET_NORMAL)) != 0)
        throw std::runtime_error("can't render the character " + std::to_string(code));
    // FreeType reuses the slot for the next character, so everything needed later is copied out.
    // The advance is in 64ths of a pixel: 640 becomes 10.
    const FT_GlyphSlot slot = face->glyph;
    const FT_Bitmap&   bitmap = slot->bitmap;
    T_SHEET_GLYPH      glyph = {code, 0, 0, uint16_t(bitmap.width), uint16_t(bitmap.rows), int16_t(slot->bitmap_left),
                                int16_t(slot->bitmap_top), int16_t(slot->advance.x >> 6), {}};
    // Rows in the bitmap are pitch bytes apart, which may be more than the width; the copy leaves
    // the padding out. A space has no rows and keeps just its advance.
    for (uint32_t row = 0; row < bitmap.rows; ++row)
        glyph.coverage.insert(glyph.coverage.end(), bitmap.buffer + row * bitmap.pitch, bitmap.buffer + row * bitmap.pitch + bitmap.width);
    return glyph;
}

// Tries every glyph with every other and itself, so the time grows with the square of their
// number. Pairs whose kerning comes to 0 whole pixels are left out.
std::vector<T_KERNED_PAIR> CollectKerning(FT_Face face, const std::vector<T_SHEET_GLYPH>& glyphs)
{
    std::vector<T_KERNED_PAIR> pairs;
    if (!FT_HAS_KERNING(face))
        return pairs;
    for (const T_SHEET_GLYPH& first : glyphs)
    {
        const uint32_t index = FT_Get_Char_Index(face, first.code);
        for (const T_SHEET_GLYPH& second : glyphs)
        {
            FT_Vector kerning = {};
            FT_Get_Kerning(face, index, FT_Get_Char_Index(face, second.code), FT_KERNING_DEFAULT, &kerning);
            if (kerning.x >> 6)
                pairs.push_back({first.code, second.code, int16_t(kerning.x >> 6)});
        }
    }
    return pairs;
}

// Rows of glyphs, the highest first, as close as the gap allows.
uint32_t PlaceGlyphs(std::vector<T_SHEET_GLYPH>* glyphs, uint32_t sheetWidth)
{
    // Sorts pointers, so the glyphs themselves stay in order of code. The stable sort keeps glyphs
    // of equal height in that order too, and similar heights in a row waste little space.
    std::vector<T_SHEET_GLYPH*> order;
    for (T_SHEET_GLYPH& glyph : *glyphs)
        order.push_back(&glyph);
    std::ranges::stable_sort(order, std::greater{}, &T_SHEET_GLYPH::height);

    uint32_t x = GAP, y = GAP, rowHeight = 0;
    for (T_SHEET_GLYPH* glyph : order)
    {
        // The gap to the right must fit as well: on a sheet of 256 with x at 240, a width of 15
        // still fits and 16 starts a new row.
        if (x + glyph->width + GAP > sheetWidth)
        {
            x = GAP;
            y += rowHeight + GAP;
            rowHeight = 0;
        }
        glyph->x = uint16_t(x);
        glyph->y = uint16_t(y);
        x += glyph->width + GAP;
        rowHeight = std::max<uint32_t>(rowHeight, glyph->height);
    }
    return y + rowHeight + GAP;
}

void DrawGlyphs(T_GLYPH_SHEET* sheet)
{
    // Clearing first leaves the gaps between the glyphs empty.
    sheet->pixels.assign(size_t{sheet->width} * sheet->height, 0);
    for (const T_SHEET_GLYPH& glyph : sheet->glyphs)
    {
        for (uint32_t row = 0; row < glyph.height; ++row)
            std::copy_n(glyph.coverage.data() + row * glyph.width, glyph.width,
                        sheet->pixels.data() + (glyph.y + row) * sheet->width + glyph.x);
    }
}
}

T_GLYPH_SHEET RenderGlyphs(const std::string& fontFile, uint32_t pixelSize, const std::set<uint32_t>& codes, T_HINTING hinting)
{
    const T_FREETYPE font(fontFile, pixelSize);
    T_GLYPH_SHEET    sheet = {};
    for (uint32_t code : codes)
    {
        // Index 0 means that the font lacks the character.
        if (FT_Get_Char_Index(font.face, code))
            sheet.glyphs.push_back(RenderGlyph(font.face, code, hinting));
    }
    sheet.kerning = CollectKerning(font.face, sheet.glyphs);
    // Size 32 gives 384, rounded up to 512; size 8 gives 128, which the minimum raises to 256.
    sheet.width = std::max(std::bit_ceil(pixelSize * GLYPHS_A_ROW), NARROWEST_SHEET);
    sheet.height = std::bit_ceil(PlaceGlyphs(&sheet.glyphs, sheet.width));
    DrawGlyphs(&sheet);
    return sheet;
}
