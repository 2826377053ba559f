// Stands in for the textures, rasters, banks, bitmaps and pictures of the 2D layer until they are there; the real
// functions take precedence. Enough for a texture that is made from pixels in memory.
#include <algorithm>
#include <bit>

#include "exec/memory.h"
#include "picasso/bank.h"
#include "picasso/bitmap.h"
#include "picasso/card_texture.h"
#include "picasso/convert.h"
#include "picasso/draw_texture.h"
#include "picasso/images/image_files.h"
#include "picasso/picasso_base.h"
#include "picasso/texture_convert.h"

// The linker prefers an ordinary definition of the same name to a weak one and reports no
// duplicate. This is settled for each symbol separately, so weak and ordinary functions can work
// together in one program.
#define UNTIL_BUILT __attribute__((weak))

UNTIL_BUILT T_BITMAP_SETTINGS BitmapSettings;

UNTIL_BUILT void InitImageFormats() {}
UNTIL_BUILT void InitBitmapSystem() {}
UNTIL_BUILT void KillBitmapSystem() {}
UNTIL_BUILT void InitTextureBankSystem() {}
UNTIL_BUILT void KillTextureBankSystem() {}
UNTIL_BUILT void SetTextureConversionFormat(uint32_t) {}
UNTIL_BUILT void SetTextureConversionMipLevel(uint32_t) {}

// Tells only five modes apart and counts 4 for any other, unlike the full switch in
// raster_mode.cpp.
UNTIL_BUILT uint32_t GetModeBytesPerPixel(uint32_t mode)
{
    if (mode == MODE_RGB_565 || mode == MODE_16BIT || mode == MODE_D16)
        return 2;
    return mode == MODE_A_8 || mode == MODE_DXT5 ? 1 : 4;
}

// Overwrites the record without freeing, so it is meant for a raster that owns no pixels yet.
UNTIL_BUILT void InitRaster(T_RASTER* raster) { *raster = {}; }
UNTIL_BUILT bool AllocRaster(T_RASTER* raster, uint32_t mode, uint32_t width, uint32_t height)
{
    // Resolved first, because both the size and the stored mode need the real one.
    mode = mode == MODE_SCREEN ? _PicassoBase->screenMode : mode;
    // The sides are stored in 16 bits and the size in 32, so the caller must keep them within
    // that.
    const uint32_t size = width * height * GetModeBytesPerPixel(mode);
    *raster = {static_cast<uint8_t*>(AllocMem(size)), nullptr, size, uint16_t(width), uint16_t(height), uint16_t(mode)};
    // After a failed allocation the sides and the size are filled in all the same, so callers must
    // go by the result.
    return raster->data != nullptr;
}
// The record is cleared afterwards, which makes a second call harmless.
UNTIL_BUILT void FreeRaster(T_RASTER* raster)
{
    if (raster->data)
        FreeMem(raster->data);
    *raster = {};
}
// Palettes and conversions report failure and leave their rasters untouched; callers must check
// the result before they use a destination.
UNTIL_BUILT bool SetRasterPalette(T_RASTER*, const uint32_t*) { return false; }
UNTIL_BUILT bool ConvertRaster(T_RASTER*, T_RASTER*, uint32_t) { return false; }
UNTIL_BUILT void ResizeRaster(T_RASTER*, T_RASTER*, uint32_t, uint32_t, uint32_t) {}
UNTIL_BUILT void DrawRasterClipped(const T_RASTER*, int32_t, int32_t, const T_RPOS*) {}

// Put together from single bytes, so neither alignment nor the host's byte order matters: 33 22 11
// FF gives 0xFF112233. The cast keeps the top byte from being shifted into the sign of an int.
static uint32_t ReadWord(const uint8_t* pixel) { return pixel[0] | pixel[1] << 8 | pixel[2] << 16 | uint32_t(pixel[3]) << 24; }
// A const array is local to its file unless declared extern, and a local symbol can't be weak.
extern const T_PIXEL_READER RasterPixelReaders[RASTER_MODES] UNTIL_BUILT;
// Seventeen entries reach up to MODE_ARGB_8888; the rest are null and must not be called.
const T_PIXEL_READER        RasterPixelReaders[RASTER_MODES] = {
    ReadWord, ReadWord, ReadWord, ReadWord, ReadWord, ReadWord, ReadWord, ReadWord, ReadWord, ReadWord, ReadWord, ReadWord,
    ReadWord, ReadWord, ReadWord, ReadWord, ReadWord};

