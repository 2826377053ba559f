// Texture files, and the same records inside texture banks.
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture.h"
#include "picasso/texture/texture_internal.h"

namespace
{
// Reads saved textures of several versions, writes them in the order that version 9 reads, and
// reloads a texture in place. LoadTexture first takes the head, then settles which levels are
// wanted and whether the remaining bytes can hold them, and only then makes a record and fills it
// with palette, pixels, cuts and name. Levels lie largest first, so leaving out the largest means
// skipping bytes before the pixels. Saving needs the pixels in memory; cTexturePixels reads them
// back from the card for that time when they aren't.
constexpr uint32_t HEAD_SIZE = 44;              // bytes of a saved texture beside palette, pixels, cuts and name
constexpr uint32_t OLD_CUT_SIZE = 12;           // before version 6
// A side of 2^13 = 8192. The limit also keeps shifts such as 1u << lastLevel in range.
constexpr uint32_t LARGEST_LEVEL = 13;

constexpr T_TEX_CUT WHOLE_TEXTURE_CUT = {0, 0, 1, 1, 0, 0};

template <class T>
bool Read(T_RFILE* file, T* value)
{
    // The size comes from the variable, so its type must be as wide as the field in the file.
    return ReadStruct(file, value, sizeof(T));
}

// Everything of a saved texture before its pixels.
struct T_SAVED_TEXTURE
{
    T_TEXTURE_INIT init;
    // ReadHead reads GetPaletteSize bytes into this, so no mode's palette may be larger.
    uint8_t        palette[1024];
    uint32_t       cutCount;
    uint32_t       skippedBytes;        // of levels that the card can't hold
};

// --- Reading

bool ReadLevels(T_RFILE* file, uint32_t version, T_TEXTURE_INIT* init)
{
    uint32_t ignored;
    bool     read = Read(file, &init->firstLevel) && Read(file, &init->lastLevel) && Read(file, &init->aspect) && Read(file, &init->mode);
    init->scale = 1.0f;
    if (version >= 7 && version <= TEXTURE_FILE_VERSION)
        read = read && Read(file, &init->scale);
    // Levels 2 to 8 make 7. A last level below the first would wrap here, but AreLevelsValid turns
    // it down before the count is used.
    init->levelCount = init->lastLevel + 1 - init->firstLevel;
    if (version == 9)
        read = read && Read(file, &init->levelCount);
    // A word that carries nothing: SaveTextureWithFlags writes it as 0. It must still be read, or
    // the palette would start four bytes early.
    return read && Read(file, &ignored);
}

bool AreLevelsValid(const T_TEXTURE_INIT& init)
{
    return init.lastLevel <= LARGEST_LEVEL && init.firstLevel <= init.lastLevel && std::abs(init.aspect) <= int32_t(LARGEST_LEVEL) &&
           (init.mode < RASTER_MODES || init.mode == MODE_SCREEN || init.mode == MODE_SCREEN_DEPTH);
}

bool ReadHead(T_RFILE* file, uint32_t version, T_SAVED_TEXTURE* saved)
{
    T_TEXTURE_INIT& init = saved->init;
    // The flags moved: from version 5 on they come first, before that they follow the palette.
    if (version >= 5 && !Read(file, &init.flags))
        return false;
    if (!ReadLevels(file, version, &init) || !AreLevelsValid(init))
        return false;
    // Before the palette is read, because the mode decides how many bytes it has.
    init.mode = ResolveRasterMode(init.mode);
    if (!ReadStruct(file, saved->palette, GetPaletteSize(init.mode)) || (version < 5 && !Read(file, &init.flags)))
        return false;
    uint32_t ignored;
    if (version <= 2 && !Read(file, &ignored))
        return false;
    // Version 1 has no count, which then keeps the zero that LoadTexture gave it.
    if (version >= 2 && !Read(file, &saved->cutCount))
        return false;
    return Read(file, &init.hotX) && Read(file, &init.hotY);
}

uint32_t PixelBytes(const T_TEXTURE_INIT& init, uint32_t first, uint32_t last)
{
    return CalcMipRangeSize(first, last, init.aspect, init.mode) * FaceCount(init.flags);
}

// The largest levels stay in the file when the card can't hold them.
void LimitLevels(T_SAVED_TEXTURE* saved)
{
    T_TEXTURE_INIT& init = saved->init;
    const uint32_t  largest = _PicassoBase->maxTextureSize;
    // A limit of 0 means none. With a limit of 2048 a last level of 12, side 4096, drops to 11.
    // The smallest level stays even if it is too large.
    while (largest && 1u << init.lastLevel > largest && init.lastLevel > init.firstLevel)
    {
        // Counted before lastLevel goes down, while it still names the level that is left out.
        saved->skippedBytes += PixelBytes(init, init.lastLevel, init.lastLevel);
        init.flags |= TEXTURE_LEVELS_CUT;
        --init.lastLevel;
    }
    // A count from the file may include levels that were just dropped: levels 0 to 12 cut to 11
    // leave 12, not 13.
    init.levelCount = std::min(init.levelCount, init.lastLevel + 1 - init.firstLevel);
}

// The aspect of 1:16 also marks sides that are no powers of two. Their size is not in the file, and neither are pixels.
// Returns false when the file ends before the pixels do.
bool FindPixels(T_SAVED_TEXTURE* saved, uint64_t bytesLeft)
{
    T_TEXTURE_INIT& init = saved->init;
    // Added in 64 bits, so that two large sizes can't wrap to a small one and pass the test
    // against bytesLeft.
    const uint64_t  pixels = uint64_t{saved->skippedBytes} + PixelBytes(init, init.firstLevel, init.lastLevel);
    if (init.aspect != ASPECT_ANY_SIZE)
        return pixels <= bytesLeft;
    if (pixels <= bytesLeft)
    {
        // The pixels are there, so the sides are those that the aspect really says: last level 8
        // gives 256 high and 16 wide.
        init.height = uint16_t(1u << init.lastLevel);
        init.width = uint16_t(init.height >> -ASPECT_ANY_SIZE);
    }
    else
    {
        // Without pixels there are no levels to skip either. ReadBody would otherwise move past
        // the cuts and the name.
        saved->skippedBytes = 0;
    }
    return true;
}

bool ReadCuts(T_RFILE* file, uint32_t version, uint32_t count, T_TEXTURE* texture)
{
    for (; count; --count)
    {
        T_TEX_CUT cut;
        if (!ReadStruct(file, &cut, version >= 6 ? sizeof(cut) : OLD_CUT_SIZE))
            return false;
        // Old cuts are read only to get past them; a cut of the whole texture takes the place of
        // each.
        AddCutPosToTexture(texture, version >= 6 ? &cut : &WHOLE_TEXTURE_CUT);
    }
    return true;
}

// A texture that was saved without a name is called by its file.
bool ReadOwnName(T_RFILE* file, T_TEXTURE* texture)
{
    STRING     name = {};
    const bool read = ReadStrStruct(file, &name);
    // The swap puts the file's name into the texture and the old one into the local, which is
    // freed below. With an empty name the texture keeps the one from LoadTexture.
    if (TextOf(name)[0])
        std::swap(name, texture->ownName);
    FreeString(&name);
    return read;
}

bool ReadBody(T_RFILE* file, uint32_t version, const T_SAVED_TEXTURE& saved, T_TEXTURE* texture)
{
    texture->levelCount = saved.init.levelCount;
    file->position += saved.skippedBytes;
    if (texture->palette)
        memcpy(texture->palette, saved.palette, GetPaletteSize(texture->mode));
    if (!texture->data || !ReadStruct(file, texture->data, texture->dataSize) || !ReadCuts(file, version, saved.cutCount, texture))
        return false;
    // Set from the mode, whatever the saved flags say.
    if (FormatContainsAlpha(texture->mode))
        texture->textureFlags |= TEXTURE_ALPHA;
    return version < 8 || ReadOwnName(file, texture);
}
}

