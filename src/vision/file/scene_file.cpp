// Loading a scene: its chunks first, then the passes that make a running scene of what they say.
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "vision/collision/collision_database.h"
#include "vision/file/object_properties.h"
#include "vision/file/scene_chunks.h"
#include "vision/file/scene_loader.h"
#include "vision/render/environment_map.h"
#include "vision/render/shadow_map.h"
#include "vision/scene/animation.h"
#include "vision/scene/bounding_box.h"
#include "vision/vision_base.h"

// Turns the bytes of a scene file into a running scene, and holds helpers for the loader's other
// steps. LoadSceneFile fetches the file and hands it to ReadSceneFile, which reads the chunks into
// a fresh scene and then runs the passes over it: objects first, then what only a whole scene
// needs. A T_SCENE_LOADER carries the flags, the nodes and the file's bytes through these steps
// and ends with the load. A scene whose chunks can't be read to the end is destroyed, and the
// result is null.
T_RESOURCE* CreateSceneItem(t_List* list, const char* name, const void* data)
{
    T_RESOURCE* item = CreateResource(list, name, data, RES_OWN_NAME);
    if (item && strcmp(item->name, name) != 0)      // resources lose what looks like an extension
        SetResourceName(item, name);
    return item;
}

// Takes an object and all below it out of the load. Views, keyframer nodes and scales refer to
// objects by address, so these references must go before RemoveResource; the nodes themselves
// stay, with a null item.
void RemoveLoadedObject(T_SCENE_LOADER& loader, t_object* object)
{
    ApplyFuncToObjectTree(object, [&](t_object* each)
    {
        for (T_3D_CONTEXT* context : loader.scene->contexts)
            for (t_object** link : {&context->attachedTo, &context->target, &context->hidden})
                if (*link == each)
                    *link = nullptr;
        for (T_KEYFRAME_NODE& node : loader.nodes)
            if (node.item == each)
                node.item = nullptr;
        loader.scales.erase(each);
    });
    RemoveResource(object);
}

// What the callback draws must not change what the load works with.
void ReportProgress(T_SCENE_LOADER&)
{
    if (!_VisionBase.progress)
        return;
    const T_VISION_BASE& base = _VisionBase;
    // The tuple holds copies of the pointers. With references in it, the restoring below would
    // only assign the callback's own changes to themselves.
    const auto scratch = std::tuple(base.scene, base.object, base.material, base.light, base.fog, base.context);
    base.progress(base.progressUser, base.loadProgress);
    std::tie(_VisionBase.scene, _VisionBase.object, _VisionBase.material, _VisionBase.light, _VisionBase.fog,
             _VisionBase.context) = scratch;
}

static void MoveLightToHead(t_scene* scene, const char* name)
{
    t_Node* light = FindNode(scene->lights.head, name);
    if (!light)
        return;
    SubNode(light);
    AddHead(&scene->lights, light);
}

// The modes are meant for one load: once the scene has them they are switched off, and the next
// scene gets none unless they are set again.
static void ApplyMapSettings(t_scene* scene)
{
    SetEnvMapMode(scene, _VisionBase.environmentMode, _VisionBase.environmentSize);
    SetShadowMode(scene, _VisionBase.shadowMode, _VisionBase.shadowSize);
    _VisionBase.environmentMode = ENVIRONMENT_OFF;
    _VisionBase.shadowMode = SHADOWS_OFF;
}

