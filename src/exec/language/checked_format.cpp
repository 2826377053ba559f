// Translated texts as formats.
#include <cstring>
#include <string>

#include "exec/language/language.h"

// The conversions of a format in their order: "%s: %d" gives "sd".
static std::string ConversionsOf(const char* format)
{
    std::string conversions;
    while ((format = strchr(format, '%')))
    {
        format += 1 + strspn(format + 1, "-+ #0123456789.lhz");
        if (*format == 0)
            break;
        if (*format != '%')
            conversions += *format;
        ++format;
    }
    return conversions;
}

const char* CheckedFormat(const char* text, const char* pattern)
{
    return ConversionsOf(text) == ConversionsOf(pattern) ? text : pattern;
}
