// Reading and writing the pixels of the screen.
#include <algorithm>
#include <cstring>

#include "exec/core/log.h"
#include "picasso/display/clip.h"
#include "picasso/display/device.h"
#include "picasso/display/drawing_mode.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"
#include "picasso/raster/convert.h"
#include "picasso/raster/raster_internal.h"
#include "picasso/texture/texture.h"

T_GPU_PERF_STATS DrawStats;

namespace
{
struct T_SCREEN_SURFACE
{
    T_CARD_SURFACE surface;
    const char*    failure;
};

// Indexed by buffer number; the empty third entry keeps the depth surface at index 3.
constexpr T_SCREEN_SURFACE SURFACES[] = {
    {FRONT_BUFFER, "GetFrontBuffer failed"},
    {BACK_BUFFER, "GetBackBuffer failed"},
    {NO_CARD_SURFACE, ""},
    {DEVICE_DEPTH, "GetDepthBuffer failed"},
};

const T_SCREEN_SURFACE* FindSurface(uint32_t buffer)
{
    // The range is tested first, so the table is not read beyond its end.
    const bool exists = buffer < std::size(SURFACES) && SURFACES[buffer].surface.kind != SurfaceKind::None;
    return exists ? &SURFACES[buffer] : nullptr;
}

uint32_t BytesPerPixel(uint32_t buffer)
{
    return GetModeBytesPerPixel(buffer == BUFFER_DEPTH ? _PicassoBase->depthMode : _PicassoBase->screenMode);
}

// The part of a rectangle that lies within the limits. False when there is none.
struct T_AREA
{
    int32_t x0, y0, x1, y1;
    // Only for an area that ClipArea accepted; a negative width would turn into a huge unsigned
    // one.
    T_CARD_RECT AsRect() const { return {uint32_t(x0), uint32_t(y0), uint32_t(x1 - x0), uint32_t(y1 - y0)}; }
};

bool ClipArea(int32_t x, int32_t y, int32_t w, int32_t h, const T_RECT& limits, T_AREA* area)
{
    *area = {std::max<int32_t>(x, limits.x0), std::max<int32_t>(y, limits.y0),
             std::min<int32_t>(x + w, limits.x1), std::min<int32_t>(y + h, limits.y1)};
    // The upper limits are exclusive. X -10 with w 30 on a screen from 0 to 640 leaves 0 to 20.
    // The area is written even when the result is false.
    return area->x0 < area->x1 && area->y0 < area->y1;
}

// Pixels are moved by memcpy, so the rows need no alignment. Where shown says no, the destination
// keeps its pixel.
template <class Pixel, class Shown>
void CopyShownPixels(uint8_t* destination, const uint8_t* source, uint32_t count, Shown shown)
{
    for (uint32_t i = 0; i < count; ++i)
    {
        Pixel pixel;
        memcpy(&pixel, source + i * sizeof(Pixel), sizeof(Pixel));
        if (shown(pixel))
            memcpy(destination + i * sizeof(Pixel), &pixel, sizeof(Pixel));
    }
}

void WriteRow(uint8_t* destination, const uint8_t* source, uint32_t count, uint32_t writeMode)
{
    const bool     wide = _PicassoBase->bytesPerPixel == 4;
    const uint32_t key = GetColourKey();
    // With the colour key switched off, the key mode is a plain copy.
    if (writeMode == WRITE_COPY || (writeMode == WRITE_COLOUR_KEY && !IsColourKeyOn()))
    {
        memcpy(destination, source, size_t{count} * _PicassoBase->bytesPerPixel);
    }
    else if (writeMode == WRITE_COLOUR_KEY)
    {
        // A 16-bit screen is compared in its own format, so every colour that packs to the same
        // 565 value as the key is left out.
        const uint16_t key565 = PackRGB565(uint8_t(key >> 16), uint8_t(key >> 8), uint8_t(key));
        if (wide)
            CopyShownPixels<uint32_t>(destination, source, count, [=](uint32_t pixel) { return pixel != key; });
        else
            CopyShownPixels<uint16_t>(destination, source, count, [=](uint16_t pixel) { return pixel != key565; });
    }
    else if (wide)
    {
        // Any other write mode ends up here or in the next branch. A pixel is written when its top
        // byte is not zero: 0x01000000 is, 0x00FFFFFF is not.
        CopyShownPixels<uint32_t>(destination, source, count, [](uint32_t pixel) { return pixel > 0xFFFFFF; });
    }
    else
    {
        // In 16 bits the top bit alone decides.
        CopyShownPixels<uint16_t>(destination, source, count, [](uint16_t pixel) { return pixel >= 0x8000; });
    }
}
}

bool ReadScreenBuffer(uint32_t buffer, int32_t x, int32_t y, int32_t w, int32_t h, uint32_t pitch, void* destination)
{
    T_AREA                  area;
    const T_SCREEN_SURFACE* source = FindSurface(buffer);
    T_RECT                  screen;
    GetScreenRect(&screen);
    if (!source || !ClipArea(x, y, w, h, screen, &area))
        return false;

    T_LOCKED_PIXELS   locked;
    const T_CARD_RECT rect = area.AsRect();
    // Only the visible part is locked, so locked.pixels is taken as its top left corner.
    if (Device().LockSurface(source->surface, &rect, LOCK_READ_ONLY, &locked) != DEVICE_OK)
    {
        myprintf(1, "%s", source->failure);
        return false;
    }

    const uint32_t bytes = BytesPerPixel(buffer);
    // Skips the rows and pixels cut off at the top and left: with x at -5, writing starts five
    // pixels in. What lies outside the screen is left untouched in the destination.
    uint8_t*       out = static_cast<uint8_t*>(destination) + size_t(area.y0 - y) * pitch + size_t(area.x0 - x) * bytes;
    for (uint32_t row = 0; row < rect.h; ++row)
        memcpy(out + size_t{row} * pitch, locked.pixels + size_t{row} * locked.pitch, size_t{rect.w} * bytes);
    // No return may come between the lock and this call, or the surface would stay locked.
    Device().UnlockSurface(source->surface);
    return true;
}

