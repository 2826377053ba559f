// States of the device, translated from the engine's codes to the device's.
#include "picasso/display/render_state.h"

#include <algorithm>

#include "picasso/display/clip.h"
#include "picasso/display/device.h"
#include "picasso/display/frame.h"
#include "picasso/display/program_resource.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"
#include "vuzivov/matrix.h"

namespace
{
// Values that are read back or compared, beside the device's own.
uint32_t textureConstantColour = COLOUR_WHITE;
// Kept here alone: setting the key sends nothing to the device.
uint32_t colourKey;
uint32_t textureWrap;
bool vertexProgramBound;

constexpr float DEPTH_BIAS_UNIT = 0.000002f;

T_CARD_PROGRAM* CardProgram(const T_PROGRAM_RESOURCE* program)
{
    // A program that has no card object, for instance one that is not activated, counts as no
    // program at all.
    return program ? program->card : nullptr;
}
}

// --- Viewport

void SetViewport(int32_t x, int32_t y, int32_t w, int32_t h)
{
    // The depth range is the full 0 to 1 for every viewport set through here.
    Device().SetViewport({x, y, w, h, 0.0f, 1.0f});
}

void SetViewportCorners(int32_t x0, int32_t y0, int32_t x1, int32_t y1)
{
    const T_RECT limits = GetDrawingLimits();
    x0 = std::max<int32_t>(x0, 0);
    y0 = std::max<int32_t>(y0, 0);
    // The far corner is exclusive. On a 640 by 480 screen, corners (-10, 20) and (700, 100) become
    // a viewport at (0, 20), 640 wide and 80 high. A larger texture in slot 0 raises these limits.
    x1 = std::min<int32_t>(x1, limits.x1);
    y1 = std::min<int32_t>(y1, limits.y1);
    if (x0 < x1 && y0 < y1)
        SetViewport(x0, y0, x1 - x0, y1 - y0);
    else
        SetViewport(0, 0, 1, 1);
}

// --- Colours

void SetTextureConstantColour(uint32_t colour)
{
    textureConstantColour = colour;
    Device().SetRenderState(RenderState::TextureFactor, colour);
}

uint32_t GetTextureConstantColour()
{
    return textureConstantColour;
}

void NoteTextureConstantColour(uint32_t colour)
{
    // Changes the remembered colour alone, for a caller that has set the device's texture factor
    // itself.
    textureConstantColour = colour;
}

void SetTextureFactorLevel(float level)
{
    // The level is meant to lie between 0 and 1: 0.5 gives 127 and the word 0x7F7F7F7F, the same
    // in all four channels. The mask wraps instead of clamping, so 2.0 gives 510 and then 254. The
    // remembered constant colour is not changed, so GetTextureConstantColour does not show this
    // value.
    const uint32_t grey = static_cast<uint32_t>(static_cast<int32_t>(level * 255.0f)) & 0xFF;
    Device().SetRenderState(RenderState::TextureFactor, grey * 0x01010101);
}

void SetColourKey(uint32_t colour)
{
    colourKey = colour;
}

uint32_t GetColourKey()
{
    return colourKey;
}

void SetColourWriteMask(uint32_t mask)
{
    Device().SetRenderState(RenderState::WriteMask0, mask);
}

void SetColourWriteMaskN(uint32_t n, uint32_t mask)
{
    // Counts from the second target: n = 0 is mask 1, and every other n is mask 2. Mask 0 has its
    // own function above.
    Device().SetRenderState(n ? RenderState::WriteMask2 : RenderState::WriteMask1, mask);
}

void SetAlphaTestReferenceValue(uint32_t value)
{
    Device().SetRenderState(RenderState::AlphaReference, value & 0xFF);
}

// --- Rasteriser

void SetCullMode(uint32_t code)
{
    // Codes other than the two directions turn culling off.
    Device().SetRenderState(RenderState::Cull, code == CULL_COUNTER_CLOCKWISE || code == CULL_CLOCKWISE ? code : uint32_t{CULL_NONE});
}

void SetWireFrameMode(bool on)
{
    Device().SetRenderState(RenderState::Wireframe, on);
}

void SetLastPixel(bool on)
{
    Device().SetRenderState(RenderState::LastPixel, on);
}

