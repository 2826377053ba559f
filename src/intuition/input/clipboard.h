// The interface's own clipboard: one stored item a type.
#pragma once

#include <cstdint>

#include "exec/core/list.h"

struct T_RASTER;

enum T_CLIP_TYPE_ID : uint32_t
{
    CLIP_TEXT   = 0,
    CLIP_RASTER = 1,
};

enum T_CLIP_ACTION : uint32_t
{
    CLIP_INIT  = 0,
    CLIP_CUT   = 1,
    CLIP_COPY  = 2,
    CLIP_PASTE = 6,
    CLIP_PRINT = 7,
    CLIP_FREE  = 10,
};

using T_CLIP_FUNCTION = uint32_t (*)(uint32_t action, void* storage, void* data);

struct T_CLIP_TYPE : t_Node
{
    T_CLIP_FUNCTION action;
    uint32_t        id;
    void*           storage;
    uint32_t        storageSize;
};

// Data of the text actions.
struct T_CLIP_TEXT
{
    char*    text;
    uint32_t position;      // bytes
    uint32_t length;        // of the selection, bytes
    uint32_t capacity;      // most bytes of the text, without its terminator
    bool     oneLine;       // paste leaves out line ends
};

// Data of the raster actions.
struct T_CLIP_RASTER
{
    T_RASTER* source;
    int16_t   x, y, w, h;
};

void         InitClipboard();
void         KillClipboard();
void         RegisterClipType(const char* name, uint32_t id, T_CLIP_FUNCTION action, uint32_t storageSize);    // once for each id
T_CLIP_TYPE* FindClipType(uint32_t id);
uint32_t     ClipBoardAction(uint32_t action, void* data, uint32_t id);
const char*  GetClipboardText();                // null when it holds none
