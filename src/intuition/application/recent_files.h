// The files that an application opened last, by type.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/text.h"

struct APPLICATION_STATE;
struct t_Menu;

struct T_RECENT_FILE : t_Node
{
    STRING path;                        // also the node's name
    STRING display;                     // shortened for menus
};

struct T_RECENT_FILE_TYPE : t_Node
{
    T_LIST_OF<T_RECENT_FILE> files;     // "Recent Files": oldest first
    uint8_t                  fileType;  // the application's own number
    uint8_t                  maximum;
};

void                FreeRecentFileType(t_Node* type);       // destructor of an instance's list
T_RECENT_FILE_TYPE* AddRecentFileType(APPLICATION_STATE* state, uint8_t type, uint8_t maximum);
T_RECENT_FILE_TYPE* FindRecentFileType(const APPLICATION_STATE* state, uint8_t type);
T_RECENT_FILE*      AddRecentFile(APPLICATION_STATE* state, const char* path, uint8_t type);   // null for an unknown type or a maximum of 0

// --- In a menu, the last one on top. All send the same item code; the path is told from the chosen item.
void        AddRecentFilesToMenu(t_Menu* menu, const APPLICATION_STATE* state, uint8_t type, uint32_t itemCode);  // in place of those there
const char* GetRecentFileOfItem(const t_Menu* item);        // null when the menu is out of date

// --- In the session's file
void ReadAppliRecentFiles(APPLICATION_STATE* state);
void WriteAppliRecentFiles(APPLICATION_STATE* state);