void SetDitherMode(uint32_t mode)
{
    Device().SetRenderState(RenderState::Dither, mode != 0);
}

void SetAntiAliasMode(bool on)
{
    // Switching on is ignored when the screen has no multisampling; switching off goes through in
    // either case.
    if (!on || _PicassoBase->multisampleType)
        Device().SetRenderState(RenderState::Multisample, on);
}

void SetClipStatusFlags(uint16_t flags)
{
    // A pure device does not keep the clip status, so there is nothing to set.
    if (Device().Caps().pureDevice)
        return;
    Device().SetRenderState(RenderState::ClipUnion, flags);
    Device().SetRenderState(RenderState::ClipIntersection, flags);
}

// --- Depth

void SetDepthBufferMode(uint32_t mode)
{
    switch (mode)
    {
    case DEPTH_OFF:
        Device().SetRenderState(RenderState::DepthMode, DEPTH_OFF);
        break;
    case DEPTH_Z:
    // Codes 3 and 4 are taken as second names for the Z and W modes, and codes unknown here leave
    // the mode as it was.
    case 3:
        Device().SetRenderState(RenderState::DepthMode, DEPTH_Z);
        break;
    case DEPTH_W:
    case 4:
        // A card without a W buffer gets the Z buffer in its place, so depth testing stays on.
        Device().SetRenderState(RenderState::DepthMode, Device().Caps().wBuffer ? DEPTH_W : DEPTH_Z);
        break;
    default:
        break;
    }
}

void SetDepthBufferFunction(uint32_t function)
{
    if (function <= DEPTH_ALWAYS)
        Device().SetRenderState(RenderState::DepthCompare, COMPARE_NEVER + function);
}

void SetDefaultDepthFunction()
{
    SetDepthBufferFunction(DEPTH_LESS_EQUAL);
}

void SetDepthBias(float bias)
{
    // The sign is turned: a bias of 10 becomes -0.00002, which lowers the depth and lets the
    // surface pass a less-equal test against one in the same plane. Without the capability the
    // call does nothing.
    if (Device().Caps().depthBias)
        Device().SetRenderValue(RenderValue::DepthBias, -bias * DEPTH_BIAS_UNIT);
}

// --- Transforms, lights and fog

void SetWorldMatrix(const FMATRIX* matrix)
{
    Device().SetTransform(Transform::World, matrix->m);
}

void SetViewMatrix(const FMATRIX* matrix)
{
    Device().SetTransform(Transform::View, matrix->m);
}

void SetProjectionMatrix(const FMATRIX* matrix)
{
    Device().SetTransform(Transform::Projection, matrix->m);
}

void SetMaterial(const T_CARD_MATERIAL* material)
{
    Device().SetMaterial(*material);
}

void SetLight(uint32_t n, const T_CARD_LIGHT* light)
{
    Device().SetLight(n, *light);
}

void EnableLight(uint32_t n, bool on)
{
    Device().EnableLight(n, on);
}

void SetLightingMode(bool on)
{
    Device().SetRenderState(RenderState::Lighting, on);
    // Set whether lighting goes on or off, so lit surfaces start from full ambient light.
    Device().SetRenderState(RenderState::Ambient, COLOUR_WHITE);
}

void SetFogColour(uint32_t colour)
{
    Device().SetRenderState(RenderState::FogColour, colour);
}

void SetFogVertexMode()
{
    // Exponential fog takes its strength from SetFogDensity; the start and end of SetFogRange
    // belong to linear fog.
    Device().SetRenderState(RenderState::FogVertexMode, FOG_EXPONENTIAL_SQUARED);
    Device().SetRenderState(RenderState::FogRange, 1);
}

void SetFogDensity(float density)
{
    Device().SetRenderValue(RenderValue::FogDensity, density);
}

void SetFogRange(float start, float end)
{
    Device().SetRenderValue(RenderValue::FogStart, start);
    Device().SetRenderValue(RenderValue::FogEnd, end);
}

// --- Points

void SetPointSpriteMode(uint32_t flags)
{
    Device().SetRenderState(RenderState::PointSprites, (flags & POINT_SPRITES) != 0);
    Device().SetRenderState(RenderState::PointScaling, (flags & POINT_SCALED) != 0);
    Device().SetRenderValue(RenderValue::PointScaleC, 1.0f);
    // Points go through the fixed function, so a bound vertex program has to leave before the
    // format is set. Flags of 0 bring back the default format, but not the program that was bound.
    SetVertexProgram(nullptr);
    SetVertexFVF(flags ? FORMAT_POINTS : FORMAT_DEFAULT);
}

