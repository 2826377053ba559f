// A text as a row of characters: the one place that knows how far each moves the position.
#pragma once

#include "exec/core/utf8.h"
#include "picasso/text/font_internal.h"
#include "picasso/text/text.h"

constexpr int32_t TAB_WIDTH = 16;       // pixels

// Metrics of a font at a scale and in a style.
class cFontMetrics
{
public:
    cFontMetrics(const T_FONT* font, uint16_t style, float scale) : m_font(font), m_scale(scale), m_bold(style & FONT_BOLD ? 1 : 0) {}

    int32_t LineHeight() const { return int32_t(m_font->lineHeight * m_scale); }

    // From this character to the next, the extra pixel of bold ones included.
    int32_t Advance(const T_GLYPH* glyph, uint16_t code, uint16_t next) const
    {
        return Width(glyph, code) + m_bold + int32_t(m_scale * FindKerning(glyph, code, next));
    }

    int32_t Width(const T_GLYPH* glyph, uint16_t code) const
    {
        return int32_t(m_scale * (m_font->spacing + (code == ' ' ? m_font->spaceWidth : glyph->advance)));
    }

private:
    const T_FONT* m_font;
    float         m_scale;
    int32_t       m_bold;
};

inline const char* NextCharacter(const char* text, uint16_t* code)
{
    const auto lead = static_cast<uint8_t>(*text);
    if (lead >= 0x80)
        return Utf8Decode(text, code);
    *code = lead;
    return text + 1;
}

inline int32_t NextTabStop(int32_t x, int32_t origin)
{
    return x - (x - origin) % TAB_WIDTH + TAB_WIDTH;
}

// Visits the characters that show and moves the entry's position over all of them.
template <class Visit>
void WalkText(T_TEXT_ENTRY* entry, Visit visit)
{
    const cFontMetrics metrics(entry->font, entry->style, entry->scale);
    int32_t            x = entry->x, y = entry->y;
    uint16_t           code, next;
    for (const char* text = NextCharacter(entry->text, &code); code; code = next)
    {
        text = NextCharacter(text, &next);
        switch (code)
        {
        case '\t':
            x = NextTabStop(x, entry->originX);
            break;
        case '\n':
            y += metrics.LineHeight();
            x = entry->originX;
            break;
        case '\r':
            x = entry->originX;
            break;
        default:
            const T_GLYPH* glyph = GlyphOf(entry->font, code);
            if (code != ' ')
                visit(glyph, x, y);
            x += metrics.Advance(glyph, code, next);
            break;
        }
    }
    entry->x = static_cast<int16_t>(x);
    entry->y = static_cast<int16_t>(y);
}

void PrintBMFText(T_TEXT_ENTRY* entry);     // queues the glyphs as textured quads

inline void MeasureText(T_TEXT_ENTRY* entry)
{
    WalkText(entry, [](const T_GLYPH*, int32_t, int32_t) {});
}
