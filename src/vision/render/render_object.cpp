// The walk over a scene's objects: where they stand, which of them are in view, and how finely they are drawn.
#include <algorithm>

#include "vision/collision/collision_occluder.h"
#include "vision/render/background.h"
#include "vision/render/render.h"
#include "vision/render/shadow_map.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/bounding_box.h"
#include "vision/scene/context.h"
#include "vision/scene/lod_bias.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"
#include "vuzivov/projection.h"

// --- Place

// What moved shows where it was in the moment before; what was out of view then counts as at rest.
static void KeepLastMatrix(t_object* object, const FMATRIX& before)
{
    const t_scene* scene = _VisionBase.scene;
    if (!scene)
        return;
    // Last visited at moment 7 and now at 8, the object gets the matrix it had before this
    // placing. Last visited at 5, it gets the current one and so shows no motion. A second visit
    // within one moment must leave the value alone, since the matrix before it is already the new
    // one.
    if (object->visitMoment != scene->moment)
        object->lastAbsoluteMatrix = object->visitMoment + 1 == scene->moment ? before : object->absoluteMatrix;
    object->visitMoment = scene->moment;
    object->visitFrame = scene->frame;
}

static void PlaceObject(t_object* object)
{
    const t_object* parent = ParentOf(object);
    const FMATRIX&  parentMatrix = parent ? parent->absoluteMatrix : *GetIdentityMatrix();
    // A copy, not a reference: the lines below overwrite the matrix.
    const FMATRIX   before = object->absoluteMatrix;
    // A frozen object's relative matrix is ignored, and it passes its parent's matrix on to its
    // children.
    if (object->objectFlags & OBJ_FROZEN)
        object->absoluteMatrix = parentMatrix;
    else
        MulFMatrix(&parentMatrix, &object->relativeMatrix, &object->absoluteMatrix);
    KeepLastMatrix(object, before);
    // An object right below the root keeps the box it was assigned. Deeper ones take their
    // parent's, which is already settled because the walk places parents first.
    if (parent && parent->parent && !(object->objectFlags & (OBJ_FROZEN | OBJ_DONT_RCV_SHADOW)))
        object->shadowBoxNode = parent->shadowBoxNode;
}

// Points total_mat at the object's vertices.
static void SelectObjectSpace(const t_object* object)
{
    // The vertices of a frozen object are in world coordinates already, so its absolute matrix
    // must not be applied to them.
    if (object->objectFlags & OBJ_FROZEN)
        total_mat = ViewState.worldToScreen;
    else
        MulFMatrix(&ViewState.worldToScreen, &object->absoluteMatrix, &total_mat);
}

void ProjectObjectCentre(t_object* object)
{
    // Callers run SelectObjectSpace first, so that total_mat belongs to this object. The view
    // position computed below feeds TestBox and the choice of the level of detail.
    VRotTransPers(&object->centre);
    fvector world = object->centre.position;
    if (!(object->objectFlags & OBJ_FROZEN))
        ApplyFMatrixFV(&object->absoluteMatrix, &world, &world);
    ApplyFMatrixFV(&CurrentCameraMatrix, &world, &object->centre.view);
}

// --- Visibility

// An object that is out of view may throw its shadow into it.
static bool IsShadowInView(const t_object* object)
{
    const t_backgnd* background = _VisionBase.scene ? _VisionBase.scene->background : nullptr;
    // Only a map made for this very object counts. One taken over from the scene or a parent says
    // nothing about this object's own shadow.
    if (!background || !background->sunLight || !object->shadowNode || object->shadowNode->object != object)
        return false;
    const auto [middle, radius] = FindShadowReach(object, -background->sunDirection);
    return SphereTouchesFrustum(&_VisionBase.context->camera, &middle, radius);
}

static uint32_t TestSphere(const t_object* object)
{
    fvector centre = object->centre.position;
    if (!(object->objectFlags & OBJ_FROZEN))
        ApplyFMatrixFV(&object->absoluteMatrix, &centre, &centre);
    uint32_t code = SphereInFrustum(&_VisionBase.context->camera, &centre, object->radius);
    // The object itself is outside, but its shadow is not, so it must still be drawn. The
    // occluders are not asked in this case.
    if (code == VISIBILITY_INVISIBLE && !(_VisionBase.context->contextFlags & CONTEXT_MAP) && IsShadowInView(object))
        return VISIBILITY_CLIP_ALL;
    if (code == VISIBILITY_INVISIBLE || !_VisionBase.scene || _VisionBase.context->contextFlags & CONTEXT_MAP)
        return code;        // the occluders' planes are those of the view, and a map has another
    for (const t_object* hiding : _VisionBase.scene->occluders)
    {
        const uint32_t occlusion = hiding->occluder->TestSphere(&centre, object->radius);
        // A sphere that is only partly covered gets the finer test of the object itself; one
        // occluder that hides it is enough.
        if (occlusion == OCCLUSION_HIDDEN || (occlusion == OCCLUSION_PARTLY && hiding->occluder->TestObject(object)))
            return VISIBILITY_INVISIBLE;
    }
    return code;
}

