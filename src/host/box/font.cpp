/*
 * Measures, wraps and draws UTF-8 text with a font that is embedded in the program. After and
 * CharacterAt split the text into characters; Width and Draw walk along them in the same way, and
 * Wrap builds on Width to find where lines end. Draw lets FreeType render each glyph and blends
 * its coverage into the surface pixel by pixel. The one face holds the glyph loaded last, so each
 * load overwrites the one before.
 */
#include "host/box/font.h"

#include <cstdint>
#include <cstdlib>

// The assembler copies the file named by BOX_FONT between two labels, whose distance is its size;
// the zero byte lies behind the end and isn't counted. The last directive returns to the section
// that the compiler was filling.
asm(R"(
    .section .rodata
    .globl BoxFontStart
    .globl BoxFontEnd
BoxFontStart:
    .incbin ")" BOX_FONT R"("
BoxFontEnd:
    .byte 0
    .previous
)");
extern "C" const unsigned char BoxFontStart[], BoxFontEnd[];

namespace
{
constexpr int FT_PIXEL = 64;        // the font library's units

// Where the next character of a UTF-8 text begins.
size_t After(const std::string& text, size_t at)
{
    do
        ++at;
    while (at < text.size() && (text[at] & 0xC0) == 0x80);
    return at;
}

uint32_t CharacterAt(const std::string& text, size_t at, size_t end)
{
    const unsigned char first = text[at];
    // The first byte of a longer character gives up its length bits: of two bytes 0x1F remains, of
    // three 0x0F, of four 0x07. C3 A9 gives 3, then 3 << 6 | 0x29, which is 0xE9.
    uint32_t            code  = end - at == 1 ? first : first & (0x7F >> (end - at));
    while (++at < end)
        code = code << 6 | (text[at] & 0x3F);
    return code;
}

// Expects 32-bit pixels with red in bits 16 to 23, green below and blue lowest; the top byte
// becomes 0. Coverage 0 keeps the old colour, 255 replaces it.
void Blend(uint32_t* pixel, SDL_Color colour, uint32_t coverage)
{
    const auto mix = [&](int shift, uint32_t wanted) {
        const uint32_t old = *pixel >> shift & 0xFF;
        return (old * (255 - coverage) + wanted * coverage) / 255 << shift;
    };
    *pixel = mix(16, colour.r) | mix(8, colour.g) | mix(0, colour.b);
}

void DrawGlyph(SDL_Surface* target, const FT_Bitmap& glyph, int x, int y, SDL_Color colour)
{
    for (int row = 0; row < static_cast<int>(glyph.rows); ++row)
        for (int column = 0; column < static_cast<int>(glyph.width); ++column)
            if (x + column >= 0 && x + column < target->w && y + row >= 0 && y + row < target->h)
                Blend(reinterpret_cast<uint32_t*>(static_cast<uint8_t*>(target->pixels) + (y + row) * target->pitch) + x + column, colour,
                      glyph.buffer[row * glyph.pitch + column]);
}
}

cBoxFont::cBoxFont(int pixelSize)
{
    if (FT_Init_FreeType(&m_library) != 0 || FT_New_Memory_Face(m_library, BoxFontStart, BoxFontEnd - BoxFontStart, 0, &m_face) != 0)
        abort();
    FT_Set_Pixel_Sizes(m_face, 0, static_cast<FT_UInt>(pixelSize));
}

cBoxFont::~cBoxFont()
{
    // This frees the face too.
    FT_Done_FreeType(m_library);
}

int cBoxFont::Width(const std::string& text) const
{
    FT_Pos width = 0;
    for (size_t at = 0, next; at < text.size(); at = next)
    {
        next = After(text, at);
        if (FT_Load_Char(m_face, CharacterAt(text, at, next), FT_LOAD_TARGET_LIGHT) == 0)
            width += m_face->glyph->advance.x;
    }
    return static_cast<int>(width / FT_PIXEL);
}

void cBoxFont::Draw(SDL_Surface* target, int x, int y, const std::string& text, SDL_Color colour) const
{
    // FreeType places glyphs from the baseline, while y is the top of the line.
    const int base = y + static_cast<int>(m_face->size->metrics.ascender / FT_PIXEL);
    for (size_t at = 0, next; at < text.size(); at = next)
    {
        next = After(text, at);
        if (FT_Load_Char(m_face, CharacterAt(text, at, next), FT_LOAD_RENDER | FT_LOAD_TARGET_LIGHT) != 0)
            continue;
        const FT_GlyphSlot glyph = m_face->glyph;
        DrawGlyph(target, glyph->bitmap, x + glyph->bitmap_left, base - glyph->bitmap_top, colour);
        x += static_cast<int>(glyph->advance.x / FT_PIXEL);
    }
}

// --- Lines

void cBoxFont::WrapParagraph(std::string text, int width, std::vector<std::string>* lines) const
{
    while (Width(text) > width)
    {
        size_t end = 0;
        for (size_t next = After(text, 0); next < text.size() && Width(text.substr(0, next)) <= width; next = After(text, next))
            end = next;
        const size_t blank = text.rfind(' ', end);
        // Not even one character fits. The rest becomes a single line that is too wide, since
        // cutting off nothing would loop for ever.
        if (end == 0)
            break;
        // With room for 9 characters, "one two three" has its end at 9 and the last blank at 7:
        // the line is "one two", and the blank goes with it. A longer word without a blank is cut
        // at 9.
        lines->push_back(text.substr(0, blank == std::string::npos || blank == 0 ? end : blank));
        text.erase(0, lines->back().size() + (text[lines->back().size()] == ' '));
    }
    lines->push_back(std::move(text));
}

std::vector<std::string> cBoxFont::Wrap(const std::string& text, int width) const
{
    std::vector<std::string> lines;
    // The end itself counts as a start, so an empty text gives one empty line, and so does a
    // newline at the end.
    for (size_t start = 0; start <= text.size();)
    {
        const size_t end = std::min(text.find('\n', start), text.size());
        WrapParagraph(text.substr(start, end - start), width, &lines);
        start = end + 1;
    }
    return lines;
}
