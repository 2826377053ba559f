// Text fields: creation and look. Their editing is in string_edit.cpp.
#include "intuition/gadget/string_gadget.h"

#include <algorithm>
#include <cstring>

#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/string_internal.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/window/clip.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

// Limits the four offsets to the text and moves them back to the start of a character: after a
// change to "abc" a cursor at 10 goes to 3. The buffer must not be null, which the callers check.
// The active font has to be the gadget's, as the width is measured.
void FitToText(const t_gadget* gadget)
{
    T_STRING_GADGET* string = StringOf(gadget);
    const int32_t    length = static_cast<int32_t>(strlen(string->text));
    for (int16_t* offset : {&string->anchor, &string->end, &string->firstVisible, &string->cursor})
        *offset = static_cast<int16_t>(CharacterStart(string->text, std::clamp<int32_t>(*offset, 0, length)));
    const int32_t first = string->firstVisible;
    // Scrolling is undone when nothing would be visible or when the whole text fits the field.
    if (first > 0 && (first == length || GetSpanWidth(string->text, 0, length, IsSecret(gadget)) <= TextRoom(gadget)))
        string->firstVisible = 0;           // scrolled in a text that was replaced by a shorter one
}

int32_t TextRoom(const t_gadget* gadget)
{
    constexpr int32_t MARGIN = 2;       // on the right
    // A field 100 pixels wide has 100 - 3 - 2 = 95 for text; one too narrow for its margins has 0.
    return std::max(gadget->rect.w - TEXT_X - MARGIN, 0);
}

void ShowTextCursor(T_STRING_GADGET* string)
{
    // The first delay is twice the blink rate, so the cursor stays visible a little longer after
    // it was moved.
    InitKeyRepeat(&string->blink, static_cast<uint16_t>(2 * _IntBase.prefs.blinkRate), _IntBase.prefs.blinkRate);
    string->flags |= STRING_CURSOR_ON;
}

// --- Look

static void DrawSelectedText(const t_gadget* gadget, const T_STRING_GADGET* string)
{
    const T_RPOS& r        = gadget->screen;
    // Printing returns the horizontal extent of the selection in pixels, so the rectangle can't be
    // drawn until the text has been printed.
    const T_SPAN  selected = PrintWithSelection(string->text, string->firstVisible, static_cast<int32_t>(strlen(string->text)),
                                                {std::min(string->anchor, string->end), std::max(string->anchor, string->end)},
                                                IsSecret(gadget));
    if (selected.to > selected.from)
        DrawRectangle(selected.from, r.y + 1, selected.to - selected.from, r.h - 1, SchemeColour(COLOUR_MENU_HI));
}

static void DrawPlainText(const t_gadget* gadget, const T_STRING_GADGET* string)
{
    SetConsoleColour(SchemeColour(COLOUR_WORK_TEXT));
    // A secret text has to go through PrintSpan, which is told to hide it; DisplayTextDisabled
    // would receive the readable characters.
    if (!IsSecret(gadget))
        DisplayTextDisabled(string->text + string->firstVisible, gadget->flags & GADGET_FLAGS_DISABLED);
    else
        PrintSpan(string->text, string->firstVisible, static_cast<int32_t>(strlen(string->text)), true);
}

static void DrawTextCursor(const t_gadget* gadget, T_STRING_GADGET* string)
{
    // The blink phase advances as part of drawing. It is tested before the early return, since a
    // cursor in its dark phase would otherwise never come back by itself.
    if (TestKeyRepeat(&string->blink))
        string->flags ^= STRING_CURSOR_ON;
    if (!(string->flags & STRING_CURSOR_ON) || string->cursor < string->firstVisible)
        return;
    const T_RPOS& r = gadget->screen;
    const int32_t x = r.x + TEXT_X + GetSpanWidth(string->text, string->firstVisible, string->cursor, IsSecret(gadget));
    DrawLine(x, r.y + 2, x, r.y + r.h - 1, SchemeColour(COLOUR_WORK_TEXT));
}

