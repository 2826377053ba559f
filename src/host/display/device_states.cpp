/*
 * Gives the draw states their opening values and tells which flags a changed render state raises.
 * SetDefaultStates wipes the whole block first, and the helpers then fill in their defaults, so
 * they rely on that wipe and must run after it. It ends by marking everything as changed, so the
 * first draw looks at all of it. Later on, SetRenderState asks ChangesOf which bits to add to the
 * same word.
 */
#include "host/display/device_states.h"

#include <algorithm>
#include <iterator>

namespace
{
constexpr uint32_t WHITE = 0xFFFFFFFF;

// What isn't named here stays 0 from the wipe, so fog and the alpha test start switched off. A
// source factor of one and a destination factor of zero make a draw replace what is there: new * 1
// + old * 0.
void SetRenderDefaults(T_DEVICE_STATES* states)
{
    T_BY<RenderState, uint32_t>& render = states->render;
    render[RenderState::DepthMode]             = DEPTH_Z;
    render[RenderState::DepthWrite]            = 1;
    render[RenderState::DepthCompare]          = COMPARE_LESS_EQUAL;
    render[RenderState::AlphaCompare]          = COMPARE_ALWAYS;
    render[RenderState::BlendSource]           = BLEND_ONE;
    render[RenderState::BlendDestination]      = BLEND_ZERO;
    render[RenderState::AlphaBlendSource]      = BLEND_ONE;
    render[RenderState::AlphaBlendDestination] = BLEND_ZERO;
    render[RenderState::Cull]                  = CULL_COUNTER_CLOCKWISE;
    render[RenderState::Clipping]              = 1;
    render[RenderState::LastPixel]             = 1;
    render[RenderState::Multisample]           = 1;
    render[RenderState::WriteMask0]            = WRITE_ALL;
    render[RenderState::WriteMask1]            = WRITE_ALL;
    render[RenderState::WriteMask2]            = WRITE_ALL;
    render[RenderState::Lighting]              = 1;
    render[RenderState::LocalViewer]           = 1;
    render[RenderState::TextureFactor]         = WHITE;

    states->values[RenderValue::FogEnd]      = 1;
    states->values[RenderValue::FogDensity]  = 1;
    states->values[RenderValue::PointSize]   = 1;
    states->values[RenderValue::PointScaleA] = 1;
}

void SetStageDefaults(T_DEVICE_STATES* states)
{
    for (uint32_t stage = 0; stage < TEXTURE_STAGES; ++stage)
    {
        T_BY<StageState, uint32_t>& values = states->stages[stage];
        // Only stage 0 works at first: it multiplies the texture's colour with the current one, so
        // 0.5 and 0.8 give 0.4, and takes its alpha from the texture alone.
        values[StageState::ColourOperation] = stage == 0 ? STAGE_MODULATE : STAGE_DISABLE;
        values[StageState::AlphaOperation]  = stage == 0 ? STAGE_SELECT_1 : STAGE_DISABLE;
        values[StageState::ColourArgument1] = STAGE_TEXTURE;
        values[StageState::ColourArgument2] = STAGE_CURRENT;
        values[StageState::AlphaArgument1]  = STAGE_TEXTURE;
        values[StageState::AlphaArgument2]  = STAGE_CURRENT;
        values[StageState::Result]          = STAGE_CURRENT;
        values[StageState::Constant]        = WHITE;
        values[StageState::Coordinates]     = stage;
    }
    for (T_BY<SamplerState, uint32_t>& sampler : states->samplers)
    {
        sampler[SamplerState::AddressU]      = ADDRESS_WRAP;
        sampler[SamplerState::AddressV]      = ADDRESS_WRAP;
        sampler[SamplerState::AddressW]      = ADDRESS_WRAP;
        sampler[SamplerState::MinFilter]     = FILTER_POINT;
        sampler[SamplerState::MagFilter]     = FILTER_POINT;
        sampler[SamplerState::MaxAnisotropy] = 1;
    }
}

void SetLightDefaults(T_DEVICE_STATES* states)
{
    states->material.diffuse = {1, 1, 1, 1};
    // The lights get usable values but none is lit, as lightsOn stays 0. A light enabled without a
    // SetLight is thus white and directional.
    for (T_CARD_LIGHT& light : states->lights)
    {
        light.type           = LIGHT_DIRECTIONAL;
        light.diffuse        = {1, 1, 1, 0};
        light.direction[2]   = 1;
        light.attenuation[0] = 1;
    }
}
}

void SetDefaultStates(T_DEVICE_STATES* states, uint32_t width, uint32_t height)
{
    *states = {};
    SetRenderDefaults(states);
    SetStageDefaults(states);
    SetLightDefaults(states);
    // Identity matrices leave positions as they are, whereas the zeros of the wipe would collapse
    // all vertices to one point.
    for (T_DEVICE_STATES::T_MATRIX& matrix : states->transforms.values)
        matrix = {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};
    states->viewport    = {0, 0, static_cast<int32_t>(width), static_cast<int32_t>(height), 0, 1};
    states->targets[0]  = BACK_BUFFER;
    states->depthTarget = DEVICE_DEPTH;
    states->changed     = CHANGED_ALL;
}

// States without a case count as CHANGED_RASTER, so a new one that affects programs or their
// values needs its own case, or the draw looks at the wrong part.
uint32_t ChangesOf(RenderState state)
{
    switch (state)
    {
    case RenderState::Fog:
    case RenderState::AlphaTest:
    case RenderState::AlphaCompare:
    case RenderState::Specular:
    case RenderState::PointSprites:
    case RenderState::Wrap0: case RenderState::Wrap1: case RenderState::Wrap2: case RenderState::Wrap3:
    case RenderState::Wrap4: case RenderState::Wrap5: case RenderState::Wrap6: case RenderState::Wrap7:
    case RenderState::FogVertexMode:
    case RenderState::FogRange:
    case RenderState::Lighting:
    case RenderState::PointScaling:     return CHANGED_SHADERS;
    // These are numbers that a program reads, so a new alpha reference doesn't call for another
    // program, while a new alpha comparison above may.
    case RenderState::AlphaReference:
    case RenderState::FogColour:
    case RenderState::TextureFactor:    return CHANGED_FRAGMENT_VALUES;
    case RenderState::Ambient:          return CHANGED_LIGHTS;
    case RenderState::LocalViewer:      return CHANGED_VERTEX_VALUES;
    // The setter stores these, but without a bit the next draw isn't made to look at anything.
    case RenderState::NormaliseNormals:
    case RenderState::SoftwareVertices:
    case RenderState::ClipUnion:
    case RenderState::ClipIntersection: return 0;
    default:                            return CHANGED_RASTER;
    }
}
