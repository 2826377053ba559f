// Resources: everything that is loaded from disk under a name. A resource is found and shared by its bare file
// name, counted by uses and given back with RemoveResource. One handler serves each type.
#pragma once

#include <cstdint>
#include <string>

#include "exec/core/handler.h"
#include "exec/core/list.h"
#include "exec/core/table.h"
#include "exec/core/text.h"

struct T_DISK_DRIVE;
struct T_RESOURCE_FORMAT;

enum T_RESOURCE_TYPE : uint16_t
{
    RESOURCE_FONT = 256,
    RESOURCE_TEXTURE,
    RESOURCE_TEXTURE_BANK,
    RESOURCE_BITMAP,
    RESOURCE_PALETTE,
    RESOURCE_TOOL_SETUP,
    RESOURCE_MODEL,
    RESOURCE_VERTEX_TABLE,
    RESOURCE_VIEW_CONTEXT,
    RESOURCE_MATERIAL,
    RESOURCE_LIGHT,
    RESOURCE_SCENE,                 // 267; 268 to 275 are unused
    RESOURCE_FINDER_OBJECT = 276,
    RESOURCE_SCRIPT,
    RESOURCE_SESSION,
    RESOURCE_BLOCK,
    RESOURCE_REPLAY,
    RESOURCE_SKIN,
    RESOURCE_VERTEX_PROGRAM,
    RESOURCE_FRAGMENT_PROGRAM,
    RESOURCE_SOUND,
    RESOURCE_SOUND_BANK,
    RESOURCE_SOUND_LISTENER,
    RESOURCE_SOUND_ACOUSTIC,
    RESOURCE_SOUND_GROUP,           // 288
};
constexpr uint16_t FIRST_RESOURCE_TYPE = 256;
constexpr uint16_t LAST_RESOURCE_TYPE  = 288;
constexpr uint16_t RESOURCE_TYPES      = 33;

constexpr bool IsResourceType(uint32_t type)
{
    return type >= FIRST_RESOURCE_TYPE && type <= LAST_RESOURCE_TYPE;
}

enum T_RESOURCE_FLAGS : uint16_t
{
    RES_ACTIVE         = 0x0001,    // state: downloaded or installed
    RES_OPTION_0004    = 0x0004,    // three options whose meaning is the type's own
    RES_OPTION_0008    = 0x0008,
    RES_OPTION_0010    = 0x0010,
    RES_HIERARCHICAL   = 0x0020,    // state: has resources of its own below it
    RES_OWN_NAME       = 0x0040,
    RES_SHARE          = 0x0080,    // an open resource of the same bare name serves
    RES_ACTIVATE       = 0x0100,
    RES_FULL_PATH      = 0x0200,
    RES_DUPLICATE      = 0x0400,    // with RES_SHARE: copy the one found. 0x0800 and 0x1000 do so too and
    RES_DUPLICATE_0004 = 0x0800,    // keep option 0x0004
    RES_DUPLICATE_0018 = 0x1000,    // keep options 0x0008 and 0x0010
    RES_DUPLICATE_0100 = 0x2000,    // keep RES_ACTIVATE in a copy
    RES_QUIET          = 0x4000,    // no warning when the file can't be opened
};

struct T_RESOURCE : t_Node
{
    uint32_t useCount;      // 0 once freed
    uint16_t flags;
    uint16_t nameSize;      // bytes of the name when the resource owns it
};

// A resource with others below it (scene objects and the like).
struct T_HRESOURCE : T_RESOURCE
{
    t_List       subResources;
    T_HRESOURCE* parent;
};

// Commands of a resource handler, beside HANDLER_CREATE and HANDLER_INIT (value is the data, extra the name).
// args->value is the resource, for RESOURCE_COMMAND_OPEN the path.
enum T_RESOURCE_COMMAND : uint32_t
{
    RESOURCE_COMMAND_FREE       = 3,    // 0 on success
    RESOURCE_COMMAND_SAVE       = 9,    // the resource's name is the path
    RESOURCE_COMMAND_ACTIVATE   = 10,
    RESOURCE_COMMAND_DEACTIVATE = 11,
    RESOURCE_COMMAND_OPEN       = 13,   // value is the path; returns the record or 0
    RESOURCE_COMMAND_DUPLICATE  = 14,
    RESOURCE_COMMAND_REOPEN     = 15,
};

struct T_RESOURCE_HANDLER : t_Handler
{
    T_TABLE_OF<t_List*>          lists;         // of every registered list
    T_LIST_OF<T_RESOURCE_FORMAT> formats;
    STRING                       folder;
    const char*                  extension;     // with its point
    uint16_t                     version;
    uint16_t                     registrations;
    uint32_t                     tag;

    // For a type whose files don't all lie in its folder: the one that a resource came from, or null. May be null itself.
    const char* (*fileOf)(const T_RESOURCE* resource);
};

struct T_RESOURCEH_INIT
{
    uint16_t         type;
    uint16_t         version;
    uint32_t         tag;
    uint32_t         recordSize = sizeof(T_RESOURCE_HANDLER);
    t_HandlerCommand command;
    t_HandlerRefresh refresh;
    const char*      name;
    const char*      folder;        // below the system path; empty: the name alone makes the path
    const char*      extension;     // with its point
    int16_t          priority;
};

