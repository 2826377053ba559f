// Two-dimensional complex transforms in place, and the window that the tools choose for a spectrum.
#pragma once

#include <cstdint>

struct fftwf_plan_s;

struct T_COMPLEX
{
    float real;
    float imaginary;
};

struct T_FFT_PLAN
{
    fftwf_plan_s* plan;     // null when there is none
};

void ClearFFTPlan(T_FFT_PLAN* holder);          // forgets, frees nothing
void CreateFFTPlan(T_FFT_PLAN* holder, uint32_t log2Columns, uint32_t log2Rows, int32_t sign);  // sign -1 forward, 1 backward
void RunFFTPlan(const T_FFT_PLAN* holder, T_COMPLEX* data);     // row by row; no scaling
void DestroyFFTPlan(T_FFT_PLAN* holder);

struct T_VUZIVOV_BASE
{
    uint32_t windowKind;        // 0 none, 1 Hamming, 2 Hann, 3 Hamming with the parameter, 4 Blackman
    int32_t  windowParameter;   // 0 to 4096
    uint32_t transformSize;     // samples
};
extern T_VUZIVOV_BASE _VuzivovBase;

void SetFFTWindow(uint32_t kind, int32_t parameter);
bool SetFFTWindowSize(uint32_t samples);        // a power of two
