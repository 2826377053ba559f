/*
 * Draws a frame around a window and lets the user resize the window by dragging it. The work is
 * split over callbacks: the rebuild step takes the frame's strips off the user area, the layout
 * command collects the visible pieces of each strip, and the drawing step fills those pieces. A
 * press in a zone stores the zone and the pointer's offset in the handler, a held callback then
 * resizes as the pointer moves, and release, loss of context or removal ends it. A zone other than
 * ZONE_NONE marks a resize in progress.
 */
#include "intuition/parts/border.h"

#include <algorithm>

#include "intuition/intuition_base.h"
#include "intuition/parts/title_bar.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "intuition/window/window_pass.h"
#include "picasso/draw/draw.h"

constexpr const char* BORDER_NAME = "Border";

// --- Place and look

static void RebuildBorder(t_Window* window, t_Handler* part, T_RPOS* rect)
{
    // Shrinks the rectangle only on the edges that are present. With width 4 and all four edges,
    // 100 x 80 at (10, 10) becomes 92 x 72 at (14, 14); without the top edge it would be 92 x 76
    // at (14, 10).
    const uint16_t edges = static_cast<T_BORDER_HANDLER*>(part)->edges;
    const int16_t  width = static_cast<int16_t>(window->borderWidth);
    if (!(window->flags & WF_BORDER))
        return;
    if (edges & EDGE_LEFT)
    {
        rect->x += width;
        rect->w -= width;
    }
    if (edges & EDGE_TOP)
    {
        rect->y += width;
        rect->h -= width;
    }
    if (edges & EDGE_RIGHT)
        rect->w -= width;
    if (edges & EDGE_BOTTOM)
        rect->h -= width;
}

// The top and bottom strips own the corners and span the full width, while the side strips fit
// between them, so no pixel is filled twice. A side grows into the corner when the top or bottom
// edge is gone: at height 80 and width 4 it is 72 high with both, 76 with one.
static void LayoutBorder(T_BORDER_HANDLER* border)
{
    const t_Window* window = WindowOf(border);
    const T_RPOS&   r      = window->rect;
    const int16_t   b      = static_cast<int16_t>(window->borderWidth);
    const int16_t   top    = border->edges & EDGE_TOP ? b : 0;
    const int16_t   bottom = border->edges & EDGE_BOTTOM ? b : 0;
    const int16_t   sideY  = static_cast<int16_t>(r.y + top);
    const int16_t   sideH  = static_cast<int16_t>(r.h - top - bottom);

    const struct
    {
        uint16_t edge;
        T_RPOS   area;
        T_TABLE* pieces;
    } sides[] = {
        {EDGE_TOP, {r.x, r.y, r.w, b}, &border->top},
        {EDGE_BOTTOM, {r.x, static_cast<int16_t>(r.y + r.h - b), r.w, b}, &border->bottom},
        {EDGE_LEFT, {r.x, sideY, b, sideH}, &border->left},
        {EDGE_RIGHT, {static_cast<int16_t>(r.x + r.w - b), sideY, b, sideH}, &border->right},
    };
    for (const auto& side : sides)
    {
        // The table of a removed edge is emptied, since DrawBorder fills the four tables without
        // looking at the edges again.
        if (border->edges & side.edge)
            GetVisiblePieces(window, &side.area, side.pieces);
        else
            EmptyTable(side.pieces);
    }
}

