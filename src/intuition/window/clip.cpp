/*
 * Keeps the screen limits and the clip rectangles that drawing is held to, and does the arithmetic
 * for rectangles, scrolling and window sizes around them. ClipWindow cuts a window's rectangle to
 * the screen limits and to WindowClip.limits, and ClipInsideWindow then narrows the result for one
 * part. Both pass it on to SetClip and note it as the current clip. The state is global, so
 * ClipWindow or RestoreWindowClip has to run before parts of another window are clipped.
 */
#include "intuition/window/clip.h"

#include <algorithm>

#include "picasso/display/clip.h"
#include "picasso/picasso_base.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"

// The widest range of the type: ClipWindow takes the limits into account at each call, and these
// change nothing there.
static constexpr T_RECT NO_LIMITS = {INT16_MIN, INT16_MIN, INT16_MAX, INT16_MAX};

uint16_t      ScreenMinX, ScreenMinY;
uint16_t      ScreenMaxX, ScreenMaxY;
T_WINDOW_CLIP WindowClip = {.limits = NO_LIMITS};

void UpdateScreenLimits()
{
    T_RECT screen;
    GetScreenRect(&screen);
    ScreenMinX = screen.x0;
    ScreenMinY = screen.y0;
    ScreenMaxX = screen.x1;
    ScreenMaxY = screen.y1;
}

void GetScreenLimits(T_RECT* limits)
{
    *limits = {static_cast<int16_t>(ScreenMinX), static_cast<int16_t>(ScreenMinY),
               static_cast<int16_t>(ScreenMaxX), static_cast<int16_t>(ScreenMaxY)};
}

void SetScreenLimits(int32_t x0, int32_t y0, int32_t x1, int32_t y1)
{
    T_RECT screen;
    GetScreenRect(&screen);
    // Clamped to the display and not to the present limits, so a later call can widen them again.
    // On a display from 0 to 1920, -10 becomes 0 and 3000 becomes 1920.
    ScreenMinX = std::clamp<int32_t>(x0, screen.x0, screen.x1);
    ScreenMinY = std::clamp<int32_t>(y0, screen.y0, screen.y1);
    ScreenMaxX = std::clamp<int32_t>(x1, screen.x0, screen.x1);
    ScreenMaxY = std::clamp<int32_t>(y1, screen.y0, screen.y1);
}

void GetScreenSize(uint16_t* width, uint16_t* height)
{
    *width  = ScreenMaxX;
    *height = ScreenMaxY;
}

static T_RECT Corners(int32_t x0, int32_t y0, int32_t x1, int32_t y1)
{
    return {static_cast<int16_t>(x0), static_cast<int16_t>(y0), static_cast<int16_t>(x1), static_cast<int16_t>(y1)};
}

static void UseClip(const T_RECT& clip)
{
    WindowClip.current = clip;
    SetClip(clip.x0, clip.y0, clip.x1, clip.y1);
}

void ClipWindow(int32_t x0, int32_t y0, int32_t x1, int32_t y1)
{
    // The innermost edge wins on each side: a window from 100 to 500 with limits from 0 to 400 is
    // clipped to 100 to 400.
    const T_RECT& limits = WindowClip.limits;
    WindowClip.window    = Corners(std::max<int32_t>({x0, ScreenMinX, limits.x0}), std::max<int32_t>({y0, ScreenMinY, limits.y0}),
                                   std::min<int32_t>({x1, ScreenMaxX, limits.x1}), std::min<int32_t>({y1, ScreenMaxY, limits.y1}));
    UseClip(WindowClip.window);
}

void ClipInsideWindow(int32_t x0, int32_t y0, int32_t x1, int32_t y1)
{
    // Measured against the window's clip, not the current one, so successive parts don't narrow
    // each other. In a window from 100 to 500, a part from 20 to 60 gets both x edges at 100.
    const T_RECT& window = WindowClip.window;
    UseClip(Corners(std::max<int32_t>(x0, window.x0), std::max<int32_t>(y0, window.y0),
                    std::min<int32_t>(std::max<int32_t>(x1, window.x0), window.x1), std::min<int32_t>(y1, window.y1)));
}

void ClipInsideWindowRect(const T_RPOS* area)
{
    ClipInsideWindow(area->x, area->y, area->x + area->w, area->y + area->h);
}

void SaveWindowClip()
{
    // There is one slot: a second save before the restore replaces the first. A part's narrower
    // clip isn't kept.
    WindowClip.saved = WindowClip.window;
}

void RestoreWindowClip()
{
    WindowClip.window = WindowClip.saved;
    UseClip(WindowClip.window);
}

void SetClipFullScreen()
{
    SetClip(ScreenMinX, ScreenMinY, ScreenMaxX, ScreenMaxY);
}

void RposToRect(const T_RPOS* area, T_RECT* rect)
{
    *rect = Corners(area->x, area->y, area->x + area->w, area->y + area->h);
}

// One axis of ReduceRectangleClip.
static void ReduceSpan(int16_t start, int16_t size, int16_t low, int16_t high, int16_t* outStart, int16_t* outSize)
{
    // Start 10 and size 50 in a clip from 20 to 40 give 20 and 20; start 50 and size 10 give 40
    // and 0. The inner max keeps the bounds valid for std::clamp when high is below low.
    const int32_t first = std::clamp(start, low, std::max(low, high));
    const int32_t last  = std::max<int32_t>(std::min<int32_t>(start + size, high), low);
    *outStart           = static_cast<int16_t>(first);
    *outSize            = static_cast<int16_t>(std::max(last - first, 0));
}

void ReduceRectangleClip(const T_RPOS* area, const T_RECT* clip, T_RPOS* out)
{
    // Copied first, so out may be the same object as area.
    const T_RPOS source = *area;
    ReduceSpan(source.x, source.w, clip->x0, clip->x1, &out->x, &out->w);
    ReduceSpan(source.y, source.h, clip->y0, clip->y1, &out->y, &out->h);
}

int32_t BoundValue(int32_t value, int32_t low, int32_t high, int32_t margin)
{
    // With 10 to 20 in view and margin 1, value 25 gives 16, which makes it the last of the ten
    // lines.
    if (value >= low)
        return value < high ? low : value - high + low + margin;
    // With low 10 and margin 2, value 9 gives 8 and value 5 gives 3; value 1 would give -1 and is
    // raised to 0.
    const int32_t first = low - margin;
    return std::max(first > value ? value - margin : first, 0);
}

void AdjustSizeFromFont(int16_t* width, int16_t* height, const T_FONT* font)
{
    // Window sizes are made for a font of this line height in which the sample has this width.
    constexpr int32_t SAMPLE_WIDTH  = 72;
    constexpr int32_t SAMPLE_HEIGHT = 13;

    if (!font)
        return;
    // A sample 90 wide turns a width of 400 into 500. The product comes before the division to
    // keep the fraction's effect, and the screen's maximum is applied last, so it wins over the
    // requested size.
    const int32_t scaledWidth  = GetFontStringWidth(font, "TEST T_STRING") * *width / SAMPLE_WIDTH;
    const int32_t scaledHeight = GetFontHeight(font) * *height / SAMPLE_HEIGHT;
    *width  = static_cast<int16_t>(std::min<int32_t>(std::max<int32_t>(*width, scaledWidth), ScreenMaxX));
    *height = static_cast<int16_t>(std::min<int32_t>(std::max<int32_t>(*height, scaledHeight), ScreenMaxY));
}
