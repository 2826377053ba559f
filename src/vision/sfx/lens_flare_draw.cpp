// How much of the sun is to be seen, and the flare that it makes in the lens.
#include <algorithm>
#include <cstdlib>
#include <vector>

#include "picasso/display/clip.h"
#include "picasso/display/drawing_mode.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/draw/primitive_list.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/bank.h"
#include "picasso/texture/texture_convert.h"
#include "vision/render/background.h"
#include "vision/render/vision_program.h"
#include "vision/scene/light.h"
#include "vision/scene/scene.h"
#include "vision/sfx/lens_flare.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

namespace
{
// Finds out how much of the sun can be seen, then draws the halo and the row of images at that
// strength. UpdateGlimmetVisibility has to run first: it leaves the result in the control, and
// DisplayGlimmet draws nothing while that is 0. Visibility is measured either by reading back the
// pixels round the sun and counting those of its colour, or by a program that renders into a small
// target, which the flare's program then gets as its second texture. Positions, fading and the
// measured area all go by ClipRectangle.
constexpr int32_t  FULL = 255;
constexpr uint32_t COLOUR_BITS = 0x00FFFFFF;

// --- Visibility

// With post-processing the card itself looks at the scene's picture, and the flare's program at what it found.
bool UsesTarget(const T_GLIMMET_CONTROL* control)
{
    // Both the update and the drawing ask this, so the target is bound for drawing under the same
    // conditions as it is filled.
    const T_POST_PROCESS& post = _VisionBase.postProcess;
    return control->target && post.effects && post.targets[TARGET_SCENE];
}

void RenderGlimmetVisibility(const T_GLIMMET_CONTROL* control, int32_t x, int32_t y)
{
    constexpr uint32_t placeRegister = 0, colourRegister = 6;
    constexpr float    reach = 3.0f;                    // pixels from sample to sample
    T_TEXTURE*  picture = _VisionBase.postProcess.targets[TARGET_SCENE];
    const float width = picture->width, height = picture->height;
    // The middle of the sun's pixel and the sample step, as fractions of the picture: with a width
    // of 200, x = 99 gives 99.5 / 200 = 0.4975 and a step of 3 / 200 = 0.015.
    const float place[4] = {(x + 0.5f) / width, (y + 0.5f) / height, reach / width, reach / height};
    T_FCOLOUR   colour;
    IntToFColour(control->testColour, &colour);

    // Kept across the changes of render target and put back below, since the flare is placed and
    // faded by this rectangle afterwards.
    const T_CLIP clip = ClipRectangle;
    RestoreDefaultRenderTargets();
    ResetExtraRenderTargets();
    SetFragmentProgramConstants(placeRegister, place, 1);
    SetFragmentProgramConstants(colourRegister, &colour.r, 1);
    RenderTextureThroughProgram(control->target, picture, VisionPrograms[PROGRAM_SUN_VISIBILITY].fragment);
    RestoreDefaultRenderTargets();
    ClipRectangle = clip;
    BeginScene();
}

// Compares the three low bytes one by one and ignores the top one. A difference of 9 still passes,
// 10 does not: 0xFF is like 0xF6 but not like 0xF5.
bool IsAlike(uint32_t a, uint32_t b)
{
    constexpr int tolerance = 10;
    for (int shift = 0; shift <= 16; shift += 8)
        if (std::abs(static_cast<int>(a >> shift & 0xFF) - static_cast<int>(b >> shift & 0xFF)) >= tolerance)
            return false;
    return true;
}

// The square round the sun is cut to the clip rectangle first, so only pixels inside it are read
// and counted. When nothing can be measured, be it for an empty area, another pixel size or a
// failed read, the sun counts as fully seen.
int32_t CountSunPixels(const T_GLIMMET_CONTROL* control, int32_t x, int32_t y)
{
    constexpr uint32_t trueColour = 4;                  // bytes a pixel
    const int32_t half = control->sampleSize / 2;
    const int32_t left = std::max<int32_t>(x - half, ClipRectangle.x0),
                  right = std::min<int32_t>(x - half + control->sampleSize, ClipRectangle.x1);
    const int32_t top = std::max<int32_t>(y - half, ClipRectangle.y0),
                  bottom = std::min<int32_t>(y - half + control->sampleSize, ClipRectangle.y1);
    const int32_t width = right - left, height = bottom - top;
    if (width <= 0 || height <= 0 || _PicassoBase->bytesPerPixel != trueColour)
        return FULL;
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * height);
    if (!ReadRegion(pixels.data(), left, top, width, height, BUFFER_BACK))
        return FULL;
    const auto alike = std::count_if(pixels.begin(), pixels.end(), [=](uint32_t pixel) { return IsAlike(pixel, control->testColour); });
    // A share of 256, cut to 255: with 64 pixels, 32 alike give 128, and all 64 give 256, which
    // becomes 255.
    return std::clamp(static_cast<int32_t>(alike * 256 / (width * height)), 0, FULL);
}