// A corner zone counts only if both of its edges are there. With the top edge removed, a point in
// the top-left corner gives ZONE_NONE and does not fall back to the left side.
static uint16_t ZoneAt(const T_BORDER_HANDLER* border, int16_t x, int16_t y)
{
    struct T_ZONE_EDGES
    {
        uint16_t zone, edges;
    };
    constexpr T_ZONE_EDGES NEEDS[] = {
        {ZONE_TOP, EDGE_TOP}, {ZONE_BOTTOM, EDGE_BOTTOM}, {ZONE_LEFT, EDGE_LEFT}, {ZONE_RIGHT, EDGE_RIGHT},
        {ZONE_TOP_LEFT, EDGE_TOP | EDGE_LEFT}, {ZONE_TOP_RIGHT, EDGE_TOP | EDGE_RIGHT},
        {ZONE_BOTTOM_RIGHT, EDGE_BOTTOM | EDGE_RIGHT}, {ZONE_BOTTOM_LEFT, EDGE_BOTTOM | EDGE_LEFT},
    };
    const t_Window* window = WindowOf(border);
    const uint16_t  zone   = BorderZoneAtPoint(&window->rect, x, y, window->borderWidth);
    for (const T_ZONE_EDGES& need : NEEDS)
        if (need.zone == zone && (border->edges & need.edges) == need.edges)
            return zone;
    return ZONE_NONE;
}

static uint16_t PointerOfZone(uint16_t zone)
{
    switch (zone)
    {
    case ZONE_TOP:
    case ZONE_BOTTOM:       return POINTER_VERTICAL;
    case ZONE_LEFT:
    case ZONE_RIGHT:        return POINTER_HORIZONTAL;
    case ZONE_TOP_LEFT:
    case ZONE_BOTTOM_RIGHT: return POINTER_DIAGONAL_FALLING;
    case ZONE_TOP_RIGHT:
    case ZONE_BOTTOM_LEFT:  return POINTER_DIAGONAL_RISING;
    default:                return POINTER_NORMAL;
    }
}

// A maximised window keeps its border but cannot be dragged by it. Both the pointer shape and the
// start of a resize depend on this test.
static bool CanResize(const t_Window* window)
{
    return (window->flags & WF_RESIZE) && (window->flags & WF_BORDER) && !(window->state & WINDOW_MAXIMISED);
}

static void DrawBorder(t_Handler* part)
{
    const T_BORDER_HANDLER* border = static_cast<T_BORDER_HANDLER*>(part);
    const t_Window*         window = WindowOf(border);
    const T_RPOS&           r      = window->rect;
    if (!(window->flags & WF_BORDER))
        return;

    ClipWindow(r.x, r.y, r.x + r.w + 1, r.y + r.h + 1);
    for (const T_TABLE* pieces : {&border->top, &border->left, &border->right, &border->bottom})
        FillRegions(pieces, SchemeColour(COLOUR_SYSTEM_AREA));
    if (window->flags & WF_THIN_BORDER)
        DrawFlatWorkBorder(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_EDGE_LO), SchemeColour(COLOUR_EDGE_HI));
    else
        DrawWorkBorderSides(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO), border->edges);

    // The pointer shape is chosen while drawing, and only by the window under the mouse, so that
    // other windows drawn in the same pass leave it alone. The zone is used as a condition, which
    // relies on ZONE_NONE being zero.
    if (CanResize(window) && window == CurrentScreen()->windowHandler->underMouse && !(window->state & WINDOW_BLOCKED))
        if (const uint16_t zone = ZoneAt(border, window->mouseX, window->mouseY))
            SetMouseImage(PointerOfZone(zone));
}

// --- Resizing

