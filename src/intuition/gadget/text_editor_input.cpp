// Mouse and keyboard on a text editor.
#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/gadget/text_editor_internal.h"
#include "intuition/input/clipboard.h"
#include "intuition/input/mouse.h"
#include "picasso/text/text.h"

// --- View

static void ScrollToCursor(const t_gadget* gadget)
{
    T_TEXT_EDITOR*        editor = TextEditorOf(gadget)->editor;
    const T_TEXT_POSITION cursor = editor->cursor;
    T_TEXT_POSITION&      view   = editor->view;
    const int32_t         room   = EditorTextRoom(gadget);
    const int32_t         blank  = std::max(GetActiveCharWidth(' '), 1);
    view.line                    = std::clamp(view.line, std::max(cursor.line - VisibleEditorLines(gadget) + 1, 0), cursor.line);
    // To the left the view jumps a quarter of the room past the cursor, so that not every further
    // step scrolls: 400 pixels and blanks of 8 give 400 / 4 / 8 = 12 columns.
    if (cursor.column < view.column)
        view.column = std::max(cursor.column - room / 4 / blank, 0);
    else if (EditorColumnX(gadget, cursor) > room - blank)
        for (view.column = cursor.column; view.column > 0 && EditorColumnX(gadget, cursor) < room * 3 / 4;)
            --view.column;      // back from the cursor: a whole file may be one line
}

// Not beyond the last page: the text would seem to be gone.
static void ScrollLines(const t_gadget* gadget, int32_t lines)
{
    T_TEXT_EDITOR* editor = TextEditorOf(gadget)->editor;
    // 30 lines with 10 visible give 20 as the last first line; a text shorter than the gadget
    // stays at 0.
    const int32_t  last   = std::max(editor->lineCount - VisibleEditorLines(gadget), 0);
    editor->view.line     = std::clamp(editor->view.line + lines, 0, last);
}

// Extending keeps the anchor, so the selection grows or shrinks; otherwise the anchor comes along
// and nothing is selected. The view is left to the caller: keys scroll to the cursor afterwards, a
// mouse press doesn't.
static void PlaceCursor(t_gadget* gadget, T_TEXT_POSITION position, bool extend)
{
    T_TEXT_EDITOR* editor = TextEditorOf(gadget)->editor;
    editor->cursor = editor->end = position;
    if (!extend)
        editor->anchor = position;
    ShowEditorCursor(gadget);
}

// --- Editing

static uint32_t ReportEdit(t_Window* window, t_gadget* gadget)
{
    // Comes before the report, so that the view already fits the changed text when the owner hears
    // of it.
    ScrollToCursor(gadget);
    ShowEditorCursor(gadget);
    if (gadget->flags & GADGET_FLAGS_REPORT_DRAG)
        ReportGadgetAction(window, gadget, ACT_LMOUSE_DOWN);
    return 1;
}

// One step of undo: the selection goes, the text comes.
static void ReplaceSelection(T_TEXT_EDITOR* editor, const char* text)
{
    // Noted once, ahead of both changes. The insertion then finds its place because
    // DeleteEditorText leaves the cursor where the selection began.
    NoteEdit(editor);
    if (HasSelection(editor))
        DeleteEditorText(editor, &editor->anchor, &editor->end);
    InsertEditorText(editor, text);
}

// Deletes the selection if there is one; the other position counts only without it, and then the
// bytes between it and the cursor become the selection.
static uint32_t DeleteUpTo(t_Window* window, t_gadget* gadget, T_TEXT_POSITION other)
{
    T_TEXT_EDITOR* editor = TextEditorOf(gadget)->editor;
    if (!HasSelection(editor))
    {
        editor->anchor = editor->cursor;
        editor->end    = other;
    }
    // Still empty when the other position is the cursor itself. Leaving before NoteEdit keeps a
    // step that changes nothing out of the history.
    if (!HasSelection(editor))
        return 1;
    NoteEdit(editor);
    DeleteEditorText(editor, &editor->anchor, &editor->end);
    return ReportEdit(window, gadget);
}

