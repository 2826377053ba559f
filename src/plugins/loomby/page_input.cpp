// Mouse and keys on a page, and what is drawn over its gadgets: marks, handles and the tab order.
#include <algorithm>
#include <utility>

#include "intuition/intuition.h"
#include "intuition/parts/border.h"
#include "picasso/picasso.h"
#include "plugins/loomby/page.h"

namespace
{
// Turns mouse and key messages into marks, moves, resizes, new gadgets and tab numbers, and draws
// the designer's signs over the page. A press decides what is held: m_band for a tool or empty
// ground, m_grip for a gadget or a handle. Messages begin and end a hold; in between, DrawPart
// follows the pointer on each display pass before it draws the marks. OnLetGo ends the hold. While
// m_nextTabNumber isn't 0, clicks on gadgets number them instead.
constexpr int16_t HANDLE_SIZE = 6;      // pixels, as the next two
constexpr int16_t LEAST_SIZE  = 16;
constexpr int16_t DRAG_START  = 5;

struct T_HANDLE
{
    uint16_t zone;              // T_BORDER_ZONE
    int32_t  column, row;       // 0 before the gadget, 1 at its middle, 2 behind it
    uint16_t pointer;
};

constexpr T_HANDLE HANDLES[] = {
    {ZONE_TOP_LEFT, 0, 0, POINTER_DIAGONAL_FALLING},
    {ZONE_TOP, 1, 0, POINTER_VERTICAL},
    {ZONE_TOP_RIGHT, 2, 0, POINTER_DIAGONAL_RISING}, {ZONE_LEFT, 0, 1, POINTER_HORIZONTAL},
    {ZONE_RIGHT, 2, 1, POINTER_HORIZONTAL},
    {ZONE_BOTTOM_LEFT, 0, 2, POINTER_DIAGONAL_RISING},
    {ZONE_BOTTOM, 1, 2, POINTER_VERTICAL},
    {ZONE_BOTTOM_RIGHT, 2, 2, POINTER_DIAGONAL_FALLING},
};

// The handles lie just outside the box. With x 100 and a width of 50 the three columns are at 94,
// 122 and 150; multiplying before halving keeps the last one flush at odd widths too.
T_RPOS PlaceOfHandle(const T_DESIGN* gadget, const T_HANDLE& handle)
{
    const T_RPOS& box = gadget->live->screen;
    return Area(box.x - HANDLE_SIZE + handle.column * (box.w + HANDLE_SIZE) / 2,
                box.y - HANDLE_SIZE + handle.row * (box.h + HANDLE_SIZE) / 2, HANDLE_SIZE, HANDLE_SIZE);
}

const T_HANDLE* PageHitHandle(const T_DESIGN* gadget, int32_t x, int32_t y)
{
    for (const T_HANDLE& handle : HANDLES)
        if (const T_RPOS place = PlaceOfHandle(gadget, handle); PointBoxColl(&place, x, y))
            return &handle;
    return nullptr;
}

void PageDrawMarkFrame(const T_DESIGN* gadget, uint32_t colour)
{
    const T_RPOS& box = gadget->live->screen;
    DrawOutLineBox(box.x, box.y, box.w, box.h, colour);
    for (const T_HANDLE& handle : HANDLES)
    {
        const T_RPOS place = PlaceOfHandle(gadget, handle);
        DrawRectangle(place.x, place.y, place.w, place.h, colour);
    }
}

bool IsExtending(uint16_t qualifiers)
{
    return qualifiers & (QUALIFIER_SHIFT | QUALIFIER_CTRL);
}
}

// --- The mouse

// The one on top was added last.
T_DESIGN* cPage::GadgetAt(int16_t x, int16_t y) const
{
    T_DESIGN* found = nullptr;
    for (T_DESIGN* gadget : Gadgets())
        if (GadgetCollisionCheck(Window(), gadget->live, x, y, true))
            found = gadget;
    return found;
}

// The only marked one has the handles.
T_DESIGN* cPage::HandleGadget() const
{
    const std::vector<T_DESIGN*> marked = Marked();
    return marked.size() == 1 && m_nextTabNumber == 0 ? marked.front() : nullptr;
}

