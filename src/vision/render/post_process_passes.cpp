// The passes of post-processing: a texture is drawn into another through a program.
#include "vision/render/post_process_passes.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "exec/Platform/main_thread.h"
#include "exec/Platform/time.h"
#include "picasso/display/clip.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/raster/colour.h"
#include "vision/render/post_process.h"
#include "vision/scene/context.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"

namespace
{
// Runs the screen effects of one view once its scene is drawn. ApplyPostProcessing takes the
// enabled effects in a fixed order, and their passes draw one texture of post->targets into
// another through a fragment program. An effect that changes the picture draws it into
// TARGET_FINAL and swaps that with TARGET_SCENE, so the next effect finds the newest picture under
// the same name; bloom just fills targets of its own. Sample offsets and the screen's size lie in
// the shared tables, so CalcPostProcessTables has to run before the passes, and again for a new
// size.
struct T_SAMPLE
{
    float u, v;             // away from the pixel
    float across, down;     // weights of the two blurs
};

constexpr uint32_t BRIGHT_SAMPLES = 4, DOWN_SAMPLES = 16, BLUR_SAMPLES = 9;

// Offsets for a screen's size; the blurs are weighted already.
struct T_SAMPLE_TABLES
{
    T_SAMPLE brightPass[BRIGHT_SAMPLES];
    T_SAMPLE bloomDown[DOWN_SAMPLES];
    T_SAMPLE bloomBlur[BLUR_SAMPLES];
    T_SAMPLE focusDown[DOWN_SAMPLES];
    T_SAMPLE focusBlur[BLUR_SAMPLES];
    float    width, height;
} tables;

T_TIMEUNIT passTime;

void CalcDownSamples(T_SAMPLE* out, float width, float height)
{
    // The added half centres the grid on the pixel: both axes take -1.5, -0.5, 0.5 and 1.5 pixels
    // of the given size.
    for (int i = -2; i < 2; ++i)
        for (int j = -2; j < 2; ++j)
            *out++ = {(i + 0.5f) / width, (j + 0.5f) / height, 0.0f, 0.0f};
}

// A bell curve over nine pixels.
void CalcBlurSamples(T_SAMPLE* out, float scale, uint32_t width, uint32_t height)
{
    // At scale 1 the middle weight is about 0.2 and the outermost 0.09; the nine add up to about
    // 1.35.
    constexpr float amplitude = 0.4f, deviation = 0.8f, step = 0.25f, turn = 6.2831855f;
    constexpr int   middle = BLUR_SAMPLES / 2;
    // The index is signed and the sizes are unsigned, hence the casts below: without them a
    // negative index would wrap to a huge number.
    for (int i = -middle; i <= middle; ++i)
    {
        const float at = i * step;
        const float weight = amplitude * scale * std::exp(-at * at / (2.0f * deviation * deviation)) /
                             std::sqrt(turn * deviation * deviation);
        *out++ = {static_cast<float>(i) / width, static_cast<float>(i) / height, weight, weight};
    }
}

// The ranges overlap: sixteen down samples fill registers 0 to 15 and overwrite the bright level
// in 4 and the pixel size in 11. What a later pass needs there must be set after the samples.
enum T_PASS_REGISTER : uint32_t
{
    REGISTER_SAMPLES = 0,
    REGISTER_BRIGHT_LEVEL = 4,
    REGISTER_PIXEL = 11,
    REGISTER_BLUR_LIMITS = 23,
};

template <uint32_t COUNT>
void SetSamples(const T_SAMPLE (&samples)[COUNT])
{
    // One sample fills one register, so T_SAMPLE must stay four floats long.
    SetFragmentProgramConstants(REGISTER_SAMPLES, &samples[0].u, COUNT);
}

// One pixel, and the reach of effects that look around: eight.
void SetPixelConstants()
{
    constexpr float reach = 8.0f;
    const float     constants[4] = {1.0f / tables.width, 1.0f / tables.height, reach / tables.width, reach / tables.height};
    SetFragmentProgramConstants(REGISTER_PIXEL, constants, 1);
}

class cPasses
{
public:
    explicit cPasses(T_POST_PROCESS* post) : m_post(post) {}

