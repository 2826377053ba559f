// Bitmaps: their resource type, and loading at the size that the screen wants.
#include "picasso/images/bitmap.h"

#include <cmath>
#include <string>
#include <utility>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "picasso/images/bitmap_variants.h"
#include "picasso/raster/convert.h"
#include "picasso/texture/texture_internal.h"

T_BITMAP_SETTINGS BitmapSettings;

namespace
{
constexpr uint32_t BEST_QUALITY = 100;
constexpr float    SAME_SCALE = 0.0001f;

// --- Size

// How a bitmap is to be resized after loading.
struct T_RESIZE
{
    bool     wanted;
    bool     forScreen;         // variants are kept of it, else it is made anew each time
    T_SIZE   size;              // pixels; 0: the loaded size times the scales
    float    scaleX, scaleY;
    uint32_t filter;            // T_RESIZE_FILTER
};

// The first option that applies wins: screen, then scale, then fixed size. BITMAP_SCALE with both
// scales practically 1 falls through, so BITMAP_FIXED_SIZE can still take effect. The empty result
// has wanted false.
T_RESIZE GetResize(uint32_t options)
{
    const T_BITMAP_SETTINGS& settings = BitmapSettings;
    if (options & BITMAP_FIT_SCREEN)
        return {true, true, ScreenSize(), 1, 1, RESIZE_AVERAGE};
    if (options & BITMAP_SCALE && (std::fabs(settings.scaleX - 1) > SAME_SCALE || std::fabs(settings.scaleY - 1) > SAME_SCALE))
        return {true, true, {}, settings.scaleX, settings.scaleY, RESIZE_AVERAGE};
    if (options & BITMAP_FIXED_SIZE)
        return {true, false, {settings.fixedWidth, settings.fixedHeight}, 1, 1, options & BITMAP_POINT ? RESIZE_POINT : RESIZE_AVERAGE};
    return {};
}

// False when it has the size already.
bool ApplyResize(T_RASTER* raster, const T_RESIZE& resize)
{
    // A width of 0 selects the scales, and the half rounds to the nearest pixel: 101 pixels at 0.5
    // become 51. A fixed width of 0 therefore comes out as the loaded size, because its scales are
    // 1, and nothing is resized.
    T_SIZE size = resize.size;
    if (!size.width)
        size = {uint32_t(raster->width * resize.scaleX + 0.5f), uint32_t(raster->height * resize.scaleY + 0.5f)};
    if (!size.width || !size.height || (size.width == raster->width && size.height == raster->height))
        return false;
    ResizeRaster(raster, nullptr, size.width, size.height, resize.filter);
    return true;
}

// --- Loading

T_BITMAP* ReadBitmap(const std::string& path)
{
    return PlainFileExists(path.c_str()) ? static_cast<T_BITMAP*>(LoadResourceFormat(path.c_str(), RESOURCE_BITMAP)) : nullptr;
}

// Called only for files that IsCurrentVariant has just found, so a failure to read one is
// reported, where ReadBitmap alone would quietly give null.
T_BITMAP* ReadVariant(const std::string& path)
{
    T_BITMAP* bitmap = ReadBitmap(path);
    if (!bitmap)
        ENGINE_FAULT("Could not open autosized bitmap %s", path.c_str());
    return bitmap;
}

// For the next start. A folder that can't be written costs only time.
void KeepForScreen(T_BITMAP* bitmap, const std::string& path)
{
    const std::string variant = ScreenVariantPath(path);
    MakeFolderOf(variant.c_str());
    bitmap->type = RESOURCE_BITMAP;
    SaveResourceAs(bitmap, variant.c_str());
}

// Tries the variant for this very screen first, then the original or a larger variant, whichever
// is wider, and resizes that. The resize is taken by value because its scales may be replaced
// below.
T_BITMAP* LoadForScreen(const std::string& path, T_RESIZE resize)
{
    const std::string exact = ScreenVariantPath(path);
    if (IsCurrentVariant(exact, path))
    {
        if (T_BITMAP* bitmap = ReadVariant(exact))
            return bitmap;
    }

    // The larger one is the sharper one: a variant may have been made for a smaller screen.
    T_BITMAP*       bitmap = ReadBitmap(path);
    const T_VARIANT other = FindOtherVariant(path);
    // Without an original any variant counts as larger. When there is an original and no variant,
    // the variant's width is 0 and the original stays.
    const bool      isLarger = !bitmap || other.size.width > bitmap->raster.width;
    if (T_BITMAP* variant = isLarger && IsCurrentVariant(other.path, path) ? ReadVariant(other.path) : nullptr)
    {
        if (bitmap)
            FreeBitmap(bitmap);
        bitmap = variant;
        // The variant fits a screen of other.size, so the scales become the ratio of the two
        // screens and replace those of the settings. From a 1920 wide screen to a 1280 wide one, a
        // picture of 300 pixels becomes 200. A given size, as for BITMAP_FIT_SCREEN, needs no
        // change.
        if (!resize.size.width)
        {
            const T_SIZE screen = ScreenSize();
            resize.scaleX = float(screen.width) / float(other.size.width);
            resize.scaleY = float(screen.height) / float(other.size.height);
        }
    }
    // ApplyResize must stand before the file test, as it does the resizing itself. A picture that
    // already had the right size is not stored again.
    if (bitmap && ApplyResize(&bitmap->raster, resize) && !PlainFileExists(exact.c_str()))
        KeepForScreen(bitmap, path);
    return bitmap;
}

// Sizes that don't depend on the screen are made anew at each load and never written to disk.
T_BITMAP* LoadResized(const std::string& path, const T_RESIZE& resize)
{
    if (resize.forScreen)
        return LoadForScreen(path, resize);
    T_BITMAP* bitmap = ReadBitmap(path);
    if (!bitmap)
        bitmap = ReadBitmap(FindOtherVariant(path).path);       // there may be pictures for certain screens only
    if (bitmap)
        ApplyResize(&bitmap->raster, resize);
    return bitmap;
}
}