void cPage::Press(T_DESIGN* gadget, const T_MOUSE_MSG& mouse)
{
    // Asked before any mark changes: a handle lies outside its gadget, so the press would
    // otherwise count as one on empty ground and clear the mark.
    T_DESIGN*       handled = HandleGadget();
    const T_HANDLE* handle  = handled ? PageHitHandle(handled, mouse.x, mouse.y) : nullptr;
    const bool      isTool  = m_loomby->ChosenTool() != TOOL_SELECTOR;
    // FollowDrag adds the way of the pointer to the noted boxes, so this comes before anything
    // moves.
    NoteBoxes();
    if (handle && !isTool)
    {
        m_grip    = Grip::Handle;
        m_handle  = handle->zone;
        m_current = handled;
        SetMouseImage(handle->pointer);
        LockMouseImage();
        SetMouseLimits(&Window()->user);
        return;
    }

    // A press on one of several marked gadgets may be the start of dragging them all.
    if (!IsExtending(mouse.qualifiers) && !(gadget && gadget->IsMarked()))
        ClearMarks();
    // With a tool chosen the band starts on top of a gadget too, so a new one can be drawn inside
    // a group.
    if (!gadget || isTool)
    {
        m_band.Start(Window(), mouse);
        m_bandIsNew = true;
        return;
    }
    if (!IsExtending(mouse.qualifiers))
        gadget->Mark();
    m_grip    = Grip::Pressed;
    m_current = gadget;
    m_gripX   = mouse.x;
    m_gripY   = mouse.y;
    SetMouseImage(POINTER_HAND);
    LockMouseImage();
}

void cPage::Release(const T_MOUSE_MSG& mouse)
{
    const uint16_t tool = m_loomby->ChosenTool();
    if (m_band.IsOn() && tool != TOOL_SELECTOR)
    {
        const T_RPOS area = m_band.Area(Window());
        // A band of 5 by 40 makes a gadget of 16 by 40, and a mere click one of 16 by 16.
        Create(tool, {area.x, area.y, std::max(area.w, LEAST_SIZE), std::max(area.h, LEAST_SIZE)});
        m_otherTool = tool;
        m_loomby->ChooseTool(TOOL_SELECTOR);
    }
    else if (m_grip == Grip::Pressed && !IsExtending(mouse.qualifiers))
    {
        // The button came up without a drag. Press kept several marks in case there was one; now
        // just the clicked gadget stays marked.
        ClearMarks();
        m_current->Mark();
    }
    else if (m_grip == Grip::Pressed && !(mouse.qualifiers & QUALIFIER_SHIFT))
        m_current->Mark(!m_current->IsMarked());
    OnLetGo();
}

void cPage::OnLetGo()
{
    m_band.End();
    // Without a grip no pointer image was locked, so there is nothing to undo beyond the band.
    if (std::exchange(m_grip, Grip::None) == Grip::None)
        return;
    UnLockMouseImage();
    FreeMousePointer();
    if (IsOpen())
        RecordBoxes();
}

void cPage::Number(T_DESIGN* gadget, uint16_t action)
{
    if (gadget->itemCode == 0)
        return;
    if (action == ACT_RMOUSE_DOWN)
        m_nextTabNumber = gadget->tabNumber;
    if (action != ACT_LMOUSE_DOWN)
        return;

    // The one that had the number gets the clicked one's, so that no number is there twice.
    for (T_DESIGN* other : Gadgets())
        if (other != gadget && other->tabNumber == m_nextTabNumber)
            other->tabNumber = gadget->tabNumber;
    // With 3 to be given, a click on number 5 makes it 3, the former 3 becomes 5, and the next
    // click gives 4. The loop above needs the old number, so it is overwritten last.
    gadget->tabNumber = m_nextTabNumber++;
    Change();
}

void cPage::OpenMenu(T_DESIGN* gadget, const T_MOUSE_MSG& mouse)
{
    if (gadget)
        m_current = gadget;
    for (const uint32_t item : {ITEM_ALIGN_LEFT, ITEM_ALIGN_TOP})
        FindModMenuFlags(&m_gadgetMenu, item, MENU_DISABLED, Marked().empty(), 1);
    OpenContextMenu(gadget ? &m_gadgetMenu : &m_windowMenu, mouse.x, mouse.y, nullptr, nullptr);
}

bool cPage::OnMouse(const T_MOUSE_MSG& mouse)
{
    // Kept from before Release, which ends the hold: the message that ended it must still count as
    // taken.
    const bool isHolding = m_band.IsOn() || m_grip != Grip::None;
    if (isHolding && mouse.action == ACT_LMOUSE_UP)
        Release(mouse);
    // A release counts wherever the pointer is, and other messages during a hold are swallowed.
    // Without a hold, those outside the user area are refused.
    if (isHolding || !PointBoxColl(&Window()->user, mouse.x, mouse.y))
        return isHolding;

    T_DESIGN* gadget = GadgetAt(mouse.x, mouse.y);
    if (m_nextTabNumber != 0 && gadget)
        Number(gadget, mouse.action);
    else if (mouse.action == ACT_LMOUSE_DOWN)
        Press(gadget, mouse);
    else if (mouse.action == ACT_LMOUSE_DBL && gadget)
        PagePropertiesWindow(this, m_current = gadget);
    else if (mouse.action == ACT_RMOUSE_UP)
        OpenMenu(gadget, mouse);
    return true;
}

