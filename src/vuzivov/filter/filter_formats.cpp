/*
 * Finds the design and the numbers that a spec string names. ParseSpecString gives every format in
 * the table a fresh cSpecMatcher, which walks text and format side by side, so nothing read in a
 * failed attempt reaches the next one. An attempt ends in one of three ways: the text does not fit
 * and the search goes on, it fits and the numbers are filled in, or it fits but holds an error.
 * The last two both end the search, and the error text tells them apart.
 */
#include "vuzivov/filter/filter_formats.h"

#include <charconv>
#include <cmath>
#include <cstdarg>
#include <cstdio>

// Searched in this order; the first match wins.
static const T_FILTER_FORMAT FORMATS[] = {
    {"BpRe/#V/#F", BandpassResonator, true},
    {"BsRe/#V/#F", BandstopResonator, true},
    {"ApRe/#V/#F", AllpassResonator, true},
    {"Pi/#F", ProportionalIntegral},
    {"PiZ/#F", ProportionalIntegralMatched},
    {"LpBe#O/#F", Classic<Bessel, LOWPASS, BILINEAR>},
    {"HpBe#O/#F", Classic<Bessel, HIGHPASS, BILINEAR>},
    {"BpBe#O/#R", Classic<Bessel, BANDPASS, BILINEAR>},
    {"BsBe#O/#R", Classic<Bessel, BANDSTOP, BILINEAR>},
    {"LpBu#O/#F", Classic<Butterworth, LOWPASS, BILINEAR>},
    {"HpBu#O/#F", Classic<Butterworth, HIGHPASS, BILINEAR>},
    {"BpBu#O/#R", Classic<Butterworth, BANDPASS, BILINEAR>},
    {"BsBu#O/#R", Classic<Butterworth, BANDSTOP, BILINEAR>},
    {"LpCh#O/#V/#F", Classic<Chebyshev, LOWPASS, BILINEAR>},
    {"HpCh#O/#V/#F", Classic<Chebyshev, HIGHPASS, BILINEAR>},
    {"BpCh#O/#V/#R", Classic<Chebyshev, BANDPASS, BILINEAR>},
    {"BsCh#O/#V/#R", Classic<Chebyshev, BANDSTOP, BILINEAR>},
    {"LpBeZ#O/#F", Classic<Bessel, LOWPASS, MATCHED>},
    {"HpBeZ#O/#F", Classic<Bessel, HIGHPASS, MATCHED>},
    {"BpBeZ#O/#R", Classic<Bessel, BANDPASS, MATCHED>},
    {"BsBeZ#O/#R", Classic<Bessel, BANDSTOP, MATCHED>},
    {"LpBuZ#O/#F", Classic<Butterworth, LOWPASS, MATCHED>},
    {"HpBuZ#O/#F", Classic<Butterworth, HIGHPASS, MATCHED>},
    {"BpBuZ#O/#R", Classic<Butterworth, BANDPASS, MATCHED>},
    {"BsBuZ#O/#R", Classic<Butterworth, BANDSTOP, MATCHED>},
    {"LpChZ#O/#V/#F", Classic<Chebyshev, LOWPASS, MATCHED>},
    {"HpChZ#O/#V/#F", Classic<Chebyshev, HIGHPASS, MATCHED>},
    {"BpChZ#O/#V/#R", Classic<Chebyshev, BANDPASS, MATCHED>},
    {"BsChZ#O/#V/#R", Classic<Chebyshev, BANDSTOP, MATCHED>},
    {"LpBuBe#O/#V/#F", Classic<ButterworthBessel, LOWPASS, BILINEAR>},
    {"LpBq#o/#V/#F", Biquad<LowpassStage>},
    {"HpBq#o/#V/#F", Biquad<HighpassStage>},
    {"BpBq#o/#V/#F", Biquad<BandpassStage>},
    {"BsBq#o/#V/#F", Biquad<BandstopStage>},
    {"ApBq#o/#V/#F", Biquad<AllpassStage>},
    {"PkBq#o/#V/#V/#F", Biquad<PeakingStage>},
    {"LsBq#o/#V/#V/#F", Biquad<LowShelfStage>},
    {"HsBq#o/#V/#V/#F", Biquad<HighShelfStage>},
    {"LpBl/#F", Window<BLACKMAN>, true},
    {"LpHm/#F", Window<HAMMING>, true},
    {"LpHn/#F", Window<HANN>, true},
    {"LpBa/#F", Window<BARTLET>, true},
};

static constexpr int32_t LARGEST_ORDER = 1000;      // far beyond what rounding leaves stable

// Runs the formatter twice, first to measure and then to write. The first run uses up its argument
// list, hence the copy. The second may write size() + 1 characters because its closing zero falls
// on the string's own terminator.
std::string FormatError(const char* format, ...)
{
    va_list arguments, again;
    va_start(arguments, format);
    va_copy(again, arguments);
    std::string text(vsnprintf(nullptr, 0, format, arguments), '\0');
    vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    va_end(arguments);
    return text;
}

