// Materials as resources, and their simple changes.
#include "vision/scene/material.h"

#include <cstring>

#include "exec/memory/memory.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/bank.h"
#include "vision/render/vision_program.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"

// Keeps materials as a resource type and makes new ones by copying a template: another material, a
// local record or the static default. A copy takes the fields behind the resource header and then
// has its derived colours and stages worked out again. Texture pointers are copied as they are, so
// DuplicateMaterial adds the uses that FreeMaterial later gives back. InitMaterials fills the
// default and has to run before a material is created without a template.
constexpr uint32_t AMBIENT_COLOUR   = 0xFF404040;
constexpr uint32_t DIFFUSE_COLOUR   = 0xFFA0A0A0;
constexpr uint8_t  USUAL_GLOSSINESS = 100;
constexpr uint8_t  WHOLE_AMOUNT     = 100;

static T_MATERIAL defaultMaterial;

T_MATERIAL* GetDefaultMaterial()
{
    return &defaultMaterial;
}

// All fields behind the resource header.
static void CopyMaterialFields(T_MATERIAL* to, const T_MATERIAL* from)
{
    // The header holds what makes the record a resource of its own, its name included. Leaving it
    // out lets the target keep its name.
    constexpr size_t header = sizeof(T_RESOURCE);
    memcpy(reinterpret_cast<uint8_t*>(to) + header, reinterpret_cast<const uint8_t*>(from) + header, sizeof(T_MATERIAL) - header);
}

void SetDefaultMaterialParams(T_MATERIAL* material)
{
    static const T_MATERIAL cleared = {};
    // This drops slots and bank without giving back their uses, so a material that holds textures
    // has to release them beforehand.
    CopyMaterialFields(material, &cleared);
    material->mode = VT_FALL_IN | VT_GOURAUD | VT_CULLED;
    IntToFColour(AMBIENT_COLOUR, &material->ambient);
    IntToFColour(DIFFUSE_COLOUR, &material->diffuse);
    IntToFColour(COLOUR_WHITE, &material->specular);
    material->glossiness = USUAL_GLOSSINESS;
    material->opacity = 255;
    material->uScale = material->vScale = 1.0f;
    material->mixFactor = 1.0f;
    // For the bump slot 100 is BUMP_AMOUNT_NONE, so this also means a bump of strength 0.
    memset(material->amounts, WHOLE_AMOUNT, sizeof(material->amounts));
    // Comes after the fields above, since opacity and the mix factor are copied into the alphas of
    // the colours.
    CalcMaterialColours(material);
    UpdateMaterialStages(material);
}

// Clears the resource header too, so it is meant for records outside a list, such as the static
// default or a local template.
void InitMaterialRecord(T_MATERIAL* material)
{
    *material = {};
    SetDefaultMaterialParams(material);
}

// --- The resource type

static void FreeMaterial(T_MATERIAL* material)
{
    // The default is static storage and cannot go through FreeMem.
    if (material == &defaultMaterial)
        return;
    if (material->bank)
    {
        // With a bank the Diffuse texture is counted through the bank. Emptying the slot keeps the
        // loop below from giving back a use that the material does not hold.
        material->slots[SLOT_DIFFUSE] = nullptr;
        RemoveResource(material->bank);
    }
    for (T_TEXTURE* texture : material->slots)
        if (texture)
            RemoveResource(texture);
    FreeMem(material);
}

static uintptr_t MaterialHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<T_MATERIAL>());
    case HANDLER_INIT:
    {
        auto*       material = reinterpret_cast<T_MATERIAL*>(args->object);
        const auto* from = reinterpret_cast<const T_MATERIAL*>(args->value);
        // Without a template the default is copied. Slot pointers arrive without uses of their
        // own; adding them is up to the caller.
        CopyMaterialFields(material, from ? from : &defaultMaterial);
        CalcMaterialColours(material);
        UpdateMaterialStages(material);
        return args->object;
    }
    case RESOURCE_COMMAND_FREE:
        FreeMaterial(reinterpret_cast<T_MATERIAL*>(args->value));
        return 0;
    default:
        return 0;
    }
}

void InitMaterials()
{
    constexpr uint32_t tag = 0x4D415445;        // "ETAM"
    const T_RESOURCEH_INIT init = {.type = RESOURCE_MATERIAL, .version = 1, .tag = tag, .command = MaterialHandler, .name = "Materials",
                                   .folder = "Resources\\Materials\\", .extension = ".mat", .priority = -4};
    NewResourceHandler(&init);
    // Working out the colours reads the shader level, so _PicassoBase has to be set before this.
    InitMaterialRecord(&defaultMaterial);
    // The name follows the initialisation, which would have cleared it.
    defaultMaterial.name = "Default";
}

void KillMaterials()
{
    DelResourceHandler(RESOURCE_MATERIAL);
}

// --- New ones

static T_MATERIAL* CreateMaterial(t_List* materials, const char* name, const T_MATERIAL* from)
{
    return static_cast<T_MATERIAL*>(CreateResource(materials, name, from, RES_OWN_NAME));
}

