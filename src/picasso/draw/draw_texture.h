// Textures as rectangles on the screen. Positions and sizes are in pixels; the texture's hot spot lies at x, y.
#pragma once

#include <cstdint>

#include "picasso/texture/texture.h"

struct T_PROGRAM_RESOURCE;

// --- Buffered: drawn by FlushDrawBuffers. A texture must live until then.
void DrawTexture(T_TEXTURE* texture, float x, float y);
void DrawTextureRect(T_TEXTURE* texture, float x, float y, float w, float h);
void DrawTextureFrame(T_TEXTURE* texture, uint32_t face, float x, float y, float w, float h);      // of a cube texture
void DrawTextureCut(T_TEXTURE* texture, const T_TEX_CUT* cut, float x, float y);
void DrawTextureCutScaled(T_TEXTURE* texture, const T_TEX_CUT* cut, float x, float y, float scale);   // hot spot: a part of the texture
void DrawTextureScaled(T_TEXTURE* texture, float x, float y, float scale);
void DrawTextureScaledXY(T_TEXTURE* texture, float x, float y, float scaleX, float scaleY);
void DrawRotScaleTexture(T_TEXTURE* texture, float x, float y, float angle, float scale);          // not clipped

// Fills a rectangle with the texture laid out from an origin: tile size and texture coordinates of one tile.
void DrawTextureUV(T_TEXTURE* texture, float originX, float originY, float tileWidth, float tileHeight,
                   float x, float y, float w, float h, float scaleU, float scaleV);

void     SetConstantColour(uint32_t colour);                    // tint of all textures to come, also after the flush
uint32_t GetConstantColour();
void     SetLastTextureBatchMode(const T_TEXTURE* texture, uint32_t mode);
void     ForgetTexture(const T_TEXTURE* texture);               // about to be freed: its queued quads go

// Colour mask of the channels to show; CHANNELS_ALL shows the texture as it is.
constexpr uint32_t CHANNELS_ALL = 0xFFFFFFFF;
extern uint32_t TextureChannelMask;
extern T_PROGRAM_RESOURCE* ChannelFilterProgram;                // "FP_filter_tex", or null

// --- Drawn at once
struct T_TEX_VERTEX
{
    float    x, y, z, rhw;
    uint32_t colour;
    float    u, v;
};
static_assert(sizeof(T_TEX_VERTEX) == 28);

void InitVertexRectXY(T_TEX_VERTEX* quad, float x, float y, float w, float h);
void InitVertexRectST(T_TEX_VERTEX* quad, float s, float t, float ds, float dt);
void BeginTextureDrawing(T_TEXTURE* texture);
void EndTextureDrawing();
void DrawTextureQuadNow(T_TEXTURE* texture, T_TEX_VERTEX* quad);
void DrawRotatedTexture(T_TEXTURE* texture, float x, float y, float angle, float w, float h);      // negative sizes mirror

// --- Binding
void BindTexture(uint32_t stage, T_TEXTURE* texture);            // null unbinds
void BindTextureClamped(uint32_t stage, T_TEXTURE* texture);

// --- Rendering into textures
void BeginRenderToTexture(T_TEXTURE* texture, uint32_t colour, bool withDepth);        // clears it
void BeginTexturePass(T_TEXTURE* target, T_TEXTURE* source);
void RenderTextureThroughProgram(T_TEXTURE* target, T_TEXTURE* source, const T_PROGRAM_RESOURCE* program);
