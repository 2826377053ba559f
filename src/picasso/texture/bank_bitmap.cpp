// Texture banks cut from a picture.
#include <algorithm>
#include <cmath>
#include <string>

#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "picasso/card_options.h"
#include "picasso/images/bitmap.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/convert.h"
#include "picasso/raster/raster_internal.h"
#include "picasso/texture/bank_internal.h"
#include "picasso/texture/texture_convert.h"
#include "picasso/texture/texture_internal.h"

namespace
{
// Cuts one cell, converts it and adds it to the bank. The bank gains a texture only when each of
// these steps succeeds and the texture could be activated.
void AddCell(T_TEXTURE_BANK* bank, T_RASTER* picture, const T_RPOS& place, const BankConversionParams& conversion, uint32_t flags)
{
    T_SCRATCH_RASTER cell;
    if (!AllocRaster(&cell, MODE_ARGB_8888, uint32_t(place.w), uint32_t(place.h)))
        return;
    BlitRaster(picture, &cell, &place, false);

    // Each conversion may change the settings.
    SetTextureConversionFormat(conversion.mode);
    SetTextureConversionMipLevels(conversion.levelsBuilt, conversion.levelsUsed);
    T_TEXTURE* texture = CreateTextureFromRaster(&cell, bank->name, flags);
    if (!texture)
        return;
    FreeString(&texture->ownName);
    if (texture->width > place.w || texture->height > place.h)      // padded: only this cut still knows the cell
    {
        // A cell of 24 by 24 pixels padded to 32 by 32 gets u1 and v1 of 24 / 32 = 0.75. FitCells
        // multiplies them by 32 again to find the 24.
        const T_TEX_CUT used = {.u1 = float(place.w) / texture->width, .v1 = float(place.h) / texture->height};
        AddCutPosToTexture(texture, &used);
    }
    if (ActivateResource(texture))
        AddTextureToBank(bank, texture);
}

T_TEXTURE_BANK* CreateEmptyBank(t_List* list, const char* name)
{
    // All zero: no textures yet, the hot spot at 0, 0 shared by all, and a scale of 0 that becomes
    // 1.
    const T_TEXTURE_BANK_INIT init = {};
    auto* bank = static_cast<T_TEXTURE_BANK*>(CreateResource(list, name, &init, RES_OWN_NAME | RES_ON_CARD));
    if (!bank)
        ENGINE_FAULT("The bank could not be created.");
    return bank;
}
}

T_TEXTURE_BANK* CreateBankFromBitmap(t_List* list, const char* bitmapPath, uint32_t cellWidth, uint32_t cellHeight,
                                     const BankConversionParams* conversion, bool cardOnly)
{
    auto* bitmap = OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, bitmapPath, RES_FULL_PATH);
    // A cell without width or height would keep the loops below from ever advancing. As the bitmap
    // may be open by then, it has to be given back.
    if (!bitmap || !cellWidth || !cellHeight)
    {
        if (bitmap)
            RemoveResource(bitmap);
        ENGINE_FAULT("The bitmap could not be opened.");
        return nullptr;
    }

    T_RASTER* picture = &bitmap->raster;
    // Converted once for all cells, since AddCell copies from it into rasters of this mode.
    ConvertRaster(picture, nullptr, MODE_ARGB_8888);
    T_TEXTURE_BANK* bank = CreateEmptyBank(list, bitmapPath);
    if (bank)
    {
        AllocString(&bank->sourceBitmap, bitmapPath);
        // FitCells compares a later picture with this size to scale the cells.
        bank->sourceWidth = picture->width;
        bank->sourceHeight = picture->height;
        SetTextureConversionScale(1.0f);
        uint32_t flags = CREATE_TEXTURE_RESOURCE | CREATE_TEXTURE_ALPHA;
        if (cardOnly)
            flags |= CREATE_TEXTURE_CARD_ONLY;
        // Only whole cells are cut: a picture 100 pixels wide gives three cells of 32, and the
        // last 4 columns are left out. A picture smaller than one cell gives a bank without
        // textures.
        for (uint32_t y = 0; y + cellHeight <= picture->height; y += cellHeight)
        {
            for (uint32_t x = 0; x + cellWidth <= picture->width; x += cellWidth)
                AddCell(bank, picture, {int16_t(x), int16_t(y), int16_t(cellWidth), int16_t(cellHeight)}, *conversion, flags);
        }
    }
    RemoveResource(bitmap);
    return bank;
}