uint32_t GenericResize(T_RPOS* rect, int16_t minWidth, int16_t minHeight, int16_t x, int16_t y, uint16_t zone)
{
    // A corner sets one flag for each axis, so the two axes can be worked out independently below.
    const bool top     = zone == ZONE_TOP || zone == ZONE_TOP_LEFT || zone == ZONE_TOP_RIGHT;
    const bool bottom  = zone == ZONE_BOTTOM || zone == ZONE_BOTTOM_LEFT || zone == ZONE_BOTTOM_RIGHT;
    const bool left    = zone == ZONE_LEFT || zone == ZONE_TOP_LEFT || zone == ZONE_BOTTOM_LEFT;
    const bool right   = zone == ZONE_RIGHT || zone == ZONE_TOP_RIGHT || zone == ZONE_BOTTOM_RIGHT;

    // The far sides are sums of two 16-bit values and may not fit in 16 bits, hence the wider
    // type.
    int32_t x0 = rect->x;
    int32_t y0 = rect->y;
    int32_t x1 = rect->x + rect->w;
    int32_t y1 = rect->y + rect->h;
    // The minimum size is kept by stopping the dragged side, never by pushing the opposite one.
    // With y 100, height 200 and a minimum of 50, dragging the top to 280 stops at 250 and leaves
    // the bottom at 300.
    if (top)
        y0 = std::min<int32_t>(y, y1 - minHeight);
    if (bottom)
        y1 = std::max<int32_t>(y, y0 + minHeight);
    if (left)
        x0 = std::min<int32_t>(x, x1 - minWidth);
    if (right)
        x1 = std::max<int32_t>(x, x0 + minWidth);

    // Going through 16 bits first keeps a negative dy from spilling into the upper half. A move of
    // 3 left and 2 down gives dx 3 and dy -2, packed as 0x0003FFFE; a caller has to read each half
    // as a signed 16-bit value.
    const uint32_t movedX = static_cast<uint16_t>(rect->x - x0);
    const uint32_t movedY = static_cast<uint16_t>(rect->y - y0);
    *rect = {static_cast<int16_t>(x0), static_cast<int16_t>(y0), static_cast<int16_t>(x1 - x0), static_cast<int16_t>(y1 - y0)};
    return movedX << 16 | movedY;
}

static void ResizeWithPointer(t_Window* window, const T_BORDER_HANDLER* border, int16_t x, int16_t y)
{
    // A minimum height of zero stands for none set; the window then keeps room for its title bar
    // between two borders. Border 4 and title bar 20 give 28.
    int32_t minHeight = window->minHeight;
    if (minHeight == 0 && border->titleBar)
        minHeight = 2 * window->borderWidth + border->titleBar->height;

    T_RPOS rect = window->rect;
    // The new place is worked out on a copy, so that the comparison below can skip ResizeWindow
    // when the pointer has not moved or a minimum size holds the edge.
    GenericResize(&rect, window->minWidth, static_cast<int16_t>(minHeight), static_cast<int16_t>(x + border->dragX),
                  static_cast<int16_t>(y + border->dragY), border->zone);
    const T_RPOS& old = window->rect;
    if (rect.x != old.x || rect.y != old.y || rect.w != old.w || rect.h != old.h)
        ResizeWindow(window, &rect);
}

// Runs while the window has this callback held. It does not end the resize itself when the button
// is up; that is left to BorderMouse and the loose-context command.
static void DragBorder(t_Window* window, void* part)
{
    if (GetMouseButtons() & ACT_LMOUSE_DOWN)
        ResizeWithPointer(window, static_cast<T_BORDER_HANDLER*>(part), window->mouseX, window->mouseY);
}

// Can be called at any time: without a resize in progress it returns at once, so the mouse pointer
// is freed once for each resize that was started.
static void EndResize(T_BORDER_HANDLER* border)
{
    if (border->zone == ZONE_NONE)
        return;
    border->zone = ZONE_NONE;
    // The window may meanwhile hold a callback for another part, which must stay.
    if (WindowOf(border)->held == border)
        ClearHeldCallback(WindowOf(border));
    FreeMousePointer();
}

