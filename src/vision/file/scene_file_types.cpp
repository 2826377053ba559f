// Scenes, objects and views as resources.
#include "exec/memory/memory.h"
#include "vision/file/scene_chunks.h"
#include "vision/file/scene_file.h"
#include "vision/scene/context.h"
#include "vision/scene/scene.h"
#include "vision/scene/shared_block.h"
#include "vision/vision_base.h"

// Connects scenes, objects and views with the resource layer. Each kind has a command function
// that creates, initialises and frees its records; scenes can also be loaded and saved through
// theirs, and objects duplicated. The Register functions start from the values that TypeOf fills
// in and replace those that differ. What args->value and args->object hold depends on the command,
// so a cast is only meaningful in the cases that use it.
static T_RESOURCEH_INIT TypeOf(uint16_t type, const char* name, t_HandlerCommand command)
{
    return {.type = type, .version = 1, .tag = CHUNK_SCENE_FILE, .command = command, .name = name, .folder = "Resources\\Scenes\\",
            .extension = ".3ds"};
}

// --- Scenes

static void FreeListedScene(t_Node* scene)
{
    // Out of the list while the node still exists; after KillScene its neighbours would lead to
    // freed memory.
    SubNode(scene);
    KillScene(static_cast<t_scene*>(scene));
}

static uintptr_t SceneCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // A scene only for freeing and saving. When a scene is opened the same value is the path, so
    // the pointer must not be used there.
    auto* scene = reinterpret_cast<t_scene*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<t_scene>());
    case HANDLER_KILL:
        // Undoes the AddResourceList of RegisterSceneResources.
        SubResourceList(&_VisionBase.scenes, 0);
        return 0;
    case HANDLER_INIT:
        InitScene(reinterpret_cast<t_scene*>(args->object));
        return args->object;
    case RESOURCE_COMMAND_FREE:
        KillScene(scene);
        return 0;
    case RESOURCE_COMMAND_SAVE:
        return SaveSceneFile(scene);
    case RESOURCE_COMMAND_OPEN:
        // Null becomes 0 here, which tells the caller that nothing was loaded. The load flags
        // don't come in args but from ResourceOpenArgument.
        return reinterpret_cast<uintptr_t>(LoadSceneFile(reinterpret_cast<const char*>(args->value)));
    default:
        return 0;
    }
}

void RegisterSceneResources()
{
    T_RESOURCEH_INIT init = TypeOf(RESOURCE_SCENE, "Scenes", SceneCommand);
    init.extension = ".vsf";
    init.priority = -1;
    // Gives the resource layer the path that LoadSceneFile has stored, which is apart from the
    // scene's name.
    NewResourceHandler(&init)->fileOf = [](const T_RESOURCE* scene) -> const char*
    {
        return static_cast<const t_scene*>(scene)->file.text;
    };
    AddResourceList(&_VisionBase.scenes, "Scene list", FreeListedScene, RESOURCE_SCENE);
}

void UnregisterSceneResources()
{
    DelResourceHandler(RESOURCE_SCENE);
}

// --- Objects

// The copy stands beside its original already; the resource layer links it anew, where it was asked for.
static t_object* DuplicateObject(t_object* object)
{
    // The copy keeps the name of its original, and the caller's open argument serves as the flags
    // for cloning.
    t_object* copy = CloneObject(object, object->name, static_cast<uint32_t>(ResourceOpenArgument));
    if (copy)
        SubNode(copy);
    return copy;
}

static uintptr_t ObjectCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    auto* object = reinterpret_cast<t_object*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<t_object>());
    case HANDLER_INIT:
        InitObject(reinterpret_cast<t_object*>(args->object), reinterpret_cast<const T_OBJECT_INIT*>(args->value));
        return args->object;
    case RESOURCE_COMMAND_FREE:
        // The object's own function hears of the end first, while the object is still complete.
        if (object->command)
            object->command(object, command);
        DestroyObject(object);
        return 0;
    case RESOURCE_COMMAND_DUPLICATE:
        return reinterpret_cast<uintptr_t>(DuplicateObject(object));
    default:
        return 0;
    }
}

void RegisterModelResources()
{
    constexpr uint32_t tag = 0x33444F42;        // "3DOB"
    T_RESOURCEH_INIT init = TypeOf(RESOURCE_MODEL, "3D Objects", ObjectCommand);
    init.tag = tag;
    init.folder = "Resources\\Models\\";
    init.priority = -5;
    NewResourceHandler(&init);
}

void UnregisterModelResources()
{
    DelResourceHandler(RESOURCE_MODEL);
}

// --- Views

static void InitContext(T_3D_CONTEXT* context, const T_3D_CONTEXT* from)
{
    // Defaults come first, so a view made without a model to copy is complete too.
    SetDefault3DContext(context);
    if (from)
    {
        Copy3DContext(context, from);
        // Set again after the copy: both views use one shared text, and the new one has to take
        // its share through UseSharedArray instead of just holding the same pointer.
        context->properties = {UseSharedArray(from->properties.text), from->properties.size};
    }
    // After the copy, so that the new view starts with a list of its own and not with the children
    // of the other.
    InitList(&context->subResources, "Children", nullptr, RESOURCE_VIEW_CONTEXT);
}

// The current view may be the one that goes; the global pointer must not outlive it.
static void FreeContext(T_3D_CONTEXT* context)
{
    if (_VisionBase.context == context)
        _VisionBase.context = nullptr;
    FreeSceneItem(context);
}

static uintptr_t ContextCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<T_3D_CONTEXT>());
    case HANDLER_INIT:
        // The value may be null here: InitContext then leaves the defaults.
        InitContext(reinterpret_cast<T_3D_CONTEXT*>(args->object), reinterpret_cast<const T_3D_CONTEXT*>(args->value));
        return args->object;
    case RESOURCE_COMMAND_FREE:
        FreeContext(reinterpret_cast<T_3D_CONTEXT*>(args->value));
        return 0;
    default:
        return 0;
    }
}

void RegisterContextResources()
{
    T_RESOURCEH_INIT init = TypeOf(RESOURCE_VIEW_CONTEXT, "Contexts", ContextCommand);
    init.priority = -2;
    NewResourceHandler(&init);
    // FinishScene falls back on this context for scenes without a view, so it has to be filled
    // before the first load.
    SetDefault3DContext(&_VisionBase.defaultContext);
}

void UnregisterContextResources()
{
    DelResourceHandler(RESOURCE_VIEW_CONTEXT);
}
