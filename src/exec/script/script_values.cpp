// Fields to values.
#include <cstdlib>
#include <cstring>

#include "exec/script/script.h"

namespace
{
// The cursor's field, or null when none is left; moves the cursor on.
T_SCRIPT_FIELD* TakeField(T_FIELD_CURSOR* cursor)
{
    t_sNode* node = *cursor;
    // A node without a successor is the list's end mark and not a field. The cursor stays there,
    // so further reads give the default again.
    if (!node || !node->succ)
        return nullptr;
    *cursor = node->succ;
    return static_cast<T_SCRIPT_FIELD*>(node);
}

bool IsHex(const char* text)
{
    // The second character is looked at only behind a '0', so an empty text is never read past its
    // end.
    return text[0] == '0' && ToUpperChar(text[1]) == 'X';
}

int HexDigit(char digit)
{
    digit = ToUpperChar(digit);
    if (digit >= '0' && digit <= '9')
        return digit - '0';
    // The -1 for anything else, the closing zero included, is what ends the loop in CalcHexNumber.
    return digit >= 'A' && digit <= 'F' ? digit - 'A' + 10 : -1;
}
}

const char* GetScriptString(T_FIELD_CURSOR* cursor)
{
    const T_SCRIPT_FIELD* field = TakeField(cursor);
    return field ? TextOf(field->text) : "Missing parameter";
}

const char* GetScriptUpperString(T_FIELD_CURSOR* cursor)
{
    const T_SCRIPT_FIELD* field = TakeField(cursor);
    return field ? ToUpper(field->text.text) : "Missing parameter";
}

int32_t GetScriptNumber(T_FIELD_CURSOR* cursor)
{
    const T_SCRIPT_FIELD* field = TakeField(cursor);
    return field ? ParseNumber(field->text.text) : 0;
}

float GetScriptFloat(T_FIELD_CURSOR* cursor)
{
    const T_SCRIPT_FIELD* field = TakeField(cursor);
    return field ? ParseFloat(field->text.text) : 0.0f;
}

int32_t GetScriptValue(const T_VAL2STRING* names, T_FIELD_CURSOR* cursor)
{
    const T_SCRIPT_FIELD* field = TakeField(cursor);
    if (!field)
        return 0;
    const char* text = field->text.text;
    // A name that isn't in the table gives 0, which can't be told from an entry whose code is 0.
    return IsNumber(text) ? ParseNumber(text) : int32_t(FindV2SByString(names, text));
}

float GetScriptFloatValue(const T_VAL2STRING* names, T_FIELD_CURSOR* cursor)
{
    const T_SCRIPT_FIELD* field = TakeField(cursor);
    if (!field)
        return 0.0f;
    const char* text = field->text.text;
    if (!IsNumber(text))
        return float(FindV2SByString(names, text));
    // Hex digits count as unsigned here: "0xFFFFFFFF" becomes about 4.29e9, while GetScriptValue
    // makes -1 of it.
    return IsHex(text) ? float(CalcHexNumber(text + 2)) : ParseFloat(text);
}

uint32_t CalcHexNumber(const char* text)
{
    // "1F" gives 1, then 1 << 4 | 15 = 31. The first character that is no hex digit ends the
    // number, and of more than eight digits the last eight remain.
    uint32_t value = 0;
    for (int digit = HexDigit(*text); digit >= 0; digit = HexDigit(*++text))
        value = value << 4 | uint32_t(digit);
    return value;
}

int32_t ParseNumber(const char* text)
{
    return IsHex(text) ? int32_t(CalcHexNumber(text + 2)) : ParseLong(text);
}

const char* FindScriptCommandName(const T_SCRIPT_COMMAND* commands, uint16_t id)
{
    for (; commands->name; ++commands)
        if (commands->id == id)
            return commands->name;
    return nullptr;
}

// Returns how far to move on in the source, line end included: "ab\r\ncd" copies "ab" and returns
// 4. A last line without an end counts only its characters, and 0 means that nothing was left. The
// destination needs room for the longest line and its zero, as no size is checked here.
uint32_t ReadLine(char* destination, const char* source, const char* end)
{
    const char* position = source;
    while (position < end && *position != '\r' && *position != '\n')
        *destination++ = *position++;
    *destination = 0;
    if (end - position >= 2 && position[0] == '\r' && position[1] == '\n')
        return uint32_t(position - source) + 2;
    return uint32_t(position - source) + (position < end ? 1 : 0);
}

const char* FindV2SByCode(const T_VAL2STRING* table, uint32_t code)
{
    // An entry with a null text closes the table, and the first match wins.
    for (; table->text; ++table)
        if (table->code == code)
            return table->text;
    return nullptr;
}

uint32_t FindV2SByString(const T_VAL2STRING* table, const char* text)
{
    for (; table->text; ++table)
        if (CompareNoCase(table->text, text) == 0)
            return table->code;
    return 0;
}

uint32_t CountV2S(const T_VAL2STRING* table)
{
    uint32_t count = 0;
    while (table[count].text)
        ++count;
    return count;
}
