// The file selector: a requester that asks for a file to open or to save. The choice is read from its record.
//
//     T_FILE_REQUESTER_INIT init = {.owner = window, .id = ID_OPEN, .title = "Open track", .okText = "Open",
//                                   .cancelText = "Cancel", .folder = folder, .defaultPattern = "*.tti"};
//     NewFileSelector(&init);
//
// The owner then hears, with the id as item code and the T_FILE_SELECTOR as data: ACT_REQUESTER_PREVIEW each time a
// file is chosen in the list, ACT_REQUESTER_SELECT for the third button, and at last one of ACT_REQUESTER_OK, _CANCEL
// and _TERMINATE. The record is good until the outermost display pass after that ends.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"
#include "exec/core/list.h"
#include "intuition/intuition_base.h"
#include "intuition/window/message.h"

struct t_gadget;
struct t_Window;

enum T_FILE_SELECTOR_FLAGS : uint32_t
{
    FILE_SELECTOR_MULTIPLE = 0x1,       // several files may be chosen
};

// Zero bytes are a valid start.
struct T_FILE_REQUESTER_INIT
{
    t_Window*       owner;
    uint32_t        flags;              // T_FILE_SELECTOR_FLAGS
    uint32_t        id;                 // item code of every requester message
    uint32_t        options;            // T_REQUESTER_OPTIONS
    uint32_t        filterIndex;        // entry of the filter list in force, from 1; any other value: the default pattern
    int16_t         topSpace;           // pixels kept free above and below the files
    int16_t         bottomSpace;
    const t_List*   filterList;         // nodes named after patterns, "*.tex"; may be null
    const char*     title;
    const char*     okText;             // null: no such button, as the next one
    const char*     cancelText;
    const char*     folder;             // null: the current one
    const char*     fileName;           // null: none; its path is dropped
    const char*     thirdText;          // of the button that answers ACT_REQUESTER_SELECT; null: none
    const char*     defaultPattern;     // null: "*.*"
    t_WindowMessage callback;           // hears of whatever the selector itself has no use for; may be null
    void*           userData;
};

// Files shown by another part of the program in place of the selector's own list.
enum T_FILE_VIEW_COMMAND : uint32_t
{
    FILE_VIEW_CREATE = 0,               // answers the view's window, or 0: then the selector has its own list
    FILE_VIEW_LAYOUT = 32,              // place, size or pattern have changed
    FILE_VIEW_PARENT = 33,              // go up one folder
    FILE_VIEW_SCAN   = 34,              // read the folder, which may be another one now
};

struct T_FILE_VIEW
{
    const char* folder;                 // shown first
    t_Window*   window;                 // while it is created the selector's, then the view's own
    int16_t     x, y, w, h;             // in the selector's user area
    const char* pattern;
    char*       names;                  // the view writes the chosen files here, separated by ","
    uint32_t    namesSize;              // bytes
    char*       path;                   // and the folder that it shows here
    uint32_t    pathSize;
};

constexpr uint32_t FILE_NAMES_SIZE   = 4096;    // bytes, as the next two
constexpr uint32_t FOLDER_PATH_SIZE  = 4096;
constexpr uint32_t FILE_PATTERN_SIZE = 128;

struct T_FILE_SELECTOR : t_Handler              // "FileSel" among the window's parts; the user data is the caller's own
{
    char            fileName[FILE_NAMES_SIZE];  // several are separated by ","
    char            folder[FOLDER_PATH_SIZE];   // full path
    char            pattern[FILE_PATTERN_SIZE];
    uint32_t        flags;                      // T_FILE_SELECTOR_FLAGS
    uint32_t        id;
    uint32_t        filterIndex;                // as in the init record
    t_WindowMessage callback;
    T_FILE_VIEW     view;
    bool            hasView;

    int16_t         topSpace, bottomSpace;      // pixels that the files leave free, as the next one
    int16_t         previewWidth;               // on the right
    int16_t         buttonsWidth;               // pixels that the buttons take from the fields
    t_gadget*       nameField;
    t_gadget*       typeBox;
    t_gadget*       fileList;                   // null with a view, as the next three
    t_gadget*       driveBox;
    t_gadget*       parentButton;
    t_gadget*       folderField;
};

t_Window*        NewFileSelector(const T_FILE_REQUESTER_INIT* init);
T_FILE_SELECTOR* FileSelectorOf(const t_Window* window);        // null for any other window
void             GenerateRequesterPreview(t_Window* window);    // after a tool has changed the choice itself
void             ScanFileSelectorFolder(T_FILE_SELECTOR* selector);     // after files have come or gone
