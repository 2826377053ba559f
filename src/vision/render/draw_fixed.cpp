// Drawing a batch without programs: the card's own lights, materials and texture stages.
#include <algorithm>

#include "picasso/display/render_state.h"
#include "picasso/draw/draw_texture.h"
#include "vision/render/render_node.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/light.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

namespace
{
// Draws a handler's queued vertex tables with the card's own lights, materials and texture stages.
// DrawHandlerFixed applies the handler's states once, then takes each table that has vertices
// through transform and lights, shadow stages, material and textures, and finally the table's own
// draw call. What one table changes on the card would leak into the next, so the lights its object
// masks are switched back on and the drawing mode is set again where a shadow stage has replaced
// it. Shadow setup has to come before the material, because it resets the coordinates of stage 0.
enum T_STAGE_COMBINER : uint32_t
{
    COMBINE_SHADOW_BOX = 3,
    COMBINE_SHADOW_MAP = 5,
};

// A light's number is its place in the scene's list, and bit n of the object's lightMask stands
// for light n: a mask of 5 picks lights 0 and 2. The scene must not be null.
void EnableMaskedLights(const t_object* object, bool on)
{
    uint32_t number = 0;
    for (const T_LIGHT* light : _VisionBase.scene->lights)
    {
        if (number == CARD_LIGHTS)
            return;
        // Dark lights use up a number but are never switched, so turning the masked lights back on
        // can't light one by mistake.
        if (object->lightMask & 1u << number && !(light->type & LIGHT_DARK))
            EnableLight(number, on);
        ++number;
    }
}

bool HasLightMask(const t_vt* table)
{
    return table->owner && table->owner->lightMask && _VisionBase.scene;
}

// Texture coordinates from the position, which the card has in the camera's space.
void SetPositionCoordinates(uint32_t stage, const FMATRIX& worldToTexture, uint32_t flags)
{
    FMATRIX matrix;
    // The inverse camera matrix leads from camera space back to the world, and worldToTexture goes
    // on from there.
    InverseRigidFMatrix(&CurrentCameraMatrix, &matrix);
    MulFMatrix(&worldToTexture, &matrix, &matrix);
    SetVertexLightingMode(stage, stage, COORDINATES_FROM_POSITION | flags);
    SetTextureMatrix(stage, &matrix);
}

void SetupShadowStage(uint32_t stage, const T_RENDER_NODE* node)
{
    BindTextureClamped(stage, node->texture);
    SetTextureFilter(stage, _VisionBase.textureFilter, _VisionBase.textureFilter);
    // Only a map that was drawn as a render target is read with projected coordinates.
    SetPositionCoordinates(stage, node->projection, node->texture->textureFlags & TEXTURE_RENDER_TARGET ? COORDINATES_PROJECTED : 0);
    SetStageConstant(stage, FColourToInt(&SkyLightColour));
}

bool HasMap(const T_RENDER_NODE* node)
{
    return node && node->texture;
}

// Whether the stages are no longer as the handler's mode has them.
bool SetupShadows(const t_vt* table)
{
    const t_object* object = table->owner;
    // Clears what an earlier table may have left on stage 0, such as coordinates taken from the
    // position.
    SetVertexLightingMode(0, 0, 0);
    if (!object || !table->material->stages[0])
        return false;
    if (table->projected && object->parent)
    {
        FMATRIX projector;
        CalcProjectorMatrix(object, &projector);
        SetPositionCoordinates(0, projector, 0);
        // False is right here although stage 0 has a projector: its coordinates are reset for each
        // table, and no combiner has been changed yet.
        if (!HasMap(object->shadowNode) || object->objectFlags & OBJ_IN_OWN_MAP)
            return false;
        SetupShadowStage(1, object->shadowNode);
        SetStageCombiner(1, COMBINE_SHADOW_MAP, 0);
        return true;
    }
    if (!HasMap(object->shadowBoxNode) || object->objectFlags & OBJ_DONT_RCV_SHADOW)
        return false;
    // The material fills stages 0 to stageCount - 1, so the shadow box takes the first one after
    // them: stage 2 for a material with two.
    SetStageCombiner(table->material->stageCount, COMBINE_SHADOW_BOX, 0);
    SetupShadowStage(table->material->stageCount, object->shadowBoxNode);
    return true;
}

T_CARD_MATERIAL MakeCardMaterial(const T_MATERIAL* material)
{
    const auto card = [](const T_FCOLOUR& colour) { return T_CARD_COLOUR{colour.r, colour.g, colour.b, colour.a}; };
    // The values are matched by position, so their order must follow the fields of
    // T_CARD_MATERIAL.
    return {card(material->diffuse), card(material->litAmbient), card(material->scaledSpecular), card(material->emissive),
            float(material->glossiness)};
}

void SetReflexionStage(const T_MATERIAL* material, T_TEXTURE* reflexion)
{
    // The reflexion goes on the material's last stage. The maximum keeps a material without stages
    // from wrapping below zero: 3 stages give stage 2, and 0 give stage 0.
    const uint32_t stage = std::max<uint32_t>(material->stageCount, 1) - 1;
    BindMaterialTexture(stage, reflexion);
    SetMipMapLodBias(stage, material->mipBiases[SLOT_REFLEXION]);
    SetVertexLightingMode(stage, stage, (reflexion->textureFlags & TEXTURE_CUBE ? COORDINATES_FROM_MIRROR : COORDINATES_FROM_SPHERE) |
                                            (reflexion->textureFlags & TEXTURE_WORLD_ALIGNED ? COORDINATES_WORLD_ALIGNED : 0));
    SetTextureFactorLevel(material->mixFactor);
    if (!material->slots[SLOT_BUMP])
        return;
    SetVertexLightingMode(1, 1, 0);
    SetMipMapLodBias(1, material->mipBiases[SLOT_DIFFUSE]);
    // The amount counts in hundredths from BUMP_AMOUNT_NONE, so 50 above it gives 0.5.
    SetBumpEnvMatrix(1, (material->amounts[SLOT_BUMP] - BUMP_AMOUNT_NONE) * 0.01f);
}

void SetFixedMaterial(const T_MATERIAL* material, T_TEXTURE* reflexion)
{
    const T_CARD_MATERIAL card = MakeCardMaterial(material);
    SetDepthBias(material->zBias);
    SetMaterial(&card);
    SetTextureConstantColour(material->packedDiffuse);
    SetAlphaTestReferenceValue(4u * material->amounts[SLOT_OPACITY]);
    for (uint32_t stage = 0; stage < material->stageCount; ++stage)
        if (material->stages[stage])
            BindMaterialTexture(stage, material->stages[stage]);
    if (const T_TEXTURE* picture = material->slots[SLOT_DIFFUSE])
    {
        SetMipMapLodBias(0, material->mipBiases[SLOT_DIFFUSE]);
        if (picture->textureFlags & TEXTURE_CUBE)
            SetVertexLightingMode(0, 0, COORDINATES_FROM_NORMAL | COORDINATES_WORLD_ALIGNED);
    }
    // Has to follow the loop above, since the reflexion replaces whatever the material bound to
    // its last stage.
    if (reflexion)
        SetReflexionStage(material, reflexion);
    else if (material->slots[SLOT_BUMP])
        BindTexture(1, _VisionBase.whiteTexture);
}
}

