// Numbers, sizes, durations and dates in the words of the current language.
#include <cstdarg>
#include <cstdio>
#include <cstring>

#include "exec/core/text.h"
#include "exec/exec_base.h"
#include "exec/language/language.h"

// Places in the text table "TimeUnits": the plural, and as many further on the singular.
enum T_TIME_UNIT
{
    UNIT_MILLISECONDS = 0,
    UNIT_SECONDS      = 1,
    UNIT_MINUTES      = 2,
    UNIT_HOURS        = 3,
    // Added to a unit by TimeWord: hours are at 3, a single hour at 7.
    UNIT_SINGULAR     = 4,
};

constexpr uint32_t MONTHS      = 12;
constexpr size_t   BUFFER_SIZE = 64;        // of the callers

struct T_UNIT_TEXTS
{
    T_MTEXT time;
    T_MTEXT memory;
    T_MTEXT nominal;
    T_MTEXT date;
};
static T_UNIT_TEXTS s_texts;

static const char* TextAt(const T_MTEXT& table, uint32_t index)
{
    // Checked here so that neither the notice for an empty table nor a null reaches the output; a
    // missing word becomes an empty one.
    const bool  isThere = index < table.texts.count;
    const char* text    = isThere ? GetFieldInMText(&table, index) : nullptr;
    return text ? text : "";
}

// Behind what the buffer holds. A translator's words may be of any length, so a text ends with its buffer.
__attribute__((format(printf, 2, 3))) static char* Append(char* buffer, const char* format, ...)
{
    // The buffer must already hold a terminated string, which is why callers set its first byte to
    // 0, and must have BUFFER_SIZE bytes.
    const size_t length = strlen(buffer);
    va_list      arguments;
    va_start(arguments, format);
    vsnprintf(buffer + length, BUFFER_SIZE - length, format, arguments);
    va_end(arguments);
    return buffer;
}

void InitUnits()
{
    InitMText(&s_texts.time, 10);
    InitMText(&s_texts.memory, 10);
    InitMText(&s_texts.nominal, 10);
    InitMText(&s_texts.date, 2 * MONTHS);
    LoadUnits();
}

// Can be called again after a change of language: tables already in the current one return at
// once, the others are read anew.
void LoadUnits()
{
    InstallMTextByName(&s_texts.time, "Exec", "TimeUnits");
    InstallMTextByName(&s_texts.memory, "Exec", "MemUnits");
    InstallMTextByName(&s_texts.nominal, "Exec", "NominalUnits");
    InstallMTextByName(&s_texts.date, "Exec", "Date");
}

void FreeUnits()
{
    for (T_MTEXT* table : {&s_texts.time, &s_texts.memory, &s_texts.nominal, &s_texts.date})
        FreeMText(table);
}

// --- Sizes and numbers

char* MemUnit(uint64_t bytes, char* buffer)
{
    return MemUnitFrom(bytes, buffer, 0);
}

// The value is already counted in firstUnit, an index into the memory units, and each division by
// 1024 moves one unit further. For 1536 from unit 0, steps is 1, whole 1 and rest 512, which gives
// 1.50 and the word at 1.
char* MemUnitFrom(uint64_t value, char* buffer, uint32_t firstUnit)
{
    uint32_t steps = 0;
    uint64_t whole = value;
    for (; whole >= 1024; whole /= 1024)
        ++steps;

    const char*    unit = TextAt(s_texts.memory, firstUnit + steps);
    const uint64_t rest = value - (whole << 10 * steps);
    *buffer = 0;
    if (rest == 0)
        return Append(buffer, "%d %s", static_cast<int>(whole), unit);
    // The rest can come close to 2^60, and a hundred times that overflows 64 bits. The shift cuts
    // off instead of rounding: 2047 bytes give 1.99.
    const int hundredths = static_cast<int>(static_cast<unsigned __int128>(rest) * 100 >> 10 * steps);
    return Append(buffer, "%d.%02d %s", static_cast<int>(whole), hundredths, unit);
}

char* MemUnitExact(uint64_t bytes, char* buffer)
{
    // Enough for the longest number: a sign, 19 digits, 6 separators and the terminator make 27.
    char exact[32];
    MemUnit(bytes, buffer);
    return Append(buffer, " (%s %s)", DecimalUnit(static_cast<int64_t>(bytes), exact), TextAt(s_texts.memory, 0));
}

