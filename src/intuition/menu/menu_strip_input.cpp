// Mouse and keyboard on a window's menu strip.
#include "intuition/gadget/gadget_handler.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu_internal.h"
#include "intuition/parts/title_bar.h"
#include "intuition/window/regions.h"

// Turns mouse and key messages on a strip into opened menus and choices. A press on a title or
// submenu opens its box and sets a held callback, through which the pointer opens the neighbours
// as it passes over them. A press on a plain item marks it as dragged, and the release over the
// same item sends its code to the window. A key goes straight to the box or the choice. All of
// them share strip->highlighted, the open or pressed item, which LeaveMenuStrip clears.
static t_Menu* StripItemAt(const T_MENU_HANDLER* strip, int16_t x, int16_t y)
{
    if (strip->flags & (MENU_STRIP_COVERED | MENU_STRIP_HIDDEN))
        return nullptr;
    for (t_Menu* item : strip->menus)
        if (item->menuType != MENU_SEPARATOR && !(item->flags & MENU_CLIPPED) && PointBoxColl(&item->rect, x, y))
            return item;
    return nullptr;
}

void LeaveMenuStrip(T_MENU_HANDLER* strip)
{
    strip->highlighted = nullptr;
    strip->flags &= static_cast<uint16_t>(~MENU_STRIP_KEYBOARD);
    // Only the strip's own callback is taken away; one that another part holds stays.
    if (t_Window* window = WindowOf(strip); strip->rebuild && window->held == strip)
        ClearHeldCallback(window);
}

// --- Opening

static bool OpensBox(const t_Menu* item)
{
    return item->menuType == MENU_TITLE || item->menuType == MENU_SUBMENU;
}

static void FollowPointer(t_Window* window, void* part);

// Sets the highlight before the box opens, also when it takes the place of another menu, so that
// FollowPointer sees the new item as the current one.
static void OpenStripMenu(T_MENU_HANDLER* strip, t_Menu* item)
{
    t_Window* window   = WindowOf(strip);
    strip->highlighted = item;
    if (item->menuType == MENU_CHILD_ICON)
    {
        // The child's own title menu opens here, 6 pixels below the icon. No callback is set, so
        // the pointer doesn't switch menus from it.
        OpenTitleContextMenu(strip->child, item->rect.x, static_cast<int16_t>(item->rect.y + item->rect.h + 6));
        return;
    }

    // In a torn-off menu the items fill their rows: their boxes open beside them.
    constexpr int32_t FRAME = 4;        // of a box, above and below its drag strip
    // In a torn-off window at x 100, 200 wide with border 1, the limit is 295. An item at 101 is
    // 196 wide, ends at 297 and so fills its row.
    const bool fillsRow = item->rect.x + item->rect.w >= window->rect.x + window->rect.w - window->borderWidth - 4;
    const int32_t x     = fillsRow ? item->rect.x + item->rect.w : item->rect.x;
    // An item at y 20 with height 16 and a drag strip of 8 puts the box at 20 + 16 + 8 + 4 = 48.
    const int32_t y     = fillsRow ? item->rect.y : item->rect.y + item->rect.h + _IntBase.prefs.menuDragHeight + FRAME;
    int16_t       boxX, boxY;
    GetNewMenuDetachBoxPos(item, &boxX, &boxY, static_cast<int16_t>(x), static_cast<int16_t>(y));
    OpenMenuBox({.root = item, .owner = strip, .window = window, .x = boxX, .y = boxY});
    // The window is looked at again after the box was opened, and gets the callback only if it is
    // still there.
    if (IsWindowOpen(window))
        SetHeldCallback(window, FollowPointer, strip);
}

// While a menu of the strip is open, the pointer opens the others by passing over them.
static void FollowPointer(t_Window* window, void* part)
{
    T_MENU_HANDLER*           strip = static_cast<T_MENU_HANDLER*>(part);
    const T_MENU_BOX_HANDLER* box   = OpenedMenuBox();
    // The callback ends itself once the box is closed or belongs to another strip.
    if (!box || box->owner != strip)
    {
        ClearHeldCallback(window);
        return;
    }
    t_Menu* item = StripItemAt(strip, window->mouseX, window->mouseY);
    // The test against the highlighted item keeps the same menu from being opened again on each
    // call.
    if (item && item != strip->highlighted && OpensBox(item) && !(box->flags & (MENU_BOX_DRAGGED | MENU_BOX_OVER | MENU_BOX_KEYBOARD)))
        OpenStripMenu(strip, item);
}

void OpenNextStripMenu(T_MENU_HANDLER* strip, bool forward)
{
    if (!strip->highlighted)
        return;
    t_Node* node = strip->highlighted;
    // A step past either end lands on an end node of the list, which is no item and is known by
    // its null link; from there it goes on at the other side. If nothing else opens a box, the
    // loop stops at the item it started from.
    do
    {
        node = forward ? node->succ : node->pred;
        if (!node->succ)
            node = strip->menus.head;
        else if (!node->pred)
            node = strip->menus.tailPred;
    } while (!OpensBox(static_cast<t_Menu*>(node)) && node != strip->highlighted);

    OpenStripMenu(strip, static_cast<t_Menu*>(node));
    // Asked for again because opening may have left no box.
    if (T_MENU_BOX_HANDLER* box = OpenedMenuBox())
        StartMenuKeyboard(box);
}