    void Run(T_POST_TARGET target, T_POST_TARGET source, T_POST_PROGRAM program)
    {
        // A target that is missing skips its pass quietly, and so does a missing source.
        if (m_post->targets[target] && m_post->targets[source])
            RenderTextureThroughProgram(m_post->targets[target], m_post->targets[source], m_post->programs[program]);
    }

    // The result becomes the scene's picture.
    void ReplaceScene(T_POST_PROGRAM program, T_POST_TARGET source = TARGET_SCENE)
    {
        if (!m_post->targets[TARGET_FINAL])
            return;
        Run(TARGET_FINAL, source, program);
        // Pointers change places, no pixels are copied. After an odd number of replacements the
        // two textures stay exchanged when the passes are over, so don't hold on to either across
        // a call.
        std::swap(m_post->targets[TARGET_SCENE], m_post->targets[TARGET_FINAL]);
    }

    // Between a near and a far pixel there is nothing: distances are read as they are.
    void Bind(uint32_t stage, T_POST_TARGET target)
    {
        const uint32_t filter = target == TARGET_DEPTH ? FILTER_POINT : FILTER_LINEAR;
        BindTextureClamped(stage, m_post->targets[target]);
        SetTextureFilter(stage, filter, filter);
    }

private:
    T_POST_PROCESS* m_post;
};

// The light has no fine detail, so half the size does.
void DarkenCorners(cPasses& pass)
{
    pass.Run(TARGET_LIGHT, TARGET_DEPTH, POST_AMBIENT_OCCLUSION);
    // The picture goes to a stage of its own because the light is the source here. Binding comes
    // before ReplaceScene, whose swap gives TARGET_SCENE another texture.
    pass.Bind(2, TARGET_SCENE);
    pass.ReplaceScene(POST_SHADE, TARGET_LIGHT);
}

// Each pass reads what the one before wrote, and its samples are loaded just before it because all
// sets start at register 0. The glow ends in TARGET_VERTICAL_BLUR; it isn't added to the scene
// here.
void MakeBloom(cPasses& pass, const T_BLOOM& bloom)
{
    const float level[4] = {bloom.brightPass};
    SetSamples(tables.brightPass);
    SetFragmentProgramConstants(REGISTER_BRIGHT_LEVEL, level, 1);
    pass.Run(TARGET_BRIGHT_PASS, TARGET_SCENE, POST_BRIGHT_PASS);
    SetSamples(tables.bloomDown);
    pass.Run(TARGET_DOWN_SAMPLING, TARGET_BRIGHT_PASS, POST_DOWN_SAMPLING);
    SetSamples(tables.bloomBlur);
    pass.Run(TARGET_HORIZONTAL_BLUR, TARGET_DOWN_SAMPLING, POST_HORIZONTAL_BLUR);
    pass.Run(TARGET_VERTICAL_BLUR, TARGET_HORIZONTAL_BLUR, POST_VERTICAL_BLUR);
}

// While the world stands still, its last motion stays.
void RememberView(T_3D_CONTEXT* context, float strength)
{
    constexpr float frameScale = 0.0000024f;        // 25 at 60 frames a second
    if (_VisionBase.scene->isPaused)
        return;
    // A frame time of 16667 gives 16667 * 0.0000024 = 0.04, and strength 1 becomes 25. A frame
    // twice as long halves the scale, which evens out its longer motion.
    const float scale = strength / (MainLoop.displayFrameTime * frameScale);
    context->lastViewProjection = ViewState.viewProjection;
    // A frame time of zero makes the division infinite, or not a number at strength zero; both
    // turn into no blur.
    context->motionBlurScale = std::isfinite(scale) ? scale : 0.0f;
}

void BlurMotion(cPasses& pass, T_POST_PROCESS* post)
{
    constexpr float limits[4] = {0.95f, 32.0f};     // weight from sample to sample, pixels
    // Read before RememberView stores a new one, so this picture is blurred with the scale that
    // the context already held.
    const float     scale = post->context->motionBlurScale;
    const float     constants[4] = {scale / tables.width, scale / tables.height};
    pass.Bind(2, TARGET_MOTION);
    SetFragmentProgramConstants(REGISTER_BLUR_LIMITS, limits, 1);
    SetFragmentProgramConstants(REGISTER_PIXEL, constants, 1);
    RememberView(post->context, post->motionBlurStrength);
    pass.ReplaceScene(POST_MOTION_BLUR);
}

void BlurOutOfFocus(cPasses& pass)
{
    SetSamples(tables.focusDown);
    pass.Run(TARGET_DOF_DOWN_SAMPLING, TARGET_SCENE, POST_DOWN_SAMPLING);
    SetSamples(tables.focusBlur);
    pass.Run(TARGET_DOF_HORIZONTAL_BLUR, TARGET_DOF_DOWN_SAMPLING, POST_HORIZONTAL_BLUR);
    pass.Run(TARGET_DOF_VERTICAL_BLUR, TARGET_DOF_HORIZONTAL_BLUR, POST_VERTICAL_BLUR);
    // Needed again: the down samples above have overwritten this register, and motion blur puts
    // its own scale there.
    SetPixelConstants();
    pass.Bind(2, TARGET_SCENE);
    pass.Run(TARGET_DOF_DISC, TARGET_DOF_VERTICAL_BLUR, POST_POISSON);     // half the size: what is blurred doesn't need more
    pass.ReplaceScene(POST_FOCUS, TARGET_DOF_DISC);
}
}

