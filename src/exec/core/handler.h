// A handler is the engine's unit of plug-in behaviour: a named node with a command function (a small message
// protocol) and a refresh function that its list runs once a pass, highest priority first.
#pragma once

#include <cstddef>
#include <cstdint>

#include "exec/Platform/time.h"
#include "exec/core/list.h"

struct t_Handler;

// The three words that go with a command.
struct T_HANDLER_ARGS
{
    uintptr_t object;       // the object, or a second value
    uintptr_t value;        // the first value
    uintptr_t extra;        // the second value; a name for HANDLER_CREATE and HANDLER_INIT
};

enum T_HANDLER_COMMAND : uint32_t
{
    HANDLER_CREATE = 0,     // allocate an object; returns it or 0
    HANDLER_KILL   = 1,     // the handler is about to be freed
    HANDLER_INIT   = 2,     // set up the object
    HANDLER_REMOVE = 3,     // remove the object in value
    HANDLER_QUERY  = 4,
    HANDLER_SET    = 5,
    HANDLER_OWN    = 32,    // the module's own commands start here
};

using t_HandlerCommand = uintptr_t (*)(t_Handler* handler, uint32_t command, T_HANDLER_ARGS* args);
using t_HandlerRefresh = void (*)(t_Handler* handler);

struct t_Handler : t_Node
{
    t_HandlerCommand command;
    t_HandlerRefresh refresh;
    void*            userData;
    T_TIMEUNIT       time;      // of the last refresh
};

// Null functions get the Null... ones. The name is copied. Null when no memory is left.
t_Handler* NewHandler(t_List* list, t_HandlerCommand command, t_HandlerRefresh refresh, const char* name,
                      int16_t priority, size_t size = sizeof(t_Handler), void* userData = nullptr);
void       DelHandler(t_Node* handler);     // fits as a list's destructor

// Runs a pass over the handlers from the first one on. A handler may remove itself or any other meanwhile.
void RefreshHandlers(t_Node* first);
void StopRefresh();                         // called by a handler: the pass ends after it

t_Node*   CreateObject(t_Handler* handler, const char* name, const void* data);
uintptr_t RemoveObject(t_Handler* handler, void* object);
uintptr_t QueryHandler(t_Handler* handler, uintptr_t value);
uintptr_t SetHandlerValue(t_Handler* handler, uintptr_t value, uintptr_t secondValue);

uintptr_t NullHandlerCommand(t_Handler* handler, uint32_t command, T_HANDLER_ARGS* args);
void      NullHandlerRefresh(t_Handler* handler);
