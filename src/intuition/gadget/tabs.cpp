/*
 * Shows a row of overlapping tabs and, below them, the gadgets of the chosen page. Each page owns
 * a list of gadgets, and the shared window code reaches the chosen one through GetTabContents.
 * DisplayTabs places the tabs and stores their positions, which PageAt later uses to find the tab
 * under the pointer, so hit tests refer to the last drawing. Choosing a page changes the current
 * page and asks for a new layout; other mouse events are passed on to the contents.
 */
#include "intuition/gadget/tabs.h"

#include <algorithm>

#include "exec/memory/memory.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"
#include "picasso/draw/draw.h"
#include "picasso/raster/colour.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"

constexpr int32_t SLANT   = 16;     // width of a tab's right edge
constexpr int32_t OVERLAP = 8;      // of neighbouring tabs
constexpr int32_t TITLE_X = 10;
constexpr int32_t GAP     = 4;      // between the tabs and the page

static void DisplayTabs(t_Window* window, t_gadget* gadget);

static T_TABS* TabsOf(const t_gadget* gadget)
{
    return static_cast<T_TABS*>(gadget->data);
}

// The display function serves as the mark of the type and has to be checked before TabsOf is used
// on an unknown gadget.
bool IsTabGadget(const t_gadget* gadget)
{
    return gadget->display == DisplayTabs;
}

// Until a page has been selected the first one counts as chosen.
static T_TAB_PAGE* CurrentPage(const t_gadget* gadget)
{
    const T_TABS* tabs = TabsOf(gadget);
    return tabs->currentPage ? tabs->currentPage : FirstOf(tabs->pages);
}

bool GetTabContents(const t_gadget* gadget, T_CONTENTS* contents)
{
    T_TAB_PAGE* page = IsTabGadget(gadget) ? CurrentPage(gadget) : nullptr;
    if (!page)
        return false;
    // The tabs and the gap are taken off the top of the gadget: with tabs 18 high the page starts
    // 22 pixels down, and of a height of 100 it keeps 78. A gadget lower than that gives a height
    // of 0, not a negative one.
    const int16_t strip = static_cast<int16_t>(page->tabHeight + GAP);
    *contents           = {.gadgets = &page->gadgets, .view = gadget->screen};
    contents->view.y += strip;
    contents->view.h = std::max<int16_t>(static_cast<int16_t>(contents->view.h - strip), 0);
    return true;
}

// --- Pages

T_TAB_PAGE* AddTabPage(t_gadget* gadget, const char* title, t_WindowMessage message)
{
    T_TAB_PAGE* page = NewTailOf<T_TAB_PAGE>(&TabsOf(gadget)->pages, nullptr);
    if (!page)
        return nullptr;
    // The title is copied; page->title keeps the memory that FreeTabs gives back.
    page->name = AllocString(&page->title, title);
    InitContents(&page->gadgets, "Tab gadget list", gadget, message);

    // The chosen tab's title is bold.
    const cGadgetFont font(gadget);
    // Set before measuring, so the tab is wide enough for its title in either style and keeps its
    // width when chosen.
    SetFontStyle(FONT_BOLD);
    // A title of 50 pixels makes a tab of 10 + 50 + 16 = 76.
    page->tabWidth  = static_cast<int16_t>(TITLE_X + GetStringWidth(title) + SLANT);
    page->tabHeight = static_cast<int16_t>(GetActiveFontHeight() + 2);
    return page;
}

void SelectTabPage(t_Window*, t_gadget* gadget, T_TAB_PAGE* page)
{
    TabsOf(gadget)->currentPage = page;
    AskForLayout();
}

static T_TAB_PAGE* PageAt(const t_gadget* gadget, int32_t x, int32_t y)
{
    const auto isOn = [x, y](const T_TAB_PAGE* page)
    {
        const T_RPOS tab = {page->tabX, page->tabY, page->tabWidth, page->tabHeight};
        return PointBoxColl(&tab, x, y);
    };
    // Where tabs overlap, the chosen one lies on top and so is tested first.
    T_TAB_PAGE* current = CurrentPage(gadget);
    if (current && isOn(current))
        return current;
    for (T_TAB_PAGE* page : TabsOf(gadget)->pages)
        if (isOn(page))
            return page;
    return nullptr;
}

// --- Look