static uint32_t StartResize(T_BORDER_HANDLER* border, const T_MOUSE_MSG* message)
{
    t_Window*      window = WindowOf(border);
    const uint16_t zone   = ZoneAt(border, message->x, message->y);
    if (zone == ZONE_NONE)
        return 0;
    // Other code may run here and close the window, so it is checked before further use; the press
    // still counts as handled. The zone is stored only later, because a loose-context command
    // reaching this border would end the resize again.
    LooseAllContext();
    if (!IsWindowOpen(window))
        return 1;

    if (!(window->flags & WF_NO_MOUSE_LIMIT))
        KeepPointerInReach(window);
    SetMouseImage(PointerOfZone(zone));
    LockMouseImage();

    // The grabbed edges keep their distance from the pointer.
    const bool    left  = zone == ZONE_LEFT || zone == ZONE_TOP_LEFT || zone == ZONE_BOTTOM_LEFT;
    const bool    top   = zone == ZONE_TOP || zone == ZONE_TOP_LEFT || zone == ZONE_TOP_RIGHT;
    const T_RPOS& r     = window->rect;
    // With the right edge at 300 and a press at 297 the offset is 3, so a pointer at 350 puts the
    // edge at 353 and nothing jumps at the press. For a zone that moves on one axis only, the
    // other offset is stored too but GenericResize ignores it.
    border->dragX       = static_cast<int16_t>((left ? r.x : r.x + r.w) - message->x);
    border->dragY       = static_cast<int16_t>((top ? r.y : r.y + r.h) - message->y);
    border->zone        = zone;
    border->titleBar    = FindTitleBar(window);
    SetHeldCallback(window, DragBorder, border);
    return 1;
}

static uint32_t BorderMouse(T_BORDER_HANDLER* border, const T_MOUSE_MSG* message)
{
    // The last step uses the position in the release message, which may be newer than the last
    // held callback. It has to come before EndResize, which clears the zone it needs.
    if (message->action == ACT_LMOUSE_UP && border->zone != ZONE_NONE)
    {
        ResizeWithPointer(WindowOf(border), border, message->x, message->y);
        EndResize(border);
        return 1;
    }
    const bool press = message->action == ACT_LMOUSE_DOWN || message->action == ACT_LMOUSE_DBL;
    return press && CanResize(WindowOf(border)) ? StartResize(border, message) : 0;
}

// --- The part

static uintptr_t BorderCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args)
{
    T_BORDER_HANDLER* border = static_cast<T_BORDER_HANDLER*>(part);
    switch (command)
    {
    case HANDLER_KILL:
        // The held callback carries a pointer to this border, so it is withdrawn before the part
        // goes.
        EndResize(border);
        for (T_TABLE* pieces : {&border->top, &border->left, &border->right, &border->bottom})
            SubTable(pieces);
        RemoveWindowRebuild(border->rebuild);
        return 0;
    case COMMAND_MOUSE:         return BorderMouse(border, reinterpret_cast<const T_MOUSE_MSG*>(args->value));
    case COMMAND_LOOSE_CONTEXT: EndResize(border); return 0;
    case COMMAND_LAYOUT:        LayoutBorder(border); return 0;
    default:                    return 0;
    }
}

T_BORDER_HANDLER* NewBorderHandler(t_Window* window)
{
    T_BORDER_HANDLER* border = static_cast<T_BORDER_HANDLER*>(
        NewHandler(&window->parts, BorderCommand, DrawBorder, BORDER_NAME, 0, sizeof(T_BORDER_HANDLER), window));
    if (!border)
        return nullptr;
    for (T_TABLE* pieces : {&border->top, &border->left, &border->right, &border->bottom})
        InitTable(pieces, sizeof(T_RPOS));
    border->edges       = EDGES_ALL;
    border->rebuild     = NewWindowRebuild(window, border, REBUILD_BORDER, RebuildBorder);
    // A thin border is one pixel narrower than the preference, so 4 becomes 3. When no handler
    // could be made the function has already returned and the window's width is untouched.
    window->borderWidth = static_cast<uint16_t>(_IntBase.prefs.borderWidth - (window->flags & WF_THIN_BORDER ? 1 : 0));
    return border;
}

// The edges are a mask, so several can go in one call: 0xF without EDGE_TOP leaves 0xE.
// Recalculating the user size runs the rebuild step again, which gives the freed strip to the
// window's contents. A window without a border part is left as it is.
void RemoveBorderEdge(t_Window* window, uint16_t edges)
{
    T_BORDER_HANDLER* border = static_cast<T_BORDER_HANDLER*>(FindNode(window->parts.head, BORDER_NAME));
    if (!border)
        return;
    border->edges &= static_cast<uint16_t>(~edges);
    RecalcUserSize(window);
}
