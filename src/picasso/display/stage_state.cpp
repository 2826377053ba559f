// States of the texture stages and their samplers.
#include <algorithm>

#include "picasso/display/device.h"
#include "picasso/display/render_state.h"
#include "picasso/picasso_base.h"
#include "vuzivov/matrix.h"

// A filter code above what the device offers is lowered to the highest code it has, so this relies
// on the codes rising with quality. Minification and magnification have separate limits.
void SetTextureFilter(uint32_t stage, uint32_t minification, uint32_t magnification)
{
    Device().SetSamplerState(stage, SamplerState::MinFilter, std::min(minification, FilterLimits.minification));
    Device().SetSamplerState(stage, SamplerState::MagFilter, std::min(magnification, FilterLimits.magnification));
}

void SetMipFilter(uint32_t stage, uint32_t filter)
{
    Device().SetSamplerState(stage, SamplerState::MipFilter, std::min(filter, FilterLimits.mip));
}

void SetMaxAnisotropy(uint32_t stage, uint32_t samples)
{
    // A request for 0 samples becomes 1. Nothing is cut at the upper end here; GetMaxAnisotropy
    // tells callers that bound.
    Device().SetSamplerState(stage, SamplerState::MaxAnisotropy, std::max(samples, 1u));
}

uint32_t GetMaxAnisotropy()
{
    return Device().Caps().maxAnisotropy;
}

void SetTextureAddressMode(uint32_t stage, uint32_t u, uint32_t v)
{
    Device().SetSamplerState(stage, SamplerState::AddressU, u);
    Device().SetSamplerState(stage, SamplerState::AddressV, v);
}

void SetBorderColour(uint32_t stage, uint32_t colour)
{
    Device().SetSamplerState(stage, SamplerState::BorderColour, colour);
}

// On a device without mip bias the call does nothing, and the caller isn't told.
void SetMipMapLodBias(uint32_t stage, float bias)
{
    if (Device().Caps().mipBias)
        Device().SetMipBias(stage, bias);
}

void SetBumpEnvMatrix(uint32_t stage, float scale)
{
    Device().SetBumpMatrix(stage, scale, 0.0f, 0.0f, scale);
}

void SetStageConstant(uint32_t stage, uint32_t colour)
{
    Device().SetStageState(stage, StageState::Constant, colour);
}

void SetTexCoordIndex2(uint32_t stage)
{
    Device().SetStageState(stage, StageState::Coordinates, 2);
}

void SetStageTexture(uint32_t stage, T_CARD_TEXTURE* texture)
{
    Device().SetTexture(stage, HasCardTexture(texture) ? texture : nullptr);
}

void SetTextureMatrix(uint32_t stage, const FMATRIX* matrix)
{
    // The texture transforms are numbered in sequence, so stage 2 uses Texture0 + 2.
    Device().SetTransform(static_cast<Transform>(uint32_t(Transform::Texture0) + stage), matrix->m);
}

namespace
{
// The coordinates of a world-aligned map turn back what the camera turned. Pictures of a mirroring ball turn with the
// view; the card has them upside down, as the camera's y axis points down the screen.
void SetGeneratedMatrix(uint32_t stage, uint32_t source, bool worldAligned)
{
    // The second row negates v and the last row adds 1, so v becomes 1 - v: 0.25 turns into 0.75.
    constexpr FMATRIX upsideDown = {{1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 1, 0, 1}};
    FMATRIX matrix = source == COORDINATES_FROM_SPHERE ? upsideDown : *GetIdentityMatrix();
    if (worldAligned && source != COORDINATES_FROM_SPHERE)
        TransposeFMatrixRot(&CurrentCameraMatrix, &matrix);
    SetTextureMatrix(stage, &matrix);
}

// Reflections need the true direction to the eye and normals of unit length, so both states change
// together. They belong to the device, not to a stage: the latest call counts for all stages.
void SetNormalStates(bool on)
{
    Device().SetRenderState(RenderState::LocalViewer, on);
    Device().SetRenderState(RenderState::NormaliseNormals, on);
}
}

void SetVertexLightingMode(uint32_t stage, uint32_t coordinateIndex, uint32_t flags)
{
    const uint32_t source = flags & COORDINATES_SOURCE_MASK;
    const bool     projected = flags & COORDINATES_PROJECTED;
    uint32_t       transform = projected ? uint32_t{TRANSFORM_PROJECTED} : 0;

    // Vertex programs make their own coordinates.
    if (source == COORDINATES_FROM_VERTEX || (_PicassoBase->shaderLevel && IsVertexProgramBound()))
    {
        SetNormalStates(false);
    }
    else
    {
        SetNormalStates(source == COORDINATES_FROM_MIRROR || source == COORDINATES_FROM_SPHERE);
        SetGeneratedMatrix(stage, source, flags & COORDINATES_WORLD_ALIGNED);
        // This is the number of coordinates the matrix hands on. A position gives 2 for a flat
        // map, or 4 when projected, as the division needs the fourth; the other generated sources
        // give 3.
        transform += source == COORDINATES_FROM_POSITION ? (projected ? 4 : 2) : 3;
    }
    Device().SetStageState(stage, StageState::CoordinateTransform, transform);
    // The source sits in bits 16 to 18 and the index below them, so adding joins the two as long
    // as the index stays under 0x10000.
    Device().SetStageState(stage, StageState::Coordinates, source + coordinateIndex);
}
