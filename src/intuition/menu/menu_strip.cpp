// A window's menu strip: its part handler, places and look.
#include <algorithm>

#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu_internal.h"
#include "intuition/parts/title_bar.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"
#include "picasso/draw/draw.h"

// --- The buttons of a maximised child

static void DrawChildButton(t_Menu* item, uint32_t)
{
    const T_CHILD_BUTTON* child = static_cast<T_CHILD_BUTTON*>(item->drawData);
    // The item's own flag decides the pressed look: PressStrip sets it and ReleaseStrip takes it
    // away.
    child->button->draw(child->window, &item->rect, (item->flags & MENU_DRAGGED) != 0);
}

static void RemoveChildItems(T_MENU_HANDLER* strip)
{
    // Items are freed during the walk, which is why it goes over LiveNodesOf. The draw data of the
    // buttons goes with them through ownsDrawData.
    for (t_Menu* item : LiveNodesOf<t_Menu>(strip->menus))
        if (item->menuType == MENU_CHILD_ICON || item->menuType == MENU_CHILD_BUTTON)
            FreeMenuItem(item);
}

// The icon goes to the head and the buttons to the tail of the strip's list, around the window's
// own menus. A child without a title bar adds nothing.
static void AddChildItems(T_MENU_HANDLER* strip, t_Window* child)
{
    T_TITLEBAR_HANDLER* bar = FindTitleBar(child);
    if (!bar)
        return;
    if (child->icon != -1)
        NewMenuItem(&strip->menus, "", {.iconBank = child->iconBank, .type = MENU_CHILD_ICON, .flags = MENU_ADD_HEAD, .icon = child->icon});

    for (t_TitleBar_Object* button : bar->objects)
    {
        // All bits of the mask must be set in the flag word: with mask 6 a word of 2 leaves the
        // button out.
        if (!button->draw || (*button->flagWord & button->mask) != button->mask)
            continue;
        t_Menu*         item = NewMenuItem(&strip->menus, "", {.type = MENU_CHILD_BUTTON, .icon = -1});
        T_CHILD_BUTTON* data = AllocRecord<T_CHILD_BUTTON>();
        if (!item || !data)
            return;
        *data              = {child, button};
        // Makes the button square, in place of the width that was measured from its empty text.
        item->rect.w       = item->rect.h;
        item->draw         = DrawChildButton;
        item->drawData     = data;
        item->ownsDrawData = 1;
    }
}

// Runs on each rebuild, but does work only when another child, or none, is maximised. strip->child
// remembers whose items the strip holds now.
static void ShowMaximisedChild(T_MENU_HANDLER* strip)
{
    t_Window* child = WindowOf(strip)->maximisedChild;
    if (strip->child == child)
        return;
    RemoveChildItems(strip);
    strip->child = child;
    if (child)
        AddChildItems(strip, child);
}

// --- Place

namespace
{
// Rows are filled from the left, with the buttons of a child from the right.
struct T_STRIP_ROW
{
    int32_t left, right;    // of the strip
    int32_t x, end;         // free part of the row
    int32_t y;
    int32_t height;

    void Break()
    {
        // An empty row has height 0, so breaking twice in a row adds no space. FlowItems relies on
        // this around separators and at its end.
        y += height;
        x      = left;
        end    = right;
        height = 0;
    }
};
}

static void PlaceInRow(T_STRIP_ROW* row, t_Menu* item)
{
    // With x at 10, end at 100 and an item 95 wide, 105 is past the end and a new row starts. An
    // item too wide for any row is placed in an empty one and runs over the edge.
    if (row->x + item->rect.w > row->end && row->height > 0)
        row->Break();
    const bool fromRight = item->menuType == MENU_CHILD_BUTTON;
    // The end moves before the item is placed at it: with end 200 and width 16 the first button
    // stands at 184 and the next at 168, so they run from right to left in list order.
    if (fromRight)
        row->end -= item->rect.w;
    item->rect.x = static_cast<int16_t>(fromRight ? row->end : row->x);
    item->rect.y = static_cast<int16_t>(row->y);
    if (!fromRight)
        row->x += item->rect.w;
    // The highest item decides where the next row starts.
    row->height = std::max<int32_t>(row->height, item->rect.h);
}

