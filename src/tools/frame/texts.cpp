/*
 * Holds one section of a text script as strings, and has helpers that fill in, read and format
 * texts.
 */
#include "tools/frame/texts.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>

#include "exec/language/language.h"

cTexts::cTexts(const char* script, const char* section)
{
    T_MTEXT table{};
    InitMText(&table);
    InstallMTextByName(&table, script, section);
    // The texts are copied into strings, so they outlast the table that is freed below.
    for (uint32_t number = 0; number < table.texts.count; ++number)
        m_texts.push_back(GetFieldInMText(&table, number));
    FreeMText(&table);
}

const char* cTexts::operator[](uint32_t number) const
{
    return number < m_texts.size() ? m_texts[number].c_str() : "";
}

std::string cTexts::With(uint32_t number, const std::string& word) const
{
    return FillIn((*this)[number], word);
}

std::string FillIn(const std::string& text, const std::string& word)
{
    const size_t place = text.find("%s");
    // "Save %s now" with "a.txt" becomes "Save a.txt now"; "Save" alone becomes "Save a.txt".
    return place == std::string::npos ? text + ' ' + word : std::string(text).replace(place, 2, word);
}

double TypedNumber(std::string text, double otherwise)
{
    std::ranges::replace(text, ',', '.');
    char*        end;
    const double number = strtod(text.c_str(), &end);
    // strtod stops at the first character that doesn't fit, so "12 cm" gives 12. If it hasn't
    // moved at all, there was no number.
    return end != text.c_str() ? number : otherwise;
}

std::string Formatted(const char* format, ...)
{
    va_list arguments, again;
    va_start(arguments, format);
    // The first vsnprintf, which only measures, uses up its argument list; the second needs its
    // own.
    va_copy(again, arguments);
    // A format error gives a negative length, which becomes an empty text.
    std::string text(static_cast<size_t>(std::max(vsnprintf(nullptr, 0, format, arguments), 0)), 0);
    vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    va_end(arguments);
    return text;
}
