// The resource system's one record, its start and stop.
#include "exec/resource/resource.h"

#include <cstdlib>

#include "exec/core/log.h"
#include "exec/file/crypt.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "host/files/picture_drive.h"

T_RESOURCE_BASE _ResourceBase;

thread_local uintptr_t ResourceOpenArgument;
thread_local uint32_t  ExecCryptMode;

// Looked up by type minus FIRST_RESOURCE_TYPE, so the names must stand in the order of the type
// numbers; the unused ones hold the places of the types after them.
static const char* const TYPE_NAMES[] = {
    "Font",           "Texture",         "Texture_Bank", "Bitmap",   "Palette",       "Tool_Setup",   "Model",
    "Vertex_Table",   "ViewContext",     "Material",     "Light",    "Scene",         "unused_0",     "unused_1",
    "unused_2",       "unused_3",        "unused_4",     "unused_5", "unused_6",      "unused_7",     "Finder_object",
    "Script",         "Session",         "Block",        "Replay",   "Skin",          "Vertex_program",
    "Fragment_program", "Snd",           "Snd_bank",     "Snd_listener", "Snd_acoustic", "Snd_group",
};
static_assert(std::size(TYPE_NAMES) == RESOURCE_TYPES && RESOURCE_SOUND_GROUP == LAST_RESOURCE_TYPE,
              "A new type needs a name, and the limits in resource.h");

void InitResources(const char* rootFolder)
{
    _ResourceBase = {};
    // KillResourceHandler becomes the list's destructor, so emptying the list at the end also
    // clears the handlers' slots.
    InitList(&_ResourceBase.handlers, "Resource Handlers", KillResourceHandler, 0);

    const STRING root = *MakePath(rootFolder);
    AllocString(&_ResourceBase.rootPath, root.text);
    AllocString(&_ResourceBase.systemPath, MakePath(root.text, "System")->text);
    SetPictureDrive(MakePathFromRoot("Pictures")->text);
    InitDrives();
}

void KillResources()
{
    // The size is 0 here, unlike for the drives: handler records differ in length, and
    // KillResourceHandler gives each to DelHandler itself.
    EmptyList(&_ResourceBase.handlers, 0);
    EmptyList(&_ResourceBase.drives, sizeof(T_DISK_DRIVE));
    FreeString(&_ResourceBase.rootPath);
    FreeString(&_ResourceBase.systemPath);
}

const char* GetResourceTypeName(uint16_t type)
{
    return IsResourceType(type) ? TYPE_NAMES[type - FIRST_RESOURCE_TYPE] : "Unknown";
}

void ResourceError(const char* operation, const char* name)
{
    ENGINE_FAULT("Resource %s Error: Resource handler not installed for object %s", operation, name);
}

void* HostAlloc(size_t size)
{
    return malloc(size);
}

void HostFree(void* block)
{
    free(block);
}

// The count starts at 1, which is the caller's own use. On null no cell has taken the object, so
// it is still the caller's to destroy.
T_SHARED_REF* NewSharedRef(void* object)
{
    T_SHARED_REF* cell = AllocRecord<T_SHARED_REF>();
    if (cell)
        *cell = {1, object};
    return cell;
}

T_SHARED_REF* RetainSharedRef(T_SHARED_REF* cell)
{
    ++cell->useCount;
    return cell;
}

// Gives the cell back while other uses remain, and null once it is gone or when none was given.
// With a count of 2, the first call leaves 1 and returns the cell; the second reaches 0, destroys
// the object and frees the cell.
T_SHARED_REF* ReleaseSharedRef(T_SHARED_REF* cell, void (*destroy)(void* object))
{
    if (!cell || --cell->useCount > 0)
        return cell;
    // The object goes before the cell, which holds the pointer to it. Without a destroy function
    // only the cell is freed.
    if (destroy)
        destroy(cell->object);
    FreeMem(cell);
    return nullptr;
}
