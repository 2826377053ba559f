// Tool setups: their resource, their block and their windows.
#include "intuition/application/tool_setup.h"

#include <algorithm>

#include "exec/exec.h"
#include "intuition/application/application.h"
#include "intuition/application/tool_setup_file.h"
#include "intuition/session/session.h"
#include "intuition/window/window.h"

// --- The resource

static T_TOOL_SETUP* NewToolSetup(uint32_t configSize)
{
    // WriteToolConfig frees an old block if the pointer is set, so the record has to come cleared
    // from AllocRecord. The null stands for a block without contents to copy.
    T_TOOL_SETUP* setup = AllocRecord<T_TOOL_SETUP>();
    if (setup && configSize > 0)
        WriteToolConfig(setup, nullptr, configSize);
    return setup;
}

static void InitToolSetup(T_TOOL_SETUP* setup)
{
    // The list has no destructor, because an entry owns nothing: its window is only referred to.
    InitList(&setup->objects, "Objects", nullptr, 0);
}

// The record goes last, since it holds the pointers to everything else. Windows that are still
// listed stay open.
static void FreeToolSetup(T_TOOL_SETUP* setup)
{
    EmptyList(&setup->objects, sizeof(T_SETUP_OBJECT));
    for (void* block : {setup->config, static_cast<void*>(setup->commands)})
        if (block)
            FreeMem(block);
    FreeMem(setup);
}

// Whatever folder the path names: a setup belongs to the current session.
static uintptr_t OpenSetupFile(const char* path)
{
    // The arguments of the open command carry only the path, so the mode comes from this global.
    const uint32_t mode  = static_cast<uint32_t>(ResourceOpenArgument);
    T_TOOL_SETUP*  setup = ReadToolSetupFile(ToolSetupPath(path), mode);
    // ReadToolSetupFile leaves the list of objects untouched, and it must be ready before the
    // first window is added.
    if (setup)
        InitToolSetup(setup);
    return reinterpret_cast<uintptr_t>(setup);
}

static uintptr_t ToolSetupCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // Holds a setup only for the free and save commands. For HANDLER_CREATE the same value is the
    // size of the block, for the open command a path.
    T_TOOL_SETUP* setup = reinterpret_cast<T_TOOL_SETUP*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(NewToolSetup(static_cast<uint32_t>(args->value)));
    case HANDLER_INIT:
        // Here the setup is in another field; a null one is handed back as null.
        if (args->object)
            InitToolSetup(reinterpret_cast<T_TOOL_SETUP*>(args->object));
        return args->object;
    case RESOURCE_COMMAND_FREE:
        FreeToolSetup(setup);
        return 0;
    case RESOURCE_COMMAND_SAVE:
        return SaveToolSetup(setup, ToolSetupPath(setup->name));
    case RESOURCE_COMMAND_OPEN:
        return OpenSetupFile(reinterpret_cast<const char*>(args->value));
    default:
        return 0;
    }
}

// Has to run before LoadToolSetup or OpenToolSetup, as both work on the list that is set up here.
void InitToolSetups()
{
    const T_RESOURCEH_INIT init{
        .type      = RESOURCE_TOOL_SETUP,
        .version   = 0,
        .tag       = TOOL_SETUP_TAG,
        .command   = ToolSetupCommand,
        .name      = "Tool Setup ResourceH",
        .folder    = "Sessions",
        .extension = TOOL_SETUP_EXTENSION,
    };
    NewResourceHandler(&init);
    AddResourceList(&_ApplicationBase.toolSetups, "Tool Setup ResourceL", nullptr, RESOURCE_TOOL_SETUP);
}

T_TOOL_SETUP* LoadToolSetup(const char* name, uint32_t openMode)
{
    // Without a session there is no place to look. A file that doesn't exist yet is an ordinary
    // case and ends here, before the resource system is asked.
    if (!_SessionBase.currentName || !FileExists(ToolSetupPath(name)))
        return nullptr;
    T_TOOL_SETUP* setup = OpenResourceAs<T_TOOL_SETUP>(&_ApplicationBase.toolSetups, name, RES_SHARE, openMode);
    // The file's contents don't tell the mode; it is kept because SaveToolSetup chooses the form
    // of the file by it.
    if (setup)
        setup->openMode = openMode;
    return setup;
}

