// Swatches, bars and boxes that edit one colour of the application, kept as RGB and as HSI.
#pragma once

#include "intuition/gadget/gadget.h"

struct T_HSIA;
struct T_RGBA;

enum T_COLOUR_CHANNEL : uint16_t
{
    CHANNEL_RED, CHANNEL_GREEN, CHANNEL_BLUE, CHANNEL_HUE, CHANNEL_SATURATION, CHANNEL_INTENSITY,
};

enum T_COLOUR_GADGET_FLAGS : uint16_t
{
    COLOUR_DRAGGED     = 0x1,
    COLOUR_SHOW_ACTUAL = 0x2,           // a box shows its fixed saturation or intensity as it is, not at 255
};

// The init record's type data points at one of these; it is copied.
struct T_COLOUR_GADGET
{
    T_RGBA*   rgb;                      // the application's, as all three
    T_HSIA*   hsi;
    uint32_t* packed;                   // may be null
    uint16_t  channel;                  // T_COLOUR_CHANNEL: the bar's own, or the one that a box keeps fixed
    uint16_t  flags;                    // T_COLOUR_GADGET_FLAGS
};

t_Node* InitColourFlat(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
t_Node* InitColourBar(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
t_Node* InitColourBox(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
void    CopyColourInit(const t_gadget* gadget, T_GADGETOBJECTINIT* init);      // for a duplicate; leaves other types alone

// --- A colour that the pointer carries
void DrawDraggedColour(uint32_t colour, int32_t w, int32_t h);
void DropColour(T_RGBA* rgb, const T_HSIA* hsi, int16_t x, int16_t y);     // on the colour gadget at that point, else on the window
