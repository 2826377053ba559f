// Viewports: their life and their drawing.
#include "vision/view/viewport.h"

#include "exec/memory/memory.h"
#include "picasso/display/clip.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/raster.h"
#include "picasso/texture/texture_convert.h"
#include "vision/render/render.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"

// Builds and frees viewports and draws their scene, either straight to the screen or into a
// texture. NewViewPort settles the configuration, the context and the texture, and DelViewPort
// gives back what the viewport owns. Both drawing functions put a cViewPortTarget on the stack: it
// redirects the output and swaps the context's rectangle, and its destructor undoes both when the
// function ends. The level of detail bias and the post-processing settings pass through
// _VisionBase, which all viewports share, so they are set again just before the scene is drawn.
constexpr const char* USUAL_NAME = "ViewportContext";

// Overwrites the whole record: fields not named here become zero, and flags set earlier are lost,
// VP_OWN_CONFIG among them.
void SetDefaultVPConfig(T_VP_CONFIG* config)
{
    *config = {.flags = VP_CAMERA_UPDATED | VP_CLEAR, .colourFactors = {1.0f, 1.0f, 1.0f, 1.0f}, .distance = 1000.0f, .fieldOfView = 45.0f,
               .aperture = 8.0f, .lightingMode = 4, .byte = 2};
}

static T_VP_CONFIG* NewConfig()
{
    auto* config = AllocRecord<T_VP_CONFIG>();
    SetDefaultVPConfig(config);
    // Added after the defaults, which replace the flags. DelViewPort frees the record on the
    // strength of this bit.
    config->flags |= VP_OWN_CONFIG;
    return config;
}

static T_TEXTURE* MakeRenderTexture(const char* name, uint32_t width, uint32_t height)
{
    return CreateScreenTexture(name, TEXTURE_RENDER_TARGET, MODE_ARGB_8888, width, height, 1);
}

// One use of the texture of that name, which another viewport may share.
static T_TEXTURE* GetRenderTexture(const char* name, uint32_t width, uint32_t height)
{
    // The name alone decides. A texture that is found keeps its own size, whatever width and
    // height were asked for; FitRenderTexture compares the sizes at drawing time.
    auto* texture = static_cast<T_TEXTURE*>(FindNode(_PicassoBase->textures.head, name));
    if (!texture)
        return MakeRenderTexture(name, width, height);
    ++texture->useCount;
    return texture;
}

T_VIEWPORT* NewViewPort(const T_VIEWPORT_INIT* init)
{
    auto* viewport = AllocRecord<T_VIEWPORT>();
    if (!viewport)
        return nullptr;
    // A configuration from the caller is kept by pointer, so later changes to it show in the next
    // drawing. It stays the caller's unless its flags hold VP_OWN_CONFIG.
    viewport->config = init->config ? init->config : NewConfig();
    SetDefault3DContext(&viewport->context);
    SetResourceName(&viewport->context, init->name ? init->name : USUAL_NAME);
    if (init->context)
        Copy3DContext(&viewport->context, init->context);
    // The context's name is the key of the texture, so this has to come after the name is set.
    if (viewport->config->flags & VP_TO_TEXTURE)
        viewport->renderTexture = GetRenderTexture(viewport->context.name, init->width, init->height);
    viewport->scene = init->scene;
    viewport->selection = init->selection;
    viewport->user = init->user;
    return viewport;
}

void DelViewPort(T_VIEWPORT* viewport)
{
    // The context lies inside the viewport, so an active pointer to it would dangle once the
    // record is freed.
    if (_VisionBase.context == &viewport->context)
        SetActive3DContext(nullptr);
    if (viewport->config->flags & VP_OWN_CONFIG)
        FreeMem(viewport->config);
    for (T_TEXTURE* texture : {viewport->renderTexture, viewport->attachedTexture})
        if (texture)
            RemoveResource(texture);
    if (viewport->raster)
    {
        // First what the raster holds, then its record.
        FreeRaster(viewport->raster);
        FreeMem(viewport->raster);
    }
    FreeMem(const_cast<char*>(viewport->context.name));
    FreeMem(viewport);
}

// --- Drawing

// The texture follows the viewport's size.
static void FitRenderTexture(T_VIEWPORT* viewport, uint32_t width, uint32_t height)
{
    // A reference, so the assignment at the end changes the viewport's own pointer. The texture
    // may still be null here, if VP_TO_TEXTURE was set after the viewport was made.
    T_TEXTURE*& texture = viewport->renderTexture;
    if (texture && texture->width == width && texture->height == height)
        return;
    if (texture)
        RemoveResource(texture);
    texture = MakeRenderTexture(viewport->context.name, width, height);
}

