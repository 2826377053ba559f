// Where gadgets lie, what of them is visible, and whether a point meets one.
#include <algorithm>

#include "intuition/gadget/combo.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/label.h"
#include "intuition/intuition_base.h"
#include "intuition/window/regions.h"
#include "intuition/window/window_pass.h"

// --- Position

// What the gadget's position counts from. Inside a container it moves as the contents are scrolled.
T_RPOS GetGadgetArea(const t_Gaget_Handler* handler, const t_gadget* gadget)
{
    T_CONTENTS      contents;
    const t_gadget* container = ContainerOf(gadget);
    if (container && GetContents(container, &contents))
    {
        // With a view at x 100 scrolled by 30 the area starts at 70, so a gadget at x 40 in it
        // appears at 110. Width and height stay those of the view.
        contents.view.x -= static_cast<int16_t>(contents.scrollX);
        contents.view.y -= static_cast<int16_t>(contents.scrollY);
        return contents.view;
    }
    const t_Window* window      = WindowOf(handler);
    const bool      wholeWindow = (handler->options & GADGETS_WINDOW_RECT) || (gadget->options & GADGET_OPTION_WINDOW_RECT);
    return wholeWindow ? window->rect : window->user;
}

// Derives the screen rectangle alone. The relative rectangle stays as it is, so this can be
// repeated whenever the area has moved.
void UpdateScreenRect(const t_Gaget_Handler* handler, t_gadget* gadget)
{
    const T_RPOS area = GetGadgetArea(handler, gadget);
    gadget->screen    = gadget->rect;
    gadget->screen.x += area.x;
    gadget->screen.y += area.y;
}

// Starts from base each time, never from the last result, so repeated layouts do not add up.
void PlaceGadget(const t_Gaget_Handler* handler, t_gadget* gadget)
{
    const T_RPOS area = GetGadgetArea(handler, gadget);
    T_RPOS&      rect = gadget->rect;
    rect.x            = gadget->base.x;
    rect.y            = gadget->base.y;
    // The distance is then measured between the right edges: in an area 200 wide, a gadget 50 wide
    // with base.x 10 lands at 200 - 50 - 10 = 140.
    if (gadget->flags & GADGET_FLAGS_FROM_RIGHT)
        rect.x = static_cast<int16_t>(area.w - rect.w - rect.x);
    if (gadget->flags & GADGET_FLAGS_FROM_BOTTOM)
        rect.y = static_cast<int16_t>(area.h - rect.h - rect.y);
    UpdateScreenRect(handler, gadget);
}

// Sets base and rect together, with negative sizes becoming 0. The screen rectangle keeps the old
// size until the gadget is placed again.
void ResizeGadget(t_gadget* gadget, int32_t width, int32_t height)
{
    gadget->base.w = gadget->rect.w = static_cast<int16_t>(std::max(width, 0));
    gadget->base.h = gadget->rect.h = static_cast<int16_t>(std::max(height, 0));
}

// Takes x and y as screen positions; a width or height of 0 or less keeps the present one. Null
// when no gadget has the item code.
t_gadget* MoveGadgetByItemCode(t_Window* window, uint32_t itemCode, int16_t x, int16_t y, int16_t w, int16_t h)
{
    t_gadget* gadget = FindGadgetByItemCode(window, itemCode);
    if (!gadget)
        return nullptr;
    // The new base counts from the left and top. With these flags left on, PlaceGadget would
    // measure it from the other edges.
    SetGadgetFlag(gadget, GADGET_FLAGS_FROM_RIGHT | GADGET_FLAGS_FROM_BOTTOM, false);
    SetGadgetFlag(gadget, GADGET_FLAGS_NO_BORDER, true);
    // Inside a container the area includes the scrolling, so the gadget ends up at the given point
    // however far the contents are scrolled.
    const T_RPOS area = GetGadgetArea(window->gadgets, gadget);
    gadget->base.x    = static_cast<int16_t>(x - area.x);
    gadget->base.y    = static_cast<int16_t>(y - area.y);
    ResizeGadget(gadget, w > 0 ? w : gadget->rect.w, h > 0 ? h : gadget->rect.h);
    ReconstructGadgets(window->gadgets);
    AskForLayout();
    return gadget;
}

