// Mouse and keyboard on a text field.
#include <algorithm>
#include <cstring>
#include <string_view>

#include "exec/core/utf8.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/string_internal.h"
#include "intuition/input/clipboard.h"
#include "intuition/input/mouse.h"

static int32_t LengthOf(const T_STRING_GADGET* string)
{
    return static_cast<int32_t>(strlen(string->text));
}

// --- Cursor

static void ScrollToCursor(const t_gadget* gadget)
{
    // Pixels of field width above which scrolling back reveals four characters instead of two.
    constexpr int32_t WIDE_FIELD = 31;

    T_STRING_GADGET* string      = StringOf(gadget);
    int32_t          first       = string->firstVisible;
    // The cursor is at the end of the text and also at the first visible offset, so the field
    // would look empty although there is text before it.
    const bool       seesNothing = string->cursor == first && !string->text[first];
    if (string->cursor < first || seesNothing)
    {
        // Going back a few characters further than the cursor shows what precedes it. With the
        // text "abcdefgh" and both offsets at 8, a wide field starts at 4 and shows "efgh".
        first = string->cursor;
        for (int32_t i = gadget->rect.w > WIDE_FIELD ? 4 : 2; i > 0; --i)
            first = PreviousCharacterStart(string->text, first);
    }
    else if (GetSpanWidth(string->text, first, string->cursor, IsSecret(gadget)) > TextRoom(gadget))
    {
        // On by a quarter of the field, so that the next characters don't scroll again.
        while (first < string->cursor && GetSpanWidth(string->text, first, string->cursor, IsSecret(gadget)) > TextRoom(gadget) * 3 / 4)
            first = NextCharacterStart(string->text, first);
    }
    string->firstVisible = static_cast<int16_t>(first);
}

// Cursor and selection end move together; with extend the anchor stays and the span between them
// is the selection, without it the selection becomes empty. The offset must be the start of a
// character within the text. Callers that edit change the buffer first, because the scrolling
// measures the new text.
static void MoveCursor(const t_gadget* gadget, int32_t offset, bool extend)
{
    T_STRING_GADGET* string = StringOf(gadget);
    string->cursor = string->end = static_cast<int16_t>(offset);
    if (!extend)
        string->anchor = string->end;
    ScrollToCursor(gadget);
    ShowTextCursor(string);
}

// Widens from the cursor to the nearest space on both sides. Going by bytes is fine in UTF-8,
// where no byte of a longer character equals a space. In "one two three" with the cursor at 5 it
// selects 4 to 7.
static void SelectWord(const t_gadget* gadget)
{
    T_STRING_GADGET* string = StringOf(gadget);
    const char*      text   = string->text;
    int32_t          from   = string->cursor;
    int32_t          to     = string->cursor;
    while (from > 0 && text[from - 1] != ' ')
        --from;
    while (text[to] && text[to] != ' ')
        ++to;
    // The anchor is set first, since MoveCursor with extend leaves it alone and moves the other
    // end.
    string->anchor = static_cast<int16_t>(from);
    MoveCursor(gadget, to, true);
}

// --- Text

static void DeleteSpan(const t_gadget* gadget, int32_t from, int32_t to)
{
    char* text = StringOf(gadget)->text;
    // The ranges overlap, hence memmove, and the extra byte takes the terminator along. Deleting 1
    // to 3 from "hello" moves "lo" to offset 1 and leaves "hlo". Expects from not to lie after to.
    memmove(text + from, text + to, strlen(text + to) + 1);
    MoveCursor(gadget, from, false);
}

// False means that nothing was selected and the text is unchanged; Backspace and Delete then
// remove a single character instead.
static bool DeleteSelection(const t_gadget* gadget)
{
    const T_STRING_GADGET* string = StringOf(gadget);
    if (string->anchor == string->end)
        return false;
    // Dragging or extending to the left puts the end before the anchor, so the two are sorted
    // first.
    DeleteSpan(gadget, std::min(string->anchor, string->end), std::max(string->anchor, string->end));
    return true;
}

static void InsertCharacter(const t_gadget* gadget, const char* character)
{
    T_STRING_GADGET* string = StringOf(gadget);
    const int32_t    length = LengthOf(string);
    const int32_t    added  = static_cast<int32_t>(strlen(character));
    // The terminator needs a byte as well: with a size of 8 and 6 bytes in use, one more byte fits
    // but a character of two doesn't. The limit in characters is checked separately, because a
    // character can take several bytes. A refused character is dropped without a message.
    if (length + added >= string->size || Utf8CharCount(string->text, static_cast<int16_t>(length)) >= string->maxCharacters)
        return;
    char* place = string->text + string->cursor;
    // Opens a gap at the cursor by moving the rest of the text, terminator included, before the
    // new bytes go in.
    memmove(place + added, place, strlen(place) + 1);
    memcpy(place, character, static_cast<size_t>(added));
    MoveCursor(gadget, string->cursor + added, false);
}