// Places all items; returns the height that they take.
static int32_t FlowItems(T_MENU_HANDLER* strip)
{
    constexpr int32_t MARGIN = 2;

    const t_Window* window = WindowOf(strip);
    // Places count from the same origin as window->rect, not from the window's corner, so they
    // must be worked out again when the window moves. LayoutMenuStrip does that.
    const int32_t   left   = window->rect.x + window->borderWidth;
    const int32_t   right  = window->rect.x + window->rect.w - window->borderWidth;
    const int32_t   top    = window->rect.y + strip->offset;
    T_STRIP_ROW     row    = {left, right, left, right, top, 0};
    for (t_Menu* item : strip->menus)
    {
        if (item->menuType != MENU_SEPARATOR)
        {
            PlaceInRow(&row, item);
            continue;
        }
        // Only a torn-off menu, with its one item a row, has room for a line.
        row.Break();
        // For an item that is no copy the separator only ends the row and keeps its old rectangle.
        if (item->flags & MENU_COPY)
        {
            PlaceInRow(&row, item);
            row.Break();
        }
    }
    row.Break();
    // One row of height 16 gives 18, with the margin below it.
    return row.y - top + MARGIN;
}

// Takes the strip's height off the top of the area that is still free. The items of the child must
// be settled first, as they may add a row.
static void RebuildMenuStrip(t_Window* window, t_Handler* part, T_RPOS* rect)
{
    T_MENU_HANDLER* strip = static_cast<T_MENU_HANDLER*>(part);
    ShowMaximisedChild(strip);
    // Kept relative to the window, so that it holds after a move. FlowItems reads it, so it has to
    // be set before the call.
    strip->offset = static_cast<uint16_t>(rect->y - window->rect.y);
    strip->height = static_cast<uint16_t>(FlowItems(strip));
    // A hidden strip is measured all the same, but takes no room.
    if (strip->flags & MENU_STRIP_HIDDEN)
        return;
    rect->y += static_cast<int16_t>(strip->height);
    rect->h -= static_cast<int16_t>(strip->height);
}

T_RPOS GetMenuStripRect(const T_MENU_HANDLER* strip)
{
    const t_Window* window = WindowOf(strip);
    const int32_t   border = window->borderWidth;
    // The strip ends at the bottom border of a low window: height 100, offset 90 and border 2
    // leave 8, so a strip of 18 is cut to 8. The 0 keeps the height from going negative.
    const int32_t   room   = std::max(window->rect.h - strip->offset - border, 0);
    return {static_cast<int16_t>(window->rect.x + border), static_cast<int16_t>(window->rect.y + strip->offset),
            static_cast<int16_t>(window->rect.w - 2 * border), static_cast<int16_t>(std::min<int32_t>(strip->height, room))};
}

// Places the items anew before it compares them with the visible pieces, as old rectangles would
// give wrong clip flags. Both kinds of flag are cleared first and then set from the result.
static void LayoutMenuStrip(T_MENU_HANDLER* strip)
{
    const T_RPOS rect = GetMenuStripRect(strip);
    FlowItems(strip);
    GetVisiblePieces(WindowOf(strip), &rect, &strip->visible);
    strip->flags &= static_cast<uint16_t>(~MENU_STRIP_COVERED);
    if (strip->visible.count == 0)
        strip->flags |= MENU_STRIP_COVERED;
    for (t_Menu* item : strip->menus)
    {
        item->flags &= static_cast<uint16_t>(~MENU_CLIPPED);
        if (!RectangleMeetsRegions(&item->rect, &strip->visible))
            item->flags |= MENU_CLIPPED;
    }
}

