/*
 * Turns a text or an array of numbers into one block of filter entries. The reader splits the text
 * into separators, numbers and designs; numbers gather until a separator or the end closes them
 * into an entry, while a design is parsed, has its frequencies scaled to the sample rate and
 * appends its own entries. Failures take two ways: an error in the text stops the reading and is
 * returned, whereas a design that can't be made leaves the result without a filter.
 */
#include "vuzivov/filter/filter_design.h"

#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <cstring>

#include "exec/memory/memory.h"
#include "vuzivov/filter/filter_adjust.h"

std::atomic<void (*)(const char* text)> fid_error_hook;

// --- Errors

void fid_error(const char* format, ...)
{
    char    text[1024];
    va_list arguments;
    va_start(arguments, format);
    vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    // Loaded once, so that the pointer tested is the pointer called even when another thread
    // changes the hook.
    if (const auto hook = fid_error_hook.load())
        hook(text);
}

char* strdupf(const char* format, ...)
{
    constexpr int longest = 1022;
    char    text[longest + 1];
    va_list arguments;
    va_start(arguments, format);
    const int length = vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    // vsnprintf returns the length that the whole text needs, which reveals a cut; the shortened
    // text is still returned.
    if (length > longest)
        fid_error("strdupf exceeded buffer");

    const size_t size = strlen(text) + 1;
    auto* copy = static_cast<char*>(AllocMem(size));
    if (copy)
        memcpy(copy, text, size);
    return copy;
}

// --- Filter descriptions

namespace
{

enum T_ELEMENT { ELEMENT_NONE, ELEMENT_DESIGN, ELEMENT_NUMBERS };

// Reads a description element by element.
class cDescriptionReader
{
public:
    cDescriptionReader(double sampleRate, const char* text) : m_sampleRate(sampleRate), m_next(text) {}

    // The error's text, empty when all is well.
    std::string Read()
    {
        while (m_error.empty() && ReadToken())
        {
            if (m_token == "x" || m_token == "/")
                TakeSeparator();
            else if (IsNumber())
                TakeNumber();
            else
                TakeDesign();
        }
        // A separator that nothing followed, as in "1 2 x".
        if (m_error.empty() && m_separator != 0)
            FailAt(m_separator);
        // Numbers at the end have no separator behind them to close their group.
        if (m_error.empty())
            EndNumbers();
        if (m_error.empty() && !m_failed && !m_filter.IsSound())
            m_error = "Filter has coefficients that can't be computed";
        return m_error;
    }

    const char*        Position() const { return m_next; }
    const cFilterList* Filter() const { return m_failed ? nullptr : &m_filter; }

private:
    // strchr also finds the terminating 0, which must not count as blank, or skipping would run
    // past the text.
    static bool IsBlank(char character) { return character != 0 && strchr(" \t\r\n\v\f", character); }
    static bool EndsDescription(char character) { return strchr("),;]}", character) != nullptr; }    // also 0

    void SkipBlanksAndComments()
    {
        while (IsBlank(*m_next) || *m_next == '#')
        {
            if (*m_next == '#')
                m_next += strcspn(m_next, "\n");
            else
                ++m_next;
        }
    }

    // False at the end of the description.
    bool ReadToken()
    {
        constexpr ptrdiff_t longest = 127;
        SkipBlanksAndComments();
        if (EndsDescription(*m_next))
            return false;
        const char* start = m_next++;
        // A slash is a token by itself only where a token starts: "/4" gives two tokens,
        // "LpBu4/100" one. An "x" needs a blank or a comment behind it.
        if (*start != '/')
            while (!IsBlank(*m_next) && *m_next != '#' && !EndsDescription(*m_next))
                ++m_next;
        m_token.assign(start, m_next);
        if (m_next - start > longest)
            m_error = "Filter element unexpectedly long -- syntax error?";
        return m_error.empty();
    }

    void FailAt(char separator) { m_error = FormatError("Filter syntax error; unexpected '%c'", separator); }

    void TakeSeparator()
    {
        const char separator = m_token[0];
        // "x" needs an element before it, while "/" may open a description or follow an "x". After
        // "/" no separator may come.
        const bool elementIsDue = m_last == ELEMENT_NONE || m_separator != 0;
        if (m_separator == '/' || (separator == 'x' && elementIsDue))
            return FailAt(separator);
        // The group must close before the new separator is stored, which decides the kind of the
        // next one: "1 2 / 3" gives an FIR entry of 1 and 2, then an IIR entry of 3.
        EndNumbers();
        m_separator = separator;
    }

