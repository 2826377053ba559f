// Sizes of characters and texts, and texts wrapped into blocks.
#include <cstring>

#include "picasso/text/text.h"
#include "picasso/text/text_run.h"

namespace
{
// Measures characters and strings with the current font scale and breaks long texts into lines.
// PrintBlock asks FindLineEnd where a line stops, hands it to PrintLine and goes on from there,
// while GetFormatStringDimensions counts lines without printing. Line breaking adds up single
// character widths without kerning; GetFontStringWidth includes kerning. Without a font, widths
// are 0 and a line has a small fixed height.
constexpr uint16_t HEIGHT_WITHOUT_FONT = 4;

// The last space or full stop after the start of a line, up to the given place. Null for none.
const char* FindBreakBack(const char* lineStart, const char* from)
{
    // The first character is left out, so a break always leaves something on the line. Going back
    // by bytes is fine in UTF-8, as the bytes of longer characters are all 0x80 or above and match
    // neither sign.
    for (const char* at = from; at > lineStart; --at)
    {
        if (*at == ' ' || *at == '.')
            return at;
    }
    return nullptr;
}

// Both ends have to lie on character borders. The sum uses the same widths as FindLineEnd.
int32_t WidthBetween(const char* first, const char* last)
{
    int32_t  width = 0;
    uint16_t code;
    while (first < last)
    {
        first = NextCharacter(first, &code);
        width += GetActiveCharWidth(code);
    }
    return width;
}

void PrintLine(const char* first, const char* last, int32_t x, int32_t y, int32_t width, bool centre)
{
    SetConsoleXY(centre ? x + (width - WidthBetween(first, last)) / 2 : x, y);
    // The precision counts bytes, as the pointers do. Passing the text as an argument keeps
    // percent signs in it from being taken as formats.
    Print("%.*s", int(last - first), first);
}

// Behind the last space or full stop that fits, or behind the first character that doesn't when there is none.
const char* FindLineEnd(const char* lineStart, int32_t width)
{
    int32_t  used = 0;
    uint16_t code;
    for (const char* at = lineStart; *at && *at != '\n';)
    {
        const char* next = NextCharacter(at, &code);
        used += GetActiveCharWidth(code);
        if (used > width)
        {
            // With characters 10 wide and a width of 50, "one two" overflows at "w". The space
            // before "t" is found, the line is "one " and the next begins with "two". Without a
            // break the result still lies behind a character, so even a width of 0 makes progress.
            const char* end = FindBreakBack(lineStart, at);
            return end ? end + 1 : next;
        }
        at = next;
    }
    // The rest up to the new line or the end of the text fits.
    return lineStart + strcspn(lineStart, "\n");
}
}

int32_t GetCharWidth(const T_FONT* font, uint16_t code)
{
    // A character without a glyph has the width of the question mark, if the font has one. The
    // extra pixel of bold type is left to the callers.
    return code ? cFontMetrics(font, 0, _FontBase.scale).Width(GlyphOf(font, code), code) : 0;
}

int32_t GetActiveCharWidth(uint16_t code)
{
    const T_FONT* font = _FontBase.activeFont;
    return font ? GetCharWidth(font, code) + (font->style & FONT_BOLD ? 1 : 0) : 0;
}

uint16_t GetFontHeight(const T_FONT* font)
{
    return font ? static_cast<uint16_t>(cFontMetrics(font, 0, _FontBase.scale).LineHeight()) : HEIGHT_WITHOUT_FONT;
}

uint16_t GetActiveFontHeight()
{
    return GetFontHeight(_FontBase.activeFont);
}

uint16_t GetFontStringWidth(const T_FONT* font, const char* text)
{
    if (!font || !text)
        return 0;
    const cFontMetrics metrics(font, font->style, _FontBase.scale);
    int32_t            width = 0;
    uint16_t           code, next;
    // Reads one character ahead, because kerning depends on the neighbour. The last character sees
    // 0 as its neighbour and gets none.
    for (text = NextCharacter(text, &code); code; code = next)
    {
        text = NextCharacter(text, &next);
        width += metrics.Advance(GlyphOf(font, code), code, next);
    }
    return static_cast<uint16_t>(width);
}

uint16_t GetStringWidth(const char* text)
{
    return GetFontStringWidth(_FontBase.activeFont, text);
}

void GetFormatStringDimensions(const char* text, int16_t size[2], int32_t width, const T_FONT* font)
{
    const T_FONT*  used = font ? font : _FontBase.activeFont;
    const int32_t  extra = used && used->style & FONT_BOLD ? 1 : 0;
    int32_t        lines = 1, lineWidth = 0;
    const char*    lineStart = text;
    uint16_t       code;
    // With no font at all the loop is skipped and the height is that of a single line.
    while (*text && used)
    {
        const char* at = text;
        text = NextCharacter(text, &code);
        lineWidth += code == '\n' ? 0 : GetCharWidth(used, code) + extra;
        if (code != '\n' && lineWidth <= width)
            continue;

        // A space that ends a line begins the next one.
        if (code != '\n')
        {
            // The break is sought behind the line's first character. A space that begins this line
            // is therefore not found again, which would repeat the same line forever. Without a
            // break the text goes on behind the character that was too wide.
            if (const char* end = FindBreakBack(lineStart, at))
                text = *end == ' ' ? end : end + 1;
        }
        lineStart = text;
        lineWidth = 0;
        ++lines;
    }
    // The width comes back as given, not as that of the longest line.
    size[0] = static_cast<int16_t>(width);
    size[1] = static_cast<int16_t>(GetFontHeight(used) * lines);
}

void PrintBlock(const char* text, int32_t x, int32_t y, int32_t width, bool centre)
{
    const int32_t lineHeight = GetActiveFontHeight();
    while (true)
    {
        const char* end = FindLineEnd(text, width);
        PrintLine(text, end, x, y, width, centre);
        // Tested after printing, so an empty text, or one that ends with a new line, still prints
        // an empty last line.
        if (!*end)
            return;
        // A new line is stepped over; at a wrap the next line starts right at the end of this one.
        text = *end == '\n' ? end + 1 : end;
        y += lineHeight;
    }
}

int32_t TabStop(int32_t x)
{
    // With the origin at 10, x 30 goes to 42. An x already on a stop, such as 26, moves on to the
    // next, also 42.
    return NextTabStop(x, _FontBase.originX);
}
