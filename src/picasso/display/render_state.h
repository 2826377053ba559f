// The states of the device that the 2D and the 3D layer set, one small call each.
#pragma once

#include <cstdint>

#include "host/display/states.h"
#include "picasso/display/card.h"
#include "vuzivov/vector.h"

struct T_PROGRAM_RESOURCE;

// --- Viewport
void SetViewport(int32_t x, int32_t y, int32_t w, int32_t h);
void SetViewportCorners(int32_t x0, int32_t y0, int32_t x1, int32_t y1);   // cut to the screen or a larger target

// --- Colours and blending (more in drawing_mode.h)
void     SetTextureConstantColour(uint32_t colour);     // tints the textures drawn until it is white again
uint32_t GetTextureConstantColour();
void     NoteTextureConstantColour(uint32_t colour);    // remembered for the batches to come, not sent
void     SetTextureFactorLevel(float level);            // the same as a grey, 0 to 1
void     SetColourKey(uint32_t colour);
uint32_t GetColourKey();
void     SetColourWriteMask(uint32_t mask);             // T_WRITE_MASK
void     SetColourWriteMaskN(uint32_t n, uint32_t mask);    // of render target 1 + n
void     SetAlphaTestReferenceValue(uint32_t value);    // 0 to 255

// --- Rasteriser
void SetCullMode(uint32_t code);            // 1 counter-clockwise, 2 clockwise, else none
void SetWireFrameMode(bool on);
void SetLastPixel(bool on);                 // lines include their end
void SetDitherMode(uint32_t mode);
void SetAntiAliasMode(bool on);
void SetClipStatusFlags(uint16_t flags);

// --- Depth
enum T_DEPTH_FUNCTION : uint32_t
{
    DEPTH_NEVER, DEPTH_LESS, DEPTH_EQUAL, DEPTH_LESS_EQUAL, DEPTH_GREATER, DEPTH_NOT_EQUAL, DEPTH_GREATER_EQUAL, DEPTH_ALWAYS,
};
void SetDepthBufferMode(uint32_t mode);     // T_DEPTH_MODE; DEPTH_W is the z-buffer on devices without a w-buffer
void SetDepthBufferFunction(uint32_t function);
void SetDefaultDepthFunction();
void SetDepthBias(float bias);              // above 0: nearer to the eye

// --- Texture stages. Filters (T_SAMPLE_FILTER) are lowered to what the device has.
void     SetTextureFilter(uint32_t stage, uint32_t minification, uint32_t magnification);
void     SetMipFilter(uint32_t stage, uint32_t filter);
void     SetMaxAnisotropy(uint32_t stage, uint32_t samples);
uint32_t GetMaxAnisotropy();
void     SetTextureAddressMode(uint32_t stage, uint32_t u, uint32_t v);    // T_ADDRESS
void     SetBorderColour(uint32_t stage, uint32_t colour);
void     SetMipMapLodBias(uint32_t stage, float bias);
void     SetTextureWrap(uint32_t stage, uint32_t word);                    // bits 29, 30, 31: u, v, w wrap
uint32_t GetTextureWrap();                                                 // of stage 0
void     SetBumpEnvMatrix(uint32_t stage, float scale);
void     SetStageConstant(uint32_t stage, uint32_t colour);
void     SetTexCoordIndex2(uint32_t stage);
void     SetStageTexture(uint32_t stage, T_CARD_TEXTURE* texture);         // NO_CARD_TEXTURE unbinds

// Flags beside a T_COORDINATE_SOURCE.
constexpr uint32_t COORDINATES_SOURCE_MASK   = 0x70000;
constexpr uint32_t COORDINATES_WORLD_ALIGNED = 0x80000;     // turned back by the camera's rotation
constexpr uint32_t COORDINATES_PROJECTED     = 0x100000;
void SetVertexLightingMode(uint32_t stage, uint32_t coordinateIndex, uint32_t flags);

// --- Transforms, lights and fog of fixed-function drawing
void SetWorldMatrix(const FMATRIX* matrix);
void SetViewMatrix(const FMATRIX* matrix);
void SetProjectionMatrix(const FMATRIX* matrix);
void SetTextureMatrix(uint32_t stage, const FMATRIX* matrix);

void SetMaterial(const T_CARD_MATERIAL* material);
void SetLight(uint32_t n, const T_CARD_LIGHT* light);
void EnableLight(uint32_t n, bool on);
void SetLightingMode(bool on);              // with white ambient light
void SetFogColour(uint32_t colour);
void SetFogVertexMode();                    // grows with the square of the distance from the eye
void SetFogDensity(float density);
void SetFogRange(float start, float end);

// --- Points
constexpr uint32_t POINT_SPRITES = 1;       // textured
constexpr uint32_t POINT_SCALED  = 2;       // by distance
void  SetPointSpriteMode(uint32_t flags);
float GetMaxPointSize();

// --- Programs. Null: the fixed function.
void SetVertexProgram(const T_PROGRAM_RESOURCE* program);
void SetFragmentProgram(const T_PROGRAM_RESOURCE* program);
bool IsVertexProgramBound();
void SetVertexProgramConstants(uint32_t firstRegister, const float* data, uint32_t registers);     // four floats each
void SetFragmentProgramConstants(uint32_t firstRegister, const float* data, uint32_t registers);

// --- Vertex formats. The first four also unbind the vertex program.
enum T_VERTEX_FORMAT : uint32_t
{
    FORMAT_DEFAULT = 0x2C4,     // transformed position, colour, specular, two texture sets: 40 bytes
    FORMAT_2D      = 0x144,     // transformed position, colour, one texture set: 28 bytes
    FORMAT_CUBE_2D = 0x10144,   // the same with three texture coordinates: 32 bytes
    FORMAT_3D      = 0x142,     // position, colour, one texture set: 24 bytes
    FORMAT_POINTS  = 0x62,      // position, size, colour: 20 bytes
};
void     SetFixedFormatDefault();
void     SetFixedFormat2D();
void     SetFixedFormatCube2D();
void     SetFixedFormat3D();
void     SetVertexFVF(uint32_t format);
void     SetDefaultVertexDeclaration();     // position, normal, colour, one texture set: 36 bytes
void     SetParticuleVertexDeclaration();   // position, two colours, five sets of 2, 2, 4, 4, 4 coordinates: 84 bytes
uint32_t CalcVertexFVF(uint32_t vertexFlags, bool lit);
