// Texture banks: ordered sets of pictures, mostly the icons of the interface.
#pragma once

#include <cstdint>

#include "exec/core/table.h"
#include "exec/core/text.h"
#include "exec/resource/resource.h"
#include "picasso/texture/texture.h"

constexpr uint32_t BANK_OWN_HOT_SPOTS = 1;      // each texture keeps its own, else all take the bank's

struct T_TEXTURE_BANK : T_RESOURCE
{
    uint32_t              bankFlags;
    uint32_t              textureFlags;     // given to every texture when the bank is saved
    int16_t               hotX, hotY;       // shared by the textures, pixels
    T_TABLE_OF<T_TEXTURE> textures;         // held by value: adding one moves them all
    STRING                sourceBitmap;     // path of the picture it was cut from
    uint16_t              sourceWidth;      // of that picture
    uint16_t              sourceHeight;
    uint16_t              value;            // these two are kept for the bank's users
    float                 scale;
};

struct T_TEXTURE_BANK_INIT
{
    uint32_t textureCount;
    uint32_t bankFlags;
    uint32_t textureFlags;
    int16_t  hotX, hotY;
    uint16_t value;
    float    scale;             // 0 becomes 1
};

struct BankConversionParams
{
    uint32_t levelsBuilt;
    uint32_t levelsUsed;
    uint32_t mode;
};

void InitTextureBankSystem();
void KillTextureBankSystem();

void       AddTextureToBank(T_TEXTURE_BANK* bank, T_TEXTURE* texture);     // the texture becomes the bank's
void       ReplaceTextureInBank(T_TEXTURE_BANK* bank, T_TEXTURE* texture, uint32_t index);     // as well; behind the last one it is added
T_TEXTURE* SetBankActiveTexture(T_TEXTURE_BANK* bank, uint32_t index);     // the last one when the index is too large
void       DrawImage(T_TEXTURE_BANK* bank, uint32_t index, float x, float y);
void       DrawImageScaled(T_TEXTURE_BANK* bank, uint32_t index, float x, float y, float scale);

// Cuts a picture into equal cells, row by row from the top left. Null when it can't be opened.
T_TEXTURE_BANK* CreateBankFromBitmap(t_List* list, const char* bitmapPath, uint32_t cellWidth, uint32_t cellHeight,
                                     const BankConversionParams* conversion, bool cardOnly);
bool            ReloadBankFromBitmap(T_TEXTURE_BANK* bank, const char* bitmapPath, const BankConversionParams* conversion);

T_TEXTURE_BANK* LoadTextureBank(const char* path);
bool            _SaveTextureBank(T_TEXTURE_BANK* bank);
