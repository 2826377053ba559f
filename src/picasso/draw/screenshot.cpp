// Pictures of the screen as files.
#include <algorithm>
#include <cmath>

#include "exec/resource/resource.h"
#include "picasso/display/frame.h"
#include "picasso/images/bitmap.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/raster_internal.h"
#include "picasso/texture/texture_internal.h"

namespace
{
// The back buffer, or the picture last shown when it can't be read.
bool ReadScreen(uint8_t* pixels, const T_RPOS& source)
{
    // The order is fixed: the swap happens only after the back buffer failed to be read. The
    // second result is final, so a false here means that neither buffer could be read.
    if (ReadRegion(pixels, source.x, source.y, source.w, source.h, BUFFER_BACK))
        return true;
    SwapScreenBuffers();
    return ReadRegion(pixels, source.x, source.y, source.w, source.h, BUFFER_FRONT);
}

// The raster is first made in the size of the source, because the pixels are read one to one, and
// only then averaged to the wanted size. AllocRaster has to come first in the condition, since
// ReadScreen writes into raster->data.
bool TakeScreenImage(T_RASTER* raster, const T_RPOS& source, uint32_t width, uint32_t height)
{
    if (!AllocRaster(raster, MODE_SCREEN, uint32_t(source.w), uint32_t(source.h)) || !ReadScreen(raster->data, source))
        return false;
    if (raster->width != width || raster->height != height)
        ResizeRaster(raster, nullptr, width, height, RESIZE_AVERAGE);
    return true;
}
}

// The bitmap lives only for this call. Once it is created, both success and failure pass through
// RemoveResource, and a false return means that nothing was created, read or saved.
bool SaveScreenImage(const char* path, uint32_t width, uint32_t height, const T_RPOS* source, uint32_t cornerRadius,
                     uint32_t cornerExtra, float cornerRamp)
{
    const T_PICASSO_BASE* base = _PicassoBase;
    const T_RPOS          screen = {int16_t(base->x0), int16_t(base->y0), int16_t(base->x1 - base->x0), int16_t(base->y1 - base->y0)};

    auto* bitmap = static_cast<T_BITMAP*>(CreateResource(&BitmapSettings.bitmaps, path, nullptr, RES_OWN_NAME));
    if (!bitmap)
        return false;

    bool saved = false;
    if (TakeScreenImage(&bitmap->raster, source ? *source : screen, width, height))
    {
        // With both values at zero the raster keeps the alpha that was read.
        if (cornerRadius + cornerExtra > 0)
            FeatherRasterCorners(&bitmap->raster, cornerRadius, cornerRamp);
        MakeFolderOf(path);
        saved = SaveResourceAs(bitmap, path) != 0;
    }
    RemoveResource(bitmap);
    return saved;
}

bool SaveScreenShot(const char* path, uint32_t width, uint32_t height)
{
    return SaveScreenImage(path, width, height, nullptr, 0, 0, 0.0f);
}

void FeatherRasterCorners(T_RASTER* raster, uint32_t radius, float ramp)
{
    if (raster->mode != MODE_ARGB_8888)
        return;

    constexpr uint32_t OPAQUE = 0xFF000000;
    uint32_t*          pixels = ColoursOf(raster);
    const uint32_t     width = raster->width, height = raster->height;
    // Alpha is made full everywhere first, because the loops below touch only the four corner
    // squares.
    std::for_each(pixels, pixels + PixelCount(raster), [](uint32_t& pixel) { pixel |= OPAQUE; });

    // Keeps i, j and their mirrored positions inside the raster. An empty raster gives a radius of
    // 0, and the loops don't run.
    radius = std::min({radius, width, height});
    for (uint32_t j = 0; j < radius; ++j)
    {
        for (uint32_t i = 0; i < radius; ++i)
        {
            // Distance to the centre of the corner's circle. With radius 10 and ramp 50, pixel (0,
            // 0) is 14.14 away, so its alpha is 255 - 4.14 * 50, cut to 47; pixel (3, 3) is 9.9
            // away and stays at 255. The maximum is taken as int, since a negative value would
            // turn into a huge unsigned one.
            const float    distance = std::hypot(float(radius - i), float(radius - j));
            const uint32_t alpha = distance <= float(radius) ? 255u
                                                             : uint32_t(std::max(int(255.0f - (distance - float(radius)) * ramp), 0));
            // One quarter is computed and mirrored to all four corners.
            for (uint32_t y : {j, height - 1 - j})
            {
                for (uint32_t x : {i, width - 1 - i})
                {
                    uint32_t& pixel = pixels[size_t{y} * width + x];
                    pixel = alpha << 24 | (pixel & 0x00FFFFFF);
                }
            }
        }
    }
}
