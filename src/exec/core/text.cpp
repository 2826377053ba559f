/*
 * Manages owned text buffers and edits zero-terminated byte texts: reading numbers, stripping,
 * searching and changing case. AllocString takes a new buffer from allocString and hands the old
 * one to FreeString, so that a STRING's text and size change together. The 16-bit and 8-bit
 * parsers narrow what ParseLong reads from the end, while ParseULong and ParseFloat read from the
 * front. Case changes and comparisons rest on ToUpperChar and ToLowerChar, which touch ASCII
 * letters alone.
 */
#include "exec/core/text.h"

#include <algorithm>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "exec/memory/memory.h"

// --- Owned texts

void allocString(const char* text, char** copy, uint32_t* size)
{
    *copy = nullptr;
    *size = 0;
    if (!text)
        return;

    // The size counts the terminator: "abc" takes 4 bytes, and an empty text still gets a buffer
    // of 1.
    const size_t bytes = strlen(text) + 1;
    *copy              = static_cast<char*>(AllocMem(bytes));
    if (!*copy)
        return;
    memcpy(*copy, text, bytes);
    *size = static_cast<uint32_t>(bytes);
}

// A text that fits is moved into the present buffer, whose size stays as it was: 6 bytes take up
// to 5 characters. Otherwise a new buffer replaces the old one; a null text or a failed allocation
// leaves the string empty.
char* AllocString(STRING* string, const char* text)
{
    const size_t length = text ? strlen(text) : 0;
    if (text && string->text && length < string->size)
    {
        memmove(string->text, text, length + 1);
        return string->text;
    }

    // The text may lie inside the old buffer, which therefore goes last.
    STRING old = *string;
    allocString(text, &string->text, &string->size);
    FreeString(&old);
    return string->text;
}

void FreeString(STRING* string)
{
    if (string->text && string->size != 0)
        FreeMem(string->text);
    *string = {};
}

// --- Text to number

constexpr size_t LONGEST_NUMBER = 10;

static bool IsDigit(char character)
{
    return character >= '0' && character <= '9';
}

// Reads backwards from the end, so that "lap12" is 12 and "12km" is 0.
int32_t ParseLong(const char* text)
{
    const size_t length = strlen(text);
    // The sign counts as well, so a minus leaves room for nine digits.
    if (length > LONGEST_NUMBER)
        return 0;

    int64_t value = 0;
    int64_t unit  = 1;
    for (size_t i = length; i-- > 0; unit *= 10)
    {
        // A minus ends the number: "5-12" sums 2 and 10, meets the minus and gives -12.
        if (text[i] == '-')
            return static_cast<int32_t>(-value);
        if (!IsDigit(text[i]))
            break;
        value += (text[i] - '0') * unit;
    }
    return static_cast<int32_t>(value);
}

uint32_t ParseULong(const char* text)
{
    uint64_t     value  = 0;
    const size_t length = strlen(text);
    if (length > LONGEST_NUMBER)
        return 0;
    for (size_t i = 0; i < length; ++i)
    {
        // Unlike in ParseLong, one character that is no digit spoils the whole text: "lap12" is 0
        // here.
        if (!IsDigit(text[i]))
            return 0;
        value = value * 10 + (text[i] - '0');
    }
    return static_cast<uint32_t>(value);
}

// The lowest value is left out: its opposite must fit as well.
int16_t ParseShort(const char* text)
{
    return std::max<int16_t>(static_cast<int16_t>(ParseLong(text)), -SHRT_MAX);
}

uint16_t ParseUShort(const char* text)
{
    // A negative number wraps: "-1" gives 65535.
    return static_cast<uint16_t>(ParseLong(text));
}

int8_t ParseChar(const char* text)
{
    return std::max<int8_t>(static_cast<int8_t>(ParseLong(text)), -SCHAR_MAX);
}

float ParseFloat(const char* text)
{
    return static_cast<float>(strtod(text, nullptr));
}

bool IsNumber(const char* text)
{
    if (text[0] == '0' && ToLowerChar(text[1]) == 'x')
        return true;
    return text[strspn(text, "0123456789.")] == 0;
}

// --- Texts

constexpr uint32_t LONGEST_STRIP = 256;

uint32_t StripLeadingSpaces(char* text, uint32_t size)
{
    // The caller's size and the fixed limit both bound the count; spaces beyond them stay in the
    // text.
    const uint32_t limit  = std::min(size, LONGEST_STRIP);
    uint32_t       spaces = 0;
    while (spaces < limit && text[spaces] == ' ')
        ++spaces;
    if (spaces > 0)
        memmove(text, text + spaces, strlen(text + spaces) + 1);
    return spaces;
}

void StripTrailingSpaces(char* text)
{
    size_t length = strlen(text);
    for (uint32_t i = 0; i < LONGEST_STRIP && length > 0 && text[length - 1] == ' '; ++i)
        text[--length] = 0;
}

uint32_t CountNonSpaces(const char* text)
{
    uint32_t count = 0;
    for (; *text; ++text)
        count += *text != ' ';
    return count;
}

void StripNumbers(char* destination, const char* source)
{
    for (; *source; ++source)
    {
        // Writing never overtakes reading, so both texts may share one buffer.
        if (!IsDigit(*source))
            *destination++ = *source;
    }
    *destination = 0;
}

// Takes the last run of digits without its leading zeros: in "car007b" the end moves back behind
// the 7, the start back to the first 0 and then forward to the 7. A text without digits gives "0",
// an empty one stays empty.
void GetNumbers(char* destination, const char* source)
{
    const char* end = source + strlen(source);
    if (end == source)
    {
        *destination = 0;
        return;
    }

    while (end > source && !IsDigit(end[-1]))
        --end;
    const char* start = end;
    while (start > source && IsDigit(start[-1]))
        --start;
    // Stops before the last digit, so that "000" still gives "0".
    while (start < end - 1 && *start == '0')
        ++start;

    if (start == end)
    {
        strcpy(destination, "0");
        return;
    }
    memmove(destination, start, end - start);
    destination[end - start] = 0;
}

int32_t FindSubString(const char* text, uint32_t flag, const char* part)
{
    const char* found = flag ? strstr(text, part) : nullptr;
    return found ? static_cast<int32_t>(found - text) : -1;
}

char ToUpperChar(char character)
{
    return character >= 'a' && character <= 'z' ? static_cast<char>(character - 'a' + 'A') : character;
}

char ToLowerChar(char character)
{
    return character >= 'A' && character <= 'Z' ? static_cast<char>(character - 'A' + 'a') : character;
}

int CompareNoCase(const char* a, const char* b)
{
    while (*a && (*a == *b || ToLowerChar(*a) == ToLowerChar(*b)))
    {
        ++a;
        ++b;
    }
    // Compared as unsigned bytes, so those above 127 sort behind ASCII. "ab" against "abc" gives 0
    // - 'c', which is below 0.
    return static_cast<uint8_t>(ToLowerChar(*a)) - static_cast<uint8_t>(ToLowerChar(*b));
}

char* ToUpper(char* text)
{
    for (char* character = text; *character; ++character)
        *character = ToUpperChar(*character);
    return text;
}

char* ToLower(char* text)
{
    for (char* character = text; *character; ++character)
        *character = ToLowerChar(*character);
    return text;
}
