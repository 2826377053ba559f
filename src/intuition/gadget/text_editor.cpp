// The text editor gadget: creation and look.
#include "intuition/gadget/text_editor.h"

#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/gadget/text_editor_internal.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "intuition/window/release.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

// --- Place

int32_t VisibleEditorLines(const t_gadget* gadget)
{
    // At least one row, even in a gadget lower than its font, so that paging and clamping have a
    // line to work with. A height of 100 and a font of 16 give (100 - 4) / 16 = 6; a row cut off
    // at the bottom doesn't count.
    return std::max((gadget->rect.h - 2 * EDITOR_TEXT_Y) / std::max<int32_t>(GetFontHeight(gadget->font), 1), 1);
}

int32_t EditorTextRoom(const t_gadget* gadget)
{
    // The width of the bar comes off too: 200 pixels with a bar of 16 leave 200 - 6 - 16 = 178.
    return std::max(gadget->rect.w - 2 * EDITOR_TEXT_X - TextEditorOf(gadget)->bar.screen.w, 0);
}

// Measures the bytes from the first visible character to the position, then adds a blank's width
// for each column beyond the line's end.
int32_t EditorColumnX(const t_gadget* gadget, const T_TEXT_POSITION& position)
{
    const T_TEXT_EDITOR* editor = TextEditorOf(gadget)->editor;
    const T_TEXT_LINE*   line   = EditorLine(editor, position.line);
    // The view's column is shared by lines of different content: in this one it may lie beyond the
    // end or inside a character of several bytes.
    const int32_t        first  = CharacterStart(line->text, std::min(editor->view.column, line->length));
    // Blanks left of the view don't count. On a line of 5 bytes, column 8 is 3 blanks beyond; with
    // the view at column 6 it is 2.
    const int32_t        beyond = position.column - std::max(line->length, editor->view.column);
    return GetSpanWidth(line->text, first, position.column, IsSecret(gadget)) + std::max(beyond, 0) * GetActiveCharWidth(' ');
}

// Starts the blinking anew with the cursor on. The first phase lasts twice the blink rate, so the
// cursor stays visible while it is being moved.
void ShowEditorCursor(t_gadget* gadget)
{
    T_TEXT_EDITOR_GADGET* data = TextEditorOf(gadget);
    InitKeyRepeat(&data->blink, static_cast<uint16_t>(2 * _IntBase.prefs.blinkRate), _IntBase.prefs.blinkRate);
    data->flags |= EDITOR_CURSOR_ON;
}

// --- Look

namespace
{
struct T_SELECTED
{
    int32_t from, to;       // columns; equal: nothing
    bool    lineEnd;        // too
};
}

static T_SELECTED SelectedOn(const T_TEXT_EDITOR* editor, const T_TEXT_LINE* line, int32_t number)
{
    // The end lies before the anchor when the selection was made backwards, so both are put in
    // order first.
    const T_TEXT_POSITION first = IsBefore(editor->end, editor->anchor) ? editor->end : editor->anchor;
    const T_TEXT_POSITION last  = IsBefore(editor->end, editor->anchor) ? editor->anchor : editor->end;
    if (number < first.line || number > last.line)
        return {};
    const int32_t from = number == first.line ? std::min(first.column, line->length) : 0;
    const int32_t to   = number == last.line ? std::min(last.column, line->length) : line->length;
    return {from, to, number < last.line};
}

static void DrawEditorLine(const t_gadget* gadget, const T_TEXT_LINE* line, int32_t number, bool hasFocus)
{
    const T_TEXT_EDITOR* editor   = TextEditorOf(gadget)->editor;
    const int32_t        first    = CharacterStart(line->text, std::min(editor->view.column, line->length));
    // The character behind this offset is printed as well: it may be partly in sight, and the clip
    // cuts it.
    const int32_t        last     = FindSpanOffset(line->text, first, EditorTextRoom(gadget), IsSecret(gadget));    // in sight
    const T_SELECTED     selected = hasFocus ? SelectedOn(editor, line, number) : T_SELECTED{};
    int16_t              x, y;
    GetConsoleXY(&x, &y);
    const T_SPAN  shown = PrintWithSelection(line->text, first, NextCharacterStart(line->text, last), {selected.from, selected.to},
                                             IsSecret(gadget));
    // A selected line end shows as the width of one blank; without it a selected empty line could
    // not be seen.
    const int32_t width = shown.to - shown.from + (selected.lineEnd ? GetActiveCharWidth(' ') : 0);
    if (width > 0)
        DrawRectangle(shown.from, y, width, GetActiveFontHeight(), SchemeColour(COLOUR_MENU_HI));
}

static void DrawEditorCursor(const t_gadget* gadget, int32_t x, int32_t y)
{
    T_TEXT_EDITOR_GADGET* data   = TextEditorOf(gadget);
    const T_TEXT_EDITOR*  editor = data->editor;
    // The blink goes on with the displays, also while the cursor is out of view.
    if (TestKeyRepeat(&data->blink))
        data->flags ^= EDITOR_CURSOR_ON;
    // The cursor is skipped when it is above or left of the view; below or to the right, the clip
    // keeps it off.
    if (!(data->flags & EDITOR_CURSOR_ON) || editor->cursor.line < editor->view.line || editor->cursor.column < editor->view.column)
        return;
    const int32_t height = GetActiveFontHeight();
    x += EditorColumnX(gadget, editor->cursor);
    y += (editor->cursor.line - editor->view.line) * height;
    DrawLine(x, y, x, y + height, SchemeColour(COLOUR_WORK_TEXT));
}

