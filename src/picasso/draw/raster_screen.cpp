// Rasters from the screen and to it.
#include <algorithm>

#include "picasso/display/drawing_mode.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw_buffers.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/convert.h"
#include "picasso/raster/raster_internal.h"

bool ReadRaster(T_RASTER* raster, int32_t x, int32_t y, uint32_t bufferKind)
{
    // The raster must have room for width times height pixels of the buffer's format, as rows are
    // packed without gaps.
    return raster->data && ReadRegion(raster->data, x, y, raster->width, raster->height, bufferKind);
}

void WriteRasterClip(const T_RASTER* raster, int32_t x, int32_t y, const T_RPOS* clip)
{
    constexpr uint32_t    QUEUE_STEP = 64;
    // Nothing is drawn yet. The entry takes along the drawing mode, colour key and write mode of
    // this moment, so later changes do not reach it.
    const T_QUEUED_RASTER entry = {*raster, int16_t(x), int16_t(y), *clip, GetDrawingMode(), GetColourKey(), _PicassoBase->writeMode};
    AddTableEntryResize(&DrawBuffers.rasters, &entry, QUEUE_STEP);
}

void DrawRasterClipped(const T_RASTER* raster, int32_t x, int32_t y, const T_RPOS* clip)
{
    T_RECT screen;
    GetScreenRect(&screen);
    // The visible part is what the raster, the clip and the screen have in common; right and
    // bottom are exclusive.
    const int32_t left = std::max<int32_t>({x, clip->x, screen.x0}),
                  right = std::min<int32_t>({x + raster->width, clip->x + clip->w, screen.x1});
    const int32_t top = std::max<int32_t>({y, clip->y, screen.y0}),
                  bottom = std::min<int32_t>({y + raster->height, clip->y + clip->h, screen.y1});
    if (!raster->data || left >= right || top >= bottom)
        return;

    // The screen takes pixels of its own mode only.
    T_SCRATCH_RASTER converted;
    if (raster->mode != _PicassoBase->screenMode)
    {
        T_RASTER source = *raster;
        ConvertRaster(&source, &converted, MODE_SCREEN);
        raster = &converted;
    }
    // Tested again, since raster may now be the converted one.
    if (!raster->data)
        return;
    // With x 10, y 20, width 100, left 15 and top 22, the first pixel is 2 * 100 + 5 = 205.
    const size_t first = size_t(top - y) * raster->width + size_t(left - x);
    WriteRegion(raster->data + first * GetModeBytesPerPixel(raster->mode), left, top, right - left, bottom - top,
                raster->width - (right - left));
}