// --- Mouse

static uint32_t PressStrip(T_MENU_HANDLER* strip, t_Menu* item)
{
    // A press beside the open menu's title, or on it once more, closes the menu.
    if (!item || item == strip->highlighted)
    {
        if (strip->highlighted)
            LooseAllContext();
        return 0;
    }
    if (OpensBox(item) || item->menuType == MENU_CHILD_ICON)
        OpenStripMenu(strip, item);
    else
    {
        // ReleaseStrip knows a pressed item from an open menu by this flag. A copy carries it
        // itself, so its source doesn't look pressed.
        strip->highlighted = item;
        item->flags |= MENU_DRAGGED;
    }
    return 1;
}

static void ClickChildButton(const t_Menu* item)
{
    const T_CHILD_BUTTON* child = static_cast<T_CHILD_BUTTON*>(item->drawData);
    child->button->click(child->window, child->button, TITLE_CLICKED);
}

static uint32_t ReleaseStrip(T_MENU_HANDLER* strip, t_Menu* item)
{
    // The release after the press that opened a menu leaves it open.
    t_Menu* pressed = strip->highlighted;
    // Gives 1 while a menu stays open and 0 when nothing was pressed.
    if (!pressed || !(pressed->flags & MENU_DRAGGED))
        return pressed != nullptr;
    // Must go before the context is dropped: once the highlight is cleared, nothing leads back to
    // this item.
    pressed->flags &= static_cast<uint16_t>(~MENU_DRAGGED);

    t_Window* window = WindowOf(strip);
    LooseAllContext();
    // Moving off the item before the release cancels the choice.
    if (item != pressed || !IsWindowOpen(window))
        return 1;
    if (item->menuType == MENU_CHILD_BUTTON)
    {
        ClickChildButton(item);
        return 1;
    }
    if (ShownMenuFlags(item) & MENU_DISABLED)
        return 1;
    // The mark is moved before the message goes out, so the receiver already finds the new choice.
    SelectInRadioGroup(item);
    // A torn-off copy hands over its source, so the receiver gets the same item as from the menu
    // itself.
    SendWindowMessage(window, item->itemCode, MENU_CHOICE, item->source ? item->source : item);
    return 1;
}

uint32_t MenuStripMouse(T_MENU_HANDLER* strip, const T_MOUSE_MSG* message)
{
    t_Menu* item = StripItemAt(strip, message->x, message->y);
    switch (message->action)
    {
    case ACT_LMOUSE_DBL:
        if (item && item->menuType == MENU_CHILD_ICON)
        {
            LooseAllContext();
            SendWindowMessage(strip->child, 0, ACT_TERMINATE, nullptr);
            return 1;
        }
        // Elsewhere a double click counts as one more press, so two quick clicks on a button both
        // work.
        return PressStrip(strip, item);
    case ACT_LMOUSE_DOWN: return PressStrip(strip, item);
    case ACT_LMOUSE_UP:   return ReleaseStrip(strip, item);
    // A right press on an item is used up without effect; beside the items it is left to others.
    case ACT_RMOUSE_DOWN: return item != nullptr;
    default:              return 0;
    }
}

// --- Keys

// A letter typed into a text field opens no menu.
static bool IsTyping(t_Window* window)
{
    const t_gadget* gadget = GetKeyGadget(window);
    return gadget && gadget->gadgetType == GADGET_TYPE_STRING;
}

uint32_t MenuStripKey(T_MENU_HANDLER* strip, const T_KEY_MSG* message)
{
    t_Window* window = WindowOf(strip);
    // In an ordinary window the key needs shift; in a dependent one, such as a torn-off menu, the
    // bare key will do.
    if (message->key >= FIRST_KEY_CODE || (!(message->qualifiers & QUALIFIER_SHIFT) && !(window->flags & WF_DEPENDANT)) || IsTyping(window))
        return 0;
    for (t_Menu* item : strip->menus)
    {
        // The cast matters where char is signed: a hot key above 127 would be negative and match
        // nothing. The first item with the key wins.
        if (!item->hotKey || static_cast<uint8_t>(item->hotKey) != CommandOf(*message))
            continue;
        if (!OpensBox(item))
        {
            if (!(ShownMenuFlags(item) & MENU_DISABLED))
                SendWindowMessage(window, item->itemCode, MENU_CHOICE, item->source ? item->source : item);
            // A disabled item uses up the key as well, but sends nothing.
            return 1;
        }
        OpenStripMenu(strip, item);
        if (T_MENU_BOX_HANDLER* box = OpenedMenuBox())
        {
            strip->flags |= MENU_STRIP_KEYBOARD;
            StartMenuKeyboard(box);
        }
        return 1;
    }
    return 0;
}