// The pointer goes back to where it was pressed, so that a gadget can be moved by a single pixel.
void cPage::FollowDrag()
{
    const int32_t dx = Window()->mouseX - m_gripX, dy = Window()->mouseY - m_gripY;
    if (m_grip == Grip::Pressed)
    {
        // The larger of the two ways counts, so 4 across and 4 down is still a click.
        if (std::max(std::abs(dx), std::abs(dy)) < DRAG_START)
            return;
        m_grip = Grip::Dragged;
        // dx and dy still tell of the old position after this, so the boxes first move on a later
        // pass.
        SetMouseXY(m_gripX, m_gripY);
        return;
    }
    for (T_DESIGN* gadget : Marked())
    {
        // Counted from the box at the press, so that passes don't add up. From the right edge the
        // sign turns: 10 pixels to the right take an x of 30 to 20.
        gadget->box.x = int16_t(gadget->before.x + (gadget->flags & GADGET_FLAGS_FROM_RIGHT ? -dx : dx));
        gadget->box.y = int16_t(gadget->before.y + (gadget->flags & GADGET_FLAGS_FROM_BOTTOM ? -dy : dy));
        Show(gadget);
    }
}

void cPage::FollowHandle()
{
    constexpr int32_t KNOB_LENGTH = 8, KNOB_MARGIN = 4;

    const t_Window* window = Window();
    // This rect counts from the left and top of the user area whichever edges the design keeps to.
    // The pointer is brought to the same origin, and PlaceAt converts back.
    T_RPOS          area   = m_current->live->rect;
    GenericResize(&area, LEAST_SIZE, LEAST_SIZE, int16_t(window->mouseX - window->user.x),
                  int16_t(window->mouseY - window->user.y), m_handle);
    // Just for a gadget with exactly one direction. A horizontal one pulled to 200 by 20 gets a
    // knob of 8 by 16, in place of the size from NewDesign.
    if (const uint32_t direction = m_current->flags & GADGET_FLAGS_XY; direction != 0 && direction != GADGET_FLAGS_XY)
    {
        m_current->markWidth  = direction == GADGET_FLAGS_HORIZONTAL ? KNOB_LENGTH : area.w - KNOB_MARGIN;
        m_current->markHeight = direction == GADGET_FLAGS_HORIZONTAL ? area.h - KNOB_MARGIN : KNOB_LENGTH;
    }
    PlaceAt(m_current, area);
}

void cPage::FollowBand()
{
    T_RPOS area = m_band.Area(Window());
    area.x += Window()->user.x;
    area.y += Window()->user.y;
    // With a tool chosen the band outlines the gadget to come and marks nothing. The flag tells
    // the first pass of a band from the later ones.
    if (t_gadget* first = FirstOf(Window()->gadgets->gadgets); first && m_loomby->ChosenTool() == TOOL_SELECTOR)
        MarkGadgetsInArea(first, &area, std::exchange(m_bandIsNew, false));
}

// --- Keys

// Tab and the arrows go to a neighbour as they would in the finished window. They never move a gadget.
bool cPage::Navigate(const T_KEY_MSG& key)
{
    constexpr std::pair<uint16_t, uint32_t> DIRECTIONS[] = {
        {KEY_TAB, FOCUS_NEXT}, {KEY_UP, FOCUS_UP}, {KEY_DOWN, FOCUS_DOWN}, {KEY_LEFT, FOCUS_LEFT}, {KEY_RIGHT, FOCUS_RIGHT}};

    const auto* direction = std::ranges::find(DIRECTIONS, key.key, &std::pair<uint16_t, uint32_t>::first);
    if (direction == std::end(DIRECTIONS) || !m_current)
        return false;
    // The designer keeps its gadgets passive, but the search has to be able to reach them. Show
    // puts both flags back below, so nothing may return in between.
    for (T_DESIGN* gadget : Gadgets())
        gadget->live->flags &= ~uint32_t{GADGET_FLAGS_PASSIVE | GADGET_FLAGS_DISABLED};
    const bool isBack = key.key == KEY_TAB && (key.qualifiers & QUALIFIER_SHIFT);
    m_current =
        reinterpret_cast<T_DESIGN*>(FindNextGadget(Window(), m_current->live, isBack ? FOCUS_PREVIOUS : direction->second)->userWord);
    for (T_DESIGN* gadget : Gadgets())
        Show(gadget);

    // Shift or Ctrl keeps the earlier marks, and Ctrl also leaves the new gadget's mark alone.
    // Ctrl with the arrows and then Space can so pick out scattered gadgets.
    if (!IsExtending(key.qualifiers))
        ClearMarks();
    if (!(key.qualifiers & QUALIFIER_CTRL))
        m_current->Mark();
    return true;
}