static void DrawTab(const t_gadget* gadget, const T_TAB_PAGE* page, bool chosen)
{
    const int32_t  x      = page->tabX;
    const int32_t  y      = page->tabY;
    const int32_t  right  = x + page->tabWidth;
    const int32_t  bottom = y + page->tabHeight;
    const uint32_t face   = SchemeColour(chosen ? COLOUR_WORK_AREA : COLOUR_SYSTEM_AREA);
    // The tab is a box followed by a triangle for the slanted edge: at x 0 with a width of 76 the
    // box ends at 60 and the slope runs down from there to 76.
    DrawRectangle(x, y, page->tabWidth - SLANT, page->tabHeight, face);
    DrawTriangle(right - SLANT, y, right, bottom, right - SLANT, bottom, face);
    DrawLine(x, y, right - SLANT, y, COLOUR_BLACK);
    DrawLine(right - SLANT, y, right, bottom, COLOUR_BLACK);
    // A tab gets a left edge when it is chosen or first in the row; the others are bounded by the
    // slope of the tab before them. The first page is known by its pred, the list's head, having
    // no pred itself.
    if (chosen || !page->pred->pred)
        DrawLine(x, y, x, bottom, COLOUR_BLACK);

    SetFontStyle(chosen ? FONT_BOLD : 0);
    SetConsoleXY(x + TITLE_X, y + 1);
    SetConsoleColour(SchemeColour(COLOUR_SYSTEM_TEXT));
    DisplayTextDisabled(page->name, gadget->flags & GADGET_FLAGS_DISABLED);
    // Put back so that text drawn later doesn't come out bold.
    SetFontStyle(0);
}

static void DisplayTabs(t_Window* window, t_gadget* gadget)
{
    const T_TAB_PAGE* current = CurrentPage(gadget);
    if (!current)
        return;
    int32_t x = gadget->screen.x;
    for (T_TAB_PAGE* page : TabsOf(gadget)->pages)
    {
        page->tabX = static_cast<int16_t>(x);
        page->tabY = gadget->screen.y;
        // The next tab starts before this one ends: after a tab 76 wide it begins 68 pixels
        // further on.
        x += page->tabWidth - OVERLAP;
        if (page != current)
            DrawTab(gadget, page, false);
    }

    // The chosen one lies above its neighbours.
    FlushDrawBuffers(nullptr, nullptr, true);
    // Drawn along the foot of the tabs after the chosen one, to separate them from the page.
    const int32_t line = current->tabY + current->tabHeight;
    DrawTab(gadget, current, true);
    DrawLine(gadget->screen.x, line, gadget->screen.x + gadget->screen.w, line, COLOUR_BLACK);
    DisplayContents(window, gadget);
}

// --- Input

static uint32_t KeyOnTabs(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    T_TAB_PAGE* page = CurrentPage(gadget);
    if (!page)
        return 0;
    // A gadget on the page that has the keyboard gets the key first, so the arrows don't change
    // pages while it is in use.
    if (page->gadgets.keyChild)
        return GiveKeyToContents(window, gadget, message);

    // With the focus on the tabs themselves the arrows change the page.
    T_TAB_PAGE* next = nullptr;
    if (message->action == KEY_RIGHT)
        next = NextOf(page);
    else if (message->action == KEY_LEFT && page->pred->pred)
        next = static_cast<T_TAB_PAGE*>(page->pred);
    // There is no wrapping round: at the first or last page the key stays unused.
    if (!next)
        return 0;
    // A gadget remembered from an earlier visit would take the next key. Clearing it leaves the
    // focus on the tabs, so the arrows can go on changing pages.
    next->gadgets.keyChild = nullptr;
    SelectTabPage(window, gadget, next);
    return 1;
}

static uint32_t ControlTabs(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (IsKeyMessage(message))
        return KeyOnTabs(window, gadget, message);
    // A left press on a tab chooses its page; anything else, including the release after it, goes
    // to the contents.
    T_TAB_PAGE* page = message->action == ACT_LMOUSE_DOWN ? PageAt(gadget, message->x, message->y) : nullptr;
    if (!page)
        return GiveMouseToContents(window, gadget, message);
    SelectTabPage(window, gadget, page);
    return 1;
}

// --- Creation

static void FreeTabs(t_Window* window, t_gadget* gadget)
{
    for (T_TAB_PAGE* page : TabsOf(gadget)->pages)
    {
        // The list of gadgets lies inside the page, so it has to be emptied before the page is
        // released.
        FreeContents(window, &page->gadgets);
        FreeLater(page->title.text);
        ReleaseNode(page);
    }
    // Last, as the list of pages is part of this data.
    FreeTypeData(window, gadget);
}

t_Node* InitTabs(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    constexpr uint16_t ACTIONS = ACT_RMOUSE_UP | ACT_RMOUSE_DOWN | ACT_RMOUSE_DBL | ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL;

    T_TABS* tabs = NewTypeData<T_TABS>(gadget);
    if (!tabs)
        return nullptr;
    // The list must be ready before the functions set below can run, since they walk through it.
    InitList(&tabs->pages, "Tabs", nullptr, 0);
    gadget->display = DisplayTabs;
    gadget->input   = ControlTabs;
    gadget->free    = FreeTabs;
    SetGadgetActionMask(gadget, init, ACTIONS);
    return nullptr;
}
