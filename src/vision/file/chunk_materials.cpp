// The chunks of materials: colours, percentages and texture maps.
#include <algorithm>
#include <cmath>

#include "vision/file/scene_chunks.h"
#include "vision/file/scene_loader.h"

// Builds one material from the chunks nested in its own. StartMaterial creates the item and resets
// what the loader remembers, and the table at the end routes the tags to handlers. Chunks for
// colours, percentages and maps leave a pointer or a slot in the loader, and a value chunk nested
// inside them writes through it, so a selection has to come before its value. FinishMaterial hands
// the result to FinishSceneMaterial and drops the pointers.
static void StartMaterial(T_SCENE_LOADER& loader, cByteReader&)
{
    // A placeholder name until ReadName sets another. Without an item the nested chunks are still
    // walked, but OfMaterial drops them and the value chunks find no target.
    loader.material = static_cast<T_MATERIAL*>(CreateSceneItem(&loader.scene->materials, "dum"));
    loader.maps = {};
    // A map name or tiling that comes before any map chunk lands in the diffuse slot.
    loader.slot = SLOT_DIFFUSE;
    loader.percent = {};
    loader.colour = nullptr;
    if (!loader.material)
        return;
    SetDefaultMaterialParams(loader.material);
    loader.material->mode |= VT_CULLED;
    loader.material->opacity = 0;       // holds the transparency until the material is complete
}

static void FinishMaterial(T_SCENE_LOADER& loader)
{
    if (loader.material)
        FinishSceneMaterial(loader);
    loader.material = nullptr;
    // Both selections may point into the finished material. Left set, they would let a colour or
    // percentage chunk met later, outside any material, write into it.
    loader.percent = {};
    loader.colour = nullptr;
}

// Chunks of a material that stand elsewhere say nothing.
template <void (*Read)(T_SCENE_LOADER&, T_MATERIAL*, cByteReader&)>
static void OfMaterial(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    if (loader.material)
        Read(loader, loader.material, chunk);
}

static void ReadName(T_SCENE_LOADER&, T_MATERIAL* material, cByteReader& chunk)
{
    // Text that is too long or has no terminator spoils the reader, and the material then keeps
    // the name it had.
    if (const std::string name = ReadChunkText(chunk); chunk.Good())
        SetResourceName(material, name.c_str());
}

// --- Values that a chunk inside brings

template <T_FCOLOUR T_MATERIAL::*Colour>
static void SelectColour(T_SCENE_LOADER& loader, T_MATERIAL* material, cByteReader&)
{
    // The selection survives the reading of a value, so when a colour holds both a float and a
    // byte chunk, the last one wins.
    loader.colour = &(material->*Colour);
}

template <uint8_t T_MATERIAL::*Value>
static void SelectScaled(T_SCENE_LOADER& loader, T_MATERIAL* material, cByteReader&)
{
    // One member is named and the others are left empty, which is how ReadPercent tells the kinds
    // of target apart.
    loader.percent = {.scaled = &(material->*Value)};
}

static void SelectSpecularLevel(T_SCENE_LOADER& loader, T_MATERIAL* material, cByteReader&)
{
    // Kept as a plain percentage in a word, so levels above 100 are not cut.
    loader.percent = {.word = &material->specularLevel};
}

static void SelectFalloff(T_SCENE_LOADER& loader, T_MATERIAL* material, cByteReader&)
{
    loader.percent = {.byte = &material->transparencyFalloff};
}

static void SelectReflexionBlur(T_SCENE_LOADER& loader, T_MATERIAL* material, cByteReader&)
{
    // Shares its field with ReadMipBias for the reflexion slot; whichever chunk comes later wins.
    loader.percent = {.number = &material->mipBiases[SLOT_REFLEXION]};
}

T_FCOLOUR ReadChunkColour(cByteReader& chunk)
{
    // The comparison is false for NaN, which becomes 0 as negative values do, while infinity
    // becomes 1. The reader's state is left for the caller to check.
    const auto part = [&chunk]
    {
        const auto value = chunk.Read<float>();
        return value > 0.0f ? std::min(value, 1.0f) : 0.0f;
    };
    // Declarators of one declaration run from left to right. As arguments of a function call the
    // three reads could run in any order and mix up the channels.
    const float r = part(), g = part(), b = part();
    return {r, g, b, 1.0f};
}

static void ReadColourFloats(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    // Read into a local first, so that a chunk that is too short leaves the old colour in place.
    const T_FCOLOUR colour = ReadChunkColour(chunk);
    if (loader.colour && chunk.Good())
        *loader.colour = colour;
}

static void ReadColourBytes(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    constexpr float unit = 1.0f / 255.0f;
    const auto r = chunk.Read<uint8_t>(), g = chunk.Read<uint8_t>(), b = chunk.Read<uint8_t>();
    if (loader.colour && chunk.Good())
        *loader.colour = {r * unit, g * unit, b * unit, 1.0f};
}

