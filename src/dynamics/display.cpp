// What the display task sees of the physics: every object between its last two stored poses.
#include <algorithm>
#include <vector>

#include "dynamics/profile.h"
#include "dynamics/scene.h"
#include "dynamics/world.h"
#include "exec/Platform/time.h"
#include "exec/exec_base.h"
#include "picasso/picasso_base.h"
#include "vision/scene/context.h"
#include "vision/vision_base.h"

// --- Once a drawn frame

// A single step takes the paused flag away for its time.
static bool IsFrozen()
{
    return DynamicsWorld->flags & (DYN_PAUSED | DYN_SINGLE_STEP) || _ExecBase.capture;
}

// Steps since the last stored pose. Beyond 1 the objects go on as they moved.
static float CalcInterpolationFactor()
{
    constexpr float microsecond = 1e-6f;
    constexpr float farthest = 2.0f;
    const float seconds = static_cast<float>(GetTimeMicro() - DynamicsWorld->poseTime) * microsecond;
    return std::min(seconds * STEPS_PER_SECOND, farthest);
}

// Places all objects and returns them: they are shown after the lock is given back, so that no step waits for drawing.
static const std::vector<cObject*>& PlaceObjects(const T_DYNAMICS_SCENE* scene)
{
    static std::vector<cObject*> objects;       // the display task's; keeps its memory from frame to frame
    objects.clear();
    const cSemaphoreLock lock(&DynamicsWorld->poseLock);
    const bool  isFrozen = IsFrozen();
    const float factor = isFrozen ? 1.0f : CalcInterpolationFactor();
    DynamicsWorld->interpolationFactor = factor;
    for (const T_OBJECT_NODE* node : scene->objects)
    {
        cObject* object = node->object;
        if (object->body)
            object->Interpolate(DynamicsWorld->poseIndex, factor);
        objects.push_back(object);
    }
    return objects;
}

void UpdateDynamics(T_DYNAMICS_SCENE* scene)
{
    if (!(DynamicsWorld->flags & DYN_RUNNING) || _PicassoBase->skipDrawing)
        return;
    const std::vector<cObject*>& objects = PlaceObjects(scene);

    cPhaseClock clock(true);
    for (cObject* object : objects)
        object->Display();
    if (scene->afterDisplay)
        scene->afterDisplay();
    clock.End(PHASE_DISPLAY);
    clock.Publish(PHASE_DISPLAY, PHASE_DISPLAY);
}

// --- Pause

void ApplyDisplayHierarchy(t_object* model, const FMATRIX* parent)
{
    MulFMatrix(parent, &model->relativeMatrix, &model->absoluteMatrix);
    for (t_object* child : ChildrenOf(model))
        ApplyDisplayHierarchy(child, &model->absoluteMatrix);
}

// The older pose, which a car's wheels reach from the newest one: they must not spin on the way.
static void ShowAtRest(cObject* object)
{
    const uint32_t newest = DynamicsWorld->poseIndex;
    object->Interpolate(newest, 0.0f);
    ApplyDisplayHierarchy(object->model, GetIdentityMatrix());
    StoreLastMatrices(object->model);

    DynamicsWorld->flags &= ~DYN_PAUSED;
    object->Interpolate(newest, 1.0f);
    DynamicsWorld->flags |= DYN_PAUSED;
    object->Interpolate(newest, 0.0f);
}

void FreezeSceneDisplay(T_DYNAMICS_SCENE* scene)
{
    {
        // No step may begin while the paused flag is away.
        const cSemaphoreLock lock(&DynamicsWorld->lock);
        const cSemaphoreLock poseLock(&DynamicsWorld->poseLock);
        DynamicsWorld->flags |= DYN_PAUSED;
        for (const T_OBJECT_NODE* node : scene->objects)
            if (node->object->body && node->object->model)
                ShowAtRest(node->object);
    }

    constexpr float exposure = 2.4f;
    T_3D_CONTEXT* context = scene->afterDisplay ? scene->afterDisplay() : nullptr;
    if (!context)
        return;
    Calc3DContextViewProjection(&context->camera, &context->lastViewProjection);
    context->motionBlurScale = _VisionBase.postProcess.motionBlurStrength / (STEP_TIME * exposure);
}