void SetNodeFixedState(const t_vt* table)
{
    const t_object* object = table->owner;
    // The vertices of these tables are taken as world positions already, so the object's matrix
    // must not move them again.
    const bool      standsInWorld = !object || table->projected || object->objectFlags & OBJ_FROZEN;
    SetWorldMatrix(standsInWorld ? GetIdentityMatrix() : &object->absoluteMatrix);
    SetVertexFVF(table->hardwareFormat);
    if (HasLightMask(table))
        EnableMaskedLights(object, false);
}

void DrawHandlerFixed(T_VERTEX_HANDLER* handler)
{
    ApplyHandlerStates(handler);        // even with nothing to draw: the next handler only changes what differs
    if (handler->queue.count == 0)
        return;
    for (t_vt* table : QueuedTables(handler))
    {
        if (table->vertexCount == 0)
            continue;
        SetNodeFixedState(table);
        // Swapping this with the next line would wipe the cube map coordinates that a material may
        // set on stage 0.
        const bool haveStagesChanged = SetupShadows(table);
        SetFixedMaterial(table->material, GetReflexion(table));
        table->draw(table);
        if (haveStagesChanged)
        {
            TouchDrawingMode(VT_TEXTURE_MASK);
            SetDrawingMode(handler->mode);
        }
        // Undoes the switching off in SetNodeFixedState, under the same condition.
        if (HasLightMask(table))
            EnableMaskedLights(table->owner, true);
    }
    EmptyHandlerQueue(handler);
}
