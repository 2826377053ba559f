/*
 * Keeps the 2D clip rectangle as integer edges and as float planes, which are written together so
 * that they agree. SetClip clamps before it narrows to 16 bits, so 40000 becomes the limit and
 * doesn't wrap. RestoreClip doesn't clamp the saved copy again.
 */
#include "picasso/display/clip.h"

#include <algorithm>

#include "picasso/display/frame.h"

T_CLIP ClipRectangle;

namespace
{
T_RECT savedClip;

void StoreClip(const T_RECT& rect)
{
    T_CLIP& clip = ClipRectangle;
    clip.x0 = rect.x0;
    clip.y0 = rect.y0;
    clip.x1 = rect.x1;
    clip.y1 = rect.y1;
    // The two depth planes, 4 and 5, stay as they are.
    clip.planes[0] = rect.x0;
    clip.planes[1] = rect.x1;
    clip.planes[2] = rect.y0;
    clip.planes[3] = rect.y1;
}
}

void SetClip(int32_t x0, int32_t y0, int32_t x1, int32_t y1)
{
    const T_RECT limits = GetDrawingLimits();
    const auto   clampX = [&](int32_t x) { return static_cast<int16_t>(std::clamp<int32_t>(x, limits.x0, limits.x1)); };
    const auto   clampY = [&](int32_t y) { return static_cast<int16_t>(std::clamp<int32_t>(y, limits.y0, limits.y1)); };
    StoreClip({clampX(x0), clampY(y0), clampX(x1), clampY(y1)});
}

void GetClip(T_RECT* out)
{
    *out = {ClipRectangle.x0, ClipRectangle.y0, ClipRectangle.x1, ClipRectangle.y1};
}

void SaveClip()
{
    GetClip(&savedClip);
}

void RestoreClip()
{
    StoreClip(savedClip);
}
