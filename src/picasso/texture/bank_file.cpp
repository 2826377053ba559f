// Texture bank files.
#include <algorithm>
#include <iterator>
#include <memory>
#include <vector>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource_file.h"
#include "picasso/texture/bank_internal.h"
#include "picasso/texture/texture_internal.h"

namespace
{
constexpr char     TEXTURE_NAME[] = "bt";       // of all textures in banks
constexpr uint32_t MARKER = 0xFFFFFFFF;
constexpr uint32_t SMALLEST_TEXTURE = 32;       // bytes of the shortest texture that a bank can hold
// The marker, the bank's flags and the number of textures, 4 bytes each.
constexpr uint32_t HEAD_SIZE = 12;
constexpr uint32_t TAIL_SIZE = 18;              // without the text of the source path

// A bank's file doesn't tell the version of the textures inside it, so the table does: a bank of
// version 10 holds textures of version 9. Versions that aren't listed, such as 5, are refused.
struct T_BANK_VERSION
{
    uint16_t bank;
    uint16_t texture;
};
constexpr T_BANK_VERSION VERSIONS[] = {{3, 4}, {4, 5}, {8, 8}, {9, 9}, {10, 9}, {11, 9}, {12, 9}};

// Values are read as they lie in memory, so changing the type of a field that passes through here
// or Write changes the file format.
template <class T>
bool Read(T_RFILE* file, T* value)
{
    return ReadStruct(file, value, sizeof(T));
}

template <class T>
bool Write(T_RFILE* file, const T& value)
{
    return WriteStruct(file, &value, sizeof(T));
}

// --- Reading

bool ReadTextures(T_RFILE* file, uint32_t count, uint32_t version, T_TEXTURE_BANK* bank)
{
    for (; count; --count)
    {
        T_TEXTURE* texture = LoadTexture(file, TEXTURE_NAME, version);
        // The textures added so far go with the bank, which ReadBank frees.
        if (!texture)
            return false;
        texture->name = TEXTURE_NAME;
        if (bank->textures.count == 0)      // the file has the bank's flags only in its textures
            bank->textureFlags = texture->textureFlags;
        AddTextureToBank(bank, texture);
    }
    return true;
}

// Later versions only append fields, so an older file simply ends sooner: version 9 after the hot
// spot, version 11 after the source size. Fields that the file lacks keep what InitTextureBank
// gave them.
bool ReadTail(T_RFILE* file, uint32_t version, T_TEXTURE_BANK* bank)
{
    bool read = Read(file, &bank->hotX) && Read(file, &bank->hotY);
    if (version >= 10)
        read = read && ReadStrStruct(file, &bank->sourceBitmap);
    if (version >= 11)
        read = read && Read(file, &bank->sourceWidth) && Read(file, &bank->sourceHeight);
    if (version >= 12)
        read = read && Read(file, &bank->value) && Read(file, &bank->scale);
    return read;
}

struct T_BANK_DELETER
{
    void operator()(T_TEXTURE_BANK* bank) const { FreeTextureBank(bank); }
};

// Null for a damaged file: a bank is there as a whole or not at all.
T_TEXTURE_BANK* ReadBank(T_RFILE* file, uint16_t version)
{
    const auto* known = std::find_if(std::begin(VERSIONS), std::end(VERSIONS),
                                     [=](const T_BANK_VERSION& entry) { return entry.bank == version; });
    uint32_t            marker;
    T_TEXTURE_BANK_INIT init = {};
    // The marker is only read past. The count is held against the bytes left before anything is
    // allocated: with 3200 left, no more than 100 textures can follow.
    if (known == std::end(VERSIONS) || !Read(file, &marker) || !Read(file, &init.bankFlags) || !Read(file, &init.textureCount) ||
        init.textureCount > BytesLeft(file) / SMALLEST_TEXTURE)
        return nullptr;
    std::unique_ptr<T_TEXTURE_BANK, T_BANK_DELETER> bank(AllocRecord<T_TEXTURE_BANK>());
    if (!bank)
        return nullptr;
    // The texture flags are still zero here, and ReadTextures fills them in from the first
    // texture.
    InitTextureBank(bank.get(), &init);
    const bool isWhole = ReadTextures(file, init.textureCount, known->texture, bank.get()) && ReadTail(file, version, bank.get());
    return isWhole ? bank.release() : nullptr;
}
}

T_TEXTURE_BANK* LoadTextureBank(const char* path)
{
    T_RFILE* file = ROpen(path, "rhc", RESOURCE_TEXTURE_BANK);
    if (!file)
        return nullptr;
    // The version comes from the header of the resource, ahead of what ReadBank reads.
    const uint16_t  version = ParseResourceHeader(file->data).version;
    T_TEXTURE_BANK* bank = ReadBank(file, version);
    RClose(file);
    // Files before version 10 have no source path, so the path of the bank's file takes its place.
    if (!bank)
        myprintf(1, "Texture bank %s is damaged", path);
    else if (version < 10)
        AllocString(&bank->sourceBitmap, path);
    return bank;
}

// --- Writing

namespace
{
// The flags that the file gets: the bank's, but what its pixels are is the texture's own.
uint32_t SavedFlags(const T_TEXTURE_BANK* bank, const T_TEXTURE& texture)
{
    // After loading, the bank's flags are those of its first texture and may include the cube
    // flag. Masking it keeps a leading cube from marking the flat textures behind it as cubes.
    return (bank->textureFlags & ~uint32_t{TEXTURE_CUBE}) | (texture.textureFlags & TEXTURE_CUBE);
}

bool WriteBank(T_RFILE* file, const T_TEXTURE_BANK* bank)
{
    // The order has to match ReadBank, ReadTextures and ReadTail, with all fields of the newest
    // version.
    bool written = Write(file, MARKER) && Write(file, bank->bankFlags) && Write(file, bank->textures.count);
    for (const T_TEXTURE& texture : bank->textures)
        written = written && SaveTextureWithFlags(file, &texture, SavedFlags(bank, texture));
    written = written && Write(file, bank->hotX) && Write(file, bank->hotY);
    WriteStrStruct(file, &bank->sourceBitmap);
    return written && Write(file, bank->sourceWidth) && Write(file, bank->sourceHeight) && Write(file, bank->value) &&
           Write(file, bank->scale);
}
}

bool _SaveTextureBank(T_TEXTURE_BANK* bank)
{
    // These have to live until WriteBank is done, as it saves the pixels they provide.
    std::vector<std::unique_ptr<cTexturePixels>> pixels;
    uint32_t                                     size = HEAD_SIZE + TAIL_SIZE + bank->sourceBitmap.size;
    for (T_TEXTURE& texture : bank->textures)
    {
        pixels.push_back(std::make_unique<cTexturePixels>(&texture));
        // All textures are checked before the file is opened, so a bank that can't be saved leaves
        // an existing file alone.
        if (!*pixels.back() || !CanSaveTexture(&texture))
        {
            myprintf(0, "_SaveTextureBank: No pixels for saving %s", bank->name);
            return false;
        }
        size += GetTextureFileSize(&texture);
    }

    MakeFolderOf(bank->name);
    T_RFILE* file = ROpen(bank->name, "wh", RESOURCE_TEXTURE_BANK, size);
    bool     written = file && WriteBank(file, bank);
    if (file)
        RClose(file);
    // Looked at after RClose, so that an error set while closing counts too.
    written = written && ExecFileError == FILE_OK;
    if (!written)
        myprintf(0, "_SaveTextureBank: Could not open file for saving %s", bank->name);
    return written;
}
