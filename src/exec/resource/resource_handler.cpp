// The handlers of the resource types, the lists registered with them, and their file formats.
#include <algorithm>
#include <string>

#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource.h"

namespace
{
constexpr uint32_t LIST_TABLE_STEP = 16;

// Destructor of the format list: the names are copies made by AddResourceFormat and belong to the
// nodes.
void FreeFormatName(t_Node* format)
{
    FreeMem(const_cast<char*>(format->name));
}

// Only logs what its owners have not given back; the resources themselves are not freed here.
void ReportLeftResources(const T_RESOURCE_HANDLER* handler, const t_List* list)
{
    if (IsListEmpty(list))
        return;
    myprintf(1, "KillResourceHandler '%s' Reports %d element(s) in list %s", handler->name, int(CountListEntries(list)), list->name);
    for (const T_RESOURCE* resource : NodesOf<T_RESOURCE>(*list))
        myprintf(1, "Named : %s", resource->name);
}

// Gives a reference, so callers can fill and clear the slot as well as read it. The type is not
// checked: it must have passed IsResourceType, or the index falls outside the table.
T_RESOURCE_HANDLER*& HandlerSlot(uint32_t type)
{
    return _ResourceBase.handlerOfType[type - FIRST_RESOURCE_TYPE];
}

T_RESOURCE_HANDLER* MakeHandler(const T_RESOURCEH_INIT* init)
{
    // A type may ask for a longer record to keep fields of its own behind the common ones. A
    // smaller recordSize, 0 included, is raised to the plain handler.
    const size_t size    = std::max<size_t>(init->recordSize, sizeof(T_RESOURCE_HANDLER));
    auto*        handler = static_cast<T_RESOURCE_HANDLER*>(
        NewHandler(&_ResourceBase.handlers, init->command, init->refresh, init->name, init->priority, size));
    if (!handler)
        return nullptr;
    AddTable(&handler->lists, sizeof(t_List*), LIST_TABLE_STEP);
    InitList(&handler->formats, "formats", FreeFormatName, 0);
    AllocString(&handler->folder, init->folder);
    handler->type          = init->type;
    handler->extension     = init->extension;
    handler->version       = init->version;
    handler->tag           = init->tag;
    handler->registrations = 1;
    // From here on FindResourceHandler finds the type, with its lists and formats ready for use.
    HandlerSlot(init->type) = handler;
    return handler;
}
}

// A second registration under the same name and type only raises the count; the rest of its init
// is ignored, and the first one's values stay. Each success needs its own DelResourceHandler. A
// known name with another type, a type out of range and a type already taken all return null.
T_RESOURCE_HANDLER* NewResourceHandler(const T_RESOURCEH_INIT* init)
{
    auto* known = static_cast<T_RESOURCE_HANDLER*>(FindNode(_ResourceBase.handlers.head, init->name));
    if (known && known->type == init->type)
    {
        ++known->registrations;
        return known;
    }
    if (known)
    {
        ENGINE_FAULT("NewResourceHandler: Handler type conflict handler %s,type %d", init->name, init->type);
        return nullptr;
    }
    // Must come before HandlerSlot, which uses the type as an index.
    if (!IsResourceType(init->type))
    {
        ENGINE_FAULT("NewResourceHandler: Type %d of handler %s lies beyond LAST_RESOURCE_TYPE", init->type, init->name);
        return nullptr;
    }
    if (HandlerSlot(init->type))
    {
        ENGINE_FAULT("NewResourceHandler: Fatal error, resource type already used, handler %s,type %d", init->name, init->type);
        return nullptr;
    }
    return MakeHandler(init);
}

void KillResourceHandler(t_Node* node)
{
    auto* handler = static_cast<T_RESOURCE_HANDLER*>(node);
    for (const t_List* list : handler->lists)
        if (list)
            ReportLeftResources(handler, list);

    // The handler's own answer to its end may still give back its lists, which needs its slot.
    T_RESOURCE_HANDLER*& slot = HandlerSlot(handler->type);
    // DelHandler ends the record, but the table's storage must live on until after it. The copy
    // keeps hold of that storage, so SubTable can free it without reading the dead record.
    T_TABLE              lists = handler->lists;
    EmptyList(&handler->formats, sizeof(T_RESOURCE_FORMAT));
    FreeString(&handler->folder);
    DelHandler(handler);
    SubTable(&lists);
    // The reference leads into _ResourceBase and not into the handler, so it can still be written
    // once the record is gone.
    slot = nullptr;
}

// With two registrations the first call lowers the count to 1 and the handler stays; the second
// reaches 0 and ends it. Both return true.
bool DelResourceHandler(uint16_t type)
{
    T_RESOURCE_HANDLER* handler = FindResourceHandler(type);
    if (!handler)
    {
        ResourceError("DelResourceHandler", "");
        return false;
    }
    if (--handler->registrations == 0)
        KillResourceHandler(handler);
    return true;
}

