/*
 * Draws scroll bars and turns presses, wheel steps and keys into a position from min to the last
 * page. Messages reach ScrollBarInput through ControlScrollBar for a bar that is a gadget of its
 * own, or through GiveToScrollBar for one inside another gadget. Input changes the position in
 * MoveTo, which limits it and calls the moved callback; SetScrollBar and DisplayScrollBar limit it
 * silently. PlaceKnob stores the knob's place in T_SCROLLBAR during display, and PartAt reads it
 * to match a press, so hits depend on the last drawing. While a bar is held, HoldScrollBar repeats
 * the pressed part's action and sets the state bits that the display shows.
 */
#include "intuition/gadget/scroll_bar.h"

#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/window/regions.h"
#include "intuition/window/release.h"
#include "picasso/draw/draw.h"

static bool IsHorizontal(const t_gadget* gadget)
{
    return (gadget->flags & GADGET_FLAGS_HORIZONTAL) != 0;
}

// --- Values

static int32_t PageOf(const t_gadget* gadget)
{
    // A bar with this flag has a knob of fixed size and no page, so its positions reach up to max
    // itself.
    return gadget->flags & GADGET_FLAGS_BOLD ? 0 : ScrollBarOf(gadget)->page;
}

static int32_t LastPosition(const t_gadget* gadget)
{
    const T_SCROLLBAR* bar = ScrollBarOf(gadget);
    // With min 0, max 1000 and a page of 300 the last position is 700. A page larger than the
    // range gives min, so the result is never below it.
    return std::max(bar->max - PageOf(gadget), bar->min);
}

static int32_t WithinRange(const t_gadget* gadget, int64_t position)
{
    const T_SCROLLBAR* bar  = ScrollBarOf(gadget);
    const int32_t      last = LastPosition(gadget);
    // Wrapping doesn't carry the excess over: any position below min becomes the last one, and any
    // behind the last becomes min.
    if (bar->state & SCROLL_STATE_WRAP)
        return position < bar->min ? last : position > last ? bar->min : static_cast<int32_t>(position);
    return static_cast<int32_t>(std::clamp<int64_t>(position, bar->min, last));
}

// The position is 64-bit so that callers can add a step near the end of int32_t without an
// overflow.
static void MoveTo(t_Window* window, t_gadget* gadget, int64_t position)
{
    constexpr uint32_t SOUND_MOVE = 0;

    T_SCROLLBAR*  bar    = ScrollBarOf(gadget);
    const int32_t before = bar->position;
    bar->position        = WithinRange(gadget, position);
    // A step against the end of the bar changes nothing and gives neither a sound nor a callback.
    if (bar->position == before)
        return;
    PlayGadgetSound(gadget, SOUND_MOVE);
    // The new position is already stored, so the callback can read it from the bar. It gets the
    // owner, not the bar.
    if (bar->moved)
        bar->moved(window, bar->owner);
}

// --- Parts along the bar, in pixels from its start

namespace
{
struct T_TRACK
{
    int32_t start, length;
};
}

static int32_t LengthOf(const t_gadget* gadget)
{
    return IsHorizontal(gadget) ? gadget->screen.w : gadget->screen.h;
}

static int32_t ArrowLength(const t_gadget* gadget)
{
    constexpr int32_t SHORTEST = 3;

    const int32_t usual  = _IntBase.prefs.scrollBarWidth;
    // At most half the bar each, so that the two arrows can't overlap.
    const int32_t length = std::min(LengthOf(gadget) / 2, usual);
    // A bar 5 pixels long would have arrows of 2, which is too short; it gets none and is all
    // track.
    return length < SHORTEST ? 0 : length;
}

static T_TRACK TrackOf(const t_gadget* gadget)
{
    const int32_t arrow = ArrowLength(gadget);
    return {arrow, std::max(LengthOf(gadget) - 2 * arrow, 0)};
}

