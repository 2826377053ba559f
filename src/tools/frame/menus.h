// Menus and commands from tables.
//
//     const T_MENU_ROW MENUS[] = {
//         {0, "File", MENU_FILE, 'F'},
//         {1, nullptr, ITEM_SAVE},            // a command: its name and key are shown
//         {1, "Export", 0, 'E'},              // a sub-menu, since deeper rows follow
//         {2, "Text", ITEM_TEXT, 'T'},
//         {1},                                // a line
//         {1, "Exit", ITEM_EXIT, 'x'},
//     };
#pragma once

#include <span>

#include "intuition/menu/menu.h"

struct APPLICATION_STATE;

struct T_MENU_ROW
{
    uint8_t     depth;              // 0: a title of the strip
    const char* text = nullptr;
    uint32_t    item = 0;
    char        hotKey = 0;
    uint16_t    flags = 0;          // T_MENU_FLAGS
    uint16_t    radioGroup = 0;
};

struct T_MENU_ICON
{
    uint32_t item;
    int16_t  icon;                  // in the window's bank
};

void BuildMenus(t_Window* window, std::span<const T_MENU_ROW> rows, APPLICATION_STATE* commands = nullptr,
                std::span<const T_MENU_ICON> icons = {});
void AddMenuRows(t_Menu* menu, std::span<const T_MENU_ROW> rows);      // to a menu or context menu; its items have depth 1

// --- Items of a window's strip
void EnableMenuItem(t_Window* window, uint32_t item, bool enabled);
void CheckMenuItem(t_Window* window, uint32_t item, bool checked);
void ChooseMenuItem(t_Window* window, uint32_t item);                  // of a radio group

struct T_COMMAND_ROW
{
    const char* name;
    const char* description;
    uint32_t    item;
    uint16_t    key = 0;            // T_KEY_CODE
    uint16_t    flags = 0;          // T_COMMAND_FLAGS
};

void RegisterCommands(APPLICATION_STATE* state, const char* group, std::span<const T_COMMAND_ROW> rows);       // keeps the group's pointer
