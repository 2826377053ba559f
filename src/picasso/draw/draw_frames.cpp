// Boxes and the frames of the interface, made of lines.
#include <algorithm>

#include "picasso/draw/draw.h"
#include "picasso/raster/colour.h"

namespace
{
constexpr uint8_t LIGHT_EDGE_DARKER = 10;

// Runs of three pixels and gaps of one, as lines leave out their last pixel. The phase shifts them.
template <class Segment>
void DrawDottedLine(int32_t start, int32_t length, int32_t phase, Segment draw)
{
    // With start 0, length 20 and phase 2 the first piece covers pixels -1 and 0, the loop draws 2
    // to 4, 6 to 8, 10 to 12 and 14 to 16, and the last call draws 18 and 19.
    constexpr int32_t PERIOD = 4;
    int32_t           first = std::min(phase, length);
    if (first > PERIOD)
        first -= PERIOD + ((first - PERIOD - 1) & ~(PERIOD - 1));
    // When less than a period remains, the step is that remainder, so the loop is passed over and
    // the last call draws it all. This also keeps a step of 0 from looping.
    const int32_t step = length < first + PERIOD ? length - first : PERIOD;

    draw(start - 1, start + first - 1);
    int32_t offset = first;
    for (; offset < length - step; offset += step)
        draw(start + offset, start + offset + step - 1);
    draw(start + offset, start + length);
}
}

// The far edges belong to the box: a width of 10 covers 11 columns. The added 1 makes up for the
// pixel that lines leave out.
void DrawOutLineBox(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour)
{
    DrawLine(x, y, x + w + 1, y, colour);
    DrawLine(x, y + h, x, y, colour);
    DrawLine(x + w, y + h, x + w, y, colour);
    DrawLine(x, y + h, x + w + 1, y + h, colour);
}

// Raising the phase by one moves the gaps one pixel right or down, and phase 4 has them where
// phase 0 does.
void DrawDottedBox(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour, uint32_t phase)
{
    for (int32_t lineY : {y, y + h})
        DrawDottedLine(x, w, int32_t(phase), [=](int32_t from, int32_t to) { DrawLine(from, lineY, to, lineY, colour); });
    for (int32_t lineX : {x, x + w})
        DrawDottedLine(y, h, int32_t(phase), [=](int32_t from, int32_t to) { DrawLine(lineX, from, lineX, to, colour); });
}

void DrawWorkBorder(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t light, uint32_t shade)
{
    DrawWorkBorderSides(x, y, w, h, light, shade, BORDER_TOP | BORDER_LEFT | BORDER_RIGHT | BORDER_BOTTOM);
}

// The outer lines run so that each starts on the corner another leaves out: right ends above the
// bottom corner where the bottom line starts, and the left line starts where that one stops.
// Turning one round would open a corner.
void DrawWorkBorderSides(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t light, uint32_t shade, uint32_t sides)
{
    const int32_t  x1 = x + w, y1 = y + h;
    const uint32_t edge = DarkenColour(light, LIGHT_EDGE_DARKER);
    if (sides & BORDER_RIGHT)
    {
        DrawLine(x1, y, x1, y1, COLOUR_BLACK);
        DrawLine(x1 - 1, y + 1, x1 - 1, y1, shade);
    }
    if (sides & BORDER_TOP)
        DrawLine(x, y, x1, y, edge);
    if (sides & BORDER_LEFT)
        DrawLine(x, y1, x, y, edge);
    if (sides & BORDER_BOTTOM)
    {
        DrawLine(x1, y1, x, y1, COLOUR_BLACK);
        DrawLine(x1 - 1, y1 - 1, x + 1, y1 - 1, shade);
    }
}

void DrawInverseWorkBorder(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t light, uint32_t shade)
{
    const int32_t x1 = x + w, y1 = y + h;
    DrawLine(x1, y, x1, y1, shade);
    DrawLine(x, y, x1, y, COLOUR_BLACK);
    DrawLine(x, y + 1, x1 - 1, y + 1, light);
    // Drawn after the light row, whose first pixel lies in this column and has to end up black.
    DrawLine(x, y1, x, y, COLOUR_BLACK);
    DrawLine(x + 1, y1 - 1, x + 1, y, light);
    DrawLine(x1, y1, x, y1, shade);
}

void DrawFlatWorkBorder(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t light, uint32_t shade)
{
    const int32_t x1 = x + w, y1 = y + h;
    DrawLine(x, y, x1, y, shade);
    DrawLine(x, y, x, y1, shade);
    DrawLine(x, y1, x1, y1, light);
    // The right edge lies one column inside x1, where the top and bottom lines end, and covers the
    // last pixel of the top line.
    DrawLine(x1 - 1, y, x1 - 1, y1, light);
}
