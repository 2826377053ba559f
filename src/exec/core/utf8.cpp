/*
 * Converts between UTF-8 and character codes and finds character and word borders in a text by
 * byte offset. Utf8Decode is the base: the counting and stepping functions walk with it from the
 * start of the text, so the cost of a step grows with the position. Moving by a character turns
 * the offset into a count, changes that by one and turns it back. Nothing is kept between calls.
 */
#include "exec/core/utf8.h"

#include <algorithm>
#include <cstring>

constexpr int16_t  LONGEST_TEXT   = 32766;
constexpr uint16_t UNKNOWN_SYMBOL = '?';

static bool IsContinuation(char byte)
{
    return (byte & 0xC0) == 0x80;
}

static bool AreContinuations(const char* bytes, int count)
{
    // Ends at the first byte that fails, so nothing behind a terminator is read.
    return std::all_of(bytes, bytes + count, IsContinuation);
}

// The first byte carries the length mark and the top bits, each further one six bits: 0xE9 becomes
// 0xC3 (0xC0 | 3) and 0xA9 (0x80 | 0x29).
std::string Utf8Encode(uint32_t code)
{
    const auto first = [code](uint32_t mark, uint32_t shift) { return char(mark | code >> shift); };
    const auto next  = [code](uint32_t shift) { return char(0x80 | (code >> shift & 0x3F)); };
    if (code < 0x80)
        return {char(code)};
    if (code < 0x800)
        return {first(0xC0, 6), next(0)};
    if (code < 0x10000)
        return {first(0xE0, 12), next(6), next(0)};
    return {first(0xF0, 18), next(12), next(6), next(0)};
}

// A byte that starts no complete sequence is passed over alone, mostly with its own value as the
// code. At the terminator the code is 0 and the result points behind it, so loops must test for
// the end first.
const char* Utf8Decode(const char* text, uint16_t* code)
{
    const uint8_t lead = static_cast<uint8_t>(*text);
    *code              = lead;

    // Each test stops at the terminator, which continues nothing.
    if (lead >= 0xC0 && lead <= 0xDF && IsContinuation(text[1]))
    {
        *code = static_cast<uint16_t>((lead & 0x1F) << 6 | (text[1] & 0x3F));
        return text + 2;
    }
    // The cast to 16 bits drops the mark of the lead byte: E2 82 AC gives 0x2000 | 0x80 | 0x2C =
    // 0x20AC.
    if (lead >= 0xE0 && lead <= 0xEF && AreContinuations(text + 1, 2))
    {
        *code = static_cast<uint16_t>(lead << 12 | (text[1] & 0x3F) << 6 | (text[2] & 0x3F));
        return text + 3;
    }
    if (lead >= 0xF0 && (lead & 4) != 0)
        *code = UNKNOWN_SYMBOL;
    else if (lead >= 0xF0 && AreContinuations(text + 1, 3))
    {
        *code = UNKNOWN_SYMBOL;
        return text + 4;
    }
    return text + 1;
}

// Counts the characters that begin before the given offset, so one that the offset cuts counts in
// full. A terminator within the range counts too, and ends the walk.
int16_t Utf8CharCount(const char* text, int16_t bytes)
{
    int16_t     count = 0;
    uint16_t    code  = 1;
    const char* end   = text + std::max<int16_t>(bytes, 0);
    while (text < end && code != 0)
    {
        text = Utf8Decode(text, &code);
        ++count;
    }
    return count;
}

int16_t Utf8ByteOffset(const char* text, int16_t characters)
{
    const char* end = text;
    uint16_t    code;
    for (; characters > 0 && *end && end - text < LONGEST_TEXT; --characters)
        end = Utf8Decode(end, &code);
    return static_cast<int16_t>(end - text);
}

int16_t Utf8PrevChar(const char* text, int16_t position)
{
    // At offset 0 the count becomes -1, which Utf8ByteOffset answers with 0.
    return Utf8ByteOffset(text, static_cast<int16_t>(Utf8CharCount(text, position) - 1));
}

int16_t Utf8NextChar(const char* text, int16_t position)
{
    return Utf8ByteOffset(text, static_cast<int16_t>(Utf8CharCount(text, position) + 1));
}

// Must not be called on the terminator, because it would step behind it.
static int16_t StepForward(const char* text, int16_t position)
{
    uint16_t code;
    return static_cast<int16_t>(Utf8Decode(text + position, &code) - text);
}

int16_t Utf8PrevWord(const char* text, int16_t position)
{
    int16_t blank = 0;
    for (int16_t i = 0; i < position && text[i]; i = StepForward(text, i))
    {
        if (text[i] == ' ')
            blank = i;
    }
    return blank;
}

int16_t Utf8NextWord(const char* text, int16_t position)
{
    // Starts one character ahead, so that a blank at the position itself is passed: in "ab cd"
    // offset 2 leads to 5.
    int16_t blank = Utf8NextChar(text, position);
    while (text[blank] && text[blank] != ' ')
        blank = StepForward(text, blank);
    return blank;
}

bool InsertByteAt(char* buffer, char byte, int16_t position, int16_t capacity)
{
    const int length = StrLen32K(buffer);
    // The capacity includes the terminator: 5 bytes accept a fourth character byte but no fifth.
    // An overlong text has the length 0x7FFF here and is refused at any capacity.
    if (length + 1 >= capacity || position < 0 || position > length)
        return false;
    memmove(buffer + position + 1, buffer + position, length - position + 1);
    buffer[position] = byte;
    return true;
}

// Returns just the first byte of what it removes. At the terminator nothing changes and the result
// is 0.
char Utf8DeleteChar(char* buffer, int16_t position)
{
    const char  first = buffer[position];
    const char* next  = buffer + Utf8NextChar(buffer, position);
    memmove(buffer + position, next, strlen(next) + 1);
    return first;
}

int16_t StrLen32K(const char* text)
{
    const size_t length = strnlen(text, LONGEST_TEXT);
    // From 32766 bytes on the answer is 0x7FFF, whatever the true length.
    return length < LONGEST_TEXT ? static_cast<int16_t>(length) : 0x7FFF;
}

int16_t StrLenBounded(const char* text, int16_t bound)
{
    return static_cast<int16_t>(strnlen(text, std::max<int16_t>(bound, 0)));
}
