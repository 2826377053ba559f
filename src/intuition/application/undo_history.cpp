/*
 * Keeps steps in a list, oldest first, with a pointer to the last one that is in effect. Undo
 * moves it back and Redo forward; steps behind it are dropped once a new one is added. Null means
 * that no step is in effect.
 */
#include "intuition/application/undo_history.h"

#include "exec/memory/memory.h"

void DeleteUndoStep(t_Node* node)
{
    T_UNDO_STEP* step = static_cast<T_UNDO_STEP*>(node);
    // The step's own function comes first, as it may need the data to release what that refers to.
    if (step->free)
        step->free(step->data);
    if (step->data)
        FreeMem(step->data);
    DelNode(step);
}

void InitUndoHistory(T_UNDO_HISTORY* history, const char* name)
{
    InitList(history, name, DeleteUndoStep, 0);
    history->current = nullptr;
}

void ClearUndoHistory(T_UNDO_HISTORY* history)
{
    EmptyList(history, 0);
    history->current = nullptr;
}

static void DropUndoneSteps(T_UNDO_HISTORY* history)
{
    // With A, B, C and A current, C and B go; with none current, the list is emptied.
    while (FirstOf(*history) && history->tailPred != history->current)
        DeleteUndoStep(history->tailPred);
}

T_UNDO_STEP* AddUndoStep(T_UNDO_HISTORY* history, void (*undo)(void*), void (*redo)(void*), void (*free)(void*),
                         uint32_t dataSize, const char* name)
{
    DropUndoneSteps(history);
    T_UNDO_STEP* step = NewTailOf<T_UNDO_STEP>(history, name);
    if (!step)
        return nullptr;
    step->undo       = undo;
    step->redo       = redo;
    step->free       = free;
    step->data       = dataSize > 0 ? AllocMemC(dataSize) : nullptr;
    step->dataSize   = dataSize;
    history->current = step;
    return step;
}

bool Undo(T_UNDO_HISTORY* history)
{
    T_UNDO_STEP* step = history->current;
    if (!step)
        return false;
    // The first step has no step before it, so null marks that all is undone.
    history->current = step == history->head ? nullptr : static_cast<T_UNDO_STEP*>(step->pred);
    if (step->undo)
        step->undo(step->data);
    return true;
}

bool Redo(T_UNDO_HISTORY* history)
{
    T_UNDO_STEP* step = history->current ? NextOf(history->current) : FirstOf<T_UNDO_STEP>(*history);
    if (!step)
        return false;
    history->current = step;
    if (step->redo)
        step->redo(step->data);
    return true;
}