// The result tells Ctrl+X whether it may delete: secret text is not copied, so it isn't cut
// either.
static bool CopySelection(const t_gadget* gadget)
{
    const T_TEXT_EDITOR* editor = TextEditorOf(gadget)->editor;
    if (IsSecret(gadget) || !HasSelection(editor))
        return false;
    // EditorTextBetween needs the earlier position first, whichever way the selection was made.
    const bool  forward = IsBefore(editor->anchor, editor->end);
    std::string copy    = EditorTextBetween(editor, forward ? editor->anchor : editor->end, forward ? editor->end : editor->anchor);
    T_CLIP_TEXT text    = {.text = copy.data(), .length = static_cast<uint32_t>(copy.size())};
    ClipBoardAction(CLIP_COPY, &text, CLIP_TEXT);
    return true;
}

static uint32_t Paste(t_Window* window, t_gadget* gadget)
{
    const char* text = GetClipboardText();
    // The key counts as handled even with nothing to paste; text, selection and history stay as
    // they are.
    if (!text)
        return 1;
    ReplaceSelection(TextEditorOf(gadget)->editor, text);
    return ReportEdit(window, gadget);
}

// Works on the cursor's line alone and looks only at its very first bytes: "x" becomes "//x", both
// "//x" and "/x" become "x", but " //x" becomes "// //x".
static uint32_t ToggleComment(t_Window* window, t_gadget* gadget)
{
    constexpr const char* MARK = "//";

    T_TEXT_EDITOR*     editor = TextEditorOf(gadget)->editor;
    const T_TEXT_LINE* line   = EditorLine(editor, editor->cursor.line);
    NoteEdit(editor);
    // All three go to the start of the line: the mark is inserted there, and a selection is
    // dropped without its text being deleted.
    editor->cursor = editor->anchor = editor->end = {0, editor->cursor.line};
    if (line->text[0] == '/')
    {
        // A line of a single slash has its terminator at index 1, so this read stays inside the
        // text.
        editor->end.column = line->text[1] == '/' ? 2 : 1;
        DeleteEditorText(editor, &editor->anchor, &editor->end);
    }
    else
        InsertEditorText(editor, MARK);
    return ReportEdit(window, gadget);
}

// Undo and redo are reported like any other edit, but don't call NoteEdit here, as they move
// through the history themselves.
static uint32_t GoThroughHistory(t_Window* window, t_gadget* gadget, void (*step)(T_TEXT_EDITOR* editor))
{
    step(TextEditorOf(gadget)->editor);
    return ReportEdit(window, gadget);
}

static uint32_t TypeCharacter(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    T_TEXT_EDITOR_GADGET* data      = TextEditorOf(gadget);
    const char*           character = CollectTypedByte(&data->typed, message);
    // Nothing is inserted until the bytes make a whole character; half a one would leave the
    // cursor inside a character.
    if (!character)
        return 1;
    ReplaceSelection(data->editor, character);
    return ReportEdit(window, gadget);
}

// --- Keys

static uint32_t EditByKey(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    const T_TEXT_EDITOR_GADGET* data   = TextEditorOf(gadget);
    T_TEXT_EDITOR*              editor = data->editor;
    switch (message->action)
    {
    case KEY_ESCAPE:       return 1;
    case KEY_BACKSPACE:    return DeleteUpTo(window, gadget, PositionLeft(editor, editor->cursor));
    case KEY_DELETE:       return DeleteUpTo(window, gadget, PositionRight(editor, editor->cursor));
    case KEY_CTRL_C:
    case KEY_CTRL_INSERT:  CopySelection(gadget); return 1;
    // The cursor passed here has no effect, since a successful copy means there is a selection to
    // delete.
    case KEY_CTRL_X:       return CopySelection(gadget) ? DeleteUpTo(window, gadget, editor->cursor) : 1;
    case KEY_CTRL_V:
    case KEY_SHIFT_INSERT: return Paste(window, gadget);
    case KEY_CTRL_Z:       return GoThroughHistory(window, gadget, UndoEdit);
    case KEY_CTRL_Y:       return GoThroughHistory(window, gadget, RedoEdit);
    case KEY_CTRL_3:       return ToggleComment(window, gadget);
    case KEY_ENTER:
    case KEY_CTRL_ENTER:
        // Without the flag Enter changes no text and is reported as a double click.
        if (!(data->flags & EDITOR_LINE_BREAK))
        {
            ReportGadgetAction(window, gadget, ACT_LMOUSE_DBL);
            return 1;
        }
        ReplaceSelection(editor, "\n");
        return ReportEdit(window, gadget);
    default:
        // Codes below FIRST_KEY_CODE are taken as typed bytes; 0 tells the caller that the key was
        // not used.
        return message->action < FIRST_KEY_CODE ? TypeCharacter(window, gadget, message) : 0;
    }
}

