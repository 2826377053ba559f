// What the sources of fonts and text share; inline where it runs for every character.
#pragma once

#include "picasso/text/font.h"

extern const T_GLYPH EMPTY_GLYPH;       // for a font that has not even a question mark

inline T_GLYPH* FindGlyph(const T_FONT* font, uint16_t code)
{
    T_GLYPH* page = font->pages[code >> 8];
    return page && page[code & 0xFF].present ? &page[code & 0xFF] : nullptr;
}

inline const T_GLYPH* GlyphOf(const T_FONT* font, uint16_t code)
{
    if (const T_GLYPH* glyph = FindGlyph(font, code))
        return glyph;
    const T_GLYPH* unknown = FindGlyph(font, '?');
    return unknown ? unknown : &EMPTY_GLYPH;
}

inline int32_t FindKerning(const T_GLYPH* glyph, uint16_t code, uint16_t next)
{
    // Most neighbours are no pair: one bit tells, without a walk along the list.
    if (next == 0 || !(glyph->kerningSeconds >> (next & 63) & 1))
        return 0;
    for (const T_KERNING_PAIR* pair = glyph->kerning; pair->succ && pair->first == code;
         pair = static_cast<const T_KERNING_PAIR*>(pair->succ))
    {
        if (pair->second == next)
            return pair->amount;
    }
    return 0;
}

void ForgetFont(const T_FONT* font);    // about to be freed: its buffered texts go
