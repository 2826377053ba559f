// What windows see of each other: recomputed when one of them was opened, closed, moved or raised.
#include <utility>

#include "exec/Platform/time.h"
#include "exec/exec_base.h"
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"
#include "picasso/images/bitmap.h"

// Works out which rectangles of each window remain visible and splits its user area into pieces
// for picture, texture and plain colour. LayoutWindows walks each list from the back; a window's
// visible pieces are computed before its children, which depend on its covered state, and its
// background after the children and parts have had their turn. The resulting tables stay in the
// window, where the drawing pass reads them until the next layout.
static T_TIMEUNIT s_layoutTime;

void AddLayoutTime()
{
    constexpr const char* NAME = "Window reconstruct";
    // Looked up by name first, so repeated calls add the entry once.
    if (!FindNode(_ExecBase.userTimes.head, NAME))
        AddUserTimeObject(&s_layoutTime.elapsed, NAME);
}

// --- Visible pieces

void ClipToParents(const t_Window* window, T_RPOS* rect)
{
    // Climbs only as long as the window is confined to its parent. The rectangle may end up empty,
    // which callers have to expect.
    for (; IsInParent(window); window = window->parent)
        IntersectRectangles(rect, &window->parent->user, rect);
}

static void SubtractWindow(T_TABLE* visible, const t_Window* window)
{
    if (window->state & WINDOW_HIDDEN)
        return;
    // A see-through window hides nothing itself, but its children are still subtracted below. A
    // hidden one returned before this and takes its children with it.
    if (!(window->flags & WF_SEETHROUGH))
    {
        T_RPOS rect = window->rect;
        ClipToParents(window, &rect);
        SubtractFromRegions(visible, &rect);
    }
    for (const t_Window* child : window->children)
        SubtractWindow(visible, child);
}

static void SubtractWindowsInFront(T_TABLE* visible, const t_Window* window)
{
    // First the neighbours in front of the window, then those in front of its parent, and so on up
    // to the top. The window's own children aren't subtracted, as they are drawn over it later. A
    // node without a predecessor is the list's head, not a window, and ends the inner loop.
    for (; window; window = window->parent)
        for (const t_Node* front = window->pred; front->pred && visible->count > 0; front = front->pred)
            SubtractWindow(visible, static_cast<const t_Window*>(front));
}

void GetVisiblePieces(const t_Window* window, const T_RPOS* area, T_TABLE* pieces)
{
    IntersectRegions(&window->visible, area, pieces);
}

static void ComputeVisible(t_Window* window)
{
    EmptyTable(&window->visible);
    window->state &= ~uint32_t{WINDOW_COVERED};
    // Reads the parent's state from this same layout, which is why LayoutWindow has to finish the
    // parent before its children.
    const bool parentCovered = IsInParent(window) && (window->parent->state & WINDOW_COVERED);
    if (!parentCovered && !(window->state & WINDOW_HIDDEN))
    {
        T_RPOS rect = window->rect;
        ClipToParents(window, &rect);
        ClipRectangleToScreen(&rect);
        if (rect.w > 0 && rect.h > 0)
            AddRegion(&window->visible, &rect);
        SubtractWindowsInFront(&window->visible, window);
    }
    // Hidden, outside the screen or wholly behind others all end the same way: no pieces left,
    // hence covered.
    if (window->visible.count == 0)
        window->state |= WINDOW_COVERED;
}

// --- Background

static T_RPOS ImageRect(const t_Window* window)
{
    const T_RPOS& user = window->user;
    const int32_t w    = window->bitmap->raster.width;
    const int32_t h    = window->bitmap->raster.height;
    if (window->imageAlignment == ALIGN_OFFSET)
        return {static_cast<int16_t>(user.x + window->imageX), static_cast<int16_t>(user.y + window->imageY),
                static_cast<int16_t>(w), static_cast<int16_t>(h)};

    // Three columns and three rows: start, middle, end.
    const int32_t column = window->imageAlignment % 3;
    // Alignment 5 gives column 2 and row 1, the right edge at middle height. With a user area at x
    // 10, 300 wide, and a picture 100 wide, x becomes 10 + 200 * 2 / 2 = 210. A picture larger
    // than the area gets a start before it, and ComputeBackground cuts off the excess.
    const int32_t row    = window->imageAlignment / 3;
    return {static_cast<int16_t>(user.x + (user.w - w) * column / 2), static_cast<int16_t>(user.y + (user.h - h) * row / 2),
            static_cast<int16_t>(w), static_cast<int16_t>(h)};
}

void GetWindowImagePosition(const t_Window* window, int32_t* x, int32_t* y)
{
    const T_RPOS rect = ImageRect(window);
    *x                = rect.x;
    *y                = rect.y;
}

static void ComputeBackground(t_Window* window)
{
    GetVisiblePieces(window, &window->user, &window->fill);
    EmptyTable(&window->imagePieces);
    EmptyTable(&window->texturePieces);

    T_RPOS image;
    if (window->bitmap)
    {
        const T_RPOS rect = ImageRect(window);
        IntersectRectangles(&rect, &window->user, &image);
        GetVisiblePieces(window, &image, &window->imagePieces);
        SubtractFromRegions(&window->fill, &image);
    }
    if (window->texture)
    {
        // The texture takes over everything the picture left, and the emptied table keeps the
        // plain colour from being drawn beneath it.
        CopyTable(&window->fill, &window->texturePieces);
        EmptyTable(&window->fill);
    }
    for (const T_RPOS& area : window->solid)
        SubtractFromRegions(&window->fill, &area);
}

// --- The pass

static void LayoutList(t_List* windows);

static void LayoutWindow(t_Window* window)
{
    window->state &= ~uint32_t{WINDOW_REBUILT};
    // Both tables are filled afresh during a layout; without emptying them, entries from the
    // previous one would pile up.
    EmptyTable(&window->pointerZones);
    EmptyTable(&window->solid);
    ComputeVisible(window);
    LayoutList(&window->children);
    // A covered window keeps its old background tables. They do no harm, as DrawWindow doesn't
    // draw its contents in this state.
    if (window->state & WINDOW_COVERED)
        return;
    SendToHandlers(&window->parts, COMMAND_LAYOUT, nullptr);
    ComputeBackground(window);
}

static void LayoutList(t_List* windows)
{
    for (t_Window* window : LiveNodesBackwards<t_Window>(*windows))
        LayoutWindow(window);
}

void LayoutWindows(T_WINDOW_HANDLER* handler)
{
    StartTimeUnit(&s_layoutTime);
    // Cleared before the walk, so that a request made during it can be noticed afterwards. The
    // walk is repeated once at most; a request from the second one stays set for a later rebuild.
    handler->layoutNeeded = false;
    LayoutList(&handler->windows);

    // The task bar returns to the front when its turn comes, and the windows that it passes are missed.
    if (std::exchange(handler->layoutNeeded, false))
        LayoutList(&handler->windows);
    StopTimeUnit(&s_layoutTime);
}
