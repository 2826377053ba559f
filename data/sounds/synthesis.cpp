/*
 * Builds a sound by adding up layers, then sets its level as a whole. MakeSound turns the form
 * into a T_FRAME, and MakeLayer finds the source by its word in SOURCES, filters what it returns
 * and shapes its loudness. One cRandom passes through the layers in order, so a layer that draws
 * more or fewer numbers changes those after it, but not those before. A sound that plays once gets
 * a course in time and a faded end. A loop gets neither: its sources wrap round the frame, and
 * CheckLoop examines the finished samples.
 */
#include "synthesis.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <functional>
#include <numbers>
#include <stdexcept>

namespace
{
constexpr double FULL_TURN     = 2 * std::numbers::pi;
constexpr double LAST_FADE     = 0.01;      // seconds at the end of a sound that plays once
constexpr double LARGEST_PITCH = 0.45;      // of the rate

// A loop holds whole waves.
double WholeWaves(const T_FRAME& frame, double pitch)
{
    // Rounds to the nearest whole number of waves, at least one. In 2.5 seconds, 100.3 Hz would be
    // 250.75 waves, so it becomes 251 waves or 100.4 Hz.
    const double seconds = static_cast<double>(frame.length) / frame.rate;
    return frame.loops ? std::max(std::round(pitch * seconds), 1.0) / seconds : pitch;
}

// --- Sources

// The harmonics of a tone: how strong each is, and where in its wave it begins.
std::vector<std::complex<double>> MakeHarmonics(const T_WORD_LINE& line, cRandom* random)
{
    std::vector<std::complex<double>> harmonics;
    // Strengths fall as a power of the order: with a fall of 1 they are 1, 1/2, 1/3. The random
    // angles keep the harmonics from all peaking at the same moment.
    for (int order = 1; order <= static_cast<int>(line["harmonics"]); ++order)
        harmonics.push_back(std::polar(std::pow(order, -line["fall"]), random->Next() * std::numbers::pi));
    return harmonics;
}

T_SAMPLES MakeTone(const T_WORD_LINE& line, const T_FRAME& frame, cRandom* random)
{
    const double    first     = WholeWaves(frame, line["pitch"]);
    // The factor for one sample, which multiplied over the whole frame leads from the first pitch
    // to the last. Without a "to" above 0 the pitch stays.
    const double    glide     = line["to"] > 0 ? std::pow(line["to"] / first, 1.0 / static_cast<double>(frame.length)) : 1;
    // In Hz, and 0 on average, so a loop with a steady pitch still ends on a whole number of
    // waves.
    const T_SAMPLES waver     = Stray(frame, line["waver"], line["stray_rate"], random);
    const auto      harmonics = MakeHarmonics(line, random);

    T_SAMPLES samples(frame.length);
    double    middle = first;
    double    phase  = 0;
    for (size_t i = 0; i < frame.length; ++i, middle *= glide)
    {
        // Each harmonic turns once more for every turn of the first.
        const double               pitch = middle + waver[i];
        const std::complex<double> turn  = std::polar(1.0, phase);
        std::complex<double>       wave  = turn;
        double                     limit = LARGEST_PITCH * frame.rate;
        // Each step takes one more pitch off the limit, so harmonics at or above 0.45 of the rate
        // are left out and can't fold back as false tones. At a rate of 44100 the limit is 19845,
        // and a pitch of 5000 keeps three. The sum is the imaginary part of wave times harmonic, a
        // sine with its own strength and beginning.
        for (size_t k = 0; k < harmonics.size() && (limit -= pitch) > 0; ++k, wave *= turn)
            samples[i] += wave.real() * harmonics[k].imag() + wave.imag() * harmonics[k].real();
        // Adding up the phase, rather than multiplying pitch by time, keeps the wave unbroken
        // while the pitch moves.
        phase += FULL_TURN * pitch / frame.rate;
    }
    return samples;
}

T_SAMPLES MakeNoise(const T_WORD_LINE&, const T_FRAME& frame, cRandom* random)
{
    return Noise(frame, random);
}

// Rises and falls again, with its highest value near 1.
struct T_PULSE
{
    // The rise has to be the shorter of the two, or the difference turns negative.
    double rise, length;        // seconds

