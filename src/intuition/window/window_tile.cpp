// Arranging all movable windows: side by side or one behind the other.
#include "intuition/parts/title_bar.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"

static bool TakesPart(const t_Window* window)
{
    // Used both for counting and for placing, so that the grid has a cell for each window that is
    // placed.
    return (window->flags & WF_MOVE) && !(window->flags & WF_DEPENDANT) && !(window->state & (WINDOW_MAXIMISED | WINDOW_HIDDEN));
}

static void PlaceInCell(t_Window* window, int32_t x, int32_t y, int32_t w, int32_t h)
{
    // A window of fixed size keeps its size and only starts at the cell's corner, so it may reach
    // into the next cell.
    T_RPOS cell = {static_cast<int16_t>(x), static_cast<int16_t>(y), window->rect.w, window->rect.h};
    if (window->flags & WF_RESIZE)
    {
        cell.w = static_cast<int16_t>(w);
        cell.h = static_cast<int16_t>(h);
    }
    ResizeWindow(window, &cell);
}

// Lines are rows, or columns with the roles of width and height exchanged. The longer lines come first.
static void TileInLines(t_List* windows, const T_RPOS* area, int32_t count, bool rows)
{
    // Ten windows give 10 / 4 + 1 = 3 lines, the first with (10 + 2) / 3 = 4 cells.
    const int32_t lines     = count / 4 + 1;
    int32_t       remaining = count;
    int32_t       line      = 0;
    int32_t       cell      = 0;
    int32_t       inLine    = (count + lines - 1) / lines;
    for (t_Window* window : LiveNodesBackwards<t_Window>(*windows))
    {
        if (!TakesPart(window))
            continue;
        const int32_t along  = (rows ? area->w : area->h) / inLine;
        const int32_t across = (rows ? area->h : area->w) / lines;
        if (rows)
            PlaceInCell(window, area->x + along * cell, area->y + across * line, along, across);
        else
            PlaceInCell(window, area->x + across * line, area->y + along * cell, across, along);

        // A window that was opened by one of these messages stays where it is.
        if (--remaining == 0)
            return;
        if (++cell < inLine)
            continue;
        cell = 0;
        ++line;
        // Spreads the rest over the lines left, rounded up: after 4 of 10, 6 windows on 2 lines
        // give 3 each. The last line takes all that remain, so the return above comes before the
        // divisor can reach 0.
        inLine = (remaining + lines - line - 1) / (lines - line);
    }
}

static void Cascade(t_List* windows, const T_RPOS* area)
{
    constexpr int32_t STEP_X = 12;

    const int32_t w = area->w * 3 / 4;
    const int32_t h = area->h * 3 / 4;
    int32_t       x = area->x;
    int32_t       y = area->y;
    // From the back to the front, so that each window lies over the one placed before it.
    for (t_Window* window : LiveNodesBackwards<t_Window>(*windows))
    {
        if (!TakesPart(window))
            continue;
        PlaceInCell(window, x, y, w, h);

        const T_TITLEBAR_HANDLER* title = FindTitleBar(window);
        x += STEP_X;
        y += (title ? title->height : STEP_X) + window->borderWidth;
        // Each direction starts over by itself. In an area 800 wide from 0, w is 600: x runs up to
        // 192, and the next step, 204, goes back to 0.
        if (x + w > area->x + area->w)
            x = area->x;
        if (y + h > area->y + area->h)
            y = area->y;
    }
}

void TileAllWindows(t_List* windows, const T_RPOS* area, uint32_t mode)
{
    int32_t count = 0;
    for (const t_Window* window : NodesOf<t_Window>(*windows))
        count += TakesPart(window);
    if (count == 0)
        return;
    // Any mode besides TILE_CASCADE and TILE_ROWS gives columns.
    if (mode == TILE_CASCADE)
        Cascade(windows, area);
    else
        TileInLines(windows, area, count, mode == TILE_ROWS);
}