static uint32_t TestBox(t_object* object)
{
    const T_CAMERA& camera = _VisionBase.context->camera;
    const float     depth = object->centre.view.z;
    // With near 1 and far 100, a radius of 2 at depth -2 ends at 0 and is hidden. At depth 2 it
    // starts at 0, crosses the near plane and needs full clipping, whatever its corners say.
    if (depth + object->radius < camera.nearZ || depth - object->radius > camera.farZ)
        return VISIBILITY_INVISIBLE;
    if (depth - object->radius < camera.nearZ || !object->boundingBox)
        return VISIBILITY_CLIP_ALL;

    // Hidden when all corners lie beyond the same side.
    ProjectBoundingBox(object);
    // One collects the sides that some corner lies beyond, the other keeps those that all corners
    // lie beyond. If half of the corners are off to the left and the rest in view, crossed holds
    // left and beyond ends at 0: the box is clipped on the left. If all are off to the left,
    // beyond keeps that bit and the box is hidden.
    uint32_t crossed = 0, beyond = VISIBILITY_CLIP_ALL;
    for (uint32_t i = 0; i < object->boundingBox->pointCount; ++i)
    {
        const T_VERTICE& corner = object->boundingBox->points[i];
        const T_RECT&    view = camera.viewport;
        // The screen position of a corner that is not in front of the camera means nothing, so the
        // box can't be judged by its corners.
        if (corner.rhw <= 0.0f)
            return VISIBILITY_CLIP_ALL;
        const uint32_t code = (corner.screenX < view.x0) * VISIBILITY_LEFT | (corner.screenX > view.x1) * VISIBILITY_RIGHT |
                              (corner.screenY < view.y0) * VISIBILITY_TOP | (corner.screenY > view.y1) * VISIBILITY_BOTTOM;
        crossed |= code;
        beyond &= code;
    }
    return beyond ? uint32_t{VISIBILITY_INVISIBLE} : crossed;
}

static uint32_t TestVisibility(t_object* object)
{
    if (object->objectFlags & OBJ_KEEP_VISIBILITY)
    {
        // The kept result serves one test. After that the object is tested again by its own flags.
        object->objectFlags &= ~uint32_t{OBJ_KEEP_VISIBILITY};
        return object->visibility;
    }
    switch (object->objectFlags & OBJ_VISIBILITY_MASK)
    {
    case OBJ_ALWAYS_CLIPPED: return VISIBILITY_CLIP_ALL;
    case OBJ_SPHERE_TEST:    return TestSphere(object);
    case OBJ_BOX_TEST:       return TestBox(object);
    // An object that names none of these tests always counts as inside.
    default:                 return VISIBILITY_INSIDE;
    }
}

// Apart from the walk over the objects, which alone writes their matrices.
static uint32_t TestInWorld(t_object* object, uint32_t (*test)(t_object*))
{
    // The matrix is put back after the test because PlaceObject takes it as the place of the
    // moment before. Leaving the new one here would make a moving object look at rest.
    const FMATRIX last = object->absoluteMatrix;
    CalcAbsoluteMatrix(object, &object->absoluteMatrix);
    SelectObjectSpace(object);
    ProjectObjectCentre(object);
    const uint32_t code = test(object);
    object->absoluteMatrix = last;
    total_mat = ViewState.worldToScreen;
    return code;
}

bool IsObjectVisible(t_object* object)
{
    // The box test is used whatever test the object's flags name, and a result kept for the walk
    // is left untouched.
    return TestInWorld(object, TestBox) != VISIBILITY_INVISIBLE;
}

uint32_t TestObjectInView(t_object* object)
{
    const uint32_t code = TestInWorld(object, TestVisibility);
    // The level is chosen here as well, since the test has just brought the centre's view position
    // up to date.
    if (code != VISIBILITY_INVISIBLE)
        SelectObjectLOD(object);
    return code;
}

bool IsObjectDrawn(const t_scene* scene, const t_object* object)
{
    return object->objectFlags & OBJ_RENDER && object->visitFrame == scene->frame;
}

// --- Level of detail

// The bounding sphere's size as a share of the viewport's height.
static float CalcSizeOnScreen(const t_object* object, const T_CAMERA& camera)
{
    // For an object around or behind the near plane the depth is held at nearZ, which keeps the
    // division from zero and negative values.
    const float depth = std::max(object->centre.view.z, camera.nearZ);
    const float scale = proj_mat.m[0] * gtecam_scalex * 2.0f / static_cast<float>(camera.viewport.y1 - camera.viewport.y0);
    // A field of view of 0 stands for a parallel view, where size does not depend on depth.
    return object->radius * scale / (camera.fieldOfView != 0.0f ? depth : 1.0f);
}

