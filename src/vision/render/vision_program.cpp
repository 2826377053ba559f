// Opening the programs of the 3D layer and choosing the pair that draws a table.
#include "vision/render/vision_program.h"

#include <string>

#include "exec/core/log.h"
#include "picasso/card_options.h"
#include "picasso/display/display.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/picasso_base.h"
#include "vision/render/shadow_map.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"

// Opens the shader programs by name and picks a pair for a table from one number, which adds up
// the material's bits, the kind of reflexion and the shadow situation. The same number serves
// LoadVisionPrograms to build the names and ChooseNodeProgramPair to find the pair, so the name
// table, the variant values and the offsets have to change together. SetMaterialProgramBits and
// SetTextureProgramVariant must have run for a material and its environment map before the number
// means anything. Loading overwrites the tables, so a second load needs ReleaseVisionPrograms
// first.
T_PROGRAM_PAIR VisionPrograms[VISION_PROGRAMS];

namespace
{
constexpr uint32_t OPEN_FLAGS = RES_ACTIVATE | RES_SHARE | RES_OWN_NAME | RES_ON_CARD;
constexpr uint16_t OLDEST_VERTEX_PROGRAMS = 0x100, OLDEST_FRAGMENT_PROGRAMS = 0x100, FILTER_PROGRAMS = 0x200;

// Indexed by T_VISION_PROGRAM, so the order must match that enumeration.
constexpr const char* PASS_NAMES[VISION_PROGRAMS] = {
    "shadow_map", "shadow_sky_proj", "shadow_sky_sun_proj", "shadow_sky2_sun_proj", "shadow_map_proj", "render_to_texture",
    "shadow_map_alpha", "shadow_map_alpha_bump", "sun_visibility", "lens_flare"};

// The twenty pairs of a lighting situation: specular bit, bump bit, then the kinds of reflexion.
struct T_PAIR_NAME
{
    const char* vertex;
    const char* fragment;
};
constexpr uint32_t SITUATION_PAIRS = 20;
// Rows of four: no reflexion, flat world, flat view, cube world, cube view. Within a row bit 0 is
// specular and bit 1 bump. With a reflexion the specular bit makes no difference, so names come
// twice there, and the view variants differ from the world ones in the vertex program alone.
constexpr T_PAIR_NAME PAIR_NAMES[SITUATION_PAIRS] = {
    {"tad", "tad"}, {"tads", "tads"}, {"tb", "tb"}, {"tbs", "tbs"},
    {"tadsr", "tadsr"}, {"tadsr", "tadsr"}, {"tadsrb", "tadsrb"}, {"tadsrb", "tadsrb"},
    {"tadsrd", "tadsr"}, {"tadsrd", "tadsr"}, {"tadsrdb", "tadsrb"}, {"tadsrdb", "tadsrb"},
    {"tadscr", "tadscr"}, {"tadscr", "tadscr"}, {"tadscrb", "tadscrb"}, {"tadscrb", "tadscrb"},
    {"tadscrd", "tadscr"}, {"tadscrd", "tadscr"}, {"tadscrbd", "tadscrb"}, {"tadscrbd", "tadscrb"}};

// By situation: plain, with a shadow map but outside of shadow boxes, in a box, in a box with a map.
constexpr const char* SITUATION_PREFIXES[] = {"", "", "s", "s_s"};
// Both offsets can be added: 20 + 40 + 19 = 79 is the last of the 80 pairs.
constexpr uint32_t    MAP_PAIRS = SITUATION_PAIRS, BOX_PAIRS = 2 * SITUATION_PAIRS;

T_PROGRAM_PAIR materialPairs[MATERIAL_PAIRS];

T_PROGRAM_RESOURCE* OpenProgram(t_List* list, const std::string& name)
{
    // Asking first turns a missing program into null, which the callers treat as a normal case.
    return ResourceExists(list, name.c_str(), OPEN_FLAGS) ? OpenResourceAs<T_PROGRAM_RESOURCE>(list, name.c_str(), OPEN_FLAGS) : nullptr;
}

void ReleaseProgram(T_PROGRAM_RESOURCE** program)
{
    if (*program)
        RemoveResource(*program);
    *program = nullptr;
}

void ReleasePair(T_PROGRAM_PAIR* pair)
{
    ReleaseProgram(&pair->vertex);
    ReleaseProgram(&pair->fragment);
}

// Both or none.
void OpenMaterialPair(uint32_t index)
{
    // Index 46 is situation 2 and pair 6, which gives the names VP_stadsrb and FP_stadsrb.
    const T_PAIR_NAME& name = PAIR_NAMES[index % SITUATION_PAIRS];
    const std::string  prefix = SITUATION_PREFIXES[index / SITUATION_PAIRS];
    T_PROGRAM_PAIR&    pair = materialPairs[index];
    pair.vertex = OpenProgram(&_PicassoBase->vertexPrograms, "VP_" + prefix + name.vertex);
    pair.fragment = OpenProgram(&_PicassoBase->fragmentPrograms, "FP_" + prefix + name.fragment);
    // Half a pair is given back, so later code can tell a missing pair by its vertex program
    // alone.
    if (!pair.vertex || !pair.fragment)
        ReleasePair(&pair);
}
}

