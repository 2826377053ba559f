// Opening, sharing and giving back resources.
#include "exec/resource/resource.h"

#include <algorithm>
#include <mutex>
#include <string>

#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "exec/file/crypt.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource_path.h"

namespace
{
// Opens, creates, duplicates and gives back use-counted resources in typed lists, leaving the work
// of each type to the handler found through the list's type. An open or create looks first for a
// resource it may share. Otherwise the handler makes a record, and AddResourceToList counts, names
// and links it and activates it if asked. RemoveResource goes the other way: the last use takes
// the resource out of its list, then its children are given back, it is deactivated and the
// handler frees it.
constexpr uint32_t DUPLICATE_FLAGS = RES_DUPLICATE | RES_DUPLICATE_0004 | RES_DUPLICATE_0018;

// Held while a resource list is searched or changed, never during a handler's command: a level loads on a task of
// its own while the others open scripts.
std::mutex listLock;

void LinkResource(t_List* list, T_RESOURCE* resource)
{
    const std::lock_guard lock(listLock);
    AddTail(list, resource);
}

// With RES_SHARE the open resource of that bare name, with one use more; else null.
T_RESOURCE* UseOpenResource(t_List* list, const std::string& path, uint32_t flags)
{
    if (!(flags & RES_SHARE))
        return nullptr;
    const std::string     name = BareResourceName(path);
    const std::lock_guard lock(listLock);
    // Finding and counting happen under one lock. Otherwise another thread could give back the
    // last use in between, and the caller would get a freed resource.
    T_RESOURCE*           resource = FindResourceInTree(list->head, name.c_str());
    if (resource)
        ++resource->useCount;
    return resource;
}

bool IsFreed(const T_RESOURCE* resource)
{
    const std::lock_guard lock(listLock);
    return resource->useCount == 0;
}

// True when that was the last use: the resource is then out of its list, and followed the node given.
bool GiveBackUse(T_RESOURCE* resource, t_Node** before)
{
    const std::lock_guard lock(listLock);
    // With two uses this leaves one and doesn't set the node. The count mustn't be 0 on entry: it
    // is unsigned and would wrap to a huge number of uses, which is why RemoveResource asks
    // IsFreed first.
    if (--resource->useCount > 0)
        return false;
    *before = resource->pred;
    SubNode(resource);
    return true;
}

// Undoes GiveBackUse after a refusal: the caller has its one use again and can try to remove the
// resource later.
void RestoreResource(T_RESOURCE* resource, t_Node* before)
{
    const std::lock_guard lock(listLock);
    resource->useCount = 1;
    InsertNode(before, resource);
}

// An option of the request survives only with its matching duplicate flag. For example, 0x090C
// asks for options 0x0004 and 0x0008 and for activation, but has only RES_DUPLICATE_0004, so
// 0x0804 is left.
uint32_t DuplicateOptions(uint32_t flags)
{
    if (!(flags & RES_DUPLICATE_0018))
        flags &= ~uint32_t{RES_OPTION_0008 | RES_OPTION_0010};
    if (!(flags & RES_DUPLICATE_0004))
        flags &= ~uint32_t{RES_OPTION_0004};
    if (!(flags & RES_DUPLICATE_0100))
        flags &= ~uint32_t{RES_ACTIVATE};
    return flags;
}

// Needs a list whose handler exists, which the callers check with HandlerOf. The copy starts with
// a use count of its own; that of the source stays as it is.
T_RESOURCE* Duplicate(t_List* list, T_RESOURCE* source, const std::string& path, uint32_t flags)
{
    T_RESOURCE_HANDLER* handler = FindResourceHandler(list->listType);
    T_RESOURCE* copy = reinterpret_cast<T_RESOURCE*>(ResourceCommand(handler, RESOURCE_COMMAND_DUPLICATE, source));
    if (!copy)
    {
        ENGINE_FAULT("Resource %s : Could not duplicate resource %s", handler->name, path.c_str());
        return nullptr;
    }
    return AddResourceToList(list, path.c_str(), copy, DuplicateOptions(flags));
}

// What the caller gets in place of a new resource when one of that name is open: the same, or a copy of it.
T_RESOURCE* Share(t_List* list, T_RESOURCE* open, const std::string& path, uint32_t flags)
{
    // RES_DUPLICATE_0100 isn't among these flags: alone it doesn't cause a copy.
    if (!(flags & DUPLICATE_FLAGS))
        return open;
    T_RESOURCE* copy = Duplicate(list, open, path, flags);
    // Gives back the use that UseOpenResource added. It kept the source alive while the handler
    // copied it, and has to go even when the copy failed.
    RemoveResource(open);
    return copy;
}

// Logs when a load leaves the memory in more pieces than before.
class cFragmentationReport
{
public:
    // Counts on construction, so the report must exist before the load begins.
    cFragmentationReport() : m_before(CountPieces()) {}

