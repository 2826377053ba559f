// How a pixel's colour and alpha are put together: texture stages and blend factors.
#include "picasso/display/device.h"
#include "picasso/display/drawing_mode.h"

namespace
{
constexpr uint32_t COMBINED_STAGES = 4;

void SetStage(uint32_t stage, StageState state, uint32_t value)
{
    Device().SetStageState(stage, state, value);
}

// In Direct3D a disabled colour operation turns off the whole stage, alpha included, so the alpha
// states needn't be touched.
void DisableStages(uint32_t first)
{
    for (uint32_t stage = first; stage < COMBINED_STAGES; ++stage)
        SetStage(stage, StageState::ColourOperation, STAGE_DISABLE);
}

void SetColour(uint32_t stage, uint32_t operation, uint32_t argument1, uint32_t argument2)
{
    SetStage(stage, StageState::ColourOperation, operation);
    SetStage(stage, StageState::ColourArgument1, argument1);
    SetStage(stage, StageState::ColourArgument2, argument2);
}

void SetAlpha(uint32_t stage, uint32_t operation, uint32_t argument1, uint32_t argument2)
{
    SetStage(stage, StageState::AlphaOperation, operation);
    SetStage(stage, StageState::AlphaArgument1, argument1);
    SetStage(stage, StageState::AlphaArgument2, argument2);
}

// One stage alone, which either shows the texture or not.
void CombineSingle(uint32_t operation)
{
    SetStage(0, StageState::ColourOperation, operation);
    SetStage(0, StageState::Result, STAGE_CURRENT);
    DisableStages(1);
}

// A shadow box: its texture plus the stage's constant, then times what the stages before gave.
void CombineShadowBox(uint32_t stage)
{
    // The multiplication in stage + 1 takes the earlier result from the temporary register,
    // because the box itself overwrites the current one. With stage 2, stage 0 writes current,
    // stage 1 temporary, stage 2 the box into current, and stage 3 multiplies the two.
    if (stage >= 2)
    {
        SetStage(stage - 2, StageState::Result, STAGE_CURRENT);
        SetStage(stage - 1, StageState::Result, STAGE_TEMPORARY);
    }
    else if (stage == 1)
    {
        SetStage(0, StageState::Result, STAGE_TEMPORARY);
        // Here the box ends in stage 2, so a stage 3 left on from an earlier setting would still
        // change the pixel.
        SetStage(3, StageState::ColourOperation, STAGE_DISABLE);
    }
    SetStage(stage, StageState::Result, STAGE_CURRENT);
    SetColour(stage, STAGE_ADD, STAGE_TEXTURE, STAGE_CONSTANT);
    SetColour(stage + 1, STAGE_MODULATE, STAGE_TEMPORARY, STAGE_CURRENT);
    // The box changes the colour only: alpha is taken over from the stages before it.
    SetStage(stage + 1, StageState::AlphaOperation, STAGE_SELECT_1);
    SetStage(stage + 1, StageState::AlphaArgument1, STAGE_TEMPORARY);
}

// A shadow map on a projected picture adds its alpha alone, as the programs do: where both are dark it isn't black.
void CombineShadowMap(uint32_t stage)
{
    SetStage(0, StageState::Result, STAGE_CURRENT);
    // This has to come before the stage's own states, as it would switch off a stage of 2 or
    // above.
    DisableStages(2);
    SetStage(stage, StageState::Result, STAGE_CURRENT);
    SetStage(stage, StageState::ColourOperation, STAGE_SELECT_2);
    SetStage(stage, StageState::ColourArgument2, STAGE_CURRENT);
    // Smooth addition is a + b - a * b: 0.5 and 0.5 give 0.75, and the sum can't pass 1.
    SetAlpha(stage, STAGE_ADD_SMOOTH, STAGE_TEXTURE, STAGE_CURRENT);
}

// A reflection over the picture, by the factor's alpha or by the picture's, with or without a bump map between.
void CombineReflection(uint32_t kind)
{
    // Only the operation is set for the colour. Its arguments are those that SetColourCombiner has
    // left in stage 0.
    SetStage(0, StageState::ColourOperation, STAGE_MODULATE);
    SetAlpha(0, STAGE_MODULATE, STAGE_TEXTURE, STAGE_FACTOR);
    SetStage(0, StageState::Result, STAGE_CURRENT);
    SetStage(1, StageState::ColourArgument1, STAGE_TEXTURE);
    SetStage(1, StageState::ColourArgument2, STAGE_CURRENT);
    SetStage(1, StageState::Result, STAGE_CURRENT);
    SetStage(1, StageState::AlphaOperation, STAGE_SELECT_2);
    SetStage(1, StageState::AlphaArgument2, STAGE_CURRENT);

    // Kinds 1 and 4 blend the reflection in stage 1 and differ in whose alpha weighs it. For 2 and
    // 8 the bump map takes stage 1, read with coordinate set 0, and the reflection moves on to
    // stage 2. Other kinds keep the colour operation that stage 1 had.
    switch (kind)
    {
    case 1:
        SetStage(1, StageState::ColourOperation, STAGE_BLEND_FACTOR_ALPHA);
        break;
    case 4:
        SetStage(1, StageState::ColourOperation, STAGE_BLEND_CURRENT_ALPHA);
        break;
    case 2:
    case 8:
        SetColour(2, STAGE_BLEND_FACTOR_ALPHA, STAGE_TEXTURE, STAGE_CURRENT);
        SetStage(1, StageState::Coordinates, 0);
        SetStage(1, StageState::ColourOperation, STAGE_BUMP_ENVIRONMENT);
        break;
    default:
        break;
    }
}

// Both tables are indexed by T_FACTOR_CODE.
constexpr uint32_t SOURCE_FACTORS[] = {
    BLEND_ZERO, BLEND_SOURCE_ALPHA, BLEND_DESTINATION_COLOUR, BLEND_DESTINATION_ALPHA,
    BLEND_ONE, BLEND_INVERSE_SOURCE_ALPHA, BLEND_INVERSE_DESTINATION_COLOUR, BLEND_INVERSE_DESTINATION_ALPHA,
};
// Differs from the source table at codes 2 and 6 alone: a source is weighed by the destination's
// colour, a destination by the source's.
constexpr uint32_t DESTINATION_FACTORS[] = {
    BLEND_ZERO, BLEND_SOURCE_ALPHA, BLEND_SOURCE_COLOUR, BLEND_DESTINATION_ALPHA,
    BLEND_ONE, BLEND_INVERSE_SOURCE_ALPHA, BLEND_INVERSE_SOURCE_COLOUR, BLEND_INVERSE_DESTINATION_ALPHA,
};

// Codes outside the tables leave the factor as it is.
void SetFactor(RenderState state, uint32_t code, const uint32_t (&factors)[8], uint32_t lastCodeFactor)
{
    if (code < std::size(factors))
        Device().SetRenderState(state, factors[code]);
    else if (code == FACTOR_DESTINATION_COLOUR)
        Device().SetRenderState(state, lastCodeFactor);
}

// Where the tables don't cover FACTOR_DESTINATION_COLOUR, it gives inverse source alpha for the
// source and destination colour for the destination.
void SetFactors(RenderState sourceState, uint32_t source, RenderState destinationState, uint32_t destination)
{
    SetFactor(sourceState, source, SOURCE_FACTORS, BLEND_INVERSE_SOURCE_ALPHA);
    SetFactor(destinationState, destination, DESTINATION_FACTORS, BLEND_DESTINATION_COLOUR);
}
}

