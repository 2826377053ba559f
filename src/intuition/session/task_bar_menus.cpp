// The menus of the task bar: start menu, window controls and views.
#include "exec/exec.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu.h"
#include "intuition/session/session.h"
#include "intuition/session/task_bar_internal.h"
#include "intuition/window/window.h"

namespace
{
// Texts of the catalog "StartMenu".
enum T_START_TEXT : uint32_t
{
    // These are field numbers handed to GetFieldInMText, so they have to follow the catalog.
    // Numbers 2, 3 and 10 have no name here.
    TEXT_START           = 0,
    TEXT_SESSIONS        = 1,
    TEXT_QUIT            = 4,
    TEXT_END_SESSION     = 5,
    TEXT_CASCADE         = 6,
    TEXT_TILE_ROWS       = 7,
    TEXT_TILE_COLUMNS    = 8,
    TEXT_HIDE_ALL        = 9,
    TEXT_DELETE_VIEW     = 11,
    TEXT_NEW_VIEW        = 12,
    TEXT_NEW_SESSION     = 13,
    TEXT_WINDOW_CONTROLS = 14,
    TEXT_AUTO_HIDE       = 15,
};

// Icons of the interface's bank.
enum T_SESSION_ICON : int16_t
{
    // Positions in the icon bank that AddChoice takes from the preferences; -1 is passed for an
    // entry without an icon.
    ICON_NEW_SESSION = 7,
    ICON_QUIT        = 8,
    ICON_END_SESSION = 4,
};

const char* Text(uint32_t number)
{
    return GetFieldInMText(&_IntBase.startMenuTexts, number);
}

t_Menu* NewBarMenu(t_Window* window, const char* text, uint32_t itemCode)
{
    // The new menu is fetched by its item code, so each menu of the bar needs a code of its own in
    // this handler.
    NewMenuObject(window->menu, text, {.itemCode = itemCode, .type = MENU_TITLE, .flags = MENU_NO_DRAG, .icon = -1});
    return FindMenuInHandler(window->menu, itemCode);
}

void AddChoice(t_Menu* menu, uint32_t itemCode, const char* text, char hotKey, int16_t icon = -1)
{
    // Decided when the entry is made: a change of locked shows only after the menu has been built
    // anew.
    const bool disabled = itemCode == CHOICE_NEW_SESSION && _SessionBase.locked;
    AddMenuItem(menu, text, {.iconBank = _IntBase.prefs.iconBank, .itemCode = itemCode, .type = MENU_ITEM,
                             .flags = static_cast<uint16_t>(disabled ? MENU_DISABLED : 0), .icon = icon, .hotKey = hotKey});
}

void AddSeparator(t_Menu* menu)
{
    AddMenuItem(menu, "", {.type = MENU_SEPARATOR, .icon = -1});
}

void AddSessionsMenu(t_Menu* start)
{
    t_Menu* sessions = AddMenuItem(start, Text(TEXT_SESSIONS),
                                   {.itemCode = MENU_SESSIONS, .type = MENU_SUBMENU, .icon = -1, .hotKey = 'S'});
    // Without the submenu its entries are left out, and the rest of the start menu still gets
    // built.
    if (!sessions)
        return;
    AddChoice(sessions, CHOICE_NEW_SESSION, Text(TEXT_NEW_SESSION), 'N', ICON_NEW_SESSION);
    // RefreshSessionsMenu puts the recent sessions right after this separator. It has to stay the
    // first one in the submenu, with the choice to end the session behind it.
    AddSeparator(sessions);
    AddChoice(sessions, CHOICE_END_SESSION, Text(TEXT_END_SESSION), 'E', ICON_END_SESSION);
    AddChoice(sessions, CHOICE_QUIT, Text(TEXT_QUIT), 'E', ICON_QUIT);
}
}

