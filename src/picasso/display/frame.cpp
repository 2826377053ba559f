// Scenes, presents, clears and render targets.
#include "picasso/display/frame.h"

#include <algorithm>

#include "picasso/display/card.h"
#include "picasso/display/clip.h"
#include "picasso/display/device.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"

namespace
{
// The textures bound as render targets; the larger one of slot 0 and the screen limits the clip rectangle.
struct T_TARGET_SLOT
{
    // Null marks a slot that holds no texture target.
    const T_TEXTURE* texture;
    uint32_t         level;
};
// This record stands beside the device's own targets: an entry changes once the device has taken
// the texture, or when its slot is released.
T_TARGET_SLOT slots[RENDER_TARGETS];
uint32_t      swaps;

T_CARD_SURFACE SurfaceOf(const T_TEXTURE* texture, uint32_t face, uint32_t level)
{
    // A face has meaning for cube textures alone, so for others the caller's face is replaced by
    // 0.
    return {SurfaceKind::Texture, texture->card, texture->textureFlags & TEXTURE_CUBE ? face : 0, level};
}

// Clear takes no rectangle, so the viewport is set to the clip rectangle first to bound it, and
// stays there afterwards. The far corner is exclusive: x0 = 10 and x1 = 110 give a width of 100.
void ClearWithinClip(uint32_t what, uint32_t colour, float depth)
{
    SetViewport(ClipRectangle.x0, ClipRectangle.y0, ClipRectangle.x1 - ClipRectangle.x0, ClipRectangle.y1 - ClipRectangle.y0);
    Device().Clear(what, colour, depth);
}
}

bool BeginScene()
{
    return Device().BeginScene();
}

void EndScene()
{
    Device().EndScene();
}

bool SwapScreenBuffers()
{
    // Counted before the present, so a swap that finds the device lost is counted too.
    ++swaps;
    return Device().Present() != DEVICE_LOST;
}

uint32_t CountSwaps()
{
    return swaps;
}

void ClearScreen(uint32_t colour)
{
    ClearScreenAndDepth(colour, 1.0f);
}

void ClearScreenAndDepth(uint32_t colour, float depth)
{
    ClearWithinClip(CLEAR_COLOUR | CLEAR_DEPTH, colour, depth);
}

void ClearColourBuffer(uint32_t colour)
{
    ClearWithinClip(CLEAR_COLOUR, colour, 1.0f);
}

void ClearDepthBuffer(float depth)
{
    // Here the corners are first cut to GetDrawingLimits, and an empty rectangle becomes a
    // viewport of one pixel.
    SetViewportCorners(ClipRectangle.x0, ClipRectangle.y0, ClipRectangle.x1, ClipRectangle.y1);
    Device().Clear(CLEAR_DEPTH, 0, depth);
}

// --- Gamma

void BuildGammaRamp(float red, float green, float blue, uint16_t ramp[3][256])
{
    const float gains[3] = {red, green, blue};
    for (int channel = 0; channel < 3; ++channel)
    {
        // A gain of 1 maps entry 255 to 65280. With a gain of 2, entry 128 would reach 65536, one
        // more than 16 bits hold, so the clamp makes it 65535; negative gains end at 0.
        for (int i = 0; i < 256; ++i)
            ramp[channel][i] = static_cast<uint16_t>(std::clamp(i * 256.0f * gains[channel], 0.0f, 65535.0f));
    }
}

void SetGammaGains(float red, float green, float blue)
{
    if (!Device().Caps().gamma)
        return;
    // Three gains of 1 ask for no correction, so no ramp is built and the device gets null.
    if (red == 1 && green == 1 && blue == 1)
        return Device().SetGammaRamp(nullptr);
    uint16_t channels[3][256];
    BuildGammaRamp(red, green, blue, channels);

    T_GAMMA_RAMP ramp;
    std::copy_n(channels[0], 256, ramp.red);
    std::copy_n(channels[1], 256, ramp.green);
    std::copy_n(channels[2], 256, ramp.blue);
    Device().SetGammaRamp(&ramp);
}

// --- Render targets

// Nothing can be read while it is drawn.
static void Unbind(const T_TEXTURE* texture)
{
    for (uint32_t stage = 0; stage < TEXTURE_STAGES; ++stage)
        if (_PicassoBase->boundTextures[stage] == texture)
            BindTexture(stage, nullptr);
}

bool SetRenderTargetTexture(T_TEXTURE* texture, uint32_t slot, uint32_t face, uint32_t level)
{
    // The card texture is tested first because SurfaceOf hands it to the device. On either failure
    // the slot's record and the texture's bindings stay as they were.
    if (!HasCardTexture(texture->card) || Device().SetRenderTarget(slot, SurfaceOf(texture, face, level)) != DEVICE_OK)
        return false;
    Unbind(texture);
    slots[slot] = {texture, level};
    return true;
}

void ReleaseRenderTargetSlots(uint32_t count)
{
    // The count is limited to the size of the array. The device's targets are not touched, so
    // callers change those themselves.
    std::fill_n(slots, std::min(count, RENDER_TARGETS), T_TARGET_SLOT{});
}

void ReleaseRenderTargetSurface()
{
    ReleaseRenderTargetSlots(1);
}

void SetDepthStencilTexture(T_TEXTURE* texture)
{
    Device().SetDepthTarget(texture ? SurfaceOf(texture, 0, 0) : NO_CARD_SURFACE);
}

void RestoreDefaultRenderTargets()
{
    Device().SetRenderTarget(0, BACK_BUFFER);
    Device().SetDepthTarget(DEVICE_DEPTH);
    // The records must go along with the device's targets, or GetDrawingLimits would still allow
    // for the old texture's size.
    ReleaseRenderTargetSlots(RENDER_TARGETS);
}

void ResetExtraRenderTargets()
{
    Device().SetRenderTarget(1, NO_CARD_SURFACE);
    Device().SetRenderTarget(2, NO_CARD_SURFACE);
    Device().SetDepthTarget(DEVICE_DEPTH);
}

T_RECT GetDrawingLimits()
{
    T_RECT limits;
    GetScreenRect(&limits);
    if (const T_TEXTURE* target = slots[0].texture)
    {
        // Each axis takes the larger value by itself, with the texture's size halved once per
        // level. A 2048 by 512 texture at level 1 counts as 1024 by 256, so a 640 by 480 screen
        // gives limits of 1024 by 480.
        limits.x1 = std::max(limits.x1, int16_t(target->width >> slots[0].level));
        limits.y1 = std::max(limits.y1, int16_t(target->height >> slots[0].level));
    }
    return limits;
}
