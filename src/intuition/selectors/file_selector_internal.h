// What the file selector and its list of folders and files share.
#pragma once

#include "exec/core/types.h"
#include "intuition/selectors/file_selector.h"

enum T_FILE_SELECTOR_ITEM : uint32_t
{
    FILE_ITEM_THIRD  = 0x8008,
    FILE_ITEM_OK     = 0x9002,      // found as REQUESTER_ITEM_OK too
    FILE_ITEM_NAME   = 0x9003,
    FILE_ITEM_TYPE   = 0x9004,
    FILE_ITEM_PARENT = 0x9005,
    FILE_ITEM_FILES  = 0x9007,
    FILE_ITEM_DRIVE  = 0x9008,
};

constexpr int16_t SELECTOR_MARGIN = 4;      // pixels around and between the gadgets
int32_t SelectorRowHeight();                // of a field or a button, pixels

// Makes room on the right of the files. The new size, which grows with the font, is the least from then on.
void    ExtendFileSelector(t_Window* window, int16_t previewWidth, int16_t width, int16_t height);

void     AddFileBrowser(t_Window* window, T_FILE_SELECTOR* selector);
void     LayoutFileBrowser(T_FILE_SELECTOR* selector, const T_RPOS& area);
uint32_t FileBrowserMessage(t_Window* window, T_FILE_SELECTOR* selector, uint32_t item, uint32_t message);
uint32_t TypeInFileList(t_Window* window, T_FILE_SELECTOR* selector, char character);      // goes to the next entry that begins with it
bool     OpenSelectorFolder(T_FILE_SELECTOR* selector, const char* folder);    // as seen from the one shown; false when there is none

// Leads to the folder of a typed path, or says that it can't. True when the name of a file is left.
bool     TakeTypedPath(t_Window* window, T_FILE_SELECTOR* selector);
uint32_t AnswerFileSelector(t_Window* window, T_FILE_SELECTOR* selector);                 // OK, if there is a file to answer with