// --- Clipboard

static void CopySelection(const t_gadget* gadget, T_CLIP_ACTION action)
{
    const T_STRING_GADGET* string = StringOf(gadget);
    const int32_t          from   = std::min(string->anchor, string->end);
    const int32_t          to     = std::max(string->anchor, string->end);
    // The contents of a secret field must not reach the clipboard, neither by copying nor by
    // cutting.
    if (IsSecret(gadget) || from == to)
        return;
    T_CLIP_TEXT text = {.text = string->text, .position = static_cast<uint32_t>(from), .length = static_cast<uint32_t>(to - from)};
    ClipBoardAction(action, &text, CLIP_TEXT);
    if (action == CLIP_CUT)
        MoveCursor(gadget, from, false);
}

static void PasteText(const t_gadget* gadget)
{
    const T_STRING_GADGET* string = StringOf(gadget);
    // With a size of 0 the capacity below would wrap round to a huge number.
    if (string->size == 0)
        return;
    // Comes before the position is taken, because deleting moves the cursor to where the selection
    // began.
    DeleteSelection(gadget);
    T_CLIP_TEXT text = {.text = string->text, .position = static_cast<uint32_t>(string->cursor), .capacity = string->size - 1u,
                        .oneLine = true};
    ClipBoardAction(CLIP_PASTE, &text, CLIP_TEXT);
    // The clipboard call is limited in bytes only, so the limit in characters is applied
    // afterwards by ending the text there. This can cut off characters that stood behind the
    // cursor.
    string->text[Utf8ByteOffset(string->text, static_cast<int16_t>(string->maxCharacters))] = 0;

    const std::string_view pasted = GetClipboardText() ? GetClipboardText() : "";
    // Line breaks aren't counted, in keeping with a one-line paste: "ab", a line break and "cd"
    // advance the cursor by 4 bytes.
    const int64_t          added  = std::count_if(pasted.begin(), pasted.end(), [](char c) { return c != '\r' && c != '\n'; });
    // When the limits have shortened the text, the cursor stops at its end.
    MoveCursor(gadget, static_cast<int32_t>(std::min<int64_t>(string->cursor + added, LengthOf(string))), false);
}

// --- Keys

static uint32_t ReportEnter(t_Window* window, t_gadget* gadget)
{
    // Cleared before the report goes out, so that LeaveStringGadget doesn't report the same text
    // again if the keyboard focus moves in response.
    StringOf(gadget)->flags &= static_cast<uint16_t>(~STRING_IS_EDITED);
    ReportGadgetAction(window, gadget, ACT_LMOUSE_DBL);
    return 1;
}

void LeaveStringGadget(t_Window* window)
{
    constexpr uint16_t UNTOLD = STRING_TELLS_END | STRING_IS_EDITED;
    t_gadget*          gadget = GetKeyGadget(window);
    // The input function proves that the data is a T_STRING_GADGET before it is read. Both flags
    // have to be set: the field wants the report, and something was edited since the last one.
    if (gadget && gadget->input == ControlStringGadget && (StringOf(gadget)->flags & UNTOLD) == UNTOLD)
        ReportEnter(window, gadget);
}

static uint32_t ReportEdit(t_Window* window, t_gadget* gadget)
{
    StringOf(gadget)->flags |= STRING_IS_EDITED;
    // Without this flag the application hears of the text through Enter or, if the field asks for
    // it, when the keyboard leaves.
    if (gadget->flags & GADGET_FLAGS_REPORT_DRAG)
        ReportGadgetAction(window, gadget, ACT_LMOUSE_DOWN);
    return 1;
}

static uint32_t TypeCharacter(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    // Characters of several bytes arrive byte by byte. Until one is complete there is nothing to
    // insert, but the event still counts as used, and the selection stays until there is something
    // to replace it.
    const char* character = CollectTypedByte(&StringOf(gadget)->typed, message);
    if (!character)
        return 1;
    DeleteSelection(gadget);
    InsertCharacter(gadget, character);
    return ReportEdit(window, gadget);
}

