// Lookup textures: how bright a highlight is by the angle of its reflexion.
#include <cmath>

#include "exec/core/log.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture_convert.h"
#include "vision/scene/light.h"
#include "vision/scene/material.h"

// Makes the small textures from which highlights are read and shares them by name. The name is
// built from the values that a texture is made for, so a second request for the same values finds
// the first texture and adds a use to it. BuildMaterialLookupTexture chooses the kind by whether
// the material has a bump map and puts the result into the material's shininess slot.
constexpr uint32_t LOOKUP_SIZE = 256;

// One use of the texture of that name, which is made when it is missing.
static T_TEXTURE* OpenLookupTexture(const char* name, uint32_t width, uint32_t height, T_TEXEL_FUNCTION texel, float exponent)
{
    if (auto* texture = static_cast<T_TEXTURE*>(FindNode(_PicassoBase->textures.head, name)))
    {
        ++texture->useCount;
        return texture;
    }
    // The texel functions read the exponent through this address, which is that of a parameter, so
    // it must not be kept beyond the call.
    return CreateProceduralTexture(name, MODE_ARGB_8888, width, height, texel, &exponent);
}

static void StepTexel(T_FCOLOUR* out, void*, float u, float v)
{
    // White is left to the corner where u and v are both below 3 / 255, about 0.012.
    constexpr float edge = 3.0f / 255.0f;
    const float     level = u < edge && v < edge ? 1.0f : 0.0f;
    *out = {level, level, level, 1.0f};
}

// With a bump map the angle comes with v.
static void LightLookupTexel(T_FCOLOUR* out, void* exponent, float u, float v)
{
    *out = {u, u, u, std::pow(v, *static_cast<const float*>(exponent))};
}

// The colour rises evenly with u while alpha holds the highlight: at u = 0.5 and exponent 3, alpha
// is 0.125.
static void SpecLookupTexel(T_FCOLOUR* out, void* exponent, float u, float)
{
    *out = {u, u, u, std::pow(u, *static_cast<const float*>(exponent))};
}

T_TEXTURE* OpenStepTexture(uint32_t size)
{
    return OpenLookupTexture(FormatText("PStep_%02x", size), size, size, StepTexel, 0.0f);
}

void BuildMaterialLookupTexture(T_MATERIAL* material)
{
    // The added 1 keeps the exponent from reaching 0, where the highlight would be equally bright
    // at all angles.
    const float exponent = material->glossiness + 1.0f;
    const bool  hasBump = material->slots[SLOT_BUMP];
    char        name[64];
    // Widths are minimums, so larger numbers just lengthen the name. Shading type 1, specular
    // level 2 and glossiness 9 without a bump map give 1, 2000 and 10000, hence "PSpec_17d02710".
    snprintf(name, sizeof(name), "%s_%01x%03x%03x", hasBump ? "PLight" : "PSpec", unsigned{material->shadingType},
             unsigned{material->specularLevel} * 1000, static_cast<unsigned>(exponent * 1000.0f));
    // Without a bump map one row is enough, as SpecLookupTexel ignores v.
    T_TEXTURE* texture = OpenLookupTexture(name, LOOKUP_SIZE, hasBump ? LOOKUP_SIZE : 1,
                                           hasBump ? LightLookupTexel : SpecLookupTexel, exponent);
    // The old use is given back after the new one was taken. When both are the same texture, its
    // count therefore does not drop to zero in between.
    if (material->slots[SLOT_SHININESS])
        RemoveResource(material->slots[SLOT_SHININESS]);
    material->slots[SLOT_SHININESS] = material->stages[3] = texture;
}
