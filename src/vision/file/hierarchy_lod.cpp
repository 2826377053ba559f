// Groups whose members are the levels of detail of one object.
#include <algorithm>

#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "vision/file/scene_loader.h"
#include "vision/render/render.h"

namespace
{
// What the parts of the first level hand on.
struct T_LEVELS
{
    T_SCENE_LOADER& loader;
    // Taken from the first level's own object, so it counts for every part below it, unless a part
    // has OBJ_NO_INHERIT_LOD.
    bool            inheritLod;
};

std::string NameWithoutNumber(const char* name)
{
    std::string bare = name;
    StripNumbers(bare.data(), name);
    // Building the result from the C string ends it at the first zero, so its size fits the text
    // that StripNumbers left and not the longer name.
    return bare.c_str();
}

// Does nothing unless both objects have a record of sizes.
void CopySizes(t_object* object, const t_object* from)
{
    if (from->lod && object->lod)
        std::copy_n(from->lod->sizes, MAX_LODS, object->lod->sizes);
}

// Compares addresses only. It has to run before the old object is merged or removed, or a context
// would go on pointing at it.
void RedirectCameraLinks(const T_SCENE_LOADER& loader, const t_object* old, t_object* object)
{
    for (T_3D_CONTEXT* context : loader.scene->contexts)
        for (t_object** link : {&context->attachedTo, &context->target, &context->hidden})
            if (*link == old)
                *link = object;
}

t_object* CreateLodObject(T_SCENE_LOADER& loader, t_object* parent, const char* name, const FMATRIX& matrix,
                          uint32_t flags, const t_object* first)
{
    T_OBJECT_INIT init;
    SetDefaultObjectInit(&init);
    init.matrix = matrix;
    init.flags = flags | OBJ_LOD;
    t_object* object = CreateSubObject(parent, name, &init);
    // The same counter numbers the objects of BuildMeshTables, so the two kinds don't share a
    // number.
    object->objectNumber = loader.objectNumber++;
    CopySizes(object, first);
    return object;
}

// An object for each part of the first level, to which the same parts of all levels are added then.
void CloneLodHierarchy(const T_LEVELS& levels, const t_object* part, t_object* parent)
{
    // OBJ_NO_INHERIT_LOD wins: a part with it doesn't take the flag over from the level.
    const bool      inherits = (levels.inheritLod || part->objectFlags & OBJ_INHERIT_LOD) && !(part->objectFlags & OBJ_NO_INHERIT_LOD);
    const uint32_t  flags = part->objectFlags | (inherits ? uint32_t{OBJ_INHERIT_LOD} : 0);
    t_object* clone = CreateLodObject(levels.loader, parent, NameWithoutNumber(part->name).c_str(), part->relativeMatrix, flags, part);
    for (const t_object* child : ChildrenOf(part))
        CloneLodHierarchy(levels, child, clone);
}

// Looks for the clone by the part's name without its number, then goes down with that clone as the
// new parent. A part that the first level doesn't have is reported and skipped together with
// everything below it.
void AttachLodLevel(T_SCENE_LOADER& loader, t_object* part, t_object* parent)
{
    const std::string name = NameWithoutNumber(part->name);
    auto*             object = static_cast<t_object*>(FindResourceInTree(parent->subResources.head, name.c_str()));
    if (!object)
    {
        char number[MOST_NAME + 1];
        GetNumbers(number, part->name);
        // The number is printed with at least two digits, so 3 appears as 03.
        ENGINE_FAULT("Could not find parent object \"%s\" to create lod. Object name \"%s\" should be \"%s%02d\"", name.c_str(),
                     part->name, name.c_str(),
                     static_cast<int>(ParseULong(number)));
        return;
    }
    for (t_object* child : ChildrenOf(part))
        AttachLodLevel(loader, child, object);
    RedirectCameraLinks(loader, part, object);
    AddObjectLOD(object, part);
}

// Most faces first. Equal counts keep the order of the children: 200, 900, 200 becomes 900, the
// first 200, the second 200. The list is complete before any level is attached, so attaching
// doesn't disturb this walk.
std::vector<t_object*> SortByFaces(const t_object* group)
{
    std::vector<std::pair<uint32_t, t_object*>> levels;
    for (t_object* child : ChildrenOf(group))
    {
        T_DOBJECT_INFO info = {};
        GetObjectInfo(child, &info, false);
        levels.push_back({info.faceCount, child});
    }
    std::stable_sort(levels.begin(), levels.end(), [](const auto& a, const auto& b) { return a.first > b.first; });
    std::vector<t_object*> sorted;
    for (const auto& level : levels)
        sorted.push_back(level.second);
    return sorted;
}

// Name and most flags come from the group, while the matrix, the sizes, the collision type and the
// flags in "taken" come from the most detailed level.
t_object* MakeObjectOfGroup(T_SCENE_LOADER& loader, const t_object* group, const t_object* first)
{
    constexpr uint32_t taken = OBJ_DONT_CAST_SHADOW | OBJ_DONT_RCV_SHADOW | OBJ_COLLISION | OBJ_DEFORM | OBJ_ENV_MAP | OBJ_DYNAMIC_ENV |
                               OBJ_SHADOW_MAP | OBJ_DYNAMIC_SHADOW;
    // The new object lies below the root as well; with OBJ_LOD_GROUP still set, BuildLodGroups
    // could take it for another group.
    const uint32_t flags = (group->objectFlags & ~uint32_t{OBJ_LOD_GROUP}) | (first->objectFlags & taken);
    t_object* object = CreateLodObject(loader, &loader.scene->root, group->name, first->relativeMatrix, flags, first);
    object->shadowBoxIndex = first->shadowBoxIndex;
    object->collisionType = first->collisionType;
    return object;
}

void BuildLodGroup(T_SCENE_LOADER& loader, const t_object* group, std::vector<t_object*> levels)
{
    t_object*      first = levels[0];
    t_object*      object = MakeObjectOfGroup(loader, group, first);
    const T_LEVELS shared = {loader, (first->objectFlags & OBJ_INHERIT_LOD) != 0};
    // All clones must exist before the first level is attached, because AttachLodLevel finds them
    // by name.
    for (const t_object* part : ChildrenOf(first))
        CloneLodHierarchy(shared, part, object);
    // As the levels are sorted, those with the fewest faces are dropped.
    if (levels.size() > MAX_LODS)
    {
        myprintf(1, "Object %s has more than %d levels of detail, the others are left out", object->name, static_cast<int>(MAX_LODS));
        levels.resize(MAX_LODS);
    }
    for (t_object* level : levels)
    {
        for (t_object* part : ChildrenOf(level))
            AttachLodLevel(loader, part, object);
        RedirectCameraLinks(loader, level, object);
        AddObjectLOD(object, level);
    }
    // The caller removes the group right after this.
    RedirectCameraLinks(loader, group, object);
    ApplyFuncToObjectTree(object, [&](t_object* each)
    {
        SetLOD(each, 0);
        PrepareObjectRender(loader.scene, each);
    });
}

// Limits of levels that never came would make the object's own geometry count as one.
void FreeEmptyLodRecord(t_object* object)
{
    // Objects from CreateLodObject have OBJ_LOD and keep their record.
    if (!object->lod || object->objectFlags & OBJ_LOD)
        return;
    FreeMem(object->lod);
    object->lod = nullptr;
}
}

// The loop adds objects to the root's children and removes the current one, so it relies on
// ChildrenOf bearing both. A group without children is just removed.
void BuildLodGroups(T_SCENE_LOADER& loader)
{
    for (t_object* object : ChildrenOf(&loader.scene->root))
    {
        if (!(object->objectFlags & OBJ_LOD_GROUP))
            continue;
        if (const std::vector<t_object*> levels = SortByFaces(object); !levels.empty())
            BuildLodGroup(loader, object, levels);
        RemoveLoadedObject(loader, object);
    }
    // Has to come last: the new objects copy their sizes from the records of the first level,
    // which this may free.
    ApplyFuncToObjectTree(&loader.scene->root, FreeEmptyLodRecord);
}