// The kind of target decides the form: 50 is stored as 50 in a byte, word or number, but as 50 *
// 255 / 100 = 127 in a scaled one, where anything above 100 counts as 100.
static void ReadPercent(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    const auto             percent = chunk.Read<uint16_t>();
    const T_PERCENT_TARGET target = loader.percent;
    // One selection serves one value; a second percentage without a new selection is ignored.
    loader.percent = {};
    if (target.byte)
        *target.byte = static_cast<uint8_t>(percent);
    else if (target.word)
        *target.word = percent;
    else if (target.scaled)
        *target.scaled = static_cast<uint8_t>(std::min<uint32_t>(percent, 100) * 255 / 100);
    else if (target.number)
        *target.number = percent;
}

static void ReadPercentFloat(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    const auto percent = chunk.Read<float>();
    // Only scaled targets take floats, and NaN or a negative value fails the test. 12.5 gives
    // 31.875 and is stored as 31. Unlike ReadPercent this keeps the selection.
    if (loader.percent.scaled && percent >= 0.0f)
        *loader.percent.scaled = static_cast<uint8_t>(std::min(percent, 100.0f) * 255.0f / 100.0f);
}

// --- Switches

template <uint32_t Add, uint32_t Remove>
static void SetMode(T_SCENE_LOADER&, T_MATERIAL* material, cByteReader&)
{
    // Bits are removed before others are added. The two-sided chunk uses this to take away the
    // VT_CULLED that StartMaterial sets.
    material->mode = (material->mode & ~Remove) | Add;
}

static void SetAdditive(T_SCENE_LOADER&, T_MATERIAL* material, cByteReader&)
{
    material->mode |= VT_ADD;
    material->additive = 1;
}

static void ReadWireSize(T_SCENE_LOADER&, T_MATERIAL* material, cByteReader& chunk)
{
    const auto size = chunk.Read<float>();
    // Written as a negation so that NaN is refused too; the range keeps the cast to a byte valid.
    if (!(size >= 0.0f && size <= 255.0f))
        return;
    material->lineWidth = static_cast<uint8_t>(size);
    // The bias is one less than the width, with a width of 0 treated as 1: a size of 3.7 gives
    // width 3 and bias 2, a size of 0.5 gives width 0 and bias 0.
    material->zBias = static_cast<uint8_t>(std::max(material->lineWidth, uint8_t{1}) - 1);
}

static void ReadShading(T_SCENE_LOADER&, T_MATERIAL* material, cByteReader& chunk)
{
    material->shadingType = static_cast<uint8_t>(chunk.Read<uint16_t>());
}

// --- Texture maps

template <uint32_t Slot>
static void SelectMap(T_SCENE_LOADER& loader, T_MATERIAL* material, cByteReader&)
{
    // From here on names, tilings and blurs go to this slot, and the next percentage becomes its
    // amount, unscaled.
    loader.slot = Slot;
    loader.percent = {.byte = &material->amounts[Slot]};
    material->loadedSlots |= 1u << Slot;
}

// A mask's picture replaces that of the map before it.
template <uint32_t Slot>
static void SelectMask(T_SCENE_LOADER&, T_MATERIAL* material, cByteReader&)
{
    // The current slot is left alone, so a name inside the mask goes to whichever map was selected
    // last.
    material->loadedSlots |= 1u << Slot;
}

static void ReadBumpAmount(T_SCENE_LOADER&, T_MATERIAL* material, cByteReader& chunk)
{
    // Stored with BUMP_AMOUNT_NONE as its zero point; only the low eight bits of the sum are kept.
    material->amounts[SLOT_BUMP] = static_cast<uint8_t>(chunk.Read<uint16_t>() + BUMP_AMOUNT_NONE);
}

static void ReadMapName(T_SCENE_LOADER& loader, T_MATERIAL*, cByteReader& chunk)
{
    loader.maps[loader.slot].name = ReadChunkText(chunk);
}

static void ReadTiling(T_SCENE_LOADER& loader, T_MATERIAL*, cByteReader& chunk)
{
    loader.maps[loader.slot].tiling = chunk.Read<uint16_t>();
}

static void ReadMipBias(T_SCENE_LOADER& loader, T_MATERIAL* material, cByteReader& chunk)
{
    material->mipBiases[loader.slot] = chunk.Read<float>();
}

template <float T_MATERIAL::*Value>
static void ReadMapping(T_SCENE_LOADER&, T_MATERIAL* material, cByteReader& chunk)
{
    // These fields belong to the material and not to a slot, so with several maps the last finite
    // value wins.
    if (const auto value = chunk.Read<float>(); std::isfinite(value))
        material->*Value = value;
}

