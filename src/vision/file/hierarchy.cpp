// A scene file describes all in world space and names parents apart from that. These passes hang the items on their
// parents and bring matrices and geometry into each object's own space. Frozen geometry stays in the world.
#include <map>

#include "exec/core/log.h"
#include "vision/file/scene_chunks.h"
#include "vision/file/scene_loader.h"
#include "vision/scene/animation.h"
#include "vision/scene/vertex_table.h"
#include "vuzivov/matrix.h"

namespace
{
// A matrix that has lost a dimension has no way back.
FMATRIX InverseOf(const FMATRIX& matrix)
{
    FMATRIX inverse = *GetIdentityMatrix();
    InverseFMatrix(&matrix, &inverse);
    return inverse;
}

FMATRIX Product(const FMATRIX& first, const FMATRIX& then)
{
    FMATRIX product;
    MulFMatrix(&then, &first, &product);
    return product;
}

// --- Places. Until its turn comes, an object's relative matrix is its place in the world; only what an object file
// brought along hangs on its parent already.

bool HangsAlready(const T_SCENE_LOADER& loader, const t_object* object)
{
    return object->objectFlags & OBJ_FILE_OBJECT && !loader.fileObjects.contains(object);
}

FMATRIX GetLoadedPlace(const T_SCENE_LOADER& loader, const t_object* object)
{
    FMATRIX place = object->relativeMatrix;
    while (HangsAlready(loader, object))
    {
        object = ParentOf(object);
        place = Product(place, object->relativeMatrix);
    }
    return place;
}

// A Frozen parent counts as if it had no matrix.
FMATRIX MakeRelativeToParent(const T_SCENE_LOADER& loader, const t_object* parent, const FMATRIX& place)
{
    while (parent && parent->objectFlags & OBJ_FROZEN)
        parent = ParentOf(parent);
    return parent ? Product(place, InverseOf(GetLoadedPlace(loader, parent))) : place;
}

// --- Cameras and their targets

// A target that never moves is no more than a point.
void FoldStaticCameraTarget(T_SCENE_LOADER& loader, t_object* target)
{
    if (!target->targetRoot || target->animation)
        return;
    for (T_3D_CONTEXT* context : loader.scene->contexts)
        if (context->target == target)
            context->aim = PositionOf(target->relativeMatrix);
    RemoveLoadedObject(loader, target);
}

void MakeContextRelative(const T_SCENE_LOADER& loader, T_3D_CONTEXT* context)
{
    context->localMatrix = MakeRelativeToParent(loader, context->attachedTo, context->camera.matrix);
    if (!context->animation)
        return;
    PrepareObjectAnim(context);
    RunObjectAnim(context, 0.0f);
}

// --- Parents

bool IsBelow(const T_HRESOURCE* item, const T_HRESOURCE* ancestor)
{
    while (item && item != ancestor)
        item = item->parent;
    return item;
}

t_object* FindParent(const std::map<uint16_t, const T_KEYFRAME_NODE*>& nodes, const T_KEYFRAME_NODE& node)
{
    const auto    found = nodes.find(node.parentId);
    T_SCENE_ITEM* parent = found == nodes.end() ? nullptr : found->second->item;
    return parent && parent->type == RESOURCE_MODEL && !IsBelow(parent, node.item) ? static_cast<t_object*>(parent) : nullptr;
}

void AttachItem(T_SCENE_ITEM* item, t_object* parent)
{
    switch (item->type)
    {
    case RESOURCE_MODEL:
        if (!static_cast<t_object*>(item)->targetRoot)
            AttachObject(parent, static_cast<t_object*>(item));
        break;
    case RESOURCE_VIEW_CONTEXT:
        static_cast<T_3D_CONTEXT*>(item)->attachedTo = parent;
        break;
    }
}

void AttachToParentNode(const std::map<uint16_t, const T_KEYFRAME_NODE*>& nodes, const T_KEYFRAME_NODE& node)
{
    if (!node.item || node.parentId == NO_PARENT_NODE)
        return;
    if (t_object* parent = FindParent(nodes, node))
        AttachItem(node.item, parent);
    else
        ENGINE_FAULT("Could not find parent object for %s", node.item->name);
}

void ClearFrozenInTree(t_object* object)
{
    ApplyFuncToObjectTree(object, [](t_object* each) { each->objectFlags &= ~uint32_t{OBJ_FROZEN}; });
}

// What moves has its geometry in its own space, as have those on which it hangs.
void UnfreezeAnimated(t_object* object)
{
    if (!object->animation)
        return;
    ClearFrozenInTree(object);
    for (t_object* parent = ParentOf(object); parent && ParentOf(parent); parent = ParentOf(parent))
        parent->objectFlags &= ~uint32_t{OBJ_FROZEN};
}

// The levels of a group become one object, which is Frozen or not.
void UnfreezeMixedGroup(t_object* group)
{
    if (!(group->objectFlags & OBJ_LOD_GROUP))
        return;
    uint32_t common = OBJ_FROZEN;
    ApplyFuncToObjectTree(group, [&](const t_object* each) { common &= each->objectFlags; });
    if (!common)
        ClearFrozenInTree(group);
}

// --- Geometry

void CarryGeometry(t_object* object, const FMATRIX* way)
{
    ApplyFuncToObjectAllLOD(object, [way](t_object* level)
    {
        if (way)
            TransformObjectGeometry(level, way);
        for (t_vt* table : *level->vertexTables)
        {
            if (!way)
                CalcTangentSpace(table);
            BuildVertexTableBuffers(table);
        }
    });
}

// From the world, where the file has it.
void BringGeometryHome(t_object* object, const T_KEYFRAME_NODE* node)
{
    const bool isFrozen = object->objectFlags & OBJ_FROZEN;
    if (node && node->hasOwnGeometry)
    {
        FMATRIX home = InverseOf(node->geometryPlace);
        PositionOf(home) -= node->pivot;
        const FMATRIX way = isFrozen ? Product(home, object->relativeMatrix) : home;
        CarryGeometry(object, &way);
        return;
    }
    if (object->objectFlags & OBJ_INSTANCE)
        return;                 // goes with the original
    FMATRIX way = InverseOf(object->relativeMatrix);
    if (node)
        PositionOf(way) -= node->pivot;
    CarryGeometry(object, isFrozen ? nullptr : &way);
}

// The geometry of an object file lies in the objects' own spaces.
void FreezeFileObject(t_object* object)
{
    if (!(object->objectFlags & OBJ_FROZEN))
        return;
    const uint32_t flags = object->objectFlags;     // a copy that is still Frozen has geometry of its own
    object->objectFlags &= ~uint32_t{OBJ_FROZEN | OBJ_INSTANCE};
    FreezeObject(object);
    object->objectFlags = flags;
}

void BringIntoObjectSpace(T_SCENE_LOADER& loader, t_object* object, const T_KEYFRAME_NODE* node)
{
    const bool isFrozen = object->objectFlags & OBJ_FROZEN;
    const bool isPlaced = !isFrozen && HangsAlready(loader, object) && !(ParentOf(object)->objectFlags & OBJ_FROZEN);
    if (!isPlaced)
    {
        const FMATRIX place = GetLoadedPlace(loader, object);
        if (!(object->objectFlags & OBJ_FILE_OBJECT))
            BringGeometryHome(object, node);
        object->relativeMatrix = isFrozen ? place : MakeRelativeToParent(loader, ParentOf(object), place);
    }
    if (object->objectFlags & OBJ_FILE_OBJECT)
        FreezeFileObject(object);
    else if (object->animation)
    {
        PrepareObjectAnim(object);
        RunObjectAnim(object, 0.0f);
    }
    object->lastAbsoluteMatrix = object->relativeMatrix;
}

// Children first, but for the scene's root.
template <class Function>
void ForEachObject(const T_SCENE_LOADER& loader, const Function& function)
{
    for (t_object* object : ChildrenOf(&loader.scene->root))
        ApplyFuncToObjectTree(object, function);
}
}

void BuildSceneHierarchy(T_SCENE_LOADER& loader)
{
    ForEachObject(loader, [&](t_object* object) { FoldStaticCameraTarget(loader, object); });
    std::map<uint16_t, const T_KEYFRAME_NODE*> nodeOfId;
    for (const T_KEYFRAME_NODE& node : loader.nodes)
        nodeOfId.emplace(node.id, &node);           // the first of an id counts
    for (const T_KEYFRAME_NODE& node : loader.nodes)
        AttachToParentNode(nodeOfId, node);
    ForEachObject(loader, UnfreezeAnimated);
    ForEachObject(loader, UnfreezeMixedGroup);
    for (T_3D_CONTEXT* context : loader.scene->contexts)
        MakeContextRelative(loader, context);

    std::map<const T_SCENE_ITEM*, const T_KEYFRAME_NODE*> nodeOf;
    for (const T_KEYFRAME_NODE& node : loader.nodes)
        nodeOf.emplace(node.item, &node);
    ForEachObject(loader, [&](t_object* object)
    {
        const auto node = nodeOf.find(object);
        BringIntoObjectSpace(loader, object, node == nodeOf.end() ? nullptr : node->second);
    });
}
