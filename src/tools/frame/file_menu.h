// The items that the file menu of every tool with document windows has.
#pragma once

#include "tools/frame/document.h"

// The tool's item codes; 0 for one that it lacks.
struct T_FILE_ITEMS
{
    uint32_t menu;
    uint32_t close, closeAll;
    uint32_t save, saveAs, saveAll;
    uint32_t exit;
    uint32_t recent;                // of the recent files of type 1; those of further types have the next codes
    uint8_t  recentTypes = 1;
};

bool RunFileItem(cTool* tool, const T_FILE_ITEMS& items, uint32_t item);        // false for any other item
void UpdateFileMenu(cTool* tool, const T_FILE_ITEMS& items);                    // what is enabled, and the recent files

// Of a chosen item with its data; empty when it is no recent file.
std::string RecentFileOf(const T_FILE_ITEMS& items, uint32_t item, const void* data);

void TellAbout(cTool* tool, const char* title, const char* text);       // with the tool's icon
