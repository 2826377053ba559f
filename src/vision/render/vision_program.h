// The shader programs of the 3D layer: some for passes of their own, and pairs for the materials, chosen by what a table
// shows. Programs that are missing are null.
#pragma once

#include <cstdint>

#include "picasso/display/program_resource.h"

struct t_vt;
struct T_MATERIAL;
struct T_TEXTURE;

struct T_PROGRAM_PAIR
{
    T_PROGRAM_RESOURCE* vertex;
    T_PROGRAM_RESOURCE* fragment;
};

enum T_VISION_PROGRAM : uint32_t
{
    PROGRAM_SHADOW_MAP,             // a pair, as the next five
    PROGRAM_SHADOW_SKY,             // these four: by program variant of the projected texture
    PROGRAM_SHADOW_SKY_SUN,
    PROGRAM_SHADOW_SKY2_SUN,
    PROGRAM_SHADOW_MAP_PROJECTED,
    PROGRAM_RENDER_TO_TEXTURE,
    PROGRAM_SHADOW_MAP_ALPHA,       // from here on fragment programs alone
    PROGRAM_SHADOW_MAP_ALPHA_BUMP,
    PROGRAM_SUN_VISIBILITY,
    PROGRAM_LENS_FLARE,
    VISION_PROGRAMS,
};
extern T_PROGRAM_PAIR VisionPrograms[VISION_PROGRAMS];

void LoadVisionPrograms();
void ReleaseVisionPrograms();

// --- The materials' pairs
enum T_PROGRAM_BITS : uint8_t
{
    PROGRAM_BIT_SPECULAR = 1,
    PROGRAM_BIT_BUMP     = 2,
};

// Also what a texture shows when it lies on a projected table: 0 to 3, see T_VISION_PROGRAM.
enum T_TEXTURE_VARIANT : uint32_t
{
    VARIANT_PLAIN              = 0,
    VARIANT_SHADOW_MAP         = 2,
    VARIANT_FLAT_WORLD         = 8,     // environment maps
    VARIANT_FLAT_VIEW          = 16,
    VARIANT_CUBE_WORLD         = 24,
    VARIANT_CUBE_VIEW          = 32,
};

constexpr uint32_t MATERIAL_PAIRS = 80;

void SetMaterialProgramBits(T_MATERIAL* material);
void SetTextureProgramVariant(T_TEXTURE* environmentMap);

// What the table mirrors: its own map, else its material's. Null for a table that shows shadows.
T_TEXTURE* GetReflexion(const t_vt* table);

uint32_t       GetProgramPairIndex(const t_vt* table);          // 0 to MATERIAL_PAIRS - 1
T_PROGRAM_PAIR ChooseNodeProgramPair(const t_vt* table);        // a missing one is replaced by the plain pair
bool           IsProgramPairMissing(const t_vt* table);
