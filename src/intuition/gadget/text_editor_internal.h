// What the parts of the text editor share: lines, movement, undo, look.
#pragma once

#include <string>

#include "intuition/gadget/text_editor.h"

// --- Lines
T_TEXT_LINE* EditorLine(const T_TEXT_EDITOR* editor, int32_t line);            // the last one when there are fewer
void         FreeEditorLine(t_Node* line);
void         SetEditorText(T_TEXT_EDITOR* editor, const char* text);           // in place of all lines; the cursor goes to the start
std::string  EditorTextBetween(const T_TEXT_EDITOR* editor, T_TEXT_POSITION from, T_TEXT_POSITION to);

inline bool IsBefore(const T_TEXT_POSITION& a, const T_TEXT_POSITION& b)
{
    return a.line < b.line || (a.line == b.line && a.column < b.column);
}

inline bool HasSelection(const T_TEXT_EDITOR* editor)
{
    return IsBefore(editor->anchor, editor->end) || IsBefore(editor->end, editor->anchor);
}

// --- Movement
T_TEXT_POSITION PositionLeft(const T_TEXT_EDITOR* editor, T_TEXT_POSITION from);
T_TEXT_POSITION PositionRight(const T_TEXT_EDITOR* editor, T_TEXT_POSITION from);
T_TEXT_POSITION PositionWordLeft(const T_TEXT_EDITOR* editor, T_TEXT_POSITION from);
T_TEXT_POSITION PositionWordRight(const T_TEXT_EDITOR* editor, T_TEXT_POSITION from);
T_TEXT_POSITION PositionOnLine(const T_TEXT_EDITOR* editor, int32_t column, int32_t line);     // not beyond its end
T_TEXT_POSITION PositionByLines(const T_TEXT_EDITOR* editor, T_TEXT_POSITION from, int32_t lines);    // itself when there is no such line
T_TEXT_POSITION PositionOfTextEnd(const T_TEXT_EDITOR* editor);
void            SelectWordAtCursor(T_TEXT_EDITOR* editor);

// --- Undo
void NoteEdit(T_TEXT_EDITOR* editor);       // before each change
void UndoEdit(T_TEXT_EDITOR* editor);
void RedoEdit(T_TEXT_EDITOR* editor);

// --- Place, in the active font
constexpr int32_t EDITOR_TEXT_X = 3;        // pixels from the gadget's edges
constexpr int32_t EDITOR_TEXT_Y = 2;
int32_t VisibleEditorLines(const t_gadget* gadget);
int32_t EditorTextRoom(const t_gadget* gadget);                                     // pixels
int32_t EditorColumnX(const t_gadget* gadget, const T_TEXT_POSITION& position);     // pixels from the first visible column
void    ShowEditorCursor(t_gadget* gadget);                                         // whatever the blink phase

uint32_t ControlTextEditor(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);
