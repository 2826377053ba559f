// What the windows of a page share.
#include <algorithm>

#include "intuition/intuition.h"
#include "plugins/loomby/page.h"

// Gives the windows that belong to a page their shared behaviour: where they open, how Escape
// closes them, and how they fill a scrolling box with checks. A window opens only after its place
// has been moved clear of the tool bar and into the usable screen area. AddCombo and EndCombo form
// a pair, and the gadgets added between them land inside the box.
bool cDesignWindow::OpenDialog(const char* title, const T_RPOS& rect, uint32_t flags, uint32_t mask)
{
    T_RPOS room;
    GetMaximiseArea(&room);
    GrowWithFont();

    // The tool bar stays in front of all pages and their windows.
    const T_RPOS  bar   = m_page->Loomby()->ToolBarPlace(), grown = Grown(rect), whole = Area(rect.x, rect.y, grown.w, grown.h);
    // With a bar from 0 to 310, an overlapping window wanted at 187 opens at 310.
    const int32_t x     = RectanglesOverlap(&whole, &bar) ? bar.x + bar.w : rect.x;
    // The lower bound is applied last, so a window too large for the room keeps its top left
    // corner visible. The grown size serves only for these limits, and the plain one is passed on.
    const T_RPOS  place = Area(std::max<int32_t>(std::min<int32_t>(x, room.x + room.w - whole.w), room.x),
                               std::max<int32_t>(std::min<int32_t>(rect.y, room.y + room.h - whole.h), room.y), rect.w, rect.h);
    if (!OpenWindow(title, {.rect = place, .flags = DIALOG_FLAGS | flags, .mask = mask | IDCMP_KEY, .iconBank = m_page->Window()->iconBank,
                            .parent = m_page->Window()}))
        return false;
    SetWindowSubTitle(Window(), (m_gadget ? m_gadget->name : m_page->design.name).c_str());
    WindowToFront(Window());
    return true;
}

uint32_t cDesignWindow::OnMessage(uint32_t item, uint32_t message, void*)
{
    if (message != ACT_KEY || item != KEY_ESCAPE)
        return 0;
    RemoveWindow(Window());
    return 1;
}

t_gadget* cDesignWindow::AddCombo(uint32_t item, const T_RPOS& area)
{
    t_gadget* combo = Add(GADGET_TYPE_COMBO, "Combo", item, area,
                          {.flags = GADGET_FLAGS_XY | GADGET_FLAGS_REPORT_DRAG | GADGET_FLAGS_NO_BORDER});
    // From here on new gadgets go into the combo, until EndCombo restores the window's own list.
    SaveSetGadgetList(Window()->gadgets, &ComboOf(combo)->contents);
    return combo;
}

void cDesignWindow::EndCombo(t_gadget* combo)
{
    RestoreGadgetList(Window()->gadgets);
    // The contents are complete only now, so their extent is worked out before the scroll position
    // is set.
    UpdateComboUserArea(combo);
    SetComboScrollPos(combo, 0, 0);
}

t_gadget* cDesignWindow::AddCheck(const char* text, uint32_t item, int32_t x, int32_t y, bool checked)
{
    return Add(GADGET_TYPE_CHECK_BOX, text, item, Area(x, y),
               {.init_val = checked, .flags = GADGET_FLAGS_AUTOSIZE, .action = ACT_LMOUSE_UP});
}