    void Log(const char* handler, const char* path) const
    {
        const uint32_t after = CountPieces();
        // One piece more is tolerated: after 10 pieces, 11 stay unmentioned and 12 are logged as a
        // difference of 2.
        if (after > m_before + 1)
            myprintf(3, "Free nodes Difference %d creating resource %s:%s total %d", int(after - m_before), handler, path, int(after));
    }

private:
    // Counting takes time: only when the line would be written.
    static uint32_t CountPieces() { return _ExecBase.debugLevel >= 3 ? CountFreeBlocks(_ExecBase.currentMemType) : 0; }

    uint32_t m_before;
};

T_RESOURCE* ReadResource(T_RESOURCE_HANDLER* handler, const std::string& path, uint32_t flags)
{
    const cFragmentationReport report;
    myprintf(3, "Creating resource %s", path.c_str());
    T_RESOURCE* resource = reinterpret_cast<T_RESOURCE*>(ResourceCommand(handler, RESOURCE_COMMAND_OPEN, path.c_str()));
    if (resource)
        report.Log(handler->name, path.c_str());
    else if (!(flags & RES_QUIET))
        myprintf(1, "Resource %s : Could not open resource %s", handler->name, path.c_str());
    return resource;
}

T_RESOURCE_HANDLER* HandlerOf(const t_List* list, const char* name)
{
    T_RESOURCE_HANDLER* handler = FindResourceHandler(list->listType);
    if (!handler)
        ResourceError("GenericOpen", name);
    return handler;
}

// A size of 0 marks a name that the resource only borrows, which must not be freed here.
void FreeOwnedName(const char* name, uint16_t nameSize)
{
    if (nameSize > 0)
        FreeMem(const_cast<char*>(name));
}

// Frees a resource that nobody uses any more, those below it first. A handler that refuses gets it back in its place.
bool FreeResource(T_RESOURCE_HANDLER* handler, T_RESOURCE* resource, t_Node* before)
{
    // The flag vouches for the cast to T_HRESOURCE. Children are given back before the handler is
    // asked, so a refusal doesn't bring them back.
    if (resource->flags & RES_HIERARCHICAL)
        for (T_RESOURCE* child : NodesOf<T_RESOURCE>(static_cast<T_HRESOURCE*>(resource)->subResources))
            RemoveResource(child);
    DeactivateResource(resource);

    // Noted now because the record can't be read once the handler has freed it. The name itself is
    // freed only after success, as a refused resource still needs it.
    const char*    name     = resource->name;
    const uint16_t nameSize = resource->nameSize;
    // Here 0 means success, while for activating and deactivating it means failure.
    if (ResourceCommand(handler, RESOURCE_COMMAND_FREE, resource) == 0)
    {
        FreeOwnedName(name, nameSize);
        return true;
    }
    RestoreResource(resource, before);
    ENGINE_FAULT("RemoveResource: Resource %s could not be removed", name);
    return false;
}
}

static T_RESOURCE* ShareOrRead(t_List* list, const char* name, uint32_t flags)
{
    T_RESOURCE_HANDLER* handler = HandlerOf(list, name);
    if (!handler)
        return nullptr;
    const std::string path = ResourcePath(handler, name, flags);
    // The search goes by bare name, so an open resource that came from another folder serves too.
    if (T_RESOURCE* open = UseOpenResource(list, path, flags))
        return Share(list, open, path, flags);
    T_RESOURCE* resource = ReadResource(handler, path, flags);
    return resource ? AddResourceToList(list, path.c_str(), resource, flags) : nullptr;
}

T_RESOURCE* OpenResource(t_List* list, const char* name, uint32_t flags, uintptr_t openArgument)
{
    // A handler may open further resources during its own command. Restoring the outer value lets
    // it still read its own argument afterwards.
    const uintptr_t outerArgument = ResourceOpenArgument;
    ResourceOpenArgument          = openArgument;
    T_RESOURCE* resource          = ShareOrRead(list, name, flags);
    ResourceOpenArgument          = outerArgument;

    // The mode was set for this open alone, whatever came of it.
    ExecCryptMode = 0;
    return resource;
}

T_RESOURCE* CreateResource(t_List* list, const char* name, const void* data, uint32_t flags)
{
    T_RESOURCE_HANDLER* handler = HandlerOf(list, name);
    if (!handler)
        return nullptr;
    const std::string path = flags & RES_FULL_PATH ? name : BareResourceName(name);
    if (T_RESOURCE* open = UseOpenResource(list, path, flags))
        return Share(list, open, path, flags);

    T_RESOURCE* resource = static_cast<T_RESOURCE*>(CreateObject(handler, path.c_str(), data));
    if (!resource)
    {
        ENGINE_FAULT("Resource %s : Could not create resource %s", handler->name, name);
        return nullptr;
    }
    // The handler may have kept the pointer it was given, which dies with the local path. Null
    // makes AddResourceToList store a copy instead.
    if (resource->name == path.c_str())
        resource->name = nullptr;
    return AddResourceToList(list, path.c_str(), resource, flags);
}