UNTIL_BUILT uint32_t GetMipLevelSize(uint32_t mode, uint32_t width, uint32_t height) { return width * height * GetModeBytesPerPixel(mode); }
UNTIL_BUILT void     CalcMipLevels(T_TEXTURE_INIT* init, uint32_t width, uint32_t height, uint32_t)
{
    init->width = uint16_t(width);
    init->height = uint16_t(height);
    // The level is the base 2 logarithm of the longer side, rounded down, and the aspect is the
    // difference of the two logarithms: 256x64 gives level 8 and aspect 2. Both sides must be
    // above zero.
    init->firstLevel = init->lastLevel = uint32_t(std::bit_width(std::max(width, height))) - 1;
    init->aspect = std::bit_width(width) - std::bit_width(height);
}
// Needs the flags, mode and sides to be set. Callers rely on the stored dataSize as well as on the
// result.
UNTIL_BUILT uint32_t CalcTextureSize(T_TEXTURE* texture)
{
    const uint32_t faces = texture->textureFlags & TEXTURE_CUBE ? 6 : 1;
    return texture->dataSize = GetMipLevelSize(texture->mode, texture->width, texture->height) * faces;
}
UNTIL_BUILT const T_TEX_CUT* GetTextureSizeCut(const T_TEXTURE*) { return nullptr; }
UNTIL_BUILT void             GetTextureDrawSize(const T_TEXTURE* texture, uint32_t* width, uint32_t* height)
{
    *width = texture->width;
    *height = texture->height;
}

// --- One level of a texture as a file

static T_TEXTURE* ReadTexture(const char* path)
{
    T_RFILE* file = ROpen(path, "rhc", RESOURCE_TEXTURE);
    if (!file)
        return nullptr;
    // The same ten words that WriteTexture puts out; word 1 and the last five are not used here.
    uint32_t head[10];
    ReadStruct(file, head, sizeof(head));
    auto* texture = AllocRecord<T_TEXTURE>();
    texture->textureFlags = head[0];
    texture->firstLevel = texture->lastLevel = head[2];
    texture->aspect = int32_t(head[3]);
    texture->mode = head[4];
    // Undoes CalcMipLevels: level 8 with aspect 2 gives 256x64, with aspect -1 it gives 128x256.
    // Only powers of two can come back this way.
    texture->width = uint16_t((1u << head[2]) >> std::max(-texture->aspect, 0));
    texture->height = uint16_t((1u << head[2]) >> std::max(texture->aspect, 0));
    texture->levelCount = 1;
    texture->addressU = texture->addressV = ADDRESS_WRAP;
    // The size is worked out from the fields set above and also stored in dataSize, which the next
    // read uses.
    texture->data = static_cast<uint8_t*>(AllocMemC(CalcTextureSize(texture)));
    ReadStruct(file, texture->data, texture->dataSize);
    RClose(file);
    return texture;
}

static bool WriteTexture(const T_TEXTURE* texture)
{
    // The 44 bytes are the head of ten words and the closing word noName.
    T_RFILE* file = ROpen(texture->name, "wh", RESOURCE_TEXTURE, texture->dataSize + 44);
    if (!file)
        return false;
    const uint32_t head[10] = {texture->textureFlags, texture->firstLevel, texture->lastLevel, uint32_t(texture->aspect), texture->mode,
                               0x3F800000, 1, 0, 0, 0}, noName = 0;
    // The first failed write skips the others, but the file is closed in either case.
    const bool written = WriteStruct(file, head, sizeof(head)) && WriteStruct(file, texture->data, texture->dataSize) &&
                         WriteStruct(file, &noName, sizeof(noName));
    RClose(file);
    return written;
}

// --- The resource type: created, activated and freed

static void FreeLinkedTexture(t_Node* node)
{
    // Unlinked first, because the links lie in the record that is freed at the end.
    SubNode(node);
    auto* texture = static_cast<T_TEXTURE*>(node);
    ReleaseCardTexture(texture->dataSize, texture->card);
    if (texture->data)
        FreeMem(texture->data);
    FreeMem(texture);
}

