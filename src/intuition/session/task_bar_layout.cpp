// Where the task bar and its areas are, and what it draws.
#include <algorithm>

#include "exec/exec.h"
#include "intuition/input/mouse.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu.h"
#include "intuition/session/task_bar_internal.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "intuition/window/window.h"
#include "intuition/window/window_pass.h"
#include "picasso/draw/draw.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"

constexpr int32_t VIEW_WIDTH       = 160;
constexpr int32_t VIEW_HEIGHT      = 16;        // in a vertical bar
// PlaceAreas also leaves this gap between the buttons and the views.
constexpr int32_t SEPARATOR_REACH  = 6;         // pixels that take the mouse

static t_Window* WindowOf(const T_TASKBAR* bar)
{
    return static_cast<t_Window*>(bar->userData);
}

// A bar at the top and one without an edge flag, which lies at the bottom, both count as
// horizontal.
bool IsVertical(const T_TASKBAR* bar)
{
    return (bar->flags & (TASKBAR_LEFT | TASKBAR_RIGHT)) != 0;
}

static T_RPOS Rect(int32_t x, int32_t y, int32_t w, int32_t h)
{
    return {static_cast<int16_t>(x), static_cast<int16_t>(y), static_cast<int16_t>(w), static_cast<int16_t>(h)};
}

// --- Places

T_RPOS PlaceOfTaskBar(const T_TASKBAR* bar)
{
    constexpr int32_t LEFT_WIDTH = 96;

    // The order decides if several edges are set: left, then right, then top. Hiding is ignored
    // here, so the place is the one the bar has when it is shown.
    if (bar->flags & TASKBAR_LEFT)
        return Rect(ScreenMinX, ScreenMinY, LEFT_WIDTH, ScreenMaxY);
    if (bar->flags & TASKBAR_RIGHT)
        return Rect(ScreenMaxX - bar->barWidth, ScreenMinY, bar->barWidth, ScreenMaxY);
    if (bar->flags & TASKBAR_TOP)
        return Rect(ScreenMinX, ScreenMinY, ScreenMaxX, bar->barHeight);
    return Rect(ScreenMinX, ScreenMaxY - bar->barHeight, ScreenMaxX, bar->barHeight);
}

// In a horizontal bar from the right to the left, in a vertical one from the bottom up.
static void PlaceViews(T_TASKBAR* bar, const T_RPOS& rect)
{
    const bool    vertical = IsVertical(bar);
    const int32_t count    = static_cast<int32_t>(CountListEntries(&bar->views));
    int32_t       width    = VIEW_WIDTH;
    // Views that don't fit share viewsWidth evenly, rounded down: three of them in 400 pixels get
    // 133 instead of 160. The test of count comes first and keeps an empty list from dividing by
    // zero; the least width is 1.
    if (count > 0 && width * count > bar->viewsWidth)
        width = std::max(bar->viewsWidth / count, 1);
    bar->viewArea = vertical ? Rect(rect.x + 2, rect.y + rect.h - VIEW_HEIGHT - 4, rect.w - 4, VIEW_HEIGHT)
                             : Rect(rect.x + rect.w - width, rect.y + 2, width, rect.h - 4);

    // The first view takes the right or bottom end, and the loop steps on from there. Vertical
    // steps are 18 pixels, the height and a gap of 2; horizontal views adjoin.
    T_RPOS area = bar->viewArea;
    area.x -= vertical ? 0 : 1;
    for (T_TASKBAR_VIEW* view : bar->views)
    {
        view->area = area;
        if (vertical)
            area.y -= static_cast<int16_t>(VIEW_HEIGHT + 2);
        else
            area.x -= static_cast<int16_t>(width);
    }
}