    double At(double time) const { return time < 0 ? 0 : std::exp(-time / length) - std::exp(-time / rise); }
};

void AddPulse(const T_PULSE& pulse, const T_FRAME& frame, double start, double height, T_SAMPLES* samples)
{
    const size_t begin = static_cast<size_t>(std::ceil(start * frame.rate));
    // After 8 lengths the pulse is down to e^-8, about 0.0003, and can be cut off unheard.
    const size_t end   = begin + static_cast<size_t>(8 * pulse.length * frame.rate);
    // In a loop i runs on past the end and only the index wraps, so the time since the start stays
    // right while the tail lands at the beginning.
    for (size_t i = begin; i < end && (frame.loops || i < frame.length); ++i)
        (*samples)[i % frame.length] += height * pulse.At(static_cast<double>(i) / frame.rate - start);
}

T_SAMPLES MakePulses(const T_WORD_LINE& line, const T_FRAME& frame, cRandom* random)
{
    constexpr double LATE = 0.05;       // of the distance, for a pulse that is as uneven as can be

    const double seconds = static_cast<double>(frame.length) / frame.rate;
    const double exact   = line["rate"] * seconds;
    const size_t count   = static_cast<size_t>(std::round(exact));
    T_SAMPLES    own(static_cast<size_t>(line["of"]));
    // The pattern of "of" pulses must also come out even. A rate of 12 over 2 seconds makes 24
    // pulses: patterns of 4 fit, patterns of 5 throw.
    if (frame.loops && (std::fabs(exact - static_cast<double>(count)) > 0.001 || count % own.size() != 0))
        throw std::runtime_error("the loop doesn't hold a whole number of pulses");

    std::generate(own.begin(), own.end(), [&] { return random->Next() * line["uneven"]; });
    const T_PULSE pulse{line["rise"], line["length"]};
    T_SAMPLES     samples(frame.length);
    for (size_t i = 0; i < count; ++i)
    {
        // The first part returns with the pattern, the second is new for each pulse. While uneven
        // and wander add up to at most 1, this stays at -1 or above, so neither the delay nor the
        // height below is negative.
        const double differs = own[i % own.size()] + random->Next() * line["wander"];
        AddPulse(pulse, frame, (static_cast<double>(i) + LATE * (1 + differs)) / line["rate"], 1 + differs, &samples);
    }
    return samples;
}

T_SAMPLES MakeBursts(const T_WORD_LINE& line, const T_FRAME& frame, cRandom* random)
{
    T_SAMPLES       samples = MakePulses(line, frame, random);
    // Drawn after the pulses, which now serve as the loudness of the noise. Swapping the two would
    // change the sound.
    const T_SAMPLES noise   = Noise(frame, random);
    std::transform(samples.begin(), samples.end(), noise.begin(), samples.begin(), std::multiplies<>());
    return samples;
}

T_SAMPLES MakeGrains(const T_WORD_LINE& line, const T_FRAME& frame, cRandom* random)
{
    const double seconds = static_cast<double>(frame.length) / frame.rate;
    const double length  = line["length"];
    const size_t count   = static_cast<size_t>(line["density"] * seconds);
    const size_t lasts   = static_cast<size_t>(8 * length * frame.rate);
    T_SAMPLES    samples(frame.length);
    for (size_t grain = 0; grain < count; ++grain)
    {
        // Few are loud.
        const double height = std::pow(std::fabs(random->Next()), 4);
        // Spread evenly by musical interval, not by Hz: between 200 and 800, a draw of 0.5 gives
        // 400.
        const double pitch  = line["pitch"] * std::pow(line["to"] / line["pitch"], std::fabs(random->Next()));
        const size_t begin  = static_cast<size_t>((random->Next() + 1) / 2 * static_cast<double>(frame.length));
        for (size_t i = 0; i < lasts && (frame.loops || begin + i < frame.length); ++i)
        {
            const double time = static_cast<double>(i) / frame.rate;
            samples[(begin + i) % frame.length] += height * std::sin(FULL_TURN * pitch * time) * std::exp(-time / length);
        }
    }
    return samples;
}

using T_SOURCE = T_SAMPLES (*)(const T_WORD_LINE& line, const T_FRAME& frame, cRandom* random);
const std::map<std::string, T_SOURCE> SOURCES = {
    {"tone", MakeTone}, {"noise", MakeNoise}, {"pulses", MakePulses}, {"bursts", MakeBursts}, {"grains", MakeGrains},
};

// --- Layers

T_BIQUAD MakeFilter(const T_WORD_LINE& line, double rate)
{
    if (line.word == "peak")
        return Peak(line["pitch"], line["width"], line["gain"], rate);
    // Whatever is neither "peak" nor "low_pass" becomes a high pass.
    return (line.word == "low_pass" ? LowPass : HighPass)(line["pitch"], line["width"], rate);
}

// How loud a layer of a sound that plays once is in the course of time.
struct T_COURSE
{
    double start, attack, hold, decay;      // seconds; decay 0 for a layer that stays

    explicit T_COURSE(const T_WORD_LINE& line) : start(line["start"]), attack(line["attack"]), hold(line["hold"]), decay(line["decay"]) {}