T_RESOURCE* DuplicateResource(t_List* list, T_RESOURCE* resource, uint32_t flags, uintptr_t openArgument)
{
    if (!HandlerOf(list, resource->name))
        return nullptr;
    const std::string path        = flags & RES_FULL_PATH ? resource->name : BareResourceName(resource->name);
    const uintptr_t outerArgument = ResourceOpenArgument;
    ResourceOpenArgument          = openArgument;
    // A duplicate is wanted in any case, so RES_SHARE is kept out of the flags that the copy
    // records.
    T_RESOURCE* copy              = Duplicate(list, resource, path, flags & ~uint32_t{RES_SHARE});
    ResourceOpenArgument          = outerArgument;
    return copy;
}

// Looks for the file that an open would read. The list only supplies the type; what is open in it
// doesn't count.
bool ResourceExists(t_List* list, const char* name, uint32_t flags)
{
    const T_RESOURCE_HANDLER* handler = HandlerOf(list, name);
    return handler && PlainFileExists(ResourcePath(handler, name, flags).c_str());
}

T_RESOURCE* AddResourceToList(t_List* list, const char* path, T_RESOURCE* resource, uint32_t flags)
{
    const T_RESOURCE_HANDLER* handler = FindResourceHandler(list->listType);
    if (!handler)
        return nullptr;

    resource->useCount = 1;
    resource->flags    = uint16_t(flags);
    resource->type     = list->listType;
    // A name that the resource already owns stays. A borrowed one is replaced only with
    // RES_OWN_NAME.
    if (resource->nameSize == 0 && ((flags & RES_OWN_NAME) || !resource->name))
        SetResourceName(resource, BareResourceName(path).c_str());
    // From here other threads can find the resource, so its count, type and name must be set
    // before.
    LinkResource(list, resource);

    if ((flags & RES_ACTIVATE) && !ActivateResource(resource))
    {
        myprintf(0, "Resource %s : Could not install resource %s", handler->name, BareResourceName(path).c_str());
        return nullptr;
    }
    return resource;
}

// True when the use was given back, and also for a resource already freed; false for bad input or
// when the handler refuses.
bool RemoveResource(T_RESOURCE* resource)
{
    if (!resource)
    {
        ENGINE_FAULT("RemoveResource: Null pointer");
        return false;
    }
    if (!IsResourceType(resource->type))
    {
        ENGINE_FAULT("RemoveResource: Unknown type %d, name %s", resource->type, resource->name);
        return false;
    }
    T_RESOURCE_HANDLER* handler = FindResourceHandler(resource->type);
    if (!handler)
    {
        ResourceError("Remove", resource->name);
        return false;
    }
    if (IsFreed(resource))
    {
        ENGINE_FAULT("RemoveResource: resource %s already freed, (Type : %s)", resource->name, GetResourceTypeName(resource->type));
        return true;
    }
    t_Node* before;
    // The node is set only when GiveBackUse returns true, and only then does FreeResource read it.
    return !GiveBackUse(resource, &before) || FreeResource(handler, resource, before);
}

T_RESOURCE* ReOpen(T_RESOURCE* resource)
{
    if (!IsResourceType(resource->type))
    {
        ENGINE_FAULT("ReOpen: Unknown type %d", resource->type);
        return nullptr;
    }
    T_RESOURCE_HANDLER* handler = FindResourceHandler(resource->type);
    if (!handler)
    {
        ResourceError("ReOpen", resource->name);
        return nullptr;
    }
    T_RESOURCE* result = reinterpret_cast<T_RESOURCE*>(ResourceCommand(handler, RESOURCE_COMMAND_REOPEN, resource));
    if (!result)
        myprintf(1, "ReOpen: Resource %s could not be reopened", resource->name);
    return result;
}

// Activations aren't counted: one deactivation ends any number of them.
bool ActivateResource(T_RESOURCE* resource)
{
    if (resource->flags & RES_ACTIVE)
        return true;
    // Set before the command, so that a nested call for the same resource returns at once.
    resource->flags |= RES_ACTIVE;
    return ResourceCommand(FindResourceHandler(resource->type), RESOURCE_COMMAND_ACTIVATE, resource) != 0;
}

bool DeactivateResource(T_RESOURCE* resource)
{
    if (!(resource->flags & RES_ACTIVE))
        return true;
    resource->flags &= uint16_t(~RES_ACTIVE);
    return ResourceCommand(FindResourceHandler(resource->type), RESOURCE_COMMAND_DEACTIVATE, resource) != 0;
}

void SetResourceName(T_RESOURCE* resource, const char* name)
{
    const char*    oldName = resource->name;
    const uint16_t oldSize = resource->nameSize;
    char*          copy;
    uint32_t       size;
    allocString(name, &copy, &size);
    resource->name     = copy;
    // Capped because a size of 65536 would be cut to 0, and the name would then pass for a
    // borrowed one and never be freed.
    resource->nameSize = uint16_t(std::min<uint32_t>(size, UINT16_MAX));
    // The old name goes last, since the new one may have been given as a pointer into it.
    FreeOwnedName(oldName, oldSize);
}
