// Lines of equal height behind two scroll bars that show when they are needed: what list boxes and trees share.
#pragma once

#include "intuition/gadget/gadget.h"

struct T_LINE_VIEW
{
    T_RPOS  area;           // for the lines, on the screen
    int32_t lines;          // whole ones that fit
    int32_t lineHeight;     // pixels
};

// Places and draws the bars for that many lines of that width; top is the first visible one and is kept in range.
T_LINE_VIEW ShowLineBars(t_Window* window, const t_gadget* gadget, t_gadget* vertical, t_gadget* horizontal,
                         int32_t lineHeight, int32_t count, int32_t width, int32_t* top);

int32_t KeepTopInRange(int32_t top, int32_t count, int32_t visibleLines);

// False when all lines are visible anyway.
bool TurnLineWheel(int32_t* top, int32_t count, int32_t visibleLines, const T_MOUSE_MSG* message);

// The first visible line that keeps a line in view. A line out of view comes into its middle.
int32_t TopToShowLine(int32_t line, int32_t top, int32_t count, int32_t visibleLines);