T_TEXTURE* LoadTexture(T_RFILE* file, const char* name, uint32_t version)
{
    T_SAVED_TEXTURE saved = {};
    bool            valid = ReadHead(file, version, &saved);
    if (valid)
    {
        // Pixels are read into memory, also for what was a render target.
        saved.init.flags &= ~uint32_t{TEXTURE_RENDER_TARGET};
        LimitLevels(&saved);
        // In 64 bits, as the count comes straight from the file: 1,000,000,000 old cuts would need
        // 12,000,000,000 bytes.
        const uint64_t cutBytes = uint64_t{saved.cutCount} * (version >= 6 ? sizeof(T_TEX_CUT) : OLD_CUT_SIZE);
        // The first comparison keeps the subtraction from going below zero. What the cuts need is
        // set aside, and the pixels have to fit in the rest.
        valid = cutBytes <= BytesLeft(file) && FindPixels(&saved, BytesLeft(file) - cutBytes);
    }
    T_TEXTURE* texture = valid ? NewLooseTexture(&saved.init) : nullptr;
    if (texture)
    {
        // Before ReadBody, which may replace it with the name saved in the file.
        AllocString(&texture->ownName, name);
        if (ReadBody(file, version, saved, texture))
            return texture;
        FreeTexture(texture);
    }
    myprintf(1, "Texture %s is damaged", name);
    return nullptr;
}

