#include "exec/exec_base.h"

T_EXEC_BASE _ExecBase;

// The lists are valid, and empty, from program start.
static const bool s_listsReady = []
{
    InitList(&_ExecBase.anchor, "Anchor", nullptr, 1);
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