// What only a whole scene has, not one from which objects are taken.
static void FinishScene(T_SCENE_LOADER& loader)
{
    constexpr float collisionCell = 128.0f;         // metres
    t_scene* scene = loader.scene;
    // A scene without a view of its own is shown through the default one, so the current context
    // is never null here.
    _VisionBase.context = IsListEmpty(&scene->contexts) ? &_VisionBase.defaultContext : FirstOf(scene->contexts);
    for (t_object* object : ChildrenOf(&scene->root))
        ReadOcclusionSection(scene, object);
    if (loader.flags & SCENE_LOAD_COLLISION)
        LoadCollisionDataBase(scene, loader.flags & SCENE_LOAD_COLLISION_REQUIRED, collisionCell);
    LoadSceneSettings(scene, loader.folder.c_str());
    // The later call wins the head of the list: the order becomes SkyLight, SunLight, then the
    // others. A light that isn't there changes nothing.
    MoveLightToHead(scene, "SunLight");
    MoveLightToHead(scene, "SkyLight");
    ApplyMapSettings(scene);
    if (scene->animations)
        scene->animations->frameRate = static_cast<float>(loader.frameRate);
    // Progress counts on from where it stood when the load began: a load that starts at 100 ends
    // at 200.
    _VisionBase.loadProgress = loader.progressBase + 100;
    ReportProgress(loader);
}

// The hierarchy is built from loader.nodes, so they may be cleared only after it. The root's box
// comes last, when the objects below it have theirs.
static void FinishObjects(T_SCENE_LOADER& loader)
{
    BuildSceneHierarchy(loader);
    BuildLodGroups(loader);
    for (t_object* object : ChildrenOf(&loader.scene->root))
        ApplyFuncToObjectTree(object, CreateBoundingBoxObject);
    loader.nodes.clear();
    if (!(loader.flags & SCENE_LOAD_SUBSCENE))
        ApplySceneEnvironment(loader);
    CreateBoundingBoxObject(&loader.scene->root);
}

static t_scene* InitSceneLoader(T_SCENE_LOADER& loader, const char* path, uint32_t flags)
{
    loader.path = path;
    // The folder has no backslash at its end: "Levels\Town\Town.3ds" gives "Levels\Town".
    loader.folder = loader.path.substr(0, std::min(loader.path.rfind('\\'), loader.path.size()));
    loader.flags = flags;
    loader.progressBase = _VisionBase.loadProgress;
    loader.scene = AllocRecord<t_scene>();
    if (!loader.scene)
        return nullptr;
    InitScene(loader.scene);
    // Borrowed from the loader, not a copy, so ReadSceneFile must take it away again before the
    // loader is gone.
    loader.scene->name = loader.path.c_str();       // the files beside it are found by that
    AllocString(&loader.scene->path, loader.folder.c_str());
    if (flags & SCENE_LOAD_OBJECT_FILES)
        ScanObjectFiles(loader);
    return loader.scene;
}

t_scene* ReadSceneFile(const char* path, std::span<const uint8_t> bytes, uint32_t flags)
{
    cByteReader file(bytes.data(), bytes.size());
    if (file.Read<uint16_t>() != CHUNK_SCENE_FILE)
        return nullptr;
    // Only the tag was looked at; ReadSceneChunk wants the chunk from its header on.
    file.Seek(0);

    T_SCENE_LOADER loader;
    t_scene*       scene = InitSceneLoader(loader, path, flags);
    if (!scene)
        return nullptr;
    loader.file = bytes.data();
    loader.fileSize = bytes.size();
    const bool isWhole = ReadSceneChunk(loader, file);
    if (isWhole)
    {
        FinishObjects(loader);
        if (!(flags & SCENE_LOAD_SUBSCENE))
            FinishScene(loader);
    }
    // Also needed before KillScene, as the text belongs to loader.path and not to the scene.
    scene->name = nullptr;                          // the resource layer gives it its own
    if (isWhole)
        return scene;
    KillScene(scene);
    return nullptr;
}

t_scene* LoadSceneFile(const char* path)
{
    uint8_t* file = LoadCryptFile(path);
    if (!file)
        return nullptr;
    // Size and flags are fetched before the load starts, so files and resources that it opens
    // can't change them. The bytes must stay until it returns, since the loader only points to
    // them.
    t_scene* scene = ReadSceneFile(path, {file, GetLoadFileSize()}, static_cast<uint32_t>(ResourceOpenArgument));
    FreeMem(file);
    // Only a scene that came from a file through here gets the path by which it is later saved.
    if (scene)
        AllocString(&scene->file, path);
    return scene;
}