struct T_RESOURCE_BASE
{
    t_List                  handlers;       // "Resource Handlers"
    t_List                  scripts;        // "Scripts"
    T_LIST_OF<T_DISK_DRIVE> drives;         // "Drive list"
    STRING                  rootPath;       // ends in "\"
    STRING                  systemPath;     // rootPath + "System\"
    T_RESOURCE_HANDLER*     handlerOfType[RESOURCE_TYPES];
    uint64_t                totalLoaded;    // bytes
};
extern T_RESOURCE_BASE _ResourceBase;

// What the caller of an open or duplicate hands to the handler, on this thread.
extern thread_local uintptr_t ResourceOpenArgument;

// Where this thread finds resources: the system path, or another folder while a cResourceFolder lives.
const char* GetResourceFolder();

class cResourceFolder
{
public:
    explicit cResourceFolder(const char* folder);       // null changes nothing
    ~cResourceFolder();
    cResourceFolder(const cResourceFolder&) = delete;
    cResourceFolder& operator=(const cResourceFolder&) = delete;

private:
    std::string m_folder;       // ends in "\"
    const char* m_outer;
};

void InitResources(const char* rootFolder);
void KillResources();

// --- Opening and giving back
T_RESOURCE* OpenResource(t_List* list, const char* name, uint32_t flags, uintptr_t openArgument = 0);
T_RESOURCE* CreateResource(t_List* list, const char* name, const void* data, uint32_t flags);
T_RESOURCE* DuplicateResource(t_List* list, T_RESOURCE* resource, uint32_t flags, uintptr_t openArgument = 0);
bool        ResourceExists(t_List* list, const char* name, uint32_t flags);
bool        RemoveResource(T_RESOURCE* resource);
T_RESOURCE* ReOpen(T_RESOURCE* resource);
T_RESOURCE* AddResourceToList(t_List* list, const char* path, T_RESOURCE* resource, uint32_t flags);
bool        ActivateResource(T_RESOURCE* resource);
bool        DeactivateResource(T_RESOURCE* resource);
void        SetResourceName(T_RESOURCE* resource, const char* name);

template <class T>
T* OpenResourceAs(t_List* list, const char* name, uint32_t flags, uintptr_t openArgument = 0)
{
    return static_cast<T*>(OpenResource(list, name, flags, openArgument));
}

// --- Saving. Non-zero on success.
uintptr_t GenericSave(T_RESOURCE* resource, const char* path, uint32_t flags, uint32_t command);
uintptr_t SaveResource(T_RESOURCE* resource);
uintptr_t SaveResourceAs(T_RESOURCE* resource, const char* path);
uintptr_t SaveResourceSafe(T_RESOURCE* resource, const char* path);

uint16_t    GetResourceFileVersion(const char* path);
const char* GetResourceTypeName(uint16_t type);
void        ResourceError(const char* operation, const char* name);

// --- Handlers and their lists
T_RESOURCE_HANDLER* NewResourceHandler(const T_RESOURCEH_INIT* init);
bool                DelResourceHandler(uint16_t type);                  // counts registrations
void                KillResourceHandler(t_Node* handler);
T_RESOURCE_HANDLER* GetResourceHandler(uint16_t type);              // reports a missing one
T_RESOURCE_HANDLER* FindResourceHandler(uint32_t type);             // null for a missing one or a wrong type
void                AddResourceList(t_List* list, const char* name, t_NodeDestructor destructor, uint16_t type);
void                SubResourceList(t_List* list, size_t nodeSize);     // frees the names that the resources own itself

// Sends a T_RESOURCE_COMMAND with its value.
uintptr_t ResourceCommand(T_RESOURCE_HANDLER* handler, uint32_t command, const void* value);

// --- Hierarchies: a resource's own sub-resources come before it
void        MoveToSubResources(T_HRESOURCE* parent, T_HRESOURCE* child);
void        ApplyFuncToHList(t_List* list, void (*function)(T_RESOURCE*));
void        ApplyFuncToResourceTree(T_RESOURCE* resource, void (*function)(T_RESOURCE*));
void        ApplyFuncToResourceList(t_List* list, void (*function)(T_RESOURCE*));
void        ApplyFuncToHListData(T_RESOURCE* resource, void (*function)(T_RESOURCE*, uintptr_t), uintptr_t user);
T_RESOURCE* FindResourceInTree(t_Node* first, const char* name);
uint32_t    CountResourcesInTree(t_List* list);

// --- File formats of a type, chosen by extension
using T_FORMAT_FUNCTION = void* (*)(const char* path, uint32_t command, void* data);   // commands OPEN and SAVE

struct T_RESOURCE_FORMAT : t_Node       // named after the extension, without its point
{
    T_FORMAT_FUNCTION function;
};

void               AddResourceFormat(uint16_t type, const char* extension, T_FORMAT_FUNCTION function);
T_RESOURCE_FORMAT* GetResourceFormat(const char* path, uint16_t type);
void*              LoadResourceFormat(const char* path, uint16_t type);
void*              SaveResourceFormat(const char* path, uint16_t type, void* data);

// --- One object shared by several owners
struct T_SHARED_REF
{
    uint32_t useCount;
    void*    object;
};
T_SHARED_REF* NewSharedRef(void* object);
T_SHARED_REF* RetainSharedRef(T_SHARED_REF* cell);
T_SHARED_REF* ReleaseSharedRef(T_SHARED_REF* cell, void (*destroy)(void* object));  // null once the last user is gone

void* HostAlloc(size_t size);
void  HostFree(void* block);
