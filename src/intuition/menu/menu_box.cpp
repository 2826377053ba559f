// The screen's open menu: one box after another, from the root down to the last open sub-menu.
#include <algorithm>
#include <utility>

#include "intuition/intuition_base.h"
#include "intuition/menu/menu_internal.h"
#include "intuition/window/clip.h"
#include "intuition/window/hover.h"
#include "intuition/window/regions.h"
#include "intuition/window/release.h"
#include "picasso/display/frame.h"
#include "picasso/draw/draw.h"

// The handler stays on the screen while no menu is shown, so only MENU_BOX_OPEN tells whether
// box->root counts. Null covers both a screen without the handler and a closed menu.
T_MENU_BOX_HANDLER* OpenedMenuBox()
{
    T_MENU_BOX_HANDLER* box = CurrentScreen()->menuBoxHandler;
    return box && (box->flags & MENU_BOX_OPEN) ? box : nullptr;
}

// --- Places

static bool HasDragStrip(const t_Menu* root)
{
    return !(root->flags & MENU_NO_DRAG) && !IsListEmpty(&root->items);
}

// The strip sits on top of the frame, which reaches 2 pixels beyond the box. A box at 100,50 that
// is 80 wide, with a menuDragHeight of 8, gets a strip at 98,40 of 84 by 8, ending at 48 where the
// frame begins. Without a strip the rectangle is empty, which DrawDragStrip detects by its height.
T_RPOS GetDragStrip(const t_Menu* root)
{
    if (!HasDragStrip(root))
        return {};
    const int32_t height = _IntBase.prefs.menuDragHeight;
    return {static_cast<int16_t>(root->box.x - 2), static_cast<int16_t>(root->box.y - 2 - height),
            static_cast<int16_t>(root->box.w + 4), static_cast<int16_t>(height)};
}

void GetNewMenuBoxPos(t_Menu* menu, int16_t* outX, int16_t* outY, int16_t x, int16_t y)
{
    constexpr int32_t GAP = 4;

    MeasureMenuBox(menu);
    int32_t boxX = x + GAP;
    // A box that would pass the bottom flips above the point instead of sliding up. With
    // ScreenMaxY 600, y 590 and a height of 100, boxY is 586, then 586 - 100 - 8 = 478. The limit
    // to 0 comes last, so a box larger than the screen keeps its top left corner visible.
    int32_t boxY = y - GAP;
    if (boxX + menu->box.w > ScreenMaxX)
        boxX = ScreenMaxX - menu->box.w - GAP;
    if (boxY + menu->box.h > ScreenMaxY)
        boxY = boxY - menu->box.h - 2 * GAP;
    *outX = static_cast<int16_t>(std::max(boxX, 0));
    *outY = static_cast<int16_t>(std::max(boxY, 0));
}

void GetNewMenuDetachBoxPos(t_Menu* menu, int16_t* outX, int16_t* outY, int16_t x, int16_t y)
{
    constexpr int32_t BELOW = 5;

    MeasureMenuBox(menu);
    // Here the box slides back instead of flipping, and room is kept for the strip. With
    // ScreenMaxY 600, a height of 100 and a strip of 8, y is at most 600 - 100 - 8 - 5 = 487.
    const int32_t strip = menu->flags & MENU_NO_DRAG ? 0 : _IntBase.prefs.menuDragHeight;
    const int32_t maxX  = ScreenMaxX - menu->box.w;
    const int32_t maxY  = ScreenMaxY - menu->box.h - strip - BELOW;
    *outX = static_cast<int16_t>(std::max(std::min<int32_t>(x, maxX), 0));
    *outY = static_cast<int16_t>(std::max(std::min<int32_t>(y, maxY), 0));
}

// Gives the box its place and its items their rows.
static void PlaceBox(t_Menu* menu, int32_t x, int32_t y)
{
    menu->box.x = static_cast<int16_t>(x);
    menu->box.y = static_cast<int16_t>(y);
    for (t_Menu* item : menu->items)
    {
        item->rect.x = static_cast<int16_t>(x);
        item->rect.y = static_cast<int16_t>(y);
        // Rows are stacked by the heights the items already have, so StretchItems has to run
        // before a box is first placed.
        y += item->rect.h;
    }
}

// All items of an open box are as wide as the box; closed, they have their own width again.
static void ShrinkItems(t_Menu* menu)
{
    for (t_Menu* item : menu->items)
        MeasureMenuItem(item);
}

static void StretchItems(t_Menu* menu)
{
    ShrinkItems(menu);      // their texts may have changed
    MeasureMenuBox(menu);
    for (t_Menu* item : menu->items)
        item->rect.w = menu->box.w;
}

// --- Opening and closing

static void CloseBoxesBelow(t_Menu* menu)
{
    t_Menu* child   = menu->openChild;
    // The link is cut first and the recursion goes to the deepest box. The given menu itself stays
    // open; all below it lose their highlight, stretched widths and MENU_OPEN.
    menu->openChild = nullptr;
    if (!child)
        return;
    CloseBoxesBelow(child);
    ShrinkItems(child);
    child->highlighted = nullptr;
    child->flags &= static_cast<uint16_t>(~MENU_OPEN);
}