// With Ctrl the arrows scroll; the cursor goes along only when it would leave the view.
static T_TEXT_POSITION ScrollByKey(const t_gadget* gadget, int32_t lines)
{
    const T_TEXT_EDITOR*  editor = TextEditorOf(gadget)->editor;
    const T_TEXT_POSITION cursor = editor->cursor;
    ScrollLines(gadget, lines);
    const int32_t line = std::clamp(cursor.line, editor->view.line, editor->view.line + VisibleEditorLines(gadget) - 1);
    return line == cursor.line ? cursor : PositionOnLine(editor, cursor.column, line);
}

static T_TEXT_POSITION MoveByPage(const t_gadget* gadget, int32_t direction)
{
    const T_TEXT_EDITOR* editor = TextEditorOf(gadget)->editor;
    const int32_t        lines  = direction * VisibleEditorLines(gadget);
    // View and cursor move by the same number, so the cursor keeps its row: with 30 lines, 10
    // visible, view 5 and cursor 8, a page down gives 15 and 18. Near the ends the view stops at
    // its limit.
    ScrollLines(gadget, lines);
    return PositionOnLine(editor, editor->cursor.column, editor->cursor.line + lines);
}

static uint32_t KeyOnEditor(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    const T_TEXT_EDITOR*  editor = TextEditorOf(gadget)->editor;
    const T_TEXT_POSITION cursor = editor->cursor;
    const bool            ctrl   = (message->qualifiers & QUALIFIER_CTRL) != 0;
    // The movement keys only choose a target, which is placed and scrolled to below; other keys go
    // to EditByKey and return its result.
    T_TEXT_POSITION       target = cursor;
    switch (message->action)
    {
    case KEY_LEFT:      target = ctrl ? PositionWordLeft(editor, cursor) : PositionLeft(editor, cursor); break;
    case KEY_RIGHT:     target = ctrl ? PositionWordRight(editor, cursor) : PositionRight(editor, cursor); break;
    case KEY_UP:        target = ctrl ? ScrollByKey(gadget, -1) : PositionByLines(editor, cursor, -1); break;
    case KEY_DOWN:      target = ctrl ? ScrollByKey(gadget, 1) : PositionByLines(editor, cursor, 1); break;
    case KEY_PAGE_UP:   target = MoveByPage(gadget, -1); break;
    case KEY_PAGE_DOWN: target = MoveByPage(gadget, 1); break;
    case KEY_HOME:      target = {0, cursor.line}; break;
    // PositionOnLine cuts the column down to the line's end.
    case KEY_END:       target = PositionOnLine(editor, INT32_MAX, cursor.line); break;
    case KEY_CTRL_HOME: target = {}; break;
    case KEY_CTRL_END:  target = PositionOfTextEnd(editor); break;
    default:            return EditByKey(window, gadget, message);
    }
    PlaceCursor(gadget, target, message->qualifiers & QUALIFIER_SHIFT);
    ScrollToCursor(gadget);
    return 1;
}

// --- Mouse

