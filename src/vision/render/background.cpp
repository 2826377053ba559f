/*
 * Fills the view behind the scene and keeps the colours and the sun's values that this needs.
 * Colours and the sun light are the source, from which ApplyLightToBackGnd derives the values for
 * drawing, so it must run again after either changes. Drawing goes from back to front without
 * depth: the clear colour, then the sky object, then the sun. On the way it changes shared state
 * such as the camera's near plane, the mip filter, the constant colour and the light types, and
 * puts each back.
 */
#include "vision/render/background.h"

#include <algorithm>
#include <utility>

#include "exec/memory/memory.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw_texture.h"
#include "vision/render/render.h"
#include "vision/scene/light.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"
#include "vuzivov/projection.h"

// --- Colours

void SetDefaultBackGndColours(t_backgnd* background)
{
    constexpr T_RGBA colours[BACKGND_COLOURS] = {
        {20, 70, 200, 0},     {30, 100, 200, 0},    {100, 150, 200, 0},   {60, 80, 130, 0},     {255, 225, 200, 255},
        {255, 255, 255, 255}, {155, 115, 100, 0},   {255, 125, 130, 255}, {255, 255, 230, 255}, {255, 210, 200, 255},
        {255, 155, 130, 255}, {55, 55, 55, 255},    {255, 255, 255, 10},  {255, 255, 255, 0},
    };
    std::copy_n(colours, uint32_t{BACKGND_COLOURS}, background->colours);
    background->mode = BACKGND_CLEAR;
}

static T_RGBA Clamped(const T_RGBA& colour)
{
    const auto clamp = [](float part) { return std::clamp(part, 0.0f, 255.0f); };
    return {clamp(colour.r), clamp(colour.g), clamp(colour.b), clamp(colour.a)};
}

// Without a sun light only the clear colour is renewed, and the sun's direction and colours stay
// as they were.
void ApplyLightToBackGnd(t_backgnd* background)
{
    background->clearColour = background->colours[BACKGND_LEVEL];
    if (!background->sunLight)
        return;
    background->sunDirection = -background->sunLight->direction;
    background->sunColour = Clamped(background->colours[BACKGND_SUN]);
    background->secondSunColour = Clamped(background->colours[BACKGND_SUN_SECOND]);
}

// --- Making and freeing

t_backgnd* CreateBackGnd(t_scene* scene, const T_BACKGND_INIT* init)
{
    t_backgnd* background = AllocRecord<t_backgnd>();
    // Runs even if the caller brings colours, because it sets the mode as well.
    SetDefaultBackGndColours(background);
    if (init->colours)
        std::copy_n(init->colours, uint32_t{BACKGND_COLOURS}, background->colours);
    background->skyLight = init->skyLight;
    background->sunLight = init->sunLight;
    // Needs the colours and the sun light, so it comes after both.
    ApplyLightToBackGnd(background);
    scene->background = background;
    return background;
}

void KillBackGnd(t_backgnd* background)
{
    if (background->sky)
        RemoveResource(background->sky);
    if (background->sunTexture)
        RemoveResource(background->sunTexture);
    FreeMem(background);
}

// The bloom takes the value as it is, even without a sky; the sky's materials get it clamped and
// as a byte, so 0.5 becomes 127.
void SetBackGndSkyIllum(t_backgnd* background, float value)
{
    _VisionBase.postProcess.bloom.sky = value;
    if (!background->sky)
        return;
    const auto illumination = static_cast<uint8_t>(std::clamp(value, 0.0f, 1.0f) * 255.0f);
    for (const t_vt* table : *background->sky->vertexTables)
        SetMaterialSelfIllum(table->material, illumination);
}

// --- Drawing

static uint32_t ClearColourOf(const t_backgnd* background)
{
    // Drops the top byte, so the alpha of the background colours doesn't reach the clear.
    constexpr uint32_t colourMask = 0x00FFFFFF;
    const T_RGBA& colour = background->mode == BACKGND_CLEAR ? background->colours[BACKGND_SKY_DIFFUSE] : background->clearColour;
    return GetConstantTRGBA(&colour) & colourMask;
}