static uint32_t ChooseLOD(const t_object* object, const T_LOD_RECORD* lod)
{
    constexpr float biasStep = 0.1f, smallestFactor = 0.001f;
    // A record with a count of 0 is treated as having one level; the unsigned subtraction would
    // wrap otherwise.
    const uint32_t  last = std::max(lod->count, 1u) - 1;
    const T_CAMERA& camera = _VisionBase.context->camera;
    const float     size = CalcSizeOnScreen(object, camera);
    if (object->centre.view.z + object->radius < camera.nearZ || size == 0.0f)
        return last;

    // Each step of bias changes the factor by 0.1, and a larger factor gives coarser levels. With
    // sizes 0.5, 0.2 and 0.05 and a share of 0.3, bias 0 stops at level 1. Bias 10 doubles the
    // factor, compares with 0.15 and goes on to level 2. The lower bound keeps a strongly negative
    // bias from dividing by zero or turning the sign.
    const float factor = std::max((lod->bias + _VisionBase.lodBias) * biasStep + 1.0f, smallestFactor);
    uint32_t    level = 0;
    while (level < last && lod->sizes[level] >= size / factor)
        ++level;

    // An object that asks for its finest level gets it in a coarse view too: the camera may sit inside it.
    const int32_t finest = std::max<int32_t>(lod->minimum, lod->bias > FINEST_LEVELS ? _VisionBase.lodBias : 0);
    // The floor is raised to 0 before the cast, as a negative number would become a huge unsigned
    // one. The last level wins over any floor.
    return std::min(std::max(level, static_cast<uint32_t>(std::max(finest, 0))), last);
}

uint32_t SelectObjectLOD(t_object* object)
{
    T_LOD_RECORD* lod = object->lod;
    if (!(object->objectFlags & OBJ_LOD) || !lod)
        return 0;
    const t_object* parent = ParentOf(object);
    const bool      inherits = object->objectFlags & OBJ_INHERIT_LOD && parent && parent->objectFlags & OBJ_LOD && parent->lod;
    // An inheriting object copies the level its parent has at this time, so the parent has to be
    // chosen first.
    SetLOD(object, inherits ? parent->lod->current : ChooseLOD(object, lod));
    return lod->current;
}

// --- The walk

void RenderObjectTables(t_object* object)
{
    for (t_vt* table : *object->vertexTables)
        QueueVertexTable(table);
}

void RenderObjectDefault(t_object* object)
{
    _VisionBase.object = object;
    // Being drawn into a map does not mark an object as rendered. IsObjectDrawn relies on this
    // flag together with the frame of the visit.
    if (!(_VisionBase.context->contextFlags & CONTEXT_MAP))
        object->objectFlags |= OBJ_RENDER;
    RenderObjectTables(object);
}

static bool IsLeftOut(t_object* object)
{
    const T_3D_CONTEXT* context = _VisionBase.context;
    if (object->objectFlags & OBJ_RENDER)       // else no write: the physics reads the flags of its zones meanwhile
        object->objectFlags &= ~uint32_t{OBJ_RENDER};
    // Both walks return on this before they reach the children, so whatever is left out takes its
    // whole branch with it.
    return object->objectFlags & OBJ_HIDDEN || context->hidden == object ||
           (context->contextFlags & CONTEXT_CASTERS_ALONE && object->objectFlags & OBJ_DONT_CAST_SHADOW);
}

static void DrawObject(t_object* object)
{
    SelectObjectLOD(object);
    object->render(object);
}

// Below an object that lies wholly in the view.
static void RenderObjectInside(t_object* object)
{
    if (IsLeftOut(object))
        return;
    // The order matters: the matrix is placed, total_mat is built from it, and the centre is
    // projected before DrawObject chooses a level by its depth.
    PlaceObject(object);
    SelectObjectSpace(object);
    ProjectObjectCentre(object);
    object->visibility = VISIBILITY_INSIDE;
    DrawObject(object);
    for (t_object* child : ChildrenOf(object))
        RenderObjectInside(child);
}

static void RenderChildren(t_object* object, bool isInside)
{
    for (t_object* child : ChildrenOf(object))
    {
        if (isInside)
            RenderObjectInside(child);
        else
            RenderObject(child);
    }
}

bool RenderObject(t_object* object)
{
    if (IsLeftOut(object))
        return false;
    PlaceObject(object);
    SelectObjectSpace(object);
    ProjectObjectCentre(object);
    object->visibility = TestVisibility(object);

    const bool isVisible = object->visibility != VISIBILITY_INVISIBLE;
    const bool speaksForChildren = object->objectFlags & OBJ_INHERIT_V;
    if (isVisible)
        DrawObject(object);
    // With OBJ_INHERIT_V the object's result covers its branch: out of view, the children are
    // skipped; wholly inside, they are drawn untested; only clipped, each is tested. Without the
    // flag the children are always tested, even below an object that is itself out of view.
    if (isVisible || !speaksForChildren)
        RenderChildren(object, speaksForChildren && object->visibility == VISIBILITY_INSIDE);
    return isVisible;
}