void LoadVisionPrograms()
{
    const bool hasVertexPrograms = GetVertexProgramVersion() >= OLDEST_VERTEX_PROGRAMS;
    const bool hasFragmentPrograms = GetFragmentProgramVersion() >= OLDEST_FRAGMENT_PROGRAMS;
    for (uint32_t pass = 0; pass < VISION_PROGRAMS; ++pass)
    {
        // Passes from PROGRAM_SHADOW_MAP_ALPHA on keep a null vertex program; their users have to
        // take one from elsewhere, as the shadow casters do.
        if (hasVertexPrograms && pass < PROGRAM_SHADOW_MAP_ALPHA)
            VisionPrograms[pass].vertex = OpenProgram(&_PicassoBase->vertexPrograms, std::string("VP_") + PASS_NAMES[pass]);
        if (hasFragmentPrograms)
            VisionPrograms[pass].fragment = OpenProgram(&_PicassoBase->fragmentPrograms, std::string("FP_") + PASS_NAMES[pass]);
    }
    if (hasVertexPrograms && hasFragmentPrograms)
        for (uint32_t index = 0; index < MATERIAL_PAIRS; ++index)
            OpenMaterialPair(index);
    // The filter program is held outside of the two tables, so one that is already open is kept.
    if (GetFragmentProgramVersion() >= FILTER_PROGRAMS && !ChannelFilterProgram)
        ChannelFilterProgram = OpenProgram(&_PicassoBase->fragmentPrograms, "FP_filter_tex");
}

void ReleaseVisionPrograms()
{
    for (T_PROGRAM_PAIR& pair : VisionPrograms)
        ReleasePair(&pair);
    for (T_PROGRAM_PAIR& pair : materialPairs)
        ReleasePair(&pair);
    ReleaseProgram(&ChannelFilterProgram);
}

// --- Choosing

void SetMaterialProgramBits(T_MATERIAL* material)
{
    constexpr uint32_t slopes = 0x20, environment = VT_BUMP_ENV & VT_TEXTURE_MASK;
    const uint32_t     caps = GetDisplayCapsFlags();
    const T_FCOLOUR&   specular = material->specular;
    // A specular level without a colour, or a colour without a level, adds no light and saves the
    // dearer program.
    const bool         shines = material->specularLevel != 0 && (specular.r != 0.0f || specular.g != 0.0f || specular.b != 0.0f);
    // Either kind of bump mapping counts if the card can do it. The environment kind takes up
    // several mode bits, or may do so, and is compared whole, so that another mode sharing one of
    // them does not match. The result is 0 to 3 and goes stale when mode, level or colour changes.
    const bool         isBumpy = (material->mode & slopes && caps & CAPS_DOT_PRODUCT) ||
                         ((material->mode & environment) == environment && caps & CAPS_BUMP_MAP);
    material->programBits = static_cast<uint8_t>((shines ? PROGRAM_BIT_SPECULAR : 0) | (isBumpy ? PROGRAM_BIT_BUMP : 0));
}

void SetTextureProgramVariant(T_TEXTURE* map)
{
    const bool isAligned = map->textureFlags & TEXTURE_WORLD_ALIGNED;
    if (map->textureFlags & TEXTURE_CUBE)
        map->programVariant = isAligned ? VARIANT_CUBE_WORLD : VARIANT_CUBE_VIEW;
    else
        map->programVariant = isAligned ? VARIANT_FLAT_WORLD : VARIANT_FLAT_VIEW;
}

static bool HasShadowMap(const t_object* object)
{
    // A child is covered by the map of its direct parent; grandparents are not asked.
    return object->shadowNode || (object->parent && ParentOf(object)->shadowNode);
}

T_TEXTURE* GetReflexion(const t_vt* table)
{
    T_TEXTURE* reflexion = table->secondTexture ? table->secondTexture : table->material->slots[SLOT_REFLEXION];
    // The table's own second texture wins even when it is no environment map: the result is then
    // null, and the material's map is not tried.
    return reflexion && !table->projected && reflexion->programVariant >= VARIANT_FLAT_WORLD ? reflexion : nullptr;
}

uint32_t GetProgramPairIndex(const t_vt* table)
{
    uint32_t index = table->material->programBits;
    // Variants are multiples of 8, so half of one is a multiple of 4 and leaves the two material
    // bits free. A bumpy table (2) with a cube map in view space (32 / 2) gets 18, in a shadow box
    // 58, with a shadow map as well 78.
    if (const T_TEXTURE* reflexion = GetReflexion(table))
        index += reflexion->programVariant / 2;

    const int32_t shadows = _VisionBase.scene ? _VisionBase.scene->shadowMode : SHADOWS_OFF;
    if (table->owner && table->owner->shadowBoxNode && shadows >= SHADOWS_BOXES)
        index += BOX_PAIRS;
    // Pairs with a map are chosen at shader level 2 alone; at other levels the table is drawn as
    // if it had none.
    if (table->owner && HasShadowMap(table->owner) && shadows >= SHADOWS_OBJECTS && _PicassoBase->shaderLevel == 2)
        index += MAP_PAIRS;
    return index;
}

bool IsProgramPairMissing(const t_vt* table)
{
    return !materialPairs[GetProgramPairIndex(table)].vertex;
}

T_PROGRAM_PAIR ChooseNodeProgramPair(const t_vt* table)
{
    static bool isLogged;
    const T_PROGRAM_PAIR& pair = materialPairs[GetProgramPairIndex(table)];
    if (pair.vertex)
        return pair;
    // Said once per run, since a missing pair would come up again for each table in each frame.
    if (!isLogged)
        myprintf(1, "Programs %u of material %s are missing", GetProgramPairIndex(table), table->material->name);
    isLogged = true;
    // The plain pair can itself be null when its programs did not open, so the caller may still
    // get nulls.
    return materialPairs[0];
}