void OpenSubMenu(t_Menu* parent, t_Menu* item)
{
    constexpr int32_t ABOVE_BOTTOM = 4;

    // Pointer tracking calls this in pass after pass while the pointer rests, so a sub-menu
    // already open must be left as it is.
    if (parent->openChild == item)
        return;
    // This comes before the test for a menu: resting on a plain item also closes the sub-menu of
    // its neighbour.
    CloseBoxesBelow(parent);
    if (item->menuType != MENU_SUBMENU || (ShownMenuFlags(item) & MENU_DISABLED) || IsListEmpty(&item->items))
        return;

    StretchItems(item);
    // Right of the parent if it fits, else left of it with an overlap of 4 pixels. For an item at
    // x 100, 80 wide, a sub-menu of 90 goes to 182; if ScreenMaxX is 250 it goes to 100 - 90 + 4 =
    // 14 instead.
    int32_t x = item->rect.x + item->rect.w + 2;
    int32_t y = item->rect.y;
    if (x + item->box.w > ScreenMaxX)
        x = std::max(item->rect.x - item->box.w + ABOVE_BOTTOM, 0);
    if (y + item->box.h > ScreenMaxY - ABOVE_BOTTOM)
        y = std::max(ScreenMaxY - ABOVE_BOTTOM - item->box.h, 0);
    PlaceBox(item, x, y);
    // Without a highlight here KeyboardMenu keeps the keys in the parent, until EnterSubMenu sets
    // one.
    item->highlighted = nullptr;
    item->flags |= MENU_OPEN;
    parent->openChild = item;
}

void CloseSubMenu(T_MENU_BOX_HANDLER* box, t_Menu* item)
{
    // The parent is found by following the open boxes from the root. The root is nobody's
    // openChild, so passing it closes nothing.
    for (t_Menu* menu = box->root; menu; menu = menu->openChild)
        if (menu->openChild == item)
            CloseBoxesBelow(menu);
}

void CloseMenuBox()
{
    T_MENU_BOX_HANDLER* box = OpenedMenuBox();
    if (!box)
        return;
    // From here on OpenedMenuBox answers null, so a nested call returns at once.
    box->flags = 0;
    CloseBoxesBelow(box->root);
    ShrinkItems(box->root);
    box->root->highlighted = nullptr;
    box->root->flags &= static_cast<uint16_t>(~(MENU_OPEN | MENU_DRAGGED));
    SetKeyboardTarget(nullptr);
}

void ForgetOpenMenu(const t_Menu* menu)
{
    T_MENU_BOX_HANDLER* box = OpenedMenuBox();
    if (!box)
        return;
    // Drops each pointer the open boxes hold to the item: highlight, open child and root. Call it
    // while the item and its children still exist, because closing its box walks through them.
    for (t_Menu* open = box->root; open; open = open->openChild)
    {
        if (open->highlighted == menu)
            open->highlighted = nullptr;
        if (open->openChild == menu)
            CloseBoxesBelow(open);
    }
    if (box->root == menu)
        CloseMenuBox();
}

void OpenMenuBox(const T_MENU_BOX_INIT& init)
{
    T_MENU_BOX_HANDLER* box    = CurrentScreen()->menuBoxHandler;
    t_Window*           window = IsWindowOpen(init.window) ? init.window : _IntBase.activeWindow;
    if (!box || !window)
        return;
    CloseMenuBox();
    ShowHoverText({.text = ""});

    // The window may fill or change the items now, or close itself.
    SendWindowMessage(window, init.root->itemCode, ACT_MENU_OPEN, init.root);
    if (!IsWindowOpen(window))
        return;

    t_Menu* root      = init.root;
    root->openChild   = nullptr;
    root->highlighted = nullptr;
    root->flags |= MENU_OPEN;
    // Measured only after ACT_MENU_OPEN, as the window may have changed the items in answer to it.
    StretchItems(root);

    // The menu may have grown since its place was chosen.
    PlaceBox(root, std::max(std::min<int32_t>(init.x, ScreenMaxX - root->box.w), 0),
             std::max(std::min<int32_t>(init.y, ScreenMaxY - root->box.h), 0));
    box->root     = root;
    box->owner    = init.owner;
    box->window   = window;
    box->callback = init.callback ? init.callback : window->message;
    // Assigned, not added: drag, hover and keyboard state of the previous menu end here.
    // StartMenuKeyboard therefore has to follow the opening.
    box->flags    = MENU_BOX_OPEN;
    StartTimeUnit(&box->rest);
    SetKeyboardTarget(box);
}

