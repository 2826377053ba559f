// Post-processing: its programs, its targets, and what surrounds the drawing of a scene.
#include "vision/render/post_process.h"

#include <algorithm>
#include <cmath>

#include "picasso/card_options.h"
#include "picasso/display/clip.h"
#include "picasso/display/display.h"
#include "picasso/display/frame.h"
#include "picasso/display/program_resource.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture_convert.h"
#include "vision/render/post_process_passes.h"
#include "vision/scene/context.h"

namespace
{
// Prepares and frames the post-processing of a scene. InitPostProcessing opens the programs,
// BeginPostProcessing makes the render targets that the chosen effects need and directs the
// drawing into them, and EndPostProcessing puts the resulting picture into the view, with bloom
// where it is wanted; KillPostProcessing lets everything go. All of them work on one
// T_POST_PROCESS, whose effects mask decides which targets exist. The setters at the end only
// store values, which reach the programs at the next begin or end.
constexpr uint16_t SHADER_MODEL_2 = 0x200, SHADER_MODEL_3 = 0x300;
constexpr uint32_t LEVEL_WITH_EFFECTS = 2;
constexpr uint32_t OPEN_FLAGS = RES_ACTIVATE | RES_SHARE | RES_OWN_NAME | RES_ON_CARD;

// Indexed by the same numbers as post->programs, so the order must match constants such as
// POST_FILTER and POST_ANTI_ALIAS.
constexpr const char* PROGRAM_NAMES[POST_PROGRAMS] = {
    "FP_filter", "FP_brightpass", "FP_downsampling", "FP_hblur", "FP_vblur", "FP_MotionBlur", "FP_PoissonFilter",
    "FP_focus", "FP_AmbientOcclusion", "FP_shade", "FP_AntiAlias"};

// Describes one render target. On a screen of 1280 by 720, a divisor of 8 makes it 160 by 90.
struct T_TARGET_KIND
{
    const char* name;
    uint32_t    mode;           // T_RASTER_MODE
    uint32_t    divisor;        // of the screen's sides
    uint32_t    effects;        // made for any of these
};
constexpr uint32_t ANY_EFFECT = 0xFFFFFFFF, DEPTH_EFFECTS = EFFECT_BLOOM | EFFECT_DEPTH_OF_FIELD | EFFECT_AMBIENT_OCCLUSION;
constexpr uint32_t FULL_SIZE_EFFECTS = EFFECT_DEPTH_OF_FIELD | EFFECT_MOTION_BLUR | EFFECT_AMBIENT_OCCLUSION | EFFECT_ANTI_ALIAS;
// A row's place is its target's number. Those from TARGET_SCENE to TARGET_MOTION are bound
// together while the scene is drawn, each to the slot of its own number.
constexpr T_TARGET_KIND TARGET_KINDS[POST_TARGETS] = {
    {"PP_01_SceneRender", MODE_ARGB_8888, 1, ANY_EFFECT},
    {"PP_02_SceneRender", MODE_G16R16F, 1, DEPTH_EFFECTS},
    {"PP_03_SceneRender", MODE_G16R16F, 1, EFFECT_MOTION_BLUR},
    {"PP_04_BrightPass", MODE_ARGB_8888, 2, EFFECT_BLOOM},
    {"PP_05_DownSampling", MODE_ARGB_8888, 8, EFFECT_BLOOM},
    {"PP_06_HBlur", MODE_ARGB_8888, 8, EFFECT_BLOOM},
    {"PP_07_VBlur", MODE_ARGB_8888, 8, EFFECT_BLOOM},
    {"PP_08_DOF_DownSampling", MODE_ARGB_8888, 4, EFFECT_DEPTH_OF_FIELD},
    {"PP_09_DOF_HBlur", MODE_ARGB_8888, 4, EFFECT_DEPTH_OF_FIELD},
    {"PP_10_DOF_VBlur", MODE_ARGB_8888, 4, EFFECT_DEPTH_OF_FIELD},
    {"PP_DOF_Disc", MODE_ARGB_8888, 2, EFFECT_DEPTH_OF_FIELD},
    {"PP_Light", MODE_ARGB_8888, 2, EFFECT_AMBIENT_OCCLUSION},
    {"PP_11_Final", MODE_ARGB_8888, 1, FULL_SIZE_EFFECTS},
};

void ReleaseTarget(T_TEXTURE** target)
{
    // An empty target is fine. The pointer is cleared afterwards so that UpdateTargets can see
    // that it has to make a new one.
    if (*target)
        RemoveResource(*target);
    *target = nullptr;
}

void ReleaseTargets(T_POST_PROCESS* post)
{
    for (T_TEXTURE*& target : post->targets)
        ReleaseTarget(&target);
}

// Another screen mode needs other targets.
void FitScreen(T_POST_PROCESS* post)
{
    const uint32_t width = _PicassoBase->x1 - _PicassoBase->x0, height = _PicassoBase->y1 - _PicassoBase->y0;
    if (post->width == width && post->height == height)
        return;
    // The old targets go first; UpdateTargets then makes those still needed from the new width and
    // height.
    ReleaseTargets(post);
    post->width = width;
    post->height = height;
    CalcPostProcessTables(width, height);
}

// Views with different effects take turns in a frame, so a target goes only after many views have done without it.
void UpdateTargets(T_POST_PROCESS* post)
{
    constexpr uint32_t idleViews = 200;
    for (uint32_t i = 0; i < POST_TARGETS; ++i)
    {
        const T_TARGET_KIND& kind = TARGET_KINDS[i];
        T_TEXTURE*&          target = post->targets[i];
        if (post->effects & kind.effects)
        {
            post->idle[i] = 0;
            // A target that couldn't be made stays null and is tried again at the next view that
            // needs it.
            if (!target)
                target = CreateScreenTexture(kind.name, TEXTURE_LINEAR, kind.mode, post->width / kind.divisor,
                                             post->height / kind.divisor, 1);
        }
        else if (target && ++post->idle[i] > idleViews)
        {
            // The count is raised only while the target exists: it survives 200 idle views in a
            // row and goes at the 201st. Any view that needs it starts the count at 0 again.
            ReleaseTarget(&target);
        }
    }
}

// Settings without a sensible value, as an aperture of 0, blur nothing.
float FiniteOr0(float value)
{
    // Catches infinities as well as results that are not numbers, both of which a division by zero
    // can give.
    return std::isfinite(value) ? value : 0.0f;
}

void SetBloomConstants(const T_BLOOM& bloom)
{
    constexpr uint32_t bloomRegister = 10;
    // The bright pass value of T_BLOOM is not among these; the fourth place is only padding for
    // the register.
    const float        constants[4] = {bloom.intensity, bloom.sky, bloom.environment, 0.0f};
    SetFragmentProgramConstants(bloomRegister, constants, 1);
}

// A point at distance z is blurred by e * (1 - focus / z); the second pair gives that from a value of the depth buffer.
void SetDepthConstants(const T_DEPTH_OF_FIELD& lens, float nearZ, float farZ)
{
    constexpr uint32_t lensRegister = 48, depthRegister = 22;
    constexpr float    strength = 2500.0f, smallestNear = 0.000001f;
    // A focal length of 0.05, a focus of 1 and an aperture of 1 give 2500 * 0.0025 / 0.95, about
    // 6.58. A focus equal to the focal length divides by zero and ends up as 0.
    const float        e = FiniteOr0(strength * lens.focalLength * lens.focalLength / ((lens.focus - lens.focalLength) * lens.aperture));
    // The near distance is a divisor below, so it must not be zero.
    const float        n = std::max(nearZ, smallestNear);
    const float        vertex[4] = {lens.focus, e, -e * lens.focus, lens.factor};
    // Blur is the first value plus the depth times the second, which avoids working out z for each
    // pixel. With e = 2, focus 10, near 1 and far 100 the pair is -18 and 19.8: a point at z = 10
    // has depth 0.909 and gets 0, and the far plane, at depth 1, gets 1.8.
    const float        fragment[4] = {e - e * lens.focus / n, (n - farZ) * (-e * lens.focus) / (n * farZ), 0.0f, 0.0f};
    SetVertexProgramConstants(lensRegister, vertex, 1);
    SetFragmentProgramConstants(depthRegister, fragment, 1);
}
}

