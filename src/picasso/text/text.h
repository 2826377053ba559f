// Text output in the manner of a console: a position, a colour, an active font and Print.
// Texts are UTF-8. Sizes are in pixels and include the font scale.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/table.h"
#include "picasso/text/font.h"

// A text that waits for the flush.
struct T_TEXT_ENTRY
{
    int16_t     clipX0, clipY0, clipX1, clipY1;
    const char* text;           // in the text store
    T_FONT*     font;
    int16_t     x, y;
    int16_t     originX, originY;
    uint16_t    style;
    float       scale;
    uint32_t    background;
    uint32_t    colour;
    void    (*draw)(T_TEXT_ENTRY* entry);   // leaves the position behind the text
};

struct T_FONT_BASE
{
    t_List                   fonts;             // the resource list "Fonts"
    T_TABLE_OF<T_TEXT_ENTRY> entries;
    char*                    textStore;         // the characters of all buffered texts
    uint32_t                 textStoreSize;     // bytes
    uint32_t                 textStoreUsed;
    T_FONT*                  activeFont;        // set by whoever chooses the font; null draws nothing
    char*                    formatBuffer;      // 64 KB
    int16_t                  originX, originY;  // where a new line starts
    int16_t                  x, y;              // where the next text starts
    float                    scale;
    uint16_t                 mode;              // 1 queue the letters at once, 0 keep the text until the flush
    uint32_t                 colour;            // 0x00RRGGBB
    uint32_t                 alpha;             // in the top byte
    uint32_t                 background;
    uint32_t                 drawingMode;
};
extern T_FONT_BASE _FontBase;

void InitFonts();         // deleting the font resource handler frees it all

// --- Position, colour and style
void    SetConsoleXY(int32_t x, int32_t y);     // also where new lines start
void    GetConsoleXY(int16_t* x, int16_t* y);
void    MoveConsoleXY(int32_t dx, int32_t dy);  // times the font scale
void    SetConsoleColour(uint32_t colour);
void    SetFontTransparency(uint8_t alpha);
void    ClearFontBackground();
T_FONT* SetFontStyle(uint16_t style);           // of the active font, which is returned
void    SetFontScale(float scale);
void    SetFontMode(uint16_t mode);

// --- Output
void Print(const char* format, ...) __attribute__((format(printf, 1, 2)));
void PrintBlock(const char* text, int32_t x, int32_t y, int32_t width, bool centre);    // wrapped at spaces and full stops
void PrepareTextBuffer();
void FlushTextBuffer();

// --- Measures
int32_t  GetCharWidth(const T_FONT* font, uint16_t code);
int32_t  GetActiveCharWidth(uint16_t code);
uint16_t GetFontHeight(const T_FONT* font);
uint16_t GetActiveFontHeight();
uint16_t GetFontStringWidth(const T_FONT* font, const char* text);
uint16_t GetStringWidth(const char* text);
void     GetFormatStringDimensions(const char* text, int16_t size[2], int32_t width, const T_FONT* font = nullptr);    // wrapped at spaces
int32_t  TabStop(int32_t x);                    // every 16 pixels from the origin
