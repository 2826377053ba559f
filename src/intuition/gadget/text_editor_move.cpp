// Where the cursor of a text editor goes.
#include <algorithm>
#include <cstring>

#include "intuition/gadget/text_editor_internal.h"

// The terminator is one too: every line ends with a separator.
static bool IsSeparator(char character)
{
    // Underscores, quotes and digits are missing from this list, and so are the bytes of
    // multi-byte characters. All of these count as parts of a word, so a word step cannot stop
    // inside such a character.
    constexpr const char* SEPARATORS = " .><=\"+-*/(),&|{};:\n\r\t";
    return character == 0 || strchr(SEPARATORS, character);
}

static bool IsBlank(char character)
{
    return character == ' ' || character == '\t';
}

T_TEXT_POSITION PositionOnLine(const T_TEXT_EDITOR* editor, int32_t column, int32_t line)
{
    // There must be at least one line, or the upper limit would lie below the lower one.
    line                    = std::clamp(line, 0, editor->lineCount - 1);
    const T_TEXT_LINE* node = EditorLine(editor, line);
    // The column is cut to the line first and then moved back to a character start. That is why
    // callers may pass INT32_MAX for "the end of this line".
    return {CharacterStart(node->text, std::clamp(column, 0, node->length)), line};
}

T_TEXT_POSITION PositionByLines(const T_TEXT_EDITOR* editor, T_TEXT_POSITION from, int32_t lines)
{
    const int32_t line = from.line + lines;
    return line >= 0 && line < editor->lineCount ? PositionOnLine(editor, from.column, line) : from;
}

T_TEXT_POSITION PositionOfTextEnd(const T_TEXT_EDITOR* editor)
{
    return PositionOnLine(editor, INT32_MAX, editor->lineCount - 1);
}

T_TEXT_POSITION PositionLeft(const T_TEXT_EDITOR* editor, T_TEXT_POSITION from)
{
    const T_TEXT_LINE* line = EditorLine(editor, from.line);
    // A column may lie behind the end of its line. There is no text to look at there, so it goes
    // back by one column.
    if (from.column > line->length)
        return {from.column - 1, from.line};
    if (from.column > 0)
        return {PreviousCharacterStart(line->text, from.column), from.line};
    return from.line > 0 ? PositionOnLine(editor, INT32_MAX, from.line - 1) : from;
}

T_TEXT_POSITION PositionRight(const T_TEXT_EDITOR* editor, T_TEXT_POSITION from)
{
    const T_TEXT_LINE* line = EditorLine(editor, from.line);
    if (from.column < line->length)
        return {NextCharacterStart(line->text, from.column), from.line};
    return from.line + 1 < editor->lineCount ? T_TEXT_POSITION{0, from.line + 1} : from;
}

T_TEXT_POSITION PositionWordLeft(const T_TEXT_EDITOR* editor, T_TEXT_POSITION from)
{
    const T_TEXT_LINE* line   = EditorLine(editor, from.line);
    int32_t            column = std::min(from.column, line->length);
    if (column == 0)
        return PositionLeft(editor, {0, from.line});
    // Blanks are passed first, then one separator or one whole word. In "foo(bar) " the steps from
    // column 9 lead to 7, before the bracket, and then to 4, before "bar".
    while (column > 0 && IsBlank(line->text[column - 1]))
        --column;
    if (column > 0 && IsSeparator(line->text[column - 1]))
        --column;
    else
        while (column > 0 && !IsSeparator(line->text[column - 1]))
            --column;
    return {column, from.line};
}

T_TEXT_POSITION PositionWordRight(const T_TEXT_EDITOR* editor, T_TEXT_POSITION from)
{
    const T_TEXT_LINE* line   = EditorLine(editor, from.line);
    int32_t            column = std::min(from.column, line->length);
    if (column == line->length)
        return PositionRight(editor, {column, from.line});
    // A blank takes the else branch, whose loop ends at once because a blank is a separator too.
    // The terminator ends both loops, so neither needs to check the length.
    if (IsSeparator(line->text[column]) && !IsBlank(line->text[column]))
        ++column;
    else
        while (!IsSeparator(line->text[column]))
            ++column;
    while (IsBlank(line->text[column]))
        ++column;
    return {column, from.line};
}

void SelectWordAtCursor(T_TEXT_EDITOR* editor)
{
    const T_TEXT_LINE* line = EditorLine(editor, editor->cursor.line);
    int32_t            from = std::min(editor->cursor.column, line->length);
    int32_t            to   = from;
    while (from > 0 && !IsSeparator(line->text[from - 1]))
        --from;
    // With separators on both sides of the cursor neither loop moves, and the selection is empty.
    while (!IsSeparator(line->text[to]))
        ++to;
    editor->anchor = {from, editor->cursor.line};
    editor->cursor = editor->end = {to, editor->cursor.line};
}