static void ShowBar(t_Window* window, t_gadget* gadget)
{
    T_TEXT_EDITOR_GADGET* data   = TextEditorOf(gadget);
    const T_RPOS&         r      = gadget->screen;
    const int32_t         width  = _IntBase.prefs.scrollBarWidth;
    const int32_t         lines  = VisibleEditorLines(gadget);
    const T_RPOS          beside = AreaAt(r.x + r.w - width, r.y, width, r.h);
    SetScrollBar(&data->bar, data->editor->view.line, data->editor->lineCount, lines);
    // With no more lines than fit there is no place for the bar, and it gets null instead of a
    // rectangle.
    ShowOwnScrollBar(window, &data->bar, data->editor->lineCount > lines ? &beside : nullptr);
    gadget->pointer = PointBoxColl(&data->bar.screen, window->mouseX, window->mouseY) ? POINTER_NORMAL : POINTER_TEXT;
}

// Called by the bar: only the view follows it, while cursor and selection stay where they are.
static void FollowBar(t_Window*, t_gadget* gadget)
{
    T_TEXT_EDITOR_GADGET* data = TextEditorOf(gadget);
    data->editor->view.line    = ScrollBarOf(&data->bar)->position;
}

static void DisplayTextEditor(t_Window* window, t_gadget* gadget)
{
    const T_TEXT_EDITOR_GADGET* data     = TextEditorOf(gadget);
    const T_TEXT_EDITOR*        editor   = data->editor;
    const T_RPOS&               r        = gadget->screen;
    const bool                  hasFocus = HasFocus(window, gadget);
    DrawRectangle(r.x, r.y, r.w, r.h, SchemeColour(gadget->flags & GADGET_FLAGS_DISABLED ? COLOUR_SYSTEM_AREA : COLOUR_WORK_AREA));
    DrawFlatWorkBorder(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
    // Before the text, because the clip and EditorTextRoom both read the width that the bar has on
    // the screen.
    ShowBar(window, gadget);

    const int32_t x = r.x + EDITOR_TEXT_X;
    const int32_t y = r.y + EDITOR_TEXT_Y;
    // The right edge is one pixel beyond the text room. With x 0, width 200 and a bar of 16, the
    // text ends at 3 + 178 = 181 and the clip at 182.
    ClipInsideWindow(r.x + 1, r.y + 1, r.x + r.w - data->bar.screen.w - EDITOR_TEXT_X + 1, r.y + r.h - 1);
    const T_TEXT_LINE* line = EditorLine(editor, editor->view.line);
    // One row more than fits whole, for the line that is cut off at the bottom.
    for (int32_t i = 0; line && i <= VisibleEditorLines(gadget) && !(data->flags & EDITOR_NO_TEXT); ++i, line = NextOf(line))
    {
        SetConsoleXY(x, y + i * GetActiveFontHeight());
        DrawEditorLine(gadget, line, editor->view.line + i, hasFocus);
    }
    if (hasFocus && !(gadget->flags & GADGET_FLAGS_PASSIVE))
        DrawEditorCursor(gadget, x, y);
}

// --- Creation

static void FreeTextEditor(t_Window* window, t_gadget* gadget)
{
    // A report may still come back to the editor: the record stays for this display pass, empty.
    T_TEXT_EDITOR* editor = TextEditorOf(gadget)->editor;
    FreeOwnScrollBar(window, &TextEditorOf(gadget)->bar);
    // Leaves one empty line rather than none, so whoever still reads the editor finds a line.
    SetEditorText(editor, "");
    for (T_TEXT_SNAPSHOT& snapshot : editor->snapshots)
        FreeString(&snapshot.text);
    // The editor itself is handed over, not the gadget, whose type data is released right below.
    CallLater([](void* data)
    {
        T_TEXT_EDITOR* freed = static_cast<T_TEXT_EDITOR*>(data);
        EmptyList(&freed->lines, 0);
        FreeMem(freed);
    }, editor);
    FreeTypeData(window, gadget);
}

t_Node* InitTextEditor(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    constexpr int16_t MARGIN = 2;

    T_TEXT_EDITOR_GADGET* data   = NewTypeData<T_TEXT_EDITOR_GADGET>(gadget);
    // The editor is a record of its own, apart from the gadget's data, since it has to outlive
    // that data when the gadget is freed.
    T_TEXT_EDITOR*        editor = data ? AllocRecord<T_TEXT_EDITOR>() : nullptr;
    if (!editor || !InitOwnScrollBar(&data->bar, gadget, GADGET_FLAGS_VERTICAL, FollowBar))
        return nullptr;
    data->editor = editor;
    // Has to come before SetEditorText, which begins by emptying this list.
    InitList(&editor->lines, "Lines", FreeEditorLine, 0);
    SetEditorText(editor, init->type_data ? static_cast<const char*>(init->type_data) : "");
    ShowEditorCursor(gadget);

    gadget->rect.h     = std::max(gadget->rect.h, static_cast<int16_t>(GetActiveFontHeight() + MARGIN));
    gadget->gadgetType = GADGET_TYPE_STRING;        // whoever asks for a text field gets a yes
    gadget->pointer    = POINTER_TEXT;
    gadget->display    = DisplayTextEditor;
    gadget->input      = ControlTextEditor;
    gadget->free       = FreeTextEditor;
    SetGadgetFlag(gadget, GADGET_FLAGS_SOLID | GADGET_FLAGS_CURSOR, true);
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP);
    return nullptr;
}