static uint32_t KeyOnString(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    const T_STRING_GADGET* string = StringOf(gadget);
    const int32_t          cursor = string->cursor;
    const bool             extend = (message->qualifiers & QUALIFIER_SHIFT) != 0;
    switch (message->action)
    {
    case KEY_HOME:       MoveCursor(gadget, 0, extend); return 1;
    case KEY_END:        MoveCursor(gadget, LengthOf(string), extend); return 1;
    case KEY_LEFT:       MoveCursor(gadget, PreviousCharacterStart(string->text, cursor), extend); return 1;
    case KEY_RIGHT:      MoveCursor(gadget, NextCharacterStart(string->text, cursor), extend); return 1;
    case KEY_CTRL_C:     CopySelection(gadget, CLIP_COPY); return 1;
    case KEY_CTRL_X:     CopySelection(gadget, CLIP_CUT); return ReportEdit(window, gadget);
    case KEY_CTRL_V:     PasteText(gadget); return ReportEdit(window, gadget);
    case KEY_ENTER:
    case KEY_CTRL_ENTER: return ReportEnter(window, gadget);
    // Left to the caller, as the field has no use for them.
    case KEY_TAB:
    case KEY_ESCAPE:     return 0;
    case KEY_BACKSPACE:
        if (!DeleteSelection(gadget))
            DeleteSpan(gadget, PreviousCharacterStart(string->text, cursor), cursor);
        return ReportEdit(window, gadget);
    case KEY_DELETE:
        if (!DeleteSelection(gadget))
            DeleteSpan(gadget, cursor, NextCharacterStart(string->text, cursor));
        return ReportEdit(window, gadget);
    default:
        // Codes below FIRST_KEY_CODE are typed bytes; other keys that aren't listed here stay
        // unused.
        return message->action < FIRST_KEY_CODE ? TypeCharacter(window, gadget, message) : 0;
    }
}

// --- Mouse

static int32_t OffsetAt(const t_gadget* gadget, int32_t x)
{
    // Turns a screen position into an offset, starting from the first visible character because
    // the part scrolled out takes no room on the screen.
    const T_STRING_GADGET* string = StringOf(gadget);
    return FindSpanOffset(string->text, string->firstVisible, x - gadget->screen.x - TEXT_X, IsSecret(gadget));
}

static void DragSelection(t_Window* window, void* held)
{
    t_gadget*        gadget = static_cast<t_gadget*>(held);
    T_STRING_GADGET* string = StringOf(gadget);
    SetMouseImage(POINTER_TEXT);
    if (!string->text)
        return;

    // Must exist before FitToText and OffsetAt, which measure text.
    const cGadgetFont font(gadget);
    const T_RPOS&     r = gadget->screen;
    FitToText(gadget);
    // Inside the field the cursor follows the pointer. Beyond an edge it moves by one character
    // per repeat, and MoveCursor scrolls the text along with it.
    if (window->mouseX >= r.x && window->mouseX < r.x + r.w)
        MoveCursor(gadget, OffsetAt(gadget, window->mouseX), true);
    else if (TestKeyRepeat(&string->scroll))
        MoveCursor(gadget, window->mouseX < r.x ? PreviousCharacterStart(string->text, string->cursor)
                                                : NextCharacterStart(string->text, string->cursor), true);
}

static uint32_t PressString(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    T_STRING_GADGET* string = StringOf(gadget);
    // With Shift the old anchor stays, so the press extends the selection up to the pointer.
    MoveCursor(gadget, OffsetAt(gadget, message->x), message->qualifiers & QUALIFIER_SHIFT);
    InitKeyRepeat(&string->scroll, TEXT_SCROLL_DELAY, TEXT_SCROLL_INTERVAL);
    HoldGadget(window, gadget, DragSelection);
    ReportGadgetAction(window, gadget, message->action);
    return 1;
}

uint32_t ControlStringGadget(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    T_STRING_GADGET* string = StringOf(gadget);
    if (!string->text)
        return 0;
    // The application may have shortened the text since the last event, so the offsets are put
    // right before anything below uses them.
    FitToText(gadget);
    if (IsKeyMessage(message))
        return KeyOnString(window, gadget, message);
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
        return PressString(window, gadget, message);
    case ACT_LMOUSE_DBL:
        // Works from the cursor as it stands; the position in the message isn't used.
        SelectWord(gadget);
        return 1;
    case ACT_LMOUSE_UP:
        LetGadgetGo(window, gadget);
        ReportGadgetAction(window, gadget, message->action);
        return 1;
    case ACT_GAIN_CONTEXT:
        ActivateStringGadget(window, gadget);
        return 1;
    default:
        return 0;
    }
}