float GetMaxPointSize()
{
    return _PicassoBase->maxPointSize;
}

// --- Programs

void SetVertexProgram(const T_PROGRAM_RESOURCE* program)
{
    // Follows the card's object and not the argument: a resource without one leaves the flag
    // false, in step with the null that the device receives.
    vertexProgramBound = CardProgram(program) != nullptr;
    Device().SetVertexProgram(CardProgram(program));
}

void SetFragmentProgram(const T_PROGRAM_RESOURCE* program)
{
    Device().SetFragmentProgram(CardProgram(program));
}

bool IsVertexProgramBound()
{
    return vertexProgramBound;
}

void SetVertexProgramConstants(uint32_t firstRegister, const float* data, uint32_t registers)
{
    // Counted in registers of four floats each, so data must hold four times as many values as
    // registers.
    Device().SetVertexConstants(firstRegister, data, registers);
}

void SetFragmentProgramConstants(uint32_t firstRegister, const float* data, uint32_t registers)
{
    Device().SetFragmentConstants(firstRegister, data, registers);
}

// --- Vertex formats

void SetVertexFVF(uint32_t format)
{
    Device().SetVertexFormat(format);
}

static void SetFixedFormat(uint32_t format)
{
    // A fixed format describes vertices for the fixed function, so each of these calls also
    // unbinds the vertex program, and a caller who still needs it must set it again.
    SetVertexProgram(nullptr);
    SetVertexFVF(format);
}

void SetFixedFormatDefault()
{
    SetFixedFormat(FORMAT_DEFAULT);
}

void SetFixedFormat2D()
{
    SetFixedFormat(FORMAT_2D);
}

void SetFixedFormatCube2D()
{
    SetFixedFormat(FORMAT_CUBE_2D);
}

void SetFixedFormat3D()
{
    SetFixedFormat(FORMAT_3D);
}

uint32_t CalcVertexFVF(uint32_t vertexFlags, bool lit)
{
    constexpr uint32_t PLAIN_MASK = 0x1FC7B, TEXTURE_SETS = 0x70, TWO_SETS = 0x30, TEXTURE_ALPHA = 0x1000;
    // Vertices that arrive lit carry no normal, since it would serve the lighting alone.
    const uint32_t     base = VERTEX_DIFFUSE | VERTEX_POSITION | (lit ? 0 : VERTEX_NORMAL);

    // The mask drops colour key, culling and fog, which do not change what a vertex holds.
    // Translucent drawing with culling, 0x14900, thus becomes 0x14800 and needs no texture
    // coordinates.
    const uint32_t plain = vertexFlags & PLAIN_MASK;
    if (plain == 0 || plain == 0x14400 || plain == 0x14800)
        return base;

    // The combiner bits decide how many coordinate sets there are: 0x00011 has 0x10 and gets one,
    // while 0x30 gets two.
    switch (vertexFlags & TEXTURE_SETS)
    {
    case 0x10:
    case 0x20:
    case 0x40:
    case 0x50:
        return base | VERTEX_COORDINATES_1;
    case TWO_SETS:
        return base | VERTEX_COORDINATES_2;
    default:
        // Without one of those combiners the texture may still supply the alpha: DRAW_TEXT,
        // 0x15008, has 0x1000 set and so needs one coordinate set.
        return vertexFlags & TEXTURE_ALPHA ? base | VERTEX_COORDINATES_1 : base;
    }
}

// --- The wrap word of stage 0 lives here for the triangle clipper

void SetTextureWrap(uint32_t stage, uint32_t word)
{
    constexpr uint32_t WRAP_BITS = 29;
    if (stage == 0)
        textureWrap = word;
    // The device gets the top three bits, so 0xA0000000 becomes 5, while the whole word is kept
    // for stage 0. Adding the stage relies on the wrap states following one another in
    // RenderState.
    Device().SetRenderState(static_cast<RenderState>(uint32_t(RenderState::Wrap0) + stage), word >> WRAP_BITS);
}

uint32_t GetTextureWrap()
{
    return textureWrap;
}
