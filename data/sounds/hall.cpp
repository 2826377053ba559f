#include "hall.h"

#include <fftw3.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <mutex>

namespace
{
constexpr double FIRST_ECHO = 0.02;         // seconds
constexpr double SIXTY_DB   = 6.9;          // time constants until nothing is heard any more

using T_SPECTRUM = std::vector<std::complex<float>>;

std::mutex planning;        // the library makes one plan at a time; it transforms for everybody

// Runs a transform that make() plans.
template <class Function>
void Run(Function make)
{
    std::unique_lock lock(planning);
    fftwf_plan       plan = make();
    lock.unlock();
    fftwf_execute(plan);
    lock.lock();
    fftwf_destroy_plan(plan);
}

fftwf_complex* Raw(T_SPECTRUM* spectrum)
{
    return reinterpret_cast<fftwf_complex*>(spectrum->data());
}

T_SPECTRUM Transform(const T_SAMPLES& samples)
{
    std::vector<float> input(samples.begin(), samples.end());
    T_SPECTRUM         spectrum(samples.size() / 2 + 1);
    Run([&] { return fftwf_plan_dft_r2c_1d(static_cast<int>(input.size()), input.data(), Raw(&spectrum), FFTW_ESTIMATE); });
    return spectrum;
}

T_SAMPLES TransformBack(T_SPECTRUM* spectrum, size_t size)
{
    std::vector<float> output(size);
    Run([&] { return fftwf_plan_dft_c2r_1d(static_cast<int>(size), Raw(spectrum), output.data(), FFTW_ESTIMATE); });
    return {output.begin(), output.end()};
}

// What a clap would leave: noise that dies away, its high pitches first taken by the walls.
T_SAMPLES Echoes(size_t size, double seconds, double rate, cRandom* random)
{
    const T_FRAME frame = {size, rate, false};
    T_SAMPLES     tail  = Noise(frame, random);
    Filter(LowPass(4500, 1.9, rate), frame, &tail);
    Filter(HighPass(180, 1.9, rate), frame, &tail);
    double power = 0;
    for (size_t i = 0; i < size; ++i)
    {
        const double time = static_cast<double>(i) / rate - FIRST_ECHO;
        tail[i] *= time < 0 ? 0 : std::exp(-time * SIXTY_DB / seconds);
        power += tail[i] * tail[i];
    }
    for (double& sample : tail)
        sample /= std::sqrt(power);
    return tail;
}
}

T_SAMPLES Reverberate(const T_SAMPLES& sound, double seconds, double rate, cRandom* random)
{
    T_SPECTRUM       result = Transform(sound);
    const T_SPECTRUM echoes = Transform(Echoes(sound.size(), seconds, rate, random));
    for (size_t i = 0; i < result.size(); ++i)
        result[i] *= echoes[i] / static_cast<float>(sound.size());
    return TransformBack(&result, sound.size());
}
