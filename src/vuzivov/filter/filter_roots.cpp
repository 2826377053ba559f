/*
 * Designs classic filters by way of the s-plane. A prototype's poles are moved to the wanted band
 * by one of the To functions, which also supplies the zeros, then poles and zeros are mapped to
 * the z-plane, and AddStages multiplies them out into IIR and FIR entries. Throughout, a pair
 * counts as two towards the order, and zeros must match the poles in number because AddStages
 * takes both in step. An empty list of poles means that the prototype was refused.
 */
#include "vuzivov/filter/filter_roots.h"

#include <cmath>
#include <limits>
#include <numbers>

using std::numbers::pi;

static constexpr int32_t MAX_BESSEL_ORDER = 10;
static constexpr int32_t MAX_BUTTERWORTH_ORDER = 64;
// Marks a zero at infinity. The two mappings test for it, as their formulas are meant for finite
// roots: one sends it to -1, the other to 0.
static constexpr double MINUS_INFINITY = -std::numeric_limits<double>::infinity();

// Normalised for -3.01 dB at 1 rad/s. A value with an imaginary part stands for a conjugate pair.
struct T_BESSEL_POLE
{
    double real, imaginary;
};
// Row order - 1 holds (order + 1) / 2 entries, the real pole of an odd order last. The remaining
// places are zero and must not be read as poles.
static constexpr T_BESSEL_POLE BESSEL_POLES[MAX_BESSEL_ORDER][(MAX_BESSEL_ORDER + 1) / 2] = {
    {{-1.0, 0}},
    {{-1.1016013, 0.6360098}},
    {{-1.0474092, 0.9992644}, {-1.3226758, 0}},
    {{-0.9952088, 1.2571057}, {-1.3700678, 0.4102497}},
    {{-0.9576765, 1.4711243}, {-1.3808773, 0.7179096}, {-1.5023163, 0}},
    {{-0.9306565, 1.6618633}, {-1.3818581, 0.9714719}, {-1.5714904, 0.3208964}},
    {{-0.9098678, 1.8364514}, {-1.3789032, 1.1915668}, {-1.6120388, 0.5892445}, {-1.6843682, 0}},
    {{-0.8928697, 1.9983258}, {-1.3738412, 1.3883566}, {-1.6369394, 0.8227956}, {-1.7574084, 0.2728676}},
    {{-0.8783993, 2.1498005}, {-1.3675883, 1.5677337}, {-1.6523965, 1.0313896}, {-1.8071705, 0.5123837}, {-1.8566005, 0}},
    {{-0.8657569, 2.2926048}, {-1.3606923, 1.7335057}, {-1.6618102, 1.2211002}, {-1.8421962, 0.7272576}, {-1.9276197, 0.2416235}},
};

// The order must be at least 1, as it picks the row.
T_ROOTS BesselPoles(int32_t order)
{
    if (order > MAX_BESSEL_ORDER)
    {
        fid_error("Maximum Bessel order is %d", MAX_BESSEL_ORDER);
        return {};
    }
    T_ROOTS poles;
    for (int32_t i = 0; i < (order + 1) / 2; ++i)
    {
        const T_BESSEL_POLE& pole = BESSEL_POLES[order - 1][i];
        poles.push_back({{pole.real, pole.imaginary}, pole.imaginary != 0.0});
    }
    return poles;
}

// Spreads the poles evenly over the left half of the unit circle and lists the upper one of each
// pair, nearest the imaginary axis first. Order 3 gives k = 2, a pair at 120 degrees, and then the
// single pole at -1.
T_ROOTS ButterworthPoles(int32_t order)
{
    if (order > MAX_BUTTERWORTH_ORDER)
    {
        fid_error("Maximum butterworth/chebyshev order is %d", MAX_BUTTERWORTH_ORDER);
        return {};
    }
    T_ROOTS poles;
    for (int32_t k = order - 1; k > 0; k -= 2)
        poles.push_back({std::polar(1.0, pi - k * (pi / 2.0) / order), true});
    if (order % 2 != 0)
        poles.push_back({-1.0, false});
    return poles;
}

T_ROOTS ChebyshevPoles(int32_t order, double ripple)
{
    // Written as a negation so that NaN is refused too. A ripple of 0 would make epsilon 0 and
    // divide by it below.
    if (!(ripple < 0.0))
    {
        fid_error("Chebyshev ripple in dB should be -ve");
        return {};
    }
    T_ROOTS poles = ButterworthPoles(order);
    // A ripple of -1 dB gives sqrt(1.2589 - 1), about 0.509. The loop below then squeezes the
    // Butterworth circle into an ellipse.
    const double epsilon = std::sqrt(std::pow(10.0, -0.1 * ripple) - 1.0);
    const double y = std::asinh(1.0 / epsilon) / order;
    for (T_FILTER_ROOT& pole : poles)
        pole.value = {pole.value.real() * std::sinh(y), pole.value.imag() * std::cosh(y)};
    return poles;
}

T_ROOTS ButterworthBesselPoles(int32_t order, double besselPercent)
{
    // Goes first because it has the lower limit: an order that passes here also passes
    // ButterworthPoles.
    const T_ROOTS bessel = BesselPoles(order);
    if (bessel.empty())
        return {};
    T_ROOTS poles = ButterworthPoles(order);
    // Both lists run from the imaginary axis to the real one, so equal indices are matching poles.
    // 0 percent leaves Butterworth, 100 gives Bessel.
    for (size_t i = 0; i < poles.size(); ++i)
        poles[i].value += (bessel[i].value - poles[i].value) * besselPercent * 0.01;
    return poles;
}

