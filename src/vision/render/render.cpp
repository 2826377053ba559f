// A frame of a scene, from the context to the last sprite.
#include "vision/render/render.h"

#include "exec/Platform/time.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/draw/primitive_list.h"
#include "picasso/picasso_base.h"
#include "vision/collision/collision_occluder.h"
#include "vision/hooks.h"
#include "vision/render/background.h"
#include "vision/render/environment_map.h"
#include "vision/render/shadow_map.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/fog.h"
#include "vision/scene/light.h"
#include "vision/scene/scene.h"
#include "vision/sfx/lens_flare.h"
#include "vision/sfx/particle.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

// Draws a frame of a scene in two halves: the walk over the objects queues their tables, then the
// scene's vertex handlers are sorted and drawn between PrepareStages and RestoreStages.
// RenderScene joins both with maps, particles, effects and the sun's flare. ProjectScene has to
// come before the walk, because it sets the root's matrix and refreshes the handlers. The steps
// find the current scene and context in _VisionBase.
constexpr uint32_t SCENE_STAGES = 4;
constexpr float    BUMP_SHIFT = 0.1f;           // of fixed-function bump maps

// --- Before the objects

// A moment ends when the views remember theirs (RememberView), so never in a pause.
static void BeginMoment(t_scene* scene)
{
    // Several views drawn between two swaps share one moment.
    if (scene->momentSwap == CountSwaps())
        return;
    scene->momentSwap = CountSwaps();
    // Adds the pause state of the moment before, which is renewed one line later. If a pause
    // starts at swap 101, the moment still advances there and stands from 102 on.
    scene->moment += !scene->isPaused;
    scene->isPaused = VisionHooks.isPhysicsPaused && VisionHooks.isPhysicsPaused();
}

void ProjectScene(t_scene* scene)
{
    if (_PicassoBase->skipDrawing)
        return;
    _VisionBase.scene = scene;
    ++scene->frame;
    BeginMoment(scene);
    scene->root.absoluteMatrix = scene->root.relativeMatrix;
    RefreshHandlers(scene->preRender.head);

    T_3D_CONTEXT* context = _VisionBase.context;
    if (!context)
        return;
    // The planes depend on the eye, so they are built anew for each view. Every object in this
    // list must have an occluder.
    for (const t_object* hiding : scene->occluders)
        hiding->occluder->BuildPlanes(&PositionOf(context->camera.matrix));
    if (context->contextFlags & CONTEXT_UPDATE_MAPS)
    {
        RenderDynamicShadows(scene);
        UpdateDynamicEnvMaps(scene);
    }
}

// --- The objects

void RenderSceneObjects(t_scene* scene)
{
    _VisionBase.scene = scene;
    const T_3D_CONTEXT* context = _VisionBase.context;
    ApplySceneFog(context->fog ? context->fog : scene->fog);
    if (scene->background)
        DrawBackground(scene->background);
    for (t_object* object : ChildrenOf(&scene->root))
        RenderObject(object);
    // Whatever the walk left in total_mat, what is projected next gets the plain matrix from world
    // to screen.
    total_mat = ViewState.worldToScreen;
}

void RenderSceneCasters(t_scene* scene)
{
    _VisionBase.scene = scene;
    // Set here too, so that casters can be drawn without ProjectScene.
    scene->root.absoluteMatrix = scene->root.relativeMatrix;
    // The flag is tested on the root's direct children; skipping one skips its whole branch.
    for (t_object* object : ChildrenOf(&scene->root))
        if (!(object->objectFlags & OBJ_DONT_CAST_SHADOW))
            RenderObject(object);
    total_mat = ViewState.worldToScreen;
}

// --- Drawing what they queued

static void PrepareStages()
{
    SetAntiAliasMode(true);
    for (uint32_t stage = 0; stage < SCENE_STAGES; ++stage)
    {
        SetVertexLightingMode(stage, stage, 0);
        SetTextureAddressMode(stage, ADDRESS_CLAMP, ADDRESS_CLAMP);
        SetTextureFilter(stage, _VisionBase.textureFilter, _VisionBase.textureFilter);
        SetMipFilter(stage, _VisionBase.mipFilter);
        SetMaxAnisotropy(stage, _VisionBase.maxAnisotropy);
        SetMipMapLodBias(stage, 0.0f);
    }
    SetBumpEnvMatrix(2, BUMP_SHIFT);
    ResetDrawingMode();
    // Programs, registers or the view may have changed since the last queues were drawn, so
    // nothing that was sent then counts any more.
    ForgetRenderCaches();
}