bool cPage::OnKey(const T_KEY_MSG& key)
{
    if (m_grip != Grip::None)
        return true;
    switch (key.key)
    {
    case KEY_DELETE:             Delete(); return true;
    case KEY_ESCAPE:             m_nextTabNumber = 0; return true;
    case KEY_CTRL_A + 'B' - 'A': ToggleFlags(GADGET_FLAGS_BOLD); return true;
    case KEY_CTRL_A + 'I' - 'A': ToggleFlags(GADGET_FLAGS_ITALICS); return true;
    // The two tools change places, so pressing the key twice leads back to the first.
    case 'z':                    m_loomby->ChooseTool(std::exchange(m_otherTool, m_loomby->ChosenTool())); return true;
    case KEY_SPACE:
        if (m_current)
            m_current->Mark(!m_current->IsMarked());
        return true;
    default:
        return Navigate(key);
    }
}

// --- Drawing

void cPage::DrawTabOrder()
{
    constexpr uint32_t LINK_COLOURS[] = {0xFF0000FF, 0xFF00FF00};       // to the previous one, to the next

    const std::vector<T_DESIGN*> gadgets = Gadgets();
    // Made anew from the numbers on each pass, so the lines follow a click at once.
    PageTabLinks(Designs());
    // The start bit is masked out before the comparison. A target without an item code is skipped,
    // as a link of 0 would match it. The second link is shifted by one pixel, so that both lines
    // between neighbours can be seen.
    for (const T_DESIGN* from : gadgets)
        for (const T_DESIGN* to : gadgets)
            for (const int link : {0, 1})
                if (to->itemCode != 0 && (from->tab[link] & ~TAB_CHAIN_START) == to->itemCode)
                    DrawLine(from->live->screen.x + link, from->live->screen.y, to->live->screen.x + link,
                             to->live->screen.y, LINK_COLOURS[link]);
    FlushDrawBuffers(nullptr, nullptr, true);

    _FontBase.activeFont = _IntBase.prefs.gadgetFont;
    SetConsoleColour(SchemeColour(COLOUR_MENU_TEXTHI));
    for (const T_DESIGN* gadget : gadgets)
    {
        const std::string label  = gadget->itemCode != 0 ? std::to_string(gadget->tabNumber) : "X";
        const bool        isNext = gadget->itemCode != 0 && gadget->tabNumber == m_nextTabNumber;
        const T_RPOS&     box    = gadget->live->screen;
        DrawRectangle(box.x, box.y, GetStringWidth(label.c_str()) + 4, GetActiveFontHeight() + 4,
                      SchemeColour(isNext ? COLOUR_SYSTEM_TEXT : COLOUR_MENU_HI));
        SetConsoleXY(box.x + 2, box.y + 1);
        Print("%s", label.c_str());
    }
}

void cPage::DrawPart()
{
    constexpr uint32_t MARKED = 0xFFFFFFFF, DRAGGED = 0xFFFF00FF;

    const t_Window* window = Window();
    const uint32_t  phase  = NextDashPhase(&m_dashPhase);
    if (m_band.IsOn())
        FollowBand();
    else if (m_grip == Grip::Handle)
        FollowHandle();
    else if (m_grip != Grip::None)
        FollowDrag();

    // The gadgets' texts still wait, and would cover all that follows.
    FlushDrawBuffers(nullptr, nullptr, true);
    m_band.Draw(window, phase);
    for (const T_DESIGN* gadget : Marked())
    {
        const T_RPOS& box = gadget->live->screen;
        // The solid frame lies under the dashes and shows in their gaps.
        DrawOutLineBox(box.x - 1, box.y - 1, box.w + 2, box.h + 2, SchemeColour(COLOUR_SYSTEM_TEXT));
        DrawDottedBox(box.x - 1, box.y - 1, box.w + 2, box.h + 2, m_grip == Grip::Dragged ? DRAGGED : MARKED, phase);
    }
    if (m_nextTabNumber != 0)
        DrawTabOrder();
    if (const T_DESIGN* gadget = HandleGadget())
    {
        PageDrawMarkFrame(gadget, SchemeColour(COLOUR_MENU_HI));
        // With several pages open, just the active one sets the pointer image.
        if (const T_HANDLE* handle = PageHitHandle(gadget, window->mouseX, window->mouseY); handle && window == IGetActiveWindow())
            SetMouseImage(handle->pointer);
    }
}