// --- Life

bool InitPostProcessing(T_POST_PROCESS* post)
{
    // Set before the test of the card, so it holds even when this returns false.
    post->motionBlurStrength = 1.0f;
    RegisterPostProcessTime();
    const uint16_t version = GetFragmentProgramVersion();
    if (_PicassoBase->shaderLevel < LEVEL_WITH_EFFECTS || version < SHADER_MODEL_2)
        return false;
    t_List* programs = &_PicassoBase->fragmentPrograms;
    // Anti-aliasing is opened from shader model 3 on. Programs that are skipped or don't exist
    // leave their entry untouched, so the entries must be null beforehand.
    for (uint32_t i = 0; i < POST_PROGRAMS; ++i)
        if ((i != POST_ANTI_ALIAS || version >= SHADER_MODEL_3) && ResourceExists(programs, PROGRAM_NAMES[i], OPEN_FLAGS))
            post->programs[i] = OpenResourceAs<T_PROGRAM_RESOURCE>(programs, PROGRAM_NAMES[i], OPEN_FLAGS);
    return true;
}

void KillPostProcessing(T_POST_PROCESS* post)
{
    ReleaseTargets(post);
    for (T_PROGRAM_RESOURCE*& program : post->programs)
    {
        if (program)
            RemoveResource(program);
        // Cleared so that a second call finds nothing left to remove.
        program = nullptr;
    }
}

// --- Around a scene

