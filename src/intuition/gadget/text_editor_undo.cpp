// Undo and redo: a ring of whole texts. The current slot takes the present text when one goes back or forth.
#include <algorithm>

#include "intuition/gadget/text_editor_internal.h"

static T_TEXT_SNAPSHOT* CurrentSnapshot(T_TEXT_EDITOR* editor)
{
    return &editor->snapshots[editor->snapshot];
}

static void Store(T_TEXT_EDITOR* editor)
{
    T_TEXT_SNAPSHOT* snapshot = CurrentSnapshot(editor);
    AllocString(&snapshot->text, EditorTextBetween(editor, {}, PositionOfTextEnd(editor)).c_str());
    snapshot->cursor = editor->cursor;
    snapshot->view   = editor->view;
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

void NoteEdit(T_TEXT_EDITOR* editor)
{
    Store(editor);
    Step(editor, 1);
    editor->undos = std::min(editor->undos + 1, UNDO_SNAPSHOTS - 1);
    editor->redos = 0;
}

void UndoEdit(T_TEXT_EDITOR* editor)
{
    if (editor->undos == 0)
        return;
    Store(editor);
    Step(editor, -1);
    Restore(editor);
    --editor->undos;
    ++editor->redos;
}

void RedoEdit(T_TEXT_EDITOR* editor)
{
    if (editor->redos == 0)
        return;
    Store(editor);
    Step(editor, 1);
    Restore(editor);
    ++editor->undos;
    --editor->redos;
}
