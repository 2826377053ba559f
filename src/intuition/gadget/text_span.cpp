/*
 * Steps through UTF-8 text by characters and turns spans of it into pixels and printed output.
 * Advance holds the one rule for how far a character reaches; GetSpanWidth adds it up and
 * FindSpanOffset searches with it, so measuring and finding agree. PrintSpan leaves the console
 * where the next span belongs, and PrintWithSelection relies on that to print three spans in a row
 * and to read the selection's edges from the console. Widths depend on the active font and its
 * scale, so these must be the same for measuring and printing.
 */
#include "intuition/gadget/text_span.h"

#include <algorithm>
#include <string>

#include "exec/core/utf8.h"
#include "intuition/intuition_base.h"
#include "picasso/text/text.h"

// --- Characters

const char* CollectTypedByte(T_TYPED_CHARACTER* typed, const T_MOUSE_MSG* message)
{
    constexpr uint8_t MOST = sizeof(typed->bytes) - 1;

    // Without the character qualifier the message is a complete character of one byte, which also
    // discards any unfinished sequence.
    const bool isWhole = !(message->qualifiers & QUALIFIER_CHARACTER);
    if (isWhole || (message->qualifiers & QUALIFIER_FIRST_BYTE))
        typed->count = 0;
    // Bytes beyond the fourth are dropped, which keeps the last place free for the terminator.
    if (typed->count < MOST)
        typed->bytes[typed->count++] = static_cast<char>(message->action);
    typed->bytes[typed->count] = 0;
    return isWhole || (message->qualifiers & QUALIFIER_LAST_BYTE) ? typed->bytes : nullptr;
}

int32_t CharacterStart(const char* text, int32_t offset)
{
    constexpr uint8_t CONTINUED_MASK = 0xC0;
    constexpr uint8_t CONTINUED      = 0x80;
    // Bytes that continue a character have 10 as their top bits. In the pair C3 A9, offset 1 holds
    // A9, which masks to 80, so the search goes back to offset 0.
    while (offset > 0 && (static_cast<uint8_t>(text[offset]) & CONTINUED_MASK) == CONTINUED)
        --offset;
    return offset;
}

int32_t NextCharacterStart(const char* text, int32_t offset)
{
    uint16_t code;
    // At the terminator the offset stays as it is, so loops must test for the end themselves.
    return text[offset] ? static_cast<int32_t>(Utf8Decode(text + offset, &code) - text) : offset;
}

int32_t PreviousCharacterStart(const char* text, int32_t offset)
{
    return offset > 0 ? CharacterStart(text, offset - 1) : 0;
}

// --- Pixels

// Between the character at this offset and the next one.
static int32_t KerningAt(const char* text, int32_t offset)
{
    uint16_t    code, next;
    const char* second = Utf8Decode(text + offset, &code);
    Utf8Decode(second, &next);
    return _FontBase.activeFont ? GetKerning(_FontBase.activeFont, code, next) : 0;
}

// Where the position is behind the character at this offset. Tab stops count from the start.
static int32_t Advance(const char* text, int32_t offset, int32_t x, bool secret)
{
    constexpr int32_t TAB_WIDTH = 16;

    uint16_t code;
    Utf8Decode(text + offset, &code);
    // Must match what PrintSpan shows: a secret tab is a "*" as well, and no kerning is added.
    if (secret)
        return x + GetActiveCharWidth(code == ' ' ? ' ' : '*');
    // Goes to the next stop even from a stop: 20 becomes 32, and 32 becomes 48.
    if (code == '\t')
        return x - x % TAB_WIDTH + TAB_WIDTH;
    return x + GetActiveCharWidth(code) + static_cast<int32_t>(static_cast<float>(KerningAt(text, offset)) * _FontBase.scale);
}

int32_t GetSpanWidth(const char* text, int32_t from, int32_t to, bool secret)
{
    int32_t x = 0;
    for (; from < to && text[from]; from = NextCharacterStart(text, from))
        x = Advance(text, from, x, secret);
    return x;
}

int32_t FindSpanOffset(const char* text, int32_t from, int32_t width, bool secret)
{
    int32_t x = 0;
    for (; text[from]; from = NextCharacterStart(text, from))
    {
        const int32_t right = Advance(text, from, x, secret);
        // The middle of the character decides. If it reaches from 0 to 10, a width of 5 stops
        // before it and 6 goes past it. A width beyond the text gives the offset of the
        // terminator.
        if ((x + right) / 2 >= width)
            break;
        x = right;
    }
    return from;
}

void PrintSpan(const char* text, int32_t from, int32_t to, bool secret)
{
    if (from >= to)
        return;
    if (!secret)
    {
        Print("%.*s", to - from, text + from);
        // The kerning towards the character at "to" is not part of the printed span, so it is
        // added here.
        MoveConsoleXY(KerningAt(text, PreviousCharacterStart(text, to)), 0);
        return;
    }
    std::string shown;
    for (; from < to && text[from]; from = NextCharacterStart(text, from))
        shown += text[from] == ' ' ? ' ' : '*';
    Print("%s", shown.c_str());
}

T_SPAN PrintWithSelection(const char* text, int32_t first, int32_t end, T_SPAN selected, bool secret)
{
    // A selection that begins before the first visible offset is cut there. If it lies wholly
    // before it, both ends become "first", the middle span prints nothing and the two returned
    // edges are equal.
    const int32_t from = std::max(selected.from, first);
    const int32_t to   = std::max(selected.to, first);
    int16_t       x0, x1, y;
    SetConsoleColour(SchemeColour(COLOUR_WORK_TEXT));
    PrintSpan(text, first, from, secret);
    GetConsoleXY(&x0, &y);
    SetConsoleColour(SchemeColour(COLOUR_MENU_TEXTHI));
    PrintSpan(text, from, to, secret);
    GetConsoleXY(&x1, &y);
    SetConsoleColour(SchemeColour(COLOUR_WORK_TEXT));
    PrintSpan(text, to, end, secret);
    return {x0, x1};
}
