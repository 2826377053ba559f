/*
 * Draws the small parts of the interface from the lines, rectangles and triangles of the drawing
 * layer, and keeps no state of its own. Colours come from the caller or, through SchemeColour,
 * from the preferences in _IntBase, which must be filled before. The four arrow buttons share two
 * functions, one for each axis, and both get the face and the shift of a pressed glyph from
 * DrawArrowFace. Texts go to the current console position: DisplayDDText cuts by way of CutText,
 * and DisplayTextDisabled prints the result.
 */
#include "intuition/look/draw.h"

#include <algorithm>
#include <cstdlib>

#include "exec/core/log.h"
#include "exec/core/utf8.h"
#include "intuition/intuition_base.h"
#include "picasso/draw/draw.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"
#include "picasso/texture/texture.h"

// --- Colours

uint32_t ContrastColourH(uint32_t colour)
{
    // The alpha is inverted along with the rest: 0xFF000000 becomes 0x00FFFFFF.
    return ~colour;
}

// The strongest of the three channels, without alpha. Pure blue therefore counts 255, as much as
// white.
static int32_t Intensity(uint32_t colour)
{
    return static_cast<int32_t>(std::max({colour >> 16 & 0xFF, colour >> 8 & 0xFF, colour & 0xFF}));
}

uint32_t ContrastColourI(uint32_t colour, uint32_t reference)
{
    constexpr int32_t ENOUGH = 127;
    // The difference must exceed 127. Against white, 0xFF7F7F7F differs by 128 and stays, while
    // 0xFF808080 differs by exactly 127 and comes back as 0x007F7F7F.
    return abs(Intensity(colour) - Intensity(reference)) > ENOUGH ? colour : ~colour;
}

// --- Lines and boxes

void DrawWorkLine(int32_t x0, int32_t y0, int32_t x1, int32_t y1, uint32_t upper, uint32_t lower)
{
    // A groove of two lines: the colour lower goes to the given coordinates, upper one pixel
    // further down.
    DrawLine(x0, y0, x1, y1, lower);
    DrawLine(x0, y0 + 1, x1, y1 + 1, upper);
}

void DrawWorkLineV(int32_t x0, int32_t y0, int32_t x1, int32_t y1, uint32_t right, uint32_t left)
{
    DrawLine(x0, y0, x1, y1, left);
    DrawLine(x0 + 1, y0, x1 + 1, y1, right);
}