static int32_t OrderOf(const T_ROOTS& poles)
{
    int32_t order = 0;
    for (const T_FILTER_ROOT& pole : poles)
        order += pole.isPair ? 2 : 1;
    return order;
}

// The bilinear mapping bends the frequency axis; this bends it the other way first.
static double Warp(double frequency)
{
    // A quarter of the sample rate gives 2 * tan(pi / 4) = 2, and MapBilinear takes 2i to (2 + 2i)
    // / (2 - 2i) = i, which is again a quarter of the rate.
    return 2.0 * std::tan(pi * frequency);
}

T_POLES_ZEROS ToLowpass(const T_ROOTS& prototype, double frequency)
{
    const double  cutoff = Warp(frequency);
    // As many zeros at infinity as the order, so that the response falls off towards high
    // frequencies.
    T_POLES_ZEROS design = {prototype, T_ROOTS(OrderOf(prototype), {MINUS_INFINITY, false})};
    for (T_FILTER_ROOT& pole : design.poles)
        pole.value *= cutoff;
    return design;
}

T_POLES_ZEROS ToHighpass(const T_ROOTS& prototype, double frequency)
{
    const double  cutoff = Warp(frequency);
    T_POLES_ZEROS design = {prototype, T_ROOTS(OrderOf(prototype), {0.0, false})};
    // The inversion swaps low and high frequencies, and the zeros at 0 block a constant signal.
    for (T_FILTER_ROOT& pole : design.poles)
        pole.value = cutoff / pole.value;
    return design;
}

// Each pole becomes the two solutions of s^2 - 2 q s + centre^2 = 0.
static void AddBandPoles(std::complex<double> q, bool isPair, double centre, T_ROOTS* poles)
{
    const std::complex<double> ratio = centre / q;
    const std::complex<double> spread = q * std::sqrt(1.0 - ratio * ratio);
    // With centre 2, q = -1 gives -1 +- 1.73i, one pair entry, while q = -3 gives -0.76 and -5.24,
    // two single entries side by side as TakePolynomial needs them.
    const bool isWide = !isPair && spread.imag() == 0.0;     // a single pole in a wide band has two real solutions
    poles->push_back({q + spread, !isWide});
    if (isPair || isWide)
        poles->push_back({q - spread, !isWide});
}

T_POLES_ZEROS ToBandpass(const T_ROOTS& prototype, double low, double high)
{
    const double  centre = std::sqrt(Warp(low) * Warp(high));
    const double  halfWidth = (Warp(high) - Warp(low)) * 0.5;
    const int32_t order = OrderOf(prototype);
    T_POLES_ZEROS design;
    for (const T_FILTER_ROOT& pole : prototype)
        AddBandPoles(pole.value * halfWidth, pole.isPair, centre, &design.poles);
    // Together twice the prototype's order, as the poles have doubled as well.
    design.zeros.assign(order, {0.0, false});
    design.zeros.insert(design.zeros.end(), order, {MINUS_INFINITY, false});
    return design;
}

T_POLES_ZEROS ToBandstop(const T_ROOTS& prototype, double low, double high)
{
    const double  centre = std::sqrt(Warp(low) * Warp(high));
    const double  halfWidth = (Warp(high) - Warp(low)) * 0.5;
    T_POLES_ZEROS design;
    for (const T_FILTER_ROOT& pole : prototype)
        AddBandPoles(halfWidth / pole.value, pole.isPair, centre, &design.poles);
    // The zeros lie on the imaginary axis, so the response vanishes at the centre. Each pair
    // counts as two, which again matches the doubled poles.
    design.zeros.assign(OrderOf(prototype), {{0.0, centre}, true});
    return design;
}

void MapBilinear(T_ROOTS* roots)
{
    for (T_FILTER_ROOT& root : *roots)
        root.value = std::isinf(root.value.real()) ? -1.0 : (2.0 + root.value) / (2.0 - root.value);
}

void MapMatched(T_ROOTS* roots)
{
    for (T_FILTER_ROOT& root : *roots)
        root.value = std::isinf(root.value.real()) ? 0.0 : std::exp(root.value);
}

// Takes one pair, two single values or the last single one: the coefficients of its polynomial.
static std::vector<double> TakePolynomial(const T_ROOTS& roots, size_t* next)
{
    // A pair of 0.5 +- 0.5i gives {1, -1, 0.5}.
    const T_FILTER_ROOT& first = roots[(*next)++];
    if (first.isPair)
        return {1.0, -2.0 * first.value.real(), std::norm(first.value)};
    if (*next == roots.size())
        return {1.0, -first.value.real()};
    // The next root must be single too, since just its real part is used.
    const double second = roots[(*next)++].value.real();
    return {1.0, -(first.value.real() + second), first.value.real() * second};
}

static bool IsPlainDelay(const std::vector<double>& polynomial)
{
    return polynomial.size() == 3 && polynomial[1] == 0.0 && polynomial[2] == 0.0;
}

void AddStages(const T_POLES_ZEROS& design, int16_t zeroConstants, cFilterList* out)
{
    // Comes first so that on a fresh list SetFirstValue reaches this gain.
    out->Add(FID_FIR, ALL_CONSTANT, {1.0});
    size_t nextPole = 0, nextZero = 0;
    while (nextPole < design.poles.size())
    {
        out->Add(FID_IIR, 0, TakePolynomial(design.poles, &nextPole));
        const std::vector<double> zeros = TakePolynomial(design.zeros, &nextZero);
        // The values {1, 0, 0} multiply by 1, so the entry can go without changing the response;
        // with zeroConstants 0 it is written all the same.
        if (zeroConstants == 0 || !IsPlainDelay(zeros))
            out->Add(FID_FIR, zeroConstants, zeros);
    }
}