namespace
{
// While it lives, a viewport with a texture draws into that.
class cViewPortTarget
{
public:
    // The screen rectangle is copied before anything changes it. With 100, 50 to 740, 530 the
    // texture becomes 640 by 480 and the context draws to 0, 0 to 640, 480 until the destructor
    // puts the old rectangle back.
    explicit cViewPortTarget(T_VIEWPORT* viewport) : m_viewport(viewport), m_onScreen(viewport->context.camera.viewport)
    {
        if (!(viewport->config->flags & VP_TO_TEXTURE))
            return;
        const int16_t width = static_cast<int16_t>(m_onScreen.x1 - m_onScreen.x0),
                      height = static_cast<int16_t>(m_onScreen.y1 - m_onScreen.y0);
        FitRenderTexture(viewport, width, height);
        if (viewport->renderTexture)
            SetRenderTargetTexture(viewport->renderTexture, 0, 0, 0);
        const T_RECT whole = {0, 0, width, height};
        Set3DContextFromRect(&whole, &viewport->context);
    }
    ~cViewPortTarget()
    {
        // The flag is read again here, so it must not change while the target lives.
        if (!(m_viewport->config->flags & VP_TO_TEXTURE))
            return;
        RestoreDefaultRenderTargets();
        Set3DContextFromRect(&m_onScreen, &m_viewport->context);
    }
    // A copy would restore the targets and the rectangle a second time.
    cViewPortTarget(const cViewPortTarget&) = delete;
    cViewPortTarget& operator=(const cViewPortTarget&) = delete;

private:
    T_VIEWPORT* m_viewport;
    T_RECT      m_onScreen;
};
}

static void ClearViewPort(const T_VIEWPORT* viewport)
{
    // Read after cViewPortTarget has done its work: for a texture this is the whole texture,
    // otherwise the part of the screen.
    const T_RECT& shown = viewport->context.camera.viewport;
    SetClip(shown.x0, shown.y0, shown.x1, shown.y1);
    SetDepthBufferMode(DEPTH_W);
    ClearScreen(viewport->config->clearColour);
}

void RenderViewPort(T_VIEWPORT* viewport)
{
    if (_PicassoBase->skipDrawing)
        return;
    T_VP_CONFIG* config = viewport->config;
    // Without a scene there is still work for a texture: it is cleared, whether VP_CLEAR is set or
    // not, so it doesn't keep an old picture.
    if (!viewport->scene && !(config->flags & VP_TO_TEXTURE))
        return;
    const cViewPortTarget target(viewport);
    if (!viewport->scene || config->flags & VP_CLEAR)
        ClearViewPort(viewport);
    if (!viewport->scene)
        return;
    // Global while this scene draws, and back to 0 afterwards. DrawWaterGrid, for one, drops its
    // fine grid from a bias of 2 on.
    _VisionBase.lodBias = config->lodBias;
    Set3DContextFieldOfView(&viewport->context, config->fieldOfView);
    config->flags |= VP_CAMERA_UPDATED;
    const T_BLOOM& bloom = config->bloom;
    if (config->effects & EFFECT_BLOOM)
        SetBloomParams(&_VisionBase.postProcess, bloom.intensity, bloom.sky, bloom.environment, bloom.brightPass);
    _VisionBase.postProcess.clearColour = config->clearColour;
    RenderScene(viewport->scene, &viewport->context, config->effects, viewport->renderTexture);
    _VisionBase.lodBias = 0;
}

void RenderViewPortAlpha(T_VIEWPORT* viewport)
{
    t_scene* scene = viewport->scene;
    if (!scene || _PicassoBase->skipDrawing)
        return;
    const cViewPortTarget target(viewport);
    // With no depth test, what is hidden behind other objects counts as covered too.
    SetDepthBufferMode(DEPTH_OFF);
    SetDepthBufferFunction(DEPTH_ALWAYS);
    Set3DContextFieldOfView(&viewport->context, viewport->config->fieldOfView);
    SetActive3DContext(&viewport->context);
    if (viewport->config->flags & VP_CASTERS_ALONE)
    {
        RenderSceneCasters(scene);
    }
    else
    {
        ProjectScene(scene);
        RenderSceneObjects(scene);
    }
    SetProgramOverride(VisionPrograms[PROGRAM_RENDER_TO_TEXTURE]);
    // The override and the mask enclose just the next call, so it leaves the colours already in
    // the target alone. Both must be undone before other drawing.
    SetColourWriteMask(WRITE_ALPHA);
    RefreshVertexHandlersPlain(scene);
    SetColourWriteMask(WRITE_ALL);
    SetProgramOverride({});
    SetDefaultDepthFunction();
}
