// Text and surfaces in the game's style. All is buffered with the textures, so what is drawn later lies above.
#pragma once

#include <cstdint>
#include <string>

#include "exec/core/types.h"

struct T_FONT;
struct T_TEXTURE_BANK;
struct t_gadget;
struct t_Window;

enum T_TEXT_ALIGNMENT : uint8_t
{
    TEXT_AT_LEFT,
    TEXT_AT_CENTRE,
    TEXT_AT_RIGHT,
};

struct T_TEXT_STYLE
{
    T_FONT*          font;
    uint32_t         colour;            // with its alpha
    T_TEXT_ALIGNMENT alignment = TEXT_AT_LEFT;
    bool             shadow    = false; // over a scene
};

constexpr uint32_t WithAlpha(uint32_t colour, float opacity)
{
    return (colour & 0x00FFFFFF) | static_cast<uint32_t>(static_cast<float>(colour >> 24) * opacity) << 24;
}

// The game's texts fit its pages: they don't grow with the size that is chosen for the desktop's.
void    Game_UseText(T_FONT* font, uint32_t colour);    // for Print
int32_t Game_TextWidth(const T_FONT* font, const char* text);

// One line, centred between the top and the bottom of the box. A text that is too wide is set smaller, and at last cut with "…".
void Game_DrawText(const T_RPOS& box, const char* text, const T_TEXT_STYLE& style);
void Game_DrawLabel(const T_RPOS& box, const std::string& label, const T_TEXT_STYLE& style);    // two small lines before it is cut

// From the top of the box, broken at spaces. Both return the height in pixels.
int32_t Game_DrawParagraph(const T_RPOS& box, const char* text, const T_TEXT_STYLE& style);
int32_t Game_ParagraphHeight(int32_t width, const char* text, T_FONT* font);

void Game_FillRect(const T_RPOS& rect, uint32_t colour);        // unlike DrawRectangle it lies below text when it is translucent

// A button that shows a picture of the bank, tinted. It reports ACT_LMOUSE_UP with the item; gadget->icon is the picture.
t_gadget* NewIconGadget(t_Window* window, T_TEXTURE_BANK* icons, int32_t x, int32_t y, int32_t width, int32_t height, uint32_t item,
                        uint16_t picture);