// The fields are the tag, the handler, whether chunks are nested inside, and what runs after
// those. A selecting chunk needs the true, or the value inside it would never be reached. The
// plain value chunks go without OfMaterial because lights use them as well.
static constexpr T_CHUNK_RULE rules[] = {
    {CHUNK_MATERIAL, StartMaterial, true, FinishMaterial},
    {CHUNK_MATERIAL_NAME, OfMaterial<ReadName>},
    {CHUNK_AMBIENT, OfMaterial<SelectColour<&T_MATERIAL::ambient>>, true},
    {CHUNK_DIFFUSE, OfMaterial<SelectColour<&T_MATERIAL::diffuse>>, true},
    {CHUNK_SPECULAR, OfMaterial<SelectColour<&T_MATERIAL::specular>>, true},
    {CHUNK_GLOSSINESS, OfMaterial<SelectScaled<&T_MATERIAL::glossiness>>, true},
    {CHUNK_TRANSPARENCY, OfMaterial<SelectScaled<&T_MATERIAL::opacity>>, true},     // turned round when the material is complete
    {CHUNK_SELF_ILLUM, OfMaterial<SelectScaled<&T_MATERIAL::selfIllumination>>, true},
    {CHUNK_SPECULAR_LEVEL, OfMaterial<SelectSpecularLevel>, true},
    {CHUNK_FALLOFF, OfMaterial<SelectFalloff>, true},
    {CHUNK_REFLEXION_BLUR, OfMaterial<SelectReflexionBlur>, true},
    {CHUNK_COLOUR_FLOATS, ReadColourFloats},
    {CHUNK_COLOUR_BYTES, ReadColourBytes},
    {CHUNK_PERCENT, ReadPercent},
    {CHUNK_PERCENT_FLOAT, ReadPercentFloat},
    {CHUNK_TWO_SIDED, OfMaterial<SetMode<0, VT_CULLED>>},
    {CHUNK_WIRE_FRAME, OfMaterial<SetMode<VT_WIRE_FRAME, 0>>},
    {CHUNK_FALL_IN, OfMaterial<SetMode<VT_FALL_IN, 0>>},
    {CHUNK_ADDITIVE, OfMaterial<SetAdditive>},
    {CHUNK_WIRE_SIZE, OfMaterial<ReadWireSize>},
    {CHUNK_SHADING, OfMaterial<ReadShading>},
    {CHUNK_DIFFUSE_MAP, OfMaterial<SelectMap<SLOT_DIFFUSE>>, true},
    {CHUNK_SPECULAR_MAP, OfMaterial<SelectMap<SLOT_SPECULAR>>, true},
    {CHUNK_OPACITY_MAP, OfMaterial<SelectMap<SLOT_OPACITY>>, true},
    {CHUNK_SHININESS_MAP, OfMaterial<SelectMap<SLOT_SHININESS>>, true},
    {CHUNK_BUMP_MAP, OfMaterial<SelectMap<SLOT_BUMP>>, true},
    {CHUNK_REFLEXION_MAP, OfMaterial<SelectMap<SLOT_REFLEXION>>, true},
    {CHUNK_DIFFUSE_MASK, OfMaterial<SelectMask<SLOT_DIFFUSE>>, true},
    {CHUNK_SPECULAR_MASK, OfMaterial<SelectMask<SLOT_SPECULAR>>, true},
    {CHUNK_OPACITY_MASK, OfMaterial<SelectMask<SLOT_OPACITY>>, true},
    {CHUNK_SHININESS_MASK, OfMaterial<SelectMask<SLOT_SHININESS>>, true},
    {CHUNK_BUMP_MASK, OfMaterial<SelectMask<SLOT_BUMP>>, true},
    {CHUNK_REFLEXION_MASK, OfMaterial<SelectMask<SLOT_REFLEXION>>, true},
    {CHUNK_BUMP_AMOUNT, OfMaterial<ReadBumpAmount>},
    {CHUNK_MAP_NAME, OfMaterial<ReadMapName>},
    {CHUNK_MAP_TILING, OfMaterial<ReadTiling>},
    {CHUNK_MAP_BLUR, OfMaterial<ReadMipBias>},
    {CHUNK_MAP_BLUR_2, OfMaterial<ReadMipBias>},
    {CHUNK_U_SCALE, OfMaterial<ReadMapping<&T_MATERIAL::uScale>>},
    {CHUNK_V_SCALE, OfMaterial<ReadMapping<&T_MATERIAL::vScale>>},
    {CHUNK_U_OFFSET, OfMaterial<ReadMapping<&T_MATERIAL::uOffset>>},
    {CHUNK_V_OFFSET, OfMaterial<ReadMapping<&T_MATERIAL::vOffset>>},
    {CHUNK_MAP_ANGLE, OfMaterial<ReadMapping<&T_MATERIAL::angle>>},
};
constinit const std::span<const T_CHUNK_RULE> MaterialChunks = rules;
