// The text console: position, colour, Print and the buffer of texts that wait for the flush.
#include "picasso/text/text.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>

#include "exec/memory/memory.h"
#include "picasso/display/clip.h"
#include "picasso/display/render_state.h"
#include "picasso/text/font_internal.h"
#include "picasso/text/text_run.h"

namespace
{
// Prints formatted text at a console position, either at once or through a buffer that is drawn
// later. Print formats into one shared buffer. PrintNow then draws directly, while AppendTextEntry
// stores a copy of the text with the clip, font, style and colours of that moment. Both leave the
// position behind the text, so prints follow one another. With mode 0 a round is
// PrepareTextBuffer, any number of prints, then FlushTextBuffer. Entries point into the text
// store, so the two have to be moved and emptied together.
constexpr uint32_t FORMAT_BUFFER_SIZE = 64 * 1024;
constexpr uint32_t STORE_GROWTH = 512;          // bytes
constexpr uint32_t ENTRY_GROWTH = 64;

// Needs an active font, which Print has checked. The text itself is not copied, so it has to
// outlive the entry.
T_TEXT_ENTRY MakeEntry(const char* text)
{
    const T_FONT_BASE& base = _FontBase;
    const T_CLIP&      clip = ClipRectangle;
    // Alpha and colour occupy separate bits, so OR joins them: 0x80000000 and 0x00FF0000 give
    // 0x80FF0000.
    return {clip.x0, clip.y0, clip.x1, clip.y1, text, base.activeFont, base.x, base.y, base.originX, base.originY,
            base.activeFont->style, base.scale, base.background, base.alpha | base.colour, PrintBMFText};
}

// The origin stays, so a later new line still returns to the place set by SetConsoleXY.
void MoveBehind(const T_TEXT_ENTRY& entry)
{
    _FontBase.x = entry.x;
    _FontBase.y = entry.y;
}

// Room for some more characters. The texts already there keep their entries.
char* ReserveText(uint32_t size)
{
    T_FONT_BASE& base = _FontBase;
    if (base.textStoreUsed + size > base.textStoreSize)
    {
        // At least double, to keep copies rare. With 1000 of 1024 bytes used, 100 more give the
        // larger of 1612 and 2048.
        const uint32_t grown = std::max(base.textStoreUsed + size + STORE_GROWTH, 2 * base.textStoreSize);
        char*          store = static_cast<char*>(AllocMem(grown));
        if (!store)
            return nullptr;
        memcpy(store, base.textStore, base.textStoreUsed);
        // Each text keeps its offset in the new block. This needs the old base address, so it
        // comes before textStore is replaced.
        for (T_TEXT_ENTRY& entry : base.entries)
            entry.text = store + (entry.text - base.textStore);
        FreeMem(base.textStore);
        base.textStore = store;
        base.textStoreSize = grown;
    }
    char* text = base.textStore + base.textStoreUsed;
    base.textStoreUsed += size;
    return text;
}

// The size includes the closing zero. When there is no room the text is dropped and the position
// doesn't move.
void AppendTextEntry(const char* text, uint32_t size)
{
    char* stored = ReserveText(size);
    if (!stored)
        return;
    memcpy(stored, text, size);
    T_TEXT_ENTRY entry = MakeEntry(stored);
    AddTableEntryResize(&_FontBase.entries, &entry, ENTRY_GROWTH);
    // Measured after the entry is queued, because WalkText overwrites x and y. The other way round
    // the queued text would start at its own end.
    MeasureText(&entry);
    MoveBehind(entry);
}

void PrintNow(const char* text)
{
    T_TEXT_ENTRY   entry = MakeEntry(text);
    // The tint is put back after drawing, so a print between other draws doesn't recolour them.
    const uint32_t tint = GetTextureConstantColour();
    NoteTextureConstantColour(entry.colour);
    entry.draw(&entry);
    NoteTextureConstantColour(tint);
    MoveBehind(entry);
}
}

void SetConsoleXY(int32_t x, int32_t y)
{
    T_FONT_BASE& base = _FontBase;
    base.x = base.originX = static_cast<int16_t>(x);
    base.y = base.originY = static_cast<int16_t>(y);
}

void GetConsoleXY(int16_t* x, int16_t* y)
{
    *x = _FontBase.x;
    *y = _FontBase.y;
}

void MoveConsoleXY(int32_t dx, int32_t dy)
{
    // The scaled step is cut to whole pixels before it is added: 3 at scale 1.5 moves by 4.
    _FontBase.x = static_cast<int16_t>(_FontBase.x + int32_t(_FontBase.scale * dx));
    _FontBase.y = static_cast<int16_t>(_FontBase.y + int32_t(_FontBase.scale * dy));
}

void SetConsoleColour(uint32_t colour)
{
    // The top byte is cleared because it belongs to the alpha that MakeEntry adds.
    _FontBase.colour = colour & 0x00FFFFFF;
}

void SetFontTransparency(uint8_t alpha)
{
    _FontBase.alpha = uint32_t{alpha} << 24;
}

void ClearFontBackground()
{
    _FontBase.background = 0;
}

T_FONT* SetFontStyle(uint16_t style)
{
    // The style is kept in the font, not in the console, so it applies to later prints with this
    // font. Texts already buffered have their own copy.
    if (_FontBase.activeFont)
        _FontBase.activeFont->style = style;
    return _FontBase.activeFont;
}

void SetFontScale(float scale)
{
    _FontBase.scale = scale;
}

void SetFontMode(uint16_t mode)
{
    // While this isn't 0, preparing and flushing do nothing, so texts buffered earlier stay in the
    // buffer.
    _FontBase.mode = mode;
}

void Print(const char* format, ...)
{
    T_FONT_BASE& base = _FontBase;
    if (!base.activeFont || base.activeFont->useCount == 0)
        return;

    va_list arguments;
    va_start(arguments, format);
    const int length = vsnprintf(base.formatBuffer, FORMAT_BUFFER_SIZE, format, arguments);
    va_end(arguments);
    if (length < 0)
        return;

    // vsnprintf returns the full length even when it cuts the text. A length of 70000 therefore
    // stores 65536 bytes, the closing zero included.
    if (base.mode)
        PrintNow(base.formatBuffer);
    else
        AppendTextEntry(base.formatBuffer, std::min(uint32_t(length), FORMAT_BUFFER_SIZE - 1) + 1);
}

void PrepareTextBuffer()
{
    if (_FontBase.mode)
        return;
    // The memory of the store is kept for the next round.
    EmptyTable(&_FontBase.entries);
    _FontBase.textStoreUsed = 0;
}

void FlushTextBuffer()
{
    if (_FontBase.mode)
        return;
    // Drawing moves the position of the stored entry itself, so the buffer has to be prepared anew
    // before the next round. The clip and the constant colour remain those of the last text drawn.
    for (T_TEXT_ENTRY& entry : _FontBase.entries)
    {
        if (!entry.font)
            continue;
        SetClip(entry.clipX0, entry.clipY0, entry.clipX1, entry.clipY1);
        NoteTextureConstantColour(entry.colour);
        entry.draw(&entry);
    }
}

void ForgetFont(const T_FONT* font)
{
    if (_FontBase.activeFont == font)
        _FontBase.activeFont = nullptr;
    for (T_TEXT_ENTRY& entry : _FontBase.entries)
    {
        // Marked and not removed: FlushTextBuffer skips entries without a font.
        if (entry.font == font)
            entry.font = nullptr;
    }
}