// Changes only the flag, which stops drawing and hits at once. The room is given back when
// RebuildMenuStrip next runs.
void HideMenuStrip(t_Window* window)
{
    if (window->menu)
        window->menu->flags |= MENU_STRIP_HIDDEN;
}

void ShowMenuStrip(t_Window* window)
{
    if (window->menu)
        window->menu->flags &= static_cast<uint16_t>(~MENU_STRIP_HIDDEN);
}

// --- Look

static void DrawStripItem(const T_MENU_HANDLER* strip, t_Menu* item, uint32_t textColour)
{
    if (item->menuType == MENU_SEPARATOR)
    {
        if (item->flags & MENU_COPY)
            DrawMenuSeparator(item->rect);
        return;
    }
    // An item with a draw function of its own gets no highlight behind it and has to show its
    // state itself.
    if (item->draw)
    {
        item->draw(item, textColour);
        return;
    }
    const bool highlighted = item == strip->highlighted;
    if (highlighted)
        DrawRectangle(item->rect.x, item->rect.y, item->rect.w, item->rect.h, SchemeColour(COLOUR_MENU_HI));
    DrawMenuItem(item, item->rect, highlighted, highlighted ? SchemeColour(COLOUR_MENU_TEXTHI) : textColour);
}

static void DrawMenuStrip(t_Handler* part)
{
    const T_MENU_HANDLER* strip = static_cast<T_MENU_HANDLER*>(part);
    if (strip->flags & (MENU_STRIP_COVERED | MENU_STRIP_HIDDEN))
        return;
    const T_RPOS rect = GetMenuStripRect(strip);
    ClipWindow(rect.x, rect.y, rect.x + rect.w, rect.y + rect.h);
    // The ground comes first, over the visible pieces only, then the items, and the border last so
    // that no item covers it.
    FillRegions(&strip->visible, SchemeColour(COLOUR_SYSTEM_AREA));

    const bool     active = WindowOf(strip) == _IntBase.activeWindow;
    const uint32_t colour = SchemeColour(active ? COLOUR_MENU_TEXTLO : COLOUR_MENU_TEXTINACTIVE);
    for (t_Menu* item : LiveNodesOf<t_Menu>(strip->menus))
        if (!(item->flags & MENU_CLIPPED))
            DrawStripItem(strip, item, colour);
    DrawFlatWorkBorder(rect.x, rect.y, rect.w, rect.h - 1, SchemeColour(COLOUR_EDGE_LO), SchemeColour(COLOUR_EDGE_HI));
}

// --- The part

static t_Node* CreateItem(T_MENU_HANDLER* handler, const T_MENUOBJECTINIT* init, const char* text)
{
    if (init->type > MENU_SEPARATOR)
    {
        ENGINE_FAULT("\nMenuHandlerCreate: cmd CREATE failed type %d", init->type);
        return nullptr;
    }
    const bool isTitle = init->type == MENU_TITLE;
    // A title goes to the strip, whatever list or parent was given. For the others the list comes
    // before the parent, and without both they land on the strip too.
    t_List*    list    = isTitle ? &handler->menus : init->list ? init->list : init->parent ? &init->parent->items : &handler->menus;
    t_Menu*    item    = NewMenuItem(list, text, *init);
    // Only a title makes the window work out its room again here. A strip from CreateMenuHandler
    // alone has no rebuild and skips this.
    if (item && isTitle && handler->rebuild)
        RecalcUserSize(WindowOf(handler));
    // Null for a separator is no sign of failure: it was made, but there is nothing to hand out.
    if (!item || init->type == MENU_SEPARATOR)
        return nullptr;
    // A submenu gives its list of items instead of itself, in the form that init.list takes for
    // the entries below it.
    return init->type == MENU_SUBMENU ? static_cast<t_Node*>(&item->items) : item;
}

