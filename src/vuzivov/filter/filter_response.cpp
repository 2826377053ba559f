// What a filter does to each frequency.
#include <cmath>
#include <numbers>

#include "vuzivov/filter/filter_list.h"

// Multiplies the polynomials of the FIR entries and divides by those of the IIR entries. The
// positive angle gives a delay a positive phase: the values {0, 1} at frequency 0.25 yield a
// quarter turn.
std::complex<double> ResponseOf(const fid_filter* filter, double frequency)
{
    const std::complex<double> unit = std::polar(1.0, 2.0 * std::numbers::pi * frequency);
    std::complex<double> numerator = 1.0;
    std::complex<double> denominator = 1.0;
    for (const fid_filter* entry = filter; entry->kind != FID_END; entry = entry->Next())
    {
        std::complex<double> sum = 0.0;
        // Horner's scheme from the last value down: {b0, b1, b2} gives b0 + b1 * unit + b2 *
        // unit^2.
        for (int32_t i = entry->count - 1; i >= 0; --i)
            sum = sum * unit + entry->Values()[i];
        (entry->kind == FID_IIR ? denominator : numerator) *= sum;
    }
    return numerator / denominator;
}

// ResponseOf would count an unknown kind as FIR, so both public functions ask here first and
// answer 0 on failure.
static bool IsKnown(const fid_filter* filter, const char* caller)
{
    for (const fid_filter* entry = filter; entry->kind != FID_END; entry = entry->Next())
    {
        if (entry->kind == FID_IIR || entry->kind == FID_FIR)
            continue;
        fid_error("Unknown filter type %d in %s()", entry->kind, caller);
        return false;
    }
    return true;
}

double fid_response(const fid_filter* filter, double frequency)
{
    return IsKnown(filter, "fid_response") ? std::abs(ResponseOf(filter, frequency)) : 0.0;
}

double fid_response_pha(const fid_filter* filter, double frequency, double* phase)
{
    *phase = 0.0;
    if (!IsKnown(filter, "fid_response_pha"))
        return 0.0;
    const std::complex<double> response = ResponseOf(filter, frequency);
    *phase = std::arg(response) / (2.0 * std::numbers::pi);
    // The phase is a fraction of a turn from 0 to 1, so -0.25 becomes 0.75.
    if (*phase < 0.0)
        *phase += 1.0;
    return std::abs(response);
}
