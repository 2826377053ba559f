// Objects of a scene that have a scene file of their own beside it: "Lamp01" and "Lamp02" both come from "Lamp.vsf".
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "host/files/files.h"
#include "vision/file/scene_loader.h"
#include "vision/scene/animation.h"

// Gives an object of the scene the contents of a scene file that bears its name without the
// number. ScanObjectFiles has to run first: it fills loader.objectFiles with the names found in
// the folder. TakeObjectFromFile looks a name up there, has the file read as a scene of its own
// and moves the objects from it into the scene being loaded. The bytes stay in the map for the
// next object of that name, but are parsed anew for each.
static std::string InCapitals(std::string text)
{
    ToUpper(text.data());
    return text;
}

void ScanObjectFiles(T_SCENE_LOADER& loader)
{
    const std::string        scene = loader.path.substr(loader.path.rfind('\\') + 1);
    std::vector<T_FILE_INFO> entries;
    ListFolder(loader.folder.c_str(), &entries);
    for (const T_FILE_INFO& entry : entries)
    {
        const size_t point = entry.name.rfind('.');
        const bool   isScene = !entry.isFolder && point != std::string::npos && CompareNoCase(entry.name.c_str() + point, ".vsf") == 0;
        // The scene's own file stays out. "Lamp.vsf" becomes the key "LAMP" with empty bytes,
        // which mean that it wasn't read yet.
        if (isScene && CompareNoCase(entry.name.c_str(), scene.c_str()) != 0)
            loader.objectFiles.try_emplace(InCapitals(entry.name.substr(0, point)));
    }
}

// The file is read once, however many objects come from it.
static t_scene* OpenObjectScene(T_SCENE_LOADER& loader, const std::string& name, std::vector<uint8_t>& bytes)
{
    const std::string path = loader.folder + "\\" + name + ".vsf";
    if (bytes.empty())
    {
        uint8_t* file = LoadFile(path.c_str());
        if (!file)
            return nullptr;
        bytes.assign(file, file + GetLoadFileSize());
        FreeMem(file);
    }
    // Freezing is left to TakeOver, which goes by the loader's own flags once the whole tree is
    // there.
    const uint32_t flags = (loader.flags & ~(SCENE_LOAD_OBJECT_FILES | SCENE_LOAD_FROZEN)) | SCENE_LOAD_SUBSCENE;
    t_scene*       scene = ReadSceneFile(path.c_str(), bytes, flags);
    if (!scene)
    {
        myprintf(1, "Could not open %s", path.c_str());
        return nullptr;
    }
    scene->name = nullptr;
    AddResourceToList(&loader.scene->objectFiles, path.c_str(), scene, RES_FULL_PATH | RES_OWN_NAME | RES_HIERARCHICAL);
    return scene;
}

// Geometry that copies share stays where they can use it.
static void FreezeFileObjects(t_object* top)
{
    // Two passes, as a copy may come before or after the object whose vertices it uses, and
    // neither is to be frozen.
    std::set<const T_VERTICE*> shared;
    ApplyFuncToObjectTree(top, [&](const t_object* object)
    {
        if (object->objectFlags & OBJ_INSTANCE && object->vertices)
            shared.insert(object->vertices);
    });
    ApplyFuncToObjectTree(top, [&](t_object* object)
    {
        if (!(object->objectFlags & OBJ_INSTANCE) && !shared.contains(object->vertices))
            object->objectFlags |= OBJ_FROZEN;
    });
}

static void TakeOver(T_SCENE_LOADER& loader, t_object* top)
{
    if (loader.flags & SCENE_LOAD_FROZEN)
        FreezeFileObjects(top);
    ApplyFuncToObjectTree(top, [&](t_object* each)
    {
        each->objectFlags |= OBJ_FILE_OBJECT;
        // Numbers run on through the whole load: with 7 next, a tree of three gets 7, 8 and 9.
        each->objectNumber = loader.objectNumber++;
    });
    MoveObjectToScene(top, loader.scene);
    loader.fileObjects.insert(top);
}

bool TakeObjectFromFile(T_SCENE_LOADER& loader)
{
    std::string name = loader.name;
    StripNumbers(name.data(), loader.name.c_str());
    // StripNumbers writes into the buffer and leaves the string's length as it was; this cuts it
    // at the new end.
    name = name.c_str();
    const auto file = loader.objectFiles.find(InCapitals(name));
    t_scene*   source = file == loader.objectFiles.end() ? nullptr : OpenObjectScene(loader, name, file->second);
    if (!source || IsListEmpty(&source->root.subResources))
        return false;

    const t_List& objects = source->root.subResources;
    auto* object = static_cast<t_object*>(FindResourceInTree(objects.head, name.c_str()));
    if (!object)
        object = FirstOf<t_object>(objects);
    TakeOver(loader, object);
    for (t_object* other : ChildrenOf(&source->root))       // these stand where their file has them
        TakeOver(loader, other);
    // Only after the search, which needs the name without number. The animation uses the object's
    // name, so its pointer is set again.
    SetResourceName(object, loader.name.c_str());
    if (object->animation)
        object->animation->name = object->name;
    loader.object = object;
    return true;
}
