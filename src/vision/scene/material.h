// Materials: how the faces that use them are drawn. A scene's materials are shared by name; vertex tables take over the
// mode word. Call UpdateMaterialInScene or UpdateMaterialInObject after a change.
#pragma once

#include <cstdint>

#include "exec/resource/resource.h"
#include "picasso/raster/colour.h"
#include "vision/scene/vertex_table.h"

struct T_TEXTURE_BANK;

enum T_MATERIAL_SLOT : uint32_t
{
    SLOT_DIFFUSE, SLOT_SPECULAR, SLOT_OPACITY, SLOT_SHININESS, SLOT_BUMP, SLOT_REFLEXION, MATERIAL_SLOTS,
};

constexpr uint32_t MATERIAL_STAGES = 4;
constexpr uint8_t  BUMP_AMOUNT_NONE = 100;      // a bump map's amount is this plus its strength in percent

struct T_MATERIAL : T_RESOURCE
{
    uint32_t        mode;                       // T_VT_FORMAT
    T_FCOLOUR       ambient;
    T_FCOLOUR       diffuse;
    T_FCOLOUR       specular;
    uint8_t         shadingType;                // as the scene file has it
    uint8_t         glossiness;
    uint16_t        specularLevel;              // percent; above 100 too
    uint8_t         opacity;                    // 255 is opaque
    uint8_t         selfIllumination;
    uint8_t         transparencyFalloff;
    uint8_t         surface;                    // T_SURFACE_TYPE
    uint8_t         additive;                   // 1: added to what is behind in place of blended
    uint8_t         lineWidth;
    uint8_t         zBias;                      // above 0: nearer to the eye; also orders the tables
    uint8_t         amounts[MATERIAL_SLOTS];    // percent
    float           mipBiases[MATERIAL_SLOTS];
    T_TEXTURE*      slots[MATERIAL_SLOTS];      // each one use
    T_TEXTURE_BANK* bank;                       // when set, the Diffuse texture is one of its own
    uint32_t        loadedSlots;                // bit n: slot n got a texture
    float           uScale, vScale;             // mapping of the scene file's texture coordinates
    float           uOffset, vOffset;
    float           angle;                      // degrees
    float           advertExposure;             // how much it was seen, in screens times seconds

    // Worked out from the above
    T_FCOLOUR       litAmbient;                 // a: self-illumination, also in ambient
    T_FCOLOUR       scaledSpecular;             // a: the mix factor, also in specular
    T_FCOLOUR       emissive;
    uint32_t        packedDiffuse;              // 0xAARRGGBB
    float           mixFactor;                  // of reflexion and picture
    uint8_t         stageCount;
    T_TEXTURE*      stages[MATERIAL_STAGES];    // what is bound; no uses of their own
    uint8_t         programBits;                // T_PROGRAM_BITS
};

void        InitMaterials();                    // the resource type
void        KillMaterials();
T_MATERIAL* GetDefaultMaterial();               // never freed
void        InitMaterialRecord(T_MATERIAL* material);
void        SetDefaultMaterialParams(T_MATERIAL* material);        // keeps the resource header

// --- In a scene's list
T_MATERIAL* CreateColourMaterial(t_List* materials, const char* name, uint32_t colour);
T_MATERIAL* DuplicateMaterial(t_scene* scene, T_MATERIAL* material);
T_MATERIAL* ReplaceObjectMaterial(t_scene* scene, t_object* object, const char* name);     // by a copy of its own; null: no such name

// --- Changing one
void ApplyColourToMaterial(T_MATERIAL* material, float r, float g, float b);    // 0 to 255
void SetMaterialOpacity(T_MATERIAL* material, uint8_t opacity);
void SetMaterialSelfIllum(T_MATERIAL* material, uint8_t value);
void SetMaterialTextureAndMode(T_MATERIAL* material, T_TEXTURE* texture, uint32_t slot);   // takes over a use; null empties the slot
void ReleaseMaterialTexture(T_MATERIAL* material, uint32_t slot);                           // gives the use back
void ResetMaterialStages(T_MATERIAL* material);              // from the slots, for the program level of now
void SetTextureCombine(uint32_t* mode, uint32_t combine);
void SetMatMixFactor(T_MATERIAL* material);
void CalcMaterialColours(T_MATERIAL* material);
void UpdateMaterialStages(T_MATERIAL* material);
void AdaptBumpTextureFormat(T_MATERIAL* material);
void AdaptSceneBumpTextures(t_scene* scene);

// --- Applying it
enum T_MATERIAL_UPDATE : uint32_t
{
    UPDATE_ALL        = 0,
    UPDATE_PARAMETERS = 2,      // never touches vertices
};
void ApplyMaterialToVT(T_MATERIAL* material, t_vt* table, uint32_t update);
void UpdateMaterialInObject(t_object* object, T_MATERIAL* material, uint32_t update);     // with all below it
void UpdateMaterialInScene(t_scene* scene, T_MATERIAL* material, uint32_t update);