void CalcPostProcessTables(uint32_t width, uint32_t height)
{
    // Brings the sum of the nine weights from 1.35 to about 1, so that this blur keeps the
    // brightness.
    constexpr float  focusScale = 0.742f;
    const float      u = 0.5f / width, v = 0.5f / height;
    const T_SAMPLE   corners[BRIGHT_SAMPLES] = {{-u, -v}, {-u, v}, {u, -v}, {u, v}};
    std::copy(std::begin(corners), std::end(corners), tables.brightPass);
    CalcDownSamples(tables.bloomDown, width / 2, height / 2);
    // Integer division: a width or height below 8 would give 0 here and offsets that aren't
    // finite. At 1280 pixels the bloom blur steps by 1/160 of the width, the focus blur by 1/320.
    CalcBlurSamples(tables.bloomBlur, 1.0f, width / 8, height / 8);
    CalcDownSamples(tables.focusDown, width, height);
    CalcBlurSamples(tables.focusBlur, focusScale, width / 4, height / 4);
    tables.width = static_cast<float>(width);
    tables.height = static_cast<float>(height);
}

void RegisterPostProcessTime()
{
    AddUserTimeObject(&passTime.elapsed, "PostProcessingTime");
}

bool ApplyPostProcessing(T_POST_PROCESS* post)
{
    if (!post->effects || !post->targets[TARGET_SCENE])
        return false;
    StartTimeUnit(&passTime);
    // What is still buffered belongs to the scene, so it has to be drawn before the render targets
    // change.
    FlushDrawBuffers(nullptr, nullptr, false);
    RestoreDefaultRenderTargets();
    ResetExtraRenderTargets();

    const T_CLIP clip = ClipRectangle;
    cPasses      pass(post);
    // Bound once for every effect: the passes here bind their other textures to stage 2.
    pass.Bind(1, TARGET_DEPTH);
    SetConstantColour(COLOUR_WHITE);
    SetPixelConstants();
    if (post->effects & EFFECT_AMBIENT_OCCLUSION)
        DarkenCorners(pass);
    if (post->effects & EFFECT_ANTI_ALIAS)
        pass.ReplaceScene(POST_ANTI_ALIAS);
    // Bloom picks its bright pixels after shading and smoothing, but before motion blur and focus
    // spread them.
    if (post->effects & EFFECT_BLOOM)
        MakeBloom(pass, post->bloom);
    if (post->effects & EFFECT_MOTION_BLUR)
        BlurMotion(pass, post);
    if (post->effects & EFFECT_DEPTH_OF_FIELD)
        BlurOutOfFocus(pass);

    RestoreDefaultRenderTargets();
    ClipRectangle = clip;
    BeginScene();
    StopTimeUnit(&passTime);
    return true;
}