// The flare fades over the outer sixteenth of the view.
int32_t FadeAtEdge(int32_t x, int32_t y)
{
    const T_CLIP& view = ClipRectangle;
    // At least 1, or a view narrower than 16 pixels would lead to a division by zero below. The
    // margin comes from the width and serves for top and bottom too.
    const int32_t margin = std::max((view.x1 - view.x0) / 16, 1);
    // The largest of the four is how deep the sun stands in the margin, negative when it is clear
    // of it. In a view from 0 to 640 the margin is 40, so x = 620 is 20 deep and loses 20 * 255 /
    // 40 = 127.
    const int32_t beyond = std::max({margin + x - view.x1, view.x0 + margin - x, margin + view.y0 - y, margin + y - view.y1});
    return beyond < 1 ? 0 : std::clamp(beyond * FULL / margin, 0, FULL);
}

bool IsInView(int32_t x, int32_t y)
{
    const T_CLIP& view = ClipRectangle;
    return x > view.x0 && x < view.x1 && y > view.y0 && y < view.y1;
}

// --- Pictures

constexpr uint32_t DRAW_LIGHT = 0x19811;        // adds the texture, tinted and weighted by the vertices

struct T_SPRITE
{
    T_TEXTURE* texture;
    float      x, y;            // of its middle
    float      size;            // pixels
    float      angle;
    uint32_t   colour;
};

// The corners are laid out round the origin, turned there and only then moved, so that the picture
// turns about its own middle.
void DrawSprite(const T_SPRITE& sprite)
{
    T_TEX_VERTEX quad[4] = {};
    FMATRIX2     turn;
    MakeRot2D(&turn, sprite.angle);
    InitVertexRectXY(quad, -sprite.size / 2.0f, -sprite.size / 2.0f, sprite.size, sprite.size);
    InitVertexRectST(quad, 0.0f, 0.0f, 1.0f, 1.0f);
    for (T_TEX_VERTEX& corner : quad)
    {
        const fvector2 offset = {corner.x, corner.y};
        fvector2       turned;
        ApplyRot2D(&turn, &offset, &turned);
        corner.x = sprite.x + turned.x;
        corner.y = sprite.y + turned.y;
        corner.colour = sprite.colour;
    }
    BindTextureClamped(0, sprite.texture);
    DrawTriangleFanUP(quad, 4, sizeof(T_TEX_VERTEX));
}

// Replaces the top byte of the colour by the alpha scaled with the visibility: alpha 200 at
// visibility 128 gives 200 * 128 / 255 = 100.
uint32_t FadedColour(uint32_t colour, int32_t alpha, int32_t visibility)
{
    const int32_t faded = std::clamp(alpha, 0, FULL) * visibility / FULL;
    return (colour & COLOUR_BITS) | static_cast<uint32_t>(faded) << 24;
}

void DrawHalo(const T_GLIMMET_CONTROL* control, float x, float y)
{
    const T_GLIMMET* flare = control->current;
    if (!flare->halo)
        return;
    const T_CLIP& view = ClipRectangle;
    // The turn grows with the sun's distance from the left edge: none there, half of haloRotation
    // in the middle, nearly all of it at the right.
    const float   angle = (x - view.x0) * flare->haloRotation / static_cast<float>(view.x1 - view.x0);
    // Only the alpha of the halo's colour is used; the tint is the control's.
    const auto    alpha = static_cast<int32_t>(flare->haloColour >> 24);
    DrawSprite({flare->halo, x, y, flare->haloSize, angle, FadedColour(control->colour, alpha, control->visibility)});
}

