// The mouse pointers, each with the point that clicks.
#pragma once

#include "picture.h"

struct T_POINTER
{
    cPicture picture;
    int16_t  hotX, hotY;        // pixels
};

T_POINTER ArrowPointer();
T_POINTER ResizePointer(float degrees);     // 0 across, 90 up and down
T_POINTER TextPointer();
T_POINTER BlockedPointer();
T_POINTER PointMark();
T_POINTER MovePointer();
T_POINTER RefusedPointer();
T_POINTER PickPointer();
T_POINTER ColumnPointer();
T_POINTER HandPointer();
T_POINTER ColourMark();
