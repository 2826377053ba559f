// The lists of the engine's base and of the applications.
#include "exec/exec_base.h"
#include "exec/memory/memory.h"
#include "exec/memory/memory_pool.h"
#include "intuition/application/command.h"
#include "intuition/application/extension.h"
#include "intuition/application/recent_files.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/value_graph.h"
#include "intuition/input/clipboard.h"
#include "intuition/intuition_base.h"
#include "picasso/raster/raster.h"
#include "picasso/text/text.h"
#include "tools/finder/folder_records.h"
#include "tools/walker/branches.h"

namespace
{
constexpr uint16_t FINDER_FOLDER_ICON = 3, FINDER_FILE_ICON = 5;

// The size shown is what GetMemSize reports for the handler, less four bytes, and rounded for
// reading.
T_COLUMNS Describe(const t_Handler* handler)
{
    return {Formatted("Priority\t:%d\nNode size\t:%s\n", handler->priority, RoundSize(GetMemSize(handler) - sizeof(uint32_t)).c_str())};
}

T_COLUMNS Describe(const t_Semaphore* semaphore)
{
    // Both counters are read once into locals, so the number that is tested is also the number
    // that is printed, even if another task takes or frees the semaphore in between.
    const uint32_t nesting = semaphore->nesting, waiting = semaphore->waiting;
    return {(nesting ? Formatted("Owned %u times by task %s\n", nesting, NameOrNone(semaphore->owner.load())) : "Semaphore is free\n")
            + (waiting ? Formatted("Semaphore has %u objects waiting.\n", waiting) : "Semaphore has no objects waiting\n")};
}

T_COLUMNS Describe(T_MEM_POOL* pool)
{
    // The original size is the distance between the two ends: a pool from 0x1000 to 0x5000 shows
    // 16384 bytes. What is free comes from the pool's own function, which has to be handed the
    // pool again.
    return {Formatted("Low\t:%p\nHigh\t:%p\nOriginal\t:%s\nFree\t:%s\n", pool->base, pool->end, ExactSize(pool->end - pool->base).c_str(),
                      ExactSize(pool->available(pool)).c_str())};
}

T_COLUMNS Describe(const T_EXTENSION* extension)
{
    return {Formatted("Desciption\t%s\nOpen with\t%s\n", TextOf(extension->description), NameOrNone(extension->application))};
}

T_COLUMNS Describe(const T_REGISTERED_APPLICATION* registered)
{
    // The bank name is read through the application that the entry points to; the menu value is
    // fixed text and not read from anywhere.
    return {Formatted("Bank Name\t%s\nMenu\t0\n", TextOf(registered->application->iconBankName))};
}

T_COLUMNS Describe(const APPLICATION_STATE* state)
{
    // The text for %s must never be null, so a missing reopen text is replaced by an empty string
    // here, as is a missing group among the commands below.
    std::string text = Formatted("Id\t:%u\nFlags\t:%u\nCommand Line\t:%s\nResource Path\t:%s\nRecent Files\n", state->instance,
                                 state->sessionFlags, state->reopenText ? state->reopenText : "", TextOf(state->resourceFolder));
    // Two levels: each file type gives its number and limit, and the names of its files follow
    // directly beneath it.
    for (const T_RECENT_FILE_TYPE* type : state->recentFiles)
    {
        text += Formatted("ID\t%d\nMax\t%d\n", type->fileType, type->maximum);
        for (const t_Node* file : type->files)
            text += Formatted("%s\n", file->name);
    }
    text += "Application Commands\n";
    for (const t_App_Command* command : state->commands)
        text += Formatted("Name\t%s (%s) in group %s with item code %u with key %d\n", command->name, TextOf(command->description),
                          command->group ? command->group : "", command->id, command->key);
    return {text};
}

T_COLUMNS Describe(const T_FINDER_FOLDER* folder)
{
    // The remainder keeps a view number that is too large inside the table. With five views, a
    // stored 7 becomes 2 and shows as "a list".
    constexpr const char* views[FINDER_VIEWS] = {"large icons", "small icons", "a list", "Details", "tiny icons"};
    return {Formatted("In Directory %s are %zu files\nWhich are displayed as %s\n", folder->name, folder->positions.size(),
                      views[folder->look.view % FINDER_VIEWS])};
}

void DrawClip(const T_CLIP_TYPE* type, const T_RPOS& area)
{
    // The cast is made before the type is known, so the pointer may only be followed once the id
    // has proved to be CLIP_RASTER.
    const auto* raster = static_cast<const T_RASTER*>(type->storage);
    SetConsoleXY(area.x, area.y);
    // Other types than rasters print themselves through their action, starting at the console
    // position set above. The action wants a pointer it could write through, hence the const_cast.
    // A raster without data draws nothing.
    if (type->id != CLIP_RASTER)
        type->action(CLIP_PRINT, type->storage, const_cast<T_RPOS*>(&area));
    else if (raster->data)
        WriteRasterClip(raster, area.x, area.y, &area);
}

// --- The entries of a list

T_ENTRY_ICON IconOf(const t_Node*) { return {}; }
// Overloads are chosen by the static type of the node, and a type without one of its own falls
// back to the t_Node version with its empty icon. Here the bank is looked up by the extension's
// name, while the number comes from the node itself.
T_ENTRY_ICON IconOf(const T_EXTENSION* extension) { return IconIn(FindExtension(extension->name)->iconBank, extension->icon); }
T_ENTRY_ICON IconOf(const T_REGISTERED_APPLICATION* registered) { return IconIn(registered->iconBank, 0); }
T_ENTRY_ICON IconOf(const APPLICATION_STATE* state)
{
    // An application without a window has no bank to take an icon from, so it gets the empty one.
    return state->window ? IconIn(state->window->iconBank, state->window->icon) : T_ENTRY_ICON{};
}

// T selects the matching Describe and IconOf when the template is instantiated, so a new T needs a
// Describe overload above this point. The icon is fixed when the tree is built, but the text is
// made when the callback runs and shows the values of that moment.
template <class T>
void AddDescribed(cWalker&, const cBranch& parent, const t_List& list)
{
    for (T* node : NamedNodesOf<T>(list))
        parent.AddNode(list, node, IconOf(node), {.describe = [node] { return Describe(node); }});
}

void AddPlain(cWalker&, const cBranch& parent, const t_List& list)
{
    for (t_Node* node : NamedNodesOf<t_Node>(list))
        parent.AddNode(list, node, {});
}

void AddTimes(cWalker& walker, const cBranch& parent, const t_List& list)
{
    // The callback keeps a reference to the walker and the pointer to the time, and reads the
    // value anew at each drawing; the walker must therefore outlive its entries.
    for (T_USER_TIME* time : NamedNodesOf<T_USER_TIME>(list))
        parent.AddNode(list, time, {}, {.draw = [&walker, time](const T_RPOS& area) { walker.DrawTimeGraph(time, *time->value, area); }});
}

void AddClips(cWalker&, const cBranch& parent, const t_List& list)
{
    // The description gives only the heading; the contents come from the draw callback, because a
    // clip may be a picture as well as text.
    for (T_CLIP_TYPE* type : NamedNodesOf<T_CLIP_TYPE>(list))
        parent.AddNode(list, type, {}, {.describe = [type] { return T_COLUMNS{Formatted("Type %u\nContents :\n", type->id)}; },
                                        .draw = [type](const T_RPOS& area) { DrawClip(type, area); }});
}

void AddFolders(cWalker&, const cBranch& parent, const t_List& list)
{
    for (T_FINDER_FOLDER* folder : NamedNodesOf<T_FINDER_FOLDER>(list))
    {
        // Removing a folder's entry empties its stored positions, and the callback leaves the
        // folder's node itself in the list.
        const cBranch branch = parent.AddNode(list, folder, parent.Icon("AppFinderIcons", FINDER_FOLDER_ICON),
                                              {.describe = [folder] { return Describe(folder); },
                                               .remove = [folder] { folder->positions.clear(); }});
        // The files are not nodes of a list, so they are added by name alone, with the first part
        // of the position's key as that name.
        for (const auto& position : folder->positions)
            branch.Add(position.first.first, parent.Icon("AppFinderIcons", FINDER_FILE_ICON));
    }
}

// Chooses the function that adds a list's entries by comparing the list's name with the table. The
// table is built at each call, as the names are read from the bases at run time.
void AddEntriesOf(cWalker& walker, const cBranch& parent, const t_List& list)
{
    const struct
    {
        const char* list;
        void (*add)(cWalker&, const cBranch&, const t_List&);
    } kinds[] = {
        {_ExecBase.semaphores.name, AddDescribed<t_Semaphore>},
        {_ExecBase.memoryPools.name, AddDescribed<T_MEM_POOL>},
        {_ExecBase.userTimes.name, AddTimes},
        {_IntBase.controlHandlers.name, AddHandlers},
        {_IntBase.extensions.name, AddDescribed<T_EXTENSION>},
        {_IntBase.clipboard.name, AddClips},
        {_ApplicationBase.states.name, AddDescribed<APPLICATION_STATE>},
        {_ApplicationBase.registered.name, AddDescribed<T_REGISTERED_APPLICATION>},
        {"finder dir list", AddFolders},
    };
    // A list whose name is not in the table still appears, with bare entries that have no icon or
    // description.
    auto add = AddPlain;
    for (const auto& kind : kinds)
        if (strcmp(kind.list, list.name) == 0)
            add = kind.add;
    add(walker, parent, list);
    parent.Sort();
}
}