static void PlaceKnob(const t_gadget* gadget)
{
    constexpr int32_t FIXED_KNOB = 16;
    constexpr int32_t SHORTEST   = 10;

    T_SCROLLBAR*  bar    = ScrollBarOf(gadget);
    const int32_t track  = TrackOf(gadget).length;
    // Must not be 0, as it is a divisor below. DisplayScrollBar returns before it gets here when
    // min isn't below max.
    const int64_t range  = int64_t{bar->max} - bar->min;
    const int64_t offset = int64_t{bar->position} - bar->min;
    const bool    fixed  = (gadget->flags & GADGET_FLAGS_BOLD) != 0;
    // The knob is to the track as the page is to the range: a track of 200, a range of 1000 and a
    // page of 300 give 60 pixels. A small page still leaves a knob of 10 that can be grabbed.
    const int64_t length = fixed ? FIXED_KNOB : std::max<int64_t>(track * int64_t{PageOf(gadget)} / range, SHORTEST);
    // In the same example position 350 starts at 70, and the last one, 700, at 140, where the knob
    // just touches the end. A fixed knob spreads the whole range over the track less its 16
    // pixels.
    const int64_t start  = fixed ? offset * (track - FIXED_KNOB) / range : track * offset / range;
    bar->knobLength      = static_cast<int16_t>(std::min<int64_t>(length, track));
    // Needs the knobLength of the line above. The limit matters where the knob was lengthened to
    // the shortest size and would stick out of the track.
    bar->knobPosition    = static_cast<int16_t>(std::clamp<int64_t>(start, 0, track - bar->knobLength));
}

// Looks only along the bar, so callers that need to know whether the pointer is on it must test
// that themselves. Points before the track count as the first arrow and points behind it as the
// second. With arrows of 16, a knob at 70 with length 60 covers offsets 86 to 145.
static T_SCROLL_PART PartAt(const t_gadget* gadget, int32_t x, int32_t y)
{
    const T_SCROLLBAR* bar    = ScrollBarOf(gadget);
    const T_TRACK      track  = TrackOf(gadget);
    const int32_t      offset = IsHorizontal(gadget) ? x - gadget->screen.x : y - gadget->screen.y;
    const int32_t      knob   = track.start + bar->knobPosition;
    if (offset < track.start)
        return SCROLL_FIRST_ARROW;
    if (offset >= track.start + track.length)
        return SCROLL_SECOND_ARROW;
    if (offset < knob)
        return SCROLL_PAGE_BEFORE;
    return offset < knob + bar->knobLength ? SCROLL_KNOB : SCROLL_PAGE_AFTER;
}

// --- Look

static T_RPOS PartRect(const t_gadget* gadget, int32_t start, int32_t length)
{
    T_RPOS rect = gadget->screen;
    if (IsHorizontal(gadget))
    {
        rect.x = static_cast<int16_t>(rect.x + start);
        rect.w = static_cast<int16_t>(length);
    }
    else
    {
        rect.y = static_cast<int16_t>(rect.y + start);
        rect.h = static_cast<int16_t>(length);
    }
    return rect;
}

static void FillPart(const t_gadget* gadget, int32_t start, int32_t length, T_COLOUR_SLOT colour)
{
    const T_RPOS rect = PartRect(gadget, start, length);
    // A knob at either end of the track leaves a part of length 0 beside it, which is not drawn.
    if (length > 0)
        DrawRectangle(rect.x, rect.y, rect.w, rect.h, SchemeColour(colour));
}

static void DrawArrows(const t_gadget* gadget, uint16_t state)
{
    const int32_t length = ArrowLength(gadget);
    const T_RPOS  first  = PartRect(gadget, 0, length);
    const T_RPOS  second = PartRect(gadget, LengthOf(gadget) - length, length);
    const auto    back   = IsHorizontal(gadget) ? DrawLeftArrow : DrawUpArrow;
    const auto    on     = IsHorizontal(gadget) ? DrawRightArrow : DrawDownArrow;
    back(first.x, first.y, first.w, first.h, state & SCROLL_STATE_FIRST_ARROW);
    on(second.x, second.y, second.w, second.h, state & SCROLL_STATE_SECOND_ARROW);
}