// Type 1 shows argument 2 without the texture. Types 3 and 4 only name the texture as argument 1
// and leave the operation to SetStageCombiner; 4 also turns the specular colour on. Any other type
// changes argument 2 alone.
void SetColourCombiner(uint32_t type, bool constant)
{
    switch (type)
    {
    case 1:
        Device().SetRenderState(RenderState::Specular, 0);
        SetStage(0, StageState::ColourOperation, STAGE_SELECT_2);
        break;
    case 3:
    case 4:
        Device().SetRenderState(RenderState::Specular, type == 4);
        SetStage(0, StageState::ColourArgument1, STAGE_TEXTURE);
        break;
    default:
        break;
    }
    SetStage(0, StageState::ColourArgument2, constant ? STAGE_FACTOR : STAGE_DIFFUSE);
}

// Types 0 and 1 work on stage 0 and ignore both stage and kind. Types 3 and 5 use stage, 7 uses
// kind, and the rest change nothing.
void SetStageCombiner(uint32_t stage, uint32_t type, uint32_t kind)
{
    switch (type)
    {
    case 0: CombineSingle(STAGE_SELECT_2); break;
    case 1: CombineSingle(STAGE_MODULATE); break;
    case 3: CombineShadowBox(stage); break;
    case 5: CombineShadowMap(stage); break;
    case 7: CombineReflection(kind); break;
    default: break;
    }
}

// Type 2 takes alpha from argument 2 alone, type 3 multiplies it by the texture's. Other types
// keep the operation and only choose argument 2.
void SetAlphaCombiner(uint32_t type, bool constant)
{
    if (type == 2)
    {
        SetStage(0, StageState::AlphaOperation, STAGE_SELECT_2);
    }
    else if (type == 3)
    {
        SetStage(0, StageState::AlphaArgument1, STAGE_TEXTURE);
        SetStage(0, StageState::AlphaOperation, STAGE_MODULATE);
    }
    SetStage(0, StageState::AlphaArgument2, constant ? STAGE_FACTOR : STAGE_DIFFUSE);
}

void SetBlendFunction(uint32_t source, uint32_t destination)
{
    SetFactors(RenderState::BlendSource, source, RenderState::BlendDestination, destination);
    // One times the source plus zero times the destination is the source itself, so blending can
    // be off for that pair.
    Device().SetRenderState(RenderState::Blend, source != FACTOR_ONE || destination != FACTOR_ZERO);
}

// Leaves the blend switch alone: these factors count only while SetBlendFunction has blending on.
void SetAlphaBlendFunction(uint32_t source, uint32_t destination)
{
    SetFactors(RenderState::AlphaBlendSource, source, RenderState::AlphaBlendDestination, destination);
}