// Along the line from the sun through the middle of the view.
void DrawImages(const T_GLIMMET_CONTROL* control, float x, float y)
{
    const T_GLIMMET* flare = control->current;
    const T_CLIP&    view = ClipRectangle;
    // Twice the way from the sun to the middle of the view. In a view from 0 to 640 with the sun
    // at 100 it is 440, so position 0.5 lands on 320 and position 1 on 540.
    const float      acrossX = view.x0 + view.x1 - 2.0f * x, acrossY = view.y0 + view.y1 - 2.0f * y;
    for (uint32_t i = 0; flare->bank && i < flare->imageCount; ++i)
    {
        const T_GLIMMET_IMAGE& image = flare->images[i];
        if (T_TEXTURE* picture = SetBankActiveTexture(flare->bank, image.frame))
            DrawSprite({picture, x + image.position * acrossX, y + image.position * acrossY, image.size, 0.0f,
                        FadedColour(image.colour, image.alpha, control->visibility)});
    }
}
}

int32_t UpdateGlimmetVisibility(T_GLIMMET_CONTROL* control)
{
    constexpr uint32_t withPrograms = 2, targetSide = 4;
    // Cleared before the tests, so that each early return also stops DisplayGlimmet.
    control->visibility = 0;
    if (!control->current || control->testMode == GLIMMET_OFF || !control->sunPosition)
        return 0;
    // Made once and kept until ReleaseGlimmetControl. While it is null, UsesTarget says no and the
    // pixel test remains open.
    if (_PicassoBase->shaderLevel == withPrograms && !control->target)
        control->target = CreateEmptyTexture("LightVisibility", 0, MODE_ARGB_8888, targetSide, targetSide, 1);

    const auto x = static_cast<int32_t>(control->sunPosition->x), y = static_cast<int32_t>(control->sunPosition->y);
    if (control->sunPosition->z <= 0.0f || !IsInView(x, y))
        return 0;
    const bool usesTarget = UsesTarget(control);
    const bool testsPixels = control->sampleSize > 0 && control->testMode == GLIMMET_TEST_PIXEL && !usesTarget;
    // With the target in use this holds only the fade at the edge, because the card measures the
    // rest. Otherwise a count of 200 with a fade of 127 leaves 73.
    control->visibility = std::max((testsPixels ? CountSunPixels(control, x, y) : FULL) - FadeAtEdge(x, y), 0);
    if (control->visibility > 0 && usesTarget)
        RenderGlimmetVisibility(control, x, y);
    return control->visibility;
}

// The sun's position is not tested here: the update leaves the visibility at 0 when there is none,
// and then this returns at once.
void DisplayGlimmet(T_GLIMMET_CONTROL* control)
{
    if (!control->current || control->testMode == GLIMMET_OFF || control->visibility <= 0)
        return;
    // Cut to whole pixels, as in the update, so the flare sits on the pixel that was measured.
    const float x = std::trunc(control->sunPosition->x), y = std::trunc(control->sunPosition->y);
    SetFixedFormat2D();
    SetDrawingMode(DRAW_LIGHT);
    if (UsesTarget(control))
    {
        // The second unit, because DrawSprite binds its own picture to the first for every sprite.
        BindTextureClamped(1, control->target);
        SetFragmentProgram(VisionPrograms[PROGRAM_LENS_FLARE].fragment);
    }
    DrawHalo(control, x, y);
    if (control->images)
        DrawImages(control, x, y);
    // Program, vertex format and drawing mode are put back, so that they do not carry over to what
    // is drawn next.
    SetFragmentProgram(nullptr);
    SetFixedFormatDefault();
    SetDefaultDrawingMode();
}

void ReleaseGlimmetControl(T_GLIMMET_CONTROL* control)
{
    if (control->target)
        RemoveResource(control->target);
    // Null again, so a later update can make a new target.
    control->target = nullptr;
}

// --- Of a scene

static T_GLIMMET_CONTROL* FindSunFlare(const t_scene* scene)
{
    // The control is part of the sun's light, so the pointer is good only as long as that light.
    return scene->background && scene->background->sunLight ? &scene->background->sunLight->glimmet : nullptr;
}

void UpdateSceneGlimmet(t_scene* scene)
{
    if (T_GLIMMET_CONTROL* flare = FindSunFlare(scene))
        UpdateGlimmetVisibility(flare);
}

void DrawSceneGlimmet(t_scene* scene)
{
    if (T_GLIMMET_CONTROL* flare = FindSunFlare(scene))
        DisplayGlimmet(flare);
}
