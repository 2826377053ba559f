// What the sources of textures and banks share. Only Picasso's own sources include this.
#pragma once

#include <cstdint>

#include "picasso/texture/texture.h"

constexpr uint16_t TEXTURE_FILE_VERSION = 9;

constexpr uint32_t FaceCount(uint32_t textureFlags)
{
    return textureFlags & TEXTURE_CUBE ? 6 : 1;
}

uint32_t   GetPaletteSize(uint32_t mode);               // bytes; 0 for a mode without one
T_TEXTURE* NewLooseTexture(T_TEXTURE_INIT* init);       // in no list
void       DeleteTexture(T_TEXTURE* texture);           // wherever it is, with its name
void       SetTextureSizeCut(T_TEXTURE* texture, const T_TEX_CUT& cut);
void       ResetTextureConversion();

// A texture's pixels in memory while this lives: its own, or read back from the card.
class cTexturePixels
{
public:
    explicit cTexturePixels(T_TEXTURE* texture);
    ~cTexturePixels();
    cTexturePixels(const cTexturePixels&) = delete;
    cTexturePixels& operator=(const cTexturePixels&) = delete;

    explicit operator bool() const { return m_there; }

private:
    T_TEXTURE* m_texture;
    bool       m_wasThere;
    bool       m_there;
};

void     MakeFolderOf(const char* path);                    // of a file about to be written
uint32_t GetTextureFileSize(const T_TEXTURE* texture);      // bytes that SaveTexture writes
bool     CanSaveTexture(const T_TEXTURE* texture);          // files don't tell sides that are no powers of two
bool     SaveTextureWithFlags(T_RFILE* file, const T_TEXTURE* texture, uint32_t flags);