// The vertical distance grows upwards from the lower edge: with screen.y 100, height 50 and the
// mouse at 130 it is 20. A pointer below the gadget gives a negative value.
void GetMouseInGadFromBottom(t_Window* window, const t_gadget* gadget, int16_t* x, int16_t* y)
{
    *x = static_cast<int16_t>(window->mouseX - gadget->screen.x);
    *y = static_cast<int16_t>(gadget->screen.y + gadget->screen.h - window->mouseY);
}

// --- Collision

void AddGadgetCollisionRect(t_gadget* gadget, const T_RPOS* rect)
{
    // The table takes the pointer, not a copy of the rectangle. The caller's rectangle must
    // therefore stay in place as long as the gadget uses it, and later changes to it take effect
    // by themselves.
    constexpr uint32_t GROW = 8;
    AddTableEntryResize(&gadget->collision, &rect, GROW);
}

// Calls the function with each collision rectangle on the screen, until it answers true.
template <class Function>
static bool AnyCollisionRect(const t_gadget* gadget, Function function)
{
    for (const T_RPOS* rect : gadget->collision)
    {
        T_RPOS screen = *rect;
        // The gadget's own screen rectangle may be in the table as well. It is told by its address
        // and not shifted, as it is in screen coordinates already.
        if (rect != &gadget->screen)
        {
            screen.x += gadget->screen.x;
            screen.y += gadget->screen.y;
        }
        if (function(screen))
            return true;
    }
    return false;
}

// Told by the display function and not by the type number, so a gadget given another display
// function is met over its full collision rectangles.
bool IsGroupGadget(const t_gadget* gadget)
{
    return gadget->display == DisplayGroupGadget;
}

// A group is met at its edges only: the gadgets inside are to be reached.
template <class Function>
static bool AnySolidRect(const t_gadget* gadget, Function function)
{
    // For a group of 100 by 60 at 0, 0 the lower strip starts at y 52 and the right one at x 92; a
    // point at 50, 30 meets none and is left to the gadgets inside. The collision table plays no
    // part for a group.
    constexpr int32_t EDGE = 8;

    if (!IsGroupGadget(gadget))
        return AnyCollisionRect(gadget, function);
    const T_RPOS& r      = gadget->screen;
    const T_RPOS  top    = AreaAt(r.x, r.y, r.w, EDGE);
    const T_RPOS  bottom = AreaAt(r.x, r.y + r.h - EDGE, r.w, EDGE);
    const T_RPOS  left   = AreaAt(r.x, r.y, EDGE, r.h);
    const T_RPOS  right  = AreaAt(r.x + r.w - EDGE, r.y, EDGE, r.h);
    return function(top) || function(bottom) || function(left) || function(right);
}

// A scrolled gadget can have a screen rectangle that reaches beyond its container. The point must
// lie in the view of every container around it, or hidden parts would be hit.
static bool IsInView(const t_gadget* gadget, int16_t x, int16_t y)
{
    T_CONTENTS contents;
    for (const t_gadget* container = ContainerOf(gadget); container; container = ContainerOf(container))
        if (GetContents(container, &contents) && !PointBoxColl(&contents.view, x, y))
            return false;
    return true;
}

// Tests place and the passive flag only. Whether the gadget is clipped or disabled is for the
// caller to ask.
bool GadgetCollisionCheck(t_Window*, t_gadget* gadget, int16_t x, int16_t y, bool passiveToo)
{
    if ((gadget->flags & GADGET_FLAGS_PASSIVE) && !passiveToo)
        return false;
    return AnySolidRect(gadget, [x, y](const T_RPOS& rect) { return PointBoxColl(&rect, x, y); }) && IsInView(gadget, x, y);
}

// Goes by the solid rectangles alone: neither flags nor the views of containers count here.
bool GadgetMeetsArea(const t_gadget* gadget, const T_RPOS* area)
{
    return AnySolidRect(gadget, [area](const T_RPOS& rect) { return RectanglesOverlap(&rect, area); });
}

bool IsPointerOver(t_Window* window, t_gadget* gadget)
{
    return GadgetCollisionCheck(window, gadget, window->mouseX, window->mouseY, true);
}

