/*
 * Draws a palette's entries as a grid and turns mouse, drop, menu and colour selector events into
 * changes of them. The layout isn't stored: Step, Side and Columns derive it from the window's
 * present size, and PlaceOf serves both drawing and hit tests, so the two agree. Menu, picking and
 * dragging work on m_selected, while the colour selector works on m_edited, which may be another
 * entry. Both point into the palette's list, so an entry must be let go of before it is removed.
 * Open needs a view whose window exists, and Close ends the use of the palette.
 */
#include "tools/palette/swatches.h"

#include <algorithm>
#include <utility>

#include "exec/core/log.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "tools/frame/finder_drop.h"
#include "tools/frame/menus.h"

constexpr int32_t  SWATCH  = 16;        // pixels, as the next two: the usual size
constexpr int32_t  STEP    = 18;
constexpr int32_t  MARGIN  = 2;
constexpr uint16_t POINTER_SWATCH = 12;

constexpr uint32_t TEXT_NEW_COMMENT = 5;
constexpr uint32_t TEXT_SELECTOR    = 6;
constexpr uint32_t ITEM_SELECTOR    = 0;

// The alpha bits are forced on, so a colour with a low alpha is still drawn solid.
static uint32_t Shown(const T_PALETTE_ENTRY* entry)
{
    return ALPHA_OPAQUE | GetConstantTRGBA(&entry->colour);
}

void cSwatches::Open(cToolWindow* view, T_PALETTE* palette, int32_t columns)
{
    static const T_MENU_ROW MENU[] = {{1, "Pick", SWATCH_PICK, 'P'}, {1, "Delete", SWATCH_DELETE, 'D'}};

    m_view    = view;
    m_palette = palette;
    m_columns = columns;
    AttachPart(view->Window(), "Palette", 0);
    AddMenuRows(InitContextMenu(&m_menu, "Palette menu"), MENU);
}

void cSwatches::Close()
{
    // A drag leaves a drawing callback with a pointer to this object and a locked mouse image;
    // both must be undone before the object goes.
    OnLetGo();
    EmptyList(&m_menu.items, 0);
    RemoveResource(m_palette);
}

// --- The grid

// From one swatch to the next.
int32_t cSwatches::Step() const
{
    // A user area 200 wide with 8 columns gives a step of 25. The lower limit keeps the step above
    // zero in a tiny window, as others divide by it.
    return m_columns ? std::max(m_view->Window()->user.w / m_columns, MARGIN) : STEP;
}

int32_t cSwatches::Side() const
{
    // Keeps the usual ratio of swatch to gap: a step of 25 gives 25 * 16 / 18 = 22. Multiplying
    // first matters, since 16 / 18 alone would be 0.
    return Step() * SWATCH / STEP;
}

int32_t cSwatches::Columns() const
{
    // At least one, even in a window narrower than a step, because PlaceOf and RowsOutOfSight
    // divide by it.
    return std::max(m_view->Window()->user.w / Step(), 1);
}

// A spare place is where the next colour is added.
int32_t cSwatches::RowsOutOfSight() const
{
    // The 1 keeps a place free behind the last entry: 16 entries in 8 columns make 3 rows, the
    // third one empty. With 2 rows in sight, 1 is hidden.
    const int32_t rows = int32_t(m_palette->entries.size()) / Columns() + 1;
    return std::max(rows - std::max(m_view->Window()->user.h / Step(), 1), 0);
}

void cSwatches::ScrollTo(int32_t row)
{
    // Callers may ask for a row out of range, as the wheel does at either end. The upper limit is
    // never negative, which clamp needs.
    m_firstRow = std::clamp(row, 0, RowsOutOfSight());
}

T_RPOS cSwatches::PlaceOf(int32_t index) const
{
    const T_RPOS& user = m_view->Window()->user;
    // Rows scrolled away get a negative number and so a place above the user area. Unscrolled,
    // with 8 columns and a step of 18, index 10 is in column 2 of row 1: 38 pixels right and 20
    // down.
    const int32_t row  = index / Columns() - m_firstRow;
    return Area(user.x + MARGIN + index % Columns() * Step(), user.y + MARGIN + row * Step(), Side(), Side());
}

