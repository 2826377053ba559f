// Comparisons of vectors and matrices with a readable failure.
#pragma once

#include <gtest/gtest.h>

#include <cmath>

#include "vuzivov/matrix.h"

// Lets GoogleTest print vectors as numbers and compares vectors by distance and matrices element
// by element, naming what differs.
inline void PrintTo(const fvector& v, std::ostream* out)
{
    *out << "(" << v.x << ", " << v.y << ", " << v.z << ")";
}

inline testing::AssertionResult IsNear(const fvector& a, const fvector& b, float tolerance = 1e-5f)
{
    if (FDist(&a, &b) <= tolerance)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << testing::PrintToString(a) << " is not " << testing::PrintToString(b);
}

inline testing::AssertionResult IsNear(const FMATRIX& a, const FMATRIX& b, float tolerance = 1e-5f)
{
    // The comparison is negated so that NaN, for which each comparison is false, counts as a
    // difference instead of passing.
    for (int i = 0; i < 16; ++i)
        if (!(std::fabs(a.m[i] - b.m[i]) <= tolerance))
            return testing::AssertionFailure() << "element " << i << ": " << a.m[i] << " is not " << b.m[i];
    return testing::AssertionSuccess();
}
