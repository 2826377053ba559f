#include "vuzivov/exact_math.h"

#include <bit>
#include <cmath>
#include <cstdint>
#include <limits>

// All work is done in double precision with additions, multiplications and divisions, which every processor rounds
// alike. The polynomials are minimax fits whose error lies far below the last place of a float.
namespace
{

constexpr double PI = 3.14159265358979324;
constexpr double LOG2_E = 1.44269504088896341;
constexpr double LN_2 = 0.693147180559945309;

constexpr float INFINITE = std::numeric_limits<float>::infinity();
constexpr float NOT_A_NUMBER = std::numeric_limits<float>::quiet_NaN();

// The even and the odd terms are summed side by side: each addition waits for the one before it.
template <int N>
double Polynomial(double x, const double (&coefficients)[N])
{
    const double square = x * x;
    double sums[2] = {coefficients[N - 2], coefficients[N - 1]};
    for (int i = N - 3; i >= 0; i -= 2)
    {
        sums[1] = sums[1] * square + coefficients[i];
        if (i > 0)
            sums[0] = sums[0] * square + coefficients[i - 1];
    }
    return N % 2 == 0 ? sums[0] + x * sums[1] : sums[1] + x * sums[0];
}

// To the nearest whole number, for magnitudes below 2^51: the large summand leaves no room for a fraction.
double RoundToWhole(double x)
{
    constexpr double shift = 6755399441055744.0;    // 1.5 * 2^52
    return (x + shift) - shift;
}

struct T_REDUCED_ANGLE
{
    double  rest;           // -pi/4 to pi/4
    int64_t quarter;        // quarter turns taken off
};

T_REDUCED_ANGLE ReduceAngle(double angle)
{
    // Beyond this a float no longer tells the parts of a turn apart; the result only has to stay in its range.
    constexpr double largest = 268435456.0;
    if (!(std::fabs(angle) < largest))
        angle = std::remainder(angle, 2.0 * PI);

    // A quarter turn in three parts: the products with the first two are exact.
    const double quarters = RoundToWhole(angle * (2.0 / PI));
    double rest = angle - quarters * 0x1.921fb4p+0;
    rest -= quarters * 0x1.4442d1p-24;
    rest -= quarters * 0x1.08d313198a2e0p-49;
    return {rest, std::isfinite(rest) ? static_cast<int64_t>(quarters) : 0};
}

double SineNearZero(double x)
{
    static constexpr double terms[] = {0.99999999999999572, -0.1666666666661666, 0.0083333333238743752,
                                       -0.00019841263296432765, 2.7555271485395278e-6, -2.4756529379592512e-8};
    return x * Polynomial(x * x, terms);
}

double CosineNearZero(double x)
{
    static constexpr double terms[] = {0.99999999999994438, -0.49999999999350791, 0.041666666543862204,
                                       -0.0013888880391235602, 2.4798928225823624e-5, -2.717339169572195e-7};
    return Polynomial(x * x, terms);
}

// For 0 to 1.
double ArcTangent(double x)
{
    static constexpr double terms[] = {0.99999999999997321, -0.33333333330801579, 0.19999999604639705,
                                       -0.14285690410969263, 0.11110384726094209, -0.090783877779207312,
                                       0.07563671793605889, -0.058743839156979753, 0.030660553362531066};
    constexpr double tangentOfEighth = 0.414213562373095049;
    const bool upperHalf = x > tangentOfEighth;
    if (upperHalf)
        x = (x - 1.0) / (x + 1.0);
    const double angle = x * Polynomial(x * x, terms);
    return upperHalf ? angle + PI / 4.0 : angle;
}

double ArcTangent2(double y, double x)
{
    const double width = std::fabs(x);
    const double height = std::fabs(y);
    const bool   steep = height > width;
    const double longer = steep ? height : width;
    const double shorter = steep ? width : height;
    double ratio = 0.0;
    if (longer != 0.0)
        ratio = shorter == longer ? 1.0 : shorter / longer;

    double angle = ArcTangent(ratio);
    if (steep)
        angle = PI / 2.0 - angle;
    if (std::signbit(x))
        angle = PI - angle;
    return std::copysign(angle, y);
}

double PowerOfTwo(double exponent)
{
    static constexpr double terms[] = {0.99999999995949696, 0.69314718055682743, 0.24022651214120054,
                                       0.055504109063737373, 0.0096180255303982081, 0.0013333478409865399,
                                       0.00015469755744925822, 1.5303721130801365e-5};
    // Far enough out that the result is infinite or 0 as a float, and still a plain double.
    constexpr double limit = 400.0;
    if (exponent > limit)
        exponent = limit;
    if (exponent < -limit)
        exponent = -limit;
    const double   whole = RoundToWhole(exponent);
    const uint64_t scale = static_cast<uint64_t>(static_cast<int64_t>(whole) + 1023) << 52;
    return Polynomial(exponent - whole, terms) * std::bit_cast<double>(scale);
}

// Of a finite number above 0 that came from a float, so that the double is never denormal.
double LogarithmToBase2(double x)
{
    static constexpr double terms[] = {2.8853900817778502, 0.96179669411321272, 0.57707794235945908,
                                       0.41220925678615497, 0.31990537392276171, 0.28290661659068111};
    // Takes the exponent such that the rest lies between sqrt(1/2) and sqrt(2).
    constexpr uint64_t rootOfHalf = 0x3FE6A09E667F3BCD;
    const uint64_t bits = std::bit_cast<uint64_t>(x);
    const int64_t  exponent = static_cast<int64_t>(bits - rootOfHalf) >> 52;
    const double   rest = std::bit_cast<double>(bits - (static_cast<uint64_t>(exponent) << 52));
    const double   s = (rest - 1.0) / (rest + 1.0);
    return static_cast<double>(exponent) + s * Polynomial(s * s, terms);
}

bool IsWhole(float x)
{
    return std::trunc(x) == x;
}

bool IsOdd(float x)
{
    return IsWhole(x) && std::fmod(x, 2.0f) != 0.0f;
}

// Of a base of 0 or infinity.
float PowerOfEnd(float magnitude, float exponent)
{
    return (magnitude == 0.0f) == (exponent > 0.0f) ? 0.0f : INFINITE;
}

}

