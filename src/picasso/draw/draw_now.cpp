// Textures drawn at once, texture stages, and rendering into textures.
#include "picasso/display/clip.h"
#include "picasso/display/drawing_mode.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw.h"
#include "picasso/draw/draw_buffers.h"
#include "picasso/draw/primitive_list.h"
#include "picasso/picasso_base.h"
#include "vuzivov/matrix.h"

namespace
{
// Draws textures straight away and turns textures into render targets. BeginTextureDrawing sets
// colour, texture, mode, filter and address modes on stage 0, and DrawTextureQuadNow wraps that
// round one fan of four corners before going back to the defaults. DrawRotatedTexture works out
// turned corners and hands them to it. A texture pass differs: BeginTexturePass only queues the
// source quad, so RenderTextureThroughProgram has to flush before it ends the scene and lets go of
// the target.
uint32_t ModeNow(const T_TEXTURE* texture)
{
    if (texture->alphaInUse)
        return DRAW_TEXTURE_ALPHA | DRAW_CONSTANT_COLOUR;
    return (texture->textureFlags & TEXTURE_BLEND ? DRAW_TEXTURE_CONSTANT : DRAW_TEXTURE_OPAQUE) | DRAW_CONSTANT_COLOUR;
}
}

void InitVertexRectXY(T_TEX_VERTEX* quad, float x, float y, float w, float h)
{
    // Corners go round the edge from top left, as a triangle fan needs. InitVertexRectST uses the
    // same order, so index i means the same corner in both.
    const float corners[4][2] = {{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}};
    for (int i = 0; i < 4; ++i)
    {
        quad[i].x = corners[i][0];
        quad[i].y = corners[i][1];
        quad[i].z = 0.0f;
        quad[i].rhw = 1.0f;
    }
}

void InitVertexRectST(T_TEX_VERTEX* quad, float s, float t, float ds, float dt)
{
    const float corners[4][2] = {{s, t}, {s + ds, t}, {s + ds, t + dt}, {s, t + dt}};
    for (int i = 0; i < 4; ++i)
    {
        quad[i].u = corners[i][0];
        quad[i].v = corners[i][1];
    }
}

void BeginTextureDrawing(T_TEXTURE* texture)
{
    const uint32_t filter = texture->textureFlags & TEXTURE_LINEAR ? FILTER_LINEAR : FILTER_POINT;
    SetTextureConstantColour(GetConstantColour());
    BindTexture(0, texture);
    SetDrawingMode(ModeNow(texture));
    SetTextureFilter(0, filter, filter);
    SetTextureAddressMode(0, texture->addressU, texture->addressV);
}

void EndTextureDrawing()
{
    SetDefaultDrawingMode();
    SetTextureFilter(0, FILTER_LINEAR, FILTER_LINEAR);
    SetTextureFilter(1, FILTER_LINEAR, FILTER_LINEAR);
}

void DrawTextureQuadNow(T_TEXTURE* texture, T_TEX_VERTEX* quad)
{
    if (!HasCardTexture(texture->card))
        return;
    // Replaces any u and v the caller stored: the quad shows the whole texture.
    InitVertexRectST(quad, 0.0f, 0.0f, 1.0f, 1.0f);
    BeginTextureDrawing(texture);
    SetFixedFormat2D();
    DrawTriangleFanUP(quad, 4, sizeof(T_TEX_VERTEX));
    SetFixedFormatDefault();
    SetTextureFilter(0, FILTER_LINEAR, FILTER_LINEAR);
    SetDefaultDrawingMode();
}

void DrawRotatedTexture(T_TEXTURE* texture, float x, float y, float angle, float w, float h)
{
    T_TEX_VERTEX quad[4] = {};
    FMATRIX2     turn;
    MakeRot2D(&turn, angle);
    // Puts the hot spot at 0, 0, the point the turn goes round. With hotX 16, a width of 64 and w
    // 128, the left edge lies at -32.
    InitVertexRectXY(quad, -texture->hotX * w / texture->width, -texture->hotY * h / texture->height, w, h);
    for (T_TEX_VERTEX& corner : quad)
    {
        const fvector2 offset = {corner.x, corner.y};
        fvector2       turned;
        ApplyRot2D(&turn, &offset, &turned);
        // PIXEL_CENTRE comes off after the turn, so it is not rotated with the corner.
        corner.x = x - PIXEL_CENTRE + turned.x;
        corner.y = y - PIXEL_CENTRE + turned.y;
    }
    DrawTextureQuadNow(texture, quad);
}

// --- Binding

void BindTexture(uint32_t stage, T_TEXTURE* texture)
{
    // ForgetTexture looks through these pointers when a texture is about to be freed.
    _PicassoBase->boundTextures[stage] = texture;
    SetStageTexture(stage, texture ? texture->card : nullptr);
}

void BindTextureClamped(uint32_t stage, T_TEXTURE* texture)
{
    BindTexture(stage, texture);
    SetTextureAddressMode(stage, ADDRESS_CLAMP, ADDRESS_CLAMP);
    SetTextureFilter(stage, FILTER_LINEAR, FILTER_LINEAR);
}

// --- Rendering into textures

void BeginRenderToTexture(T_TEXTURE* texture, uint32_t colour, bool withDepth)
{
    if (!SetRenderTargetTexture(texture, 0, 0, 0))
        return;
    // SetClip below replaces the caller's clip rectangle, so it is kept here and put back after
    // the clear.
    const T_CLIP clip = ClipRectangle;
    SetClip(0, 0, texture->width, texture->height);
    if (withDepth)
        ClearScreen(colour);
    else
        ClearColourBuffer(colour);
    ClipRectangle = clip;
    RestoreDefaultRenderTargets();
}

void BeginTexturePass(T_TEXTURE* target, T_TEXTURE* source)
{
    SetRenderTargetTexture(target, 0, 0, 0);
    BeginScene();
    SetClip(0, 0, target->width, target->height);
    SetViewport(0, 0, target->width, target->height);
    DrawTextureRect(source, 0.0f, 0.0f, target->width, target->height);
}

void RenderTextureThroughProgram(T_TEXTURE* target, T_TEXTURE* source, const T_PROGRAM_RESOURCE* program)
{
    BeginTexturePass(target, source);
    // The source quad is still only queued here. It must be flushed while the scene is open and
    // the target is set.
    FlushDrawBuffers(nullptr, program, true);
    EndScene();
    ReleaseRenderTargetSurface();
}
