// Objects that move from one scene into another, and finding the scene of an object or material.
#include <cstddef>
#include <utility>

#include "vision/render/background.h"
#include "vision/render/render.h"
#include "vision/render/render_node.h"
#include "vision/render/shadow_map.h"
#include "vision/scene/animation.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"

// The maps of an object are refreshed from the lists of its scene.
static void MoveRenderNodes(t_scene* scene, const t_object* object)
{
    const auto move = [object](T_RENDER_NODE* node, t_List* list)
    {
        // A node that names another object stays in its list.
        if (!node || node->object != object)
            return;
        // A node can hang in one list at a time, so it leaves the old one first.
        SubNode(node);
        AddTail(list, node);
    };
    move(object->environmentNode, object->objectFlags & OBJ_DYNAMIC_ENV ? &scene->dynamicEnvironment : &scene->staticEnvironment);
    move(object->shadowNode, object->objectFlags & OBJ_DYNAMIC_SHADOW ? &scene->dynamicShadows : &scene->staticShadows);
}

void MoveObjectToScene(t_object* object, t_scene* scene)
{
    ApplyFuncToObjectTree(object, [scene](t_object* each)
    {
        PrepareObjectRender(scene, each);
        MoveRenderNodes(scene, each);
        // The handler belongs to the old scene and would end with it. The new scene supplies one
        // of the same name, made if need be.
        if (each->eventHandler)
            each->eventHandler = GetSceneEvent(scene, each->eventHandler->name);
    });
    AttachObject(&scene->root, object);
    JoinSceneShadows(scene, object);
}

void MoveSceneObjects(t_scene* source, t_scene* target)
{
    // Every step takes an object out of the list being walked, so the iteration must know the next
    // one before its body runs.
    for (t_object* object : ChildrenOf(&source->root))
        MoveObjectToScene(object, target);
}

// The source is left as a scene with less in it; it isn't freed here.
void MergeScene(t_scene* source, t_scene* target)
{
    MoveSceneObjects(source, target);
    TransferList(&source->materials, &target->materials);
    TransferList(&source->lights, &target->lights);
    TransferList(&source->contexts, &target->contexts);
    TransferList(&source->lensFlares, &target->lensFlares);
    TransferList(&source->preRender, &target->preRender);

    // The source's animations go on in the list that has just moved.
    if (source->animations)
        source->animations->userData = target;
    // A target with animations of its own keeps its pointer. Those of the source then live on
    // through the preRender list alone.
    if (!target->animations)
        target->animations = source->animations;
    source->animations = nullptr;
    // The target's own background wins, and the source keeps its one, to be freed by KillScene.
    if (target->background || !source->background)
        return;
    // Clearing the source's pointer keeps KillScene from freeing a background that now belongs to
    // the target.
    target->background = std::exchange(source->background, nullptr);
    if (t_object* sky = target->background->sky)        // it hangs in no tree
        PrepareObjectRender(target, sky);
}

t_Handler* GetSceneEvent(t_scene* scene, const char* name)
{
    t_Node* event = FindNode(scene->eventHandlers.head, name);
    return event ? static_cast<t_Handler*>(event) : NewHandler(&scene->eventHandlers, nullptr, nullptr, name, 0, sizeof(t_Handler), scene);
}

// --- Finding

t_scene* GetSceneFromDObject(const t_object* object)
{
    while (object->parent)
        object = ParentOf(object);
    // The topmost object is the member root of a scene, so the scene starts offsetof bytes before
    // it. For an object outside any scene's tree the result is meaningless.
    return reinterpret_cast<t_scene*>(reinterpret_cast<uintptr_t>(object) - offsetof(t_scene, root));
}

t_scene* GetSceneFromMaterial(const T_MATERIAL* material)
{
    // The same calculation from the list's address: the material must hang in the materials list
    // of a scene.
    const auto list = reinterpret_cast<uintptr_t>(FindListFromNode(material));
    return reinterpret_cast<t_scene*>(list - offsetof(t_scene, materials));
}

t_object* FindObjectUsingMaterial(t_scene* scene, const T_MATERIAL* material)
{
    t_object* user = nullptr;
    ApplyFuncToObjectTree(&scene->root, [&](t_object* object)
    {
        // All levels of detail are searched. The walk doesn't stop at a match, so the last user
        // found is returned, or null.
        ApplyFuncToObjectAllLODVTList(object, [&](const t_vt* table) { user = table->material == material ? object : user; });
    });
    return user;
}
