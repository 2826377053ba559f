// The pictures of the interface's banks.
#pragma once

#include <vector>

#include "canvas.h"

struct T_PICTURE
{
    void (*draw)(cCanvas& canvas);
    int16_t hotX, hotY;         // pixels
};

extern const std::vector<T_PICTURE> InterfaceIcons;     // "IntuitionIcons"
extern const std::vector<T_PICTURE> MousePointers;      // "MousePointers"
