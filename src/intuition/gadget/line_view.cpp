/*
 * Does the scrolling arithmetic for rows of equal height and lays out the two bars around them.
 * Whatever moves the first visible line ends in KeepTopInRange, so a list that has shrunk or a
 * view that has grown corrects itself at the next layout. ShowLineBars returns the area that is
 * left for the rows.
 */
#include "intuition/gadget/line_view.h"

#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/intuition_base.h"
#include "picasso/draw/draw.h"

int32_t KeepTopInRange(int32_t top, int32_t count, int32_t visibleLines)
{
    // The lower limit comes last: 3 lines in a view of 10 would give -7 and become 0. With 20
    // lines and 8 visible, top is at most 12.
    return std::max(std::min(top, count - visibleLines), 0);
}

bool TurnLineWheel(int32_t* top, int32_t count, int32_t visibleLines, const T_MOUSE_MSG* message)
{
    if (count <= visibleLines)
        return false;
    *top = KeepTopInRange(*top + (message->action == ACT_WHEEL_UP ? -1 : 1), count, visibleLines);
    return true;
}

int32_t TopToShowLine(int32_t line, int32_t top, int32_t count, int32_t visibleLines)
{
    const int32_t margin = visibleLines / 2;
    if (line >= top + visibleLines)
        top = line - visibleLines + margin;
    else if (line < top)
        top = line - margin;
    return KeepTopInRange(top, count, visibleLines);
}

T_LINE_VIEW ShowLineBars(t_Window* window, const t_gadget* gadget, t_gadget* vertical, t_gadget* horizontal,
                         int32_t lineHeight, int32_t count, int32_t width, int32_t* top)
{
    constexpr int32_t MARGIN = 1;

    const T_RPOS& r         = gadget->screen;
    const int32_t thickness = _IntBase.prefs.scrollBarWidth;
    const int32_t innerW    = r.w - 2 * MARGIN;
    const int32_t innerH    = r.h - 2 * MARGIN;

    // One bar takes room that may make the other necessary.
    const auto overflows = [&](bool across) { return count * lineHeight > innerH - (across ? thickness : 0); };
    const bool across    = width > innerW - (overflows(false) ? thickness : 0);
    const bool down      = overflows(across);

    const int32_t areaW = std::max(innerW - (down ? thickness : 0), 0);
    const int32_t areaH = std::max(innerH - (across ? thickness : 0), 0);
    // Even a gadget too low for one line reports one.
    T_LINE_VIEW   view  = {.lines = std::max(areaH / lineHeight, 1), .lineHeight = lineHeight};
    view.area           = AreaAt(r.x + MARGIN, r.y + MARGIN, areaW, areaH);
    *top                = KeepTopInRange(*top, count, view.lines);

    const T_RPOS beside = AreaAt(view.area.x + areaW, r.y, thickness, r.h - (across ? thickness : 0));
    const T_RPOS below  = AreaAt(r.x, view.area.y + areaH, r.w - (down ? thickness : 0), thickness);
    SetScrollBar(vertical, *top, count, view.lines);
    // When the horizontal bar is not needed its position returns to 0, or the text would stay
    // shifted.
    SetScrollBar(horizontal, across ? ScrollBarOf(horizontal)->position : 0, width, areaW);
    // Neither bar covers the corner where they meet.
    if (across && down)
        DrawRectangle(beside.x, below.y, thickness, thickness, SchemeColour(COLOUR_SYSTEM_AREA));
    ShowOwnScrollBar(window, vertical, down ? &beside : nullptr);
    ShowOwnScrollBar(window, horizontal, across ? &below : nullptr);
    return view;
}
