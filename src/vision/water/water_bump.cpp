// The water's bump map: the same waves, frozen in a texture.
#include <algorithm>

#include "exec/core/text.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/normal_map.h"
#include "picasso/raster/raster.h"
#include "picasso/texture/texture_convert.h"
#include "vision/scene/material.h"
#include "vision/water/water_record.h"

// The heights as shades of grey, from the lowest point to the highest. Flat water is black.
static void DrawHeights(const T_WAVE_SPECTRUM* waves, T_RASTER* raster)
{
    const size_t count = size_t{waves->columns} * waves->rows;
    float lowest = 0.0f;
    for (size_t i = 0; i < count; ++i)
        lowest = std::min(lowest, waves->heights[i].real);
    const float range = GetWaveHeightRange(waves);
    const float scale = range > 0.0f ? 255.0f / range : 0.0f;
    for (size_t i = 0; i < count; ++i)
    {
        const auto shade = static_cast<uint8_t>((waves->heights[i].real - lowest) * scale);
        uint8_t*   pixel = raster->data + 4 * i;
        pixel[0] = pixel[1] = pixel[2] = shade;
        pixel[3] = 0;
    }
}

// Old programs light by colours that hold whole normals, unless something is mirrored.
static uint32_t ChooseBumpMode(const T_MATERIAL* material)
{
    return _PicassoBase->shaderLevel >= 2 || material->slots[SLOT_REFLEXION] ? MODE_V8U8 : MODE_AXYZ_8888;
}

static T_TEXTURE* BuildWaterBumpTexture(const T_WAVE_SETTINGS& settings, uint32_t mode)
{
    constexpr uint32_t power = 8, levels = 8;
    constexpr int32_t  seed = 0x1234;           // the texture is finer than the surface: it needn't show the same waves
    constexpr float    steepness = 0.03f;       // for each m/s of wind
    T_WAVE_SPECTRUM* waves = NewWaveSpectrum(settings);
    SetWaveResolution(waves, power, power);
    SeedWaves(waves, seed);
    AnimateWaves(waves, 0.0);

    T_RASTER raster;
    InitRaster(&raster);
    AllocRaster(&raster, MODE_ARGB_8888, waves->columns, waves->rows);
    DrawHeights(waves, &raster);
    KillWaveSpectrum(waves);

    const T_TEXTURE_CONVERSION before = TextureConversion;
    TextureConversion.wrapFlags = NORMAL_MAP_WRAP_X | NORMAL_MAP_WRAP_Y;
    SetTextureConversionFormat(mode);
    SetTextureConversionMipLevel(levels);
    SetTextureConversionScale(std::min(1.0f, SpeedOf(settings.wind) * steepness));
    T_TEXTURE* texture = CreateTextureFromRaster(&raster, "WaterBump",
                                                 CREATE_TEXTURE_RESOURCE | CREATE_TEXTURE_FIT | CREATE_TEXTURE_CARD_ONLY);
    TextureConversion = before;
    FreeRaster(&raster);
    if (!texture)
        return nullptr;
    texture->addressU = texture->addressV = ADDRESS_WRAP;
    ActivateResource(texture);
    return texture;
}

void RebuildWaterBump(T_WATER* water)
{
    constexpr float amountForWind = 0.4f;       // percent for each m/s
    if (!water->material || !water->material->slots[SLOT_BUMP])
        return;
    const std::string source = TextOf(water->material->slots[SLOT_BUMP]->ownName);
    ReleaseMaterialTexture(water->material, SLOT_BUMP);
    const T_WAVE_SETTINGS& settings = water->waves->settings;
    T_TEXTURE*             bump = BuildWaterBumpTexture(settings, ChooseBumpMode(water->material));
    if (bump)
        AllocString(&bump->ownName, source.c_str());        // a saved scene has the map that lay here
    SetMaterialTextureAndMode(water->material, bump, SLOT_BUMP);
    water->material->amounts[SLOT_BUMP] = static_cast<uint8_t>(std::min(BUMP_AMOUNT_NONE + SpeedOf(settings.wind) * amountForWind, 255.0f));
}
