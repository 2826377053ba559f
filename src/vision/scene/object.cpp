// Objects come, are copied and go.
#include "vision/scene/object.h"

#include <cstring>

#include "exec/memory/memory.h"
#include "vision/collision/collision_occluder.h"
#include "vision/render/environment_map.h"
#include "vision/render/render.h"
#include "vision/render/render_node.h"
#include "vision/render/shadow_map.h"
#include "vision/scene/animation.h"
#include "vision/scene/bounding_box.h"
#include "vision/scene/scene.h"
#include "vision/scene/shared_block.h"
#include "vision/scene/vertex_table.h"
#include "vision/sfx/particle.h"
#include "vision/sfx/tire_marks.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

// Builds, copies and frees the nodes of a scene's object tree, and moves them between parents.
// CreateSubObject makes a child under a given parent, and CloneObject builds on it to copy an
// object with everything below it. Vertex blocks and property texts are shared between objects: a
// new user takes one with UseSharedArray and gives it back with ReleaseSharedBlock. At the end
// DestroyObject clears the pointers that others hold, frees the geometry and leaves the record
// itself to FreeSceneItem.
constexpr uint16_t OBJECT_RESOURCE_FLAGS = RES_HIERARCHICAL | RES_OWN_NAME;

// Whatever the initializer doesn't name becomes zero, so the default has no flags, no vertices and
// a null command.
void SetDefaultObjectInit(T_OBJECT_INIT* init)
{
    *init = {.matrix = *GetIdentityMatrix()};
}

void InitObject(t_object* object, const T_OBJECT_INIT* init)
{
    object->type = RESOURCE_MODEL;
    object->flags = OBJECT_RESOURCE_FLAGS;
    InitList(&object->subResources, "Children", nullptr, RESOURCE_MODEL);

    object->relativeMatrix = object->absoluteMatrix = object->lastAbsoluteMatrix = init->matrix;
    object->objectFlags = init->flags;
    object->userData = init->userData;
    object->command = init->command;
    object->render = RenderObjectDefault;
    object->vertexCount = init->vertexCount;
    // A block that was handed in gains a user here. Without one, a count above 0 makes a new block
    // and a count of 0 leaves the pointer null.
    object->vertices = init->vertices ? UseSharedArray(init->vertices)
                       : init->vertexCount ? NewSharedArray<T_VERTICE>(init->vertexCount) : nullptr;

    InitList(&object->ownTables, "VTList", FreeVertexTable, RESOURCE_VERTEX_TABLE);
    object->vertexTables = &object->ownTables;
    // This has to follow the lines above, because SetLOD redirects vertices, vertexCount and
    // vertexTables from the object's own to those of level 0.
    if (init->flags & OBJ_LOD)
    {
        CreateObjectLODRecord(object);
        SetLOD(object, 0);
    }
}

// Returns null if the resource can't be made, and the parent's flags then stay as they were.
t_object* CreateSubObject(t_object* parent, const char* name, const T_OBJECT_INIT* init)
{
    auto* object = static_cast<t_object*>(CreateResource(&parent->subResources, name, init, OBJECT_RESOURCE_FLAGS));
    if (!object)
        return nullptr;
    if (strcmp(object->name, name) != 0)    // resources lose what looks like an extension
        SetResourceName(object, name);
    object->parent = parent;
    parent->objectFlags |= OBJ_INHERIT_V;
    return object;
}

// --- The end of one

static void ForgetContextObject(t_object*& pointer, const t_object* object)
{
    if (pointer == object)
        pointer = nullptr;
}

// Tells everything that points at the object and may live longer.
static void ForgetObject(const t_object* object)
{
    ForgetRenderNodeObject(object);
    ForgetParticuleOwner(object);
    ForgetContextObject(_VisionBase.object, object);
    for (t_scene* scene : _VisionBase.scenes)
    {
        for (T_3D_CONTEXT* context : scene->contexts)
        {
            ForgetContextObject(context->attachedTo, object);
            ForgetContextObject(context->target, object);
            ForgetContextObject(context->hidden, object);
        }
    }
}

// The object and its levels can name the same vertex block, so the flag decides who gives it back.
// With OBJ_LOD, object->vertices is only a second pointer to the current entry's block, and
// releasing it here as well as in the loop would give up one use too many.
static void FreeGeometry(t_object* object)
{
    if (!(object->objectFlags & OBJ_LOD))
        ReleaseSharedBlock(object->vertices);   // else those of the current level
    // Tests the record and not OBJ_LOD, since a record may exist before the flag is set and has to
    // be freed then too.
    if (object->lod)
    {
        for (T_LOD_ENTRY& entry : object->lod->entries)
        {
            EmptyList(&entry.vertexTables, 0);
            ReleaseSharedBlock(entry.vertices);
        }
        FreeMem(object->lod);
    }
    EmptyList(&object->ownTables, 0);
    ReleaseBoundingBox(object);
}

// The order matters: pointers from outside are cleared while the object still exists, and
// FreeSceneItem comes last because it frees the record that the other steps read.
void DestroyObject(t_object* object)
{
    ForgetObject(object);
    if (object->eventHandler)
        RemoveObject(object->eventHandler, object);
    if (object->tireMarks)
        FreeTireMarks(object);
    FreeGeometry(object);
    delete object->occluder;
    FreeSceneItem(object);
}

