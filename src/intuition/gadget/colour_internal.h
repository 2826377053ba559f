// What drawing and changing of colour gadgets share.
#pragma once

#include "intuition/gadget/colour_gadget.h"

inline T_COLOUR_GADGET* ColourGadgetOf(const t_gadget* gadget)
{
    return static_cast<T_COLOUR_GADGET*>(gadget->data);
}

// The two channels that a box shows, besides the one that it keeps fixed.
struct T_COLOUR_PLANE
{
    uint16_t across, up;
};
T_COLOUR_PLANE PlaneOf(uint16_t fixedChannel);
float          HighestValue(uint16_t channel);
void           SetChannel(T_RGBA* rgb, T_HSIA* hsi, uint16_t channel, float value);

uint32_t ShownColour(const t_gadget* gadget);       // opaque
bool     IsColourGadget(const t_gadget* gadget);
bool     IsColourFlat(const t_gadget* gadget);
bool     IsColourBar(const t_gadget* gadget);
void     FreeColourGadget(t_Window* window, t_gadget* gadget);
uint32_t ControlColour(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);