// --- Again, when the picture has changed

namespace
{
struct T_CELLS
{
    uint32_t             width, height;         // pixels
    BankConversionParams conversion;
};

// Cells grow and shrink with the picture, and so do their levels.
T_CELLS FitCells(const T_TEXTURE_BANK* bank, const T_RASTER* picture, const BankConversionParams& conversion)
{
    // The first texture stands for all of them, so the bank must not be empty.
    const T_TEXTURE& first = bank->textures[0];
    T_CELLS          cells = {first.width, first.height, conversion};
    if (first.cuts && first.cuts->count == 1)        // that of a padded cell; several are the frames of a sheet
    {
        const T_TEX_CUT& used = (*first.cuts)[0];
        // Adding a half rounds to the nearest pixel, as a product just below 24 would otherwise be
        // cut to 23.
        cells.width = uint32_t(used.u1 * first.width + 0.5f);
        cells.height = uint32_t(used.v1 * first.height + 0.5f);
    }
    if (!bank->sourceWidth || !bank->sourceHeight || (picture->width == bank->sourceWidth && picture->height == bank->sourceHeight))
        return cells;
    // Multiplied before it is divided, to keep the fraction: 32 * 384 / 256 is 48, while 384 / 256
    // alone would already be cut to 1.
    cells.width = cells.width * picture->width / bank->sourceWidth;
    cells.height = cells.height * picture->height / bank->sourceHeight;
    const uint32_t last = GetPowerOfTwoExponent(std::max(cells.width, cells.height));
    // With a last level of 6 and a first level of 2, this builds 6 + 1 - 2 = 5 levels. The minimum
    // keeps the unsigned difference from wrapping, so at least one level is built.
    cells.conversion.levelsBuilt = last + 1 - std::min(first.firstLevel, last);
    return cells;
}

void KeepHotSpots(const T_TEXTURE_BANK* old, T_TEXTURE_BANK* fresh)
{
    const auto& from = old->textures;
    const auto& to   = fresh->textures;
    // Textures are matched by index alone. Those beyond the shorter bank keep the hot spots they
    // were made with.
    for (uint32_t i = 0; i < std::min(old->textures.count, fresh->textures.count); ++i)
    {
        to[i].hotX = from[i].hotX;
        to[i].hotY = from[i].hotY;
    }
}
}

bool ReloadBankFromBitmap(T_TEXTURE_BANK* bank, const char* bitmapPath, const BankConversionParams* conversion)
{
    // FitCells needs a first texture to measure, so an empty bank can't be reloaded.
    auto* bitmap = bank->textures.count ? OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, bitmapPath, RES_FULL_PATH) : nullptr;
    if (!bitmap)
        return false;
    const T_CELLS     cells = FitCells(bank, &bitmap->raster, *conversion);
    const std::string path = bitmapPath;        // may be the bank's own, which goes
    RemoveResource(bitmap);

    // The new bank is built completely beside the old one, which stays as it was if anything fails
    // up to here.
    T_TEXTURE_BANK* fresh = CreateBankFromBitmap(&_PicassoBase->textureBanks, path.c_str(), cells.width, cells.height, &cells.conversion,
                                                 (bank->flags & RES_CARD_ONLY) != 0);
    if (!fresh)
        return false;
    if (!fresh->textures.count)
    {
        RemoveResource(fresh);
        return false;
    }
    // Must come before FreeBankTextures, as the old hot spots are read from the textures it frees.
    if (bank->bankFlags & BANK_OWN_HOT_SPOTS)
        KeepHotSpots(bank, fresh);
    FreeBankTextures(bank);
    // The bank itself stays where it is, so pointers to it remain good, but pointers to its former
    // textures don't. The swap hands the old path to the new bank, whose removal then frees it.
    std::swap(bank->textures, fresh->textures);
    std::swap(bank->sourceBitmap, fresh->sourceBitmap);
    bank->sourceWidth = fresh->sourceWidth;
    bank->sourceHeight = fresh->sourceHeight;
    RemoveResource(fresh);
    return true;
}
