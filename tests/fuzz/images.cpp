// Any bytes as an image file of each format: refused, or a picture that can be saved in all of them. The first byte
// chooses the format.
#include "picture_context.h"

static constexpr const char* EXTENSIONS[] = {".png", ".tga", ".jpg", ".bmp"};

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartPictures();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    if (size == 0)
        return 0;
    const std::string path = InputPath(EXTENSIONS[data[0] % 4]);
    SaveFile(path.c_str(), data + 1, size - 1);
    auto* bitmap = OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, path.c_str(), RES_OWN_NAME | RES_FULL_PATH | RES_QUIET);
    if (!bitmap)
        return 0;

    // Large pictures would only take time.
    constexpr uint32_t ENOUGH = 1 << 16;
    for (const char* extension : EXTENSIONS)
    {
        if (bitmap->raster.size < ENOUGH)
            SaveResourceAs(bitmap, (InputPath("-saved") + extension).c_str());
    }
    RemoveResource(bitmap);
    return 0;
}
