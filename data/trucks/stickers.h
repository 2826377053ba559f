// What players put on their trucks.
#pragma once

#include "painting.h"

struct T_NAMED_PAINTING
{
    std::string name;
    cPainting   painting;
};

std::vector<T_NAMED_PAINTING> PaintStickers();      // with a clear border; the white ones can be tinted
std::vector<T_NAMED_PAINTING> PaintGrains();        // grey, and they repeat
