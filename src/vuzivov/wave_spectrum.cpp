/*
 * Simulates a wind-driven sea by Fourier transform. SeedWaves draws a random complex number for
 * each wave, UpdateWaves weighs it by the wind's spectrum into base and notes the wave's frequency
 * and direction, and AnimateWaves turns base to a given time and transforms it into heights and
 * sideways shifts. Each stage reads what the one before it left, so a new resolution leads to a
 * new seeding and that to an update, but heights change only with AnimateWaves.
 */
#include "vuzivov/wave_spectrum.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "exec/memory/memory.h"
#include "vuzivov/exact_math.h"
#include "vuzivov/random.h"

constexpr float GRAVITY = 9.81f;
constexpr float FULL_TURN = 6.2831854820251465f;

struct T_WAVE_STEP
{
    double frequency;               // rad/s
    float  directionX, directionY;  // in which it runs, unit length; 0 for the wave without length
};

static size_t SizeOf(const T_WAVE_SPECTRUM* waves)
{
    return size_t{waves->columns} * waves->rows;
}

// Wave numbers lie around the middle of the square.
static fvector2 WaveVectorOf(const T_WAVE_SPECTRUM* waves, uint32_t row, uint32_t column)
{
    const auto number = [](uint32_t index, uint32_t count, float tile)
    {
        // Signed before the subtraction, so that indexes below the middle turn negative: 32
        // columns give -16 to 15, and index 16 is the wave without length.
        return static_cast<float>(static_cast<int32_t>(index) - static_cast<int32_t>(count / 2)) * (FULL_TURN / tile);
    };
    return {number(column, waves->columns, waves->settings.tileX), number(row, waves->rows, waves->settings.tileY)};
}

// --- Making

template <class T>
static void AllocField(T** field, size_t size)
{
    // The old contents are dropped, not copied; SetWaveResolution therefore seeds anew.
    if (*field)
        FreeMem(*field);
    *field = static_cast<T*>(AllocMemC(size * sizeof(T)));
}

T_WAVE_SPECTRUM* NewWaveSpectrum(const T_WAVE_SETTINGS& settings)
{
    constexpr int32_t  usualSeed = 4660;
    constexpr uint32_t usualPower = 5;
    auto* waves = AllocRecord<T_WAVE_SPECTRUM>();
    // Has to come before SetWaveResolution, which ends in UpdateWaves and reads the settings
    // there.
    waves->settings = settings;
    waves->seed = usualSeed;
    ClearFFTPlan(&waves->plan);
    SetWaveResolution(waves, usualPower, usualPower);
    return waves;
}

// Takes no null pointer, since the fields are read from the record; the record itself goes last
// for the same reason.
void KillWaveSpectrum(T_WAVE_SPECTRUM* waves)
{
    for (T_COMPLEX* field : {waves->random, waves->base, waves->heights, waves->displacementX, waves->displacementY})
        FreeMem(field);
    FreeMem(waves->steps);
    DestroyFFTPlan(&waves->plan);
    FreeMem(waves);
}

// The arguments are exponents, 5 for 32, and must be at least 1, because MirrorOf divides by one
// less than each count. The counts are set first, as SizeOf reads them for the allocations. The
// seed stays.
void SetWaveResolution(T_WAVE_SPECTRUM* waves, uint32_t log2Columns, uint32_t log2Rows)
{
    waves->columns = 1u << log2Columns;
    waves->rows = 1u << log2Rows;
    for (T_COMPLEX** field : {&waves->random, &waves->base, &waves->heights, &waves->displacementX, &waves->displacementY})
        AllocField(field, SizeOf(waves));
    AllocField(&waves->steps, SizeOf(waves));
    CreateFFTPlan(&waves->plan, log2Columns, log2Rows, 1);
    SeedWaves(waves, waves->seed);
}

// The engine's shared random numbers belong to everybody: with those, two machines would get different waves.
void SeedWaves(T_WAVE_SPECTRUM* waves, int32_t seed)
{
    constexpr float largest = 32767.0f;
    waves->seed = seed;
    // Moves the parameter on, while waves->seed keeps the starting value, from which
    // SetWaveResolution can repeat the sequence.
    const auto draw = [&seed](float upTo) { return static_cast<float>(RandomSeeded(&seed)) / largest * upTo; };
    for (size_t i = 0; i < SizeOf(waves); ++i)
    {
        // Radius before angle: the order of the two draws is part of what a seed means, and
        // swapping them would change the waves.
        const float radius = draw(1.0f);
        const auto [sine, cosine] = ExactSinCos(draw(FULL_TURN));
        // The Box-Muller way to normally distributed pairs. A radius of 0.5 gives sqrt(-2 * ln
        // 0.25), about 1.67; 0 is caught because its logarithm is not finite.
        const float length = radius == 0.0f ? 0.0f : std::sqrt(-2.0f * ExactLog(radius * radius));
        waves->random[i] = {length * cosine, length * sine};
    }
    UpdateWaves(waves);
}

// --- The spectrum

// How strong the wave is in this wind.
static float PowerOf(const T_WAVE_SETTINGS& settings, const fvector2& wave)
{
    const fvector2& wind = settings.wind;
    const float wave2 = wave.x * wave.x + wave.y * wave.y;
    const float wind2 = wind.x * wind.x + wind.y * wind.y;
    const float along = wave.x * wind.x + wave.y * wind.y;
    // The first two cases would divide by zero further down. Against the wind, along is negative.
    if (wave2 == 0.0f || wind2 == 0.0f || (along < 0.0f && settings.isOneWay))
        return 0.0f;
    const float longest = wind2 / GRAVITY;          // wave that this wind can raise, m
    const float cosine = std::fabs(along) / std::sqrt(wind2 * wave2);
    // The Phillips spectrum: the exponential fades out waves much longer than the wind can raise,
    // the fourth power of the wave number weakens short ones, and a higher directionalPower thins
    // out waves across the wind.
    const float power = settings.amplitude * ExactPow(cosine, settings.directionalPower) * ExactExp(-1.0f / (wave2 * longest * longest)) /
                        (wave2 * wave2);
    return std::max(power, 0.0f);
}

