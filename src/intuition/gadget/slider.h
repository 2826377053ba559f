// Sliders: a knob on a track sets a whole number in steps.
#pragma once

#include "intuition/gadget/gadget.h"
#include "intuition/input/keyboard.h"

enum T_SLIDER_STATE : int32_t
{
    SLIDER_DRAGGED = 0x1,
    SLIDER_UP      = 0x2,
    SLIDER_DOWN    = 0x4,
};

struct T_SLIDER
{
    T_KEY_REPEAT    repeat;
    int32_t         min, max;
    int32_t         step;
    int32_t         value;
    int32_t         state;                      // T_SLIDER_STATE
    uint16_t        trackHeight, trackWidth;    // pixels, as all that follow
    int16_t         knobHeight, knobWidth;
    int16_t         knobX, knobY;               // on the screen, when drawn last
    int16_t         grabOffset;                 // pointer minus knob start, at the press
    t_GadgetDisplay after;
};

t_Node* InitSlider(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
void    CopySliderInit(const t_gadget* gadget, T_GADGETOBJECTINIT* init);      // for a duplicate; leaves other types alone

inline T_SLIDER* SliderOf(const t_gadget* gadget)
{
    return static_cast<T_SLIDER*>(gadget->data);
}
