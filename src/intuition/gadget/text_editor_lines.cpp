// The lines of an edited text: reading, inserting, deleting.
#include <algorithm>
#include <cstring>

#include "exec/memory/memory.h"
#include "intuition/gadget/text_editor_internal.h"

// Keeps a text as a list of separately allocated, terminated lines and makes its changes through
// one replacement of bytes within a line. Inserting splits the text at its line ends, deleting
// joins the rests of the first and last line, and setting a text empties the list and inserts into
// one fresh line. Inserting and deleting leave cursor, anchor and end together, so nothing stays
// selected. The line count is kept in step with the list, since scrolling and mouse positions are
// limited by it. Undo is not noted here: callers do that before the change.
constexpr const char* LINE_END = "\r\n";

void FreeEditorLine(t_Node* node)
{
    // The text goes first, as its pointer is in the node.
    FreeMem(static_cast<T_TEXT_LINE*>(node)->text);
    DelNode(node);
}

T_TEXT_LINE* EditorLine(const T_TEXT_EDITOR* editor, int32_t line)
{
    return static_cast<T_TEXT_LINE*>(StepListEntries(&editor->lines, static_cast<uint32_t>(std::max(line, 0))));
}

// Puts a text in place of some bytes of the line.
static void ReplaceInLine(T_TEXT_LINE* line, int32_t from, int32_t removed, const char* text, int32_t added)
{
    // In "hello", replacing 3 bytes from 1 by "ey" gives 5 - 3 + 2 = 4: "heyo". The new text must
    // not lie in this same line, whose bytes are moved or freed before it is copied.
    const int32_t length = line->length - removed + added;
    // The capacity includes the terminator, so the length has to stay below it. Growing to double
    // spares an allocation per typed byte; when it fails, the line stays as it was.
    if (length >= line->capacity)
    {
        const int32_t capacity = 2 * (length + 1);
        char*         larger   = static_cast<char*>(AllocMemC(static_cast<size_t>(capacity)));
        if (!larger)
            return;
        if (line->text)
        {
            memcpy(larger, line->text, static_cast<size_t>(line->length) + 1);
            FreeMem(line->text);
        }
        line->text     = larger;
        line->capacity = capacity;
    }
    char* place = line->text + from;
    // The tail moves with its terminator and before the new text is written, which could otherwise
    // overwrite it.
    memmove(place + added, place + removed, static_cast<size_t>(line->length - from - removed) + 1);
    memcpy(place, text, static_cast<size_t>(added));
    line->length = length;
}

// The first line when there is none before it.
static T_TEXT_LINE* NewLineBehind(T_TEXT_EDITOR* editor, t_Node* before)
{
    T_TEXT_LINE* line = static_cast<T_TEXT_LINE*>(NewHead(&editor->lines, sizeof(T_TEXT_LINE), "Line"));
    if (!line)
        return nullptr;
    if (before)
    {
        // NewHead has put the line at the front, so it is taken out and set behind its
        // predecessor.
        SubNode(line);
        InsertNode(before, line);
    }
    // Gives the line a terminated empty text, which the readers of a line count on.
    ReplaceInLine(line, 0, 0, "", 0);
    ++editor->lineCount;
    return line;
}

// Makes blanks beyond the end real: column 8 on a line of 5 bytes adds 3.
static void PadLine(T_TEXT_LINE* line, int32_t column)
{
    if (column > line->length)
        ReplaceInLine(line, line->length, 0, std::string(static_cast<size_t>(column - line->length), ' ').c_str(), column - line->length);
}

// --- Reading

