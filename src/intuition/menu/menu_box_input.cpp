// Mouse and keyboard in an open menu.
#include <cctype>

#include "intuition/intuition_base.h"
#include "intuition/menu/menu_internal.h"
#include "intuition/window/regions.h"

// The open box under a point, the last one opened first.
static t_Menu* BoxAt(t_Menu* menu, int16_t x, int16_t y)
{
    if (!menu)
        return nullptr;
    // The deepest box is asked first because a sub-menu opened to the left overlaps its parent and
    // is drawn over it.
    if (t_Menu* below = BoxAt(menu->openChild, x, y))
        return below;
    return PointBoxColl(&menu->box, x, y) ? menu : nullptr;
}

static t_Menu* ItemAt(const t_Menu* menu, int16_t x, int16_t y)
{
    for (t_Menu* item : menu->items)
        if (PointBoxColl(&item->rect, x, y))
            return item;
    return nullptr;
}

static bool IsOnDragStrip(const T_MENU_BOX_HANDLER* box, int16_t x, int16_t y)
{
    const T_RPOS strip = GetDragStrip(box->root);
    return PointBoxColl(&strip, x, y);
}

// --- Choosing

void ChooseMenuItem(T_MENU_BOX_HANDLER* box, t_Menu* item, uint32_t action)
{
    if (!IsSelectable(item) || (ShownMenuFlags(item) & MENU_DISABLED))
        return;
    SelectInRadioGroup(item);

    // Kept in locals because the one box serves each menu of the screen, and closing or the
    // callback may change it.
    t_Window* const       window   = box->window;
    const T_MENU_CALLBACK callback = box->callback;
    // A choice in a torn-off copy is reported with the original item, so the callback sees the
    // same code and pointer as from the menu itself.
    t_Menu* const         chosen   = item->source ? item->source : item;
    const bool            isHeader = !IsListEmpty(&item->items);        // the click has opened its own menu
    if (item->menuType == MENU_ITEM)
    {
        // A plain item closes the menus before the callback runs, so the callback is free to open
        // another. The window is tested afterwards, as it may have gone meanwhile.
        LooseAllContext();
        if (IsWindowOpen(window) && callback)
            callback(window, chosen->itemCode, action, chosen);
    }
    else if (chosen->itemCode != 0 && callback && callback(window, chosen->itemCode, action, chosen) && !isHeader)
        LooseAllContext();
}

// --- Mouse

static void TearOff(T_MENU_BOX_HANDLER* box)
{
    t_Menu* const   root   = box->root;
    t_Window* const window = box->window;
    // Place and window are read before LooseAllContext closes the box. A box at 200,100 asks for a
    // window at 197,88.
    const int32_t   x      = root->box.x - 3;
    const int32_t   y      = root->box.y - 12;
    LooseAllContext();
    if (IsWindowOpen(window))
        OpenMenuAsWindow(window, root, static_cast<int16_t>(x), static_cast<int16_t>(y));
}

static uint32_t ClickInBox(T_MENU_BOX_HANDLER* box, t_Menu* menu, const T_MOUSE_MSG* message)
{
    // Only a release chooses. A press is still answered with 1, so MenuBoxMouse doesn't treat it
    // as a click outside and close the menu.
    if (message->action != ACT_LMOUSE_UP && message->action != ACT_RMOUSE_UP)
        return 1;
    t_Menu* item = ItemAt(menu, message->x, message->y);
    // A click opens the sub-menu without waiting for popupMenuDelay.
    if (item && item->menuType == MENU_SUBMENU)
        OpenSubMenu(menu, item);
    if (item)
        ChooseMenuItem(box, item, message->action);
    return 1;
}

uint32_t MenuBoxMouse(T_MENU_BOX_HANDLER* box, const T_MOUSE_MSG* message)
{
    const bool release = message->action == ACT_LMOUSE_UP || message->action == ACT_RMOUSE_UP;
    // While dragging, a release at any place ends the drag, so this comes before the tests of
    // position. A press and release on the strip without movement tears the menu off too.
    if (box->flags & MENU_BOX_DRAGGED)
    {
        if (release)
            TearOff(box);
        return 1;
    }
    // Boxes go before the strip, since a sub-menu may lie over it.
    if (t_Menu* menu = BoxAt(box->root, message->x, message->y))
        return ClickInBox(box, menu, message);
    if (IsOnDragStrip(box, message->x, message->y))
    {
        if (message->action == ACT_LMOUSE_DOWN)
        {
            box->dragX = static_cast<int16_t>(box->root->box.x - message->x);
            box->dragY = static_cast<int16_t>(box->root->box.y - message->y);
            box->flags |= MENU_BOX_DRAGGED;
        }
        return 1;
    }
    // A press outside closes the menu but a release doesn't, so a menu opened by a press survives
    // letting go beside it.
    if (!release)
        CloseMenuBox();
    return 0;
}

void TrackMenuPointer(T_MENU_BOX_HANDLER* box)
{
    int16_t x, y;
    GetMouseXY(&x, &y);
    t_Menu*    menu  = BoxAt(box->root, x, y);
    const bool over  = menu || IsOnDragStrip(box, x, y);
    const bool moved = x != box->lastX || y != box->lastY;
    box->lastX       = x;
    box->lastY       = y;
    box->flags       = static_cast<uint16_t>(over ? box->flags | MENU_BOX_OVER : box->flags & ~MENU_BOX_OVER);
    if (moved)
    {
        // Each movement restarts the wait for a sub-menu and takes the highlight back from the
        // keyboard.
        StartTimeUnit(&box->rest);
        box->flags &= static_cast<uint16_t>(~MENU_BOX_KEYBOARD);
    }
    // Outside the boxes the last highlight stays, and after a key a resting pointer doesn't
    // override the keyboard's choice.
    if (!menu || (box->flags & MENU_BOX_KEYBOARD))
        return;

    t_Menu* item = ItemAt(menu, x, y);
    if (!item)
        return;
    menu->highlighted = IsSelectable(item) ? item : nullptr;
    // The division brings the reading to the milliseconds of popupMenuDelay: a delay of 300 is met
    // at 300000. A sub-menu already open also stays until then, so the pointer can cross other
    // items on its way to it.
    if (StopTimeUnit(&box->rest) / 1000 >= _IntBase.prefs.popupMenuDelay)
        OpenSubMenu(menu, item);
}