// The gap behind a swatch belongs to it: only a click behind the last one means the free space.
T_PALETTE_ENTRY* cSwatches::EntryAt(int32_t x, int32_t y) const
{
    int32_t index = 0;
    for (T_PALETTE_ENTRY& entry : m_palette->entries)
    {
        // The cell is a whole step wide and high, where the swatch is only Side. Entries out of
        // sight have cells too, so OnMouse checks the user area before it asks.
        const T_RPOS place = PlaceOf(index++), cell = Area(place.x, place.y, Step(), Step());
        if (PointBoxColl(&cell, x, y))
            return &entry;
    }
    return nullptr;
}

// Seven or eight swatches make the shorter side of a large palette, as long as the longer one fits into the parent.
void cSwatches::FitWindow()
{
    const t_Window* parent  = m_view->Window()->parent;
    const int32_t   count   = int32_t(m_palette->entries.size());
    const int32_t   side    = count < 16 ? 8 : 7;
    const int32_t   other   = std::max((count + side - 1) / side, 1);
    // The parent's width right of this window, in steps, less one. Without a parent nothing limits
    // the width.
    const int32_t   room    = parent ? (parent->user.w - m_view->Window()->relative.x) / STEP - 1 : other;
    // With 256 entries side is 7 and other is 37. If there is room for 39, that makes 37 columns
    // and 7 rows; with room for 20 it makes 20 columns and 13 rows. A small palette of 5 gets 8
    // columns and 1 row.
    const int32_t   columns = std::max(std::min(other, room), side);
    const int32_t   rows    = std::max((count + columns - 1) / columns, std::min(other, side));

    // A spare row is where the next colour is added.
    m_view->SetUserSize(STEP * columns + 2 * MARGIN, STEP * (rows + 1) + MARGIN);
}

// Beside the swatches: which part of all rows is in sight.
void cSwatches::DrawScrollMark() const
{
    constexpr int32_t  WIDTH = 2;
    constexpr uint32_t GREY  = 0xFF909090;      // on dark pages and on light windows

    const T_RPOS& user   = m_view->Window()->user;
    // With 10 rows of which 5 are in sight, the mark is half as high as the user area, and at
    // first row 5 it ends exactly at the lower edge.
    const int32_t hidden = RowsOutOfSight(), rows = hidden + std::max(user.h / Step(), 1);
    if (hidden)
        DrawRectangle(user.x + user.w - WIDTH, user.y + user.h * m_firstRow / rows, WIDTH, user.h * (rows - hidden) / rows, GREY);
}

void cSwatches::DrawPart()
{
    const t_Window* window = m_view->Window();
    int32_t         index  = 0;
    ScrollTo(m_firstRow);       // the window may have grown
    DrawScrollMark();
    for (const T_PALETTE_ENTRY& entry : m_palette->entries)
    {
        const T_RPOS place = PlaceOf(index++);
        // Entries come row by row: those above the first row are passed over, and the first one
        // below the window ends the loop.
        if (place.y < window->user.y)
            continue;
        if (place.y >= window->user.y + window->user.h)
            break;
        DrawRectangle(place.x, place.y, place.w, place.h, Shown(&entry));
        if (&entry == m_selected)
            DrawOutLineBox(place.x, place.y, place.w + 1, place.h + 1, ALPHA_OPAQUE | ContrastColourI(COLOUR_WHITE, Shown(&entry)));
        if (CurrentScreen()->windowHandler->underMouse == window && PointBoxColl(&place, window->mouseX, window->mouseY))
            SetMouseImage(POINTER_SWATCH);
    }
}

// --- Entries

void cSwatches::Change()
{
    m_view->Window()->state |= WINDOW_MODIFIED;
}

void cSwatches::Select(T_PALETTE_ENTRY* entry)
{
    m_selected = entry;
    SetWindowSubTitle(m_view->Window(), entry ? entry->comment : "");
}

void cSwatches::Add(const T_RGBA& colour)
{
    AddPaletteEntry(m_palette, colour, m_texts[TEXT_NEW_COMMENT]);
    // Counted after the entry was added, so that a row it has begun is included.
    ScrollTo(RowsOutOfSight());
    Change();
}

void cSwatches::Delete()
{
    // The selector holds pointers to the entry's colour and comment, so it is closed while the
    // entry still exists.
    if (m_selected == m_edited)
        CloseSelector();
    // The drag callback reads m_selected, which is about to become null.
    OnLetGo();
    // Compared by address, as two entries may have the same colour and comment. A list leaves the
    // other entries where they are, so pointers to them stay good.
    m_palette->entries.remove_if([this](const T_PALETTE_ENTRY& entry) { return &entry == m_selected; });
    // Only now, since the comparison above needs m_selected.
    Select(nullptr);
    Change();
}