void DrawFillBox(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour)
{
    // The fill goes first, since it covers the pixels on which the border is then drawn.
    DrawRectangle(x, y, w, h, colour);
    DrawWorkBorder(x, y, w, h, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
}

// --- Glyphs

void DrawSubMenuArrow(int32_t x, int32_t y, int32_t size, uint32_t colour)
{
    // Points to the right and is half as wide as it is high: size 8 puts the tip at x + 4, y + 4.
    DrawTriangle(x, y, x + size / 2, y + size / 2, x, y + size, colour);
}

void DrawCheckMark(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour)
{
    // Two strokes, each drawn twice one pixel apart to make them thicker. At 0, 0 with w 9 and h 8
    // the first pair runs (9,0) to (5,8) to (1,4), the second (8,0) to (4,8) to (0,4).
    const int32_t m      = x + (w - 1) / 2;
    const int32_t bottom = y + h;
    const int32_t middle = y + h / 2;
    DrawLine(x + w, y, m + 1, bottom, colour);
    DrawLine(m + 1, bottom, x + 1, middle, colour);
    DrawLine(x + w - 1, y, m, bottom, colour);
    DrawLine(m, bottom, x, middle, colour);
}

static void DrawSignBox(int32_t x, int32_t y, int32_t w, int32_t h)
{
    // Just short of opaque: drawn after the texts and lines that lie below.
    constexpr uint32_t LATER = 0xFEFFFFFF;
    // The mask clears the lowest bit of the alpha, so 0xFF becomes 0xFE and the colour itself is
    // unchanged.
    DrawRectangle(x, y, w, h, SchemeColour(COLOUR_WORK_AREA) & LATER);
    DrawOutLineBox(x, y, w, h, SchemeColour(COLOUR_EDGE_LO) & LATER);
}

void DrawPlus(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour, bool box)
{
    if (w <= 0 || h <= 0)
        return;
    if (box)
        DrawSignBox(x, y, w, h);
    const int32_t cx = x + w / 2;
    const int32_t cy = y + h / 2;
    // The arms stay two pixels or so clear of the box. The horizontal one is never longer than the
    // vertical one, so a narrow box shortens only the horizontal arm.
    const int32_t a  = (h - 4) / 2;
    const int32_t b  = std::min((w - 4) / 2, a);
    DrawLine(cx, cy - a, cx, cy + a + 1, colour);
    DrawLine(cx - b, cy, cx + b + 1, cy, colour);
}

void DrawMinus(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour, bool box)
{
    if (w <= 0 || h <= 0)
        return;
    if (box)
        DrawSignBox(x, y, w, h);
    // From 6 pixels up the bar is 5 long however wide the box is. For w 9 it runs from x + 2 to x
    // + 7, the same as the bar of DrawPlus in a box of 9 by 9.
    const int32_t start  = w >= 6 ? x + w / 2 - 2 : w >= 4 ? x + 2 : x + 1;
    const int32_t length = w >= 6 ? 5 : w >= 4 ? w - 4 : 2;
    DrawLine(start, y + h / 2, start + length, y + h / 2, colour);
}

// --- Arrow buttons

// The face; returns by how much a pressed glyph moves.
static int32_t DrawArrowFace(int32_t x, int32_t y, int32_t w, int32_t h, bool pressed)
{
    const uint32_t light = SchemeColour(COLOUR_EDGE_HI);
    const uint32_t shade = SchemeColour(COLOUR_EDGE_LO);
    DrawRectangle(x, y, w, h, SchemeColour(COLOUR_SYSTEM_AREA));
    // Pressed swaps the two colours as well as the border function.
    if (pressed)
        DrawInverseWorkBorder(x, y, w, h, shade, light);
    else
        DrawWorkBorder(x, y, w, h, light, shade);
    return pressed ? 1 : 0;
}

static void DrawVerticalArrow(int32_t x, int32_t y, int32_t w, int32_t h, bool pressed, bool up)
{
    if (w < 1 || h < 1)
        return;
    const int32_t  shift  = DrawArrowFace(x, y, w, h, pressed);
    const int32_t  room   = std::min(w, h);
    // Half the size of the glyph, taken from the shorter side: 2 below 10 pixels, 5 for 16, and 8
    // from 22 on. The glyph stays centred as the button grows.
    const int32_t  r      = (room < 10 ? 4 : std::min(room - 6, 16)) / 2;
    const int32_t  cx     = x + w / 2 + shift;
    const int32_t  cy     = y + h / 2 + shift;
    const uint32_t colour = SchemeColour(COLOUR_SYSTEM_TEXT);
    if (up)
        DrawTriangle(cx, cy - r, cx - r, cy + r, cx + r, cy + r, colour);
    else
        DrawTriangle(cx - r, cy - r, cx + r, cy - r, cx, cy + r, colour);
}

static void DrawHorizontalArrow(int32_t x, int32_t y, int32_t w, int32_t h, bool pressed, bool left)
{
    if (w < 1 || h < 1)
        return;
    const int32_t shift = DrawArrowFace(x, y, w, h, pressed);

    // The glyph gets a box of at most 16 by 16 inside the button. For a left arrow with w 24 and h
    // 20 it starts at x + 3, y + 2, which puts the tip at x + 3, y + 10 and the flat side at x +
    // 19, from y + 5 to y + 15.
    int32_t boxX = x + (left ? 1 : 2);
    int32_t boxW = w - 4;
    if (w > 16)
    {
        boxX += (w - 4) / 2 - 8;
        boxW = 16;
    }
    int32_t boxY = h >= 17 ? y + h / 2 - 8 : y + 2;
    int32_t boxH = h >= 17 ? 16 : h - 4;
    // Buttons under 4 pixels would give a negative size, which turns the triangle round; 2 pixels,
    // begun one earlier, take its place.
    if (boxW < 0)
    {
        boxW = 2;
        --boxX;
    }
    if (boxH < 0)
    {
        boxH = 2;
        --boxY;
    }
    boxX += shift;
    boxY += shift;

    // A fifth of the height is left free above and below, so the arrow is flatter than its box.
    const int32_t  o      = boxH / 5;
    const int32_t  flat   = left ? boxX + boxW : boxX;
    const int32_t  apex   = left ? boxX : boxX + boxW;
    const uint32_t colour = SchemeColour(COLOUR_SYSTEM_TEXT);
    DrawTriangle(flat, boxY + o, apex, boxY + boxH / 2, flat, boxY + boxH - o, colour);
}

void DrawUpArrow(int32_t x, int32_t y, int32_t w, int32_t h, bool pressed)
{
    DrawVerticalArrow(x, y, w, h, pressed, true);
}

void DrawDownArrow(int32_t x, int32_t y, int32_t w, int32_t h, bool pressed)
{
    DrawVerticalArrow(x, y, w, h, pressed, false);
}

void DrawLeftArrow(int32_t x, int32_t y, int32_t w, int32_t h, bool pressed)
{
    DrawHorizontalArrow(x, y, w, h, pressed, true);
}

void DrawRightArrow(int32_t x, int32_t y, int32_t w, int32_t h, bool pressed)
{
    DrawHorizontalArrow(x, y, w, h, pressed, false);
}

// --- Texts

void DisplayTextDisabled(const char* text, bool disabled)
{
    if (!text)
        return;
    if (disabled)
    {
        // The light copy is printed first, one pixel off, so that the grey one lies on top of it.
        // Printing moves the position, hence the saved x and y. The colour is not put back: after
        // a disabled text the console stays at COLOUR_MENU_TEXTDISABLED.
        int16_t x, y;
        GetConsoleXY(&x, &y);
        MoveConsoleXY(1, 1);
        SetConsoleColour(SchemeColour(COLOUR_MENU_TEXTHI));
        Print("%s", text);
        SetConsoleXY(x, y);
        SetConsoleColour(SchemeColour(COLOUR_MENU_TEXTDISABLED));
    }
    Print("%s", text);
}

// The text as it fits, in a buffer that is good until the thread's next formatted text.
static const char* CutText(const char* text, int32_t width)
{
    constexpr const char* DOTS = "...";

    if (GetStringWidth(text) <= width)
        return text;
    // The dots are counted before any character. With dots 9 wide, characters 10 wide and a width
    // of 50, four characters fit (49) and the fifth (59) ends the loop. When even the dots are too
    // wide, they are returned alone.
    int32_t     used = GetStringWidth(DOTS);
    const char* end  = text;
    while (*end)
    {
        uint16_t    code;
        const char* next = Utf8Decode(end, &code);
        used += GetActiveCharWidth(code);
        if (used > width)
            break;
        // Moves on by whole characters, so the cut never splits a UTF-8 sequence.
        end = next;
    }
    return FormatText("%.*s%s", static_cast<int>(end - text), text, DOTS);
}

void DisplayDDTextDisabled(const char* text, bool disabled, int32_t width)
{
    // Tested here because CutText already reads the text before DisplayTextDisabled could refuse a
    // null.
    if (text)
        DisplayTextDisabled(CutText(text, width), disabled);
}

void DisplayDDText(const char* text, int32_t width)
{
    DisplayDDTextDisabled(text, false, width);
}

// --- Icons

void DrawIconResizeXY(T_TEXTURE_BANK* bank, uint32_t index, int32_t x, int32_t y, int32_t w, int32_t h)
{
    if (!bank || bank->textures.count == 0)
        return;
    T_TEXTURE* icon = SetBankActiveTexture(bank, index);
    // Both sides become divisors, so an icon without a size is left out. A 32 pixel wide icon
    // drawn at w 16 is scaled by 0.5.
    if (icon->width > 0 && icon->height > 0)
        DrawTextureScaledXY(icon, static_cast<float>(x), static_cast<float>(y), static_cast<float>(w) / icon->width,
                            static_cast<float>(h) / icon->height);
}

void DrawIconResize(T_TEXTURE_BANK* bank, uint32_t index, int32_t x, int32_t y, int32_t height)
{
    if (!bank || bank->textures.count == 0)
        return;
    const T_TEXTURE* icon = SetBankActiveTexture(bank, index);
    // The width follows from the proportions, rounded down: a 64 by 32 icon at height 16 becomes
    // 32 wide.
    if (icon->height > 0)
        DrawIconResizeXY(bank, index, x, y, icon->width * height / icon->height, height);
}
