#include "tools/frame/menus.h"

#include <algorithm>
#include <vector>

#include "intuition/application/command.h"
#include "intuition/window/window.h"

static uint16_t TypeOfRow(const T_MENU_ROW& row, bool hasItems)
{
    if (row.depth == 0)
        return MENU_TITLE;
    if (hasItems)
        return MENU_SUBMENU;
    return row.text || row.item ? MENU_ITEM : MENU_SEPARATOR;
}

static void AddRows(T_MENU_HANDLER* strip, t_Menu* root, std::span<const T_MENU_ROW> rows, APPLICATION_STATE* commands,
                    std::span<const T_MENU_ICON> icons)
{
    std::vector<t_Menu*> above = {root};        // the last menu of each depth
    for (size_t i = 0; i < rows.size(); ++i)
    {
        const T_MENU_ROW& row      = rows[i];
        const bool        hasItems = i + 1 < rows.size() && rows[i + 1].depth > row.depth;
        T_MENUOBJECTINIT  init     = {.itemCode = row.item, .type = TypeOfRow(row, hasItems), .flags = row.flags,
                                      .radioGroup = row.radioGroup, .icon = -1, .hotKey = row.hotKey};
        if (const auto icon = std::ranges::find(icons, row.item, &T_MENU_ICON::item); icon != icons.end())
        {
            init.iconBank = WindowOf(strip)->iconBank;
            init.icon     = icon->icon;
        }
        above.resize(row.depth);
        if (row.depth == 0)
            above.push_back(static_cast<t_Menu*>(NewMenuObject(strip, row.text, init)));
        else if (row.text || !row.item)
            above.push_back(AddMenuItem(above.back(), row.text ? row.text : "", init));
        else
        {
            init.parent = above.back();
            AddApplicationCmdMenu(commands, strip, &init, row.item);
        }
    }
}

void BuildMenus(t_Window* window, std::span<const T_MENU_ROW> rows, APPLICATION_STATE* commands, std::span<const T_MENU_ICON> icons)
{
    AddRows(window->menu ? window->menu : NewMenuHandler(window), nullptr, rows, commands, icons);
    RecalcUserSize(window);
}

void AddMenuRows(t_Menu* menu, std::span<const T_MENU_ROW> rows)
{
    AddRows(nullptr, menu, rows, nullptr, {});
}

static void SetItemFlag(t_Window* window, uint32_t item, uint16_t flag, bool set)
{
    if (!window->menu)
        return;
    for (t_Menu* title : window->menu->menus)
        FindModMenuFlags(title, item, flag, set, 1);
}

void EnableMenuItem(t_Window* window, uint32_t item, bool enabled)
{
    SetItemFlag(window, item, MENU_DISABLED, !enabled);
}

void CheckMenuItem(t_Window* window, uint32_t item, bool checked)
{
    SetItemFlag(window, item, MENU_CHECKED, checked);
}

void ChooseMenuItem(t_Window* window, uint32_t item)
{
    const t_Menu* chosen = window->menu ? FindMenuInHandler(window->menu, item) : nullptr;
    if (!chosen)
        return;
    for (const t_Menu* other : NodesOf<t_Menu>(*FindListFromNode(chosen)))
        if (other->radioGroup == chosen->radioGroup)
            SetItemFlag(window, other->itemCode, MENU_RADIO, other == chosen);
}

void RegisterCommands(APPLICATION_STATE* state, const char* group, std::span<const T_COMMAND_ROW> rows)
{
    SetAppCommandGroup(state, group);
    for (const T_COMMAND_ROW& row : rows)
        RegisterAppCommand(state, row.name, row.description, row.item, row.key, row.flags);
}
