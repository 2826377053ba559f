// Undo and redo: a ring of whole texts. The current slot takes the present text when one goes back or forth.
#include <algorithm>

#include "intuition/gadget/text_editor_internal.h"

static T_TEXT_SNAPSHOT* CurrentSnapshot(T_TEXT_EDITOR* editor)
{
    return &editor->snapshots[editor->snapshot];
}

// False when it finds no memory.
static bool Store(T_TEXT_EDITOR* editor)
{
    T_TEXT_SNAPSHOT* snapshot = CurrentSnapshot(editor);
    snapshot->cursor = editor->cursor;
    snapshot->view   = editor->view;
    return AllocString(&snapshot->text, ReadEditorText(editor).c_str()) != nullptr;
}

static void Step(T_TEXT_EDITOR* editor, int32_t direction)
{
    editor->snapshot = (editor->snapshot + direction + UNDO_SNAPSHOTS) % UNDO_SNAPSHOTS;
}

static void Restore(T_TEXT_EDITOR* editor)
{
    const T_TEXT_SNAPSHOT* snapshot = CurrentSnapshot(editor);
    SetEditorText(editor, TextOf(snapshot->text));
    editor->cursor = editor->anchor = editor->end = snapshot->cursor;
    editor->view = snapshot->view;
}

void LoadEditorText(t_gadget* gadget, const char* text)
{
    T_TEXT_EDITOR* editor = TextEditorOf(gadget)->editor;
    SetEditorText(editor, text);
    editor->undos = editor->redos = 0;
}

// A long text has fewer steps, so that its copies leave room for everything else.
void NoteEdit(T_TEXT_EDITOR* editor)
{
    constexpr uint32_t MOST_MEMORY = 32 << 20;

    const int32_t fitting = Store(editor) ? static_cast<int32_t>(MOST_MEMORY / CurrentSnapshot(editor)->text.size) + 1 : 0;
    Step(editor, 1);
    editor->undos = std::min({editor->undos + 1, UNDO_SNAPSHOTS - 1, fitting});
    editor->redos = 0;
    for (int32_t older = editor->undos + 1; older < UNDO_SNAPSHOTS; ++older)
        FreeString(&editor->snapshots[(editor->snapshot - older + UNDO_SNAPSHOTS) % UNDO_SNAPSHOTS].text);
}

void UndoEdit(T_TEXT_EDITOR* editor)
{
    if (editor->undos == 0 || !Store(editor))
        return;
    Step(editor, -1);
    Restore(editor);
    --editor->undos;
    ++editor->redos;
}

void RedoEdit(T_TEXT_EDITOR* editor)
{
    if (editor->redos == 0 || !Store(editor))
        return;
    Step(editor, 1);
    Restore(editor);
    ++editor->undos;
    --editor->redos;
}
