// A list of steps with a current position, which undoing and redoing move.
#pragma once

#include <cstdint>

#include "exec/core/list.h"

struct T_UNDO_STEP : t_Node
{
    void   (*undo)(void* data);
    void   (*redo)(void* data);
    void   (*free)(void* data);     // before the data is freed; may be null
    void*    data;
    uint32_t dataSize;
};

struct T_UNDO_HISTORY : t_List
{
    T_UNDO_STEP* current;           // done last; null: everything is undone
};

void         InitUndoHistory(T_UNDO_HISTORY* history, const char* name);
void         ClearUndoHistory(T_UNDO_HISTORY* history);
T_UNDO_STEP* AddUndoStep(T_UNDO_HISTORY* history, void (*undo)(void*), void (*redo)(void*), void (*free)(void*),
                         uint32_t dataSize, const char* name);      // drops what was undone
bool         Undo(T_UNDO_HISTORY* history);                         // both are false when there is no such step
bool         Redo(T_UNDO_HISTORY* history);
void         DeleteUndoStep(t_Node* step);