static void DrawGrip(const t_gadget* gadget, const T_RPOS& knob)
{
    constexpr int32_t LINES     = 3;
    constexpr int32_t DISTANCE  = 4;
    constexpr int32_t FULL_KNOB = 65;       // a shorter one has fewer lines
    constexpr int32_t MARGIN    = 4;

    const uint32_t light  = SchemeColour(COLOUR_EDGE_HI);
    const uint32_t shade  = SchemeColour(COLOUR_EDGE_LO);
    const int32_t  length = IsHorizontal(gadget) ? knob.w : knob.h;
    // Above 65 pixels there are three lines, above 32 two, above 8 one, and otherwise none.
    const int32_t  lines  = length > FULL_KNOB ? LINES : length > FULL_KNOB / 2 ? 2 : length > 2 * MARGIN ? 1 : 0;
    // Centres the group of lines: three on a knob of 80 begin at (80 - 8) / 2 - 1 = 35 and follow
    // at 39 and 43.
    int32_t        offset = (length - (lines - 1) * DISTANCE) / 2 - 1;
    for (int32_t i = 0; i < lines; ++i, offset += DISTANCE)
    {
        if (IsHorizontal(gadget))
            DrawWorkLineV(knob.x + offset, knob.y + MARGIN, knob.x + offset, knob.y + knob.h - MARGIN, shade, light);
        else
            DrawWorkLine(knob.x + MARGIN, knob.y + offset, knob.x + knob.w - MARGIN, knob.y + offset, shade, light);
    }
}

static void DrawKnob(const t_gadget* gadget, uint16_t state)
{
    const T_SCROLLBAR* bar   = ScrollBarOf(gadget);
    const T_TRACK      track = TrackOf(gadget);
    const T_RPOS       knob  = PartRect(gadget, track.start + bar->knobPosition, bar->knobLength);
    const uint32_t     light = SchemeColour(COLOUR_EDGE_HI);
    const uint32_t     shade = SchemeColour(COLOUR_EDGE_LO);
    DrawRectangle(knob.x, knob.y, knob.w, knob.h, SchemeColour(COLOUR_SYSTEM_AREA));
    if (state & SCROLL_STATE_DRAGGED)
        DrawInverseWorkBorder(knob.x, knob.y, knob.w, knob.h, shade, light);
    else
        DrawWorkBorder(knob.x, knob.y, knob.w, knob.h, light, shade);
    DrawGrip(gadget, knob);
}

static void DrawTrack(const t_gadget* gadget, uint16_t state)
{
    constexpr int32_t SHORTEST = 7;

    const T_SCROLLBAR* bar   = ScrollBarOf(gadget);
    const T_TRACK      track = TrackOf(gadget);
    // Too short a track is filled as a whole and has no knob.
    if (track.length < SHORTEST)
    {
        FillPart(gadget, track.start, track.length, COLOUR_SYSTEM_BACK);
        return;
    }
    // The track is filled on both sides of the knob only, as DrawKnob paints its own background. A
    // pressed page part shows in the text colour.
    const int32_t after = bar->knobPosition + bar->knobLength;
    FillPart(gadget, track.start, bar->knobPosition, state & SCROLL_STATE_PAGE_BEFORE ? COLOUR_SYSTEM_TEXT : COLOUR_SYSTEM_BACK);
    FillPart(gadget, track.start + after, track.length - after, state & SCROLL_STATE_PAGE_AFTER ? COLOUR_SYSTEM_TEXT : COLOUR_SYSTEM_BACK);
    DrawKnob(gadget, state);
}