// Draws no random numbers, so a change of wind or amplitude reshapes the same sea instead of
// making another.
void UpdateWaves(T_WAVE_SPECTRUM* waves)
{
    constexpr float halfRoot = 0.70710677f;
    for (uint32_t row = 0; row < waves->rows; ++row)
        for (uint32_t column = 0; column < waves->columns; ++column)
        {
            const size_t   i = size_t{row} * waves->columns + column;
            const fvector2 wave = WaveVectorOf(waves, row, column);
            const float    length = std::sqrt(wave.x * wave.x + wave.y * wave.y);
            const float    amplitude = std::sqrt(PowerOf(waves->settings, wave)) * halfRoot;
            waves->base[i] = {waves->random[i].real * amplitude, waves->random[i].imaginary * amplitude};
            // In deep water the frequency is the root of gravity times wave number. On a tile of
            // 100 m the longest wave along an axis has 0.063 rad/m, hence 0.785 rad/s or 8 seconds
            // a period.
            waves->steps[i] = {std::sqrt(double{GRAVITY} * length), length > 0.0f ? wave.x / length : 0.0f,
                               length > 0.0f ? wave.y / length : 0.0f};
        }
}

// --- Moving on

// Of the wave that runs the other way.
static size_t MirrorOf(const T_WAVE_SPECTRUM* waves, uint32_t row, uint32_t column)
{
    const uint32_t mirroredRow = (waves->rows - row) % (waves->rows - 1);
    const uint32_t mirroredColumn = (waves->columns - column) % (waves->columns - 1);
    return size_t{mirroredRow} * waves->columns + mirroredColumn;
}

static T_SINE_COSINE PhaseAt(double frequency, double seconds)
{
    constexpr double turn = 2.0 * std::numbers::pi;
    const double angle = frequency * seconds;
    // Reduced to one turn while still a double: near 144000 rad, 4 rad/s after ten hours, floats
    // lie 0.016 apart and the motion would jerk. The floor brings negative times into the same
    // range.
    return ExactSinCos(static_cast<float>(angle - std::floor(angle / turn) * turn));
}

// Transforms a field in place. Wave numbers count from the middle, which turns every second value round. The first row and
// column repeat the last ones, so that the squares join.
static void TransformField(const T_WAVE_SPECTRUM* waves, T_COMPLEX* field, float scale)
{
    RunFFTPlan(&waves->plan, field);
    for (uint32_t row = 0; row < waves->rows; ++row)
    {
        T_COMPLEX* line = field + size_t{row} * waves->columns;
        for (uint32_t column = 0; column < waves->columns; ++column)
        {
            const float factor = (row + column) % 2 == 0 ? scale : -scale;
            line[column] = {line[column].real * factor, line[column].imaginary * factor};
        }
        line[0] = line[waves->columns - 1];
    }
    // Comes after the loop, when the last row has its signs and its own joined corner, so that all
    // four corners agree.
    std::copy_n(field + SizeOf(waves) - waves->columns, waves->columns, field);
}

// Starts from base at every call and leaves it alone, so times may come in any order, backwards
// too.
void AnimateWaves(T_WAVE_SPECTRUM* waves, double seconds)
{
    const double time = seconds * waves->settings.speed;
    for (uint32_t row = 0; row < waves->rows; ++row)
        for (uint32_t column = 0; column < waves->columns; ++column)
        {
            const size_t       i = size_t{row} * waves->columns + column;
            const T_WAVE_STEP& step = waves->steps[i];
            const auto [s, c] = PhaseAt(step.frequency, time);
            const auto [a, b] = waves->base[i];
            const auto [mirroredA, mirroredB] = waves->base[MirrorOf(waves, row, column)];
            // The wave turned forwards by its phase plus the conjugate of its mirror turned
            // backwards.
            const T_COMPLEX height = {a * c - b * s + mirroredA * c - mirroredB * s, a * s + b * c - mirroredA * s - mirroredB * c};
            waves->heights[i] = height;
            // The height times i and the direction, a quarter turn out of step with it. This needs
            // the untransformed height, so it must happen before TransformField runs on the
            // heights.
            waves->displacementX[i] = {-step.directionX * height.imaginary, step.directionX * height.real};
            waves->displacementY[i] = {-step.directionY * height.imaginary, step.directionY * height.real};
        }

    TransformField(waves, waves->heights, 1.0f);
    // The loop above has left spectrum values in both fields; without choppiness they are cleared,
    // which saves two transforms.
    for (T_COMPLEX* field : {waves->displacementX, waves->displacementY})
        if (waves->settings.choppiness != 0.0f)
            TransformField(waves, field, waves->settings.choppiness);
        else
            std::fill_n(field, SizeOf(waves), T_COMPLEX{});
}

float GetWaveHeightRange(const T_WAVE_SPECTRUM* waves)
{
    // Starting from 0 counts the still water in: heights from 1 to 3 give 3, not 2.
    float lowest = 0.0f, highest = 0.0f;
    for (size_t i = 0; i < SizeOf(waves); ++i)
    {
        lowest = std::min(lowest, waves->heights[i].real);
        highest = std::max(highest, waves->heights[i].real);
    }
    return highest - lowest;
}