// The highlight points at an item of the strip and the held callback at the strip, so both are
// dropped before anything is freed.
static void KillMenuHandler(T_MENU_HANDLER* strip)
{
    LeaveMenuStrip(strip);
    EmptyList(&strip->menus, 0);
    EmptyList(&strip->tornOff, 0);
    SubTable(&strip->visible);
    // Without this the window would keep a rebuild entry for a strip that is gone.
    if (strip->rebuild)
        RemoveWindowRebuild(strip->rebuild);
}

// The items below are measured before the box that adds them up. A type above MENU_SUBMENU is
// passed over, with all that is below it.
static void MeasureMenus(const t_List& menus)
{
    for (t_Menu* menu : NodesOf<t_Menu>(menus))
    {
        if (menu->menuType > MENU_SUBMENU)
            continue;
        MeasureMenuItem(menu);
        MeasureMenus(menu->items);
        MeasureMenuBox(menu);
    }
}

// All sizes must be new before the window works out its room, since the rows are filled from the
// widths of the items.
static uintptr_t FitStripToFont(T_MENU_HANDLER* strip)
{
    MeasureMenus(strip->menus);
    if (strip->rebuild)
        RecalcUserSize(WindowOf(strip));
    return 0;
}

static uintptr_t MenuHandlerCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args)
{
    T_MENU_HANDLER* strip = static_cast<T_MENU_HANDLER*>(part);
    switch (command)
    {
    case HANDLER_INIT:
        // The two arguments carry the init data and the text, and the node comes back as a number.
        return reinterpret_cast<uintptr_t>(CreateItem(strip, reinterpret_cast<const T_MENUOBJECTINIT*>(args->value),
                                                      reinterpret_cast<const char*>(args->extra)));
    case HANDLER_KILL:          KillMenuHandler(strip); return 0;
    case COMMAND_MOUSE:         return MenuStripMouse(strip, reinterpret_cast<const T_MOUSE_MSG*>(args->value));
    case COMMAND_KEY:           return MenuStripKey(strip, reinterpret_cast<const T_KEY_MSG*>(args->value));
    case COMMAND_LOOSE_CONTEXT: LeaveMenuStrip(strip); return 0;
    case COMMAND_LAYOUT:        LayoutMenuStrip(strip); return 0;
    case COMMAND_FONTS_CHANGED: return FitStripToFont(strip);
    default:                    return 0;
    }
}

// Makes a bare strip, without drawing and without a claim on window space. NewMenuHandler adds
// both, and the tests of strip->rebuild elsewhere tell the two kinds apart.
T_MENU_HANDLER* CreateMenuHandler(t_List* handlers, void* userData)
{
    constexpr int16_t PRIORITY = 5;

    T_MENU_HANDLER* strip = static_cast<T_MENU_HANDLER*>(
        NewHandler(handlers, MenuHandlerCommand, nullptr, "menu", PRIORITY, sizeof(T_MENU_HANDLER), userData));
    if (!strip)
        return nullptr;
    InitList(&strip->menus, "menu", FreeMenuItem, 0);
    InitList(&strip->tornOff, "torn off", FreeMenuItem, 0);
    InitTable(&strip->visible, sizeof(T_RPOS));
    return strip;
}

T_MENU_HANDLER* NewMenuHandler(t_Window* window)
{
    T_MENU_HANDLER* strip = CreateMenuHandler(&window->parts, window);
    if (!strip)
        return nullptr;
    strip->refresh = DrawMenuStrip;
    strip->rebuild = NewWindowRebuild(window, strip, REBUILD_MENU, RebuildMenuStrip);
    window->menu   = strip;
    // Comes last, so that the rebuild is already registered when the window works out its user
    // area.
    RecalcUserSize(window);
    return strip;
}

t_Node* NewMenuObject(T_MENU_HANDLER* handler, const char* text, const T_MENUOBJECTINIT& init)
{
    return CreateObject(handler, text, &init);
}
