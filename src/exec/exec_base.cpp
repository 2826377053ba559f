#include "exec/exec_base.h"

T_EXEC_BASE _ExecBase;

// The lists are valid, and empty, from program start.
static const bool s_listsReady = []
{
    InitList(&_ExecBase.anchor, "Anchor", nullptr, 1);
    InitList(&_ExecBase.semaphores, "Semaphore", nullptr, 7);
    for (t_List* list : {&_ExecBase.taskWait, &_ExecBase.taskReady, &_ExecBase.backgroundTasks, &_ExecBase.memoryPools,
                         &_ExecBase.userTimes, &_ExecBase.userValues, &_ExecBase.languages})
        InitSimpleList(list);
    return true;
}();

void SetExecErrorHook(T_ERROR_HOOK hook)
{
    _ExecBase.errorHook = hook;
}

uintptr_t ExecError(uint32_t module, uint32_t code, void* address)
{
    const T_ERROR_HOOK hook = _ExecBase.errorHook;
    return hook ? hook(module, code, address) : 0;
}