static void RestoreStages()
{
    SetFixedFormatDefault();
    SetFragmentProgram(nullptr);
    SetTextureWrap(0, 0);
    for (uint32_t stage = 0; stage < SCENE_STAGES; ++stage)
    {
        SetVertexLightingMode(stage, stage, 0);
        SetMipFilter(stage, FILTER_POINT);
        SetMipMapLodBias(stage, 0.0f);
    }
    ResetDrawingMode();
    SetDefaultDrawingMode();
    SelectPolygonRasteriser(DRAW_DEFAULT);
    SetDepthBias(0.0f);
    SetTextureConstantColour(COLOUR_WHITE);
    SetConstantColour(COLOUR_WHITE);
    SetColourWriteMaskN(0, WRITE_RED | WRITE_GREEN);
    SetColourWriteMaskN(1, WRITE_RED | WRITE_GREEN);
}

static void DrawWithoutPrograms(t_scene* scene)
{
    SetupSceneLights(scene);
    SetLightingMode(true);
    for (T_VERTEX_HANDLER* handler : scene->vertexHandlers)
        DrawHandlerFixed(handler);
    SetLightingMode(false);
    RestoreSceneLights();
}

static void DrawWithPrograms(t_scene* scene, t_HandlerRefresh drawHandler)
{
    // Once for all handlers, before the first of them draws with these registers.
    SetSceneConstants(scene);
    for (T_VERTEX_HANDLER* handler : scene->vertexHandlers)
        drawHandler(handler);
}

template <class Function>
static void DrawQueues(t_scene* scene, const Function& draw)
{
    if (_PicassoBase->skipDrawing)
    {
        // The walk may have queued tables already; left there, they would turn up in a later
        // drawing.
        EmptySceneHandlerQueues(scene);
        return;
    }
    _VisionBase.scene = scene;
    if (_VisionBase.context)
        SetCameraViewport(&_VisionBase.context->camera);
    for (T_VERTEX_HANDLER* handler : scene->vertexHandlers)
        SortHandlerQueue(handler);
    PrepareStages();
    draw();
    RestoreStages();
}

void RefreshVertexHandlers(t_scene* scene, bool flush3D)
{
    DrawQueues(scene, [=]
    {
        if (_PicassoBase->shaderLevel == 0)
            DrawWithoutPrograms(scene);
        else
            DrawWithPrograms(scene, DrawHandlerPrograms);
    });
    // Comes after RestoreStages, so the buffered lines and triangles don't inherit the programs of
    // the tables, and before anti-aliasing is switched off.
    if (flush3D)
        Flush3DPrimitives();
    SetAntiAliasMode(false);
}

void RefreshVertexHandlersPlain(t_scene* scene)
{
    // No fixed-function branch here: this needs programs at any level.
    DrawQueues(scene, [=] { DrawWithPrograms(scene, DrawHandlerPlain); });
    SetAntiAliasMode(false);
}

// --- All of it

void RenderScene(t_scene* scene, T_3D_CONTEXT* context, uint32_t effects, T_TEXTURE* target)
{
    if (_PicassoBase->skipDrawing)
        return;
    SetDepthBufferMode(DEPTH_W);
    SetActive3DContext(context);
    ProjectScene(scene);

    T_POST_PROCESS* post = &_VisionBase.postProcess;
    // Has to be stored before BeginPostProcessing; ApplyPostProcessing reads it as well.
    post->effects = effects;
    const bool hasEffects = BeginPostProcessing(post, context);
    // With effects the scene goes into their own textures first, and the target is set further
    // down, just before the finished picture is drawn.
    if (!hasEffects && target)
        SetRenderTargetTexture(target, 0, 0, 0);
    if (!scene->background)
        ClearDepthBuffer(1.0f);
    RenderSceneObjects(scene);
    RefreshVertexHandlers(scene, true);
    // Particles follow the tables while depth is still on, so the scene can hide them.
    DisplaySceneParticules(scene);
    SetDepthBufferMode(DEPTH_OFF);

    // The flare is updated before the effects run but drawn after them, so they don't blur it.
    UpdateSceneGlimmet(scene);
    if (hasEffects)
    {
        ApplyPostProcessing(post);
        if (target)
            SetRenderTargetTexture(target, 0, 0, 0);
        EndPostProcessing(post);
    }
    DrawSceneGlimmet(scene);
    if (target)
        RestoreDefaultRenderTargets();
}