bool BeginPostProcessing(T_POST_PROCESS* post, T_3D_CONTEXT* context)
{
    // The bit is cleared in the settings themselves, so the effect stays off until someone asks
    // for it again.
    if (!post->programs[POST_ANTI_ALIAS])
        post->effects &= ~uint32_t{EFFECT_ANTI_ALIAS};
    if (_PicassoBase->shaderLevel < LEVEL_WITH_EFFECTS)
        post->effects = 0;
    FitScreen(post);
    // Runs even when no effect is left, so that unused targets go on ageing and are released in
    // the end.
    UpdateTargets(post);
    if (!post->effects)
        return false;
    const auto isNeeded = [post](uint32_t target) { return (post->effects & TARGET_KINDS[target].effects) != 0; };
    // Tested before anything is bound: on false the render targets are still the ones the caller
    // had.
    for (uint32_t target = TARGET_SCENE; target <= TARGET_MOTION; ++target)
        if (isNeeded(target) && !post->targets[target])
            return false;

    // What is still queued belongs to the former target and has to be drawn before the switch.
    FlushDrawBuffers(nullptr, nullptr, false);
    post->context = context;
    SetBloomConstants(post->bloom);
    SetDepthConstants(context->depthOfField, context->camera.nearZ, context->camera.farZ);
    for (uint32_t target = TARGET_SCENE; target <= TARGET_MOTION; ++target)
        if (isNeeded(target))
            SetRenderTargetTexture(post->targets[target], target, 0, 0);
    SetActive3DContext(context);
    // Clears the targets bound above, so it can't move ahead of them.
    ClearScreen(post->clearColour);
    return true;
}

bool EndPostProcessing(T_POST_PROCESS* post)
{
    T_TEXTURE* picture = post->targets[TARGET_SCENE];
    // Without effects the scene wasn't redirected, so there is nothing to copy and that counts as
    // success.
    if (!post->effects)
        return true;
    if (!picture)
        return false;

    // The context is the one that BeginPostProcessing stored, so that call must have come first.
    const T_RECT&             view = post->context->camera.viewport;
    // Stays null without bloom, and the picture is then drawn as it is.
    const T_PROGRAM_RESOURCE* filter = nullptr;
    const float               width = picture->width, height = picture->height;
    SetClip(view.x0, view.y0, view.x1, view.y1);
    SetConstantColour(COLOUR_WHITE);
    DrawTextureUV(picture, 0.0f, 0.0f, width, height, view.x0, view.y0, view.x1 - view.x0, view.y1 - view.y0, 1.0f, 1.0f);
    if (post->effects & EFFECT_BLOOM && post->targets[TARGET_VERTICAL_BLUR])
    {
        // The blurred highlights go on stage 1, beside the picture.
        BindTextureClamped(1, post->targets[TARGET_VERTICAL_BLUR]);
        SetBloomConstants(post->bloom);
        filter = post->programs[POST_FILTER];
    }
    // The picture was only queued until now. Flushing after the bloom setup lets the filter see
    // its texture and constants.
    FlushDrawBuffers(nullptr, filter, true);
    return true;
}

// --- Settings

void SetBloomParams(T_POST_PROCESS* post, float intensity, float sky, float environment, float brightPass)
{
    post->bloom = {intensity, sky, environment, brightPass};
}

// Starting values with limits so wide, from 0 to 1000000, that they leave out nothing in ordinary
// scenes.
void InitDepthOfFieldBlock(T_DEPTH_OF_FIELD* block)
{
    *block = {.focus = 1.0f, .nearLimit = 0.0f, .farLimit = 1000000.0f, .factor = 1.0f, .aperture = 1.0f, .focalLength = 0.05f};
}

// Works out the lens and the range that looks sharp from the view. The field of view is in
// radians, as std::tan takes it, and the block's factor is left alone.
void SetDepthOfField(T_DEPTH_OF_FIELD* block, float distance, float aperture, float fieldOfView)
{
    constexpr float halfFrame = 0.012f;             // metres: a picture 24 mm high
    constexpr float sharpCircle = 0.000029f;        // metres: what still counts as a point on it
    constexpr float endless = 1000000.0f;
    // A field of view of 90 degrees has a tangent of 1 for its half, which gives a focal length of
    // 12 mm.
    const float     focalLength = halfFrame / std::tan(fieldOfView / 2.0f);
    // Focused this far away, a lens keeps everything beyond sharp as well. A focal length of 0.05
    // and an aperture of 2 give about 43.1 metres.
    const float     hyperfocal = focalLength * focalLength / (aperture * sharpCircle);
    const float     beyond = hyperfocal - (distance - focalLength);
    block->focus = distance;
    block->aperture = aperture;
    block->focalLength = focalLength;
    block->nearLimit = hyperfocal * distance / (distance - focalLength + hyperfocal);
    // With that lens focused at 10 metres, the sharp range runs from about 8.1 to 13.0. Once the
    // focus lies past the hyperfocal distance the divisor is no longer positive, and the range has
    // no far end.
    block->farLimit = beyond > 0.0f ? hyperfocal * distance / beyond : endless;
}