T_TEXTURE* LoadTextureFile(const char* path)
{
    T_RFILE* file = ROpen(path, "rhc", RESOURCE_TEXTURE);
    if (!file)
        return nullptr;
    T_TEXTURE* texture = LoadTexture(file, path, ParseResourceHeader(file->data).version);
    RClose(file);
    // OpenAgain looks at this path before it tries the texture's own name.
    if (texture)
        AllocString(&texture->file, path);
    return texture;
}

// --- Writing

cTexturePixels::cTexturePixels(T_TEXTURE* texture)
    : m_texture(texture), m_wasThere(texture->data != nullptr), m_there(m_wasThere || ReadTextureToRaster(texture))
{
}

cTexturePixels::~cTexturePixels()
{
    // Pixels that the texture had before stay. Only those that the constructor read back are
    // freed, and the null makes the texture again one without pixels in memory.
    if (m_wasThere || !m_texture->data)
        return;
    FreeMem(m_texture->data);
    m_texture->data = nullptr;
}

void MakeFolderOf(const char* path)
{
    // The copy serves as a buffer as long as the path, so its folder fits. A path without a folder
    // leaves it empty, and nothing is made.
    std::string folder = path;
    XGetPath(folder.data(), path);
    if (folder[0] && !DirectoryExists(folder.c_str()))
        MakeEntireDirectory(folder.c_str());
}

uint32_t GetTextureFileSize(const T_TEXTURE* texture)
{
    const uint32_t cuts = texture->cuts ? texture->cuts->count : 0;
    return HEAD_SIZE + GetPaletteSize(texture->mode) + texture->dataSize + cuts * uint32_t{sizeof(T_TEX_CUT)} + texture->ownName.size;
}

bool CanSaveTexture(const T_TEXTURE* texture)
{
    // A reader can only work out 1:16 sides for this aspect, as FindPixels does. At last level 8
    // that is 16 by 256; a texture of 100 by 60 is refused unless it has no pixels to save.
    return texture->aspect != ASPECT_ANY_SIZE || !texture->dataSize ||
           (texture->height == 1u << texture->lastLevel && texture->width == texture->height >> -ASPECT_ANY_SIZE);
}