// The options come through the global ResourceOpenArgument and not as a parameter, so a caller has
// to set it before the call. The result is null when neither the picture nor a variant could be
// read.
T_BITMAP* LoadAutosizedBitmap(const char* path)
{
    const auto     options = uint32_t(ResourceOpenArgument);
    const T_RESIZE resize = GetResize(options);
    T_BITMAP*      bitmap = resize.wanted ? LoadResized(path, resize) : ReadBitmap(path);
    // The last resort is this screen's variant, taken here without comparing its age to the
    // original's.
    if (!bitmap)
        bitmap = ReadBitmap(ScreenVariantPath(path));
    if (!bitmap)
        return nullptr;

    if (options & BITMAP_SCREEN_MODE)
        ConvertRaster(&bitmap->raster, nullptr, MODE_SCREEN);
    // The path that was asked for is kept, even if a variant was read, because ReloadBitmap starts
    // the whole search again from it.
    AllocString(&bitmap->sourcePath, path);
    // Added to the options, not assigned, so that bits already set in the bitmap survive.
    bitmap->loadOptions |= options;
    return bitmap;
}

// Refreshes the bitmap in place, so pointers to it stay valid. Null means that nothing was
// changed: the old raster is still there.
T_BITMAP* ReloadBitmap(T_BITMAP* bitmap)
{
    const char* path = TextOf(bitmap->sourcePath);
    if (!PlainFileExists(path))
        return nullptr;
    // LoadAutosizedBitmap reads its options from this global. The former value is put back before
    // any return, as a reload may happen while another open is using it.
    const uintptr_t outerArgument = ResourceOpenArgument;
    ResourceOpenArgument = bitmap->loadOptions;
    T_BITMAP* fresh = LoadAutosizedBitmap(path);
    ResourceOpenArgument = outerArgument;
    if (!fresh)
        return nullptr;
    // After the swap the fresh bitmap holds the old raster, and freeing it releases that together
    // with the spare record.
    std::swap(bitmap->raster, fresh->raster);
    FreeBitmap(fresh);
    return bitmap;
}

// The raster and the path go first, since their pointers lie in the record that is freed last.
void FreeBitmap(T_BITMAP* bitmap)
{
    FreeRaster(&bitmap->raster);
    FreeString(&bitmap->sourcePath);
    FreeMem(bitmap);
}

// --- The resource type

namespace
{
uintptr_t BitmapResourceHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // Holds a bitmap only for the commands that pass one; for RESOURCE_COMMAND_OPEN the same value
    // is a path. It must not be followed before the command is known.
    auto* bitmap = reinterpret_cast<T_BITMAP*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<T_BITMAP>());
    case HANDLER_KILL:
        SubResourceList(&BitmapSettings.bitmaps, 0);
        return 0;
    case HANDLER_INIT:
        return args->object;
    case RESOURCE_COMMAND_FREE:
        FreeBitmap(bitmap);
        return 0;
    case RESOURCE_COMMAND_SAVE:
        return reinterpret_cast<uintptr_t>(SaveResourceFormat(bitmap->name, RESOURCE_BITMAP, bitmap));
    case RESOURCE_COMMAND_OPEN:
        return reinterpret_cast<uintptr_t>(LoadAutosizedBitmap(reinterpret_cast<const char*>(args->value)));
    case RESOURCE_COMMAND_REOPEN:
        return reinterpret_cast<uintptr_t>(ReloadBitmap(bitmap));
    default:
        return 0;
    }
}
}

void InitBitmapSystem()
{
    const T_RESOURCEH_INIT init = {.type = RESOURCE_BITMAP, .command = BitmapResourceHandler, .name = "Bitmap",
                                   .folder = "Resources\\BitMaps\\", .extension = ".bmp", .priority = -18};
    NewResourceHandler(&init);
    AddResourceList(&BitmapSettings.bitmaps, "bitmaps", nullptr, RESOURCE_BITMAP);
    BitmapSettings.jpegQuality = BEST_QUALITY;
    // At 1 BITMAP_SCALE has no effect until someone sets other scales.
    BitmapSettings.scaleX = BitmapSettings.scaleY = 1.0f;
}

void KillBitmapSystem()
{
    DelResourceHandler(RESOURCE_BITMAP);
}