void PlaceAreas(T_TASKBAR* bar)
{
    const t_Window* window = WindowOf(bar);
    const T_RPOS&   user   = window->user;
    PlaceViews(bar, window->rect);
    // Starts as the whole user area. A vertical bar then cuts off the quick launch at the top,
    // while a horizontal one changes only x and w.
    bar->buttonArea = user;
    if (IsVertical(bar))
    {
        const int16_t taken = bar->quickLaunch ? bar->quickLaunch->rect.h : int16_t{0};
        bar->buttonArea     = Rect(user.x, user.y + taken, user.w, user.h - taken);
        return;
    }
    const int32_t left  = bar->quickLaunch ? bar->quickLaunch->rect.x + bar->quickLaunch->rect.w : user.x;
    // With a bar 1000 wide at x 0 and views of 200 the buttons end at 794. If the quick launch
    // reaches beyond that, the width becomes 0 and not negative.
    const int32_t right = window->rect.x + window->rect.w - bar->viewsWidth - SEPARATOR_REACH;
    bar->buttonArea.x   = static_cast<int16_t>(left);
    bar->buttonArea.w   = static_cast<int16_t>(std::max(right - left, 0));
}

static void MoveBar(t_Window* window, const T_RPOS& place)
{
    // A bar that is already in its place is spared the recalculation of its user area.
    if (window->rect.x == place.x && window->rect.y == place.y && window->rect.w == place.w && window->rect.h == place.h)
        return;
    window->rect = place;
    RecalcUserSize(window);
}

void LayoutTaskBar(T_TASKBAR* bar)
{
    t_Window*  window     = WindowOf(bar);
    // The bar is in front when the node before it has no predecessor of its own.
    const bool isInFront  = window->pred->pred == nullptr;
    if (!isInFront)
        WindowToFront(window);

    const int16_t width  = static_cast<int16_t>(ScreenMaxX);
    const int16_t height = static_cast<int16_t>(ScreenMaxY);
    T_RPOS        place  = PlaceOfTaskBar(bar);
    if (bar->flags & (TASKBAR_HIDDEN | TASKBAR_RETRACTED))
    {
        // Whichever edge it belongs to, a hidden or retracted bar is parked below the screen. The
        // areas and buttons keep their last places, since the layout ends here.
        place.y = static_cast<int16_t>(height + 1);
        MoveBar(window, place);
        return;
    }
    // The bar is put in its place only when the noted screen size differs. Whoever changes its
    // place for another reason has to reset that size, as Retract does.
    if (bar->screenWidth != width || bar->screenHeight != height)
    {
        bar->screenWidth  = width;
        bar->screenHeight = height;
        MoveBar(window, place);
    }
    // The areas come first, because the buttons are divided over buttonArea.
    PlaceAreas(bar);
    LayoutWindowButtons(bar);
}

// --- Hiding by itself

static void Retract(T_TASKBAR* bar, bool retracted)
{
    bar->flags       = static_cast<uint16_t>(retracted ? bar->flags | TASKBAR_RETRACTED : bar->flags & ~TASKBAR_RETRACTED);
    // No screen is 0 wide, so the layout below takes the size for changed and moves the bar back
    // from its parking place. Without this a bar that returns would stay off the screen.
    bar->screenWidth = 0;
    LayoutTaskBar(bar);
    // Comes after the layout, when the flag and the bar's rectangle are both up to date.
    RefitMaximisedWindows();
    AskForLayout();
}

// From the edge of the screen that the bar lies along, in pixels.
static int32_t DistanceOfPointer(const T_TASKBAR* bar)
{
    int16_t x, y;
    GetMouseXY(&x, &y);
    if (bar->flags & TASKBAR_LEFT)
        return x - ScreenMinX;
    // The last column is ScreenMaxX - 1, so there the distance is 0, as it is at ScreenMinX for a
    // bar on the left.
    if (bar->flags & TASKBAR_RIGHT)
        return ScreenMaxX - 1 - x;
    return bar->flags & TASKBAR_TOP ? y - ScreenMinY : ScreenMaxY - 1 - y;
}

