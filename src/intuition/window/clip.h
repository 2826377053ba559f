// Where windows may be and where a window draws: the screen limits and the clip rectangles inside them.
#pragma once

#include <cstdint>

#include "exec/core/types.h"

struct T_FONT;

// The part of the display that windows and the pointer may use. The maxima lie just outside.
extern uint16_t ScreenMinX, ScreenMinY;
extern uint16_t ScreenMaxX, ScreenMaxY;

struct T_WINDOW_CLIP
{
    T_RECT limits;      // beside the screen's: the parent's user area of a window that is clipped to it
    T_RECT window;      // of the window being drawn
    T_RECT saved;
    T_RECT current;     // of the part being drawn
};
extern T_WINDOW_CLIP WindowClip;

void UpdateScreenLimits();                          // the whole display
void GetScreenLimits(T_RECT* limits);
void SetScreenLimits(int32_t x0, int32_t y0, int32_t x1, int32_t y1);
void GetScreenSize(uint16_t* width, uint16_t* height);

void ClipWindow(int32_t x0, int32_t y0, int32_t x1, int32_t y1);            // sets the window's clip
void ClipInsideWindow(int32_t x0, int32_t y0, int32_t x1, int32_t y1);      // narrows it for what is drawn next
void ClipInsideWindowRect(const T_RPOS* area);
void SaveWindowClip();
void RestoreWindowClip();
void SetClipFullScreen();                           // the screen limits; leaves the window's clip alone

void    RposToRect(const T_RPOS* area, T_RECT* rect);
void    ReduceRectangleClip(const T_RPOS* area, const T_RECT* clip, T_RPOS* out);
int32_t BoundValue(int32_t value, int32_t low, int32_t high, int32_t margin);       // first visible line that keeps value in view
void    AdjustSizeFromFont(int16_t* width, int16_t* height, const T_FONT* font);    // never smaller