char* DecimalUnit(int64_t value, char* buffer)
{
    char      digits[32];
    const int length = sprintf(digits, "%lld", static_cast<long long>(value));
    char*     out    = buffer;
    for (int i = 0; i < length; ++i)
    {
        // Groups are counted from the right: in 1234567 a separator falls before the 2 and the 5.
        // The test for the sign keeps one from following the minus of -123.
        const bool startsGroup = i > 0 && digits[i - 1] != '-' && (length - i) % 3 == 0;
        if (startsGroup && _ExecBase.thousandsSeparator)
            *out++ = _ExecBase.thousandsSeparator;
        *out++ = digits[i];
    }
    *out = 0;
    return buffer;
}

// --- Durations

static const char* TimeWord(uint32_t unit, uint32_t count)
{
    return TextAt(s_texts.time, count == 1 ? unit + UNIT_SINGULAR : unit);
}

static void AddTimePart(char* buffer, uint32_t count, uint32_t unit)
{
    Append(buffer, "%u %s ", count, TimeWord(unit, count));
}

static void WriteLongTime(uint32_t allSeconds, char* buffer)
{
    const uint32_t hours   = allSeconds / 3600;
    const uint32_t minutes = allSeconds / 60 % 60;
    const uint32_t seconds = allSeconds % 60;
    if (hours > 0)
        AddTimePart(buffer, hours, UNIT_HOURS);
    // Below an hour even zero minutes are written, so 3605 seconds show 1, 0 and 5. Zero seconds
    // are left out.
    if (minutes > 0 || hours > 0)
        AddTimePart(buffer, minutes, UNIT_MINUTES);
    if (seconds > 0)
        AddTimePart(buffer, seconds, UNIT_SECONDS);
}

// Under a second the thousandths are kept: 1500 gives 1.500 with the singular word, as only the
// whole milliseconds are compared with 1. From a second on, fractions of a second are dropped.
char* TimeUnit(uint32_t microseconds, char* buffer)
{
    const uint32_t milliseconds = microseconds / 1000;
    *buffer = 0;
    if (microseconds == 0)
        Append(buffer, "0");
    else if (milliseconds == 0)
        Append(buffer, "%u \xC2\xB5s ", microseconds);
    else if (milliseconds < 1000)
        Append(buffer, "%u.%03u %s ", milliseconds, microseconds % 1000, TimeWord(UNIT_MILLISECONDS, milliseconds));
    else
        WriteLongTime(milliseconds / 1000, buffer);
    return buffer;
}

// --- Ordinals and dates

// "1st 2nd 3rd 4th ..." by the last digit, but all from 11 to 20 like the 4th.
static uint32_t EnglishSuffix(uint32_t value)
{
    constexpr uint32_t OTHER = 3;
    if (value == 0 || (value > 10 && value <= 20))
        return OTHER;
    // 21, 22 and 23 give 0, 1 and 2, while 24 to 30 end up at OTHER.
    const uint32_t digit = (value - 1) % 10;
    return digit < OTHER ? digit : OTHER;
}

char* NominalUnit(uint32_t value, char* buffer)
{
    // Other rules use two texts: place 0 for the number 1, place 1 for the rest.
    const uint32_t suffix = _ExecBase.ordinalRule == 0 ? EnglishSuffix(value) : value != 1;
    *buffer = 0;
    return Append(buffer, "%u%s", value, TextAt(s_texts.nominal, suffix));
}

char* DateUnit(const T_DATE* date, char* buffer, bool shortForm)
{
    enum T_DATE_ORDER
    {
        MONTH_DAY_YEAR = 1,
        YEAR_MONTH_DAY = 2,
    };

    char        day[BUFFER_SIZE];
    // Months count from 1, and the short names follow the 12 long ones: March is at 2, its short
    // form at 14.
    const char* month = TextAt(s_texts.date, date->month - 1 + (shortForm ? MONTHS : 0));
    NominalUnit(date->day, day);
    *buffer = 0;
    if (_ExecBase.dateOrder == MONTH_DAY_YEAR)
        return Append(buffer, "%s %s %d", month, day, date->year);
    if (_ExecBase.dateOrder == YEAR_MONTH_DAY)
        return Append(buffer, "%d %s %d", date->year, month, date->day);
    return Append(buffer, "%s %s %d", day, month, date->year);
}
