#include "vuzivov/fft.h"

#include <fftw3.h>

#include <bit>
#include <mutex>
#include <vector>

#include "exec/core/log.h"

T_VUZIVOV_BASE _VuzivovBase;

// The library plans and releases for one thread at a time; running plans needs no lock.
static std::mutex planner;

void ClearFFTPlan(T_FFT_PLAN* holder)
{
    holder->plan = nullptr;
}

void CreateFFTPlan(T_FFT_PLAN* holder, uint32_t log2Columns, uint32_t log2Rows, int32_t sign)
{
    if (sign != 1 && sign != -1)
        ENGINE_FAULT("Wrong sign");
    DestroyFFTPlan(holder);

    const int rows = 1 << log2Rows;
    const int columns = 1 << log2Columns;
    std::vector<T_COMPLEX> scratch(static_cast<size_t>(rows) * columns);
    auto* data = reinterpret_cast<fftwf_complex*>(scratch.data());

    // Estimated, not measured: a measured plan may differ from run to run, and with it the last bits of every wave. Vector
    // instructions would make them differ from processor to processor.
    const std::lock_guard lock(planner);
    holder->plan = fftwf_plan_dft_2d(rows, columns, data, data, sign < 0 ? FFTW_FORWARD : FFTW_BACKWARD,
                                     FFTW_ESTIMATE | FFTW_UNALIGNED | FFTW_NO_SIMD);
}

void RunFFTPlan(const T_FFT_PLAN* holder, T_COMPLEX* data)
{
    auto* values = reinterpret_cast<fftwf_complex*>(data);
    fftwf_execute_dft(holder->plan, values, values);
}

void DestroyFFTPlan(T_FFT_PLAN* holder)
{
    if (!holder->plan)
        return;
    const std::lock_guard lock(planner);
    fftwf_destroy_plan(holder->plan);
    holder->plan = nullptr;
}

void SetFFTWindow(uint32_t kind, int32_t parameter)
{
    _VuzivovBase.windowKind = kind;
    _VuzivovBase.windowParameter = parameter;
}

bool SetFFTWindowSize(uint32_t samples)
{
    if (!std::has_single_bit(samples))
        return false;
    _VuzivovBase.transformSize = samples;
    return true;
}