// The quiet lookup: null for a number out of range as well as for a type without a handler.
// GetResourceHandler is for callers to whom a missing handler is an error.
T_RESOURCE_HANDLER* FindResourceHandler(uint32_t type)
{
    return IsResourceType(type) ? HandlerSlot(type) : nullptr;
}

T_RESOURCE_HANDLER* GetResourceHandler(uint16_t type)
{
    T_RESOURCE_HANDLER* handler = FindResourceHandler(type);
    if (!handler)
        ResourceError("GetResourceHandler", GetResourceTypeName(type));
    return handler;
}

uintptr_t ResourceCommand(T_RESOURCE_HANDLER* handler, uint32_t command, const void* value)
{
    // The value travels as the second of the three arguments. The handler must not be null.
    T_HANDLER_ARGS args{0, reinterpret_cast<uintptr_t>(value), 0};
    return handler->command(handler, command, &args);
}

void AddResourceList(t_List* list, const char* name, t_NodeDestructor destructor, uint16_t type)
{
    // Initialized even if the type has no handler, so the list can be used; it is then just not
    // reported when handlers end. The handler keeps the list's address, so the list must stay in
    // place until SubResourceList.
    InitList(list, name, destructor, type);
    T_RESOURCE_HANDLER* handler = GetResourceHandler(type);
    if (!handler)
        return;
    const auto& lists = handler->lists;
    // Places emptied by SubResourceList are used again before the table grows.
    const auto  free  = std::find(lists.begin(), lists.end(), nullptr);
    if (free != lists.end())
        *free = list;
    else
        AddTableEntryResize(&handler->lists, &list, LIST_TABLE_STEP);
}

void SubResourceList(t_List* list, size_t nodeSize)
{
    for (T_RESOURCE* resource : NodesOf<T_RESOURCE>(*list))
    {
        // Only a name with a size is a block of its own. Both fields are reset before EmptyList,
        // so a destructor still finds a readable name and none is freed twice.
        if (resource->nameSize > 0)
            FreeMem(const_cast<char*>(resource->name));
        resource->name     = "";
        resource->nameSize = 0;
    }
    EmptyList(list, nodeSize);

    // A list may outlive its handler, so a missing one is no error here.
    if (const T_RESOURCE_HANDLER* handler = FindResourceHandler(list->listType))
    {
        const auto& lists = handler->lists;
        // The entry becomes null and is not removed; AddResourceList fills such gaps and
        // KillResourceHandler skips them. The cast is needed because std::replace wants both
        // values of one type.
        std::replace(lists.begin(), lists.end(), list, static_cast<t_List*>(nullptr));
    }
}

// The extension is given without its point, since GetResourceFormat searches for the text behind
// the last point.
void AddResourceFormat(uint16_t type, const char* extension, T_FORMAT_FUNCTION function)
{
    T_RESOURCE_HANDLER* handler = FindResourceHandler(type);
    if (!handler)
    {
        ResourceError("AddResourceFormat", "Resource Handler does not exist");
        return;
    }
    char*    name;
    uint32_t size;
    allocString(extension, &name, &size);
    if (T_RESOURCE_FORMAT* format = NewTailOf<T_RESOURCE_FORMAT>(&handler->formats, name))
        format->function = function;
}

T_RESOURCE_FORMAT* GetResourceFormat(const char* path, uint16_t type)
{
    const T_RESOURCE_HANDLER* handler = FindResourceHandler(type);
    if (!handler)
    {
        ResourceError("GetResourceFormat", "Resource Handler does not exist");
        return nullptr;
    }
    const std::string name = ExtensionExists(path) ? path : handler->extension;
    // "Stone.tga" looks for "tga"; a bare "Stone" uses the handler's extension. If that has no
    // point, rfind gives npos, and adding 1 wraps to 0, so the whole text is taken.
    return static_cast<T_RESOURCE_FORMAT*>(FindNode(handler->formats.head, name.c_str() + name.rfind('.') + 1));
}

// Null may mean that no format fits or that the format's function returned it; the caller can't
// tell them apart.
void* LoadResourceFormat(const char* path, uint16_t type)
{
    const T_RESOURCE_FORMAT* format = GetResourceFormat(path, type);
    return format ? format->function(path, RESOURCE_COMMAND_OPEN, nullptr) : nullptr;
}

void* SaveResourceFormat(const char* path, uint16_t type, void* data)
{
    const T_RESOURCE_FORMAT* format = GetResourceFormat(path, type);
    return format ? format->function(path, RESOURCE_COMMAND_SAVE, data) : nullptr;
}