void BuildTaskBarMenus(t_Window* window, T_TASKBAR* bar)
{
    // The handler must exist before the first NewBarMenu, which adds to window->menu.
    NewMenuHandler(window);
    HideMenuStrip(window);

    bar->startMenu = NewBarMenu(window, Text(TEXT_START), MENU_START);
    AddSeparator(bar->startMenu);
    AddSessionsMenu(bar->startMenu);

    // Not kept in the bar: OpenContextMenuOfBar finds this menu by its code and sets the tick of
    // the automatic hiding before it opens.
    t_Menu* controls = NewBarMenu(window, Text(TEXT_WINDOW_CONTROLS), MENU_WINDOW_CONTROLS);
    AddChoice(controls, CHOICE_CASCADE, Text(TEXT_CASCADE), 'C');
    AddChoice(controls, CHOICE_TILE_ROWS, Text(TEXT_TILE_ROWS), 'H');
    AddChoice(controls, CHOICE_TILE_COLUMNS, Text(TEXT_TILE_COLUMNS), 'V');
    AddChoice(controls, CHOICE_HIDE_ALL, Text(TEXT_HIDE_ALL), 'M');
    AddChoice(controls, CHOICE_ADD_VIEW, Text(TEXT_NEW_VIEW), 'N');
    AddChoice(controls, CHOICE_AUTO_HIDE, Text(TEXT_AUTO_HIDE), 'A');

    bar->viewsMenu = NewBarMenu(window, Text(TEXT_WINDOW_CONTROLS), MENU_VIEWS);
    AddChoice(bar->viewsMenu, CHOICE_DELETE_VIEW, Text(TEXT_DELETE_VIEW), 'D');
    // The view types follow below this line, appended one by one by AddViewTypeToMenu.
    AddSeparator(bar->viewsMenu);
}

void AddViewTypeToMenu(T_TASKBAR* bar, const char* name, uint32_t type)
{
    // All types share one item code and differ only in value, which OpenViewsMenu compares with
    // the type of the view.
    AddMenuItem(bar->viewsMenu, name, {.itemCode = CHOICE_VIEW_TYPE, .type = MENU_ITEM, .icon = -1, .value = static_cast<uint8_t>(type)});
}

// --- Recent sessions

static void RemoveRecentSessions(t_Menu* menu)
{
    // Goes by the item code alone, so the separator and the fixed choices stay.
    for (t_Menu* item : menu->items)
        if (item->itemCode == CHOICE_SESSION)
            FreeMenuItem(item);
}

// Takes the first separator; null if the menu has none.
static t_Menu* ItemAfterSeparator(const t_Menu* menu)
{
    for (t_Menu* item : menu->items)
        if (item->menuType == MENU_SEPARATOR)
            return NextOf(item);
    return nullptr;
}

void RefreshSessionsMenu()
{
    const T_TASKBAR* bar  = CurrentTaskBar();
    // Without a bar, or without the submenu in its start menu, there is nothing to refresh.
    t_Menu*          menu = bar ? FindMenuByItemCode(bar->startMenu, MENU_SESSIONS) : nullptr;
    if (!menu)
        return;
    // The old entries go first, or each refresh would list them again.
    RemoveRecentSessions(menu);
    // Looked up only after the removal: before it, the item behind the separator could be a recent
    // session that has just been freed.
    t_Menu* before = ItemAfterSeparator(menu);
    // Each session is inserted before the same item, which keeps the order of the list: A and B
    // end up as separator, A, B, end of session.
    for (const t_Node* session : NodesOf<t_Node>(_SessionBase.recentSessions))
    {
        // There may be no current session, so the name is tested before it is compared; case
        // doesn't matter.
        const bool     isCurrent = _SessionBase.currentName && CompareNoCase(session->name, _SessionBase.currentName) == 0;
        const uint32_t flags     = MENU_INSERT | (isCurrent ? MENU_BOLD : 0);
        AddMenuItem(menu, session->name, {.before = before, .itemCode = CHOICE_SESSION, .type = MENU_ITEM,
                                          .flags = static_cast<uint16_t>(flags), .icon = -1});
    }
    ReopenMenuAsWindow(static_cast<t_Window*>(bar->userData), menu);
}
