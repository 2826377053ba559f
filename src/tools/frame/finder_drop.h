// What windows hear of things that are dropped on them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct t_Window;

// The item code of ACT_RECEIVE_OBJECT.
enum T_DROPPED_KIND : uint32_t
{
    DROPPED_COLOUR = 1,     // data: T_RGBA
    DROPPED_FILE   = 2,     // data: T_FINDER_DROP, one message a file or folder
};

enum T_DROP_ACTION : uint16_t
{
    DROP_NOTHING, DROP_OPEN, DROP_COPY, DROP_MOVE, DROP_SHORTCUT, DROP_DELETE,
};

// The texts are good during the message.
struct T_FINDER_DROP
{
    const char* folder;         // full path
    const char* name;           // as on the disk
    uint32_t    count;          // of the objects that are dragged
    uint16_t    action;         // T_DROP_ACTION
    int16_t     x, y;           // 16 more for each object, for windows that open
};

// The full path of ACT_RECEIVE_OBJECT's file; empty for anything else.
std::string DroppedPath(uint32_t item, const void* data);

bool MayDropFile(t_Window* window, const std::string& path);       // asked while it is dragged over the window
void SendDroppedFiles(t_Window* window, const std::vector<std::string>& paths);