void DisplayScrollBar(t_Window* window, t_gadget* gadget)
{
    T_SCROLLBAR* bar = ScrollBarOf(gadget);
    // With an empty range nothing is drawn and the after callback isn't called.
    if (bar->min >= bar->max)
        return;
    // The range or page may have changed since the position was set. Limiting it here doesn't call
    // moved.
    bar->position = std::clamp(bar->position, bar->min, LastPosition(gadget));

    // A dragged knob is where the pointer is, between two positions too.
    const uint16_t state = window->held == gadget ? bar->state : uint16_t{0};
    // The state bits count only while the window holds this bar. After a release the knob is
    // placed anew and snaps to the exact spot of its position.
    if (!(state & SCROLL_STATE_DRAGGED))
        PlaceKnob(gadget);
    DrawArrows(gadget, state);
    DrawTrack(gadget, state);
    if (bar->after)
        bar->after(window, gadget);
}

// --- Input

static void DragKnob(t_Window* window, t_gadget* gadget)
{
    T_SCROLLBAR*  bar     = ScrollBarOf(gadget);
    const T_TRACK track   = TrackOf(gadget);
    const int32_t pointer = IsHorizontal(gadget) ? window->mouseX - gadget->screen.x : window->mouseY - gadget->screen.y;
    const int32_t room    = track.length - bar->knobLength;
    // The knob fills the track and can't move; room is also the divisor below.
    if (room <= 0)
        return;
    // Taking off grabOffset keeps the grabbed point of the knob under the pointer instead of its
    // edge.
    const int32_t knob = std::clamp(pointer - track.start - bar->grabOffset, 0, room);
    bar->knobPosition  = static_cast<int16_t>(knob);
    // The way back from pixels to a position: with min 0, last 700 and room 140, a knob at 70
    // gives 350. The product starts from a 64-bit value, so a large range doesn't overflow.
    MoveTo(window, gadget, bar->min + (int64_t{LastPosition(gadget)} - bar->min) * knob / room);
}

// On a bar with a fixed knob PageOf is 0, so a press on the track beside the knob moves nothing.
static int64_t StepOf(const t_gadget* gadget, int16_t part)
{
    const T_SCROLLBAR* bar = ScrollBarOf(gadget);
    switch (part)
    {
    case SCROLL_FIRST_ARROW:  return -bar->step;
    case SCROLL_SECOND_ARROW: return bar->step;
    case SCROLL_PAGE_BEFORE:  return -PageOf(gadget);
    case SCROLL_PAGE_AFTER:   return PageOf(gadget);
    default:                  return 0;
    }
}

static uint16_t StateOf(int16_t part)
{
    switch (part)
    {
    case SCROLL_FIRST_ARROW:  return SCROLL_STATE_FIRST_ARROW;
    case SCROLL_SECOND_ARROW: return SCROLL_STATE_SECOND_ARROW;
    case SCROLL_KNOB:         return SCROLL_STATE_DRAGGED;
    case SCROLL_PAGE_BEFORE:  return SCROLL_STATE_PAGE_BEFORE;
    case SCROLL_PAGE_AFTER:   return SCROLL_STATE_PAGE_AFTER;
    default:                  return 0;
    }
}

static void HoldScrollBar(t_Window* window, void* held)
{
    t_gadget*     gadget = static_cast<t_gadget*>(held);
    T_SCROLLBAR*  bar    = ScrollBarOf(gadget);
    const int32_t x      = window->mouseX;
    const int32_t y      = window->mouseY;
    // Paging stops once the knob has been drawn under the pointer, because PartAt then gives the
    // knob and no longer the pressed part. An arrow pauses while the pointer is off it and goes on
    // when it returns.
    const bool    isOn   = PointBoxColl(&gadget->screen, x, y) && PartAt(gadget, x, y) == bar->pressed;
    // Clears what the last pass showed as pressed. The wrap bit is a setting of the bar and must
    // survive.
    bar->state &= SCROLL_STATE_WRAP;
    // A dragged knob follows the pointer even when that leaves the bar, so isOn isn't asked.
    if (bar->pressed == SCROLL_KNOB)
    {
        bar->state |= SCROLL_STATE_DRAGGED;
        DragKnob(window, gadget);
    }
    else if (isOn)
    {
        bar->state |= StateOf(bar->pressed);
        // The first step was made by PressScrollBar; the key repeat sets the pace of those that
        // follow.
        if (TestKeyRepeat(&bar->repeat))
            MoveTo(window, gadget, bar->position + StepOf(gadget, bar->pressed));
    }
    if (gadget->flags & GADGET_FLAGS_REPORT_DRAG)
        SendGadgetMessage(window, gadget, ACT_LMOUSE_DOWN);
}