// The pointer at its edge brings a retracted bar back.
void LetTaskBarFollowPointer()
{
    constexpr int32_t REACH = 1;
    constexpr int32_t AWAY  = 16;

    T_TASKBAR* bar = CurrentTaskBar();
    // Both bits are compared at once: the bar must hide by itself and must not be hidden
    // altogether.
    if (!bar || (bar->flags & (TASKBAR_AUTO_HIDE | TASKBAR_HIDDEN)) != TASKBAR_AUTO_HIDE)
        return;
    const T_RPOS  place     = PlaceOfTaskBar(bar);
    const int32_t distance  = DistanceOfPointer(bar);
    const bool    active    = WindowOf(bar) == _IntBase.activeWindow;
    const bool    retracted = (bar->flags & TASKBAR_RETRACTED) != 0;
    // The two limits lie apart so that the bar doesn't flicker. One 28 pixels high comes back at a
    // distance of 1 or less and goes only beyond 28 + 16 = 44. An active bar stays out, wherever
    // the pointer is.
    if (retracted && (active || distance <= REACH))
        Retract(bar, false);
    if (!retracted && !active && distance > (IsVertical(bar) ? place.w : place.h) + AWAY)
        Retract(bar, true);
}

// --- Drawing

T_RPOS SeparatorOf(const T_TASKBAR* bar)
{
    constexpr int32_t INSET = 4;

    const T_RPOS& rect = WindowOf(bar)->rect;
    // The empty rectangle tells DrawSeparator by its width of 0 that there is nothing to draw.
    if (IsVertical(bar))
        return {};
    // With a bar 1000 wide at x 0 and views of 200 the strip starts at 796 and takes 6 pixels, so
    // it lies across the edge of the views at 800.
    return Rect(rect.x + rect.w - bar->viewsWidth - INSET, rect.y + INSET, SEPARATOR_REACH, rect.h - 2 * INSET);
}

static void DrawSeparator(const T_TASKBAR* bar)
{
    constexpr int32_t WIDTH = 3;

    const T_RPOS area = SeparatorOf(bar);
    if (area.w == 0)
        return;
    DrawInverseWorkBorder(area.x, area.y, WIDTH, area.h, SchemeColour(COLOUR_EDGE_LO), SchemeColour(COLOUR_EDGE_HI));
    int16_t x, y;
    GetMouseXY(&x, &y);
    // The second condition leaves the pointer alone when another window lies over the separator.
    if (PointBoxColl(&area, x, y) && CurrentScreen()->windowHandler->underMouse == WindowOf(bar))
        SetMouseImage(POINTER_HORIZONTAL);
}

static void DrawView(const T_TASKBAR_VIEW* view)
{
    const T_RPOS& area = view->area;
    // The border needs the whole area. The clip is then drawn in by a pixel on each side, which
    // keeps the view's own drawing off the border.
    ClipWindow(area.x, area.y, area.x + area.w, area.y + area.h);
    DrawFlatWorkBorder(area.x, area.y, area.w, area.h, SchemeColour(COLOUR_EDGE_LO), SchemeColour(COLOUR_EDGE_HI));
    // A view that has no drawing function shows just its border.
    if (!view->draw)
        return;
    ClipInsideWindow(area.x + 1, area.y + 1, area.x + area.w - 1, area.y + area.h - 1);
    SetConsoleXY(area.x + 3, area.y + 1);
    SetConsoleColour(SchemeColour(COLOUR_SYSTEM_TEXT));
    view->draw(&area);
}

void DrawTaskBar(t_Handler* part)
{
    T_TASKBAR* bar = static_cast<T_TASKBAR*>(part);
    if (bar->flags & TASKBAR_HIDDEN)
        return;
    // The menu may have closed without a press on the bar. A flag left over from that would make
    // PressBar swallow the next press.
    if (!(bar->startMenu->flags & MENU_OPEN))
        bar->flags &= static_cast<uint16_t>(~TASKBAR_START_MENU);

    // Font and style are set before the loop because the views draw their text with them.
    // Afterwards the style and the clip are put back, but the font stays.
    _FontBase.activeFont = _IntBase.prefs.gadgetFont;
    SetFontStyle(FONT_BOLD);
    SetClipFullScreen();
    DrawSeparator(bar);
    for (const T_TASKBAR_VIEW* view : bar->views)
        DrawView(view);
    SetFontStyle(0);
    SetClipFullScreen();
}