    double At(double time) const
    {
        const double played = time - start;
        // Before the start this is negative and becomes 0. An attack of 0 works too: only times
        // before the start get here, and their minus infinity is raised to 0.
        if (played < attack)
            return std::max(played / attack, 0.0);
        // Full until the hold is over, then down to 37 % in each decay. With attack 0.02, hold 0.5
        // and decay 0.2, that is reached 0.72 seconds after the start.
        return decay > 0 ? std::exp(-std::max(played - attack - hold, 0.0) / decay) : 1.0;
    }
};

T_SAMPLES MakeLayer(const T_LAYER& layer, const T_FRAME& frame, cRandom* random)
{
    T_SAMPLES samples = SOURCES.at(layer.source.word)(layer.source, frame, random);
    for (const T_WORD_LINE& filter : layer.filters)
        Filter(MakeFilter(filter, frame.rate), frame, &samples);

    // Layers are as loud as their gains say, whatever their filters took.
    const double    gain  = FromDecibels(layer.source["gain"]) / Highest(samples);
    const T_SAMPLES stray = Stray(frame, layer.source["stray"], layer.source["stray_rate"], random);
    const T_COURSE  course(layer.source);
    for (size_t i = 0; i < samples.size(); ++i)
    {
        const double loudness = frame.loops ? 1.0 : course.At(static_cast<double>(i) / frame.rate);
        // Strong straying could push the factor below 0, which would turn the wave upside down
        // instead of silencing it.
        samples[i] *= gain * loudness * std::max(1 + stray[i], 0.0);
    }
    return samples;
}

// --- The whole

uint64_t SeedOf(const std::string& name)
{
    uint64_t seed = 0;
    // Wraps round at 64 bits. The cast makes letters beyond ASCII count the same whether char is
    // signed or not. "ab" gives 97 * 31 + 98 = 3105.
    for (const char letter : name)
        seed = seed * 31 + static_cast<uint8_t>(letter);
    return seed;
}

void FadeEnd(const T_FRAME& frame, T_SAMPLES* samples)
{
    // A sound shorter than the fade is faded over its whole length.
    const size_t count = std::min(static_cast<size_t>(LAST_FADE * frame.rate), samples->size());
    // Counts back from the end, so the last sample becomes exactly 0.
    for (size_t i = 0; i < count; ++i)
        (*samples)[samples->size() - 1 - i] *= static_cast<double>(i) / static_cast<double>(count);
}

void SetLevel(const T_WORD_LINE& form, T_SAMPLES* samples)
{
    const double drive = FromDecibels(form["drive"]) / Highest(*samples);
    // The peak is first raised to the drive, then bent by tanh, which presses loud samples more
    // than quiet ones. At 6 decibels the peak goes from 2.0 to 0.96, but a tenth of it stays near
    // 0.2.
    if (form["drive"] > 0)
    {
        for (double& sample : *samples)
            sample = std::tanh(sample * drive);
    }
    // Measured anew, since tanh has moved the peak. A level of 0 puts it at 1, and -6 at about
    // 0.5.
    const double gain = FromDecibels(form["level"]) / Highest(*samples);
    for (double& sample : *samples)
        sample *= gain;
}

// The step from the last sample to the first is no larger than others, and neither is the bend there.
void CheckLoop(const T_SAMPLES& samples)
{
    const size_t size = samples.size();
    const auto   at   = [&](size_t i) { return samples[i % size]; };
    double       step = 0;
    double       bend = 0;
    // Gathers the largest step and bend without touching the seam, as the measure for the places
    // left over.
    for (size_t i = 0; i + 2 < size; ++i)
    {
        step = std::max(step, std::fabs(at(i + 1) - at(i)));
        bend = std::max(bend, std::fabs(at(i) - 2 * at(i + 1) + at(i + 2)));
    }
    // These two places reach across the end: the index wraps, so the last sample is followed by
    // the first and second.
    for (size_t i = size - 2; i < size; ++i)
        if (std::fabs(at(i + 1) - at(i)) > step || std::fabs(at(i) - 2 * at(i + 1) + at(i + 2)) > bend)
            throw std::runtime_error("the loop clicks where it closes");
}
}

T_SAMPLES MakeSound(const T_SOUND& sound)
{
    // Less than the file's rate when "heard" is below 1: 0.5 makes 22050 samples a second.
    const double  rate  = FILE_RATE * sound.form["heard"];
    const T_FRAME frame = {static_cast<size_t>(std::round(sound.form["seconds"] * rate)), rate, sound.form.word == "loop"};
    cRandom       random(SeedOf(sound.first));

    T_SAMPLES samples(frame.length);
    for (const T_LAYER& layer : sound.layers)
    {
        const T_SAMPLES added = MakeLayer(layer, frame, &random);
        std::transform(samples.begin(), samples.end(), added.begin(), samples.begin(), std::plus<>());
    }
    // Comes before the level, so that the peak is measured on what remains. The last sample stays
    // 0, as tanh and the gain leave 0 alone.
    if (!frame.loops)
        FadeEnd(frame, &samples);
    SetLevel(sound.form, &samples);
    if (frame.loops)
        CheckLoop(samples);
    return samples;
}