namespace
{

// Compares one spec string with one format.
class cSpecMatcher
{
public:
    // Keeps pointers and a reference into the text, which must outlive the matcher.
    cSpecMatcher(const std::string& text, const T_FILTER_FORMAT& format)
        : m_next(text.data()), m_end(text.data() + text.size()), m_text(text)
    {
        // Order 1 holds for formats without an order and for a #o that is left out.
        m_parsed = {&format, {.order = 1}, false, {}};
    }

    // True when the text has the format, or would have it but for an error.
    bool Match()
    {
        for (const char* format = m_parsed.format->format; *format; ++format)
        {
            // Tested before the plain comparison, which would reject a text that has ended:
            // "LpBu2" fits "LpBu#O/#F" up to the slash and gets this message instead of "matches
            // no known format".
            if (m_next == m_end && IsFrequencyNext(format))
                return Fail(FormatError("Frequency omitted from filter-spec, and no default provided"));
            if (*format != '#')
            {
                if (m_next == m_end || *m_next++ != *format)
                    return false;
                continue;
            }
            if (!MatchNumber(*++format))
                return false;
            // The rest of the text no longer matters after an error, so "LpBu0/x" is reported as a
            // bad order.
            if (!m_parsed.error.empty())
                return true;
        }
        // Text left over means another format: "LpBu2/10-20" fits "LpBu#O/#F" as far as "10" and
        // must go on to be refused here.
        return m_next == m_end;
    }

    T_PARSED_SPEC& Parsed() { return m_parsed; }

private:
    // Returns true so that an error counts as a match and stops the search; Match() then sees the
    // text in m_parsed.error.
    bool Fail(std::string error)
    {
        m_parsed.error = std::move(error);
        return true;
    }

    static bool IsFrequencyNext(const char* format)
    {
        return format[0] == '/' && format[1] == '#' && (format[2] == 'F' || format[2] == 'R');
    }

    bool MatchNumber(char kind)
    {
        switch (kind)
        {
        case 'O': return MatchOrder();
        // A slash in place of the number means that the order was left out: "LpBq/0.7/100" keeps
        // order 1.
        case 'o': return (m_next != m_end && *m_next == '/') || MatchOrder();
        case 'V': return MatchValue();
        case 'F': return TakeExactMark() && TakeValue(&m_parsed.spec.f0);
        default:  return MatchBand();
        }
    }

    bool MatchOrder()
    {
        int32_t& order = m_parsed.spec.order;
        const auto [behind, error] = std::from_chars(m_next, m_end, order);
        // No digits at all is a mismatch, not an error: "LpBuZ2/50" has to fail at "LpBu#O/#F" to
        // reach its own entry further down.
        if (behind == m_next)
            return false;
        m_next = behind;
        // A number too large for the type still moves past its digits, so the error code has to be
        // tested beside the range.
        if (error != std::errc() || order < 1 || order > LARGEST_ORDER)
            return Fail(FormatError("Bad order %d in spec-string \"%s\"", order, m_text.c_str()));
        return true;
    }

    bool MatchValue()
    {
        // Values fill the array in the order of their #V marks, so "PkBq#o/#V/#V/#F" sets
        // values[0] and then values[1].
        double& value = m_parsed.spec.values[m_valueCount++];
        if (!TakeValue(&value))
            return false;
        // from_chars also reads "inf" and "nan", which are refused here.
        return std::isfinite(value) || Fail(FormatError("Bad value %g in spec-string \"%s\"", value, m_text.c_str()));
    }

    bool MatchBand()
    {
        T_FILTER_SPEC& spec = m_parsed.spec;
        spec.isBand = true;
        // The number ends at the hyphen, so "10-20" gives f0 = 10 and f1 = 20. The "=" mark can
        // stand before the first number but not before the second. Equal edges pass the test
        // below.
        if (!TakeExactMark() || !TakeValue(&spec.f0) || m_next == m_end || *m_next++ != '-' || !TakeValue(&spec.f1))
            return false;
        if (spec.f0 > spec.f1)
            return Fail(FormatError("Backwards frequency range in spec-string \"%s\"", m_text.c_str()));
        return true;
    }

    // The mark is optional, so this returns true either way and can stand in a chain of
    // conditions.
    bool TakeExactMark()
    {
        if (m_next != m_end && *m_next == '=')
        {
            m_parsed.isExact = true;
            ++m_next;
        }
        return true;
    }

    bool TakeValue(double* value)
    {
        const auto [behind, error] = std::from_chars(m_next, m_end, *value);
        if (behind == m_next)
            return false;
        m_next = behind;
        return true;
    }

    const char*        m_next;
    const char*        m_end;
    const std::string& m_text;
    T_PARSED_SPEC      m_parsed;
    int                m_valueCount = 0;
};

}

T_PARSED_SPEC ParseSpecString(const std::string& text)
{
    for (const T_FILTER_FORMAT& format : FORMATS)
    {
        cSpecMatcher matcher(text, format);
        if (matcher.Match())
            return std::move(matcher.Parsed());
    }
    // The format pointer is null just in this case; an error found within a format leaves it
    // pointing to that format.
    return {nullptr, {}, false, FormatError("Spec-string \"%s\" matches no known format", text.c_str())};
}
