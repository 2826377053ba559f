// A filter under construction: the entries of a fid_filter, growing.
#pragma once

#include <complex>
#include <initializer_list>
#include <span>
#include <vector>

#include "vuzivov/filter/filter_design.h"

constexpr int16_t ALL_CONSTANT = -1;

class cFilterList
{
public:
    void Add(int16_t kind, int16_t constants, std::span<const double> values);
    void Add(int16_t kind, int16_t constants, std::initializer_list<double> values);
    void Append(const cFilterList& other);
    void SetFirstValue(double value) { m_words[1] = value; }

    const fid_filter* Get() const { return reinterpret_cast<const fid_filter*>(m_words.data()); }
    fid_filter*       Copy() const;     // as a block of engine memory; null when none is left
    bool              IsSound() const;  // finite, and no IIR entry that begins with 0

private:
    std::vector<double> m_words = {0.0};    // an entry's head fills one word; the last word is the end entry
};

// The response at a frequency given as a fraction of the sample rate.
std::complex<double> ResponseOf(const fid_filter* filter, double frequency);