// --- The colour selector

void cSwatches::Edit(T_PALETTE_ENTRY* entry)
{
    constexpr int32_t LONGEST_COMMENT = 127;
    constexpr int16_t GAP = 4;

    // One selector at a time: the old one goes before m_edited and m_commentBefore are taken for
    // the new entry.
    CloseSelector();
    const T_COLOURSEL_INIT init = {.owner = m_view->Window(), .colour = &entry->colour, .hsi = &entry->hsi, .channel = CHANNEL_HUE,
                                   .id = ITEM_SELECTOR, .title = m_texts[TEXT_SELECTOR]};
    m_selector = AddColourSelector(&init);
    if (!m_selector)
        return;
    m_edited        = entry;
    // The text field below is given the entry's own buffer, so a cancel needs this copy to restore
    // the comment.
    m_commentBefore = entry->comment;
    SetWindowSubTitle(m_selector, entry->comment);

    // Two more rows, above whatever keeps to the lower edge.
    const int16_t row = int16_t(GetFontHeight(_IntBase.prefs.gadgetFont) + GAP);
    // Measured before the window grows. With a user height of 200 and the highest of the bottom
    // gadgets at 170, the new rows begin at 170; without such gadgets they begin at 200.
    int16_t       top = m_selector->user.h;
    for (const t_gadget* gadget : m_selector->gadgets->gadgets)
        if (gadget->flags & GADGET_FLAGS_FROM_BOTTOM)
            top = std::min(top, gadget->rect.y);
    SizeWindow(m_selector, m_selector->rect.w, int16_t(m_selector->rect.h + 2 * row + GAP));
    NewGadget(m_selector->gadgets, "comment", {.x = GAP, .y = top, .type = GADGET_TYPE_TEXT});
    t_gadget* comment = NewGadget(m_selector->gadgets, "comment",
                                  {.x = GAP, .y = int16_t(top + row), .type = GADGET_TYPE_STRING,
                                   .base_width = int16_t(m_selector->user.w - 2 * GAP), .item_code = SWATCH_COMMENT,
                                   .max = LONGEST_COMMENT, .type_data = entry->comment, .data_size = PALETTE_COMMENT_SIZE});
    StringOf(comment)->flags |= STRING_TELLS_END;       // its owner may close before there is an answer
}

void cSwatches::EndEdit(uint32_t answer)
{
    // Only a cancel restores the comment; an OK and a terminate both keep what was typed. The old
    // text fits, as it came from this same field.
    if (m_edited && answer == ACT_REQUESTER_CANCEL)
        strcpy(m_edited->comment, m_commentBefore.c_str());
    else if (m_edited)
    {
        Change();
        Select(m_selected);     // the title shows the new comment
    }
    m_selector = nullptr;
    m_edited   = nullptr;
}

void cSwatches::CloseSelector()
{
    // m_selector isn't cleared here: EndEdit does that when the answer arrives.
    if (m_selector)
        SendWindowMessage(m_selector, 0, ACT_TERMINATE, nullptr);
}

// --- The mouse

void cSwatches::Press(T_PALETTE_ENTRY* entry)
{
    if (!entry)
    {
        // A click into free space adds an entry and selects it, and no drag begins.
        Add({});
        Select(&m_palette->entries.back());
        return;
    }
    Select(entry);
    m_dragging = true;
    // The callback captures nothing and gets this object through its argument. It reads the
    // selected entry each time it draws, so m_selected must stay set until OnLetGo.
    SetMouseDisplayExtra([](void* own)
    {
        const auto* swatches = static_cast<cSwatches*>(own);
        DrawDraggedColour(Shown(swatches->m_selected), swatches->Side(), swatches->Side());
    }, this);
    LockMouseImage();
}

void cSwatches::OnLetGo()
{
    // May be called at any time: the flag is cleared at the first call, so the mouse image is
    // unlocked once for each lock.
    if (!std::exchange(m_dragging, false))
        return;
    SetMouseDisplayExtra(nullptr, nullptr);
    UnLockMouseImage();
}

