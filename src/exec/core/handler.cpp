/*
 * Creates, runs and deletes handlers, and passes commands to them as three-word argument records.
 * RefreshHandlers walks a list and times each refresh, while a record of the pass on its stack is
 * linked into s_passes. DelHandler consults those records, so a refresh function may delete
 * handlers, even its own, without breaking the walk. Nested passes form a chain from the innermost
 * outwards.
 */
#include "exec/core/handler.h"

#include "exec/core/text.h"
#include "exec/exec_base.h"
#include "exec/memory/memory.h"

// A pass over a handler list that is under way on this thread. It always stands on a node that is still in
// its list: when that node is removed, the pass steps back to the one before.
struct T_HANDLER_PASS
{
    t_Node*         current;
    bool            removed;    // the handler being refreshed is gone
    bool            stop;
    T_HANDLER_PASS* outer;      // a handler may run a list of its own
};
static thread_local T_HANDLER_PASS* s_passes;

uintptr_t NullHandlerCommand(t_Handler*, uint32_t, T_HANDLER_ARGS*)
{
    return 0;
}

void NullHandlerRefresh(t_Handler*)
{
}

t_Handler* NewHandler(t_List* list, t_HandlerCommand command, t_HandlerRefresh refresh, const char* name,
                      int16_t priority, size_t size, void* userData)
{
    t_Handler* handler = static_cast<t_Handler*>(NewQueue(list, size, nullptr, priority));
    if (!handler)
        return nullptr;

    // The node owns a copy of the name because DelNameNode later hands it to FreeMem.
    char*    copy = nullptr;
    uint32_t copySize;
    allocString(name, &copy, &copySize);
    handler->name     = copy;
    handler->command  = command ? command : NullHandlerCommand;
    handler->refresh  = refresh ? refresh : NullHandlerRefresh;
    handler->userData = userData;
    return handler;
}

static void LeaveRunningPasses(const t_Node* node)
{
    for (T_HANDLER_PASS* pass = s_passes; pass; pass = pass->outer)
    {
        if (pass->current == node)
        {
            // With A, B, C in the list and B deleting itself, the pass moves back to A and then
            // advances to C. If the first handler goes, the pass stands on the list header, whose
            // succ is the new first one.
            pass->current = node->pred;
            pass->removed = true;
        }
    }
}

static void ForgetHandler(std::atomic<t_Handler*>* reference, t_Handler* handler)
{
    // Clears the reference only if it still names this handler. On a mismatch the exchange writes
    // the found value into the local parameter, which does no harm.
    reference->compare_exchange_strong(handler, nullptr);
}

void DelHandler(t_Node* node)
{
    if (!node)
        return;

    t_Handler*     handler = static_cast<t_Handler*>(node);
    T_HANDLER_ARGS args{};
    // Sent while the handler is still linked and complete, so its command function can use the
    // name and userData.
    handler->command(handler, HANDLER_KILL, &args);

    ForgetHandler(&_ExecBase.handlerRefreshed, handler);
    ForgetHandler(&_ExecBase.lastHandler, handler);
    // Must come before the node is freed, since it reads the node's pred.
    LeaveRunningPasses(node);
    DelNameNode(node);
}

static void RefreshOne(T_HANDLER_PASS* pass)
{
    t_Handler* handler         = static_cast<t_Handler*>(pass->current);
    _ExecBase.handlerRefreshed = handler;
    pass->removed              = false;

    StartTimeUnit(&handler->time);
    handler->refresh(handler);
    // The handler's memory is gone in this case, so neither its stopwatch nor lastHandler may be
    // touched.
    if (pass->removed)
        return;
    StopTimeUnit(&handler->time);
    _ExecBase.lastHandler = handler;
}

void RefreshHandlers(t_Node* first)
{
    T_HANDLER_PASS pass{.current = first, .outer = s_passes};
    s_passes = &pass;
    // The list's tail marker has a null succ, so an empty list ends at once.
    while (pass.current->succ && !pass.stop)
    {
        RefreshOne(&pass);
        pass.current = pass.current->succ;
    }
    s_passes = pass.outer;
}

void StopRefresh()
{
    // Ends only the innermost pass on this thread; an outer one goes on.
    if (s_passes)
        s_passes->stop = true;
}

t_Node* CreateObject(t_Handler* handler, const char* name, const void* data)
{
    const uintptr_t dataWord = reinterpret_cast<uintptr_t>(data);
    const uintptr_t nameWord = reinterpret_cast<uintptr_t>(name);

    T_HANDLER_ARGS args{.value = dataWord, .extra = nameWord};
    t_Node*        object = reinterpret_cast<t_Node*>(handler->command(handler, HANDLER_CREATE, &args));
    if (object)
    {
        object->type = 0;
        object->name = name;
    }

    // HANDLER_INIT is sent even if HANDLER_CREATE returned 0, so commands must expect a zero
    // object. The caller receives the answer to HANDLER_INIT, not the created pointer.
    args = {.object = reinterpret_cast<uintptr_t>(object), .value = dataWord, .extra = nameWord};
    return reinterpret_cast<t_Node*>(handler->command(handler, HANDLER_INIT, &args));
}

uintptr_t RemoveObject(t_Handler* handler, void* object)
{
    T_HANDLER_ARGS args{.value = reinterpret_cast<uintptr_t>(object)};
    return handler->command(handler, HANDLER_REMOVE, &args);
}

uintptr_t QueryHandler(t_Handler* handler, uintptr_t value)
{
    T_HANDLER_ARGS args{.value = value};
    return handler->command(handler, HANDLER_QUERY, &args);
}

uintptr_t SetHandlerValue(t_Handler* handler, uintptr_t value, uintptr_t secondValue)
{
    // The second value travels in object, and extra stays 0.
    T_HANDLER_ARGS args{.object = secondValue, .value = value};
    return handler->command(handler, HANDLER_SET, &args);
}
