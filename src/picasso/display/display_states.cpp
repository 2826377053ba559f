// The states that every new or restored device starts with, and the helper textures.
#include "picasso/display/device.h"
#include "picasso/display/display.h"
#include "picasso/display/drawing_mode.h"
#include "picasso/display/render_state.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"
#include "picasso/texture/helper_textures.h"
#include "picasso/texture/texture_convert.h"

namespace
{
constexpr uint32_t DEFAULT_ALPHA_REFERENCE = 128;
constexpr uint32_t ALPHA_TEST_OFF = 7;

T_TEXTURE* checker;
T_TEXTURE* dot;

// Adapts CheckerTexel to the callback's order of arguments. Both helpers use it and differ only in
// size.
void HelperTexel(T_FCOLOUR* out, void*, float u, float v)
{
    CheckerTexel(u, v, out);
}

// Returns null when the texture can't be made; the next SetDefaultDeviceStates then tries again.
T_TEXTURE* CreateHelper(const char* name, uint32_t width, uint32_t height)
{
    T_TEXTURE* texture = CreateProceduralTexture(name, MODE_ARGB_8888, width, height, HelperTexel, nullptr);
    if (texture)
        texture->addressU = texture->addressV = ADDRESS_WRAP;
    return texture;
}

void SetDefaultStageStates(uint32_t stages)
{
    for (uint32_t stage = 0; stage < stages; ++stage)
    {
        SetMipFilter(stage, FILTER_POINT);
        SetTextureFilter(stage, FILTER_LINEAR, FILTER_LINEAR);
        SetTextureAddressMode(stage, ADDRESS_WRAP, ADDRESS_WRAP);
        SetBorderColour(stage, COLOUR_WHITE);
        SetBumpEnvMatrix(stage, 1.0f);
    }
    SetStageCombiner(0, 1, 0);
}
}

void SetDefaultDeviceStates(uint32_t screen)
{
    T_PICASSO_BASE* base = _PicassoBase;
    base->screenIndex = static_cast<uint16_t>(screen);
    // The limits are read first because the stage loop and stageMode below depend on
    // textureStages.
    GetDisplayInfo(INFO_TEXTURE_STAGES, &base->textureStages);
    GetDisplayInfo(INFO_TEXTURE_PERIOD, &base->texturePeriod);
    GetDisplayInfo(INFO_MAX_TEXTURE_WIDTH, &base->maxTextureSize);
    base->stageMode = base->textureStages == 1 ? 2 : 1;

    SetDefaultStageStates(base->textureStages);
    // Applies every group and sets the remembered mode word to a known value. SetDrawingMode
    // further down sends only differences from that word, so without this step a restored device
    // would miss states that the old word already contained.
    ResetDrawingMode();
    SetAlphaTestFunction(ALPHA_TEST_OFF);
    SetAlphaTestReferenceValue(DEFAULT_ALPHA_REFERENCE);
    SetTextureConstantColour(COLOUR_WHITE);
    SetFogVertexMode();
    SetFogColour(0xFFFFFF);
    SetColourKey(0);
    SetDefaultDepthFunction();
    SetDepthBufferMode(DEPTH_OFF);
    SetDepthWrite(true);
    SetLastPixel(true);
    SetDitherMode(0);
    SetAntiAliasMode(false);
    SetCullMode(CULL_NONE);
    SetDrawingMode(DRAW_DEFAULT);

    // Made only once: later calls keep the existing textures until ReleaseHelperTextures clears
    // the pointers.
    if (!checker)
        checker = CreateHelper("Helper_Checker", 2, 2);
    if (!dot)
        dot = CreateHelper("Helper_Dot", 2, 1);
}

void ReleaseHelperTextures()
{
    // Goes through the addresses of both pointers so that each is set to null, which lets
    // SetDefaultDeviceStates create the textures again.
    for (T_TEXTURE** texture : {&checker, &dot})
    {
        if (*texture)
            RemoveResource(*texture);
        *texture = nullptr;
    }
}