void cSwatches::Drop(const T_MOUSE_MSG& mouse)
{
    OnLetGo();
    if (FindWindowAtPoint(&CurrentScreen()->windowHandler->windows, mouse.x, mouse.y) != m_view->Window())
    {
        // The other window gets pointers to a copy, not into the palette.
        T_PALETTE_ENTRY dragged = *m_selected;
        DropColour(&dragged.colour, &dragged.hsi, mouse.x, mouse.y);
    }
    else if (T_PALETTE_ENTRY* target = EntryAt(mouse.x, mouse.y); target && target != m_selected)
    {
        SetPaletteColour(target, m_selected->colour);
        Change();
    }
}

bool cSwatches::OnMouse(const T_MOUSE_MSG& mouse)
{
    // Tested before the user area, because a drag may end anywhere on the screen.
    if (mouse.action == ACT_LMOUSE_UP && m_dragging)
    {
        Drop(mouse);
        return true;
    }
    if (!PointBoxColl(&m_view->Window()->user, mouse.x, mouse.y))
        return false;
    T_PALETTE_ENTRY* entry = EntryAt(mouse.x, mouse.y);
    if (mouse.action & ACT_MOUSE_WHEEL)
        ScrollTo(m_firstRow + (mouse.action & ACT_WHEEL_DOWN ? 1 : -1));
    else if (mouse.action == ACT_LMOUSE_DOWN)
        Press(entry);
    else if (entry && mouse.action == ACT_LMOUSE_DBL)
    {
        Select(entry);
        Edit(entry);
    }
    else if (entry && mouse.action == ACT_RMOUSE_UP)
    {
        // The menu's items act on m_selected, so the entry is selected before the menu opens.
        Select(entry);
        OpenContextMenu(&m_menu, mouse.x, mouse.y, "Palette context menu", nullptr);
    }
    else
        return false;
    return true;
}

// The right button takes a colour and goes on picking.
void cSwatches::Pick(const T_MOUSE_MSG& mouse)
{
    if (m_selected && (mouse.action == ACT_LMOUSE_DOWN || mouse.action == ACT_RMOUSE_DOWN))
    {
        T_RGBA colour;
        IntToRGBA(ReadPickedColour(&mouse), &colour);
        SetPaletteColour(m_selected, colour);
        Change();
    }
    // The left button ends the picking even when nothing is selected.
    if (mouse.action == ACT_LMOUSE_DOWN)
        EndColourPicking(m_view->Window());
}

void cSwatches::ShowHover(const T_MOUSE_MSG& mouse) const
{
    constexpr uint32_t TIME = 1000;     // ms
    if (const T_PALETTE_ENTRY* entry = EntryAt(mouse.x, mouse.y))
        ShowHoverText({.text = FormatText("%s (%d,%d,%d).", entry->comment, int(entry->colour.r),
                                          int(entry->colour.g), int(entry->colour.b)),
                       .time = TIME, .x = mouse.x, .y = int16_t(mouse.y - SWATCH)});
}

// --- From the window

uint32_t cSwatches::OnMessage(uint32_t item, uint32_t message, void* data)
{
    const bool isAnswer = message == ACT_REQUESTER_OK || message == ACT_REQUESTER_CANCEL || message == ACT_REQUESTER_TERMINATE;
    // The item is the id that Edit gave the selector. An answer with any other id is refused with
    // 0.
    if (isAnswer && item == ITEM_SELECTOR)
        EndEdit(message);
    else if (message == ACT_RECEIVE_OBJECT && item == DROPPED_COLOUR)
        Add(*static_cast<const T_RGBA*>(data));
    else if (message == ACT_CAPTURED_MOUSE)
        Pick(*static_cast<const T_MOUSE_MSG*>(data));
    else if (message == ACT_HOVER)
        ShowHover(*static_cast<const T_MOUSE_MSG*>(data));
    else
        return 0;
    return 1;
}

bool cSwatches::OnItem(uint32_t item)
{
    if (m_selected && item == SWATCH_DELETE)
        Delete();
    else if (m_selected && item == SWATCH_PICK)
        StartColourPicking(m_view->Window());
    else if (m_edited && item == SWATCH_COMMENT)
        Change();
    // Tells whether the number belongs to the swatches, not whether something was done. The range
    // test needs SWATCH_DELETE to stay the lowest and SWATCH_COMMENT the highest.
    return item >= SWATCH_DELETE && item <= SWATCH_COMMENT;
}
