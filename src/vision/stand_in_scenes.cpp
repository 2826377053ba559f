// Stands in for scene files, animation, fog and background until they are there; the real functions take precedence.
// The resource types of scenes, objects and views work, but open no files.
#include <cstdio>

#include "exec/memory.h"
#include "intuition/application/application.h"
#include "picasso/frame.h"
#include "vision/animation.h"
#include "vision/background.h"
#include "vision/scene.h"
#include "vision/scene_file.h"
#include "vision/vision_base.h"

// The linker prefers a strong definition of the same function to a weak one, so both can be linked
// without a duplicate-symbol error.
#define UNTIL_BUILT __attribute__((weak))

// Init and Free are template arguments, so each instantiation is a plain function whose address
// serves as a handler's command.
template <class Record, class Data, void (*Init)(Record*, const Data*), void (*Free)(Record*)>
static uintptr_t Command(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<Record>());
    case HANDLER_INIT:
        // The record is in object here and its init data in value; for RESOURCE_COMMAND_FREE the
        // record itself is in value.
        Init(reinterpret_cast<Record*>(args->object), reinterpret_cast<const Data*>(args->value));
        return args->object;
    case RESOURCE_COMMAND_FREE:
        Free(reinterpret_cast<Record*>(args->value));
        return 0;
    default:
        return 0;
    }
}

// Fits InitScene, which takes no data, to the signature that Command expects.
static void InitSceneRecord(t_scene* scene, const void*) { InitScene(scene); }

static void FreeObjectRecord(t_object* object)
{
    // The object's own command hears of the end first, while the object is still whole.
    if (object->command)
        object->command(object, RESOURCE_COMMAND_FREE);
    DestroyObject(object);
}

static void InitContextRecord(T_3D_CONTEXT* context, const T_3D_CONTEXT* from)
{
    // Defaults come first, so a null source still gives a usable context.
    SetDefault3DContext(context);
    if (from)
        Copy3DContext(context, from);
    // Set up last, so the new context starts with a list of its own whatever the copy did to that
    // field.
    InitList(&context->subResources, "Children", nullptr, RESOURCE_VIEW_CONTEXT);
}

static void FreeContextRecord(T_3D_CONTEXT* context) { FreeSceneItem(context); }

static void Register(uint16_t type, uint32_t tag, const char* name, t_HandlerCommand command)
{
    const T_RESOURCEH_INIT init = {.type = type, .version = 1, .tag = tag, .command = command, .name = name, .folder = "Resources\\Scenes\\", .extension = ".vsf"};
    NewResourceHandler(&init);
}

UNTIL_BUILT void RegisterSceneResources()
{
    Register(RESOURCE_SCENE, 0x4D4D, "Scenes", Command<t_scene, void, InitSceneRecord, KillScene>);
    AddResourceList(&_VisionBase.scenes, "Scene list", nullptr, RESOURCE_SCENE);
}
UNTIL_BUILT void RegisterModelResources()
{
    Register(RESOURCE_MODEL, 0x33444F42, "3D Objects", Command<t_object, T_OBJECT_INIT, InitObject, FreeObjectRecord>);
}
UNTIL_BUILT void RegisterContextResources()
{
    // The init data is itself a context, to copy from.
    Register(RESOURCE_VIEW_CONTEXT, 0x4D4D, "Contexts", Command<T_3D_CONTEXT, T_3D_CONTEXT, InitContextRecord, FreeContextRecord>);
    SetDefault3DContext(&_VisionBase.defaultContext);
}
UNTIL_BUILT void UnregisterSceneResources() { DelResourceHandler(RESOURCE_SCENE); }
UNTIL_BUILT void UnregisterModelResources() { DelResourceHandler(RESOURCE_MODEL); }
UNTIL_BUILT void UnregisterContextResources() { DelResourceHandler(RESOURCE_VIEW_CONTEXT); }

UNTIL_BUILT void DeleteObjectAnim(T_SCENE_ITEM*) {}
UNTIL_BUILT void CopyObjectAnim(t_scene*, T_SCENE_ITEM*, const T_SCENE_ITEM*) {}
UNTIL_BUILT void ClearObjectAnimFlags(T_SCENE_ITEM*, uint32_t) {}
UNTIL_BUILT void KillBackGnd(t_backgnd*) {}
// Ignores its argument, so null will do.
UNTIL_BUILT void DrawBackground(t_backgnd*) { ClearScreen(0); }
// Keeps the pointer, not a copy: the fog must outlive its use through _VisionBase.
UNTIL_BUILT void ApplySceneFog(T_FOG* fog) { _VisionBase.fog = fog; }

// Passes the path through with no folder added, cut to size - 1 characters; it is terminated
// whenever size is above 0.
UNTIL_BUILT void AppFolderFromPath(char* out, uint32_t size, const char* path) { snprintf(out, size, "%s", path); }
