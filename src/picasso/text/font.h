// Fonts: a sheet of glyphs with their metrics and kerning pairs.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/resource/resource.h"

struct T_TEXTURE;

struct T_KERNING_PAIR : t_sNode
{
    uint16_t first;
    uint16_t second;
    int16_t  amount;        // pixels
};

struct T_GLYPH
{
    float           u, v;               // top-left corner on the sheet, 0 to 1
    float           du, dv;             // size on the sheet
    int16_t         xOffset, yOffset;   // pixels from the text position
    uint16_t        width, height;      // pixels
    int16_t         advance;            // pixels
    uint16_t        present;
    T_KERNING_PAIR* kerning;            // first pair that begins with this character, or null
    uint64_t        kerningSeconds;     // bit n: a pair's second character ends in the six bits n
};

enum T_FONT_STYLE : uint16_t
{
    FONT_BOLD   = 1,        // one pixel wider
    FONT_ITALIC = 2,
};

struct T_FONT : T_RESOURCE
{
    T_GLYPH*   pages[256];      // 256 glyphs each, or null; by the high byte of the code
    t_sList    kerningPairs;    // sorted by first character
    T_TEXTURE* texture;
    void*      spare;           // freed with the font
    float      textureScale;    // line height / sheet height
    uint8_t    spaceWidth;      // pixels, as the next three
    uint8_t    base;
    uint8_t    lineHeight;
    int8_t     spacing;         // added to every character
    uint16_t   style;           // T_FONT_STYLE
};

T_FONT*        LoadFont(const char* path);          // null when the file or its glyph sheet is missing or damaged
bool           SaveFont(const T_FONT* font);        // never over a font file that LoadFont reads
void           FreeFont(T_FONT* font);
const T_GLYPH* GetGlyph(const T_FONT* font, uint16_t code);     // '?' for a missing one, never null
int32_t        GetKerning(const T_FONT* font, uint16_t code, uint16_t next);
T_KERNING_PAIR* AddKerningPair(t_sList* list, uint16_t first, uint16_t second, int16_t amount);

uintptr_t GetThirdWord(const void* record);         // a resource's name pointer, as a sort key
