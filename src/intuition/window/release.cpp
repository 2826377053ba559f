/*
 * Queues function and data pairs and runs them in the order they were added once the outermost
 * display pass ends. The release functions mark and unlink a node at once, then queue its memory,
 * so code still running on it can read it. Enter and leave calls must be paired, since the depth
 * counter decides when the queue runs.
 */
#include "intuition/window/release.h"

#include <vector>

#include "exec/core/handler.h"
#include "exec/exec_base.h"
#include "exec/memory/memory.h"

struct T_RELEASED
{
    void (*function)(void* data);
    void*  data;
};
static std::vector<T_RELEASED> s_released;
static uint32_t                s_passDepth;

void CallLater(void (*function)(void* data), void* data)
{
    s_released.push_back({function, data});
}

// The tools name the handler that ran last.
static void ForgetHandlerIn(void* block)
{
    t_Handler* handler = static_cast<t_Handler*>(block);
    _ExecBase.handlerRefreshed.compare_exchange_strong(handler, nullptr);
    // Set again because a failed exchange overwrites it with the value it found.
    handler = static_cast<t_Handler*>(block);
    _ExecBase.lastHandler.compare_exchange_strong(handler, nullptr);
}

static void FreeNow(void* block)
{
    ForgetHandlerIn(block);
    FreeMem(block);
}

void FreeLater(void* block)
{
    if (block)
        CallLater(FreeNow, block);
}

void ReleaseNode(t_Node* node)
{
    node->type = NODE_RELEASED;
    SubNode(node);
    FreeLater(node);
}

void ReleaseHandler(t_Node* node)
{
    t_Handler*     handler = static_cast<t_Handler*>(node);
    T_HANDLER_ARGS args{};
    handler->type = NODE_RELEASED;
    SubNode(handler);
    // Must run before the command is replaced below, or the handler would never clean up its own
    // contents.
    handler->command(handler, HANDLER_KILL, &args);
    handler->command = NullHandlerCommand;
    handler->refresh = NullHandlerRefresh;
    FreeLater(const_cast<char*>(handler->name));
    FreeLater(handler);
}

void EnterDisplayPass()
{
    ++s_passDepth;
}

void LeaveDisplayPass()
{
    if (--s_passDepth == 0)
        FreeReleased();
}

uint32_t DisplayPassDepth()
{
    return s_passDepth;
}

void FreeReleased()
{
    // By index: a function may release more.
    for (size_t i = 0; i < s_released.size(); ++i)
        s_released[i].function(s_released[i].data);
    s_released.clear();
}