void FreeSceneItem(T_SCENE_ITEM* item)
{
    // The animation is reached through the item, so it must go before the item's memory does.
    if (item->animation)
        DeleteObjectAnim(item);
    ReleaseSharedBlock(item->properties.text);
    FreeMem(item);
}

// --- Copies

static void CopyBoundingVolume(t_object* copy, const t_object* object)
{
    copy->centre = object->centre;
    copy->halfExtents = object->halfExtents;
    copy->footprintAngle = object->footprintAngle;
    copy->radius = object->radius;
    copy->casterRadius = object->casterRadius;
    if (!object->boundingBox)
        return;
    copy->boundingBox = CopyVertexTable(object->boundingBox, VT_COPY_POINTS);
    copy->boundingBox->owner = copy;
}

static void CopyProperties(t_object* copy, const t_object* object)
{
    copy->objectNumber = object->objectNumber;
    copy->collisionType = object->collisionType;
    copy->eventTest = object->eventTest;
    copy->eventHandler = object->eventHandler;
    copy->shadowBoxIndex = object->shadowBoxIndex;
    copy->lightMask = object->lightMask;
    copy->faceCount = object->faceCount;
    copy->render = object->render;
    // The text isn't duplicated: its block gains a user, which FreeSceneItem gives back when the
    // copy is destroyed.
    copy->properties = {UseSharedArray(object->properties.text), object->properties.size};
}

// Needs the copy's vertex tables in place. Tables whose second texture is the original's
// environment or shadow map lose it first; after that the copy gets maps of its own, but only
// those that the flags ask for and the original has.
static void CopyMaps(t_scene* scene, t_object* copy, const t_object* object, uint32_t flags)
{
    // The original's maps may go before the copy does.
    for (const T_RENDER_NODE* node : {object->environmentNode, object->shadowNode})
        ApplyFuncToObjectAllLODVTList(copy, [node](t_vt* table)
        {
            if (node && table->secondTexture == node->texture)
                table->secondTexture = nullptr;
        });
    if ((flags & CLONE_ENVIRONMENT_MAP) && object->environmentNode)
        BuildObjectEnvMap(scene, copy);
    if ((flags & CLONE_SHADOW_MAP) && object->shadowNode)
        CreateObjectShadowNode(scene, copy);
}

// Copies the object under its own parent, then its children by recursion. Returns null if the copy
// can't be made; the original may have been unfrozen by then.
t_object* CloneObject(t_object* object, const char* name, uint32_t flags)
{
    const bool keepFrozen = (object->objectFlags & OBJ_FROZEN) && object->collisionType == COLLISION_MESH;
    if (keepFrozen)
        flags |= VT_COPY_ALL;
    else
        UnfreezeObject(object);

    // The flags are read after UnfreezeObject, so that an original which was just unfrozen doesn't
    // pass OBJ_FROZEN on to a copy whose vertices are no longer in the world.
    const T_OBJECT_INIT init = {
        .matrix = object->relativeMatrix, .flags = (object->objectFlags & ~uint32_t{OBJ_FILE_OBJECT}) | OBJ_INSTANCE,
        .userData = object->userData, .command = object->command};
    t_object* copy = CreateSubObject(ParentOf(object), name, &init);
    if (!copy)
        return nullptr;
    t_scene* scene = GetSceneFromDObject(object);
    CopyObjectVertexTables(copy, object, flags & VT_COPY_ALL);
    CopyProperties(copy, object);
    CopyBoundingVolume(copy, object);
    CopyObjectAnim(scene, copy, object);
    // The recursive call makes the child's copy under the child's parent, which is the original,
    // and AttachObject then moves it below the new object. Without the two map flags the
    // children's copies get no maps of their own, though CopyMaps still takes the originals' maps
    // off them.
    for (t_object* child : ChildrenOf(object))
        AttachObject(copy, CloneObject(child, child->name, flags & ~(CLONE_ENVIRONMENT_MAP | CLONE_SHADOW_MAP)));
    CopyMaps(scene, copy, object, flags);
    return copy;
}

// --- The tree

void AttachObject(t_object* parent, t_object* child)
{
    MoveToSubResources(parent, child);
    parent->objectFlags |= OBJ_INHERIT_V;
}

void DetachObject(t_object* object)
{
    SubNode(object);
    object->succ = object->pred = object;       // so that it can be unlinked again, as every resource is at its end
    object->parent = nullptr;
}

// Replaces both shadow bits and ignores the others in the argument: flags 0x41 with bits 0x12 give
// 0x40 | 0x2 = 0x42.
void SetObjectShadowFlags(t_object* object, uint32_t bits)
{
    constexpr uint32_t mask = OBJ_DONT_CAST_SHADOW | OBJ_DONT_RCV_SHADOW;
    object->objectFlags = (object->objectFlags & ~mask) | (bits & mask);
}

void HideObject(t_object* object)
{
    object->objectFlags |= OBJ_HIDDEN;
}

// Clears the object's own bit only, so it stays out of sight while a parent is hidden.
void ShowObject(t_object* object)
{
    object->objectFlags &= ~uint32_t{OBJ_HIDDEN};
}
