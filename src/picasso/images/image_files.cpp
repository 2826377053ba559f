/*
 * Registers the picture formats with the resource system by file extension and holds the steps the
 * loaders share: reading a file, allocating a raster and reporting a damaged image. ImageFormat
 * wraps a loader and a saver as one handler that the resource system calls with a command.
 * NewBitmap makes its bitmap through AllocPicture, so a size that memory can't hold is refused
 * before anything is allocated for the pixels.
 */
#include "picasso/images/image_files.h"

#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "exec/file/file.h"
#include "picasso/images/image_data.h"
#include "picasso/texture/texture.h"

bool AllocPicture(T_RASTER* raster, uint32_t mode, uint32_t width, uint32_t height)
{
    constexpr uint64_t COPIES = 3, PIXEL_BYTES = 4;     // on its way to the card a picture becomes a texture with smaller levels

    const uint64_t free = _ExecBase.hostHeap ? UINT32_MAX : AvailableMem(MEM_MAIN);
    // The product is taken in 64 bits, since it can pass 32. With the host heap 16384 x 16384
    // needs 3221225472 bytes and passes; 20000 x 20000 needs 4800000000 and is refused.
    if (uint64_t{width} * height * PIXEL_BYTES * COPIES <= free)
        return AllocRaster(raster, mode, width, height);
    myprintf(1, "A picture of %u x %u pixels is too large", width, height);
    return false;
}

T_NEW_BITMAP NewBitmap(uint32_t mode, uint32_t width, uint32_t height)
{
    T_NEW_BITMAP bitmap(AllocRecord<T_BITMAP>());
    // A side of 0 gives null just as a lack of memory does, so callers need only one test.
    return bitmap && width && height && AllocPicture(&bitmap->raster, mode, width, height) ? std::move(bitmap) : nullptr;
}

cImageData::cImageData(const char* path) : m_data(LoadFile(path)), m_size(m_data ? GetLoadFileSize() : 0)
{
    if (!m_data)
        myprintf(0, "can't open %s", path);
}

T_BITMAP* ReportDamagedImage(const char* path)
{
    myprintf(1, "Image %s is damaged or of an unknown kind", path);
    return nullptr;
}

bool SaveImageData(const char* path, const void* data, size_t size)
{
    return SaveFile(path, data, size) == FILE_OK;
}

// --- The formats of the resource system

template <T_BITMAP* (*LOAD)(const char*), bool (*SAVE)(const char*, T_BITMAP*)>
static void* ImageFormat(const char* path, uint32_t command, void* bitmap)
{
    if (command == RESOURCE_COMMAND_OPEN)
        return LOAD(path);
    // Saving answers with the bitmap itself as the sign of success. Null means a failed save or a
    // command not handled here.
    return command == RESOURCE_COMMAND_SAVE && SAVE(path, static_cast<T_BITMAP*>(bitmap)) ? bitmap : nullptr;
}

void InitImageFormats()
{
    AddResourceFormat(RESOURCE_BITMAP, "bmp", ImageFormat<LoadBMP, SaveBMP>);
    AddResourceFormat(RESOURCE_BITMAP, "jpg", ImageFormat<LoadJPEG, SaveJPEG>);
    AddResourceFormat(RESOURCE_BITMAP, "jpeg", ImageFormat<LoadJPEG, SaveJPEG>);
    AddResourceFormat(RESOURCE_BITMAP, "tga", ImageFormat<LoadTGA, SaveTGA>);
    AddResourceFormat(RESOURCE_BITMAP, "png", ImageFormat<LoadPNG, SavePNG>);
    AddTextureImageFormats();
}