// --- Keyboard

static void HighlightFrom(t_Menu* menu, t_Node* start, t_Node* t_Node::*step)
{
    // Around the list's end once; the two end nodes of a list have no successor or no predecessor.
    t_Node* node = start;
    // The menu must not be empty, or an end node would be taken for an item. With three items and
    // the last one highlighted, a step down starts at the end node, wraps to the first and has
    // four tries. If nothing is selectable the highlight stays unchanged.
    for (uint32_t i = CountListEntries(&menu->items) + 1; i > 0; --i)
    {
        if (!node->succ)
            node = menu->items.head;
        else if (!node->pred)
            node = menu->items.tailPred;
        t_Menu* item = static_cast<t_Menu*>(node);
        if (IsSelectable(item))
        {
            menu->highlighted = item;
            return;
        }
        node = node->*step;
    }
}

static void MoveHighlight(t_Menu* menu, bool forward)
{
    if (IsListEmpty(&menu->items))
        return;
    t_Node* t_Node::*step = forward ? &t_Node::succ : &t_Node::pred;
    t_Node*          from = menu->highlighted ? menu->highlighted->*step : forward ? menu->items.head : menu->items.tailPred;
    HighlightFrom(menu, from, step);
    // The sub-menu shows as soon as its item is reached, but the keys stay in this menu until it
    // is entered.
    OpenSubMenu(menu, menu->highlighted);
}

// The menu in which the keyboard moves: the deepest one that has a highlight, else the root.
static t_Menu* KeyboardMenu(T_MENU_BOX_HANDLER* box)
{
    t_Menu* menu = box->root;
    while (menu->openChild && menu->openChild->highlighted)
        menu = menu->openChild;
    return menu;
}

// False when the highlighted item has no menu, or it can't be opened.
static bool EnterSubMenu(t_Menu* menu)
{
    if (menu->highlighted)
        OpenSubMenu(menu, menu->highlighted);
    // For an item without a usable menu OpenSubMenu has closed whatever was open, so a null
    // openChild means there is nothing to enter.
    if (!menu->openChild)
        return false;
    HighlightFrom(menu->openChild, menu->openChild->items.head, &t_Node::succ);
    return true;
}

static void MoveRight(T_MENU_BOX_HANDLER* box, t_Menu* menu)
{
    if (!EnterSubMenu(menu) && box->owner)
        OpenNextStripMenu(static_cast<T_MENU_HANDLER*>(box->owner), true);
}

static void MoveLeft(T_MENU_BOX_HANDLER* box, t_Menu* menu)
{
    if (menu != box->root)
        CloseSubMenu(box, menu);
    else if (box->owner)
        OpenNextStripMenu(static_cast<T_MENU_HANDLER*>(box->owner), false);
}

static void ChooseHighlighted(T_MENU_BOX_HANDLER* box, t_Menu* menu)
{
    // By keyboard a sub-menu is only entered; its own item code is not reported as it is by a
    // click.
    if (menu->highlighted->menuType == MENU_SUBMENU)
        EnterSubMenu(menu);
    else
        ChooseMenuItem(box, menu->highlighted, MENU_CHOICE);
}

static bool ChooseHotKey(T_MENU_BOX_HANDLER* box, t_Menu* menu, uint16_t key)
{
    for (t_Menu* item : menu->items)
    {
        // Case is ignored, and a disabled item is passed over so that a later one with the same
        // key can answer.
        if (!item->hotKey || tolower(item->hotKey) != tolower(key) || (ShownMenuFlags(item) & MENU_DISABLED))
            continue;
        menu->highlighted = item;
        ChooseHighlighted(box, menu);
        // The loop ends here because the choice may have changed the list.
        return true;
    }
    return false;
}

void StartMenuKeyboard(T_MENU_BOX_HANDLER* box)
{
    box->flags |= MENU_BOX_KEYBOARD;
    if (!IsListEmpty(&box->root->items))
        HighlightFrom(box->root, box->root->items.head, &t_Node::succ);
}

uint32_t MenuBoxKey(T_MENU_BOX_HANDLER* box, const T_KEY_MSG* message)
{
    t_Menu* menu = KeyboardMenu(box);
    box->flags |= MENU_BOX_KEYBOARD;
    switch (message->key)
    {
    case KEY_ENTER:
        if (menu->highlighted)
            ChooseHighlighted(box, menu);
        break;
    case KEY_ESCAPE: LooseAllContext(); break;
    case KEY_UP:     MoveHighlight(menu, false); break;
    case KEY_DOWN:   MoveHighlight(menu, true); break;
    case KEY_RIGHT:  MoveRight(box, menu); break;
    case KEY_LEFT:   MoveLeft(box, menu); break;
    default:
        // The current menu has the first say, then the root; menus between the two are not
        // searched.
        if (message->key < FIRST_KEY_CODE && !ChooseHotKey(box, menu, CommandOf(*message)) && menu != box->root)
            ChooseHotKey(box, box->root, CommandOf(*message));
        break;
    }
    // Each key is answered with 1, even one that did nothing.
    return 1;
}