void OpenContextMenu(t_Menu* menu, int16_t x, int16_t y, const char* name, T_MENU_CALLBACK callback)
{
    int16_t boxX, boxY;
    GetNewMenuDetachBoxPos(menu, &boxX, &boxY, x, y);
    if (name)
        menu->name = name;
    // No window is given, so the active one gets the choice, and without an owner the left and
    // right keys can't move on to another strip menu.
    OpenMenuBox({.root = menu, .callback = callback, .x = boxX, .y = boxY});
}

// --- Display handlers: "menubox_display" runs before the windows are drawn, "menubox" after them.

static void DragBox(T_MENU_BOX_HANDLER* box)
{
    int16_t x, y;
    GetMouseXY(&x, &y);
    // The grabbed point stays under the pointer: grabbed at 120 with the box at 100, dragX is -20,
    // and a pointer at 150 puts the box at 130.
    PlaceBox(box->root, x + box->dragX, y + box->dragY);
}

static bool s_clicked;      // since the last display pass

static void RefreshMenuTracking(t_Handler*)
{
    // The exchange stands first, so a pending key can't skip it and leave the mark set for the
    // next pass.
    if (std::exchange(s_clicked, false) || _IntBase.keyPending)
        UpdateMenuWindows();
    T_MENU_BOX_HANDLER* box = OpenedMenuBox();
    if (!box)
        return;
    // The window can close while its menu is open; the menu must not outlive the receiver of its
    // choice.
    if (!IsWindowOpen(box->window))
    {
        CloseMenuBox();
        return;
    }
    if (box->flags & MENU_BOX_DRAGGED)
        DragBox(box);
    else
        TrackMenuPointer(box);
}

static void RefreshMenuBox(t_Handler* handler)
{
    const T_MENU_BOX_HANDLER* box     = static_cast<T_MENU_BOX_HANDLER*>(handler);
    const T_MOUSE_DISPLAY*    mouse   = CurrentScreen()->mouseDisplay;
    const bool                hasMore = mouse && mouse->extra;
    const bool                open    = (box->flags & MENU_BOX_OPEN) != 0;
    // BeginScene is tried last, only when there is something to draw, and its success obliges the
    // function to reach EndScene.
    if ((!open && !hasMore) || !BeginScene())
        return;

    SetClipFullScreen();
    if (hasMore)
    {
        mouse->extra(mouse->extraData);
        // Flushed by itself so that the menu boxes come out on top of it.
        FlushDrawBuffers(nullptr, nullptr, true);
    }
    if (open)
    {
        DrawMenuBoxes(box);
        if (box->flags & (MENU_BOX_OVER | MENU_BOX_DRAGGED))
            SetMouseImage(box->flags & MENU_BOX_DRAGGED ? POINTER_MOVE : POINTER_NORMAL);
    }
    EndScene();
}

static uintptr_t MenuTrackingCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS*)
{
    // No hover text covers a menu, not even that of a gadget beside it.
    return command == COMMAND_HOVER && OpenedMenuBox();
}

static uintptr_t MenuBoxCommand(t_Handler* handler, uint32_t command, T_HANDLER_ARGS* args)
{
    T_MENU_BOX_HANDLER* box = static_cast<T_MENU_BOX_HANDLER*>(handler);
    switch (command)
    {
    case HANDLER_KILL:
        // Closing comes before the pointer is cleared, because CloseMenuBox finds the box through
        // the screen.
        CloseMenuBox();
        CurrentScreen()->menuBoxHandler = nullptr;
        return 0;
    case HANDLER_INIT:
        OpenMenuBox(*reinterpret_cast<const T_MENU_BOX_INIT*>(args->value));
        return 0;
    case HANDLER_REMOVE:
    case COMMAND_LOOSE_CONTEXT:
        CloseMenuBox();
        return 0;
    case COMMAND_MOUSE:
        // Noted even while no menu is open, since torn-off menus are updated after clicks
        // elsewhere too.
        s_clicked |= reinterpret_cast<const T_MOUSE_MSG*>(args->value)->action != ACT_LMOUSE_DOWN;
        return OpenedMenuBox() ? MenuBoxMouse(box, reinterpret_cast<const T_MOUSE_MSG*>(args->value)) : 0;
    case COMMAND_KEY:
        return OpenedMenuBox() ? MenuBoxKey(box, reinterpret_cast<const T_KEY_MSG*>(args->value)) : 0;
    default:
        return 0;
    }
}

T_MENU_BOX_HANDLER* NewMenuBoxHandler(t_List* displayHandlers)
{
    T_MENU_BOX_HANDLER* box = static_cast<T_MENU_BOX_HANDLER*>(
        NewHandler(displayHandlers, MenuBoxCommand, RefreshMenuBox, "menubox", DISPLAY_MENUS, sizeof(T_MENU_BOX_HANDLER)));
    if (!box)
        return nullptr;
    // The tracking handler has no data of its own; it reaches the box through the screen's
    // menuBoxHandler.
    NewHandler(displayHandlers, MenuTrackingCommand, RefreshMenuTracking, "menubox_display", DISPLAY_MENU_TRACKING);
    CurrentScreen()->menuBoxHandler = box;
    return box;
}