// Round the camera, so large that it just fits into the view.
static void PlaceSky(t_object* sky, const T_CAMERA& camera)
{
    constexpr float share = 0.85f;              // of the far distance
    // The height is read here because the matrix is reset below. With a far distance of 1000 and a
    // radius of 50 the scale is 17, which makes the radius 850. The radius must not be 0, which
    // DrawBackground checks.
    const float     scale = camera.farZ * share / sky->radius, height = PositionOf(sky->relativeMatrix).z;
    const fvector&  eye = PositionOf(camera.matrix);
    sky->relativeMatrix = *GetIdentityMatrix();
    ScaleFMatrix(&sky->relativeMatrix, scale, scale, scale);
    // The sky follows the camera sideways but keeps its own height.
    PositionOf(sky->relativeMatrix) = {eye.x, eye.y, height};
}

// Shows its picture as it is: nothing shines on the sky.
static void DrawUnlit(t_scene* scene)
{
    uint32_t types[CARD_LIGHTS];
    uint32_t count = 0;
    for (T_LIGHT* light : scene->lights)
    {
        // There is room for this many types, so lights further down the list are left alone.
        if (count == CARD_LIGHTS)
            break;
        types[count++] = light->type;
        light->type |= LIGHT_DARK;
    }
    RefreshVertexHandlers(scene, false);
    // Walks the list in the same order as above, so each light gets its own type back.
    T_LIGHT* light = FirstOf(scene->lights);
    for (uint32_t i = 0; i < count; ++i, light = NextOf(light))
        light->type = types[i];
}

static void DrawSky(t_backgnd* background, T_3D_CONTEXT* context)
{
    constexpr float skyNear = 1.0f;
    t_object*       sky = background->sky;
    const float     nearZ = context->camera.nearZ;
    context->camera.nearZ = skyNear;
    // Makes the changed near plane take effect; the second call at the end does the same for the
    // restored one.
    SetActive3DContext(context);
    PlaceSky(sky, context->camera);
    RenderObject(sky);
    // The sky moves with the camera, but with both matrices equal it counts as standing still
    // since the last frame.
    sky->lastAbsoluteMatrix = sky->absoluteMatrix;
    const uint32_t mipFilter = std::exchange(_VisionBase.mipFilter, FILTER_NONE);       // its picture is always stretched
    DrawUnlit(_VisionBase.scene);
    _VisionBase.mipFilter = mipFilter;
    context->camera.nearZ = nearZ;
    SetActive3DContext(context);
}

static void DrawSunSprite(t_backgnd* background, const T_CAMERA& camera)
{
    constexpr float distance = 0.3f;            // of the far distance
    constexpr float half = 64.0f;               // pixels
    // Cleared first, so the position stays zero on each early return below, also when there is no
    // texture.
    background->sunPosition = {};
    if (!background->sunLight)
        return;
    T_VERTICE sun = {};
    // Measured from the eye, so the sun keeps its direction however far the camera travels.
    sun.position = PositionOf(camera.matrix) + background->sunDirection * (camera.farZ * distance);
    // VRotTransPers gets only the vertex and takes its matrix from this global.
    total_mat = ViewState.worldToScreen;
    VRotTransPers(&sun);
    if (sun.rhw <= 0.0f || !background->sunTexture)
        return;

    background->sunPosition = {sun.screenX, sun.screenY, sun.view.z};
    // The full top byte makes the sprite ignore the alpha of the sun's colour.
    const uint32_t colour = GetConstantTRGBA(&background->sunColour) | 0xFF000000;
    const uint32_t before = GetConstantColour();
    T_TEX_VERTEX   corners[4] = {};
    SetConstantColour(colour);
    // A square of 128 pixels round the sun: at screenX 400 it reaches from 336 to 464.
    InitVertexRectXY(corners, sun.screenX - half, sun.screenY - half, 2.0f * half, 2.0f * half);
    DrawTextureQuadNow(background->sunTexture, corners);
    SetConstantColour(before);
    background->sunLight->glimmet.testColour = colour;
}

void DrawBackground(t_backgnd* background)
{
    T_3D_CONTEXT* context = _VisionBase.context;
    ClearScreen(ClearColourOf(background));
    if (background->mode == BACKGND_CLEAR)
        return;
    SetDepthBufferMode(DEPTH_OFF);              // all else comes in front
    // Mode BACKGND_FLAT shows no sky object, only the clear colour and the sun.
    if (background->mode >= BACKGND_GOURAUD && background->sky && background->sky->radius > 0.0f)
        DrawSky(background, context);
    // Has to follow the sky, which would paint over it while depth is off.
    DrawSunSprite(background, context->camera);
    SetDepthBufferMode(DEPTH_W);
    SetDefaultDepthFunction();
}