bool SaveTextureWithFlags(T_RFILE* file, const T_TEXTURE* texture, uint32_t flags)
{
    const uint32_t reserved = 0, cuts = texture->cuts ? texture->cuts->count : 0, palette = GetPaletteSize(texture->mode);
    // The order of these fields and of the writes below is what ReadHead and ReadBody expect of
    // version 9. A change here needs a new version there.
    const uint32_t head[] = {flags, texture->firstLevel, texture->lastLevel, uint32_t(texture->aspect), texture->mode};
    const bool     written = WriteStruct(file, head, sizeof(head)) && WriteStruct(file, &texture->scale, sizeof(float)) &&
                         WriteStruct(file, &texture->levelCount, sizeof(uint32_t)) && WriteStruct(file, &reserved, sizeof(reserved)) &&
                         (!palette || WriteStruct(file, texture->palette, palette)) && WriteStruct(file, &cuts, sizeof(cuts)) &&
                         WriteStruct(file, &texture->hotX, sizeof(int16_t)) && WriteStruct(file, &texture->hotY, sizeof(int16_t)) &&
                         WriteStruct(file, texture->data, texture->dataSize) &&
                         (!cuts || WriteStruct(file, texture->cuts->data, cuts * uint32_t{sizeof(T_TEX_CUT)}));
    WriteStrStruct(file, &texture->ownName);
    return written;
}

bool SaveTexture(T_RFILE* file, const T_TEXTURE* texture)
{
    return SaveTextureWithFlags(file, texture, texture->textureFlags);
}

bool SaveTextureFile(T_TEXTURE* texture)
{
    const cTexturePixels pixels(texture);
    // Tested before the file is opened for writing, so a refused texture doesn't touch what is on
    // disk.
    if (!pixels || !CanSaveTexture(texture))
    {
        myprintf(1, "Texture %s can't be saved", texture->name);
        return false;
    }
    MakeFolderOf(texture->name);
    T_RFILE* file = ROpen(texture->name, "wh", RESOURCE_TEXTURE, GetTextureFileSize(texture));
    if (!file)
        return false;
    const bool written = SaveTexture(file, texture);
    RClose(file);
    // Looked at after closing, so that an error while the file is finished counts too.
    return written && ExecFileError == FILE_OK;
}

// --- Reading again

namespace
{
T_TEXTURE* OpenAgain(const T_TEXTURE* texture)
{
    // Without RES_SHARE, since ReloadTexture needs a second record to take the pixels from.
    constexpr uint32_t FLAGS = RES_ACTIVATE | RES_OWN_NAME | RES_ON_CARD;
    t_List*            list = &_PicassoBase->textures;
    const char*        path = texture->file.text ? texture->file.text : texture->ownName.text;
    if (path && PlainFileExists(path))
        return OpenResourceAs<T_TEXTURE>(list, path, FLAGS | RES_FULL_PATH);
    return texture->name && ResourceExists(list, texture->name, 0) ? OpenResourceAs<T_TEXTURE>(list, texture->name, FLAGS) : nullptr;
}
}

T_TEXTURE* ReloadTexture(T_TEXTURE* texture)
{
    constexpr uint32_t TAKEN_FLAGS = TEXTURE_ALPHA | TEXTURE_ALPHA_MASK;

    // Opened before anything is changed: if it fails, the texture stays as it was.
    T_TEXTURE* fresh = OpenAgain(texture);
    if (!fresh)
        return nullptr;
    DeactivateResource(texture);
    // Only the alpha flags follow the file, the others belong to the texture in use. Its cuts, hot
    // spot and names stay too, and so does its address, so pointers to it remain good.
    texture->textureFlags = (texture->textureFlags & ~TAKEN_FLAGS) | (fresh->textureFlags & TAKEN_FLAGS);
    texture->alphaInUse = fresh->alphaInUse;
    texture->width = fresh->width;
    texture->height = fresh->height;
    texture->firstLevel = fresh->firstLevel;
    texture->lastLevel = fresh->lastLevel;
    texture->aspect = fresh->aspect;
    texture->levelCount = fresh->levelCount;
    texture->mode = fresh->mode;
    texture->dataSize = fresh->dataSize;
    texture->cardPool = fresh->cardPool;

    // The new record takes the old pixels with it.
    std::swap(texture->data, fresh->data);
    std::swap(texture->palette, fresh->palette);
    std::swap(texture->card, fresh->card);
    // The card texture came over by the swap and not by activating this record, so the flag is set
    // by hand.
    texture->flags |= RES_ACTIVE;
    // After the swaps this record holds the old pixels, palette and card texture, which go with
    // it.
    RemoveResource(fresh);
    return texture;
}