// Adds the lists that are entered in the anchor, then four fixed lists. A negative position means
// that the anchor does not hold the list, so one that has been entered there is not shown twice.
void AddAnchorBranch(cWalker& walker, const cBranch& top)
{
    const cBranch        anchor = top.Add("Anchor", {WALKER_ICON_ANCHOR});
    // The lock is held to the end of the function, so it covers both loops and the sorting.
    const cSemaphoreLock tasks(&_ExecBase.tasks);
    for (t_List* list : NamedNodesOf<t_List>(_ExecBase.anchor))
        AddEntriesOf(walker, anchor.AddNode(_ExecBase.anchor, list, {WALKER_ICON_LIST}), *list);

    // These last as long as the engine, and nobody has entered them.
    for (const t_List* list : T_LISTS{&_ExecBase.semaphores, &_IntBase.controlHandlers, &_IntBase.extensions, &_IntBase.clipboard})
        if (GetNodePosition(&_ExecBase.anchor, list) < 0)
            AddEntriesOf(walker, anchor.Add(list->name, {WALKER_ICON_LIST}), *list);
    anchor.Sort();
}

// Besides the plain entries, this hangs windows under the screen's window handler and gadgets
// under a window's own gadget handler; other handlers get no children.
void AddHandlers(cWalker& walker, const cBranch& parent, const t_List& handlers)
{
    for (t_Handler* handler : NamedNodesOf<t_Handler>(handlers))
    {
        const cBranch branch = parent.AddNode(handlers, handler, {WALKER_ICON_HANDLER},
            {.describe = [handler] { return Describe(handler); },
             .draw = [&walker, handler](const T_RPOS& area)
                     { walker.DrawTimeGraph(handler, handler->time.elapsed, area, GRAPH_SLOW_SCALE); }});
        // The same function serves lists that lie under a window and lists that do not, so the
        // owner is sought one entry above the list. Its type is checked before the cast, and
        // without a window the gadget branch below is never taken.
        t_Node* owner = parent.item->above ? parent.item->above->object : nullptr;
        auto*   window = owner && owner->type == NODE_WINDOW ? static_cast<t_Window*>(owner) : nullptr;
        if (handler == CurrentScreen()->windowHandler)
            AddWindows(walker, branch, CurrentScreen()->windowHandler->windows);
        else if (window && handler == window->gadgets)
            AddGadgets(branch, window->gadgets->gadgets, window);
    }
    parent.Sort();
}
