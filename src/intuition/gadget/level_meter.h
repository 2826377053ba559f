// Level meters: a row of bars that shows an array of values.
#pragma once

#include "intuition/gadget/gadget.h"

struct T_VU_METER
{
    void*           source;         // the init record's type data
    t_GadgetRefresh refresh;        // may set values
    t_GadgetDisplay before;         // drawn before the bars
    int32_t         min, max;
    const void*     values;         // int16_t or int32_t, by type
    uint32_t        flags;
    uint16_t        count;
    uint16_t        barWidth;       // pixels
    uint16_t        margin;         // pixels
    uint32_t        barColour;
};

t_Node* InitLevelMeter(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