    bool IsNumber() const
    {
        char* end;
        strtod(m_token.c_str(), &end);
        return *end == 0;
    }

    void TakeNumber()
    {
        if (m_last == ELEMENT_DESIGN && m_separator == 0)
        {
            m_error = "Expecting a 'x' or '/' before this";
            return;
        }
        if (m_numbers.empty())
            m_numbersKind = m_separator == '/' ? FID_IIR : FID_FIR;
        m_numbers.push_back(strtod(m_token.c_str(), nullptr));
        m_last = ELEMENT_NUMBERS;
        m_separator = 0;
    }

    void EndNumbers()
    {
        if (!m_numbers.empty())
            m_filter.Add(m_numbersKind, ALL_CONSTANT, m_numbers);
        m_numbers.clear();
    }

    void TakeDesign()
    {
        if (m_last != ELEMENT_NONE && m_separator == 0)
            m_error = "Expecting a 'x' or '/' before this";
        else if (m_separator == '/')
            m_error = "Predefined filters cannot be used with '/'";
        else
            AddDesign(ParseSpecString(m_token));
        m_last = ELEMENT_DESIGN;
        m_separator = 0;
    }

    // From Hz to a fraction of the sample rate.
    bool TakeFrequency(double* frequency, const T_FILTER_FORMAT& format)
    {
        // Below this share of the rate a window has more taps than any signal is worth.
        constexpr double lowestPositive = 1e-6;
        const double share = *frequency / m_sampleRate;
        const double lowest = format.needsPositive ? lowestPositive : 0.0;
        // Negated as a whole, so that a share that is not a number fails too. 100 Hz at a rate of
        // 1000 Hz gives 0.1; the limit of 0.5 is half the sample rate.
        if (!(std::isfinite(m_sampleRate) && m_sampleRate > 0.0 && share >= lowest && share <= 0.5))
        {
            m_error = FormatError("Frequency of %gHz out of range with sampling rate of %gHz", *frequency, m_sampleRate);
            return false;
        }
        *frequency = share;
        return true;
    }

    void AddDesign(T_PARSED_SPEC parsed)
    {
        m_error = parsed.error;
        if (!m_error.empty())
            return;
        T_FILTER_SPEC& spec = parsed.spec;
        if (!TakeFrequency(&spec.f0, *parsed.format) || (spec.isBand && !TakeFrequency(&spec.f1, *parsed.format)))
            return;
        const bool isMade = parsed.isExact ? DesignExactly(*parsed.format, spec, &m_filter) : parsed.format->design(spec, &m_filter);
        // One failure settles the result, but reading goes on, so that later syntax errors are
        // found and the cursor reaches the end.
        m_failed = m_failed || !isMade;
    }

    double      m_sampleRate;
    const char* m_next;
    std::string m_token;
    std::string m_error;
    cFilterList m_filter;
    bool        m_failed = false;           // a design reported to the error hook
    T_ELEMENT   m_last = ELEMENT_NONE;
    char        m_separator = 0;            // read since the last element
    int16_t     m_numbersKind = FID_FIR;
    std::vector<double> m_numbers;
};

}

// On a syntax error the cursor stays where it was; otherwise it stops on the character that ended
// the description. The list is copied because it belongs to the reader, which ends with this call.
char* fid_read_spec(double sampleRate, const char** cursor, fid_filter** filter)
{
    cDescriptionReader reader(sampleRate, *cursor);
    const std::string  error = reader.Read();
    *filter = nullptr;
    if (!error.empty())
        return strdupf("%s", error.c_str());
    *cursor = reader.Position();
    if (reader.Filter())
        *filter = reader.Filter()->Copy();
    return nullptr;
}

// 'F' is 70, so {70, 2, 1, 0.5, 0} makes one FIR entry with the coefficients 1 and 0.5.
fid_filter* fid_cv_array(const double* array)
{
    cFilterList filter;
    while (*array != 0.0)
    {
        const double kind = array[0];
        const double count = array[1];
        if (kind != FID_FIR && kind != FID_IIR)
        {
            fid_error("Bad type in array passed to fid_cv_array: %g", kind);
            return nullptr;
        }
        // Negated to catch a count that is not a number; the upper limit keeps it within the
        // int32_t of an entry.
        if (!(count >= 1.0 && count <= INT32_MAX))
        {
            fid_error("Bad length in array passed to fid_cv_array: %g", count);
            return nullptr;
        }
        const auto values = std::span(array + 2, static_cast<size_t>(count));
        filter.Add(static_cast<int16_t>(kind), ALL_CONSTANT, values);
        array = values.data() + values.size();
    }
    return filter.Copy();
}