static T_TEXT_POSITION PositionAt(const t_gadget* gadget, int32_t x, int32_t y)
{
    const T_TEXT_EDITOR* editor = TextEditorOf(gadget)->editor;
    const int32_t        row    = (y - gadget->screen.y - EDITOR_TEXT_Y) / std::max<int32_t>(GetActiveFontHeight(), 1);
    const int32_t        number = std::clamp(editor->view.line + row, 0, editor->lineCount - 1);
    const T_TEXT_LINE*   line   = EditorLine(editor, number);
    const int32_t        first  = CharacterStart(line->text, std::min(editor->view.column, line->length));
    const int32_t        offset = x - gadget->screen.x - EDITOR_TEXT_X;
    const int32_t        column = FindSpanOffset(line->text, first, offset, IsSecret(gadget));
    if (column < line->length)
        return {column, number};

    // Beyond the end the columns are blanks.
    const T_TEXT_POSITION end    = {std::max(line->length, editor->view.column), number};
    // A line of 5 bytes ending at pixel 40, with blanks of 8, gives for pixel 60 column 5 + 20 / 8
    // = 7. The blanks become real only when InsertEditorText pads the line.
    const int32_t         beyond = offset - EditorColumnX(gadget, end);
    return {end.column + std::max(beyond, 0) / std::max(GetActiveCharWidth(' '), 1), number};
}

static void DragSelection(t_Window* window, void* held)
{
    t_gadget*         gadget = static_cast<t_gadget*>(held);
    T_TEXT_EDITOR*    editor = TextEditorOf(gadget)->editor;
    const T_RPOS&     r      = gadget->screen;
    const cGadgetFont font(gadget);
    // The position is looked up inside the gadget even when the mouse is outside; the difference
    // between the two gives the direction to scroll in.
    const int32_t     x = std::clamp<int32_t>(window->mouseX, r.x, r.x + r.w - 1);
    const int32_t     y = std::clamp<int32_t>(window->mouseY, r.y, r.y + r.h - 1);
    // The repeat sets the pace: outside the gadget the view moves one column or line each time it
    // is due, not on every call.
    if ((x != window->mouseX || y != window->mouseY) && TestKeyRepeat(&TextEditorOf(gadget)->scroll))
    {
        editor->view.column = std::max(editor->view.column + (window->mouseX > x ? 1 : window->mouseX < x ? -1 : 0), 0);
        ScrollLines(gadget, window->mouseY > y ? 1 : window->mouseY < y ? -1 : 0);
    }
    // After the scrolling, so the selection reaches the text that has just come into view. The
    // anchor stays where the press put it.
    editor->cursor = editor->end = PositionAt(gadget, x, y);
    ShowEditorCursor(gadget);
}

static void PressEditor(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    PlaceCursor(gadget, PositionAt(gadget, message->x, message->y), message->qualifiers & QUALIFIER_SHIFT);     // the view stays
    // Set up before the gadget is held, because DragSelection tests this repeat.
    InitKeyRepeat(&TextEditorOf(gadget)->scroll, TEXT_SCROLL_DELAY, TEXT_SCROLL_INTERVAL);
    SetMouseImage(POINTER_TEXT);
    LockMouseImage();
    HoldGadget(window, gadget, DragSelection);
    ReportGadgetAction(window, gadget, message->action);
}

// Keys go to the text at once. Mouse messages are offered to the scroll bar first, as it lies
// within the gadget and a press on it must not move the cursor. Returns 1 for a message that was
// used.
uint32_t ControlTextEditor(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    T_TEXT_EDITOR* editor = TextEditorOf(gadget)->editor;
    if (IsKeyMessage(message))
        return KeyOnEditor(window, gadget, message);
    if (GiveToScrollBar(window, &TextEditorOf(gadget)->bar, message))
        return 1;
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
        PressEditor(window, gadget, message);
        return 1;
    case ACT_LMOUSE_UP:
        LetGadgetGo(window, gadget);
        ReportGadgetAction(window, gadget, message->action);
        return 1;
    case ACT_LMOUSE_DBL:
        // Takes the word at the cursor, not at the message's place, and so relies on the cursor
        // having been set before.
        SelectWordAtCursor(editor);
        return 1;
    // The wheel moves the view alone, and the cursor may go out of sight; the next movement or
    // edit by key scrolls back to it.
    case ACT_WHEEL_UP:
        ScrollLines(gadget, -1);
        return 1;
    case ACT_WHEEL_DOWN:
        ScrollLines(gadget, 1);
        return 1;
    default:
        return 0;
    }
}
