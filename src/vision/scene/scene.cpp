// Scenes come and go.
#include "vision/scene/scene.h"

#include <initializer_list>

#include "exec/memory/memory.h"
#include "vision/collision/collision_blocks.h"
#include "vision/collision/collision_octree.h"
#include "vision/hooks.h"
#include "vision/render/background.h"
#include "vision/render/render_node.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/animation.h"
#include "vision/scene/bounding_box.h"
#include "vision/scene/fog.h"
#include "vision/sfx/lens_flare.h"
#include "vision/vision_base.h"

// Fits RemoveResource to the signature that lists want for their destructor.
static void RemoveResourceNode(t_Node* node)
{
    RemoveResource(static_cast<T_RESOURCE*>(node));
}

static void InitSceneLists(t_scene* scene)
{
    struct T_SCENE_LIST
    {
        t_List*          list;
        const char*      name;
        t_NodeDestructor destructor;
        uint16_t         type;
    };
    // The destructor given here decides how EmptyList disposes of the nodes when KillScene ends
    // the scene.
    const T_SCENE_LIST lists[] = {
        {&scene->subResources, "Children", nullptr, RESOURCE_SCENE},
        {&scene->root.subResources, "Objects", RemoveResourceNode, RESOURCE_MODEL},
        {&scene->materials, "Materials", RemoveResourceNode, RESOURCE_MATERIAL},
        {&scene->lights, "Lights", RemoveResourceNode, RESOURCE_LIGHT},
        {&scene->contexts, "Contexts", RemoveResourceNode, RESOURCE_VIEW_CONTEXT},
        {&scene->lensFlares, "LenFlares", DestroyGlimmet, 0},
        {&scene->preRender, "PreRender", DelHandler, 4},
        {&scene->vertexHandlers, "Vertex Handlers", FreeVertexHandler, 9},
        {&scene->occluders, "Occluders", RemoveResourceNode, RESOURCE_MODEL},
        {&scene->eventHandlers, "EventHandlers", DelHandler, 4},
        {&scene->objectFiles, "Object files", RemoveResourceNode, RESOURCE_SCENE},
    };
    for (const T_SCENE_LIST& each : lists)
        InitList(each.list, each.name, each.destructor, each.type);
    InitRenderNodeList(&scene->staticEnvironment, "StaticEnv");
    InitRenderNodeList(&scene->dynamicEnvironment, "DynamicEnv");
    InitRenderNodeList(&scene->staticShadows, "StaticShadows");
    InitRenderNodeList(&scene->dynamicShadows, "DynamicShadows");
    InitSList(&scene->tireMarks);
}

void InitScene(t_scene* scene)
{
    T_OBJECT_INIT init;
    SetDefaultObjectInit(&init);
    init.flags = OBJ_INHERIT_V | OBJ_SPHERE_TEST | OBJ_FROZEN;
    InitObject(&scene->root, &init);
    scene->root.name = "SceneRoot";
    // The list of the root's children is set up here as "Objects", with its destructor. InitObject
    // has to run first, so that it can't replace this afterwards.
    InitSceneLists(scene);
    scene->frame = 1;       // no object was seen in the frame before the first
    scene->moment = 2;
}

// --- The end of one

// What outlives the scene and may point at it.
static void ForgetScene(t_scene* scene)
{
    if (_VisionBase.scene == scene)
        _VisionBase.scene = nullptr;
    // The pointers are compared while the fog still exists; KillScene frees it later.
    if (_VisionBase.fog == scene->fog)
        _VisionBase.fog = nullptr;
    // The walk needs the contexts still in their list, so ForgetScene must run before KillScene
    // empties it.
    for (T_3D_CONTEXT* context : scene->contexts)
        if (_VisionBase.context == context)
            SetActive3DContext(nullptr);
}

// The root is a member of the scene's record. Only what it holds is released here; its memory goes
// with the scene.
static void FreeRoot(t_object* root)
{
    // The root's command hears of the removal first, while its animation, objects and tables are
    // still there.
    if (root->command)
        root->command(root, HANDLER_REMOVE);
    ReleaseBoundingBox(root);
    if (root->animation)
        DeleteObjectAnim(root);
    EmptyList(&root->subResources, 0);
    EmptyList(&root->ownTables, 0);
}

// Ends the scene and frees its record, so the pointer is dead afterwards. The record must come
// from the allocator that FreeMem serves.
void KillScene(t_scene* scene)
{
    // While its parts are taken down, the dying scene is the current one. ForgetScene clears this
    // again.
    _VisionBase.scene = scene;
    // Replay and dynamics are released through hooks, and without a hook this step is passed over.
    if (scene->replay && VisionHooks.freeReplay)
        VisionHooks.freeReplay(scene->replay);
    if (scene->dynamics && VisionHooks.freeDynamicsScene)
        VisionHooks.freeDynamicsScene(scene->dynamics);
    // The running flags are cleared throughout the tree while its objects still exist; FreeRoot
    // removes them.
    ApplyFuncToObjectTree(&scene->root, [](t_object* object) { ClearObjectAnimFlags(object, ANIM_RUNNING); });
    FreeSceneOctree(scene);

    FreeRoot(&scene->root);
    if (scene->background)
        KillBackGnd(scene->background);
    ForgetScene(scene);
    // The handlers of events go last: an object leaves its own when it ends.
    for (t_List* list : T_LISTS{&scene->occluders, &scene->materials, &scene->lights, &scene->contexts, &scene->lensFlares,
                                &scene->staticEnvironment, &scene->dynamicEnvironment, &scene->staticShadows, &scene->dynamicShadows,
                                &scene->preRender, &scene->vertexHandlers, &scene->objectFiles, &scene->eventHandlers})
        EmptyList(list, 0);

    // Only the index is freed, not the particles that it points to.
    if (scene->particleIndex)
        FreeMem(scene->particleIndex);
    if (scene->fog)
        FreeMem(scene->fog);
    FreeString(&scene->path);
    FreeString(&scene->file);
    // This comes last, because the root, the lists and the strings are all members of this record.
    FreeMem(scene);
}
