// A window with up to four bars and a line of text for an operation that keeps its thread busy: every update draws and
// presents the window at once and looks for Escape.
#pragma once

#include <cstdint>

#include "exec/core/text.h"

struct t_Window;

constexpr uint32_t MAX_PROGRESS_BARS = 4;
constexpr uint32_t PROGRESS_STEP     = 0xFFFFFFFF;      // as a value: one more than before

struct T_PROGRESS
{
    uint32_t    value[MAX_PROGRESS_BARS];
    uint32_t    maximum[MAX_PROGRESS_BARS];
    STRING      text;
    uint32_t    cancelled;
    uint8_t     bars;
};

t_Window* NewProgressBar(const char* title, uint32_t maximum);
bool      UpdateProgressBar(t_Window* window, uint32_t value, const char* text);        // true once the user has cancelled or closed it
bool      UpdateExtendProgressBar(t_Window* window, uint32_t value, const char* text, uint32_t bar);
void      ExtendProgressBar(t_Window* window, uint8_t bars, const uint32_t* maxima);    // maxima of the second bar and on
void      SetProgressBarMax(t_Window* window, uint8_t bar, uint32_t maximum);
void      KillProgressBar(t_Window* window);