// Right and bottom are x + w and y + h, so just past the last pixel. A gadget without collision
// rectangles gives INT16_MIN for both.
void GetGadgetMaxPos(const t_gadget* gadget, int16_t* right, int16_t* bottom)
{
    int32_t x = INT16_MIN;
    int32_t y = INT16_MIN;
    AnyCollisionRect(gadget, [&x, &y](const T_RPOS& rect)
    {
        x = std::max(x, rect.x + rect.w);
        y = std::max(y, rect.y + rect.h);
        // False keeps the search going, so that every rectangle is measured.
        return false;
    });
    *right  = static_cast<int16_t>(x);
    *bottom = static_cast<int16_t>(y);
}

// --- Layout

static bool IsVisible(const t_Window* window, const t_gadget* gadget, const T_RPOS& view)
{
    if (gadget->flags & GADGET_FLAGS_NEVER_CLIP)
        return true;
    // One piece of one collision rectangle is enough, provided it lies in the view and also meets
    // a visible region of the window.
    return AnyCollisionRect(gadget, [window, &view](const T_RPOS& rect)
    {
        T_RPOS piece;
        return IntersectRectangles(&rect, &view, &piece) && RectangleMeetsRegions(&piece, &window->visible);
    });
}

// Tells the window what the gadget covers and which pointer belongs over it.
static void RegisterAreas(const t_Gaget_Handler* handler, t_gadget* gadget, const T_RPOS& view)
{
    t_Window* window = WindowOf(handler);
    T_RPOS    piece;
    // Only the part of the gadget inside the view is registered; a gadget wholly outside it adds
    // nothing.
    if ((handler->options & GADGETS_NO_AREAS) || (gadget->flags & GADGET_FLAGS_NO_DISPLAY)
        || !IntersectRectangles(&gadget->screen, &view, &piece))
        return;

    // The contents of a container move without a layout: below them the window draws everything.
    if ((gadget->flags & GADGET_FLAGS_SOLID) && !ContainerOf(gadget))
    {
        AddRegion(&window->solid, &piece);
        SetGadgetFlag(gadget, GADGET_FLAGS_BARE, true);
    }
    if (gadget->flags & GADGET_FLAGS_CURSOR)
    {
        // The zone uses the clipped piece, so the pointer does not change over a part of the
        // gadget that cannot be seen.
        const T_POINTER_ZONE zone = {piece, gadget->pointer};
        AddWindowPointerZone(window, &zone);
    }
}

// Without an outer view the list is the window's own, and each gadget is judged by its own area. A
// container is placed before its contents, whose area depends on it.
static void LayoutList(const t_Gaget_Handler* handler, const t_List* gadgets, const T_RPOS* outerView)
{
    for (t_gadget* gadget : NodesOf<t_gadget>(*gadgets))
    {
        PlaceGadget(handler, gadget);
        const T_RPOS view    = outerView ? *outerView : GetGadgetArea(handler, gadget);
        const bool   visible = IsVisible(WindowOf(handler), gadget, view);
        SetGadgetFlag(gadget, GADGET_FLAGS_CLIPPED, !visible);
        // Cleared on every layout, before RegisterAreas may set it again, so the flag never
        // outlasts the solid region it stands for.
        SetGadgetFlag(gadget, GADGET_FLAGS_BARE, false);
        if (visible)
            RegisterAreas(handler, gadget, view);

        T_CONTENTS contents;
        // Has to come before the contents are asked for, as they are laid out within the area it
        // updates.
        if (IsCombo(gadget))
            UpdateComboUserArea(gadget);
        if (!GetContents(gadget, &contents))
            continue;
        // The view handed down is narrowed at each level, so a gadget in nested containers counts
        // as visible only inside all of them. Clipped containers are entered too, which keeps the
        // positions and flags of their contents up to date.
        IntersectRectangles(&contents.view, &view, &contents.view);
        LayoutList(handler, contents.gadgets, &contents.view);
    }
}

void ReconstructGadgets(t_Gaget_Handler* handler)
{
    // Always starts from the window's own list, even when called while a container's contents are
    // current; LayoutList reaches the inner lists by itself.
    const cCurrentList own(handler);
    LayoutList(handler, handler->lists.current, nullptr);
}
