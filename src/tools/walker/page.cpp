/*
 * Lays out and draws a page, with the description and its controls above the view gadget.
 * OpenPage() must succeed first, since it makes the window and m_view; PlaceAt() then sizes
 * everything and has FitControls() shift the controls. Draw() and DisplayView() take their item
 * from Shown() and leave the contents out when there is none.
 */
#include "tools/walker/page.h"

#include <algorithm>
#include <utility>

#include "intuition/application/command.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "picasso/draw/draw.h"
#include "tools/frame/page.h"

constexpr int32_t MARGIN = 2;

static T_RPOS DrawSunkenFrame(const T_RPOS& r)
{
    DrawInverseWorkBorder(r.x, r.y, r.w - 1, r.h - 1, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
    // One pixel less on each side keeps the contents off the border: 100 by 50 leaves 98 by 48.
    const T_RPOS inside = Area(r.x + 1, r.y + 1, r.w - 2, r.h - 2);
    ClipInsideWindowRect(&inside);
    return inside;
}

bool cWalkerPage::OpenPage(const char* title, int32_t infoLines, uint16_t viewType, T_GADGETOBJECTINIT view)
{
    t_Window* parent = m_walker.Window();
    if (!OpenWindow(title, {.rect = Area(0, 0, parent->user.w, parent->user.h), .flags = WF_CHILD | WF_CLIP_PARENT, .mask = IDCMP_KEY,
                            .parent = parent}))
        return false;
    m_infoLines = infoLines;
    view.flags |= GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_REPORT_DRAG;
    view.action = ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL | ACT_RMOUSE_UP | ACT_RMOUSE_DOWN | ACT_MOUSE_WHEEL;
    if (viewType == GADGET_TYPE_USER)
        view.user_display = DisplayView;
    // The size of 100 by 100 is provisional: PlaceAt() sets the real one.
    m_view = Add(viewType, "Walker View", WALKER_VIEW, Area(MARGIN, InfoHeight(), 100, 100), view);
    return true;
}

int32_t cWalkerPage::InfoHeight() const
{
    return m_infoLines * LineHeight() + 3 * MARGIN;
}

void cWalkerPage::RemoveControls()
{
    for (t_gadget* control : LiveNodesOf<t_gadget>(Window()->gadgets->gadgets))
        if (control != m_view)
            RemoveGadget(Window(), control);
    // The shift belonged to the removed controls; new ones start unshifted.
    m_controlsShift = 0;
}

// On a narrow page they take their room from the description.
void cWalkerPage::FitControls(int32_t width)
{
    int32_t end = 0;
    // Adding the present shift gives the right edge that the controls would have without it.
    for (const t_gadget* control : Window()->gadgets->gadgets)
        if (control != m_view)
            end = std::max(end, control->base.x + control->base.w + m_controlsShift);
    // With end 300, width 260 and m_infoWidth 200, the shift is 42. The upper bound leaves the
    // description a strip of MARGIN pixels; with m_infoWidth 0 nothing moves.
    const int32_t shift = std::clamp(end + MARGIN - width, 0, std::max(m_infoWidth - MARGIN, 0));
    // Controls move by the difference to the last shift: from 10 to 42 is 32 pixels to the left.
    // On a page that has grown, the step is negative and brings them back.
    const int32_t step = shift - std::exchange(m_controlsShift, shift);
    for (t_gadget* control : Window()->gadgets->gadgets)
        if (control != m_view)
            Place(control, Area(control->base.x - step, control->base.y));
}

void cWalkerPage::PlaceAt(const T_RPOS& area, bool viewAlone)
{
    const int32_t top = viewAlone ? 0 : InfoHeight() + 2 * MARGIN;
    m_isViewAlone = viewAlone;
    SizeWindow(Window(), area.w, area.h);
    IMoveWindow(Window(), area.x, area.y, true);
    // A tiny page still gives the view one pixel each way, never a negative size.
    Place(m_view, Area(MARGIN, top, std::max(area.w - 2 * MARGIN, 1), std::max(area.h - top - MARGIN, 1)));
    // Hidden rather than removed, so that they return with the description.
    for (t_gadget* control : Window()->gadgets->gadgets)
        if (control != m_view)
            SetFlagsFromCondition(&control->flags, viewAlone, GADGET_FLAGS_NO_DISPLAY);
    FitControls(area.w);
    ReconstructGadgets(Window()->gadgets);
}

const T_WALKER_ITEM* cWalkerPage::Shown() const
{
    const cEngineHold    hold;
    const T_WALKER_ITEM* item = m_walker.tree.Selected();
    return item && item->page == this ? item : nullptr;
}

void cWalkerPage::Draw()
{
    const cEngineHold    hold;
    const T_WALKER_ITEM* item = Shown();
    if (!item || !item->describe || m_isViewAlone)
        return;
    const T_RPOS& user = Window()->user;
    const int32_t width = m_infoWidth ? m_infoWidth - m_controlsShift : user.w - 2 * MARGIN;
    const T_RPOS  inside = DrawSunkenFrame(Area(user.x + MARGIN, user.y + MARGIN, width, InfoHeight()));
    T_COLUMNS     description = item->describe();
    Complete(*item, &description);
    const int32_t below = PrintColumns(description, inside.x + 2 * MARGIN, inside.y + MARGIN);
    // Drawn after the text, because only PrintColumns() tells how far down the description
    // reaches.
    if (item->draw)
        item->draw(Area(inside.x + 2 * MARGIN, inside.y + MARGIN, inside.w, below - inside.y));
}

void cWalkerPage::DisplayView(t_Window* window, t_gadget* gadget)
{
    cWalkerPage*         page = ToolOf<cWalkerPage>(window);
    const T_WALKER_ITEM* item = page->Shown();
    const T_RPOS         inside = DrawSunkenFrame(gadget->screen);
    if (item && inside.w > 0 && inside.h > 0)
        page->DrawView(*item, inside);
}

// The strip is never seen: it only owns the menu.
t_Menu* cWalkerPage::MakeMenu(std::span<const T_MENU_ROW> rows)
{
    BuildMenus(Window(), rows);
    HideMenuStrip(Window());
    return FirstOf(Window()->menu->menus);
}

void cWalkerPage::OpenMenu(const char* title)
{
    OpenContextMenu(FirstOf(Window()->menu->menus), Window()->mouseX, Window()->mouseY, title, Window()->message);
}

uint32_t cWalkerPage::OnMessage(uint32_t, uint32_t message, void* data)
{
    // Gives 1 only when a command has taken the key.
    return message == ACT_KEY && ExecuteAppCommand(m_walker.State(), nullptr, static_cast<const T_KEY_MSG*>(data));
}