static void DisplayStringGadget(t_Window* window, t_gadget* gadget)
{
    T_STRING_GADGET* string   = StringOf(gadget);
    const T_RPOS&    r        = gadget->screen;
    const bool       disabled = (gadget->flags & GADGET_FLAGS_DISABLED) != 0;
    DrawRectangle(r.x, r.y, r.w, r.h, SchemeColour(disabled ? COLOUR_SYSTEM_AREA : COLOUR_WORK_AREA));
    DrawFlatWorkBorder(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
    // A field without a buffer shows as an empty frame.
    if (!string->text)
        return;

    FitToText(gadget);
    const bool hasFocus = HasFocus(window, gadget);
    // Keeps a long text, and a cursor beyond the right edge, from being drawn outside the field.
    ClipInsideWindow(r.x + 1, r.y + 1, r.x + r.w - 2, r.y + r.h);
    SetConsoleXY(r.x + TEXT_X, r.y + 1);
    if (!(string->flags & STRING_NO_TEXT))
    {
        // The selection is shown with the focus only, but its offsets are kept without it.
        if (hasFocus && string->anchor != string->end)
            DrawSelectedText(gadget, string);
        else
            DrawPlainText(gadget, string);
    }
    // Independent of STRING_NO_TEXT: such a field still shows where the cursor is.
    if (hasFocus)
        DrawTextCursor(gadget, string);
}

// --- Creation

t_Node* InitStringGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    constexpr int32_t LONGEST_TEXT    = 32766;      // bytes that 16-bit offsets reach
    constexpr int32_t CHARACTER_BYTES = 4;

    T_STRING_GADGET* string = NewTypeData<T_STRING_GADGET>(gadget);
    if (!string)
        return nullptr;
    // Without a given size, room for four bytes per character is assumed, so a max of 20 means a
    // buffer of 80 bytes. The application's buffer must really be that large. Calculated in 64
    // bits, since a large max would overflow.
    const int64_t size    = init->data_size ? init->data_size : int64_t{CHARACTER_BYTES} * init->max;
    string->text          = static_cast<char*>(init->type_data);
    // Offsets are kept in int16_t, so a larger buffer is used in part: a max of 10000 would give
    // 40000 bytes and is cut to 32766.
    string->size          = static_cast<uint16_t>(std::clamp<int64_t>(size, 0, LONGEST_TEXT));
    string->maxCharacters = static_cast<uint16_t>(std::clamp(init->max, 0, LONGEST_TEXT));
    ShowTextCursor(string);

    // Depends on the font that is active during creation.
    gadget->rect.h  = static_cast<int16_t>(GetActiveFontHeight() + 2);
    gadget->pointer = POINTER_TEXT;
    gadget->display = DisplayStringGadget;
    gadget->input   = ControlStringGadget;
    SetGadgetFlag(gadget, GADGET_FLAGS_SOLID | GADGET_FLAGS_CURSOR, true);
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_DBL);
    return nullptr;
}

void CopyStringInit(const t_gadget* gadget, T_GADGETOBJECTINIT* init)
{
    if (gadget->display != DisplayStringGadget)
        return;
    const T_STRING_GADGET* string = StringOf(gadget);
    // Passes on the pointer, not a copy of the text: a duplicate made from this edits the same
    // buffer unless the caller puts in another one.
    init->type_data               = string->text;
    init->data_size               = string->size;
    init->max                     = string->maxCharacters;
}

void ActivateStringGadget(t_Window* window, t_gadget* gadget)
{
    if (gadget->display != DisplayStringGadget)
        return;
    // Comes before the test for a buffer, so a field without one takes the focus as well.
    SetCurrentGadget(window, gadget);
    T_STRING_GADGET* string = StringOf(gadget);
    if (!string->text)
        return;
    // Anchor at the start and cursor at the end select everything, so the next typed character
    // replaces the whole text.
    string->anchor = 0;
    string->end = string->cursor = static_cast<int16_t>(strlen(string->text));
    ShowTextCursor(string);
}