static void PressScrollBar(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    T_SCROLLBAR* bar = ScrollBarOf(gadget);
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, true);
    HoldGadget(window, gadget, HoldScrollBar);
    InitKeyRepeat(&bar->repeat, _IntBase.prefs.keyDelay, _IntBase.prefs.keyRepeat);
    bar->pressed = PartAt(gadget, message->x, message->y);
    bar->state   = static_cast<uint16_t>((bar->state & SCROLL_STATE_WRAP) | StateOf(bar->pressed));
    const int32_t offset = IsHorizontal(gadget) ? message->x - gadget->screen.x : message->y - gadget->screen.y;
    // A press on the knob only notes where it was grabbed, measured from the knob's start. Any
    // other part moves the bar at once, before the first repeat.
    if (bar->pressed == SCROLL_KNOB)
        bar->grabOffset = static_cast<int16_t>(offset - TrackOf(gadget).start - bar->knobPosition);
    else
        MoveTo(window, gadget, bar->position + StepOf(gadget, bar->pressed));
}

static void ReleaseScrollBar(t_Window* window, t_gadget* gadget)
{
    T_SCROLLBAR* bar = ScrollBarOf(gadget);
    bar->state &= SCROLL_STATE_WRAP;
    bar->pressed = SCROLL_NONE;
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
    LetGadgetGo(window, gadget);
}

static bool KeyOnScrollBar(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    const T_SCROLLBAR* bar  = ScrollBarOf(gadget);
    // Shift doubles the step, in 64 bits so that a large one can't overflow.
    const int64_t      step = message->qualifiers & QUALIFIER_SHIFT ? 2 * int64_t{bar->step} : bar->step;
    switch (message->action)
    {
    case KEY_END:   MoveTo(window, gadget, LastPosition(gadget)); break;
    case KEY_HOME:  MoveTo(window, gadget, bar->min); break;
    case KEY_LEFT:  MoveTo(window, gadget, bar->position - step); break;
    case KEY_RIGHT: MoveTo(window, gadget, bar->position + step); break;
    default:        return false;
    }
    // ControlScrollBar reports message->action afterwards, so a key reaches the application as a
    // finished mouse action. Other keys return false above and leave the message as it was.
    message->action = ACT_LMOUSE_UP;
    return true;
}

bool ScrollBarInput(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (IsKeyMessage(message))
        return KeyOnScrollBar(window, gadget, message);
    switch (message->action)
    {
    case ACT_LMOUSE_UP:
        ReleaseScrollBar(window, gadget);
        break;
    case ACT_LMOUSE_DOWN:
    case ACT_LMOUSE_DBL:
        PressScrollBar(window, gadget, message);
        break;
    case ACT_WHEEL_UP:
    case ACT_WHEEL_DOWN:
        const int64_t step = message->action == ACT_WHEEL_UP ? -ScrollBarOf(gadget)->step : ScrollBarOf(gadget)->step;
        MoveTo(window, gadget, ScrollBarOf(gadget)->position + step);
        // As with keys, a wheel step is passed on as a release, because no separate one ends it.
        message->action = ACT_LMOUSE_UP;
        break;
    }
    // Only a key can be refused; mouse actions that the switch doesn't know count as handled too.
    return true;
}