T_SINE_COSINE ExactSinCos(float angle)
{
    const T_REDUCED_ANGLE reduced = ReduceAngle(angle);
    double sine = SineNearZero(reduced.rest);
    double cosine = CosineNearZero(reduced.rest);
    if (reduced.quarter & 1)
    {
        const double turned = sine;
        sine = cosine;
        cosine = -turned;
    }
    if (reduced.quarter & 2)
    {
        sine = -sine;
        cosine = -cosine;
    }
    return {static_cast<float>(sine), static_cast<float>(cosine)};
}

float ExactSin(float angle)
{
    const T_REDUCED_ANGLE reduced = ReduceAngle(angle);
    const double sine = reduced.quarter & 1 ? CosineNearZero(reduced.rest) : SineNearZero(reduced.rest);
    return static_cast<float>(reduced.quarter & 2 ? -sine : sine);
}

float ExactCos(float angle)
{
    const T_REDUCED_ANGLE reduced = ReduceAngle(angle);
    const double cosine = reduced.quarter & 1 ? SineNearZero(reduced.rest) : CosineNearZero(reduced.rest);
    return static_cast<float>((reduced.quarter + 1) & 2 ? -cosine : cosine);
}

float ExactTan(float angle)
{
    const T_REDUCED_ANGLE reduced = ReduceAngle(angle);
    const double sine = SineNearZero(reduced.rest);
    const double cosine = CosineNearZero(reduced.rest);
    return static_cast<float>(reduced.quarter & 1 ? -cosine / sine : sine / cosine);
}

float ExactAtan2(float y, float x)
{
    if (std::isnan(x) || std::isnan(y))
        return NOT_A_NUMBER;
    return static_cast<float>(ArcTangent2(y, x));
}

float ExactAsin(float x)
{
    const double sine = x > 1.0f ? 1.0 : x < -1.0f ? -1.0 : x;
    return static_cast<float>(ArcTangent2(sine, std::sqrt((1.0 - sine) * (1.0 + sine))));
}

float ExactAcos(float x)
{
    const double cosine = x > 1.0f ? 1.0 : x < -1.0f ? -1.0 : x;
    return static_cast<float>(ArcTangent2(std::sqrt((1.0 - cosine) * (1.0 + cosine)), cosine));
}

float ExactExp(float x)
{
    if (std::isnan(x))
        return x;
    return static_cast<float>(PowerOfTwo(x * LOG2_E));
}

float ExactLog(float x)
{
    if (x == 0.0f)
        return -INFINITE;
    if (!(x > 0.0f))
        return NOT_A_NUMBER;
    return x == INFINITE ? x : static_cast<float>(LogarithmToBase2(x) * LN_2);
}

float ExactPow(float base, float exponent)
{
    if (exponent == 0.0f || base == 1.0f)
        return 1.0f;
    if (std::isnan(base) || std::isnan(exponent) || (base < 0.0f && !IsWhole(exponent)))
        return NOT_A_NUMBER;

    const float magnitude = std::fabs(base);
    const float power = magnitude == 0.0f || magnitude == INFINITE
                            ? PowerOfEnd(magnitude, exponent)
                            : static_cast<float>(PowerOfTwo(exponent * LogarithmToBase2(magnitude)));
    return std::signbit(base) && IsOdd(exponent) ? -power : power;
}