static void InitTexture(T_TEXTURE* texture, const T_TEXTURE_INIT* init)
{
    texture->textureFlags = init->flags;
    texture->width = init->width;
    texture->height = init->height;
    texture->mode = init->mode;
    texture->firstLevel = init->firstLevel;
    texture->lastLevel = init->lastLevel;
    texture->aspect = init->aspect;
    texture->data = init->data;
    // An init record left at zero, as in CreateProceduralTexture, gets 1 here.
    texture->addressU = std::max<uint8_t>(init->addressU, 1);
    texture->addressV = std::max<uint8_t>(init->addressV, 1);
    texture->levelCount = 1;
    CalcTextureSize(texture);
    // Pixels that come with the init record are adopted, not copied, and later go to FreeMem, so
    // they must come from the matching allocator. A render target without pixels keeps a null
    // pointer.
    if (!texture->data && !(init->flags & TEXTURE_RENDER_TARGET))
        texture->data = static_cast<uint8_t*>(AllocMemC(texture->dataSize));
}

static uintptr_t TextureCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // Holds a texture only for some commands: for HANDLER_INIT the value is the init record, for
    // RESOURCE_COMMAND_OPEN a path.
    auto* texture = reinterpret_cast<T_TEXTURE*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<T_TEXTURE>());
    case HANDLER_KILL:
        SubResourceList(&_PicassoBase->textures, 0);
        return 0;
    case HANDLER_INIT:
        InitTexture(reinterpret_cast<T_TEXTURE*>(args->object), reinterpret_cast<const T_TEXTURE_INIT*>(args->value));
        return args->object;
    case RESOURCE_COMMAND_FREE:
        ForgetTexture(texture);
        if (texture->data)
            FreeMem(texture->data);
        FreeMem(texture);
        return 0;
    case RESOURCE_COMMAND_OPEN:
        return reinterpret_cast<uintptr_t>(ReadTexture(reinterpret_cast<const char*>(args->value)));
    case RESOURCE_COMMAND_SAVE:
        return WriteTexture(texture);
    case RESOURCE_COMMAND_ACTIVATE:
        // The card's handle must be in place before the upload, which is given nothing but the
        // texture.
        texture->card = DownloadTexture(texture);
        UploadTextureLevels(texture);
        texture->alphaInUse = (texture->textureFlags & TEXTURE_ALPHA) != 0;
        return HasCardTexture(texture->card);
    case RESOURCE_COMMAND_DEACTIVATE:
        // The pixels in memory stay, so that the texture can be activated again.
        ReleaseCardTexture(texture->dataSize, texture->card);
        texture->card = NO_CARD_TEXTURE;
        return 1;
    default:
        return 0;
    }
}

UNTIL_BUILT void InitTextureSystem()
{
    T_RESOURCEH_INIT init = {};
    init.type = RESOURCE_TEXTURE;
    init.version = 9;
    init.tag = 0x00544558;
    init.command = TextureCommand;
    init.name = "Textures";
    init.folder = "Resources\\Textures\\";
    init.extension = ".tex";
    NewResourceHandler(&init);
    AddResourceList(&_PicassoBase->textures, "Texture list", FreeLinkedTexture, RESOURCE_TEXTURE);
}

UNTIL_BUILT void KillTextureSystem() { DelResourceHandler(RESOURCE_TEXTURE); }

UNTIL_BUILT T_TEXTURE* CreateProceduralTexture(const char* name, uint32_t mode, uint32_t width, uint32_t height,
                                               T_TEXEL_FUNCTION function, void* user)
{
    T_TEXTURE_INIT init = {};
    init.mode = mode;
    init.width = uint16_t(width);
    init.height = uint16_t(height);
    auto* texture = static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, name, &init, RES_OWN_NAME | RES_OPTION_0008));
    // Texels are written as 32-bit words, so the mode must have 4 bytes per pixel.
    for (uint32_t i = 0; texture && i < width * height; ++i)
    {
        T_FCOLOUR colour;
        // Coordinates run from 0 to 1 with both ends included: a width of 5 gives 0, 0.25, 0.5,
        // 0.75 and 1. A side of one pixel gets 0 instead of a division by zero.
        function(&colour, user, width > 1 ? float(i % width) / float(width - 1) : 0, height > 1 ? float(i / width) / float(height - 1) : 0);
        reinterpret_cast<uint32_t*>(texture->data)[i] = FColourToInt(&colour);
    }
    // Only now, since activation uploads the texels just written.
    if (texture)
        ActivateResource(texture);
    return texture;
}