T_TOOL_SETUP* OpenToolSetup(const char* name, uint32_t configSize, uint32_t openMode)
{
    // No address but the size itself, packed into the pointer argument; ToolSetupCommand turns it
    // back into a number for HANDLER_CREATE.
    const void*   data  = reinterpret_cast<const void*>(uintptr_t{configSize});
    T_TOOL_SETUP* setup = static_cast<T_TOOL_SETUP*>(CreateResource(&_ApplicationBase.toolSetups, name, data, RES_SHARE));
    if (setup)
        setup->openMode = openMode;
    return setup;
}

// --- The application's block

void ReadToolConfig(const T_TOOL_SETUP* setup, void* out, uint32_t size)
{
    // If 12 bytes are stored and 16 asked for, the last four keep what the caller had there, and
    // without a block all of them do. So the caller fills in its defaults first.
    if (setup->config)
        CopyMem(setup->config, out, std::min(size, setup->configSize));
}

void WriteToolConfig(T_TOOL_SETUP* setup, const void* config, uint32_t size)
{
    // The new block comes first: if it can't be had, the old one and its size remain. It is also
    // filled before the old one goes, so the source may lie in the old block.
    void* block = AllocMemC(size);
    if (!block)
        return;
    if (config)
        CopyMem(config, block, size);
    if (setup->config)
        FreeMem(setup->config);
    setup->config     = block;
    setup->configSize = size;
}

// --- Windows

static T_SETUP_OBJECT* FindSetupObject(const T_TOOL_SETUP* setup, uint32_t type, uint32_t id)
{
    // Type and number count together, so a menu and a window may have the same number.
    for (T_SETUP_OBJECT* object : setup->objects)
        if (object->objectType == type && object->id == id)
            return object;
    return nullptr;
}

t_Window* FindSetupWindow(const T_TOOL_SETUP* setup, uint32_t id)
{
    const T_SETUP_OBJECT* object = FindSetupObject(setup, SETUP_WINDOW, id);
    // An entry alone isn't enough: a window that is no longer open gives null, just like an
    // unknown number.
    return object && IsWindowOpen(object->window) ? object->window : nullptr;
}

void AddToolSetupObject(T_TOOL_SETUP* setup, t_Window* window, uint16_t type, uint16_t id)
{
    // There is one entry for a type and number; adding the pair again only puts the new window in
    // place of the old.
    T_SETUP_OBJECT* object = FindSetupObject(setup, type, id);
    if (!object)
        object = NewTailOf<T_SETUP_OBJECT>(&setup->objects, "Object");
    if (!object)
        return;
    object->objectType = type;
    object->id         = id;
    object->window     = window;
}

static bool IsAbout(const T_AS_COMMAND& command, uint32_t type, uint32_t id)
{
    // A torn-off menu is stored with type SETUP_MENU and its window as owner, so the second test
    // alone would miss it. For window 3, this finds the menus that belong to window 3.
    const bool ofItsMenus = command.command == SETUP_DETACH && type == SETUP_WINDOW && command.owner == id;
    return ofItsMenus || (command.type == type && command.object == id);
}

void RemoveToolSetupObject(T_TOOL_SETUP* setup, uint16_t type, uint16_t id)
{
    if (T_SETUP_OBJECT* object = FindSetupObject(setup, type, id))
        DelNode(object);
    T_AS_COMMAND* end   = setup->commands + setup->commandCount;
    // What is kept moves to the front in its old order, on which ExecuteToolSetup relies. The
    // block isn't reallocated: of ten commands with four about the window, the count falls to 6.
    T_AS_COMMAND* kept  = std::remove_if(setup->commands, end, [=](const T_AS_COMMAND& command) { return IsAbout(command, type, id); });
    setup->commandCount = static_cast<uint32_t>(kept - setup->commands);
}

// For callers that know only the window: the number is taken from its entry, and the stored
// commands go too.
void RemoveToolSetupObjectByObject(T_TOOL_SETUP* setup, const t_Window* window)
{
    for (const T_SETUP_OBJECT* object : setup->objects)
        if (object->window == window)
            RemoveToolSetupObject(setup, object->objectType, object->id);
}

// Only the entries go, in all setups. Unlike RemoveToolSetupObject it leaves the stored commands,
// so a window added again under its number can still be put back.
void ForgetToolSetupWindow(t_Window* window)
{
    for (const T_TOOL_SETUP* setup : _ApplicationBase.toolSetups)
        for (T_SETUP_OBJECT* object : setup->objects)
            if (object->window == window)
                DelNode(object);
}