static uint32_t ControlScrollBar(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (!ScrollBarInput(window, gadget, message))
        return 0;
    // Read after ScrollBarInput, which may have replaced the action.
    ReportGadgetAction(window, gadget, message->action);
    return 1;
}

// --- Creation

t_Node* InitScrollBarGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    T_SCROLLBAR* bar = NewTypeData<T_SCROLLBAR>(gadget);
    // The result is nullptr on success as well, so a caller can tell a failure only by
    // gadget->data, as InitOwnScrollBar does.
    if (!bar)
        return nullptr;
    bar->min      = init->min;
    bar->max      = init->max;
    bar->position = init->init_val;
    // A step or page of 0 becomes 1, so that arrows and track presses have an effect without being
    // set up.
    bar->step     = init->step ? init->step : 1;
    bar->page     = init->mark_width ? init->mark_width : int16_t{1};
    bar->after    = init->user_display;

    // The flags must be in place before the thickness is set below, as IsHorizontal reads them to
    // choose between height and width.
    gadget->flags   = init->flags;
    gadget->display = DisplayScrollBar;
    gadget->input   = ControlScrollBar;
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL);
    const int16_t thickness = static_cast<int16_t>(_IntBase.prefs.scrollBarWidth);
    (IsHorizontal(gadget) ? gadget->rect.h : gadget->rect.w) = thickness;
    return nullptr;
}

bool InitOwnScrollBar(t_gadget* bar, t_gadget* owner, uint32_t orientation, t_GadgetDisplay moved)
{
    // Only the orientation is given, so min and max are both 0 and the bar draws nothing until
    // SetScrollBar sets a larger max.
    const T_GADGETOBJECTINIT init = {.flags = orientation};
    bar->type                     = NODE_GADGET;
    InitScrollBarGadget(bar, &init);
    if (!bar->data)
        return false;
    ScrollBarOf(bar)->owner = owner;
    ScrollBarOf(bar)->moved = moved;
    return true;
}

void FreeOwnScrollBar(t_Window* window, t_gadget* bar)
{
    // The bar is let go before its data is given up, as HoldScrollBar works on that data while the
    // bar is held.
    LetGadgetGo(window, bar);
    FreeLater(bar->data);
}

void SetScrollBar(t_gadget* gadget, int32_t position, int32_t max, int32_t page)
{
    T_SCROLLBAR* bar = ScrollBarOf(gadget);
    bar->max         = max;
    // The page is stored in 16 bits, so a larger one is cut to INT16_MAX, and it is never below 1.
    bar->page        = static_cast<int16_t>(std::clamp<int32_t>(page, 1, INT16_MAX));
    // Comes last because LastPosition reads the new max and page. No callback follows, so an owner
    // can call this from its own moved callback without being called again.
    bar->position    = std::clamp(position, bar->min, LastPosition(gadget));
}

void ShowOwnScrollBar(t_Window* window, t_gadget* bar, const T_RPOS* rect)
{
    // Without a rectangle the bar keeps an empty one in place of its old place on the screen, and
    // isn't drawn.
    bar->screen = rect ? *rect : T_RPOS{};
    if (rect)
        DisplayScrollBar(window, bar);
}

bool GiveToScrollBar(t_Window* window, t_gadget* bar, T_MOUSE_MSG* message)
{
    // The release goes to the bar that is held even when the pointer has left it, or the hold
    // would not end.
    const bool isHeld = window->held == bar && message->action == ACT_LMOUSE_UP;
    // A release over a bar that isn't held is left to the owner, so a drag begun elsewhere in the
    // gadget can end above the bar.
    const bool isOn   = PointBoxColl(&bar->screen, message->x, message->y) && message->action != ACT_LMOUSE_UP;
    if (IsKeyMessage(message) || !(isHeld || isOn))
        return false;
    // The result needs no check, since keys were turned away above and all else returns true.
    ScrollBarInput(window, bar, message);
    return true;
}
