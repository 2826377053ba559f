// While one of these exists, its thread takes numbers too small to be normal for 0. Filters that run out get there, and
// each such number costs as much as a hundred others.
#pragma once

#if defined(__x86_64__)
#include <xmmintrin.h>

class cFlushDenormals
{
public:
    cFlushDenormals() : m_before(_mm_getcsr())
    {
        constexpr unsigned resultsToZero = 0x8000, operandsToZero = 0x40;
        _mm_setcsr(m_before | resultsToZero | operandsToZero);
    }
    ~cFlushDenormals() { _mm_setcsr(m_before); }
    cFlushDenormals(const cFlushDenormals&) = delete;
    cFlushDenormals& operator=(const cFlushDenormals&) = delete;

private:
    unsigned m_before;
};
#else
class cFlushDenormals
{
public:
    cFlushDenormals() {}
};
#endif