bool LfbWriteRegion(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t writeMode, uint32_t pitch, const void* source)
{
    // The clip rectangle may reach beyond the screen while a larger texture is the render target.
    T_AREA area;
    T_RECT limits;
    GetScreenRect(&limits);
    // An empty overlap gives limits that ClipArea turns down.
    limits = {std::max(limits.x0, ClipRectangle.x0), std::max(limits.y0, ClipRectangle.y0),
              std::min(limits.x1, ClipRectangle.x1), std::min(limits.y1, ClipRectangle.y1)};
    if (!ClipArea(x, y, w, h, limits, &area))
        return false;

    T_LOCKED_PIXELS   locked;
    const T_CARD_RECT rect = area.AsRect();
    if (Device().LockSurface(BACK_BUFFER, &rect, 0, &locked) != DEVICE_OK)
        return false;
    if (writeMode == WRITE_BLEND)
        myprintf(1, "LfbWriteRegion cannot write AlphaBlend, unsupported");

    // The source starts at the uncut rectangle, so it is moved on by as much as was cut at the top
    // and left.
    const uint8_t* in = static_cast<const uint8_t*>(source) + size_t(area.y0 - y) * pitch +
                        size_t(area.x0 - x) * _PicassoBase->bytesPerPixel;
    for (uint32_t row = 0; row < rect.h; ++row)
        WriteRow(locked.pixels + size_t{row} * locked.pitch, in + size_t{row} * pitch, rect.w, writeMode);
    Device().UnlockSurface(BACK_BUFFER);
    return true;
}

bool ReadRegion(void* destination, int32_t x, int32_t y, int32_t w, int32_t h, uint32_t buffer)
{
    if (w < 1 || h < 1)
        return false;
    // Counts the pixels asked for, including those off the screen.
    _PicassoBase->pixelsRead += uint32_t(w) * uint32_t(h);
    return ReadScreenBuffer(buffer, x, y, w, h, BytesPerPixel(buffer) * uint32_t(w), destination);
}

bool WriteRegion(const void* source, int32_t x, int32_t y, int32_t w, int32_t h, int32_t lineModulo)
{
    _PicassoBase->pixelsWritten += uint32_t(w) * uint32_t(h);
    // The modulo is the number of pixels between the end of one row and the start of the next: 60
    // visible pixels of a raster 100 wide have a modulo of 40 and a pitch of 100 pixels.
    return LfbWriteRegion(x, y, w, h, _PicassoBase->writeMode, _PicassoBase->bytesPerPixel * uint32_t(lineModulo + w), source);
}

uint32_t ReadPixel(int32_t x, int32_t y)
{
    // Stays zero when the place is off the screen or the lock fails, as the result of the read is
    // not looked at.
    uint8_t pixel[4] = {};
    ++_PicassoBase->pixelsRead;
    ReadScreenBuffer(BUFFER_FRONT, x, y, 1, 1, sizeof(pixel), pixel);
    const uint32_t colour = RasterPixelReaders[_PicassoBase->screenMode](pixel);
    return _PicassoBase->bytesPerPixel == 2 ? colour | COLOUR_BLACK : colour;
}

bool GrabTexture(T_TEXTURE* texture, const T_RPOS* position)
{
    T_SCRATCH_RASTER picture;
    if (!texture->data || !AllocRaster(&picture, MODE_SCREEN, texture->width, texture->height))
        return false;

    // Places outside the screen stay black.
    memset(picture.data, 0, picture.size);
    // The steps depend on their order: the conversion changes the picture's size, so the size is
    // compared with the room in the texture only afterwards. If a step fails, the texture keeps
    // its old contents.
    const bool read = ReadRegion(picture.data, position->x, position->y, texture->width, texture->height, BUFFER_BACK) &&
                      (picture.mode == texture->mode || ConvertRaster(&picture, nullptr, texture->mode)) &&
                      picture.size <= texture->dataSize;
    if (read)
        memcpy(texture->data, picture.data, picture.size);
    return read;
}

void ResetPixelCounters()
{
    // These two are set back by hand, while the counts of primitives are taken as differences in
    // ReadPixelCounters.
    _PicassoBase->pixelsRead = 0;
    _PicassoBase->pixelsWritten = 0;
}

// What was drawn counts from one reading to the next: a frame, with its swap.
void ReadPixelCounters(T_GPU_PERF_STATS* stats)
{
    // Shared by all callers, so a second reading within a frame would take its counts away from
    // the next one.
    static T_DRAWN_COUNTS before;
    const T_DRAWN_COUNTS  now = Device().Drawn();
    stats->pixelsRead = _PicassoBase->pixelsRead;
    stats->pixelsWritten = _PicassoBase->pixelsWritten;
    stats->points = now.points - before.points;
    stats->lines = now.lines - before.lines;
    // One count serves both fields.
    stats->trianglesProcessed = stats->trianglesDrawn = now.triangles - before.triangles;
    stats->bufferSwaps = now.pictures - before.pictures;
    before = now;
}
