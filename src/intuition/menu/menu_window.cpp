// Menus torn off into small windows of their own.
#include <algorithm>

#include "intuition/intuition_base.h"
#include "intuition/menu/menu_internal.h"
#include "intuition/window/release.h"

// Puts a torn-off menu into a small dependent window whose strip shows one item a row.
// OpenMenuAsWindow makes the window, FillMenuWindow gives it a strip and a copy of the menu as its
// root, and ShowItems fills it with copies linked to their sources. Choices pass through this
// function to the parent, while a close removes the window and activates the parent.
// UpdateMenuWindows lets the parent bring the menu up to date and then fills the window anew.
static uint32_t MenuWindowMessage(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    t_Window* parent = window->parent;
    if (message != ACT_TERMINATE)
        return IsWindowOpen(parent) ? SendWindowMessage(parent, item, message, data) : 0;
    RemoveWindow(window);
    ISetActiveWindow(parent);
    return 1;
}

t_Menu* GetMenuOfWindow(const t_Window* window)
{
    // The message function is the mark of such a window, as other dependent windows have another
    // one.
    if (!(window->flags & WF_DEPENDANT) || window->message != MenuWindowMessage)
        return nullptr;
    t_Menu* root = static_cast<t_Menu*>(window->userData);
    // Once the source is freed the root copy itself comes back, which its MENU_COPY flag tells.
    return root && root->source ? root->source : root;
}

static t_Window* FindMenuWindow(const t_Window* parent, const t_Menu* menu)
{
    // Compared by name and without case, so a menu that was made anew under the same title still
    // finds its window.
    for (t_Window* child : parent->children)
        if (GetMenuOfWindow(child) && CompareNoCase(child->name, menu->name) == 0)
            return child;
    return nullptr;
}

static t_Window* OwnerOfMenus(t_Window* window)
{
    // Climbs out of torn-off windows, so a submenu torn from one of them becomes a child of the
    // real owner and doesn't close with the small window.
    while ((window->flags & WF_DEPENDANT) && window->parent)
        window = window->parent;
    return window;
}

// The strip shows the menu's items, one a row, and the window is as high as its parts turn out to be.
static void ShowItems(t_Window* window, t_Menu* menu)
{
    EmptyList(&window->menu->menus, 0);
    for (t_Menu* item : menu->items)
        if (t_Menu* copy = CopyMenuTree(&window->menu->menus, item))
            copy->rect.w = static_cast<int16_t>(window->rect.w - 4);
    RecalcUserSize(window);
    // The rebuild before it has moved user.y below the strip: with the window at 50, user.y at 90
    // and border 1 the height is 41.
    SizeWindow(window, window->rect.w, static_cast<int16_t>(window->user.y - window->rect.y + window->borderWidth));
}

static void FillMenuWindow(t_Window* window, t_Menu* menu)
{
    T_MENU_HANDLER* strip = NewMenuHandler(window);
    // The root lies in tornOff because ShowItems empties the other list on each refill.
    t_Menu*         root  = strip ? CopyMenuItem(&strip->tornOff, menu) : nullptr;
    if (!root)
        return;
    window->name     = root->name;
    window->userData = root;
    ShowItems(window, menu);
}

t_Window* OpenMenuAsWindow(t_Window* window, t_Menu* menu, int16_t x, int16_t y)
{
    constexpr uint32_t FLAGS = WF_IN_FRONT | WF_DEPENDANT | WF_CHILD | WF_BORDER | WF_MOVE | WF_TITLE | WF_CLOSE;

    t_Window* parent = OwnerOfMenus(window);
    if (t_Window* old = FindMenuWindow(parent, menu))
        RemoveWindow(old);
    if (menu->t_Node::type == NODE_RELEASED)
        return nullptr;         // it was in that window

    MeasureMenuBox(menu);
    T_WINDOWOBJINIT init = {.rect = {x, y, static_cast<int16_t>(menu->box.w + 4), static_cast<int16_t>(menu->box.h + 4)},
                            .flags = FLAGS, .mask = IDCMP_TERMINATE | IDCMP_KEY, .icon = parent->icon, .iconBank = parent->iconBank,
                            .message = MenuWindowMessage, .parent = parent};
    // A submenu brings its own icon; other menus show the parent's.
    if (menu->menuType == MENU_SUBMENU)
    {
        init.iconBank = menu->iconBank;
        init.icon     = menu->icon;
    }
    t_Window* torn = NewWindow(menu->name, init);
    if (!torn)
        return nullptr;
    // Has to be set before the window is filled, as the rows are placed inside the border.
    torn->borderWidth = 1;
    FillMenuWindow(torn, menu);
    return torn;
}

void ReopenMenuAsWindow(t_Window* window, t_Menu* menu)
{
    // The place is passed by value, so it outlasts the old window, which OpenMenuAsWindow removes.
    if (const t_Window* old = FindMenuWindow(OwnerOfMenus(window), menu))
        OpenMenuAsWindow(window, menu, old->rect.x, old->rect.y);
    menu->flags &= static_cast<uint16_t>(~MENU_OPEN);
}

// --- Keeping up with the tool

static void UpdateMenuWindow(t_Window* window, t_Menu* menu)
{
    SendWindowMessage(window->parent, menu->itemCode, ACT_MENU_OPEN, menu);
    // The parent's answer to the message may have closed this window.
    if (!IsWindowOpen(window))
        return;
    for (t_Menu* item : menu->items)
        MeasureMenuItem(item);
    MeasureMenuBox(menu);
    // The window grows for wider items, but doesn't shrink again.
    window->rect.w = std::max(window->rect.w, static_cast<int16_t>(menu->box.w + 4));
    ShowItems(window, menu);
}

void UpdateMenuWindows()
{
    if (OpenedMenuBox())
        return;
    // Goes up through the parents, so the torn-off menus of the owner are kept up to date while
    // one of its children is active.
    for (const t_Window* owner = _IntBase.activeWindow; IsWindowOpen(owner); owner = owner->parent)
        for (t_Window* window : LiveNodesOf<t_Window>(owner->children))
            if (t_Menu* menu = GetMenuOfWindow(window); menu && !(menu->flags & MENU_COPY) && !window->menu->highlighted)
                UpdateMenuWindow(window, menu);
}