std::string EditorTextBetween(const T_TEXT_EDITOR* editor, T_TEXT_POSITION from, T_TEXT_POSITION to)
{
    std::string        text;
    const T_TEXT_LINE* line = EditorLine(editor, from.line);
    for (int32_t i = from.line; line && i <= to.line; ++i, line = NextOf(line))
    {
        const int32_t start = i == from.line ? std::min(from.column, line->length) : 0;
        const int32_t end   = i == to.line ? std::min(to.column, line->length) : line->length;
        text.append(line->text + start, static_cast<size_t>(std::max(end - start, 0)));
        // Only between lines: from column 1 of "abc" to column 2 of "def" on the next line reads
        // "bc", CR LF, "de".
        if (i < to.line && NextOf(line))
            text += LINE_END;
    }
    return text;
}

std::string ReadEditorText(const T_TEXT_EDITOR* editor)
{
    return EditorTextBetween(editor, {}, PositionOfTextEnd(editor));
}

// --- Changing

// Returns the line that the cursor is on then.
static T_TEXT_LINE* BreakLine(T_TEXT_EDITOR* editor, T_TEXT_LINE* line)
{
    T_TEXT_POSITION& cursor = editor->cursor;
    T_TEXT_LINE*     next   = NewLineBehind(editor, line);
    if (!next)
        return line;
    // Copied to the new line before the old one is cut, or the rest would be lost.
    ReplaceInLine(next, 0, 0, line->text + cursor.column, line->length - cursor.column);
    ReplaceInLine(line, cursor.column, line->length - cursor.column, "", 0);
    cursor = {0, cursor.line + 1};
    return next;
}

void InsertEditorText(T_TEXT_EDITOR* editor, const char* text)
{
    T_TEXT_POSITION& cursor = editor->cursor;
    T_TEXT_LINE*     line   = EditorLine(editor, cursor.line);
    PadLine(line, cursor.column);
    for (;;)
    {
        const int32_t length = static_cast<int32_t>(strcspn(text, LINE_END));
        ReplaceInLine(line, cursor.column, 0, text, length);
        cursor.column += length;
        text += length;
        if (*text == 0)
            break;
        // CR LF and LF CR are one line end, two equal characters are two. At the end of the text
        // the second byte is the terminator, which is neither.
        const bool isPair = text[1] != text[0] && (text[1] == '\r' || text[1] == '\n');
        text += isPair ? 2 : 1;
        line = BreakLine(editor, line);
    }
    editor->anchor = editor->end = cursor;
}

void DeleteEditorText(T_TEXT_EDITOR* editor, T_TEXT_POSITION* from, T_TEXT_POSITION* to)
{
    const T_TEXT_POSITION first = IsBefore(*to, *from) ? *to : *from;
    const T_TEXT_POSITION last  = IsBefore(*to, *from) ? *from : *to;
    T_TEXT_LINE*          line  = EditorLine(editor, first.line);
    T_TEXT_LINE*          end   = EditorLine(editor, last.line);
    // The rest of another line is to join at the chosen column, even beyond the end. Within one
    // line there is nothing behind the end to join.
    if (line != end)
        PadLine(line, first.column);

    // What is left of the last line comes behind what is left of the first.
    const int32_t     start = std::min(first.column, line->length);
    // A copy, because the rest may come from the very line that is being changed.
    const std::string rest  = end->text + std::min(last.column, end->length);
    ReplaceInLine(line, start, line->length - start, rest.c_str(), static_cast<int32_t>(rest.size()));
    // Each time the next line is freed, the one after it takes its place, so the successor is
    // right in every round, the last line included.
    for (int32_t i = first.line; i < last.line; ++i, --editor->lineCount)
        FreeEditorLine(line->succ);

    *from = *to = first;
    editor->cursor = editor->anchor = editor->end = first;
    // The view may have been on a line that is gone now.
    editor->view.line = std::min(editor->view.line, editor->lineCount - 1);
}

void SetEditorText(T_TEXT_EDITOR* editor, const char* text)
{
    EmptyList(&editor->lines, 0);
    editor->lineCount = 0;
    NewLineBehind(editor, nullptr);
    // The insertion goes to the cursor, which may still point into the old text.
    editor->cursor = {};
    InsertEditorText(editor, text);
    editor->cursor = editor->anchor = editor->end = editor->view = {};
}
