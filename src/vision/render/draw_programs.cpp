// Drawing a batch with programs.
#include "picasso/display/render_state.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/picasso_base.h"
#include "vision/render/render_node.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/light.h"
#include "vision/scene/material.h"
#include "vision/vision_base.h"

// Draws a handler's queued vertex tables with vertex and fragment programs. DrawHandlerPrograms
// picks a pair for each table, sends the constants, and sets up the material only when it differs
// from the table before; reflexion and shadow textures are looked up for each table.
// DrawHandlerPlain draws the same queue without materials. An override pair, shared by both, takes
// precedence over the choice by table while its vertex program is set.
static T_PROGRAM_PAIR programOverride;

// The pair stays in force until the next call; one with a null vertex program ends the override.
void SetProgramOverride(const T_PROGRAM_PAIR& pair)
{
    programOverride = pair;
}

static T_PROGRAM_PAIR ChoosePrograms(const t_vt* table)
{
    if (programOverride.vertex)
        return programOverride;
    if (!table->projected)
        return ChooseNodeProgramPair(table);
    const uint32_t variant = table->secondTexture ? table->secondTexture->programVariant : VARIANT_PLAIN;
    // The variant counts on from PROGRAM_SHADOW_SKY and is capped at PROGRAM_SHADOW_MAP_PROJECTED.
    // If the two were 3 apart, a variant of 7 would be taken as 3.
    return VisionPrograms[PROGRAM_SHADOW_SKY + std::min<uint32_t>(variant, PROGRAM_SHADOW_MAP_PROJECTED - PROGRAM_SHADOW_SKY)];
}

// Blended surfaces that don't shine must not hide what lies behind them from the effects.
static void SetEffectMasks(const T_MATERIAL* material)
{
    const bool isFaint = material->mode & VT_TRANSLUCENT && material->selfIllumination == 0;
    // A faint surface leaves the red of the first mask and both channels of the second as the
    // surfaces behind it wrote them.
    SetColourWriteMaskN(0, isFaint ? WRITE_GREEN : WRITE_RED | WRITE_GREEN);
    SetColourWriteMaskN(1, isFaint ? 0 : WRITE_RED | WRITE_GREEN);
}

// The texture is read for its address modes, so it must not be null; callers test for that first.
void BindMaterialTexture(uint32_t stage, T_TEXTURE* texture)
{
    BindTexture(stage, texture);
    SetTextureAddressMode(stage, texture->addressU, texture->addressV);
    SetTextureFilter(stage, _VisionBase.textureFilter, _VisionBase.textureFilter);
}

static void SetMaterialStates(const T_MATERIAL* material)
{
    constexpr uint32_t alphaReferenceUnit = 4;
    SetDepthBias(material->zBias);
    SetAlphaTestReferenceValue(alphaReferenceUnit * material->amounts[SLOT_OPACITY]);
    SetEffectMasks(material);
    SetMaterialConstants(material);
    if (material->stageCount == 0)      // the programs read a texture all the same
        BindMaterialTexture(0, _VisionBase.whiteTexture);
    for (uint32_t stage = 0; stage < material->stageCount; ++stage)
        if (material->stages[stage])
            BindMaterialTexture(stage, material->stages[stage]);
    if (material->slots[SLOT_DIFFUSE])
        SetMipMapLodBias(0, material->mipBiases[SLOT_DIFFUSE]);
    if (material->slots[SLOT_BUMP])
        SetMipMapLodBias(1, material->mipBiases[SLOT_BUMP]);
}

static void BindReflexion(const t_vt* table, const T_MATERIAL* material)
{
    T_TEXTURE* reflexion = GetReflexion(table);
    // With no stages, the subtraction below would wrap round to a huge stage number.
    if (!reflexion || material->stageCount == 0)
        return;
    const uint32_t stage = material->stageCount - 1u;
    BindMaterialTexture(stage, reflexion);
    SetMipMapLodBias(stage, material->mipBiases[SLOT_REFLEXION]);
}

static void BindShadowBox(const t_vt* table)
{
    // Below shader level 2, a material with a bump map goes without the shadow box texture.
    const bool holdsLookup = table->material->slots[SLOT_BUMP] && _PicassoBase->shaderLevel < 2;
    if (table->owner && table->owner->shadowBoxNode && !holdsLookup)
        BindShadowBoxTexture(table->owner->shadowBoxNode->texture);
}

void DrawHandlerPrograms(t_Handler* node)
{
    auto* handler = static_cast<T_VERTEX_HANDLER*>(node);
    ApplyHandlerStates(handler);        // even with nothing to draw: the next handler only changes what differs
    if (handler->queue.count == 0)
        return;
    // Both start as null, so the first table drawn sets everything and nothing is assumed from the
    // handler before.
    const T_MATERIAL*         lastMaterial = nullptr;
    const T_PROGRAM_RESOURCE* lastProgram = nullptr;
    for (t_vt* table : QueuedTables(handler))
    {
        if (table->vertexCount == 0)
            continue;
        const T_PROGRAM_PAIR programs = ChoosePrograms(table);
        const T_MATERIAL*    material = table->material;
        SetCurrentPrograms(programs);
        SetNodeConstants(table);
        if (material != lastMaterial)
            SetMaterialStates(material);
        // These constants depend on the material and on the fragment program, so a change of
        // either sends them again.
        if (programs.fragment && (material != lastMaterial || programs.fragment != lastProgram))
            SetMaterialLightConstants(material, programs.fragment);
        lastMaterial = material;
        lastProgram = programs.fragment;
        // Follows SetMaterialStates, which may have bound the material's own texture to the stage
        // that the reflexion takes.
        BindReflexion(table, material);
        BindShadowBox(table);
        SetNodeShadowConstants(table);
        table->draw(table);
    }
    EmptyHandlerQueue(handler);
}

// Applies neither the handler's states nor any material, so the tables are drawn with whatever
// states the caller has set.
void DrawHandlerPlain(t_Handler* node)
{
    auto* handler = static_cast<T_VERTEX_HANDLER*>(node);
    for (t_vt* table : QueuedTables(handler))
    {
        if (table->vertexCount == 0)
            continue;
        if (programOverride.vertex)
        {
            SetCurrentPrograms(programOverride);
            SetNodeConstants(table);
        }
        else
        {
            SetNodeFixedState(table);
        }
        table->draw(table);
    }
    EmptyHandlerQueue(handler);
}