T_MATERIAL* CreateColourMaterial(t_List* materials, const char* name, uint32_t colour)
{
    T_MATERIAL from;
    InitMaterialRecord(&from);
    T_RGBA rgba;
    IntToRGBA(colour, &rgba);
    // The colour tints the usual greys and does not replace them: a red of 128 turns the diffuse
    // 160 / 255 into about 0.315, and white leaves the greys unchanged.
    ApplyColourToMaterial(&from, rgba.r, rgba.g, rgba.b);
    // Taken from the top byte, 0x80 giving 128. It gets into diffuse.a when the handler works out
    // the colours of the new material.
    from.opacity = static_cast<uint8_t>(colour >> 24);
    return CreateMaterial(materials, name, &from);
}

T_MATERIAL* DuplicateMaterial(t_scene* scene, T_MATERIAL* material)
{
    T_MATERIAL* copy = CreateMaterial(&scene->materials, material->name, material);
    if (!copy)
        return nullptr;
    // Both materials now point to the same textures, and freeing one would otherwise take them
    // from the other. The Diffuse texture of a bank is left out, as the use of the bank covers it.
    for (uint32_t slot = 0; slot < MATERIAL_SLOTS; ++slot)
        if (copy->slots[slot] && !(copy->bank && slot == SLOT_DIFFUSE))
            ++copy->slots[slot]->useCount;
    if (copy->bank)
        ++copy->bank->useCount;
    return copy;
}

T_MATERIAL* ReplaceObjectMaterial(t_scene* scene, t_object* object, const char* name)
{
    auto* material = static_cast<T_MATERIAL*>(FindNode(scene->materials.head, name));
    if (!material)
        return nullptr;
    T_MATERIAL* copy = DuplicateMaterial(scene, material);
    ApplyFuncToObjectTree(object, [&](t_object* part)
    {
        ApplyFuncToObjectAllLODVTList(part, [&](t_vt* table)
        {
            // Compares names without regard to case, not pointers, so a table with another
            // material of the same name changes over too. Just the pointer is replaced; the
            // table's format stays.
            if (CompareNoCase(table->material->name, name) == 0)
                table->material = copy;
        });
    });
    return copy;
}

// --- Colours

void CalcMaterialColours(T_MATERIAL* material)
{
    constexpr float fixedFunctionLight = 40.0f / 255.0f;
    constexpr float levelUnit = 0.0025f;
    const float     illumination = material->selfIllumination / 255.0f;
    // Without programs the ambient colour is raised by 40 / 255 and capped at 1: the default 64 /
    // 255 becomes 104 / 255.
    const float     more = _PicassoBase->shaderLevel == 0 ? fixedFunctionLight : 0.0f;
    const auto      lit = [more](float part) { return std::min(part + more, 1.0f); };

    T_FCOLOUR& diffuse = material->diffuse;
    // Alpha has to be set before the colour is packed below.
    diffuse.a = material->opacity / 255.0f;
    material->emissive = {diffuse.r * illumination, diffuse.g * illumination, diffuse.b * illumination, 0.0f};
    material->ambient.a = illumination;
    material->litAmbient = {lit(material->ambient.r), lit(material->ambient.g), lit(material->ambient.b), illumination};
    material->packedDiffuse = FColourToInt(&diffuse);
    material->specular.a = material->mixFactor;
    // A level of 100 gives a strength of 0.25, and 400 gives 1.
    const float strength = material->specularLevel * levelUnit;
    material->scaledSpecular = {material->specular.r * strength, material->specular.g * strength,
                                material->specular.b * strength, material->mixFactor};
}

void ApplyColourToMaterial(T_MATERIAL* material, float r, float g, float b)
{
    for (T_FCOLOUR* colour : {&material->ambient, &material->diffuse})
    {
        // Multiplies what is there, so repeated calls go on darkening and white does not bring the
        // old colour back.
        colour->r *= r / 255.0f;
        colour->g *= g / 255.0f;
        colour->b *= b / 255.0f;
    }
    CalcMaterialColours(material);
}

void SetMaterialOpacity(T_MATERIAL* material, uint8_t opacity)
{
    material->opacity = opacity;
    // This refreshes the colours alone. The alpha mode in the mode word follows with
    // UpdateMaterialStages.
    CalcMaterialColours(material);
}

void SetMaterialSelfIllum(T_MATERIAL* material, uint8_t value)
{
    material->selfIllumination = value;
    CalcMaterialColours(material);
}

// The more there is of one picture, the less of the other.
void SetMatMixFactor(T_MATERIAL* material)
{
    const auto  amountOf = [material](uint32_t slot) { return material->loadedSlots & 1u << slot ? float(material->amounts[slot]) : 0.0f; };
    // A slot without its loaded bit counts as 0. Picture 100 and reflexion 50 give 0.25, the
    // reverse gives 0.75, equal amounts 0.5, a picture alone 0 and neither of them 1. The colours
    // take the result over at the next CalcMaterialColours.
    const float picture = amountOf(SLOT_DIFFUSE), reflexion = amountOf(SLOT_REFLEXION);
    if (reflexion > picture)
        material->mixFactor = 1.0f - picture / reflexion * 0.5f;
    else
        material->mixFactor = picture != 0.0f ? reflexion / picture * 0.5f : 1.0f;
}
