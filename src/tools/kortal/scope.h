// A signal as a curve over time or as its spectrum, in a sample graph, with a level meter and a lamp for saturation.
#pragma once

#include <span>

#include "tools/frame/tool_window.h"
#include "vuzivov/fft.h"

constexpr uint32_t SCOPE_TRANSFORM_SIZE = 2048;     // samples; a shorter signal is filled with zeros
constexpr uint32_t FFT_WINDOW_KINDS     = 5;

struct T_SCOPE_VIEW
{
    bool     spectrum = false;
    bool     solid    = false;      // filled down to the base line
    bool     trigger  = false;      // begins where the signal first crosses zero,
    bool     falling  = false;      // downwards
    uint32_t rate     = 44100;      // samples a second
};

class cScope
{
public:
    ~cScope() { DestroyFFTPlan(&m_plan); }

    void AddGadgets(cToolWindow* window, uint32_t graphItem, uint32_t meterItem, uint32_t lampItem);
    void PlaceGadgets(cToolWindow* window, const T_RPOS& graph, const T_RPOS& meter);      // the lamp takes the meter's top

    // The spectrum is taken with the window function that _VuzivovBase has now.
    void     Show(std::span<const int16_t> samples, const T_SCOPE_VIEW& view);
    uint32_t PeakFrequency() const { return m_peakFrequency; }     // Hz; 0 without a spectrum

private:
    void TakeCurve(std::span<const int16_t> samples, const T_SCOPE_VIEW& view);
    void TakeSpectrum(std::span<const int16_t> samples, uint32_t rate);

    t_gadget *           m_graph = nullptr, *m_meter = nullptr, *m_lamp = nullptr;
    std::vector<int16_t> m_shown;
    int32_t              m_level = 0;
    uint32_t             m_peakFrequency = 0;
    uint64_t             m_fitted = 0;      // what the zoom was last chosen for
    T_FFT_PLAN           m_plan{};
};
